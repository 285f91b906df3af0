#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

class WorldVec3;

// The properties of a sector of the map. Which fields apply depends on the layer.
struct SectorData {
    int minLevel[3] = {}, maxLevel[3] = {}, levelOffset[3] = {};  // per difficulty
    std::string tag;
    bool on = false;
};

// Layers that game code asks for.
inline constexpr unsigned kAreaNameLayer = 1;    // tag: name of the area
inline constexpr unsigned kPeacefulLayer = 2;    // on: no player against player
inline constexpr unsigned kBossMusicLayer = 3;   // on: music of a boss
inline constexpr unsigned kLevelLimitLayer = 9;  // minLevel, maxLevel, levelOffset

// Tells which sector of a layer covers a point of one region.
class SectorLayers {
public:
    void Add(unsigned layer, unsigned id, const Rect& area) { m_areas.push_back({layer, id, area}); }
    bool IsEmpty() const { return m_areas.empty(); }
    unsigned GetTargetId(unsigned layer, int x, int z) const;  // metres in the region; 0 outside

private:
    struct Area {
        unsigned layer, id;
        Rect rect;
    };
    std::vector<Area> m_areas;  // a later one covers an earlier one
};

// The sectors of all layers. They come from the world file and go with the world.
class SectorDataManager {
public:
    static SectorDataManager* Get();

    const SectorData* GetSectorData(unsigned layer, unsigned id) const;               // null: unknown
    const SectorData* GetSectorDataAt(const WorldVec3& place, unsigned layer) const;  // null: none, or no level there
    void SetSectorData(unsigned layer, unsigned id, SectorData data) { m_data[{layer, id}] = std::move(data); }
    void Clear() { m_data.clear(); }

private:
    std::map<std::pair<unsigned, unsigned>, SectorData> m_data;
};

}  // namespace GAME
