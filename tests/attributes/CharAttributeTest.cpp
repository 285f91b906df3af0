/*
 * Tests how character attributes get from records to texts and totals: which store takes which
 * keys, how affixes and jitter change values, how stores merge, and how the accumulator sums them
 * up. Many tests load a small record, written in place, and read the store back through Describe.
 * Loading a store is exact as long as it has no generator; the tests that roll in a store set one
 * before Load.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/attributes/character/CharAttributeRows.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "tests/attributes/AttributeTools.h"
#include "tests/attributes/PlainLoading.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;
using Lines = CharAttribute::TextList;

class CharAttributeTest : public testing::Test {
protected:
    // Makes each text its own tag plus the value, so that an expected line names the class and the
    // number at once.
    CharAttributeTest() { SetAttributeTexts(m_world, GetCharAttributeRows()); }

    TestWorld m_world;
};

TEST_F(CharAttributeTest, EachStoreTakesItsClassesOfARecord) {
    const LoadTable record{
        {"characterStrength", 1},          {"characterDexterityModifier", 2},
        {"characterRunSpeed", 3},          {"characterOffensiveAbilityModifier", 4},
        {"characterManaLimitReserve", 5},  {"characterManaLimitReserveReductionModifier", 6},
        {"characterBaseAttackSpeed", 7},   {"characterBaseAttackSpeedTag", "tagFast"},
        {"characterLevelReqReduction", 8}, {"characterStaffDexterityReqReduction", 9},
        {"lootRandomizerJitter", 50},
    };
    const std::wstring strength = L"tagCharAttribute02 1";
    const std::wstring dexterity = L"tagCharAttribute01Modifier 2";
    const std::wstring offense = L"tagCharOffensiveAbilityModifier 4";
    const std::wstring run = L"tagCharRunSpeed 3";
    const std::wstring staff = L"tagCharStaffDexterityReqReduction 9";
    const std::wstring level = L"tagCharLevelReqReduction 8";
    const std::wstring reserve = L"tagCharManaLimitReserve 5";
    const std::wstring reduction = L"tagCharManaLimitReserveReductionModifier 6";

    CharAttributeStore_Bio bio;
    bio.Load(record);
    EXPECT_THAT(Describe(bio), ElementsAre(strength, run));
    // Classes that the record doesn't mention stay in the list without a value, which lets
    // SetBaseValue find them later.
    EXPECT_EQ(bio.GetAttributes().size(), 11u);  // the values that every character has, and the speed

    CharAttributeStore_Equipment weapon, armor;
    weapon.Load(record, nullptr, nullptr, nullptr, false);
    // The speed shows the text of its tag instead of the 7. The record's jitter has no effect, as
    // no generator is set.
    EXPECT_THAT(Describe(weapon), ElementsAre(L"tagFast", strength, dexterity, offense, run, staff, level, reserve));
    armor.Load(record, nullptr, nullptr, nullptr, true);
    EXPECT_THAT(Describe(armor), ElementsAre(strength, dexterity, offense, run, staff, level, reserve));
    CharAttributeStore_EquipmentPenaltyReduction itemReduction;
    itemReduction.Load(record, nullptr, nullptr, nullptr, false);
    EXPECT_THAT(Describe(itemReduction), ElementsAre(reduction));

    CharAttributeStore_Skill skill;
    skill.Load(record, 0);
    EXPECT_THAT(Describe(skill), ElementsAre(strength, dexterity, offense, run, staff, level));
    // Reserves are missing from the skill's main store above; the penalty and its reduction each
    // have a store of their own.
    CharAttributeStore_SkillPenalty skillPenalty;
    skillPenalty.Load(record);
    EXPECT_THAT(Describe(skillPenalty), ElementsAre(reserve));
    CharAttributeStore_SkillPenaltyReduction skillReduction;
    skillReduction.Load(record);
    EXPECT_THAT(Describe(skillReduction), ElementsAre(reduction));

    CharAttributeStore_Min least;
    CharAttributeStore_Max most;
    least.Load(record);
    most.Load(record);
    // Half of 5 is 2.5, cut to 2: 3 to 7. For 1 the spread of 0.5 counts as 1, but the least
    // doesn't fall to 0, so it is 1 to 2. Run speed, staff and level show one number.
    EXPECT_THAT(DescribeRange(least, most),
                ElementsAre(L"tagCharAttribute02 1-2", L"tagCharAttribute01Modifier 1-3",
                            L"tagCharOffensiveAbilityModifier 2-6", run, staff, level, L"tagCharManaLimitReserve 3-7",
                            L"tagCharManaLimitReserveReductionModifier 3-9"));
}

TEST_F(CharAttributeTest, AWeaponWithoutSpeedSaysSo) {
    CharAttributeStore_Equipment weapon, armor;
    // An empty record still gives a weapon its speed attribute, which then tells that no speed is
    // set. Armour gets none even if its record has the key.
    weapon.Load({}, nullptr, nullptr, nullptr, false);
    EXPECT_THAT(Describe(weapon), ElementsAre(L"CharacterAttackSpeedNotSet"));
    armor.Load({{"characterBaseAttackSpeed", 7}}, nullptr, nullptr, nullptr, true);
    EXPECT_THAT(armor.GetAttributes(), IsEmpty());
}

TEST_F(CharAttributeTest, OnlyTheModifierRecordChangesAWeaponsSpeed) {
    const LoadTable affix{{"characterBaseAttackSpeed", 7}};
    CharAttributeVal_BaseAttackSpeed weaponSpeed;
    CharAttribute& speed = weaponSpeed;
    // The loaders of prefixes and suffixes come in two shapes: these take a generator, those in
    // the next loop give the least or the most. None may take the affix's 7.
    for (const auto load : {&CharAttribute::LoadPrefixTable, &CharAttribute::LoadSuffixTable})
        (speed.*load)(affix, 0, nullptr);
    for (const auto load : {&CharAttribute::LoadPrefixTableMin, &CharAttribute::LoadSuffixTableMin,
                            &CharAttribute::LoadPrefixTableMax, &CharAttribute::LoadSuffixTableMax})
        (speed.*load)(affix, 0);
    EXPECT_FALSE(speed.IsNotEmpty());
    speed.LoadModifierTable(affix, 0, nullptr);
    EXPECT_EQ(speed.GetValue(1), 7);
}

TEST_F(CharAttributeTest, TextsOfLevels) {
    CharAttributeStore_Skill skill;
    skill.Load({{"characterStrength", {5, 5, 8}}}, 0);
    EXPECT_THAT(Describe(skill, 0), IsEmpty());
    EXPECT_THAT(Describe(skill, 2), ElementsAre(L"tagCharAttribute02 5"));
    // Level 2 repeats the 5 of level 1, so it is no change. Level 9 lies past the list, takes its
    // last value, 8, and is told even so.
    EXPECT_THAT(Describe(skill, 2, true), IsEmpty());
    EXPECT_THAT(Describe(skill, 9, true), ElementsAre(L"tagCharAttribute02 8"));
    Lines first, second;
    skill.CreateNextText(first, second, 1, 2);
    EXPECT_THAT(second, IsEmpty());
    skill.CreateNextText(first, second, 2, 3);
    EXPECT_THAT(second, ElementsAre(L"tagCharAttribute02 8"));
}

TEST_F(CharAttributeTest, AffixesJitterByTheirOwnRecord) {
    const LoadTable item{{"characterDexterity", 100}, {"characterConstitution", 100}};
    const LoadTable prefix{{"characterStrength", 100}, {"characterConstitution", 10}, {"lootRandomizerJitter", 80}};
    const LoadTable suffix{{"characterStrength", 1000}};

    float least = 2000, most = 0;
    for (unsigned seed = 1; seed < 300; ++seed) {
        RandomUniform generator(seed * 7919);
        CharAttributeStore_Equipment rolled;
        rolled.SetRandomGen(&generator);
        rolled.Load(item, &prefix, &suffix, nullptr, true);
        // Both affixes add to one strength attribute, so three are left. They stand in the order
        // of the classes, not of the records: strength, dexterity, constitution.
        ASSERT_EQ(rolled.GetAttributes().size(), 3u);
        const float strength = rolled.GetAttributes()[0]->GetValue(1);
        least = std::min(least, strength);
        most = std::max(most, strength);
        // The item's record names no jitter, yet its 100 may move by up to 20.
        EXPECT_NEAR(rolled.GetAttributes()[1]->GetValue(1), 100, 20);
        EXPECT_EQ(rolled.GetAttributes()[2]->GetValue(1), 110);  // never jittered
    }
    // 100 by up to 80, beyond the half to which an item's own values are held, and 1000 by 1.
    EXPECT_GE(least, 1019);
    // With the prefix held to 50 percent the sums would lie between 1049 and 1151, so passing both
    // limits shows that the full 80 is used.
    EXPECT_LT(least, 1049);
    EXPECT_GT(most, 1151);
    EXPECT_LE(most, 1181);
}

TEST_F(CharAttributeTest, TheLeastAndTheMostOfAnAffix) {
    const LoadTable affix{{"characterStrength", 40}, {"lootRandomizerJitter", 10}};
    const auto load = [&](void (CharAttribute::*loadAffix)(const LoadTable&, float), float percent) {
        CharAttributeVal_Strength strength;
        (strength.*loadAffix)(affix, percent);
        return strength.GetValue(1);
    };
    // The record's jitter of 10 goes before the 20 that is passed: 40 less 4 is 36, not 32.
    EXPECT_EQ(load(&CharAttribute::LoadPrefixTableMin, 20), 36);
    EXPECT_EQ(load(&CharAttribute::LoadSuffixTableMax, 20), 44);
    // Passing 0 switches the jitter off, even though the record names 10.
    EXPECT_EQ(load(&CharAttribute::LoadModifierTableMax, 0), 40);
}

TEST_F(CharAttributeTest, LoadingOnlyWhatARecordMentionsChangesNothing) {
    const std::vector<std::string> keys{
#define KEY_OF_VAL(name, ...) "character" #name,
#define KEY_OF_MOD(name, ...) "character" #name "Modifier",
        CHAR_ATTRIBUTES(KEY_OF_VAL, KEY_OF_MOD)
#undef KEY_OF_VAL
#undef KEY_OF_MOD
    };
    for (unsigned seed = 1; seed <= 300; ++seed) {
        const MadeUpItem item(seed, keys);
        // Two generators with one seed, as both ways of loading must get the same rolls.
        RandomUniform generator(seed), plainGenerator(seed);
        CharAttributeStore_Equipment store;
        store.SetRandomGen(&generator);
        store.Load(item.GetOwn(), item.Get(1), item.Get(2), item.Get(3), true);
        const CharAttributeStore::AttributeList plain = LoadStatisticsPlainly(item.GetRecords(), plainGenerator);

        // Equal states mean that both ways drew equally often; otherwise later rolls would differ,
        // even if the values here agreed.
        ASSERT_EQ(generator.GetState(), plainGenerator.GetState()) << seed;
        // Has to hold before the loop, which uses one index for both lists.
        ASSERT_EQ(store.GetAttributes().size(), plain.size()) << seed;
        for (size_t i = 0; i < plain.size(); ++i) {
            const CharAttribute& attribute = *store.GetAttributes()[i];
            ASSERT_TRUE(attribute.IsOfSameClass(*plain[i])) << seed;
            // A made-up list has at most three values, so level 4 reads beyond its end.
            for (unsigned level = 1; level <= 4; ++level) {
                ASSERT_EQ(attribute.GetValue(level), plain[i]->GetValue(level)) << seed;
            }
        }
    }
}

TEST_F(CharAttributeTest, ACharactersOwnValuesCanBeSet) {
    CharAttributeStore_Bio bio;
    bio.Load({{"characterLife", {250, 300}}});
    EXPECT_EQ(bio.GetBaseValue(CharAttributeType::Life), 250);
    // Replaces the whole list: level 2 gives 260 below, not 300.
    bio.SetBaseValue(CharAttributeType::Life, 260);
    // Works without a strength in the record, as the store keeps an empty attribute for it.
    bio.SetBaseValue(CharAttributeType::Strength, 50);
    EXPECT_THAT(Describe(bio, 2), ElementsAre(L"tagCharAttribute02 50", L"tagCharAttribute04 260"));

    // Attack speed isn't among the classes of this store, so setting it is logged and reading it
    // gives 0.
    bio.SetBaseValue(CharAttributeType::AttackSpeed, 2);
    EXPECT_TRUE(m_world.HasLogged("CharAttributeStore_Bio: Could not find type (13) to set base values"));
    EXPECT_EQ(bio.GetBaseValue(CharAttributeType::AttackSpeed), 0);
}

TEST_F(CharAttributeTest, MergedStoresAddUpClassByClass) {
    CharAttributeStore_Skill store, other;
    store.Load({{"characterStrength", {10, 20}}, {"characterStrengthModifier", 5}}, 0);
    other.Load({{"characterStrength", {3, 4}}, {"characterLife", 7}}, 0);
    // Adds up classes that both have and moves over those that only the other has. Strength on
    // level 1 becomes 10 + 3 = 13, while level 2 stays at 20.
    store.MergeStore(other);
    EXPECT_THAT(other.GetAttributes(), IsEmpty());
    EXPECT_THAT(Describe(store),
                ElementsAre(L"tagCharAttribute02 13", L"tagCharAttribute02Modifier 5", L"tagCharAttribute04 7"));
    EXPECT_THAT(Describe(store, 2),
                ElementsAre(L"tagCharAttribute02 20", L"tagCharAttribute02Modifier 5", L"tagCharAttribute04 7"));
    // A store merged into itself must keep its attributes, although merging empties the other
    // store.
    store.MergeStore(store);
    EXPECT_EQ(store.GetAttributes().size(), 3u);
}

TEST_F(CharAttributeTest, SpeedsJitterInProportion) {
    CharAttributeVal_RunSpeed speed;
    RandomUniform generator(5);
    for (int i = 0; i < 100; ++i) {
        // Set again each time, or the rolls would pile up. 1.2 by 80 percent gives 0.24 to 2.16,
        // and the limits leave a little room for rounding.
        speed.SetBaseValue(1.2f);
        speed.AddJitter(80, &generator);
        EXPECT_GT(speed.GetValue(1), 0.23f);
        EXPECT_LT(speed.GetValue(1), 2.17f);
    }
    speed.SetBaseValue(1);
    // Leaves a speed as it is: the result is 1 plus 10 percent, not 1.65.
    speed.ScaleAttribute(50);
    speed.MaxJitter(10);
    EXPECT_FLOAT_EQ(speed.GetValue(1), 1.1f);
    // 300 percent would go below 0, where the value is held.
    speed.MinJitter(300);
    EXPECT_EQ(speed.GetValue(1), 0);
}

TEST_F(CharAttributeTest, AnItemsPriceCountsThemByKind) {
    CharAttributeStore_Equipment item;
    item.Load({{"characterStrength", 10},
               {"characterLife", 20},
               {"characterDodgePercent", 5},
               {"characterManaLimitReserve", 50},
               {"characterTotalSpeedModifier", 10},
               {"characterRunSpeedModifier", 3},
               {"characterLifeModifier", 4}},
              nullptr, nullptr, nullptr, true);
    CostInfo_CharacterAttributes cost;
    // The total speed modifier counts twice among the attack speeds, 10 and 10, and once among the
    // other speeds, where the run speed's 3 makes it 13. The mana reserve of 50 shows up in none
    // of the sums checked here.
    item.GetCostInfo(cost);
    const auto expect = [](const CostInfo_CharacterAttributes::Sum& sum, float value, unsigned count) {
        EXPECT_EQ(sum.value, value);
        EXPECT_EQ(sum.count, count);
    };
    expect(cost.primaryAtt, 10, 1);
    expect(cost.secondaryAtt, 20, 1);
    expect(cost.bonus, 5, 1);
    expect(cost.secondaryMod, 4, 1);
    expect(cost.bonusMod, 0, 0);
    expect(cost.attackSpeedMod, 20, 2);
    expect(cost.otherSpeedMod, 13, 2);
}

TEST(CharAttributeAccumulatorTest, PercentagesNeverTurnAValuesSign) {
    struct Case {
        float value, percent, total;
    };
    // The percentage is taken from the value's size, so a bonus brings -20 nearer to 0: 50 percent
    // adds 10 and gives -10. What would cross 0 stops there, as -20 with 200 percent does.
    for (const Case& c : std::initializer_list<Case>{
             {100, 50, 150}, {100, -150, 0}, {-20, 50, -10}, {-20, -50, -30}, {-20, 200, 0}, {0, 80, 0}}) {
        CharAttributeAccumulator sums;
        sums.AddValue(CharAttributeType::Life, c.value);
        sums.AddModifier(CharAttributeType::Life, c.percent);
        EXPECT_FLOAT_EQ(sums.GetValue(CharAttributeType::Life), c.total) << c.value << " and " << c.percent;
    }
}

TEST(CharAttributeAccumulatorTest, SlowResistanceActsOnDebuffs) {
    CharAttributeMod_TotalSpeed slow;
    slow.SetBaseValue(-20);
    CharAttributeAccumulator sums;
    const auto getModifiers = [&] {
        std::vector<float> modifiers;
        for (const CharAttributeType type : {CharAttributeType::TotalSpeed, CharAttributeType::RunSpeed,
                                             CharAttributeType::AttackSpeed, CharAttributeType::SpellCastSpeed}) {
            modifiers.push_back(sums.GetModifier(type));
        }
        return modifiers;
    };
    // Has no effect until SetDefenseModify: the slow is passed on to the three speeds as -20 each,
    // while the total speed itself stays 0.
    sums.GetDefenseAttr().AddDefense(std::make_unique<CombatAttributeAbsDefense>(CombatAttributeType::RunSpeed, 50));
    slow.AddToAccumulator(sums, 1);
    EXPECT_THAT(getModifiers(), ElementsAre(0, -20, -20, -20));

    sums.SetDefenseModify(true);
    // Now the resistance halves the slow for running: -20, -10 and the bonus of 7, which isn't
    // resisted, make -23. The speeds without resistance reach -40.
    slow.AddToAccumulator(sums, 1);
    sums.AddModifier(CharAttributeType::RunSpeed, 7);
    sums.AddModifier(CharAttributeType::Life, -7);
    EXPECT_THAT(getModifiers(), ElementsAre(0, -23, -40, -40));
    EXPECT_EQ(sums.GetModifier(CharAttributeType::Life), -7);

    // Ends the effect of the resistance along with the sums, so the slow counts in full again.
    sums.Clear();
    slow.AddToAccumulator(sums, 1);
    EXPECT_THAT(getModifiers(), ElementsAre(0, -20, -20, -20));
}

TEST(CharAttributeAccumulatorTest, NumbersThatAreNoStatisticAreIgnored) {
    CharAttributeAccumulator sums;
    // What is added under such a number is dropped, and reading it gives 0.
    for (const int number : {-1, 0, 52, 1 << 30}) {
        sums.AddValue(CharAttributeType(number), 5);
        sums.AddModifier(CharAttributeType(number), 5);
        EXPECT_EQ(sums.GetValue(CharAttributeType(number)), 0);
    }
}

}  // namespace GAME
