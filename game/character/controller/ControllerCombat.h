#pragma once

#include "game/character/controller/ControllerCharacter.h"

namespace GAME {

// Receives the effects of combat on its character, and lets the character die when no life is left.
class ControllerCombat : public ControllerCharacter {
    GAME_CLASS(ControllerCombat)
public:
    void Update(int elapsedMs) override;
    void HandleEvent(const Name& animationEvent) override;  // "show" and "hide"

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual bool NeedsDeathUpdate() const { return false; }  // whether it needs updates after its character's death
    virtual void DeathUpdate(int /*elapsedMs*/) {}
    virtual void StunMe(int /*ms*/) {}
    virtual void KnockMeDown(float) {}
    virtual void ScareMe(unsigned /*attackerId*/, float /*ms*/) {}
    virtual void KillMe(bool overkilled);
    virtual void TauntMe(float /*value*/, unsigned /*attackerId*/) {}
    virtual void BeginStun() {}
    virtual void EndStun() {}
    virtual void BeginKnockdown() {}
    virtual void EndKnockdown() {}
    virtual void BeginTakeHit() {}
    virtual void EndTakeHit() {}
    virtual void BeginSleep() {}
    virtual void EndSleep() {}
    virtual void BeginImmobilize() {}
    virtual void EndImmobilize() {}
    virtual void BeginTrap() {}
    virtual void EndTrap() {}
    virtual void BeginDeath() {}
    virtual void UnderAttack(unsigned /*attackerId*/) {}
    virtual void AllyAttacked(unsigned /*allyId*/, unsigned /*attackerId*/) {}
    virtual void CharacterIsDying() {}
    virtual void CharacterIsDead() {}
};

}  // namespace GAME
