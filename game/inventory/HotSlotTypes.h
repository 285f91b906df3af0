#pragma once

namespace GAME {

// What an entry of the player's hot-slot bar holds. Saves keep the numbers.
enum class SLOT_TYPE : int {
    Unknown = -1,  // a potion that has no entry of its own
    Skill = 0,
    None = 1,
    HealthPotion = 2,
    ManaPotion = 3,
    Scroll = 4,
};

}  // namespace GAME
