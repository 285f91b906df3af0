/*
 * Drives loose scenery that gets knocked about and then disappears. Hits reach a decoration from
 * outside the frame update, so they leave only a stored push and a disturbed flag behind.
 * PhysicsSync turns the push into body velocities, and UpdateSelf runs the fade while the flag is
 * set. Rubble shares the same timed fade but starts it by itself, once its physics simulation has
 * ended.
 */
#include "game/world/scenery/PhysicsDecoration.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "game/combat/ParametersCombat.h"
#include "game/foundation/Chance.h"

namespace GAME {

REGISTER_CLASS(PhysicsDecoration, Actor)
REGISTER_CLASS(Rubble, Actor)

void DelayedFade::Update(Actor& owner, int elapsedMs, float fadeSeconds) {
    // Precondition: the owner has a mesh instance by the time this runs.
    GraphicsMeshInstance& mesh = *owner.GetMeshInstance();
    if (IsWaiting()) {
        m_delay -= elapsedMs;
        // The second test catches the one frame in which the wait ends, so the fade begins once.
        // With 10 ms left and a 16 ms frame the delay becomes -6 and the fade starts here; later
        // calls take the other branch.
        if (!IsWaiting()) mesh.BeginFade(255, 255, 255, fadeSeconds);
    } else if (mesh.GetIsFaded() || mesh.GetIsDissolved()) {
        // The timer is a member of the owner, so this stays the last step here and in both
        // UpdateSelf methods.
        ObjectManager::DestroyObject(&owner);
    }
}

// --- Physics decoration ---------------------------------------------------------------------------------------------

bool PhysicsDecoration::TakeAttack(ParametersCombat& attack) {
    if (!ObjectManager::GetObject<Entity>(attack.attackerId)) return false;
    SetPhysicsSimulation(kThrownSimulation);
    // A second attack before the next physics step replaces this push; the two don't add up.
    m_push = attack.physicsMotion.direction;
    Disturb();
    return true;
}

// In the editor a disturbed decoration doesn't fade away.
void PhysicsDecoration::Disturb() { m_isDisturbed = !gEngine->IsEditor(); }

void PhysicsDecoration::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    if (m_isDisturbed) m_fade.Update(*this, elapsedMs, /*fadeSeconds=*/3);
}

// The collision box is centred on the centre of mass.
bool PhysicsDecoration::PhysicsSetup(PhysicsSystem2* system) {
    system->CreateBody({.kind = PhysicsBodyParams::kMoving,
                        .shape = GetCollisionShape(),
                        .halfExtents = GetCollisionBox().halfExtents,
                        .coords = GetCoords() * GetCollisionBox().frame,
                        .mass = GetPhysicsMass(),
                        .friction = GetPhysicsFriction(),
                        .restitution = GetPhysicsRestitution(),
                        .restLinear = 1,
                        .restAngular = 1.5f,
                        .linearDamping = 0.05f,
                        .angularDamping = 0.85f,
                        .reportsCollisions = true});
    return true;
}

void PhysicsDecoration::PhysicsSync(PhysicsSystem2* system) {
    constexpr float kLeastPush = 0.0001f;
    // Taking the push out of the member makes each attack count for one step only.
    const Vec3 push = std::exchange(m_push, {});
    // The negated comparison also returns when the length is NaN.
    if (!(push.Length() > kLeastPush)) return;

    // A share of 0.5 gives a factor of 0.5 * 0.2 + 0.4 = 0.5. Speed and spin draw separate
    // factors, and the spin doesn't depend on the strength of the push.
    const auto drawFactor = [] { return RandomShare() * 0.2f + 0.4f; };
    const Vec3 velocity = push * drawFactor();
    const float spinFactor = drawFactor();
    Vec3 spin;
    for (float* axis : {&spin.z, &spin.y, &spin.x}) *axis = RandomSignedShare() * spinFactor * 0.025f;
    if (PhysicsBody* body = system->GetBody(0)) {
        body->SetLinearVelocity(velocity);
        body->SetAngularVelocity(spin);
    }
}

// --- Rubble ---------------------------------------------------------------------------------------------------------

void Rubble::Load(const LoadTable& record) { m_crushingDamage = record.GetFloat("crushingDamage"); }

void Rubble::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    // The wait counts down only while the simulation is off. Once it has run out, the fade goes on
    // even if the simulation starts again.
    if (m_fade.IsWaiting() && PhysicsIsSimulated()) return;
    m_fade.Update(*this, elapsedMs, /*fadeSeconds=*/5);
}

}  // namespace GAME
