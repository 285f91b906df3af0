/*
 * Keeps a copy of an entity's box, id and tags in each grid cell its box touches, or in one shared
 * list if it spans too many, and answers shape queries from these copies. Place stores the range
 * of cells in the entity itself, and Remove relies on that range to find the copies again. A query
 * passes through VisitArea, which hands over candidates with their boxes in the query's region; an
 * exact test follows, AddHit collects what passes, and TakeHits sorts it and drops duplicates. All
 * queries share the list of hits, so two can't run at once on one index.
 */
#include "engine/world/WorldIndex.h"

#include <algorithm>
#include <bit>

#include "engine/core/Numbers.h"
#include "engine/core/Prefetch.h"
#include "engine/geometry/Volumes.h"
#include "engine/world/Entity.h"
#include "engine/world/Region.h"

namespace GAME {

namespace {

constexpr int kCellShift = 4;  // a cell is 16 m wide; a shift rounds down
// An entity over 4 by 4 cells is still in the grid; one over 4 by 5 goes to m_large, which every
// query looks through.
constexpr int kMaxCells = 16;

// Region offsets are whole metres, so this rounds the same way whichever region a position is given in.
int ToCell(float position, int regionOffset) {
    const int64_t whole = ToInt(position);
    // Where ToInt gave a number above the position, one is taken off: -0.5 with a whole of 0
    // becomes -1, which is in cell -1 and not in cell 0.
    const int64_t roundedDown = whole - (position < static_cast<float>(whole) ? 1 : 0);
    return static_cast<int>((roundedDown + regionOffset) >> kCellShift);
}

// Without the cast a negative z would extend its sign over the half that holds x: x = 1, z = -1
// must give 0x00000001FFFFFFFF.
int64_t GetKey(int x, int z) { return int64_t{x} << 32 | static_cast<uint32_t>(z); }

Vec3 ToVec3(const IntVec3& v) { return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)}; }

// What to add to a position in the first region to get it in the second: from offset 128 to offset
// 0 the shift is 128, so 10 becomes 138. Subtracting before the conversion to float keeps it exact
// far from the world's origin.
Vec3 GetShift(const Region& from, const Region& to) {
    const IntVec3 a = from.GetOffsetFromWorld(), b = to.GetOffsetFromWorld();
    return ToVec3({a.x - b.x, a.y - b.y, a.z - b.z});
}

float GetDistanceTo(const ABBox& box, const Vec3& point) { return (GetNearestPoint(box, point) - point).Length(); }

// A cheap test that spares most boxes of a cell the exact one.
bool IsClearlyBeside(const ABBox& box, const Vec3& low, const Vec3& high) {
    constexpr float kMargin = 0.1f;  // metres: leaves boxes that only just touch to the exact test
    // Each component is the gap on one side, negative where box and area overlap, so one large gap
    // is enough to rule the box out. With low.x = 10 and a box that ends at x = 8 the gap is 2.
    // Height is not looked at.
    const Vec3 below = low - box.centre - box.halfExtents, above = box.centre - box.halfExtents - high;
    return std::max({below.x, below.z, above.x, above.z}) > kMargin;
}

}  // namespace

// --- Contents --------------------------------------------------------------------------------------------------------

void WorldIndex::Place(Entity& entity) {
    // The entity must already be in a region.
    const Region& region = *entity.GetRegion();
    const IntVec3 offset = region.GetOffsetFromWorld();
    const ABBox& box = entity.GetRegionBoundingBox();
    const Vec3 low = box.centre - box.halfExtents, high = box.centre + box.halfExtents;
    const Entity::CellRange cells{ToCell(low.x, offset.x), ToCell(low.z, offset.z), ToCell(high.x, offset.x),
                                  ToCell(high.z, offset.z)};
    const Entry entry{box, entity.GetObjectId(), entity.GetQueryTags(), &region, &entity};

    // Equal ranges mean that each of these cells already has an entry for the entity, so it is
    // overwritten where it stands, and the result of the search needs no check.
    const bool isInSameCells = cells == entity.m_cells;
    // Must come before the new range is stored, because Remove finds the old entries by the old
    // range.
    if (!isInSameCells) Remove(entity);
    entity.m_cells = cells;
    ForEachCell(entity, [&](Cell& cell) {
        // Bits are only added here. If an entity loses a tag without changing cells, the cell
        // keeps the bit until a Remove rebuilds it, which costs a query time but no results.
        cell.tags |= entry.tags;
        if (isInSameCells)
            *std::ranges::find(cell.entries, &entity, &Entry::entity) = entry;
        else
            cell.entries.push_back(entry);
    });
}

void WorldIndex::Remove(Entity& entity) {
    // An entity that isn't in the index has an empty range, so removing it twice does no harm.
    if (entity.m_cells.IsEmpty()) return;
    // The last entry fills the gap, so the order within a cell changes; TakeHits sorts the results
    // anyway.
    ForEachCell(entity, [&](Cell& cell) {
        *std::ranges::find(cell.entries, &entity, &Entry::entity) = cell.entries.back();
        cell.entries.pop_back();
        // Other entries may share the removed one's bits, so they are collected afresh instead of
        // being cleared.
        cell.tags = 0;
        for (const Entry& entry : cell.entries) cell.tags |= entry.tags;
    });
    entity.m_cells = {};
}

// Only the cell at the low corner is fetched. FindCell creates nothing, so for an entity in
// m_large this may be an empty slot, which is harmless for a mere hint.
void WorldIndex::PrefetchNeighbours(const Entity& entity) const {
    const std::vector<Entry>& entries = FindCell(entity.m_cells.minX, entity.m_cells.minZ).entries;
    Prefetch(entries.data(), entries.size() * sizeof(Entry));
}

void WorldIndex::ForEachCell(const Entity& entity, auto change) {
    const Entity::CellRange& cells = entity.m_cells;
    // The choice depends on the stored range alone, so Place and Remove come to the same list. The
    // 64-bit arithmetic keeps huge ranges from overflowing.
    if ((int64_t{cells.maxX} - cells.minX + 1) * (int64_t{cells.maxZ} - cells.minZ + 1) > kMaxCells)
        return change(m_large);
    for (int z = cells.minZ; z <= cells.maxZ; ++z)
        for (int x = cells.minX; x <= cells.maxX; ++x) change(MakeCell(x, z));
}

WorldIndex::Cell& WorldIndex::FindCell(int x, int z) const {
    const int64_t key = GetKey(x, z);
    // The table starts with 64 slots and only doubles, so its size is a power of two and this
    // works as a mask.
    const size_t mask = m_cells.size() - 1;
    // The upper half of the product picks the slot, and a taken slot leads to the next one. The
    // search ends because at least half the slots are free, and cells are never deleted, so no
    // chain is broken.
    size_t i = static_cast<uint64_t>(key) * 0x9E3779B97F4A7C15u >> 32 & mask;
    while (m_cells[i].key != key && m_cells[i].key != kNoKey) i = (i + 1) & mask;
    return m_cells[i];
}

WorldIndex::Cell& WorldIndex::MakeCell(int x, int z) {
    Cell* cell = &FindCell(x, z);
    if (cell->key != kNoKey) return *cell;
    // The 33rd cell in 64 slots makes 66 > 64, and the table grows to 128. Growing invalidates
    // every reference to a cell obtained before.
    if (++m_numCells * 2 > m_cells.size()) {
        std::vector<Cell> old(m_cells.size() * 2);
        old.swap(m_cells);
        // A cell's slot depends on the table's size, so each is looked up again by the x and z
        // taken from its key.
        for (Cell& moved : old)
            if (moved.key != kNoKey)
                FindCell(static_cast<int>(moved.key >> 32), static_cast<int>(moved.key)) = std::move(moved);
        // The earlier pointer leads into the old table.
        cell = &FindCell(x, z);
    }
    cell->key = GetKey(x, z);
    return *cell;
}

// --- Queries ---------------------------------------------------------------------------------------------------------

template <class Visit>
void WorldIndex::VisitArea(const Region& region, const Vec3& low, const Vec3& high, Visit visit,
                           std::optional<uint32_t> anyOfTags) const {
    const auto isWanted = [=](uint32_t tags) { return !anyOfTags || (tags & *anyOfTags) != 0; };
    const auto visitAll = [&](const Cell& cell) {
        if (!isWanted(cell.tags)) return;
        for (const Entry& entry : cell.entries) {
            if (!isWanted(entry.tags)) continue;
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
    const int64_t numCells = (int64_t{maxX} - minX + 1) * (int64_t{maxZ} - minZ + 1);
    // Once the area has more cells than the table has slots, going through the table is shorter:
    // with 64 slots, 9 by 9 cells do this and 8 by 8 don't. It also yields entries outside the
    // area, so the visitor must test each box itself.
    if (numCells > static_cast<int64_t>(m_cells.size())) {
        for (const Cell& cell : m_cells) visitAll(cell);
        return;
    }
    const auto prefetch = [&](const Cell& cell) {
        constexpr size_t kMost = 12;  // beyond this many the processor prefetches by itself
        if (isWanted(cell.tags)) Prefetch(cell.entries.data(), std::min(cell.entries.size(), kMost) * sizeof(Entry));
    };
    // Prefetching all cells first hides the memory latency, which is most of the cost in a large world.
    for (int z = minZ; z <= maxZ; ++z)
        for (int x = minX; x <= maxX; ++x) prefetch(FindCell(x, z));
    for (int z = minZ; z <= maxZ; ++z)
        for (int x = minX; x <= maxX; ++x) visitAll(FindCell(x, z));
}

// The distance must not be negative. It fills the upper half of the order and the id the lower:
// distance 1 and id 0x2A give 0x3F8000000000002A. Adding 0 turns -0 into +0, which would otherwise
// sort last.
void WorldIndex::AddHit(const Entry& entry, float distance) const {
    Prefetch(entry.entity, Entity::kSizeForLook);  // the caller will read it next
    // The bit patterns of non-negative floats sort like their values.
    m_hits.push_back({uint64_t{std::bit_cast<uint32_t>(distance + 0.0f)} << 32 | entry.id, entry.entity});
}

void WorldIndex::TakeHits(std::vector<Entity*>& out) const {
    std::sort(m_hits.begin(), m_hits.end(),
              [](const Hit& a, const Hit& b) { return a.order != b.order ? a.order < b.order : a.entity < b.entity; });
    // Copies of one entity have the same order and pointer, so sorting puts them side by side and
    // comparing with the last one is enough.
    const Entity* last = nullptr;
    for (const Hit& hit : m_hits) {
        if (hit.entity == last) continue;  // an entity can be in several cells
        last = hit.entity;
        out.push_back(hit.entity);
    }
    m_hits.clear();
}

void WorldIndex::FindInSphere(std::vector<Entity*>& out, const Region& region, const Sphere& sphere,
                              std::optional<uint32_t> anyOfTags) const {
    const Vec3 reach{sphere.radius, sphere.radius, sphere.radius};
    const auto addIfInside = [&](const Entry& entry, const ABBox& box) {
        // With the same distance for each hit, the id alone decides the order.
        if (Intersects(box, sphere)) AddHit(entry, 0);
    };
    VisitArea(region, sphere.centre - reach, sphere.centre + reach, addIfInside, anyOfTags);
    TakeHits(out);
}

void WorldIndex::FindInFrustum(std::vector<Entity*>& out, const Region& region, const Frustum& frustum) const {
    if (IsEmpty(frustum)) return;
    constexpr float kEverywhere = 1e9f;
    // A frustum without bounds gets a box so wide that VisitArea goes through the whole table.
    const ABBox bounds = GetBounds(frustum).value_or(ABBox{{}, {kEverywhere, kEverywhere, kEverywhere}});
    VisitArea(region, bounds.centre - bounds.halfExtents, bounds.centre + bounds.halfExtents,
              [&](const Entry& entry, const ABBox& box) {
                  if (Intersects(box, bounds) && Intersects(box, frustum)) AddHit(entry, 0);
              });
    TakeHits(out);
}

void WorldIndex::FindInCone(std::vector<Entity*>& out, const Region& region, const Ray& axis, float fullAngle,
                            float distance) const {
    const Cone cone(axis, fullAngle, distance);
    const Vec3 reach{distance, distance, distance};
    VisitArea(region, axis.origin - reach, axis.origin + reach, [&](const Entry& entry, const ABBox& box) {
        if (Intersects(box, cone)) AddHit(entry, GetDistanceTo(box, axis.origin));
    });
    TakeHits(out);
}

void WorldIndex::FindAroundRay(std::vector<Entity*>& out, const Region& region, const Ray& ray, float length,
                               float radius) const {
    const Capsule beam{ray, length, radius};
    const Vec3 end = ray.origin + ray.direction * length, reach{radius, radius, radius};
    // The direction may be negative on an axis, so the lower end is chosen for each axis
    // separately.
    const Vec3 low{std::min(ray.origin.x, end.x), std::min(ray.origin.y, end.y), std::min(ray.origin.z, end.z)};
    const Vec3 high{std::max(ray.origin.x, end.x), std::max(ray.origin.y, end.y), std::max(ray.origin.z, end.z)};
    VisitArea(region, low - reach, high + reach, [&](const Entry& entry, const ABBox& box) {
        if (IsClearlyBeside(box, low - reach, high + reach)) return;
        if (Intersects(box, beam)) AddHit(entry, GetDistanceTo(box, ray.origin));
    });
    TakeHits(out);
}

}  // namespace GAME
