#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// An effect that happens once where it is placed, and then removes itself.
class FxPak : public Entity {
    GAME_CLASS(FxPak)
public:
    void Load(const LoadTable&) override;
    void OnAddToLevel(Level*) override;
    void UpdateSelf(int elapsedMs) override;

    virtual void SetPlayerId(unsigned playerId) { m_playerId = playerId; }  // whose camera shakes; 0: everybody's
    void DisableShake() { m_shakeSeconds = 0; }

private:
    float m_shakeSeconds = 0;
    float m_shakeAmplitude = 0;
    unsigned m_playerId = 0;
    int m_age = 0;  // ms
};

}  // namespace GAME
