#pragma once

#include <string>
#include <vector>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class LoadTable;
class RandomUniform;

// Names of records with weights, of which one is picked. All loot tables are made of these lists.
class WeightedNames {
public:
    struct Entry {
        std::string name;
        unsigned weight;
    };
    static const WeightedNames kNone;

    WeightedNames() = default;
    // The numbered entries of a record that have a name and a weight above 0: "lootName1" and "lootWeight1", and so on.
    // Where a name is a list, the index selects its entry.
    WeightedNames(const LoadTable&, const std::string& nameKey, const std::string& weightKey, unsigned count,
                  unsigned index = 0);

    void Add(std::string name, unsigned weight);
    const std::vector<Entry>& GetEntries() const { return m_entries; }

    // Null: there is nothing to pick. Saved and sent seeds rely on the number of draws.
    const std::string* Pick(RandomUniform&) const;  // by weight; one draw, or none if the total weight is 0
    // The first entry's weight counts one more; always one draw.
    const std::string* PickInclusive(RandomUniform&) const;

private:
    const std::string* Find(unsigned sum) const;

    std::vector<Entry> m_entries;
    unsigned m_totalWeight = 0;
};

// The list that most tables have: "lootName1" and "lootWeight1" up to number 30.
struct LootNames : WeightedNames {
    explicit LootNames(const LoadTable& record) : WeightedNames(record, "lootName", "lootWeight", 30) {}
};

// One of a record's numbered entries that count only for some levels: "prefixTableName1", "prefixTableWeight1" and so
// on.
struct LeveledName {
    LeveledName(const LoadTable&, const std::string& stem, unsigned number);
    bool IsPresent() const { return weight > 0 && !name.empty(); }
    bool IsFor(int level) const { return minLevel <= level && level <= maxLevel; }

    std::string name;
    int weight;
    int minLevel, maxLevel;
};

// Null if the record is missing or of another class.
const LoadTable* FindRecordOfClass(const std::string& name, const char* className);

}  // namespace GAME
