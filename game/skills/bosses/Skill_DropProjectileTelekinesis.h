#pragma once

#include <string>
#include <vector>

#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"

namespace GAME {

// Drops loose objects from the sky around the caster. Objects left from earlier casts explode.
class Skill_DropProjectileTelekinesis : public Skill_AttackProjectileAreaEffect {
    GAME_CLASS(Skill_DropProjectileTelekinesis)

public:
    Skill_DropProjectileTelekinesis() { m_classLabel = "^bDrop Telekinesis Projectile"; }

    void Load(const LoadTable&) override;
    WorldCoords GetLaunchPoint(Character& caster, const Name& event) const override;
    bool DoSpecialProjectileGo(Character& caster, ProjectileBase*) override;
    std::string GetSpecialProjectileName(unsigned projectileId) const override;
    int GetNumProjectiles() const override { return m_numProjectiles; }

private:
    float m_dropOffset = 10;  // metres to each side
    float m_dropHeight = 14, m_dropHeightDeviation = 10;
    std::vector<std::string> m_projectileNames;  // taken in turn
    int m_numProjectiles = 3;
};

}  // namespace GAME
