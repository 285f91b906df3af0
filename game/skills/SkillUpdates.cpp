#include "game/skills/Skill.h"

namespace GAME {

unsigned Skill::CalculateMemoryUsage() const { return Object::CalculateMemoryUsage(); }
unsigned Skill::CalculateAllocatedMemory() const { return Object::CalculateAllocatedMemory(); }
void Skill::Cancel(Character&) {}
void Skill::ReceiveStateUpdate(const SkillState&, bool) {}
void Skill::ReceiveActiveUpdate(Character&, const SkillActiveState&, bool) {}
void Skill::HandleExclusiveSkill() {}
void Skill::SendStateUpdate() {}
void Skill::SendActiveStateUpdate() {}
bool Skill::IsControllingSkill() const { return {}; }

}  // namespace GAME
