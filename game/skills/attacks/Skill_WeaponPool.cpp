#include "game/skills/attacks/Skill_WeaponPool.h"

namespace GAME {

REGISTER_CLASS(Skill_WeaponPool_ChargedLinear, SkillActivatedWeaponPool)

Skill_WeaponPool_ChargedLinear::Skill_WeaponPool_ChargedLinear() {
    m_classLabel = "^bCharging Weapon Attack - Linear";
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenOutOfMana = m_usesDefaultWhenCoolingDown = true;
}

}  // namespace GAME
