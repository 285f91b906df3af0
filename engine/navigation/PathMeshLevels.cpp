// The part of the path mesh that comes from the world: which regions touch, and their walls, water and edges.
#include <algorithm>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/navigation/PathMesh.h"
#include "engine/world/World.h"

namespace GAME {

constexpr double kWaterStep = 1;  // metres between the points at which water is looked for
constexpr double kEdgeThickness = 0.1;

// Regions and their levels change rarely, so everything that comes from them is simply rebuilt.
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
    FindFloors();
    for (int i = 0; i < GetNumObstacles(); ++i) {
        if (m_obstacles[i].isUsed) PutOnFloor(i);
    }
    for (const Ground& ground : m_grounds) {
        AddWalls(ground);
        AddWater(ground);
        AddEdges(ground);
    }
}

void PathMesh::FindFloors() {
    m_floors.clear();
    struct Part {
        Ground ground;
        double minY, maxY;
    };
    std::vector<Part> parts;
    for (const auto& [id, region] : gEngine->GetWorld()->GetRegions()) {
        const IntVec3 offset = region->GetOffsetFromWorld();
        const Vec3& size = region->GetInfo().size;
        parts.push_back({{region.get(), static_cast<int>(parts.size()), double(offset.x), double(offset.z),
                          offset.x + double(size.x), offset.z + double(size.z)},
                         double(offset.y),
                         offset.y + std::max(1.0, double(size.y))});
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
    for (const Part& part : parts) {
        m_floors[part.ground.region] = part.ground.floor;
        if (part.ground.region->IsLevelLoaded()) m_grounds.push_back(part.ground);
    }
}

void PathMesh::AddWalls(const Ground& ground) {
    for (const OBBox& wall : ground.region->GetInfo().walls) {
        if (const auto shape = MakeShape(*ground.region, wall)) AddShape(ground.region, *shape, false);
    }
}

// Covers the wet ground with few rectangles: runs along x, which grow along z while the next row has the same run.
void PathMesh::AddWater(const Ground& ground) {
    const Region& region = *ground.region;
    const float water = region.GetInfo().water;
    if (water == -std::numeric_limits<float>::infinity()) return;
    const Vec3& size = region.GetInfo().size;
    const double step = region.GetInfo().heights.empty() ? std::max(size.x, size.z) : kWaterStep;

    struct Run {
        double minX, maxX, minZ, maxZ;
    };
    std::vector<Run> growing, row;
    const auto finish = [&](const Run& run) {
        ObstacleShape shape{{ground.minX + (run.minX + run.maxX) / 2, ground.minZ + (run.minZ + run.maxZ) / 2}};
        shape.half[0] = (run.maxX - run.minX) / 2 + kBodyRadius;
        shape.half[1] = (run.maxZ - run.minZ) / 2 + kBodyRadius;
        AddShape(&region, shape, false);
    };
    for (double z = 0; z < size.z; z += step) {
        const double endZ = std::min<double>(z + step, size.z);
        row.clear();
        for (double x = 0; x < size.x; x += step) {
            const double endX = std::min<double>(x + step, size.x);
            const Vec3 middle{static_cast<float>((x + endX) / 2), 0, static_cast<float>((z + endZ) / 2)};
            if (!(region.GetGroundHeight(middle) < water)) continue;
            if (!row.empty() && row.back().maxX == x) {
                row.back().maxX = endX;
            } else {
                row.push_back({x, endX, z, endZ});
            }
        }
        for (const Run& old : growing) {
            const auto isSame = [&](const Run& run) { return run.minX == old.minX && run.maxX == old.maxX; };
            if (const auto same = std::ranges::find_if(row, isSame); same == row.end()) {
                finish(old);
            } else {
                same->minZ = old.minZ;
            }
        }
        std::swap(growing, row);
    }
    for (const Run& run : growing) finish(run);
}

// Adds a wall outside each side of the region, except where another loaded region adjoins.
void PathMesh::AddEdges(const Ground& ground) {
    struct Side {
        bool alongX;
        double line, outwards, begin, end;
    };
    const Side sides[] = {
        {false, ground.minX, -1, ground.minZ, ground.maxZ},
        {false, ground.maxX, 1, ground.minZ, ground.maxZ},
        {true, ground.minZ, -1, ground.minX, ground.maxX},
        {true, ground.maxZ, 1, ground.minX, ground.maxX},
    };
    for (const Side& side : sides) {
        std::vector<std::pair<double, double>> openings;
        const double outside = side.line + side.outwards * kEdgeThickness;
        for (const Ground& other : m_grounds) {
            if (&other == &ground || other.floor != ground.floor) continue;
            const double begin = side.alongX ? other.minZ : other.minX, end = side.alongX ? other.maxZ : other.maxX;
            if (begin >= std::max(side.line, outside) || end <= std::min(side.line, outside)) continue;
            openings.emplace_back(side.alongX ? other.minX : other.minZ, side.alongX ? other.maxX : other.maxZ);
        }
        std::ranges::sort(openings);
        openings.emplace_back(side.end, side.end);
        double begin = side.begin;
        for (const auto& [openBegin, openEnd] : openings) {
            const double end = std::min(openBegin, side.end);
            if (end > begin) {
                // Adjacent walls overlap by less than a path's clearance, so that nothing slips between them.
                const double middle = (begin + end) / 2, half = (end - begin) / 2 + ObstacleShape::kCornerStep / 2;
                const double across = side.line + side.outwards * kEdgeThickness / 2;
                ObstacleShape wall{{side.alongX ? middle : across, side.alongX ? across : middle}};
                wall.half[side.alongX ? 0 : 1] = half;
                wall.half[side.alongX ? 1 : 0] = kEdgeThickness / 2;
                AddShape(ground.region, wall, false);
            }
            begin = std::max(begin, openEnd);
        }
    }
}

}  // namespace GAME
