#pragma once

namespace GAME {

// The contents of an entry of the player's hot-slot bar. Saves keep the numbers.
enum class SLOT_TYPE : int {
    Unknown = -1,  // a potion that has no entry of its own
    Skill = 0,
    None = 1,
    HealthPotion = 2,
    ManaPotion = 3,
    Scroll = 4,
};

}  // namespace GAME
