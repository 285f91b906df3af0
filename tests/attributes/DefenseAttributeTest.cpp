/*
 * Checks the defence stores against records written in place: what each store takes from a record,
 * how records and stores merge, and what the result takes off an attack, adds to the totals and
 * weighs in a price. A test loads a LoadTable into a store, then reads its lines of text or passes
 * it to a CombatAttributeAccumulator and reads what comes out. Texts and armour absorption come
 * from the world of the fixture. The last test holds the item store against LoadDefensesPlainly,
 * which tries each class of an item on each record.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/attributes/defense/DefenseAttributeProtection.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/DefenseRows.h"
#include "game/character/Character.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "tests/attributes/AttributeTools.h"
#include "tests/attributes/PlainLoading.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

// No resistance of it counts for more than 80 percent.
class GuardedCharacter : public Character {
public:
    // Only the start of the cap: MaxResist values of a record shift it, so 5 more makes it 85 and
    // 20 less for all resistances makes it 60.
    float GetDefenseAttributeCap() const override { return 80; }
};

class DefenseAttributeTest : public testing::Test {
protected:
    // The absorption of 70 is read back from the totals in the armour test, so both numbers have
    // to change together.
    DefenseAttributeTest() : m_world({.gameEngine = {{"armorDefensiveAbsorption", 70}}}) {
        SetAttributeTexts(m_world, GetDefenseAttributeRows());
        m_world.Text("tagChanceOf", L"%d%%: ");
        m_world.Text("DefenseAbsorptionProtection", L"armour %d");
        // Own armour and added armour have separate texts, the latter with a plus, and each has a
        // second one for a range. The tests tell by the plus which part a value went to.
        m_world.Text("DefenseAbsorptionProtectionR", L"armour %d-%d");
        m_world.Text("DefenseAbsorptionProtectionPlus", L"armour +%d");
        m_world.Text("DefenseAbsorptionProtectionPlusR", L"armour +%d-%d");
    }

    // gtest makes a new fixture for each test and destroys it after the locals of the test body,
    // so the stores of a test live inside this world.
    TestWorld m_world;
};

TEST_F(DefenseAttributeTest, EachStoreTakesItsClassesOfARecord) {
    // The values all differ, so a class that took the value of another key shows in its line.
    const LoadTable record{
        {"defensiveFire", 10},
        {"defensiveFireModifier", 11},
        {"defensiveFireDuration", 12},
        {"defensiveFireDurationModifier", 13},
        {"defensiveFireMaxResist", 14},
        {"defensiveSlowLifeLeach", 15},
        {"defensiveStun", -16},
        {"defensiveConvert", 17},
        {"defensiveReflect", 18},
        {"defensiveBlockAmountModifier", 19},
        {"defensiveBlockModifierChance", 25},
        {"defensivePercentReflectionResistance", 20},
        {"defensiveManaBurn", 21},
        {"lootRandomizerJitter", 50},
    };
    // A line is the tag of the class and its value. The chance of the block amount comes from
    // defensiveBlockModifierChance, not from a key built on its own name.
    const std::wstring block = L"25%: DefenseBlockAmountModifier 19", fire = L"DefenseFire 10",
                       leach = L"DefenseLifeLeach 15", modifier = L"DefenseFireModifier 11",
                       duration = L"DefenseFireDuration 12", durationModifier = L"DefenseFireDurationModifier 13",
                       stun = L"DefenseStunNegative -16", convert = L"DefenseConvert 17",
                       cap = L"DefenseFireMaxResist 14", reflect = L"DefenseReflect 18",
                       reflectResist = L"DefenseReflectResist 20";
    // A value below 0 is written with a tag of its own, so the stun of -16 needs this text besides
    // the usual one.
    m_world.Text("DefenseStunNegative", L"DefenseStunNegative %d");

    DefenseAttributeStore_Equipment item;
    // Without a generator nothing is rolled: the values stay exact although the record asks for a
    // jitter of 50.
    item.Load(record, nullptr, nullptr, nullptr, false, CombatAttributeRegion::Chest);
    // Conversion is missing here, as an item does not take that class. The block amount comes
    // first, while a skill writes it after the caps, so the order of lines belongs to the store
    // and not to the record.
    EXPECT_THAT(Describe(item), ElementsAre(block, fire, leach, modifier, duration, durationModifier, stun, cap,
                                            reflect, reflectResist));
    EXPECT_EQ(item.GetAttributes().size(), 12u);  // with its armour, and a resistance without a text

    DefenseAttributeStore_Skill skill;
    // The -3 must not change a value: the lines are the same as with the item, apart from the
    // conversion and the order.
    skill.Load(record, -3);
    EXPECT_THAT(Describe(skill), ElementsAre(fire, leach, modifier, duration, durationModifier, stun, convert, cap,
                                             block, reflect, reflectResist));

    DefenseAttributeStore_Character character;
    character.Load(record);
    EXPECT_THAT(Describe(character), ElementsAre(fire, stun));
    // This store holds attributes that write nothing: 16 are there and two give a line. The size
    // of the list therefore says nothing about what the record had.
    EXPECT_EQ(character.GetAttributes().size(), 16u);

    DefenseAttributeStore_Min least;
    DefenseAttributeStore_Max most;
    least.Load(record);
    most.Load(record);
    // A range takes its low end from one store and its high end from the other, so both must hold
    // the same classes.
    EXPECT_EQ(least.GetAttributes().size(), most.GetAttributes().size());
    // The jitter of 50 percent spreads each value, and halves go towards the middle: 15 gives 8 to
    // 22, not 7.5 to 22.5. A negative value spreads by its size, from -8 to -24. The cap stays at
    // 14 and the chance at 25 percent, as neither is jittered.
    EXPECT_THAT(
        DescribeRange(least, most),
        ElementsAre(L"DefenseFire 5-15", L"DefenseLifeLeach 8-22", L"DefenseFireModifier 6-16",
                    L"DefenseFireDuration 6-18", L"DefenseFireDurationModifier 7-19", L"DefenseStun -8--24", cap,
                    L"25%: DefenseBlockAmountModifier 10-28", L"DefenseReflect 9-27", L"DefenseReflectResist 10-30"));
}

TEST_F(DefenseAttributeTest, WhatItTakesOffAnAttack) {
    struct Case {
        LoadTable record;
        CombatAttributeType type;
        float damage, duration;  // left of 100 at once, and of 10 seconds
    };
    using enum CombatAttributeType;
    // A modifier raises the resistance by a share of itself: 25 with 100 percent is 50, and 20
    // with 50 percent is 30, which leaves 70. Elemental resistance counts against lightning as
    // well. A resistance to duration leaves the damage alone and shortens the time: 20 doubled is
    // 40 percent, so 10 seconds become 6. The last three cases meet the cap: 95 counts as 80, as
    // 85 with 5 more, and as 60 with 20 less.
    for (const Case& c : std::initializer_list<Case>{
             {{{"defensiveFire", 50}}, Fire, 50, 10},
             {{{"defensiveFire", 50}}, Cold, 100, 10},
             {{{"defensiveFire", 25}, {"defensiveFireModifier", 100}}, Fire, 50, 10},
             {{{"defensiveElementalResistance", 20}, {"defensiveElementalModifier", 50}}, Lightning, 70, 10},
             {{{"defensiveFireDuration", 20}, {"defensiveFireDurationModifier", 100}}, Fire, 100, 6},
             {{{"defensiveFire", 95}}, Fire, 20, 10},
             {{{"defensiveFire", 95}, {"defensiveFireMaxResist", 5}}, Fire, 15, 10},
             {{{"defensiveFire", 95}, {"defensiveAllMaxResist", -20}}, Fire, 40, 10},
         }) {
        GuardedCharacter defender;
        CombatAttributeAccumulator attack;
        // The order matters below, where the damage at once is read at index 0 and the one over
        // time at index 1.
        attack.AddDamage(std::make_unique<CombatAttributeAbsDamage>(c.type, 100.0f, 0.0f, 0.0f));
        attack.AddDamage(std::make_unique<CombatAttributeDurDamage>(c.type, 10.0f, 10.0f, 0u, 0.0f, 0.0f));
        DefenseAttributeStore_Skill store;
        store.Load(c.record, 0);
        // The defences must be in the accumulator before ProcessDefense, and the damage is read
        // only after ExecuteDefense has followed it.
        store.AddToAccumulator(attack, 1);
        attack.ProcessDefense(defender, {}, 0, 0);
        attack.ExecuteDefense();
        float damage = 0, overTime = 0;
        attack.GetDamage()[0]->GetTotalDamage(nullptr, damage, overTime);
        EXPECT_FLOAT_EQ(damage, c.damage);
        EXPECT_FLOAT_EQ(attack.GetDamage()[1]->GetDuration(), c.duration);
    }
}

TEST_F(DefenseAttributeTest, WhatTheCombatManagerReadsFromTheTotals) {
    DefenseAttributeStore_Skill store;
    // One resistance to total speed answers for attack, casting and running speed too, so 30 is
    // expected four times. BlockModifier depends on its chance and stays 0, while the block amount
    // counts with its full 40 in spite of that same chance.
    store.Load({{"defensiveTotalSpeedResistance", 30},
                {"defensiveBlockModifier", 10},
                {"defensiveBlockModifierChance", 0.001f},  // never, so that only what has no chance counts
                {"defensiveBlockAmountModifier", 40},
                {"defensiveReflect", 5},
                {"defensivePercentReflectionResistance", 6}},
               0);
    CombatAttributeAccumulator totals;
    // A fixed seed makes the roll for the chance the same in each run.
    totals.SetSeed(3);
    store.AddToAccumulator(totals, 1);
    using enum CombatAttributeType;
    for (const auto& [type, total] :
         std::initializer_list<std::pair<CombatAttributeType, float>>{{TotalSpeed, 30},
                                                                      {AttackSpeed, 30},
                                                                      {SpellCastSpeed, 30},
                                                                      {RunSpeed, 30},
                                                                      {BlockModifier, 0},
                                                                      {BlockAmountModifier, 40},
                                                                      {Reflect, 5},
                                                                      {PercentReflectionResistance, 6}}) {
        EXPECT_EQ(totals.GetTotalDefenseType(type), total) << static_cast<int>(type);
    }
}

TEST_F(DefenseAttributeTest, RecordsOfAnItemMerge) {
    // Without a generator the affixes add their exact values, so the sums can be compared as text.
    const auto load = [](const LoadTable& own, const LoadTable* prefix, const LoadTable* suffix) {
        DefenseAttributeStore_Equipment item;
        item.Load(own, prefix, suffix, nullptr, false, CombatAttributeRegion::Chest);
        return Describe(item);
    };
    const LoadTable ten{{"defensiveFire", 10}, {"defensiveFireMaxResist", 2}};
    const LoadTable tenByChance{{"defensiveFire", 10}, {"defensiveFireChance", 50}};
    const LoadTable five{{"defensiveFire", 5}, {"defensiveFireMaxResist", 3}};
    const LoadTable levels{{"defensiveFire", {7, 8}}};
    // The same class without a chance adds up: 10 and 5 are 15, and the caps 2 and 3 are 5.
    EXPECT_THAT(load(ten, &five, nullptr), ElementsAre(L"DefenseFire 15", L"DefenseFireMaxResist 5"));
    // A chance of 50 percent cannot be shared with a value that has none, so both stay as lines of
    // their own. The affix shows 7, its first level.
    EXPECT_THAT(load(tenByChance, &levels, nullptr), ElementsAre(L"50%: DefenseFire 10", L"DefenseFire 7"));
    // Affixes merge with each other even where the item has nothing: 7 and 5 are 12. A value of 0,
    // as in the next check, leaves no line.
    EXPECT_THAT(load({}, &levels, &five), ElementsAre(L"DefenseFire 12", L"DefenseFireMaxResist 3"));
    EXPECT_THAT(load({{"defensiveFire", 0}}, nullptr, nullptr), IsEmpty());
}

TEST_F(DefenseAttributeTest, AMergedStoreRaisesOnlyTheSameClass) {
    DefenseAttributeStore_Skill store, other;
    store.Load({{"defensiveFire", 10},
                {"defensiveFireModifier", 10},
                {"defensiveFireDuration", 10},
                {"defensiveFireMaxResist", 10}},
               0);
    other.Load({{"defensiveFire", 5}, {"defensiveCold", 4}}, 0);
    // Merging takes the attributes out of the other store. Fire rises from 10 to 15, its modifier,
    // duration and cap stay at 10, and cold is new, so it goes to the end.
    store.MergeStore(other);
    EXPECT_THAT(other.GetAttributes(), IsEmpty());
    EXPECT_THAT(Describe(store), ElementsAre(L"DefenseFire 15", L"DefenseFireModifier 10", L"DefenseFireDuration 10",
                                             L"DefenseFireMaxResist 10", L"DefenseCold 4"));
}

TEST_F(DefenseAttributeTest, ArmourAddsUpItsRecords) {
    const LoadTable item{{"defensiveProtection", 30}, {"defensiveBonusProtection", 1}};
    const LoadTable prefix{{"defensiveProtection", 100}, {"lootRandomizerJitter", 0}};
    const LoadTable suffix{{"defensiveProtection", -2}, {"defensiveBonusProtection", 2}};
    DefenseAttributeStore_Equipment armor;
    armor.Load(item, &prefix, &suffix, nullptr, true, CombatAttributeRegion::Chest);
    // Only the protection of the item itself is its armour. All else is added: its bonus of 1, 100
    // of the prefix, and -2 and 2 of the suffix make 101.
    EXPECT_THAT(Describe(armor), ElementsAre(L"armour 30", L"armour +101"));
    CombatAttributeAccumulator totals;
    armor.AddToAccumulator(totals, 1);
    EXPECT_EQ(totals.GetTotalDefenseType(CombatAttributeType::Absorption), 70);
    CostInfo_DefenseAttributes cost;
    armor.GetCostInfo(cost);
    // The price takes the 30 of the item alone, without the 101 that were added, and armour counts
    // as one attribute.
    EXPECT_EQ(cost.armor, 30);
    EXPECT_EQ(cost.count, 1);

    // What affixes add is jittered by 20 percent, whatever they say.
    RandomUniform generator(77);
    armor.SetRandomGen(&generator);
    std::set<std::wstring> own, added;
    // With 41 possible values, 2000 loads give each about 49 chances to turn up, and the fixed
    // seed keeps the outcome the same.
    for (int i = 0; i < 2000; ++i) {
        armor.Load(item, &prefix, nullptr, nullptr, true, CombatAttributeRegion::Chest);
        own.insert(Describe(armor)[0]);
        added.insert(Describe(armor)[1]);
    }
    EXPECT_THAT(own, ElementsAre(L"armour 30"));
    // Twenty percent of about 100 is 20 whole steps to either side and the middle, which makes 41
    // different lines. The jitter of 0 in the prefix would leave a single one.
    EXPECT_EQ(added.size(), 41u);

    DefenseAttributeStore_Skill skill;
    // With a skill both kinds are one bonus: 10 and 0 at the first level, 20 and 5 at the second.
    skill.Load({{"defensiveProtection", {10, 20}}, {"defensiveBonusProtection", {0, 5}}}, 0);
    EXPECT_THAT(Describe(skill), ElementsAre(L"armour +10"));
    DefenseAttribute::TextList first, second;
    skill.CreateNextText(first, second, 1, 2);
    // There is no third level, so the second goes on and nothing changes. This call adds no line,
    // and the one from the call before stays alone.
    skill.CreateNextText(first, second, 2, 3);
    EXPECT_THAT(second, ElementsAre(L"armour +25"));
}

TEST_F(DefenseAttributeTest, WeightsInThePriceOfAnItem) {
    DefenseAttributeStore_Equipment item;
    item.Load({{"defensiveFire", 40},
               {"defensiveFireChance", 25},
               {"defensiveReflect", 3},
               {"defensiveFireModifier", 4},
               {"defensiveFireDuration", 5},
               {"defensiveFireDurationModifier", 6},
               {"defensiveFireMaxResist", 7}},
              nullptr, nullptr, nullptr, false, CombatAttributeRegion::Chest);
    CostInfo_DefenseAttributes cost;
    item.GetCostInfo(cost);
    // A chance lowers the weight: 40 at 25 percent is 10, and the 3 of the reflection makes 13.
    EXPECT_EQ(cost.base, 13);
    EXPECT_EQ(cost.mod, 4);
    EXPECT_EQ(cost.baseDuration, 5);
    EXPECT_EQ(cost.modDuration, 6);
    // Fire, reflection, modifier, duration and duration modifier are counted. The cap is neither
    // weighed nor counted.
    EXPECT_EQ(cost.count, 5);
}

TEST_F(DefenseAttributeTest, LoadingOnlyWhatARecordMentionsChangesNothing) {
    // Taken from the list of classes itself, so a new class is covered here without a change. Each
    // gives its key and the key of its chance.
    const std::vector<std::string> keys{
#define KEY_OF(kind, name, family, key, tag) key, key "Chance",
        DEFENSE_ATTRIBUTES(KEY_OF)
#undef KEY_OF
    };
    for (unsigned seed = 1; seed <= 300; ++seed) {
        const MadeUpItem item(seed, keys, 12);
        // Two generators with one seed, one for each way of loading, so that neither disturbs the
        // rolls of the other.
        RandomUniform generator(seed), plainGenerator(seed);
        DefenseAttributeStore_Equipment store;
        store.SetRandomGen(&generator);
        store.Load(item.GetOwn(), item.Get(1), item.Get(2), item.Get(3), false, CombatAttributeRegion::Chest);
        const DefenseAttributeStore::AttributeList plain = LoadDefensesPlainly(item.GetRecords(), plainGenerator);

        // Equal states show that both ways rolled equally often. One roll too many would shift the
        // values of all that is loaded after it.
        ASSERT_EQ(generator.GetState(), plainGenerator.GetState()) << seed;
        // The sizes must be asserted before the loop, which indexes both lists. The armour stands
        // first in the store, hence the 1 that is added.
        ASSERT_EQ(store.GetAttributes().size(), 1 + plain.size()) << seed;  // with the armour
        for (size_t i = 0; i < plain.size(); ++i) {
            const DefenseAttribute& attribute = *store.GetAttributes()[1 + i];
            ASSERT_TRUE(attribute.IsOfSameClass(*plain[i])) << seed;
            ASSERT_EQ(attribute.GetValueV(), plain[i]->GetValueV()) << seed;
            ASSERT_EQ(attribute.GetChance(1), plain[i]->GetChance(1)) << seed;
        }
    }
}

}  // namespace GAME
