#include "game/skills/attacks/Skill_PetAttack.h"

namespace GAME {

REGISTER_CLASS(Skill_PetAttack, SkillActivated)

}  // namespace GAME
