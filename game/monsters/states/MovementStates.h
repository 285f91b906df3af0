#pragma once

#include "game/monsters/ControllerMonsterState.h"

// The states in which monsters move without fighting: roaming, patrolling, following a leader, fleeing.

namespace GAME {

// Roams around the spawn point.
class ControllerMonsterStateRoam : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override;
    void PathFailed() override { EndOfPathReached(); }

protected:
    unsigned GetNotices() const override { return kEverything; }
    void Begin(Monster&) override;
    void Update(Monster& monster, int) override { GoToLeader(monster); }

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
    bool CheckLeaderAndWanderDistance(const Monster&);  // true if the state has changed
};

class ControllerMonsterStateWanderPause : public ControllerMonsterStateWander {
public:
    using ControllerMonsterStateWander::ControllerMonsterStateWander;

protected:
    void Begin(Monster&) override;
    void Resume(Monster&) override { Idle(); }
    void Update(Monster&, int elapsedMs) override;

private:
    int m_pauseMs = 0;
};

// Returns to the leader, to the most hated enemy, or home at a walk.
class ControllerMonsterStateReturn : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }

protected:
    unsigned GetNotices() const override { return kEverything & ~kEnemyFound; }
    void Begin(Monster&) override;
    virtual bool ShouldWalk() const { return true; }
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
    void Resume(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    bool MoveToCurrentPatrolPoint();  // or to the next reachable one; false: none
    void MoveToNextPatrolPoint();

    int m_pauseMs = 0;
};

// Base of the states that serve a leader, which is the ally of the state's data.
class MonsterFollowState : public MonsterState {
public:
    using MonsterState::MonsterState;
    void AllyDied(unsigned allyId) override;

protected:
    unsigned GetNotices() const override { return kEverything & ~kAllyAttacked; }
    bool CanFollow(const Entity* leader);  // false: the monster does something else
    // False when it is close enough already, or can't come closer.
    static bool FindPlaceAtLeader(Monster&, WorldVec3& out);
};

// Moves to the monster's slot next to the leader.
class ControllerMonsterStateFollowLeader : public MonsterFollowState {
public:
    using MonsterFollowState::MonsterFollowState;
    void EndOfPathReached() override { SetState("DefendLeader", ControllerAIStateData::ForAlly(GetCurrentAlly())); }
    void PathFailed() override { EndOfPathReached(); }
    void LostSlot() override { EndOfPathReached(); }

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
};

// Stands by the leader until the leader moves on.
class ControllerMonsterStateDefendLeader : public MonsterFollowState {
public:
    using MonsterFollowState::MonsterFollowState;

protected:
    void Begin(Monster&) override;
    void Resume(Monster&) override { Idle(); }
    void Update(Monster&, int elapsedMs) override;

private:
    static int GetNewTestDistanceInterval();  // ms

    int m_distanceMs = 0, m_wanderMs = 0;
};

// Moves to where the leader sends the monster.
class ControllerMonsterStateMove : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EndOfPathReached() override;
    void PathFailed() override { EndOfPathReached(); }

protected:
    unsigned GetNotices() const override { return kSeekEnemy | kRequestMove | kConfused; }
    void Begin(Monster&) override;
};

// Runs away from the enemy for a while.
class ControllerMonsterStateFlee : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool MayBePutAside() const override { return false; }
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
    // A point behind the first ally that isn't in the enemy's direction. Returns false if there is none.
    bool FindPointBehindAlly(const Monster&, const Vec3& away, WorldVec3& out) const;

    int m_fleeMs = 0;
    bool m_hasFled = false, m_isPlayingClip = false;
};

}  // namespace GAME
