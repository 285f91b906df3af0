/*
 * Loads the same made-up items on two threads at once and compares the state in which each leaves
 * its random generators. For an item, the four equipment stores draw from one generator in a fixed
 * order, so its last state depends on the rolls of them all. A thread that saw other rows for a
 * record would roll differently and end in another state.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Random.h"
#include "game/attributes/RecordRows.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/combat/CombatTypes.h"
#include "tests/attributes/AttributeTools.h"

namespace GAME {

// What two threads ask of one record for the first time is worked out once, as with loot that is made beside the frame.
TEST(RecordRowsTest, ItemsLoadOnTwoThreadsAtOnce) {
    TestWorld world;
    const std::vector<std::string> keys{"characterStrength", "characterLife",      "defensiveFire",
                                        "defensiveStun",     "retaliationFireMin", "retaliationSlowFireModifier",
                                        "offensiveFireMin",  "offensiveStunMin"};
    constexpr unsigned kItems = 200;
    // Both threads read these same records. The pointers keep each item at its address while the
    // vector grows.
    std::vector<std::unique_ptr<MadeUpItem>> items;
    for (unsigned seed = 1; seed <= kItems; ++seed) items.push_back(std::make_unique<MadeUpItem>(seed, keys));

    const auto rollAll = [&] {
        std::vector<unsigned> states;
        for (const auto& item : items) {
            // Local to the thread and the item, so that the records are all that the threads
            // share.
            RandomUniform generator(5);
            CharAttributeStore_Equipment statistics;
            DamageAttributeStore_Equipment damage;
            RetaliationAttributeStore_Equipment retaliation;
            DefenseAttributeStore_Equipment defenses;
            statistics.SetRandomGen(&generator);
            damage.SetRandomGen(&generator);
            retaliation.SetRandomGen(&generator);
            defenses.SetRandomGen(&generator);
            const auto [own, prefix, suffix, modifier] = item->GetRecords();
            statistics.Load(*own, prefix, suffix, modifier, true);
            damage.Load(*own, prefix, suffix, modifier, true);
            retaliation.Load(*own, prefix, suffix, modifier, true);
            defenses.Load(*own, prefix, suffix, modifier, true, CombatAttributeRegion::Chest);
            states.push_back(generator.GetState());
        }
        return states;
    };
    std::vector<unsigned> besides;
    std::thread worker([&] { besides = rollAll(); });
    // Has to run between the start and the join, or the two would not overlap. No item may be
    // loaded before, as its records would then no longer be new to both.
    const std::vector<unsigned> here = rollAll();
    worker.join();
    // Compared only after the join, since the worker writes its list until then.
    EXPECT_EQ(here, besides);
}

}  // namespace GAME
