#pragma once

#include "game/inventory/EquipmentCtrl.h"
#include "game/player/controller/ControllerBaseCharacter.h"

namespace GAME {

// Keeps what a character wears in step with what it may wear.
class ControllerCharacter : public ControllerBaseCharacter {
    GAME_CLASS(ControllerCharacter)
public:
    EquipmentCtrl& GetEquipmentCtrl() { return m_equipment; }

private:
    EquipmentCtrl m_equipment;
};

// Is told what combat does to its character, and lets it die when no life is left.
class ControllerCombat : public ControllerCharacter {
    GAME_CLASS(ControllerCombat)
public:
    void Update(int elapsedMs) override;

    virtual bool NeedsDeathUpdate() const { return false; }
    virtual void DeathUpdate(int /*elapsedMs*/) {}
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
