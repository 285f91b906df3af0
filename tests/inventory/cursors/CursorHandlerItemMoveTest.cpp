/*
 * Moves items on the cursor between the bag, the two stashes, the equipment slots, the ground,
 * merchants and trades. A typical test lays out a sack, picks an item up, clicks, lets the
 * commands run, and then compares the sack's string, the held item and the number of carried
 * items. That number also covers an item on the cursor that lies in no bag, which is how lost or
 * doubled items show. Later tests cover the questions asked before a bound item is destroyed, and
 * the highlights and picture of the cursor.
 */
#include <functional>

#include "engine/core/Engine.h"
#include "engine/core/Options.h"
#include "engine/data/CheckedStream.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "engine/graphics/GraphicsEngine.h"
#include "game/core/DialogManager.h"
#include "game/core/GameUIInterface.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/cursors/CursorHandlerItemMove.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/PlayerManagerClient.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

constexpr char kEmptySack[] = ". . . / . . .";

class CursorHandlerItemMoveTest : public CursorFixture {
protected:
    // Empty both when the cursor has no id and when its item no longer exists.
    std::string GetHeld() const { return Find(cursor->GetId()) ? Find(cursor->GetId())->GetObjectName() : ""; }
    size_t CountCarried() {  // once the commands have run; what is worn isn't among it
        world.Frames(2);
        return player->GetInventory().GetInventoryItems().size();
    }
    // Six full stacks of one cell each take up the three by two cells and leave no room to stack
    // onto.
    void FillBag() {
        while (GetSack(kBag).GetInventory().size() < 6) Give("leaf", kFullStack);
    }
};

TEST_F(CursorHandlerItemMoveTest, AnItemTravelsThroughSlotAndStashesToTheGround) {
    PickUp(kBag, Put(kBag, "cap", 0, 0));
    // A slot that doesn't fit refuses and keeps the cap on the cursor, so the next line can still
    // place it.
    EXPECT_FALSE(cursor->PrimaryEquipActivate(Slot::Feet));
    EXPECT_TRUE(cursor->PrimaryEquipActivate(Slot::Head));
    EXPECT_TRUE(cursor->IsComplete());
    world.Frames(2);
    EXPECT_EQ(player->GetAttachedItems().size(), 1u);

    TakeOff(Slot::Head);
    EXPECT_TRUE(Click(kStash, 1, 1));
    EXPECT_EQ(CountCarried(), 0u);
    EXPECT_TRUE(player->GetAttachedItems().empty());
    SaveAndLoad();
    ASSERT_EQ(Show(kStash), ". . . / . c .");

    PickUp(kStash, GetSack(kStash).GetFirstItem());
    EXPECT_TRUE(Click(kTransfer, 2, 0));
    ASSERT_EQ(Show(kTransfer), ". . c / . . .");

    PickUp(kTransfer, GetSack(kTransfer).GetFirstItem());
    // The cap lies in no bag, yet it is the player's as soon as the pick-up's command has run.
    EXPECT_EQ(CountCarried(), 1u);
    cursor->ActivateWorld();
    EXPECT_TRUE(cursor->IsComplete());
    EXPECT_EQ(CountCarried(), 0u);
    EXPECT_EQ(CountOnGround("cap"), 1);
    for (const ItemSource sack : kSacks) EXPECT_EQ(Show(sack), kEmptySack);
}

TEST_F(CursorHandlerItemMoveTest, EverySackTakesStacksSwapsOrRefusesAlike) {
    // Each row starts from "h5 l10 f / r . .", and a stack holds 10. Seven herbs onto five make
    // 12, so 10 stay and 2 are held. A plank at column 2 would reach past the edge and is moved to
    // columns 1 and 2. At column 0.5 it covers the relic alone in row 1 and swaps with it, but in
    // row 0 it covers herb and leaf, and two items can't be swapped for one.
    const struct {
        const char* held;
        unsigned stack;
        float column, row;
        bool answer;
        const char *sack, *heldAfter;
        unsigned stackAfter;
    } cases[] = {
        {"leaf", 2, 2, 1, true, "h5 l10 f / r . l2", "", 0},
        {"plank", 1, 2, 1, true, "h5 l10 f / r p p", "", 0},  // moved in from the edge
        {"herb", 5, 0, 0, true, "h10 l10 f / r . .", "", 0},
        {"herb", 7, 0, 0, true, "h10 l10 f / r . .", "herb", 2},
        {"relic", 2, 0, 1, true, "h5 l10 f / r3 . .", "", 0},
        {"leaf", 3, 1, 0, true, "h5 l3 f / r . .", "leaf", 10},  // a full stack is swapped
        {"leaf", 3, 0, 0, true, "l3 l10 f / r . .", "herb", 5},
        {"fragment", 1, 2, 0, true, "h5 l10 f / r . .", "fragment", 1},
        {"plank", 1, 0.5f, 1, true, "h5 l10 f / p p .", "relic", 1},
        {"plank", 1, 0.5f, 0, false, "h5 l10 f / r . .", "plank", 1},
        {"ghost", 1, 2, 1, false, "h5 l10 f / r . .", "ghost", 1},
        {"ghost", 1, 0, 0, false, "h5 l10 f / r . .", "ghost", 1},
        {"mast", 1, 1, 1, false, "h5 l10 f / r . .", "mast", 1},
    };
    for (const ItemSource sack : kSacks) {
        for (const auto& row : cases) {
            SCOPED_TRACE(testing::Message() << row.held << " to " << row.sack << " in " << static_cast<int>(sack));
            Put(sack, "herb", 0, 0, 5);
            Put(sack, "leaf", 1, 0, kFullStack);
            Put(sack, "fragment", 2, 0);
            Put(sack, "relic", 0, 1);
            // Carry gives the player an item without a place in the bag, so the cells are as the
            // row expects.
            PickUp(kBag, Carry(row.held, row.stack));
            EXPECT_EQ(Click(sack, row.column, row.row), row.answer);
            // The flag adds one for the item still held, which is carried but lies in no sack.
            EXPECT_EQ(CountCarried(), GetSack(kBag).GetInventory().size() + !cursor->IsComplete());
            EXPECT_EQ(Show(sack), row.sack);
            EXPECT_EQ(GetHeld(), row.heldAfter);
            if (!cursor->IsComplete()) EXPECT_EQ(Find(cursor->GetId())->GetStackSize(), row.stackAfter);
            EmptySacks();
        }
    }
}

// The recovery command is given a fresh object id beside that of the held cap. Whether it has run
// before the put-down (two frames) or not (none), one cap must remain, whichever of the four ways
// it was picked up.
TEST_F(CursorHandlerItemMoveTest, WhatAnEnchanterStripsOnTheCursorIsPutDownOnce) {
    const std::function<void()> pickUps[] = {
        [&] { PickUp(kBag, Put(kBag, "cap", 0, 0)); },
        [&] { PickUp(kStash, Put(kStash, "cap", 0, 0)); },
        [&] { PickUp(kTransfer, Put(kTransfer, "cap", 0, 0)); },
        [&] { Wear("cap", Slot::Head), TakeOff(Slot::Head); },
    };
    const struct {
        int framesLater;
        std::function<bool()> putDown;
    } clicks[] = {
        {2, [&] { return Click(kBag, 1, 1); }},
        {2, [&] { return Click(kStash, 1, 1); }},
        {2, [&] { return cursor->PrimaryEquipActivate(Slot::Head); }},
        {2, [&] { return cursor->Escape(); }},
        {0, [&] { return cursor->Escape(); }},
        {0, [&] { return cursor->SetId(0), true; }},  // into the enchanter's window, which is then closed
    };
    // Counts the head slot and the three sacks: 0 means the cap was lost, 2 that it was doubled.
    const auto countPlaces = [&] {
        size_t count = equipment->GetItem_Head() != 0;
        for (const ItemSource sack : kSacks) count += GetSack(sack).GetInventory().size();
        return count;
    };
    for (const auto& pickUp : pickUps) {
        for (const auto& click : clicks) {
            SCOPED_TRACE(testing::Message() << "pick-up " << &pickUp - pickUps << ", click " << &click - clicks);
            pickUp();
            controller->SendEnchanterRecoveryCmd(cursor->GetId(), ObjectManager::CreateObjectID(),
                                                 /*recoverRelic=*/false, /*removeEnchantment=*/false);
            world.Frames(click.framesLater);
            EXPECT_TRUE(click.putDown());
            world.Frames(2);
            EXPECT_EQ(countPlaces(), 1u);
            cursor.reset();
            // The count is repeated after loading, since a second cap could also come out of the
            // save.
            SaveAndLoad();
            EXPECT_EQ(countPlaces(), 1u);
            // EmptySacks doesn't reach what is worn, so a cap left in the head slot would spoil
            // the next round.
            controller->SendRemoveItemFromInventory(equipment->GetItem_Head());
            EmptySacks();
        }
    }
}

TEST_F(CursorHandlerItemMoveTest, AnItemStaysOnTheCursorWhenTheFormerHandlerEndsAfterItsPickUp) {
    PickUp(kBag, Put(kBag, "leaf", 0, 0));
    // Keeps the first handler alive past the second pick-up, the reverse of the order in PickUp.
    // Its Escape puts back the leaf and must not disturb the cap held by the newer handler.
    const std::unique_ptr<CursorHandler> former = std::move(cursor);
    PickUp(kBag, Put(kBag, "cap", 1, 0));
    former->Escape();
    controller->SendEnchanterRecoveryCmd(cursor->GetId(), ObjectManager::CreateObjectID(), /*recoverRelic=*/false,
                                         /*removeEnchantment=*/false);
    world.Frames(2);
    EXPECT_TRUE(Click(kBag, 1, 1));
    EXPECT_EQ(Show(kBag), "l . . / . c .");
    // A cap that is sent back without a place of its own goes to the empty head slot, so a filled
    // slot would show that it had left the cursor.
    EXPECT_EQ(equipment->GetItem_Head(), 0u);
}

TEST_F(CursorHandlerItemMoveTest, EscapeReturnsTheItemToItsPlaceOrFindsAnother) {
    for (const ItemSource sack : kSacks) {
        SCOPED_TRACE(static_cast<int>(sack));
        PickUp(sack, Put(sack, "plank", 1, 1));
        EXPECT_TRUE(cursor->Escape());
        EXPECT_TRUE(cursor->IsComplete());
        EXPECT_EQ(CountCarried(), sack == kBag ? 1u : 0u);
        EXPECT_EQ(Show(sack), ". . . / . p p");

        PickUp(sack, GetSack(sack).GetFirstItem());
        // The herb blocks the right half of the plank's old place. The plank then goes to the
        // first free cells of the bag, even if it came from a stash.
        Put(sack, "herb", 2, 1);
        EXPECT_TRUE(cursor->SecondaryStashActivate({}));
        EXPECT_EQ(Show(kBag), sack == kBag ? "p p . / . . h" : "p p . / . . .");
        EmptySacks();
    }

    PickUp(kStash, Put(kStash, "cap", 0, 0));
    Put(kStash, "herb", 0, 0);
    EXPECT_TRUE(cursor->Cancel());
    EXPECT_NE(equipment->GetItem_Head(), 0u) << "an empty slot goes before the bags";
}

// The herb is picked up in bag 1 at column 2 and swapped in the stash for a plank, which takes
// over the herb's way back. Though bag 0 is in focus by then, the plank returns to bag 1, and
// being two cells wide it is moved in to columns 1 and 2.
TEST_F(CursorHandlerItemMoveTest, TheWayBackLeadsToTheBagThatWasShownAndNeverOverItsEdge) {
    bags->AddSack();
    bags->SetFocusSackNumber(1);
    PickUp(kBag, Put(kBag, "herb", 2, 1));
    bags->SetFocusSackNumber(0);
    Put(kStash, "plank", 0, 0);
    EXPECT_TRUE(Click(kStash, 0, 0));
    EXPECT_TRUE(cursor->Cancel());
    EXPECT_EQ(Show(kBag), kEmptySack);
    bags->SetFocusSackNumber(1);
    EXPECT_EQ(Show(kBag), ". . . / . p p");
}

TEST_F(CursorHandlerItemMoveTest, AHandlerThatIsDeletedLosesNothing) {
    PickUp(kBag, Put(kBag, "herb", 1, 0, 4));
    // The pointer is released so that the unique_ptr doesn't delete the handler a second time.
    cursor.release()->DeleteThis();
    EXPECT_EQ(Show(kBag), ". h4 . / . . .");

    PickUp(kBag, GetSack(kBag).GetFirstItem());
    // The sixth stack also takes the cell the herb came from, so no way back is left and Cancel
    // has to refuse.
    FillBag();
    EXPECT_FALSE(cursor->Cancel());
    EXPECT_EQ(GetHeld(), "herb");
    cursor.reset();
    // Six leaf stacks and the herb, which stays the player's without a cell.
    EXPECT_EQ(CountCarried(), 7u);
    EXPECT_EQ(CountOnGround("herb"), 0);

    PickUp(kBag, Carry("leaf", 1));
    cursor.reset();
    EXPECT_EQ(CountCarried(), 8u);
    // Makes room for exactly the single leaf: 9 and 1 are 10. The stacks merge in the frames that
    // follow, and the herb still has no cell, which leaves seven.
    Find(GetSack(kBag).GetFirstItem())->SetStackSize(kFullStack - 1);
    EXPECT_EQ(CountCarried(), 7u) << "a stack has room again";
}

TEST_F(CursorHandlerItemMoveTest, AnItemThatIsGoneEndsTheModeAndAPlayerThatIsGoneRefusesAll) {
    PickUp(kBag, Give("herb"));
    player->TakeItemFromCharacter(cursor->GetId(), 1, /*byStack=*/true, /*byRelicLevel=*/false, /*destroy=*/true);
    EXPECT_FALSE(Click(kBag, 0, 0));
    // With its item destroyed there is nothing to put back, so Escape succeeds and ends the mode.
    EXPECT_TRUE(cursor->Escape());
    EXPECT_TRUE(cursor->IsComplete());

    PickUp(kBag, Give("cap"));
    cursor->SetPlayer(nullptr);
    for (const ItemSource sack : kSacks) EXPECT_FALSE(Click(sack, 0, 0));
    // The calls are joined by ||, so the later ones run only as long as those before them refuse.
    EXPECT_FALSE(cursor->PrimaryEquipActivate(Slot::Head) || cursor->QuickDropInInventory(0) ||
                 cursor->QuickDropInTransfer(0) || cursor->PrimaryTradeActivate() || cursor->PrimaryMarketActivate() ||
                 cursor->SecondaryInventoryActivate() || cursor->Cancel());
    cursor->ActivateWorld();
    EXPECT_EQ(GetHeld(), "cap");
}

TEST_F(CursorHandlerItemMoveTest, WhatAQuestTakesLeavesTheCursorByItself) {
    for (const bool asks : {false, true}) {
        PickUp(kBag, Give("gift"));
        // In the second round a question is open when the item is taken, and Update has to close
        // it along with the mode.
        if (asks) cursor->ActivateWorld();
        cursor->Update();
        EXPECT_FALSE(cursor->IsComplete());
        player->TakeItemFromCharacter(cursor->GetId(), 1, /*byStack=*/true, /*byRelicLevel=*/false, /*destroy=*/true);
        cursor->Update();
        EXPECT_TRUE(cursor->IsComplete());
        EXPECT_EQ(GetQuestion(), "");
    }
}

// A removal that has been sent but hasn't run yet leaves the item in place for the rest of the
// frame. Stacking 3 herbs onto the 2 that are leaving would lose all 5, so the click is refused
// and the 3 go back to their cell.
TEST_F(CursorHandlerItemMoveTest, WhatWasGivenAwayInThisFrameIsNeitherStackedOntoNorWorn) {
    const unsigned soldId = Put(kBag, "herb", 0, 0, 2);
    PickUp(kBag, Put(kBag, "herb", 1, 0, 3));
    controller->SendRemoveItemFromInventory(soldId);
    EXPECT_FALSE(Click(kBag, 0, 0));
    EXPECT_TRUE(cursor->Escape());
    world.Frame();
    EXPECT_EQ(Show(kBag), ". h3 . / . . .");

    PickUp(kBag, Give("sword"));
    controller->SendRemoveItemFromInventory(cursor->GetId());
    EXPECT_FALSE(cursor->PrimaryEquipActivate(Slot::HandRight));
    EXPECT_EQ(equipment->GetItem_HandRight(), 0u);
}

// Of five herbs, two fill the stack of 8 up to 10, and the other three go to the first free cell,
// which gives "h3 h10 .". A sack number that doesn't exist is refused and the stack stays held.
TEST_F(CursorHandlerItemMoveTest, AQuickDropFindsAPlaceOrAStackByItself) {
    Put(kTransfer, "herb", 1, 0, 8);
    PickUp(kBag, Give("herb", 5));
    EXPECT_FALSE(cursor->QuickDropInTransfer(99));
    EXPECT_TRUE(cursor->QuickDropInTransfer(0));
    EXPECT_EQ(CountCarried(), 0u);
    EXPECT_EQ(Show(kTransfer), "h3 h10 . / . . .");

    PickUp(kTransfer, GetSack(kTransfer).GetItemUnderPoint({0, 0}));
    EXPECT_FALSE(cursor->QuickDropInInventory(1)) << "there is no second bag";
    EXPECT_TRUE(cursor->QuickDropInInventory(0));
    EXPECT_TRUE(cursor->IsComplete());
    EXPECT_EQ(Show(kBag), "h3 . . / . . .");
}

TEST_F(CursorHandlerItemMoveTest, ATwoHandedWeaponMakesRoomInBothHands) {
    // The axe takes both slots under one id. The first item it displaces goes to the cursor and a
    // second one needs a cell in the bag. With a full bag a single displaced item is still fine,
    // but sword and buckler together are refused and both stay worn.
    const struct {
        const char *right, *left;
        bool isBagFull, answer;
        const char *held, *bag;
    } cases[] = {
        {"sword", "buckler", false, true, "sword", "b . . / . . ."},
        {"sword", nullptr, false, true, "sword", kEmptySack},
        {nullptr, "buckler", true, true, "buckler", nullptr},
        {"axe", nullptr, true, true, "axe", nullptr},
        {"sword", "buckler", true, false, "axe", nullptr},
    };
    for (const auto& [right, left, isBagFull, answer, held, bag] : cases) {
        SCOPED_TRACE(held);
        const unsigned rightId = right ? Wear(right, Slot::HandRight) : 0;
        const unsigned leftId = left ? Wear(left, Slot::HandLeft) : 0;
        if (isBagFull) FillBag();
        // Carried without a cell, so the axe can be picked up even when the bag is full.
        const unsigned axeId = Carry("axe");
        PickUp(kBag, axeId);
        EXPECT_EQ(cursor->SecondaryEquipActivate(Slot::HandRight), answer);
        EXPECT_EQ(CountHeard("buzz"), answer ? 0 : 1);
        EXPECT_EQ(equipment->GetItem_HandRight(), answer ? axeId : rightId);
        EXPECT_EQ(equipment->GetItem_HandLeft(), answer ? axeId : leftId);
        EXPECT_EQ(GetHeld(), held);
        if (bag) EXPECT_EQ(Show(kBag), bag);
        // Worn items have to be removed by id, since EmptySacks clears the sacks and the cursor
        // only.
        for (const unsigned itemId : {rightId, leftId, axeId}) controller->SendRemoveItemFromInventory(itemId);
        world.Frame();
        EmptySacks();
    }
}

// --- What may not change hands ---------------------------------------------------------------------------------------

TEST_F(CursorHandlerItemMoveTest, ABoundItemIsDestroyedOnlyAfterYes) {
    for (const auto& [record, question] :
         {std::pair("oath", "tagDestroySoulbound"), {"gift", "tagDestroyUntradeable"}}) {
        const unsigned itemId = Put(kBag, record, 2, 0);
        for (const unsigned char answer : {kNo, kYes}) {
            ASSERT_TRUE(GetSack(kBag).ContainsItem(itemId));
            // After a no the item is back in the bag under the same id, so the round for yes can
            // pick it up again.
            PickUp(kBag, itemId);
            EXPECT_FALSE(cursor->PrimaryTradeActivate());
            cursor->ActivateWorld();
            // A second click must not queue another question: after a single answer none may be
            // open.
            cursor->ActivateWorld();
            cursor->Update();
            EXPECT_FALSE(cursor->Escape());
            EXPECT_EQ(GetQuestion(), question);
            Answer(answer);
            EXPECT_TRUE(cursor->IsComplete());
            EXPECT_EQ(GetQuestion(), "");
        }
        EXPECT_EQ(Find(itemId), nullptr);
        EXPECT_EQ(CountOnGround(record), 0);
    }
}

TEST_F(CursorHandlerItemMoveTest, AYesNeverMeetsAnotherItem) {
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    const unsigned oathId = Put(kBag, "oath", 0, 0), herbId = Put(kBag, "herb", 1, 0);
    // This dialog is answered before the oath is even picked up, so its yes is already waiting
    // when the oath asks.
    dialogs.AddDialog(DialogType::YesNo, /*wantsAnswer=*/true, InterestedParty::DestroyItem, L"", /*modal=*/true,
                      /*closable=*/true);
    dialogs.Answer(kYes);
    PickUp(kBag, oathId);
    cursor->ActivateWorld();
    cursor->Update();
    EXPECT_EQ(GetHeld(), "oath") << "an old answer doesn't count";

    cursor.reset();
    EXPECT_EQ(GetQuestion(), "") << "the question goes with its handler";

    PickUp(kBag, oathId);
    cursor->ActivateWorld();
    // Swaps the oath for the herb while the question is open. The yes that follows must destroy
    // neither, so two items are still carried.
    EXPECT_TRUE(Click(kBag, 1, 0));
    Answer(kYes);
    EXPECT_EQ(cursor->GetId(), herbId) << "and with its item";
    EXPECT_EQ(CountCarried(), 2u);
}

TEST_F(CursorHandlerItemMoveTest, ASoulboundItemNeverGetsIntoTheTransferStash) {
    Put(kBag, "oath", 2, 1);
    // The herb's place in the transfer stash becomes the way back of the oath it is swapped with.
    // A soulbound item may not go there, so Cancel has to find it a cell in the bag instead.
    PickUp(kTransfer, Put(kTransfer, "herb", 0, 0));
    EXPECT_TRUE(Click(kBag, 2, 1));
    EXPECT_EQ(GetHighlights(kTransfer, 1, 0), (Highlights{.refused = {Cells(1, 0)}}));
    EXPECT_FALSE(Click(kTransfer, 1, 0));
    EXPECT_FALSE(cursor->QuickDropInTransfer(0));
    EXPECT_EQ(CountHeard("buzz"), 2);
    // Two refusals sound twice but leave one notification.
    ASSERT_EQ(gGameEngine->GetUINotifications().size(), 1u);
    EXPECT_EQ(gGameEngine->GetUINotifications()[0].text, L"tagTransferStashError");

    EXPECT_TRUE(cursor->Cancel());
    EXPECT_EQ(Show(kBag), "o . . / . . h");
    EXPECT_EQ(Show(kTransfer), kEmptySack);
}

// --- Merchants, trades and saves -------------------------------------------------------------------------------------

TEST_F(CursorHandlerItemMoveTest, AMerchantPaysOnceAndASecondaryClickSellsOnlyByOption) {
    RecordItem("jewel", "OneShot", {{"itemCost", 100}});
    world.Record("market", {{"marketRefreshTimeMin", 60}});
    world.Record("keeper", {{"Class", "NpcMerchant"}, {"characterLife", 10}, {"marketFileName", "market"}});
    const unsigned merchantId = world.Spawn<NpcMerchant>("keeper").GetObjectId();
    world.Frames(30);

    using Action = void (*)(CursorHandler&);
    const Action onMarket = [](CursorHandler& held) { held.PrimaryMarketActivate(); };
    const Action inBag = [](CursorHandler& held) { held.SecondaryInventoryActivate(); };
    const Action onSlot = [](CursorHandler& held) { held.SecondaryEquipActivate(Slot::Head); };
    const Action onItem = [](CursorHandler& held) { held.SecondaryInitialize(); };
    // With the option off, a secondary click in the bag just puts the jewel back and completes,
    // while one on a slot or on the item itself leaves it held.
    const struct {
        Action click;
        bool option, isSold, isComplete;
    } cases[] = {
        {onMarket, false, true, true}, {inBag, true, true, true},     {inBag, false, false, true},
        {onSlot, true, true, true},    {onSlot, false, false, false}, {onItem, true, true, true},
        {onItem, false, false, false},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        gEngine->GetOptions()->SetBool(Options::SecondaryClickSells, row.option);
        player->SetCurrentMoney(0);
        PickUp(kBag, Give("jewel"));
        cursor->SetMarketId(merchantId);
        row.click(*cursor);
        // The second click must not be paid: the player ends up with 100, not 200.
        row.click(*cursor);
        EXPECT_EQ(cursor->IsComplete(), row.isComplete);
        EXPECT_EQ(player->GetCurrentMoney(), row.isSold ? 100u : 0u);
        EXPECT_EQ(CountCarried(), row.isSold ? 0u : 1u);
        EmptySacks();
    }
}

TEST_F(CursorHandlerItemMoveTest, AnOfferLeavesTheBagsAndCanBeTakenBack) {
    constexpr unsigned kPartner = 0x20000005;
    std::vector<PlayerNetBasicInfo> players(2);
    players[0].heartbeat.playerId = player->GetObjectId();
    players[1].heartbeat.playerId = kPartner;
    gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate(players);
    TradeManager& trade = *gGameEngine->GetTradeManager();
    InventorySack& offer = trade.GetMyTradeState().GetInventorySack();
    offer.SetGridSize(1, 1);
    trade.HandleInitiateTradeOutbound(kPartner, /*asInviter=*/true);
    trade.HandleInitiateTradeInbound(kPartner);

    PickUp(kBag, Give("herb", 4));
    EXPECT_TRUE(cursor->PrimaryTradeActivate());
    EXPECT_EQ(CountCarried(), 0u);

    // The offer is asked for the id instead of reusing the one that was picked up. The same
    // handler then takes the item over, and CreateAndStackIds makes it the player's again.
    const unsigned copyId = offer.GetFirstItem();
    ASSERT_TRUE(trade.HandleRemoveItemOutbound(copyId));
    cursor->SetId(copyId);
    cursor->CreateAndStackIds();
    EXPECT_TRUE(Click(kBag, 1, 0));
    EXPECT_EQ(CountCarried(), 1u);
    EXPECT_EQ(Show(kBag), ". h4 . / . . .");
}

// With no trade and no merchant open, both offers answer false but still complete the mode, and
// the cap returns to its cell. It keeps its id, so the second round picks up the same item.
TEST_F(CursorHandlerItemMoveTest, WhatNobodyTakesGoesBack) {
    const unsigned itemId = Put(kBag, "cap", 1, 1);
    for (const auto offer : {&CursorHandler::PrimaryTradeActivate, &CursorHandler::PrimaryMarketActivate}) {
        PickUp(kBag, itemId);
        EXPECT_FALSE((*cursor.*offer)());
        EXPECT_TRUE(cursor->IsComplete());
        EXPECT_EQ(CountCarried(), 1u);
        EXPECT_EQ(Show(kBag), ". . . / . c .");
    }
}

// AutoSave has to call the host's SaveGame before it writes the transfer stash. Ending the handler
// there puts the herb back in time to be written.
TEST_F(CursorHandlerItemMoveTest, WhatTheHostPutsBackAsItSavesIsInTheTransferFile) {
    struct Host : GameUIInterface {
        explicit Host(std::unique_ptr<CursorHandler>& cursor) : cursor(cursor) {}
        void SaveGame() override { cursor.reset(); }
        // A reference, as the handler that is to end is picked up only after the host has been
        // built.
        std::unique_ptr<CursorHandler>& cursor;
    } host(cursor);
    gGameEngine->EnableGameEngine();  // which opens the file
    PickUp(kTransfer, Put(kTransfer, "herb", 1, 0));
    gGameEngine->SetUI(&host);
    gGameEngine->AutoSave();
    gGameEngine->SetUI(nullptr);
    // Emptied so that a herb found afterwards can have come from the file alone.
    GetSack(kTransfer).DestroyAllItems();
    CheckedReader file;
    ASSERT_TRUE(file.Open(gGameEngine->GetSharedSavePath("transfer")) && gGameEngine->ReadPlayerTransfer(file));
    EXPECT_EQ(Show(kTransfer), ". h . / . . .");
}

// --- What the host shows ---------------------------------------------------------------------------------------------

TEST_F(CursorHandlerItemMoveTest, HighlightsTellWhatAClickWouldDo) {
    for (const ItemSource sack : kSacks) {
        Put(sack, "herb", 0, 0);
        Put(sack, "leaf", 1, 0);
        PickUp(kBag, Carry("plank"));
        EXPECT_EQ(GetHighlights(sack, 0.5f, 1), (Highlights{.accepted = {Cells(0, 1, 2)}}));
        // Covers the leaf and the free cell beside it: the whole area is accepted, and the leaf
        // that would be swapped is marked neutral.
        EXPECT_EQ(GetHighlights(sack, 1.5f, 0), (Highlights{.accepted = {Cells(1, 0, 2)}, .neutral = {Cells(1, 0)}}));
        // Two items lie under the plank, so each is marked refused and nothing is accepted, just
        // as the click would be refused.
        EXPECT_EQ(GetHighlights(sack, 0.5f, 0), (Highlights{.refused = {Cells(0, 0), Cells(1, 0)}}));
        EmptySacks();
    }
}

// A plank's picture is 64 by 32. Centred on {100, 50} it starts at {68, 34}; at scale 2 it is 128
// by 64 and starts at {36, 18}. The source rectangle isn't scaled.
TEST_F(CursorHandlerItemMoveTest, ThePictureIsCentredAndScaledWithTheInterface) {
    PickUp(kBag, Give("plank"));
    cursor->SetDisplayPosition({100, 50});
    GraphicsCanvas canvas;
    cursor->Render(canvas);
    gEngine->GetGraphicsEngine()->SetUIScale(2);
    cursor->Render(canvas);
    ASSERT_EQ(canvas.GetRects().size(), 2u);
    EXPECT_EQ(canvas.GetRects()[0].dest, (Rect{68, 34, 64, 32}));
    EXPECT_EQ(canvas.GetRects()[1].dest, (Rect{36, 18, 128, 64}));
    EXPECT_EQ(canvas.GetRects()[1].source, (Rect{0, 0, 64, 32}));
    EXPECT_EQ(canvas.GetRects()[1].color, (Color{1, 1, 1, 1}));
}

}  // namespace
}  // namespace GAME
