/*
 * Checks the damage classes through the stores that create them from records with full key names.
 * A test loads a store, scales or merges it, and then looks at the attributes, at what an attack
 * receives, or at the lines of text. Deal sends a store through a freshly seeded attack and Read
 * reduces each resulting damage to type, value and upper end, which makes whole tables of cases
 * comparable. The text fixture extends the first one with format strings, so its tests can use the
 * same helpers.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/damage/DamageRows.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "tests/attributes/AttributeTools.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;
using enum CombatAttributeType;

// What one damage of an attack deals, and the end of the range that texts show.
struct Dealt {
    CombatAttributeType type;
    float value, max;
    // Compares floats exactly, so the cases use numbers and scales that come out without rounding.
    bool operator==(const Dealt&) const = default;
    // GoogleTest finds this by its name and argument, and prints the numbers of a failed
    // comparison instead of raw bytes.
    friend void PrintTo(const Dealt& dealt, std::ostream* out) {
        *out << static_cast<int>(dealt.type) << ": " << dealt.value << " of " << dealt.max;
    }
};

Dealt Read(const CombatAttribute& damage) {
    // rest takes the results that aren't wanted. max stays 0 for damage that reports no upper end.
    float value = 0, min = 0, max = 0, rest = 0;
    if (damage.GetDamageType() == CombatDamageType::OverTime) {
        // The zeros are placeholders that Copy overwrites. Type and duration are read from the
        // copy afterwards, so Copy has to come first.
        CombatAttributeDurDamage copy(damage.GetType(), 0, 0, 0, 0, 0);
        copy.Copy(damage);
        copy.GetTotalDamage(nullptr, rest, value);
        copy.GetMinMaxDamage(min, max, copy.GetType(), copy.GetDuration(), true);
    } else {
        damage.GetValues(value, min, max, rest, rest);
    }
    return {damage.GetType(), value, max};
}

class DamageClassesTest : public testing::Test {
protected:
    // Static, so that lambdas without a capture can call it. Loading a store again replaces what
    // it held.
    static void Load(DamageAttributeStore_Skill& store, const LoadTable& record) { store.Load(record, 0); }

    // A new attack with a fixed seed for each call keeps the calls independent of one another. The
    // result keeps the order in which the attack lists its damages, and the comparisons depend on
    // that order.
    static std::vector<Dealt> Deal(const DamageAttributeStore& store, float scale) {
        CombatAttributeAccumulator attack;
        attack.SetSeed(1);
        store.AddDamageToAccumulator(attack, 1, scale);
        std::vector<Dealt> dealt;
        for (const auto& damage : attack.GetDamage()) dealt.push_back(Read(*damage));
        return dealt;
    }

    static std::vector<std::wstring> DescribeNext(const DamageAttributeStore& store, unsigned level) {
        std::vector<std::wstring> first, second;
        store.CreateNextText(first, second, level, level + 1, false);
        EXPECT_THAT(first, IsEmpty());
        return second;
    }

    TestWorld m_world;
};

TEST_F(DamageClassesTest, EachScalesInItsWay) {
    struct Case {
        const char* keys;  // begin with this
        std::vector<Dealt> half, twice;
    };
    // Most follow the scale both ways, 30 to 15 and 60. Elemental damage is first split in three,
    // 30 * 0.5 / 3 = 5, while the speed class gives the whole 15 to each of its three types. Life
    // leech, offensive ability and fumble follow it down but not above 1. Current life and
    // disruption scale the shown end and deal 30 regardless, and taunt, convert, fear and
    // confusion ignore the scale.
    const Case cases[] = {
        {"offensivePhysical", {{PhysicalPierce, 15, 15}}, {{PhysicalPierce, 60, 60}}},
        {"offensiveBonusPhysical", {{Physical, 15, 15}}, {{Physical, 60, 60}}},
        {"offensiveFire", {{Fire, 15, 15}}, {{Fire, 60, 60}}},
        {"offensiveElemental",
         {{Cold, 5, 5}, {Fire, 5, 5}, {Lightning, 5, 5}},
         {{Cold, 20, 20}, {Fire, 20, 20}, {Lightning, 20, 20}}},
        {"offensivePercentCurrentLife", {{PercentCurrentLife, 30, 15}}, {{PercentCurrentLife, 30, 60}}},
        {"offensiveDisruption", {{Disruption, 30, 15}}, {{Disruption, 30, 60}}},
        {"offensiveLifeLeech", {{LifeLeach, 15, 15}}, {{LifeLeach, 30, 30}}},
        {"offensiveStun", {{Stun, 15, 15}}, {{Stun, 60, 60}}},
        {"offensiveTaunt", {{Taunt, 30, 0}}, {{Taunt, 30, 0}}},
        {"offensiveConvert", {{Convert, 30, 0}}, {{Convert, 30, 0}}},
        {"offensiveFear", {{Fear, 30, 0}}, {{Fear, 30, 0}}},
        {"offensiveConfusion", {{Confusion, 30, 0}}, {{Confusion, 30, 0}}},
        {"offensiveSlowFire", {{Fire, 15, 15}}, {{Fire, 60, 60}}},
        {"offensiveSlowTotalSpeed",
         {{AttackSpeed, 15, 15}, {SpellCastSpeed, 15, 15}, {RunSpeed, 15, 15}},
         {{AttackSpeed, 60, 60}, {SpellCastSpeed, 60, 60}, {RunSpeed, 60, 60}}},
        {"offensiveSlowOffensiveAbility", {{OffensiveAbility, 15, 15}}, {{OffensiveAbility, 30, 30}}},
        {"offensiveFumble", {{Fumble, 15, 15}}, {{Fumble, 30, 30}}},
    };
    for (const Case& c : cases) {
        const std::string keys = c.keys;
        DamageAttributeStore_Skill store;
        // The duration is given to each case alike. Classes that deal their damage at once pay no
        // heed to it, while those over time wouldn't load without it.
        Load(store, {{keys + "Min", 30}, {keys + "DurationMin", 4}});
        EXPECT_EQ(Deal(store, 0.5f), c.half) << keys;
        EXPECT_EQ(Deal(store, 2), c.twice) << keys;
    }
}

TEST_F(DamageClassesTest, SomeValuesStayWhenTheirStoreIsScaled) {
    // The number is what 20 turns into at 50 percent: 30 where the class scales, 20 where it
    // doesn't. This is the lasting change to the stored value, not the scale passed along with one
    // attack.
    for (const auto& [key, scaled] : std::initializer_list<std::pair<std::string, float>>{
             {"offensivePhysicalMin", 30},
             {"offensiveFireMin", 30},
             {"offensiveManaBurnDrainMin", 30},
             {"offensiveLifeLeechMin", 20},
             {"offensiveDisruptionMin", 20},
             {"offensiveStunMin", 20},
             {"offensiveFearMin", 20},
             {"offensiveSlowRunSpeedMin", 30},
             {"offensiveSlowDefensiveAbilityMin", 20},
             {"offensiveProjectileFumbleMin", 20},
             {"offensiveFireModifier", 30},
             {"offensiveDamageMultModifier", 30},
             {"offensiveCritDamageModifier", 20},
         }) {
        DamageAttributeStore_Skill store;
        // Cuts off "Min", so offensiveSlowRunSpeedMin yields offensiveSlowRunSpeedDurationMin. For
        // a key ending in Modifier the result names no attribute and adds nothing, which the size
        // check below confirms.
        const std::string lasting = key.substr(0, key.size() - 3) + "DurationMin";
        Load(store, {{key, 20}, {lasting, 4}});
        store.ScaleAttributes(50);
        // Stops here when the store is empty, before its first element is touched.
        ASSERT_EQ(store.GetAttributes().size(), 1u) << key;
        DamageAttribute& attribute = *store.GetAttributes()[0];
        // Modifiers keep their numbers in this list; for other damage it is empty and the range
        // holds the value.
        const std::vector<float>& modifier = attribute.GetValueModifier();
        EXPECT_EQ(modifier.empty() ? attribute.GetValueV().Get(1).min : modifier[0], scaled) << key;
    }
}

TEST_F(DamageClassesTest, ModifiersOfSeveralDamages) {
    // The store ends with the call while the attack is used further on, so the attack has to keep
    // the numbers itself.
    const auto load = [](const char* key, float scale) {
        DamageAttributeStore_Skill store;
        Load(store, {{key, 20}});
        auto attack = std::make_unique<CombatAttributeAccumulator>();
        store.GetAttributes().at(0)->AddModifierToAccumulator(*attack, 1, false, scale);
        return attack;
    };
    const auto elemental = load("offensiveElementalModifier", 2), total = load("offensiveTotalDamageModifier", 2);
    // Runs through the whole enumeration, so a modifier that leaks into an unrelated type is
    // noticed too.
    for (int i = 0; i < kNumCombatAttributeTypes; ++i) {
        const auto type = static_cast<CombatAttributeType>(i);
        const auto get = [type](const CombatAttributeAccumulator& attack, CombatDamageType kind) {
            return attack.GetTotalDamageModifierType(nullptr, type, kind);
        };
        // Relies on the order of the enumeration: the types from Cold to Aether must stay together
        // for this range to hold.
        const bool isDamage = type == Physical || (type >= Cold && type <= Aether);
        // 20 times the scale of 2 gives 40, for the elemental types and for damage at once alone.
        EXPECT_EQ(get(*elemental, CombatDamageType::Absolute), IsElemental(type) ? 40 : 0) << i;
        EXPECT_EQ(get(*elemental, CombatDamageType::OverTime), 0) << i;
        // Pierce counts just for damage at once and Bleeding just for damage over time. The
        // modifier is also filed under its own type, again for damage at once alone.
        EXPECT_EQ(get(*total, CombatDamageType::Absolute),
                  isDamage || type == Pierce || type == TotalDamageModifier ? 40 : 0)
            << i;
        EXPECT_EQ(get(*total, CombatDamageType::OverTime), isDamage || type == Bleeding ? 40 : 0) << i;
    }

    // These two are the same at every scale.
    EXPECT_FLOAT_EQ(load("offensiveCritDamageModifier", 2)
                        ->GetTotalDamageModifierType(nullptr, CritDamageModifier, CombatDamageType::Absolute),
                    0.2f);
    const auto multiplier = load("offensiveDamageMultModifier", 2);
    // The damage joins after the multiplier and stays as it is until ModifyDamage runs. 20 percent
    // more makes 12 of 10; a multiplier that followed the scale of 2 would make 14.
    multiplier->AddDamage(std::make_unique<CombatAttributeAbsDamage>(Fire, 10, 10, 10));
    multiplier->ModifyDamage();
    EXPECT_EQ(Read(*multiplier->GetDamage()[0]), (Dealt{Fire, 12, 12}));
}

TEST_F(DamageClassesTest, PhysicalDamageTakesInTheBonusAndKeepsWhatPierces) {
    const LoadTable bonus{{"offensiveBonusPhysicalMin", 5}, {"offensiveBonusPhysicalMax", 8}};
    DamageAttributeStore_Skill store, other, burning;
    // The bonus in the same record is taken in while loading and doesn't become an attribute of
    // its own.
    Load(store, {{"offensivePhysicalMin", 10}, {"offensivePierceRatio", 25}, {"offensiveBonusPhysicalMin", 1}});
    Load(other, bonus);
    Load(burning, {{"offensiveSlowPhysicalMin", 10}, {"offensiveSlowPhysicalDurationMin", 4}});
    store.MergeStore(other);
    store.MergeStore(burning);
    // The two are physical damage and the burning one, which stays apart because it works over
    // time.
    ASSERT_EQ(store.GetAttributes().size(), 2u);
    // Kept across the later merge, so merging has to change this attribute in place and not put
    // another object in its stead.
    const DamageAttribute& physical = *store.GetAttributes()[0];
    // The minimum is 10 + 1 + 5 and the maximum 10 + 1 + 8. The merged bonus brings no pierce
    // ratio, so the 25 below is unchanged.
    EXPECT_EQ(physical.GetValueV().Get(1), (ValueRange{16, 19}));
    EXPECT_EQ(physical.GetPierceRatio(1), 25);

    DamageAttributeStore_Skill same;
    Load(same, {{"offensivePhysicalMin", 1}, {"offensivePierceRatio", 10}});
    store.MergeStore(same);
    // Ratios add up when two physical damages merge: 25 + 10.
    EXPECT_EQ(physical.GetPierceRatio(1), 35);

    CombatAttributeAccumulator attack;
    attack.SetSeed(1);
    physical.AddDamageToAccumulator(attack, 1, false, 2);
    float value, min, max, modifier, pierceRatio;
    attack.GetDamage().at(0)->GetValues(value, min, max, modifier, pierceRatio);
    EXPECT_EQ(pierceRatio, 35) << "isn't scaled";

    CostInfo_DamageAttributes cost;
    physical.GetCostInfo(cost);
    // The last merge added 1 to both ends, so the range is 17 to 20 with a mean of 18.5. The
    // pierce ratio is priced along with it and doesn't raise the count.
    EXPECT_EQ(cost.avgBonus, 18.5f);
    EXPECT_EQ(cost.avgPierceRatio, 35);
    EXPECT_EQ(cost.count, 1u);
}

TEST_F(DamageClassesTest, AWeaponStrikesByItself) {
    DamageAttributeStore_Equipment weapon;
    RandomUniform generator(3);
    weapon.SetRandomGen(&generator);
    // The 99 for level 2 is there to be ignored: a weapon's own damage is the same at every level
    // tried below, including level 0.
    weapon.Load({{"offensivePhysicalMin", {10, 99}}, {"offensivePhysicalMax", 20}, {"offensivePierceRatioMin", 30}},
                nullptr, nullptr, nullptr, false);
    weapon.ScaleAttributes(50);
    EXPECT_EQ(generator.GetState(), RandomUniform(3).GetState()) << "its damage isn't rolled";
    for (const unsigned level : {0u, 1u, 9u}) {
        CombatAttributeAccumulator attack;
        attack.SetSeed(5);
        weapon.AddDamageToAccumulator(attack, level, 2);
        ASSERT_EQ(attack.GetDamage().size(), 1u);
        // The attack makes a single draw between 10 and 20 and doubles it afterwards. The earlier
        // scaling of the store by 50 percent leaves no trace in the range.
        RandomUniform expected(5);
        EXPECT_EQ(Read(*attack.GetDamage()[0]), (Dealt{PhysicalPierce, expected.FGenerate(10, 20) * 2, 40}));
    }
    CostInfo_DamageAttributes cost;
    weapon.GetCostInfo(cost);
    // The weapon's own damage is priced as base damage, by the mean of the loaded 10 and 20.
    EXPECT_EQ(cost.avgBase, 15);
    EXPECT_EQ(cost.avgPierceRatio, 30);
    EXPECT_EQ(weapon.GetAttributes()[0]->GetPierceRatio(1), 0) << "it has none to give to another attribute";

    DamageAttributeStore_Equipment blunt;
    blunt.Load({{"offensivePhysicalMin", 10}, {"offensivePhysicalMax", 6}}, nullptr, nullptr, nullptr, false);
    // A maximum of 6 below the minimum of 10 is raised to it, so the draw has just one possible
    // result.
    EXPECT_EQ(Deal(blunt, 1), (std::vector<Dealt>{{PhysicalPierce, 10, 10}}));
    // A weapon without numbers still deals physical damage of 0, so an attack with it isn't empty.
    // The last argument set to true, as below, turns this off.
    blunt.Load({}, nullptr, nullptr, nullptr, false);
    EXPECT_EQ(Deal(blunt, 1), (std::vector<Dealt>{{PhysicalPierce, 0, 0}}));
    blunt.Load({}, nullptr, nullptr, nullptr, true);
    EXPECT_THAT(Deal(blunt, 1), IsEmpty()) << "armour strikes nobody";
}

TEST_F(DamageClassesTest, BurnedManaStandsOutsideTheGroup) {
    DamageAttributeStore_Skill store, other;
    Load(store, {{"offensiveManaBurnDrainMin", 10}, {"offensiveManaBurnDamageRatio", 25}});
    Load(other, {{"offensiveManaBurnDrainMin", 5}, {"offensiveManaBurnDamageRatio", 15}});
    // The ratios add up just as the drained amounts may: 25 + 15 = 40, in one attribute.
    store.MergeStore(other);
    ASSERT_EQ(store.GetAttributes().size(), 1u);
    EXPECT_EQ(store.GetAttributes()[0]->GetDamageRatio(1), 40);

    // Loading anew drops the merged attribute from above, so the store starts with one again.
    // Marked as part of a group, it leaves the other's drain beside it instead of adding it.
    Load(store, {{"offensiveManaBurnDrainMin", 10}, {"offensiveManaBurnGlobal", true}});
    Load(other, {{"offensiveManaBurnDrainMin", 5}});
    store.MergeStore(other);
    EXPECT_EQ(store.GetAttributes().size(), 2u) << "but takes nothing in";
}

// --- Texts -----------------------------------------------------------------------------------------------------------

class DamageClassesTextTest : public DamageClassesTest {
protected:
    DamageClassesTextTest() {
        // Gives the rows plain texts that repeat their tag followed by the value, which is why
        // results read like "DamageFire 6". The list below is applied afterwards, so its wording
        // is what counts for a tag that both set.
        SetAttributeTexts(m_world, GetDamageAttributeRows(), L" %s", L" %s to %s");
        const std::pair<const char*, const wchar_t*> texts[] = {
            {"DamageSingleFormat", L"%d"},
            {"DamageRangeFormat", L"%d-%d"},
            {"DamageFixedSingleFormatTime", L"%ds"},
            {"tagChanceOf", L"%d%% of "},
            {"tagChanceTo", L"%d%% to "},
            {"DamagePhysicalChance", L" physical"},
            {"DamageBasePhysical", L" weapon"},
            {"DamageBasePierceRatio", L"pierces %d"},
            {"DamageBasePierceRatioR", L"pierces %d-%d"},
            {"DamageManaBurnRatio", L", of it %d"},
            {"DamageTaunt", L"taunt"},
            {"DamageThreat", L"threat"},
            {"IncreasedDuration", L"%d%% longer %s"},
            {"ImprovedTimeFormat", L", %d%% longer"},
            {"DamageDurationPoison", L"poison"},
        };
        for (const auto& [tag, text] : texts) m_world.Text(tag, text);
    }

    // Returns the whole second list, so a test also notices a line too many. With onlyIfChanged
    // set, a level that repeats the one before it may give fewer lines or none.
    static std::vector<std::wstring> Describe(const DamageAttributeStore& store, unsigned level,
                                              bool onlyIfChanged = false) {
        std::vector<std::wstring> first, second;
        store.CreateText(first, second, level, onlyIfChanged, false);
        EXPECT_THAT(first, IsEmpty());
        return second;
    }
};

TEST_F(DamageClassesTextTest, OfPhysicalDamage) {
    DamageAttributeStore_Equipment weapon;
    weapon.Load({{"offensivePhysicalMin", 10},
                 {"offensivePhysicalMax", 20},
                 {"offensivePierceRatioMin", 30},
                 {"offensiveBaseFireMin", 5},
                 {"offensiveFireMin", 6}},
                nullptr, nullptr, nullptr, false);
    std::vector<std::wstring> first, second;
    weapon.CreateText(first, second, 1, false, false);
    // The first list takes what belongs to the weapon itself, its physical damage, pierce ratio
    // and base fire. The ordinary fire bonus goes to the second.
    EXPECT_THAT(first, ElementsAre(L"10-20 weapon", L"pierces 30", L"tagDamageBaseFire 5"));
    EXPECT_THAT(second, ElementsAre(L"DamageFire 6"));

    const LoadTable record{{"offensivePhysicalMin", {10, 10, 20}},
                           {"offensivePhysicalChance", 50},
                           {"offensivePierceRatio", {10, 20}},
                           {"lootRandomizerJitter", 50}};
    DamageAttributeStore_Skill skill;
    Load(skill, record);
    // Jitter in the record leaves a skill's numbers alone: it still tells 10, not a rolled value.
    EXPECT_THAT(Describe(skill, 1), ElementsAre(L"50% of 10 physical", L"pierces 10"));
    // Damage and pierce ratio are compared separately. From level 1 to 2 the damage stays 10 and
    // the ratio rises to 20; from 2 to 3 the ratio stays and the damage rises, so each step tells
    // one line.
    EXPECT_THAT(DescribeNext(skill, 1), ElementsAre(L"pierces 20"));
    EXPECT_THAT(DescribeNext(skill, 2), ElementsAre(L"50% of 20 weapon"));

    DamageAttributeStore_Min least;
    DamageAttributeStore_Max most;
    // These stores apply the record's jitter of 50 percent while loading, one downwards and one
    // upwards. Damage and pierce ratio are both 10 and become 5 and 15.
    least.Load(record);
    most.Load(record);
    // Both lists still hold the weapon's lines, which would otherwise stand in front of the range.
    first.clear(), second.clear();
    least.GetAttributes().at(0)->CreateRangeText(*most.GetAttributes().at(0), first, second, 1);
    EXPECT_THAT(first, IsEmpty());
    EXPECT_THAT(second, ElementsAre(L"50% of (5)-(15) weapon", L"pierces 5-15"));
}

TEST_F(DamageClassesTextTest, OfClassesWithWordsOfTheirOwn) {
    struct Case {
        LoadTable record;
        std::wstring text;
    };
    // Taunt picks its word by its value: 100 is a taunt, 99.5 still a threat. Freeze uses the
    // chance text with "to", stun the one with "of". A longer poison has words of its own as long
    // as its damage isn't changed too, while fire falls back on the modifier line with a 0.
    const Case cases[] = {
        {{{"offensiveTauntMin", 100}, {"offensiveTauntChance", 25}}, L"25% of taunt"},
        {{{"offensiveTauntMin", 99.5}}, L"threat"},
        {{{"offensiveFreezeMin", 2}, {"offensiveFreezeChance", 25}}, L"25% to DamageFreeze 2s"},
        {{{"offensiveStunMin", 2}, {"offensiveStunChance", 25}}, L"25% of DamageStun 2s"},
        {{{"offensiveSlowPoisonDurationModifier", 20}}, L"20% longer poison"},
        {{{"offensiveSlowPoisonModifier", 5}, {"offensiveSlowPoisonDurationModifier", 20}},
         L"DamageDurationModifierPoison 5, 20% longer"},
        {{{"offensiveSlowFireDurationModifier", 20}}, L"DamageDurationModifierFire 0, 20% longer"},
        {{{"offensiveManaBurnDrainMin", 10}, {"offensiveManaBurnDamageRatio", 30}}, L"DamageManaDrain 10, of it 30"},
    };
    for (const Case& c : cases) {
        DamageAttributeStore_Skill store;
        Load(store, c.record);
        EXPECT_THAT(Describe(store, 1), ElementsAre(c.text));
    }

    DamageAttributeStore_Skill store;
    Load(store, {{"offensiveTauntMin", 80}});
    // The word follows the loaded 80, although the modified 120 would pass the mark of 100.
    store.GetAttributes()[0]->SetModifiedMinMax(120, 120);
    DamageAttribute::TextList first, second;
    store.CreateText(first, second, 1, /*onlyIfChanged=*/false, /*modified=*/true);
    EXPECT_THAT(second, ElementsAre(L"threat"));

    // The drain changes at level 2 and the ratio at level 3. The full text names the ratio just
    // where it has changed, but at level 3 repeats the drain of 20 beside it.
    Load(store, {{"offensiveManaBurnDrainMin", {10, 20}}, {"offensiveManaBurnDamageRatio", {30, 30, 50}}});
    EXPECT_THAT(Describe(store, 2, true), ElementsAre(L"DamageManaDrain 20"));
    EXPECT_THAT(Describe(store, 3, true), ElementsAre(L"DamageManaDrain 20, of it 50"));
    EXPECT_THAT(DescribeNext(store, 1), ElementsAre(L"DamageManaDrain 20"));
    // For the next level the unchanged drain is left out, so the ratio's piece stands alone with
    // its leading comma.
    EXPECT_THAT(DescribeNext(store, 2), ElementsAre(L", of it 50"));
}

}  // namespace GAME
