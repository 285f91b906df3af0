/*
 * Checks how a damage store handles its group chance, its random rolls, and merging and clearing.
 * A small subclass loads a few made-up rows from a record and opens up the chance of the group.
 * Damage is added to an attack again and again while a second generator with the same seed replays
 * the expected draws, so both the chosen types and the number of draws are pinned down.
 */
#include <gtest/gtest.h>

#include "engine/core/Random.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/combat/CombatAttributeAccumulator.h"

using namespace GAME;
using enum CombatAttributeType;

namespace {

// Two rows share the type Physical but have different keys, so type alone doesn't tell attributes
// apart.
constexpr DamageRow kRows[] = {
    DamageRow::Absolute(Fire, "fire", "Fire"),
    DamageRow::Absolute(Cold, "cold", "Cold"),
    DamageRow::Absolute(Physical, "physical", "Physical"),
    DamageRow::Absolute(Physical, "bonusPhysical", "BonusPhysical"),
};
constexpr DamageRow kStoredBurn = DamageRow::OverTime(Fire, "burn", "Burn");
constexpr DamageRow kStoredFireMod = DamageRow::Modifier(Fire, "fire", "FireMod");

// The chance of the group is set by loading, which needs no record here.
class Store : public DamageAttributeStore {
public:
    using DamageAttributeStore::GetGlobalChance;

    explicit Store(const LoadTable& record = {}) {
        for (const DamageRow& row : kRows) Load<DamageAttributeAbs>(row, record);
        Load<DamageAttributeDur>(kStoredBurn, record);
        Load<DamageAttributeAbsMod>(kStoredFireMod, record);
        SetChances(record);
    }

    void SetChances(const LoadTable& base, const LoadTable* prefix = nullptr, const LoadTable* suffix = nullptr,
                    const LoadTable* modifier = nullptr) {
        SetGlobalChance("groupChance", base, prefix, suffix, modifier);
    }

    std::vector<CombatAttributeType> GetTypes() const {
        std::vector<CombatAttributeType> types;
        for (const auto& attribute : GetAttributes()) types.push_back(attribute->GetType());
        return types;
    }

private:
    // Ownership of the attribute passes to AddToStore. A row that the record doesn't mention
    // leaves nothing in the store, which keeps the type lists in the tests short.
    template <class T>
    void Load(const DamageRow& row, const LoadTable& record) {
        auto attribute = std::make_unique<T>(row);
        attribute->LoadFromTable(record);
        DamageAttribute::AddToStore(std::move(attribute), *this, record);
    }
};

std::vector<CombatAttributeType> AddTypes(const Store& store, CombatAttributeAccumulator& attack) {
    // Clear empties the damage but leaves the random generator where it was, so repeated calls
    // continue one sequence of draws.
    attack.Clear();
    store.AddDamageToAccumulator(attack, 1, 1);
    std::vector<CombatAttributeType> types;
    for (const auto& damage : attack.GetDamage()) types.push_back(damage->GetType());
    return types;
}

TEST(DamageAttributeStore, TheLastAffixWithAChanceDecidesForTheFirstLevel) {
    const LoadTable base{{"groupChance", 25}}, prefix{{"groupChance", 40}}, suffix, modifier{{"groupChance", 10}};
    Store store;
    // The suffix is last but has no chance, so the prefix's 40 stands for level 1. Level 2 still
    // reads the base record's 25, and level 0 has no chance at all.
    store.SetChances(base, &prefix, &suffix);
    EXPECT_EQ(store.GetGlobalChance(1), 40);
    EXPECT_EQ(store.GetGlobalChance(2), 25);
    EXPECT_EQ(store.GetGlobalChance(0), 0);
    store.SetChances({{"groupChance", 99}}, nullptr, nullptr, &modifier);
    EXPECT_EQ(store.GetGlobalChance(1), 10);
    EXPECT_EQ(store.GetGlobalChance(2), 25) << "the list of the first load stays";
}

TEST(DamageAttributeStore, OneRollDecidesForTheGroup) {
    const Store store({{"groupChance", 40},
                       {"burnMin", 1},
                       {"burnDurationMin", 1},
                       {"physicalMin", 1},
                       {"physicalGlobal", true},
                       {"fireMin", 1},
                       {"fireChance", 30},
                       {"fireGlobal", true},
                       {"fireXOR", true},
                       {"coldMin", 1},
                       {"coldChance", 70},
                       {"coldGlobal", true},
                       {"coldXOR", true}});
    CombatAttributeAccumulator attack;
    attack.SetSeed(9);
    RandomUniform expected(9);
    int hits = 0, fires = 0;
    for (int i = 0; i < 400; ++i) {
        std::vector<CombatAttributeType> types{Fire};  // the burning, which is in no group
        // The burning is added ahead of the group and uses two draws in every round, whether the
        // group hits or not.
        expected.Next(), expected.Next();
        // A single roll for the whole group. If it fails, no further number is drawn, so a miss
        // costs three draws in all and a hit six.
        if (expected.FGenerate(0, 100) <= 40) {
            ++hits;
            // The physical damage of the group isn't exclusive: it comes with every hit and uses
            // one draw.
            expected.Next();
            // Fire and cold exclude each other and share one roll: up to 30 picks fire, the rest
            // of the 100 goes to cold.
            const bool isFire = expected.FGenerate(0, 100) <= 30;
            // Only the picked one of the two draws for its value.
            expected.Next();
            fires += isFire;
            types.insert(types.end(), {Physical, isFire ? Fire : Cold});
        }
        ASSERT_EQ(AddTypes(store, attack), types);
        ASSERT_EQ(attack.GetRandomGen().GetState(), expected.GetState());
    }
    // Makes sure that both outcomes were really exercised: about 160 hits are likely in 400
    // rounds, and about 48 of them with fire.
    EXPECT_GT(hits, 100);
    EXPECT_GT(fires, 20);
}

TEST(DamageAttributeStore, OnlyModifiersOfTheGroupAreScaled) {
    for (const bool isGlobal : {false, true}) {
        const Store store({{"groupChance", 100}, {"fireModifier", 10}, {"fireGlobal", isGlobal}});
        CombatAttributeAccumulator attack;
        attack.SetSeed(1);
        // The scale of 2 doubles the modifier of 10 to 20 only if it belongs to the group.
        store.AddModifierToAccumulator(attack, 1, 2);
        EXPECT_EQ(attack.GetTotalDamageModifierType(nullptr, Fire, CombatDamageType::Absolute), isGlobal ? 20 : 10);
    }
}

TEST(DamageAttributeStore, TakesInWhatIsOfTheSameClass) {
    Store store({{"fireMin", 5}, {"coldMin", 1}});
    Store other({{"fireMin", 7}, {"burnMin", 9}, {"burnDurationMin", 3}, {"fireModifier", 50}, {"physicalMin", 1}});
    store.MergeStore(other);
    EXPECT_TRUE(other.GetAttributes().empty());
    // The fire damage is merged into the existing entry, and the rest is appended in the order of
    // the other store. The last two entries are the burning and the modifier, both also of type
    // Fire.
    EXPECT_EQ(store.GetTypes(), (std::vector{Fire, Cold, Physical, Fire, Fire}));
    EXPECT_EQ(store.GetAttributes()[0]->GetValueV().Get(1), (ValueRange{12, 12})) << "neither burning nor percent";
}

TEST(DamageAttributeStore, ClearLeavesTheChances) {
    Store store({{"groupChance", 25}, {"fireMin", 5}});
    store.Clear();
    EXPECT_TRUE(store.GetAttributes().empty());
    EXPECT_EQ(store.GetGlobalChance(1), 25);
}

}  // namespace
