#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/world/LevelState.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"

namespace GAME {

// A world as its file tells it. Text, one thing a line: a kind, then key=value. Positions are metres in the region,
// turns are degrees, sizes are whole widths. A line that can't be read is logged and skipped.
//
//     region id=1 name=meadow offset=0,0,0 size=128,32,128 ground=0 water=-2
//     wall region=1 at=64,0,20 turn=0 size=1,4,40
//     place region=1 record=records/creatures/goblin.dbr at=12,0,40 turn=90 id=1a
//     group type="Patrol Points" members=1a,1b
//     sector layer=1 id=3 tag=tagMeadow
//     area region=1 layer=1 id=3 at=0,0 size=128,128
//     quest file=quests/first.qst
//     spawn region=1 at=10,0,10 turn=0
struct WorldFile {
    struct RegionContent {
        RegionInfo info;
        std::vector<Placement> placements;
        SectorLayers sectors;
    };
    struct Place {
        unsigned regionId = 0;
        Coords coords;
    };

    std::vector<RegionContent> regions;
    std::vector<std::string> questFiles;  // spelled as in the file
    std::vector<Place> spawnPoints;

    // Groups and sectors go straight to their managers. False: there is no such file, or no region in it.
    bool Read(const std::string& name);
    void Parse(std::string_view text, const std::string& name);
};

}  // namespace GAME
