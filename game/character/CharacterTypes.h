#pragma once

namespace GAME {

// Which of the texts and looks are a character's own.
enum class Character_Gender : int {
    Unknown = 0,
    Male = 1,
    Female = 2,
    Native = 3,
    BodyTypeA = 4,
    BodyTypeB = 5,
    BodyTypeC = 6,
};

// What a buff can make a character wear.
enum class CharacterBuff : int { None = 0, Fire = 1, Poison = 2 };

}  // namespace GAME
