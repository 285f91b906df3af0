/*
 * Constructs a manager with both weapon types unknown; the other methods here have empty bodies or
 * return a value-initialized result. They change no state, so their order doesn't matter, and an
 * argument passed by reference keeps the value it came with.
 */
#include "game/skills/SkillManager.h"

#include "game/items/WeaponTypes.h"
#include "game/skills/SkillServicesBase.h"

namespace GAME {

SkillManager::SkillManager() : m_rightWeaponType(Weapon_Type::Unknown), m_leftWeaponType(Weapon_Type::Unknown) {}

// Defaulted out of line, so the code that destroys the members is generated here, after the
// includes above.
SkillManager::~SkillManager() = default;

void SkillManager::Initialize(CombatManager*, Character*) {}
void SkillManager::Load(const LoadTable&) {}
void SkillManager::PreLoad(bool) {}
void SkillManager::OnDestroy() {}
unsigned SkillManager::CalculateAllocatedMemory() const { return {}; }
// `{}` value-initializes the return type: 0 for a number, false for a bool.
EquipManager_HandState SkillManager::GetHandState() const { return {}; }
float SkillManager::GetCurrentMana() const { return {}; }
unsigned SkillManager::GetRightHandWeapon() const { return {}; }
unsigned SkillManager::GetLeftHandWeapon() const { return {}; }
bool SkillManager::IsLeftHandWeapon() const { return {}; }
float SkillManager::GetTotalSkillAttribute(SkillAttributeType, bool) const { return {}; }
float SkillManager::CalculateOffensiveAbility(float) const { return {}; }
void SkillManager::ForceSpeedUpdate() {}
float SkillManager::GetAttackSpeed() const { return {}; }
float SkillManager::GetSpellCastSpeed() const { return {}; }
void SkillManager::AddToActiveList(Skill*) {}
void SkillManager::RemoveFromActiveList(Skill*) {}
unsigned SkillManager::GetDefaultSkillId(DefaultSkill) const { return {}; }
void SkillManager::AddWeaponEnchantment(unsigned, const std::string&) {}
void SkillManager::RemoveWeaponEnchantment(unsigned) {}
void SkillManager::AddCharFxPak(unsigned, const std::vector<std::string>&) {}
void SkillManager::RemoveCharFxPak(unsigned) {}
void SkillManager::CreateFxPak(const std::string&, const WorldCoords&, bool) {}
bool SkillManager::IsOnActiveList(const Skill*) const { return {}; }
// The `float&` isn't written, so a caller that reads it after the call must have set it before.
bool SkillManager::ResolveEquationVariable(const char*, float&) const { return {}; }
void SkillManager::SetAsControllingManager() {}
unsigned SkillManager::LoadDefaultSkills() { return {}; }
void SkillManager::LoadSkills(const LoadTable&, unsigned, bool) {}
void SkillManager::LoadSkills(const std::string&, unsigned, bool) {}
// Neither `unsigned&` is written: two variables that a caller set to 0 are still 0 afterwards.
void SkillManager::CreateAndLoadSkill(const char*, unsigned, Skill_Operation, unsigned&, unsigned&) {}
void SkillManager::IncrementSkill(unsigned, unsigned) {}
void SkillManager::RecalculateSkills() {}
unsigned SkillManager::FindSkillId(const char*) const { return {}; }
// Both directions give 0: id 57 gives reference 0, and reference 0 gives id 0.
unsigned SkillManager::GetSkillReferenceNumber(unsigned) const { return {}; }
unsigned SkillManager::GetSkillIdFromReference(unsigned) const { return {}; }
bool SkillManager::IsSkillValidForUse(unsigned, bool) const { return {}; }
bool SkillManager::IsDefaultSkill(unsigned) const { return {}; }
// The vector is neither cleared nor appended to, so a caller that reuses one still finds its old
// entries in it.
void SkillManager::GetActiveSkillList(std::vector<unsigned>&) const {}
bool SkillManager::IsSpeedUpdateNeeded() { return {}; }
void SkillManager::AllowDualWieldWeapons(EquipmentHandTypes) {}
unsigned SkillManager::GetArmorId() const { return {}; }
void SkillManager::AddToUISkillList(unsigned) {}
void SkillManager::RemoveFromUISkillList(unsigned) {}

}  // namespace GAME
