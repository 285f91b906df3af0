/*
 * Keeps a queue of region ids and has the world load one level from its end in each Update.
 */
#include "engine/world/RegionLoader.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/world/World.h"

namespace GAME {

RegionLoader::RegionLoader(ResourceLoader*, const std::vector<Region*>& regions, bool) {
    for (const Region* region : regions) m_waiting.push_back(region->GetId());
    // Update takes from the back, so the first region given must stand last.
    std::ranges::reverse(m_waiting);
}

void RegionLoader::SetFrustum(const WorldFrustum& view) {
    std::vector<Region*> seen;
    gEngine->GetWorld()->GetRegionsInFrustum(seen, view.frustum, view.region, false);
    // Regions in view move to the back; within both groups the order stays.
    std::ranges::stable_partition(
        m_waiting, [&](unsigned id) { return std::ranges::find(seen, id, &Region::GetId) == seen.end(); });
}

void RegionLoader::Update(int) {
    if (m_waiting.empty()) return;
    Region* region = gEngine->GetWorld()->GetRegionById(m_waiting.back());
    m_waiting.pop_back();
    if (region) gEngine->GetWorld()->LoadLevel(region);
}

}  // namespace GAME
