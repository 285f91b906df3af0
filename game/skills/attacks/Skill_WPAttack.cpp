#include "game/skills/attacks/Skill_WPAttack.h"

#include <algorithm>

#include "game/skills/SkillProfile.h"

namespace GAME {

REGISTER_CLASS(Skill_WPAttack, SkillActivatedWeapon)

unsigned Skill_WPAttack::GetChanceWeight(bool evenIfDisabled) const {
    if (!evenIfDisabled && !IsSkillEnabled()) return 0;
    return static_cast<unsigned>(std::max(GetSkillProfile().GetChanceWeight(GetCurrentLevel()), 0));
}

}  // namespace GAME
