// The pack on two machines: two heroes form a party, fight and trade. Both play the same script; the one who came
// first leads.
#include "engine/network/ConnectionManager.h"
#include "game/core/DialogManager.h"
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

// Both machines use this number: the buyer offers it and the seller waits for at least as much.
constexpr unsigned kPriceOfPelt = 25;
// Limits the wait for a companion to appear and the wait for the invitation.
constexpr int kWaitForCompanionMs = 10000;

// The first player of another machine; 0: there is none.
unsigned FindCompanion() {
    for (const unsigned id : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame()) {
        if (id != gGameEngine->GetPlayerId()) return id;
    }
    return 0;
}

std::string NameOfPlayer(unsigned id) { return Plain(gGameEngine->GetPlayerName(id)); }

// Both machines reach opposite answers from the same two ids: of players 1 and 2, 1 leads. With
// companion 0, a hero on her own, the answer is false.
bool Leads(unsigned companion) { return gGameEngine->GetPlayerId() < companion; }

bool IsInPartyWith(unsigned companion) {
    return gGameEngine->GetPartyManager()->AreInPartyTogether(gGameEngine->GetPlayerId(), companion);
}

// Plays a part that takes two, until it ends or the companion leaves the game.
Script WithCompanion(unsigned companion, Script scene) {
    // Advances the inner scene once per frame and passes its goal on as this script's own. The
    // companion's presence is checked first, so a scene that waits for someone who has left is
    // dropped, not stuck. Callers must therefore check what was achieved.
    while (gGameEngine->GetPlayerManagerClient()->IsPlayerInGame(companion) && !scene.Advance()) {
        co_await Goal(scene.GetGoal());
        co_await NextFrame();
    }
}

// Whoever leads invites the other, unless he has grown tired of waiting and set out alone.
Script FormParty(Stage& stage, unsigned companion) {
    if (Leads(companion)) {
        gGameEngine->InvitePlayerToParty(companion, /*party=*/static_cast<int>(gGameEngine->GetPlayerId()));
    } else {
        // An open dialog is taken for the invitation.
        const auto isAsked = [] { return gGameEngine->GetDialogManager()->GetCurrentDialog() != nullptr; };
        // The wait ends in either case, so the condition is asked again below to tell an
        // invitation from a timeout.
        co_await UntilOrAfter(kWaitForCompanionMs, isAsked);
        if (!isAsked()) co_return;
        co_await stage.hero.Agree();
    }
    // Both sides wait here, so the story is told only once the party exists.
    co_await Until("the party", [=] { return IsInPartyWith(companion); });
    stage.story.Tell(NameOf(GetPlayer()), " and ", NameOfPlayer(companion),
                     " are a party, and will share what they earn.");
}

// The seller's half of the trade; BuyPelt is the other. Each side waits for the other's last step:
// request, pelt, price, the seller's acceptance, then the buyer's.
Script SellPelt(Stage& stage, unsigned buyer) {
    TradeManager& trade = *gGameEngine->GetTradeManager();
    trade.HandleInitiateTradeOutbound(buyer, /*asInviter=*/true);
    co_await Until("the trade to open", [&] { return trade.GetIsTradeActive(); });
    co_await stage.hero.Offer(kPelt);
    co_await Until("the price", [&] { return trade.GetHisTradeState().GetGoldAmount() >= kPriceOfPelt; });
    // The seller accepts first, once the price is seen. The buyer waits for this, so the two don't
    // wait for each other.
    trade.HandleFinalizeTradeOutbound();
    co_await Until("the trade to close", [&] { return !trade.GetIsTradeActive(); });
}

Script BuyPelt(Stage& stage) {
    TradeManager& trade = *gGameEngine->GetTradeManager();
    co_await stage.hero.Agree();
    // The gold is offered only when the pelt lies in the seller's half of the trade.
    co_await Until("the pelt", [&] { return trade.GetHisTradeState().GetInventorySack().ContainsItem(kPelt); });
    trade.HandleSetGoldAmountOutbound(kPriceOfPelt);
    co_await Until("the seller to accept", [&] { return trade.GetHisTradeState().GetFinalized(); });
    trade.HandleFinalizeTradeOutbound();
    // A closed trade isn't enough, as it may close without a sale: the pelt must be among her
    // belongings.
    co_await Until("the pelt to arrive", [&] { return !trade.GetIsTradeActive() && FindOwn(kPelt); });
}

// Whoever leads sells, so the two machines always play opposite halves.
Script TradePelt(Stage& stage, unsigned companion) {
    return Leads(companion) ? SellPelt(stage, companion) : BuyPelt(stage);
}

Script GatherLoot(Stage& stage) {
    const Possessions before;
    co_await stage.hero.PickUpLoot();
    stage.story.Tell(NameOf(GetPlayer()), " gathers ", before.GetGains(), ".");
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
        // A loss left from the last attempt would end the wait below at once.
        ui.ForgetServerLoss();
        if (!stage.machine.Join(endpoint)) co_return;  // the log says what is wrong with the address
        while (!ui.GetServerWorld() && !ui.GetServerLoss()) co_await NextFrame();
        if (ui.GetServerWorld()) co_return;
        // The reason goes into the goal, so that whoever watches the wait can see why it lasts.
        co_await Goal("a server at " + server + " (" + *ui.GetServerLoss() + ")");
        co_await Pause(500);
    }
}

// At a dedicated server a second guest may come late or never.
Script PlayTogether(Stage& stage) {
    Narrator& story = stage.story;
    const std::string name = NameOf(GetPlayer());

    co_await ReadyTheBar(stage);
    co_await UntilOrAfter(kWaitForCompanionMs, [] { return FindCompanion() != 0; });
    // Asked again, because the wait may have run out; 0 then means that nobody came.
    const unsigned companion = FindCompanion();
    co_await WithCompanion(companion, FormParty(stage, companion));
    // The party itself is asked, since WithCompanion also returns when the companion leaves or no
    // invitation comes.
    const bool isInParty = IsInPartyWith(companion);
    if (!isInParty) story.Tell(name, " goes alone.");

    co_await FightThePack(stage);
    const bool isSeller = Leads(companion);
    // In a party only the seller gathers, so that the pelt is hers to sell. A hero alone gathers
    // for herself.
    if (!isInParty || isSeller) co_await GatherLoot(stage);
    if (!isInParty) co_return;

    const Possessions beforeTrade;
    co_await WithCompanion(companion, TradePelt(stage, companion));
    co_await Pause(500);
    // A completed trade changes the gold on both sides, by 25 for the seller and -25 for the
    // buyer, so 0 means that there was none.
    if (beforeTrade.GetGoldGained() == 0) {
        story.Tell("There is nobody left to trade with: ", name, " is alone.");
        // The buyer left the loot to the seller before, and gathers now what remains.
        if (!isSeller) co_await GatherLoot(stage);
        co_return;
    }
    story.Tell("The pelt changes hands for ", kPriceOfPelt, " gold. ", name, " comes away with ",
               beforeTrade.GetGains(), " and ", GetPlayer().GetExperiencePoints(), " experience.");
}

// Ends when no other player is in the game, which also holds if nobody ever came.
Script SeeGuestsOff(Stage& stage) {
    co_await Until("the guests to leave", [] { return FindCompanion() == 0; });
    co_await NextFrame();
    stage.story.Tell("The last guest has gone home.");
}

}  // namespace GAME::sample
