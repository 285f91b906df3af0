#pragma once

#include "game/monsters/ControllerMonsterState.h"

// The monster states from spawning to attacking. The usual cycle is Idle, Pursue, Attack; Return ends a pursuit.

namespace GAME {

class Skill;

// The first state: the monster appears.
class ControllerMonsterStateStartup : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool MayBePutAside() const override { return false; }

protected:
    unsigned GetNotices() const override { return kRequestAttack | kRequestMove; }
    void Suffer(const char*) override {}
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;
    void End(Monster&) override;

private:
    void UseInitialSkillIfSet();

    bool m_isAppearing = false;
};

// Stands still until it has waited long enough to roam, patrol or wander.
class ControllerMonsterStateIdle : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool RequestConversation(unsigned characterId) override { return DefaultRequestConversationResponse(characterId); }

protected:
    unsigned GetNotices() const override { return kEverything; }
    void Begin(Monster&) override;
    void Resume(Monster&) override { Idle(); }
    void Update(Monster&, int elapsedMs) override;

private:
    bool StartedRoaming(int elapsedMs);

    int m_roamMs = 0;
    bool m_hadLeader = false;  // when the state began; it returns home once the leader is gone
};

// Base of the states in which a monster has an enemy: how it then reacts to other characters.
class MonsterFightState : public MonsterState {
public:
    using MonsterState::MonsterState;
    void EnemyFound(unsigned enemyId) override;
    void RequestAttack(unsigned requesterId, unsigned targetId) override;

protected:
    unsigned GetNotices() const override { return kEverything; }
    bool AttackIfClose(unsigned enemyId, unsigned skillId);  // true if it attacks
    bool IsEnemyHidden() const;                              // from a skill that needs a line of sight
};

// Goes to where it can use its skill on the enemy.
class ControllerMonsterStatePursue : public MonsterFightState {
public:
    using MonsterFightState::MonsterFightState;
    void AllyAttacked(unsigned allyId, unsigned attackerId) override;
    void EndOfPathReached() override;
    void PathFailed() override;
    void LostSlot() override;

protected:
    void Begin(Monster&) override;
    void Resume(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    void GoWithoutRoom();
    void Approach(const Monster&, const WorldVec3& place);
    bool ChooseAnotherSkill(const Monster&, int elapsedMs);
    bool TurnToBarrier();
    bool TakeAnotherPlace();
    void LeavePlaceAtEnemy();

    int m_pursuitMs = 0, m_skillMs = 0;
    WorldVec3 m_goal;           // its place at the enemy
    WorldVec3 m_placeAtCheck;   // where the monster was when it last thought of another skill
    int m_numPathFailures = 0;  // in a row, without an update in between
    bool m_isWalking = false;
};

// Steps aside when the straight path to the enemy is blocked, and then pursues again.
class ControllerMonsterStateNavigateObstacle : public ControllerMonsterStatePursue {
public:
    using ControllerMonsterStatePursue::ControllerMonsterStatePursue;

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
};

// Makes one attack and then chooses the next state.
class ControllerMonsterStateAttack : public MonsterFightState {
public:
    using MonsterFightState::MonsterFightState;
    void EnemyFound(unsigned enemyId) override;
    void Attacked(unsigned attackerId) override;
    void AllyAttacked(unsigned allyId, unsigned attackerId) override;
    void RequestMove(unsigned requesterId, const WorldVec3&) override;
    void ProjectileCollisionCallback(const ProjectileInfo&, const CollisionData&) override;
    void LostSlot() override { Pursue(GetCurrentEnemy()); }

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
    void ClipEnded(Monster&) override;

private:
    bool IsReadyToSwing() const;
    void Swing(const Monster&);
    void AttackEnemyOrReturn(const Monster&);
    // Where a shot will meet the enemy. The result has no region if the shot isn't led or there is no projectile.
    WorldVec3 FindInterceptPoint(const Monster&, const Entity& enemy, const Skill&, const TargetLeadingData&) const;
    bool UseChainedSkill(const Monster&, unsigned enemyId, unsigned skillId);
    bool HasBarrierOpened(unsigned enemyId) const;

    int m_stateMs = 0;  // until the state times out
    bool m_repositions = false, m_hasSwung = false;
    unsigned m_nextEnemy = 0;  // found during the attack; it is next
};

// Attacks from another spot nearby.
class ControllerMonsterStateRepositionForAttack : public MonsterFightState {
public:
    using MonsterFightState::MonsterFightState;
    void EndOfPathReached() override;
    void PathFailed() override { OnBegin(); }

protected:
    unsigned GetNotices() const override { return kEverything & ~kAllyAttacked; }
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;

private:
    bool TryToAttack();  // true if it attacks
};

// The enemy has no free attack slot: the monster loiters around it until there is one.
class ControllerMonsterStateWaitToAttack : public MonsterState {
public:
    using MonsterState::MonsterState;
    void RequestAttack(unsigned requesterId, unsigned targetId) override;
    void EndOfPathReached() override;
    void PathFailed() override { EndOfPathReached(); }

protected:
    unsigned GetNotices() const override { return kEverything; }
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
    void ClipEnded(Monster&) override;

private:
    bool EmoteOrRoam(const Monster&);   // false: it can't go anywhere
    bool StartRoaming(const Monster&);  // false: it can't go anywhere
    void ChooseLoiterCircle(const Monster&, const Entity& enemy);
    bool LookForRoom(Monster&);  // true if the state has changed

    int m_lookMs = 0, m_waitingMs = 0, m_loiterMs = 0;
    WorldVec3 m_loiterCentre;
    float m_loiterRadius = 0;
};

}  // namespace GAME
