// The states that every monster controller has. A state is reached by its name alone.
#include "game/monsters/ControllerMonster.h"

namespace GAME {

void ControllerMonster::RegisterStates() {}
void ControllerMonster::RegisterTemporaryStates() {}

}  // namespace GAME
