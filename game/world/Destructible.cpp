#include "game/world/Destructible.h"

namespace GAME {

REGISTER_CLASS(Decoration, Actor)
REGISTER_CLASS(Destructible, Decoration)
REGISTER_CLASS(PhysicsDecoration, Actor)

}  // namespace GAME
