#pragma once

#include "game/player/controller/Controller.h"

namespace GAME {

class Character;
class CharacterAction;
class Name;

// The lowest layer that knows characters: it hands their actions to their action handler, and is told what happens to
// them.
class ControllerBaseCharacter : public Controller {
    GAME_CLASS(ControllerBaseCharacter)
public:
    void Load(const LoadTable&) override {}

    virtual void InitialUpdate() {}  // before the first update
    virtual void Update(int elapsedMs);
    virtual void HandleEvent(const Name& /*animationEvent*/) {}
    virtual void LowHealth() {}
    virtual void EndOfPathReached() {}
    virtual void PathFailed() {}
    virtual void LostSlot() {}

    void HandleAction(CharacterAction*);  // takes ownership; one that may not start now is dropped
    CharacterAction* PeekQueuedAction() const { return nullptr; }
    bool WasUpdated() const { return m_wasUpdated; }

protected:
    Character* GetCharacter() const;  // null when it is gone

private:
    bool m_wasUpdated = false;
};

}  // namespace GAME
