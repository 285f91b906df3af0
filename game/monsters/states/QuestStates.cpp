/*
 * Carries out what a quest orders a monster to do, and runs short actions that hand control back
 * with SetDone. A quest order is open from OnBegin, or from being set while aside, until
 * CloseOrder takes its tag and reports it, which happens at most once per tag. Putting the state
 * aside keeps the order open; replacing it or unloading the level closes it. The animation and
 * skill orders reuse this bookkeeping and change only what is done, which tag is read and which
 * command reports it.
 */
#include "game/monsters/states/QuestStates.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/skills/Skill.h"

namespace GAME {

namespace {

unsigned DrawSeed() { return static_cast<unsigned>(GameRand()); }

}  // namespace

// --- Quest commands --------------------------------------------------------------------------------------------------

unsigned ControllerMonsterStateQuestMove::GetNotices() const {
    return m_controller.GetAllowQuestInterruptions() ? kEverything : kNothing;
}

void ControllerMonsterStateQuestMove::OnBegin() {
    // The order is opened first because Begin may leave the state at once, and OnEnd then needs a
    // tag to report.
    OpenOrder();
    MonsterState::OnBegin();
}

void ControllerMonsterStateQuestMove::OnEnd() {
    MonsterState::OnEnd();
    // A state that is only put aside will go on later, so its order isn't finished yet.
    if (!m_controller.IsPuttingStateAside()) CloseOrder();
}

void ControllerMonsterStateQuestMove::OnReplacedWhileAside() {
    MonsterState::OnReplacedWhileAside();
    // OnEnd skipped this when the state was put aside, so the report has to be made here or the
    // quest would go on waiting.
    CloseOrder();
}

void ControllerMonsterStateQuestMove::OpenOrder() {
    // A tag that is still open is kept, as the controller may already hold that of a newer
    // command.
    if (!m_tag) m_tag = GetNewestTag();
    m_unloadingHandler.Register();
}

void ControllerMonsterStateQuestMove::CloseOrder() {
    m_unloadingHandler.UnRegister();
    // Emptied before the report, so that a further call finds nothing to send. If the monster is
    // gone, the tag is dropped without a report.
    const std::optional<std::string> tag = std::exchange(m_tag, std::nullopt);
    Monster* monster = GetMonster();
    if (tag && monster) Report(*monster, *tag);
}

// When its level is left, the monster is put at its destination and the move is reported, so that the quest can go on.
void ControllerMonsterStateQuestMove::OnLevelUnloading(const GameEvent_LevelUnloading& event) {
    Monster* monster = GetMonster();
    if (!monster || monster->GetRegion() != event.region) return;
    Arrive(*monster);
    if (UsePathPositionAsHome()) monster->SetSpawnPoint(monster->GetCoords());
    // Closed before SetState, whose OnEnd then finds no tag and doesn't report again.
    CloseOrder();
    if (monster->GetRegion() != event.region) SetState("Idle");  // its destination is in a level that stays
    gEngine->GetWorld()->RunCommands();                          // the report would be lost with the monster
}

void ControllerMonsterStateQuestMove::Begin(Monster& monster) {
    const WorldVec3 place = m_controller.GetClosestMovePoint(m_controller.GetMoveTerrainPoint());
    if (monster.CanMoveTo(place)) return Go(monster, place);
    // A destination that can't be reached on foot doesn't hold up the quest: the monster is put
    // there, and leaving for Idle sends the report.
    Arrive(monster);
    SetState("Idle");
}

void ControllerMonsterStateQuestMove::Arrive(Monster& monster) {
    const WorldVec3 place = m_controller.GetClosestMovePoint(m_controller.GetMoveTerrainPoint());
    // Without a region there is no valid place, and the monster stays where it is.
    if (place.GetRegion()) monster.SetPathPosition(place);
}

const std::string& ControllerMonsterStateQuestMove::GetNewestTag() const {
    return m_controller.GetQuestMoveIdTagNext();
}

void ControllerMonsterStateQuestMove::Report(Monster& monster, const std::string& tag) {
    // The controller gets the finished tag before the command that announces it is queued.
    m_controller.SetQuestMoveIdTag(tag);
    monster.Enqueue(new QuestMoveCompletedConfigCmd(tag, monster.GetObjectId()));
}

void ControllerMonsterStateQuestPlayAnimation::Begin(Monster&) {
    // A looping animation goes on until something else ends the state, since ClipEnded ignores it.
    Play(m_controller.GetQuestAnimation(), m_controller.GetQuestAnimationLooping());
}

void ControllerMonsterStateQuestPlayAnimation::ClipEnded(Monster&) {
    if (!m_controller.GetQuestAnimationLooping()) SetState("Idle");
}

// The skill order inherits this and Report, so it is announced as a completed animation.
const std::string& ControllerMonsterStateQuestPlayAnimation::GetNewestTag() const {
    return m_controller.GetQuestAnimationIdTag();
}

void ControllerMonsterStateQuestPlayAnimation::Report(Monster& monster, const std::string& tag) {
    monster.Enqueue(new QuestAnimationCompletedConfigCmd(tag, monster.GetObjectId()));
}

void ControllerMonsterStateQuestUseSkill::Begin(Monster& monster) {
    // This is only logged; the state stays and tries again on each update.
    if (ControllerMonster::IsUnavailable(GetCurrentSkillID())) {
        gEngine->Log(kLogInvalid, "Skill is not ready in ControllerMonsterStateQuestUseSkill - %s",
                     monster.GetObjectName().c_str());
    }
    // Must be set before the call, which does nothing unless the state is waiting.
    m_isWaiting = true;
    UseSkillIfReady(monster);
}

// While the state waits for the skill, the animation that ends is the idle one.
void ControllerMonsterStateQuestUseSkill::ClipEnded(Monster&) {
    if (!m_isWaiting) SetState("Idle");
}

void ControllerMonsterStateQuestUseSkill::UseSkillIfReady(const Monster& monster) {
    const unsigned skillId = GetCurrentSkillID();
    if (!m_isWaiting || ControllerMonster::IsUnavailable(skillId)) return;
    // Cleared before the skill is used, so that later updates don't use it again and the end of
    // its clip leads to Idle.
    m_isWaiting = false;
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    // Without a valid enemy the monster targets itself.
    const Character& target = enemy ? *enemy : monster;
    UseSkill(target.GetObjectId(), target.GetCoords(), skillId, DrawSeed(), {});
}

// --- Temporary states ------------------------------------------------------------------------------------------------

void ControllerMonsterStateUseSkillOnAlly::Begin(Monster&) {
    const unsigned allyId = GetCurrentAlly(), skillId = GetCurrentSkillID();
    const auto* ally = ObjectManager::GetObject<Character>(allyId);
    // No clip would start in these cases, and so no ClipEnded would finish the state.
    if (!ally || !ally->IsAlive() || ControllerMonster::IsUnavailable(skillId)) return SetDone(true);
    UseSkill(allyId, ally->GetCoords(), skillId, DrawSeed(), {});
}

// The next attack needn't wait for the swing timer.
void ControllerMonsterStateUseSkillOnAlly::End(Monster&) { GetController()->ZeroSwingTimer(); }

void ControllerMonsterStateUseSkillOnPoint::Begin(Monster&) {
    const unsigned skillId = GetCurrentSkillID();
    if (ControllerMonster::IsUnavailable(skillId)) return SetDone(true);
    // Target 0 stands for no character; only the point counts. The end of the clip and the reset
    // of the swing timer are inherited.
    UseSkill(0, GetPointOfInterest(), skillId, DrawSeed(), {});
}

void ControllerMonsterStateAlertBeforePursue::Begin(Monster&) { Play(AnimationSet_Type::Alert); }

void ControllerMonsterStateAlertBeforePursue::Update(Monster& monster, int elapsedMs) {
    const auto* enemy = ObjectManager::GetObject<Entity>(GetCurrentEnemy());
    // Without an enemy the monster keeps its direction, and the end of the clip still finishes the
    // state.
    if (!enemy || !enemy->IsInWorld()) return;
    monster.RotateTowards(elapsedMs, World::GetDirection(monster.GetCoords(), enemy->GetCoords()), monster.GetCoords());
}

void ControllerMonsterStateEmote::Begin(Monster&) { Play(AnimationSet_Type::Emote); }
void ControllerMonsterStateEmote::ClipEnded(Monster&) {
    Idle();
    SetDone(true);
}

}  // namespace GAME
