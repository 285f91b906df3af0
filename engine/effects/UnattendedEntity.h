#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// Base of effects and sounds. They are updated even where no player is near, so that code waiting for their end isn't
// stuck. Items carry them, so the loot worker also creates and destroys them, before they have entered the world.
class UnattendedEntity : public Entity {
public:
    void OnAddToWorld() override;
    void OnDestroy() override;

protected:
    // Any two opposite corners, relative to `place`.
    void SetBoxAround(const WorldVec3& place, const Vec3& corner, const Vec3& oppositeCorner);

private:
    bool m_isRegistered = false;  // for forced updates
};

}  // namespace GAME
