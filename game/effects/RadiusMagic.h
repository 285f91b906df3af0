#pragma once

#include <string>

#include "game/world/scenery/Decoration.h"

namespace GAME {

// How a ring grows.
struct RadiusEffect {
    float msPerUnit = 1;  // for each metre of its radius
    float radius = 1;     // metres
    float firstValue = 0, secondValue = 0;
    std::string effectName;
};

// The expanding ring of a radius attack. It grows to twice its radius while fading, then removes itself.
class RadiusMagic : public Decoration {
    GAME_CLASS(RadiusMagic)

public:
    bool IsStatic() const override { return false; }  // no obstacle, whatever its mesh
    void UpdateSelf(int elapsedMs) override;
    // The parameters of its shader; false for any other name.
    virtual bool GetShaderParam(const Name&, unsigned, unsigned, float& value) const;
    virtual bool GetShaderParamFloat4(const Name&, unsigned, unsigned, float* values) const;

    void SetEffect(const RadiusEffect& effect) { m_effect = effect; }
    void SetEffect(float radius, float msPerUnit);
    float GetCurrentRadius() const;

private:
    bool Grows() const { return m_effect.msPerUnit > 0; }  // false: it starts at its final radius
    float GetEndRadius() const { return m_effect.radius * 2; }

    int m_elapsed = 0;  // ms
    RadiusEffect m_effect;
};

}  // namespace GAME
