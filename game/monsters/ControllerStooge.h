#pragma once

#include "game/character/controller/ControllerCombat.h"

namespace GAME {

// The controller of simple living scenery: it spawns, responds to each hit by using its first skill on itself, and
// leaves something behind.
class ControllerStooge : public ControllerCombat {
    GAME_CLASS(ControllerStooge)
public:
    void InitialUpdate() override;
    void HandleEvent(const Name& animationEvent) override;
    void UnderAttack(unsigned attackerId) override;
    void CharacterIsDead() override;
    void CreateDropMiscItems(const Character*);
};

}  // namespace GAME
