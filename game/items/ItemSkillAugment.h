#pragma once

#include <string>

namespace GAME {

// A skill that an item gives to whoever wears it.
struct ItemSkillInfo {
    std::string skillName;
    unsigned level = 0;
    std::string autoController;  // the record by which it casts itself; empty: its wearer does
    unsigned skillId = 0;        // the item's own copy, which its texts describe; without one nothing is given
};

}  // namespace GAME
