/*
 * Registers an entity for forced updates when it enters the world, undoes that when it is
 * destroyed, and turns two corners into its bounding box.
 */
#include "engine/effects/UnattendedEntity.h"

#include <cmath>

#include "engine/core/Engine.h"

namespace GAME {

void UnattendedEntity::OnAddToWorld() {
    Entity::OnAddToWorld();
    gEngine->RegisterForForcedUpdates(GetObjectId());
    m_isRegistered = true;
}

void UnattendedEntity::OnDestroy() {
    // An entity destroyed before it entered the world, as on the loot worker, must not touch the
    // engine's list.
    if (m_isRegistered) gEngine->UnregisterForForcedUpdates(GetObjectId());
    Entity::OnDestroy();
}

void UnattendedEntity::SetBoxAround(const WorldVec3& place, const Vec3& corner, const Vec3& oppositeCorner) {
    const WorldVec3& own = GetCoords();
    const Vec3 offset = place.GetRegion() && own.GetRegion() ? place - own : Vec3{};
    // Corners (0, 0, 0) and (-4, 2, 0) give half (-2, 1, 0): right for the center, while the
    // extents need abs.
    const Vec3 half = (oppositeCorner - corner) / 2;
    SetRegionBoundingBox(
        {own.GetRegionPosition() + offset + corner + half, {std::abs(half.x), std::abs(half.y), std::abs(half.z)}});
}

}  // namespace GAME
