/*
 * Adds up what skills, buffs and the character itself contribute to attributes, damage, defense
 * and conversion. The Get... and Contribute... methods cover skills and buffs only, handing the
 * caller's accumulator to each one that ForEachContributor visits. The CollectAvailable... methods
 * join one of these sums with the character's equipment and, except for conversion, its
 * miscellaneous and game balance values. Nothing is reset first, so the caller supplies a fresh
 * accumulator or one it wants to add to.
 */
#include "game/character/Character.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/manager/SkillManagerWalks.h"

namespace GAME {

// --- Skills and buffs ------------------------------------------------------------------------------------------------

void SkillManager::GetCharAttributes(CharAttributeAccumulator& sum) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveCharAttributes(sum); });
}

// A learned skill contributes only while it is enabled.
void SkillManager::GetSkillAttributes(SkillAttributeAccumulator& sum) const {
    ForEachContributor([&](const Skill& skill) {
        // Temporary skills, such as the buffs and modifiers made by CreateSkillBuff, pass without
        // the enabled check.
        if (skill.IsTempSkill() || skill.IsSkillEnabled()) skill.CollectPassiveSkillAttributes(sum);
    });
}

// The scale is handed to each skill and applies only to what is added now, not to what the
// accumulator already holds.
void SkillManager::GetOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveOffensiveDamageAttributes(sum, scale); });
}

// The skill with exceptSkillId is left out of the walk, so a skill that collects its own modifiers
// separately can avoid counting them twice.
void SkillManager::GetOffensiveModifierAttributes(CombatAttributeAccumulator& sum, unsigned exceptSkillId) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveOffensiveModifierAttributes(sum); },
                       exceptSkillId);
}

void SkillManager::GetRetaliationAttributes(CombatAttributeAccumulator& sum, unsigned exceptSkillId) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveRetaliationAttributes(sum); }, exceptSkillId);
}

void SkillManager::GetDefenseAttributes(CombatAttributeAccumulator& sum) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveDefenseAttributes(sum); });
}

void SkillManager::GetConversionAttributes(ConversionAttributeAccumulator& sum) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveConversionAttributes(sum); });
}

// The races are passed through unchanged; each skill decides which of them its bonus fits.
void SkillManager::ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveRacialBonusDamage(races, sum); });
}

void SkillManager::ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& sum) const {
    ForEachContributor([&](const Skill& skill) { skill.CollectPassiveRacialBonusDefense(races, sum); });
}

// --- Together with the character's own -------------------------------------------------------------------------------

void SkillManager::CollectAvailableSkillAttributes(SkillAttributeAccumulator& sum) const {
    m_parent->GetEquipSkillAttributes(sum);
    m_parent->ContributeMiscSkillAttributes(sum);
    m_parent->ContributeGameBalanceSkillAttributes(sum);
    GetSkillAttributes(sum);
}

// Sums the damage for a pair of weapons. An id that names no Weapon counts as an empty hand.
void SkillManager::CollectAvailableOffensiveDamageAttributes(unsigned rightWeapon, unsigned leftWeapon,
                                                             CombatAttributeAccumulator& sum, float scale,
                                                             bool noHandHit) const {
    m_parent->GetEquipArmorDamageAttributes(sum, scale);
    m_parent->ContributeMiscOffensiveDamageAttributes(sum, scale);
    m_parent->ContributeGameBalanceOffensiveDamageAttributes(sum, scale);
    GetOffensiveDamageAttributes(sum, scale);

    const Weapon* right = ObjectManager::GetObject<Weapon>(rightWeapon);
    const Weapon* left = ObjectManager::GetObject<Weapon>(leftWeapon);
    if (right) {
        // Changes the local scale, so it reaches both weapons, but not armor, skills and the other
        // values collected above. With a scale of 1 and a factor of 0.5, each weapon would add
        // half its damage and the armor all of it. A left weapon that can't strike brings no
        // factor and adds its attributes at the full scale.
        if (left && left->CanStrike()) scale *= gGameEngine->GetDualWieldBonusFactor();
        right->GetOffensiveDamageAttributes(sum, scale);
    } else if (!noHandHit) {
        // The bare hand stands in for a missing right weapon even if the left hand holds one,
        // unless the caller sets noHandHit.
        m_combatManager->GetHandHitDamage(sum, scale);
    }
    if (left) left->GetOffensiveDamageAttributes(sum, scale);
}

// Sums the damage for a single weapon, without any dual wield factor. The flags let a caller leave
// out skills or armor; the miscellaneous and game balance values are added regardless.
void SkillManager::CollectAvailableOffensiveDamageAttributes(unsigned weaponId, CombatAttributeAccumulator& sum,
                                                             float scale, bool skipSkills, bool skipArmor) const {
    if (!skipArmor) m_parent->GetEquipArmorDamageAttributes(sum, scale);
    m_parent->ContributeMiscOffensiveDamageAttributes(sum, scale);
    m_parent->ContributeGameBalanceOffensiveDamageAttributes(sum, scale);
    if (!skipSkills) GetOffensiveDamageAttributes(sum, scale);
    // Only id 0 means the bare hand. An id whose weapon doesn't exist adds neither hand nor weapon
    // damage, unlike in the version for two weapons.
    if (weaponId == 0)
        m_combatManager->GetHandHitDamage(sum, scale);
    else if (const Weapon* weapon = ObjectManager::GetObject<Weapon>(weaponId))
        weapon->GetOffensiveDamageAttributes(sum, scale);
}

// Here skillId names the skill to leave out, not one to collect for. The exclusion affects only
// the skills and buffs, not the character's own modifiers.
void SkillManager::CollectAvailableOffensiveModifierAttributes(CombatAttributeAccumulator& sum,
                                                               unsigned skillId) const {
    m_parent->GetEquipOffensiveModifierAttributes(sum);
    m_parent->ContributeMiscOffensiveModifierAttributes(sum);
    m_parent->ContributeGameBalanceOffensiveModifierAttributes(sum);
    GetOffensiveModifierAttributes(sum, skillId);
}

void SkillManager::CollectAvailableRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    m_parent->GetEquipRetaliationAttributes(sum);
    m_parent->ContributeMiscRetaliationAttributes(sum);
    m_parent->ContributeGameBalanceRetaliationAttributes(sum);
    // With 0 as the id no skill is excluded, since 0 stands for no object.
    GetRetaliationAttributes(sum, 0);
}

// Draws on skills and equipment only, with no miscellaneous or game balance part, and takes the
// skills first, whereas the other sums begin with the character's own values.
void SkillManager::CollectAvailableConversionAttributes(ConversionAttributeAccumulator& sum) const {
    GetConversionAttributes(sum);
    m_parent->GetEquipConversionAttributes(sum);
}

}  // namespace GAME
