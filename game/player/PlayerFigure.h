#pragma once

#include <map>
#include <memory>

#include "engine/world/Region.h"

namespace GAME {

// A copy of a player that only the interface knows. It lives in a region of its own, which owns it.
struct PlayerFigure {
    std::unique_ptr<Region> region;
    unsigned playerId = 0;
    std::map<unsigned, unsigned> items;  // maps the id of each worn item to the id of its copy
};

}  // namespace GAME
