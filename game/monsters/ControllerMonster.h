#pragma once

#include "game/player/controller/ControllerAI.h"

namespace GAME {

// The mind of a monster.
class ControllerMonster : public ControllerAI {
    GAME_CLASS(ControllerMonster)
};

}  // namespace GAME
