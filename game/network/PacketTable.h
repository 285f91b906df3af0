#pragma once

namespace GAME {

// Tells the engine of every packet of the game: its number, where it goes, who may send it and what it does on arrival.
// By the game engine, before it plays.
void RegisterGamePackets();

// Two parts of it: what characters do, and the changes of actors.
void RegisterActionPackets();
void RegisterCommandPackets();

}  // namespace GAME
