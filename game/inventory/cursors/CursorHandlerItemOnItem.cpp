/*
 * Turns clicks and hovering over bags, stashes and worn equipment into the use of the held item on
 * another one. Clicks from sacks and equipment slots meet in UseOn, which checks the target
 * through the virtual functions of the concrete handler, then either sends the use to the player's
 * controller at once or opens a question. In the second case the base class's Update collects the
 * answer later and calls OnConfirmed, so the target's id is kept in between. Highlights share
 * these checks with the clicks, but with reporting off.
 */
#include "game/inventory/cursors/CursorHandlerItemOnItem.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

CursorHandlerItemOnItem::CursorHandlerItemOnItem() : ItemCursorHandler(kInventory | kEquipment | kStash | kTransfer) {
    if (gGameEngine) LoadActivationSound(gGameEngine->GetDatabase().GetString("relicCursorActivationSound"));
}

// Also ends a successful use. LetGo withdraws an open question by way of Hold, so a late answer
// can't reach OnConfirmed.
bool CursorHandlerItemOnItem::Cancel() {
    LetGo();
    ClearHighlight();
    return true;
}

// --- Clicks ----------------------------------------------------------------------------------------------------------

bool CursorHandlerItemOnItem::UseInSack(ItemSource place) {
    // Where no sack is shown, the click returns false without reaching UseOn, so the item stays on
    // the cursor.
    const InventorySack* sack = GetShownSack(place);
    return sack && UseOn(sack->GetItemUnderPoint(GetRelativePosition()), place);
}

bool CursorHandlerItemOnItem::PrimaryEquipActivate(EquipmentCtrlLocation location) {
    const EquipmentCtrl* equipment = GetEquipmentCtrl();
    // The empty place marks the target as worn, which also turns reporting off in UseOn.
    return equipment && UseOn(equipment->GetItem(location), std::nullopt);
}

// Returns true once the target is accepted, whether the use follows at once or waits for an
// answer. A refused target returns false but leaves the item held, so another can be clicked. A
// lost item, a missing target or the item itself ends the mode.
bool CursorHandlerItemOnItem::UseOn(unsigned targetId, Place place) {
    // IsAllowedIn dereferences the item, so HasItem must be tested before it. A lost item passes
    // this line on purpose and reaches the Cancel below.
    if (IsAsking() || (HasItem() && !IsAllowedIn(place))) return false;
    Entity* target = ObjectManager::GetObject<Entity>(targetId);
    if (!HasItem() || !target || targetId == GetId()) {
        Cancel();
        return false;
    }
    bool needsConfirmation = false;
    if (!CanBeUsedOn(*target, /*report=*/place.has_value(), needsConfirmation)) return false;
    // Must be set before either branch, since OnConfirmed reads it, now or after the answer.
    m_targetId = targetId;
    if (needsConfirmation) {
        Ask(InterestedParty::ItemOnItem, GetQuestion(*target, place));
    } else {
        // Cancel has to come second: it sets the held id to 0, and OnConfirmed still needs that
        // id. After a question, Update makes the two calls in the same order.
        OnConfirmed();
        Cancel();
    }
    return true;
}

// Either item may have gone while the question was open.
void CursorHandlerItemOnItem::OnConfirmed() {
    if (HasItem() && GetLiveItem(m_targetId)) GetPlayerCtrl()->UseItemOn(GetId(), m_targetId, GetSource());
}

// --- What the host shows ---------------------------------------------------------------------------------------------

void CursorHandlerItemOnItem::Render(GraphicsCanvas& canvas) const {
    if (HasItem() && !IsAsking()) RenderPicture(canvas, GetItem()->GetBitmap(), /*scaled=*/false);
}

// A target that would need a confirmation still fits; only the refusal counts here.
bool CursorHandlerItemOnItem::Fits(Entity& target) const {
    bool needsConfirmation = false;
    return CanBeUsedOn(target, /*report=*/false, needsConfirmation);
}

// An empty slot counts as a conflict. If the item is lost, LetGo makes IsComplete true, which
// stops the condition before Fits could dereference the item. The bool reference is left
// unchanged.
bool CursorHandlerItemOnItem::IsEquipConflict(EquipmentCtrlLocation location, bool&) {
    if (!HasItem()) LetGo();
    const EquipmentCtrl* equipment = GetEquipmentCtrl();
    Entity* target = equipment ? ObjectManager::GetObject<Entity>(equipment->GetItem(location)) : nullptr;
    return IsComplete() || !target || !Fits(*target);
}

void CursorHandlerItemOnItem::AddHighlights(ItemSource place, const Highlights& highlights) {
    if (!HasItem()) return LetGo();
    const InventorySack* sack = GetShownSack(place);
    if (!sack) return;
    const std::map<unsigned, Rect>& cells = sack->GetInventory();
    // The held item may lie in another sack than the one queried; without this test, at() would
    // throw.
    if (cells.contains(GetId())) highlights.neutral.push_back(cells.at(GetId()));
    const unsigned targetId = sack->GetItemUnderPoint(GetRelativePosition());
    Entity* target = ObjectManager::GetObject<Entity>(targetId);
    // Over the held item itself only the neutral mark remains. Otherwise the cell is looked up by
    // an id that this same sack has just returned.
    if (!target || targetId == GetId()) return;
    (IsAllowedIn(place) && Fits(*target) ? highlights.accepted : highlights.refused).push_back(cells.at(targetId));
}

void CursorHandlerItemOnItem::GetInventoryHighlights(Rects& accepted, Rects& neutral, Rects& refused,
                                                     unsigned& itemUnderCursor) {
    const InventorySack* bag = GetShownSack(ItemSource::Inventory);
    // Without a shown bag or a held item, the caller's value stays as it was.
    if (bag && HasItem()) itemUnderCursor = bag->GetItemUnderPoint(GetRelativePosition());
    AddHighlights(ItemSource::Inventory, {accepted, neutral, refused});
}

// --- Enchantments and relics -----------------------------------------------------------------------------------------

void CursorHandlerSocketedItem::SetId(unsigned itemId) {
    Hold(itemId);
    gGameEngine->UnlockTutorialPage(m_tutorialPage, /*sendEvent=*/true);
}

// The stash queries pass the refused list first, the bag query the accepted one. Highlights has a
// fixed order of its own, so the lists are rearranged here; passing them straight through would
// swap accepted and refused.
void CursorHandlerSocketedItem::GetStashHighlights(Rects& refused, Rects& neutral, Rects& accepted) {
    AddHighlights(ItemSource::PrivateStash, {accepted, neutral, refused});
}

void CursorHandlerSocketedItem::GetTransferHighlights(Rects& refused, Rects& neutral, Rects& accepted) {
    AddHighlights(ItemSource::TransferStash, {accepted, neutral, refused});
}

bool CursorHandlerEnchant::HasItem() const { return DynamicCast<ItemEnchantment>(GetItem()) != nullptr; }

// The cast isn't tested, because UseOn, AddHighlights and IsEquipConflict each check HasItem
// before they get here.
bool CursorHandlerEnchant::CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const {
    return DynamicCast<ItemEnchantment>(GetItem())->CanBeUsedOn(&target, report, needsConfirmation);
}

// A soulbound enchantment binds the equipment, and the transfer stash would hand that to another character.
bool CursorHandlerEnchant::IsAllowedIn(Place place) const {
    // An empty place compares unequal to TransferStash, so worn equipment is allowed.
    return place != ItemSource::TransferStash || !GetItem()->IsSoulbound();
}

// Binding the target takes precedence over losing a soulbound enchantment. For example, an unbound
// enchantment on equipment with a soulbound one gives the "Removal" text, while a soulbound one on
// equipment that is already soulbound gives the plain "Overwrite". A target that isn't equipment
// gets the plain confirmation.
const char* CursorHandlerEnchant::GetQuestion(const Entity& target, Place) const {
    const auto* equipment = DynamicCast<ItemEquipment>(&target);
    const ItemEnchantment* former = equipment ? equipment->GetEnchantment() : nullptr;
    const bool isSoulbound = GetItem()->IsSoulbound();
    const bool bindsTarget = isSoulbound && equipment && !equipment->IsSoulbound();
    if (!former) return bindsTarget ? "tagEnchantmentSoulboundConfirmation" : "tagEnchantmentConfirmation";
    if (bindsTarget) return "tagEnchantmentSoulboundOverwrite";
    return !isSoulbound && former->IsSoulbound() ? "tagEnchantmentSoulboundRemoval" : "tagEnchantmentOverwrite";
}

void CursorHandlerEnchant::ClearHighlight() {
    if (PlayerInventoryCtrl* bags = GetInventoryCtrl()) bags->ClearItemsCompatibleWithEnchants();
}

bool CursorHandlerRelicCombine::HasItem() const { return DynamicCast<ItemRelic>(GetItem()) != nullptr; }

bool CursorHandlerRelicCombine::CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const {
    // The flag was fixed when the handler was created and isn't worked out again while the relic
    // is held.
    return DynamicCast<ItemRelic>(GetItem())->CanRelicBeUsedOn(&target, m_areRequirementsMet, report,
                                                               needsConfirmation);
}

void CursorHandlerRelicCombine::ClearHighlight() {
    if (PlayerInventoryCtrl* bags = GetInventoryCtrl()) bags->ClearItemsCompatibleWithRelics();
}

// --- Transmuters -----------------------------------------------------------------------------------------------------

bool CursorHandlerTransmute::HasItem() const { return DynamicCast<ItemTransmuter>(GetItem()) != nullptr; }

bool CursorHandlerTransmute::CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const {
    return DynamicCast<ItemTransmuter>(GetItem())->CanBeUsedOn(&target, report, needsConfirmation);
}

// Despite the text of "tagTransmuteDestroy", the item whose appearance is taken isn't destroyed.
const char* CursorHandlerTransmute::GetQuestion(const Entity& target, Place place) const {
    // This IsComplete is the item's, not the handler's. The test applies to targets in the bags
    // only: for a worn or stashed target, an incomplete transmuter gets one of the questions
    // below.
    if (place == ItemSource::Inventory && !GetItem()->IsComplete()) return "tagTransmuteDestroy";
    const auto* equipment = DynamicCast<ItemEquipment>(&target);
    const bool bindsTarget = GetItem()->IsSoulbound() && equipment && !equipment->IsSoulbound();
    if (equipment && equipment->HasTransmute())
        return bindsTarget ? "tagTransmuteSoulboundOverwrite" : "tagTransmuteOverwrite";
    return bindsTarget ? "tagTransmuteSoulboundConfirmation" : "tagTransmuteConfirmation";
}

}  // namespace GAME
