#pragma once

#include <string>
#include <vector>

#include "game/items/loot/LootBase.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

// Which record serves from which level on.
class LevelTable : public Object {
    GAME_CLASS(LevelTable)
public:
    void Load(const LoadTable&) override;
    std::string GetRecordForLevel(int level) const;  // "" below the first

private:
    std::vector<int> m_levels;  // ascending
    std::vector<std::string> m_records;
};

// Leads to other tables, each for its levels, so that one record serves from the first to the last hour of the game.
class LootMasterTable : public LootBase {
    GAME_CLASS(LootMasterTable)
public:
    void Load(const LoadTable&) override;
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&, int& depth) override;
    void SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) override;

private:
    const WeightedNames* m_levelTables = &WeightedNames::kNone;  // the record's
    unsigned m_parentLevel = 0, m_averagePlayerLevel = 0;
};

}  // namespace GAME
