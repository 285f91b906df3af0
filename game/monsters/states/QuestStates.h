#pragma once

#include "game/monsters/ControllerMonsterState.h"

// Orders of quests, and short acts that a monster puts before whatever else it is about.

namespace GAME {

// --- Orders: the quest is told when the state is left, for whatever reason -------------------------------------------

class ControllerMonsterStateQuestMove : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool RespondsToFear() override { return false; }
    void EndOfPathReached() override;
    void PathFailed() override { SetState("Idle"); }

protected:
    unsigned GetNotices() const override;
    void Begin(Monster&) override;
    void End(Monster&) override;
    virtual void Go(const Monster& monster, const WorldVec3& place) { Run(monster, place); }
};

class ControllerMonsterStateQuestWalk : public ControllerMonsterStateQuestMove {
public:
    using ControllerMonsterStateQuestMove::ControllerMonsterStateQuestMove;

protected:
    void Go(const Monster&, const WorldVec3& place) override { WalkTo(place, 0); }
};

class ControllerMonsterStateQuestPlayAnimation : public ControllerMonsterStateQuestMove {
public:
    using ControllerMonsterStateQuestMove::ControllerMonsterStateQuestMove;

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;
    void End(Monster&) override;
};

class ControllerMonsterStateQuestUseSkill : public ControllerMonsterStateQuestPlayAnimation {
public:
    using ControllerMonsterStateQuestPlayAnimation::ControllerMonsterStateQuestPlayAnimation;

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override { SetState("Idle"); }
};

// --- Temporary states ------------------------------------------------------------------------------------------------

// Also on itself.
class ControllerMonsterStateUseSkillOnAlly : public MonsterState {
public:
    using MonsterState::MonsterState;

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override { SetDone(true); }
    void End(Monster&) override;
};

class ControllerMonsterStateUseSkillOnPoint : public ControllerMonsterStateUseSkillOnAlly {
public:
    using ControllerMonsterStateUseSkillOnAlly::ControllerMonsterStateUseSkillOnAlly;

protected:
    void Begin(Monster&) override;
};

class ControllerMonsterStateAlertBeforePursue : public MonsterState {
public:
    using MonsterState::MonsterState;

protected:
    void Begin(Monster&) override;
    void Update(Monster&, int elapsedMs) override;
    void ClipEnded(Monster&) override { SetDone(true); }
};

class ControllerMonsterStateEmote : public MonsterState {
public:
    using MonsterState::MonsterState;

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;
};

}  // namespace GAME
