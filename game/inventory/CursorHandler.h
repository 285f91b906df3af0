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

// Use an item on another one that the player clicks.
class CursorHandlerRelicCombine : public CursorHandler {
public:
    explicit CursorHandlerRelicCombine(bool areRequirementsMet) : m_areRequirementsMet(areRequirementsMet) {}
    bool AreRequirementsMet() const { return m_areRequirementsMet; }  // else it goes into no equipment

private:
    bool m_areRequirementsMet;
};
class CursorHandlerEnchant : public CursorHandler {};
class CursorHandlerTransmute : public CursorHandler {};

// Use an item at once, or after a question.
class CursorHandlerItemUse : public CursorHandler {};
class CursorHandlerDevotionReset : public CursorHandler {};
class CursorHandlerFactionBooster : public CursorHandler {};

}  // namespace GAME
