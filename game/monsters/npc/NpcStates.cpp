// The states of `ControllerNpc2`, which owns them, and their registration by name. Which commands a state obeys follows
// from its base class.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Random.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/world/UniqueIdMap.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/npc/ControllerNpc2.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/skills/Skill.h"
#include "game/world/places/NpcWanderPoint.h"

namespace GAME {

namespace {

int DrawIdleWait(const ControllerNpc2& controller) {
    return RandomInRange(controller.GetIdleTimeMin(), controller.GetIdleTimeMax());
}

// The first wander point that exists, searching from the current one once round the list.
const NpcWanderPoint* FindWanderPoint(const ControllerNpc2& controller) {
    const std::vector<UniqueId>& ids = controller.GetWanderPoints();
    for (size_t i = 0; i < ids.size(); ++i) {
        const UniqueId& id = ids[(controller.GetCurrentWanderPoint() + i) % ids.size()];
        if (const auto* point = DynamicCast<NpcWanderPoint>(UniqueIdMap::Get()->GetEntity(id))) return point;
    }
    return nullptr;
}

WorldVec3 PickSpotAround(const NpcWanderPoint& point) {
    const float radius = point.GetRadius();
    const float z = RandomShare() * (2 * radius) - radius;
    const float x = RandomShare() * (2 * radius) - radius;
    WorldVec3 spot = point.GetCoords();
    spot.TranslateToFloor({x, 0, z});
    return spot;
}

// A wandering NPC that is an attractor may find itself.
Npc* FindAttractor(const Npc& wanderer) {
    constexpr float kRange = 5;
    if (!wanderer.CanBeAttracted()) return nullptr;
    std::vector<Npc*> nearby;
    GetEntitiesInSphere(nearby, wanderer.GetRegion(), {wanderer.GetCoords().GetRegionPosition(), kRange});
    const auto attracts = [](const Npc* npc) { return npc->IsNpcAttractor() && npc->IsVisible(); };
    const auto found = std::ranges::find_if(nearby, attracts);
    return found != nearby.end() ? *found : nullptr;
}

void LeaveAttractor(const Npc& wanderer, unsigned attractorId) {
    if (auto* attractor = ObjectManager::GetObject<Npc>(attractorId))
        attractor->ReleaseDefenseSlot(wanderer.GetObjectId());
}

}  // namespace

// Ignores every command, but knows the usual response to each.
class ControllerNpcStateBase : public ControllerAIStateT<ControllerNpc2, Npc> {
public:
    using ControllerAIStateT::ControllerAIStateT;

    void OnBegin() final {
        if (Npc* npc = GetCharacter()) Begin(*npc);
    }
    void OnUpdate(int elapsedMs) final {
        if (Npc* npc = GetCharacter()) Update(*npc, elapsedMs);
    }
    void OnEnd() final {
        if (Npc* npc = GetCharacter()) End(*npc);
    }
    void HandleEvent(const Name& event) final {
        if (Npc* npc = event == kAnimationEnd ? GetCharacter() : nullptr) AnimationEnded(*npc);
    }

    void DefaultQuestCommandMoveResponse(const std::string& idTag, unsigned, const WorldVec3& place) {
        m_controller.SetMoveTerrainPoint(place);
        m_controller.SetQuestMoveIdTagNext(idTag);
        SetState("QuestMove");
    }
    void DefaultQuestCommandWalkResponse(unsigned, const WorldVec3& place) {
        const Npc* npc = GetCharacter();
        if (!npc || !npc->CanMoveTo(place)) return;
        m_controller.SetMoveTerrainPoint(place);
        SetState("QuestWalk");
    }
    // The tag is stored last, so that the animation being replaced is still reported under its own tag.
    void DefaultQuestCommandPlayAnimationResponse(const std::string& idTag, AnimationSet_Type type, bool looping) {
        m_controller.SetQuestAnimation(type, looping);
        SetState("QuestPlayAnimation");
        m_controller.SetQuestAnimationIdTag(idTag);
    }
    void DefaultQuestCommandOrientResponse(unsigned targetId, const WorldVec3&) {
        m_controller.SetTarget(targetId);
        SetState("QuestOrient");
    }
    void DefaultChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId) {
        const auto* other = ObjectManager::GetObject<Entity>(otherId);
        if (other) AddTemporaryState("UseSkillOnAlly", {/*enemyId=*/0, targetId, skillId, other->GetCoords()});
    }

protected:
    // Called only while the NPC exists.
    virtual void Begin(Npc&) = 0;
    virtual void Update(Npc&, int /*elapsedMs*/) {}
    virtual void End(Npc&) {}
    virtual void AnimationEnded(Npc&) {}

    void Play(AnimationSet_Type type, bool loop, unsigned iteration = 0) {
        PlayAnimation(type, Name::noName, /*speed=*/1, loop, iteration);
    }
    // True if there is such a player, and the state has changed.
    bool ChatWith(unsigned playerId) {
        if (playerId != 0) SetState("Chat", ControllerAIStateData::ForAlly(playerId));
        return playerId != 0;
    }
    bool ChatWithSocialTarget(const Npc& npc) { return ChatWith(npc.GetSocialTarget()); }
    // Starting a `LookAtAction` only sets the action state; the turn has to be asked for.
    void TurnTo(const Npc& npc, unsigned targetId) {
        LookAt(targetId);
        LookAtAction(npc.GetObjectId(), targetId).FaceTarget(targetId);
    }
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
    void Begin(Npc& npc) override {
        if (npc.GetSpawnAnimationEnabled() && npc.CanPlayAnimation(AnimationSet_Type::Spawn)) {
            Play(AnimationSet_Type::Spawn, /*loop=*/false);
        } else {
            SetState("Idle");
        }
    }
    void Update(Npc& npc, int elapsedMs) override {
        WorldCoords coords = npc.GetCoords();
        coords.Translate(npc.GetMotion() * (static_cast<float>(elapsedMs) * 0.001f));
        npc.SetCoords(coords);
    }
    void AnimationEnded(Npc&) override { SetState("Idle"); }
};

class ControllerNpcStateIdle final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;
    void DebugRender() override { m_controller.PushDebugRenderText("Wait Time: " + std::to_string(m_waitMs)); }

private:
    // A guest who is only greeted has gone before the NPC has raised its hand.
    void Begin(Npc& npc) override {
        const AnimationSet* animations = npc.GetAnimationSet();
        m_isGesturing = npc.GetActionState() == ActionState::Chatting && animations &&
                        animations->GetCurrentType() == AnimationSet_Type::Chat;
        if (!m_isGesturing) Idle();
        m_waitMs = DrawIdleWait(*GetController());
    }
    void Update(Npc& npc, int elapsedMs) override {
        if (ChatWithSocialTarget(npc)) return;
        m_waitMs -= elapsedMs;
        if (m_waitMs < 1) SetState(npc.CanWalk() ? "Wander" : "LongIdle");
    }
    void AnimationEnded(Npc&) override {
        if (std::exchange(m_isGesturing, false)) Idle();
    }

    int m_waitMs = 0;
    bool m_isGesturing = false;  // it finishes the gesture of its last talk
};

// Takes the place of "Wander" for an NPC that can't walk.
class ControllerNpcStateLongIdle final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;

private:
    void Begin(Npc&) override {
        LongIdle();
        m_waitMs = DrawIdleWait(*GetController());
    }
    void Update(Npc& npc, int elapsedMs) override {
        if (ChatWithSocialTarget(npc)) return;
        m_waitMs -= elapsedMs;
        if (m_waitMs < 1) SetState("Idle");
    }

    int m_waitMs = 0;
};

// The partner is the ally of the state's data.
class ControllerNpcStateChat final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;

private:
    void Begin(Npc&) override { Chat(GetCurrentAlly()); }
    void Update(Npc& npc, int) override {
        if (npc.GetVisitor() == 0) SetState("Idle");
    }
};

// Goes round the wander points, beginning with the nearest, until the NPC notices an attractor.
class ControllerNpcStateWander final : public ControllerNpcStateAtLeisure {
public:
    using ControllerNpcStateAtLeisure::ControllerNpcStateAtLeisure;

    // The slot at the attractor passes to "WatchAttraction".
    void EndOfPathReached() override {
        const Npc* npc = GetCharacter();
        if (!npc) return;
        if (const unsigned attractorId = std::exchange(m_attractorId, 0)) {
            return SetState("WatchAttraction", ControllerAIStateData::ForAlly(attractorId));
        }
        if (!npc->IdleBetweenWaypoints()) return MoveToNextPoint(*npc);
        Play(AnimationSet_Type::LongIdle, /*loop=*/true);
        m_isPausing = true;
    }
    void PathFailed() override { SetState("Idle"); }
    void LostSlot() override { SetState("Idle"); }

private:
    void Begin(Npc& npc) override {
        constexpr int kFirstCheckMs = 10000;
        m_attractionCheckMs = kFirstCheckMs;
        // The walk begins again when the local player's conversation closes.
        if (npc.IsStoppedByConversation()) return Chat(gGameEngine->GetPlayerId());
        if (ChatWith(npc.GetVisitor())) return;
        ControllerNpc2& controller = *GetController();
        if (!npc.CanWalk() || controller.GetWanderPoints().empty()) return SetState("Idle");
        const int closest = GetClosest(controller.GetWanderPoints());
        controller.SetCurrentWanderPoint(static_cast<unsigned>(closest));
        if (closest < 0 || !MoveToCurrentPoint(npc)) SetState("Idle");
    }
    void Update(Npc& npc, int elapsedMs) override {
        constexpr int kMinCheckMs = 1000, kMaxCheckMs = 5000;
        if (ChatWith(npc.GetVisitor()) || npc.IsStoppedByConversation() || m_attractorId != 0) return;
        m_attractionCheckMs -= elapsedMs;
        if (m_attractionCheckMs >= 0) return;
        if (Npc* attractor = FindAttractor(npc)) WalkToAttractor(npc, *attractor);
        m_attractionCheckMs = RandomInRange(kMinCheckMs, kMaxCheckMs);
    }
    void End(Npc& npc) override { GiveUpAttractor(npc); }
    void AnimationEnded(Npc& npc) override {
        if (m_isPausing) MoveToNextPoint(npc);
    }

    void MoveToNextPoint(const Npc& npc) {
        ControllerNpc2& controller = *GetController();
        const auto numPoints = static_cast<unsigned>(controller.GetWanderPoints().size());
        if (numPoints != 0) controller.SetCurrentWanderPoint((controller.GetCurrentWanderPoint() + 1) % numPoints);
        if (!MoveToCurrentPoint(npc)) SetState("Idle");
    }
    bool MoveToCurrentPoint(const Npc& npc) {
        m_isPausing = false;
        const NpcWanderPoint* point = FindWanderPoint(*GetController());
        if (!point || !point->GetRegion()) return false;
        const WorldVec3 spot = PickSpotAround(*point);
        if (!npc.CanMoveTo(spot)) return false;
        WalkTo(spot, /*targetId=*/0);
        return true;
    }
    // Without a slot around the attractor the NPC walks on, and watches from its next wander point.
    void WalkToAttractor(const Npc& npc, Npc& attractor) {
        m_attractorId = attractor.GetObjectId();
        WorldVec3 slot;
        attractor.RequestDefenseSlot(slot, npc.GetObjectId(), /*skipMoveTest=*/false);
        if (!npc.CanMoveTo(slot)) return;
        m_isPausing = false;
        WalkTo(slot, m_attractorId);
    }
    void GiveUpAttractor(const Npc& npc) { LeaveAttractor(npc, std::exchange(m_attractorId, 0)); }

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
    void Begin(Npc& npc) override {
        constexpr int kMinDefaultMs = 10000, kMaxDefaultMs = 20000;
        const auto* attractor = ObjectManager::GetObject<Npc>(GetCurrentAlly());
        if (!attractor) return SetState("Idle");
        m_watchMs = attractor->GetAttractionTime();
        if (m_watchMs == 0) m_watchMs = RandomInRange(kMinDefaultMs, kMaxDefaultMs);
        TurnTo(npc, GetCurrentAlly());
        Idle();  // the walk animation doesn't end with the path
    }
    void Update(Npc& npc, int elapsedMs) override {
        if (ChatWithSocialTarget(npc)) return;
        m_watchMs -= elapsedMs;
        if (m_watchMs < 0) SetState("Idle");
    }
    // It has seen enough for as long as it takes to walk on past the attractor, which would hold it for ever otherwise.
    void End(Npc& npc) override {
        constexpr int kEnoughMs = 60000;
        npc.SetIgnoreAttractionTime(kEnoughMs);
        LeaveAttractor(npc, GetCurrentAlly());
    }

    int m_watchMs = 0;
};

// Lasts while a player is near. `ControllerNpc2` doesn't register it.
class ControllerNpcStateAlert final : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;

private:
    void Begin(Npc& npc) override { npc.SetChatEnable(true); }
    void Update(Npc&, int) override {
        if (GetController()->GetSocialTarget() == 0) SetState("Idle");
    }
    void End(Npc& npc) override { npc.SetChatEnable(false); }
};

// --- On a quest's orders: however a move or an animation ends, it is reported as completed ---------------------------

class ControllerNpcStateQuestTravel : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }

protected:
    // The quest must go on, so an NPC that finds no path is put at the destination.
    void Begin(Npc& npc) override {
        const WorldVec3 destination = m_controller.GetMoveTerrainPoint();
        if (npc.CanMoveTo(destination)) return SetOut(npc, destination);
        npc.SetPathPosition(destination);
        SetState("Idle");
    }
    void End(Npc& npc) override {
        if (m_controller.IsPuttingStateAside()) return;  // the order is resumed afterwards
        npc.Enqueue(new QuestMoveCompletedConfigCmd(m_controller.GetQuestMoveIdTag(), npc.GetObjectId()));
    }

private:
    virtual void SetOut(const Npc&, const WorldVec3& destination) = 0;
};

class ControllerNpcStateQuestMove final : public ControllerNpcStateQuestTravel {
public:
    using ControllerNpcStateQuestTravel::ControllerNpcStateQuestTravel;
    void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place) override {
        if (idTag != m_controller.GetQuestMoveIdTag()) DefaultQuestCommandMoveResponse(idTag, targetId, place);
    }

private:
    void Begin(Npc& npc) override {
        m_controller.SetQuestMoveIdTag(m_controller.GetQuestMoveIdTagNext());
        ControllerNpcStateQuestTravel::Begin(npc);
    }
    void End(Npc& npc) override {
        Play(AnimationSet_Type::AttackIdle, /*loop=*/false);
        ControllerNpcStateQuestTravel::End(npc);
    }
    void SetOut(const Npc& npc, const WorldVec3& destination) override {
        MoveTo(destination, /*targetId=*/0, /*skillId=*/0, AnimationSet_Type::Run, npc.GetRunSpeed());
    }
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
    void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type, bool looping) override {
        if (idTag != m_controller.GetQuestAnimationIdTag())
            DefaultQuestCommandPlayAnimationResponse(idTag, type, looping);
    }

private:
    void Begin(Npc&) override { Play(m_controller.GetQuestAnimation(), m_controller.GetQuestAnimationLooping()); }
    void Update(Npc& npc, int) override { ChatWithSocialTarget(npc); }
    void End(Npc& npc) override {
        if (m_controller.IsPuttingStateAside()) return;  // the order is resumed afterwards
        npc.Enqueue(new QuestAnimationCompletedConfigCmd(m_controller.GetQuestAnimationIdTag(), npc.GetObjectId()));
    }
    void AnimationEnded(Npc&) override {
        if (!m_controller.GetQuestAnimationLooping()) SetState("Idle");
    }
};

// Faces the controller's target until something else comes up.
class ControllerNpcStateQuestOrient final : public ControllerNpcStateObedient {
public:
    using ControllerNpcStateObedient::ControllerNpcStateObedient;

private:
    void Begin(Npc& npc) override {
        Play(AnimationSet_Type::AttackIdle, /*loop=*/true, /*iteration=*/1);
        FaceTarget(npc);
    }
    void Update(Npc& npc, int elapsedMs) override {
        if (npc.IsStoppedByConversation()) return;  // the NPC faces the player
        m_secondsSinceTurn += static_cast<float>(elapsedMs) * 0.001f;
        if (m_secondsSinceTurn > 1) FaceTarget(npc);
        ChatWithSocialTarget(npc);
    }
    void FaceTarget(const Npc& npc) {
        m_secondsSinceTurn = 0;
        TurnTo(npc, m_controller.GetTarget());
    }

    float m_secondsSinceTurn = 0;
};

// Temporary. Skill and ally are those of the state's data.
class ControllerNpcStateUseSkillOnAlly final : public ControllerNpcStateBase {
public:
    using ControllerNpcStateBase::ControllerNpcStateBase;

private:
    void Begin(Npc&) override {
        const unsigned allyId = GetCurrentAlly(), skillId = GetCurrentSkillID();
        const auto* ally = ObjectManager::GetObject<Entity>(allyId);
        const auto* skill = ObjectManager::GetObject<Skill>(skillId);
        if (!ally || (skill && skill->GetReason() != Skill_UseQuery::Available)) return SetDone(true);
        UseSkill(allyId, ally->GetCoords(), skillId, static_cast<unsigned>(GameRand()), TargetLeadingData{});
    }
    void AnimationEnded(Npc&) override { SetDone(true); }
};

void ControllerNpc2::RegisterStates() {
    AddState("Startup", new ControllerNpcStateStartup(this));
    AddState("Idle", new ControllerNpcStateIdle(this));
    AddState("LongIdle", new ControllerNpcStateLongIdle(this));
    AddState("Wander", new ControllerNpcStateWander(this));
    AddState("Chat", new ControllerNpcStateChat(this));
    AddState("WatchAttraction", new ControllerNpcStateWatchAttraction(this));
    AddState("QuestMove", new ControllerNpcStateQuestMove(this));
    AddState("QuestWalk", new ControllerNpcStateQuestWalk(this));
    AddState("QuestPlayAnimation", new ControllerNpcStateQuestPlayAnimation(this));
    AddState("QuestOrient", new ControllerNpcStateQuestOrient(this));
}

void ControllerNpc2::ChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool allowInterrupts) {
    MarkNpcModified();
    AddTemporaryState("UseSkillOnAlly", new ControllerNpcStateUseSkillOnAlly(this));
    ControllerAI::ChatCommandUseSkill(skillId, targetId, otherId, allowInterrupts);
}

}  // namespace GAME
