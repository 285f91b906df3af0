#pragma once

#include <algorithm>
#include <vector>

#include "engine/core/Random.h"

namespace GAME {

// How many of these seeds are the same as another, or come up among the next draws of a generator that begins with
// another. What is rolled from two such seeds repeats itself.
inline int CountRelated(std::vector<unsigned> seeds) {
    constexpr int kDraws = 200;
    std::ranges::sort(seeds);
    int numRelated = 0;
    for (size_t i = 0; i < seeds.size(); ++i) {
        RandomUniform generator;
        generator.SetState(seeds[i]);
        bool isRelated = i > 0 && seeds[i] == seeds[i - 1];
        for (int n = 0; n < kDraws; ++n) isRelated |= std::ranges::binary_search(seeds, generator.Next());
        numRelated += isRelated;
    }
    return numRelated;
}

}  // namespace GAME
