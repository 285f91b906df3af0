#pragma once

#include <optional>
#include <string>

#include "engine/events/EngineEvents.h"
#include "engine/events/EventManager.h"
#include "game/monsters/ControllerMonsterState.h"

// The states for quest commands, and the temporary states that briefly interrupt whatever a monster is doing.

namespace GAME {

// --- Quest commands: the quest is told when the state is left, for whatever reason -----------------------------------

class ControllerMonsterStateQuestMove : public MonsterState {
public:
    using MonsterState::MonsterState;
    bool RespondsToFear() override { return false; }
    bool UsePathPositionAsHome() override { return true; }
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }
    void OnBegin() override;
    void OnEnd() override;
    bool MayBePutAside() const override { return false; }
    void OnReplacedWhileAside() override;
    void OnSetWhileAside() override { OpenOrder(); }

protected:
    unsigned GetNotices() const override;
    void Begin(Monster&) override;
    virtual void Go(const Monster& monster, const WorldVec3& place) { Run(monster, place); }
    virtual const std::string& GetNewestTag() const;
    virtual void Report(Monster&, const std::string& tag);
    virtual void Arrive(Monster&);  // at once

private:
    void OpenOrder();
    void CloseOrder();
    void OnLevelUnloading(const GameEvent_LevelUnloading&);

    // The tag of the command that hasn't been reported yet. By the time this state ends, the controller may already
    // hold the next command's tag.
    std::optional<std::string> m_tag;
    EventHandler<ControllerMonsterStateQuestMove, GameEvent_LevelUnloading> m_unloadingHandler{
        this, &ControllerMonsterStateQuestMove::OnLevelUnloading};  // registered while there is a tag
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
    bool UsePathPositionAsHome() override { return false; }

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;
    const std::string& GetNewestTag() const override;
    void Report(Monster&, const std::string& tag) override;
    void Arrive(Monster&) override {}
};

// Waits until the skill is ready.
class ControllerMonsterStateQuestUseSkill : public ControllerMonsterStateQuestPlayAnimation {
public:
    using ControllerMonsterStateQuestPlayAnimation::ControllerMonsterStateQuestPlayAnimation;

protected:
    void Begin(Monster&) override;
    void Update(Monster& monster, int) override { UseSkillIfReady(monster); }
    void ClipEnded(Monster&) override;

private:
    void UseSkillIfReady(const Monster&);

    bool m_isWaiting = false;
};

// --- Temporary states ------------------------------------------------------------------------------------------------

// The ally may be the monster itself.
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
