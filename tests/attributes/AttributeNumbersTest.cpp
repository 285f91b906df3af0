/*
 * Pins down the arithmetic by which attribute values are rolled, bounded, scaled and read by
 * level. Rolls draw from a generator with a fixed seed, and its state is compared to tell how many
 * draws a call made. One draw more or less would change the rolls after it.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <set>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "game/attributes/AttributeNumbers.h"

namespace GAME {

using testing::Each;
using testing::ElementsAre;

// 40 by 10 percent spreads by 4, in steps of 1: 36 to 44. A spread below 1 counts as 1, so 3 by 20
// percent (0.6) gives 2 to 4, and even 0 percent moves 5 to 4 or 6.
TEST(AttributeNumbersTest, JitterMovesByWholeNumbers) {
    struct Case {
        float value, percent;
        std::set<float> results;
    };
    for (const Case& c : std::initializer_list<Case>{
             {40, 10, {36, 37, 38, 39, 40, 41, 42, 43, 44}},
             {-40, 10, {-44, -43, -42, -41, -40, -39, -38, -37, -36}},
             {3, 20, {2, 3, 4}},
             {0.5f, 20, {0.5f, 1.5f}},  // never nearer to 0 than 1, unless it was before
             {1, 50, {1, 2}},
             {5, 0, {4, 5, 6}},
         }) {
        RandomUniform generator(7);
        std::set<float> results;
        for (int i = 0; i < 500; ++i) results.insert(AttributeNumbers::Jitter(c.value, c.percent, generator));
        EXPECT_EQ(results, c.results) << c.value << " by " << c.percent;
    }
}

TEST(AttributeNumbersTest, OnlyWhatIsThereDraws) {
    RandomUniform generator(7);
    const unsigned before = generator.GetState();
    EXPECT_EQ(AttributeNumbers::Jitter(0, 20, generator), 0);
    // The list form leaves its values alone at 0 percent, whereas the single form above moves them
    // even then.
    std::vector<float> values{10, 20};
    AttributeNumbers::Jitter(values, 0, &generator);
    AttributeNumbers::Jitter(values, -5, &generator);
    AttributeNumbers::Jitter(values, std::numeric_limits<float>::quiet_NaN(), &generator);
    AttributeNumbers::Jitter(values, 20, nullptr);
    EXPECT_EQ(generator.GetState(), before);
    EXPECT_THAT(values, ElementsAre(10, 20));

    // The 0 in the middle takes no draw, so three values move the state by two steps.
    values = {10, 0, 20};
    AttributeNumbers::Jitter(values, 20, &generator);
    RandomUniform twoSteps;
    twoSteps.SetState(before);
    twoSteps.Next();
    twoSteps.Next();
    EXPECT_EQ(generator.GetState(), twoSteps.GetState());
    EXPECT_EQ(values[1], 0);
}

TEST(AttributeNumbersTest, BoundsAndScale) {
    struct Case {
        float value, percent, least, most, scaled;
    };
    // Least and most are measured from 0, so for -10 the most is -12. Fractions are cut: 25
    // percent of 10 counts as 2, and 12.5 becomes 12.
    for (const Case& c : std::initializer_list<Case>{
             {100, 20, 80, 120, 120},
             {1, 20, 1, 2, 1},
             {-10, 20, -8, -12, -12},
             {10, 25, 8, 12, 12},
             {0, 50, 0, 0, 0},
         }) {
        EXPECT_EQ(AttributeNumbers::MinJitter(c.value, c.percent), c.least) << c.value;
        EXPECT_EQ(AttributeNumbers::MaxJitter(c.value, c.percent), c.most) << c.value;
        EXPECT_EQ(AttributeNumbers::Scale(c.value, c.percent), c.scaled) << c.value;
    }
    std::vector<float> values{100, 200};
    // Without that limit 100 would fall to 20.
    AttributeNumbers::MinJitter(values, 80);  // as 50
    EXPECT_THAT(values, ElementsAre(50, 100));
}

TEST(AttributeNumbersTest, HugeNumbersStayNumbers) {
    RandomUniform generator(7);
    std::vector<float> values{1e30f, -1e30f, 4e9f, std::numeric_limits<float>::infinity()};
    AttributeNumbers::Jitter(values, 50, &generator);
    AttributeNumbers::Scale(values, 1e30f);
    EXPECT_THAT(values, Each(testing::Not(testing::IsNan())));
}

TEST(AttributeNumbersTest, ListsByLevel) {
    const LoadTable record{{"none", 0}, {"zeros", {0, 0}}, {"growing", {5, 5, 8}}};
    std::vector<float> values;
    AttributeNumbers::ReadLevels(record, "none", values);
    EXPECT_TRUE(values.empty());
    AttributeNumbers::ReadLevels(record, "zeros", values);
    EXPECT_EQ(values.size(), 2u);
    // Replaces the zeros read before, or levels 1 and 2 would give 0 below.
    AttributeNumbers::ReadLevels(record, "growing", values);

    std::vector<float> all;
    std::vector<bool> repeats, pairRepeats;
    // Two numbers to a level: (1, 2), then (1, 3), so level 2 differs in the second number alone.
    const std::vector<float> pairs{1, 2, 1, 3}, one{4};
    // Level 0 has no value, and 7 takes the last one, 8. Level 2 repeats the 5 of level 1; level 7
    // lies past the end and counts as no repeat.
    for (const unsigned level : {0, 1, 2, 3, 7}) {
        all.push_back(AttributeNumbers::GetValue(values, level));
        repeats.push_back(AttributeNumbers::RepeatsLevel(level, {{values}, {one}}));
        pairRepeats.push_back(AttributeNumbers::RepeatsLevel(level, {{pairs, 2}, {values}}));
    }
    EXPECT_THAT(all, ElementsAre(0, 5, 5, 8, 8));
    EXPECT_THAT(repeats, ElementsAre(false, false, true, false, false));
    EXPECT_THAT(pairRepeats, ElementsAre(false, false, false, false, false));
}

}  // namespace GAME
