#include "game/skills/attacks/Skill_WPAttack.h"

#include <algorithm>

#include "game/character/AnimationSet.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

REGISTER_CLASS(Skill_WPAttack, SkillActivated)

Skill_WPAttack::Skill_WPAttack() {
    m_classLabel = "^bBasic Weapon Attack";
    m_targetType = SkillTargetType::Enemy;
    m_animationType = AnimationSet_Type::Attack;
}

unsigned Skill_WPAttack::GetChanceWeight(bool evenIfDisabled) const {
    if (!evenIfDisabled && !IsSkillEnabled()) return 0;
    return static_cast<unsigned>(std::max(GetSkillProfile().GetChanceWeight(GetCurrentLevel()), 0));
}

}  // namespace GAME
