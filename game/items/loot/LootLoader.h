#pragma once

#include <string>

#include "game/items/RandomizerWeightModifiers.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

// A part of a record's loot. Each has its own keys in the record.
enum class LootLocation : int {
    Head = 0,
    Neck = 1,
    Chest = 2,
    Legs = 3,
    Feet = 4,
    Hands = 5,
    LeftHand = 6,
    RightHand = 7,
    Finger1 = 8,
    Finger2 = 9,
    Misc1 = 10,
    Misc2 = 11,
    Misc3 = 12,
    Waist = 13,
    Shoulders = 14,
    Medal = 15,
};

// Picks an item from a weighted list in a record, following any tables that the list refers to. All loot rolls start
// here. It lives for one roll.
class LootLoader {
public:
    using Location = LootLocation;

    void SetLevel(unsigned parentLevel, unsigned averagePlayerLevel);
    void SetNoBrokenItems(bool noBroken);  // true: broken items become plain ones; false: their weight is just dropped
    void SetRandomizerWeightModifiers(const RandomizerWeightModifiers&);

    // Entries 1 to count, whose names may differ by difficulty.
    void Load(const LoadTable&, Location, unsigned count, unsigned difficulty);  // does nothing if count exceeds 6
    void Load(const LoadTable&, const char* nameKey, const char* weightKey, unsigned count, unsigned difficulty);

    // Picks the records of an item and its affixes. A string for which nothing is picked stays unchanged.
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&) const;
    // Follows a name through `LootTable` records, at most `depth` beyond the first.
    static void ValidateSelectLootRecursive(std::string& name, std::string& prefix, std::string& suffix, int depth,
                                            RandomUniform&);

private:
    WeightedNames m_names;
    unsigned m_parentLevel = 0, m_averagePlayerLevel = 0;
    bool m_hasNoBrokenRequest = false, m_noBrokenItems = true;
    RandomizerWeightModifiers m_weightModifiers;
};

}  // namespace GAME
