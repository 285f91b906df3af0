#pragma once

namespace GAME {
class ControllerPlayer;
class Entity;
class Player;
class WorldVec3;
}  // namespace GAME

// Mouse and key input, in the form that the main player's controller expects. Every function needs a main player.

namespace GAME::sample {

Player& GetPlayer();
ControllerPlayer& GetController();

void Click(const WorldVec3& ground);
void Click(const Entity&);  // walks there and attacks, talks, uses or picks up, whichever fits
void PressSlotKey(unsigned slot, const Entity& underPointer);

}  // namespace GAME::sample
