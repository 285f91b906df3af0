/*
 * Uses a held item that needs no target, as soon as SecondaryInitialize is called or after a
 * "yes". Both ways end in Use, which hands the item to the inventory controller and empties the
 * cursor.
 */
#include "game/inventory/cursors/CursorHandlerItemUse.h"

#include "game/core/GameEngine.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/items/consumables/ItemDevotionReset.h"
#include "game/items/consumables/ItemFactionBooster.h"

namespace GAME {

namespace {

// AllowUse also reports through its argument, which isn't needed for deciding whether to ask.
bool IsUseAllowed(const Item& item) {
    bool consumed = false;
    return item.AllowUse(consumed);
}

}  // namespace

void CursorHandlerUntargetedUse::Use() {
    // UseItem comes first because LetGo clears the id.
    if (PlayerInventoryCtrl* bags = GetInventoryCtrl()) bags->UseItem(GetId(), GetSource());
    LetGo();
}

// Update calls this after a "yes" too, when Use has already let go; the second LetGo then does
// nothing.
bool CursorHandlerConfirmedUse::Cancel() {
    LetGo();
    return true;
}

void CursorHandlerDevotionReset::SecondaryInitialize() {
    const auto* reset = DynamicCast<ItemDevotionReset>(GetItem());
    if (!reset || IsAsking()) return;
    // A use that isn't allowed skips the question, but still goes to the inventory controller.
    if (!IsUseAllowed(*reset)) return Use();
    Ask(InterestedParty::DevotionReset, "tagDevotionResetConfirmation");
}

void CursorHandlerFactionBooster::SecondaryInitialize() {
    const auto* booster = DynamicCast<ItemFactionBooster>(GetItem());
    if (!booster || IsAsking()) return;
    const bool isAllowed = IsUseAllowed(*booster);
    const FactionType faction = booster->GetFactionType();
    // A warrant is tested against a positive boost first. Without a boost that calls for a
    // question, the item is used at once.
    if (isAllowed && DynamicCast<ItemFactionWarrant>(booster) && gGameEngine->IsFactionPositiveBoosted(faction)) {
        Ask(InterestedParty::FactionBooster, "tagFactionWarrantConfirmation");
    } else if (isAllowed && gGameEngine->IsFactionNegativeBoosted(faction)) {
        Ask(InterestedParty::FactionBooster, "tagFactionMandateConfirmation");
    } else {
        Use();
    }
}

}  // namespace GAME
