/*
 * Carries items on the cursor between the player's sacks and a merchant or a trade partner, and
 * checks where they end up. The first two tests repeat one round for every sack in kSacks: put a
 * stack there, pick it up, hand it over, get it back, and empty the sacks for the next round. The
 * partner's side is played by calling the trade manager's inbound handlers directly.
 */
#include "game/inventory/trade/MarketTypes.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

using CursorDealsTest = CursorFixture;

TEST_F(CursorDealsTest, AStackGoesFromEverySackToTheMerchantAndBack) {
    RecordItem("opal", "OneShot", {{"itemCost", 10}});
    world.Record("market", {{"marketRefreshTimeMin", 60}});
    world.Record("merchant", {{"Class", "NpcMerchant"}, {"characterLife", 10}, {"marketFileName", "market"}});
    const unsigned merchantId = world.Spawn<NpcMerchant>("merchant").GetObjectId();
    world.Frames(2);
    const InventorySack& buyBack = *gGameEngine->GetMarketInventorySack(merchantId, Market_TypeEnum::BuyBack);
    for (const ItemSource source : kSacks) {
        // Three opals at 10 each bring the 30 gold checked below. Buying them back costs the same
        // 30, so a round ends with no gold.
        const unsigned itemId = Put(source, "opal", 1, 1, 3);
        PickUp(source, itemId);
        cursor->SetMarketId(merchantId);
        EXPECT_TRUE(cursor->PrimaryMarketActivate());
        EXPECT_FALSE(cursor->PrimaryMarketActivate()) << "a second click in the same frame";
        world.Frame();
        EXPECT_EQ(player->GetCurrentMoney(), 30u);
        EXPECT_EQ(Find(itemId), nullptr);

        EXPECT_TRUE(gGameEngine->PlayerPurchaseRequest(merchantId, buyBack.GetFirstItem()));
        EXPECT_EQ(player->GetCurrentMoney(), 0u);
        EXPECT_EQ(Show(kBag), "o3 . . / . . .");
        EmptySacks();
    }
}

TEST_F(CursorDealsTest, AStackGoesFromEverySackIntoATradeAndBack) {
    constexpr unsigned kPartner = 0x20000005;
    TradeManager& trade = *gGameEngine->GetTradeManager();
    InventorySack& offer = trade.GetMyTradeState().GetInventorySack();
    // A single cell is filled by the herbs, so the leaf picked up afterwards finds no room in the
    // offer.
    offer.SetGridSize(1, 1);
    for (const ItemSource source : kSacks) {
        trade.HandleInitiateTradeOutbound(kPartner, true);
        trade.HandleInitiateTradeInbound(kPartner);
        const unsigned itemId = Put(source, "herb", 1, 1, 3);
        PickUp(source, itemId);
        EXPECT_TRUE(cursor->PrimaryTradeActivate());
        world.Frame();
        EXPECT_EQ(Find(itemId), nullptr);
        PickUp(kBag, Put(kBag, "leaf", 2, 1));
        EXPECT_FALSE(cursor->PrimaryTradeActivate()) << "the offer is full";

        trade.HandleCancelTradeInbound(kPartner);
        // The herbs land in the bag whichever sack they came from, and the refused leaf still
        // counts as lying in its old cell.
        EXPECT_EQ(Show(kBag), "h3 . . / . . l");
        EmptySacks();
    }
}

// On the ground the partner could take it again.
TEST_F(CursorDealsTest, WhatComesFromATradeWaitsForRoomInTheBags) {
    constexpr unsigned kPartner = 0x20000005;
    TradeManager& trade = *gGameEngine->GetTradeManager();
    trade.GetHisTradeState().GetInventorySack().SetGridSize(2, 1);
    // Six caps fill the bag of 3 by 2 cells: cell 4, for example, becomes column 1, row 1.
    for (int cell = 0; cell < 6; ++cell) Put(kBag, "cap", cell % 3, cell / 3);
    trade.HandleInitiateTradeOutbound(kPartner, true);
    trade.HandleInitiateTradeInbound(kPartner);
    trade.HandleAddItemInbound(kPartner, {}, {.itemId = kPartner + 1, .baseName = "plank"});
    trade.HandleFinalizeTradeInbound(kPartner);
    trade.HandleFinalizeTradeOutbound();
    trade.HandleCancelTradeInbound(kPartner);
    world.Frames(3);
    EXPECT_EQ(CountOnGround("plank"), 0);
    // The points 0 and 32 lie in two neighbouring cells of the top row. The plank is two cells
    // wide, so it needs both of them.
    for (const float x : {0.0f, 32.0f})
        controller->SendRemoveItemFromInventory(GetSack(kBag).GetItemUnderPoint({x, 0}));
    world.Frames(2);
    EXPECT_EQ(Show(kBag), "p p c / c c c");
}

}  // namespace
}  // namespace GAME
