/*
 * Gives an item the names of its prefix and suffix from the record of the loot table that picked
 * it. Loading the record sets the weights, so changes to them have to come after it and before
 * GetRandomizerNames. That method rolls once over kCombinations, and the result tells each
 * PickAffix call which kind of list to search. The fixed-weight randomizer then checks a percent
 * chance for each affix, while the other one narrows its lists by level. Parsed lists are shared
 * through the record; weights, chances and level belong to one randomizer.
 */
#include "game/items/loot/LootItemTableRandomizer.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <utility>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/RecordShare.h"
#include "game/items/loot/LootRandomizerTable.h"

namespace GAME {

// The values index the arrays of lists below, so Prefix, Suffix and Broken must stay first, in the
// order of kStems, and None must stay last because its value is the size of the level-based array.
enum class AffixKind : int { Prefix, Suffix, Broken, RarePrefix, RareSuffix, None };

struct AffixCombination {
    RecordKey key;
    int RandomizerWeightModifiers::*weight;
    AffixKind prefix, suffix;
};

namespace {

// In the order in which a roll accumulates their weights.
constexpr AffixCombination kCombinations[] = {
    {"bothPrefixSuffix", &RandomizerWeightModifiers::bothPrefixSuffix, AffixKind::Prefix, AffixKind::Suffix},
    {"prefixOnly", &RandomizerWeightModifiers::prefixOnly, AffixKind::Prefix, AffixKind::None},
    {"suffixOnly", &RandomizerWeightModifiers::suffixOnly, AffixKind::None, AffixKind::Suffix},
    {"brokenOnly", &RandomizerWeightModifiers::brokenOnly, AffixKind::Broken, AffixKind::None},
    {"rareBothPrefixSuffix", &RandomizerWeightModifiers::rareBothPrefixSuffix, AffixKind::RarePrefix,
     AffixKind::RareSuffix},
    {"rarePrefixOnly", &RandomizerWeightModifiers::rarePrefixOnly, AffixKind::RarePrefix, AffixKind::None},
    {"rareSuffixOnly", &RandomizerWeightModifiers::rareSuffixOnly, AffixKind::None, AffixKind::RareSuffix},
    {"rarePrefixNormalSuffix", &RandomizerWeightModifiers::rarePrefixNormalSuffix, AffixKind::RarePrefix,
     AffixKind::Suffix},
    {"normalPrefixRareSuffix", &RandomizerWeightModifiers::normalPrefixRareSuffix, AffixKind::Prefix,
     AffixKind::RareSuffix},
    {"noPrefixNoSuffix", &RandomizerWeightModifiers::noPrefixNoSuffix, AffixKind::None, AffixKind::None},
};
// The leading entries without rare affixes; a fixed-weight table has lists for just these kinds.
constexpr size_t kNumNormalCombinations = 4;
// Leaves out noPrefixNoSuffix, which has to stay last: PickCombination adds its weight to the
// total separately.
constexpr size_t kNumCombinationsWithAffixes = std::size(kCombinations) - 1;

}  // namespace

// --- Combinations ----------------------------------------------------------------------------------------------------

void AffixRandomizer::ReadWeights(const LoadTable& record) {
    for (const AffixCombination& combination : kCombinations) {
        m_weights.*combination.weight = std::max(0, record.GetInt(combination.key));
    }
}

void AffixRandomizer::SetWeightModifiers(const RandomizerWeightModifiers& modifiers) {
    for (const AffixCombination& combination : kCombinations) {
        int& weight = m_weights.*combination.weight;
        // Modifiers are percentages of the weight: 200 with a modifier of 50 becomes 300, and with
        // -100 or less it becomes 0. A weight of 0 stays 0. The 64-bit product keeps large weights
        // from overflowing before the clamp.
        const int64_t modified = weight + int64_t{modifiers.*combination.weight} * weight / 100;
        weight = static_cast<int>(std::clamp<int64_t>(modified, 0, std::numeric_limits<int>::max()));
    }
}

void AffixRandomizer::SetNoBrokenItems(bool asPlainItems) {
    // Moving the weight keeps the total, so the other combinations stay as likely as before;
    // dropping it makes them likelier. With 10 for both affixes, 30 for broken and 60 for plain,
    // both affixes go from 10 in 100 to 10 in 70 when it is dropped.
    if (asPlainItems) m_weights.noPrefixNoSuffix += m_weights.brokenOnly;
    m_weights.brokenOnly = 0;
}

void AffixRandomizer::ForceNormalAffixes() {
    m_weights.bothPrefixSuffix = m_weights.brokenOnly = 100;
    m_weights.noPrefixNoSuffix = m_weights.prefixOnly = m_weights.suffixOnly = 0;
    m_weights.rareBothPrefixSuffix = m_weights.rarePrefixOnly = m_weights.rareSuffixOnly = 0;
}

const AffixCombination* AffixRandomizer::PickCombination(size_t count, RandomUniform& generator) const {
    const auto getWeight = [this](size_t i) { return static_cast<unsigned>(m_weights.*kCombinations[i].weight); };
    auto total = static_cast<unsigned>(m_weights.noPrefixNoSuffix);
    for (size_t i = 0; i < count; ++i) total += getWeight(i);
    const unsigned roll = generator.IGenerate(0, total);
    unsigned sum = 0;
    // With weights 10, 20, 0 and 5, and 65 for no affixes, the total is 100 and the sums run 10,
    // 30, 30, 35. A roll of 30 gives prefixOnly, 31 gives brokenOnly, and from 36 on no sum
    // reaches the roll, which means no affixes.
    for (size_t i = 0; i < count; ++i) {
        sum += getWeight(i);
        if (sum >= roll) return &kCombinations[i];
    }
    return nullptr;
}

// --- For fixed-weight tables -----------------------------------------------------------------------------------------

struct LootItemTableRandomizer::Record {
    explicit Record(const LoadTable& record) {
        for (size_t kind = 0; kind < std::size(kStems); ++kind) {
            constexpr unsigned kNumLists = 15;
            const std::string stem = kStems[kind];
            chances[kind] = record.GetFloat(stem + "Chance");
            lists[kind] = WeightedNames(record, stem + "Name", stem + "Weight", kNumLists);
        }
    }

    static constexpr const char* kStems[] = {"prefixRandomizer", "suffixRandomizer", "brokenRandomizer"};
    std::array<float, 3> chances{};
    WeightedNames lists[3];
};

void LootItemTableRandomizer::LoadFromDatabase(const std::string& recordName) {
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    ReadWeights(record);
    m_record = &GetSharedFromRecord<Record>(record);
    // Copied because OverrideWeightsAndChance changes the chances, which mustn't reach the shared
    // record.
    m_chances = m_record->chances;
}

void LootItemTableRandomizer::OverrideWeightsAndChance() {
    ForceNormalAffixes();
    m_chances.fill(100);
}

// A roll of 0 means both affixes even where they have no weight.
void LootItemTableRandomizer::GetRandomizerNames(std::string& prefix, std::string& suffix,
                                                 RandomUniform& generator) const {
    const AffixCombination* combination = PickCombination(kNumNormalCombinations, generator);
    if (!combination) return;
    PickAffix(combination->prefix, prefix, generator);
    PickAffix(combination->suffix, suffix, generator);
}

// Each affix has its own chance, so a combination of both can still give one or none: with chances
// of 50 and 50, both pass in about a quarter of the cases.
void LootItemTableRandomizer::PickAffix(AffixKind kind, std::string& out, RandomUniform& generator) const {
    if (kind == AffixKind::None || !m_record) return;
    const auto index = static_cast<size_t>(kind);
    const WeightedNames& lists = m_record->lists[index];
    if (lists.GetEntries().empty() || m_chances[index] < generator.FGenerate(0, 100)) return;
    const std::string* list = lists.Pick(generator);
    LootRandomizerTable affixes;
    if (list) affixes.ManualLoad(*list);
    affixes.GetRandomizerName(out, generator);
}

// --- For tables that follow the players' level -----------------------------------------------------------------------

struct LootItemTableRandomizer_Dyn::Record {
    explicit Record(const LoadTable& record) : brokenList(record.GetString("brokenTableName1")) {
        Read(record, "prefixTable", AffixKind::Prefix);
        Read(record, "suffixTable", AffixKind::Suffix);
        Read(record, "rarePrefixTable", AffixKind::RarePrefix);
        Read(record, "rareSuffixTable", AffixKind::RareSuffix);
    }

    void Read(const LoadTable& record, const std::string& stem, AffixKind kind) {
        constexpr unsigned kNumLists = 10;
        for (unsigned i = 1; i <= kNumLists; ++i) {
            LeveledName list(record, stem, i);
            // The numbering ends at the first gap, so lists after it aren't read.
            if (!list.IsPresent()) return;
            lists[static_cast<size_t>(kind)].push_back(std::move(list));
        }
    }

    // A list that doesn't apply at this level passes its weight to the next one that does.
    std::string PickList(AffixKind kind, int level, RandomUniform& generator) const {
        if (kind == AffixKind::Broken) return brokenList;
        WeightedNames candidates;
        unsigned weight = 0;
        // With weights 10, 20 and 30 where only the second list fits the level, that list gets 10
        // + 20 = 30. The weight of the third is lost, since no list follows to take it.
        for (const LeveledName& list : lists[static_cast<size_t>(kind)]) {
            weight += static_cast<unsigned>(list.weight);
            if (list.IsFor(level)) candidates.Add(list.name, std::exchange(weight, 0));
        }
        const std::string* picked = candidates.Pick(generator);
        return picked ? *picked : "";
    }

    // Has a slot for each kind before None; the one for Broken stays empty, as brokenList holds
    // its single name.
    std::vector<LeveledName> lists[static_cast<size_t>(AffixKind::None)];
    std::string brokenList;
};

void LootItemTableRandomizer_Dyn::LoadFromDatabase(const std::string& recordName, int level) {
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    ReadWeights(record);
    m_record = &GetSharedFromRecord<Record>(record);
    m_level = level;
}

void LootItemTableRandomizer_Dyn::GetRandomizerNames(std::string& prefix, std::string& suffix,
                                                     RandomUniform& generator) const {
    const AffixCombination* combination = PickCombination(kNumCombinationsWithAffixes, generator);
    // A roll of 0 selects the first combination whatever its weight, so one with no weight is
    // turned down here.
    if (!combination || m_weights.*combination->weight == 0) return;
    PickAffix(combination->prefix, prefix, generator);
    PickAffix(combination->suffix, suffix, generator);
}

void LootItemTableRandomizer_Dyn::PickAffix(AffixKind kind, std::string& out, RandomUniform& generator) const {
    if (kind == AffixKind::None || !m_record) return;
    const std::string list = m_record->PickList(kind, m_level, generator);
    if (list.empty()) return;
    LootRandomizerTable_Dynamic affixes;
    affixes.ManualLoad(list, m_level);
    affixes.GetRandomizerName(out, generator);
}

}  // namespace GAME
