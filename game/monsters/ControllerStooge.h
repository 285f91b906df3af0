#pragma once

#include "game/player/controller/ControllerCombat.h"

namespace GAME {

// The mind of simple scenery that lives: it appears, answers each blow with its first skill, which it uses on itself,
// and leaves something behind.
class ControllerStooge : public ControllerCombat {
    GAME_CLASS(ControllerStooge)
public:
    void InitialUpdate() override;
    void UnderAttack(unsigned attackerId) override;
    void CharacterIsDead() override;
    void CreateDropMiscItems(const Character*);
};

}  // namespace GAME
