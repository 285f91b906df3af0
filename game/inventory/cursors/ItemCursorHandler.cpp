/*
 * Keeps the held item's id, the inventory controller's record of the cursor and an open question
 * in step. Hold is the one place where the id changes, and it withdraws the question first. Ask
 * opens a dialog, and Update polls for its answer, then confirms or cancels.
 */
#include "game/inventory/cursors/ItemCursorHandler.h"

#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/items/Item.h"
#include "game/player/Player.h"

namespace GAME {

void ItemCursorHandler::Hold(unsigned itemId) {
    // Holding the same item again keeps its open question.
    if (itemId == m_itemId) return;
    WithdrawQuestion();
    // The next handler may hold its item before this one lets go.
    PlayerInventoryCtrl* bags = GetInventoryCtrl();
    // Suppose this handler holds 7 and the next one has already put 9 on the cursor. Letting go of
    // 7 then leaves the 9 alone. The old id is needed for this test, so m_itemId changes last.
    if (bags && (itemId != 0 || bags->IsOnCursor(m_itemId))) bags->SetItemOnCursor(itemId);
    m_itemId = itemId;
}

Item* ItemCursorHandler::GetItem() const { return GetLiveItem(m_itemId); }

InventorySack* ItemCursorHandler::GetShownSack(ItemSource source) const {
    PlayerInventoryCtrl* bags = GetInventoryCtrl();
    if (!bags) return nullptr;
    switch (source) {
        case ItemSource::Inventory:
            return bags->GetSack(kShownBag);
        case ItemSource::PrivateStash:
            return gGameEngine->GetMainPlayer() ? &gGameEngine->GetMainPlayer()->GetPrivateStash() : nullptr;
        case ItemSource::TransferStash:
            return gGameEngine->GetCurrentTransferSack();
        default:
            return nullptr;
    }
}

// --- The question ----------------------------------------------------------------------------------------------------

// Drops uncollected answers first, which would otherwise be taken for this question's.
void ItemCursorHandler::Ask(InterestedParty party, const char* tag) {
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    dialogs.Withdraw(party);
    dialogs.AddDialog(DialogType::YesNo, /*wantsAnswer=*/true, party, std::string(tag), /*modal=*/true, /*playerId=*/0,
                      /*closable=*/true);
    // Update looks for the answer under this party, and WithdrawQuestion uses it too.
    m_asking = party;
}

void ItemCursorHandler::WithdrawQuestion() {
    if (m_asking && gGameEngine) gGameEngine->GetDialogManager()->Withdraw(*m_asking);
    m_asking.reset();
}

void ItemCursorHandler::Update() {
    constexpr unsigned char kNo = 0, kYes = 1;
    // Where Cancel lets go, it also withdraws the question, and the next line returns.
    if (m_itemId != 0 && !GetItem()) Cancel();  // a quest or an enchanter has taken it
    if (!m_asking) return;
    const YesNoResponse response = gGameEngine->GetDialogManager()->GetResponseFor(*m_asking);
    // An answer other than yes or no leaves the question open.
    if (!response.found || (response.answer != kYes && response.answer != kNo)) return;
    // Reset before OnConfirmed, so that letting go in there doesn't withdraw a question that is
    // already answered.
    m_asking.reset();
    if (response.answer == kYes && GetPlayerCtrl()) OnConfirmed();
    Cancel();
}

}  // namespace GAME
