/*
 * Holds a light's type, color, radius and shadow priority for others to read; Load fills only
 * color and radius, so the other two change just through their setters.
 */
#pragma once

#include "engine/world/Entity.h"

namespace GAME {

class Light : public Entity {
    GAME_CLASS(Light)

public:
    void Load(const LoadTable&) override;

    void SetType(int type) { m_type = type; }
    int GetType() const { return m_type; }
    void SetColor(const Color& color) { m_color = color; }  // may exceed 1.0
    const Color& GetColor() const { return m_color; }
    void SetLightRadius(float metres) { m_lightRadius = metres; }
    float GetLightRadius() const { return m_lightRadius; }  // GetRadius is the entity's own size
    void SetShadowPriority(int priority) { m_shadowPriority = priority; }
    int GetShadowPriority() const { return m_shadowPriority; }

private:
    int m_type = 0;
    Color m_color{1, 1, 1, 1};
    // Zero until a record or SetLightRadius gives another value.
    float m_lightRadius = 0;
    int m_shadowPriority = 0;
};

}  // namespace GAME
