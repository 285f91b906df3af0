#include "engine/effects/UnattendedEntity.h"

#include "engine/core/Engine.h"

namespace GAME {

void UnattendedEntity::OnAddToWorld() {
    Entity::OnAddToWorld();
    gEngine->RegisterForForcedUpdates(GetObjectId());
}

void UnattendedEntity::OnDestroy() {
    gEngine->UnregisterForForcedUpdates(GetObjectId());
    Entity::OnDestroy();
}

void UnattendedEntity::SetBoxAround(const WorldVec3& place, const Vec3& min, const Vec3& max) {
    const WorldVec3& own = GetCoords();
    const Vec3 offset = place.GetRegion() && own.GetRegion() ? place - own : Vec3{};
    SetRegionBoundingBox({own.GetRegionPosition() + offset + (min + max) / 2, (max - min) / 2});
}

}  // namespace GAME
