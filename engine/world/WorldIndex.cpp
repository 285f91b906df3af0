#include "engine/world/WorldIndex.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

#include "engine/core/Numbers.h"
#include "engine/world/Entity.h"
#include "engine/world/Region.h"

namespace GAME {

namespace {

// Powers of two, so that shifts divide and round down.
constexpr int kCellShift = 3;   // a cell is 8 m wide
constexpr int kBlockShift = 3;  // a block is 8 cells wide
constexpr int kBlockMask = (1 << kBlockShift) - 1;
constexpr int kMaxCells = 16;

// Region offsets are whole metres, so this rounds the same way whichever region a place is given in.
int ToCell(float position, int regionOffset) {
    return static_cast<int>((int64_t{ToInt(std::floor(position))} + regionOffset) >> kCellShift);
}

int64_t GetBlockKey(int x, int z) { return int64_t{x} << 32 | static_cast<uint32_t>(z); }

Vec3 ToVec3(const IntVec3& v) { return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)}; }

Vec3 GetShift(const Region& from, const Region& to) {
    const IntVec3 a = from.GetOffsetFromWorld(), b = to.GetOffsetFromWorld();
    return ToVec3({a.x - b.x, a.y - b.y, a.z - b.z});
}

Vec3 GetNearestPoint(const ABBox& box, const Vec3& point) {
    const Vec3 low = box.centre - box.halfExtents, high = box.centre + box.halfExtents;
    return {std::clamp(point.x, low.x, high.x), std::clamp(point.y, low.y, high.y), std::clamp(point.z, low.z, high.z)};
}

// Whether a box touches a convex shape, of which only the nearest point to another point is known: going back and forth
// between the two ends in a common point if there is one.
template <class GetNearestOfShape>
bool Touches(const ABBox& box, GetNearestOfShape getNearestOfShape) {
    constexpr int kMaxSteps = 16;
    constexpr float kTolerance = 1e-3f;
    Vec3 point = box.centre;
    for (int step = 0; step < kMaxSteps; ++step) {
        const Vec3 inShape = getNearestOfShape(point);
        point = GetNearestPoint(box, inShape);
        if ((point - inShape).LengthSquared() <= kTolerance * kTolerance) return true;
    }
    return false;
}

// The part of a ball that lies within an angle of its axis. The apex is the origin.
struct Cone {
    Vec3 axis;
    float cosine, sine;  // of half the opening
    float length;

    // Only for an opening up to a half-turn: beyond it the shape isn't convex.
    Vec3 GetNearestPoint(const Vec3& point) const {
        const float along = point.Dot(axis);
        const Vec3 sideways = point - axis * along;
        const float width = sideways.Length();
        Vec3 nearest = point;
        if (width * cosine > along * sine) {
            const Vec3 edge = axis * cosine + sideways * (sine / width);
            nearest = edge * std::max(0.0f, point.Dot(edge));
        }
        const float distance = nearest.Length();
        return distance > length ? nearest * (length / distance) : nearest;
    }
};

}  // namespace

struct WorldIndex::Block {
    std::vector<Entry> cells[1 << 2 * kBlockShift];  // row by row
};

WorldIndex::WorldIndex() : m_slots(64) {}
WorldIndex::~WorldIndex() = default;

// Contents

void WorldIndex::Place(Entity& entity) {
    const Region& region = *entity.GetRegion();
    const IntVec3 offset = region.GetOffsetFromWorld();
    const ABBox& box = entity.GetRegionBoundingBox();
    const Vec3 low = box.centre - box.halfExtents, high = box.centre + box.halfExtents;
    const Entity::CellRange cells{ToCell(low.x, offset.x), ToCell(low.z, offset.z), ToCell(high.x, offset.x), ToCell(high.z, offset.z)};
    const Entry entry{box, entity.GetObjectId(), &region, &entity};

    if (cells == entity.m_cells) {
        ForEachCell(entity, [&](std::vector<Entry>& cell) {
            *std::find_if(cell.begin(), cell.end(), [&](const Entry& other) { return other.entity == &entity; }) = entry;
        });
        return;
    }
    Remove(entity);
    entity.m_cells = cells;
    ForEachCell(entity, [&](std::vector<Entry>& cell) { cell.push_back(entry); });
}

void WorldIndex::Remove(Entity& entity) {
    if (entity.m_cells.IsEmpty()) return;
    ForEachCell(entity, [&](std::vector<Entry>& cell) {
        *std::find_if(cell.begin(), cell.end(), [&](const Entry& other) { return other.entity == &entity; }) = cell.back();
        cell.pop_back();
    });
    entity.m_cells = {};
}

template <class Change>
void WorldIndex::ForEachCell(const Entity& entity, Change change) {
    const Entity::CellRange& cells = entity.m_cells;
    if ((int64_t{cells.maxX} - cells.minX + 1) * (int64_t{cells.maxZ} - cells.minZ + 1) > kMaxCells) return change(m_large);
    for (int z = cells.minZ; z <= cells.maxZ; ++z)
        for (int x = cells.minX; x <= cells.maxX; ++x) change(GetCell(x, z));
}

std::vector<WorldIndex::Entry>& WorldIndex::GetCell(int x, int z) {
    Block* block = FindBlock(x >> kBlockShift, z >> kBlockShift);
    if (!block) block = &MakeBlock(x >> kBlockShift, z >> kBlockShift);
    return block->cells[(z & kBlockMask) << kBlockShift | (x & kBlockMask)];
}

WorldIndex::Block* WorldIndex::FindBlock(int x, int z) const {
    const int64_t key = GetBlockKey(x, z);
    const size_t mask = m_slots.size() - 1;
    for (size_t i = static_cast<uint64_t>(key) * 0x9E3779B97F4A7C15u >> 32 & mask;; i = (i + 1) & mask)
        if (!m_slots[i].block || m_slots[i].key == key) return m_slots[i].block;
}

WorldIndex::Block& WorldIndex::MakeBlock(int x, int z) {
    const auto insert = [this](const Slot& slot) {
        const size_t mask = m_slots.size() - 1;
        size_t i = static_cast<uint64_t>(slot.key) * 0x9E3779B97F4A7C15u >> 32 & mask;
        while (m_slots[i].block) i = (i + 1) & mask;
        m_slots[i] = slot;
    };
    if (m_blocks.size() * 2 >= m_slots.size()) {
        const std::vector<Slot> old = std::move(m_slots);
        m_slots.assign(old.size() * 2, {});
        for (const Slot& slot : old)
            if (slot.block) insert(slot);
    }
    m_blocks.push_back(std::make_unique<Block>());
    insert({GetBlockKey(x, z), m_blocks.back().get()});
    return *m_blocks.back();
}

// Queries

template <class Visit>
void WorldIndex::VisitArea(const Region& region, const Vec3& low, const Vec3& high, Visit visit) const {
    const auto visitAll = [&](const std::vector<Entry>& entries) {
        for (const Entry& entry : entries) {
            if (entry.region == &region)
                visit(entry, entry.box);
            else
                visit(entry, ABBox{entry.box.centre + GetShift(*entry.region, region), entry.box.halfExtents});
        }
    };
    visitAll(m_large);

    const IntVec3 offset = region.GetOffsetFromWorld();
    const int minX = ToCell(low.x, offset.x), maxX = ToCell(high.x, offset.x);
    const int minZ = ToCell(low.z, offset.z), maxZ = ToCell(high.z, offset.z);
    const int64_t blocks = (((int64_t{maxX} - minX) >> kBlockShift) + 2) * (((int64_t{maxZ} - minZ) >> kBlockShift) + 2);
    if (blocks > static_cast<int64_t>(m_blocks.size())) {
        for (const auto& block : m_blocks)
            for (const auto& cell : block->cells) visitAll(cell);
        return;
    }
    for (int blockZ = minZ >> kBlockShift; blockZ <= maxZ >> kBlockShift; ++blockZ) {
        for (int blockX = minX >> kBlockShift; blockX <= maxX >> kBlockShift; ++blockX) {
            const Block* block = FindBlock(blockX, blockZ);
            if (!block) continue;
            const int left = std::max(minX - (blockX << kBlockShift), 0), right = std::min(maxX - (blockX << kBlockShift), kBlockMask);
            const int bottom = std::max(minZ - (blockZ << kBlockShift), 0), top = std::min(maxZ - (blockZ << kBlockShift), kBlockMask);
            for (int z = bottom; z <= top; ++z)
                for (int x = left; x <= right; ++x) visitAll(block->cells[z << kBlockShift | x]);
        }
    }
}

void WorldIndex::AddHit(const Entry& entry, float distance) const {
    // The bits of floats that aren't negative are in the order of their values.
    m_hits.push_back({uint64_t{std::bit_cast<uint32_t>(distance + 0.0f)} << 32 | entry.id, entry.entity});
}

void WorldIndex::TakeHits(std::vector<Entity*>& out) const {
    std::sort(m_hits.begin(), m_hits.end(), [](const Hit& a, const Hit& b) {
        return a.order != b.order ? a.order < b.order : a.entity < b.entity;
    });
    const Entity* last = nullptr;
    for (const Hit& hit : m_hits) {
        if (hit.entity == last) continue;  // it stands in several cells
        last = hit.entity;
        out.push_back(hit.entity);
    }
    m_hits.clear();
}

void WorldIndex::FindInSphere(std::vector<Entity*>& out, const Region& region, const Sphere& sphere) const {
    const Vec3 reach{sphere.radius, sphere.radius, sphere.radius};
    VisitArea(region, sphere.centre - reach, sphere.centre + reach, [&](const Entry& entry, const ABBox& box) {
        if (Intersects(box, sphere)) AddHit(entry, 0);
    });
    TakeHits(out);
}

void WorldIndex::FindInFrustum(std::vector<Entity*>& out, const Region& region, const Frustum& frustum) const {
    constexpr float kEverywhere = std::numeric_limits<float>::max();
    const Vec3 reach{kEverywhere, kEverywhere, kEverywhere};
    VisitArea(region, -reach, reach, [&](const Entry& entry, const ABBox& box) {
        if (Intersects(box, frustum)) AddHit(entry, 0);
    });
    TakeHits(out);
}

void WorldIndex::FindInCone(std::vector<Entity*>& out, const Region& region, const Ray& axis, float fullAngle, float distance) const {
    constexpr float kPi = std::numbers::pi_v<float>;
    const float halfAngle = std::clamp(fullAngle * 0.5f, 0.0f, kPi);
    const bool isWide = halfAngle > kPi / 2;
    // What a wide cone leaves out is a narrow one that looks the other way.
    const float convexAngle = isWide ? kPi - halfAngle : halfAngle;
    const Cone cone{isWide ? -axis.direction : axis.direction, std::cos(convexAngle), std::sin(convexAngle), distance};
    const auto isInGap = [&](const ABBox& box) {
        for (int corner = 0; corner < 8; ++corner) {
            const Vec3 side{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f, corner & 4 ? 1.0f : -1.0f};
            const Vec3 point = box.centre + Vec3{side.x * box.halfExtents.x, side.y * box.halfExtents.y, side.z * box.halfExtents.z};
            if (point.Dot(cone.axis) <= cone.cosine * point.Length()) return false;
        }
        return true;
    };

    const Vec3 reach{distance, distance, distance};
    VisitArea(region, axis.origin - reach, axis.origin + reach, [&](const Entry& entry, const ABBox& regionBox) {
        const ABBox box{regionBox.centre - axis.origin, regionBox.halfExtents};
        const float away = GetNearestPoint(box, {}).Length();
        if (away > distance) return;
        if (isWide ? !isInGap(box) : Touches(box, [&](const Vec3& point) { return cone.GetNearestPoint(point); })) AddHit(entry, away);
    });
    TakeHits(out);
}

void WorldIndex::FindAroundRay(std::vector<Entity*>& out, const Region& region, const Ray& ray, float length, float radius) const {
    const Vec3 end = ray.origin + ray.direction * length, reach{radius, radius, radius};
    const Vec3 low{std::min(ray.origin.x, end.x), std::min(ray.origin.y, end.y), std::min(ray.origin.z, end.z)};
    const Vec3 high{std::max(ray.origin.x, end.x), std::max(ray.origin.y, end.y), std::max(ray.origin.z, end.z)};
    const auto getNearestPoint = [&](const Vec3& point) {
        const Vec3 onRay = ray.direction * std::clamp(point.Dot(ray.direction), 0.0f, length);
        const Vec3 sideways = point - onRay;
        const float away = sideways.Length();
        return away > radius ? onRay + sideways * (radius / away) : point;
    };
    VisitArea(region, low - reach, high + reach, [&](const Entry& entry, const ABBox& regionBox) {
        if (IntersectRay(ray, ABBox{regionBox.centre, regionBox.halfExtents + reach}) > length) return;
        const ABBox box{regionBox.centre - ray.origin, regionBox.halfExtents};
        if (Touches(box, getNearestPoint)) AddHit(entry, GetNearestPoint(box, {}).Length());
    });
    TakeHits(out);
}

}  // namespace GAME
