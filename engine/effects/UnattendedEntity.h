#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// Base of effects and sounds: they go on where no player is near, so that nobody waits in vain for their end.
// Items bring them along, so the loot worker makes and destroys them too, before they have been in the world.
class UnattendedEntity : public Entity {
public:
    void OnAddToWorld() override;
    void OnDestroy() override;

protected:
    // Any two opposite corners, relative to the place.
    void SetBoxAround(const WorldVec3& place, const Vec3& corner, const Vec3& oppositeCorner);

private:
    bool m_isRegistered = false;  // for forced updates
};

}  // namespace GAME
