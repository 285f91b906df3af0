#pragma once

#include "engine/effects/Light.h"

namespace GAME {

// A steady, bluish light.
class LightAnchor : public Light {
    GAME_CLASS(LightAnchor)
public:
    LightAnchor();
};

// The light of a fire: a slow swell carries a flicker that is ten times quicker.
class LightTorch : public Light {
    GAME_CLASS(LightTorch)
public:
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;

private:
    float m_phase = 0;  // seconds; keeps torches from flickering in step
};

}  // namespace GAME
