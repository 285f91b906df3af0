/*
 * Uses items from a bag through a cursor and checks what is consumed, what is asked first and what
 * the answer does. Each test records an item, gives it to the player and calls Use, then reads the
 * cursor, the pending question and the bag. Where a question is open, Answer finishes the use, and
 * the cursor is complete only afterwards.
 */
#include "game/core/GameUIInterface.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"
#include "game/player/PlayStats.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

using CursorHandlerItemUseTest = CursorFixture;

TEST_F(CursorHandlerItemUseTest, APotionIsDrunkAtOnce) {
    RecordItem("tonic", "OneShot_PotionHealth", {{"bonusLifePoints", 100}});
    player->SubtractLife(500, {PlayStatsDamageType::kCombatAttribute}, false, false);
    Use(kBag, Give("tonic", 3));
    EXPECT_TRUE(cursor->IsComplete());
    world.Frames(2);
    // Three were given, so t2 means that one use took exactly one from the stack.
    EXPECT_EQ(Show(kBag), "t2 . . / . . .");
}

TEST_F(CursorHandlerItemUseTest, ADevotionResetAsksWhenThereIsSomethingToReset) {
    struct Host : GameUIInterface {
        void ResetDevotion() override { ++resets; }
        int resets = 0;
    } host;
    gGameEngine->SetUI(&host);
    RecordItem("draught", "ItemDevotionReset");
    const unsigned itemId = Give("draught");
    Use(kBag, itemId);
    EXPECT_TRUE(cursor->IsComplete());
    EXPECT_EQ(GetQuestion(), "");

    // With a total of 3 against 2 points the same item now raises the question, which it didn't
    // above.
    player->AddTotalDevotionPoints(3);
    player->SetDevotionPoints(2);
    // The refusal goes first because consent uses up the item that both rounds share.
    for (const unsigned char answer : {kNo, kYes}) {
        Use(kBag, itemId);
        cursor->SecondaryInitialize();
        EXPECT_FALSE(cursor->Escape());
        EXPECT_EQ(GetQuestion(), "tagDevotionResetConfirmation");
        Answer(answer);
        EXPECT_TRUE(cursor->IsComplete());
        // A refusal leaves the count at 0 and the one consent raises it to 1, so the answer
        // doubles as the expected count.
        EXPECT_EQ(host.resets, answer);
        EXPECT_EQ(Find(itemId) == nullptr, answer == kYes);
    }
    // The host is a local of this test, so the engine must let go of it before it dies.
    gGameEngine->SetUI(nullptr);
}

TEST_F(CursorHandlerItemUseTest, ABoosterAsksBeforeItEndsTheOppositeOne) {
    RecordItem("mandate", "ItemFactionBooster", {{"boostedFaction", "outlaws"}, {"boostedMultiplier", 2}});
    RecordItem("warrant", "ItemFactionWarrant", {{"boostedFaction", "outlaws"}, {"boostedMultiplier", 2}});
    const struct {
        const char *record, *question;
        unsigned char answer;
        bool isUsed, gainsMore;
    } steps[] = {
        {"mandate", "", kNo, true, true},
        {"mandate", "", kYes, false, true},
        {"warrant", "tagFactionWarrantConfirmation", kNo, false, true},
        {"warrant", "tagFactionWarrantConfirmation", kYes, true, false},
        {"mandate", "tagFactionMandateConfirmation", kYes, true, true},
    };
    // The steps build on each other: the boost left by one decides whether the next asks, so their
    // order matters.
    for (const auto& [record, question, answer, isUsed, gainsMore] : steps) {
        const unsigned itemId = Give(record);
        Use(kBag, itemId);
        EXPECT_EQ(GetQuestion(), question);
        Answer(answer);
        EXPECT_TRUE(cursor->IsComplete());
        EXPECT_EQ(Find(itemId) == nullptr, isUsed) << record << " " << question;
        EXPECT_EQ(gGameEngine->IsFactionPositiveBoosted(FactionType::Outlaws), gainsMore);
        EmptySacks();
    }
}

}  // namespace
}  // namespace GAME
