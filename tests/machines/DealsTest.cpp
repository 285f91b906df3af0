// Trades and purchases neither double nor lose anything.
#include "game/inventory/trade/MarketTypes.h"
#include "game/inventory/trade/TradeManager.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

TEST(Deals, ATradeExchangesItemsAndGoldOnce) {
    const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine& machine, Player& player) {
                               Give(player, machine.Is(2) ? "sword" : "ring");
                           }};
    // One after the other or both in the same frame; with the server's player or through the server.
    for (const auto& [partner, framesBetween] : {std::pair{3, 5}, {3, 0}, {1, 0}}) {
        RunMachines(game, [partner = partner, framesBetween = framesBetween](Machine& machine) {
            OfferEverything(machine, 2, partner);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            if (machine.Is(2)) trade.HandleSetGoldAmountOutbound(120);
            machine.Frames(5);
            if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(framesBetween);
            if (machine.Is(partner)) trade.HandleFinalizeTradeOutbound();
            machine.Seconds(1);

            EXPECT_FALSE(trade.GetIsTradeActive());
            EXPECT_EQ(machine.PlayerOfHost(2).GetCurrentMoney(), 380u);
            EXPECT_EQ(machine.PlayerOfHost(partner).GetCurrentMoney(), 620u);
            EXPECT_TRUE(machine.PlayerOfHost(2).HasItem("ring"));
            EXPECT_TRUE(machine.PlayerOfHost(partner).HasItem("sword"));
            EXPECT_EQ(CountObjects("sword"), 1);
            EXPECT_EQ(CountObjects("ring"), 2);
            for (const int host : {2, partner})
                machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(host)));
        });
    }
}

TEST(Deals, AnOfferComesBackWhenTheServerGoes) {
    const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine&, Player& player) { Give(player, "ring"); }};
    for (const auto& [partner, isKilled] : {std::pair{1, false}, {3, true}}) {
        SCOPED_TRACE(partner);
        RunMachines(game, [partner = partner, isKilled = isKilled](Machine& machine) {
            OfferEverything(machine, 2, partner);
            if (machine.IsServer()) isKilled ? machine.KillProcess() : machine.LeaveGame();
            machine.Frames(5);
            if (machine.IsServer()) return;
            TradeManager& trade = *gGameEngine->GetTradeManager();
            const Player& player = machine.GetPlayer();
            trade.HandleCancelTradeOutbound(trade.GetTradePartner());  // the host closes its window
            gGameEngine->ExitPlayingMode();
            EXPECT_TRUE(player.HasItem("ring"));
        });
    }
}

TEST(Deals, OfTwoBuyersOfOneOfferOneGetsItAndPays) {
    for (const int rival : {1, 3}) {
        RunMachines({.numClients = 2, .placements = Place("merchant", 1, 24, 12)}, [rival](Machine& machine) {
            machine.Seconds(1);
            const unsigned merchantId = machine.Find<Character>("merchant").GetObjectId();
            const auto& shelf = gGameEngine->GetMarketInventorySack(merchantId, Market_TypeEnum::Melee)->GetInventory();
            ASSERT_EQ(shelf.size(), 1u);
            const unsigned offerId = shelf.begin()->first;
            machine.Agree("offer", ObjectManager::GetObject<Item>(offerId)->GetRecord().seed);
            if (machine.Is(2) || machine.Is(rival))
                EXPECT_TRUE(gGameEngine->PlayerPurchaseRequest(merchantId, offerId));
            machine.Seconds(1);

            const int buyer = std::min(2, rival);
            for (const int host : {1, 2, 3}) EXPECT_EQ(machine.PlayerOfHost(host).HasItem("sword"), host == buyer);
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), machine.Is(buyer) ? 400u : 500u);
            EXPECT_EQ(gGameEngine->GetMarketItemStatus(merchantId, offerId), MarketItemStatus::Sold);
            machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(buyer)));
        });
    }
}

}  // namespace
}  // namespace GAME
