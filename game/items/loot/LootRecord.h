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
    // The numbered entries of a record that have a name and a weight above 0: "lootName1" and "lootWeight1" to the
    // last. Where a name is a list, the index chooses from it.
    WeightedNames(const LoadTable&, const std::string& nameKey, const std::string& weightKey, unsigned count,
                  unsigned index = 0);

    void Add(std::string name, unsigned weight);
    const std::vector<Entry>& GetEntries() const { return m_entries; }

    // Null: there is nothing to pick. Saved and sent seeds rely on the number of draws.
    const std::string* Pick(RandomUniform&) const;           // by weight, with one draw, or none without weights
    const std::string* PickInclusive(RandomUniform&) const;  // the first owns one roll more; always one draw

private:
    const std::string* Find(unsigned sum) const;

    std::vector<Entry> m_entries;
    unsigned m_totalWeight = 0;
};

// What most tables list: "lootName1" and "lootWeight1" to the 30th.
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

// Null: there is no such record, or it is one of another class.
const LoadTable* FindRecordOfClass(const std::string& name, const char* className);

}  // namespace GAME
