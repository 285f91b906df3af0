#pragma once

#include "game/monsters/ControllerMonsterState.h"

// The states that are forced on a monster. The character plays out the effect; the state waits until it is over.

namespace GAME {

// Dodges a projectile.
class ControllerMonsterStateDodgeAttack : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override { GoOn(); }
    void PathFailed() override { GoOn(); }

protected:
    unsigned GetNotices() const override { return kSeekEnemy | kRequestMove | kConfused; }
    void Begin(Monster&) override;
};

// --- Fear ------------------------------------------------------------------------------------------------------------

// Frozen with fear; then it panics.
class ControllerMonsterStateParalyze : public MonsterState {
public:
    using MonsterState::MonsterState;

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    int m_paralysisMs = 0;
};

class ControllerMonsterStatePanic : public MonsterState {
public:
    using MonsterState::MonsterState;

protected:
    unsigned GetNotices() const override { return kConfused; }
    void Begin(Monster&) override;

private:
    bool RunAway(const Monster&);  // false: no enemy to flee from, or no path
};

// Runs from whoever scared it, and hides when it can't.
class ControllerMonsterStateScared : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool MayBePutAside() const override { return false; }
    bool OutlastsController() const override { return true; }
    void EndOfPathReached() override { RunOrHide(); }
    void PathFailed() override { RunOrHide(); }

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    void RunOrHide();
    bool PickRunToPoint(const Monster&, WorldVec3& out);
    void Hide();

    int m_rerouteMs = 0, m_hideMs = 0;
};

// --- Confusion -------------------------------------------------------------------------------------------------------

// Strays around its home and strikes at nothing.
class ControllerMonsterStateConfused : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool OutlastsController() const override { return true; }
    void EndOfPathReached() override;
    void PathFailed() override { EndOfPathReached(); }

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
    void End(Monster&) override;

private:
    void WalkRandomly(const Monster&);
    void CalculateTimeUntilRandomAttack();
    void AttackSomewhere(const Monster&);

    int m_randomAttackMs = 0;
};

// --- Held ------------------------------------------------------------------------------------------------------------

// Under crowd control a monster doesn't emote, heal or buff.
class MonsterDisabledState : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool MayBePutAside() const override { return false; }
    bool OutlastsController() const override { return true; }
};

// The monster is trapped, immobilized or knocked down, and stays so if the state is left early.
class MonsterHeldState : public MonsterDisabledState {
public:
    using MonsterDisabledState::MonsterDisabledState;
    bool HoldsCharacter() const override { return true; }
};

class ControllerMonsterStateImmobile : public MonsterHeldState {
public:
    using MonsterHeldState::MonsterHeldState;
    void EndImmobilize() override { GoOn(); }

protected:
    void Begin(Monster&) override;
};

// A trapped monster still attacks enemies that come within reach.
class ControllerMonsterStateTrapped : public MonsterHeldState {
public:
    using MonsterHeldState::MonsterHeldState;
    void EnemyFound(unsigned enemyId) override;
    void EndTrap() override { GoOn(); }

protected:
    unsigned GetNotices() const override { return kSeekEnemy; }
    void Begin(Monster&) override;
};

class ControllerMonsterStateTrappedAttack : public ControllerMonsterStateTrapped {
public:
    using ControllerMonsterStateTrapped::ControllerMonsterStateTrapped;

protected:
    unsigned GetNotices() const override { return kNothing; }
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override { SetState("Trapped"); }
};

// --- Struck ----------------------------------------------------------------------------------------------------------

class ControllerMonsterStateStunned : public MonsterDisabledState {
public:
    using MonsterDisabledState::MonsterDisabledState;
    void EndStun() override { GoOn(); }

protected:
    void Begin(Monster&) override { TakeStun(); }
};

class ControllerMonsterStateTakeHit : public MonsterDisabledState {
public:
    using MonsterDisabledState::MonsterDisabledState;
    void EndTakeHit() override { GoOn(); }

protected:
    void Begin(Monster&) override { TakeHit(); }
};

// A sleeping monster's anger at players decays.
class ControllerMonsterStateSleep : public MonsterDisabledState {
public:
    using MonsterDisabledState::MonsterDisabledState;
    void EndSleep() override { GoOn(); }

protected:
    void Begin(Monster&) override { TakeSleep(); }
    void Update(Monster&, int elapsedMs) override;
};

// No further crowd control affects the monster until it has got up.
class ControllerMonsterStateKnockedDown : public MonsterHeldState {
public:
    using MonsterHeldState::MonsterHeldState;
    void EndKnockdown() override { SetState("GettingUp"); }

protected:
    void Suffer(const char*) override {}
    void Begin(Monster&) override { TakeKnockdown(); }
    void End(Monster&) override;
};

class ControllerMonsterStateGettingUp : public MonsterHeldState {
public:
    using MonsterHeldState::MonsterHeldState;
    virtual void EndGettingUp() { GoOn(); }

protected:
    void Suffer(const char*) override {}
    void Begin(Monster&) override { m_hasStarted = false; }
    void Update(Monster&, int elapsedMs) override;
    void ClipEnded(Monster&) override { EndGettingUp(); }

private:
    bool m_hasStarted = false;
};

// --- Killed ----------------------------------------------------------------------------------------------------------

// No event takes a killed monster out of these states.
class MonsterKilledState : public MonsterDisabledState {
public:
    using MonsterDisabledState::MonsterDisabledState;
    void QuestCommandMove(const std::string&, unsigned, const WorldVec3&) override {}
    void QuestCommandWalk(unsigned, const WorldVec3&) override {}
    void QuestCommandPlayAnimation(const std::string&, AnimationSet_Type, bool) override {}
    void QuestCommandUseSkill(unsigned, unsigned, unsigned) override {}
    void StunMe(int) override {}
    void KnockMeDown() override {}
    void Panic(unsigned) override {}
    bool RespondsToFear() override { return false; }

protected:
    void Suffer(const char*) override {}
};

// Drops the loot and uses the dying skill.
class ControllerMonsterStateDying : public MonsterKilledState {
public:
    using MonsterKilledState::MonsterKilledState;

protected:
    void Begin(Monster&) override;
};

// Places the monster's treasure at its corpse.
class ControllerMonsterStateDead : public MonsterKilledState {
public:
    using MonsterKilledState::MonsterKilledState;
    void CharacterIsDead() override {}

protected:
    void Begin(Monster&) override;
};

}  // namespace GAME
