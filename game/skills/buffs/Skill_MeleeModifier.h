#pragma once

#include "game/skills/buffs/Skill_Modifier.h"

namespace GAME {

// Adds a blow of its own to the attack that ends a charge.
class Skill_MeleeModifier : public Skill_Modifier {
    GAME_CLASS(Skill_MeleeModifier)

public:
    virtual void ActivateModifierAttack(Character& /*caster*/, unsigned /*targetId*/, const WorldVec3&) {}
};

}  // namespace GAME
