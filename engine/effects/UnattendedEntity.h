#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// Base of effects and sounds: they go on where no player is near, so that nobody waits in vain for their end.
class UnattendedEntity : public Entity {
public:
    void OnAddToWorld() override;
    void OnDestroy() override;

protected:
    // Any two opposite corners, relative to the place.
    void SetBoxAround(const WorldVec3& place, const Vec3& corner, const Vec3& oppositeCorner);
};

}  // namespace GAME
