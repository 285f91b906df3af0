#pragma once

#include "game/monsters/Monster.h"

// Bosses whom skills of others look for.

namespace GAME {

// Fights with a sickle until his own lasers make him lose it.
class Ormenos : public Monster {
    GAME_CLASS(Ormenos)

public:
    virtual void UnequipAndExplodeSickle(bool /*explode*/) {}
};

class TyphonChained : public Monster {
    GAME_CLASS(TyphonChained)
};

// What holds him. They are attached to him.
class TyphonChains : public Actor {
    GAME_CLASS(TyphonChains)
};

}  // namespace GAME
