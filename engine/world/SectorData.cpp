/*
 * Finds the map sector that covers a point and looks up its properties. SectorLayers turns a layer
 * and a point into a sector id, and SectorDataManager uses layer and id together as the key to the
 * data.
 */
#include "engine/world/SectorData.h"

#include <ranges>

#include "engine/core/Numbers.h"
#include "engine/geometry/WorldPosition.h"
#include "engine/world/Level.h"
#include "engine/world/Region.h"

namespace GAME {

unsigned SectorLayers::GetTargetId(unsigned layer, int x, int z) const {
    const auto covers = [=](const Area& area) {
        const float dx = static_cast<float>(x) - area.rect.x, dz = static_cast<float>(z) - area.rect.y;
        // The far edges don't belong to the area: x 10 with width 5 covers 10 to 14, so areas side
        // by side don't overlap.
        return area.layer == layer && dx >= 0 && dz >= 0 && dx < area.rect.width && dz < area.rect.height;
    };
    for (const Area& area : std::views::reverse(m_areas)) {
        if (covers(area)) return area.id;
    }
    return 0;
}

SectorDataManager* SectorDataManager::Get() {
    static SectorDataManager instance;
    return &instance;
}

const SectorData* SectorDataManager::GetSectorData(unsigned layer, unsigned id) const {
    const auto found = m_data.find({layer, id});
    return found != m_data.end() ? &found->second : nullptr;
}

const SectorData* SectorDataManager::GetSectorDataAt(const WorldVec3& place, unsigned layer) const {
    const Level* level = place.GetRegion() ? place.GetRegion()->GetLevelPtr() : nullptr;
    const SectorLayers* layers = level ? level->GetSectorLayers() : nullptr;
    if (!layers) return nullptr;
    const Vec3& position = place.GetRegionPosition();
    // Outside all sectors the id is 0, which finds nothing unless data was set for it.
    return GetSectorData(layer, layers->GetTargetId(layer, ToInt(position.x), ToInt(position.z)));
}

}  // namespace GAME
