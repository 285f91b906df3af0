#pragma once

#include <vector>

#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

class DamageAttribute;
class Player;
class Skill;

// A simulated attack that gives a skill's tooltip its numbers: what the main player would deal with the skill. The
// damage attributes are added in full first, then the modifiers.
struct ShownAttack {
    struct Part {
        DamageAttribute* attribute;
        std::vector<CombatAttribute*> damages;  // the damages that the attribute added
    };

    Skill& skill;
    Player& player;
    unsigned level;
    bool isOfPet;  // pet bonuses apply instead of the player's
    CombatDisplayAccumulator attack{false};
    std::vector<Part> parts;
};

}  // namespace GAME
