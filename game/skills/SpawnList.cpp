/*
 * Filters the sent ids and pairs each one kept with a place, so that both lists have the same
 * length.
 */
#include "game/skills/SpawnList.h"

#include <iterator>

namespace GAME {

SpawnList::SpawnList(const WorldCoords& origin, const std::vector<WorldCoords>& sentPlaces,
                     const std::vector<unsigned>& sentIds, int most) {
    constexpr unsigned kFirstId = 4;  // lower ids are reserved
    for (size_t i = 0; i < sentIds.size() && std::ssize(ids) < most; ++i) {
        if (sentIds[i] < kFirstId) continue;
        ids.push_back(sentIds[i]);
        // Indexed by the sent list, so a dropped id doesn't shift the places of those after it.
        places.push_back(i < sentPlaces.size() ? sentPlaces[i] : origin);
    }
    firstPlace = places.empty() ? origin : places.front();
}

}  // namespace GAME
