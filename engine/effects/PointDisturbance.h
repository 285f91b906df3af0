#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// A lasting ripple in grass and water, attached to the entity that causes it.
class PointDisturbance : public Entity {
    GAME_CLASS(PointDisturbance)
};

}  // namespace GAME
