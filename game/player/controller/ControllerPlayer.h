#pragma once

#include "game/player/controller/ControllerAI.h"

namespace GAME {

// Does what the one who plays asks for.
class ControllerPlayer : public ControllerAI {
    GAME_CLASS(ControllerPlayer)
public:
    // The next attack waits that long, because a move has cut the last one short.
    void SetAttackDelay(int ms) { m_attackDelayMs = ms; }
    int GetAttackDelay() const { return m_attackDelayMs; }

private:
    int m_attackDelayMs = 0;
};

}  // namespace GAME
