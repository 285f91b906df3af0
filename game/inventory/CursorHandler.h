#pragma once

namespace GAME {

// What a click does while the player holds something on the cursor. Items make one when they are picked up or used; the
// host drives it and ends it.
class CursorHandler {
public:
    virtual ~CursorHandler() = default;
};

// Drags one item from place to place.
class CursorHandlerItemMove : public CursorHandler {};

}  // namespace GAME
