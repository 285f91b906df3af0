/*
 * Asks the navigation manager for paths, nearest points and free places in a test world, and
 * checks the answers against distances worked out by hand. The tests put up box obstacles or add
 * regions, query at once or after a few frames, and often take an obstacle away again to see the
 * answer change. Most lengths go through one helper that turns failure into -1. Many expected
 * numbers rest on a margin of 0.4 m that the walkable mesh keeps from an obstacle's faces. One
 * test compares the paths with a search of its own over a grid.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <queue>
#include <random>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

struct Ways : testing::Test {
    unsigned Block(float x, float z, float halfX, float halfZ, float turn = 0) {
        OBBox box{{}, {halfX, 1, halfZ}};
        box.frame.Rotate({0, 1, 0}, turn);
        // Set after the turn, so the box ends up at this place whatever the rotation did to the
        // origin.
        box.frame.origin = {x, 1, z};
        return ways.AddDynamicObstacle(&world.GetRegion(), box);
    }
    // Four walls around a square of that half size.
    void Enclose(float x, float z, float half) {
        for (const float side : {-half, half}) {
            // The walls are as long as the square, so each pair overlaps in a corner and no gap is
            // left there.
            Block(x + side, z, 0.1f, half);
            Block(x, z + side, half, 0.1f);
        }
    }
    float GetLength(const WorldVec3& from, const WorldVec3& to) const {
        float length = -1;
        // A length of 0 is a valid answer, for a way to the place where one stands, so failure
        // needs a value below it.
        return ways.FindPath(from, to, &length) ? length : -1;
    }

    TestWorld world;
    NavManager& ways = *NavManager::Get();
};

TEST_F(Ways, AStraightWayIsExact) {
    const WorldVec3 from = world.At(100, 100), to = world.At(130, 140);
    Path path;
    ASSERT_TRUE(ways.FindPath({from, to}, path));
    // On open ground the path holds only its two ends. The length is a triangle of 30, 40 and 50.
    EXPECT_EQ(path.points, (std::vector{from, to}));
    EXPECT_FLOAT_EQ(path.length, 50);

    WorldVec3 end;
    ASSERT_TRUE(ways.FindPath(from, to, 10, end));
    EXPECT_NEAR(World::GetDistance(end, to), 10, 0.001);
    // The range of 60 exceeds the 50 m between the points, so the start is already near enough and
    // is itself the end.
    ASSERT_TRUE(ways.FindPath(from, to, 60, end));
    EXPECT_EQ(end, from);

    // The full 50 m exceed the limit of 49. In the request after this one the way may stop 2 m
    // short, and 48 m fit.
    EXPECT_FALSE(ways.FindPath({from, to, 0, 49}, path));
    EXPECT_TRUE(path.tooLong);
    EXPECT_TRUE(ways.FindPath({from, to, 2, 49}, path));
    // A default point belongs to no region. The path object still holds the earlier results, so
    // the checks that follow show that a failed search resets them.
    EXPECT_FALSE(ways.FindPath({from, WorldVec3()}, path));
    EXPECT_FALSE(path.tooLong);
    EXPECT_EQ(path.length, 0);
}

TEST_F(Ways, AWayEndsWithinItsRangeAlsoOnASlope) {
    // The ground climbs 50 m over 50 m of z, so the two points are 30 m apart in plan but 42.4 m
    // in space. A range of 35 lies between the two: measured in plan, the start would already be
    // within it.
    Region* hill = gEngine->GetWorld()->AddRegion(
        {.id = 7, .offset = {4000, 0, 0}, .size = {50, 50, 50}, .heightSpacing = 50, .heights = {0, 0, 50, 50}});
    gEngine->GetWorld()->LoadLevel(hill);
    const WorldVec3 valley(hill, {25, 0, 0}), top(hill, {25, 30, 30});
    WorldVec3 end;
    for (const float range : {10.0f, 35.0f}) {
        ASSERT_TRUE(ways.FindPath(valley, top, range, end));
        EXPECT_NEAR(World::GetDistance(end, top), range, 0.01f);
    }
}

TEST_F(Ways, ADoorBlocksAtOnceAndFreesTheWayAtOnce) {
    // A wall of 100 m with a gap of 2 m in its middle.
    Block(475, 500, 24, 0.2f);
    Block(525, 500, 24, 0.2f);
    const WorldVec3 south = world.At(500, 490), north = world.At(500, 510);
    EXPECT_FLOAT_EQ(GetLength(south, north), 20);
    // Fills the gap from x 499 to 501 exactly, which leaves only the way around an end of the
    // wall, about 50 m there and 50 m back.
    const unsigned door = Block(500, 500, 1, 0.1f);
    EXPECT_GT(GetLength(south, north), 95);
    WorldVec3 reached;
    ASSERT_TRUE(ways.FindStraightMovePoint(south, north, reached));
    // The door's near face is at 499.9, and the margin of 0.4 stops the straight move at 499.5.
    EXPECT_NEAR(reached.GetRegionPosition().z, 499.5f, 0.05f);
    ways.RemoveDynamicObstacle(door);
    // Removing the same id twice must do no harm.
    ways.RemoveDynamicObstacle(door);
    EXPECT_FLOAT_EQ(GetLength(south, north), 20);
}

TEST_F(Ways, DamagedObstaclesBlockNothing) {
    constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();
    // Neither an obstacle 10 km wide nor one without a valid size may block anything. The line
    // after the loop does the same for an invalid position.
    for (const float half : {5000.0f, kNaN}) Block(500, 500, half, half);
    Block(kNaN, 500, 1, 1);
    EXPECT_FLOAT_EQ(GetLength(world.At(500, 490), world.At(500, 510)), 20);
}

TEST_F(Ways, WhoIsShutInFindsNoWay) {
    Enclose(500, 500, 3);
    EXPECT_EQ(GetLength(world.At(500, 500), world.At(520, 500)), -1);
    EXPECT_EQ(GetLength(world.At(520, 500), world.At(500, 500)), -1);
    EXPECT_GT(GetLength(world.At(499, 500), world.At(501, 501)), 0);
    // An arch above and a threshold below stop nobody.
    ways.AddDynamicObstacle(&world.GetRegion(), {{.origin = {600, 5, 600}}, {5, 2, 5}});
    // The arch above begins 3 m over the ground, and this one rises only 0.2 m, so the mesh stays
    // whole at both.
    ways.AddDynamicObstacle(&world.GetRegion(), {{.origin = {600, 0, 600}}, {5, 0.2f, 5}});
    EXPECT_TRUE(ways.IsPointOnPathMesh(world.At(600, 600)));
}

TEST_F(Ways, AGoalMayLieAStepOffTheMesh) {
    Block(500, 500, 2, 2);
    const WorldVec3 beside = world.At(502.2f, 500), inside = world.At(500, 500);
    EXPECT_FALSE(ways.IsPointOnPathMesh(beside));
    // The obstacle ends at 502 and the mesh begins at 502.4. The goal at 502.2 is moved there, and
    // 510 less 502.4 is 7.6.
    EXPECT_NEAR(GetLength(world.At(510, 500), beside), 7.6f, 0.05f);
    WorldVec3 withinRange;
    ASSERT_TRUE(ways.FindPath(world.At(510, 500), world.At(501.5f, 500), 5, withinRange));
    // The range counts from the goal that was asked for, not from the point on the mesh that
    // replaces it.
    EXPECT_NEAR(World::GetDistance(withinRange, world.At(501.5f, 500)), 5, 0.001);
    EXPECT_EQ(GetLength(world.At(510, 500), inside), -1);
    WorldVec3 nearest;
    // The middle is 2.4 m from the nearest free ground, so a search radius of 2 finds nothing and
    // one of 3 succeeds.
    EXPECT_FALSE(ways.FindClosestPointOnPathMesh(inside, nearest, 2));
    EXPECT_EQ(nearest, WorldVec3());
    ASSERT_TRUE(ways.FindClosestPointOnPathMesh(inside, nearest, 3));
    EXPECT_NEAR(World::GetDistance(inside, nearest), 2.4f, 0.05f);
}

TEST_F(Ways, AGoalInAWallBesideAGateIsReachedOnItsNearerSide) {
    Block(500, 495, 0.05f, 3);     // the gate
    Block(500, 510, 0.5f, 12.5f);  // the wall, which reaches into the gate's margin
    for (const float side : {-1.0f, 1.0f}) {
        WorldVec3 nearest;
        // The point is 0.05 m off the centre line, so one side is 0.85 m away and the other 0.95.
        // The expected 0.9 is the wall's half width of 0.5 and the margin.
        ASSERT_TRUE(ways.FindClosestPointOnPathMesh(world.At(500 + side * 0.05f, 498), nearest, 10));
        EXPECT_NEAR(nearest.GetRegionPosition().x, 500 + side * 0.9f, 0.05f);
    }
}

TEST_F(Ways, WhoStandsInAnObstacleGetsOutByTheShortestWay) {
    Block(500, 500, 6, 2);
    Path path;
    ASSERT_TRUE(ways.FindPath({world.At(501, 500.5f), world.At(500, 480)}, path));
    // The goal lies to the south, but the nearest edge of the mesh is 1.9 m to the north, at z
    // 502.4. The path must leave the obstacle there first and then go around.
    EXPECT_NEAR(World::GetDistance(path.points.at(1), world.At(501, 502.4f)), 0, 0.05f);
    WorldVec3 reached;
    ASSERT_TRUE(ways.FindStraightMovePoint(world.At(501, 500.5f), world.At(501, 510), reached));
    EXPECT_EQ(reached, world.At(501, 510));
}

// He stands in a stone that leans against the gate, nearer to its far side than to the free ground beside the stone.
TEST_F(Ways, NobodyGetsThroughAClosedGateByThat) {
    Block(500, 500, 24, 0.1f);
    Block(500, 498.9f, 2, 1);
    // Free ground beyond the gate begins at z 500.5, only 0.8 m away, while the nearest on this
    // side, at 497.5, is 2.2 m off. Going to the nearest free point would therefore pass the gate;
    // the way north has to go around its end, 24 m to the side.
    const WorldVec3 start = world.At(500, 499.7f);
    EXPECT_LT(GetLength(start, world.At(500, 490)), 14);
    EXPECT_GT(GetLength(start, world.At(500, 510)), 48);
}

TEST_F(Ways, WhoStandsInAHeapClimbsOverItButNotOverTheGateBehindIt) {
    constexpr float kBarrel = 0.45f;
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        for (const float row : {-1.0f, 0.0f, 1.0f})
            Block(500 + side * 2 * kBarrel, 500 + row * 2 * kBarrel, kBarrel, kBarrel);
    }
    // The gate touches the heap. From z 500.2 the free ground behind it is 1.74 m away and that on
    // the near side 1.95, so again the shortest way out is the forbidden one.
    Block(500, 500 + 3.2f * kBarrel, 24, 0.1f);
    EXPECT_LT(GetLength(world.At(500, 500.2f), world.At(500, 490)), 14);
    EXPECT_GT(GetLength(world.At(500, 500.2f), world.At(500, 510)), 48);
    Block(500, 480, 0.2f, 0.2f);
    Block(500, 480, 4, 4);  // a jug on a table
    EXPECT_GT(GetLength(world.At(500, 480), world.At(500, 470)), 0);
}

// Against a flood over a fine grid: whatever the flood reaches has a way, hardly longer, that keeps off the obstacles.
TEST_F(Ways, WaysLeadThroughAnyTangleOfObstacles) {
    constexpr int kCells = 80;
    constexpr float kCell = 0.25f, kCorner = 500;
    // The fixed seed repeats the same random sequence in every run, so a failing round can be run
    // again.
    std::mt19937 chance(7);
    const auto pick = [&](float min, float max) { return std::uniform_real_distribution<float>(min, max)(chance); };
    const auto at = [&](int cell) {
        // Cells are numbered row by row: cell 81 is column 1 in row 1, at (500.25, 500.25).
        return world.At(kCorner + cell % kCells * kCell, kCorner + cell / kCells * kCell);
    };
    int numWays = 0;
    for (int round = 0; round < 20; ++round) {
        std::vector<unsigned> obstacles;
        const bool isMaze = round % 2 == 1;  // of pieces that lie flush, as levels are built
        for (int i = 0; i < (isMaze ? 60 : 25); ++i) {
            const float x = kCorner + pick(0, 20), z = kCorner + pick(0, 20);
            // Snaps to a grid of 2 m, so that 507.3 becomes 508. Pieces 2 m long then run from one
            // grid point to the next and meet end to end.
            const float gridX = std::round(x / 2) * 2, gridZ = std::round(z / 2) * 2;
            obstacles.push_back(!isMaze      ? Block(x, z, pick(0.3f, 4), pick(0.1f, 0.4f), pick(0, 3))
                                : i % 2 == 0 ? Block(gridX + 1, gridZ, 1, 0.1f)
                                             : Block(gridX, gridZ + 1, 0.1f, 1));
        }

        std::vector<bool> isFree(kCells * kCells);
        for (int cell = 0; cell < kCells * kCells; ++cell) isFree[cell] = ways.IsPointOnPathMesh(at(cell));
        const int start = static_cast<int>(std::ranges::find(isFree, true) - isFree.begin());
        std::vector<float> lengths(isFree.size(), -1);
        // The queue yields its largest entry first, so lengths go in negated and the shortest way
        // comes out first.
        std::priority_queue<std::pair<float, int>> open;
        open.push({0, start});
        while (!open.empty()) {
            const auto [length, cell] = open.top();
            open.pop();
            // A cell is settled when it first comes out; later entries for it cannot be shorter.
            if (lengths[cell] >= 0) continue;
            lengths[cell] = -length;
            for (const int dx : {-1, 0, 1})
                for (const int dz : {-1, 0, 1}) {
                    const int x = cell % kCells + dx, z = cell / kCells + dz;
                    if (x < 0 || z < 0 || x >= kCells || z >= kCells || !isFree[z * kCells + x]) continue;
                    // A diagonal step needs both cells beside it free. Otherwise the flood would
                    // slip through corners where a walker has no room, and the test would demand a
                    // way that does not exist.
                    if (!isFree[cell / kCells * kCells + x] || !isFree[z * kCells + cell % kCells]) continue;
                    open.push({length - kCell * std::hypot(float(dx), float(dz)), z * kCells + x});
                }
        }
        // Testing each 97th cell keeps the run short, and since 97 is no multiple of the 80
        // columns, the samples do not line up in one of them.
        for (int cell = 0; cell < kCells * kCells; cell += 97) {
            if (lengths[cell] < 0) continue;
            Path path;
            ASSERT_TRUE(ways.FindPath({at(start), at(cell)}, path)) << "round " << round << " cell " << cell;
            // The flood moves in eight directions only, so its lengths are themselves not the
            // shortest. For 10 m of flood, 13.5 m are allowed.
            EXPECT_LE(path.length, lengths[cell] * 1.3f + 0.5f) << "round " << round << " cell " << cell;
            for (size_t i = 1; i < path.points.size(); ++i) {
                const Vec3 leg = path.points[i] - path.points[i - 1];
                // Tests points along the leg at twentieths of its length, because both ends can be
                // free while the line between them cuts a corner.
                for (float share = 0; share <= 1; share += 0.05f) {
                    WorldVec3 point = path.points[i - 1];
                    point.Translate(leg * share);
                    ASSERT_TRUE(ways.IsPointOnPathMesh(point)) << "round " << round << " cell " << cell;
                }
            }
            ++numWays;
        }
        for (const unsigned obstacle : obstacles) ways.RemoveDynamicObstacle(obstacle);
    }
    // Guards against passing for want of work, if the obstacles left hardly any cell within reach.
    EXPECT_GT(numWays, 500);
}

TEST_F(Ways, WaysLeadFromRegionToRegionAndAroundWater) {
    // East of the first region one with a lake from 40 to 60 m, as long as the region but for its last 10 m.
    RegionInfo info{
        .id = 2, .name = "lake", .offset = {1024, 0, 0}, .size = {100, 64, 100}, .water = 0.5f, .heightSpacing = 10};
    for (int z = 0; z <= 10; ++z)
        for (int x = 0; x <= 10; ++x) info.heights.push_back((x == 5 || x == 4 || x == 6) && z < 9 ? 0.0f : 1.0f);
    Region* lake = gEngine->GetWorld()->AddRegion(info);
    const WorldVec3 here = world.At(1000, 20), shore{lake, {20, 1, 20}}, beyond{lake, {80, 1, 20}};
    EXPECT_FALSE(ways.IsNavDataLoaded(lake));
    EXPECT_EQ(GetLength(here, shore), -1);
    gEngine->GetWorld()->LoadLevel(lake);
    // Loading the level does not finish the navigation data at once; the two frames that follow
    // do.
    EXPECT_FALSE(ways.IsNavDataLoaded(lake));
    world.Frames(2);
    EXPECT_TRUE(ways.IsNavDataLoaded(lake));
    EXPECT_FLOAT_EQ(GetLength(here, shore), 44);
    EXPECT_FALSE(ways.IsPointOnPathMesh({lake, {50, 0, 50}}));
    // The straight line is 60 m. The way must go down to the dry strip at the far end of the
    // region and back up.
    EXPECT_GT(GetLength(shore, beyond), 140);
    gEngine->GetWorld()->UnloadLevel(lake);
    EXPECT_EQ(GetLength(here, shore), -1);
}

TEST_F(Ways, ARiverWithoutAFordIsKnownToHaveNoPathUntilARegionLeadsAroundIt) {
    RegionInfo info{.id = 2, .offset = {2000, 0, 0}, .size = {60, 64, 60}, .water = 0.5f, .heightSpacing = 1};
    // The bed winds with the sine but is cut through every row, so the water divides the region
    // from edge to edge.
    for (float z = 0; z <= 60; ++z)
        for (float x = 0; x <= 60; ++x) info.heights.push_back(std::fabs(x - 30 - 10 * std::sin(z / 6)) < 3 ? 0 : 1);
    World& places = *gEngine->GetWorld();
    Region* valley = places.AddRegion(info);
    Region* beyond = places.AddRegion({.id = 3, .offset = {2000, 0, 60}, .size = {60, 64, 20}});
    places.LoadLevel(valley);
    const PathRequest across{{valley, {10, 1, 10}}, {valley, {50, 1, 10}}, 0, /*maxLength=*/60};
    Path path;
    EXPECT_FALSE(ways.FindPath(across, path));
    // Both searches fail, but for different reasons: here no way exists at all, while with the
    // next region loaded there is one, of more than 100 m against the limit of 60. Callers can
    // tell the two apart by tooLong.
    EXPECT_FALSE(path.tooLong);
    places.LoadLevel(beyond);
    EXPECT_FALSE(ways.FindPath(across, path));
    EXPECT_TRUE(path.tooLong);
    EXPECT_GT(GetLength(across.from, across.to), 100);
}

TEST_F(Ways, PlacesKeepTheirClearanceAndCanBeReached) {
    Enclose(504, 500, 1.5f);  // a cage: free ground inside, but nobody gets there
    const std::vector<float> radii{1, 2, 1, 1, 2, 1, 1, 1};
    for (const bool nearFirst : {true, false}) {
        // Starts with a stale entry, to show that the call replaces what the list holds and does
        // not add to it.
        std::vector<WorldVec3> points{WorldVec3()};
        ASSERT_TRUE(ways.FillPointSet(points, WorldCoords(world.At(500, 500)), 10, radii, nearFirst, false));
        ASSERT_EQ(points.size(), radii.size());
        if (nearFirst) EXPECT_EQ(points[0], world.At(500, 500));
        for (size_t i = 0; i < points.size(); ++i) {
            EXPECT_LE(World::GetDistance(points[i], world.At(500, 500)), 10.01f);
            // Excludes places inside the cage, to which no way leads. The first point may be the
            // centre itself, with length 0.
            EXPECT_GT(GetLength(world.At(500, 500), points[i]), -1);
            for (size_t j = 0; j < i; ++j)
                EXPECT_GE(World::GetDistance(points[i], points[j]), radii[i] + radii[j] - 0.001f);
        }
    }
    std::vector<WorldVec3> tooMany;
    // Twenty circles of radius 1 cannot fit with their centres within 3 m, as they would have to
    // share an area 16 times that of one. The call still succeeds and delivers as many as it finds
    // room for.
    EXPECT_TRUE(ways.FillPointSet(tooMany, WorldCoords(world.At(500, 500)), 3, std::vector<float>(20, 1), true, false));
    EXPECT_LT(tooMany.size(), 12u);
}

TEST_F(Ways, PlacesAroundSomebodyInACorridorAreOnHisSideOfTheWalls) {
    // The faces leave a corridor 2.2 m wide, narrower than a circle of radius 2.
    for (const float side : {-1.2f, 1.2f}) Block(500, 500 + side, 8, 0.1f);
    const WorldVec3 centre = world.At(500, 500);
    for (const float radius : {0.5f, 2.0f}) {
        std::vector<WorldVec3> points;
        ways.FillPointSet(points, WorldCoords(centre), 16, std::vector(4, radius), /*nearFirst=*/true, false);
        ASSERT_EQ(points.size(), 4u);
        for (const WorldVec3& point : points)
            EXPECT_LE(GetLength(centre, point), 1.5f * World::GetDistance(centre, point) + 0.5f) << radius;
    }
}

TEST_F(Ways, TheMiddleOfAnObstacleIsReachedWithinARangeAndHasPlacesAroundIt) {
    Block(500, 500, 3, 3);
    const WorldVec3 middle = world.At(500, 500);
    WorldVec3 end;
    ASSERT_TRUE(ways.FindPath(world.At(480, 500), middle, 4, end));
    EXPECT_EQ(end, world.At(496, 500));
    // Even the obstacle's own corner is 4.24 m from its middle, so the end cannot lie there. The
    // way has to go on along a side until it is within 4 m.
    ASSERT_TRUE(ways.FindPath(world.At(480, 480), middle, 4, end)) << "the corner lies beyond the range";
    EXPECT_LE(World::GetDistance(end, middle), 4);
    // The mesh begins 3.4 m from the middle, so a range of 3 cannot be met.
    EXPECT_FALSE(ways.FindPath(world.At(480, 500), middle, 3, end));

    std::vector<WorldVec3> points;
    ways.FillPointSet(points, WorldCoords(middle), 8, {0.5f, 0.5f, 0.5f}, /*nearFirst=*/false, /*keepReserved=*/false);
    EXPECT_EQ(points.size(), 3u);
}

TEST_F(Ways, ReservationsLastUntilTheyAreClearedOrTheFrameEnds) {
    const WorldVec3 centre = world.At(500, 500);
    const auto isFirstInCentre = [&](bool keepReserved) {
        std::vector<WorldVec3> points;
        ways.FillPointSet(points, WorldCoords(centre), 8, {1}, true, keepReserved);
        // The centre comes first unless it is reserved. With keepReserved the place that was
        // handed out stays taken for later calls, so asking has an effect of its own and the order
        // of the checks below matters.
        return points[0] == centre;
    };
    EXPECT_TRUE(ways.BlockPoint(centre, 1));
    EXPECT_FALSE(ways.BlockPoint(centre, 1));
    EXPECT_FALSE(isFirstInCentre(false));  // what was blocked counts for this call, and then no more
    EXPECT_TRUE(isFirstInCentre(true));
    EXPECT_FALSE(isFirstInCentre(true));
    ways.ClearRequestPointData();
    EXPECT_TRUE(isFirstInCentre(true));
    world.Frame();
    EXPECT_TRUE(isFirstInCentre(true));

    WorldVec3 out;
    ways.ClearRequestPointData();
    ASSERT_TRUE(ways.RequestAndBlockRandomPointOnRadius(centre, 5, out, 1));
    EXPECT_NEAR(World::GetDistance(centre, out), 5, 0.001);
    // The same variable is the centre of the search and its result. A place within 4 m of one that
    // is 5 m out lies between 1 and 9 m from the centre.
    ASSERT_TRUE(ways.RequestAndBlockNearPoint(out, 4, out, 1));
    EXPECT_NEAR(World::GetDistance(centre, out), 5, 4);
    const WorldVec3 before = out;
    // Reserves everything within reach, so both requests must fail, and they must leave the output
    // as it was.
    ways.BlockPoint(centre, 100);
    EXPECT_FALSE(ways.RequestAndBlockNearPoint(centre, 4, out, 1));
    EXPECT_FALSE(ways.RequestAndBlockRandomPointInRadius(centre, 4, out, 1));
    EXPECT_EQ(out, before);
}

}  // namespace
}  // namespace GAME
