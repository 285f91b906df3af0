/*
 * Registers both classes under their parents and sets the self buff's targeting on construction.
 */
#include "game/skills/SkillActivatedBuff.h"

namespace GAME {

REGISTER_CLASS(SkillActivatedBuffSelf, SkillActivated)
REGISTER_CLASS(SkillOnDeath, Skill)

SkillActivatedBuffSelf::SkillActivatedBuffSelf() {
    m_targetType = SkillTargetType::Self;
    m_skillType = Skill_Type::Untargeted;
}

}  // namespace GAME
