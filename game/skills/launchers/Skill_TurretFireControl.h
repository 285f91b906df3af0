#pragma once

#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"

namespace GAME {

class Monster;

// Makes the turrets around the caster fire their first skill.
class Skill_TurretFireControl : public Skill_AttackProjectileAreaEffect {
    GAME_CLASS(Skill_TurretFireControl)

public:
    Skill_TurretFireControl() { m_classLabel = "^Turret Fire Control"; }

    void LoadResources(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    std::vector<unsigned> FindTurrets(const Character& caster) const;
    std::vector<unsigned> ChooseTurrets(const Character& caster) const;
    void Fire(Monster& turret) const;

    int m_numToFire = -1;  // below 0: all
    bool m_findsClosest = false;
    bool m_targetsPlayer = false;  // false: the turrets fire straight ahead
    float m_searchRadius = 20;     // metres
};

}  // namespace GAME
