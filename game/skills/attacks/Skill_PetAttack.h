#pragma once

#include "game/skills/SkillActivated.h"

namespace GAME {

// Sends the caster's pets at the target.
class Skill_PetAttack : public SkillActivated {
    GAME_CLASS(Skill_PetAttack)

public:
    Skill_PetAttack() {
        m_classLabel = "^bDefault Pet Attack";
        m_isPrimary = m_isSecondary = true;
        m_isDefaultSkill = true;
    }
};

}  // namespace GAME
