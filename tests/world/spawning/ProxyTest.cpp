/*
 * Places proxies and their kin in a small test world and checks which monsters they bring, how
 * many, at what level and when. A test describes a pool with AddPool, hands its name to PlaceProxy
 * together with further record entries, lets frames or seconds pass and counts monsters by record
 * name. Difficulty, time of day, faction standing and the claims on bosses live outside the proxy,
 * so they carry over between the passes of a loop, and loops set them again or remove what they
 * spawned. Reload and ReloadLevel take objects through saving and loading, after which pointers
 * must come from the reloaded object.
 */
#include <lua.hpp>

#include "engine/core/GameInfo.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/SectorData.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/WorldFile.h"
#include "game/foundation/GameEvents.h"
#include "game/world/FixedItemContainer.h"
#include "tests/world/spawning/SpawnFixture.h"

namespace GAME {
namespace {

class ProxyTest : public SpawnFixture {
protected:
    // The faction levels back the tests whose proxies ask for a "friendly" standing: a value of 0
    // keeps such a proxy waiting, while 1000 lets it run.
    ProxyTest()
        : SpawnFixture({.gameEngine = {{"factionLevelValues", {-2000, -1000, -500, 0, 500, 1000, 1500, 2000}}}}) {}
};

TEST_F(ProxyTest, ItPlacesItsMonstersAroundItAndTellsThemWhereTheyComeFrom) {
    // Equal minimum and maximum take chance out of the count.
    const Proxy& proxy = PlaceProxy(AddPool({{"spawnMin", 3}, {"spawnMax", 3}}));
    EXPECT_EQ(proxy.GetState(), Proxy::State::HasRun);
    std::vector<unsigned> placed;
    proxy.GetPlacedObjects(placed);
    ASSERT_EQ(placed.size(), 3u);
    ASSERT_EQ(Count("wolf"), 3);
    for (const Monster* wolf : GetMonsters()) {
        EXPECT_EQ(wolf->GetProxyParentId(), proxy.GetObjectId());
        EXPECT_EQ(wolf->GetProxyParentName(), proxy.GetObjectName());
        // The number of siblings includes the monster itself, so it is 3 in a group of three.
        EXPECT_EQ(wolf->GetProxyNumSiblings(), 3u);
        EXPECT_GE(wolf->GetCharLevel(), 1u);
    }
    // More frames must not make a proxy that has run spawn again.
    m_world.Frames(10);
    EXPECT_EQ(Count(), 3);
}

TEST_F(ProxyTest, ThePoolSaysHowManyOfWhichKindCome) {
    // Exactly two alphas as champions. They are taken out of the pool's total and not added to it:
    // with a total of 5, 5 - 2 = 3 wolves remain, and with a total of 2 none do.
    const Entries champion{{"nameChampion1", "alpha"}, {"weightChampion1", 1}, {"championMin", 2}, {"championMax", 2}};
    const auto with = [](Entries entries, const Entries& more) {
        entries.insert(entries.end(), more.begin(), more.end());
        return entries;
    };
    // An entry without a limit is held to spawnMax, so a minimum of 4 with a maximum of 2 gives
    // two wolves, while a limit of 9 lets all four come. An entry with alwaysSpawn1 comes as often
    // as its limit says, even beyond spawnMax, and a limit of -1 counts as one there.
    const struct {
        Entries pool;
        int wolves, alphas;
    } cases[] = {
        {{{"spawnMin", 0}, {"spawnMax", 0}}, 0, 0},
        {{{"spawnMin", 4}, {"spawnMax", 2}}, 2, 0},  // the limit of an entry that has none
        {{{"spawnMin", 4}, {"spawnMax", 2}, {"limit1", 9}}, 4, 0},
        {{{"spawnMin", 5}, {"spawnMax", 5}, {"limit1", 2}}, 2, 0},
        {{{"spawnMin", 3}, {"spawnMax", 0}, {"limit1", 3}}, 3, 0},
        {{{"spawnMin", 3}, {"spawnMax", 0}}, 0, 0},  // a mistake
        {{{"spawnMin", 1}, {"spawnMax", 1}, {"limit1", 3}, {"alwaysSpawn1", true}}, 3, 0},
        {{{"alwaysSpawn1", true}, {"limit1", -1}}, 1, 0},
        {{{"spawnMin", 3}, {"spawnMax", 3}, {"minPlayerLevel1", 50}}, 0, 0},
        {with({{"spawnMin", 2}, {"spawnMax", 2}}, champion), 0, 2},  // champions count
        {with({{"spawnMin", 5}, {"spawnMax", 5}}, champion), 3, 2},
        {{{"proxyPoolEquation", "more"}, {"limit1", 9}}, 4, 0},
    };
    // The last case takes its numbers from this record instead of spawnMin and spawnMax. Four
    // wolves come of "poolValue * 4", so poolValue is 1 here.
    m_world.Record("more", {{"spawnMinEquation", "poolValue * 4"}, {"spawnMaxEquation", "poolValue * 4"}});
    for (size_t i = 0; i < std::size(cases); ++i) {
        const unsigned proxy = PlaceProxy(AddPool(cases[i].pool)).GetObjectId();
        EXPECT_EQ(Count("wolf"), cases[i].wolves) << i;
        EXPECT_EQ(Count("alpha"), cases[i].alphas) << i;
        // The cases share one world, so the monsters and the proxy must go before the next count.
        for (Monster* monster : GetMonsters()) ObjectManager::DestroyObject(monster);
        ObjectManager::DestroyObject(proxy);
    }
    // A spawnMax of 0 is reported for the case marked as a mistake, but not for the one that has
    // the same numbers and a limit of its own.
    EXPECT_EQ(m_world.CountLogged("without \"spawnMax\""), 1);
}

TEST_F(ProxyTest, MonstersHaveALevelThatSuitsThePlayersAndThePlace) {
    // The players' average is below this range and gets raised to its lower end, which is why
    // ClampedPlayerAverage gives 10 whatever the variance is.
    m_world.Record("limits", {{"minPlayerLevelEquationNormal", "10"}, {"maxPlayerLevelEquationNormal", "20"}});
    // The two ends are the wrong way round here: with an average of 10 the minimum is 13 and the
    // maximum 12. The maximum wins, so the wolf has level 12.
    m_world.Record("above", {{"minVarianceEquationNormal", "averagePlayerLevel + 3"},
                             {"maxVarianceEquationNormal", "averagePlayerLevel + 2"}});
    // The minimum can't be parsed and the maximum is -5. A monster still gets a level of at least
    // 1.
    m_world.Record("broken", {{"minVarianceEquationNormal", "1 +"}, {"maxVarianceEquationNormal", "0 - 5"}});
    const std::pair<const char*, unsigned> cases[] = {{"", 10}, {"above", 12}, {"broken", 1}};
    for (const auto& [variance, level] : cases) {
        const Proxy& proxy =
            PlaceProxy(AddPool({{"levelVarianceEquation1", variance}}), {{"difficultyLimitsFile", "limits"}});
        EXPECT_EQ(proxy.ClampedPlayerAverage(), 10u);
        ASSERT_EQ(Count(), 1);
        EXPECT_EQ(GetMonsters().front()->GetCharLevel(), level) << variance;
        // The next pass expects a single monster again. The proxy may stay, as it has already run.
        ObjectManager::DestroyObject(GetMonsters().front());
    }
    EXPECT_TRUE(m_world.HasLogged("-=- ProxyPool Limit Equation load failure : varianceMinEquation (1 +)"));
}

TEST_F(ProxyTest, ItsMonstersSuitThePlaceWhateverBringsIt) {
    SectorLayers layers;
    // The layer covers the region from 0 to 1024 on both axes, so each of the spawning places
    // below lies in sector 3.
    layers.Add(kLevelLimitLayer, 3, {0, 0, 1024, 1024});
    m_world.GetRegion().SetSectorLayers(layers);
    // The first of the three numbers applies at the difficulty the test runs in: levels 12 to 14.
    // The wolves come out at 12, the lower end, because the players are below it.
    SectorDataManager::Get()->SetSectorData(kLevelLimitLayer, 3, {.minLevel = {12, 1, 1}, .maxLevel = {14, 1, 1}});
    m_world.Record("den", {{"Class", "Proxy"}, {"pool1", AddPool()}, {"weight1", 1}});
    // The same proxy record is brought in three ways: created directly, as the treasure of a dead
    // monster and by a skill that works on death. Each brings one wolf, hence the count of 3.
    m_world.Record("heap", {{"Class", "Skill_OnDeathSpawnActor"}, {"skillMaxLevel", 1}, {"spawnObjects", "den"}});
    gGameEngine->CreateEntity(WorldCoords(m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z)), "den");
    m_world.Frame();
    Kill(Place<Monster>({{"characterLife", 10}, {"controller", "mind"}, {"treasureProxyName", "den"}}));
    Kill(Place<Monster>({{"characterLife", 10}, {"controller", "mind"}, {"skillName1", "heap"}, {"skillLevel1", 1}}));
    // Gives the two deaths time to bring their proxies and those time to run.
    Seconds(1);
    EXPECT_EQ(Count("wolf"), 3);
    for (const Monster* wolf : GetMonsters()) EXPECT_EQ(wolf->GetCharLevel(), 12u);
}

TEST_F(ProxyTest, EachDifficultyHasItsOwnKeysOrThoseOfTheNextEasierOne) {
    // The ranges don't overlap, so the clamped level shows which difficulty's pair of equations
    // was used.
    m_world.Record("limits", {{"minPlayerLevelEquationNormal", "5"},
                              {"maxPlayerLevelEquationNormal", "9"},
                              {"minPlayerLevelEquationEpic", "30"},
                              {"maxPlayerLevelEquationEpic", "39"},
                              {"minPlayerLevelEquationLegendary", "60"},
                              {"maxPlayerLevelEquationLegendary", "69"}});
    // Without Legendary keys, the Epic pool has to serve at difficulty 2.
    const Entries onlyEpic{{"poolEpic1", AddPool({{"name1", "alpha"}})}, {"weightEpic1", 1}};
    Entries all = onlyEpic;
    all.insert(all.end(), {{"poolLegendary1", AddPool({{"name1", "king"}})}, {"weightLegendary1", 1}});
    const struct {
        int difficulty;
        const Entries& keys;
        const char* monster;
        // In the last case the pool falls back to Epic while the level limits don't: they have
        // Legendary keys of their own, so the alpha comes with a clamped average of 60. Each kind
        // of key falls back by itself.
        unsigned level;
    } cases[] = {{0, all, "wolf", 5}, {1, all, "alpha", 30}, {2, all, "king", 60}, {2, onlyEpic, "alpha", 60}};
    for (const auto& [difficulty, keys, monster, level] : cases) {
        gEngine->GetGameInfo()->SetDifficulty(difficulty);
        Entries record = keys;
        record.emplace_back("difficultyLimitsFile", "limits");
        // The default pool holds the wolf and serves as the normal one. It must give way as soon
        // as Epic or Legendary keys apply.
        const Proxy& proxy = PlaceProxy(AddPool(), record);
        EXPECT_EQ(proxy.ClampedPlayerAverage(), level) << difficulty;
        // One monster in all and one of the expected kind together rule out that a second pool was
        // used as well.
        EXPECT_EQ(Count(), 1);
        EXPECT_EQ(Count(monster), 1) << difficulty;
        for (Monster* spawned : GetMonsters()) ObjectManager::DestroyObject(spawned);
    }
}

TEST_F(ProxyTest, AGameHasEachBossOnce) {
    const std::string pool = AddPool({{"name1", "king"}});
    // A delayed proxy picks its monsters before it runs. It thus claims the king although he can't
    // be seen yet.
    Proxy& waiting = PlaceProxy(pool, {{"delayedRun", true}});
    EXPECT_EQ(waiting.GetState(), Proxy::State::Delayed);
    PlaceProxy(pool);
    EXPECT_EQ(Count("king"), 0) << "the other one holds it";
    // Destroying the proxy that still holds the king gives up the claim, and the next one can have
    // him. The proxy placed in between has run without him and doesn't try again.
    ObjectManager::DestroyObject(&waiting);
    Proxy& next = PlaceProxy(pool, {{"delayedRun", true}});
    EXPECT_EQ(Count("king"), 0);
    next.DelayedRun();
    EXPECT_EQ(Count("king"), 1);
}

TEST_F(ProxyTest, ABossWhoseAmbushIsTakenAwayComesElsewhere) {
    const std::string pool = AddPool({{"name1", "king"}});
    // The alert area of 1 is too small for the player to spring the ambush, so the king stays
    // inside. He is held by the ambush that came back from the reload, which means that the claim
    // has to survive saving and loading.
    auto& ambush = Reload(PlaceProxy<ProxyAmbush>(pool, {{"alertArea", 1}}));
    PlaceProxy(pool);
    EXPECT_EQ(Count("king"), 0) << "he waits in the ambush";
    // The restored ambush must give up the claim just as the first one would have.
    ObjectManager::DestroyObject(&ambush);
    PlaceProxy(pool);
    EXPECT_EQ(Count("king"), 1);
}

TEST_F(ProxyTest, ABossWhoWontComeHereComesElsewhere) {
    const std::string pool = AddPool({{"name1", "king"}});
    // Too small a chance to run in practice, and the state confirms that it didn't. A proxy that
    // lost its chance must not keep the king from others.
    EXPECT_EQ(PlaceProxy(pool, {{"chanceToRun", 0.0001f}}).GetState(), Proxy::State::LostChance);
    Proxy& second = PlaceProxy(pool, {{"delayedRun", true}});
    // Disabling is the second way to give him up: the proxy still exists, but won't bring him.
    second.Disable();
    PlaceProxy(pool);
    EXPECT_EQ(Count("king"), 1);
}

TEST_F(ProxyTest, OneThatMayNotRunYetKeepsItsBossFromNoOther) {
    const std::string pool = AddPool({{"name1", "king"}});
    // Both conditions are tried because either can hold a proxy back. While one waits for its
    // condition, it must make no claim on the king, or he might come nowhere.
    const Entries gates[] = {
        {{"difficultyAtLeast", "Epic"}},
        {{"factionRequired", "Survivors"}, {"factionStanding", "friendly"}, {"factionGreaterThan", true}},
    };
    // Switches both conditions at once and runs a frame, in which waiting proxies notice the
    // change. It must be called with false before the proxies are placed, since the pass before
    // left the conditions open.
    const auto setGates = [&](bool areOpen) {
        gEngine->GetGameInfo()->SetDifficulty(areOpen ? 1 : 0);
        m_player->GetFactionPack().SetValue(FactionPack::GetFactionFromString("Survivors"), areOpen ? 1000.0f : 0.0f);
        m_world.Frame();
    };
    for (const Entries& gate : gates) {
        setGates(false);
        Proxy* closed[] = {&PlaceProxy(pool, gate), &PlaceProxy(pool, gate), &PlaceProxy(pool, gate)};
        // No condition holds this one back, so it gets the king although three others with the
        // same pool were there first.
        Proxy& open = PlaceProxy(pool);
        ASSERT_EQ(Count("king"), 1);
        // The closed proxy has no claim, so its end must not release the one that belongs to the
        // king who is alive. If it did, the next proxy would bring a second king.
        ObjectManager::DestroyObject(closed[0]);
        PlaceProxy(pool);
        EXPECT_EQ(Count("king"), 1) << "he is elsewhere, not in the one that is gone";

        ObjectManager::DestroyObject(GetMonsters().front());
        ObjectManager::DestroyObject(&open);
        // Frees the name by hand once the king and his proxy are gone. The two closed proxies that
        // are left can then compete for him.
        gGameEngine->UnregisterProxyHeroBoss("king");
        setGates(true);
        EXPECT_EQ(Count("king"), 1) << "of the two that may run now";
        ObjectManager::DestroyObject(GetMonsters().front());
        // The next gate starts with the king free again.
        gGameEngine->UnregisterProxyHeroBoss("king");
    }
}

TEST_F(ProxyTest, ABossWhoHasComeStaysTheOnlyOneThoughOthersFoundNoRoom) {
    const std::string pool = AddPool({{"name1", "king"}, {"spawnMin", 2}, {"spawnMax", 2}});
    // The pool asks for two kings, but extents of 0.1 leave room for one. Dropping the one that
    // found no place must not release the claim of the one that did.
    Proxy& narrow = PlaceProxy(pool, {{"placementExtents", 0.1f}});
    ASSERT_EQ(Count("king"), 1);
    // A king who stands in the world keeps his claim even when the proxy that brought him is
    // destroyed.
    ObjectManager::DestroyObject(&narrow);
    PlaceProxy(pool);
    EXPECT_EQ(Count("king"), 1);
}

TEST_F(ProxyTest, ABossWhomAMonsterLeavesBehindIsHeldByNothingElseOfIt) {
    const std::string pool = AddPool({{"name1", "king"}});
    // Makes a monster that leaves a proxy with the king behind when it dies. The chance of that
    // proxy differs between calls, so each call writes a record of its own.
    const auto placeGuard = [&](float chance) -> Monster& {
        const std::string treasure = Write<Proxy>({{"pool1", pool}, {"weight1", 1}, {"chanceToRun", chance}});
        return Place<Monster>({{"characterLife", 10},
                               {"controller", "mind"},
                               {"controllerAggressive", "mind"},
                               {"treasureProxyName", treasure}});
    };
    Kill(placeGuard(0.0001f));
    Seconds(1);
    ReloadLevel();
    // CountObjects also finds objects that were made but not placed. A king kept hidden in the
    // saved corpse would show up here.
    EXPECT_EQ(m_world.CountObjects("king"), 0) << "its corpse has none";

    Monster& guard = placeGuard(100);
    // The change of controller comes before the death. If the former controller had made a claim
    // for the treasure and kept it, the king would not appear.
    guard.UseController(Monster::ControllerType::Aggressive);
    Kill(guard);
    Seconds(1);
    EXPECT_EQ(Count("king"), 1) << "nor has the mind that it had before";
}

TEST_F(ProxyTest, OneThatIsMadeAnewKeepsItsBossAndItsId) {
    // The player is within the alert area from the start, so the delay of one second is all that
    // holds the ambush back.
    auto& ambush = PlaceProxy<ProxyAmbush>(AddPool({{"name1", "king"}}),
                                           {{"alertArea", 10}, {"minDelayTime", 1}, {"maxDelayTime", 1}});
    const UniqueId id = UniqueId::Generate();
    ambush.SetUniqueID(id);
    // Reset has to keep the claim on the king for the ambush itself. If the claim stayed with what
    // was there before, the ambush would find him taken and bring nobody.
    ambush.Reset();
    Seconds(1.1f);
    EXPECT_EQ(Count("king"), 1);
    EXPECT_TRUE(DynamicCast<ProxyAmbush>(UniqueIdMap::Get()->GetEntity(id))) << "scripts and its group know it by that";
}

TEST_F(ProxyTest, ConditionsHoldItBackUntilTheyAreMet) {
    // Three proxies, each held back by something else: the difficulty, a faction and having been
    // disabled. Changing one condition at a time shows which of them reacts.
    Proxy& elite = PlaceProxy(AddPool(), {{"difficultyAtLeast", "Epic"}, {"chanceToRun", 100}});
    Proxy& liked = PlaceProxy(AddPool(), {{"factionRequired", "Survivors"},
                                          {"factionStanding", "friendly"},
                                          {"factionGreaterThan", true},
                                          {"chanceToRun", 100}});
    Proxy& disabled = PlaceProxy(AddPool(), {{"delayedRun", true}});
    disabled.Disable();
    // A disabled proxy ignores the call that would otherwise start it.
    disabled.DelayedRun();
    m_world.Frames(10);
    EXPECT_EQ(Count(), 0);
    // Ready is the state of a proxy that waits for its conditions, in contrast to LostChance or
    // NoPool.
    EXPECT_EQ(elite.GetState(), Proxy::State::Ready);
    // Difficulty 1 is Epic. It lets the first proxy run and leaves the second waiting for its
    // faction.
    gEngine->GetGameInfo()->SetDifficulty(1);
    m_world.Frame();
    EXPECT_EQ(Count(), 1);
    EXPECT_EQ(liked.GetState(), Proxy::State::Ready);
    m_player->GetFactionPack().SetValue(FactionPack::GetFactionFromString("Survivors"), 100000);
    m_world.Frame();
    // The elite's wolf and the liked one's. The disabled proxy has still added nothing.
    EXPECT_EQ(Count(), 2);
}

TEST_F(ProxyTest, ItIsAnnouncedOnceWhenItMayRun) {
    // Capturing begins before the proxy is placed, so an announcement made too early would be
    // counted.
    auto& events = m_world.Capture<GameEvent_GenericEntityInitialUpdate>();
    const unsigned id = PlaceProxy(AddPool(), {{"difficultyAtLeast", "Epic"}}).GetObjectId();
    for (const int difficulty : {0, 1}) {
        gEngine->GetGameInfo()->SetDifficulty(difficulty);
        m_world.Frames(5);
        // The difficulty doubles as the expected number: none while it is 0, and one at 1 even
        // though five frames pass.
        EXPECT_EQ(std::ranges::count(events, id, &GameEvent_GenericEntityInitialUpdate::objectId), difficulty);
    }
}

TEST_F(ProxyTest, OddWeightsKeepNoEntryFromBeingPicked) {
    // In the first case the weights add up to -1000000, and a negative weight has to count as
    // nothing, so no wolf comes. In the second, both kinds are equally likely: 20 wolves of 40 are
    // expected, and 10 to 30 leaves more than three standard deviations on either side.
    const struct {
        int wolfWeight, alphaWeight;
        int fewestWolves, mostWolves;
    } cases[] = {{-2000000, 1000000, 0, 0}, {kMost, kMost, 10, 30}};
    for (const auto& c : cases) {
        PlaceProxy(AddPool({{"spawnMin", 40},
                            {"spawnMax", 40},
                            {"weight1", c.wolfWeight},
                            {"name2", "alpha"},
                            {"weight2", c.alphaWeight}}));
        EXPECT_EQ(Count(), 40);
        EXPECT_GE(Count("wolf"), c.fewestWolves);
        EXPECT_LE(Count("wolf"), c.mostWolves);
        for (Monster* monster : GetMonsters()) ObjectManager::DestroyObject(monster);
    }
}

TEST_F(ProxyTest, DifficultyAndTimeOfDayChooseThePool) {
    const std::string wolf = AddPool(), alpha = AddPool({{"name1", "alpha"}}), king = AddPool({{"name1", "king"}});
    // Time 0.5 is day and time 0 is night. At difficulty 2 the Epic pool stands in for the
    // Legendary one, and having no time of its own it is chosen by night as well.
    const Entries record{{"pool1", wolf}, {"weight1", 1},     {"time1", "Day"},    {"pool2", alpha},
                         {"weight2", 1},  {"time2", "Night"}, {"poolEpic1", king}, {"weightEpic1", 1}};
    const struct {
        int difficulty;
        double time;
        const char* monster;
    } cases[] = {{0, 0.5, "wolf"}, {0, 0, "alpha"}, {2, 0, "king"}};
    for (const auto& c : cases) {
        gEngine->GetGameInfo()->SetDifficulty(c.difficulty);
        gEngine->GetAmbianceManager()->SetTime(c.time);
        // The record names its own pools, so it is placed directly and not through PlaceProxy,
        // which takes a pool.
        Place<Proxy>(record);
        ASSERT_EQ(Count(), 1) << c.monster;
        EXPECT_EQ(GetMonsters().front()->GetObjectName(), c.monster);
        ObjectManager::DestroyObject(GetMonsters().front());
    }
}

TEST_F(ProxyTest, AScriptHearsOfEachMonsterAndMayTakeTheProxyAway) {
    lua_State* lua = gEngine->GetLuaState();
    lua_pushinteger(lua, 0);
    lua_setglobal(lua, "spawned");
    // The lambda captures nothing, as Lua takes a plain function pointer. It destroys the proxy
    // from inside the call that the proxy makes for a new monster. Returning 0 tells Lua that
    // there are no results.
    lua_register(lua, "destroyProxyOf", [](lua_State* state) {
        const auto* wolf = ObjectManager::GetObject<Monster>(static_cast<unsigned>(lua_tonumber(state, 1)));
        ObjectManager::DestroyObject(wolf->GetProxyParentId());
        return 0;
    });
    // Both functions count a monster by its id, and "last" also removes the proxy that brought it.
    ASSERT_EQ(luaL_dostring(lua,
                            "function count(id) spawned = spawned + 1 end "
                            "function last(id) count(id) destroyProxyOf(id) end"),
              0);
    const std::string pool = AddPool({{"spawnMin", 3}, {"spawnMax", 3}});
    // Reading the global pushes it onto the Lua stack. The pop leaves the stack as it was for the
    // engine.
    const auto countHeard = [&] {
        lua_getglobal(lua, "spawned");
        const auto heard = lua_tointeger(lua, -1);
        lua_pop(lua, 1);
        return heard;
    };
    PlaceProxy(pool, {{"onSpawn", "count"}});
    EXPECT_EQ(countHeard(), 3);
    // With "last", the first of three wolves takes the proxy away, so the counter goes from 3 to 4
    // and not to 6. The proxy must stop there without touching its own members again.
    m_world.Record("doomed", {{"Class", "Proxy"}, {"pool1", pool}, {"weight1", 1}, {"onSpawn", "last"}});
    // The reference is not kept, because the proxy is gone once it has run.
    m_world.Spawn<Proxy>("doomed");
    m_world.Frame();
    EXPECT_EQ(countHeard(), 4);
    EXPECT_EQ(Count(), 4) << "the others went with it";
}

TEST_F(ProxyTest, AChestMayStandAmongTheMonsters) {
    int numChests = 0;
    // A chance of -1 brings the chest just as 100 does. Nothing is removed between the passes, so
    // the expected numbers grow from 1 to 2.
    for (const int chance : {100, -1}) {
        const std::string treasure =
            AddPool({{"fixedItemChance", chance}, {"fixedItemName3", "chest"}, {"fixedItemWeight3", 1}});
        PlaceProxy(AddPool(), {{"accessory1", treasure}});
        std::vector<FixedItemContainer*> chests;
        GetEntitiesInSphere(chests, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
        EXPECT_EQ(std::ssize(chests), ++numChests) << chance;
        EXPECT_EQ(Count(), numChests);
        EXPECT_EQ(Reload(*chests.back()).GetProxyLevel(), 1u) << "its loot is for that level at later visits, too";
    }
}

TEST_F(ProxyTest, ItRunsOnceAlthoughItsLevelComesBack) {
    Proxy& proxy = PlaceProxy(AddPool());
    ASSERT_EQ(Count(), 1);
    // The state is saved, which keeps the restored proxy from spawning a second wolf.
    EXPECT_EQ(Reload(proxy).GetState(), Proxy::State::HasRun);
    m_world.Frames(10);
    EXPECT_EQ(Count(), 1);

    Proxy& waiting = PlaceProxy(AddPool(), {{"difficultyAtLeast", "Legendary"}});
    // This one is saved while it waits. After the reload it must still watch its condition and run
    // once that is met.
    Proxy& restored = Reload(waiting);
    gEngine->GetGameInfo()->SetDifficulty(2);
    m_world.Frame();
    EXPECT_EQ(restored.GetState(), Proxy::State::HasRun);
    EXPECT_EQ(Count(), 2);
}

TEST_F(ProxyTest, OneWhoseMonstersComeByNightAwaitsALaterVisit) {
    // Both passes use a pool that suits the night only and start by day. They differ in whether
    // the proxy then needs a call to run.
    for (const bool isDelayed : {false, true}) {
        gEngine->GetAmbianceManager()->SetTime(0.5);
        auto* proxy = &PlaceProxy(AddPool(), {{"time1", "Night"}, {"delayedRun", isDelayed}});
        proxy = &Reload(*proxy);
        // By day no pool fits, and that outcome alone is not saved as final.
        EXPECT_EQ(proxy->GetState(), Proxy::State::NoPool);
        gEngine->GetAmbianceManager()->SetTime(0);
        // Nightfall by itself changes nothing. The pool is chosen anew when the proxy is loaded,
        // not while the player is there.
        m_world.Frames(5);
        EXPECT_EQ(Count(), 0) << "not under the player's eyes";
        proxy = &Reload(*proxy);
        m_world.Frame();
        EXPECT_EQ(Count(), isDelayed ? 0 : 1);
        // Starts the delayed proxy. For the other one, which has run already, the call must change
        // nothing, so both passes end with one wolf.
        proxy->DelayedRun();
        ASSERT_EQ(Count(), 1);
        ObjectManager::DestroyObject(GetMonsters().front());
        ObjectManager::DestroyObject(proxy);
    }
}

TEST_F(ProxyTest, AChestThatStandsThereByDayKeepsNoMonstersFromComingByNight) {
    const std::string treasure =
        AddPool({{"fixedItemChance", 100}, {"fixedItemName1", "chest"}, {"fixedItemWeight1", 1}});
    // The chest has no time of day, so it comes by day, while the wolf has to wait for the night.
    // Having placed the chest must not mark the proxy as finished.
    for (const bool isDelayed : {false, true}) {
        gEngine->GetAmbianceManager()->SetTime(0.5);
        auto* proxy = &PlaceProxy(AddPool(), {{"time1", "Night"}, {"accessory1", treasure}, {"delayedRun", isDelayed}});
        proxy->DelayedRun();
        EXPECT_EQ(Count(), 0);
        gEngine->GetAmbianceManager()->SetTime(0);
        proxy = &Reload(*proxy);
        m_world.Frame();
        // Needed for the delayed pass, and without effect in the other, where the proxy has run in
        // the frame before.
        proxy->DelayedRun();
        ASSERT_EQ(Count(), 1);
        std::vector<FixedItemContainer*> chests;
        GetEntitiesInSphere(chests, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
        // The second run brings the wolf but no second chest.
        ASSERT_EQ(chests.size(), 1u) << isDelayed;
        ObjectManager::DestroyObject(chests.front());
        ObjectManager::DestroyObject(GetMonsters().front());
        ObjectManager::DestroyObject(proxy);
    }
}

// A quest counts the dead of a group against that number.
TEST_F(ProxyTest, EachMonsterKnowsHowManyOfItsGroupCame) {
    // Twelve monsters don't fit into these extents, so some find no place. The alert area and the
    // spawn times matter to the ambush, which lets its monsters out one after another.
    const Entries narrow{{"placementExtents", 0.8f}, {"alertArea", 10}, {"minSpawnTime", 1}, {"maxSpawnTime", 1}};
    const std::string pool = AddPool({{"spawnMin", 12}, {"spawnMax", 12}});
    const Proxy* const proxies[] = {&PlaceProxy(pool, narrow), &PlaceProxy<ProxyAmbush>(pool, narrow)};
    // The ids are read before the first reload, since the pointers are of no use after it.
    for (const unsigned id : {proxies[0]->GetObjectId(), proxies[1]->GetObjectId()}) {
        // The ambush is interrupted by four reloads while it still has monsters to let out, so
        // their number has to be corrected across visits, too.
        for (int visit = 0; visit < 4; ++visit) {
            Seconds(2.5f);
            ReloadLevel();
        }
        Seconds(10);
        std::vector<Monster*> group = GetMonsters();
        // Both groups stand around the same spot, so they are told apart by the proxy they come
        // from.
        std::erase_if(group, [id](const Monster* monster) { return monster->GetProxyParentId() != id; });
        EXPECT_GT(group.size(), 1u);
        // Some must have found no room, or the next check would prove nothing.
        EXPECT_LT(group.size(), 12u);
        // The number is that of the monsters which came, not the twelve asked for. Those placed
        // earlier must be told when a later one finds no room.
        for (const Monster* monster : group) EXPECT_EQ(monster->GetProxyNumSiblings(), group.size());
    }
}

TEST_F(ProxyTest, AResetLevelHasItsBossAgainUnlessHeLivesElsewhere) {
    m_world.Record("throne", {{"Class", "Proxy"}, {"pool1", AddPool({{"name1", "king"}})}, {"weight1", 1}});
    // A second boss, who comes out of the knight's treasure proxy and not out of one that belongs
    // to the level.
    m_world.Record("heir", {{"Class", "Monster"}, {"monsterClassification", "Boss"}, {"controller", "mind"}});
    m_world.Record("chamber", {{"Class", "Proxy"}, {"pool1", AddPool({{"name1", "heir"}})}, {"weight1", 1}});
    m_world.Record(
        "knight",
        {{"Class", "Monster"}, {"characterLife", 10}, {"controller", "mind"}, {"treasureProxyName", "chamber"}});
    World& world = *gEngine->GetWorld();
    // A region of its own, far from the one the player starts in, so that it can be unloaded and
    // reset while he is away.
    ReadWorldText(
        "region id=2 size=100,20,100 offset=5000,0,0\n"
        "place region=2 record=throne at=50,0,50 id=1\n"
        "place region=2 record=knight at=60,0,50 id=2",
        "test", world);
    Region* court = world.GetRegionById(2);
    // The level is reset in one of two ways: by the teleport, or by a direct call before a
    // teleport that leaves it alone. The ASSERT is allowed here because the lambda returns
    // nothing, and it leaves just the lambda.
    const auto enter = [&](bool isResetByHost = false) {
        if (isResetByHost) world.ResetLevel(court);
        gGameEngine->InitiatePlayerTeleport(5020, 0, 20, TeleportEffect{}, /*resetTargetLevel=*/!isResetByHost);
        Seconds(5);
        ASSERT_EQ(m_player->GetRegion(), court);
    };
    // The player has to be out of the region before it is unloaded.
    const auto leave = [&] {
        StandAt(3);
        world.UnloadLevel(court);
        m_world.Frame();
    };
    // Gives null when no monster of that record is in the region.
    const auto find = [&](const char* record) {
        std::vector<Monster*> monsters;
        GetEntitiesInSphere(monsters, court, {{50, 0, 50}, 50});
        const auto found = std::ranges::find(monsters, record, &Monster::GetObjectName);
        return found == monsters.end() ? nullptr : *found;
    };
    // A killed boss must be free again after each reset, both the king from the level's proxy and
    // the heir from the knight's. The first two visits reset by teleport, the third by the direct
    // call.
    for (int visit = 0; visit < 3; ++visit) {
        enter(/*isResetByHost=*/visit == 2);
        ASSERT_NE(find("king"), nullptr) << visit;
        Kill(*find("king"));
        Kill(*find("knight"));
        Seconds(1);
        EXPECT_NE(find("heir"), nullptr) << visit;
        leave();
    }
    enter();
    // The king is alive and in another region, so unloading and resetting this one doesn't take
    // him away. His claim holds, and the throne stays empty at the next visit.
    find("king")->SetCoords(WorldCoords(m_world.At(512, 512)));
    leave();
    enter();
    EXPECT_EQ(find("king"), nullptr);
    EXPECT_EQ(m_world.CountObjects("king"), 1);
}

TEST_F(ProxyTest, WhatALevelBeginsWithSpawnsNothingBehindClosedDoors) {
    // The extents of 8 around z = 8 reach as far as z = 16, well past the door at z = 10, so
    // wolves would land behind it if nothing stopped them.
    m_world.Record("den", {{"Class", "Proxy"},
                           {"pool1", AddPool({{"spawnMin", 9}, {"spawnMax", 9}})},
                           {"weight1", 1},
                           {"placementExtents", 8}});
    // Makes its four wolves in one burst, right after the nest has appeared.
    m_world.Record("brood", {{"Class", "Skill_MonsterGenerator"},
                             {"skillMaxLevel", 1},
                             {"spawnObjects", "wolf"},
                             {"petLimit", 4},
                             {"petBurstSpawn", 4},
                             {"petPeriod", 9}});
    m_world.Record("nest", {{"Class", "Monster"},
                            {"characterLife", 10},
                            {"controller", "mind"},
                            {"skillName1", "brood"},
                            {"skillLevel1", 1}});
    m_world.Record("door", {{"Class", "FixedItemDoor"}, {"mesh", "wall.msh"}});
    World& world = *gEngine->GetWorld();
    // The walls reach from x = 0 to 9 and from 11 to 20, and the door closes the gap between them.
    // It is listed after the den and the nest, yet it has to be in their way when they spawn.
    ReadWorldText(
        "region id=2 size=20,20,20 offset=5000,0,0\n"
        "wall region=2 at=4.5,1,10 size=9,2,0.5\n"
        "wall region=2 at=15.5,1,10 size=9,2,0.5\n"
        "place region=2 record=den at=10,0,8 id=1\n"
        "place region=2 record=nest at=10,0,8 id=2\n"
        "place region=2 record=door at=10,0,10 id=3",
        "test", world);
    Region* house = world.GetRegionById(2);
    world.LoadLevel(house);
    m_world.Frames(3);
    std::vector<Monster*> monsters;
    GetEntitiesInSphere(monsters, house, {{10, 0, 10}, 20});
    // Nine wolves and the nest make ten, so the count proves that at least one of the brood has
    // come as well.
    EXPECT_GT(monsters.size(), 10u) << "nine wolves, the nest and its brood";
    for (const Monster* monster : monsters) EXPECT_LT(monster->GetCoords().GetRegionPosition().z, 10);
}

TEST_F(ProxyTest, OneOfAUniqueGroupRunsAndAUnifiedOneChoosesAlike) {
    const std::string wolf = AddPool(), alpha = AddPool({{"name1", "alpha"}});
    m_world.Record("den", {{"Class", "Proxy"},
                           {"pool1", wolf},
                           {"weight1", 1},
                           {"pool2", alpha},
                           {"weight2", 1},
                           {"placementExtents", 10}});
    // In a unique group one of the eight proxies runs. In a unified group all run and make the
    // same choice, which eight independent draws between two pools would do once in 128 times.
    for (const char* type : {"Unique Entities", "Unified Entities"}) {
        std::vector<UniqueId> ids(8);
        for (UniqueId& id : ids) id = UniqueId::Generate();
        InstanceGroupManager::Get()->AddGroup(type, ids);
        for (const UniqueId& id : ids) {
            // Created without loading, so that the id is set before LoadObjectData. The proxy
            // finds its group by that id, which has to be known by then.
            auto* proxy = ObjectManager::CreateObjectFromFile<Proxy>("den", 0, false);
            proxy->SetUniqueID(id);
            ObjectManager::LoadObjectData(proxy);
            gEngine->GetWorld()->AddEntity(proxy, m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z), true);
        }
        m_world.Frame();
        const int wolves = Count("wolf"), alphas = Count("alpha");
        EXPECT_EQ(std::min(wolves, alphas), 0) << type;
        // The std::string makes this a comparison of text and not of pointers.
        EXPECT_EQ(std::max(wolves, alphas), type == std::string("Unique Entities") ? 1 : 8);
        for (Monster* monster : GetMonsters()) ObjectManager::DestroyObject(monster);
    }
}

// --- Those that let their monsters out over time --------------------------------------------------------------------

TEST_F(ProxyTest, NoPoolMakesMoreThanTheLimit) {
    // Three ways to ask for too many: by the total, by the champions and by an entry that comes as
    // often as its limit. The cap of 1024 has to hold for each.
    const Entries kCases[] = {
        {{"spawnMin", kMost}, {"spawnMax", kMost}},
        {{"championMin", kMost}, {"championMax", kMost}, {"nameChampion1", "wolf"}, {"weightChampion1", 1}},
        {{"alwaysSpawn1", true}, {"limit1", kMost}},
    };
    for (const Entries& counts : kCases) {
        const std::string pool = AddPool(counts);
        // The monsters exist as soon as the proxy is made, before anything is placed, so
        // CountObjects finds them without a frame.
        Proxy& proxy = m_world.Make<Proxy>(Write<Proxy>({{"pool1", pool}, {"weight1", 1}}));
        EXPECT_EQ(m_world.CountObjects("wolf"), 1024) << counts.front().key;
        EXPECT_EQ(m_world.CountLogged(pool + " asks for too many actors"), 1) << counts.front().key;
        // Takes the monsters that were not placed along with it, or the next count would start
        // above zero.
        ObjectManager::DestroyObject(&proxy);
    }
}

TEST_F(ProxyTest, AnAmbushWaitsForAPlayerAndComesInGroups) {
    // Well outside the alert area of 10, so the delay must not begin.
    StandAt(40);
    auto& ambush = PlaceProxy<ProxyAmbush>(AddPool({{"spawnMin", 5}, {"spawnMax", 5}}), {{"alertArea", 10},
                                                                                         {"minDelayTime", 1},
                                                                                         {"maxDelayTime", 1},
                                                                                         {"minSpawnTime", 2},
                                                                                         {"maxSpawnTime", 2},
                                                                                         {"minGroupSize", 2},
                                                                                         {"maxGroupSize", 2},
                                                                                         {"spawnThreshold", 3}});
    Seconds(5);
    EXPECT_EQ(Count(), 0);
    // The delay of one second starts now: nobody after 0.5 s, and the first group of two after 1.5
    // s.
    StandAt(5);
    Seconds(0.5f);
    EXPECT_EQ(Count(), 0);
    Seconds(1);
    ASSERT_EQ(Count(), 2);
    // Counts those still inside the ambush, too: five belong to the group although two have come.
    EXPECT_EQ(GetMonsters().front()->GetProxyNumSiblings(), 5u);

    // The second group is due 2 s after the first. Half a second of that had passed at most, so
    // nobody comes 1 s after the reload, but two more are there after 1.6 s.
    auto& restored = Reload(ambush);
    Seconds(1);
    EXPECT_EQ(Count(), 2) << "its wait goes on";
    Seconds(0.6f);
    EXPECT_EQ(Count(), 4) << "three wait in the ambush that came back";
    // Four are alive and the threshold is 3, so the fifth is held back however long it takes.
    Seconds(5);
    EXPECT_EQ(Count(), 4) << "too many are alive";
    // With nobody left alive the threshold no longer applies, and the last one comes.
    for (Monster* monster : GetMonsters()) Kill(*monster);
    Seconds(3);
    EXPECT_EQ(Count(), 1);
    std::vector<unsigned> placed;
    restored.GetPlacedObjects(placed);
    EXPECT_FALSE(placed.empty());
}

TEST_F(ProxyTest, AnAmbushNoticesPlayersBeforeItHasRun) {
    auto& ambush = PlaceProxy<ProxyAmbush>(
        AddPool(), {{"delayedRun", true}, {"alertArea", 10}, {"minDelayTime", 1}, {"maxDelayTime", 1}});
    // The player was within the alert area when the ambush was placed, which started the delay.
    // Walking away doesn't stop it.
    StandAt(40);
    Seconds(1.1f);
    EXPECT_EQ(Count(), 0);
    ambush.DelayedRun();
    m_world.Frame();
    // The delay was counted from the moment he was noticed and not from DelayedRun, so one frame
    // is enough.
    EXPECT_EQ(Count(), 1) << "its delay is over, and he needn't be near any more";
}

TEST_F(ProxyTest, WhoPassesByDaySpringsNoAmbushOfTheNight) {
    gEngine->GetAmbianceManager()->SetTime(0.5);
    auto& ambush = PlaceProxy<ProxyAmbush>(AddPool(), {{"alertArea", 10}, {"time1", "Night"}});
    // By day the ambush has no pool, so his having been near must not count as an alarm. Otherwise
    // it would go off after the reload by night, with him 40 away.
    StandAt(40);
    gEngine->GetAmbianceManager()->SetTime(0);
    Reload(ambush);
    Seconds(1);
    EXPECT_EQ(Count(), 0);
    StandAt(5);
    Seconds(1);
    EXPECT_EQ(Count(), 1);
}

TEST_F(ProxyTest, ANegativeThresholdHoldsNoAmbushBack) {
    // Taken literally, even zero living monsters would exceed -1 and the ambush would wait for
    // good. A negative threshold means none.
    PlaceProxy<ProxyAmbush>(AddPool({{"spawnMin", 3}, {"spawnMax", 3}}), {{"alertArea", 10}, {"spawnThreshold", -1}});
    m_world.Frames(5);
    EXPECT_EQ(Count(), 3);
}

TEST_F(ProxyTest, ABackdropShowsItsMonstersOneByOne) {
    // Wait times are in milliseconds here, unlike the delays of an ambush, which are in seconds.
    PlaceProxy<ProxyMenu>(AddPool({{"spawnMin", 3}, {"spawnMax", 3}}), {{"minWaitTime", 1000}, {"maxWaitTime", 1000}});
    // The steps of 1.05 s stay a little ahead of the waits: one monster after 1.05 s, two after
    // 2.1 s, three after 3.15 s, and no fourth after that.
    for (int expected = 0; expected <= 3; ++expected) {
        EXPECT_EQ(Count(), expected);
        Seconds(1.05f);
    }
    EXPECT_EQ(Count(), 3);
}

TEST_F(ProxyTest, ABackdropsFirstWaitBeginsWithItsRun) {
    auto& backdrop =
        PlaceProxy<ProxyMenu>(AddPool(), {{"minWaitTime", 1000}, {"maxWaitTime", 1000}, {"delayedRun", true}});
    // Three seconds pass before the run. If they counted towards the wait, the wolf would come at
    // once and not between 0.9 and 1.1 s after DelayedRun.
    Seconds(3);
    backdrop.DelayedRun();
    Seconds(0.9f);
    EXPECT_EQ(Count(), 0);
    Seconds(0.2f);
    EXPECT_EQ(Count(), 1);
}

TEST_F(ProxyTest, TheOthersOfABackdropComeAtALaterVisit) {
    // Two wolves, and the king, of whom a game has only one.
    auto* backdrop = &PlaceProxy<ProxyMenu>(AddPool({{"alwaysSpawn1", true},
                                                     {"limit1", 2},
                                                     {"name2", "king"},
                                                     {"weight2", 1},
                                                     {"spawnMin", 3},
                                                     {"spawnMax", 3}}),
                                            {{"minWaitTime", 1000}, {"maxWaitTime", 1000}});
    // One more monster comes in each round until all three are there, and the last round shows
    // that no fourth follows.
    for (const int expected : {0, 1, 2, 3, 3}) {
        EXPECT_EQ(Count(), expected);
        // Saved in the midst of its work each time. The backdrop must keep those still to come,
        // and the king among them must not be refused because his own claim is in force.
        backdrop = &Reload(*backdrop);
        Seconds(1);
    }
    EXPECT_EQ(Count("king"), 1);
}

}  // namespace
}  // namespace GAME
