/*
 * Registers the class, which adds no behavior of its own to Entity.
 */
#include "engine/effects/PointDisturbance.h"

namespace GAME {

REGISTER_CLASS(PointDisturbance, Entity)

}  // namespace GAME
