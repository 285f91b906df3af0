#pragma once

namespace GAME {

class Skill;
enum class CombatAttributeType : int;

// A skill's damage absorption: first a percentage of each hit, then a flat amount of the rest.
struct DamageShield {
    float percent = 0;
    float absorption = 0;

    static DamageShield Of(const Skill&);  // the values of the skill's current level

    // The damage that remains of a hit, if the skill absorbs its type. The full shield applies to each hit.
    float Filter(const Skill&, float damage, CombatAttributeType) const;
    float Reduce(float damage) const;  // applies the percentage, then the flat amount
    float Absorb(float damage) const;
};

}  // namespace GAME
