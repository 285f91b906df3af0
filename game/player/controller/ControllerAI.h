#pragma once

#include "game/player/controller/ControllerCombat.h"

namespace GAME {

// What a thinking controller is about at the moment.
class ControllerAIState {
public:
    virtual ~ControllerAIState() = default;
    virtual void AllyDied(unsigned allyId) = 0;
};

// Base of the controllers that think: what happens to their character goes to the state that they are in.
class ControllerAI : public ControllerCombat {
    GAME_CLASS(ControllerAI)
public:
    virtual void FactionChanged() {}

    ControllerAIState* GetExecutingState() const { return nullptr; }
    void GoToIdleState() {}
};

}  // namespace GAME
