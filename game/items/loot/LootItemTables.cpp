/*
 * Implements two kinds of loot table that pick an item by weight and then let a randomizer, loaded
 * from the same record, add the affixes. One draws straight from the weights in its record. The
 * other computes its weights once, at the first GetLootName: formulas give the level range and the
 * target level, the range selects the valid items, and the distance to the target scales their
 * weights. Its levels must therefore be set before that call. Parsed records are shared, while the
 * computed items and weights belong to the table object.
 */
#include "game/items/loot/LootItemTables.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/Formulas.h"
#include "game/foundation/RecordNumbers.h"
#include "game/foundation/RecordShare.h"
#include "game/items/loot/LootItemTableRandomizer.h"

namespace GAME {

REGISTER_CLASS(LootItemTable_FixedWeight, LootBase)
REGISTER_CLASS(LootItemTable_DynWeight, LootBase)

// --- Fixed weights ---------------------------------------------------------------------------------------------------

void LootItemTable_FixedWeight::Load(const LoadTable& record) { m_items = &GetSharedFromRecord<LootNames>(record); }

void LootItemTable_FixedWeight::GetLootName(std::string& name, std::string& prefix, std::string& suffix,
                                            RandomUniform& generator, int&) {
    const std::string* item = m_items->Pick(generator);
    if (!item) return;
    name = *item;
    LootItemTableRandomizer randomizer;
    randomizer.LoadFromDatabase(GetObjectName());
    // Comes after the load, which would overwrite weights changed before it.
    SetUpRandomizer(randomizer);
    randomizer.GetRandomizerNames(prefix, suffix, generator);
}

// Goes through the entries in turn, whatever their weights: with three of them, calls take 0, 1, 2
// and then 0 again. The empty check also keeps the modulo from dividing by zero.
void LootItemTable_FixedWeight::OverrideTest(std::string& name, std::string& prefix, std::string& suffix,
                                             RandomUniform& generator) {
    if (m_items->GetEntries().empty()) return;
    name = m_items->GetEntries()[m_nextTested].name;
    LootItemTableRandomizer randomizer;
    randomizer.LoadFromDatabase(GetObjectName());
    randomizer.OverrideWeightsAndChance();
    randomizer.GetRandomizerNames(prefix, suffix, generator);
    m_nextTested = (m_nextTested + 1) % m_items->GetEntries().size();
}

// --- Weights by level ------------------------------------------------------------------------------------------------

struct LootItemTable_DynWeight::WeightedItem {
    std::string name;
    unsigned level;
    unsigned weight;
};

struct LootItemTable_DynWeight::Record {
    explicit Record(const LoadTable& record) : areLevelsUnlimited(record.GetBool("disableLevelLimits")) {
        constexpr unsigned kNumItems = 70;
        for (unsigned i = 1; i <= kNumItems; ++i) {
            const std::string number = std::to_string(i);
            const std::string name = ReadNumbered(record, "lootName", i);
            const int weight = record.GetInt("lootWeight" + number);
            // A missing weight ends the list, which is reported only if a further name would be
            // lost: with no weight for item 3 but a name for item 4, just items 1 and 2 are kept.
            if (!name.empty() && weight <= 0 && !record.GetString("lootName" + std::to_string(i + 1)).empty())
                ReportMistake(record.GetName(), "without a weight for \"lootName" + number + "\" it ends there");
            if (name.empty() || weight <= 0) break;
            const int level = ObjectManager::GetLoadTable(name).GetInt("itemLevel");
            items.push_back({name, static_cast<unsigned>(level), static_cast<unsigned>(weight)});
        }
        ReportBeyond(record, "lootName", kNumItems);
        record.GetFloatArray("bellSlope", bellSlope);
        constexpr const char* kFailure = "-=- LootItemTable_DynWeight:: Equation  load failure : {name} ";
        minLevel = LoadFormula(record, "minItemLevelEquation", kFailure);
        maxLevel = LoadFormula(record, "maxItemLevelEquation", kFailure);
        targetLevel = LoadFormula(record, "targetLevelEquation", kFailure);
        // Without a slope SetDynamicWeights adds no items, and without either limit GetLootName
        // doesn't pick, even if the level limits are disabled. A missing target formula isn't
        // reported here; it makes the target level 0.
        for (const char* key : {"bellSlope", "minItemLevelEquation", "maxItemLevelEquation"}) {
            if (!record.HasKey(std::string_view(key)))
                ReportMistake(record.GetName(), "without \"" + std::string(key) + "\" it never gives an item");
        }
    }

    std::vector<WeightedItem> items;
    std::vector<float> bellSlope;  // percent of its weight that an item has, by distance from the target level
    EquationAlgebra minLevel, maxLevel, targetLevel;
    bool areLevelsUnlimited;
};

void LootItemTable_DynWeight::Load(const LoadTable& record) { m_record = &GetSharedFromRecord<Record>(record); }

// Has no effect on the weights once ProcessTableData has run, because the formulas are evaluated
// just once.
void LootItemTable_DynWeight::SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) {
    m_parentLevel = parentLevel;
    m_averagePlayerLevel = averagePlayerLevel;
}

bool LootItemTable_DynWeight::ResolveEquationVariable(const char* name, float& value) const {
    using Table = LootItemTable_DynWeight;
    // The names that use this are accepted but stand for 1: averagePlayerLevel + numberOfPlayers
    // at level 20 gives 21.
    constexpr auto getOne = [](const Table&) { return 1.0f; };
    static const EquationVariables<Table> variables{
        {"minPlayerLevel", getOne},
        {"maxPlayerLevel", getOne},
        {"numberOfPlayers", getOne},
        {"gameDifficulty", [](const Table& table) { return static_cast<float>(table.m_gameDifficulty); }},
        {"parentLevel", [](const Table& table) { return static_cast<float>(table.m_parentLevel); }},
        {"averagePlayerLevel", [](const Table& table) { return static_cast<float>(table.m_averagePlayerLevel); }},
    };
    return variables.Resolve(*this, name, value);
}

void LootItemTable_DynWeight::GetLootName(std::string& name, std::string& prefix, std::string& suffix,
                                          RandomUniform& generator, int&) {
    if (!m_record) return;
    ProcessTableData();
    const bool hasLimits = !m_record->minLevel.IsEmpty() && !m_record->maxLevel.IsEmpty();
    // Without a pick, the name stays as it was, but the affixes are still rolled.
    if (const std::string* item = hasLimits ? m_items.Pick(generator) : nullptr) name = *item;
    LootItemTableRandomizer_Dyn randomizer;
    randomizer.LoadFromDatabase(GetObjectName(), m_targetLevel);
    SetUpRandomizer(randomizer);
    randomizer.GetRandomizerNames(prefix, suffix, generator);
}

void LootItemTable_DynWeight::ProcessTableData() {
    if (m_isProcessed) return;
    // A second run would append the valid items and their weights again.
    m_isProcessed = true;
    // The formulas can read the difficulty, so it must be set before they are evaluated.
    m_gameDifficulty = gEngine->GetGameInfo()->GetDifficulty();
    m_targetLevel = static_cast<int>(EvaluateLevel(m_record->targetLevel));
    const unsigned minLevel = EvaluateLevel(m_record->minLevel), maxLevel = EvaluateLevel(m_record->maxLevel);
    if (m_record->areLevelsUnlimited) {
        SetFreePick();
    } else {
        SetValidItemLevel(minLevel, maxLevel);
    }
    SetDynamicWeights();
}

unsigned LootItemTable_DynWeight::EvaluateLevel(const EquationAlgebra& formula) const {
    // A formula that exists gives at least 1, and 0 stands for an absent one. The added 0.5 rounds
    // to the nearest level: 12.6 becomes 13.1 and then 13.
    return formula.IsEmpty() ? 0 : ToUnsigned(std::max(formula.Evaluate(*this), 1.0f) + 0.5f);
}

void LootItemTable_DynWeight::SetFreePick() {
    for (const WeightedItem& item : m_record->items) m_validItems.push_back(&item);
}

// If no item is in the range, the best item below it is used.
void LootItemTable_DynWeight::SetValidItemLevel(unsigned minLevel, unsigned maxLevel) {
    const WeightedItem* best = nullptr;
    for (const WeightedItem& item : m_record->items) {
        if (minLevel <= item.level && item.level <= maxLevel) m_validItems.push_back(&item);
        // Keeps the highest level below the range, the first such item on a tie; an item of level
        // 0 never qualifies. With levels 5, 12 and 18 and a range of 20 to 30, it is the one of
        // level 18.
        if (item.level < minLevel && item.level > (best ? best->level : 0)) best = &item;
    }
    if (m_validItems.empty() && best) m_validItems.push_back(best);
}

// An item farther from the target level than the slope list reaches keeps its full weight.
void LootItemTable_DynWeight::SetDynamicWeights() {
    const std::vector<float>& slope = m_record->bellSlope;
    if (slope.empty()) return;
    for (const WeightedItem* item : m_validItems) {
        const float distance = std::fabs(static_cast<float>(item->level) - static_cast<float>(m_targetLevel));
        const unsigned index = ToUnsigned(distance);
        // With a slope of 100, 80, 50 and a target of 20, an item of level 22 and weight 200 gets
        // 50 * 200 / 100 = 100. One of level 25 is past the list and keeps 200. The division drops
        // fractions, so 50 percent of a weight of 1 is 0.
        const unsigned weight = index < slope.size() ? ToUnsigned(slope[index]) * item->weight / 100 : item->weight;
        m_items.Add(item->name, weight);
    }
}

}  // namespace GAME
