#pragma once

#include "game/character/Character.h"

namespace GAME {

// The character of somebody who plays. The one who sits at this machine also owns the copies of itself that the
// interface shows.
class Player : public Character {
    GAME_CLASS(Player)
public:
    Player* GetDisplayPlayer() const { return nullptr; }  // the copy whose figures the character window shows
};

}  // namespace GAME
