#pragma once

#include <map>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// What bends the particles near it, such as a vane that catches the wind.
struct ParticleModifier {
    int kind = 0;
    WorldVec3 position;
    Vec3 direction;
    float captureRadius = 0, funnelRadius = 0, strength = 0;
};

class WeatherManager {
public:
    // Called by the main player, every frame. The same wind blows everywhere.
    void Update(const WorldVec3& /*playerPosition*/) {}

    const Vec3& GetWindDirection() const { return m_windDirection; }
    float GetNormalizedWindStrength() const { return m_windStrength; }  // 0 to 1
    void SetWind(const Vec3& direction, float strength);                // for hosts and tests

    void RegisterParticleModifier(unsigned ownerId, const ParticleModifier& modifier) {
        m_modifiers[ownerId] = modifier;
    }
    const std::map<unsigned, ParticleModifier>& GetParticleModifiers() const { return m_modifiers; }
    void ClearParticleModifiers() { m_modifiers.clear(); }  // called at the start of each frame; owners register again

private:
    Vec3 m_windDirection{1, 0, 0};
    float m_windStrength = 0;
    std::map<unsigned, ParticleModifier> m_modifiers;
};

}  // namespace GAME
