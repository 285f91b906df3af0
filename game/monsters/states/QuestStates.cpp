#include "game/monsters/states/QuestStates.h"

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/CharacterCommands.h"
#include "game/skills/Skill.h"

namespace GAME {

namespace {

bool IsUnavailable(unsigned skillId) {
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    return skill && skill->GetReason() != Skill_UseQuery::Available;
}

unsigned DrawSeed() { return static_cast<unsigned>(GameRand()); }

}  // namespace

// --- Orders ----------------------------------------------------------------------------------------------------------

unsigned ControllerMonsterStateQuestMove::GetNotices() const {
    return m_controller.GetAllowQuestInterruptions() ? kEverything : kNothing;
}

void ControllerMonsterStateQuestMove::Begin(Monster& monster) {
    const WorldVec3 place = m_controller.GetClosestMovePoint(m_controller.GetMoveTerrainPoint());
    if (monster.CanMoveTo(place)) return Go(monster, place);
    if (place.GetRegion()) monster.SetPathPosition(place);
    SetState("Idle");
}

void ControllerMonsterStateQuestMove::EndOfPathReached() {
    Monster* monster = GetMonster();
    if (monster) monster->SetSpawnPoint(monster->GetCoords());
    SetState("Idle");
}

void ControllerMonsterStateQuestMove::End(Monster& monster) {
    m_controller.SetQuestMoveIdTag(m_controller.GetQuestMoveIdTagNext());
    monster.Enqueue(new QuestMoveCompletedConfigCmd(m_controller.GetQuestMoveIdTag(), monster.GetObjectId()));
    monster.SetSpawnPoint(monster.GetCoords());
}

void ControllerMonsterStateQuestPlayAnimation::Begin(Monster&) {
    Play(m_controller.GetQuestAnimation(), m_controller.GetQuestAnimationLooping());
}

void ControllerMonsterStateQuestPlayAnimation::ClipEnded(Monster&) {
    if (!m_controller.GetQuestAnimationLooping()) SetState("Idle");
}

void ControllerMonsterStateQuestPlayAnimation::End(Monster& monster) {
    monster.Enqueue(new QuestAnimationCompletedConfigCmd(m_controller.GetQuestAnimationIdTag(), monster.GetObjectId()));
}

void ControllerMonsterStateQuestUseSkill::Begin(Monster& monster) {
    const unsigned skillId = GetCurrentSkillID();
    if (IsUnavailable(skillId)) {
        return gEngine->Log(kLogInvalid, "Skill is not ready in ControllerMonsterStateQuestUseSkill - %s",
                            monster.GetObjectName().c_str());
    }
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    const Character& target = enemy ? *enemy : monster;
    UseSkill(target.GetObjectId(), target.GetCoords(), skillId, DrawSeed(), {});
}

// --- Temporary states ------------------------------------------------------------------------------------------------

void ControllerMonsterStateUseSkillOnAlly::Begin(Monster&) {
    const unsigned allyId = GetCurrentAlly(), skillId = GetCurrentSkillID();
    const auto* ally = ObjectManager::GetObject<Character>(allyId);
    if (!ally || IsUnavailable(skillId)) return SetDone(true);
    UseSkill(allyId, ally->GetCoords(), skillId, DrawSeed(), {});
}

// The next blow doesn't wait for it.
void ControllerMonsterStateUseSkillOnAlly::End(Monster&) { GetController()->ZeroSwingTimer(); }

void ControllerMonsterStateUseSkillOnPoint::Begin(Monster&) {
    const unsigned skillId = GetCurrentSkillID();
    if (IsUnavailable(skillId)) return SetDone(true);
    UseSkill(0, GetPointOfInterest(), skillId, DrawSeed(), {});
}

void ControllerMonsterStateAlertBeforePursue::Begin(Monster&) { Play(AnimationSet_Type::Alert); }

void ControllerMonsterStateAlertBeforePursue::Update(Monster& monster, int elapsedMs) {
    const auto* enemy = ObjectManager::GetObject<Entity>(GetCurrentEnemy());
    if (!enemy || !enemy->IsInWorld()) return;
    monster.RotateTowards(elapsedMs, World::GetDirection(monster.GetCoords(), enemy->GetCoords()), monster.GetCoords());
}

void ControllerMonsterStateEmote::Begin(Monster&) { Play(AnimationSet_Type::Emote); }
void ControllerMonsterStateEmote::ClipEnded(Monster&) {
    Idle();
    SetDone(true);
}

}  // namespace GAME
