/*
 * Checks random picks, the seeding of one generator from another, and one-dimensional noise. The
 * tests fix their seeds, so a failure can be repeated. The first foretells the picks draw by draw,
 * while the other two check bounds on many samples.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/core/Random.h"
#include "game/foundation/Chance.h"

using namespace GAME;

namespace {

TEST(Chance, PicksDistinctEntriesWithOneDrawEach) {
    const std::vector<unsigned> ids = {10, 20, 30, 40, 50};
    SeedGameRand(3);
    std::vector<unsigned> expected, left = ids;
    for (int i = 0; i < 3; ++i) {
        // One draw, taken modulo the number of entries left, chooses the place; erasing keeps the
        // rest in order. PickRandomDistinct must choose in the same way.
        const auto place = left.begin() + GameRand() % std::ssize(left);
        expected.push_back(*place);
        left.erase(place);
    }
    // Equal to the draw after the call only if three picks used exactly three draws.
    const int nextDraw = GameRand();

    SeedGameRand(3);
    std::vector<unsigned> picked(3);
    PickRandomDistinct(3, picked.data(), ids.data(), ids.data() + ids.size());
    EXPECT_EQ(picked, expected);
    EXPECT_EQ(GameRand(), nextDraw);

    // Seven are wanted from five, so two places keep their 0 and sort to the front.
    picked.assign(7, 0);
    PickRandomDistinct(7, picked.data(), ids.data(), ids.data() + ids.size());
    std::sort(picked.begin(), picked.end());
    EXPECT_EQ(picked, (std::vector<unsigned>{0, 0, 10, 20, 30, 40, 50})) << "no more than there are";
}

// Laid beside each other at any distance, the draws of both generators agree by chance alone.
TEST(Chance, ASeedTellsNothingOfTheDrawsThatFollow) {
    // Chance gives 1000 matches of 2000, with a standard deviation of about 22, so 130 leaves
    // nearly six deviations for each of the 64 pairs.
    constexpr int kRounds = 2000, kDraws = 8, kByChance = 130;
    RandomUniformLocked giver;
    giver.SetSeed(5);
    int numAlike[kDraws][kDraws] = {};
    for (int round = 0; round < kRounds; ++round) {
        RandomUniform taker(giver.GenerateSeed());
        bool given[kDraws], taken[kDraws];
        for (bool& isHigh : given) isHigh = giver.FGenerate(0, 1) > 0.5f;
        for (bool& isHigh : taken) isHigh = taker.FGenerate(0, 1) > 0.5f;
        for (int i = 0; i < kDraws; ++i)
            for (int n = 0; n < kDraws; ++n) numAlike[i][n] += given[i] == taken[n];
    }
    for (const auto& row : numAlike)
        for (const int count : row) EXPECT_NEAR(count, kRounds / 2, kByChance);
}

TEST(Chance, NoiseIsSmoothAndBounded) {
    float lowest = 0, highest = 0;
    for (float x = -50; x < 50; x += 0.01f) {
        const float noise = PerlinNoise1D(x);
        EXPECT_LT(std::abs(PerlinNoise1D(x + 0.01f) - noise), 0.1f) << x;
        lowest = std::min(lowest, noise);
        highest = std::max(highest, noise);
    }
    EXPECT_GE(lowest, -1);
    EXPECT_LE(highest, 1);
    EXPECT_LT(lowest, -0.3f);
    EXPECT_GT(highest, 0.3f);
    // The noise is zero at whole numbers, negative ones included.
    for (const float x : {-3.0f, 0.0f, 7.0f}) EXPECT_EQ(PerlinNoise1D(x), 0) << x;
}

}  // namespace
