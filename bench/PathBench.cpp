// The search for a path on fields of 200 by 200 m, against Detour's dtNavMeshQuery on a mesh of the same ground. Both
// get the same starts and goals in turn, each pair once, timed by the processor time of the thread. Ours may take 3
// times as long on average ("meanRatio"), and its longest search 20 times as long as Detour's ("longestRatio").
#include <benchmark/benchmark.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <functional>
#include <memory>
#include <vector>

#include "bench/ThreadTime.h"
#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"

namespace GAME {
namespace {

constexpr float kSide = 200;
constexpr int kNumSearches = 500;

// --- The fields ------------------------------------------------------------------------------------------------------

struct Field {
    RegionInfo info{.id = 1, .size = {kSide, 50, kSide}};
    // The diagonal of the field is about 283 m, so the default maximum of 400 m turns no pair
    // down. The minimum of 100 m keeps short searches out of the mean.
    float minDistance = 100, maxDistance = 2 * kSide;  // between start and goal
    bool isAcrossRiver = false;                        // start and goal lie on different banks
    bool hasDoor = false;                              // an obstacle at a wall comes or goes before each search

    // The box is centred at a height of 1 with a half height of 1, so it stands from 0 to 2 m. The
    // turn is about the vertical axis.
    void AddWall(float x, float z, float halfX, float halfZ, float turn = 0) {
        OBBox& wall = info.walls.emplace_back(OBBox{{.origin = {x, 1, z}}, {halfX, 1, halfZ}});
        wall.frame.Rotate({0, 1, 0}, turn);
    }
    // Fills the height grid row by row along x, with z in the outer loop. Both edges are included,
    // which gives 201 by 201 heights at a spacing of 1 m. Ground at 0 lies under the water level
    // of 0.5, ground at 1 above it.
    void Flood(const std::function<bool(float x, float z)>& isWet) {
        info.water = 0.5f;
        info.heightSpacing = 1;
        for (float z = 0; z <= kSide; ++z)
            for (float x = 0; x <= kSide; ++x) info.heights.push_back(isWet(x, z) ? 0 : 1);
    }
};

Field MakeBoxes(int count) {
    Field field;
    // The seed is fixed, so a count gives the same boxes in every run and results can be compared.
    RandomUniform random(11);
    for (int i = 0; i < count; ++i) {
        const float x = random.FGenerate(0, kSide), z = random.FGenerate(0, kSide);
        const float halfX = random.FGenerate(0.25f, 1), halfZ = random.FGenerate(0.25f, 1);
        field.AddWall(x, z, halfX, halfZ, random.FGenerate(0, 3));
    }
    return field;
}

// 20 by 20 rooms. So many of a hundred walls between two have a doorway somewhere.
Field MakeRooms(unsigned doorways, bool hasDoor = false) {
    constexpr float kRoom = 10, kDoorway = 2, kHalfWall = 0.2f;
    Field field{.hasDoor = hasDoor};
    RandomUniform random(12);
    // Lays the walls along x first, then those along z. Either way 19 lines of 20 walls are cut
    // into two pieces each, so there are 1520 boxes in the end.
    for (const bool alongX : {true, false}) {
        const auto addPiece = [&](float line, float from, float to) {
            const float middle = (from + to) / 2, half = (to - from) / 2;
            alongX ? field.AddWall(middle, line, half, kHalfWall) : field.AddWall(line, middle, kHalfWall, half);
        };
        for (float line = kRoom; line < kSide; line += kRoom) {
            for (float begin = 0; begin < kSide; begin += kRoom) {
                // The gap begins 1 to 7 m into a wall of 10 m. With a doorway of 2 m, at least 1 m
                // of wall is left at both ends, and the doorway never runs into a crossing wall.
                const float gap = begin + random.FGenerate(1, kRoom - kDoorway - 1);
                addPiece(line, begin, gap);
                // Without a doorway the second piece starts where the first ends, which closes the
                // wall. The number is drawn in either case, so fields with different shares of
                // doorways have their gaps at the same places.
                addPiece(line, random.IGenerate(0, 99) < doorways ? gap + kDoorway : gap, begin + kRoom);
            }
        }
    }
    return field;
}

Field MakeLakes() {
    Field field;
    RandomUniform random(13);
    std::vector<Sphere> lakes(14);
    // A centre is at least 20 m from the edges and a radius at most 18 m, so a strip of dry ground
    // remains around the lakes.
    for (Sphere& lake : lakes)
        lake = {{random.FGenerate(20, 180), 0, random.FGenerate(20, 180)}, random.FGenerate(6, 18)};
    field.Flood([&](float x, float z) {
        return std::ranges::any_of(lakes, [&](const Sphere& lake) {
            return (Vec3{x, 0, z} - lake.centre).Length() < lake.radius;
        });
    });
    return field;
}

// The middle line of the river swings between x = 75 and x = 125. Both the flooding and the choice
// of banks in PickRequests use it, so they agree on where the river is.
float GetRiverX(float z) { return kSide / 2 + 25 * std::sin(z / 12); }

Field MakeRiver(float maxDistance, bool hasFord = false) {
    Field field{.minDistance = 0, .maxDistance = maxDistance, .isAcrossRiver = true};
    // The river is 10 m wide, measured along x, and runs from edge to edge. On the grid of 1 m the
    // ford raises the rows z = 187 to 191, close to the far end of the field.
    field.Flood([&](float x, float z) { return std::fabs(x - GetRiverX(z)) < 5 && !(hasFord && z > 186 && z < 192); });
    return field;
}

// The hardest case: the goal is near, and the path leads through all the rest.
Field MakeFordAmongBoxes() {
    Field field = MakeRiver(2 * kSide, /*hasFord=*/true);
    field.info.walls = MakeBoxes(3000).info.walls;
    return field;
}

// --- The yardstick ---------------------------------------------------------------------------------------------------

// Recast's mesh of the ground on which the engine lets one stand, and Detour's search on it.
class Detour {
public:
    explicit Detour(Region* region) {
        const auto polygons = MakePolygons(region);
        // Recast leaves the flags at 0, and the default filter of Detour passes just polygons that
        // have a flag set. Without this line no search would find a polygon.
        std::fill_n(polygons->flags, polygons->npolys, 1);
        dtNavMeshCreateParams params{.verts = polygons->verts,
                                     .vertCount = polygons->nverts,
                                     .polys = polygons->polys,
                                     .polyFlags = polygons->flags,
                                     .polyAreas = polygons->areas,
                                     .polyCount = polygons->npolys,
                                     .nvp = polygons->nvp,
                                     .bmax = {kSide, kHeight, kSide},
                                     .walkableHeight = 2,
                                     .walkableClimb = 1,
                                     .cs = kCell,
                                     .ch = kCell,
                                     .buildBvTree = true};
        unsigned char* data = nullptr;
        int size = 0;
        dtCreateNavMeshData(&params, &data, &size);
        // With this flag the mesh owns the data and frees it, so nothing is freed here.
        m_mesh.init(data, size, DT_TILE_FREE_DATA);
        // The query keeps a pointer to m_mesh, so the mesh must be declared before it and outlive
        // it.
        m_query.init(&m_mesh, kMaxNodes);
    }

    // The length, or 0 without a path.
    float FindPath(const Vec3& from, const Vec3& to) {
        const Vec3 reach{1, kHeight, 1};
        dtPolyRef first = 0, last = 0;
        Vec3 start, goal;
        // Detour reads and writes points as three floats in a row, hence the addresses of x. If no
        // polygon is within reach, the reference stays 0 and findPath yields no polygons.
        m_query.findNearestPoly(&from.x, &reach.x, &m_filter, &first, &start.x);
        m_query.findNearestPoly(&to.x, &reach.x, &m_filter, &last, &goal.x);
        int numPolygons = 0, numCorners = 0;
        m_query.findPath(first, last, &start.x, &goal.x, &m_filter, m_corridor, &numPolygons, kMaxSteps);
        // When the goal can't be reached, Detour returns a partial path to the polygon nearest to
        // it. Such a path doesn't end in the goal's polygon and counts as none.
        if (numPolygons == 0 || m_corridor[numPolygons - 1] != last) return 0;
        m_query.findStraightPath(&start.x, &goal.x, m_corridor, numPolygons, &m_corners[0].x, nullptr, nullptr,
                                 &numCorners, kMaxSteps);
        float length = 0;
        for (int i = 1; i < numCorners; ++i) length += (m_corners[i] - m_corners[i - 1]).Length();
        return length;
    }

private:
    static constexpr float kCell = 0.2f, kHeight = 4;
    static constexpr int kMaxNodes = 32768, kMaxSteps = 2048;

    template <class T>
    using Owned = std::unique_ptr<T, void (*)(T*)>;

    static Owned<rcPolyMesh> MakePolygons(Region* region) {
        // Gives 1000 cells a side. It rounds because 0.2 has no exact value as a float, and
        // cutting off could lose a cell.
        const int numCells = static_cast<int>(std::lround(kSide / kCell));
        const float low[] = {0, 0, 0}, high[] = {kSide, kHeight, kSide};
        rcContext context(false);
        const Owned<rcHeightfield> ground(rcAllocHeightfield(), rcFreeHeightField);
        rcCreateHeightfield(&context, *ground, numCells, numCells, low, high, kCell, kCell);
        for (int z = 0; z < numCells; ++z) {
            for (int x = 0; x < numCells; ++x) {
                // Asks the engine at the middle of the cell, 0.1 m for the first one. Walkable
                // cells get a flat span one unit high, so Detour's mesh follows the engine's
                // ground in outline but not in height.
                if (NavManager::Get()->IsPointOnPathMesh({region, {(x + 0.5f) * kCell, 0, (z + 0.5f) * kCell}}))
                    rcAddSpan(&context, *ground, x, z, 0, 1, RC_WALKABLE_AREA, 1);
            }
        }
        // The other numbers are those of Recast's own sample.
        const Owned<rcCompactHeightfield> areas(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
        // These are counted in cells: 10 are 2 m of headroom, and 4 are a step of 0.8 m.
        rcBuildCompactHeightfield(&context, 10, 4, *ground, *areas);
        // The regions grow along the distance field, so it has to be built before them.
        rcBuildDistanceField(&context, *areas);
        rcBuildRegions(&context, *areas, 0, 8 * 8, 20 * 20);
        const Owned<rcContourSet> contours(rcAllocContourSet(), rcFreeContourSet);
        rcBuildContours(&context, *areas, 1.3f, static_cast<int>(12 / kCell), *contours);
        Owned<rcPolyMesh> polygons(rcAllocPolyMesh(), rcFreePolyMesh);
        // Detour accepts no polygons with more corners than this constant.
        rcBuildPolyMesh(&context, *contours, DT_VERTS_PER_POLYGON, *polygons);
        return polygons;
    }

    dtNavMesh m_mesh;
    dtNavMeshQuery m_query;
    dtQueryFilter m_filter;
    // The buffers are members so that a timed search needn't allocate them. Their size also limits
    // the path to 2048 polygons and as many corners.
    dtPolyRef m_corridor[kMaxSteps];
    Vec3 m_corners[kMaxSteps];
};

// --- The measurement -------------------------------------------------------------------------------------------------

struct Times {
    double sum = 0, longest = 0;  // microseconds

    template <class Work>
    void Add(Work work) {
        const double begin = Now();
        work();
        const double time = Now() - begin;
        sum += time;
        longest = std::max(longest, time);
    }
    static double Now() { return GetThreadMs() * 1000; }  // microseconds
};

// Draws pairs from a fixed seed and drops the unsuitable ones until there are 500. It doesn't ask
// whether a path exists. A field must offer enough suitable pairs, or the loop doesn't end.
std::vector<PathRequest> PickRequests(const Field& field, Region* region) {
    RandomUniform random(14);
    const auto pick = [&] { return Vec3{random.FGenerate(0, kSide), 0, random.FGenerate(0, kSide)}; };
    const auto isFree = [&](const Vec3& point) { return NavManager::Get()->IsPointOnPathMesh({region, point}); };
    std::vector<PathRequest> requests;
    while (requests.size() < kNumSearches) {
        const Vec3 from = pick(), to = pick();
        const float distance = (to - from).Length();
        if (distance < field.minDistance || distance > field.maxDistance || !isFree(from) || !isFree(to)) continue;
        // Equal answers mean that both points are on the same bank.
        if (field.isAcrossRiver && (from.x < GetRiverX(from.z)) == (to.x < GetRiverX(to.z))) continue;
        requests.push_back({{region, from}, {region, to}});
    }
    return requests;
}

void Search(benchmark::State& state, const Field& field) {
    // The clock counts the time of this thread alone, so work done by a worker thread would be
    // missing from our times.
    const Engine engine({.dataFolder = "", .userFolder = "/dev/null", .workerThread = false, .seed = 1});
    Region* region = engine.GetWorld()->AddRegion(field.info);
    engine.GetWorld()->LoadLevel(region);
    NavManager& navigation = *NavManager::Get();
    // The constructor samples the engine's mesh, so the region must be loaded by now.
    const auto detour = std::make_unique<Detour>(region);
    const std::vector<PathRequest> requests = PickRequests(field, region);

    Times ours, theirs;
    double length = 0, ourShared = 0, theirShared = 0;  // the last two: of the paths that both find
    int numFound = 0;
    unsigned door = 0;
    for (auto _ : state) {
        for (const PathRequest& request : requests) {
            Path path;
            float theirLength = 0;
            ours.Add([&] {
                if (field.hasDoor) {
                    // The change of the door is timed with our search, since the engine must bring
                    // its mesh up to date. Detour's mesh stays as it was built.
                    navigation.RemoveDynamicObstacle(door);
                    // The count of paths found so far picks the wall, so the door moves on after
                    // each success and wraps round after the last wall.
                    door = navigation.AddDynamicObstacle(region, field.info.walls[numFound % field.info.walls.size()]);
                }
                numFound += navigation.FindPath(request, path);
            });
            theirs.Add([&] {
                theirLength = detour->FindPath(request.from.GetRegionPosition(), request.to.GetRegionPosition());
            });
            length += path.length;
            // Lengths are compared over the same pairs, so a pair that either side fails on is
            // left out of both sums.
            if (path.length == 0 || theirLength == 0) continue;
            ourShared += path.length;
            theirShared += theirLength;
        }
        // The library wants seconds: a sum of 50000 microseconds is a mean of 100, which is 0.0001
        // s. The sums aren't reset between iterations, so this relies on the single iteration set
        // in FIELD.
        state.SetIterationTime(ours.sum / kNumSearches / 1e6);
    }
    state.counters = {{"detourUs", theirs.sum / kNumSearches},
                      {"meanRatio", ours.sum / theirs.sum},
                      {"longestUs", ours.longest},
                      {"longestRatio", ours.longest / theirs.longest},
                      {"found", numFound},
                      {"metres", numFound > 0 ? length / numFound : 0},
                      {"lengthRatio", theirShared > 0 ? ourShared / theirShared : 1}};
}

// The column "Time" is the mean of one of our searches.
#define FIELD(name, field) \
    BENCHMARK_CAPTURE(Search, name, field)->Iterations(1)->UseManualTime()->Unit(benchmark::kMicrosecond)
// The field is built when its benchmark runs. That isn't timed, as the time is set by hand.
FIELD(Among30Boxes, MakeBoxes(30));
FIELD(Among3000Boxes, MakeBoxes(3000));
FIELD(In400Rooms, MakeRooms(100));
FIELD(InAMazeOf400Rooms, MakeRooms(60));
FIELD(InAMazeWhoseDoorsMove, MakeRooms(60, /*hasDoor=*/true));
FIELD(BetweenLakes, MakeLakes());
// There is no ford here, so this measures searches whose goal lies beyond an unbroken river.
FIELD(AcrossARiver, MakeRiver(2 * kSide));
FIELD(AcrossARiverNearby, MakeRiver(25));
FIELD(ThroughAFarFord, MakeRiver(2 * kSide, /*hasFord=*/true));
FIELD(ThroughAFarFordAmong3000Boxes, MakeFordAmongBoxes());

}  // namespace
}  // namespace GAME
