#pragma once

#include <string>

// Per-player data of NPCs. The NPCs write and read it; the `Player` object stores it for its lifetime.

namespace GAME {

// Where a boat goes, and what its master says.
struct BoatMasterData {
    std::string npcName;  // a record
    std::string text;
    int x = 0, y = 0, z = 0;  // world coordinates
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
