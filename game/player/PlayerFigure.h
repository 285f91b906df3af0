#pragma once

#include <map>
#include <memory>

#include "engine/world/Region.h"

namespace GAME {

// A copy of a player that only the interface knows. It stands in a region of its own, which destroys it.
struct PlayerFigure {
    std::unique_ptr<Region> region;
    unsigned playerId = 0;
    std::map<unsigned, unsigned> items;  // its items, by the worn ones that they stand for
};

}  // namespace GAME
