/*
 * Turns a click on an item or a skill into a CursorHandler and keeps that until it is complete.
 * PickUp, Use and PickUpSkill each replace the handler held before, and give the new one its
 * player before its id. PickUp also has to find out where the item lies, since each place needs
 * its own preparation. Update then drives the handler frame by frame and drops it when it has
 * finished.
 */
#include "host/ui/Cursor.h"

#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentCtrl.h"
#include "game/inventory/cursors/CursorHandlerHotSlotOption.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "host/hero/Input.h"

namespace GAME::sample {
namespace {

// GetEquippedLocation doesn't find gloves.
EquipmentCtrlLocation FindSlot(unsigned itemId) {
    // The slots are the values 1 to 14, both included. An item in a slot beyond them would be
    // missed, and PickUp would go on to look for it elsewhere.
    constexpr int kNumSlots = 14;
    const EquipmentCtrl& equipment = GetController().GetEquipmentCtrl();
    for (int slot = 1; slot <= kNumSlots; ++slot) {
        const auto location = static_cast<EquipmentCtrlLocation>(slot);
        if (equipment.GetItem(location) == itemId) return location;
    }
    return EquipmentCtrlLocation::None;
}

}  // namespace

// The slot or sack in which the item lies decides the order of the calls. A wrong one doubles the item.
void Cursor::PickUp(Item& item) {
    // An item may supply no handler. The cursor is then empty, as Begin has already replaced the
    // old one.
    if (!Begin(item.CreatePrimaryCursorHandler(gGameEngine->GetMainPlayer()))) return;
    const unsigned itemId = item.GetObjectId();
    Player& player = *gGameEngine->GetMainPlayer();
    TradeManager& trade = *gGameEngine->GetTradeManager();
    // The places are tried in turn: worn, private stash, transfer stash, trade. An item found in
    // none of them is taken to lie in the bags and needs only its id.
    if (const EquipmentCtrlLocation slot = FindSlot(itemId); slot != EquipmentCtrlLocation::None) {
        m_handler->SetEquipId(slot, itemId);
    } else if (player.GetPrivateStash().ContainsItem(itemId)) {
        m_handler->SetSource(ItemSource::PrivateStash);
        m_handler->SetId(itemId);
        player.RemoveItemFromPrivateStash(itemId);
        m_handler->CreateAndStackIds();
    } else if (gGameEngine->GetCurrentTransferSack()->ContainsItem(itemId)) {
        m_handler->SetSource(ItemSource::TransferStash);
        m_handler->SetId(itemId);
        gGameEngine->RemoveItemFromTransfer(itemId);
        m_handler->CreateAndStackIds();
    } else if (trade.GetMyTradeState().GetInventorySack().ContainsItem(itemId)) {
        if (!trade.HandleRemoveItemOutbound(itemId)) return m_handler.reset();  // the partner must hear first
        m_handler->SetId(itemId);
        m_handler->CreateAndStackIds();
    } else {
        m_handler->SetId(itemId);
    }
    // Comes last, when the handler knows its item and, for a stash, its source.
    m_handler->PrimaryInitialize();
}

void Cursor::Use(Item& item) {
    if (!Begin(item.CreateSecondaryCursorHandler(gGameEngine->GetMainPlayer()))) return;
    m_handler->SetId(item.GetObjectId());
    m_handler->SecondaryInitialize();
}

bool Cursor::Begin(std::unique_ptr<CursorHandler> handler) {
    m_handler = std::move(handler);
    if (m_handler) m_handler->SetPlayer(gGameEngine->GetMainPlayer());
    return m_handler != nullptr;
}

void Cursor::PickUpSkill(unsigned skillId) {
    m_handler = std::make_unique<CursorHandlerHotSlotOption>();
    m_handler->SetPlayer(gGameEngine->GetMainPlayer());
    m_handler->SetId(skillId);
}

void Cursor::Update() {
    if (m_handler) m_handler->Update();
    // Checked after the update, which may have completed the handler, so a finished one is gone in
    // the same frame.
    if (IsEmpty()) m_handler.reset();
}

}  // namespace GAME::sample
