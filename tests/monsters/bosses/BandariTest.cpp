/*
 * Runs a boss that hops from point to point as it loses life, and the warriors that each hop sets
 * marching. Nothing links these entities directly: they get unique ids, and instance groups tie
 * the boss to its points and each point to its warriors. A monster that comes from a proxy is
 * listed under the id of the proxy. The tests place entities, build the groups, run some frames so
 * that controllers and proxies can act, then hurt the boss and look at its place and at the
 * warriors' states. The later tests cover how a warrior decides by itself to stand, march or
 * pursue.
 */
#include "engine/world/InstanceGroups.h"
#include "game/monsters/bosses/Bandari.h"
#include "game/monsters/bosses/Terracotta.h"
#include "game/world/spawning/Proxy.h"
#include "tests/monsters/bosses/BossFixture.h"

namespace GAME {

class BandariTest : public BossFixture {
protected:
    BandariTest() {
        AddSkill("blink", "Skill_AttackSpellTeleportSelf");
        m_world.Record("point", {{"Class", "BandariTeleportPoint"}});
    }

    // The last word counts up from 1, so no two entities of a test share an id and none gets an
    // all-zero one. Groups store these ids, so an entity must be marked before it is listed.
    UniqueId Mark(Entity& entity) {
        entity.SetUniqueID(UniqueId{{0, 0, 0, ++m_numIds}});
        return entity.GetUniqueID();
    }
    // It faces along z.
    std::string AddWarrior(const Entries& controller = {}) {
        return AddBoss("Monster", "ControllerTerracotta", controller);
    }
    // The group of warriors is made even when the list is empty. Such a point can still be hopped
    // to, unlike a point that has no group of warriors below it.
    UniqueId AddPoint(float x, const std::vector<UniqueId>& warriors) {
        const UniqueId point = Mark(Place<BandariTeleportPoint>("point", x));
        m_groups.AddChild(m_groups.AddGroup("Bandari Teleport Points", {point}),
                          m_groups.AddGroup("Terracotta Warriors", warriors));
        return point;
    }
    // The order of the points is the order of the hops.
    void AddArena(const UniqueId& boss, const std::vector<UniqueId>& points) {
        m_groups.AddChild(m_groups.AddGroup("Bandari", {boss}), m_groups.AddGroup("Bandari Teleport Points", points));
    }
    std::string AddBandari() {
        return AddBoss("Monster", "ControllerBandari", {},
                       Join(Knows({"blink"}), {{"specialAttack5SkillName", "blink"}}));
    }
    // It places one monster of the record.
    Proxy& PlaceProxy(const std::string& record, float x, float z = 0) {
        const std::string pool = AddRecord("", {{"spawnMin", 1}, {"spawnMax", 1}, {"name1", record}, {"weight1", 1}});
        return Place<Proxy>(AddRecord("Proxy", {{"pool1", pool}, {"weight1", 1}}), x, z);
    }
    // The proxy must have had a frame to place its monster, or at() throws.
    static Monster& GetPlaced(const Proxy& proxy) {
        std::vector<unsigned> ids;
        proxy.GetPlacedObjects(ids);
        return *ObjectManager::GetObject<Monster>(ids.at(0));
    }
    // The counterpart of GetPlace for the other axis, also measured from the middle of the world.
    static float GetZ(const Monster& monster) {
        return (monster.GetCoords().GetRegionPosition() - TestWorld::kMiddle).z;
    }

    InstanceGroupManager& m_groups = *InstanceGroupManager::Get();
    unsigned m_numIds = 0;
};

TEST_F(BandariTest, EachSliceOfLifeBringsAHopThatWakesThatPointsWarriors) {
    Monster &first = Place(AddWarrior(), 10, 3), &fallen = Place(AddWarrior(), 12, 3);
    Proxy& barracks = PlaceProxy(AddWarrior(), 20, 8);
    Monster& boss = Place(AddBandari());
    AddArena(Mark(boss), {AddPoint(10, {Mark(first), Mark(fallen)}), AddPoint(20, {Mark(barracks)})});
    m_world.Frames(5);
    Hurt(fallen, 1000);
    // Fifty frames of 20 ms give the boss one second to hop.
    const auto hurtAndWait = [&](float damage) {
        Hurt(boss, damage);
        m_world.Frames(50);
        return GetPlace(boss);
    };
    // Two points cut the life into three slices. On a life of 100, 33 damage leaves 67, just above
    // two thirds; the next single point leaves 66 and brings the first hop, and 33 more leave 33,
    // just below one third, for the second.
    EXPECT_NEAR(hurtAndWait(33), 0, 0.1f) << "two thirds are left";
    EXPECT_EQ(GetState(first), "Startup");

    EXPECT_NEAR(hurtAndWait(1), 10, 0.1f);
    // The spawn point moves along with the hop.
    EXPECT_EQ(boss.GetSpawnPoint(), WorldVec3(boss.GetCoords()));
    EXPECT_EQ(GetState(first), "AttackMarch");
    EXPECT_EQ(GetState(fallen), "Dead");
    // These warriors belong to the second point, so the first hop must leave them standing.
    EXPECT_EQ(GetState(GetPlaced(barracks)), "Startup");

    EXPECT_NEAR(hurtAndWait(33), 20, 0.1f);
    EXPECT_EQ(GetState(GetPlaced(barracks)), "AttackMarch");
    EXPECT_NEAR(hurtAndWait(30), 20, 0.1f) << "there are no more points";
}

TEST_F(BandariTest, AHopThatIsDueWaitsForItsSkill) {
    // This has to replace the fixture's record before the boss is made from it. The cooldown is in
    // seconds.
    AddSkill("blink", "Skill_AttackSpellTeleportSelf", {{"skillCooldownTime", 3}});
    Monster& boss = Place(AddBandari());
    // Three points make slices of a quarter: on a life of 100, 30 damage leaves 70 and 60 leaves
    // 40, so each blow makes one hop due.
    AddArena(Mark(boss), {AddPoint(10, {}), AddPoint(20, {}), AddPoint(30, {})});
    m_world.Frames(5);
    Hurt(boss, 30);
    m_world.Frames(50);
    Hurt(boss, 30);
    m_world.Frames(50);
    // The second hop is due, but at most two of the three seconds of cooldown have passed since
    // the first. Another 100 frames are enough.
    EXPECT_NEAR(GetPlace(boss), 10, 0.1f);
    m_world.Frames(100);
    EXPECT_NEAR(GetPlace(boss), 20, 0.1f);
}

TEST_F(BandariTest, ASpawnedBossFindsItsArenaAndItsWarriorsAgain) {
    World& places = *gEngine->GetWorld();
    Region* home = &m_world.GetRegion();
    Region* next = places.AddRegion({.id = 2, .offset = {1024, 0, 0}, .size = {100, 64, 1024}});
    places.LoadLevel(next);
    Proxy& lair = PlaceProxy(AddBandari(), 0);
    Proxy& barracks = PlaceProxy(AddWarrior(), 20, 8);
    AddArena(Mark(lair), {AddPoint(10, {Mark(barracks)})});
    m_world.Frames(5);
    for (BandariTeleportPoint* point : FindAll<BandariTeleportPoint>()) point->SetSaveState(true);
    // Unloading ends the life of these objects, so their ids are kept to find them again, not
    // pointers.
    const unsigned bossId = GetPlaced(lair).GetObjectId(), warriorId = GetPlaced(barracks).GetObjectId();
    // The boss is moved to the other region so that it is saved there, away from its points and
    // warriors.
    GetPlaced(lair).SetCoords(WorldCoords(WorldVec3(next, {10, 0, 512})));
    for (Region* region : {home, next}) places.UnloadLevel(region);
    m_world.Frame();
    // The boss lives for five frames before its arena is loaded, so a search made once at its
    // start would find nothing.
    for (Region* region : {next, home}) {  // so it comes when the player returns from there
        places.LoadLevel(region);
        m_world.Frames(5);
    }
    auto* boss = ObjectManager::GetObject<Monster>(bossId);
    auto* warrior = ObjectManager::GetObject<Monster>(warriorId);
    ASSERT_TRUE(boss && warrior);
    boss->SetCoords(WorldCoords(m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z)));
    EXPECT_EQ(GetState(*warrior), "Startup");
    // One point makes two slices, so 60 damage on a life of 100 is enough for the hop.
    Hurt(*boss, 60);
    m_world.Frames(50);
    EXPECT_NEAR(GetPlace(*boss), 10, 0.1f);
    EXPECT_EQ(GetState(*warrior), "AttackMarch");
}

TEST_F(BandariTest, ACloseEnemyMakesItHopAtOnce) {
    SpawnPrey(-3, {{"causesAnger", false}});
    Monster& boss = Place(AddBandari());
    Monster& warrior = Place(AddWarrior(), 30, 3);  // its first update comes after the hop
    // This point is marked but gets no group of warriors, which AddPoint would have made.
    const UniqueId lonely = Mark(Place<BandariTeleportPoint>("point", 40));
    AddArena(Mark(boss), {AddPoint(30, {Mark(warrior)}), lonely, AddPoint(50, {})});
    m_world.Frames(50);
    EXPECT_NEAR(GetPlace(boss), 30, 0.1f);
    EXPECT_EQ(GetState(warrior), "AttackMarch");
    // On a life of 100 this leaves 10, below the last quarter, so hops to both other points would
    // be due.
    Hurt(boss, 90);
    m_world.Frames(50);
    EXPECT_NEAR(GetPlace(boss), 30, 0.1f) << "a point without warriors blocks the rest";
}

TEST_F(BandariTest, APlacedBossTakesTheFirstArenaAndASpawnedOneTheLast) {
    Monster& placed = Place(AddBandari());
    Proxy& proxy = PlaceProxy(AddBandari(), -10);
    // Each boss is a member of two arenas, the one with the point at 20 made before the one with
    // the point at 30. Both have a single point, so the place after one hop tells which arena was
    // taken.
    for (const UniqueId& member : {Mark(placed), Mark(proxy)}) {
        for (const float x : {20.0f, 30.0f}) AddArena(member, {AddPoint(x, {})});
    }
    m_world.Frames(5);
    for (Monster* boss : {&placed, &GetPlaced(proxy)}) Hurt(*boss, 60);
    m_world.Frames(50);
    EXPECT_NEAR(GetPlace(placed), 20, 0.1f);
    EXPECT_NEAR(GetPlace(GetPlaced(proxy)), 30, 0.1f);
}

TEST_F(BandariTest, AWokenWarriorMarchesUntilAnEnemyIsAhead) {
    Character& prey = SpawnPrey(8, {{"characterLife", 10000}});
    const Monster& warrior = Place(AddWarrior(), 0, -30);
    m_world.Frames(5);
    GetAs<ControllerTerracotta>(warrior).Wake();
    EXPECT_LT(WaitFor([&] { return GetState(warrior) != "AttackMarch"; }), kNever);
    // The warrior comes from -30 and the prey stands at 0 on this axis, so the march ends when 2
    // are left ahead. The 8 to the side don't count, and the place along x shows that it walked
    // straight.
    EXPECT_NEAR(GetZ(warrior), -2, 0.2f) << "however far to the side the enemy stands";
    EXPECT_NEAR(GetPlace(warrior), 0, 0.1f);
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < prey.GetLifeLimit(); }), kNever);
}

TEST_F(BandariTest, AStandingWarriorStirsByTheDistanceAhead) {
    SpawnPrey(5, {{"characterLife", 10000}});
    const struct {
        float ahead, marchRange;
        // The prey stands 5 to the side. For 8 ahead the straight distance is about 9.4, beyond a
        // range of 9, yet the warrior marches, because just the 8 ahead are compared. At 1 ahead,
        // or with the prey 8 behind, it pursues even with a range of 0.
        const char* state;
    } cases[] = {{8, 0, "Startup"}, {8, 7, "Startup"}, {8, 9, "AttackMarch"}, {1, 0, "Pursue"}, {-8, 0, "Pursue"}};
    for (const auto& c : cases) {
        Monster& warrior = Place(AddWarrior({{"MarchRange", c.marchRange}}), 0, -c.ahead);
        m_world.Frames(20);
        EXPECT_EQ(GetState(warrior), c.state) << c.ahead << " ahead, range " << c.marchRange;
        // A warrior left over would take part in the next case.
        ObjectManager::DestroyObject(&warrior);
    }
}

TEST_F(BandariTest, AktaiosReadsNothingOfItsRecord) {
    const ControllerMonster& controller =
        m_world.Make<ControllerAktaios>(AddRecord("ControllerAktaios", {{"MaxPursuitDistance", 99}}));
    EXPECT_EQ(controller.GetMaxPursuitDistance(), 20);
    EXPECT_EQ(controller.GetViewDistance(), 20);
    EXPECT_EQ(controller.GetBuffSelfBehavior(), SkillUseBehavior::WhenEnemyIsSeen);
}

}  // namespace GAME
