#pragma once

#include "game/inventory/cursors/ItemCursorHandler.h"

namespace GAME {

// Base of the handlers that use their item without a target. They take no clicks and show nothing.
class CursorHandlerUntargetedUse : public ItemCursorHandler {
public:
    void ActivateWorld() override {}
    void Render(GraphicsCanvas&) const override {}

protected:
    CursorHandlerUntargetedUse() : ItemCursorHandler(kInventory) {}
    void Use();  // PlayerInventoryCtrl decides whether it may be used; the mode ends either way
};

// Uses its item at once: potions, scrolls, dyes, notes and formulas.
class CursorHandlerItemUse : public CursorHandlerUntargetedUse {
public:
    void SecondaryInitialize() override { Use(); }
    bool Cancel() override { return false; }
};

// Base of the handlers that ask for confirmation when using the item would lose something.
class CursorHandlerConfirmedUse : public CursorHandlerUntargetedUse {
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
