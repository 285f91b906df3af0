#pragma once

#include <memory>

#include "game/inventory/cursors/CursorHandler.h"

namespace GAME {
class Item;
}

namespace GAME::sample {

// What the main player holds on the mouse pointer. The held item supplies a CursorHandler, to which the host forwards
// clicks with `->`.
class Cursor {
public:
    void PickUp(Item&);  // the primary click, on an item in a slot, in a bag, in a stash or on offer in a trade
    void Use(Item&);     // the secondary click, on an item in the bags
    void PickUpSkill(unsigned skillId);

    bool IsEmpty() const { return !m_handler || m_handler->IsComplete(); }
    CursorHandler* operator->() const { return m_handler.get(); }  // the cursor must not be empty

    void Update();  // each frame
    void PutBack() { m_handler.reset(); }

private:
    bool Begin(std::unique_ptr<CursorHandler>);

    std::unique_ptr<CursorHandler> m_handler;
};

}  // namespace GAME::sample
