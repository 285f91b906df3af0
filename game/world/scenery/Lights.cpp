/*
 * Gives an anchor light its default colour and radius, and makes a torch flicker by deriving its
 * colour from noise over game time at each update.
 */
#include "game/world/scenery/Lights.h"

#include <numbers>

#include "engine/core/Clock.h"
#include "game/foundation/Chance.h"

namespace GAME {

REGISTER_CLASS(LightAnchor, Light)
REGISTER_CLASS(LightTorch, Light)

LightAnchor::LightAnchor() {
    SetType(0);
    SetColor({0.28f, 0.28f, 1.96f, 1});
    SetLightRadius(20);
}

void LightTorch::InitialUpdate() {
    Light::InitialUpdate();
    m_phase = RandomShare() * 1000;
}

void LightTorch::UpdateSelf(int elapsedMs) {
    Light::UpdateSelf(elapsedMs);
    const float seconds = static_cast<float>(GetGameTime()) * 0.001f + m_phase;
    const float flicker = PerlinNoise1D(seconds * 10);
    const float swell = PerlinNoise1D(seconds + std::numbers::pi_v<float>);
    // With both noises at 0 the energy is 1, and the colour is (1, 0.5, 0.16).
    const float energy = (swell + 1) * 0.5f + flicker * 0.25f + 0.5f;
    SetColor({energy, energy * 0.5f, energy * 0.16f, 1});
}

}  // namespace GAME
