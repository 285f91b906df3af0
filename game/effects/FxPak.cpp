#include "game/effects/FxPak.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/events/GameEvents.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

REGISTER_CLASS(FxPak, Entity)

void FxPak::Load(const LoadTable& record) {
    m_shakeSeconds = record.GetFloat("cameraShakeDuration");
    m_shakeAmplitude = record.GetFloat("cameraShakeAmplitude");
}

void FxPak::OnAddToLevel(Level* level) {
    Entity::OnAddToLevel(level);
    constexpr float kNoShake = 0.0001f;
    if (m_shakeSeconds <= kNoShake || m_shakeAmplitude <= kNoShake) return;
    EventManager::Send(GameEvent_CameraShake{.durationMs = m_shakeSeconds * 1000,
                                             .amplitude = m_shakeAmplitude,
                                             .position = GetCoords(),
                                             .playerId = m_playerId});
}

void FxPak::UpdateSelf(int elapsedMs) {
    constexpr int kLifeMs = 3000;
    Entity::UpdateSelf(elapsedMs);
    m_age += elapsedMs;
    if (m_age > kLifeMs && IsInWorld() && !gEngine->IsEditor()) ObjectManager::DestroyObject(this);
}

}  // namespace GAME
