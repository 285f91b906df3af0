#include "game/monsters/ControllerMonsterState.h"

#include "engine/core/Engine.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"

namespace GAME {

ControllerMonsterStateBase::ControllerMonsterStateBase(ControllerMonster& controller)
    : ControllerAIStateBase(controller) {}

ControllerMonster& ControllerMonsterStateBase::GetMonsterController() const {
    return static_cast<ControllerMonster&>(m_controller);
}
Monster* ControllerMonsterStateBase::GetMonster() const { return GetMonsterController().GetMonster(); }

void ControllerMonsterStateBase::Suffer(const char* state) {
    ClearTemporaryStates();
    SetState(state);
}

void ControllerMonsterStateBase::SkillUsed(unsigned skillId) { GetMonsterController().SkillUsed(skillId); }

void ControllerMonsterStateBase::Panic(unsigned attackerId) { DefaultPanicResponse(attackerId); }
void ControllerMonsterStateBase::DefaultPanicResponse(unsigned attackerId) {
    SetState("Panic", {attackerId, 0, 0, {}});
}

// --- Orders of quests ------------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place) {
    DefaultQuestCommandMoveResponse(idTag, targetId, place);
}
void ControllerMonsterStateBase::QuestCommandWalk(unsigned targetId, const WorldVec3& place) {
    DefaultQuestCommandWalkResponse(targetId, place);
}
void ControllerMonsterStateBase::QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type,
                                                           bool looping) {
    DefaultQuestCommandPlayAnimationResponse(idTag, type, looping);
}
void ControllerMonsterStateBase::QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned placeId) {
    DefaultQuestCommandUseSkillResponse(skillId, targetId, placeId);
}

void ControllerMonsterStateBase::DefaultQuestCommandMoveResponse(const std::string& idTag, unsigned,
                                                                 const WorldVec3& place) {
    const Monster* monster = GetMonster();
    if (!monster) return;
    if (!monster->CanMoveTo(place)) {
        gEngine->Log(1, "Quest cannot move %s to point", monster->GetObjectName().c_str());
        return;
    }
    m_controller.SetMoveTerrainPoint(place);
    m_controller.SetQuestMoveIdTagNext(idTag);
    SetState("QuestMove");
}

void ControllerMonsterStateBase::DefaultQuestCommandWalkResponse(unsigned, const WorldVec3& place) {
    const Monster* monster = GetMonster();
    if (!monster || !monster->CanMoveTo(place)) return;
    m_controller.SetMoveTerrainPoint(place);
    SetState("QuestWalk");
}

void ControllerMonsterStateBase::DefaultQuestCommandPlayAnimationResponse(const std::string& idTag,
                                                                          AnimationSet_Type type, bool looping) {
    m_controller.SetQuestAnimationIdTag(idTag);
    m_controller.SetQuestAnimation(type, looping);
    SetState("QuestPlayAnimation");
}

void ControllerMonsterStateBase::DefaultQuestCommandUseSkillResponse(unsigned skillId, unsigned targetId,
                                                                     unsigned placeId) {
    const auto* place = ObjectManager::GetObject<Entity>(placeId);
    SetState("QuestUseSkill", {targetId, targetId, skillId, place ? place->GetCoords() : WorldCoords()});
}

}  // namespace GAME
