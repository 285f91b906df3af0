#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// Base of effects and sounds: they go on where no player is near, so that nobody waits in vain for their end.
class UnattendedEntity : public Entity {
public:
    void OnAddToWorld() override;
    void OnDestroy() override;

protected:
    void SetBoxAround(const WorldVec3& place, const Vec3& min, const Vec3& max);  // corners relative to the place
};

}  // namespace GAME
