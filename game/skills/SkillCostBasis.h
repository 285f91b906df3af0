#pragma once

#include "game/skills/Skill.h"
#include "game/skills/SkillAttributes.h"

namespace GAME {

// What costs and cooldown are worked out from. A skill is asked every frame whether it can be used; only a change
// anywhere in its manager makes this anew.
struct Skill::CostBasis {
    unsigned changeCount = 0;              // of the manager, when it was made; 0: never
    SkillAttributeAccumulator attributes;  // without what rolls
    SkillProfile_Modifiers numbers;
};

}  // namespace GAME
