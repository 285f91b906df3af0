#include "game/world/DynamicBarrier.h"

namespace GAME {

REGISTER_CLASS(DynamicBarrier, AmbientCharacter)

void DynamicBarrier::Load(const LoadTable& record) {
    AmbientCharacter::Load(record);
    SetCausesAnger(false);
}

}  // namespace GAME
