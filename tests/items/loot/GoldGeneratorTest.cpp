/*
 * Runs the gold generator many times over and checks the spread of what comes out, since the
 * amount, the split and the chance are random. A generator is loaded from a record, given its
 * levels or chance, and then appends piles to a list; each pile carries its gold in var1 and the
 * player who may see it. Expected extremes are compared exactly where enough runs make them all
 * but certain, and with a margin where they don't.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "game/items/ItemReplicaInfo.h"
#include "game/items/loot/GoldGenerator.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

TEST(GoldGeneratorTest, FallsInPilesThatAddUp) {
    TestWorld world;
    // With both levels at 5, the second row's equations give 50 and 10. One of the two is picked
    // per run and the result is kept within 20 and 1000, so the least is 20 and the most 50. 99.6
    // rounds to 100, and an equation that is empty or can't be parsed gives no gold and no pile.
    const struct {
        const char *amount, *otherAmount;
        int minValue, maxValue, minSplit, maxSplit, minSplitSize;
        unsigned leastAmount, mostAmount;  // both come sooner or later
        size_t leastPiles, mostPiles;
        unsigned smallestPile;
    } cases[] = {
        {"99.6", "", 0, 1000, 0, 0, 0, 100, 100, 1, 1, 100},
        {"generatorLevel * 10", "currentPlayerLevel + 5", 20, 1000, 1, 1, 0, 20, 50, 1, 1, 20},
        {"5", "2000", 0, 3, 1, 1, 0, 3, 3, 1, 1, 3},
        {"100", "", 0, 100, 3, 3, 60, 100, 100, 1, 1, 100},  // too little to split
        {"100", "", 0, 100, 2, 2, 10, 100, 100, 2, 2, 10},
        {"9", "", 0, 100, 1, 50, 0, 9, 9, 1, 9, 1},
        {"", "7", 0, 100, 1, 1, 0, 0, 7, 0, 1, 1},
        {"1 +", "", 0, 100, 1, 1, 0, 0, 0, 0, 0, 0},
    };
    for (const auto& test : cases) {
        const std::string name = std::string(test.amount) + ", " + test.otherAmount;
        world.Record(name, {{"goldAmountEquation", test.amount},
                            {"goldAmountEquation2", test.otherAmount},
                            {"goldValueMin", test.minValue},
                            {"goldValueMax", test.maxValue},
                            {"goldSplitMin", test.minSplit},
                            {"goldSplitMax", test.maxSplit},
                            {"goldSplitSizeMin", test.minSplitSize},
                            {"goldActors", {"coins", "purse"}}});
        // The extremes start at the wrong ends, so the first run replaces them.
        unsigned leastAmount = ~0u, mostAmount = 0;
        size_t leastPiles = 100, mostPiles = 0;
        // Enough runs for both equations of a row, and the fewest and most piles, to turn up.
        for (int i = 0; i < 500; ++i) {
            GoldGenerator generator;
            generator.LoadFromDatabase(name);
            generator.SetGeneratorLevel(5);
            generator.SetPlayerLevel(5);
            std::vector<ItemReplicaInfo> piles;
            generator.RunGenerator(piles, 7);
            unsigned amount = 0;
            for (const ItemReplicaInfo& pile : piles) {
                EXPECT_GE(pile.var1, test.smallestPile) << name;
                EXPECT_EQ(pile.visiblePlayerId, 7u);
                amount += pile.var1;
            }
            leastAmount = std::min(leastAmount, amount);
            mostAmount = std::max(mostAmount, amount);
            leastPiles = std::min(leastPiles, piles.size());
            mostPiles = std::max(mostPiles, piles.size());
        }
        EXPECT_EQ(leastAmount, test.leastAmount) << name;
        EXPECT_EQ(mostAmount, test.mostAmount) << name;
        EXPECT_EQ(leastPiles, test.leastPiles) << name;
        // Nine gold may fall as nine single coins, but too rarely to demand it, so five piles are
        // enough here. The next line still holds the upper limit.
        EXPECT_GE(mostPiles, std::min<size_t>(test.mostPiles, 5)) << name;
        EXPECT_LE(mostPiles, test.mostPiles) << name;
    }
    EXPECT_TRUE(world.HasLogged("-=- GoldGenerator Equation load failure : goldAmountEquation "));
}

TEST(GoldGeneratorTest, WithoutALeastSizeAnyShareIsDrawnButNoPileIsEmpty) {
    TestWorld world;
    // No least size is given, so a share may be drawn as 0.
    world.Record("gold", {{"goldSplitMin", 2}, {"goldSplitMax", 2}});
    GoldGenerator generator;
    generator.LoadFromDatabase("gold");
    std::set<std::vector<unsigned>> splits;
    for (int i = 0; i < 200; ++i) {
        std::vector<unsigned> piles;
        generator.SplitGold(2, piles);
        splits.insert(piles);
    }
    // Two gold split in two gives 1 + 1, or 0 + 2 where the empty share is dropped and one pile of
    // 2 remains. The set must hold both and nothing else, whichever side was empty.
    EXPECT_EQ(splits, (std::set<std::vector<unsigned>>{{1, 1}, {2}}));
}

TEST(GoldGeneratorTest, DropsAtItsChance) {
    TestWorld world;
    world.Record("gold", {{"goldAmountEquation", "5"}, {"goldValueMax", 5}, {"goldActors", "coins"}});
    world.Record("nothing to see", {{"goldAmountEquation", "5"}, {"goldValueMax", 5}});
    // The list is shared by the 1000 runs and each drop of 5 gold adds a single pile, so its size
    // is the number of drops.
    const auto count = [](const char* record, float chance) {
        std::vector<ItemReplicaInfo> piles;
        for (int i = 0; i < 1000; ++i) {
            GoldGenerator generator;
            generator.LoadFromDatabase(record);
            generator.SetChance(chance);
            generator.RunGenerator(piles, 0);
        }
        return static_cast<double>(piles.size());
    };
    // 30 percent of 1000 is 300 with a standard deviation of about 14.5, so the margin is more
    // than three deviations wide.
    EXPECT_NEAR(count("gold", 30), 300, 50);
    EXPECT_EQ(count("gold", 0), 1000) << "without a chance it always drops";
    // Without an actor no pile can be made, and each of the 1000 runs says so in the log.
    EXPECT_EQ(count("nothing to see", 100), 0);
    EXPECT_EQ(world.CountLogged("GoldGenerator:  Unable to resolve gold actor name"), 1000);
}

}  // namespace
}  // namespace GAME
