/*
 * Checks what a level remembers when it is unloaded and loaded again. A small entity called Keeper
 * is placed in one region with different flags in its records, which decide whether it is saved
 * whole, has its state put into its placed self, or is made anew. The tests change numbers,
 * positions or regions, let the level go and come back, and then look the entities up again by
 * unique or object id. Later tests add a neighbouring region, where the order of loading,
 * unloading and resetting decides who is where, and each entity must still exist only once.
 */
#include <gtest/gtest.h>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/Actor.h"
#include "engine/world/RegionLoader.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "engine/world/WorldFile.h"
#include "tests/TestWorld.h"

namespace GAME {

// Keeps a number and the id of a friend. Its record tells how its state is kept.
class Keeper : public Entity {
    GAME_CLASS(Keeper)

public:
    // Restoring reads the number before the record is loaded, so a restored object must not take
    // the record's number over it.
    void Load(const LoadTable& record) override {
        Entity::Load(record);
        m_saves = record.GetBool("saves");
        m_usesExisting = record.GetBool("usesExisting");
        m_isCareless = record.GetBool("careless");
        m_isVerbose = record.GetBool("verbose");
        if (!WasRestored()) number = record.GetInt("number");
    }
    // The whole object is kept, so even one that was spawned during the game and has no placement
    // can return.
    bool ShouldSaveState() const override { return m_saves; }
    // The level makes the object from its placement as usual and then puts the saved state into
    // it.
    bool UseExistingObjectForRestore() const override { return m_usesExisting; }
    // The order must match RestoreState. A careless keeper leaves out the friend, so that its
    // second pass runs out of data, and a verbose one adds four bytes that nobody reads.
    void SaveState(BinaryWriter& writer) override {
        writer.WriteInt32(number);
        if (!m_isCareless) writer.WriteUInt32(friendId);
        if (m_isVerbose) writer.WriteUInt32(0);
    }
    // The first pass takes the number and the second goes on in the same data with the friend's
    // id. Looking for the friend has to wait for the second, when the others have been created
    // too.
    void RestoreState(BinaryReader& reader, Restoration pass) override {
        if (pass == kBeforeLoad) {
            number = reader.ReadInt32();
            return;
        }
        friendId = reader.ReadUInt32();
        foundFriend = ObjectManager::GetObject(friendId) != nullptr;
    }
    // Takes the data that stands with the placement in the world text: the bytes 0b 00 00 00 are
    // the number 11, which replaces the 10 of the record.
    void Read(BinaryReader& data) override { number = data.ReadInt32(); }

    int number = 0;
    unsigned friendId = 0;
    bool foundFriend = false;

private:
    bool m_saves = false, m_usesExisting = false, m_isCareless = false, m_isVerbose = false;
};
REGISTER_CLASS(Keeper, Entity)

namespace {

// The last word matches the id in the world text below.
constexpr UniqueId kMonster{{0, 0, 0, 1}}, kVictim{{0, 0, 0, 2}}, kNpc{{0, 0, 0, 3}}, kTree{{0, 0, 0, 4}},
    kDamagedNpc{{0, 0, 0, 5}};

struct LevelStates : testing::Test {
    LevelStates() {
        world.Record("monster", {{"Class", "Keeper"}, {"number", 10}, {"saves", 1}});
        world.Record("npc", {{"Class", "Keeper"}, {"number", 10}, {"usesExisting", 1}});
        world.Record("tree", {{"Class", "Keeper"}, {"number", 10}});
        world.Record("damaged npc", {{"Class", "Keeper"}, {"number", 10}, {"usesExisting", 1}, {"careless", 1}});
        world.Record("damaged monster", {{"Class", "Keeper"}, {"number", 10}, {"saves", 1}, {"careless", 1}});
        // Region 11 begins where region 10 ends, at 2100, so an entity can walk across. Only
        // region 10 is loaded at first; tests that need the other load it themselves.
        ReadWorldText(R"(region id=10 size=100,10,100 offset=2000,0,0
place region=10 record=monster at=10,0,10 id=1
place region=10 record=monster at=20,0,10 id=2
place region=10 record=npc at=30,0,10 id=3
place region=10 record=tree at=40,0,10 id=4 data=0b000000
place region=10 record="damaged npc" at=50,0,10 id=5
region id=11 size=100,10,100 offset=2100,0,0
)",
                      "test.world", places);
        region = places.GetRegionById(10);
        places.LoadLevel(region);
    }

    // Gives null if nobody has the id. The cast relies on all the placements being Keepers.
    static Keeper* Find(const UniqueId& id) { return static_cast<Keeper*>(UniqueIdMap::Get()->GetEntity(id)); }
    // The new entity gets no unique id and no placement, so only its object id can find it later.
    Keeper& Add(const char* record, const Vec3& position) {
        Keeper& keeper = world.Make<Keeper>(record);
        places.AddEntity(&keeper, WorldVec3(region, position), true);
        return keeper;
    }
    // Leaves region 10 and enters it again. Pointers to entities that were in it are stale
    // afterwards and have to be looked up anew.
    void Return() {
        places.UnloadLevel(region);
        world.Frame();
        places.LoadLevel(region);
    }

    TestWorld world;
    // The test world must stay declared above, since members are built in that order and this one
    // needs the engine to exist.
    World& places = *gEngine->GetWorld();
    Region* region = nullptr;
};

TEST_F(LevelStates, EachKindComesBackInItsOwnWay) {
    EXPECT_EQ(Find(kTree)->number, 11) << "from the data of its placement";
    for (const UniqueId& id : {kMonster, kNpc, kTree}) {
        Find(id)->number = 77;
        Find(id)->SetCoords(WorldCoords(WorldVec3(region, {50, 0, 50})));
    }
    ObjectManager::DestroyObject(Find(kVictim));
    Keeper& spawned = Add("monster", {5, 0, 5});
    const unsigned monsterId = Find(kMonster)->GetObjectId(), spawnedId = spawned.GetObjectId();
    // The two know each other by object id, so these ids must be the same after the return.
    Find(kMonster)->friendId = spawnedId;
    spawned.friendId = monsterId;
    const unsigned boltId = Add("tree", {6, 0, 5}).GetObjectId();
    Return();

    ASSERT_NE(Find(kMonster), nullptr);
    EXPECT_EQ(Find(kMonster)->number, 77);
    EXPECT_EQ(Find(kMonster)->GetObjectId(), monsterId);
    EXPECT_EQ(Find(kMonster)->GetCoords().GetRegionPosition(), (Vec3{50, 0, 50}));
    EXPECT_TRUE(Find(kMonster)->foundFriend) << "all are there before the second pass";
    EXPECT_TRUE(Find(kMonster)->IsInWorld());
    auto* comrade = ObjectManager::GetObject<Keeper>(spawnedId);
    ASSERT_NE(comrade, nullptr);
    EXPECT_TRUE(comrade->foundFriend);
    EXPECT_EQ(Find(kVictim), nullptr) << "who died stays dead";
    EXPECT_EQ(Find(kNpc)->number, 77);
    EXPECT_TRUE(Find(kNpc)->WasRestored());
    // Trees save nothing: number, position and object all come from the placement again.
    EXPECT_EQ(Find(kTree)->number, 11) << "made anew";
    EXPECT_FALSE(Find(kTree)->WasRestored());
    EXPECT_EQ(Find(kTree)->GetCoords().GetRegionPosition(), (Vec3{40, 0, 10}));
    EXPECT_EQ(ObjectManager::GetObject(boltId), nullptr) << "nobody keeps what came during the game";

    // The second round shows that restored entities are saved in their turn, and that a death
    // isn't forgotten after one visit.
    Return();
    EXPECT_EQ(Find(kMonster)->number, 77) << "and every time again";
    EXPECT_EQ(Find(kVictim), nullptr);
}

TEST_F(LevelStates, MarksThatOthersSetComeBackEveryTime) {
    world.Record("rock", {{"Class", "Actor"}, {"actorRadius", 2}});
    for (const bool isMarked : {false, true}) {
        // The two rocks stand 50 apart, so the marked one can't block the path mesh where the
        // other is tested.
        const WorldVec3 place(region, {isMarked ? 20.0f : 70.0f, 0, 70});
        Actor& rock = world.Make<Actor>("rock");
        const unsigned id = rock.GetObjectId();
        places.AddEntity(&rock, place, true);
        // An actor of this kind is kept only because it is told so here; without it there would be
        // nothing to find after the return.
        rock.SetSaveState(true);
        rock.SetShouldServerSpawn(isMarked);
        rock.SetDynamicObstacle(isMarked);
        for (int visit = 0; visit < 3; ++visit) {
            Return();
            const auto* restored = ObjectManager::GetObject<Actor>(id);
            ASSERT_NE(restored, nullptr) << visit;
            EXPECT_EQ(restored->ShouldServerSpawn(1), isMarked);
            EXPECT_EQ(NavManager::Get()->IsPointOnPathMesh(place), !isMarked);
        }
    }
}

TEST_F(LevelStates, AResetLevelIsAsAtTheBeginning) {
    Region* next = places.GetRegionById(11);
    places.LoadLevel(next);
    Find(kMonster)->number = 77;
    Keeper* emigrant = Find(kNpc);
    emigrant->SetCoords(WorldCoords(WorldVec3(next, {5, 0, 5})));
    ObjectManager::DestroyObject(Find(kVictim));
    // The changes are saved by this, so the reset has stored state to throw away and not just
    // living entities.
    Return();
    const unsigned spawnedId = Add("monster", {5, 0, 5}).GetObjectId();

    places.ResetLevel(region);
    places.LoadLevel(region);
    EXPECT_EQ(Find(kMonster)->number, 10);
    EXPECT_NE(Find(kVictim), nullptr) << "the dead are back";
    // The same pointer proves that he was neither removed with his home nor made a second time
    // from its placement.
    EXPECT_EQ(Find(kNpc), emigrant) << "who lives elsewhere doesn't come twice";
    EXPECT_EQ(ObjectManager::GetObject(spawnedId), nullptr);
}

TEST_F(LevelStates, WhoRespondsToAnUnloadWithAnotherOneLosesNothing) {
    struct Host {
        // Unloads the same region again while its first unloading is still announcing itself. The
        // inner call must not leave the outer one with an empty level to save.
        void OnUnloading(const GameEvent_LevelUnloading&) { gEngine->GetWorld()->UnloadLevel(region); }
        Region* region;
    } host{region};
    EventHandler<Host, GameEvent_LevelUnloading> listener(&host, &Host::OnUnloading);
    listener.Register();
    Find(kMonster)->number = 77;
    Return();
    EXPECT_EQ(Find(kMonster)->number, 77);
}

TEST_F(LevelStates, AResetDoublesNobodyWhoIsSavedElsewhere) {
    Region* next = places.GetRegionById(11);
    places.LoadLevel(next);
    for (const UniqueId& id : {kMonster, kNpc}) Find(id)->SetCoords(WorldCoords(WorldVec3(next, {5, 0, 5})));
    // Both are now only in the saved state of the neighbour, not alive anywhere. Resetting their
    // home must still find out about them, or its placements would make them twice.
    places.UnloadLevel(next);
    places.ResetLevel(region);
    places.LoadLevel(region);
    for (const UniqueId& id : {kMonster, kNpc}) EXPECT_EQ(Find(id), nullptr) << id.words[3];
    places.LoadLevel(next);
    for (const UniqueId& id : {kMonster, kNpc}) {
        ASSERT_NE(Find(id), nullptr) << id.words[3];
        EXPECT_EQ(Find(id)->GetRegion(), next) << id.words[3];
    }
    // The two are the one who walked and the victim, who is alive in this test.
    EXPECT_EQ(world.CountObjects("monster"), 2) << "with the one who stayed";
    EXPECT_EQ(world.CountObjects("npc"), 1);
}

TEST_F(LevelStates, DamagedStateHarmsOnlyItsOwner) {
    Find(kNpc)->number = 77;
    Find(kDamagedNpc)->number = 77;
    const unsigned damagedId = Add("damaged monster", {5, 0, 5}).GetObjectId();
    Return();
    EXPECT_EQ(Find(kNpc)->number, 77);
    // The first pass could read the 77, but the second finds no friend's id. The half restored
    // object is given up for a new one from the placement.
    EXPECT_EQ(Find(kDamagedNpc)->number, 10) << "as its placement has it";
    EXPECT_TRUE(Find(kDamagedNpc)->IsInWorld());
    // This one has no placement to fall back on, so it is lost. Each of the two leaves one entry
    // in the log.
    EXPECT_EQ(ObjectManager::GetObject(damagedId), nullptr);
    EXPECT_EQ(world.CountLogged("is damaged"), 2);
}

TEST_F(LevelStates, StateThatNobodyReadsIsTold) {
    world.Record("verbose monster", {{"Class", "Keeper"}, {"saves", 1}, {"verbose", 1}});
    const unsigned verboseId = Add("verbose monster", {5, 0, 5}).GetObjectId();
    Return();
    EXPECT_EQ(world.CountLogged("has not read the last"), 1);
    // Data left over is only reported; the entity itself was read correctly and stays.
    EXPECT_NE(ObjectManager::GetObject(verboseId), nullptr);
}

TEST_F(LevelStates, WhoWalkedIntoAnotherRegionIsThereOnlyOnce) {
    Region* next = places.GetRegionById(11);
    places.LoadLevel(next);
    Keeper* monster = Find(kMonster);
    Keeper* tree = Find(kTree);
    monster->SetCoords(WorldCoords(WorldVec3(next, {5, 0, 5})));
    tree->SetCoords(WorldCoords(WorldVec3(next, {6, 0, 5})));
    Return();
    // The same pointers as before: both stayed alive in the loaded neighbour while their home went
    // and came.
    EXPECT_EQ(Find(kMonster), monster);
    EXPECT_EQ(Find(kTree), tree);
    std::vector<Entity*> there;
    // Seen from here the two who walked are at 105 and 106, about 71 from the centre and so
    // outside the 60. A second monster or tree at its old placement would lie inside and raise the
    // count.
    places.GetEntitiesInSphere(there, region, {{50, 0, 50}, 60});
    EXPECT_EQ(there.size(), 3u) << "the other monster and the two npcs";
}

TEST_F(LevelStates, AnNpcComesBackOnceWhereItHadWalked) {
    Region* next = places.GetRegionById(11);
    places.LoadLevel(next);
    // A failed ASSERT leaves only this lambda and not the test around it, so the steps after it
    // still run.
    const auto expectThere = [&](const char* when) {
        Keeper* npc = Find(kNpc);
        ASSERT_NE(npc, nullptr) << when;
        EXPECT_EQ(npc->number, 77) << when;
        EXPECT_EQ(npc->GetRegion(), next) << when;
        EXPECT_EQ(npc->GetCoords().GetRegionPosition(), (Vec3{5, 0, 5})) << when;
        EXPECT_TRUE(npc->IsInWorld());
        EXPECT_EQ(world.CountObjects("npc"), 1) << when;
    };
    Find(kNpc)->number = 77;
    Find(kNpc)->SetCoords(WorldCoords(WorldVec3(next, {5, 0, 5})));
    // The npc is saved with the region it stands in, not with its home, which remains loaded and
    // must not replace it meanwhile.
    places.UnloadLevel(next);
    places.LoadLevel(next);
    expectThere("its home stayed loaded");
    places.UnloadLevel(next);
    Return();
    EXPECT_EQ(Find(kNpc), nullptr) << "it isn't at home";
    places.LoadLevel(next);
    expectThere("its home came back first");
    // Now both are gone, and the neighbour comes first. When the home follows, it has to notice
    // that its npc is already in the world.
    places.UnloadLevel(region);
    places.UnloadLevel(next);
    places.LoadLevel(next);
    places.LoadLevel(region);
    expectThere("its home came back last");

    // With the neighbour's state its npc is gone as well, and nothing keeps the home from making
    // it anew.
    places.ResetLevel(next);
    Return();
    ASSERT_NE(Find(kNpc), nullptr);
    EXPECT_EQ(Find(kNpc)->number, 10) << "it begins anew at home";
    EXPECT_EQ(Find(kNpc)->GetRegion(), region);
}

TEST_F(LevelStates, ARegionLoaderLoadsOneRegionAFrame) {
    places.UnloadLevel(region);
    Region* next = places.GetRegionById(11);
    // The region that is out of sight stands first in the list, so the order of loading below can
    // only come from the view.
    RegionLoader loader(nullptr, {region, next}, true);
    EXPECT_FALSE(loader.GetIsDone());
    WorldFrustum view{next, {}};
    Coords frame;
    frame.origin = {50, 5, 20};
    view.frustum.Build(frame, 2, 2, 2, 2, 10);
    loader.SetFrustum(view);
    loader.Update(20);
    EXPECT_TRUE(next->IsLevelLoaded()) << "what is seen comes first";
    EXPECT_FALSE(region->IsLevelLoaded());
    loader.Update(20);
    EXPECT_TRUE(region->IsLevelLoaded());
    EXPECT_TRUE(loader.GetIsDone());
    // With nothing to load it is done without an update.
    EXPECT_TRUE(RegionLoader(nullptr, {}, true).GetIsDone());

    // Made while the region still exists, it must notice by itself that the world has since
    // dropped it, and finish instead of waiting.
    RegionLoader late(nullptr, {region}, false);
    places.Unload();
    late.Update(20);  // the region is gone
    EXPECT_TRUE(late.GetIsDone());
}

}  // namespace
}  // namespace GAME
