/*
 * Checks how world text becomes regions, groups, sectors and entities, and how unique ids find
 * those entities. The first test reads one good world and follows it from the text through loading
 * to unloading. The second feeds in one bad line after another and expects one message for each,
 * with the good lines around them still read. The last covers several entities that share an id.
 * The tests find the messages in the log of the test world, so that log has to be empty before a
 * reading starts.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "engine/core/Engine.h"
#include "engine/world/Entity.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/Level.h"
#include "engine/world/SectorData.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "engine/world/WorldFile.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

struct WorldFiles : testing::Test {
    WorldFiles() {
        world.Record("stone", {{"Class", "Entity"}});
        // Whatever the setup logged is dropped, because the tests compare the size of the log with
        // an exact number.
        world.ClearLogs();
    }

    TestWorld world;
    // Members are built in the order of their declaration, so the test world stands before the
    // engine is asked for its world.
    World& places = *gEngine->GetWorld();
};

TEST_F(WorldFiles, FillAWorld) {
    ASSERT_TRUE(ReadWorldText(R"(# A hill with a stone.
region id=10 name="Old Hill" offset=2000,0,-30 size=100,40,60 ground=3 water=1 underground=1
heights region=10 spacing=50 values=0,0,0,8,8,8
wall region=10 at=50,2,30 size=2,4,20 turn=90

place region=10 record=stone at=20,8,30 turn=90 id=1a
place region=10 record=stone at=30,8,30 id=100000000000000000000000000000002
place region=10 record=stone at=30,8,30 id=1b
group id=wolves type=Patrollers members=1b
group in=wolves type="Patrol Points" members=1b,1a
sector layer=9 id=4 minLevel=1,20,50 maxLevel=10,30,60 levelOffset=0,1,2
area region=10 layer=9 id=3 at=0,0 size=100,60
area region=10 layer=9 id=4 at=10,10 size=20,20
quest file=Quests/Wolves.qst
spawn region=10 at=10,0,11 turn=180
)",
                              "hill.world", places));
    EXPECT_TRUE(world.HasLogged("hill.world, line 7: '100000000000000000000000000000002'")) << "33 digits";
    EXPECT_EQ(world.GetLog().size(), 1u);

    Region* hill = places.GetRegionById(10);
    ASSERT_NE(hill, nullptr);
    EXPECT_EQ(hill->GetName(), "Old Hill");
    EXPECT_EQ(hill->GetOffsetFromWorld(), (IntVec3{2000, 0, -30}));
    EXPECT_TRUE(hill->IsUnderground());
    EXPECT_EQ(hill->GetInfo().water, 1);
    // With a spacing of 50, a width of 100 takes three heights per row, at 0, 50 and 100, and a
    // depth of 60 has room for two rows.
    EXPECT_EQ(hill->GetInfo().heights.size(), 6u);
    ASSERT_EQ(hill->GetInfo().walls.size(), 1u);
    const ABBox wall = GetBounds(hill->GetInfo().walls[0]);
    // The size 2,4,20 has half extents of 1 and 10 along x and z, and the quarter turn swaps them.
    EXPECT_NEAR(wall.halfExtents.x, 10, 1e-3) << "turned by a quarter";
    EXPECT_NEAR(wall.halfExtents.z, 1, 1e-3);

    EXPECT_EQ(places.GetNumQuestFiles(), 1);
    EXPECT_EQ(places.GetQuestFile(0), "Quests/Wolves.qst") << "spelled as in the file";
    const WorldCoords spawn = places.GetPlayerSpawnPoint(0);
    EXPECT_EQ(spawn.GetRegion(), hill);
    EXPECT_EQ(spawn.GetRegionPosition(), (Vec3{10, 0, 11}));
    // Unturned means looking along positive z, so half a turn gives -1 here, and the quarter turn
    // of the stone further down gives 1 along x.
    EXPECT_NEAR(spawn.GetForward().z, -1, 1e-5);

    const UniqueId stone{{0, 0, 0, 0x1a}}, other{{0, 0, 0, 0x1b}};
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
    std::vector<int> found;
    groups.GetGroupsThatContain(other, found);
    // The entity 1b is in both groups, and they come in the order of the file: the patrollers
    // first, then their points, which hang below them as a child.
    ASSERT_EQ(found.size(), 2u);
    const InstanceGroup* wolves = groups.GetGroup(found[0]);
    EXPECT_EQ(wolves->GetType(), "Patrollers");
    ASSERT_EQ(wolves->GetNumChildren(), 1u);
    EXPECT_EQ(wolves->GetChildId(0), found[1]);
    std::vector<UniqueId> points;
    groups.GetGroup(found[1])->FillIdList(points);
    // Members keep the order in which the line names them, 1b before 1a.
    EXPECT_EQ(points, (std::vector{other, stone}));
    // The place of a member is known from the text alone, before its level is loaded and the
    // entity exists.
    EXPECT_EQ(groups.GetEntityData(stone)->regionId, 10u);
    EXPECT_EQ(groups.GetEntityData(stone)->position, (Vec3{20, 8, 30}));

    EXPECT_EQ(UniqueIdMap::Get()->GetEntity(stone), nullptr) << "not loaded yet";
    ASSERT_TRUE(places.LoadLevel(hill));
    const Entity* entity = UniqueIdMap::Get()->GetEntity(stone);
    ASSERT_NE(entity, nullptr);
    EXPECT_EQ(entity->GetCoords().GetRegionPosition(), (Vec3{20, 8, 30}));
    EXPECT_NEAR(entity->GetCoords().GetForward().x, 1, 1e-5);

    const SectorLayers* layers = hill->GetLevelPtr()->GetSectorLayers();
    ASSERT_NE(layers, nullptr);
    // The point 15,15 lies in both areas, since the second spans 10 to 30 each way; 40,15 lies
    // only in the first.
    EXPECT_EQ(layers->GetTargetId(kLevelLimitLayer, 15, 15), 4u) << "the later area covers the earlier";
    EXPECT_EQ(layers->GetTargetId(kLevelLimitLayer, 40, 15), 3u);
    EXPECT_EQ(layers->GetTargetId(kAreaNameLayer, 15, 15), 0u);
    // The far edge doesn't belong to an area: one that starts at 0 and is 100 wide ends just
    // before 100. The answer 0 stands for no sector.
    EXPECT_EQ(layers->GetTargetId(kLevelLimitLayer, 100, 15), 0u);
    EXPECT_EQ(SectorDataManager::Get()->GetSectorData(kLevelLimitLayer, 4)->maxLevel[2], 60);
    // An area may name a sector that no line describes: the id 3 is found at its points, but there
    // is no data for it.
    EXPECT_EQ(SectorDataManager::Get()->GetSectorData(kLevelLimitLayer, 3), nullptr);

    places.Unload();
    EXPECT_EQ(groups.GetGroup(found[0]), nullptr) << "groups and sectors go with their world";
    EXPECT_EQ(SectorDataManager::Get()->GetSectorData(kLevelLimitLayer, 4), nullptr);
    EXPECT_EQ(UniqueIdMap::Get()->GetEntity(stone), nullptr);
}

TEST_F(WorldFiles, BadLinesAreNamedAndHarmNothingElse) {
    // Each line is paired with a part of the message it must cause. In the case of the open quote,
    // the value swallows the rest of the line, which is why the size counts as missing.
    const std::pair<const char*, const char*> cases[] = {
        {"regoin id=11 size=9,9,9", "nobody knows 'regoin'"},
        {"region id=11", "'size' is missing"},
        {"region id=11 size=9,9,9 gruond=4", "nobody knows 'gruond'"},
        {"region id=11 size=9,9,9 id=12", "'id' stands there twice"},
        {"region id=11 size=9,9", "'9,9' is no value for 'size'"},
        {"region id=11 size=9,nan,9", "'9,nan,9' is no value for 'size'"},
        {"region id=11 size=9,-1,9", "a side must be above 0"},
        {"region id=11 size=9,9,1e9", "a side must be above 0"},
        {"region id=11 size=9,9,9 offset=0,0,99999999999", "is no value for 'offset'"},
        {"region id=11 size=9,9,9 offset=0,0,2000000", "it lies too far away"},
        {"region id=10 size=9,9,9", "the id is taken"},
        {"region id=4294967295 size=9,9,9", "the id is taken"},
        {"region id=\"11", "'size' is missing"},
        {"heights region=10 spacing=0 values=1", "the spacing must be above 0"},
        {"heights region=10 spacing=5 values=1,2,3", "a row has 2 heights"},
        {"wall region=12 at=0,0,0 size=1,1,1", "there is no region 12 above"},
        {"place region=10 record=stone at=1e30,0,0 id=5", "it lies outside every region"},
        {"place region=10 record=stone at=1,0,0 id=0", "'0' is no value for 'id'"},
        {"place region=10 record=stone at=1,0,0 id=1", "the id is taken"},
        {"place region=10 record=stone at=1,0,0 id=5 data=abc", "'abc' is no value for 'data'"},
        {"place region=10 record=stone at=1,0,9.5 id=5", "it lies outside its region"},
        {"spawn region=10 at=-1,0,0", "it lies outside its region"},
        {"group type=Patrollers in=wolves", "there is no group 'wolves' above"},
        {"group type=Patrollers members=1,2f", "nothing has the id 2f"},
        {"group type=Patroller members=1", "nobody knows the type 'Patroller'"},
        {"group type=\"wander points\" members=1", "nobody knows the type 'wander points'"},
        {"\xff\x01\x02=", "nobody knows"},
        {"=", "nobody knows"},
    };
    std::string text =
        "region id=10 size=9,9,9\nplace region=10 record=stone at=1,0,0 id=1\n"
        "group id=gate type=Gates members=1\ngroup in=gate type=Targets members=1\n";
    // The lines end in a carriage return and a newline. If the return stayed in the last value,
    // messages such as the one quoting '9,9' wouldn't match.
    for (const auto& [line, reason] : cases) text.append(line).append("\r\n");
    // The last line is good and has no line end, so it shows that reading goes on after the errors
    // and up to the very end.
    text += "quest file=last.qst";
    ASSERT_TRUE(ReadWorldText(text, "bad.world", places));
    int number = 5;
    for (const auto& [line, reason] : cases) {
        const std::string place = "bad.world, line " + std::to_string(number++) + ": ";
        // This has to be checked apart from the loop below, which would pass without a word if no
        // message had the right line number.
        EXPECT_TRUE(world.HasLogged(place)) << line;
        for (const auto& logged : world.GetLog()) {
            if (!logged.text.starts_with(place)) continue;
            EXPECT_NE(logged.text.find(reason), std::string::npos) << logged.text;
        }
    }
    // One message per case: a bad line must not cause a second one.
    EXPECT_EQ(world.GetLog().size(), std::size(cases));
    // Several cases name region 11 with a good size and fail on something else, so a line with an
    // error must not leave a half-made region behind.
    EXPECT_EQ(places.GetRegionById(11), nullptr);
    EXPECT_EQ(places.GetQuestFile(0), "last.qst");

    EXPECT_FALSE(ReadWorldText("quest file=a.qst", "empty.world", places)) << "a world without regions";
    EXPECT_FALSE(ReadWorldFile("no/such.world", places));
    EXPECT_TRUE(world.HasLogged("The world \"no/such.world\" doesn't exist."));
}

// All holders of an id are remembered, not just the latest. The middle one goes first and mustn't
// disturb the answer; when the newest goes, the answer has to fall back to the oldest and not to
// the one already destroyed.
TEST_F(WorldFiles, OfTwoEntitiesWithOneIdTheNewerAnswers) {
    const UniqueId id{{1, 2, 3, 4}};
    UniqueIdMap& map = *UniqueIdMap::Get();
    Entity& piece = world.Make<Entity>("stone");
    Entity& entrance = world.Make<Entity>("stone");
    Entity& third = world.Make<Entity>("stone");
    for (Entity* entity : {&piece, &entrance, &third}) entity->SetUniqueID(id);
    EXPECT_EQ(map.GetEntity(id), &third);
    ObjectManager::DestroyObject(&entrance);
    EXPECT_EQ(map.GetEntity(id), &third);
    ObjectManager::DestroyObject(&third);
    EXPECT_EQ(map.GetEntity(id), &piece);
    ObjectManager::DestroyObject(&piece);
    EXPECT_EQ(map.GetEntity(id), nullptr);
}

}  // namespace
}  // namespace GAME
