#include "game/skills/buffs/Skill_Passive.h"

#include "game/character/Character.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/buffs/DamageShield.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_Passive, Skill)
REGISTER_CLASS(Skill_PassiveDualWieldWeapon, Skill_Passive)
REGISTER_CLASS(Skill_PassiveShield, Skill_Passive)

Skill_Passive::Skill_Passive() {
    m_classLabel = "^bPassive Skill";
    m_ignoresMana = true;
}

void Skill_Passive::SetSkillLevel(unsigned level) {
    const int levelBefore = GetSkillLevel();
    Skill::SetSkillLevel(level);
    if (GetSkillLevel() == 0)
        RemovePetBonus();
    else if (GetSkillLevel() != levelBefore)
        InstallPetBonus();
}

// The pet bonus is installed in the second update, when the character is fully set up, and comes and goes with what the
// character itself gets.
void Skill_Passive::Update(Character& character, int elapsedMs) {
    const bool wasEnabled = IsSkillEnabled();
    Skill::Update(character, elapsedMs);
    const bool isComplete = m_petBonusCountdown >= 0 && --m_petBonusCountdown == 0;
    if (!isComplete && IsSkillEnabled() == wasEnabled) return;
    m_petBonusCountdown = -1;
    IsSkillEnabled() ? InstallPetBonus() : RemovePetBonus();
}

SkillContribution Skill_Passive::GetContributions() const {
    return IsSkillEnabled() ? SkillContribution::All : SkillContribution::None;
}

bool Skill_PassiveDualWieldWeapon::SetAvailability(Character&, bool, bool) {
    const EquipmentHandTypes wanted = GetSkillProfile().GetQualifyingDualWeapons();
    const EquipManager_HandState hands = GetManager().GetHandState();
    const bool isHeld =
        (HasHandTypes(wanted, EquipmentHandTypes::MeleeLeft) && hands == EquipManager_HandState::DualHanded) ||
        (HasHandTypes(wanted, EquipmentHandTypes::Ranged1hLeft) && hands == EquipManager_HandState::DualRanged);
    const bool isAvailable = isHeld && GetCurrentLevel() != 0;
    m_reason = isAvailable ? Skill_UseQuery::Available : Skill_UseQuery::WrongWeapon;
    return isAvailable;
}

void Skill_PassiveShield::Install(Character* character) {
    Skill_Passive::Install(character);
    character->AddCombatFilter(this);
    InstallPetBonus();
}

void Skill_PassiveShield::UnInstall(Character* character) {
    Skill_Passive::UnInstall(character);
    character->RemoveCombatFilter(this);
}

float Skill_PassiveShield::ModifyDamage(float damage, CombatAttributeType type) {
    return IsSkillEnabled() ? DamageShield::Of(*this).Filter(*this, damage, type) : damage;
}

}  // namespace GAME
