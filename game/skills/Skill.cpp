#include "game/skills/Skill.h"

#include "game/player/PetBonus.h"
#include "game/skills/SkillManagerBase.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

REGISTER_CLASS(Skill, Object)

struct Skill::CostBasis {};

Skill::Skill() = default;

Skill::~Skill() = default;

void Skill::OnDestroy() { Object::OnDestroy(); }
void Skill::Install(Character*) {}
void Skill::UnInstall(Character*) {}
void Skill::IncrementSkillLevel(unsigned) {}
void Skill::SetSkillLevel(unsigned) {}
bool Skill::DecrementSkillLevel() { return {}; }
void Skill::IncrementAugmentedSkillLevel(unsigned) {}
void Skill::SetAugmentedSkillLevel(unsigned) {}
void Skill::DecrementAugmentedSkillLevel(unsigned) {}
void Skill::SkillLevelChange() {}
void Skill::AddExperience(unsigned) {}
void Skill::ClampExperience() {}
void Skill::IncrementDevotionLevel() {}
void Skill::Update(Character&, int) {}
unsigned Skill::GetCurrentLevel() const { return {}; }
SkillManagerBase& Skill::GetManager() const {
    static SkillManagerLite none;
    return m_manager ? *m_manager : none;
}
const SkillProfile& Skill::GetSkillProfile() const {
    static const SkillProfile none;
    return m_profile ? *m_profile : none;
}
unsigned Skill::GetMaxLevel() const { return {}; }
unsigned Skill::GetUltimateLevel() const { return {}; }
unsigned Skill::GetMasteryLevelRequirement() const { return {}; }
int Skill::GetMasteryLevel() const { return {}; }
void Skill::SetDevotionLevel(unsigned) {}
unsigned Skill::GetDevotionMaxLevel() const { return {}; }
unsigned Skill::GetRequiredExperience(unsigned) const { return {}; }
void Skill::EnableProjectiles() {}
void Skill::SetSkillOperation(Skill_Operation) {}
const std::string& Skill::GetDisplayNameTag() const { return GetSkillProfile().GetDisplayNameTag(); }
const std::string& Skill::GetBaseDescriptionTag() const { return GetSkillProfile().GetBaseDescriptionTag(); }
const std::vector<std::string>& Skill::GetSkillDependancies(bool& all) const {
    return GetSkillProfile().GetSkillDependancies(all);
}
bool Skill::IsPetDisplayable() const { return {}; }
void Skill::AddSkillLevel(unsigned) {}
void Skill::SubtractSkillLevel(unsigned) {}
void Skill::NoteChange() {}
void Skill::ChangeAugmentedLevel(int64_t) {}
bool Skill::IsShownAsMainPlayers() const { return {}; }

}  // namespace GAME
