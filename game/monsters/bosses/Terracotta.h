#pragma once

#include "game/monsters/ControllerMonster.h"
#include "game/monsters/ControllerMonsterState.h"

namespace GAME {

// Drives a soldier that stands like a statue until it is woken or sees an enemy. Then it marches straight ahead, and
// with an enemy right ahead it becomes an ordinary monster.
class ControllerTerracotta : public ControllerMonster {
    GAME_CLASS(ControllerTerracotta)
public:
    void Load(const LoadTable&) override;
    void RegisterStates() override;
    void InitializeStates() override;

    void Wake();
    void GiveUpStance() { SetState("Return"); }

    // The enemy's distance in metres along the soldier's forward axis, ignoring any sideways offset. 0 if the enemy is
    // behind it or isn't a character.
    float GetDistanceAhead(unsigned enemyId) const;
    float GetAttackRange() const { return m_attackRange; }  // both ranges are measured along the forward axis
    float GetMarchRange() const { return m_marchRange; }

private:
    float m_attackRange = 2, m_marchRange = 0;
    bool m_wasWokenEarly = false;  // before its states were registered
};

class ControllerTerracottaStateStartup : public ControllerMonsterState<ControllerTerracotta, Monster> {
public:
    using ControllerMonsterState::ControllerMonsterState;
    bool MayBePutAside() const override { return false; }

protected:
    unsigned GetNotices() const override { return kSeekEnemy; }
    void Begin(Monster&) override { Idle(); }
    void Update(Monster&, int elapsedMs) override;
};

class ControllerTerracottaStateAttackMarch : public ControllerMonsterState<ControllerTerracotta, Monster> {
public:
    using ControllerMonsterState::ControllerMonsterState;
    bool UsePathPositionAsHome() override { return true; }
    void EndOfPathReached() override { OnBegin(); }

protected:
    unsigned GetNotices() const override { return kSeekEnemy; }
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
};

}  // namespace GAME
