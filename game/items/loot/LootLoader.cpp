/*
 * Picks a name from a weighted list in a record and follows it through loot tables until it names
 * an item. Load fills the list, and the setters merely store what GetLootName passes to the table
 * it creates, so they all come before it. A name that gives no LootBase object is tried as a
 * LootTable instead.
 */
#include "game/items/loot/LootLoader.h"

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/items/loot/LootBase.h"
#include "game/items/loot/LootTable.h"

namespace GAME {

namespace {

// As spelled in record keys.
constexpr const char* kLocationNames[] = {"Head",     "Neck",      "Chest",     "Legs",    "Feet",  "Hands",
                                          "LeftHand", "RightHand", "Finger1",   "Finger2", "Misc1", "Misc2",
                                          "Misc3",    "Waist",     "Shoulders", "Medal"};

}  // namespace

void LootLoader::SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) {
    m_parentLevel = parentLevel;
    m_averagePlayerLevel = averagePlayerLevel;
}

// Two flags, so that a request for false differs from no request at all.
void LootLoader::SetNoBrokenItems(bool noBroken) {
    m_hasNoBrokenRequest = true;
    m_noBrokenItems = noBroken;
}

void LootLoader::SetRandomizerWeightModifiers(const RandomizerWeightModifiers& modifiers) {
    m_weightModifiers = modifiers;
}

void LootLoader::Load(const LoadTable& record, Location location, unsigned count, unsigned difficulty) {
    constexpr unsigned kMaxEntries = 6;
    // Too large a count leaves the names of an earlier load in place.
    if (count > kMaxEntries) return;
    // The array must follow the order of Location's values; its entry Chest gives the keys
    // lootChestItem and chanceToEquipChestItem.
    const std::string key = std::string(kLocationNames[static_cast<int>(location)]) + "Item";
    m_names = WeightedNames(record, "loot" + key, "chanceToEquip" + key, count, difficulty);
}

void LootLoader::Load(const LoadTable& record, const char* nameKey, const char* weightKey, unsigned count,
                      unsigned difficulty) {
    m_names = WeightedNames(record, nameKey, weightKey, count, difficulty);
}

void LootLoader::GetLootName(std::string& name, std::string& prefix, std::string& suffix,
                             RandomUniform& generator) const {
    // If nothing is picked, the name that the caller passed in is tried as a table.
    if (const std::string* picked = m_names.PickInclusive(generator)) name = *picked;
    LootBase* table = LootBase::CreateFromFile(name);
    if (!table) return ValidateSelectLootRecursive(name, prefix, suffix, LootBase::kMaxDepth, generator);
    table->SetNoBrokenItems(m_hasNoBrokenRequest, m_noBrokenItems);
    table->SetRandomizerWeightModifiers(m_weightModifiers);
    // Must precede GetLootName, where a level-based table evaluates its formulas for good.
    table->SetLevel(m_parentLevel, m_averagePlayerLevel);
    int depth = LootBase::kMaxDepth;
    table->GetLootName(name, prefix, suffix, generator, depth);
    ObjectManager::DestroyObject(table);
}

// A name that isn't another table is the item.
void LootLoader::ValidateSelectLootRecursive(std::string& name, std::string& prefix, std::string& suffix, int depth,
                                             RandomUniform& generator) {
    LootTable table;
    if (!table.ManualLoad(name)) return;
    table.GetLootName(name, prefix, suffix, generator);
    // With a depth of 2, tables are read at 2, 1 and 0. The third one ends with the log line, and
    // the strings keep what it gave.
    if (depth > 0) return ValidateSelectLootRecursive(name, prefix, suffix, depth - 1, generator);
    gEngine->Log(kLogFailure, "Recursion too deep on LootLoader prefix (%s) or suffix (%s)", prefix.c_str(),
                 suffix.c_str());
}

}  // namespace GAME
