#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

REGISTER_CLASS(ControllerPlayer, ControllerAI)

}  // namespace GAME
