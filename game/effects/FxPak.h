#pragma once

#include <string>
#include <vector>

#include "engine/world/Entity.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

class DecalType;

// A package of effects at one position: particles, meshes, a sound, a camera shake, bent grass, a decal. It fires on
// entering the world and removes itself soon after, while the effects that it started play on.
class FxPak : public Entity {
    GAME_CLASS(FxPak)

public:
    ~FxPak() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnAddToLevel(Level*) override;
    void OnDestroy() override;
    void UpdateSelf(int elapsedMs) override;
    void UpdateBoundingBox() override;

    virtual void SetPlayerId(unsigned playerId) { m_playerId = playerId; }  // whose camera shakes; 0: everybody's
    void DisableShake() { m_shakeSeconds = 0; }

    // Does nothing without a record or a valid position.
    static void Play(const std::string& record, const WorldCoords& place);

private:
    void ReleaseEffects();
    void ShakeCamera() const;

    std::vector<unsigned> m_particleEffects, m_meshEffects;  // held until the pack fires
    InterfaceSound m_sound;
    DecalType* m_decal = nullptr;
    float m_shakeSeconds = 0, m_shakeAmplitude = 0;
    unsigned m_playerId = 0;
    float m_disturbanceRadius = 0;  // metres within which grass bends
    int m_age = 0;                  // ms
};

}  // namespace GAME
