#include "game/skills/Skill.h"

namespace GAME {

float Skill::GetRange() const { return {}; }
void Skill::EndCooldown(int) {}
void Skill::ReplaceCooldownTime(float, float) {}
void Skill::ApplyDisruptionCooldownTime(float) {}
bool Skill::SetAvailability(Character&, bool, bool) { return {}; }
float Skill::GetTotalSkillAttribute(SkillAttributeType, bool) const { return {}; }
SkillProfile_Modifiers Skill::GetModifierSum() const { return {}; }
void Skill::Charge() {}
float Skill::GetManaCost() const { return {}; }
bool Skill::IsManaAvailable() const { return {}; }
void Skill::SubtractManaCost() {}
float Skill::GetCooldownTime() const { return {}; }
void Skill::StartCooldown() {}
float Skill::GetCooldownCompletion() const { return {}; }
bool Skill::UseDefaultWhenUnavailable() const { return {}; }
bool Skill::IsSkillEnabled() const { return {}; }
bool Skill::QualifyingWeapon() const { return {}; }
bool Skill::IsQualifyingWeapons(Weapon_Type, Weapon_Type, const std::vector<Weapon_Type>&) { return {}; }
bool Skill::QualifyingHandState() const { return {}; }
EquipmentHandTypes Skill::AllowDualWieldWeapons() const { return {}; }

}  // namespace GAME
