/*
 * Checks how a shrine goes from dormant to restored in a small test world, whether by offerings or
 * by the death of its guardians, and what the player gets for it. The fixture writes the records
 * for loot, wolves and effects; Visit plans the shrine into a level and brings the player there,
 * while Cleanse and CallGuardians send the engine the two requests that move it on. The tests then
 * let frames pass, often leave and return, and read state, attached effects and rewards. A planned
 * shrine is known by its UniqueId, so after a new visit it is looked up again through GetShrine
 * and no older reference is used.
 */
#include <lua.hpp>

#include "engine/core/GameInfo.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/spawning/Proxy.h"
#include "tests/support/PaintedItem.h"
#include "tests/world/VisitFixture.h"

namespace GAME {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ShrineState = StaticShrine_State;

class StaticShrineTest : public VisitFixture {
protected:
    // The records name one another, from controller to wolf to pool to proxy. With spawnMin and
    // spawnMax both 2 the pool gives exactly two wolves, and the guardian tests count on that
    // number.
    StaticShrineTest() {
        m_world.Record("square.tex", {{"width", 32}, {"height", 32}});
        m_world.Record("bone", {{"Class", "PaintedItem"}});
        m_world.Record("shrine loot", {{"lootTable", "one cap"}});
        m_world.Record("wolfcontroller", {{"Class", "ControllerMonster"}});
        m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 10}, {"controller", "wolfcontroller"}});
        m_world.Record("wolves", {{"spawnMin", 2}, {"spawnMax", 2}, {"name1", "wolf"}, {"weight1", 100}});
        const Entries proxy{{"pool1", "wolves"}, {"weight1", 1}, {"placementExtents", 10}, {"delayedRun", true}};
        m_pack = Write<Proxy>(proxy);
        // The ambush starts from the plain proxy's entries, so it brings the same two wolves, but
        // it can hold a wolf back until its spawn time or until someone comes into its alert area.
        Entries ambush = proxy;
        ambush.insert(ambush.end(),
                      {{"Class", "ProxyAmbush"}, {"alertArea", 20}, {"minSpawnTime", 5}, {"maxSpawnTime", 5}});
        m_world.Record("ambush", LoadTable(ambush));
        for (const char* effect : {"smoke", "flash", "glow"})
            m_world.Record(effect, {{"Class", "EffectEntity"}, {"looping", true}});
        m_world.Record("chime", {{"Class", "SoundPak"}});
    }

    // The entries of more follow the defaults, and a key given twice takes its later value: the
    // loot test replaces normalLootTable in this way. The default place, 6 from the shrine, is
    // well inside the bindRadius of 15. The returned reference serves until the level is left.
    StaticShrine& Visit(const Entries& more = {}, const Vec3& playerOffset = {0, 0, 6}) {
        Entries record{{"bindRadius", 15},
                       {"devotionPoints", 2},
                       {"normalXPReward", 30},
                       {"normalLootTable", "shrine loot"},
                       {"dormantAnimation", "idle.anm"},
                       {"dormantToRestoredAnimation", "open.anm"},
                       {"dormantToRestoredSound", "chime"},
                       {"restoredAnimation", "close.anm"},
                       {"dormantLoopingEffect", "smoke"},
                       {"dormantToRestoredEffect", "flash"},
                       {"restoredLoopingEffect", "glow"}};
        record.insert(record.end(), more.begin(), more.end());
        m_id = Plan<StaticShrine>(record);
        Enter(playerOffset);
        return GetShrine();
    }
    // The result of Find is dereferenced unchecked, so the shrine's level must be loaded when this
    // is called.
    StaticShrine& GetShrine() const { return *Find<StaticShrine>(m_id); }
    unsigned GetShrineId() const { return GetShrine().GetObjectId(); }
    void Cleanse() const { gGameEngine->CleanseShrineToServer(GetPlayerId(), GetShrineId()); }
    // Five frames are enough for a plain pack to appear: one test counts two wolves straight after
    // this call.
    void CallGuardians() {
        gGameEngine->StartShrineProxyToServer(GetPlayerId(), GetShrineId());
        m_world.Frames(5);
    }
    // Dead wolves may still be found among the living, so they are passed over. The 1000 points
    // are far above the wolf's life of 10. False means that no wolf is alive, which some tests use
    // to show that none has come yet.
    bool KillAWolf() {
        for (Monster* wolf : FindAll<Monster>()) {
            if (!wolf->IsAlive()) continue;
            wolf->SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
            m_world.Frames(5);
            return true;
        }
        return false;
    }
    // Follows from the defaults in Visit: one reward is 2 devotion points, 30 experience and one
    // item, so a second one given by mistake would show as 4, 60 and 2. A count of 0 shows that
    // nothing was given.
    void ExpectRewards(unsigned count) {
        EXPECT_EQ(m_player->GetTotalDevotionPoints(), 2 * count);
        EXPECT_EQ(m_player->GetExperiencePoints(), 30 * count);
        EXPECT_EQ(FindAll<Item>().size(), count);
    }
    // What the main player is told when he uses it; empty when its window opens.
    std::wstring Use() {
        // Without this, a notice from an earlier use would be returned when the window opens and
        // nothing new is said.
        gGameEngine->ClearUINotifications();
        GetShrine().RequestToUse(GetPlayerId());
        const auto& notices = gGameEngine->GetUINotifications();
        return notices.empty() ? L"" : notices.back().text;
    }

    UniqueId m_id;
    // Names the record of the plain proxy, ready to be put under normalMonsterSpawn.
    std::string m_pack;
};

TEST_F(StaticShrineTest, OfferingsRestoreItAndItRewardsOnce) {
    // The capture begins before the click, and the reference sees events that are sent later.
    const auto& windows = m_world.Capture<GameEvent_Shrine>();
    Item& bone = m_world.Make<Item>("bone");
    const unsigned boneId = bone.GetObjectId();
    m_player->GiveItemToCharacter(&bone, true);
    // Only the second offering is filled, so the first must show as a blank instead of taking over
    // the second's item.
    StaticShrine& shrine = Visit({{"normalOffering2", "bone"}});
    EXPECT_TRUE(IsBlocked());
    EXPECT_THAT(GetAttached(shrine), ElementsAre("smoke"));
    EXPECT_TRUE(m_player->IsDiscoveredShrineUIDKnown(m_id));
    EXPECT_EQ(shrine.GetOffering1DisplayName(), L" ");
    const unsigned shownId = shrine.GetOffering2Id();
    EXPECT_TRUE(ObjectManager::GetObject<Item>(shownId)->GetCraftingDisplay());

    Click(shrine);
    ASSERT_TRUE(WaitFor([&] { return !windows.empty(); }));
    EXPECT_EQ(windows[0].shrineId, GetShrineId());
    EXPECT_FALSE(windows[0].hasProxy);

    ASSERT_NE(ObjectManager::GetObject(boneId), nullptr);
    // GetItems fills in what the shrine asks for, and the command pays with it: the player's bone
    // still exists here and is gone two frames later.
    CleanseShrineConfigInfo offer{.shrineId = GetShrineId()};
    shrine.GetItems(offer.items[0], offer.items[1], offer.items[2]);
    GetController().SendCleanseShrineCmd(offer);
    // Two requests come before the shrine has had a frame to react. They must start one
    // restoration, which the single chime shows.
    Cleanse();
    Cleanse();
    m_world.Frames(2);
    EXPECT_EQ(ObjectManager::GetObject(boneId), nullptr);
    EXPECT_EQ(shrine.GetState(), ShrineState::Restoring);
    EXPECT_EQ(CountVoices("chime"), 1);
    // open.anm takes one second, so 1.1 s brings the restoration to its end. The flash of the
    // change then still hangs on the shrine beside the glow; a shrine that is loaded already
    // restored has just the glow.
    Seconds(1.1f);
    EXPECT_EQ(shrine.GetState(), ShrineState::Restored);
    EXPECT_EQ(shrine.GetCurrentAnimation()->GetName(), "close.anm");
    EXPECT_THAT(GetAttached(shrine), ElementsAre("flash", "glow"));
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), testing::IsSupersetOf({56u, 58u}));
    EXPECT_EQ(Use(), L"tagShrineActivated");
    // A restored shrine must take a further request without paying a second time.
    Cleanse();
    Seconds(1);
    ExpectRewards(1);

    // The item made for display goes when the shrine goes, or each visit would leave one more
    // behind.
    Revisit();
    EXPECT_EQ(ObjectManager::GetObject(shownId), nullptr);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    Leave();
    // Resetting drops what was saved with the level, so the restored state can now come from the
    // player alone.
    GetWorld().ResetLevel(m_level);
    Enter();
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored) << "the player knows it from his save";
    EXPECT_THAT(GetAttached(GetShrine()), ElementsAre("glow"));
}

TEST_F(StaticShrineTest, LeavingInTheMiddleOfItsRestorationNeitherStopsNorRepeatsIt) {
    // The script keeps the id it is given in a global, where the test can read it after the visit.
    ASSERT_EQ(luaL_dostring(gEngine->GetLuaState(), "function restored(id) shrine = id end"), 0);
    // The level is left before a single frame has followed the request. The shrine must come back
    // already restored, without playing its chime, and the script must have been given the id that
    // the shrine has now.
    Visit({{"onRestored", "restored"}});
    Cleanse();
    Revisit();  // before the command has run
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    EXPECT_EQ(CountVoices("chime"), 0);
    lua_getglobal(gEngine->GetLuaState(), "shrine");
    EXPECT_EQ(lua_tointeger(gEngine->GetLuaState(), -1), GetShrineId());
    // lua_getglobal pushed the value, and the Lua state belongs to the engine, so the stack is put
    // back as it was.
    lua_pop(gEngine->GetLuaState(), 1);
    // The 2 points at the end are those of one reward: neither the return nor this second request
    // pays again.
    Cleanse();
    Seconds(1);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    EXPECT_EQ(m_player->GetTotalDevotionPoints(), 2u);
}

TEST_F(StaticShrineTest, ItsLootLiesWithinReachThoughItsLevelIsLeftBeforeItFalls) {
    // The box has its centre at height 1 and extends 1 up and down, so its top is at 2, and it
    // extends 3 to the sides. The loot must therefore be set down on the ground at height 0, not
    // on or inside the altar, where the player could not pick it up.
    m_world.Record("altar.msh", {{"boxCentre", {0, 1, 0}}, {"boxExtents", {3, 1, 3}}});
    m_world.Record("bones", {{"Class", "LootItemTable_FixedWeight"}, {"lootName1", "bone"}, {"lootWeight1", 1}});
    m_world.Record("one bone",
                   {{"numberWeights", {0, 1000000}}, {"loot3Chance", 1}, {"loot3Name1", "bones"}, {"loot3Weight1", 1}});
    m_world.Record("altar loot", {{"lootTable", "one bone"}});
    Visit({{"mesh", "altar.msh"}, {"normalLootTable", "altar loot"}});
    Cleanse();
    // One frame lets the request run, so the level is left during the restoration and before the
    // loot has dropped.
    m_world.Frame();
    Revisit({0, 0, 8});
    Seconds(1);
    ExpectRewards(1);
    Item& loot = *FindAll<Item>().at(0);
    EXPECT_NEAR(loot.GetCoords().GetRegionPosition().y, 0, 0.01f);
    Click(loot);
    // Once picked up, the bone is no longer found in the world, yet its object must live on.
    EXPECT_TRUE(WaitFor([&] { return FindAll<Item>().empty(); }));
    Seconds(1);
    EXPECT_EQ(m_world.CountObjects("bone"), 1) << "in his bag";
}

// So it is on a client that gets the shrine and its next command in one frame.
TEST_F(StaticShrineTest, WhatHappensBeforeItsFirstUpdateIsNotUndoneByItsSavedState) {
    Visit();
    Leave();
    // No frame is run between loading and the request, so the shrine has its saved dormant state
    // but has not been updated yet. If its first update applied that state afterwards, it would
    // undo the request and the reward would be lost.
    GetWorld().LoadLevel(m_level);
    MovePlayer({0, 0, 6});
    Cleanse();
    EXPECT_TRUE(GetShrine().IsCleansed());
    Seconds(2);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    ExpectRewards(1);
}

TEST_F(StaticShrineTest, ItRestoresWhenItsLastGuardianFallsAlsoAtALaterVisit) {
    const auto& windows = m_world.Capture<GameEvent_Shrine>();
    Visit({{"normalMonsterSpawn", m_pack}});
    EXPECT_EQ(Use(), L"");
    EXPECT_TRUE(windows.at(0).hasProxy);
    // While the pack has not been called, Cleanse does not restore a guarded shrine: after the
    // next visit it still smokes, and no wolf has come.
    Cleanse();
    Revisit();
    EXPECT_THAT(FindAll<Monster>(), IsEmpty());
    EXPECT_THAT(GetAttached(GetShrine()), ElementsAre("smoke")) << "though it was left engaged";

    // Both wolves must fall. With one dead the shrine stays guarded although the player returns
    // and asks twice, and the count of one proxy shows that returning does not call another pack.
    CallGuardians();
    EXPECT_EQ(FindAll<Monster>().size(), 2u);
    EXPECT_EQ(Use(), L"tagShrineBusy");
    EXPECT_TRUE(KillAWolf());
    for (int visit = 0; visit < 2; ++visit) {
        Revisit();
        Cleanse();
        Seconds(1);
        EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded);
    }
    ExpectRewards(0);
    EXPECT_EQ(FindAll<Proxy>().size(), 1u);

    EXPECT_TRUE(KillAWolf());
    // 0.6 s lies within the one second of restoring. Leaving at that point must still end in a
    // restored shrine and a single reward.
    Seconds(0.6f);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restoring);
    Revisit();
    Seconds(2);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    ExpectRewards(1);
    // Calling the pack again must not take a restored shrine back to Guarded.
    CallGuardians();
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
}

// Whoever they chase leads them away, and later leaves both levels. The shrine's may stay loaded longer than theirs.
TEST_F(StaticShrineTest, GuardiansInALevelThatIsUnloadedLiveOn) {
    // The second region lies 2200 along x, so that the wolves can stand in another level than
    // their shrine.
    PlanLine("region id=11 size=200,20,200 offset=2200,0,0");
    Visit({{"normalMonsterSpawn", m_pack}});
    Region* next = GetWorld().GetRegionById(11);
    GetWorld().LoadLevel(next);
    CallGuardians();
    for (Monster* wolf : FindAll<Monster>()) wolf->SetCoords(WorldCoords(WorldVec3(next, {20, 0, 100})));
    // Takes the player far from both levels and unloads the one with the wolves. They are then out
    // of the world but not dead, and the shrine must not take their absence for their end.
    const auto goFarAway = [&] {
        m_player->SetCoords(WorldCoords(m_world.At(512, 512)));
        GetWorld().UnloadLevel(next);
        Seconds(1);
    };
    goFarAway();
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded);
    Revisit({0, 0, 6});
    goFarAway();
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded) << "also when the shrine itself has come back";

    MovePlayer({0, 0, 6});
    m_world.Frames(2);
    // Both wolves must come back alive with their level, at the place where they were left.
    std::vector<Monster*> wolves;
    GetEntitiesInSphere(wolves, next, {{20, 0, 100}, 10});
    ASSERT_EQ(wolves.size(), 2u);
    // The id is kept instead of the pointer, since frames run and a level is unloaded before it is
    // used; kill looks the wolf up by it.
    const unsigned lastId = wolves[1]->GetObjectId();
    const auto kill = [this](unsigned id) {
        ObjectManager::GetObject<Monster>(id)->SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false,
                                                            false);
        m_world.Frames(5);
    };
    kill(wolves[0]->GetObjectId());
    // The last wolf is moved to the shrine's side, so that unloading the other level takes away
    // only the corpse. One dead and one alive must still mean Guarded.
    ObjectManager::GetObject<Monster>(lastId)->SetCoords(WorldCoords(At({0, 0, 10})));
    goFarAway();  // its corpse is saved with the level
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded);
    // The last wolf dies while the player is far away. The shrine waits until he is near again and
    // then restores itself without a new request, so that the reward reaches him.
    kill(lastId);
    Seconds(1);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded) << "or nobody would be rewarded";
    MovePlayer({0, 0, 6});
    Seconds(2);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    ExpectRewards(1);
}

TEST_F(StaticShrineTest, WhoLiesDeadBesideItIsRewardedToo) {
    Visit();
    m_player->SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    ASSERT_TRUE(WaitFor([&] { return !m_player->IsAlive(); }));
    Cleanse();
    m_world.Frame();
    // Shows that the request ran while he was dead. Had he been revived by then, the reward below
    // would prove nothing about the dead.
    EXPECT_FALSE(m_player->IsAlive());
    Seconds(2);
    ExpectRewards(1);
    EXPECT_TRUE(GetShrine().IsActiveForMainPlayer());
}

TEST_F(StaticShrineTest, GuardiansThatAnAmbushStillHoldsCount) {
    Visit({{"normalMonsterSpawn", "ambush"}});
    CallGuardians();
    EXPECT_TRUE(KillAWolf());
    // The ambush still holds the second wolf, so none is found alive, and the shrine must not take
    // that for victory.
    EXPECT_FALSE(KillAWolf());
    // At 40 the player is outside the alert area of 20.
    Revisit({0, 0, 40});
    Seconds(1);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded);

    MovePlayer({0, 0, 6});
    // KillAWolf is called again and again here, so it strikes the second wolf once it has come.
    ASSERT_TRUE(WaitFor([&] { return KillAWolf(); }));
    Seconds(2);
    ExpectRewards(1);
}

TEST_F(StaticShrineTest, GuardiansWhoComeOneByOneCount) {
    m_world.Record("parade", {{"Class", "ProxyMenu"},
                              {"pool1", "wolves"},
                              {"weight1", 1},
                              {"placementExtents", 10},
                              {"delayedRun", true},
                              {"minWaitTime", 1000},
                              {"maxWaitTime", 1000}});
    Visit({{"normalMonsterSpawn", "parade"}});
    Seconds(2);
    CallGuardians();
    // The wait of 1000 is in milliseconds, so 1.1 s in each round is enough for the next wolf.
    // Between the first death and the second arrival no guardian is alive; had the shrine restored
    // itself then, the second round would not find it guarded.
    for (int guardian = 0; guardian < 2; ++guardian) {
        Revisit({0, 0, 6});
        Seconds(1.1f);
        EXPECT_EQ(GetShrine().GetState(), ShrineState::Guarded);
        EXPECT_TRUE(KillAWolf());
    }
    Seconds(2);
    ExpectRewards(1);
}

TEST_F(StaticShrineTest, GuardiansOfAHarderGameKeepNobodyWaiting) {
    m_world.Record(
        "elite",
        {{"Class", "Proxy"}, {"pool1", "wolves"}, {"weight1", 1}, {"delayedRun", true}, {"difficultyAtLeast", "Epic"}});
    // The game is below Epic, so the proxy brings nobody. An empty pack must count as beaten, or
    // the shrine would wait for ever.
    Visit({{"normalMonsterSpawn", "elite"}});
    CallGuardians();
    Seconds(2);
    EXPECT_FALSE(KillAWolf());
    ExpectRewards(1);
}

TEST_F(StaticShrineTest, ALockHoldsEverythingBackUntilItIsTakenOff) {
    m_world.Text("tagSealed", L"Sealed");
    Visit({{"normalMonsterSpawn", m_pack}, {"normalLocked", true}, {"lockedTextTag", "tagSealed"}});
    // A tag without a text of its own is shown as the tag itself, which is why only tagSealed
    // turns into words here.
    EXPECT_EQ(Use(), L"tagShrineLocked");
    EXPECT_EQ(GetShrine().GetGameDescription(false, false), L"tagShrineDesecrated^nSealed");
    EXPECT_EQ(GetShrine().GetGameDescription(false, true), L"^ytagShrineDesecrated");
    // The pack can be called and killed under the lock, but neither that nor the request restores
    // the shrine. Once the lock is off, it finishes by itself what has been earned.
    CallGuardians();
    EXPECT_TRUE(KillAWolf() && KillAWolf());
    Cleanse();
    Seconds(1);
    ExpectRewards(0);
    GetShrine().SetLocked(false);
    Seconds(2);
    ExpectRewards(1);
    // A lock put on after the restoration no longer shows in the description.
    GetShrine().SetLocked(true);
    EXPECT_EQ(GetShrine().GetGameDescription(false, false), L"tagShrineRestored");
}

TEST_F(StaticShrineTest, WhoIsTooFarGetsNothingAndAStrangerCannotCleanseIt) {
    // 16 is just outside the bindRadius of 15.
    Visit({}, {0, 0, 16});
    // A request with the spawned player's id leaves the shrine dormant. The main player's own
    // request restores it even from 16 away, but the reward is kept from him because he is outside
    // the radius.
    gGameEngine->CleanseShrineToServer(SpawnPlayer({}).GetObjectId(), GetShrineId());
    Seconds(2);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Dormant);
    Cleanse();
    Seconds(2);
    EXPECT_EQ(GetShrine().GetState(), ShrineState::Restored);
    EXPECT_TRUE(m_world.HasLogged("is too far away."));
    ExpectRewards(0);
    EXPECT_EQ(Use(), L"tagShrineHostActivated") << "or he would lose his offerings";
}

TEST_F(StaticShrineTest, ItServesOneGuestAtATime) {
    const auto& windows = m_world.Capture<GameEvent_Shrine>();
    StaticShrine& shrine = Visit();
    GameEngineNetworkInterface& network = *gGameEngine->GetNetworkInterface();
    const unsigned guest = SpawnPlayer({}).GetObjectId();
    // The same guest asks twice and gets one window.
    network.EngageShrineRequest(guest, GetShrineId());
    network.EngageShrineRequest(guest, GetShrineId());
    EXPECT_EQ(windows.size(), 1u);
    EXPECT_EQ(shrine.GetSocialTarget(), guest);
    // The main player is not the one being served, so neither of these calls with his id may free
    // the shrine.
    network.DisengageShrine(GetPlayerId(), GetShrineId());
    shrine.DeleteSocialTarget(GetPlayerId());
    EXPECT_EQ(shrine.GetState(), ShrineState::Engaged);
    EXPECT_EQ(Use(), L"tagShrineBusy");

    network.DisengageShrine(guest, GetShrineId());
    EXPECT_EQ(shrine.GetState(), ShrineState::Dormant);
    // For the main player the shrine becomes engaged without a social target. Its release
    // therefore cannot depend on comparing targets, and DeleteSocialTarget with his id must still
    // end it.
    EXPECT_EQ(Use(), L"");
    EXPECT_FALSE(shrine.IsChatting());
    EXPECT_EQ(shrine.GetState(), ShrineState::Engaged);
    shrine.DeleteSocialTarget(GetPlayerId());
    EXPECT_EQ(shrine.GetState(), ShrineState::Dormant) << "though the main player is never a social target";
}

TEST_F(StaticShrineTest, EachDifficultyHasItsOwnKeysAndMayLackIt) {
    const Entries record{{"normalXPReward", 1}, {"epicXPReward", 2},         {"epicOffering1", "bone"},
                         {"mesh", "wall.msh"},  {"legendaryDisabled", true}, {"legendaryOffering1", "bone"}};
    // The difficulty chooses the prefix of the keys: at 1 the epic ones count, so the reward is 2
    // and not the 1 of the normal key.
    gEngine->GetGameInfo()->SetDifficulty(1);
    StaticShrine& epic = Place<StaticShrine>(record, {30, 0, 0});
    EXPECT_EQ(epic.GetXpReward(), 2);
    EXPECT_NE(epic.GetOffering1Id(), 0u);
    EXPECT_EQ(GetMapEntries(epic).at(0).kind, 16);
    EXPECT_EQ(GetMapEntries(epic).at(0).label, L"tagShrineRuined");
    // A shrine placed in this way has no UniqueID, so it cannot be remembered: the use is logged
    // and the player's list stays empty.
    epic.RequestToUse(GetPlayerId());
    EXPECT_TRUE(m_world.HasLogged("has no UniqueID assigned!"));
    EXPECT_THAT(m_player->GetDiscoveredShrineUIDs(), IsEmpty());

    // At 2 the record disables the shrine. It then has no mesh, no offering and no map entry and
    // does not block the path, although the record names a mesh and an offering, and neither the
    // request nor the next visit changes that.
    gEngine->GetGameInfo()->SetDifficulty(2);
    Visit(record);
    Cleanse();
    Revisit();
    EXPECT_FALSE(IsBlocked());
    EXPECT_FALSE(m_player->IsDiscoveredShrineUIDKnown(m_id));
    EXPECT_EQ(GetShrine().GetState(), ShrineState::None);
    EXPECT_FALSE(GetShrine().HasMesh());
    EXPECT_EQ(GetShrine().GetOffering1Id(), 0u);
    EXPECT_THAT(GetMapEntries(GetShrine()), IsEmpty());
}

TEST_F(StaticShrineTest, AClientGetsStateLockAndId) {
    StaticShrine& shrine = Visit({}, {0, 0, 40});
    shrine.SetLocked(true);
    // Each pair is the number the server holds and the state the copy takes: 3 and 99 both arrive
    // as Dormant, while 2 and 5 arrive as Guarded and Restored. Lock and UniqueID must come across
    // in each case.
    const std::pair<int, ShrineState> cases[] = {
        {2, ShrineState::Guarded}, {5, ShrineState::Restored}, {3, ShrineState::Dormant}, {99, ShrineState::Dormant}};
    for (const auto& [sent, taken] : cases) {
        shrine.SetState(static_cast<ShrineState>(sent));
        const StaticShrine& copy = Replicate(shrine);
        EXPECT_EQ(copy.GetState(), taken) << sent;
        EXPECT_TRUE(copy.IsLocked());
        EXPECT_EQ(copy.GetUniqueID(), m_id);
    }
}

TEST_F(StaticShrineTest, ASavedIdThatNamesAnotherProxyIsNotTaken) {
    Proxy& other = m_world.Spawn<Proxy>("ambush");
    auto& shrine = m_world.Make<StaticShrine>(Write<StaticShrine>({{"normalMonsterSpawn", m_pack}}));
    // The third number is the id of a proxy made from another record. The shrine must not run that
    // one as its own pack: it stays Delayed, and the two wolves come from a proxy made from
    // m_pack.
    const uint32_t state[] = {1, 0, other.GetObjectId()};
    BinaryReader reader(state, sizeof state);
    shrine.RestoreState(reader, Entity::kAfterLoad);
    Enter();
    GetWorld().AddEntity(&shrine, At({}), true);
    shrine.RunProxy();
    EXPECT_EQ(other.GetState(), Proxy::State::Delayed);
    EXPECT_EQ(FindAll<Monster>().size(), 2u);
}

}  // namespace
}  // namespace GAME
