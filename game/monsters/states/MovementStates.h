#pragma once

#include "game/monsters/ControllerMonsterState.h"

// Where monsters go when they don't fight: around their home, along their patrol, after their leader, away.

namespace GAME {

// Around its spawn point.
class ControllerMonsterStateRoam : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override;
    void PathFailed() override { EndOfPathReached(); }

protected:
    unsigned GetNotices() const override { return kEverything; }
    void Begin(Monster&) override;

private:
    bool StartRoaming(const Monster&);  // false: there is nowhere to go
};

// A follower strolls around its leader.
class ControllerMonsterStateWander : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override { SetState("WanderPause"); }
    void PathFailed() override { SetState("WanderPause"); }

protected:
    unsigned GetNotices() const override { return kEverything; }
    void Begin(Monster&) override;
    void Update(Monster& monster, int) override { CheckLeaderAndWanderDistance(monster); }
    bool CheckLeaderAndWanderDistance(const Monster&);  // whether the state has changed
};

class ControllerMonsterStateWanderPause : public ControllerMonsterStateWander {
public:
    using ControllerMonsterStateWander::ControllerMonsterStateWander;

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    int m_pauseMs = 0;
};

// Back to its leader, to whom it hates, or home at a walk.
class ControllerMonsterStateReturn : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }

protected:
    unsigned GetNotices() const override { return kEverything & ~kEnemyFound; }
    void Begin(Monster&) override;
    virtual bool ShouldWalk() const { return true; }

private:
    bool IsOffItsLeash(const Monster&, const WorldVec3& home) const;
};

// The same at a run.
class ControllerMonsterStateReturnFast : public ControllerMonsterStateReturn {
public:
    using ControllerMonsterStateReturn::ControllerMonsterStateReturn;

protected:
    bool ShouldWalk() const override { return false; }
};

// From one patrol point to the next, with a rest now and then.
class ControllerMonsterStatePatrol : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool UsePathPositionAsHome() override { return true; }
    void EndOfPathReached() override;
    void PathFailed() override { EndOfPathReached(); }

protected:
    unsigned GetNotices() const override { return kEverything; }
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    bool MoveToCurrentPatrolPoint();  // or to the first one after it that it can go to; false: none
    void MoveToNextPatrolPoint();

    int m_pauseMs = 0;
};

// What a state does that serves a leader, its ally.
class MonsterFollowState : public MonsterState {
public:
    using MonsterState::MonsterState;
    void AllyDied(unsigned allyId) override;

protected:
    unsigned GetNotices() const override { return kEverything & ~kAllyAttacked; }
    WorldVec3 GetPlaceAtLeader(Monster&) const;  // no place: it is gone, or there is no room
};

// To its place next to the leader.
class ControllerMonsterStateFollowLeader : public MonsterFollowState {
public:
    using MonsterFollowState::MonsterFollowState;
    void EndOfPathReached() override { SetState("DefendLeader", {0, GetCurrentAlly(), 0, {}}); }
    void PathFailed() override { EndOfPathReached(); }
    void LostSlot() override { EndOfPathReached(); }

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
};

// Stands by the leader until that goes on.
class ControllerMonsterStateDefendLeader : public MonsterFollowState {
public:
    using MonsterFollowState::MonsterFollowState;

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    static int GetNewTestDistanceInterval();  // ms

    int m_distanceMs = 0, m_wanderMs = 0;
};

// To where its leader sends it.
class ControllerMonsterStateMove : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }

protected:
    unsigned GetNotices() const override { return kSeekEnemy | kRequestMove | kConfused; }
    void Begin(Monster&) override;
};

// Away from the enemy for a while.
class ControllerMonsterStateFlee : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Return"); }

protected:
    unsigned GetNotices() const override { return kConfused; }
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
    void ClipEnded(Monster&) override;
    void End(Monster&) override;

private:
    void DoFlee(const Monster&);
    bool PickFleePoint(const Monster&, WorldVec3& out) const;
    // Behind the first friend that doesn't stand towards the enemy; false: there is none.
    bool FindPointBehindAlly(const Monster&, const Vec3& away, WorldVec3& out) const;

    int m_fleeMs = 0;
    bool m_hasFled = false, m_isPlayingClip = false;
};

}  // namespace GAME
