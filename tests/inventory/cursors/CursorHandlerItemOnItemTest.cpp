/*
 * Uses one item on another: relics, enchantments and transmuters on equipment, and pieces of a
 * relic on each other. The used item stays in its sack while the cursor looks for a target. A
 * click on a fitting item of equipment opens a question, and only after a yes, handled by the
 * cursor's Update and the frames after it, does the item go into its target. Joining pieces needs
 * no question. The tests also check which question is asked, what ends the mode, and what is
 * highlighted or drawn.
 */
#include "engine/graphics/GraphicsCanvas.h"
#include "game/inventory/cursors/CursorHandlerItemOnItem.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemEquipment.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

class CursorHandlerItemOnItemTest : public CursorFixture {
protected:
    // The empty mirror names no item to transmute into, the other two name the crown. The vow and
    // the bound mirror are soulbound, which changes the questions and bars the transfer stash.
    CursorHandlerItemOnItemTest() {
        RecordItem("varnish", "ItemEnchantment", {{"head", true}});
        RecordItem("vow", "ItemEnchantment", {{"head", true}, {"soulbound", true}});
        world.Record("golden.msh", {});
        RecordItem("crown", "ArmorProtective_Head", {{"mesh", "golden.msh"}});
        RecordItem("empty mirror", "ItemTransmuter", {{"emptyBitmap", "small.tex"}, {"fullBitmap", "small.tex"}});
        RecordItem("mirror", "ItemTransmuter", {{"fullBitmap", "small.tex"}, {"transmuteDbr", "crown"}});
        RecordItem("bound mirror", "ItemTransmuter",
                   {{"fullBitmap", "small.tex"}, {"transmuteDbr", "crown"}, {"soulbound", true}});
        world.Record("silver.msh", {});
        RecordItem("tiara", "ArmorProtective_Head", {{"mesh", "silver.msh"}});
    }

    static ItemEquipment& GetEquipment(unsigned itemId) { return *ObjectManager::GetObject<ItemEquipment>(itemId); }
    static bool HoldsAnything(unsigned itemId) {
        const ItemEquipment& item = GetEquipment(itemId);
        return item.HasRelic() || item.HasEnchantment() || item.HasTransmute();
    }
};

// Runs through 27 combinations of item, source and target sack. No comes first because it leaves
// the item in its sack, where the same id can be used again for yes.
TEST_F(CursorHandlerItemOnItemTest, AnItemGoesIntoAnotherAfterYesAndStaysAfterNo) {
    for (const char* record : {"relic", "varnish", "mirror"}) {
        for (const ItemSource from : kSacks) {
            for (const ItemSource to : kSacks) {
                SCOPED_TRACE(testing::Message() << record << static_cast<int>(from) << static_cast<int>(to));
                const unsigned itemId = Put(from, record, 0, 0), capId = Put(to, "cap", 2, 1);
                for (const unsigned char answer : {kNo, kYes}) {
                    Use(from, itemId);
                    EXPECT_TRUE(Click(to, 2, 1));
                    // A second click or an Escape must not get past the open question.
                    EXPECT_FALSE(Click(to, 2, 1) || cursor->Escape()) << "while the question is open";
                    Answer(answer);
                    EXPECT_TRUE(cursor->IsComplete());
                    EXPECT_EQ(HoldsAnything(capId), answer == kYes);
                    EXPECT_EQ(GetSack(from).ContainsItem(itemId), answer == kNo);
                }
                EmptySacks();
            }
        }
    }
}

TEST_F(CursorHandlerItemOnItemTest, AYesComesTooLateForAnItemThatHasGone) {
    for (const bool isTargetGone : {true, false}) {
        const unsigned relicId = Put(kBag, "relic", 0, 0), capId = Put(kBag, "cap", 2, 1);
        Use(kBag, relicId);
        ASSERT_TRUE(Click(kBag, 2, 1));
        controller->SendDropItemRandom(isTargetGone ? capId : relicId);
        world.Frames(2);
        // Clears what the drop has logged, so that a match below can come only from the answer.
        world.ClearLogs();
        Answer(kYes);
        EXPECT_FALSE(world.HasLogged("Attempting to use"));
        // The relic must still be in the bag when it was the cap that went, so it isn't used up
        // without a target.
        EXPECT_EQ(GetSack(kBag).ContainsItem(relicId), isTargetGone);
        EmptySacks();
    }
}

TEST_F(CursorHandlerItemOnItemTest, ARelicLeavesATransferSackThatIsNoLongerShown) {
    const unsigned capId = Wear("cap", Slot::Head);
    Wear("sword", Slot::HandRight);
    Use(kTransfer, Put(kTransfer, "relic", 0, 0));
    // The relic lies in sack 0, so the yes must take it from there and not from the sack now
    // shown.
    gGameEngine->SetCurrentTransferSackIndex(1);
    ASSERT_EQ(gGameEngine->GetCurrentTransferSackIndex(), 1u);
    bool flag = false;
    EXPECT_TRUE(cursor->IsEquipConflict(Slot::HandRight, flag));
    // An empty slot is a conflict as well, since there is nothing to put the relic into.
    EXPECT_TRUE(cursor->IsEquipConflict(Slot::Feet, flag));
    EXPECT_FALSE(cursor->IsEquipConflict(Slot::Head, flag));
    EXPECT_TRUE(cursor->PrimaryEquipActivate(Slot::Head));
    EXPECT_EQ(GetQuestion(), "tagComponentConfirmation");
    Answer(kYes);
    EXPECT_TRUE(HoldsAnything(capId));
    EXPECT_TRUE(gGameEngine->GetTransferSacks()[0]->GetInventory().empty());
}

TEST_F(CursorHandlerItemOnItemTest, PiecesOfARelicAreJoinedWithoutAQuestion) {
    const unsigned targetId = Put(kBag, "fragment", 1, 0);
    Use(kBag, Put(kBag, "fragment", 0, 0));
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), testing::Contains(19));
    EXPECT_TRUE(Click(kBag, 1, 0));
    EXPECT_TRUE(cursor->IsComplete());
    world.Frames(2);
    EXPECT_EQ(Show(kBag), ". f . / . . .");
    // One piece and one piece make level 2 of 3. The target keeps its id, and as its stack size is
    // still 1, Show gives a plain "f".
    EXPECT_EQ(ObjectManager::GetObject<ItemRelic>(targetId)->GetRelicLevel(), 2u);
}

TEST_F(CursorHandlerItemOnItemTest, TheQuestionTellsWhatIsLostOrBound) {
    // The place is that of the target; the used item always lies in the bag. A soulbound warning
    // appears only if something changes: the vow on a cap gives one, on the already bound oath it
    // doesn't. Covering a vow with varnish has a tag of its own. The row without a question is a
    // bound item on a target in the transfer stash, which is refused.
    const struct {
        const char *used, *target;
        ItemReplicaInfo holds;
        ItemSource place;
        const char* question;
    } cases[] = {
        {"varnish", "cap", {}, kBag, "tagEnchantmentConfirmation"},
        {"vow", "cap", {}, kBag, "tagEnchantmentSoulboundConfirmation"},
        {"vow", "oath", {}, kBag, "tagEnchantmentConfirmation"},
        {"varnish", "cap", {.enchantmentName = "varnish"}, kBag, "tagEnchantmentOverwrite"},
        {"vow", "cap", {.enchantmentName = "varnish"}, kBag, "tagEnchantmentSoulboundOverwrite"},
        {"vow", "cap", {.enchantmentName = "vow"}, kBag, "tagEnchantmentOverwrite"},
        {"varnish", "cap", {.enchantmentName = "vow"}, kBag, "tagEnchantmentSoulboundRemoval"},
        {"vow", "cap", {}, kTransfer, ""},
        {"empty mirror", "cap", {}, kBag, "tagTransmuteDestroy"},
        {"empty mirror", "cap", {}, kStash, "tagTransmuteConfirmation"},
        {"mirror", "cap", {}, kBag, "tagTransmuteConfirmation"},
        {"bound mirror", "cap", {}, kBag, "tagTransmuteSoulboundConfirmation"},
        {"bound mirror", "oath", {.transmuteName = "tiara"}, kBag, "tagTransmuteOverwrite"},
        {"bound mirror", "cap", {.transmuteName = "tiara"}, kBag, "tagTransmuteSoulboundOverwrite"},
    };
    for (const auto& [used, target, holds, place, question] : cases) {
        ItemEquipment& item = GetEquipment(Put(place, target, 1, 0));
        if (!holds.enchantmentName.empty()) item.AddEnchantment(holds.enchantmentName, 1, 1);
        if (!holds.transmuteName.empty()) item.AddTransmute(holds.transmuteName);
        Use(kBag, Put(kBag, used, 0, 0));
        Click(place, 1, 0);
        EXPECT_EQ(GetQuestion(), question) << used << " on " << target;
        // Holds for the refused row too: a target that may not be used leaves the mode running.
        EXPECT_FALSE(cursor->IsComplete());
        EmptySacks();
    }
}

TEST_F(CursorHandlerItemOnItemTest, AnUnfitTargetKeepsTheModeAndNoTargetEndsIt) {
    const unsigned itemId = Put(kBag, "varnish", 0, 0), swordId = Put(kBag, "sword", 1, 0);
    // Column 0 is the varnish itself and column 2 is empty, and both end the mode. Column 1 is a
    // sword the varnish doesn't fit, after which another target can be tried.
    const struct {
        float column;
        bool ends;
    } cases[] = {{0, true}, {1, false}, {2, true}};
    for (const auto& [column, ends] : cases) {
        Use(kBag, itemId);
        // Marked by hand to show that the end of the mode clears the list of fitting items.
        bags->AddItemCompatibleWithEnchants(swordId);
        EXPECT_FALSE(Click(kBag, column, 0));
        EXPECT_EQ(cursor->IsComplete(), ends) << column;
        EXPECT_EQ(bags->IsItemCompatibleWithEnchants(swordId), !ends);
    }

    Use(kBag, itemId);
    controller->SendRemoveItemFromInventory(itemId);
    world.Frame();
    // The sword alone would keep the mode running, so its end here is due to the missing varnish.
    EXPECT_FALSE(Click(kBag, 1, 0));
    EXPECT_TRUE(cursor->IsComplete()) << "its item is gone";
}

TEST_F(CursorHandlerItemOnItemTest, HighlightsMarkTheItemItselfAndWhetherItFits) {
    for (const ItemSource sack : kSacks) {
        Put(sack, "cap", 1, 0);
        Put(sack, "sword", 2, 0);
        Use(sack, Put(sack, "varnish", 0, 0));
        EXPECT_EQ(GetHighlights(sack, 0, 0), (Highlights{.neutral = {Cells(0, 0)}}));
        EXPECT_EQ(GetHighlights(sack, 1, 0), (Highlights{.accepted = {Cells(1, 0)}, .neutral = {Cells(0, 0)}}));
        EXPECT_EQ(GetHighlights(sack, 2, 0), (Highlights{.neutral = {Cells(0, 0)}, .refused = {Cells(2, 0)}}));
    }
    Use(kBag, Put(kBag, "vow", 0, 1));
    // A soulbound item is refused over the transfer stash although the cap would fit. Nothing is
    // neutral, as the vow lies in the bag and not in the sack pointed at.
    EXPECT_EQ(GetHighlights(kTransfer, 1, 0), (Highlights{.refused = {Cells(1, 0)}}));
    Use(kBag, Put(kBag, "mirror", 1, 1));
    EXPECT_EQ(GetHighlights(kStash, 1, 0), Highlights{});
}

TEST_F(CursorHandlerItemOnItemTest, ItSoundsAndShowsItsItemUntilItAsks) {
    Put(kBag, "cap", 1, 0);
    Use(kBag, Put(kBag, "relic", 0, 0));
    cursor->PlayActivationSound();
    EXPECT_EQ(CountHeard("chime"), 1);
    GraphicsCanvas canvas;
    cursor->Render(canvas);
    Click(kBag, 1, 0);
    // With the question open the item is no longer drawn, so the canvas keeps the one rectangle
    // from before the click.
    cursor->Render(canvas);
    EXPECT_EQ(canvas.GetRects().size(), 1u);
}

}  // namespace
}  // namespace GAME
