#pragma once

#include <cstddef>

#include "engine/core/Random.h"

namespace GAME {

// Rolls a chance in percent. The chance is unsigned, so a negative one from a record always succeeds.
inline bool RollPercent(unsigned chance) { return static_cast<unsigned>(GameRand() % 100) < chance; }

// 0 to 1, both included.
inline float RandomFraction() { return static_cast<float>(GameRand()) * 3.051851e-05f; }

// Also 0 to 1, but by division. It rounds 768 of the 32768 draws differently from RandomFraction, so the two are not
// interchangeable.
inline float RandomShare() { return static_cast<float>(GameRand()) / kGameRandMax; }

// -1 to 1, both included.
inline float RandomSignedShare() { return RandomShare() * 2 - 1; }

// 0 to count - 1, each equally likely (GameRand is redrawn until it is in range). The result never exceeds 32767.
size_t RandomIndex(size_t count);

// Writes `count` different entries of the range to `out`, each drawn with one GameRand from those that are left.
void PickRandomDistinct(int count, unsigned* out, const unsigned* first, const unsigned* last);

// Smooth noise between -1 and 1; 0 at whole numbers.
float PerlinNoise1D(float x);

}  // namespace GAME
