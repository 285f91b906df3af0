#include "game/world/DynamicBarrier.h"

namespace GAME {

REGISTER_CLASS(AmbientCharacter, Character)
REGISTER_CLASS(DynamicBarrier, AmbientCharacter)

}  // namespace GAME
