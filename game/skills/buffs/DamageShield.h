#pragma once

namespace GAME {

class Skill;
enum class CombatAttributeType : int;

// How a skill wards damage off: first a share of each hit, then a flat amount of what is left.
struct DamageShield {
    float percent = 0;
    float absorption = 0;

    static DamageShield Of(const Skill&);  // as its level has it

    // What is left of a hit of the kinds that the skill wards off. Each hit meets the whole shield.
    float Filter(const Skill&, float damage, CombatAttributeType) const;
    float Reduce(float damage) const;  // its two steps
    float Absorb(float damage) const;
};

}  // namespace GAME
