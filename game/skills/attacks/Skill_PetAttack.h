#pragma once

#include "game/skills/activated/SkillActivated.h"

namespace GAME {

// Sends the pets of its character at a target, or to a place. The order is given in GetValidTarget.
class Skill_PetAttack : public SkillActivated {
    GAME_CLASS(Skill_PetAttack)

public:
    Skill_PetAttack();

    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    bool IsIdle() const override { return SkillActivated::IsIdle(); }  // a character with pets never rests its skills
    bool GetValidTarget(const Character& master, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
};

}  // namespace GAME
