#pragma once

#include <string>
#include <vector>

namespace GAME {

class LoadTable;
class WorldCoords;
struct MinimapGameNugget;

// Shows a thing of the world on the map while one of the quest tasks that its record names is in progress. A member of
// the thing itself.
class QuestMapMarker {
public:
    void Load(const LoadTable&) {}
    // False: there is nothing to show.
    bool AppendDetailMapData(const WorldCoords&, const std::wstring& /*name*/, std::vector<MinimapGameNugget>&) const {
        return false;
    }
};

}  // namespace GAME
