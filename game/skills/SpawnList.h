#pragma once

#include <vector>

#include "engine/data/CountLimits.h"
#include "engine/geometry/WorldPosition.h"

namespace GAME {

// The validated form of the lists passed to `SkillSpawnObject`, which may come from another machine: invalid ids are
// dropped, and the count is limited to what the skill could have sent. Each id has a place.
struct SpawnList {
    SpawnList(const WorldCoords& origin, const std::vector<WorldCoords>& sentPlaces,
              const std::vector<unsigned>& sentIds, int most = kActorLimit.most);

    // Calls `make(place, id)` for each.
    void ForEach(auto&& make) const {
        for (size_t i = 0; i < ids.size(); ++i) make(places[i], ids[i]);
    }

    std::vector<unsigned> ids;
    std::vector<WorldCoords> places;  // the origin for an id that was sent without one
    // The first of the places, or the origin. The secondary skills of a summoning start here, because a client gets the
    // pets only later.
    WorldCoords firstPlace;
};

}  // namespace GAME
