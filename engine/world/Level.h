#pragma once

#include "engine/geometry/Geometry.h"

namespace GAME {

class Region;
class SectorLayers;

// The loaded content of a region. While there is one, the region's entities are updated.
class Level {
public:
    explicit Level(Region& region) : m_region(region) {}
    Level(const Level&) = delete;
    Level& operator=(const Level&) = delete;

    Region* GetRegion() const { return &m_region; }
    float GetGroundHeight(const Vec3& regionPosition) const;
    const SectorLayers* GetSectorLayers() const;  // null without layer data

private:
    Region& m_region;
};

}  // namespace GAME
