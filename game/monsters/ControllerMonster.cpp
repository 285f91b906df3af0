#include "game/monsters/ControllerMonster.h"

namespace GAME {

REGISTER_CLASS(ControllerMonster, ControllerAI)

}  // namespace GAME
