// The part of entities and actors that moves bodies and blocks paths.
#include <utility>

#include "engine/navigation/NavManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Actor.h"

namespace GAME {

void Entity::SetMotion(const Vec3& motion) { m_motion = motion; }

void Entity::SetPhysicsSimulation(int mode) { m_physicsSimulation = mode; }

bool Entity::PhysicsIsSimulated() const { return m_physicsSimulation != 0; }

void Entity::SetDynamicObstacle(bool isObstacle) { m_isDynamicObstacle = isObstacle; }

bool Actor::PhysicsSetup(PhysicsSystem2*) { return true; }
void Actor::PhysicsUpdate(PhysicsSystem2*) {}
void Actor::PhysicsCollision(const CollisionData& collision) { CollisionCallback(collision); }

void Actor::CreatePathObstacles() {
    RemovePathObstacles();
    if (!GetRegion()) return;
    for (unsigned i = 0; i < GetNumHitBoxes(); ++i)
        m_pathObstacles.push_back(NavManager::Get()->AddDynamicObstacle(GetRegion(), GetHitBox(static_cast<int>(i))));
}

void Actor::RemovePathObstacles() {
    for (const unsigned obstacle : std::exchange(m_pathObstacles, {})) NavManager::Get()->RemoveDynamicObstacle(obstacle);
}

}  // namespace GAME
