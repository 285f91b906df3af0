// The search against a plain one that joins every corner to every other.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/navigation/PathSearch.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// The length of a spot that cannot be reached. Any real length is less than infinity, so the first
// way found replaces it without a special case.
constexpr double kNoPath = std::numeric_limits<double>::infinity();

// Runs PathSearch and the plain GetShortest on the same mesh and compares their answers. Block and
// RemoveAll change the obstacles between searches, while m_search stays the same object and has to
// follow the changes. The fixed seed repeats the same layouts in each run.
class PathSearchTest : public testing::Test {
protected:
    static constexpr float kSide = 24;

    PathSearchTest() {
        m_region = gEngine->GetWorld()->AddRegion({.id = 2, .offset = {5000, 0, 0}, .size = {kSide, 10, kSide}});
        gEngine->GetWorld()->LoadLevel(m_region);
    }

    // The box stands on the ground, from y = 0 to 2, and turn is in radians about the upright
    // axis.
    unsigned Block(float x, float z, float halfX, float halfZ, float turn = 0) {
        OBBox box{{.origin = {x, 1, z}}, {halfX, 1, halfZ}};
        box.frame.Rotate({0, 1, 0}, turn);
        return m_obstacles.emplace_back(m_mesh.AddObstacle(m_region, box));
    }
    void RemoveAll() {
        for (const unsigned obstacle : m_obstacles) m_mesh.RemoveObstacle(obstacle);
        m_obstacles.clear();
    }
    PathSpot At(float x, float z) { return m_mesh.Locate({m_region, {x, 0, z}}); }
    PathSpot PickFreeSpot() {
        for (PathSpot spot;;) {  // many of them lie right at an obstacle
            const float x = m_random.FGenerate(0, kSide), z = m_random.FGenerate(0, kSide);
            if (m_mesh.FindNearestFree(At(x, z), 0.2, spot)) return spot;
        }
    }

    // Dijkstra's algorithm from the first spot, over all of them and all corners. Gives a length for each spot.
    std::vector<double> GetShortest(std::vector<PathSpot> spots) {
        for (int obstacle = 0; obstacle < m_mesh.GetNumObstacles(); ++obstacle) {
            for (int corner = 0; corner < ObstacleShape::kNumCorners; ++corner) {
                // Corners go behind the given spots, so the first lengths still match those by
                // index. A corner on another floor or covered by an obstacle is left out.
                const PathSpot spot = m_mesh.GetShape(obstacle).GetCorner(corner, 0.0002);
                if (spot.floor == spots[0].floor && m_mesh.IsFree(spot)) spots.push_back(spot);
            }
        }
        std::vector<double> lengths(spots.size(), kNoPath);
        std::vector<bool> isDone(spots.size());
        lengths[0] = 0;
        for (size_t next = 0; next < spots.size();) {
            // next names the nearest open spot and also ends the loop: it is reset to "none" here
            // and stays so if the scan below finds nothing reachable.
            const size_t from = std::exchange(next, spots.size());
            isDone[from] = true;
            for (size_t to = 0; to < spots.size(); ++to) {
                if (isDone[to]) continue;
                const double length = lengths[from] + GetDistance(spots[from], spots[to]);
                if (length < lengths[to] && m_mesh.IsFree(spots[from], spots[to])) lengths[to] = length;
                // The strict comparison keeps unreached spots from being picked, as infinity is
                // not less than infinity.
                if (lengths[to] < (next < spots.size() ? lengths[next] : kNoPath)) next = to;
            }
        }
        return lengths;
    }

    TestWorld m_world;
    Region* m_region;
    PathMesh m_mesh;
    PathSearch m_search{m_mesh};
    RandomUniform m_random{5};
    std::vector<unsigned> m_obstacles;
};

TEST_F(PathSearchTest, FindsNearlyTheShortestPathOrKnowsThatThereIsNone) {
    int numPaths = 0, numShutIn = 0;
    for (int round = 0; round < 45; ++round) {
        RemoveAll();
        for (int i = 0; i < (round % 3 == 1 ? 24 : 60); ++i) {
            const float x = m_random.FGenerate(0, kSide), z = m_random.FGenerate(0, kSide);
            const float size = m_random.FGenerate(0.1f, 1), turn = m_random.FGenerate(0, 3);
            // Snaps to a grid of 3: x = 7 gives gridX 6, and a piece of half length 1.5 centred at
            // 7.5 spans 6 to 9, where the next can begin.
            const float gridX = std::round(x / 3) * 3, gridZ = std::round(z / 3) * 3;
            if (round % 3 == 0) Block(x, z, 1.5f * size, 0.4f, turn);  // rubble
            if (round % 3 == 1) Block(x, z, 5 * size, 0.2f, turn);     // fallen trees
            if (round % 3 == 2)                                        // walls of pieces that lie flush
                i % 2 == 0 ? Block(gridX + 1.5f, gridZ, 1.5f, 0.1f) : Block(gridX, gridZ + 1.5f, 0.1f, 1.5f);
        }
        std::vector<PathSpot> spots(60);
        for (PathSpot& spot : spots) spot = PickFreeSpot();
        const std::vector<double> shortest = GetShortest(spots);
        for (size_t i = 1; i < spots.size(); ++i) {
            SCOPED_TRACE(testing::Message() << "round " << round << ", goal " << i);
            if (shortest[i] == kNoPath) {
                // With a limit, only what is known without a search tells "none" from "too long".
                ASSERT_EQ(m_search.Find(spots[0], spots[i], 2 * kSide), PathSearch::Result::None);
                ++numShutIn;
                continue;
            }
            // This limit lies just under the shortest way, so even the best path is too long. The
            // 0 in the next search stands for no limit.
            ASSERT_EQ(m_search.Find(spots[0], spots[i], shortest[i] * 0.98), PathSearch::Result::TooLong);
            ASSERT_EQ(m_search.Find(spots[0], spots[i], 0), PathSearch::Result::Found);
            const std::vector<PathSpot>& path = m_search.GetPath();
            // A shortest way of 10 allows a path of up to 10.23.
            ASSERT_LE(GetLength(path), shortest[i] * 1.02 + 0.03);
            for (size_t leg = 1; leg < path.size(); ++leg) ASSERT_TRUE(m_mesh.IsFree(path[leg - 1], path[leg]));
            ++numPaths;
        }
    }
    // The 45 rounds make 59 pairs each, 2655 in all. Both kinds have to be common among them, or
    // the comparison would prove little.
    EXPECT_GT(numPaths, 1000);
    EXPECT_GT(numShutIn, 200);
}

TEST_F(PathSearchTest, ADoorCutsTheGroundInTwoAtOnceAndJoinsItAtOnce) {
    // The walls cover z 0 to 4 and 6 to 24, and the door fills the rest edge to edge. The second
    // pass shows that removing it opened the way again.
    Block(12, 2, 0.2f, 2);
    Block(12, 15, 0.2f, 9);
    const auto find = [&] { return m_search.Find(At(6, 20), At(18, 20), 100); };
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(find(), PathSearch::Result::Found);
        const unsigned door = Block(12, 5, 0.1f, 1);
        EXPECT_EQ(find(), PathSearch::Result::None);
        m_mesh.RemoveObstacle(door);
    }
}

TEST_F(PathSearchTest, ADoorwayAsWideAsABodyIsKnownToBeShut) {
    for (const float turn : {0.0f, 0.3f, 0.785f, 2.5f}) {
        for (const float width : {0.8f, 0.8001f, 0.9f}) {
            RemoveAll();
            // The near end of each wall lies half the width from the middle, and walls 60 long
            // leave no way around them in a region of 24. A gap of 0.8001 still counts as shut,
            // 0.9 as open.
            const float halfWall = 30, fromMiddle = halfWall + width / 2;
            for (const float side : {-fromMiddle, fromMiddle})
                Block(12.3f + side * std::cos(turn), 11.7f - side * std::sin(turn), halfWall, 0.2f, turn);
            // The start lies 5 m in front of the gap and the goal mirrors it: 24.6 is twice 12.3,
            // and 23.4 twice 11.7.
            const float x = 12.3f + 5 * std::sin(turn), z = 11.7f + 5 * std::cos(turn);
            EXPECT_EQ(m_search.Find(At(x, z), At(24.6f - x, 23.4f - z), 30),
                      width > 0.85f ? PathSearch::Result::Found : PathSearch::Result::None)
                << turn << " " << width;
        }
    }
}

TEST_F(PathSearchTest, AGoalOnTheBackOfAnObstacleIsReachedAroundTheNearerEnd) {
    Block(12, 12, 4, 1.1f);
    const ObstacleShape wall = m_mesh.GetShape(m_mesh.FindHit(At(12, 5), At(12, 12)).obstacle);
    ASSERT_EQ(m_search.Find(At(14, 5), wall.GetSpot({3, wall.half[1] + 1e-9}), 0), PathSearch::Result::Found);
    // With 0.4 added for the body, the wall ends at x 16.4 and spans z 10.5 to 13.5. That makes
    // about 6 to the front corner, 3 along the end and 1.4 back to x 15; the other end would cost
    // about 19.
    EXPECT_NEAR(GetLength(m_search.GetPath()), 6 + 3 + 1.4, 0.05);
}

}  // namespace
}  // namespace GAME
