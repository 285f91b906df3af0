#pragma once

#include <string>
#include <vector>

#include "engine/world/Actor.h"

namespace GAME {

// What one skill has its projectiles do, and to which skill they report it.
struct ProjectileModifierStruct {
    unsigned skillId = 0;
    float explosionRadius = 0;  // metres, 0: none
    std::string fragmentsName;
    int fragmentsMin = 0, fragmentsMax = 0;
    float piercingChance = 0;  // percent
};

// Whatever a skill launches. It flies on its own, finds whom it hits and reports them to the skills that take part.
class ProjectileBase : public Actor {
    GAME_CLASS(ProjectileBase)

public:
    using ProjectileModifierStruct = GAME::ProjectileModifierStruct;

    void AddProjectileModifier(const ProjectileModifierStruct& modifier) { m_modifiers.push_back(modifier); }
    const std::vector<ProjectileModifierStruct>& GetModifiers() const { return m_modifiers; }

private:
    std::vector<ProjectileModifierStruct> m_modifiers;
};

}  // namespace GAME
