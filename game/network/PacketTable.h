#pragma once

namespace GAME {

// Tells the engine of every packet of the game: its number, where it goes, who may send it and what it does on arrival.
// By the game engine, before it plays.
void RegisterGamePackets();

void RegisterActionPackets();  // a part of it: what characters do

}  // namespace GAME
