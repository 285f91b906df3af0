#pragma once

#include "game/inventory/cursors/ItemCursorHandler.h"

namespace GAME {

// Uses its item at once: potions, scrolls, dyes, notes and formulas. It takes no clicks and shows nothing.
class CursorHandlerItemUse : public ItemCursorHandler {
public:
    CursorHandlerItemUse() : ItemCursorHandler(kInventory) {}

    void SecondaryInitialize() override { Use(); }
    bool Cancel() override { return false; }
    void ActivateWorld() override {}
    void Render(GraphicsCanvas&) const override {}

protected:
    void Use();  // the bags decide whether the item may be used; the mode ends either way
};

// Base of the handlers that ask before they use an item, when something would be lost by it.
class CursorHandlerConfirmedUse : public CursorHandlerItemUse {
public:
    bool Cancel() override;

private:
    void OnConfirmed() override { Use(); }
};

class CursorHandlerDevotionReset : public CursorHandlerConfirmedUse {
public:
    void SecondaryInitialize() override;
};

// For boosters and warrants, each of which ends the other.
class CursorHandlerFactionBooster : public CursorHandlerConfirmedUse {
public:
    void SecondaryInitialize() override;
};

}  // namespace GAME
