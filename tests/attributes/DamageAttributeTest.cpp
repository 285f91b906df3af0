/*
 * Checks single damage attributes by loading them from small in-memory tables and comparing the
 * ranges, merges, prices and texts they give with numbers worked out by hand. Load and FireRecord
 * build the attributes, and the tests then call one operation after another on them. Where chance
 * plays a part, a second generator with the same seed repeats the draws, so the order and number
 * of draws are part of what is checked. The text tests share a fixture that sets the format
 * strings before an attribute is asked to describe itself.
 */
#include <gtest/gtest.h>

#include "engine/core/Random.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "tests/TestWorld.h"

using namespace GAME;
using enum CombatAttributeType;

namespace {

// The second argument is the stem of the record keys: "fire" is read as fireMin, fireMax and
// fireChance, and for a modifier as fireModifier. The third names the text to use, with an R added
// for its range form, as in "Fire" and "FireR". Two rows may share a stem or a type, as kFire,
// kBurn and kFireMod do, because the kind of row tells them apart.
constexpr DamageRow kFire = DamageRow::Absolute(Fire, "fire", "Fire");
constexpr DamageRow kCold = DamageRow::Absolute(Cold, "cold", "Cold");
constexpr DamageRow kStun = DamageRow::Absolute(Stun, "stun", "Stun");
constexpr DamageRow kBurn = DamageRow::OverTime(Fire, "burn", "Burn");
constexpr DamageRow kSlow = DamageRow::OverTime(RunSpeed, "slow", "Slow");
constexpr DamageRow kFireMod = DamageRow::Modifier(Fire, "fire", "FireMod");
constexpr DamageRow kBurnMod = DamageRow::OverTimeModifier(Fire, "burn", "BurnMod");

using Values = std::vector<RecordValue>;

// A failed load is reported but doesn't stop the test, so the caller still gets an attribute,
// though one without the expected values. Records that are meant to be refused must call
// LoadFromTable themselves.
template <class T>
T Load(const DamageRow& row, const LoadTable& record) {
    T attribute(row);
    EXPECT_TRUE(attribute.LoadFromTable(record));
    return attribute;
}

// An empty list is entered under its key and counts as no values: without maxima a range closes on
// its minimum, and without chances the texts name no chance.
LoadTable FireRecord(Values minima, Values maxima, Values chances = {}) {
    return LoadTable(std::vector<LoadTable::Entry>{
        {"fireMin", std::move(minima)}, {"fireMax", std::move(maxima)}, {"fireChance", std::move(chances)}});
}

TEST(DamageAttribute, BoundsComeFromTwoLists) {
    struct Case {
        Values minima, maxima;
        std::vector<ValueRange> levels;
    };
    // The minima decide how many levels there are, so the 40 in the fourth case goes unused. A
    // maximum below its minimum is raised to it, which turns {5} and {0} into 5 to 5. Where the
    // maxima run out, the last upper end carries on unless the minimum is higher: 15 gives way to
    // 20 and then 30, while minima of 20 and 10 without maxima give 10 to 20 at level 2.
    const Case cases[] = {
        {{5}, {0}, {{5, 5}}},
        {{5}, {}, {{5, 5}}},
        {{10, 20, 30}, {15}, {{10, 15}, {20, 20}, {30, 30}}},
        {{10, 20}, {15, 25, 40}, {{10, 15}, {20, 25}}},
        {{20, 10}, {}, {{20, 20}, {10, 20}}},
        {{0, 10}, {}, {{0, 0}, {10, 10}}},
    };
    for (const Case& test : cases) {
        const auto attribute = Load<DamageAttributeAbs>(kFire, FireRecord(test.minima, test.maxima));
        const LevelRanges& ranges = attribute.GetValueV();
        for (unsigned level = 1; level <= test.levels.size(); ++level) {
            EXPECT_EQ(ranges.Get(level), test.levels[level - 1]) << test.levels[0].min << " at " << level;
        }
        // Levels count from 1. Past the last level its range stays in force, and level 0 has an
        // empty range.
        EXPECT_EQ(ranges.Get(9), test.levels.back());
        EXPECT_EQ(ranges.Get(0), ValueRange{});
    }
}

TEST(DamageAttribute, OnlyWhatARecordHasLoads) {
    // The rvalue reference lets a temporary of each derived class bind to the base, so one lambda
    // serves the four kinds. The result of LoadFromTable tells whether the record holds such an
    // attribute.
    const auto loads = [](DamageAttribute&& attribute, const LoadTable& record) {
        return attribute.LoadFromTable(record);
    };
    // The minimum decides: a maximum of 9 can't bring in damage whose minimum is 0 or absent.
    EXPECT_FALSE(loads(DamageAttributeAbs(kFire), {{"fireMin", 0}, {"fireMax", 9}}));
    EXPECT_FALSE(loads(DamageAttributeAbs(kFire), {{"fireMax", 9}}));
    // Damage over time needs both an amount and a duration, so either one alone is refused.
    EXPECT_FALSE(loads(DamageAttributeDur(kBurn), {{"burnMin", 5}}));
    EXPECT_FALSE(loads(DamageAttributeDur(kBurn), {{"burnDurationMin", 5}}));
    EXPECT_TRUE(loads(DamageAttributeDur(kBurn), {{"burnMin", 5}, {"burnDurationMin", 5}}));
    // fireMin has the right stem but belongs to plain damage, so it can't stand in for a modifier
    // of 0. A negative modifier does load, since what counts is that it isn't 0.
    EXPECT_FALSE(loads(DamageAttributeAbsMod(kFireMod), {{"fireModifier", 0}, {"fireMin", 5}}));
    EXPECT_TRUE(loads(DamageAttributeAbsMod(kFireMod), {{"fireModifier", -5}}));
    // Unlike the damage itself, a modifier may change the duration alone.
    EXPECT_TRUE(loads(DamageAttributeDurMod(kBurnMod), {{"burnDurationModifier", 5}}));
    EXPECT_FALSE(loads(DamageAttributeDurMod(kBurnMod), {{"burnMin", 5}}));
}

TEST(DamageAttribute, JitterDrawsForEachValueInTurn) {
    const LoadTable record = FireRecord({100, 200}, {160, 200});
    auto attribute = Load<DamageAttributeAbs>(kFire, record);
    // Both generators start from one seed, so they agree for as long as the attribute draws
    // exactly as often as the lambda below and in the same order.
    RandomUniform generator(7), expected(7);
    attribute.AddJitter(80, &generator);  // counts as 50
    // Repeats one jitter at the limit of 50 percent. For 100 the width is 50, the remainder runs
    // from 0 to 100, and the result is a whole step between 50 and 150.
    const auto jitter = [&expected](float value) {
        const int width = static_cast<int>(value / 2);
        return value + static_cast<float>(static_cast<int>(expected.Next() % (2 * width + 1)) - width);
    };
    // The order matters, as each call takes the next number. Level 1 draws for its minimum of 100
    // and then for its spread of 160 - 100 = 60, and level 2 draws once for 200. Jittering the
    // spread instead of the maximum keeps the upper end from falling below the lower one.
    const float minimum = jitter(100), spread = jitter(60), second = jitter(200);
    EXPECT_EQ(attribute.GetValueV().Get(1), (ValueRange{minimum, minimum + spread}));
    EXPECT_EQ(attribute.GetValueV().Get(2), (ValueRange{second, second})) << "a spread of 0 draws nothing";
    // Equal states show that no further number was drawn, which equal ranges alone wouldn't
    // reveal.
    EXPECT_EQ(generator.GetState(), expected.GetState());

    // Base damage ignores jitter altogether: its range stays, and the generator stands where it
    // stood before.
    auto base = Load<DamageAttributeAbsBase>(kFire, record);
    base.AddJitter(20, &generator);
    base.MinJitter(20);
    EXPECT_EQ(base.GetValueV().Get(1), (ValueRange{100, 160}));
    EXPECT_EQ(generator.GetState(), expected.GetState());

    // The two extremes need no generator. With 20 percent, 100 becomes 80 or 120 and the spread of
    // 60 becomes 48 or 72, so the ranges are 80 to 128 and 120 to 192.
    auto least = Load<DamageAttributeAbs>(kFire, record), most = Load<DamageAttributeAbs>(kFire, record);
    least.MinJitter(20);
    most.MaxJitter(20);
    EXPECT_EQ(least.GetValueV().Get(1), (ValueRange{80, 80 + 48}));
    EXPECT_EQ(most.GetValueV().Get(1), (ValueRange{120, 120 + 72}));
}

TEST(DamageAttribute, ScalingMovesBothEndsAlike) {
    auto fire = Load<DamageAttributeAbs>(kFire, FireRecord({10}, {15}));
    // The step is taken from the minimum and added to both ends: 50 percent of 10 is 5, so 10 to
    // 15 becomes 15 to 20 and the spread stays 5.
    fire.ScaleAttribute(50);
    EXPECT_EQ(fire.GetValueV().Get(1), (ValueRange{15, 20}));

    auto burn = Load<DamageAttributeDur>(kBurn, {{"burnMin", 10}, {"burnDurationMin", 4}});
    // Scaling raises the damage but leaves the duration, or the total would grow twice.
    burn.ScaleAttribute(50);
    EXPECT_EQ(burn.GetValueV().Get(1), (ValueRange{15, 15}));
    EXPECT_EQ(burn.GetDurationV().Get(1), (ValueRange{4, 4}));

    auto modifier = Load<DamageAttributeDurMod>(kBurnMod, {{"burnModifier", 10}, {"burnDurationModifier", 20}});
    // A modifier, by contrast, has both of its numbers scaled: 10 becomes 15 and 20 becomes 30.
    modifier.ScaleAttribute(50);
    EXPECT_EQ(modifier.GetValueModifier(), std::vector<float>{15});
    EXPECT_EQ(modifier.GetDurationModifier(), std::vector<float>{30});

    auto stun = Load<DamageAttributeReflex>(kStun, {{"stunMin", 10}});
    // A stun's range is its length in seconds, and this class leaves it as it is when scaled.
    stun.ScaleAttribute(50);
    EXPECT_EQ(stun.GetValueV().Get(1), (ValueRange{10, 10}));
}

TEST(DamageAttribute, MergesEqualChancesOfOneLevel) {
    struct Case {
        const char* what;
        LoadTable first, second;
        bool merges;
    };
    // Ranges add end by end, 10 + 1 and 15 + 3, but just when both sides have one level and the
    // same chance and the first isn't marked as part of a group. One combined range couldn't
    // express two different chances.
    const Case values[] = {
        {"alike", FireRecord({10}, {15}), FireRecord({1}, {3}), true},
        {"another chance", FireRecord({10}, {15}), FireRecord({1}, {3}, {25}), false},
        {"two levels", FireRecord({10, 10}, {15}), FireRecord({1}, {3}), false},
        {"into two levels", FireRecord({10}, {15}), FireRecord({1, 1}, {3}), false},
        {"in a group", {{"fireMin", 10}, {"fireMax", 15}, {"fireGlobal", true}}, FireRecord({1}, {3}), false},
    };
    for (const Case& test : values) {
        auto first = Load<DamageAttributeAbs>(kFire, test.first);
        EXPECT_EQ(first.MergeDamage(Load<DamageAttributeAbs>(kFire, test.second)), test.merges) << test.what;
        // A refused merge must leave the first attribute untouched, so the caller can still keep
        // the two side by side.
        EXPECT_EQ(first.GetValueV().Get(1), (test.merges ? ValueRange{11, 18} : ValueRange{10, 15})) << test.what;
    }
    // Attributes of different rows stay apart even if their numbers would fit.
    auto cold = Load<DamageAttributeAbs>(kCold, {{"coldMin", 10}});
    EXPECT_FALSE(cold.MergeDamage(Load<DamageAttributeAbs>(kFire, FireRecord({1}, {}))));

    const auto burn = [](float damage, float duration) {
        return Load<DamageAttributeDur>(kBurn, {{"burnMin", damage}, {"burnDurationMin", duration}});
    };
    // Durations have to agree, because 10 over 3 seconds and 5 over 4 have no common range. The
    // refused 5 leaves no trace: the second merge gives 15, not 20, and still lasts 3 seconds.
    auto burning = burn(10, 3);
    EXPECT_FALSE(burning.MergeDamage(burn(5, 4)));
    EXPECT_TRUE(burning.MergeDamage(burn(5, 3)));
    EXPECT_EQ(burning.GetValueV().Get(1), (ValueRange{15, 15}));
    EXPECT_EQ(burning.GetDurationV().Get(1), (ValueRange{3, 3}));

    const LoadTable both{{"burnModifier", 10}, {"burnDurationModifier", 20}};
    auto stronger = Load<DamageAttributeDurMod>(kBurnMod, {{"burnModifier", 5}});
    EXPECT_FALSE(stronger.MergeDamage(Load<DamageAttributeDurMod>(kBurnMod, both))) << "the duration would be lost";
    auto longer = Load<DamageAttributeDurMod>(kBurnMod, both);
    // An attribute may be its own partner, and its numbers double: 20 + 20 gives 40.
    EXPECT_TRUE(longer.MergeDamage(longer));
    EXPECT_EQ(longer.GetDurationModifier(), std::vector<float>{40});
}

TEST(DamageAttribute, AnAttackDrawsValueAndDuration) {
    const auto burn = Load<DamageAttributeDurBonus>(
        kBurn, {{"burnMin", 10}, {"burnMax", 20}, {"burnDurationMin", 2}, {"burnDurationMax", 6}, {"burnChance", 60}});
    CombatAttributeAccumulator attack;
    // Seeded once, before the loop. Clear must keep the generator's state, since the expected
    // draws run on through the 20 rounds without a new seed.
    attack.SetSeed(3);
    RandomUniform expected(3);
    int landed = 0;
    for (int i = 0; i < 20; ++i) {
        attack.Clear();
        burn.AddDamageToAccumulator(attack, 1, false, 2);
        // The chance is drawn first. The remainder runs from 0 to 100 and 60 itself still lands,
        // so 61 of 101 outcomes do. A miss draws nothing more, which is why the loop can go on at
        // once.
        const bool lands = expected.Next() % 101 <= 60;
        ASSERT_EQ(!attack.IsEmpty(), lands);
        if (!lands) continue;
        ++landed;
        // Damage is drawn before duration, and the two calls must keep that order. The scale of 2
        // is applied after the draw, and to the damage alone.
        const float damage = expected.FGenerate(10, 20) * 2, duration = expected.FGenerate(2, 6);
        float absolute = 0, overTime = 0, min = 0, max = 0;
        attack.GetTotalDamage(nullptr, absolute, overTime);
        attack.GetMinMaxDamage(min, max, Fire, duration, CombatDamageType::OverTime);
        EXPECT_EQ(overTime, damage);
        EXPECT_EQ(attack.GetDamage()[0]->GetDuration(), duration) << "isn't scaled";
        // The ends are the loaded 10 and 20 times the scale, whatever amount was drawn in between.
        EXPECT_EQ((ValueRange{min, max}), (ValueRange{20, 40}));
    }
    // Without a single hit the checks inside the loop would be skipped and the test would pass
    // without testing them.
    EXPECT_GT(landed, 0);

    const unsigned state = attack.GetRandomGen().GetState();
    attack.Clear();
    burn.AddDamageToAccumulator(attack, 1, true, 1);
    EXPECT_FALSE(attack.IsEmpty());
    // Replays two draws from the saved state, one for the damage and one for the duration. The
    // comparison relies on Next returning the same number that GetState gives afterwards.
    EXPECT_EQ(attack.GetRandomGen().GetState(), [state] {
        RandomUniform generator;
        generator.SetState(state);
        generator.Next();
        return generator.Next();
    }()) << "forced, no chance is drawn";
}

TEST(DamageAttribute, ModifiersCountByTheirChanceInTooltips) {
    const auto modifier = Load<DamageAttributeDurMod>(
        kBurnMod, {{"burnModifier", 40}, {"burnDurationModifier", 20}, {"burnModifierChance", 50}});
    CombatDisplayAccumulator display;
    // Nothing is rolled for a tooltip; the chance weighs the value instead. 40 times the scale of
    // 2 at 50 percent gives 40, and the duration's 20 at 50 percent gives 10.
    modifier.AddModifierToAccumulator(display, 1, false, 2);
    EXPECT_EQ(display.GetTotalDamageModifierType(nullptr, Fire, CombatDamageType::OverTime), 40);
    EXPECT_EQ(display.GetTotalDurationModifierType(nullptr, Fire), 10) << "isn't scaled";
}

TEST(DamageAttribute, PricesCountTheAverageByItsChance) {
    // Starts from an empty cost each time, so the averages and counts of one check don't run into
    // the next.
    const auto price = [](const DamageAttribute& attribute) {
        CostInfo_DamageAttributes cost;
        attribute.GetCostInfo(cost);
        return cost;
    };
    // The mean of 10 and 20 is 15, and at a chance of 50 percent half of it is priced.
    EXPECT_FLOAT_EQ(price(Load<DamageAttributeAbs>(kFire, FireRecord({10}, {20}, {50}))).avgBonus, 7.5f);
    // A minimum of 0 isn't averaged in: the price is the full 20, where the means of the two
    // levels would be 10 and 10.5.
    EXPECT_EQ(price(Load<DamageAttributeAbs>(kFire, FireRecord({0, 1}, {20}))).avgBonus, 20);
    EXPECT_EQ(price(Load<DamageAttributeAbsBase>(kFire, FireRecord({10}, {20}))).avgBase, 15);
    // Negative damage adds nothing to the price, not even to the count.
    EXPECT_EQ(price(Load<DamageAttributeAbs>(kFire, FireRecord({-10}, {}))).count, 0u);
    // Damage over time is priced by its total, 10 for each of 3 seconds.
    EXPECT_EQ(price(Load<DamageAttributeDur>(kBurn, {{"burnMin", 10}, {"burnDurationMin", 3}})).avgOverTime, 30);
    // The two numbers of one modifier are priced apart and count as two.
    const auto modifiers =
        price(Load<DamageAttributeDurMod>(kBurnMod, {{"burnModifier", 10}, {"burnDurationModifier", 20}}));
    EXPECT_EQ(modifiers.mod, 10);
    EXPECT_EQ(modifiers.modDur, 20);
    EXPECT_EQ(modifiers.count, 2u);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

class DamageAttributeText : public testing::Test {
protected:
    DamageAttributeText() {
        // The wording differs from text to text so that a result shows which format was picked,
        // such as "s" against " second". "Slow" has a bare percent sign followed by " s", which
        // formatting would take for a conversion, so that text has to be joined on as it is.
        const std::pair<const char*, const wchar_t*> texts[] = {
            {"tagIndent", L"- "},
            {"tagChanceOf", L"%.0f%%: "},
            {"DamageSingleFormat", L"%.0f"},
            {"DamageRangeFormat", L"%.0f-%.0f"},
            {"DamageSingleFormatTime", L" in %.0fs"},
            {"DamageSingleFormatSecond", L" in %.0f second"},
            {"DamageRangeFormatTime", L" in %.0f-%.0fs"},
            {"tagPerSecond", L" a second"},
            {"DamageFixedSingleFormatTime", L"%.0fs"},
            {"DamageFixedSingleFormatSecond", L"%.0f second"},
            {"DamageFixedRangeFormatTime", L"%.0f-%.0fs"},
            {"ImprovedTimeFormat", L", %.0f%% longer"},
            {"ImprovedTimeFormatR", L", %.0f to %.0f%% longer"},
            {"IncreasedDuration", L"%.0f%% longer%s"},
            {"Fire", L"%s Fire"},
            {"FireR", L"(%s to %s) Fire"},
            {"Burn", L" Burn"},
            {"Stun", L"%s Stun"},
            {"Slow", L"% slower for "},
            {"FireMod", L"+%.0f%% Fire"},
            {"FireModR", L"+%.0f to %.0f%% Fire"},
            {"BurnMod", L"+%.0f%% Burn"},
            {"BurnModR", L"+%.0f to %.0f%% Burn"},
            {"DamageCold", L"%s Cold"},
        };
        for (const auto& [tag, text] : texts) m_world.Text(tag, text);
    }

    // Gives the first line of the second list, or an empty string where nothing is told. The first
    // list has to stay empty here, as it takes the lines of base damage.
    static std::wstring Tell(const DamageAttribute& attribute, unsigned level, bool onlyIfChanged = false,
                             bool modified = false) {
        DamageAttribute::TextList first, second;
        attribute.CreateText(first, second, level, onlyIfChanged, modified);
        EXPECT_TRUE(first.empty());
        return second.empty() ? L"" : second[0];
    }
    // Asks what the step from this level to the one above changes; an empty string means nothing
    // does.
    static std::wstring TellNext(const DamageAttribute& attribute, unsigned level, bool modified = false) {
        DamageAttribute::TextList first, second;
        attribute.CreateNextText(first, second, level, level + 1, modified);
        return second.empty() ? L"" : second[0];
    }
    static std::wstring TellRange(const DamageAttribute& least, const DamageAttribute& most) {
        DamageAttribute::TextList first, second;
        least.CreateRangeText(most, first, second, 1);
        return second.empty() ? L"" : second[0];
    }

    // The attributes aren't handed this object, yet the texts set through it reach them, so it has
    // to live as long as the test does. As a member it is ready before the constructor's body uses
    // it.
    TestWorld m_world;
};

TEST_F(DamageAttributeText, OfDamageAtOnce) {
    // Level 1 has a chance of 0, which is told like no chance at all. Level 2 has 25, and that
    // lasts for levels 3 and 4. Level 4 has no damage left and so no text.
    auto fire = Load<DamageAttributeAbs>(kFire, FireRecord({2, 2, 3, 0}, {5, 5, 3, 0}, {0, 25}));
    EXPECT_EQ(Tell(fire, 1), L"2-5 Fire");
    EXPECT_EQ(Tell(fire, 2), L"25%: 2-5 Fire");
    EXPECT_EQ(Tell(fire, 3, true), L"25%: 3 Fire");
    EXPECT_EQ(Tell(fire, 4), L"");
    EXPECT_EQ(TellNext(fire, 1), L"25%: 2-5 Fire") << "the chance is another";
    EXPECT_EQ(TellNext(fire, 2), L"25%: 3 Fire");
    EXPECT_EQ(TellNext(fire, 4), L"");
    // With the chance hidden, an indent takes its place, so the line reads as one under a shared
    // heading.
    fire.SetHideChanceIndentLine(true);
    EXPECT_EQ(Tell(fire, 2), L"- 2-5 Fire");

    // Needed for the checks below, which expect the chance again.
    fire.SetHideChanceIndentLine(false);
    // These numbers replace the loaded ones just where a text is asked for with the modified flag;
    // the plain text further down still reads 2-5.
    fire.SetModifiedMinMax(7, 9);
    EXPECT_EQ(Tell(fire, 1, false, true), L"7-9 Fire");
    // A type other than the row's own takes its words from the tag "DamageCold", built from the
    // type, instead of from the row's tag.
    fire.SetModifiedType(Cold);
    EXPECT_EQ(Tell(fire, 1, false, true), L"7-9 Cold");
    EXPECT_EQ(Tell(fire, 1), L"2-5 Fire");
    fire.SetModifiedType(Fire);
    // The text for the next level has its own pair of modified numbers, so the 7 and 9 set before
    // don't show in it.
    fire.SetNextModifiedMinMax(8, 10);
    EXPECT_EQ(TellNext(fire, 2, true), L"25%: 8-10 Fire");

    DamageAttribute::TextList first, second;
    Load<DamageAttributeAbsBase>(kFire, FireRecord({2}, {5})).CreateText(first, second, 1, false, false);
    EXPECT_EQ(first, DamageAttribute::TextList{L"2-5 Fire"});
    EXPECT_TRUE(second.empty());
}

// A set's bonus is told at the numbers of pieces that change it.
TEST_F(DamageAttributeText, IsWholeWhereAnyNumberChanges) {
    const auto tellAll = [](const DamageAttribute& attribute) {
        std::vector<std::wstring> texts;
        for (const unsigned level : {1, 2, 3}) texts.push_back(Tell(attribute, level, /*onlyIfChanged=*/true));
        return texts;
    };
    using Texts = std::vector<std::wstring>;
    // At level 2 just the maximum rises from 8 to 12, yet the whole range is told. Level 3 repeats
    // level 2 and stays silent.
    EXPECT_EQ(tellAll(Load<DamageAttributeAbs>(kFire, FireRecord({5, 5, 5}, {8, 12, 12}))),
              (Texts{L"5-8 Fire", L"5-12 Fire", L""}));
    EXPECT_EQ(tellAll(Load<DamageAttributeAbs>(kFire, FireRecord({5, 5, 5}, {8, 8, 8}, {20, 20, 40}))),
              (Texts{L"20%: 5-8 Fire", L"", L"40%: 5-8 Fire"}));
    // The amounts shown are totals, 10 * 3 and 20 * 3. The duration is repeated at level 2
    // although it hasn't changed.
    EXPECT_EQ(tellAll(Load<DamageAttributeDur>(kBurn, {{"burnMin", {10, 20, 20}}, {"burnDurationMin", {3, 3, 3}}})),
              (Texts{L"30 Burn in 3s", L"60 Burn in 3s", L""}));
    EXPECT_EQ(tellAll(Load<DamageAttributeDurMod>(
                  kBurnMod, {{"burnModifier", {10, 10, 10}}, {"burnDurationModifier", {20, 20, 30}}})),
              (Texts{L"+10% Burn, 20% longer", L"", L"+10% Burn, 30% longer"}));
}

TEST_F(DamageAttributeText, OfTimes) {
    // One second exactly has a wording of its own; other lengths use the short form, and unequal
    // ends the range form.
    const auto stun = Load<DamageAttributeReflex>(kStun, {{"stunMin", {1, 2, 2}}, {"stunMax", {1, 2, 3}}});
    EXPECT_EQ(Tell(stun, 1), L"1 second Stun");
    EXPECT_EQ(Tell(stun, 2), L"2s Stun");
    EXPECT_EQ(Tell(stun, 3), L"2-3s Stun");

    // The percentage is not multiplied by the seconds, so 30 stays 30 at both durations. slowMin
    // has one entry, which also serves level 2.
    auto slow = Load<DamageAttributeDurFixed>(kSlow, {{"slowMin", 30}, {"slowDurationMin", {1, 4}}});
    EXPECT_EQ(Tell(slow, 1), L"30% slower for 1 second");
    EXPECT_EQ(Tell(slow, 2), L"30% slower for 4s");
    EXPECT_EQ(TellNext(slow, 1), L"30% slower for 4s");

    // This class tells its loaded numbers even when modified ones are set and asked for.
    slow.SetModifiedMinMax(60, 60);
    slow.SetNextModifiedMinMax(70, 70);
    EXPECT_EQ(Tell(slow, 2, /*onlyIfChanged=*/false, /*modified=*/true), L"30% slower for 4s");
    EXPECT_EQ(TellNext(slow, 1, /*modified=*/true), L"30% slower for 4s");
}

TEST_F(DamageAttributeText, OfDamageOverTimeTellsTheTotal) {
    // The total pairs the ends: 10 * 2 and 10 * 4 give 20-40 at level 3. At one second the total
    // equals the rate, so it is told as a rate.
    const auto burn = Load<DamageAttributeDur>(
        kBurn, {{"burnMin", 10}, {"burnDurationMin", {3, 1, 2}}, {"burnDurationMax", {3, 1, 4}}});
    EXPECT_EQ(Tell(burn, 1), L"30 Burn in 3s");
    EXPECT_EQ(Tell(burn, 2), L"10 Burn a second");
    EXPECT_EQ(Tell(burn, 3), L"20-40 Burn in 2-4s");
    EXPECT_EQ(TellNext(burn, 1), L"10 Burn a second");
    EXPECT_EQ(TellNext(burn, 3), L"");
    // Changing the text after loading works because it is looked up when the line is made. The new
    // one shows that this piece is joined on without formatting.
    m_world.Text("tagPerSecond", L" for %d");
    EXPECT_EQ(Tell(burn, 2), L"10 Burn for %d") << "no number is put into it";
}

TEST_F(DamageAttributeText, OfModifiers) {
    const auto fire = Load<DamageAttributeAbsMod>(kFireMod, {{"fireModifier", {10, 10, 20}}});
    EXPECT_EQ(Tell(fire, 1), L"+10% Fire");
    EXPECT_EQ(Tell(fire, 2, true), L"");
    EXPECT_EQ(TellNext(fire, 1), L"");
    EXPECT_EQ(TellNext(fire, 2), L"+20% Fire");

    // Level 1 changes the duration alone. Without a tag for that case the line has to carry "+0%
    // Burn"; with lengthenedTag set it names the duration by itself. From level 2 on there is a
    // value as well, and the usual line returns.
    const LoadTable lengthens{{"burnModifier", {0, 5}}, {"burnDurationModifier", 20}};
    EXPECT_EQ(Tell(Load<DamageAttributeDurMod>(kBurnMod, lengthens), 1), L"+0% Burn, 20% longer");
    DamageRow named = kBurnMod;
    named.lengthenedTag = "Burn";
    EXPECT_EQ(Tell(Load<DamageAttributeDurMod>(named, lengthens), 1), L"20% longer Burn");
    EXPECT_EQ(Tell(Load<DamageAttributeDurMod>(named, lengthens), 2), L"+5% Burn, 20% longer");
}

TEST_F(DamageAttributeText, OfWhatAnAffixCanRoll) {
    const auto fire = [](float min, float max) { return Load<DamageAttributeAbs>(kFire, FireRecord({min}, {max})); };
    // Each end is written as a range first, and the two pieces are then put into the R form of the
    // text.
    EXPECT_EQ(TellRange(fire(1, 2), fire(3, 5)), L"(1-2 to 3-5) Fire");
    EXPECT_EQ(TellRange(fire(1, 1), fire(1, 1)), L"1 Fire");

    const auto burn = [](float damage, float seconds) {
        return Load<DamageAttributeDur>(kBurn, {{"burnMin", damage}, {"burnDurationMin", seconds}});
    };
    // Each side's total uses its own duration: 10 * 1 = 10 and 20 * 3 = 60.
    EXPECT_EQ(TellRange(burn(10, 1), burn(20, 3)), L"(10)-(60) Burn( in 1 second)-( in 3s)");
    const auto slow = [](float percent) {
        return Load<DamageAttributeDurFixed>(kSlow, {{"slowMin", percent}, {"slowDurationMin", 3}});
    };
    EXPECT_EQ(TellRange(slow(20), slow(30)), L"(20)-(30)% slower for ( in 3s)-( in 3s)") << "the same all the time";
    // With a partner of another kind there is no range to build, so the first attribute is told
    // alone.
    EXPECT_EQ(TellRange(burn(10, 3), fire(1, 1)), L"30 Burn in 3s") << "an unlike partner";

    const auto modifier = [](float percent, float duration) {
        return Load<DamageAttributeDurMod>(kBurnMod, {{"burnModifier", percent}, {"burnDurationModifier", duration}});
    };
    // Both numbers switch to their range forms when the ends differ; with equal ends the plain
    // forms are used, as the next check shows.
    EXPECT_EQ(TellRange(modifier(5, 10), modifier(8, 20)), L"+5 to 8% Burn, 10 to 20% longer");
    EXPECT_EQ(TellRange(modifier(5, 10), modifier(5, 10)), L"+5% Burn, 10% longer");
}

}  // namespace
