#pragma once

#include <string>

#include "game/foundation/InterfaceSound.h"

namespace GAME {

// The effects that a skill has put on the weapon in a character's hand.
struct WeaponEnchantmentFx {
    InterfaceSound swipeSound, hitSound;
    std::string projectileName;  // empty: the weapon's own
    unsigned steadyEffectId = 0;
    unsigned activeEffectId = 0;  // emits while the weapon swings
};

}  // namespace GAME
