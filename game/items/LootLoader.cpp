/*
 * Builds a weighted list of item names from a record and draws one name from it. Load must run
 * before GetLootName, which relies on the entries and their total weight agreeing. The draw fills
 * in the name alone and leaves prefix and suffix as the caller passed them.
 */
#include "game/items/LootLoader.h"

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"

namespace GAME {

namespace {

// As the keys of records name them.
constexpr const char* kLocationNames[] = {"Head",     "Neck",      "Chest",     "Legs",    "Feet",  "Hands",
                                          "LeftHand", "RightHand", "Finger1",   "Finger2", "Misc1", "Misc2",
                                          "Misc3",    "Waist",     "Shoulders", "Medal"};

}  // namespace

void LootLoader::SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) {
    m_parentLevel = parentLevel;
    m_averagePlayerLevel = averagePlayerLevel;
}

void LootLoader::SetNoBrokenItems(bool noBroken) { m_noBrokenItems = noBroken; }
void LootLoader::SetRandomizerWeightModifiers(const RandomizerWeightModifiers& modifiers) {
    m_weightModifiers = modifiers;
}

void LootLoader::Load(const LoadTable& record, Location location, unsigned count, unsigned difficulty) {
    constexpr unsigned kMaxEntries = 6;
    // This returns before the clearing below, so entries of an earlier Load stay in place.
    if (count > kMaxEntries) return;
    m_entries.clear();
    m_totalWeight = 0;
    // The enum value indexes the name table, so both must keep the same order. Neck gives
    // "NeckItem", and entry 1 is then read from "chanceToEquipNeckItem1" and "lootNeckItem1".
    const std::string stem = std::string(kLocationNames[static_cast<int>(location)]) + "Item";
    for (unsigned i = 1; i <= count; ++i) {
        const std::string key = stem + std::to_string(i);
        const int weight = record.GetInt("chanceToEquip" + key);
        std::string name = record.GetString("loot" + key, difficulty, "");
        // Skipped entries add nothing to the total, and the check on the sign comes before the
        // cast to unsigned.
        if (weight <= 0 || name.empty()) continue;
        m_totalWeight += static_cast<unsigned>(weight);
        m_entries.push_back({std::move(name), static_cast<unsigned>(weight)});
    }
}

void LootLoader::GetLootName(std::string& name, std::string&, std::string&, RandomUniform& generator) const {
    // The sum is inclusive, so the first entry owns one roll more than its weight.
    const unsigned roll = generator.Next() % (m_totalWeight + 1);
    // With weights 30 and 70 the roll is 0 to 100: 0 to 30 takes the first entry, 31 to 100 the
    // second. An empty list leaves `name` unchanged.
    unsigned sum = 0;
    for (const Entry& entry : m_entries) {
        sum += entry.weight;
        if (sum < roll) continue;
        name = entry.name;
        return;
    }
}

}  // namespace GAME
