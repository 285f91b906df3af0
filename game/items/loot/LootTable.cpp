/*
 * Rolls an item with its prefix and suffix from a single record. GetLootName picks the item, gives
 * each affix its own chance, and then decides with one more roll which affixes stay. An affix name
 * may itself be a list, which is followed to a final name within a limited depth. The parsed
 * record is shared, and without a successful load GetLootName changes nothing and draws nothing.
 */
#include "game/items/loot/LootTable.h"

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "game/foundation/RecordNumbers.h"
#include "game/foundation/RecordShare.h"
#include "game/items/loot/LootBase.h"
#include "game/items/loot/LootRandomizerTable.h"

namespace GAME {

REGISTER_CLASS(LootTable, Object)

struct LootTable::Affixes {
    Affixes(const LoadTable& record, const std::string& stem)
        : chance(record.GetFloat(stem + "Chance")), names(record, stem + "Name", stem + "Weight", 30) {}

    float chance;  // percent
    WeightedNames names;
};

struct LootTable::Record {
    explicit Record(const LoadTable& record)
        : items(record), prefixes(record, "prefixRandomizer"), suffixes(record, "suffixRandomizer") {
        // The four weights become running totals: 10, 20, 30 and 40 give the bounds 10, 30, 60 and
        // 100. A roll up to 10 then keeps both affixes, up to 30 the prefix, up to 60 the suffix,
        // and above that neither.
        lastBoth = ReadUnsigned(record, "bothPrefixSuffix");
        lastPrefix = lastBoth + ReadUnsigned(record, "prefixOnly");
        lastSuffix = lastPrefix + ReadUnsigned(record, "suffixOnly");
        lastRoll = lastSuffix + ReadUnsigned(record, "noPrefixNoSuffix");
    }

    LootNames items;
    Affixes prefixes, suffixes;
    unsigned lastBoth, lastPrefix, lastSuffix, lastRoll;  // upper bounds of the roll for each affix combination
};

void LootTable::Load(const LoadTable& record) { m_record = &GetSharedFromRecord<Record>(record); }

bool LootTable::ManualLoad(const std::string& name) {
    const LoadTable* record = FindRecordOfClass(name, "LootTable");
    if (record) Load(*record);
    return record;
}

// Both affixes are rolled before it is decided which ones stay.
void LootTable::GetLootName(std::string& name, std::string& prefix, std::string& suffix,
                            RandomUniform& generator) const {
    const std::string* item = m_record ? m_record->items.PickInclusive(generator) : nullptr;
    if (!item) return;
    name = *item;
    GetRandomizerName(m_record->prefixes, prefix, generator);
    GetRandomizerName(m_record->suffixes, suffix, generator);
    const unsigned roll = generator.IGenerate(0, m_record->lastRoll);
    // This has to come first, because such a roll is also within lastPrefix and would lose its
    // suffix below.
    if (roll <= m_record->lastBoth) return;
    if (roll > m_record->lastPrefix) prefix.clear();
    if (roll <= m_record->lastPrefix || roll > m_record->lastSuffix) suffix.clear();
}

void LootTable::GetRandomizerName(const Affixes& affixes, std::string& out, RandomUniform& generator) {
    // The comparison is strict, so a chance of 0 fails even on a draw of 0. A failed chance leaves
    // the string as it was and saves the draw for the name.
    if (!(affixes.chance > generator.FGenerate(0, 100))) return;
    const std::string* name = affixes.names.PickInclusive(generator);
    if (!name) return;
    out = *name;
    ValidateSelectRandomizerRecursive(out, LootBase::kMaxDepth, generator);
}

// A name that isn't another affix list is the affix.
void LootTable::ValidateSelectRandomizerRecursive(std::string& name, int depth, RandomUniform& generator) {
    LootRandomizerTable table;
    // This also ends the search after an empty list, whose pick sets the name to "".
    if (!table.ManualLoad(name)) return;
    table.GetRandomizerName(name, generator);
    // The depth is tested after the pick: a depth of 2 allows three lists, and the last name
    // picked stays even when the limit is reported.
    if (depth > 0) return ValidateSelectRandomizerRecursive(name, depth - 1, generator);
    gEngine->Log(kLogFailure, "Recursion too deep on LootTable (%s)", name.c_str());
}

}  // namespace GAME
