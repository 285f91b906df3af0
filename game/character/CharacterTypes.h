#pragma once

namespace GAME {

// Selects a character's gendered texts and looks.
enum class Character_Gender : int {
    Unknown = 0,
    Male = 1,
    Female = 2,
    Native = 3,
    BodyTypeA = 4,
    BodyTypeB = 5,
    BodyTypeC = 6,
};

// The visual effects that a buff can put on a character.
enum class CharacterBuff : int { None = 0, Fire = 1, Poison = 2 };

}  // namespace GAME
