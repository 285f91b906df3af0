/*
 * Turns numbered entries of a record into a weighted list and a random number into one of its
 * names. The constructor drops unusable entries, Add keeps the total weight in step with the list,
 * and both picks draw a number up to that total, which Find then locates.
 */
#include "game/items/loot/LootRecord.h"

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/RecordNumbers.h"

namespace GAME {

const WeightedNames WeightedNames::kNone;

WeightedNames::WeightedNames(const LoadTable& record, const std::string& nameKey, const std::string& weightKey,
                             unsigned count, unsigned index) {
    for (unsigned i = 1; i <= count; ++i) {
        const std::string number = std::to_string(i);
        const int weight = record.GetInt(weightKey + number);
        // A negative weight would become a huge one in the cast to unsigned below.
        if (weight <= 0) continue;
        std::string name = record.GetString(nameKey + number, index, "");
        if (!name.empty()) Add(std::move(name), static_cast<unsigned>(weight));
    }
    ReportBeyond(record, nameKey, count);
}

void WeightedNames::Add(std::string name, unsigned weight) {
    m_entries.push_back({std::move(name), weight});
    m_totalWeight += weight;
}

const std::string* WeightedNames::Pick(RandomUniform& generator) const {
    // Starting at 1 keeps the weights exact: with weights 2 and 3, rolls 1 and 2 pick the first
    // entry, 3 to 5 the second.
    return m_totalWeight == 0 ? nullptr : Find(generator.IGenerate(1, m_totalWeight));
}

const std::string* WeightedNames::PickInclusive(RandomUniform& generator) const {
    // With weights 2 and 3, rolls 0 to 2 pick the first entry, so it has 3 chances in 6. An empty
    // list still draws, and Find returns null.
    return Find(generator.IGenerate(0, m_totalWeight));
}

const std::string* WeightedNames::Find(unsigned sum) const {
    unsigned runningTotal = 0;
    for (const Entry& entry : m_entries) {
        runningTotal += entry.weight;
        if (runningTotal >= sum) return &entry.name;
    }
    return nullptr;
}

LeveledName::LeveledName(const LoadTable& record, const std::string& stem, unsigned number)
    : name(record.GetString(stem + "Name" + std::to_string(number))),
      weight(record.GetInt(stem + "Weight" + std::to_string(number))),
      minLevel(record.GetInt(stem + "LevelMin" + std::to_string(number))),
      maxLevel(record.GetInt(stem + "LevelMax" + std::to_string(number))) {}

const LoadTable* FindRecordOfClass(const std::string& name, const char* className) {
    const LoadTable* record = name.empty() ? nullptr : ObjectManager::LoadTableFile(name);
    // The class name must match exactly; a derived class doesn't count.
    return record && record->GetString("Class") == className ? record : nullptr;
}

}  // namespace GAME
