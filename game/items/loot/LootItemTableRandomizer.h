#pragma once

#include <array>
#include <string>

#include "game/items/RandomizerWeightModifiers.h"

namespace GAME {

class LoadTable;
class RandomUniform;
enum class AffixKind : int;
struct AffixCombination;

// Chooses the affixes of an item that a loot table has picked, from that table's record: first the combination, then a
// list for each affix, then an entry of that list. It lives for one item.
class AffixRandomizer {
public:
    void SetWeightModifiers(const RandomizerWeightModifiers&);
    // True: broken items become plain ones; false: their weight is just dropped.
    void SetNoBrokenItems(bool asPlainItems);

protected:
    void ReadWeights(const LoadTable&);
    void ForceNormalAffixes();
    const AffixCombination* PickCombination(size_t count, RandomUniform&) const;  // among the first `count`; null: none

    RandomizerWeightModifiers m_weights;  // reuses the modifiers' struct for the weights themselves
};

// The randomizer of fixed-weight tables. Each kind of affix also has a chance of its own.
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

// The randomizer of tables that follow the players' level. Each list of affixes applies to a range of levels.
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
