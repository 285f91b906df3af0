/*
 * Reads the settings for each kind of item, monster and chest from a record and answers look-ups
 * by kind, race or pair of masteries. `Load` builds the record's keys from word tables and stores
 * the values in arrays indexed by the enums, so the tables must keep the enums' order. The
 * look-ups check their ranges and answer an unknown kind with an empty value or null. Class tags
 * don't come from `Load` but are set one by one.
 */
#include "game/core/RecordNames.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "game/foundation/RecordWords.h"

namespace GAME {
namespace {

// Indexed by ItemClassification. Gold and scrolls are recognised by their class, not by a word.
constexpr const char* kItemWords[] = {"Common", "Magical", "Rare",  "Epic",     "Legendary",       "Broken", "Potion",
                                      "",       "Relic",   "Quest", "Artifact", "ArtifactFormula", "",       "Lore"};
// Serves chests as well, because both classifications number the same five words in the same
// order.
constexpr const char* kMonsterWords[] = {"Common", "Champion", "Hero", "Boss", "Quest"};

struct WeightKey {
    const char* name;
    int RandomizerWeightModifiers::*field;
};
// These are only the beginnings of the keys. The kind is appended, which gives
// "prefixOnlyModifierHero" for a monster and "prefixOnlyModifierChestHero" for a chest.
constexpr WeightKey kWeightKeys[] = {
    {"noPrefixNoSuffixModifier", &RandomizerWeightModifiers::noPrefixNoSuffix},
    {"bothPrefixSuffixModifier", &RandomizerWeightModifiers::bothPrefixSuffix},
    {"prefixOnlyModifier", &RandomizerWeightModifiers::prefixOnly},
    {"suffixOnlyModifier", &RandomizerWeightModifiers::suffixOnly},
    {"brokenOnlyModifier", &RandomizerWeightModifiers::brokenOnly},
    {"rareBothPrefixSuffixModifier", &RandomizerWeightModifiers::rareBothPrefixSuffix},
    {"rarePrefixOnlyModifier", &RandomizerWeightModifiers::rarePrefixOnly},
    {"rareSuffixOnlyModifier", &RandomizerWeightModifiers::rareSuffixOnly},
    {"rarePrefixNormalSuffixModifier", &RandomizerWeightModifiers::rarePrefixNormalSuffix},
    {"normalPrefixRareSuffixModifier", &RandomizerWeightModifiers::normalPrefixRareSuffix},
};

// A classification's keys begin with its word, first letter in lower case: "artifactFormulaItemColor".
std::string MakeKey(const char* word, const char* rest) {
    std::string key = std::string(word) + rest;
    key[0] = ToLowerAscii(key[0]);
    return key;
}

// Returns nothing if the record has none of the keys, which keeps "not set" apart from weights
// that are set to zero. One key is enough for a result.
std::optional<RandomizerWeightModifiers> ReadLootModifiers(const LoadTable& record, const std::string& kind) {
    RandomizerWeightModifiers modifiers;
    bool isNamed = false;
    for (const WeightKey& key : kWeightKeys) {
        const std::string name = key.name + kind;
        isNamed |= record.HasKey(name);
        modifiers.*key.field = record.GetInt(name);
    }
    if (!isNamed) return {};
    return modifiers;
}

// A range-checked look-up: the kind comes from data or from a peer, and may be any number.
template <class Entry, size_t N, class Kind>
const Entry* Find(const std::array<Entry, N>& entries, Kind kind) {
    // A negative kind becomes a huge index in this conversion, so the single comparison below
    // rejects it too.
    const size_t index = static_cast<size_t>(kind);
    return index < N ? &entries[index] : nullptr;
}

// Returns a copy, so that an unknown kind can be answered with a default value.
template <class Entry, size_t N, class Kind>
Entry Get(const std::array<Entry, N>& entries, Kind kind) {
    const Entry* entry = Find(entries, kind);
    return entry ? *entry : Entry();
}

}  // namespace

void RecordNames::Load(const LoadTable& record) {
    for (size_t i = 0; i < kNumItemKinds; ++i) {
        // Without this, a kind that has no word would read the key "itemColor", which belongs to
        // no classification.
        if (!*kItemWords[i]) continue;
        m_itemColors[i] = FromUtf8(record.GetString(MakeKey(kItemWords[i], "ItemColor")));
        m_itemSparkles[i] = record.GetString(MakeKey(kItemWords[i], "ItemSparkle"));
    }
    for (size_t i = 0; i < kNumMonsterKinds; ++i) {
        m_monsterColors[i] = FromUtf8(record.GetString(MakeKey(kMonsterWords[i], "MonsterColor")));
        m_monsterLoot[i] = ReadLootModifiers(record, kMonsterWords[i]);
        m_chestLoot[i] = ReadLootModifiers(record, std::string("Chest") + kMonsterWords[i]);
    }
    // The three arrays belong together by position: the tags of race 2 are at index 2 of the other
    // two. Their lengths may differ, which `FindRaceTag` allows for.
    record.GetStringArray("monsterRaces", m_races);
    record.GetStringArray("monsterRaceTagsSingular", m_raceTagsSingular);
    record.GetStringArray("monsterRaceTagsPlural", m_raceTagsPlural);
}

ItemClassification RecordNames::FindItemClassification(const std::string& word) {
    return ReadWord<ItemClassification>(word, kItemWords);
}

MonsterClassification RecordNames::FindMonsterClassification(const std::string& word) {
    return ReadWord<MonsterClassification>(word, kMonsterWords);
}

std::wstring RecordNames::GetItemColor(ItemClassification kind) const { return Get(m_itemColors, kind); }
std::string RecordNames::GetItemSparkle(ItemClassification kind) const { return Get(m_itemSparkles, kind); }
std::wstring RecordNames::GetMonsterColor(MonsterClassification kind) const { return Get(m_monsterColors, kind); }

// Null either for a kind out of range or for one whose keys the record doesn't have. The pointer
// leads into this object, and loading again may change what it points to.
const RandomizerWeightModifiers* RecordNames::GetMonsterLoot(MonsterClassification kind) const {
    const auto* entry = Find(m_monsterLoot, kind);
    return entry && *entry ? &**entry : nullptr;
}

const RandomizerWeightModifiers* RecordNames::GetChestLoot(ChestClassification kind) const {
    const auto* entry = Find(m_chestLoot, kind);
    return entry && *entry ? &**entry : nullptr;
}

std::string RecordNames::FindRaceTag(const std::string& race, const std::vector<std::string>& tags) const {
    const auto found =
        std::ranges::find_if(m_races, [&](const std::string& other) { return PathStringEqualsNoCase(race, other); });
    const size_t index = static_cast<size_t>(found - m_races.begin());
    // Both tests are needed. An unknown race gives an index equal to the number of races, which a
    // longer tag list would still accept; a known race at index 2 has no tag if the list holds
    // only two.
    return found != m_races.end() && index < tags.size() ? tags[index] : "noTagUnknownRace";
}

void RecordNames::SetClassTag(unsigned a, unsigned b, const std::string& tag) {
    // Sorting makes the order of the masteries irrelevant: 5 and 2 are stored at [2][5], as are 2
    // and 5. It also means that checking the higher one covers both; a pair out of range is
    // ignored.
    const auto [lower, higher] = std::minmax(a, b);
    if (higher < kNumMasteries) m_classTags[lower][higher] = tag;
}

std::string RecordNames::GetClassTag(unsigned a, unsigned b) const {
    // Has to sort the pair as `SetClassTag` does, or tags would be looked up in the unused half of
    // the table. Out of range gives an empty tag.
    const auto [lower, higher] = std::minmax(a, b);
    return higher < kNumMasteries ? m_classTags[lower][higher] : std::string();
}

}  // namespace GAME
