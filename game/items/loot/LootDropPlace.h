#pragma once

#include "engine/geometry/WorldPosition.h"

// Where loot comes out of a chest, a shrine or a barrel.

namespace GAME {

class Actor;

// At the attach point "LootDrop", or else at `centre` in the actor's own frame; at least a metre above the floor.
WorldCoords FindLootDropCoords(const Actor&, const Vec3& centre);
float FindLootDropRadius(const Actor&);

}  // namespace GAME
