#pragma once

#include <string>
#include <vector>

#include "engine/world/Entity.h"

namespace GAME {

class DecalType;
class SoundPak;

// Everything that happens at once at one place: particles, meshes, a sound, a camera shake, bent grass, a mark on the
// ground. It goes off as it enters the world and removes itself soon after, while what it set off plays on.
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

    static void Play(const std::string& record, const WorldCoords& place);  // no record or no place: nothing

private:
    void ReleaseEffects();
    void ShakeCamera() const;

    std::vector<unsigned> m_particleEffects, m_meshEffects;  // until it goes off
    SoundPak* m_sound = nullptr;
    DecalType* m_decal = nullptr;
    float m_shakeSeconds = 0, m_shakeAmplitude = 0;
    unsigned m_playerId = 0;
    float m_disturbanceRadius = 0;  // metres of grass
    int m_age = 0;                  // ms
};

}  // namespace GAME
