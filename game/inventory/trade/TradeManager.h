#pragma once

#include <map>
#include <set>
#include <string>

#include "game/foundation/InterfaceSound.h"
#include "game/inventory/InventorySack.h"

namespace GAME {

struct ItemReplicaInfo;

// The offer of one side of a trade. The items are copies made for the trade, with the same ids on both machines.
class TradeState {
public:
    virtual ~TradeState() = default;

    void Clear();  // forgets the items without destroying them

    InventorySack& GetInventorySack() { return m_sack; }  // the host's trade window gives it its size
    const InventorySack& GetInventorySack() const { return m_sack; }
    void SetFinalized(bool accepted) { m_finalized = accepted; }
    bool GetFinalized() const { return m_finalized; }
    void SetGoldAmount(unsigned gold) { m_goldAmount = gold; }
    unsigned GetGoldAmount() const { return m_goldAmount; }

    void RemoveItem(unsigned itemId) { m_sack.RemoveItem(itemId); }
    void DestroyObjects() { m_sack.DestroyAllItems(); }
    void DeleteAndCreateItemsForPlayer(ControllerPlayer* controller) { m_sack.DeleteAndCreateAllItemsFor(controller); }
    void ReturnItems(ControllerPlayer* controller) { DeleteAndCreateItemsForPlayer(controller); }
    void RemoveItems(ControllerPlayer* controller) { m_sack.TakeAllItems(controller); }

private:
    InventorySack m_sack;
    bool m_finalized = false;
    unsigned m_goldAmount = 0;
};

// This machine's side of a trade between the main player and another one. Owned by the game engine.
//
// Each change of an offer withdraws both acceptances. With the second acceptance each machine carries out the exchange
// for its own player. Changes are confirmed, so that both exchange the same however their messages cross. Every trade
// ends with a cancel, which the other side echoes: a side is reset when a cancel arrives.
class TradeManager {
public:
    TradeManager() = default;
    virtual ~TradeManager() { DestroyResources(); }
    TradeManager(const TradeManager&) = delete;
    TradeManager& operator=(const TradeManager&) = delete;

    void CreateResources();
    void DestroyResources() { m_inviteSound.Release(); }
    void Update();
    void ShutDown();     // sends no message; returns our offer
    void ReturnItems();  // gives our offer back to the player

    bool AbleToTrade() const { return !m_tradeActive && m_pendingInviter == 0; }
    bool GetIsTradeActive() const { return m_tradeActive; }  // the window is open
    unsigned GetTradePartner() const { return m_partner; }   // 0: none
    // The partner can still accept an offer that the player had accepted and has changed since.
    bool MayEarlierOfferBeAccepted() const;
    unsigned GetGoldSetAside() const { return m_goldSetAside; }  // belongs to the player until the exchange
    TradeState& GetMyTradeState() { return m_myState; }
    TradeState& GetHisTradeState() { return m_hisState; }

    // --- What the main player does -----------------------------------------------------------------------------------
    void HandleInitiateTradeOutbound(unsigned target, bool asInviter);
    void HandleCancelTradeOutbound(unsigned other);
    void HandleFinalizeTradeOutbound();
    void HandleSetGoldAmountOutbound(unsigned amount);  // at most what the player has
    // Offers a copy, at the first free position. On true the caller must take the original from the player.
    bool HandleAddItemOutbound(const Vec2& position, unsigned itemId);
    bool HandleRemoveItemOutbound(unsigned itemId);  // true: the copy now belongs to the caller

    // --- What another player did -------------------------------------------------------------------------------------
    void HandleInitiateTradeInbound(unsigned from);
    void HandleCancelTradeInbound(unsigned from);
    void PlayerHasLeft(unsigned playerId);
    void HandleFinalizeTradeInbound(unsigned from);
    void HandleSetGoldAmountInbound(unsigned from, unsigned amount);
    void HandleAddItemInbound(unsigned from, const Vec2& cellPosition, const ItemReplicaInfo&);
    void HandleRemoveItemInbound(unsigned from, unsigned itemId);

private:
    struct Stack {
        std::string record;
        unsigned size = 0;
    };

    void OpenTradeWindow() { m_tradeActive = true; }
    void CloseTradeWindow() { m_tradeActive = false; }
    void AskAboutInvitation(unsigned inviter);
    void TakeInvitationAnswer();
    void TurnAway(unsigned inviter, const char* reasonTag);
    void ForgetInvitation();
    void WithdrawInvitationOfOthers(unsigned chosen);
    void BeginTrade(unsigned partner);

    bool IsBargaining() const { return m_tradeActive && !m_isExchanged; }
    // After a cancel nothing is offered, taken back or accepted any more: one side could exchange alone.
    bool MayAct() const { return IsBargaining() && !m_isCancelled; }
    bool IsBargainingWith(unsigned playerId) const { return IsBargaining() && playerId == m_partner; }
    void WithdrawAcceptances();
    void BeginChange();            // call before our offer changes
    void TakeChange();             // the partner has changed its offer
    void TakeConfirmation();       // the partner has heard of one of our changes
    bool LowerGoldToWhatIsHeld();  // true: the offer was too high
    unsigned GetTradableGold() const;
    unsigned GetAcceptedGold() const;  // the most that the partner may still take
    void SetAcceptedGoldAside();
    void FinalizeTradeLocally();
    void Exchange();
    void ExchangeAcceptedOffer();

    void Cancel(unsigned other);
    void BreakOff();  // without waiting for the partner's cancel
    bool IsDealingWith(unsigned playerId) const;
    void EndDealingsWith(unsigned playerId);
    void CleanUp();

    InterfaceSound m_inviteSound;
    TradeState m_myState, m_hisState;
    unsigned m_numChanges = 0, m_numChangesHeard = 0;  // our changes, and those that the partner has heard of
    std::map<unsigned, TradeState> m_acceptedOffers;   // changed since; by the m_numChanges of their time
    std::map<unsigned, Stack> m_returnedStacks;        // taken back in this trade, by the item's id
    bool m_hasPartnerAccepted = false;                 // since its own last change; ours don't matter
    unsigned m_goldSetAside = 0;                       // out of the player's purse
    bool m_tradeActive = false;
    bool m_isExchanged = false;  // the exchange is done; only the closing cancel remains
    bool m_isCancelled = false;  // this side has cancelled and waits for the echo
    // Ids of players; 0: none.
    unsigned m_partner = 0;
    unsigned m_pendingInviter = 0;                // is waiting for the main player's answer
    unsigned m_invitee = 0;                       // the main player is waiting for this player's answer
    std::multiset<unsigned> m_unansweredCancels;  // the players; an answer can follow a new invitation
};

}  // namespace GAME
