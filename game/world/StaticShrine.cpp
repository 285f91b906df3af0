/*
 * Registers StaticShrine as a FixedActor; its methods are inline.
 */
#include "game/world/StaticShrine.h"

namespace GAME {

REGISTER_CLASS(StaticShrine, FixedActor)

}  // namespace GAME
