/*
 * Moves one item by taking it off its place first and giving it to the target that is clicked.
 * SetId and SetEquipId hold the item and remove it from the bags or the equipment. A successful
 * click then lets go of it, destroys the original once a copy exists, or holds the item that was
 * displaced. Clicks on sacks go through PutDown, which works from the same FindLanding as the
 * highlights. Cancel tries the remembered place, then the equipment, then any bag, and the
 * destructor leaves an item that fits nowhere to wait for room.
 */
#include "game/inventory/cursors/CursorHandlerItemMove.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Options.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Text.h"
#include "engine/graphics/GraphicsTexture.h"
#include "game/core/GameEngine.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/ItemRelic.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

namespace {

// Where an item would land in a sack, and the items that it would overlap.
struct Landing {
    // PutDown passes the corner of this rectangle on as the position to add at.
    Rect cells;
    std::vector<Rect> conflicts;
    bool fits = false;  // the item has a bitmap that is no larger than the sack
};

Landing FindLanding(const InventorySack& sack, const Item& item, const Vec2& middle) {
    Landing landing;
    sack.GetConflicts(middle, &item, landing.conflicts, landing.cells);
    landing.fits = item.GetBitmap() && sack.IsInside(landing.cells);
    return landing;
}

// Relic pieces don't stack; they are combined by using one on the other.
bool CanStack(const Item& held, const Item& stack) {
    // A completed relic is treated like any other item. Only a full target refuses here, because
    // StackOnto leaves on the cursor whatever doesn't fit.
    const bool isRelicPiece = DynamicCast<ItemRelic>(&held) && !held.IsComplete();
    return !isRelicPiece && PathStringEqualsNoCase(held.GetObjectName(), stack.GetObjectName()) && !stack.IsStackFull();
}

bool MayChangeHands(const Item& item) { return !item.IsSoulbound() && !item.IsUntradeable(); }

// Notifies the player if the item can't be transferred.
bool CheckTransferable(const Item* item) {
    // A missing item is refused without a message.
    if (!item) return false;
    if (item->CanBePlacedInTransferStash()) return true;
    const std::wstring text = LocalizationManager::Instance().Localize("tagTransferStashError");
    gGameEngine->AddUINotification(UINotification::kNotice, text, /*replace=*/true);
    gGameEngine->PlayErrorSound();
    return false;
}

}  // namespace

CursorHandlerItemMove::~CursorHandlerItemMove() {
    ControllerPlayer* controller = GetPlayerCtrl();
    // Cancel also returns false when there was nothing to put back, so GetItem is asked again
    // afterwards and only an item that is still held is left to wait.
    if (controller && !CursorHandlerItemMove::Cancel() && GetItem())
        controller->GetInventoryCtrl().KeepUntilThereIsRoom(GetId());
}

// --- Picking up ------------------------------------------------------------------------------------------------------

void CursorHandlerItemMove::SetId(unsigned itemId) {
    Hold(itemId);
    PlayerInventoryCtrl* bags = GetInventoryCtrl();
    if (itemId == 0 || !bags) return;
    const InventorySack* origin = GetShownSack(GetSource());
    // The place has to be read before the removal below, while the sack still knows it. If the
    // item isn't in the sack shown for its source, the earlier place stays. That happens when an
    // item from a stash is swapped for one in a bag.
    if (origin && origin->ContainsItem(itemId)) {
        m_pickUpPosition = origin->GetItemPosition(itemId);
        m_pickUpBag = static_cast<int>(bags->GetFocusSackNumber());
    }
    bags->RemoveItem(itemId, /*wholeStack=*/true);
}

void CursorHandlerItemMove::SetEquipId(EquipmentCtrlLocation, unsigned itemId) {
    Hold(itemId);
    EquipmentCtrl* equipment = GetEquipmentCtrl();
    if (itemId != 0 && equipment) equipment->RemoveItem(itemId);
}

void CursorHandlerItemMove::CreateAndStackIds() {
    if (ControllerPlayer* controller = GetPlayerCtrl()) controller->SendAddItemToInventory(GetId());
}

void CursorHandlerItemMove::Discard() {
    // Requires a controller. The command needs the id, so it is sent before LetGo.
    GetPlayerCtrl()->SendRemoveItemFromInventory(GetId());
    LetGo();
}

// --- Bags and stashes ------------------------------------------------------------------------------------------------

// The held item is added before the overlapped one is removed, so that a failure changes nothing.
bool CursorHandlerItemMove::PutDown(ItemSource target) {
    Item* held = GetItem();
    const InventorySack* sack = GetShownSack(target);
    if (!held || !sack) return false;
    const Landing landing = FindLanding(*sack, *held, GetRelativePosition());
    // Two or more overlapped items refuse the click, because the cursor can take only one in
    // exchange.
    if (!landing.fits || landing.conflicts.size() > 1) return false;

    unsigned otherId = 0;
    if (!landing.conflicts.empty()) {
        // The conflicts are plain rectangles, so the item is looked up by the corner of its own
        // rectangle. The click point may lie on free cells beside it.
        otherId = sack->GetItemUnderPoint({landing.conflicts[0].x, landing.conflicts[0].y});
        Item* other = GetLiveItem(otherId);  // an item just sold or dropped stays in the sack until its command has run
        if (!other || other == held) return false;
        // Once stacking applies its result is final; a failure doesn't fall back to a swap.
        if (CanStack(*held, *other)) return StackOnto(*other, *held);
    }
    if (!AddTo(target, {landing.cells.x, landing.cells.y}, kShownBag)) return false;
    // A bag now holds the item itself, so it must not be discarded; SetId moves on to the
    // displaced item, or to 0 if there was none. After a stash has made its copy, the original is
    // discarded first, because Discard acts on the id that is held and would otherwise hit the
    // displaced item.
    if (target == ItemSource::Inventory) {
        SetId(otherId);
    } else {
        Discard();
        if (otherId != 0) TakeOutOfStash(target, otherId);
    }
    return true;
}

// A bag takes the item itself, a stash a copy.
bool CursorHandlerItemMove::AddTo(ItemSource target, const Vec2& position, int bagIndex) const {
    // The cursor still holds the item after a success, so the caller must discard it or let go.
    // The bag index counts only for bags; the transfer stash uses its current sack.
    if (target == ItemSource::Inventory)
        return GetInventoryCtrl()->AddItem(position, GetId(), bagIndex, /*silent=*/false);
    if (target == ItemSource::PrivateStash)
        return gGameEngine->GetMainPlayer()->AddItemToPrivateStash(position, GetId(), /*silent=*/false);
    return gGameEngine->AddItemToTransfer(gGameEngine->GetCurrentTransferSackIndex(), position, GetId(),
                                          /*silent=*/false);
}

bool CursorHandlerItemMove::StackOnto(Item& stack, Item& held) {
    unsigned overflow = 0;
    if (!stack.IncrementStack(held.GetStackSize(), overflow)) return false;
    // If 8 are held and the stack reports an overflow of 3, it has taken 5 and the cursor keeps 3.
    // Without overflow the held item is used up.
    if (overflow > 0) {
        held.SetStackSize(overflow);
    } else {
        Discard();
    }
    held.PlayDropSound();
    return true;
}

void CursorHandlerItemMove::TakeOutOfStash(ItemSource stash, unsigned itemId) {
    // Follows the order that the host uses for a stash: hold, remove, then CreateAndStackIds.
    // SetId is bypassed, so the remembered place is still that of the first item.
    Hold(itemId);
    if (stash == ItemSource::PrivateStash) {
        gGameEngine->GetMainPlayer()->RemoveItemFromPrivateStash(itemId);
    } else {
        gGameEngine->RemoveItemFromTransfer(itemId);
    }
    CreateAndStackIds();
}

bool CursorHandlerItemMove::QuickDropInInventory(unsigned sackIndex) {
    PlayerInventoryCtrl* bags = GetInventoryCtrl();
    if (!bags || !bags->AddItemToSack(GetId(), static_cast<int>(sackIndex), /*playSound=*/true)) return false;
    LetGo();
    return true;
}

bool CursorHandlerItemMove::PrimaryStashActivate(const Vec2&) {
    if (GetItem()) return PutDown(ItemSource::PrivateStash);
    // Without an item, Cancel merely withdraws a question and lets go of the id.
    Cancel();
    return false;
}

bool CursorHandlerItemMove::PrimaryTransferActivate(const Vec2&) {
    return GetPlayerCtrl() && CheckTransferable(GetItem()) && PutDown(ItemSource::TransferStash);
}

bool CursorHandlerItemMove::QuickDropInTransfer(unsigned sackIndex) {
    if (!GetPlayerCtrl() || !CheckTransferable(GetItem())) return false;
    if (!gGameEngine->AddItemToTransfer(GetId(), sackIndex, /*silent=*/false)) return false;
    // Discard, unlike the LetGo in QuickDropInInventory, because the stash has a copy while a bag
    // has the item itself.
    Discard();
    return true;
}

// --- Equipment -------------------------------------------------------------------------------------------------------

bool CursorHandlerItemMove::IsEquipConflict(EquipmentCtrlLocation location, bool& flag) {
    const EquipmentCtrl* equipment = GetEquipmentCtrl();
    return !equipment || !GetItem() || !equipment->CanItemBePlaced(location, GetId(), flag);
}

bool CursorHandlerItemMove::PrimaryEquipActivate(EquipmentCtrlLocation location) {
    bool unused = false;
    // Passing this test also proves that there are equipment and an item, which the lines below
    // use without asking again.
    if (IsEquipConflict(location, unused)) return false;
    // This may already move an item into the bags, so it must come after the test that can refuse
    // the click.
    if (!FreeOtherHand(location, *GetItem())) {
        gGameEngine->PlayErrorSound();
        return false;
    }
    // PlaceItem takes the id by reference and leaves in it what the cursor is to hold next.
    unsigned itemId = GetId();
    GetEquipmentCtrl()->PlaceItem(location, itemId);
    Hold(itemId);
    return true;
}

// The cursor takes only one item in exchange for a two-handed weapon; a second one goes into the bags. False if the
// bags are full.
bool CursorHandlerItemMove::FreeOtherHand(EquipmentCtrlLocation location, const Item& item) const {
    const bool isRight = location == EquipmentCtrlLocation::HandRight;
    if (!isRight && location != EquipmentCtrlLocation::HandLeft) return true;
    if (!IsTwoHandedHandType(isRight ? item.GetRightHandType() : item.GetLeftHandType())) return true;

    EquipmentCtrl& equipment = *GetEquipmentCtrl();
    const unsigned rightId = equipment.GetItem_HandRight(), leftId = equipment.GetItem_HandLeft();
    const unsigned otherId = isRight ? leftId : rightId;
    // A two-handed item is reported for both hands, so equal ids mean one item, which the cursor
    // can take. If the right hand holds item 7 and the left item 9, a two-handed weapon clicked
    // onto the right sends 9 to the bags and leaves 7 for the exchange.
    if (rightId == 0 || rightId == leftId || otherId == 0) return true;
    // Adding before removing means that full bags leave the hand as it was.
    if (!GetInventoryCtrl()->AddItem(otherId, /*anySack=*/true)) return false;
    equipment.RemoveItem(otherId);
    return true;
}

bool CursorHandlerItemMove::SecondaryEquipActivate(EquipmentCtrlLocation location) {
    // While a market is open this click doesn't equip, even if selling by secondary click is
    // switched off.
    return GetMarketId() == 0 ? PrimaryEquipActivate(location) : SellBySecondaryClick();
}

// --- Selling, trading and dropping -----------------------------------------------------------------------------------

bool CursorHandlerItemMove::PrimaryTradeActivate() {
    Item* item = GetItem();
    if (!item || !GetPlayerCtrl() || !MayChangeHands(*item)) return false;
    if (!gGameEngine->GetTradeManager()->HandleAddItemOutbound(GetRelativePosition(), GetId())) {
        // False doesn't mean unchanged here: the refused item has gone back if there was a place
        // for it. PrimaryMarketActivate behaves the same way.
        Cancel();
        return false;
    }
    item->PlayDropSound();
    Discard();
    return true;
}

bool CursorHandlerItemMove::Sell() {
    if (!GetItem() || !GetPlayerCtrl()) return false;
    if (!gGameEngine->PlayerSaleRequest(GetMarketId(), GetId(), /*quiet=*/false)) return false;
    Discard();
    return true;
}

bool CursorHandlerItemMove::SellBySecondaryClick() {
    // Sell comes last because it is the only part with an effect. After false,
    // SecondaryInventoryActivate goes on to cancel.
    return GetMarketId() != 0 && gEngine->GetOptions()->GetBool(Options::SecondaryClickSells) && Sell();
}

bool CursorHandlerItemMove::PrimaryMarketActivate() {
    if (Sell()) return true;
    Cancel();
    return false;
}

void CursorHandlerItemMove::ActivateWorld() {
    ControllerPlayer* controller = GetPlayerCtrl();
    // While the question is open, another click would ask it again.
    if (!controller || IsAsking()) return;
    const Item* item = GetItem();
    if (item && !MayChangeHands(*item))
        return Ask(InterestedParty::DestroyItem, item->IsSoulbound() ? "tagDestroySoulbound" : "tagDestroyUntradeable");
    // Drop needs the id, so LetGo follows it. LetGo also runs if the item no longer exists, which
    // clears the cursor.
    if (item) controller->GetInventoryCtrl().Drop(GetId());
    LetGo();
}

// --- Putting it back -------------------------------------------------------------------------------------------------

bool CursorHandlerItemMove::Cancel() {
    // Withdrawn first, so that a late confirmation can't destroy an item that has been put back.
    WithdrawQuestion();
    Item* item = GetItem();
    if (!item) LetGo();
    // An item without a controller stays held, since there are no bags to return it to.
    if (!item || !GetPlayerCtrl()) return false;

    // After a swap the item isn't the one that came from the transfer stash, and may be one that can't go there.
    if (GetSource() == ItemSource::TransferStash && !item->CanBePlacedInTransferStash()) {
        if (!GetInventoryCtrl()->AddItem(GetId(), /*anySack=*/true)) return false;
    } else if (!ReturnToItsPlace(*item)) {
        // The equipment is tried before the bags, and the bags are asked only if it refuses, so
        // the item can't end up in both.
        if (!GetEquipmentCtrl()->AutoInsertItem(GetId()) && !GetInventoryCtrl()->AddItem(GetId(), /*anySack=*/true))
            return false;
        item->PlayDropSound();
    }
    LetGo();
    return true;
}

bool CursorHandlerItemMove::ReturnToItsPlace(const Item& item) {
    const bool isFromBag = GetSource() == ItemSource::Inventory;
    // The bag is found by its remembered number, since another one may be shown by now.
    const InventorySack* sack = isFromBag ? GetInventoryCtrl()->GetSack(m_pickUpBag) : GetShownSack(GetSource());
    const GraphicsTexture* picture = item.GetBitmap();
    if (!sack || !picture) return false;
    if (sack->ContainsItem(GetId())) return true;  // the host hasn't taken it out of the stash yet

    // After a swap the item can be larger than the one that left the place.
    Rect cells{m_pickUpPosition.x, m_pickUpPosition.y,
               static_cast<float>(std::max(picture->GetWidth(), sack->GetCellWidth())),
               static_cast<float>(std::max(picture->GetHeight(), sack->GetCellHeight()))};
    // The picture's size is raised to at least one cell: with cells of 32 by 32, a 20 by 70
    // picture enters here as 32 by 70.
    sack->AlignRect(cells);
    const Vec2 position{cells.x, cells.y};
    // A return neither swaps nor stacks, so the place must be free before anything is added.
    if (!sack->IsPlaceFree(position, item) || !AddTo(GetSource(), position, m_pickUpBag)) return false;
    if (!isFromBag) Discard();
    return true;
}

bool CursorHandlerItemMove::CancelByClick() {
    // The click counts as handled even if Cancel found no room.
    Cancel();
    return GetPlayerCtrl() != nullptr;
}

// --- What the host shows ---------------------------------------------------------------------------------------------

void CursorHandlerItemMove::Render(GraphicsCanvas& canvas) const {
    if (const Item* item = GetItem()) RenderPicture(canvas, item->GetBitmap(), /*scaled=*/true);
}

void CursorHandlerItemMove::AddHighlights(ItemSource target, const Highlights& highlights) const {
    const Item* item = GetItem();
    const InventorySack* sack = GetShownSack(target);
    if (!item || !item->GetBitmap() || !sack) return;
    const Landing landing = FindLanding(*sack, *item, GetRelativePosition());
    // As in PutDown, more than one overlap is a refusal. The overlapped items are marked instead
    // of the landing cells.
    if (landing.conflicts.size() > 1) {
        highlights.refused = landing.conflicts;
        return;
    }
    // CheckTransferable isn't used here, because it would raise a notice and a sound for a mere
    // query. A single overlapped item is neutral, as a click may swap with it or stack onto it.
    const bool isAccepted = landing.fits && (target != ItemSource::TransferStash || item->CanBePlacedInTransferStash());
    highlights.neutral = landing.conflicts;
    (isAccepted ? highlights.accepted : highlights.refused).push_back(landing.cells);
}

void CursorHandlerItemMove::GetInventoryHighlights(Rects& accepted, Rects& neutral, Rects& refused,
                                                   unsigned& itemUnderCursor) {
    // Filled in even if nothing is held, and left untouched when no bag is shown.
    if (const InventorySack* bag = GetShownSack(ItemSource::Inventory))
        itemUnderCursor = bag->GetItemUnderPoint(GetRelativePosition());
    AddHighlights(ItemSource::Inventory, {accepted, neutral, refused});
}

void CursorHandlerItemMove::GetStashHighlights(Rects& refused, Rects& neutral, Rects& accepted) {
    // Highlights takes the accepted list first, while this method receives the refused one first.
    // All three have the same type, so the compiler wouldn't notice a mix-up.
    AddHighlights(ItemSource::PrivateStash, {accepted, neutral, refused});
}

void CursorHandlerItemMove::GetTransferHighlights(Rects& refused, Rects& neutral, Rects& accepted) {
    AddHighlights(ItemSource::TransferStash, {accepted, neutral, refused});
}

}  // namespace GAME
