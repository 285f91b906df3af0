#pragma once

namespace GAME {

enum class Weapon_Type : int {
    Unknown = 1,
    Axe = 2,
    Sword = 3,
    Mace = 4,
    Dagger = 5,
    Scepter = 6,
    Spear = 7,
    Ranged2h = 8,
    Staff = 9,
    Magical = 10,  // no weapon has this one or Unarmed
    Shield = 11,
    Offhand = 12,
    Ranged1h = 13,
    Unarmed = 14,
    Axe2h = 15,
    Sword2h = 16,
    Mace2h = 17,
};

}  // namespace GAME
