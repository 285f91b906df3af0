#pragma once

#include <string>

// What NPCs have for one player alone. They fill and read it; the player keeps it while it lives.

namespace GAME {

// Where a boat goes, and what its master says.
struct BoatMasterData {
    std::string npcName;  // a record, like the next two
    std::string text;
    int x = 0, y = 0, z = 0;  // of the world
};

struct NpcDialogData {
    std::string npcName;
    unsigned value = 0;
};

struct NpcIlluminationData {
    std::string npcName;
    unsigned value = 0;
};

}  // namespace GAME
