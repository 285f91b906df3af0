#pragma once

#include "game/inventory/cursors/ItemCursorHandler.h"

namespace GAME {

class Entity;

// Base of the handlers that use their item on another item, which the player clicks. The used item stays in its sack
// meanwhile. The mode ends with a click on nothing or on the item itself, or when the item is gone.
class CursorHandlerItemOnItem : public ItemCursorHandler {
public:
    void SetEquipId(EquipmentCtrlLocation, unsigned itemId) override { Hold(itemId); }
    bool Cancel() override;
    virtual void CreateBitmap() {}  // the cursor shows the item's own picture

    void ActivateWorld() override { Cancel(); }
    bool PrimaryInventoryActivate() override { return UseInSack(ItemSource::Inventory); }
    bool SecondaryInventoryActivate() override { return PrimaryInventoryActivate(); }
    bool PrimaryEquipActivate(EquipmentCtrlLocation) override;
    bool SecondaryEquipActivate(EquipmentCtrlLocation location) override { return PrimaryEquipActivate(location); }
    bool PrimaryStashActivate(const Vec2&) override { return UseInSack(ItemSource::PrivateStash); }
    bool PrimaryTransferActivate(const Vec2&) override { return UseInSack(ItemSource::TransferStash); }

    void Render(GraphicsCanvas&) const override;
    WidgetCursorType GetGameCursorType() const override { return WidgetCursorType::ItemOnItem; }
    bool AllowHandSwap() const override { return false; }
    bool IsEquipConflict(EquipmentCtrlLocation, bool&) override;
    void GetInventoryHighlights(Rects& accepted, Rects& neutral, Rects& refused, unsigned& itemUnderCursor) override;

protected:
    using Place = std::optional<ItemSource>;  // where a target is; empty: it is worn

    CursorHandlerItemOnItem();
    void AddHighlights(ItemSource, const Highlights&);

    virtual bool HasItem() const = 0;  // the item has this handler's class; the functions below are called only then
    virtual bool CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const = 0;
    virtual bool IsAllowedIn(Place) const { return true; }
    virtual const char* GetQuestion(const Entity& target, Place) const = 0;
    virtual void ClearHighlight() {}  // removes the interface's marks from the compatible items

private:
    bool UseInSack(ItemSource);
    bool UseOn(unsigned targetId, Place);
    bool Fits(Entity& target) const;
    void OnConfirmed() override;

    unsigned m_targetId = 0;  // of the last click that was accepted
};

// Base of the handlers for socketed items. They work in the stashes as in the bags.
class CursorHandlerSocketedItem : public CursorHandlerItemOnItem {
public:
    void SetId(unsigned itemId) override;
    bool SecondaryStashActivate(const Vec2& point) override { return PrimaryStashActivate(point); }
    bool SecondaryTransferActivate(const Vec2& point) override { return PrimaryTransferActivate(point); }
    void GetStashHighlights(Rects& refused, Rects& neutral, Rects& accepted) override;
    void GetTransferHighlights(Rects& refused, Rects& neutral, Rects& accepted) override;

protected:
    explicit CursorHandlerSocketedItem(unsigned tutorialPage) : m_tutorialPage(tutorialPage) {}

private:
    unsigned m_tutorialPage;
};

class CursorHandlerEnchant : public CursorHandlerSocketedItem {
public:
    CursorHandlerEnchant() : CursorHandlerSocketedItem(/*tutorialPage=*/50) {}
    void ClearHighlight() override;

private:
    bool HasItem() const override;
    bool CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const override;
    bool IsAllowedIn(Place) const override;
    const char* GetQuestion(const Entity& target, Place) const override;
};

// Sockets a relic in equipment, or adds its pieces to another relic.
class CursorHandlerRelicCombine : public CursorHandlerSocketedItem {
public:
    explicit CursorHandlerRelicCombine(bool areRequirementsMet)
        : CursorHandlerSocketedItem(/*tutorialPage=*/19), m_areRequirementsMet(areRequirementsMet) {}
    bool AreRequirementsMet() const { return m_areRequirementsMet; }  // false: it can't go into equipment
    void ClearHighlight() override;

private:
    bool HasItem() const override;
    bool CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const override;
    const char* GetQuestion(const Entity&, Place) const override { return "tagComponentConfirmation"; }

    bool m_areRequirementsMet;
};

// Gives equipment the appearance that a transmuter holds, or lets an empty transmuter take the equipment's.
class CursorHandlerTransmute : public CursorHandlerItemOnItem {
private:
    bool HasItem() const override;
    bool CanBeUsedOn(Entity& target, bool report, bool& needsConfirmation) const override;
    const char* GetQuestion(const Entity& target, Place) const override;
};

}  // namespace GAME
