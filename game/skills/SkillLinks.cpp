#include "game/skills/Skill.h"

namespace GAME {

void Skill::GetSkillModifierData(SkillProfile_Modifiers&, int, bool) const {}
void Skill::GetSkillModifierData(SkillProfile_Modifiers&, bool) const {}
void Skill::GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers&, int, bool) const {}
void Skill::GetSkillProjectileModifierData(SkillProfile_ProjectileModifiers&, bool) const {}
void Skill::AddProjectileModifier(ProjectileBase*) const {}
void Skill::AddMastery(unsigned) {}
void Skill::GetModifierInfo(unsigned, std::string&, unsigned&) const {}
bool Skill::IsBaseSkillEnabled() const { return {}; }
bool Skill::IsSkillTheMasterySkill() const { return {}; }
bool Skill::IsSkillModifier() const { return {}; }
std::wstring Skill::GetBaseNamesText() const { return {}; }
std::string Skill::GetBaseNameText() const { return {}; }
void Skill::AddModifierCharAttributes(CharAttributeAccumulator&, bool, bool) const {}
void Skill::AddModifierSkillAttributes(SkillAttributeAccumulator&) const {}
void Skill::AddModifierOffensiveDamageAttributes(CombatAttributeAccumulator&, float) const {}
void Skill::AddModifierOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
void Skill::AddModifierRacialBonusDamage(const std::vector<std::string>&, RacialBonus_Damage&) const {}
void Skill::AddModifierRacialBonusDefense(const std::vector<std::string>&, RacialBonus_Defense&) const {}
void Skill::AddModifierRetaliationAttributes(CombatAttributeAccumulator&) const {}
void Skill::AddModifierDefenseAttributes(CombatAttributeAccumulator&) const {}
void Skill::AddModifierConversionAttributes(ConversionAttributeAccumulator&) const {}
void Skill::AddModifierFXChanges(std::vector<std::string>&) const {}
void Skill::AddModifierPetChanges(std::vector<std::string>&) const {}
void Skill::AddPetPassiveOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
void Skill::PrimaryActivateSecondarySkills(Character&, unsigned, const std::vector<unsigned>&, const WorldVec3&) {}
void Skill::PrimaryStopSecondarySkills(Character&) {}
void Skill::ActivateSecondarySkills(Character&, const Name&, unsigned, const std::vector<unsigned>&, const WorldVec3&) {
}
void Skill::InstallPetBonus() {}
void Skill::RemovePetBonus() {}
void Skill::AddLink(std::vector<unsigned>&, unsigned) {}

}  // namespace GAME
