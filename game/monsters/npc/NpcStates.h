#pragma once

#include <string>

#include "game/monsters/npc/ControllerNpc2.h"
#include "game/monsters/npc/Npc.h"
#include "game/player/controller/ControllerAIStateT.h"

// The states of `ControllerNpc2`, which owns them. Which commands a state obeys follows from its base class.

namespace GAME {

// Ignores every command, but knows the usual response to each.
class ControllerNpcStateBase : public ControllerAIStateT<ControllerNpc2, Npc> {
public:
    using ControllerAIStateT::ControllerAIStateT;

    void OnBegin() final;
    void OnUpdate(int elapsedMs) final;
    void OnEnd() final;
    void HandleEvent(const Name& animationEvent) final;

    void DefaultQuestCommandMoveResponse(const std::string& idTag, unsigned targetId, const WorldVec3&);
    void DefaultQuestCommandWalkResponse(unsigned targetId, const WorldVec3&);
    void DefaultQuestCommandPlayAnimationResponse(const std::string& idTag, AnimationSet_Type, bool looping);
    void DefaultQuestCommandOrientResponse(unsigned targetId, const WorldVec3&);
    void DefaultChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId);

protected:
    // Called only while the NPC exists.
    virtual void Begin(Npc&) = 0;
    virtual void Update(Npc&, int /*elapsedMs*/) {}
    virtual void End(Npc&) {}
    virtual void AnimationEnded(Npc&) {}

    void Play(AnimationSet_Type, bool loop, unsigned iteration = 0);
    bool ChatWith(unsigned playerId);  // true: there is one, and the state has changed
    bool ChatWithSocialTarget(const Npc&);
    void TurnTo(const Npc&, unsigned targetId);
};

// Obeys quest commands.
class ControllerNpcStateObedient : public ControllerNpcStateBase {
public:
    using ControllerNpcStateBase::ControllerNpcStateBase;

    void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place) override {
        DefaultQuestCommandMoveResponse(idTag, targetId, place);
    }
    void QuestCommandWalk(unsigned targetId, const WorldVec3& place) override {
        DefaultQuestCommandWalkResponse(targetId, place);
    }
    void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type, bool looping) override {
        DefaultQuestCommandPlayAnimationResponse(idTag, type, looping);
    }
    void QuestCommandOrient(unsigned targetId, const WorldVec3& place) override {
        DefaultQuestCommandOrientResponse(targetId, place);
    }
};

// Obeys quest commands, and uses a skill when a conversation says so.
class ControllerNpcStateAtLeisure : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;

    void ChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId) override {
        DefaultChatCommandUseSkill(skillId, targetId, otherId);
    }
};

// --- Without commands ------------------------------------------------------------------------------------------------

class ControllerNpcStateStartup final : public ControllerNpcStateBase {
public:
    using ControllerNpcStateBase::ControllerNpcStateBase;

private:
    void Begin(Npc&) override;
    void Update(Npc&, int elapsedMs) override;
    void AnimationEnded(Npc&) override { SetState("Idle"); }
};

class ControllerNpcStateIdle final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;
    void DebugRender() override;

private:
    void Begin(Npc&) override;
    void Update(Npc&, int elapsedMs) override;
    void AnimationEnded(Npc&) override;

    int m_waitMs = 0;
    bool m_isGesturing = false;  // it finishes the gesture of its last talk
};

// Takes the place of "Wander" for an NPC that can't walk.
class ControllerNpcStateLongIdle final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;

private:
    void Begin(Npc&) override;
    void Update(Npc&, int elapsedMs) override;

    int m_waitMs = 0;
};

// The partner is the ally of the state's data.
class ControllerNpcStateChat final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;

private:
    void Begin(Npc&) override { Chat(GetCurrentAlly()); }
    void Update(Npc&, int) override;
};

// Goes round the wander points, beginning with the nearest, until the NPC notices an attractor.
class ControllerNpcStateWander final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;
    void EndOfPathReached() override;
    void PathFailed() override { SetState("Idle"); }
    void LostSlot() override { SetState("Idle"); }

private:
    void Begin(Npc&) override;
    void Update(Npc&, int elapsedMs) override;
    void End(Npc& npc) override { GiveUpAttractor(npc); }
    void AnimationEnded(Npc&) override;

    void MoveToNextPoint(const Npc&);
    bool MoveToCurrentPoint(const Npc&);
    void WalkToAttractor(const Npc&, Npc& attractor);
    void GiveUpAttractor(const Npc&);

    int m_attractionCheckMs = 0;  // until it looks for an attractor again
    unsigned m_attractorId = 0;   // 0: none
    bool m_isPausing = false;     // at a wander point, for the length of an animation
};

// The attractor is the ally of the state's data.
class ControllerNpcStateWatchAttraction final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;
    void LostSlot() override { SetState("Idle"); }

private:
    void Begin(Npc&) override;
    void Update(Npc&, int elapsedMs) override;
    void End(Npc&) override;

    int m_watchMs = 0;
};

// Lasts while a player is near. `ControllerNpc2` doesn't register it.
class ControllerNpcStateAlert final : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;

private:
    void Begin(Npc& npc) override { npc.SetChatEnable(true); }
    void Update(Npc&, int) override;
    void End(Npc& npc) override { npc.SetChatEnable(false); }
};

// --- On a quest's orders: however a move or an animation ends, it is reported as completed ---------------------------

class ControllerNpcStateQuestTravel : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }

protected:
    void Begin(Npc&) override;
    void End(Npc&) override;

private:
    virtual void SetOut(const Npc&, const WorldVec3& destination) = 0;
};

class ControllerNpcStateQuestMove final : public ControllerNpcStateQuestTravel {
public:
    using ControllerNpcStateQuestTravel::ControllerNpcStateQuestTravel;
    void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3&) override;

private:
    void Begin(Npc&) override;
    void End(Npc&) override;
    void SetOut(const Npc&, const WorldVec3& destination) override;
};

// A walk has no tag of its own: it reports that of the last move.
class ControllerNpcStateQuestWalk final : public ControllerNpcStateQuestTravel {
public:
    using ControllerNpcStateQuestTravel::ControllerNpcStateQuestTravel;
    void QuestCommandWalk(unsigned, const WorldVec3&) override {}

private:
    void SetOut(const Npc&, const WorldVec3& destination) override { WalkTo(destination, /*targetId=*/0); }
};

class ControllerNpcStateQuestPlayAnimation final : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;
    void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type, bool looping) override;

private:
    void Begin(Npc&) override;
    void Update(Npc& npc, int) override { ChatWithSocialTarget(npc); }
    void End(Npc&) override;
    void AnimationEnded(Npc&) override;
};

// Faces the controller's target until something else comes up.
class ControllerNpcStateQuestOrient final : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;

private:
    void Begin(Npc&) override;
    void Update(Npc&, int elapsedMs) override;
    void FaceTarget(const Npc&);

    float m_secondsSinceTurn = 0;
};

// Temporary. Skill and ally are those of the state's data.
class ControllerNpcStateUseSkillOnAlly final : public ControllerNpcStateBase {
public:
    using ControllerNpcStateBase::ControllerNpcStateBase;

private:
    void Begin(Npc&) override;
    void AnimationEnded(Npc&) override { SetDone(true); }
};

}  // namespace GAME
