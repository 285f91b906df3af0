#pragma once

namespace GAME {
class ControllerPlayer;
class Entity;
class Player;
class WorldVec3;
}  // namespace GAME

// Mouse and keys, as the main player's controller wants to hear of them. All of it needs a main player.

namespace GAME::sample {

Player& GetPlayer();
ControllerPlayer& GetController();

void Click(const WorldVec3& ground);
void Click(const Entity&);  // walks there and attacks, talks, uses or picks up, whichever fits
void PressSlotKey(unsigned slot, const Entity& underPointer);

}  // namespace GAME::sample
