#pragma once

#include <string>
#include <vector>

#include "game/foundation/EquationAlgebra.h"
#include "game/items/loot/LootBase.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

// Items with weights that never change.
class LootItemTable_FixedWeight : public LootBase {
    GAME_CLASS(LootItemTable_FixedWeight)
public:
    void Load(const LoadTable&) override;
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&, int& depth) override;
    void OverrideTest(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&) override;

private:
    const WeightedNames* m_items = &WeightedNames::kNone;  // cached in the record
    size_t m_nextTested = 0;
};

// A table whose weights depend on the level. The record's formulas give the range of item levels that can drop and the
// level with the full weight; from there the weights fall off in a bell curve.
class LootItemTable_DynWeight : public LootBase, public EquationAlgebraResolver {
    GAME_CLASS(LootItemTable_DynWeight)
public:
    void Load(const LoadTable&) override;
    void GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform&, int& depth) override;
    void SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) override;
    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    struct Record;
    struct WeightedItem;

    void ProcessTableData();
    unsigned EvaluateLevel(const EquationAlgebra&) const;
    void SetFreePick();  // every item is valid
    void SetValidItemLevel(unsigned minLevel, unsigned maxLevel);
    void SetDynamicWeights();

    const Record* m_record = nullptr;
    unsigned m_parentLevel = 0, m_averagePlayerLevel = 0;
    int m_gameDifficulty = 0;
    int m_targetLevel = 0;
    bool m_isProcessed = false;
    std::vector<const WeightedItem*> m_validItems;  // the record's items that can drop at these levels
    WeightedNames m_items;                          // the valid items with their weights
};

}  // namespace GAME
