#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

class Entity;
class Region;

// Finds entities by their bounding boxes: a grid of cells over the whole world, created only where there are entities.
// Shapes are given in the space of a region. Owned by the world.
class WorldIndex {
public:
    void Place(Entity&);  // for an entity that is new, has moved or has changed size
    void Remove(Entity&);
    void PrefetchNeighbours(const Entity&) const;

    // Results are appended: by object id, or the nearest first and equal ones by object id.
    void FindInSphere(std::vector<Entity*>& out, const Region&, const Sphere&,
                      std::optional<uint32_t> anyOfTags = {}) const;
    void FindInFrustum(std::vector<Entity*>& out, const Region&, const Frustum&) const;
    void FindInCone(std::vector<Entity*>& out, const Region&, const Ray& axis, float fullAngle, float distance) const;
    void FindAroundRay(std::vector<Entity*>& out, const Region&, const Ray&, float length, float radius) const;

private:
    // Boxes stay in the space of their own region: most queries come from there and need no conversion.
    struct Entry {
        ABBox box;
        unsigned id;
        uint32_t tags;
        const Region* region;
        Entity* entity;
    };
    struct Cell {
        int64_t key = kNoKey;
        uint32_t tags = 0;  // a superset of the tags of its entries
        std::vector<Entry> entries;
    };
    struct Hit {
        uint64_t order;
        Entity* entity;
    };

    static constexpr int64_t kNoKey = std::numeric_limits<int64_t>::min();

    Cell& FindCell(int x, int z) const;  // or the empty slot where it would be inserted
    Cell& MakeCell(int x, int z);
    void ForEachCell(const Entity&, auto change);
    template <class Visit>
    void VisitArea(const Region&, const Vec3& low, const Vec3& high, Visit,
                   std::optional<uint32_t> anyOfTags = {}) const;
    void AddHit(const Entry&, float distance) const;
    void TakeHits(std::vector<Entity*>& out) const;

    mutable std::vector<Cell> m_cells{64};  // open addressing, at most half full
    size_t m_numCells = 0;
    Cell m_large;                     // entities that would span too many cells
    mutable std::vector<Hit> m_hits;  // of the running query
};

}  // namespace GAME
