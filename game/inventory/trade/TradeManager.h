#pragma once

#include <set>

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
// Each change of an offer withdraws both acceptances. The partner confirms it, so that both accept the same offers.
//
// Every trade ends with a cancel of each side, and a side is reset when the other's arrives. A side that knows that
// both have accepted cancels at once. The other's cancel then brings the exchange, which each machine carries out for
// its own player. Who quits before it comes has exchanged, too; but if the partner leaves without it, nothing is
// exchanged.
class TradeManager {
public:
    TradeManager() = default;
    virtual ~TradeManager() { DestroyResources(); }
    TradeManager(const TradeManager&) = delete;
    TradeManager& operator=(const TradeManager&) = delete;

    void CreateResources();
    void DestroyResources() { m_inviteSound.Release(); }
    void Update();
    void ShutDown();     // ends the trade without waiting for the partner
    void ReturnItems();  // gives our offer back to the player

    bool AbleToTrade() const { return !m_tradeActive && m_pendingInviter == 0; }
    bool GetIsTradeActive() const { return m_tradeActive; }  // the window is open
    unsigned GetTradePartner() const { return m_partner; }   // 0: none
    // The first of these holds what belongs to the player, also in a save. So the offers change sides as soon as both
    // players have accepted, although the exchange still waits for the partner's answer.
    TradeState& GetMyTradeState() { return OwnsHisOffer() ? m_hisState : m_myState; }
    TradeState& GetHisTradeState() { return OwnsHisOffer() ? m_myState : m_hisState; }
    // Belongs to the player, but isn't in his purse.
    unsigned GetGoldSetAside() const { return OwnsHisOffer() ? m_hisState.GetGoldAmount() : m_goldSetAside; }

    // --- What the main player does -----------------------------------------------------------------------------------
    void HandleInitiateTradeOutbound(unsigned target, bool asInviter);
    void HandleCancelTradeOutbound(unsigned other);
    void HandleFinalizeTradeOutbound();
    void HandleSetGoldAmountOutbound(unsigned amount);  // at most what the player has

    // In a network game, the first change of an accepted offer only withdraws the acceptance. The offer can be changed
    // once the partner has heard of that. Until then its gold stays as it is, and these two answer false.
    //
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
    void OpenTradeWindow() { m_tradeActive = true; }
    void CloseTradeWindow() { m_tradeActive = false; }
    void AskAboutInvitation(unsigned inviter);
    void TakeInvitationAnswer();
    void TurnAway(unsigned inviter, const char* reasonTag);
    void ForgetInvitation();
    void WithdrawInvitationOfOthers(unsigned chosen);
    void BeginTrade(unsigned partner);

    bool IsBargaining() const { return m_tradeActive && !m_isAgreed; }
    // After a cancel nothing is offered, taken back or accepted any more: one side could exchange alone.
    bool MayAct() const { return IsBargaining() && !m_isCancelled; }
    bool IsBargainingWith(unsigned playerId) const { return IsBargaining() && playerId == m_partner; }
    void WithdrawAcceptances();
    bool BeginChange();            // call before our offer changes; false: it mustn't yet
    void TakeChange();             // the partner has changed its offer
    void TakeConfirmation();       // the partner has heard of one of our changes
    bool LowerGoldToWhatIsHeld();  // true: the offer was too high
    unsigned GetTradableGold() const;
    void ReturnGoldSetAside();
    void Agree();
    bool OwnsHisOffer() const;    // also before the exchange: who quits in this moment has exchanged
    void FinalizeTradeLocally();  // the exchange

    void Cancel(unsigned other);
    void BreakOff();  // without waiting for the partner's cancel
    bool IsDealingWith(unsigned playerId) const;
    void EndDealingsWith(unsigned playerId);
    void CleanUp();

    InterfaceSound m_inviteSound;
    TradeState m_myState, m_hisState;
    unsigned m_numChangesUnheard = 0;  // of our offer; the partner hasn't confirmed them yet
    bool m_isWithdrawing = false;      // our acceptance ends as soon as the partner has heard of it
    unsigned m_goldSetAside = 0;       // out of the player's purse, because it is accepted
    bool m_tradeActive = false;
    bool m_isAgreed = false;     // both have accepted, as far as this side knows
    bool m_isCancelled = false;  // this side has cancelled and waits for the other's cancel
    // Ids of players; 0: none.
    unsigned m_partner = 0;
    unsigned m_pendingInviter = 0;                // is waiting for the main player's answer
    unsigned m_invitee = 0;                       // the main player is waiting for this player's answer
    std::multiset<unsigned> m_unansweredCancels;  // the players; an answer can follow a new invitation
};

}  // namespace GAME
