#pragma once

#include <cstdint>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Actor;

// The first thing that a body moving in a straight line touches; an infinite distance means nothing.
struct PhysicsTouch {
    float distance = std::numeric_limits<float>::infinity();
    Vec3 normal;           // points out of the touched surface
    unsigned otherId = 0;  // 0: a wall
};

// Tests walls, and the entities that match the mask. Anything that contains the start of the ray is ignored; otherwise
// nothing could be thrown out of a chest.
PhysicsTouch FindTouch(const Actor& owner, uint32_t mask, const WorldRay& ray, float length);

// The collision category of an entity that isn't simulated: a body touches it if its mask has this bit. 0: nothing
// does.
uint32_t GetPhysicsCategory(const Actor& actor);

}  // namespace GAME
