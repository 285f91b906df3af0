#include "game/skills/attacks/Skill_AttackWeapon.h"

#include "game/skills/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackWeapon, SkillActivatedWeapon)

Skill_AttackWeapon::Skill_AttackWeapon() {
    m_classLabel = "^bWeapon Attack";
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenOutOfMana = m_usesDefaultWhenCoolingDown = true;
}

void Skill_AttackWeapon::ActivateNow(Character& attacker, const Name& event, unsigned targetId,
                                     const WorldVec3& target) {
    m_lastEvent = event;
    unsigned weapon1 = 0, weapon2 = 0;
    GetWeaponIdsForCallback(event, weapon1, weapon2);
    if (GetManager().IsRangedWeapon())
        ExecuteRangedAttack(attacker, GetCoordsFromCallback(attacker, event), targetId, target, weapon1, weapon2);
    else
        ExecuteMeleeAttack(attacker, targetId, target, weapon1, weapon2);
}

void Skill_AttackWeapon::TargetResult(Character& attacker, const std::vector<unsigned>& targets,
                                      const AttackInfo& info) {
    info.melee ? ApplyMeleeDamage(attacker, targets, info) : ApplyRangedDamage(attacker, targets, info);
    ActivateSecondarySkills(attacker, m_lastEvent, 0, targets, info.origin);
}

}  // namespace GAME
