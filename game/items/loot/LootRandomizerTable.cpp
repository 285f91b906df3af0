/*
 * Picks affix names from weighted lists, with or without a filter by item level. The parsed
 * entries are shared through the record: the plain table only points to them, while the dynamic
 * one copies those that fit the level into a list of its own. One of the load methods has to
 * succeed before GetRandomizerName, or the list is empty and the name becomes "".
 */
#include "game/items/loot/LootRandomizerTable.h"

#include "engine/data/LoadTable.h"
#include "game/foundation/RecordShare.h"

namespace GAME {

REGISTER_CLASS(LootRandomizerTable, Object)
REGISTER_CLASS(LootRandomizerTable_Dynamic, Object)

namespace {

constexpr const char* kAffixListClass = "LootRandomizerTable";  // the record class for both table classes

struct AffixNames : WeightedNames {
    explicit AffixNames(const LoadTable& record) : WeightedNames(record, "randomizerName", "randomizerWeight", 70) {}
};

struct LeveledAffixNames {
    explicit LeveledAffixNames(const LoadTable& record) {
        constexpr unsigned kNumEntries = 100;
        // All 100 numbers are tried, so a gap in the numbering doesn't end the list.
        for (unsigned i = 1; i <= kNumEntries; ++i) {
            LeveledName affix(record, "randomizer", i);
            if (affix.IsPresent()) affixes.push_back(std::move(affix));
        }
    }
    std::vector<LeveledName> affixes;
};

// Overwrites the name even if nothing is picked, so no earlier name survives an empty list.
void PickAffixName(const WeightedNames& affixes, std::string& out, RandomUniform& generator) {
    const std::string* name = affixes.PickInclusive(generator);
    out = name ? *name : "";
}

}  // namespace

void LootRandomizerTable::Load(const LoadTable& record) { m_affixes = &GetSharedFromRecord<AffixNames>(record); }

bool LootRandomizerTable::ManualLoad(const std::string& name) {
    const LoadTable* record = FindRecordOfClass(name, kAffixListClass);
    if (record) Load(*record);
    return record;
}

void LootRandomizerTable::GetRandomizerName(std::string& out, RandomUniform& generator) const {
    PickAffixName(*m_affixes, out, generator);
}

void LootRandomizerTable_Dynamic::Load(const LoadTable& record, int level) {
    for (const LeveledName& affix : GetSharedFromRecord<LeveledAffixNames>(record).affixes) {
        // LeveledAffixNames kept only weights above 0, so the cast can't wrap. Entries add to
        // those already in the list.
        if (affix.IsFor(level)) m_affixes.Add(affix.name, static_cast<unsigned>(affix.weight));
    }
}

bool LootRandomizerTable_Dynamic::ManualLoad(const std::string& name, int level) {
    const LoadTable* record = FindRecordOfClass(name, kAffixListClass);
    if (record) Load(*record, level);
    return record;
}

void LootRandomizerTable_Dynamic::GetRandomizerName(std::string& out, RandomUniform& generator) const {
    PickAffixName(m_affixes, out, generator);
}

}  // namespace GAME
