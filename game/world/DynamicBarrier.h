#pragma once

#include "game/character/Character.h"

namespace GAME {

// A living part of the scenery: a character without a monster's mind.
class AmbientCharacter : public Character {
    GAME_CLASS(AmbientCharacter)
};

// Bars the way until somebody strikes it down. Nobody hates it for that.
class DynamicBarrier : public AmbientCharacter {
    GAME_CLASS(DynamicBarrier)
public:
    void Load(const LoadTable&) override;
};

}  // namespace GAME
