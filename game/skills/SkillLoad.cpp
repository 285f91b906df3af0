#include "game/skills/Skill.h"

namespace GAME {

void Skill::Load(const LoadTable&) {}
void Skill::LoadResources(const LoadTable&) {}
void Skill::PreLoad(bool) {}
void Skill::CacheResources() {}
void Skill::ReleaseResources() {}
void Skill::PreLoadPet() {}
void Skill::SetAutocastSkill(Skill*, const std::string&, bool) {}
void Skill::SetPetAutocast(Skill*, const std::string&) {}
void Skill::LoadOriginalSkillResource(const LoadTable&) {}
Skill* Skill::GetAutoCastSkill() const { return {}; }
float Skill::GetPetExtents() const { return {}; }
Character* Skill::GetPreloadedPet() const { return {}; }
Character* Skill::GetNextLevelPreloadedPet() const { return {}; }
SoundPak* Skill::GetSound(SkillSound) const { return {}; }
void Skill::Destroy(OnDemand&) {}
Prop* Skill::GetProp(int) const { return {}; }
Character* Skill::GetPreviewPet(OnDemand&, const std::string&) const { return {}; }
void Skill::DescribeAutoCast(Skill&, const std::string&) const {}

}  // namespace GAME
