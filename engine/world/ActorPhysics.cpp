// The part of entities and actors that moves bodies and blocks paths.
#include <algorithm>
#include <utility>

#include "engine/navigation/NavManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Actor.h"

namespace GAME {

void Entity::SetMotion(const Vec3& motion) {
    m_motion = motion;
    if (m_physicsSimulation == 0) return;
    PhysicsSystem2* system = PhysicsEngine::Get()->GetSystem(*this);
    if (PhysicsBody* body = system ? system->GetBody(0) : nullptr) body->SetLinearVelocity(motion);
}

void Entity::SetPhysicsSimulation(int mode) {
    m_physicsSimulation = mode;
    PhysicsEngine::Get()->SimulationChanged(*this);
}

bool Entity::PhysicsIsSimulated() const { return m_physicsSimulation != 0; }

void Entity::SetDynamicObstacle(bool isObstacle) {
    m_isDynamicObstacle = isObstacle;
    PlaceObstacle();
}

void Entity::PlaceObstacle() {
    RemoveObstacle();
    if (!m_isDynamicObstacle || !m_level) return;
    OBBox box{{.origin = m_regionBoundingBox.centre}, m_regionBoundingBox.halfExtents};
    // The bounding box of a turned actor is wider than the actor itself. Some classes have a box of their own.
    if (const auto* actor = DynamicCast<Actor>(this)) {
        const OBBox turned{GetCoords().GetRegionCoords() * actor->GetCollisionBox().frame, actor->GetHalfExtents()};
        if (GetBounds(turned) == m_regionBoundingBox) box = turned;
    }
    m_obstacle = NavManager::Get()->AddDynamicObstacle(GetRegion(), box);
}

void Entity::RemoveObstacle() {
    if (m_obstacle != 0) NavManager::Get()->RemoveDynamicObstacle(std::exchange(m_obstacle, 0));
}

void Actor::OnDestroy() {
    NavManager::Get()->RemoveObject(this);
    Entity::OnDestroy();
}

void Actor::CreatePathObstacles() {
    RemovePathObstacles();
    if (!GetRegion()) return;
    for (unsigned i = 0; i < GetNumHitBoxes(); ++i)
        m_pathObstacles.push_back(NavManager::Get()->AddDynamicObstacle(GetRegion(), GetHitBox(static_cast<int>(i))));
}

void Actor::RemovePathObstacles() {
    for (const unsigned obstacle : std::exchange(m_pathObstacles, {}))
        NavManager::Get()->RemoveDynamicObstacle(obstacle);
}

// Creates one body the size of the collision box, with the motion that the actor was thrown with.
bool Actor::PhysicsSetup(PhysicsSystem2* system) {
    constexpr float kLeastSize = 0.05f;
    const Vec3& size = m_collisionBox.halfExtents;
    PhysicsBodyParams params;
    params.kind = PhysicsBodyParams::kMoving;
    params.shape = m_collisionShape;
    params.halfExtents = {std::max(size.x, kLeastSize), std::max(size.y, kLeastSize), std::max(size.z, kLeastSize)};
    params.coords = GetCoords() * m_collisionBox.frame;
    params.mass = m_physicsMass;
    params.friction = m_physicsFriction;
    params.restitution = m_physicsRestitution;
    params.restLinear = 0.3f;
    params.restAngular = 0.5f;
    params.angularDamping = 0.5f;
    params.reportsCollisions = true;
    if (GetPhysicsSimulation() == kRagdollSimulation) {
        // A thrown actor collides only with the level, and flies past other characters.
        params.category = kPhysicsCharacter;
        params.mask = kPhysicsLevel;
    }
    system->CreateBody(params)->SetLinearVelocity(GetMotion());
    return true;
}

void Actor::PhysicsSync(PhysicsSystem2* system) {
    if (GetPhysicsSimulation() != kRagdollSimulation || system->GetNumSteps() > 0 || system->GetNumBodies() == 0)
        return;
    m_fellFaceDown = system->GetBody(0)->GetLinearVelocity().Dot(GetCoords().GetForward()) > 0;
}

void Actor::PhysicsUpdate(PhysicsSystem2* system) {
    const PhysicsBody* body = system->GetBody(0);
    if (!body) return;
    m_motion = body->GetLinearVelocity();
    if (GetPhysicsSimulation() == kRagdollSimulation) {
        WorldCoords coords = GetCoords();  // the axes stay; the pose shows how the ragdoll lies
        coords.Translation(body->GetCoords().TransformPoint(-m_collisionBox.frame.origin));
        SetCoords(coords);
    } else {
        SetCoords(body->GetCoords() * m_collisionBox.frame.Inverse());
    }
}

void Actor::PhysicsCollision(const CollisionData& collision) { CollisionCallback(collision); }

}  // namespace GAME
