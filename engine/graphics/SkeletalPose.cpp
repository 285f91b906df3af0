/*
 * Keeps a pose as a list sorted by bone, which both methods search by bisection.
 */
#include "engine/graphics/SkeletalPose.h"

#include <algorithm>

namespace GAME {

void SkeletalPose::SetBoneCoords(int bone, const Coords& coords) {
    if (bone < 0) return;
    // Inserting at the lower bound preserves the sort order and keeps each bone unique.
    const auto place = std::ranges::lower_bound(m_bones, bone, {}, &std::pair<int, Coords>::first);
    if (place != m_bones.end() && place->first == bone)
        place->second = coords;
    else
        m_bones.emplace(place, bone, coords);
}

// The pointer may dangle once another bone is added.
const Coords* SkeletalPose::GetBoneCoords(int bone) const {
    const auto place = std::ranges::lower_bound(m_bones, bone, {}, &std::pair<int, Coords>::first);
    return place != m_bones.end() && place->first == bone ? &place->second : nullptr;
}

}  // namespace GAME
