/*
 * Checks how skill bonuses from item records are merged, put into words and turned into granted
 * skills. An ItemSkillAugment takes in one record per Load call and adds it to what it has; text
 * is then asked for by level, which for a set is the number of pieces. Granted skills are looked
 * at only after CreateItemSkills, which follows the last Load.
 */
#include <gmock/gmock.h>

#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/skills/Skill.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct ItemSkillAugmentTest : testing::Test {
    ItemSkillAugmentTest() {
        world.Text("ItemSkillIncrement", L"+%d to %s");
        world.Text("ItemAllSkillIncrement", L"+%d to all");
    }

    // Cuts the lines down to the sign and the first digit, so levels below 10 can be compared
    // whole. With `changesOnly` a line appears only if the level differs from that of one step
    // earlier.
    std::vector<std::wstring> GetTexts(unsigned level, bool changesOnly = false) const {
        std::vector<GameTextLine> lines;
        augment.GetAugmentText(GameTextClass::ItemBonuses, lines, level, false, changesOnly);
        std::vector<std::wstring> texts;
        for (const GameTextLine& line : lines) texts.push_back(line.text.substr(0, 2));
        return texts;
    }

    TestWorld world;
    ItemSkillAugment augment;
};

TEST_F(ItemSkillAugmentTest, TheRecordsOfAnItemAddUp) {
    // The lists are added entry by entry: {1, 2} and {1, 1, 1} make {2, 3, 1}, where the shorter
    // one gives nothing to the third entry. Level 5 is past the end and takes the last entry, 1.
    // Level 0 has no text.
    augment.Load({{"augmentSkillName1", "strike"}, {"augmentSkillLevel1", {1, 2}}}, nullptr);
    augment.Load({{"augmentSkillName2", "strike"}, {"augmentSkillLevel2", {1, 1, 1}}}, nullptr);
    EXPECT_THAT(GetTexts(0), IsEmpty());
    EXPECT_THAT(GetTexts(1), ElementsAre(L"+2"));
    EXPECT_THAT(GetTexts(2), ElementsAre(L"+3"));
    EXPECT_THAT(GetTexts(5), ElementsAre(L"+1"));
    EXPECT_EQ(augment.GetAugmentTotals().augmentLevel, 2u);
    // Two slots name the same skill, which counts as one.
    EXPECT_EQ(augment.GetAugmentTotals().augmentCount, 1u);
}

TEST_F(ItemSkillAugmentTest, TheSumOfItemAndAffixSaturates) {
    augment.Load({{"augmentAllLevel", 100}}, nullptr);
    // The sum stops at 2147483647. Had it wrapped around, %d would print a negative number and the
    // text would begin with "+-".
    augment.Load({{"augmentAllLevel", 2147483647}}, nullptr);
    EXPECT_THAT(GetTexts(1), ElementsAre(L"+2")) << "the first digit of the highest number";
}

TEST_F(ItemSkillAugmentTest, SetsTellOnlyWhatMorePiecesChange) {
    augment.Load({{"augmentAllLevel", {2, 2, 3}}}, nullptr);
    EXPECT_THAT(GetTexts(1, true), ElementsAre(L"+2"));
    EXPECT_THAT(GetTexts(2, true), IsEmpty());
    EXPECT_THAT(GetTexts(3, true), ElementsAre(L"+3"));
    EXPECT_THAT(GetTexts(4, true), ElementsAre(L"+3")) << "past the end the last two entries are compared";
}

TEST_F(ItemSkillAugmentTest, SetsTellTheGrantedSkillWhereItsLevelChanges) {
    world.Record("answer", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    // A line needs a level that is above 0 and differs from the one before. Two pieces go from 0
    // to 1 and are told; four pieces fall back to 0 and are not. Six pieces compare the last two
    // entries, 0 and 1, again.
    augment.Load({{"itemSkillName", "answer"}, {"itemSkillLevel", {0, 1, 1, 0, 1}}}, nullptr);
    augment.CreateItemSkills();
    std::vector<bool> isTold;
    for (unsigned pieces = 1; pieces <= 6; ++pieces) {
        std::vector<GameTextLine> lines;
        augment.GetItemSkillText(GameTextClass::ItemSetBonuses, lines, pieces, false);
        isTold.push_back(!lines.empty());
    }
    EXPECT_THAT(isTold, ElementsAre(false, true, false, false, true, true)) << "past the end as for augments";
    augment.Clear();
}

TEST_F(ItemSkillAugmentTest, TheGrantedSkillGrowsWithTheItem) {
    world.Record("answer", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    world.Record("item", {{"Class", "Item"}, {"itemLevel", 12}});
    const LoadTable record{{"itemSkillName", "answer"}, {"itemSkillLevelEq", "itemLevel / 5"}};
    // Item level 12 divided by 5 is 2.4, which gives level 2. The second Load has no item to take
    // the level from.
    augment.Load(record, &world.Make<Item>("item"));
    augment.Load(record, nullptr);
    augment.CreateItemSkills();
    // The same skill from two records is granted twice, whereas increments for one skill are
    // merged.
    ASSERT_EQ(augment.GetItemSkills().size(), 2u);
    std::vector<unsigned> levels;
    for (const ItemSkillInfo& info : augment.GetItemSkills()) {
        const auto* skill = ObjectManager::GetObject<Skill>(info.skillId);
        ASSERT_NE(skill, nullptr);
        EXPECT_TRUE(skill->IsItemSkill());
        levels.push_back(skill->GetSkillLevel());
    }
    EXPECT_THAT(levels, ElementsAre(2, 1)) << "without an item it has the first level";
    augment.Clear();
}

}  // namespace
}  // namespace GAME
