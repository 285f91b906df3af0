#pragma once

namespace GAME {

// Registers every packet of the game with the engine: its number, its route, who may send it and what it does on
// arrival. Called by the game engine before play starts.
void RegisterGamePackets();

// A new packet takes this number, and raises it.
constexpr unsigned kFirstFreePacketNumber = 186;

// Two parts of the table: character actions and actor commands.
void RegisterActionPackets();
void RegisterCommandPackets();

}  // namespace GAME
