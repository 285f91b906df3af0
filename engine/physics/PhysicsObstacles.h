#pragma once

#include <cstdint>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Actor;

// What a moving body meets first on a straight way; nothing when the distance is infinite.
struct PhysicsTouch {
    float distance = std::numeric_limits<float>::infinity();
    Vec3 normal;           // out of what it touches
    unsigned otherId = 0;  // 0: a wall
};

// Walls, and the entities that a body with that mask touches. What the way begins in is let go, or nobody could be
// thrown out of a chest.
PhysicsTouch FindTouch(const Actor& owner, uint32_t mask, const WorldRay& ray, float length);

// Of an entity that isn't simulated: what others have to have in their mask. 0: nobody touches it.
uint32_t GetPhysicsCategory(const Actor& actor);

}  // namespace GAME
