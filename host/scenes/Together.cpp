// The pack on two machines: two heroes form a party, fight and trade. Both play the same script; the one who came
// first leads.
#include "engine/network/ConnectionManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "host/Stage.h"
#include "host/hero/Possessions.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"
#include "host/ui/Words.h"

namespace GAME::sample {
namespace {

constexpr unsigned kPriceOfPelt = 25;

// The first player of another machine; 0: there is none.
unsigned FindCompanion() {
    for (const unsigned id : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame()) {
        if (id != gGameEngine->GetPlayerId()) return id;
    }
    return 0;
}

std::string NameOfPlayer(unsigned id) { return Plain(gGameEngine->GetPlayerName(id)); }

bool Leads(unsigned companion) { return gGameEngine->GetPlayerId() < companion; }

Script FormParty(Stage& stage, unsigned companion) {
    const unsigned self = gGameEngine->GetPlayerId();
    if (Leads(companion)) {
        gGameEngine->InvitePlayerToParty(companion, /*party=*/static_cast<int>(self));
    } else {
        co_await stage.hero.Agree();
    }
    co_await Until("the party", [=] { return gGameEngine->GetPartyManager()->AreInPartyTogether(self, companion); });
    stage.story.Tell(NameOfPlayer(self), " and ", NameOfPlayer(companion),
                     " are a party, and will share what they earn.");
}

Script SellPelt(Stage& stage, unsigned buyer) {
    TradeManager& trade = *gGameEngine->GetTradeManager();
    trade.HandleInitiateTradeOutbound(buyer, /*asInviter=*/true);
    co_await Until("the trade to open", [&] { return trade.GetIsTradeActive(); });
    co_await stage.hero.Offer(kPelt);
    co_await Until("the price", [&] { return trade.GetHisTradeState().GetGoldAmount() >= kPriceOfPelt; });
    trade.HandleFinalizeTradeOutbound();
    co_await Until("the trade to close", [&] { return !trade.GetIsTradeActive(); });
}

Script BuyPelt(Stage& stage) {
    TradeManager& trade = *gGameEngine->GetTradeManager();
    co_await stage.hero.Agree();
    co_await Until("the pelt", [&] { return trade.GetHisTradeState().GetInventorySack().ContainsItem(kPelt); });
    trade.HandleSetGoldAmountOutbound(kPriceOfPelt);
    co_await Until("the seller to accept", [&] { return trade.GetHisTradeState().GetFinalized(); });
    trade.HandleFinalizeTradeOutbound();
    co_await Until("the pelt to arrive", [&] { return !trade.GetIsTradeActive() && FindOwn(kPelt); });
}

}  // namespace

Script AwaitGuest(Stage& stage, const Endpoint& endpoint) {
    stage.story.Tell("The game is served at ", endpoint.address, ":", GetConnections().GetServerPort(), ".");
    co_await Until("a guest", [] { return FindCompanion() != 0; });
}

// The server may still be starting, so a failed connection is retried.
Script CallServer(Stage& stage, const Endpoint& endpoint) {
    Interface& ui = stage.ui;
    const std::string server = endpoint.address + ":" + std::to_string(endpoint.port);
    stage.story.Tell("Calling ", server, ".");
    co_await Goal("a server at " + server);
    for (;;) {
        ui.ForgetServerLoss();
        if (!stage.machine.Join(endpoint)) co_return;  // the log says what is wrong with the address
        while (!ui.GetServerWorld() && !ui.GetServerLoss()) co_await NextFrame();
        if (ui.GetServerWorld()) co_return;
        co_await Goal("a server at " + server + " (" + *ui.GetServerLoss() + ")");
        co_await Pause(500);
    }
}

// At a dedicated server a second guest may never come.
Script PlayTogether(Stage& stage) {
    constexpr int kWaitForCompanionMs = 10000;
    Narrator& story = stage.story;
    const std::string name = NameOf(GetPlayer());

    co_await ReadyTheBar(stage);
    co_await UntilOrAfter(kWaitForCompanionMs, [] { return FindCompanion() != 0; });
    if (const unsigned companion = FindCompanion()) {
        co_await FormParty(stage, companion);
    } else {
        story.Tell("Nobody else has come. ", name, " goes alone.");
    }

    co_await FightThePack(stage);
    const unsigned companion = FindCompanion();  // may have left meanwhile
    const Possessions beforeLoot;
    if (companion == 0 || Leads(companion)) {
        co_await stage.hero.PickUpLoot();
        story.Tell(name, " gathers ", beforeLoot.GetGains(), ".");
    }
    if (companion == 0) co_return;

    const Possessions beforeTrade;
    if (Leads(companion)) {
        co_await SellPelt(stage, companion);
    } else {
        co_await BuyPelt(stage);
    }
    co_await Pause(500);
    story.Tell("The pelt changes hands for ", kPriceOfPelt, " gold. ", name, " comes away with ",
               beforeTrade.GetGains(), " and ", GetPlayer().GetExperiencePoints(), " experience.");
}

Script SeeGuestsOff(Stage& stage) {
    co_await Until("the guests to leave", [] { return FindCompanion() == 0; });
    co_await NextFrame();
    stage.story.Tell("The last guest has gone home.");
}

}  // namespace GAME::sample
