/*
 * Checks that reading a lore note pays experience, shows a text and sends an event, and that a
 * note already known to the hero does none of this again. The fixture's Use stands for a player,
 * who is asked whether the item may be used; calling Use on the item skips that question, so the
 * item must refuse repeats by itself. Records and texts of "letter" are shared by the tests.
 */
#include "engine/core/GameInfo.h"
#include "game/items/story/ItemNote.h"
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

struct ItemNoteTest : HeroFixture {
    ItemNoteTest() {
        Record("letter", "ItemNote", {{"itemText", "letterText"}, {"experienceBonus", {100, 200, 300}}});
        world.Text("letterText", L"Who goes there? Nobody. Run!");
        world.Text("tagNoteExcerpt", L"'%s'");
        world.Text("ExperienceFormat", L"%d experience");
    }

    // A reference to the list that the world fills, so events sent later show up here.
    std::vector<GameEvent_LoreNote>& readings = world.Capture<GameEvent_LoreNote>();
};

TEST_F(ItemNoteTest, ANoteIsReadOnce) {
    Item& letter = Give({.baseName = "letter"});
    EXPECT_FALSE(letter.CanBePlacedInTransferStash());
    Use(letter);
    EXPECT_EQ(CountCarried("letter"), 0);
    ASSERT_EQ(readings.size(), 1u);
    EXPECT_TRUE(readings[0].isNew);
    EXPECT_THAT(hero->GetLoreCodex(), testing::ElementsAre(readings[0].noteId));
    // The item has left the bags, but the id in the event and the codex must still lead to a
    // living note.
    EXPECT_NE(ObjectManager::GetObject<ItemNote>(readings[0].noteId), nullptr);
    ASSERT_EQ(gEngine->GetCinematicTexts().size(), 1u);
    const CinematicText shown = gEngine->GetCinematicTexts().front();
    EXPECT_EQ(shown.title, L"tagLoreBonus");
    EXPECT_EQ(shown.text, L"100 experience");
    EXPECT_EQ(shown.type, CinematicTextType::Bonus);

    Make({.baseName = "letter"}).Use(hero);  // as a command does, which doesn't ask first
    EXPECT_EQ(hero->GetExperiencePoints(), 100u);
    EXPECT_EQ(hero->GetPlayStats().GetNumberOfLoreNotesCollected(), 1u);
    EXPECT_EQ(hero->GetLoreCodex().size(), 1u);
    EXPECT_EQ(host.notesRead, 1);
}

TEST_F(ItemNoteTest, AfterLoadingASecondCopyLiesUnseenAndIsNotUsed) {
    Record("diary", "ItemNote");
    Use(Give({.baseName = "letter"}));
    SaveAndLoad();
    // The unread diary is the control: it lies equally far away, so only the codex, restored by
    // loading, can hide the letter. A frame has to pass before visibility is checked.
    const Item& letter = Drop({.baseName = "letter"}, 10);
    const Item& diary = Drop({.baseName = "diary"}, 10);
    world.Frame();
    EXPECT_FALSE(letter.IsVisible());
    EXPECT_TRUE(diary.IsVisible());
    bool consumed = false;
    EXPECT_FALSE(letter.AllowUse(consumed));

    Use(Give({.baseName = "letter"}));
    EXPECT_EQ(CountCarried("letter"), 1);
    EXPECT_EQ(hero->GetExperiencePoints(), 100u);
}

TEST_F(ItemNoteTest, TheMainPlayerGainsByTheDifficultyWhoeverReadsIt) {
    Player& other = SpawnPlayer();
    const struct {
        std::vector<RecordValue> bonuses;
        int difficulty;
        // The difficulty is the index into the bonuses. Difficulty 2 is past the end of {10, 20},
        // so the last value counts; a negative bonus or none gives nothing.
        unsigned gain;
    } notes[] = {{{10, 20, 30}, 1, 20}, {{10, 20}, 2, 20}, {{-5}, 0, 0}, {{}, 0, 0}};
    unsigned count = 0;
    for (const auto& [bonuses, difficulty, gain] : notes) {
        // Each note needs a name of its own, so that no case meets a note that was read before.
        const std::string name = "page" + std::to_string(++count);
        Record(name, "ItemNote", {LoadTable::Entry("experienceBonus", bonuses)});
        gEngine->GetGameInfo()->SetDifficulty(difficulty);
        const unsigned before = hero->GetExperiencePoints();
        Make({.baseName = name}).Use(&other);
        EXPECT_EQ(hero->GetExperiencePoints() - before, gain) << name;
    }
    EXPECT_EQ(readings.size(), count);
    EXPECT_EQ(gEngine->GetCinematicTexts().size(), 2u) << "no experience, no text";
    // The event comes for any reader here, but the host's count and the codex stay untouched when
    // another player reads.
    EXPECT_EQ(host.notesRead, 0);
    EXPECT_TRUE(other.GetLoreCodex().empty());
}

TEST_F(ItemNoteTest, ItsTooltipHasTheFirstSentenceAndSaysWhetherItIsKnown) {
    const std::string name = "15 letter", excerpt = "16 'Who goes there?' ~";
    Item& carried = Make({.baseName = "letter"});
    // On the ground the help line is missing, yet the line for a known note appears in both places
    // once the hero has read it.
    Item& lying = Drop({.baseName = "letter"}, 10);
    EXPECT_EQ(GetTooltip(carried), (Lines{name, excerpt, "", "33 tagNoteHelp"}));
    EXPECT_EQ(GetTooltip(lying), (Lines{name, excerpt}));
    carried.Use(hero);
    for (Item* letter : {&carried, &lying})
        EXPECT_EQ(GetTooltip(*letter), (Lines{name, excerpt, "", "33 tagNoteKnown"}));

    carried.SuppressTextDirections(true);
    // Without the end of a sentence there is no excerpt, and with directions suppressed the line
    // for a known note goes too, which leaves the name.
    world.Text("letterText", L"It has no end");
    EXPECT_EQ(GetTooltip(carried), Lines{name});
}

}  // namespace
}  // namespace GAME
