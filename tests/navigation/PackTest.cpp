// Many walkers at once: real monsters, who give way by rank, and plain characters, who always do.
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/monsters/Monster.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Each test runs twice, once per class name given at the end, because the parameter becomes the
// Class of the record that Send spawns. A test sends its members, lets Walk move the crowd and
// then compares places; m_pack keeps the order of the calls to Send.
class PackTest : public testing::TestWithParam<const char*> {
protected:
    PackTest() { m_world.Record("member", {{"Class", GetParam()}, {"actorRadius", 0.5}, {"characterLife", 10}}); }

    void Send(float x, float z, const WorldVec3& goal) {
        Character& member = m_world.Spawn<Character>("member", {x, 0, z});
        Path path;
        m_navigation.AddObject(&member);
        ASSERT_TRUE(m_navigation.FindPath({member.GetCoords(), goal}, path));
        ASSERT_TRUE(m_navigation.MoveObject(&member, path, 4));
        m_pack.push_back(&member);
    }
    // Only the crowd moves them, so that no controller has a say.
    void Walk(int seconds) {
        // Fifty steps of 20 ms make one second of crowd time, so Walk(3) runs 150 updates.
        for (int i = 0; i < seconds * 50; ++i) m_navigation.Update(20);
    }
    bool WalkUntilAllOrdersHaveEnded(int mostSeconds) {
        const auto stands = [](const Character* member) { return member->GetMotion() == Vec3(); };
        // The budget counts down only while someone still moves. With 20, standing after the
        // twentieth second leaves 1 and succeeds; moving even then brings it to 0 and fails.
        do Walk(1);
        while (!std::ranges::all_of(m_pack, stands) && --mostSeconds > 0);
        return mostSeconds > 0;
    }
    std::vector<WorldVec3> GetPlaces() const {
        std::vector<WorldVec3> places;
        for (const Character* member : m_pack) places.push_back(member->GetCoords());
        return places;
    }

    TestWorld m_world;
    NavManager& m_navigation = *NavManager::Get();
    std::vector<Character*> m_pack;
};

TEST_P(PackTest, APackThatGoesToOnePointComesToRestAroundIt) {
    const WorldVec3 goal = m_world.At(500, 500);
    // Integer division makes rows of ten: i = 37 starts at x 480.5, z 494.5.
    for (int i = 0; i < 120; ++i) Send(470 + i % 10 * 1.5f, 490 + i / 10 * 1.5f, goal);
    ASSERT_TRUE(WalkUntilAllOrdersHaveEnded(20));
    Walk(3);
    const std::vector<WorldVec3> places = GetPlaces();
    Walk(5);
    EXPECT_EQ(GetPlaces(), places);
    for (size_t i = 0; i < places.size(); ++i) {
        EXPECT_LT(World::GetDistance(places[i], goal), 12);
        // Bodies of radius 0.5 touch at 1 m, so 0.8 tolerates a slight overlap but no stacking.
        for (size_t j = 0; j < i; ++j) EXPECT_GT(World::GetDistance(places[i], places[j]), 0.8f);
    }
}

TEST_P(PackTest, TwoPacksThatMeetInAGapAllGetThrough) {
    for (const float z : {448.5f, 551.5f})  // a wall with a gap of 3 m
        m_navigation.AddDynamicObstacle(&m_world.GetRegion(), {{.origin = {500, 1, z}}, {0.3f, 1, 50}});
    std::vector<WorldVec3> goals;
    for (int i = 0; i < 200; ++i) {
        // Neighbours in the count start on opposite sides with the same z: member 0 goes from x
        // 490 to 540 and member 1 from 510 to 460. Both packs therefore need the gap, which runs
        // from z 498.5 to 501.5.
        const float side = i % 2 == 0 ? 1 : -1, x = 10 + i / 20 * 2.5f, z = 488 + i / 2 % 10 * 2.5f;
        goals.push_back(m_world.At(500 + side * (x + 30), z));
        Send(500 - side * x, z, goals.back());
    }
    ASSERT_TRUE(WalkUntilAllOrdersHaveEnded(60));
    for (size_t i = 0; i < goals.size(); ++i) EXPECT_LT(World::GetDistance(m_pack[i]->GetCoords(), goals[i]), 1) << i;
}

TEST_P(PackTest, WithoutRoomTheyStayInEachOtherAndStandStill) {
    // Four walls 0.2 m thick shut in a square of 2.8 m, too small for twenty bodies 1 m wide, so
    // rest has to come in spite of overlaps.
    for (const float side : {-1.5f, 1.5f}) {
        m_navigation.AddDynamicObstacle(&m_world.GetRegion(), {{.origin = {500 + side, 1, 500}}, {0.1f, 1, 2}});
        m_navigation.AddDynamicObstacle(&m_world.GetRegion(), {{.origin = {500, 1, 500 + side}}, {2, 1, 0.1f}});
    }
    for (int i = 0; i < 20; ++i) Send(500, 500, m_world.At(500.5f, 500));
    ASSERT_TRUE(WalkUntilAllOrdersHaveEnded(10));
    Walk(3);
    const std::vector<WorldVec3> places = GetPlaces();
    Walk(1);
    EXPECT_EQ(GetPlaces(), places);
    for (const WorldVec3& place : places) EXPECT_LT(World::GetDistance(place, m_world.At(500, 500)), 1.5f);
}

INSTANTIATE_TEST_SUITE_P(, PackTest, testing::Values("Monster", "Character"),
                         [](const auto& kind) { return kind.param; });

}  // namespace
}  // namespace GAME
