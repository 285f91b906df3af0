#pragma once

#include "game/monsters/Monster.h"

namespace GAME {

// A monster whose owner the test chooses. It registers itself, so one file of a test program includes this.
class Companion : public Monster {
    GAME_CLASS(Companion)
public:
    unsigned GetLeader() const override { return leader; }
    unsigned leader = 0;
};
REGISTER_CLASS(Companion, Monster)

}  // namespace GAME
