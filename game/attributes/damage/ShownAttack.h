#pragma once

#include <vector>

#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

class DamageAttribute;
class Player;
class Skill;

// An attack that nobody makes: what the main player would deal with a skill, for the numbers of its tooltip. The damage
// attributes have added themselves in full; whatever modifies them comes next.
struct ShownAttack {
    struct Part {
        DamageAttribute* attribute;
        std::vector<CombatAttribute*> damages;  // which it has added
    };

    Skill& skill;
    Player& player;
    unsigned level;
    bool isOfPet;  // pets' bonuses act on it in place of the player's
    CombatDisplayAccumulator attack{false};
    std::vector<Part> parts;
};

}  // namespace GAME
