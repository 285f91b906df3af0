/*
 * Checks what a set of items gives for the number of its pieces that are worn: tooltip lines,
 * converted damage, raised and granted skills, and bonuses for pets. The fixture puts texts and
 * records into a TestWorld, and MakeSet has the game engine load a set from such a record. Lists
 * in a set's record go by piece count, so the first entry belongs to one piece and the second to
 * two. The tests ask either the set itself or a hero who wears it.
 */
#include <gmock/gmock.h>

#include "game/attributes/ConversionAttribute.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/foundation/GameText.h"
#include "game/items/equipment/ItemSet.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct ItemSetTest : testing::Test {
    ItemSetTest() {
        world.Text("SimpleStringFormat", L"%s");
        world.Text("tagCharAttribute02", L"%.0f");
        world.Text("tagPetBonusNameAllPets", L"for all pets");
        world.Text("tagSetItems", L"(%d)");
        world.Text("ItemAllSkillIncrement", L"+%d to all skills");
        // A piece's name tag is the name of its record. No text is registered for these tags, and
        // the tooltip then shows the tag itself, so "ring" can be expected as it stands.
        for (const char* piece : {"ring", "cloak", "crown"}) world.Record(piece, {{"itemNameTag", piece}});
        world.Record("tamer", {{"characterStrength", 7}});
    }

    const ItemSet& MakeSet(const std::string& name, LoadTable record) {
        world.Record(name, std::move(record));
        // The record has to be in place before the engine loads the set by name. The result refers
        // to the set that the engine finds under that name.
        gGameEngine->LoadItemSet(name, nullptr);
        return *gGameEngine->GetItemSet(name);
    }

    TestWorld world;
};

TEST_F(ItemSetTest, TellsWhatEachPieceAdds) {
    using enum GameTextClass;
    // Strength {0, 10, 10} starts with two pieces and stays the same with the third, so 10 is told
    // under (2) only. The pet bonus takes the same course, while the skill increment is new at
    // three pieces. One piece has no heading, since the three lists begin with 0.
    const ItemSet& set = MakeSet("kings", {{"setName", "The Kings"},
                                           {"setDescription", "Of old"},
                                           {"setMembers", {"ring", "cloak", "crown"}},
                                           {"characterStrength", {0, 10, 10}},
                                           {"augmentAllLevel", {0, 0, 1}},
                                           {"petBonusName", "tamer"},
                                           {"petBonusLevel", {0, 1, 1}}});
    std::vector<GameTextLine> lines;
    // Two of three members are worn, so (2) is reached and (3) is not, which shows in the styles.
    // "RING" has to match "ring": case does not matter.
    set.GetUIDisplayText({"RING", "crown"}, lines);
    std::vector<std::pair<GameTextClass, std::wstring>> texts;
    for (const GameTextLine& line : lines) texts.emplace_back(line.style, line.text);
    EXPECT_THAT(
        texts,
        ElementsAre(Pair(ItemSetName, L"The Kings"), Pair(ItemSetDescription, L"Of old"),
                    Pair(ItemSetComponentAvailable, L"ring"), Pair(ItemSetComponentNotAvailable, L"cloak"),
                    Pair(ItemSetComponentAvailable, L"crown"), Pair(Default, L" "),
                    Pair(ItemSetComponentAvailable, L"(2)"), Pair(ItemSetBonuses, L"10"), Pair(Default, L" "),
                    Pair(ItemSetComponentTitle, L"for all pets"), Pair(ItemSetBonuses, L"7"),
                    Pair(ItemSetComponentNotAvailable, L"(3)"), Pair(ItemSetBonusesNotAvailable, L"+1 to all skills")));
}

TEST_F(ItemSetTest, ConvertsDamageByTheNumberOfPieces) {
    world.Record("hero", {{"Class", "Character"}, {"characterLife", 10}});
    Character& hero = world.Spawn<Character>("hero");
    MakeSet("kings", {{"conversionInType", "Fire"}, {"conversionOutType", "Cold"}, {"conversionPercentage", {0, 30}}});
    std::vector<float> shares;
    for (const char* piece : {"ring", "cloak"}) {
        hero.AddItemToSet("kings", piece);
        // The accumulator sums up what it is given, so a reused one would carry the share for one
        // piece into that for two.
        ConversionAttributeAccumulator conversions;
        hero.GetEquipConversionAttributes(conversions);
        shares.push_back(conversions.GetData().at(0).total);
    }
    EXPECT_THAT(shares, ElementsAre(0, testing::FloatEq(0.3f)));
}

TEST_F(ItemSetTest, GivesWhatTheNumberOfPiecesSays) {
    for (const char* skill : {"strike", "answer"}) world.Record(skill, {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    world.Record("hero", {{"Class", "Character"}, {"characterLife", 10}});
    gGameEngine->EnableGameEngine();
    Character& hero = world.Spawn<Character>("hero");
    hero.SetIsControllingCharacter(true);
    SkillManager& skills = hero.GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    // Level 3 is what the hero has without the set; the states below build on it and must come
    // back to it.
    skills.CreateAndLoadSkill("strike", 3, Skill_Operation::None, masteryId, parentId);

    // Strike goes from 3 to 4, 4 and 6 with one, two and three pieces. The granted skill comes
    // with the second piece and stays with the third, although its list has only two entries.
    const ItemSet& set = MakeSet("kings", {{"augmentSkillName1", "strike"},
                                           {"augmentSkillLevel1", {1, 1, 3}},
                                           {"itemSkillName", "answer"},
                                           {"itemSkillLevel", {0, 1}},
                                           {"petBonusName", "tamer"},
                                           {"petBonusLevel", {0, 0, 1}}});
    // Without petBonusLevel the pet bonus holds from the first piece on.
    const ItemSet& always = MakeSet("queens", {{"petBonusName", "tamer"}});
    const auto getState = [&] {
        const auto* strike = ObjectManager::GetObject<Skill>(skills.FindSkillId("strike"));
        return std::array{static_cast<int>(strike->GetCurrentLevel()),
                          static_cast<int>(skills.GetItemSkillList().size()),
                          static_cast<int>(gGameEngine->GetPetBonuses().GetActive().size())};
    };
    // `pieces` is the count after the change. Skills have separate calls for more and fewer
    // pieces, but PetBonusInstall serves both ways and decides by the count alone whether the
    // bonus stays.
    const auto wear = [&](int pieces, bool isMore) {
        isMore ? set.SkillAugmentInstall(hero, pieces) : set.SkillAugmentRemove(hero, pieces);
        set.PetBonusInstall(hero, pieces);
        return getState();
    };
    EXPECT_THAT(wear(1, true), ElementsAre(4, 0, 0));
    EXPECT_THAT(wear(2, true), ElementsAre(4, 1, 0));
    EXPECT_THAT(wear(3, true), ElementsAre(6, 1, 1));
    EXPECT_THAT(wear(2, false), ElementsAre(4, 1, 0));
    EXPECT_THAT(wear(1, false), ElementsAre(4, 0, 0));
    EXPECT_THAT(wear(0, false), ElementsAre(3, 0, 0));

    // The first set's bonus is gone by now, so the number of active ones comes from this set
    // alone. A second piece must not add the same bonus again.
    for (const auto& [pieces, count] : {std::pair{1, 1}, {2, 1}, {1, 1}, {0, 0}}) {
        always.PetBonusInstall(hero, pieces);
        EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), static_cast<size_t>(count)) << pieces;
    }
    gGameEngine->ExitPlayingMode();
}

}  // namespace
}  // namespace GAME
