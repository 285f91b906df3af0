#pragma once

#include <array>
#include <string>

#include "game/items/RandomizerWeightModifiers.h"

namespace GAME {

class LoadTable;
class RandomUniform;
enum class AffixKind : int;
struct AffixCombination;

// Chooses the affixes of an item that a loot table has picked, from the record of that table: first which combination,
// then a list for each affix, then one of the list. It lives for one item.
class AffixRandomizer {
public:
    void SetWeightModifiers(const RandomizerWeightModifiers&);
    void SetNoBrokenItems(bool asPlainItems);  // what would be broken has no affixes; false: it has others

protected:
    void ReadWeights(const LoadTable&);
    void ForceNormalAffixes();
    const AffixCombination* PickCombination(size_t count, RandomUniform&) const;  // of the first so many; null: none

    RandomizerWeightModifiers m_weights;  // the weights themselves, which have the same names
};

// That of tables with fixed weights. Each kind of affix has a chance of its own, too.
class LootItemTableRandomizer : public AffixRandomizer {
public:
    void LoadFromDatabase(const std::string& record);
    void OverrideWeightsAndChance();  // every item has a prefix and a suffix, or is broken
    void GetRandomizerNames(std::string& prefix, std::string& suffix, RandomUniform&) const;

private:
    struct Record;
    void PickAffix(AffixKind, std::string& out, RandomUniform&) const;

    const Record* m_record = nullptr;
    std::array<float, 3> m_chances{};  // percent
};

// That of tables that follow the players' level. Each list of affixes has the levels at which it counts.
class LootItemTableRandomizer_Dyn : public AffixRandomizer {
public:
    void LoadFromDatabase(const std::string& record, int level);
    void OverrideWeightsAndChance() { ForceNormalAffixes(); }
    void GetRandomizerNames(std::string& prefix, std::string& suffix, RandomUniform&) const;

private:
    struct Record;
    void PickAffix(AffixKind, std::string& out, RandomUniform&) const;

    const Record* m_record = nullptr;
    int m_level = 0;
};

}  // namespace GAME
