/*
 * Reads a light's radius and color from its record; a missing value keeps what the light had, and
 * alpha becomes 1.
 */
#include "engine/effects/Light.h"

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(Light, Entity)

void Light::Load(const LoadTable& record) {
    Entity::Load(record);
    m_lightRadius = record.GetFloat("radius", m_lightRadius);
    m_color = {record.GetFloat("red", m_color.r), record.GetFloat("green", m_color.g),
               record.GetFloat("blue", m_color.b), 1};
}

}  // namespace GAME
