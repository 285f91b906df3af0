/*
 * Defines the methods that run, cancel and update skills, with no effect on the manager. Those
 * that return a bool give false, and pointers, vectors and combat data passed in aren't kept after
 * the call.
 */
#include "game/skills/SkillManager.h"

namespace GAME {

// The weapon types that the constructor sets aren't copied out; both arguments keep the caller's
// values.
void SkillManager::GetWeaponTypes(Weapon_Type&, Weapon_Type&) const {}
void SkillManager::SubtractMana(float) {}
void SkillManager::SubtractLife(float, const PlayStatsDamageType&) {}
void SkillManager::RefreshCooldown(int) {}
// Returns 0 without drawing from the generator, so the caller's random sequence doesn't advance.
unsigned SkillManager::SelectWeaponPoolSkill(RandomUniform&) const { return {}; }
void SkillManager::SetExclusiveSkill(unsigned) {}
void SkillManager::RegisterAutoCastSkill(Skill*, Skill*, const std::string&, bool) {}
void SkillManager::UnregisterAutoCastSkill(Skill*) {}
void SkillManager::Update(int) {}
void SkillManager::Moved() {}
void SkillManager::UpdatePets() {}
bool SkillManager::StartSkill(unsigned, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) { return {}; }
bool SkillManager::HandleSkillAnimationCallback(const Name&, unsigned, unsigned, const WorldVec3&) { return {}; }
void SkillManager::CancelSkillAction(unsigned) {}
bool SkillManager::SkillWarmUp(unsigned, unsigned) { return {}; }
bool SkillManager::IsRunningSkill() const { return {}; }
// Gives the value-initialized target type, whatever was passed to `StartSkill`.
SkillTargetType SkillManager::GetTargetType() const { return {}; }
void SkillManager::UnderAttack(const ParametersCombat&) {}
void SkillManager::ImDead() {}
void SkillManager::SkillTargetResult(unsigned, const std::vector<unsigned>&, const AttackInfo&, int) {}
void SkillManager::CreateProjectile(unsigned, unsigned, unsigned, const WorldCoords&, unsigned, const WorldVec3&,
                                    unsigned, unsigned, int) {}
void SkillManager::SkillSpawnObject(unsigned, unsigned, unsigned, const WorldCoords&, unsigned,
                                    const std::vector<WorldCoords>&, const std::vector<unsigned>&, unsigned) {}
void SkillManager::SkillStateUpdateCommand(unsigned, const SkillState&) {}
void SkillManager::SkillActiveStateUpdateCommand(unsigned, const SkillActiveState&) {}
void SkillManager::ApplyCooldownDamage(float) {}
void SkillManager::StoreSkillCooldown(unsigned, int, int) {}
// Returns false with neither `int&` written, so a caller must look at the result before it uses
// them. `StoreSkillCooldown` above keeps nothing to restore.
bool SkillManager::RestoreSkillCooldown(unsigned, int&, int&) { return {}; }

}  // namespace GAME
