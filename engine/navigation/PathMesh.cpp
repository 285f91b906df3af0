#include "engine/navigation/PathMesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/world/Region.h"

namespace GAME {

namespace {

constexpr double kCellSize = 4;
constexpr float kStepHeight = 0.3f;   // what is lower is walked over,
constexpr float kHeadHeight = 2.2f;   // what is higher is passed below
constexpr float kFarthest = 1e5f;     // metres; numbers beyond that are damaged data
constexpr int kGenerationShift = 20;  // an id is an obstacle's number, plus how often that was used

int GetCell(double position) { return static_cast<int>(std::floor(position / kCellSize)); }

bool IsNear(const Vec3& position) {
    return std::fabs(position.x) < kFarthest && std::fabs(position.y) < kFarthest && std::fabs(position.z) < kFarthest;
}

uint64_t GetCellKey(int floor, int x, int z) {
    return static_cast<uint64_t>(floor) << 48 ^ static_cast<uint64_t>(x & 0xFFFFFF) << 24 ^
           static_cast<uint64_t>(z & 0xFFFFFF);
}

}  // namespace

double GetDistance(const PathSpot& a, const PathSpot& b) {
    const double x = b.x - a.x, z = b.z - a.z;
    return std::sqrt(x * x + z * z);
}

PathSpot GetSpotBetween(const PathSpot& a, const PathSpot& b, double share) {
    return {a.x + (b.x - a.x) * share, a.z + (b.z - a.z) * share, a.floor};
}

PathSpot GetSpotAround(const PathSpot& centre, double radius, double angle) {
    return {centre.x + radius * std::sin(angle), centre.z + radius * std::cos(angle), centre.floor};
}

unsigned PathMesh::AddObstacle(const Region* region, const OBBox& box) {
    const auto footprint = region ? GetFootprint(*region, box) : std::nullopt;
    const int index = AddShape(footprint ? region : nullptr, footprint.value_or(Rectangle()), true);
    return static_cast<unsigned>(index + 1) | m_obstacles[index].generation << kGenerationShift;
}

void PathMesh::RemoveObstacle(unsigned id) {
    if (const int index = GetIndex(id); index != kNothing) RemoveShape(index);
}

int PathMesh::GetIndex(unsigned id) const {
    const int index = static_cast<int>(id & ((1u << kGenerationShift) - 1)) - 1;
    if (index < 0 || index >= GetNumObstacles()) return kNothing;
    const Obstacle& obstacle = m_obstacles[index];
    return obstacle.isUsed && obstacle.isDynamic && obstacle.generation == id >> kGenerationShift ? index : kNothing;
}

// The box from above: its sides along the horizontal direction of one of its axes, long enough to hold a tilted one.
std::optional<PathMesh::Rectangle> PathMesh::GetFootprint(const Region& region, const OBBox& box) {
    const ABBox bounds = GetBounds(box);
    if (!IsNear(bounds.centre) || !IsNear(bounds.halfExtents)) return std::nullopt;
    // An arch over a gate and a threshold below the feet stop nobody.
    const float height = bounds.centre.y - region.GetGroundHeight(bounds.centre), half = bounds.halfExtents.y;
    if (std::isfinite(height) && (height - half > kHeadHeight || height + half < kStepHeight)) return std::nullopt;

    const Vec3 axes[] = {box.frame.right, box.frame.up, box.frame.forward};
    const float halves[] = {box.halfExtents.x, box.halfExtents.y, box.halfExtents.z};
    const Vec3& side = axes[0].x * axes[0].x + axes[0].z * axes[0].z > 0.25f ? axes[0] : axes[2];
    const double length = std::hypot(side.x, side.z);

    Rectangle shape;
    shape.x = region.GetOffsetFromWorld().x + double(box.frame.origin.x);
    shape.z = region.GetOffsetFromWorld().z + double(box.frame.origin.z);
    if (length > 0) {
        shape.axisX = side.x / length;
        shape.axisZ = side.z / length;
    }
    for (int i = 0; i < 3; ++i) {
        shape.half[0] += std::abs(axes[i].x * shape.axisX + axes[i].z * shape.axisZ) * halves[i];
        shape.half[1] += std::abs(axes[i].z * shape.axisX - axes[i].x * shape.axisZ) * halves[i];
    }
    for (double& half : shape.half) half += kBodyRadius;
    return shape;
}

int PathMesh::AddShape(const Region* region, const Rectangle& shape, bool isDynamic) {
    if (m_unused.empty()) {
        m_unused.push_back(GetNumObstacles());
        m_obstacles.emplace_back();
    }
    const int index = m_unused.back();
    m_unused.pop_back();
    Obstacle& obstacle = m_obstacles[index];
    obstacle.shape = shape;
    obstacle.region = region;
    obstacle.isUsed = true;
    obstacle.isDynamic = isDynamic;
    Index(index);
    return index;
}

void PathMesh::RemoveShape(int index) {
    Obstacle& obstacle = m_obstacles[index];
    ForEachCell(obstacle, [&](uint64_t key) {
        if (const auto cell = m_cells.find(key); cell != m_cells.end()) std::erase(cell->second, index);
    });
    obstacle.isUsed = false;
    obstacle.generation = (obstacle.generation + 1) % (1u << (32 - kGenerationShift));
    m_unused.push_back(index);
}

void PathMesh::Index(int index) {
    Obstacle& obstacle = m_obstacles[index];
    const auto floor = m_floors.find(obstacle.region);
    obstacle.floor = floor == m_floors.end() ? -1 : floor->second;
    ForEachCell(obstacle, [&](uint64_t key) { m_cells[key].push_back(index); });
}

template <class Visit>
void PathMesh::ForEachCell(const Obstacle& obstacle, Visit visit) {
    if (obstacle.floor < 0) return;
    const Rectangle& shape = obstacle.shape;
    const double axisX = std::abs(shape.axisX), axisZ = std::abs(shape.axisZ);
    const double halfX = axisX * shape.half[0] + axisZ * shape.half[1] + kCornerStep;
    const double halfZ = axisZ * shape.half[0] + axisX * shape.half[1] + kCornerStep;
    const double reach = kCellSize / 2 * (axisX + axisZ) + kCornerStep;  // of a cell along any of the shape's sides
    for (int x = GetCell(shape.x - halfX); x <= GetCell(shape.x + halfX); ++x) {
        for (int z = GetCell(shape.z - halfZ); z <= GetCell(shape.z + halfZ); ++z) {
            const double toX = (x + 0.5) * kCellSize - shape.x, toZ = (z + 0.5) * kCellSize - shape.z;
            if (std::abs(toX * shape.axisX + toZ * shape.axisZ) < shape.half[0] + reach &&
                std::abs(toZ * shape.axisX - toX * shape.axisZ) < shape.half[1] + reach) {
                visit(GetCellKey(obstacle.floor, x, z));
            }
        }
    }
}

const std::vector<int>* PathMesh::FindCell(int floor, int x, int z) const {
    const auto cell = m_cells.find(GetCellKey(floor, x, z));
    return cell == m_cells.end() ? nullptr : &cell->second;
}

PathSpot PathMesh::Locate(const WorldVec3& place) {
    Refresh();
    const Region* region = place.GetRegion();
    const Vec3& position = place.GetRegionPosition();
    const auto floor = m_floors.find(region);
    if (floor == m_floors.end() || !IsNear(position)) return {};
    const IntVec3 offset = region->GetOffsetFromWorld();
    return {offset.x + double(position.x), offset.z + double(position.z), floor->second};
}

WorldVec3 PathMesh::GetPlace(const PathSpot& spot) {
    Refresh();
    const Ground* ground = FindGround(spot);
    if (!ground) return {};
    Vec3 position{static_cast<float>(spot.x - ground->minX), 0, static_cast<float>(spot.z - ground->minZ)};
    position.y = ground->region->GetGroundHeight(position);
    return {ground->region, position};
}

const PathMesh::Ground* PathMesh::FindGround(const PathSpot& spot) const {
    for (const Ground& ground : m_grounds) {
        if (ground.floor == spot.floor && spot.x >= ground.minX && spot.x <= ground.maxX && spot.z >= ground.minZ &&
            spot.z <= ground.maxZ) {
            return &ground;
        }
    }
    return nullptr;
}

int PathMesh::FindCover(const PathSpot& spot, int except) const {
    const std::vector<int>* cell = FindCell(spot.floor, GetCell(spot.x), GetCell(spot.z));
    if (!cell) return kNothing;
    for (const int index : *cell) {
        const Rectangle& shape = m_obstacles[index].shape;
        const double x = spot.x - shape.x, z = spot.z - shape.z;
        if (index != except && std::abs(x * shape.axisX + z * shape.axisZ) < shape.half[0] &&
            std::abs(z * shape.axisX - x * shape.axisZ) < shape.half[1]) {
            return index;
        }
    }
    return kNothing;
}

bool PathMesh::IsFree(const PathSpot& spot) {
    Refresh();
    return IsOnGround(spot) && FindCover(spot) == kNothing;
}

bool PathMesh::IsFree(const PathSpot& from, const PathSpot& to) {
    Refresh();
    return from.floor == to.floor && FindHit(from, to).obstacle == kNothing;
}

PathSpot PathMesh::GetLastFree(const PathSpot& from, const PathSpot& to) {
    Refresh();
    const Hit hit = FindHit(from, to);
    if (hit.obstacle == kNothing) return to;
    return GetSpotBetween(from, to, std::max(0.0, hit.share - kCornerStep / GetDistance(from, to)));
}

bool PathMesh::IsInTheWay(unsigned id, const PathSpot& from, const PathSpot& to) {
    Refresh();
    const int index = GetIndex(id);
    return index != kNothing && m_obstacles[index].floor == from.floor &&
           GetFreeShare(m_obstacles[index].shape, from, to) < 1;
}

// How much of the line is free before it enters the shape; 1 when it doesn't. Touching isn't entering.
double PathMesh::GetFreeShare(const Rectangle& shape, const PathSpot& from, const PathSpot& to) {
    const double x = from.x - shape.x, z = from.z - shape.z, toX = to.x - from.x, toZ = to.z - from.z;
    const double start[] = {x * shape.axisX + z * shape.axisZ, z * shape.axisX - x * shape.axisZ};
    const double way[] = {toX * shape.axisX + toZ * shape.axisZ, toZ * shape.axisX - toX * shape.axisZ};
    // Most shapes are beside the line: along one of their own sides, or across it.
    for (int i = 0; i < 2; ++i) {
        const double end = start[i] + way[i];
        if (std::min(start[i], end) >= shape.half[i] || std::max(start[i], end) <= -shape.half[i]) return 1;
    }
    const double reach = shape.half[0] * std::abs(way[1]) + shape.half[1] * std::abs(way[0]);
    if (std::abs(start[0] * way[1] - start[1] * way[0]) >= reach) return 1;
    double enter = 0;
    for (int i = 0; i < 2; ++i) {
        if (way[i] != 0) enter = std::max(enter, (std::copysign(shape.half[i], -way[i]) - start[i]) / way[i]);
    }
    return std::min(enter, 1.0);
}

PathMesh::Hit PathMesh::FindHit(const PathSpot& from, const PathSpot& to) const {
    // The cells along the line, in their order: the share of the line at which it comes to the next one, on each axis.
    const double starts[] = {from.x, from.z}, ways[] = {to.x - from.x, to.z - from.z};
    int cell[] = {GetCell(from.x), GetCell(from.z)};
    const int last[] = {GetCell(to.x), GetCell(to.z)};
    double next[2], step[2];
    for (int i = 0; i < 2; ++i) {
        const bool stays = cell[i] == last[i];
        step[i] = stays ? 0 : kCellSize / std::abs(ways[i]);
        next[i] = stays ? 2 : ((cell[i] + (ways[i] > 0 ? 1 : 0)) * kCellSize - starts[i]) / ways[i];
    }
    Hit hit;
    while (true) {
        if (const std::vector<int>* obstacles = FindCell(from.floor, cell[0], cell[1])) {
            for (const int index : *obstacles) {
                const double share = GetFreeShare(m_obstacles[index].shape, from, to);
                if (share < hit.share) hit = {share, index};
            }
        }
        const int axis = next[0] <= next[1] ? 0 : 1;
        if (next[axis] > 1 || hit.share <= next[axis]) return hit;
        cell[axis] += ways[axis] > 0 ? 1 : -1;
        next[axis] = cell[axis] == last[axis] ? 2 : next[axis] + step[axis];
    }
}

PathSpot PathMesh::GetCorner(int obstacle, int corner) const {
    return GetCorner(m_obstacles[obstacle], corner, kCornerStep);
}

PathSpot PathMesh::GetCorner(const Obstacle& obstacle, int corner, double outwards) {
    const Rectangle& shape = obstacle.shape;
    const double along = (shape.half[0] + outwards) * (corner & 1 ? 1 : -1);
    const double across = (shape.half[1] + outwards) * (corner & 2 ? 1 : -1);
    return {shape.x + along * shape.axisX - across * shape.axisZ, shape.z + along * shape.axisZ + across * shape.axisX,
            obstacle.floor};
}

int PathMesh::FindNeighbour(int obstacle, int corner) const {
    // Pieces of one wall lie flush, so only the inner side of the corner tells that the next one goes on there.
    const int flush = FindCover(GetCorner(m_obstacles[obstacle], corner, -kCornerStep / 2), obstacle);
    return flush != kNothing ? flush : FindCover(GetCorner(obstacle, corner));
}

bool PathMesh::CanTurnAt(int obstacle, int corner, const PathSpot& from) const {
    const Rectangle& shape = m_obstacles[obstacle].shape;
    const PathSpot spot = GetCorner(obstacle, corner);
    const double x = spot.x - from.x, z = spot.z - from.z;
    const double along = (x * shape.axisX + z * shape.axisZ) * (corner & 1 ? 1 : -1);
    const double across = (z * shape.axisX - x * shape.axisZ) * (corner & 2 ? 1 : -1);
    // Not head-on, and not from behind. Who stands right beside the shape may come along its side.
    constexpr double kBeside = 2 * kCornerStep;
    return !(along > kBeside && across > kBeside) && !(along < -kBeside && across < -kBeside);
}

// Straight out of what covers the spot, or else the nearest free one on rings around it.
bool PathMesh::FindNearestFree(const PathSpot& spot, double radius, PathSpot& out) {
    if (spot.floor < 0) return false;
    if (IsFree(spot)) {
        out = spot;
        return true;
    }
    double nearest = radius;
    const auto consider = [&](const PathSpot& candidate) {
        const double distance = GetDistance(spot, candidate);
        if (distance > nearest || !IsFree(candidate)) return false;
        nearest = distance;
        out = candidate;
        return true;
    };
    bool found = false;
    if (const int cover = FindCover(spot); cover != kNothing) {
        const Rectangle& shape = m_obstacles[cover].shape;
        const double x = spot.x - shape.x, z = spot.z - shape.z;
        const double along = x * shape.axisX + z * shape.axisZ, across = z * shape.axisX - x * shape.axisZ;
        for (const double side : {-1.0, 1.0}) {
            const double outAlong = side * (shape.half[0] + kCornerStep) - along;
            const double outAcross = side * (shape.half[1] + kCornerStep) - across;
            found |= consider({spot.x + outAlong * shape.axisX, spot.z + outAlong * shape.axisZ, spot.floor});
            found |= consider({spot.x - outAcross * shape.axisZ, spot.z + outAcross * shape.axisX, spot.floor});
        }
    }
    constexpr double kRingStep = 0.25;
    for (double ring = kRingStep; !found && ring <= radius; ring += kRingStep) {
        const int count = static_cast<int>(2 * std::numbers::pi * ring / kRingStep) + 1;
        for (int i = 0; i < count && !found; ++i) {
            found = consider(GetSpotAround(spot, ring, 2 * std::numbers::pi * i / count));
        }
    }
    return found;
}

}  // namespace GAME
