/*
 * Resolves a loot roll in two steps: a weighted pick chooses a level table, and the record that it
 * gives for the parent's level is created as another table, which supplies the names. The level,
 * the broken-item request and the weight modifiers must be set before GetLootName, which hands
 * them on to that nested table. The depth counter is shared along the whole chain, so master
 * tables that refer to each other in a circle still come to an end.
 */
#include "game/items/loot/LootMasterTable.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/RecordShare.h"

namespace GAME {

REGISTER_CLASS(LevelTable, Object)
REGISTER_CLASS(LootMasterTable, LootBase)

// --- Levels ----------------------------------------------------------------------------------------------------------

void LevelTable::Load(const LoadTable& record) {
    record.GetIntArray("levels", m_levels);
    record.GetStringArray("records", m_records);
}

std::string LevelTable::GetRecordForLevel(int level) const {
    // With levels 1, 10 and 20, level 15 finds 20 at index 2, so the second record applies. Level
    // 10 gives the same, as a record's own level isn't above it.
    const auto firstAbove = std::ranges::find_if(m_levels, [level](int first) { return first > level; });
    const auto count = static_cast<size_t>(firstAbove - m_levels.begin());
    // The second test covers a record with more levels than records.
    return count > 0 && count <= m_records.size() ? m_records[count - 1] : "";
}

// --- Tables ----------------------------------------------------------------------------------------------------------

void LootMasterTable::Load(const LoadTable& record) { m_levelTables = &GetSharedFromRecord<LootNames>(record); }

void LootMasterTable::SetLevel(unsigned parentLevel, unsigned averagePlayerLevel) {
    m_parentLevel = parentLevel;
    m_averagePlayerLevel = averagePlayerLevel;
}

void LootMasterTable::GetLootName(std::string& name, std::string& prefix, std::string& suffix, RandomUniform& generator,
                                  int& depth) {
    // An exhausted depth is tested before the pick, so it costs no draw and leaves the names
    // unchanged.
    const std::string* levelTable = depth < 1 ? nullptr : m_levelTables->Pick(generator);
    if (!levelTable) return;
    --depth;

    auto* levels = ObjectManager::CreateObjectFromFile<LevelTable>(*levelTable);
    if (!levels)
        return gEngine->Log(kLogFailure, "LootMasterTable: Unable to create LevelTable (%s)", levelTable->c_str());
    // A copy, because the level table is destroyed before the name is used.
    const std::string record = levels->GetRecordForLevel(static_cast<int>(m_parentLevel));
    ObjectManager::DestroyObject(levels);

    auto* table = ObjectManager::CreateObjectFromFile<LootBase>(record);
    if (!table) return gEngine->Log(kLogFailure, "LootMasterTable: Unable to create LootBase (%s)", record.c_str());
    table->SetLevel(m_parentLevel, m_averagePlayerLevel);
    table->SetNoBrokenItems(m_hasNoBrokenRequest, m_noBrokenItems);
    table->SetRandomizerWeightModifiers(m_weightModifiers);
    table->GetLootName(name, prefix, suffix, generator, depth);
    ObjectManager::DestroyObject(table);
}

}  // namespace GAME
