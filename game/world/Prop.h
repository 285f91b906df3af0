#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A thing that is only there to be seen, such as what a character takes into its hand for a skill.
class Prop : public Actor {
    GAME_CLASS(Prop)
};

}  // namespace GAME
