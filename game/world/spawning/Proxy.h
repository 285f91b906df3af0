#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// Marks where monsters and treasure appear, and brings them there.
class Proxy : public Actor {
    GAME_CLASS(Proxy)
};

}  // namespace GAME
