/*
 * Anger is switched off after the base's Load, so nothing loaded there overrides it.
 */
#include "game/world/DynamicBarrier.h"

namespace GAME {

REGISTER_CLASS(DynamicBarrier, AmbientCharacter)

int DynamicBarrier::s_count = 0;

void DynamicBarrier::Load(const LoadTable& record) {
    AmbientCharacter::Load(record);
    SetCausesAnger(false);
}

}  // namespace GAME
