// Trades and purchases neither double nor lose anything.
#include "game/inventory/trade/MarketTypes.h"
#include "game/inventory/trade/TradeManager.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

TEST(Deals, ATradeExchangesItemsAndGoldOnce) {
    // Machine 2 brings the only sword, and the two others bring a ring each.
    const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine& machine, Player& player) {
                               Give(player, machine.Is(2) ? "sword" : "ring");
                           }};
    // One after the other or both in the same frame; with the server's player or through the server.
    for (const auto& [partner, framesBetween] : {std::pair{3, 5}, {3, 0}, {1, 0}}) {
        RunMachines(game, [partner = partner, framesBetween = framesBetween](Machine& machine) {
            // Opens the trade and puts what the two have brought into their offers. It is called
            // on all machines, also on the one that only looks on.
            OfferEverything(machine, 2, partner);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            if (machine.Is(2)) trade.HandleSetGoldAmountOutbound(120);
            machine.Frames(5);
            if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
            // With 0 frames neither side has heard of the other's acceptance when it accepts. With
            // 5 the second one already knows of the first.
            machine.Frames(framesBetween);
            if (machine.Is(partner)) trade.HandleFinalizeTradeOutbound();
            machine.Seconds(1);

            EXPECT_FALSE(trade.GetIsTradeActive());
            // Both begin with 500, and 120 change hands once. A second booking would give 260 and
            // 740.
            EXPECT_EQ(machine.PlayerOfHost(2).GetCurrentMoney(), 380u);
            EXPECT_EQ(machine.PlayerOfHost(partner).GetCurrentMoney(), 620u);
            EXPECT_TRUE(machine.PlayerOfHost(2).HasItem("ring"));
            EXPECT_TRUE(machine.PlayerOfHost(partner).HasItem("sword"));
            // Counts the objects on this machine whoever holds them, so a copy that was left
            // behind is found even if no player carries it. Two rings remain because machines 1
            // and 3 each brought one.
            EXPECT_EQ(CountObjects("sword"), 1);
            EXPECT_EQ(CountObjects("ring"), 2);
            for (const int host : {2, partner})
                machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(host)));
        });
    }
}

TEST(Deals, AnOfferComesBackWhenTheServerGoes) {
    const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine&, Player& player) { Give(player, "ring"); }};
    // In the first case the server is itself the partner and leaves in an orderly way. In the
    // second it only passes messages between machines 2 and 3, and is killed.
    for (const auto& [partner, isKilled] : {std::pair{1, false}, {3, true}}) {
        SCOPED_TRACE(partner);
        RunMachines(game, [partner = partner, isKilled = isKilled](Machine& machine) {
            OfferEverything(machine, 2, partner);
            if (machine.IsServer()) isKilled ? machine.KillProcess() : machine.LeaveGame();
            machine.Frames(5);
            // The server is out of the game by now and has nothing left to compare.
            if (machine.IsServer()) return;
            TradeManager& trade = *gGameEngine->GetTradeManager();
            const Player& player = machine.GetPlayer();
            trade.HandleCancelTradeOutbound(trade.GetTradePartner());  // the host closes its window
            gGameEngine->ExitPlayingMode();
            // The ring was lying in the offer, so having it here means that it has gone back to
            // the player, even after play has ended.
            EXPECT_TRUE(player.HasItem("ring"));
        });
    }
}

// Machine 2 gives its sword and 120 gold for the ring of the server's player. Then one of them leaves.
TEST(Deals, HoweverTheGameEndsEachHasWhatItGaveOrWhatItWasToGet) {
    const NetworkGame game{
        .setUpPlayer = [](Machine& machine, Player& player) { Give(player, machine.Is(2) ? "sword" : "ring"); }};
    // The leaver either accepts or cancels as its last act, and framesLeft is how long it still
    // runs afterwards. With 0 it leaves before another frame could pass.
    struct End {
        int leaver;
        bool isAccepted;
        int framesLeft;
    };
    for (const End end : {End{1, false, 1}, {1, true, 1}, {2, true, 0}, {2, true, 1}}) {
        RunMachines(game, [end](Machine& machine) {
            OfferEverything(machine, 2, 1);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            if (machine.Is(2)) trade.HandleSetGoldAmountOutbound(120);
            machine.Frames(5);
            // The one who stays accepts first and is heard within the five frames. The leaver's
            // acceptance is then the second one, which completes the exchange.
            if (!machine.Is(end.leaver) && end.isAccepted) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            const Player& player = machine.GetPlayer();
            if (machine.Is(end.leaver)) {
                end.isAccepted ? trade.HandleFinalizeTradeOutbound()
                               : trade.HandleCancelTradeOutbound(trade.GetTradePartner());
            }
            // The one who stays gets five frames, enough to learn of the leaver's last act, and
            // then leaves as well.
            machine.Frames(machine.Is(end.leaver) ? end.framesLeft : 5);
            gGameEngine->ExitPlayingMode();

            // The inequality works as an exclusive or: machine 2 has the sword unless the trade
            // went through, and machine 1 has it only if it did.
            const bool hasSword = machine.Is(2) != end.isAccepted;
            EXPECT_EQ(player.HasItem("sword"), hasSword);
            EXPECT_EQ(player.HasItem("ring"), !hasSword);
            // Each machine looks only at its own player, as that is what he takes with him. The
            // sums are 500 - 120 = 380 and 500 + 120 = 620.
            EXPECT_EQ(player.GetCurrentMoney(), !end.isAccepted ? 500u : machine.Is(2) ? 380u : 620u);
        });
    }
}

TEST(Deals, WhoPaysAMerchantHasTheGoods) {
    // Leaving after 1 to 4 frames cuts the purchase off at different stages, before or after the
    // answer has come.
    for (const int frames : {1, 2, 3, 4}) {
        RunMachines({.placements = Place("merchant", 1, 24, 12)}, [frames](Machine& machine) {
            machine.Seconds(1);
            const unsigned merchantId = machine.Find<Character>("merchant").GetObjectId();
            const auto& shelf = gGameEngine->GetMarketInventorySack(merchantId, Market_TypeEnum::Melee)->GetInventory();
            if (machine.Is(2)) gGameEngine->PlayerPurchaseRequest(merchantId, shelf.begin()->first);
            machine.Frames(frames);
            gGameEngine->ExitPlayingMode();
            const Player& player = machine.GetPlayer();
            // Whether the purchase still went through is left open, but 100 gold and the sword
            // have to change hands together. Machine 1 buys nothing and keeps its 500.
            EXPECT_EQ(player.GetCurrentMoney(), player.HasItem("sword") ? 400u : 500u);
        });
    }
}

// Machine 2 invites the server's player and then machine 3, which refuses. The first yes comes late.
TEST(Deals, AnInvitationEndsTheOneBefore) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        TradeManager& trade = *gGameEngine->GetTradeManager();
        for (const int invited : {1, 3}) {
            if (machine.Is(2)) trade.HandleInitiateTradeOutbound(GetPlayerIdOfHost(invited), /*asInviter=*/true);
            machine.Frames(5);
        }
        DialogManager& dialogs = *gGameEngine->GetDialogManager();
        // Answer 0 is the no and 1 the yes.
        if (machine.Is(3)) dialogs.Answer(0);
        machine.Frames(5);
        // The dialog may already have been closed by the second invitation. If it is still there,
        // the yes must have no effect.
        if (machine.Is(1) && dialogs.GetCurrentDialog()) dialogs.Answer(1);
        machine.Frames(5);
        EXPECT_FALSE(trade.GetIsTradeActive());
        // 0 means no partner. Machine 2 must not go on waiting for either of the two, and neither
        // of them for machine 2.
        EXPECT_EQ(trade.GetTradePartner(), 0u);
    });
}

// Machine 2 invites the server's player, who invites it in turn instead of answering.
TEST(Deals, WhoInvitesAnInviterSaysYes) {
    RunMachines(NetworkGame{}, [](Machine& machine) {
        TradeManager& trade = *gGameEngine->GetTradeManager();
        for (const int inviter : {2, 1}) {
            // 3 - inviter is the other one of the two: 1 for 2, and 2 for 1.
            if (machine.Is(inviter))
                trade.HandleInitiateTradeOutbound(GetPlayerIdOfHost(3 - inviter), /*asInviter=*/true);
            machine.Frames(5);
        }
        // Inviting back counts as the answer, so the dialog that asked the server's player has to
        // be closed, and machine 2 must not be asked either.
        EXPECT_FALSE(gGameEngine->GetDialogManager()->GetCurrentDialog());
        // Gold that changes hands proves that the trade is really open on both sides, which the
        // lack of a dialog alone would not.
        if (machine.Is(2)) trade.HandleSetGoldAmountOutbound(120);
        machine.Frames(5);
        trade.HandleFinalizeTradeOutbound();
        machine.Frames(5);
        EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), machine.Is(2) ? 380u : 620u);
    });
}

// Also when the host says that machine 2 accepts an invitation, which has just been withdrawn.
TEST(Deals, WhoWasRefusedCanInviteAgain) {
    for (const bool asInviter : {true, false}) {
        RunMachines(NetworkGame{}, [asInviter](Machine& machine) {
            // The second round is the actual test: whatever the refusal leaves behind on either
            // machine must not keep the next invitation from being shown.
            for (int i = 0; i < 2; ++i) {
                if (machine.Is(2))
                    gGameEngine->GetTradeManager()->HandleInitiateTradeOutbound(GetPlayerIdOfHost(1), asInviter);
                machine.Frames(5);
                DialogManager& dialogs = *gGameEngine->GetDialogManager();
                if (machine.Is(1)) {
                    // ASSERT leaves the function at once, so no answer is given to a dialog that
                    // is not there.
                    ASSERT_TRUE(dialogs.GetCurrentDialog());
                    dialogs.Answer(0);
                }
                machine.Frames(5);
            }
        });
    }
}

// The cancels that end the first trade are still on their way when machine 2 invites the server's player again.
TEST(Deals, WhoHasTradedCanTradeAgainAtOnce) {
    RunMachines(NetworkGame{}, [](Machine& machine) {
        OfferEverything(machine, 2, 1);
        TradeManager& trade = *gGameEngine->GetTradeManager();
        trade.HandleFinalizeTradeOutbound();
        while (machine.Is(2) && trade.GetIsTradeActive()) machine.Frames(1);
        // Machine 2 has just waited, frame by frame, for its own side to close, so it invites at
        // the earliest moment that it can.
        if (machine.Is(2)) trade.HandleInitiateTradeOutbound(GetPlayerIdOfHost(1), /*asInviter=*/true);
        machine.Frames(10);
        if (machine.Is(1)) gGameEngine->GetDialogManager()->Answer(1);
        machine.Frames(10);
        // If a late cancel of the first trade were taken for one of the second, the new trade
        // would be closed by now.
        EXPECT_TRUE(trade.GetIsTradeActive());
    });
}

// Machine 2 withdraws its invitation and repeats it, while the server's player says yes to the first, offers gold and
// accepts.
TEST(Deals, AYesToAnEarlierInvitationBeginsNoTrade) {
    RunMachines(NetworkGame{}, [](Machine& machine) {
        TradeManager& trade = *gGameEngine->GetTradeManager();
        const auto invite = [&] { trade.HandleInitiateTradeOutbound(GetPlayerIdOfHost(1), /*asInviter=*/true); };
        if (machine.Is(2)) invite();
        machine.Frames(5);
        if (machine.Is(1)) gGameEngine->GetDialogManager()->Answer(1);
        machine.Frames(1);
        // For the server's player the trade has begun with his yes, so he already makes an offer.
        if (machine.Is(1)) trade.HandleSetGoldAmountOutbound(120);
        if (machine.Is(2)) {
            // Withdrawn and repeated without a frame in between, so the yes to the first
            // invitation can meet the second one already waiting.
            trade.HandleCancelTradeOutbound(GetPlayerIdOfHost(1));
            invite();
        }
        // Both accept again and again, so that there is an acceptance at each moment while the
        // messages cross. None of them may complete a trade.
        for (int i = 0; i < 5; ++i) {
            trade.HandleFinalizeTradeOutbound();
            machine.Frames(1);
        }
        machine.Frames(5);
        EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), 500u);
        // The second invitation is never answered, so there is no trade that could be open.
        EXPECT_FALSE(trade.GetIsTradeActive());
    });
}

// Machine 2 has accepted, and cancels while the acceptance of the server's player is on its way, or after it has come.
TEST(Deals, ACancelThatCrossesTheSecondAcceptanceComesTooLate) {
    const NetworkGame game{
        .setUpPlayer = [](Machine& machine, Player& player) { Give(player, machine.Is(2) ? "sword" : "ring"); }};
    // With 0 frames the acceptance is given before the cancel can arrive, and the exchange stands.
    // With 5 the cancel has ended the trade, and the acceptance finds nothing to accept.
    for (const int framesBetween : {0, 5}) {
        RunMachines(game, [framesBetween](Machine& machine) {
            OfferEverything(machine, 2, 1);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            if (machine.Is(2)) trade.HandleCancelTradeOutbound(trade.GetTradePartner());
            machine.Frames(framesBetween);
            if (machine.Is(1)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            EXPECT_FALSE(trade.GetIsTradeActive());
            const bool isExchanged = framesBetween == 0;
            // An exclusive or again: without an exchange the sword is with machine 2, with one it
            // is with machine 1. The ring goes the opposite way.
            EXPECT_EQ(machine.GetPlayer().HasItem("sword"), machine.Is(2) != isExchanged);
            EXPECT_EQ(machine.GetPlayer().HasItem("ring"), machine.Is(1) != isExchanged);
        });
    }
}

// Machine 2 accepts and cancels while the server's player accepts and changes its offer, so that both have exchanged.
TEST(Deals, NothingChangesAnOfferAfterACancel) {
    const NetworkGame game{
        .setUpPlayer = [](Machine& machine, Player& player) { Give(player, machine.Is(2) ? "sword" : "ring"); }};
    RunMachines(game, [](Machine& machine) {
        OfferEverything(machine, 2, 1);
        TradeManager& trade = *gGameEngine->GetTradeManager();
        // Both accept in the same frame, so each side has accepted before it can hear of anything
        // that follows.
        trade.HandleFinalizeTradeOutbound();
        if (machine.Is(2)) trade.HandleCancelTradeOutbound(trade.GetTradePartner());
        trade.HandleSetGoldAmountOutbound(70);
        machine.Frames(5);
        // Beyond the exchange itself, the cancel and the late change must leave no half-open trade
        // on either machine.
        EXPECT_TRUE(trade.AbleToTrade());
        EXPECT_EQ(machine.GetPlayer().HasItem("sword"), machine.Is(1));
        EXPECT_EQ(machine.GetPlayer().HasItem("ring"), machine.Is(2));
        EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), 500u);
    });
}

// Machine 2 accepts while the server's player still changes its offer, which then accepts at once or later.
TEST(Deals, AnAcceptanceThatCrossesAChangeCountsForNothing) {
    const NetworkGame game{
        .setUpPlayer = [](Machine& machine, Player& player) { Give(player, machine.Is(2) ? "sword" : "ring"); }};
    for (const int framesBetween : {0, 1, 5}) {
        RunMachines(game, [framesBetween](Machine& machine) {
            OfferEverything(machine, 2, 1);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            // Machine 2 accepts an offer of the ring alone, while in the same frame 70 gold are
            // added to it.
            machine.Is(2) ? trade.HandleFinalizeTradeOutbound() : trade.HandleSetGoldAmountOutbound(70);
            machine.Frames(framesBetween);
            if (machine.Is(1)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            // Now only the acceptance of the server's player is valid, so the trade has to stay
            // open however soon he gave it.
            EXPECT_TRUE(trade.GetIsTradeActive());
            // This time machine 2 knows of the gold, and its acceptance completes the trade.
            if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            EXPECT_FALSE(trade.GetIsTradeActive());
            EXPECT_EQ(machine.GetPlayer().HasItem("sword"), machine.Is(1));
            EXPECT_EQ(machine.GetPlayer().HasItem("ring"), machine.Is(2));
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), machine.Is(2) ? 570u : 430u);
        });
    }
}

// Machine 2 has accepted, and changes its offer just before or just after that of the server's player.
TEST(Deals, AChangeThatCrossesTheSecondAcceptanceComesTooLate) {
    const NetworkGame game{
        .setUpPlayer = [](Machine& machine, Player& player) { Give(player, machine.Is(2) ? "sword" : "ring"); }};
    // Lambdas without captures turn into plain function pointers. These can be compared, which is
    // how the test below recognises the change that gives a pelt.
    constexpr void (*kChanges[])(Machine&, TradeManager&) = {
        [](Machine&, TradeManager& trade) { trade.HandleSetGoldAmountOutbound(70); },
        [](Machine& machine, TradeManager& trade) {
            Item& pelt = Give(machine.GetPlayer(), "pelt");
            // The call returns false because an accepted offer may not be altered at once; the
            // pelt stays in the bag.
            EXPECT_FALSE(trade.HandleAddItemOutbound({}, pelt.GetObjectId()));
        },
        [](Machine&, TradeManager& trade) {
            EXPECT_FALSE(trade.HandleRemoveItemOutbound(trade.GetMyTradeState().GetInventorySack().GetFirstItem()));
        },
    };
    for (const auto change : kChanges) {
        for (const int framesBetween : {0, 5}) {
            RunMachines(game, [=](Machine& machine) {
                OfferEverything(machine, 2, 1);
                TradeManager& trade = *gGameEngine->GetTradeManager();
                if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
                machine.Frames(5);
                // With 0 frames the acceptance of machine 1 is given before the news of the change
                // can arrive, and the exchange stands as it was accepted. With 5 the news comes
                // first and undoes the acceptance of machine 2, so that of machine 1 completes
                // nothing.
                if (machine.Is(2)) change(machine, trade);
                machine.Frames(framesBetween);
                if (machine.Is(1)) trade.HandleFinalizeTradeOutbound();
                machine.Frames(5);
                // Closes the trade that is still open when nothing was exchanged, so that both
                // cases end in the same state.
                if (machine.Is(1)) trade.HandleCancelTradeOutbound(trade.GetTradePartner());
                machine.Frames(5);
                EXPECT_TRUE(trade.AbleToTrade());
                const bool isExchanged = framesBetween == 0;
                EXPECT_EQ(machine.GetPlayer().HasItem("sword"), machine.Is(2) != isExchanged);
                EXPECT_EQ(machine.GetPlayer().HasItem("ring"), machine.Is(1) != isExchanged);
                // The pelt never became part of the offer, so it stays with machine 2 whether or
                // not the rest was exchanged.
                EXPECT_EQ(machine.GetPlayer().HasItem("pelt"), machine.Is(2) && change == kChanges[1]);
                // Likewise the 70 gold never move in any of the cases.
                EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), 500u);
                machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(2)));
            });
        }
    }
}

// Machine 2 has accepted, and adds a pelt and 70 gold. The first click on each only tells the partner.
TEST(Deals, AnAcceptedOfferCanBeChangedOnceThePartnerHasHeardOfIt) {
    const NetworkGame game{.numClients = 2, .setUpPlayer = [](Machine& machine, Player& player) {
                               Give(player, machine.Is(2) ? "sword" : "ring");
                           }};
    for (const int partner : {1, 3}) {
        RunMachines(game, [partner](Machine& machine) {
            OfferEverything(machine, 2, partner);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            const unsigned peltId = machine.Is(2) ? Give(machine.GetPlayer(), "pelt").GetObjectId() : 0;
            // In the first round the offer is still bound by the acceptance: adding is refused and
            // the gold stays at 0. In the second the partner has heard, and the same calls
            // succeed.
            for (const bool isHeard : {false, true}) {
                if (machine.Is(2)) {
                    EXPECT_EQ(trade.HandleAddItemOutbound({}, peltId), isHeard);
                    trade.HandleSetGoldAmountOutbound(70);
                    EXPECT_EQ(trade.GetMyTradeState().GetGoldAmount(), isHeard ? 70u : 0u);
                }
                machine.Frames(5);
                // The attempt alone takes back the acceptance, on both sides of the trade. Both
                // will have to accept the changed offer anew.
                EXPECT_FALSE(trade.GetMyTradeState().GetFinalized() || trade.GetHisTradeState().GetFinalized());
            }
            // The pelt belongs to the offer now, so this command must not take it away; below, the
            // partner has to receive it.
            if (machine.Is(2)) machine.GetController().SendRemoveItemFromInventory(peltId);
            if (machine.Is(2) || machine.Is(partner)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            // The third machine takes no part in the trade and still has the ring that it brought.
            if (!machine.Is(2) && !machine.Is(partner)) return;
            EXPECT_FALSE(trade.GetIsTradeActive());
            for (const char* record : {"sword", "pelt"})
                EXPECT_EQ(machine.GetPlayer().HasItem(record), machine.Is(partner)) << record;
            EXPECT_EQ(machine.GetPlayer().HasItem("ring"), machine.Is(2));
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), machine.Is(2) ? 430u : 570u);
        });
    }
}

// Machine 2 has accepted, and goes shopping when the server's player accepts or cancels.
TEST(Deals, GoldThatHasBeenAcceptedIsNotSpentElsewhere) {
    for (const bool isExchanged : {true, false}) {
        RunMachines({.placements = Place("merchant", 1, 24, 12)}, [isExchanged](Machine& machine) {
            machine.Seconds(1);
            OfferEverything(machine, 2, 1);
            TradeManager& trade = *gGameEngine->GetTradeManager();
            // This leaves 50 of 500 gold free, while the sword costs 100.
            if (machine.Is(2)) trade.HandleSetGoldAmountOutbound(450);
            machine.Frames(5);
            if (machine.Is(2)) trade.HandleFinalizeTradeOutbound();
            machine.Frames(5);
            const unsigned merchantId = machine.Find<Character>("merchant").GetObjectId();
            const auto buySword = [merchantId] {
                const InventorySack* shelf = gGameEngine->GetMarketInventorySack(merchantId, Market_TypeEnum::Melee);
                return gGameEngine->PlayerPurchaseRequest(merchantId, shelf->GetFirstItem());
            };
            // The gold is still with machine 2 but bound by its acceptance, so the purchase has to
            // be refused before the partner has answered.
            if (machine.Is(2)) EXPECT_FALSE(buySword());
            if (machine.Is(1)) {
                isExchanged ? trade.HandleFinalizeTradeOutbound()
                            : trade.HandleCancelTradeOutbound(trade.GetTradePartner());
            }
            machine.Frames(5);
            // Checked before the next attempt to buy, which could change the sum.
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), !isExchanged ? 500u : machine.Is(2) ? 50u : 950u);
            // After the exchange 50 gold are too few. After the cancel all 500 are free again, and
            // the same request is accepted.
            if (machine.Is(2)) EXPECT_EQ(buySword(), !isExchanged);
        });
    }
}

TEST(Deals, OfTwoBuyersOfOneOfferOneGetsItAndPays) {
    for (const int rival : {1, 3}) {
        RunMachines({.numClients = 2, .placements = Place("merchant", 1, 24, 12)}, [rival](Machine& machine) {
            machine.Seconds(1);
            const unsigned merchantId = machine.Find<Character>("merchant").GetObjectId();
            const auto& shelf = gGameEngine->GetMarketInventorySack(merchantId, Market_TypeEnum::Melee)->GetInventory();
            // A single offer on the shelf ensures that both buyers want the same item, and that
            // begin() has something to point to.
            ASSERT_EQ(shelf.size(), 1u);
            const unsigned offerId = shelf.begin()->first;
            // The same seed everywhere means that the machines show the same sword and not just
            // one of the same record.
            machine.Agree("offer", ObjectManager::GetObject<Item>(offerId)->GetRecord().seed);
            // Both requests are made in the same frame and both return true, though only one buyer
            // will get the sword. The result thus does not yet say who has bought it.
            if (machine.Is(2) || machine.Is(rival))
                EXPECT_TRUE(gGameEngine->PlayerPurchaseRequest(merchantId, offerId));
            machine.Seconds(1);

            // Of two requests from the same frame, that of the lower machine wins: the server's
            // player against machine 2, and machine 2 against machine 3.
            const int buyer = std::min(2, rival);
            for (const int host : {1, 2, 3}) EXPECT_EQ(machine.PlayerOfHost(host).HasItem("sword"), host == buyer);
            // The loser must get neither the sword nor the bill, so only the buyer is down to 400.
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), machine.Is(buyer) ? 400u : 500u);
            EXPECT_EQ(gGameEngine->GetMarketItemStatus(merchantId, offerId), MarketItemStatus::Sold);
            machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(buyer)));
        });
    }
}

}  // namespace
}  // namespace GAME
