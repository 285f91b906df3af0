/*
 * Draws random indices and entries with GameRand, and computes repeatable noise by hashing whole
 * positions.
 */
#include "game/foundation/Chance.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/core/Numbers.h"
#include "engine/core/Random.h"

namespace GAME {

size_t RandomIndex(size_t count) {
    // For a count of 10 a share is 3276 draws: 0 to 32759 give 0 to 9, and the last 8 give 10 and
    // are redrawn. The count must not be 0.
    const size_t share = std::max<size_t>((kGameRandMax + 1) / count, 1);
    size_t index = count;
    while (index >= count) index = static_cast<size_t>(GameRand()) / share;
    return index;
}

void PickRandomDistinct(int count, unsigned* out, const unsigned* first, const unsigned* last) {
    std::vector<unsigned> left(first, last);
    for (; count > 0 && !left.empty(); --count) {
        const auto picked = left.begin() + GameRand() % std::ssize(left);
        *out++ = *picked;
        left.erase(picked);
    }
}

float PerlinNoise1D(float x) {
    const float whole = std::floor(x);
    const float t = x - whole;
    // Each whole position gets a fixed slope from -1 to 1, so equal inputs give equal noise.
    const auto slope = [](int place) {
        return static_cast<float>(MixWord(static_cast<uint32_t>(place)) & 0xFFFF) / 32767.5f - 1;
    };
    const int place = ToInt(whole);
    const float left = slope(place) * t;
    // The unsigned 1 makes the step past the largest int wrap.
    const float right = slope(static_cast<int>(place + 1u)) * (t - 1);
    const float blend = t * t * t * (t * (t * 6 - 15) + 10);
    return 2 * (left + (right - left) * blend);
}

}  // namespace GAME
