#pragma once

#include <string>

#include "game/items/RandomizerWeightModifiers.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

// What part of a record's loot is meant. Records name the keys of each.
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

// Picks an item from a weighted list of a record, through all tables that the list leads to. Everybody who rolls loot
// starts here. It lives for one roll.
class LootLoader {
public:
    using Location = LootLocation;

    void SetLevel(unsigned parentLevel, unsigned averagePlayerLevel);
    void SetNoBrokenItems(bool noBroken);  // those that would be broken have no affixes; false: they have others
    void SetRandomizerWeightModifiers(const RandomizerWeightModifiers&);

    // Entries 1 to count, whose names may differ by difficulty.
    void Load(const LoadTable&, Location, unsigned count, unsigned difficulty);  // nothing for more than 6 entries
    void Load(const LoadTable&, const char* nameKey, const char* weightKey, unsigned count, unsigned difficulty);

    // The records of an item and its affixes. What there is none of keeps its text.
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
