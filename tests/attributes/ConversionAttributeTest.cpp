/*
 * Checks how rules that turn one damage type into another are loaded, applied to an attack and
 * described to the player. Records built in memory are read by a skill or equipment store; a
 * skill's rules then pass into an accumulator, which rewrites the damage entries of an attack.
 * Where values are rolled, a second generator with the same seed supplies the expected numbers, so
 * it has to draw in the same order as the store.
 */
#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <utility>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "tests/TestWorld.h"

using namespace GAME;
using enum CombatAttributeType;

namespace {

// Percentages are listed by level, starting at level 1, and the last one also serves all higher
// levels.
LoadTable Rule(const char* from, const char* to, std::vector<RecordValue> percentages, float jitter = 0) {
    return LoadTable(std::vector<LoadTable::Entry>{{"conversionInType", from},
                                                   {"conversionOutType", to},
                                                   {"conversionPercentage", std::move(percentages)},
                                                   {"lootRandomizerJitter", jitter}});
}

// What each type deals; as a negative number what it deals over time.
using Damages = std::map<CombatAttributeType, float>;

// Each record gets its own store, because loading a skill store again replaces its rules; the
// accumulator is where the rules of several records meet.
Damages Convert(CombatAttributeAccumulator& attack, const std::vector<LoadTable>& rules) {
    ConversionAttributeAccumulator conversions;
    for (const LoadTable& record : rules) {
        ConversionAttributeStore_Skill store;
        store.Load(record, 0);
        store.AddToAccumulator(conversions, 1, 1);
    }
    conversions.Apply(attack);
    // Applying uses the rules up, so the accumulator is empty afterwards.
    EXPECT_TRUE(conversions.GetData().empty());
    Damages damages;
    for (const auto& damage : attack.GetDamage()) {
        float absolute = 0, overTime = 0;
        damage->GetTotalDamage(nullptr, absolute, overTime);
        // Entries of one type are summed. An entry of zero would still create a key here, so the
        // caller's size check also proves that a fully converted type has left the attack.
        damages[damage->GetType()] += absolute - overTime;
    }
    return damages;
}

TEST(ConversionAttribute, MovesShares) {
    struct Case {
        const char* what;
        CombatAttributeType type;
        bool overTime;
        // Shares of one source that exceed 100% are scaled down: 60 and 60 of 100 cold become 60 /
        // 120, so 50 each. A group as output splits its share evenly: 60 of 100 fire gives 20 to
        // each element, and fire ends with 40 + 20 = 60.
        std::vector<LoadTable> rules;
        // The amounts needn't add up to 100: a share turned into something that has no damage
        // class, or into an unknown type, is lost, so 40% of 100 fire leaves 60.
        Damages expected;
    };
    // clang-format off
    const Case cases[] = {
        {"a share", Physical, false, {Rule("Physical", "Fire", {30})}, {{Physical, 70}, {Fire, 30}}},
        {"a weapon's damage", PhysicalPierce, false, {Rule("Physical", "Pierce", {25})}, {{PhysicalPierce, 75}, {Pierce, 25}}},
        {"more than there is", Cold, false, {Rule("Cold", "Fire", {60}), Rule("Cold", "Chaos", {60})}, {{Fire, 50}, {Chaos, 50}}},
        {"all but for rounding", Cold, false, {Rule("Cold", "Fire", {33}), Rule("Cold", "Chaos", {67})}, {{Fire, 33}, {Chaos, 67}}},
        {"a group into a group", Fire, false, {Rule("Elemental", "Elemental", {60})}, {{Cold, 20}, {Fire, 60}, {Lightning, 20}}},
        {"no class for it", Fire, false, {Rule("Fire", "Stun", {40})}, {{Fire, 60}}},
        {"a removal", Fire, false, {Rule("Fire", "Ashes", {40})}, {{Fire, 60}}},
        {"never twice", Cold, false, {Rule("Cold", "Fire", {100}), Rule("Fire", "Chaos", {100})}, {{Fire, 100}}},
        {"over time", Physical, true, {Rule("Physical", "Fire", {30})}, {{Physical, -70}, {Fire, -30}}},
        {"not over time", Physical, true, {Rule("Physical", "Chaos", {30})}, {{Physical, -100}}},
    };
    // clang-format on
    for (const Case& test : cases) {
        CombatAttributeAccumulator attack;
        if (test.overTime) {
            attack.AddDamage(std::make_unique<CombatAttributeDurDamage>(test.type, 100, 3, 0, 100, 100));
        } else if (test.type == PhysicalPierce) {
            // The constructor takes no type, yet the entry counts as PhysicalPierce, and rules for
            // Physical act on it.
            attack.AddDamage(std::make_unique<CombatAttributeDamage_BasePhysical>(100, 10, 100, 100));
        } else {
            attack.AddDamage(std::make_unique<CombatAttributeAbsDamage>(test.type, 100, 100, 100));
        }
        const Damages damages = Convert(attack, test.rules);
        // Sizes come first because the loop below visits expected types only and would miss a
        // leftover, such as a trace of cold after 33% and 67% were taken in float arithmetic.
        ASSERT_EQ(damages.size(), test.expected.size()) << test.what;
        for (const auto& [type, amount] : test.expected) {
            ASSERT_TRUE(damages.contains(type)) << test.what;
            EXPECT_NEAR(damages.at(type), amount, 0.001f) << test.what;
        }
    }
}

TEST(ConversionAttribute, ModifiersAreSharedOutToo) {
    CombatAttributeAccumulator attack;
    attack.AddDamage(std::make_unique<CombatAttributeAbsDamage>(Physical, 100, 100, 100));
    attack.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(Physical, 50));
    // Has to run before the conversion, so that the entry already carries its modifier of 50 when
    // it is split.
    attack.ModifyDamage();
    Convert(attack, {Rule("Physical", "Fire", {40})});
    float value, min, max, modifier, pierceRatio;
    // The converted part is appended behind what is left of the physical damage. It takes 40% of
    // both numbers: 100 becomes 40 and 50 becomes 20.
    attack.GetDamage()[1]->GetValues(value, min, max, modifier, pierceRatio);
    EXPECT_FLOAT_EQ(value, 40);
    EXPECT_FLOAT_EQ(modifier, 20);
}

TEST(ConversionAttribute, LoadsOnlyWholeRules) {
    ConversionAttributeStore_Skill store;
    // A rule is dropped if its percentages are all zero or absent, or if its input type is
    // unknown. An unknown output type is accepted and means removal.
    for (const LoadTable& record : {Rule("Fire", "Cold", {0}), Rule("Fire", "Cold", {}), Rule("Ashes", "Cold", {10})}) {
        store.Load(record, 0);
        EXPECT_TRUE(store.GetRules().empty());
    }
    // One percentage above zero is enough to keep the rule, even if level 1 has none.
    store.Load(Rule("Fire", "Cold", {0, 10}), 0);
    ASSERT_EQ(store.GetRules().size(), 1u);
    const ConversionAttribute& rule = store.GetRules()[0];
    EXPECT_EQ(rule.GetPercentage(1), 0);
    EXPECT_EQ(rule.GetPercentage(7), 10);
    EXPECT_EQ(rule.GetPercentage(0), 10) << "level 0 shows the last entry";
}

TEST(ConversionAttribute, AnItemRollsItsRecordsInOrderAndAddsUpEqualRules) {
    RandomUniform generator(4), expected(4);
    const LoadTable base = Rule("Fire", "Cold", {50}), prefix = Rule("Fire", "Cold", {40}, 50),
                    suffix = Rule("Fire", "Chaos", {10}), modifier = Rule("Fire", "Cold", {30});
    ConversionAttributeStore_Equipment store;
    store.SetRandomGen(&generator);
    store.Load(base, &prefix, &suffix, &modifier);
    // The base record is rolled by 20% either way although its jitter is 0, giving 40 to 60; the
    // prefix's jitter of 50 gives 20 to 60.
    const float first = 50 * (0.8f + 0.4f * expected.FGenerate(0, 1));
    const float second = 40 * (0.5f + 1.0f * expected.FGenerate(0, 1));
    EXPECT_EQ(generator.GetState(), expected.GetState()) << "rules without jitter draw nothing";
    ASSERT_EQ(store.GetRules().size(), 2u);
    // The cap of 100 applies after each addition. Rolls of 50 and 40 make 90, and the modifier's
    // 30 then stops at 100 instead of reaching 120.
    EXPECT_NEAR(store.GetRules()[0].GetPercentage(1), std::min(std::min(first + second, 100.0f) + 30, 100.0f), 0.001f);
    EXPECT_EQ(store.GetRules()[1].GetOutputType(), Chaos);

    CostInfo_ConversionAttributes cost;
    store.GetCostInfo(cost);
    EXPECT_EQ(cost.count, 2u);
}

TEST(ConversionAttribute, TellsWhatItTurnsIntoWhat) {
    TestWorld world;
    world.Text("tagDamageConversion", L"%.0f%% %s to %s");
    world.Text("tagDamageRemoval", L"%.0f%% less %s");
    world.Text("tagConversionFire", L"Fire");
    world.Text("tagConversionStun", L"Stun");
    std::vector<std::wstring> lines;
    ConversionAttributeStore_Skill store;
    store.Load(Rule("Fire", "Stun", {10, 20}), 0);
    store.CreateText(lines, 1);
    store.CreateNextText(lines, 1, 2);
    // Loading again replaces the first rule, otherwise its line would show up once more. An
    // unknown output gives the removal text, which names the input only.
    store.Load(Rule("Fire", "Nothing", {5}), 0);
    store.CreateText(lines, 1);
    EXPECT_EQ(lines, (std::vector<std::wstring>{L"10% Fire to Stun", L"20% Fire to Stun", L"5% less Fire"}));

    // Of a set, by the number of its pieces.
    lines.clear();
    store.Load(Rule("Fire", "Stun", {0, 30, 30, 40}), 0);
    // One piece gives 0% and no line, two give 30%, three change nothing, four give 40%, and five
    // stay at the last entry.
    for (const unsigned pieces : {1, 2, 3, 4, 5}) store.CreateText(lines, pieces, /*changesOnly=*/true);
    EXPECT_EQ(lines, (std::vector<std::wstring>{L"30% Fire to Stun", L"40% Fire to Stun"}));
}

}  // namespace
