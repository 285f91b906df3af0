#include "game/monsters/npc/NpcStates.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Random.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/world/UniqueIdMap.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/player/actions/CharacterActions.h"
#include "game/skills/Skill.h"
#include "game/skills/TargetLeading.h"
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

// --- What all share --------------------------------------------------------------------------------------------------

void ControllerNpcStateBase::OnBegin() {
    if (Npc* npc = GetCharacter()) Begin(*npc);
}

void ControllerNpcStateBase::OnUpdate(int elapsedMs) {
    if (Npc* npc = GetCharacter()) Update(*npc, elapsedMs);
}

void ControllerNpcStateBase::OnEnd() {
    if (Npc* npc = GetCharacter()) End(*npc);
}

void ControllerNpcStateBase::HandleEvent(const Name& event) {
    if (Npc* npc = event == kAnimationEnd ? GetCharacter() : nullptr) AnimationEnded(*npc);
}

void ControllerNpcStateBase::Play(AnimationSet_Type type, bool loop, unsigned iteration) {
    PlayAnimation(type, Name::noName, /*speed=*/1, loop, iteration);
}

bool ControllerNpcStateBase::ChatWithSocialTarget(const Npc& npc) { return ChatWith(npc.GetSocialTarget()); }

bool ControllerNpcStateBase::ChatWith(unsigned playerId) {
    if (playerId != 0) SetState("Chat", ControllerAIStateData::ForAlly(playerId));
    return playerId != 0;
}

// Starting a `LookAtAction` only sets the action state; the turn has to be asked for.
void ControllerNpcStateBase::TurnTo(const Npc& npc, unsigned targetId) {
    LookAt(targetId);
    LookAtAction(npc.GetObjectId(), targetId).FaceTarget(targetId);
}

void ControllerNpcStateBase::DefaultQuestCommandMoveResponse(const std::string& idTag, unsigned,
                                                             const WorldVec3& place) {
    m_controller.SetMoveTerrainPoint(place);
    m_controller.SetQuestMoveIdTagNext(idTag);
    SetState("QuestMove");
}

void ControllerNpcStateBase::DefaultQuestCommandWalkResponse(unsigned, const WorldVec3& place) {
    const Npc* npc = GetCharacter();
    if (!npc || !npc->CanMoveTo(place)) return;
    m_controller.SetMoveTerrainPoint(place);
    SetState("QuestWalk");
}

// The tag is stored last, so that the animation being replaced is still reported under its own tag.
void ControllerNpcStateBase::DefaultQuestCommandPlayAnimationResponse(const std::string& idTag, AnimationSet_Type type,
                                                                      bool looping) {
    m_controller.SetQuestAnimation(type, looping);
    SetState("QuestPlayAnimation");
    m_controller.SetQuestAnimationIdTag(idTag);
}

void ControllerNpcStateBase::DefaultQuestCommandOrientResponse(unsigned targetId, const WorldVec3&) {
    m_controller.SetTarget(targetId);
    SetState("QuestOrient");
}

void ControllerNpcStateBase::DefaultChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId) {
    const auto* other = ObjectManager::GetObject<Entity>(otherId);
    if (other) AddTemporaryState("UseSkillOnAlly", {/*enemyId=*/0, targetId, skillId, other->GetCoords()});
}

// --- Standing about --------------------------------------------------------------------------------------------------

void ControllerNpcStateStartup::Begin(Npc& npc) {
    if (npc.GetSpawnAnimationEnabled() && npc.CanPlayAnimation(AnimationSet_Type::Spawn)) {
        Play(AnimationSet_Type::Spawn, /*loop=*/false);
    } else {
        SetState("Idle");
    }
}

void ControllerNpcStateStartup::Update(Npc& npc, int elapsedMs) {
    WorldCoords coords = npc.GetCoords();
    coords.Translate(npc.GetMotion() * (static_cast<float>(elapsedMs) * 0.001f));
    npc.SetCoords(coords);
}

// A guest who is only greeted has gone before the NPC has raised its hand.
void ControllerNpcStateIdle::Begin(Npc& npc) {
    const AnimationSet* animations = npc.GetAnimationSet();
    m_isGesturing = npc.GetActionState() == ActionState::Chatting && animations &&
                    animations->GetCurrentType() == AnimationSet_Type::Chat;
    if (!m_isGesturing) Idle();
    m_waitMs = DrawIdleWait(*GetController());
}

void ControllerNpcStateIdle::AnimationEnded(Npc&) {
    if (std::exchange(m_isGesturing, false)) Idle();
}

void ControllerNpcStateIdle::Update(Npc& npc, int elapsedMs) {
    if (ChatWithSocialTarget(npc)) return;
    m_waitMs -= elapsedMs;
    if (m_waitMs < 1) SetState(npc.CanWalk() ? "Wander" : "LongIdle");
}

void ControllerNpcStateIdle::DebugRender() {
    m_controller.PushDebugRenderText("Wait Time: " + std::to_string(m_waitMs));
}

void ControllerNpcStateLongIdle::Begin(Npc&) {
    LongIdle();
    m_waitMs = DrawIdleWait(*GetController());
}

void ControllerNpcStateLongIdle::Update(Npc& npc, int elapsedMs) {
    if (ChatWithSocialTarget(npc)) return;
    m_waitMs -= elapsedMs;
    if (m_waitMs < 1) SetState("Idle");
}

void ControllerNpcStateChat::Update(Npc& npc, int) {
    if (npc.GetVisitor() == 0) SetState("Idle");
}

void ControllerNpcStateAlert::Update(Npc&, int) {
    if (GetController()->GetSocialTarget() == 0) SetState("Idle");
}

// --- Wandering -------------------------------------------------------------------------------------------------------

void ControllerNpcStateWander::Begin(Npc& npc) {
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

void ControllerNpcStateWander::Update(Npc& npc, int elapsedMs) {
    constexpr int kMinCheckMs = 1000, kMaxCheckMs = 5000;
    if (ChatWith(npc.GetVisitor()) || npc.IsStoppedByConversation() || m_attractorId != 0) return;
    m_attractionCheckMs -= elapsedMs;
    if (m_attractionCheckMs >= 0) return;
    if (Npc* attractor = FindAttractor(npc)) WalkToAttractor(npc, *attractor);
    m_attractionCheckMs = RandomInRange(kMinCheckMs, kMaxCheckMs);
}

// Without a slot around the attractor the NPC walks on, and watches from its next wander point.
void ControllerNpcStateWander::WalkToAttractor(const Npc& npc, Npc& attractor) {
    m_attractorId = attractor.GetObjectId();
    WorldVec3 slot;
    attractor.RequestDefenseSlot(slot, npc.GetObjectId(), /*skipMoveTest=*/false);
    if (!npc.CanMoveTo(slot)) return;
    m_isPausing = false;
    WalkTo(slot, m_attractorId);
}

void ControllerNpcStateWander::GiveUpAttractor(const Npc& npc) { LeaveAttractor(npc, std::exchange(m_attractorId, 0)); }

// The slot at the attractor passes to "WatchAttraction".
void ControllerNpcStateWander::EndOfPathReached() {
    const Npc* npc = GetCharacter();
    if (!npc) return;
    if (const unsigned attractorId = std::exchange(m_attractorId, 0)) {
        return SetState("WatchAttraction", ControllerAIStateData::ForAlly(attractorId));
    }
    if (!npc->IdleBetweenWaypoints()) return MoveToNextPoint(*npc);
    Play(AnimationSet_Type::LongIdle, /*loop=*/true);
    m_isPausing = true;
}

void ControllerNpcStateWander::AnimationEnded(Npc& npc) {
    if (m_isPausing) MoveToNextPoint(npc);
}

void ControllerNpcStateWander::MoveToNextPoint(const Npc& npc) {
    ControllerNpc2& controller = *GetController();
    const auto numPoints = static_cast<unsigned>(controller.GetWanderPoints().size());
    if (numPoints != 0) controller.SetCurrentWanderPoint((controller.GetCurrentWanderPoint() + 1) % numPoints);
    if (!MoveToCurrentPoint(npc)) SetState("Idle");
}

bool ControllerNpcStateWander::MoveToCurrentPoint(const Npc& npc) {
    m_isPausing = false;
    const NpcWanderPoint* point = FindWanderPoint(*GetController());
    if (!point || !point->GetRegion()) return false;
    const WorldVec3 spot = PickSpotAround(*point);
    if (!npc.CanMoveTo(spot)) return false;
    WalkTo(spot, /*targetId=*/0);
    return true;
}

void ControllerNpcStateWatchAttraction::Begin(Npc& npc) {
    constexpr int kMinDefaultMs = 10000, kMaxDefaultMs = 20000;
    const auto* attractor = ObjectManager::GetObject<Npc>(GetCurrentAlly());
    if (!attractor) return SetState("Idle");
    m_watchMs = attractor->GetAttractionTime();
    if (m_watchMs == 0) m_watchMs = RandomInRange(kMinDefaultMs, kMaxDefaultMs);
    TurnTo(npc, GetCurrentAlly());
    Idle();  // the walk animation doesn't end with the path
}

void ControllerNpcStateWatchAttraction::Update(Npc& npc, int elapsedMs) {
    if (ChatWithSocialTarget(npc)) return;
    m_watchMs -= elapsedMs;
    if (m_watchMs < 0) SetState("Idle");
}

// It has seen enough for as long as it takes to walk on past the attractor, which would hold it for ever otherwise.
void ControllerNpcStateWatchAttraction::End(Npc& npc) {
    constexpr int kEnoughMs = 60000;
    npc.SetIgnoreAttractionTime(kEnoughMs);
    LeaveAttractor(npc, GetCurrentAlly());
}

// --- Quest orders ----------------------------------------------------------------------------------------------------

// The quest must go on, so an NPC that finds no path is put at the destination.
void ControllerNpcStateQuestTravel::Begin(Npc& npc) {
    const WorldVec3 destination = m_controller.GetMoveTerrainPoint();
    if (npc.CanMoveTo(destination)) return SetOut(npc, destination);
    npc.SetPathPosition(destination);
    SetState("Idle");
}

void ControllerNpcStateQuestTravel::End(Npc& npc) {
    if (m_controller.IsPuttingStateAside()) return;  // the order is resumed afterwards
    npc.Enqueue(new QuestMoveCompletedConfigCmd(m_controller.GetQuestMoveIdTag(), npc.GetObjectId()));
}

void ControllerNpcStateQuestMove::Begin(Npc& npc) {
    m_controller.SetQuestMoveIdTag(m_controller.GetQuestMoveIdTagNext());
    ControllerNpcStateQuestTravel::Begin(npc);
}

void ControllerNpcStateQuestMove::SetOut(const Npc& npc, const WorldVec3& destination) {
    MoveTo(destination, /*targetId=*/0, /*skillId=*/0, AnimationSet_Type::Run, npc.GetRunSpeed());
}

void ControllerNpcStateQuestMove::End(Npc& npc) {
    Play(AnimationSet_Type::AttackIdle, /*loop=*/false);
    ControllerNpcStateQuestTravel::End(npc);
}

void ControllerNpcStateQuestMove::QuestCommandMove(const std::string& idTag, unsigned targetId,
                                                   const WorldVec3& place) {
    if (idTag != m_controller.GetQuestMoveIdTag()) DefaultQuestCommandMoveResponse(idTag, targetId, place);
}

void ControllerNpcStateQuestPlayAnimation::Begin(Npc&) {
    Play(m_controller.GetQuestAnimation(), m_controller.GetQuestAnimationLooping());
}

void ControllerNpcStateQuestPlayAnimation::AnimationEnded(Npc&) {
    if (!m_controller.GetQuestAnimationLooping()) SetState("Idle");
}

void ControllerNpcStateQuestPlayAnimation::End(Npc& npc) {
    if (m_controller.IsPuttingStateAside()) return;  // the order is resumed afterwards
    npc.Enqueue(new QuestAnimationCompletedConfigCmd(m_controller.GetQuestAnimationIdTag(), npc.GetObjectId()));
}

void ControllerNpcStateQuestPlayAnimation::QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type,
                                                                     bool looping) {
    if (idTag != m_controller.GetQuestAnimationIdTag()) DefaultQuestCommandPlayAnimationResponse(idTag, type, looping);
}

void ControllerNpcStateQuestOrient::Begin(Npc& npc) {
    Play(AnimationSet_Type::AttackIdle, /*loop=*/true, /*iteration=*/1);
    FaceTarget(npc);
}

void ControllerNpcStateQuestOrient::Update(Npc& npc, int elapsedMs) {
    if (npc.IsStoppedByConversation()) return;  // the NPC faces the player
    m_secondsSinceTurn += static_cast<float>(elapsedMs) * 0.001f;
    if (m_secondsSinceTurn > 1) FaceTarget(npc);
    ChatWithSocialTarget(npc);
}

void ControllerNpcStateQuestOrient::FaceTarget(const Npc& npc) {
    m_secondsSinceTurn = 0;
    TurnTo(npc, m_controller.GetTarget());
}

void ControllerNpcStateUseSkillOnAlly::Begin(Npc&) {
    const unsigned allyId = GetCurrentAlly(), skillId = GetCurrentSkillID();
    const auto* ally = ObjectManager::GetObject<Entity>(allyId);
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!ally || (skill && skill->GetReason() != Skill_UseQuery::Available)) return SetDone(true);
    UseSkill(allyId, ally->GetCoords(), skillId, static_cast<unsigned>(GameRand()), TargetLeadingData{});
}

}  // namespace GAME
