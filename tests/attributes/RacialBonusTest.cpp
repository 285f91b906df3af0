/*
 * Tests a bonus against certain races from loading to text: when it adds to the sums for damage
 * and defence, when two bonuses may become one, and which lines it writes. Values are lists by
 * level, starting at 1, and the last goes on for higher levels. Each test loads a RacialBonus from
 * a small record and reads the sums or lines that its methods fill.
 */
#include <gtest/gtest.h>

#include "engine/data/LoadTable.h"
#include "game/attributes/RacialBonus.h"
#include "game/foundation/GameText.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

TEST(RacialBonus, ContributesAgainstItsRaces) {
    const auto bonus = RacialBonus::CreateFromRecord({{"racialBonusRace", {"Alpha", "Beta"}},
                                                      {"racialBonusPercentDamage", {10, 20}},
                                                      {"racialBonusAbsoluteDefense", 4}});
    ASSERT_TRUE(bonus);
    RacialBonus_Damage damage;
    // The case of a race does not matter. Level 7 takes the last value, 20, and the factor of 0.5
    // makes it 10.
    bonus->ContributeDamage({"beta", "Gamma"}, damage, 7, 0.5f);
    EXPECT_EQ(damage.percent, 10) << "past the end: the last level";
    EXPECT_EQ(damage.absolute, 0);
    // None of these three adds anything: level 0 is no level, Gamma is not among the races, and
    // the last target has no race. The sum is kept between the calls, so an addition would show
    // below.
    bonus->ContributeDamage({"beta"}, damage, 0, 1);
    bonus->ContributeDamage({"Gamma"}, damage, 1, 1);
    bonus->ContributeDamage({}, damage, 1, 1);
    EXPECT_EQ(damage.percent, 10);

    RacialBonus_Defense defense;
    bonus->ContributeDefense({"Alpha"}, defense, 1);
    EXPECT_EQ(defense.absolute, 4);

    // A record without a racial bonus gives a null pointer, which callers have to check.
    EXPECT_FALSE(RacialBonus::CreateFromRecord({{"Class", "Monster"}}));
}

TEST(RacialBonus, MergesOnlyWhatItCanKeep) {
    // An empty list stands for a value the record does not give.
    const auto make = [](std::vector<RecordValue> races, std::vector<RecordValue> percent,
                         std::vector<RecordValue> absolute) {
        RacialBonus bonus;
        bonus.Load(LoadTable(std::vector<LoadTable::Entry>{{"racialBonusRace", std::move(races)},
                                                           {"racialBonusPercentDamage", std::move(percent)},
                                                           {"racialBonusAbsoluteDamage", std::move(absolute)}}));
        return bonus;
    };
    struct Case {
        const char* what;
        RacialBonus other;
        bool merges;
        float percent;
    };
    // A merge is all or nothing: where it is refused, the 10 percent stay as they were. Adding the
    // 5 against Alpha alone would raise the bonus against Beta too. A missing list takes a 0,
    // which changes nothing, but not a 3, and a single level cannot take up two.
    const Case cases[] = {
        {"the same races", make({"Alpha", "Beta"}, {5}, {}), true, 15},
        {"other races", make({"Alpha"}, {5}, {}), false, 10},
        {"a value it has no list for", make({"Alpha", "Beta"}, {5}, {3}), false, 10},
        {"a 0 it has no list for", make({"Alpha", "Beta"}, {5}, {0}), true, 15},
        {"further levels", make({"Alpha", "Beta"}, {5, 6}, {}), false, 10},
    };
    for (const Case& test : cases) {
        // Made anew for each case because Merge changes it. Its races are given in reverse, to
        // show that their order does not prevent a merge.
        RacialBonus bonus = make({"Beta", "Alpha"}, {10}, {});
        EXPECT_EQ(bonus.Merge(test.other), test.merges) << test.what;
        RacialBonus_Damage sum;
        bonus.ContributeDamage({"Alpha"}, sum, 1, 1);
        EXPECT_EQ(sum.percent, test.percent) << test.what;
        EXPECT_EQ(sum.absolute, 0) << test.what;
        // Races are kept sorted, whatever the order in the record and the outcome of the merge.
        EXPECT_EQ(bonus.GetRaces(), (std::vector<std::string>{"Alpha", "Beta"}));
    }
}

TEST(RacialBonus, WritesALineForEachRaceAndNextWhatChanges) {
    TestWorld::Settings settings;
    TestWorld world(settings);
    world.Text("RacialBonusPercentDamage", L"^y+%.0f%% against %s");
    world.Text("RacialBonusAbsoluteDefense", L"%.0f less from %s");
    RacialBonus bonus;
    // The percentage rises only at level 3, and the defence has one value for all levels.
    bonus.Load({{"racialBonusRace", {"Alpha", "Beta"}},
                {"racialBonusPercentDamage", {10, 10, 12}},
                {"racialBonusAbsoluteDefense", {3}}});
    std::vector<GameTextLine> lines;
    bonus.CreateText(0, GameTextClass::ItemBonuses, lines);
    EXPECT_TRUE(lines.empty());
    bonus.CreateText(1, GameTextClass::ItemBonuses, lines);
    // Two races times two kinds of value, with the lines for damage before those for defence.
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[0].style, GameTextClass::ItemBonuses);
    EXPECT_TRUE(lines[0].text.starts_with(L"^y+10% against ")) << "in the order of the races";
    EXPECT_TRUE(lines[2].text.starts_with(L"3 less from "));

    lines.clear();
    bonus.CreateNextText(1, 2, GameTextClass::ItemBonuses, lines);
    EXPECT_TRUE(lines.empty());
    // From 10 to 12 percent, once for each race. The defence stays at 3 and is left out.
    bonus.CreateNextText(2, 3, GameTextClass::ItemBonuses, lines);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_TRUE(lines[1].text.starts_with(L"+12% against ")) << "without its colour";
}

}  // namespace
