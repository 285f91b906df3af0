/*
 * Ages a ring by the elapsed time and derives from that age both its end and the radius and
 * strength that its shader asks for.
 */
#include "game/effects/RadiusMagic.h"

#include "engine/objects/ObjectManager.h"

namespace GAME {

REGISTER_CLASS(RadiusMagic, Decoration)

void RadiusMagic::SetEffect(float radius, float msPerUnit) {
    m_effect.radius = radius;
    m_effect.msPerUnit = msPerUnit;
}

void RadiusMagic::UpdateSelf(int elapsedMs) {
    Decoration::UpdateSelf(elapsedMs);
    m_elapsed += elapsedMs;
    // With 50 ms per unit and a radius of 4, the ring passes 8 just after 400 ms. The negated
    // comparison also ends a ring whose radius is not a number.
    if (!Grows() || !(GetCurrentRadius() <= GetEndRadius())) ObjectManager::DestroyObject(this);
}

float RadiusMagic::GetCurrentRadius() const {
    return Grows() ? static_cast<float>(m_elapsed) / m_effect.msPerUnit : GetEndRadius();
}

bool RadiusMagic::GetShaderParam(const Name& name, unsigned, unsigned, float& value) const {
    static const Name kRadius = "radius";
    if (name != kRadius) return false;
    value = GetCurrentRadius();
    return true;
}

bool RadiusMagic::GetShaderParamFloat4(const Name& name, unsigned, unsigned, float* values) const {
    static const Name kStrength = "strength";
    if (name != kStrength) return false;
    const float share = GetEndRadius() > 0 ? GetCurrentRadius() / GetEndRadius() : 1;
    // Squaring keeps the ring strong at first: 0.03 at the start, 0.0225 halfway, 0 at the end.
    const float strength = (1 - share * share) * 0.03f;
    values[0] = values[3] = strength;
    values[1] = values[2] = 0;
    return true;
}

}  // namespace GAME
