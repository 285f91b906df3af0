#pragma once

#include "game/skills/buffs/Skill_Modifier.h"

namespace GAME {

// Adds a hit of its own to the attack that ends a charge.
class Skill_MeleeModifier : public Skill_Modifier {
    GAME_CLASS(Skill_MeleeModifier)

public:
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    virtual void ActivateModifierAttack(Character& /*caster*/, unsigned /*targetId*/, const WorldVec3&) {}
    virtual void CollectModifierDamageAttributes(CombatAttributeAccumulator&) const {}
};

// Strikes everybody around the attacker.
class Skill_MeleeModifierRadius : public Skill_MeleeModifier {
    GAME_CLASS(Skill_MeleeModifierRadius)

public:
    void ActivateModifierAttack(Character& caster, unsigned targetId, const WorldVec3&) override;
};

}  // namespace GAME
