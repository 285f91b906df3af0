#pragma once

#include "game/skills/Skill.h"
#include "game/skills/SkillAttributes.h"

namespace GAME {

// The cached inputs of a skill's costs and cooldown. Availability is checked every frame, but this is rebuilt only when
// the manager's change count changes.
struct Skill::CostBasis {
    unsigned changeCount = 0;              // the manager's count when this was built; 0: never
    SkillAttributeAccumulator attributes;  // without chance-based values
    SkillProfile_Modifiers numbers;
};

}  // namespace GAME
