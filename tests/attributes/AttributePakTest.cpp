/*
 * Loads one record into a pak and checks by its texts what comes out: the order of the stores, the
 * rolls that a seed gives, merging, and the ranges of an affix. The fixture writes texts and
 * record into its world first, as both must be there when a pak is loaded and described. Each text
 * has a word of its own, so a line tells which attribute spoke.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/attributes/AttributePak.h"
#include "game/attributes/AttributeRange.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/foundation/GameText.h"
#include "tests/TestWorld.h"

namespace GAME {

using testing::ElementsAre;

class AttributePakTest : public testing::Test {
protected:
    AttributePakTest() {
        m_world.Text("tagCharAttribute02", L"^gstrength %d");
        m_world.Text("tagCharAttribute02R", L"strength %d-%d");
        m_world.Text("DamageModifierCold", L"cold %d");
        m_world.Text("DamageModifierColdR", L"cold %d-%d");
        m_world.Text("DefenseFire", L"fire %d");
        m_world.Text("DefenseFireR", L"fire %d-%d");
        m_world.Text("RetaliationModifierFire", L"back %d");
        m_world.Text("RetaliationModifierFireR", L"back %d-%d");
        // Has no text for a range, as the cost isn't jittered: the affix below still shows "cost
        // 4".
        m_world.Text("SkillManaCostReduction", L"cost %d");
        m_world.Text("tagCharManaLimitReserveReduction", L"reserve %d");
        m_world.Text("tagCharManaLimitReserveReductionR", L"reserve %d-%d");
        // Strength stays at 100 on level 2 and rises on level 3, which the checks of changes and
        // of the next level rely on.
        m_world.Record("pak", {{"characterStrength", {100, 100, 300}},
                               {"characterManaLimitReserveReduction", 3},
                               {"defensiveFire", 200},
                               {"offensiveColdModifier", 50},
                               {"retaliationFireModifier", 10},
                               {"skillManaCostReduction", 4},
                               {"lootRandomizerJitter", 20}});
    }

    static std::vector<std::wstring> GetTexts(const AttributePak& pak, unsigned level, bool strip = false,
                                              bool changesOnly = false) {
        std::vector<GameTextLine> lines;
        pak.GetUIDisplayText(level, GameTextClass::ItemRelicBonus, lines, strip, changesOnly);
        std::vector<std::wstring> texts;
        for (const GameTextLine& line : lines) texts.push_back(line.text);
        return texts;
    }

    TestWorld m_world;
};

TEST_F(AttributePakTest, TellsItsStoresInOrder) {
    AttributePak pak;
    pak.LoadFromDatabase("pak", 7, false, 0);
    EXPECT_THAT(GetTexts(pak, 1),
                ElementsAre(L"cold 50", L"^gstrength 100", L"fire 200", L"back 10", L"cost 4", L"reserve 3"));
    // Strength is left out because level 2 repeats level 1. The cost goes too, though fire and
    // cold, which also have one value, stay.
    EXPECT_THAT(GetTexts(pak, 2, true, true), ElementsAre(L"cold 50", L"fire 200", L"back 10", L"reserve 3"));
    std::vector<GameTextLine> next;
    // Strength goes from 100 to 300; what has a single value doesn't change and so isn't told.
    pak.GetUIDisplayNextText(2, 3, GameTextClass::ItemRelicBonus, next);
    ASSERT_EQ(next.size(), 1u);
    EXPECT_EQ(next[0].text, L"strength 300");
}

TEST_F(AttributePakTest, OneSeedRollsTheSameAgain) {
    AttributePak first, second, other;
    // With true the values are rolled from the seed; the tests that pass false get the record's
    // numbers as they are.
    first.LoadFromDatabase("pak", 7, true, 0);
    second.LoadFromDatabase("pak", 7, true, 0);
    other.LoadFromDatabase("pak", 8, true, 0);
    EXPECT_EQ(GetTexts(first, 1), GetTexts(second, 1));
    EXPECT_NE(GetTexts(first, 1), GetTexts(other, 1));
    EXPECT_EQ(first.GetCharStore().GetRandomGen(), nullptr);  // it was lent for the load alone
}

TEST_F(AttributePakTest, MergingMovesWhatCanBeMerged) {
    AttributePak pak, other;
    pak.LoadFromDatabase("pak", 7, false, 0);
    other.LoadFromDatabase("pak", 7, false, 0);
    // Moves attributes out of the other pak: 100 and 100 make strength 200. The reserve reduction
    // isn't merged, so each pak keeps its own 3.
    pak.Merge(other);
    EXPECT_THAT(GetTexts(pak, 1),
                ElementsAre(L"cold 100", L"^gstrength 200", L"fire 400", L"back 20", L"cost 8", L"reserve 3"));
    EXPECT_THAT(GetTexts(other, 1), ElementsAre(L"reserve 3"));

    CharAttributeAccumulator sums;
    pak.GetCharAttributes(sums, 1);
    EXPECT_EQ(sums.GetValue(CharAttributeType::Strength), 200);
    EXPECT_EQ(sums.GetValue(CharAttributeType::ManaLimitReserveReduction), 3);
}

TEST_F(AttributePakTest, AnAffixShowsWhatItCanRoll) {
    AttributeRange range;
    range.LoadAffix("pak");
    // A record that doesn't exist adds nothing to the ranges.
    range.LoadAffix("nothing there");
    std::vector<std::wstring> first, second;
    range.CreateText(first, second, 1);
    // 20 percent of 50 is 10, hence 40 to 60. For the reserve below, 20 percent of 3 is 0.6, which
    // counts as 1: 2 to 4.
    EXPECT_THAT(first, ElementsAre(L"cold 40-60", L"back 8-12"));
    EXPECT_THAT(second, ElementsAre(L"strength 80-120", L"reserve 2-4", L"fire 160-240", L"cost 4"));
}

}  // namespace GAME
