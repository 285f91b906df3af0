#include "game/skills/buffs/Skill_SpawnPet.h"

namespace GAME {

REGISTER_CLASS(Skill_SpawnPet, SkillActivated)

Skill_SpawnPet::Skill_SpawnPet() {
    m_classLabel = "^bSpawn Pet";
    m_skillType = Skill_Type::Untargeted;
    m_isSecondary = true;
}

}  // namespace GAME
