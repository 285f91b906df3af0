/*
 * Runs the clock of a particle effect: how long it emits, and how long its last particle lives on.
 * Each update ages the youngest particle, lets Emit use up the emission time and reset that age,
 * and then destroys the effect if it is both done and told to remove itself. Starting and
 * resetting only set flags and time, which the next update acts on.
 */
#include "engine/effects/EffectEntity.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/events/EngineEvents.h"
#include "engine/graphics/Cue.h"
#include "engine/graphics/RecordFrames.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(EffectEntity, Entity)

void EffectEntity::Load(const LoadTable& record) {
    Entity::Load(record);
    // The record holds seconds, the members milliseconds; without a value, emission and particle
    // life last one second each.
    m_emitTime = m_emitTimeLeft = record.GetFloat("emitTime", 1) * 1000;
    m_particleLife = record.GetFloat("particleLife", 1) * 1000;
    m_isLooping = record.GetBool("looping");
    m_boxExtents = ReadVectors(record, "boxExtents", 1, {1, 1, 1}).front();
    m_shakeDuration = record.GetFloat("cameraShakeDuration") * 1000;
    m_shakeAmplitude = record.GetFloat("cameraShakeAmplitude");
}

void EffectEntity::StartEmitting() {
    if (!m_isEmitting) Reset();
}

void EffectEntity::Reset() {
    m_isEmitting = m_isStarting = true;
    m_emitTimeLeft = m_emitTime;
}

// Without removeWhenDone, an earlier request for removal stays in force.
void EffectEntity::StopEmitting(bool removeWhenDone) {
    m_isEmitting = false;
    if (!removeWhenDone) return;
    m_removesItself = true;
    // Outside the world and without a parent the effect gets no updates, so it would never finish.
    if (!IsInWorld() && !GetParent()) ObjectManager::DestroyObject(this);
}

// The age starts at infinity, so an effect stopped before its first update counts as done at once.
bool EffectEntity::HasActiveParticles() const { return m_isEmitting || m_youngestParticle < m_particleLife; }

void EffectEntity::AddToWorld(const WorldCoords& coords, bool removeWhenDone) {
    m_removesItself = removeWhenDone;
    RemoveFromParent();
    // If AddEntity returns false, no update would end the effect, so a self-removing one is
    // destroyed here; any other is left to the caller.
    if (!gEngine->GetWorld()->AddEntity(this, coords, true) && removeWhenDone) ObjectManager::DestroyObject(this);
}

void EffectEntity::UpdateBoundingBox() {
    if (m_isAnchored && m_anchor1.GetRegion() && m_anchor2.GetRegion())
        SetBoxAround(m_anchor1, {}, m_anchor2 - m_anchor1);
    else
        SetBoxAround(GetCoords(), -m_boxExtents, m_boxExtents);
}

void EffectEntity::UpdateSelf(int elapsedMs) {
    UnattendedEntity::UpdateSelf(elapsedMs);
    m_youngestParticle += static_cast<float>(elapsedMs);
    if (m_isEmitting) Emit(static_cast<float>(elapsedMs));
    if (m_removesItself && !HasActiveParticles()) ObjectManager::DestroyObject(this);
}

void EffectEntity::Emit(float elapsedMs) {
    if (m_isStarting) {
        m_isStarting = false;
        if (m_shakeDuration > 0)
            EventManager::Send(GameEvent_CameraShake{{}, m_shakeDuration, m_shakeAmplitude, GetCoords()});
        if (gEngine->IsRecordingCues())
            gEngine->AddCue({Cue::Kind::Effect, GetObjectName(), GetCoords(), GetObjectId()});
    }
    // With 30 ms left and a 50 ms update, the time left becomes -20, so the youngest particle is
    // already 20 ms old.
    m_emitTimeLeft -= elapsedMs;
    m_isEmitting = m_isLooping || m_emitTimeLeft > 0;
    // The last particle was emitted when the emit time ran out, which may be partway through this update.
    m_youngestParticle = m_isEmitting ? 0 : -m_emitTimeLeft;
}

}  // namespace GAME
