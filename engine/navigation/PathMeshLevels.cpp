// The part of the path mesh that comes from the world: which regions touch, and their walls, water and edges.
#include <algorithm>
#include <limits>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/navigation/PathMesh.h"
#include "engine/world/World.h"

namespace GAME {

constexpr double kWaterStep = 1;  // metres between the points at which water is looked for
constexpr double kEdgeThickness = 0.1;

// Levels change rarely, so everything that comes from them is simply rebuilt.
void PathMesh::Refresh() {
    if (!m_isStale) return;
    m_isStale = false;
    m_grounds.clear();
    for (int i = 0; i < GetNumObstacles(); ++i) {
        if (m_obstacles[i].isUsed && !m_obstacles[i].isDynamic) RemoveShape(i);
    }
    m_grid.Clear();
    for (Obstacle& obstacle : m_obstacles) obstacle.contacts.clear();
    ++m_contactsVersion;
    if (std::exchange(m_areFloorsStale, false)) FindFloors();
    for (const auto& [id, region] : gEngine->GetWorld()->GetRegions()) {
        if (region->IsLevelLoaded()) m_grounds.push_back(MakeGround(*region, m_floors.at(region.get())));
    }
    for (int i = 0; i < GetNumObstacles(); ++i) {
        if (m_obstacles[i].isUsed) PutOnFloor(i);
    }
    for (const Ground& ground : m_grounds) {
        AddWalls(ground);
        AddWater(ground);
        AddEdges(ground);
    }
}

PathMesh::Ground PathMesh::MakeGround(Region& region, int floor) {
    const IntVec3 offset = region.GetOffsetFromWorld();
    const Vec3& size = region.GetInfo().size;
    return {&region, floor, double(offset.x), double(offset.z), offset.x + double(size.x), offset.z + double(size.z)};
}

// Regions that touch share a floor, whether or not their levels are loaded.
void PathMesh::FindFloors() {
    m_floors.clear();
    struct Part {
        Ground ground;
        double minY, maxY;
    };
    std::vector<Part> parts;
    for (const auto& [id, region] : gEngine->GetWorld()->GetRegions()) {
        const int minY = region->GetOffsetFromWorld().y;
        parts.push_back({MakeGround(*region, static_cast<int>(parts.size())), double(minY),
                         minY + std::max(1.0, double(region->GetInfo().size.y))});
    }
    const auto touch = [](const Part& a, const Part& b) {
        return a.ground.minX <= b.ground.maxX && b.ground.minX <= a.ground.maxX && a.ground.minZ <= b.ground.maxZ &&
               b.ground.minZ <= a.ground.maxZ && a.minY < b.maxY && b.minY < a.maxY;
    };
    for (size_t i = 0; i < parts.size(); ++i) {
        for (size_t j = 0; j < i; ++j) {
            // The lower floor number is kept, so that adding a region doesn't change the floors of walkers.
            const int from = std::max(parts[i].ground.floor, parts[j].ground.floor);
            const int to = std::min(parts[i].ground.floor, parts[j].ground.floor);
            if (from == to || !touch(parts[i], parts[j])) continue;
            for (Part& part : parts) {
                if (part.ground.floor == from) part.ground.floor = to;
            }
        }
    }
    for (const Part& part : parts) m_floors[part.ground.region] = part.ground.floor;
}

void PathMesh::AddWalls(const Ground& ground) {
    for (const OBBox& wall : ground.region->GetInfo().walls) {
        if (const auto shape = MakeShape(*ground.region, wall)) AddShape(ground.region, *shape, false);
    }
}

namespace {

// A rectangle of wet ground, in the region's space.
struct WetRun {
    double minX, maxX, minZ, maxZ;
};

// Replaces `runs` by those of one row.
void FindWetRuns(const Region& region, double minZ, double maxZ, double step, std::vector<WetRun>& runs) {
    const RegionInfo& info = region.GetInfo();
    runs.clear();
    for (double x = 0; x < info.size.x; x += step) {
        const double endX = std::min<double>(x + step, info.size.x);
        const Vec3 middle{static_cast<float>((x + endX) / 2), 0, static_cast<float>((minZ + maxZ) / 2)};
        if (!(region.GetGroundHeight(middle) < info.water)) continue;
        if (!runs.empty() && runs.back().maxX == x) {
            runs.back().maxX = endX;
        } else {
            runs.push_back({x, endX, minZ, maxZ});
        }
    }
}

}  // namespace

// Covers the wet ground with few rectangles: runs along x, which grow along z while the next row has the same run.
void PathMesh::AddWater(const Ground& ground) {
    const Region& region = *ground.region;
    if (region.GetInfo().water == -std::numeric_limits<float>::infinity()) return;
    const Vec3& size = region.GetInfo().size;
    const double step = region.GetInfo().heights.empty() ? std::max(size.x, size.z) : kWaterStep;

    const auto finish = [&](const WetRun& run) {
        ObstacleShape shape{{ground.minX + (run.minX + run.maxX) / 2, ground.minZ + (run.minZ + run.maxZ) / 2}};
        shape.half[0] = (run.maxX - run.minX) / 2 + kBodyRadius;
        shape.half[1] = (run.maxZ - run.minZ) / 2 + kBodyRadius;
        AddShape(&region, shape, false);
    };
    std::vector<WetRun> growing, row;
    for (double z = 0; z < size.z; z += step) {
        FindWetRuns(region, z, std::min<double>(z + step, size.z), step, row);
        for (const WetRun& old : growing) {
            const auto isSame = [&](const WetRun& run) { return run.minX == old.minX && run.maxX == old.maxX; };
            if (const auto same = std::ranges::find_if(row, isSame); same == row.end()) {
                finish(old);
            } else {
                same->minZ = old.minZ;
            }
        }
        std::swap(growing, row);
    }
    for (const WetRun& run : growing) finish(run);
}

// One side of a region, seen from above.
struct PathMesh::Side {
    bool alongX;
    double line, outwards, begin, end;
};

// Adds a wall outside each side of the region, except where another loaded region adjoins.
void PathMesh::AddEdges(const Ground& ground) {
    const Side sides[] = {
        {false, ground.minX, -1, ground.minZ, ground.maxZ},
        {false, ground.maxX, 1, ground.minZ, ground.maxZ},
        {true, ground.minZ, -1, ground.minX, ground.maxX},
        {true, ground.maxZ, 1, ground.minX, ground.maxX},
    };
    for (const Side& side : sides) {
        double begin = side.begin;
        for (const auto& [openBegin, openEnd] : FindOpenings(ground, side)) {
            AddEdge(ground, side, begin, std::min(openBegin, side.end));
            begin = std::max(begin, openEnd);
        }
        AddEdge(ground, side, begin, side.end);
    }
}

// Where each begins and ends, in the order of their beginnings.
std::vector<std::pair<double, double>> PathMesh::FindOpenings(const Ground& ground, const Side& side) const {
    std::vector<std::pair<double, double>> openings;
    const double outside = side.line + side.outwards * kEdgeThickness;
    for (const Ground& other : m_grounds) {
        if (&other == &ground || other.floor != ground.floor) continue;
        const double begin = side.alongX ? other.minZ : other.minX, end = side.alongX ? other.maxZ : other.maxX;
        if (begin >= std::max(side.line, outside) || end <= std::min(side.line, outside)) continue;
        openings.emplace_back(side.alongX ? other.minX : other.minZ, side.alongX ? other.maxX : other.maxZ);
    }
    std::ranges::sort(openings);
    return openings;
}

// Adjacent walls overlap by less than a path's clearance, so that nothing slips between them.
void PathMesh::AddEdge(const Ground& ground, const Side& side, double begin, double end) {
    if (end <= begin) return;
    const double middle = (begin + end) / 2, half = (end - begin) / 2 + ObstacleShape::kCornerStep / 2;
    const double across = side.line + side.outwards * kEdgeThickness / 2;
    ObstacleShape wall{{side.alongX ? middle : across, side.alongX ? across : middle}};
    wall.half[side.alongX ? 0 : 1] = half;
    wall.half[side.alongX ? 1 : 0] = kEdgeThickness / 2;
    AddShape(ground.region, wall, false);
}

}  // namespace GAME
