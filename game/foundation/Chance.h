#pragma once

namespace GAME {

// Writes `count` different entries of the range to `out`, each drawn with one GameRand from those that are left.
void PickRandomDistinct(int count, unsigned* out, const unsigned* first, const unsigned* last);

// Smooth noise between -1 and 1; 0 at whole numbers.
float PerlinNoise1D(float x);

}  // namespace GAME
