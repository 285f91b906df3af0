#pragma once

#include <cstddef>

#include "engine/core/Random.h"

namespace GAME {

// A chance in percent. It counts without a sign: one below 0, as records may have it, always comes true.
inline bool RollPercent(unsigned chance) { return static_cast<unsigned>(GameRand() % 100) < chance; }

// 0 to 1, both included.
inline float RandomFraction() { return static_cast<float>(GameRand()) * 3.051851e-05f; }

// 0 to 1 as well, but by a division: 768 of the 32768 draws round otherwise, so the two can't stand for each other.
inline float RandomShare() { return static_cast<float>(GameRand()) / kGameRandMax; }

// -1 to 1, both included.
inline float RandomSignedShare() { return RandomShare() * 2 - 1; }

// 0 to count - 1, each equally likely: GameRand is drawn until it falls on one. Of more than 32,768 only those come.
size_t RandomIndex(size_t count);

// Writes `count` different entries of the range to `out`, each drawn with one GameRand from those that are left.
void PickRandomDistinct(int count, unsigned* out, const unsigned* first, const unsigned* last);

// Smooth noise between -1 and 1; 0 at whole numbers.
float PerlinNoise1D(float x);

}  // namespace GAME
