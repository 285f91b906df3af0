/*
 * Gives the callbacks neutral defaults: setup returns false and makes no bodies, the test lets any
 * pair touch, the surface is the default one and the others do nothing.
 */
#include "engine/physics/IPhysics2.h"

namespace GAME {

bool IPhysics2::PhysicsSetup(PhysicsSystem2*) { return false; }
void IPhysics2::PhysicsPost(PhysicsSystem2*) {}
void IPhysics2::PhysicsSync(PhysicsSystem2*) {}
void IPhysics2::PhysicsUpdate(PhysicsSystem2*) {}
bool IPhysics2::PhysicsTest(const Entity*) const { return true; }
void IPhysics2::PhysicsResponse(const CollisionData&) {}
void IPhysics2::PhysicsCollision(const CollisionData&) {}
uint32_t IPhysics2::PhysicsGetSurfaceType() const { return kSurfaceDefault; }

}  // namespace GAME
