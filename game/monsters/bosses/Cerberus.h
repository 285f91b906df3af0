#pragma once

#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/states/CombatStates.h"

// A boss that now and then breaks off its attack to roar: it uses two skills on itself and fights on.

namespace GAME {

class Cerberus : public Monster {
    GAME_CLASS(Cerberus)
public:
    void Load(const LoadTable&) override;

    int GetRoarChance() const { return m_roarChance; }  // out of 1000, in each update of an attack
    unsigned GetFirstRoarSkill() const { return m_firstRoarSkill; }
    unsigned GetSecondRoarSkill() const { return m_secondRoarSkill; }

private:
    int m_roarChance = 0;
    unsigned m_firstRoarSkill = 0, m_secondRoarSkill = 0;  // ids; 0: none
};

class ControllerCerberus : public ControllerMonster {
    GAME_CLASS(ControllerCerberus)
public:
    void RegisterStates() override;
    void SkillsWereReplaced() override { RoarDone(); }

    // An interrupted roar never calls RoarDone, so no further roar follows it.
    bool IsRoaring() const { return m_isRoaring; }
    void StartRoar() { m_isRoaring = true; }
    void RoarDone() { m_isRoaring = false; }

private:
    bool m_isRoaring = false;
};

class ControllerCerberusStateAttack : public ControllerMonsterStateAttack {
public:
    explicit ControllerCerberusStateAttack(ControllerCerberus* controller) : ControllerMonsterStateAttack(controller) {}

protected:
    void Update(Monster&, int elapsedMs) override;
};

class ControllerCerberusStateRoar : public ControllerMonsterState<ControllerCerberus, Cerberus> {
public:
    using ControllerMonsterState::ControllerMonsterState;
    bool MayBePutAside() const override { return false; }  // the roar would restart afterwards

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;

private:
    void Roar(unsigned (Cerberus::*getSkill)() const);

    bool m_isSecondSkillPending = false;
};

}  // namespace GAME
