#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(Player, Character)

}  // namespace GAME
