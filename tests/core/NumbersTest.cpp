/*
 * Checks the bounds put on times and counts that come from data: times are clamped so that sums
 * and differences of two still fit an int, and counts are cut to a limit with a log entry.
 */
#include <gtest/gtest.h>

#include <limits>

#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

TEST(Numbers, AnyTwoTimesFromDataCanBeAddedAndSubtracted) {
    constexpr int kLongest = SecondsToMs(1e30f), kShortest = BoundMs(std::numeric_limits<int>::min());
    static_assert(kLongest + kLongest > 0 && kShortest - kLongest < 0, "an overflow here doesn't compile");
    const std::pair<float, int> kTimes[] = {
        {0.7f, 700},  // multiplied as a double it would be 699
        {0.0019f, 1},
        {-2.5f, -2500},
        {-1e9f, kShortest},
        {std::numeric_limits<float>::infinity(), kLongest},
        {std::numeric_limits<float>::quiet_NaN(), 0},
    };
    for (const auto& [seconds, ms] : kTimes) EXPECT_EQ(SecondsToMs(seconds), ms) << seconds;
    // A float would round this to 1'000'000'000, so the integer version must not pass through one.
    EXPECT_EQ(BoundMs(1'000'000'001), 1'000'000'001) << "more digits than a float has";
    EXPECT_EQ(BoundMs(std::numeric_limits<unsigned>::max()), kLongest);
}

TEST(Numbers, ACountBeyondItsLimitIsLoggedOnceForEachSource) {
    TestWorld world;
    world.ClearLogs();
    for (const int count : {-1, 0, 255}) EXPECT_EQ(BoundCount(count, kProjectileLimit, "modest"), count);
    // Three calls exceed the limit, but "greedy" comes twice, so only two entries are logged. The
    // cut itself applies on each call.
    for (const char* source : {"greedy", "greedy", "greedier"})
        EXPECT_EQ(BoundCount(256, kProjectileLimit, source), 255);
    EXPECT_EQ(world.GetLog().size(), 2u);
    EXPECT_TRUE(world.HasLogged("greedy asks for too many projectiles: cut to 255"));
}

}  // namespace
}  // namespace GAME
