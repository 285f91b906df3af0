#pragma once

#include "game/inventory/cursors/ItemCursorHandler.h"

namespace GAME {

// Drags one item between the bags, the equipment, the stashes, a trade, a merchant and the ground. The player carries
// the item on the cursor and a save holds it, though it is in no sack.
//
// To take an item out of a stash the host calls SetSource, SetId, the stash's removal and CreateAndStackIds.
class CursorHandlerItemMove : public ItemCursorHandler {
public:
    CursorHandlerItemMove()
        : ItemCursorHandler(kInventory | kEquipment | kStash | kTransfer | kTrade | kMarket | kEnchanter | kShrine) {}
    ~CursorHandlerItemMove() override;  // puts the item back, or lets it wait for room

    void SetId(unsigned itemId) override;                              // takes the item out of the bags
    void SetEquipId(EquipmentCtrlLocation, unsigned itemId) override;  // unequips the item
    void CreateAndStackIds() override;
    void SecondaryInitialize() override { SellBySecondaryClick(); }
    bool Cancel() override;

    // A click puts the item on free cells or on a stack, or swaps it with the one item that it overlaps. A secondary
    // click cancels, or sells while a market is open. An item that a merchant or a trade refuses is put back.
    void ActivateWorld() override;  // an item that can't be traded is destroyed, after a confirmation
    bool PrimaryInventoryActivate() override { return PutDown(ItemSource::Inventory); }
    bool SecondaryInventoryActivate() override { return SellBySecondaryClick() || CancelByClick(); }
    bool QuickDropInInventory(unsigned sackIndex) override;
    bool PrimaryEquipActivate(EquipmentCtrlLocation) override;
    bool SecondaryEquipActivate(EquipmentCtrlLocation) override;
    bool PrimaryStashActivate(const Vec2&) override;
    bool SecondaryStashActivate(const Vec2&) override { return CancelByClick(); }
    bool PrimaryTransferActivate(const Vec2&) override;
    bool SecondaryTransferActivate(const Vec2&) override { return CancelByClick(); }
    bool QuickDropInTransfer(unsigned sackIndex) override;
    bool PrimaryTradeActivate() override;
    bool PrimaryMarketActivate() override;
    bool SecondaryMarketActivate() override { return PrimaryMarketActivate(); }

    void Render(GraphicsCanvas&) const override;
    bool IsEquipConflict(EquipmentCtrlLocation, bool&) override;
    void GetInventoryHighlights(Rects& accepted, Rects& neutral, Rects& refused, unsigned& itemUnderCursor) override;
    void GetStashHighlights(Rects& refused, Rects& neutral, Rects& accepted) override;
    void GetTransferHighlights(Rects& refused, Rects& neutral, Rects& accepted) override;

private:
    void OnConfirmed() override { Discard(); }
    void Discard();  // destroys the item, whether or not a copy has replaced it

    bool PutDown(ItemSource target);
    bool AddTo(ItemSource target, const Vec2& position, int bagIndex) const;
    bool StackOnto(Item& stack, Item& held);
    void TakeOutOfStash(ItemSource stash, unsigned itemId);
    bool FreeOtherHand(EquipmentCtrlLocation, const Item&) const;
    bool Sell();
    bool SellBySecondaryClick();

    bool CancelByClick();
    bool ReturnToItsPlace(const Item&);
    void AddHighlights(ItemSource target, const Highlights&) const;

    Vec2 m_pickUpPosition;  // the item's top left corner in the sack that it came from
    int m_pickUpBag = 0;
};

}  // namespace GAME
