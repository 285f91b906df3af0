#pragma once

#include <string>
#include <vector>

#include "game/items/RandomizerWeightModifiers.h"

namespace GAME {

class LoadTable;
class RandomUniform;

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

// Picks the record of an item from a weighted list. It lives for one roll.
class LootLoader {
public:
    using Location = LootLocation;

    void SetLevel(unsigned parentLevel, unsigned averagePlayerLevel);
    void SetNoBrokenItems(bool noBroken);
    void SetRandomizerWeightModifiers(const RandomizerWeightModifiers&);

    void Load(const LoadTable&, Location, unsigned count, unsigned difficulty);  // nothing for more than 6 entries
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&) const;

private:
    struct Entry {
        std::string name;
        unsigned weight;
    };

    std::vector<Entry> m_entries;
    unsigned m_totalWeight = 0;
    unsigned m_parentLevel = 0, m_averagePlayerLevel = 0;
    bool m_noBrokenItems = false;
    RandomizerWeightModifiers m_weightModifiers;
};

}  // namespace GAME
