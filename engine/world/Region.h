#pragma once

#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Entity;
class Level;
class LevelState;
class SectorLayers;

// What the world file says about a region. Positions are relative to the region, whose lower corner is (0, 0, 0).
struct RegionInfo {
    unsigned id = 0;
    std::string name;
    IntVec3 offset;  // from the world's origin, metres
    Vec3 size;
    bool underground = false;
    float ground = 0, water = -std::numeric_limits<float>::infinity();  // heights
    int heightSpacing = 0;       // metres between the points of the grid below; 0: flat ground
    std::vector<float> heights;  // row by row, x fastest; beyond the grid the edge values continue
    std::vector<OBBox> walls;
};

// A piece of the world with an origin of its own. A private region lies outside the world instead: it belongs to its
// creator and holds an entity for display (a doll), which the owner updates.
class Region {
public:
    explicit Region(const RegionInfo&);
    Region(const ABBox&, const std::string& name);  // creates a private region
    ~Region();                                      // destroys what is inside a private region
    Region(const Region&) = delete;
    Region& operator=(const Region&) = delete;

    static constexpr unsigned kPrivateId = ~0u;

    unsigned GetId() const { return m_info.id; }
    const std::string& GetName() const { return m_info.name; }
    const ABBox& GetBoundingBox() const { return m_box; }  // in its own space
    IntVec3 GetOffsetFromWorld() const { return m_info.offset; }
    Vec3 GetRelativePosition(const WorldVec3&) const;  // a point of another region in this one
    const RegionInfo& GetInfo() const { return m_info; }
    const std::vector<ABBox>& GetWallBounds() const { return m_wallBounds; }  // one for each wall
    bool CoversGround(const Vec3& regionPosition) const;                      // whatever the height
    float GetGroundHeight(const Vec3& regionPosition) const;                  // infinite outside the region
    float GetVerticalDistance(const Vec3& regionPosition) const;              // 0 inside and on the ground

    Level* GetLevelPtr() const { return m_level.get(); }  // null while not loaded
    bool IsLevelLoaded() const { return m_level != nullptr; }
    bool IsUpdating() const { return m_level != nullptr; }
    bool IsUnderground() const { return m_info.underground; }
    bool IsPrivate() const { return m_info.id == kPrivateId; }

    // The placements and saved state that its level is filled from.
    LevelState& GetLevelState() const { return *m_levelState; }
    void SetSectorLayers(const SectorLayers&);
    const SectorLayers* GetSectorLayers() const { return m_sectorLayers.get(); }  // null without layer data

    // Private regions only.
    void AddEntity(Entity*, const Coords&);
    void RemoveEntity(Entity*);

private:
    friend class World;

    void LeaveWorld();  // the region is empty now, but positions held elsewhere may still point to it

    RegionInfo m_info;
    ABBox m_box;
    std::vector<ABBox> m_wallBounds;
    std::unique_ptr<LevelState> m_levelState;
    std::unique_ptr<SectorLayers> m_sectorLayers;
    std::unique_ptr<Level> m_level;
    std::vector<unsigned> m_entities;  // ids of those in a private region
};

}  // namespace GAME
