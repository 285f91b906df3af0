/*
 * Checks the way of a skill attribute from its record into a store, from there into an accumulator
 * that sums values and percentages, and finally into lines of text. Chances are rolled when a
 * store is added to an accumulator, while the jitter of an item's affixes is rolled when its store
 * is loaded. Several tests compare the state of the random generator as well as the values,
 * because a draw too many or too few would shift all later rolls from the same seed.
 */
#include <gmock/gmock.h>

#include <set>

#include "game/skills/SkillAttributes.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

using testing::ElementsAre;
using testing::FloatEq;
using testing::IsEmpty;

constexpr auto kCooldown = SkillAttributeType::CooldownReduction;
constexpr auto kManaCost = SkillAttributeType::ManaCostReduction;

SkillAttributeStore_Skill MakeStore(const LoadTable& record) {
    SkillAttributeStore_Skill store;
    store.Load(record, 0);
    return store;
}

// Gives the state that a fresh generator has after this many draws. Comparing it with a used
// generator shows how often that one was asked.
unsigned StateAfter(unsigned seed, int draws) {
    RandomUniform generator(seed);
    for (int i = 0; i < draws; ++i) generator.Next();
    return generator.GetState();
}

TEST(SkillAttributes, EachLevelHasItsValueAndItsChance) {
    constexpr unsigned kSeed = 1;  // its first roll is 13 %
    // certain is the sum without what was won by chance, withChance the sum including it.
    struct Case {
        LoadTable record;
        unsigned level;
        float certain, withChance;
        int draws;
    };
    const LoadTable plain{{"skillCooldownReduction", {10, 20, 30}}};
    // A chance of 100 and a chance of 0 both make the value certain, without a draw. Only the 50
    // at level 2 is rolled: 13 is below 50, so 20 is won and shows up in withChance alone.
    const LoadTable chances{{"skillCooldownReduction", {10, 20, 30}}, {"skillCooldownReductionChance", {100, 50, 0}}};
    // Level 0 has no value, and a level beyond the list takes the last entry, so level 9 gives 30.
    for (const Case& c :
         {Case{plain, 0, 0, 0, 0}, Case{plain, 1, 10, 10, 0}, Case{plain, 3, 30, 30, 0}, Case{plain, 9, 30, 30, 0},
          Case{chances, 1, 10, 10, 0}, Case{chances, 2, 0, 20, 1}, Case{chances, 3, 30, 30, 0}}) {
        // A new accumulator with the same seed for each case, so the first roll is the same each
        // time.
        SkillAttributeAccumulator sum(kSeed);
        MakeStore(c.record).AddToAccumulator(sum, c.level, 1);
        EXPECT_EQ(sum.GetValue(kCooldown, false), c.certain) << "level " << c.level;
        EXPECT_EQ(sum.GetValue(kCooldown, true), c.withChance) << "level " << c.level;
        EXPECT_EQ(sum.GetRandomGen().GetState(), StateAfter(kSeed, c.draws)) << "level " << c.level;
    }
}

TEST(SkillAttributes, AChanceIsWonAsOftenAsItSays) {
    const SkillAttributeStore_Skill store =
        MakeStore({{"skillManaCostReduction", 8}, {"skillManaCostReductionChance", 30}});
    SkillAttributeAccumulator sum(1);
    // The factor of 0.5 would halve the share to 0.15 if it applied to won values. The tolerance
    // of 0.02 is more than four standard deviations (about 0.0046) for 10000 rolls.
    for (int i = 0; i < 10000; ++i) store.AddToAccumulator(sum, 1, 0.5f);
    EXPECT_EQ(sum.GetValue(kManaCost, false), 0);
    EXPECT_NEAR(sum.GetValue(kManaCost, true) / 8 / 10000, 0.3f, 0.02f);  // what was won isn't scaled
}

TEST(SkillAttributes, AModifierAddsItsShareOfTheMagnitude) {
    struct Case {
        float value, modifier, total;
    };
    // The share is taken from the size of the value and then added, whatever the sign: 50 % of 20
    // is 10, so 20 becomes 30 and -20 becomes -10.
    for (const auto& [value, modifier, total] : {Case{20, 50, 30}, Case{-20, 50, -10}, Case{0, 50, 0}}) {
        SkillAttributeAccumulator sum;
        sum.AddValue(kCooldown, value);
        sum.AddModifier(kCooldown, modifier);
        EXPECT_EQ(sum.GetValue(kCooldown, true), total);
        EXPECT_EQ(sum.GetValue(kManaCost, true), 0);
    }
}

TEST(SkillAttributes, TypesThatNobodyKnowsAreLeftOut) {
    SkillAttributeAccumulator sum;
    // 0 is no known type, nor are numbers below or above the known ones. Adding to them has no
    // effect, and reading them gives 0.
    for (const int type : {-1, 0, 4, 1 << 30}) {
        sum.AddValue(static_cast<SkillAttributeType>(type), 5);
        EXPECT_EQ(sum.GetValue(static_cast<SkillAttributeType>(type), true), 0);
    }
}

TEST(SkillAttributes, JitterStaysWithinItsWidth) {
    struct Case {
        float value, percent;
        std::set<float> results;
        bool draws;
    };
    // The width is the percentage of the value, cut to a whole number: 20 % of 7 is 1.4, so 7
    // moves by at most 1. For 3 it is 0.6, hence no change, but the draw still takes place. A
    // value of 0 draws nothing. From 1 with a width of 1 the result may be 2 but is never 0.
    for (const Case& c : {Case{7, 20, {6, 7, 8}, true}, Case{3, 20, {3}, true}, Case{0, 20, {0}, false},
                          Case{-7, 20, {-8, -7, -6}, true}, Case{1, 100, {1, 2}, true}}) {
        RandomUniform generator(1);
        const unsigned before = generator.GetState();
        std::set<float> results;
        for (int i = 0; i < 100; ++i) results.insert(SkillAttribute::Jitter(c.value, c.percent, generator));
        EXPECT_EQ(results, c.results) << c.value;
        EXPECT_EQ(generator.GetState() != before, c.draws) << c.value;
    }
    RandomUniform generator(1);
    // The largest float is about 3.4e38, so the span from -3e38 to 3e38 around a value no longer
    // fits into one. Nothing is compared here; the call only has to return.
    SkillAttribute::Jitter(3e38f, 100, generator);  // no width is too wide
}

// Saved items are rolled again from their seed, so the order of draws never changes.
TEST(SkillAttributes, AnItemDrawsForItsAffixesInOrder) {
    const LoadTable base{{"skillCooldownReduction", 10}};
    const LoadTable prefix{
        {"skillCooldownReduction", 40}, {"skillManaCostReduction", 20}, {"lootRandomizerJitter", 50}};
    const LoadTable suffix{{"skillCooldownReduction", 60}, {"lootRandomizerJitter", 50}};

    RandomUniform generator(9);
    SkillAttributeStore_Equipment store;
    // The generator has to be set before Load, since that is where the draws happen.
    store.SetRandomGen(&generator);
    store.Load(base, &prefix, &suffix, nullptr);

    RandomUniform expected(9);
    // The order goes by attribute first and by affix second: both cooldown values are rolled
    // before the mana value of the prefix. Rolling the whole prefix first would give other numbers
    // for the same seed.
    const float cooldownPrefix = SkillAttribute::Jitter(40, 50, expected);
    const float cooldownSuffix = SkillAttribute::Jitter(60, 50, expected);
    const float manaPrefix = SkillAttribute::Jitter(20, 50, expected);
    // Three draws in all. The base has no jitter and the suffix has no mana value, so neither of
    // these costs a draw.
    EXPECT_EQ(generator.GetState(), expected.GetState());
    SkillAttributeAccumulator sum;
    store.AddToAccumulator(sum, 1, 1);
    EXPECT_EQ(sum.GetValue(kCooldown, false), 10 + cooldownPrefix + cooldownSuffix);
    EXPECT_EQ(sum.GetValue(kManaCost, false), manaPrefix);
}

TEST(SkillAttributes, StoresMergeWhatIsOfOneClassAndChance) {
    SkillAttributeStore_Skill store = MakeStore({{"skillCooldownReduction", 5}});
    SkillAttributeStore_Skill same = MakeStore({{"skillCooldownReduction", 7}});
    // Both are plain values without a chance, so they become one attribute of 5 + 7 = 12, and the
    // merged store is left empty.
    store.MergeStore(same);
    EXPECT_EQ(store.GetAttributes().size(), 1u);
    EXPECT_THAT(same.GetAttributes(), IsEmpty());

    SkillAttributeStore_Skill percentage = MakeStore({{"skillCooldownReductionModifier", 50}});
    SkillAttributeStore_Skill rare =
        MakeStore({{"skillCooldownReduction", 100}, {"skillCooldownReductionChance", 0.001f}});
    // A percentage is another class and the rare value has another chance, so each stays an
    // attribute of its own.
    store.MergeStore(percentage);
    store.MergeStore(rare);
    EXPECT_EQ(store.GetAttributes().size(), 3u);
    SkillAttributeAccumulator sum(7);
    store.AddToAccumulator(sum, 1, 1);
    // 12 plus 50 % is 18. The rare 100 is rolled too but isn't won with this seed; otherwise the
    // sum would be 168.
    EXPECT_EQ(sum.GetValue(kCooldown, true), 18);
}

TEST(SkillAttributes, ValuesOfOneChanceShareALine) {
    TestWorld world;
    world.Text("tagChanceOf", L"%.0f%%: ");
    world.Text("SkillCooldownReduction", L"%.0f faster");
    using Lines = std::vector<std::wstring>;
    struct Case {
        const char* name;
        std::vector<RecordValue> chances;  // of the item, its prefix and its suffix
        Lines lines;
    };
    // A chance of 0 again means a certain value. Values are summed only where their chances are
    // equal: 10 + 4 + 2 = 16 in the first case, but 4 + 2 = 6 beside a separate 10 in the second.
    for (const Case& c : {Case{"one chance for all", {0, 0, 0}, {L"16 faster"}},
                          Case{"one for the affixes", {50, 0, 0}, {L"50%: 10 faster", L"6 faster"}},
                          Case{"one each", {50, 20, 0}, {L"50%: 10 faster", L"20%: 4 faster", L"2 faster"}}}) {
        const LoadTable base{{"skillCooldownReduction", 10}, {"skillCooldownReductionChance", {c.chances[0]}}};
        const LoadTable prefix{{"skillCooldownReduction", 4}, {"skillCooldownReductionChance", {c.chances[1]}}};
        const LoadTable suffix{{"skillCooldownReduction", 2}, {"skillCooldownReductionChance", {c.chances[2]}}};
        SkillAttributeStore_Equipment store;
        store.Load(base, &prefix, &suffix, nullptr);
        Lines lines;
        store.CreateText(lines, 1, false);
        EXPECT_EQ(lines, c.lines) << c.name;
    }

    const SkillAttributeStore_Skill store = MakeStore({{"skillCooldownReduction", {10, 10, 15}}});
    Lines lines;
    // With true, a value that is the same as one level below gives no line. Level 2 repeats the 10
    // of level 1, while level 3 brings 15.
    store.CreateText(lines, 2, true);  // as at level 1
    store.CreateNextText(lines, 1, 2);
    EXPECT_THAT(lines, IsEmpty());
    store.CreateText(lines, 3, true);
    store.CreateNextText(lines, 2, 3);
    EXPECT_THAT(lines, ElementsAre(L"15 faster", L"15 faster"));
}

}  // namespace
