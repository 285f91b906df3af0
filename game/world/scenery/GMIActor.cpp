/*
 * Releases an actor into the world with a launch velocity and a landing sound, and gives the icy
 * kind a shell on its mesh and attached particles. BeginEffects starts both; Liberate then lets
 * the shell shrink, adds the actor to the world and turns on its physics, so the velocity must be
 * set before. When the shell is done, the finish callback only marks the actor, and a later update
 * in the world destroys it.
 */
#include "game/world/scenery/GMIActor.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/World.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(GMIActor_Icy, Actor)

void GMIActor::Load(const LoadTable& record) {
    Actor::Load(record);
    m_fallSound.SetRecord(record.GetString("fallSound"));
    m_waterFallSound.SetRecord(record.GetString("fallSoundWater"));
}

bool GMIActor::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    m_fallSound.PreLoad();
    m_waterFallSound.PreLoad();
    return true;
}

void GMIActor::SetLiberateVelocityRandom() {
    constexpr float kSpan = 5;  // metres a second
    const auto draw = [] { return static_cast<float>(GameRand() % 1000) * 0.001f; };
    // The draw runs from 0 to 0.999, so x and z lie between -2.5 and 2.495, and y between 0 and
    // 4.995: never downwards.
    m_liberateVelocity.x = (draw() - 0.5f) * kSpan;
    m_liberateVelocity.y = draw() * kSpan;
    m_liberateVelocity.z = (draw() - 0.5f) * kSpan;
}

bool GMIActor::PhysicsSetup(PhysicsSystem2* system) {
    Actor::PhysicsSetup(system);
    if (PhysicsBody* body = system->GetBody(0)) body->SetLinearVelocity(m_liberateVelocity);
    return true;
}

void GMIActor::CollisionCallback(const CollisionData& collision) {
    // The first collision uses up the flag, so bounces stay silent.
    if (!std::exchange(m_isFallSoundPending, false)) return;
    // Without a water sound, a fall into water plays the ordinary one.
    const bool splashes = collision.surface == kSurfaceWater && m_waterFallSound.Get();
    (splashes ? m_waterFallSound : m_fallSound).Play(GetCoords());
}

// --- Ice ------------------------------------------------------------------------------------------------------------

void GMIActor_Icy::Load(const LoadTable& record) {
    GMIActor::Load(record);
    m_icyTextureName = record.GetString("icyTextureName");
    m_expansionTarget = record.GetFloat("expansionTarget");
    m_inflationRate = record.GetFloat("inflationRate");
    m_deflationQuick = record.GetFloat("deflationQuick");
    m_deflationSlow = record.GetFloat("deflationSlow");
    m_particleFxName = record.GetString("particleFxName");
}

void GMIActor_Icy::BeginEffects() {
    // Repeated calls keep a running shell and attached particles.
    if (!m_shell && GMIEffectIcey::IsCompatible(GetMeshInstance())) BeginShell();
    if (m_particleEffectId == 0) BeginParticles();
}

void GMIActor_Icy::BeginShell() {
    m_shell = new GMIEffectIcey(GetMeshInstance(), this, GetObjectId(), m_expansionTarget, m_inflationRate,
                                m_deflationQuick, m_icyTextureName);
    // The factor is passed on only here, so SetScaleFactor has to be called before BeginEffects.
    m_shell->SetUniformScaleFactor(m_scaleFactor);
    GetMeshInstance()->InstallGMIEffect(m_shell);
}

void GMIActor_Icy::BeginParticles() {
    EffectEntity* particles = CreateEffectEntityFromFile(m_particleFxName);
    if (!particles) return;
    particles->StartEmitting();
    Attach(particles, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
    m_particleEffectId = particles->GetObjectId();
}

void GMIActor_Icy::Liberate(const WorldCoords& where, bool fall) {
    Finish(/*quick=*/!fall);
    // Set before the actor enters the world, so that its first collision finds the right value.
    m_isFallSoundPending = fall;
    gEngine->GetWorld()->AddEntity(this, where, true);
    SetPhysicsSimulation(kThrownSimulation);
}

void GMIActor_Icy::Finish(bool quick) {
    // Forgetting the shell first makes a second call harmless.
    GMIEffectIcey* shell = std::exchange(m_shell, nullptr);
    if (!shell) return;
    shell->SetDeflateRate(quick ? m_deflationQuick : m_deflationSlow);
    shell->BeginFinishing();
}

void GMIActor_Icy::UpdateSelf(int elapsedMs) {
    GMIActor::UpdateSelf(elapsedMs);
    // A finished actor outside the world isn't destroyed here; its holder can ask IsComplete.
    if (elapsedMs == 0 || !IsInWorld()) return;
    if (m_isComplete)
        ObjectManager::DestroyObject(this);
    else if (!PhysicsIsSimulated())
        ReleaseParticles();
}

void GMIActor_Icy::OnGMIEffectFinished(int) {
    // Destruction is left to UpdateSelf, because this call comes from an effect on the actor's own
    // mesh instance.
    m_isComplete = true;
    ReleaseParticles();
}

void GMIActor_Icy::OnDestroy() {
    ReleaseParticles();
    GMIActor::OnDestroy();
}

// The particles die out at the actor's current position.
void GMIActor_Icy::ReleaseParticles() {
    // Several paths lead here; clearing the id lets only the first release the particles.
    auto* particles = ObjectManager::GetObject<EffectEntity>(std::exchange(m_particleEffectId, 0));
    if (!particles) return;
    particles->StopEmitting();
    particles->AddToWorld(GetCoords());
}

}  // namespace GAME
