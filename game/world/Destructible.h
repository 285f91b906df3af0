#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// The dressing of a level.
class Decoration : public Actor {
    GAME_CLASS(Decoration)
};

// What attacks break to pieces.
class Destructible : public Decoration {
    GAME_CLASS(Destructible)
public:
    bool IsDestroyed() const { return false; }
};

// Barrels and pots that attacks knock about.
class PhysicsDecoration : public Actor {
    GAME_CLASS(PhysicsDecoration)
};

}  // namespace GAME
