#include "game/inventory/trade/TradeManager.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

namespace {

constexpr char kBusyTag[] = "tagTradeError01", kRefusedTag[] = "tagTradeError02", kInvitationTag[] = "tagTradeError03";
constexpr unsigned kMaxTradedGold = 2'000'000'000;  // no player holds more

GameEngineNetworkInterface& Network() { return *gGameEngine->GetNetworkInterface(); }
unsigned Me() { return gGameEngine->GetPlayerId(); }

// In single player this machine receives its own messages.
bool IsAnotherPlayer(unsigned playerId) { return playerId != 0 && playerId != Me(); }

bool HasLeftTheGame(unsigned playerId) {
    return !gGameEngine->GetPlayerManagerClient()->IsPlayerInGame(playerId) &&
           !ObjectManager::GetObject<Player>(playerId);
}

ControllerPlayer* FindMainController() {
    const Player* player = gGameEngine->GetMainPlayer();
    return player ? player->GetControllerAs<ControllerPlayer>() : nullptr;
}

}  // namespace

void TradeState::Clear() {
    m_finalized = false;
    m_goldAmount = 0;
    m_sack.RemoveAllItems();
}

void TradeManager::CreateResources() {
    m_inviteSound.SetRecord("records/sounds/soundpak/ui/partyinvitemessagepak.dbr");
}

void TradeManager::Update() {
    if (m_pendingInviter != 0) TakeInvitationAnswer();
    if (MayAct()) LowerGoldToWhatIsHeld();
}

// --- Invitations: the same message serves to invite and to accept ----------------------------------------------------

// Does nothing during an open trade, whose partner the answer would replace. In a network game, accepting an invitation
// that is gone counts as a new one, so that a refusal gets its answer.
void TradeManager::HandleInitiateTradeOutbound(unsigned target, bool asInviter) {
    if (m_tradeActive || !IsAnotherPlayer(target)) return;
    WithdrawInvitationOfOthers(target);
    m_invitee = asInviter || gEngine->IsNetworkEnabled() ? target : 0;
    Network().TradeInitiate(Me(), target);
    if (target == m_pendingInviter) BeginTrade(target);  // the inviter takes this for an acceptance
}

void TradeManager::HandleInitiateTradeInbound(unsigned from) {
    if (!IsAnotherPlayer(from) || m_unansweredCancels.contains(from)) return;
    if (from == m_invitee) {
        BeginTrade(from);
    } else if (m_invitee == 0 && AbleToTrade()) {
        AskAboutInvitation(from);
    } else if (!IsDealingWith(from)) {
        TurnAway(from, kBusyTag);
    }
}

void TradeManager::TurnAway(unsigned inviter, const char* reasonTag) {
    Network().DisplayMessageRemote(inviter, Me(), /*asBubble=*/false, reasonTag);
    Cancel(inviter);
}

void TradeManager::AskAboutInvitation(unsigned inviter) {
    gGameEngine->GetDialogManager()->AddDialog(DialogType::YesNo, /*wantsAnswer=*/true,
                                               InterestedParty::TradeInvitation, std::string(kInvitationTag),
                                               /*modal=*/true, inviter, /*closable=*/true);
    m_inviteSound.Play();
    m_pendingInviter = inviter;
}

void TradeManager::TakeInvitationAnswer() {
    const YesNoResponse response = gGameEngine->GetDialogManager()->GetResponseFor(InterestedParty::TradeInvitation);
    if (!response.found) return;
    const unsigned inviter = std::exchange(m_pendingInviter, 0);
    if (response.answer == 0 || m_tradeActive) return TurnAway(inviter, kRefusedTag);
    BeginTrade(inviter);
    Network().TradeInitiate(Me(), inviter);
}

void TradeManager::ForgetInvitation() {
    if (std::exchange(m_pendingInviter, 0) != 0) {
        gGameEngine->GetDialogManager()->Withdraw(InterestedParty::TradeInvitation);
    }
}

// An earlier invitee who accepts late would otherwise have a trade window open without a partner.
void TradeManager::WithdrawInvitationOfOthers(unsigned chosen) {
    if (m_invitee != 0 && m_invitee != chosen) Cancel(m_invitee);
}

void TradeManager::BeginTrade(unsigned partner) {
    if (partner == m_pendingInviter) ForgetInvitation();
    WithdrawInvitationOfOthers(partner);
    m_partner = partner;
    m_invitee = 0;
    OpenTradeWindow();
}

// --- Offers ----------------------------------------------------------------------------------------------------------

void TradeManager::WithdrawAcceptances() {
    m_myState.SetFinalized(false);
    m_hisState.SetFinalized(false);
    m_isWithdrawing = false;
    ReturnGoldSetAside();
}

// Until the partner has heard that our acceptance ends, it can still accept the offer, which therefore stays as it is.
// So the first change of an accepted offer only tells the partner, by a change to the same gold.
bool TradeManager::BeginChange() {
    if (m_isWithdrawing) return false;
    if (gEngine->IsNetworkEnabled()) {  // otherwise nobody confirms the change
        ++m_numChangesUnheard;
        m_isWithdrawing = m_myState.GetFinalized();
    }
    if (m_isWithdrawing) {
        Network().TradeSetGoldAmount(Me(), m_partner, m_myState.GetGoldAmount());
        return false;
    }
    WithdrawAcceptances();
    return true;
}

// The message that item 0 was removed confirms the change to the partner.
void TradeManager::TakeChange() {
    WithdrawAcceptances();
    if (gEngine->IsNetworkEnabled()) Network().TradeRemoveItem(Me(), m_partner, 0);
}

void TradeManager::TakeConfirmation() {
    if (m_numChangesUnheard > 0) --m_numChangesUnheard;
    if (m_isWithdrawing && m_numChangesUnheard == 0) WithdrawAcceptances();
}

// A failure leaves the acceptances as they are: the partner doesn't hear of it, and would otherwise exchange alone.
bool TradeManager::HandleAddItemOutbound(const Vec2&, unsigned itemId) {
    const Item* item = MayAct() ? GetLiveItem(itemId) : nullptr;
    if (!item) return false;
    ItemReplicaInfo record;
    item->GetItemReplicaInfo(record);
    record.itemId = ObjectManager::CreateObjectID();
    Item* copy = Item::CreateItem(record);
    if (!copy) return false;

    InventorySack& sack = m_myState.GetInventorySack();
    if (!sack.IsSpaceForItem(copy, /*avoidReserved=*/false) || !BeginChange()) {
        ObjectManager::DestroyObject(copy);
        return false;
    }
    const Vec2 corner = sack.AddItemAndReturnPoint(copy);
    Network().TradeAddItem(Me(), m_partner, sack.PixelsToGrid(corner), record);
    return true;
}

// An offer that can't be shown here as the partner sees it ends the trade.
void TradeManager::HandleAddItemInbound(unsigned from, const Vec2& cellPosition, const ItemReplicaInfo& record) {
    if (!IsBargainingWith(from)) return;
    TakeChange();
    InventorySack& sack = m_hisState.GetInventorySack();
    const Vec2 position = sack.GridToPixels(cellPosition);
    const bool hasFreeId = record.itemId != 0 && !ObjectManager::GetObject(record.itemId);
    Item* item =
        hasFreeId && std::isfinite(position.x) && std::isfinite(position.y) ? Item::CreateItem(record) : nullptr;
    if (item && sack.AddItem(position, item, /*silent=*/false)) return;
    ObjectManager::DestroyObject(item);
    BreakOff();
}

bool TradeManager::HandleRemoveItemOutbound(unsigned itemId) {
    if (!MayAct() || itemId == 0 || !BeginChange()) return false;
    m_myState.RemoveItem(itemId);
    Network().TradeRemoveItem(Me(), m_partner, itemId);
    return true;
}

void TradeManager::HandleRemoveItemInbound(unsigned from, unsigned itemId) {
    if (!IsBargainingWith(from)) return;
    if (itemId == 0) return TakeConfirmation();
    TakeChange();
    if (m_hisState.GetInventorySack().RemoveItem(itemId)) ObjectManager::DestroyObject(itemId);
}

void TradeManager::HandleSetGoldAmountOutbound(unsigned amount) {
    if (!MayAct() || !BeginChange()) return;
    m_myState.SetGoldAmount(std::min(amount, GetTradableGold()));
    Network().TradeSetGoldAmount(Me(), m_partner, m_myState.GetGoldAmount());
}

void TradeManager::HandleSetGoldAmountInbound(unsigned from, unsigned amount) {
    if (!IsBargainingWith(from)) return;
    if (amount > kMaxTradedGold) return BreakOff();
    TakeChange();
    m_hisState.SetGoldAmount(amount);
}

unsigned TradeManager::GetTradableGold() const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player ? std::min(player->GetCurrentMoney() + m_goldSetAside, kMaxTradedGold) : 0;
}

// The player may have spent offered gold, which stays with him until he accepts.
bool TradeManager::LowerGoldToWhatIsHeld() {
    const unsigned held = GetTradableGold();
    if (m_myState.GetGoldAmount() <= held) return false;
    HandleSetGoldAmountOutbound(held);
    return true;
}

void TradeManager::ReturnGoldSetAside() {
    const unsigned gold = std::exchange(m_goldSetAside, 0);
    if (Player* player = gGameEngine->GetMainPlayer()) player->AddMoney(gold);
}

// --- The exchange ----------------------------------------------------------------------------------------------------

// Accepted gold leaves the purse. Otherwise it could be spent while the partner's acceptance is on its way.
void TradeManager::HandleFinalizeTradeOutbound() {
    if (!MayAct() || m_myState.GetFinalized() || LowerGoldToWhatIsHeld()) return;
    Network().TradeFinalize(Me(), m_partner);
    m_myState.SetFinalized(true);
    m_goldSetAside = m_myState.GetGoldAmount();
    if (Player* player = gGameEngine->GetMainPlayer()) player->SubtractMoney(m_goldSetAside);
    if (m_hisState.GetFinalized()) Agree();
}

void TradeManager::HandleFinalizeTradeInbound(unsigned from) {
    if (!IsBargainingWith(from)) return;
    const unsigned numToTheSameOffer = m_isWithdrawing ? 1 : 0;  // the last one only withdraws our acceptance
    if (m_numChangesUnheard > numToTheSameOffer) return;         // the partner has accepted an earlier offer
    m_hisState.SetFinalized(true);
    if (m_myState.GetFinalized()) Agree();
}

// From here on, saves hold the partner's offer. An older one still has our own, which the partner gets even if this
// machine is killed before the exchange.
void TradeManager::Agree() {
    m_isAgreed = true;
    Cancel(m_partner);
    if (Player* player = gGameEngine->GetMainPlayer()) player->ForceSave();
    if (!gEngine->IsNetworkEnabled()) FinalizeTradeLocally();  // nobody answers
}

// Our gold is paid first, so that the cap on a player's gold cuts off as little as possible.
void TradeManager::FinalizeTradeLocally() {
    if (ControllerPlayer* controller = FindMainController()) {
        ReturnGoldSetAside();
        m_myState.DestroyObjects();
        Network().GiveGoldToPlayer(Me(), -static_cast<int>(m_myState.GetGoldAmount()));
        Network().GiveGoldToPlayer(Me(), static_cast<int>(m_hisState.GetGoldAmount()));
        m_hisState.DeleteAndCreateItemsForPlayer(controller);
        m_myState.Clear();
        m_hisState.Clear();
    }
}

// --- Ending the trade ------------------------------------------------------------------------------------------------

// Each side cancels once. After the other's cancel, no message of this trade can arrive any more and be mistaken for
// one of the next.
void TradeManager::Cancel(unsigned other) {
    if (other == m_partner && std::exchange(m_isCancelled, true)) return;
    Network().TradeCancel(Me(), other);
    if (!gEngine->IsNetworkEnabled()) return;  // nobody answers
    m_unansweredCancels.insert(other);
    if (other == m_invitee) m_invitee = 0;
    if (other == m_pendingInviter) ForgetInvitation();
}

// Our acceptance stands until the partner's cancel arrives, because the partner may have accepted already.
void TradeManager::HandleCancelTradeOutbound(unsigned other) {
    if (!IsAnotherPlayer(other) || (gEngine->IsNetworkEnabled() && !IsDealingWith(other))) return;
    Cancel(other);
    if (HasLeftTheGame(other)) PlayerHasLeft(other);
}

void TradeManager::HandleCancelTradeInbound(unsigned from) {
    const bool isAnswer = !m_unansweredCancels.extract(from).empty();
    if (!IsAnotherPlayer(from) || !IsDealingWith(from)) return;
    if (isAnswer && from == m_invitee) return;  // the player has been invited again since
    if (!isAnswer) Network().TradeCancel(Me(), from);
    EndDealingsWith(from);
}

// Who leaves without a cancel hasn't heard of both acceptances. The last save may hold his offer.
void TradeManager::PlayerHasLeft(unsigned playerId) {
    m_unansweredCancels.erase(playerId);
    if (playerId == m_partner && std::exchange(m_isAgreed, false)) {
        if (Player* player = gGameEngine->GetMainPlayer()) player->ForceSave();
    }
    HandleCancelTradeInbound(playerId);
}

void TradeManager::BreakOff() {
    Cancel(m_partner);
    EndDealingsWith(m_partner);
}

// Without a server, our acceptance has hardly reached the partner.
bool TradeManager::OwnsHisOffer() const {
    return m_isAgreed && GetConnections().IsHostConnected(GetHostOfObject(m_partner));
}

bool TradeManager::IsDealingWith(unsigned playerId) const {
    return playerId == m_partner || playerId == m_invitee || playerId == m_pendingInviter;
}

void TradeManager::EndDealingsWith(unsigned playerId) {
    if (playerId == m_pendingInviter) ForgetInvitation();
    if (playerId != m_partner && playerId != m_invitee) return;
    if (m_pendingInviter != 0) Cancel(m_pendingInviter);  // an invitation that waits for an answer ends, too
    if (m_isAgreed) FinalizeTradeLocally();
    ReturnItems();
    m_myState.DestroyObjects();  // any items that couldn't be returned to a player
    m_hisState.DestroyObjects();
    CleanUp();
}

void TradeManager::ReturnItems() {
    if (ControllerPlayer* controller = FindMainController()) m_myState.ReturnItems(controller);
}

void TradeManager::ShutDown() {
    m_unansweredCancels.clear();
    if (OwnsHisOffer()) FinalizeTradeLocally();
    ReturnItems();
    m_myState.DestroyObjects();
    m_hisState.DestroyObjects();
    CleanUp();
}

void TradeManager::CleanUp() {
    ForgetInvitation();
    CloseTradeWindow();
    WithdrawAcceptances();
    m_isAgreed = m_isCancelled = false;
    m_partner = m_invitee = m_numChangesUnheard = 0;
    m_myState.Clear();
    m_hisState.Clear();
}

}  // namespace GAME
