#include "game/world/spawning/Proxy.h"

namespace GAME {

REGISTER_CLASS(Proxy, Actor)

}  // namespace GAME
