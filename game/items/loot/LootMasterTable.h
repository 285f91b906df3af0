#pragma once

#include <string>
#include <vector>

#include "game/items/loot/LootBase.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

// Maps levels to records: each record applies from its level upward.
class LevelTable : public Object {
    GAME_CLASS(LevelTable)
public:
    void Load(const LoadTable&) override;
    std::string GetRecordForLevel(int level) const;  // "" below the first

private:
    std::vector<int> m_levels;  // ascending
    std::vector<std::string> m_records;
};

// Refers to other tables by level, so that one record can serve for the whole game.
class LootMasterTable : public LootBase {
    GAME_CLASS(LootMasterTable)
public:
    void Load(const LoadTable&) override;
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&, int& depth) override;
    void SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) override;

private:
    const WeightedNames* m_levelTables = &WeightedNames::kNone;  // cached in the record
    unsigned m_parentLevel = 0, m_averagePlayerLevel = 0;
};

}  // namespace GAME
