/*
 * Lets weighted picks draw from the game's generator.
 */
#include "game/world/spawning/WeightedPick.h"

#include "game/core/GameEngine.h"

namespace GAME {

int DrawUpTo(int max) { return gGameEngine->GetRandomGen().IGenerate(0, max); }

}  // namespace GAME
