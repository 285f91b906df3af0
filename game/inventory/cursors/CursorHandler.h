#pragma once

#include <string>
#include <vector>

#include "engine/geometry/Geometry.h"
#include "engine/input/InputState.h"
#include "game/foundation/InterfaceSound.h"
#include "game/inventory/EquipmentTypes.h"

namespace GAME {

class ControllerPlayer;
class EquipmentCtrl;
class GraphicsCanvas;
class GraphicsTexture;
class HotSlotOption;
class Player;
class PlayerInventoryCtrl;

// Handles clicks while the player holds something on the cursor. An item creates a handler when it is picked up or
// used; the host gives it the player and the item, forwards every click, and deletes it once it is complete.
//
// A click returns true if it did something. After false the handler is unchanged, unless its class says otherwise.
// Without a locally controlled player, clicks do nothing. Positions are interface pixels.
class CursorHandler {
public:
    CursorHandler(const CursorHandler&) = delete;
    CursorHandler& operator=(const CursorHandler&) = delete;
    virtual ~CursorHandler() = default;
    virtual void DeleteThis() { delete this; }  // for a host that has released the item's unique_ptr

    // --- Input from the host -----------------------------------------------------------------------------------------
    void SetPlayer(Player*);
    void SetMarketId(unsigned merchantId) { m_marketId = merchantId; }  // 0: no market is open
    // The point is relative to the panel under the cursor.
    virtual void SetRelativePosition(const Vec2& point) { m_relativePosition = point; }
    virtual void SetDisplayPosition(const Vec2& point) { m_displayPosition = point; }  // on the screen

    virtual void SetSource(ItemSource) {}  // call before SetId
    virtual void SetId(unsigned /*itemId*/) {}
    virtual void SetEquipId(EquipmentCtrlLocation, unsigned /*itemId*/) {}  // for an item that is worn
    virtual void SetOption(HotSlotOption*) {}
    virtual void CreateAndStackIds() {}  // after the host has taken the item out of a stash
    virtual void ReturnStackedIds() {}

    // Null while there is none.
    Player* GetPlayer() const;
    ControllerPlayer* GetPlayerCtrl() const;
    PlayerInventoryCtrl* GetInventoryCtrl() const;
    EquipmentCtrl* GetEquipmentCtrl() const;
    virtual unsigned GetId() const { return 0; }
    virtual HotSlotOption* GetOption() const { return nullptr; }

    // --- Panels that accept the cursor's contents --------------------------------------------------------------------
    virtual bool IsHotSlotCapable() const { return m_panels & kHotSlots; }
    virtual bool IsInventoryCapable() const { return m_panels & kInventory; }
    virtual bool IsEnchanterCapable() const { return m_panels & kEnchanter; }
    virtual bool IsEquipCapable() const { return m_panels & kEquipment; }
    virtual bool IsMarketCapable() const { return m_panels & kMarket; }
    virtual bool IsShrineCapable() const { return m_panels & kShrine; }
    virtual bool IsStashCapable() const { return m_panels & kStash; }
    virtual bool IsTransferCapable() const { return m_panels & kTransfer; }
    virtual bool IsTradeCapable() const { return m_panels & kTrade; }
    virtual bool AllowHandSwap() const { return true; }  // the weapon sets may change meanwhile

    // --- Life cycle --------------------------------------------------------------------------------------------------
    virtual void PrimaryInitialize() {}    // the first step after the item was picked up
    virtual void SecondaryInitialize() {}  // the first step after the item was used
    virtual void Update() {}               // each frame
    virtual bool Cancel() = 0;             // puts back what it holds; false: there is no room, or nothing to put back
    virtual bool Escape();                 // cancels; false while its dialog is open
    virtual bool IsComplete() const = 0;

    // --- Clicks. The bag and the transfer sack are the ones shown, the point is the relative position. ---------------
    virtual void ActivateWorld() = 0;  // outside all panels
    virtual bool PrimaryInventoryActivate() { return false; }
    virtual bool SecondaryInventoryActivate() { return false; }
    virtual bool QuickDropInInventory(unsigned /*sackIndex*/) { return false; }
    virtual bool PrimaryEquipActivate(EquipmentCtrlLocation) { return false; }
    virtual bool SecondaryEquipActivate(EquipmentCtrlLocation) { return false; }
    virtual bool PrimaryStashActivate(const Vec2&) { return false; }
    virtual bool SecondaryStashActivate(const Vec2&) { return false; }
    virtual bool PrimaryTransferActivate(const Vec2&) { return false; }
    virtual bool SecondaryTransferActivate(const Vec2&) { return false; }
    virtual bool QuickDropInTransfer(unsigned /*sackIndex*/) { return false; }
    virtual bool PrimaryTradeActivate() { return false; }
    virtual bool PrimaryMarketActivate() { return false; }
    virtual bool SecondaryMarketActivate() { return false; }

    // --- What the host shows -----------------------------------------------------------------------------------------
    virtual void Render(GraphicsCanvas&) const = 0;
    virtual WidgetCursorType GetGameCursorType() const { return WidgetCursorType::Default; }
    virtual void PlayActivationSound() { m_activationSound.Play(); }
    virtual bool IsEquipConflict(EquipmentCtrlLocation, bool&) { return false; }  // the slot would refuse a click

    // The cells to highlight as accepted, neutral or refused. Note that the stash queries take the lists in reverse
    // order.
    using Rects = std::vector<Rect>;
    virtual void GetInventoryHighlights(Rects& /*accepted*/, Rects& /*neutral*/, Rects& /*refused*/,
                                        unsigned& /*itemUnderCursor*/) {}
    virtual void GetStashHighlights(Rects& /*refused*/, Rects& /*neutral*/, Rects& /*accepted*/) {}
    virtual void GetTransferHighlights(Rects& /*refused*/, Rects& /*neutral*/, Rects& /*accepted*/) {}

protected:
    enum Panel : unsigned {
        kHotSlots = 1 << 0,
        kInventory = 1 << 1,
        kEnchanter = 1 << 2,
        kEquipment = 1 << 3,
        kMarket = 1 << 4,
        kShrine = 1 << 5,
        kStash = 1 << 6,
        kTransfer = 1 << 7,
        kTrade = 1 << 8,
    };
    explicit CursorHandler(unsigned panels = 0) : m_panels(panels) {}

    const Vec2& GetRelativePosition() const { return m_relativePosition; }
    unsigned GetMarketId() const { return m_marketId; }
    void LoadActivationSound(const std::string& record);
    // Draws the bitmap, if any, centred on the display position. `scaled` applies the interface's scale.
    void RenderPicture(GraphicsCanvas&, GraphicsTexture*, bool scaled) const;

private:
    unsigned m_panels;
    unsigned m_playerId = 0;
    unsigned m_marketId = 0;
    Vec2 m_displayPosition, m_relativePosition;
    InterfaceSound m_activationSound;
};

}  // namespace GAME
