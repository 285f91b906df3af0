#include "game/skills/buffs/Skill_MeleeModifier.h"

namespace GAME {

REGISTER_CLASS(Skill_MeleeModifier, Skill_Modifier)

}  // namespace GAME
