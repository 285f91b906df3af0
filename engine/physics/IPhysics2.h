#pragma once

#include <cstdint>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Entity;
class PhysicsSystem2;

// One contact of a simulated body.
struct CollisionData {
    Entity* other = nullptr;             // null: level geometry, water or the edge of the world
    uint32_t surface = kSurfaceDefault;  // kSurfaceWater: the body went into water
    WorldVec3 point;
    Vec3 linearVelocity, angularVelocity;  // of the body, before it bounced
    int body = 0;                          // which body of a system with several
};

// The callbacks through which the physics engine talks to an actor whose bodies are simulated. Any of them may end the
// simulation and destroy its own actor or others.
class IPhysics2 {
public:
    virtual bool PhysicsSetup(PhysicsSystem2*) { return false; }  // makes the bodies and gives them velocity
    virtual void PhysicsPost(PhysicsSystem2*) {}    // the simulation is over; the bodies can be read one last time
    virtual void PhysicsSync(PhysicsSystem2*) {}    // before each step: from the entity to the bodies
    virtual void PhysicsUpdate(PhysicsSystem2*) {}  // after each step: from the bodies to the entity
    virtual bool PhysicsTest(const Entity* /*other*/) const { return true; }  // false: the two pass through each other
    virtual void PhysicsResponse(const CollisionData&) {}                     // a body of `other` hit this one
    virtual void PhysicsCollision(const CollisionData&) {}  // one of this actor's bodies hit something
    virtual uint32_t PhysicsGetSurfaceType() const { return kSurfaceDefault; }

protected:
    ~IPhysics2() = default;
};

}  // namespace GAME
