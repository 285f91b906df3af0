#pragma once

#include "game/skills/SkillActivatedWeapon.h"

namespace GAME {

// One of the strikes out of which a weapon pool draws at each swing. Who draws it becomes its parent, from whom it
// borrows.
class Skill_WPAttack : public SkillActivatedWeapon {
    GAME_CLASS(Skill_WPAttack)

public:
    Skill_WPAttack() { m_classLabel = "^bBasic Weapon Attack"; }

    unsigned GetChanceWeight(bool evenIfDisabled) const override;

    unsigned GetParentSkillId() const { return m_parentSkillId; }
    void SetParentSkillId(unsigned skillId) { m_parentSkillId = skillId; }
    void SetMockParentSkillId(unsigned skillId) { m_mockParentSkillId = skillId; }  // for texts

private:
    unsigned m_parentSkillId = 0;
    unsigned m_mockParentSkillId = 0;
};

}  // namespace GAME
