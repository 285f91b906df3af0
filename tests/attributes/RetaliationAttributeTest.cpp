/*
 * Checks what strikes back at an attacker: which classes each store takes from a record, how
 * records and stores merge, and what damage and effects come out. A test loads a store, lets it
 * add damage and then modifiers to a CombatAttributeAccumulator, and reads the damage from there.
 * Attributes of the global group are kept apart from the plain ones, which are the ones
 * GetAttributes gives. The last test holds the item store against LoadRetaliationPlainly, which
 * tries each class on each record.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/attributes/defense/RetaliationRows.h"
#include "game/character/Character.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/combat/CombatManager.h"
#include "tests/attributes/AttributeTools.h"
#include "tests/attributes/PlainLoading.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;
using enum CombatAttributeType;

class RetaliationAttributeTest : public testing::Test {
protected:
    RetaliationAttributeTest() {
        // Numbers are put in as finished text, so a line takes %s and the formats below turn the
        // values into that text. Times end in s, by which the stun can be told from a damage.
        SetAttributeTexts(m_world, GetRetaliationAttributeRows(), L" %s", L" %s-%s");
        m_world.Text("DamageSingleFormat", L"%d");
        m_world.Text("DamageRangeFormat", L"%d-%d");
        for (const char* tag : {"RetaliationFixedSingleFormatTime", "RetaliationFixedSingleFormatSecond",
                                "RetaliationFixedRangeFormatTime"}) {
            m_world.Text(tag, L"%d s");
        }
    }

    // The lines of what stands outside the group.
    static std::vector<std::wstring> DescribePlain(const DamageAttributeStore& store) {
        // The first list is dropped and only the second is returned.
        std::vector<std::wstring> first, second;
        for (const auto& attribute : store.GetAttributes()) attribute->CreateText(first, second, 1, false, false);
        return second;
    }

    TestWorld m_world;
};

TEST_F(RetaliationAttributeTest, EachStoreTakesItsClassesOfARecord) {
    // Three entries give no line: cold over time has no duration, cold at once is 0, and life
    // belongs to the group.
    const LoadTable record{
        {"retaliationFireMin", 10},      {"retaliationFireMax", 20},
        {"retaliationFireModifier", 30}, {"retaliationSlowFireModifier", 40},
        {"retaliationElementalMin", 50}, {"retaliationStunMin", 2},
        {"retaliationStunModifier", 60}, {"retaliationTotalDamageModifier", 70},
        {"retaliationSlowColdMin", 5},  // without a duration
        {"retaliationColdMin", 0},       {"retaliationLifeMin", 80},
        {"retaliationLifeGlobal", true}, {"lootRandomizerJitter", 50},
    };
    const std::wstring fire = L"RetaliationFire 10-20", elemental = L"RetaliationElemental 50",
                       total = L"tagRetaliationModifierTotalDamage 70", fireModifier = L"RetaliationModifierFire 30",
                       burnModifier = L"RetaliationDurationModifierFire 40", stun = L"RetaliationStun 2 s",
                       stunModifier = L"RetaliationModifierStun 60";
    RetaliationAttributeStore_Equipment item;
    // No generator is set, so the jitter of 50 leaves the values exact.
    item.Load(record, nullptr, nullptr, nullptr, false);
    EXPECT_THAT(DescribePlain(item),
                ElementsAre(fire, elemental, total, fireModifier, burnModifier, stun, stunModifier));
    RetaliationAttributeStore_Skill skill;
    // Neither the -1 nor the kind of store makes a difference to these lines.
    skill.Load(record, -1);
    EXPECT_EQ(DescribePlain(skill), DescribePlain(item));

    RetaliationAttributeStore_Min least;
    RetaliationAttributeStore_Max most;
    least.Load(record);
    most.Load(record);
    // Half of each value, with both ends of a range lowered: 10 to 20 becomes 5 to 10.
    EXPECT_THAT(DescribePlain(least), ElementsAre(L"RetaliationFire 5-10", L"RetaliationElemental 25",
                                                  L"tagRetaliationModifierTotalDamage 35",
                                                  L"RetaliationModifierFire 15", L"RetaliationDurationModifierFire 20",
                                                  L"RetaliationStun 1 s", L"RetaliationModifierStun 30"));
    ASSERT_EQ(most.GetAttributes().size(), 7u);
    // The upper store raises both ends by half, so 10 to 20 becomes 15 to 30.
    EXPECT_EQ(most.GetAttributes()[0]->GetValueV().Get(1), (ValueRange{15, 30}));
}

// Every formula of the character would make a damage 1000.
TEST_F(RetaliationAttributeTest, ItsDamageNeverGrowsWithTheCharacter) {
    m_world.Record("combat", {{"pierceDamageEquation", "1000"},
                              {"physicalDamageEquation", "1000"},
                              {"physicalDurationDamageEquation", "1000"},
                              {"magicalDamageEquation", "1000"},
                              {"magicalDurationDamageEquation", "1000"}});
    Character character;
    character.GetCombatManager().LoadRecord("combat");
    // Makes sure the formulas are in force. If the record were not read, the cases below would
    // pass without showing anything.
    ASSERT_EQ(character.GetCombatManager().DesignerCalculatePierceDamage(1), 1000);

    struct Case {
        LoadTable record;
        std::vector<std::pair<CombatAttributeType, float>> damages;
    };
    // Elemental damage is split evenly: 30 gives 10 each of cold, fire and lightning, and with 100
    // percent more 20 each. A modifier for the total reaches a single type as well: 30 of life
    // with 50 percent is 45. Bleeding over 3 seconds reads 30, not 90. In the last case 10 percent
    // for burning and 10 for the total turn 30 into 36.
    for (const Case& c : std::initializer_list<Case>{
             {{{"retaliationPhysicalMin", 30}}, {{Physical, 30}}},
             {{{"retaliationPierceMin", 30}}, {{Pierce, 30}}},
             {{{"retaliationFireMin", 30}, {"retaliationFireModifier", 100}}, {{Fire, 60}}},
             {{{"retaliationElementalMin", 30}}, {{Cold, 10}, {Fire, 10}, {Lightning, 10}}},
             {{{"retaliationElementalMin", 30}, {"retaliationElementalModifier", 100}},
              {{Cold, 20}, {Fire, 20}, {Lightning, 20}}},
             {{{"retaliationLifeMin", 30}, {"retaliationTotalDamageModifier", 50}}, {{Life, 45}}},
             {{{"retaliationSlowBleedingMin", 30}, {"retaliationSlowBleedingDurationMin", 3}}, {{Bleeding, 30}}},
             {{{"retaliationSlowFireMin", 30},
               {"retaliationSlowFireDurationMin", 3},
               {"retaliationSlowFireModifier", 10},
               {"retaliationTotalDamageModifier", 10}},
              {{Fire, 36}}},
         }) {
        RetaliationAttributeStore_Skill store;
        store.Load(c.record, 0);
        CombatAttributeAccumulator strike;
        strike.SetSeed(1);
        store.AddDamageToAccumulator(strike, 1, 1);
        // Modifiers only take effect in ModifyDamage, which therefore comes after both kinds were
        // added and before ProcessDamage.
        store.AddModifierToAccumulator(strike, 1, 1);
        strike.ModifyDamage();
        strike.ProcessDamage(character, {}, 0, 0);
        std::vector<std::pair<CombatAttributeType, float>> damages;
        for (const auto& damage : strike.GetDamage()) {
            float absolute = 0, overTime = 0;
            damage->GetTotalDamage(nullptr, absolute, overTime);
            // One of the two parts may be 0, so their sum serves damage at once and over time.
            // Rounding removes what dividing by three and the percentages leave behind the point.
            damages.emplace_back(damage->GetType(), std::round(absolute + overTime));
        }
        EXPECT_EQ(damages, c.damages);
    }
}

TEST_F(RetaliationAttributeTest, EffectsOnTheAttacker) {
    RetaliationAttributeStore_Skill store;
    store.Load({{"retaliationStunMin", 2},
                {"retaliationFearMin", 3},
                {"retaliationConfusionMin", 4},
                {"retaliationConvertMin", 5},
                {"retaliationPercentCurrentLifeMin", 6},
                {"retaliationSlowRunSpeedMin", 7},
                {"retaliationSlowRunSpeedDurationMin", 8}},
               0);
    CombatAttributeAccumulator strike;
    store.AddDamageToAccumulator(strike, 1, 1);
    std::vector<CombatAttributeType> types;
    for (const auto& damage : strike.GetDamage()) types.push_back(damage->GetType());
    // The order is that of the store, not of the record, where stun comes first. Seven keys give
    // six effects, as the duration is part of the slower running.
    EXPECT_THAT(types, ElementsAre(PercentCurrentLife, RunSpeed, Stun, Convert, Fear, Confusion));
}

TEST_F(RetaliationAttributeTest, RecordsOfAnItemMerge) {
    const LoadTable ten{{"retaliationFireMin", 10}};
    const LoadTable tenForAll{{"retaliationFireMin", 10}, {"retaliationFireGlobal", true}};
    const LoadTable five{{"retaliationFireMin", 5}, {"retaliationGlobalChance", 100}};
    // Returns how many plain attributes the item has and how many damages it deals. What is in the
    // group shows only in the second number.
    const auto count = [](const LoadTable& own, const LoadTable& suffix) {
        RetaliationAttributeStore_Equipment item;
        item.Load(own, nullptr, &suffix, nullptr, false);
        CombatAttributeAccumulator strike;
        strike.SetSeed(1);
        item.AddDamageToAccumulator(strike, 1, 1);
        return std::pair(item.GetAttributes().size(), strike.GetDamage().size());
    };
    // Both are plain, so 10 and 5 become one attribute and one damage.
    EXPECT_EQ(count(ten, five), std::pair(size_t{1}, size_t{1}));
    EXPECT_EQ(count(tenForAll, five), std::pair(size_t{1}, size_t{2}));  // one for itself, one in the group
}

TEST_F(RetaliationAttributeTest, AMergedStoreRaisesOnlyTheSameClass) {
    RetaliationAttributeStore_Skill store, other;
    store.Load({{"retaliationFireMin", 10}}, 0);
    other.Load({{"retaliationSlowFireMin", 5}, {"retaliationSlowFireDurationMin", 3}, {"retaliationFireMin", 1}}, 0);
    store.MergeStore(other);
    ASSERT_EQ(store.GetAttributes().size(), 2u);
    // Without a maximum both ends are the same, so 10 and 1 give 11 to 11. Burning is a class of
    // its own and is added behind it.
    EXPECT_EQ(store.GetAttributes()[0]->GetValueV().Get(1), (ValueRange{11, 11}));
    EXPECT_THAT(other.GetAttributes(), IsEmpty());
}

TEST_F(RetaliationAttributeTest, LoadingOnlyWhatARecordMentionsChangesNothing) {
    // Each stem is tried at once and over time, with ranges, chances, modifiers and durations,
    // which makes 96 keys.
    std::vector<std::string> keys;
    for (const char* stem : {"Fire", "Cold", "Elemental", "Stun", "TotalDamage", "Physical", "LifeLeach", "RunSpeed"}) {
        for (const char* end : {"Min", "Max", "Chance", "Modifier", "ModifierChance"}) {
            keys.push_back("retaliation" + std::string(stem) + end);
            keys.push_back("retaliationSlow" + std::string(stem) + end);
        }
        keys.push_back("retaliationSlow" + std::string(stem) + "DurationMin");
        keys.push_back("retaliationSlow" + std::string(stem) + "DurationModifier");
    }
    size_t numLoaded = 0;
    for (unsigned seed = 1; seed <= 300; ++seed) {
        const MadeUpItem item(seed, keys, 12);
        // The same seed for both, so that equal rolls give equal values.
        RandomUniform generator(seed), plainGenerator(seed);
        RetaliationAttributeStore_Equipment store;
        store.SetRandomGen(&generator);
        store.Load(item.GetOwn(), item.Get(1), item.Get(2), item.Get(3), false);
        const DamageAttributeStore::AttributeList plain = LoadRetaliationPlainly(item.GetRecords(), plainGenerator);

        // A different number of rolls shows here, even where the values happen to agree.
        ASSERT_EQ(generator.GetState(), plainGenerator.GetState()) << seed;
        // Guards the loop below, which uses one index for both lists. There is no armour in front,
        // unlike in the store of defences.
        ASSERT_EQ(store.GetAttributes().size(), plain.size()) << seed;
        for (size_t i = 0; i < plain.size(); ++i) {
            const DamageAttribute& attribute = *store.GetAttributes()[i];
            ASSERT_TRUE(attribute.IsOfSameClass(*plain[i])) << seed;
            ASSERT_EQ(attribute.GetValueV(), plain[i]->GetValueV()) << seed;
            ASSERT_EQ(attribute.GetValueModifier(), plain[i]->GetValueModifier()) << seed;
            ++numLoaded;
        }
    }
    // Two empty lists would be equal too. More than 2000 from 300 items, over six each on average,
    // shows that there was something to compare.
    EXPECT_GT(numLoaded, 2000u);
}

}  // namespace GAME
