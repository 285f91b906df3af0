#include "game/world/Prop.h"

namespace GAME {

REGISTER_CLASS(Prop, Actor)

}  // namespace GAME
