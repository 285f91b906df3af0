// A character's animations and the handling of their events.
#include <utility>

#include "engine/core/Engine.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterParts.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/EquipManager.h"

namespace GAME {

// The action gets the event before the controller. Otherwise a state that starts its next action on "End" would have
// that action ended by the same event.
void Character::AnimationCallback(int channel, const Name& event) {
    Actor::AnimationCallback(channel, event);
    m_parts->animationSounds.Play(event, GetCoords());
    for (size_t i = 0; i < m_parts->specialHandlers.size(); ++i) {
        m_parts->specialHandlers[i]->AnimationCallback(*this, event);
    }
    const bool isEnd = event == kAnimationEnd;
    if (isEnd && channel != 0) return;
    m_actionHandler.AnimationCallback(event);

    auto* controller = GetControllerAs<ControllerBaseCharacter>();
    const bool goesOn = (controller && controller->PeekQueuedAction()) || GetSkillManager().IsRunningSkill();
    if (isEnd && m_actionState == ActionState::Attack && !m_actionHandler.IsActive() && !goesOn) {
        m_actionState = ActionState::Unknown;
    }
    if (controller) controller->HandleEvent(event);
}

// --- Animation sets --------------------------------------------------------------------------------------------------

AnimationSet* Character::GetAnimationSet(EquipManager_HandState handState) const {
    const auto index = static_cast<unsigned>(handState);
    return index < m_parts->animationSets.size() ? m_parts->animationSets[index].get() : nullptr;
}

void Character::AllocateAnimSets() {
    const LoadTable& record = ObjectManager::GetLoadTable(GetObjectName());
    const EquipManager_HandState worn = m_combatManager.GetEquipManager().GetHandState();
    for (int i = 0; i < CharacterParts::kNumHandStates; ++i) {
        const auto handState = static_cast<EquipManager_HandState>(i);
        const bool isNeeded =
            AllocateAllAnimSets() || handState == EquipManager_HandState::Unarmed || handState == worn;
        auto& set = m_parts->animationSets[i];
        if (isNeeded && !set) set = std::make_unique<AnimationSet>(record, handState);
    }
}

void Character::LoadAnimations() { SetAnimation(m_combatManager.GetEquipManager().GetHandState()); }

// Whoever stands, runs or is held goes on in the new set's pose. Other animations are played to their end.
void Character::SetAnimation(EquipManager_HandState handState) {
    constexpr unsigned kFirst = 1;  // without a random draw
    AnimationSet* set = GetAnimationSet(handState);
    if (!set || set == m_animationSet) return;
    const AnimationSet* last = std::exchange(m_animationSet, set);
    if (!last) return;
    const AnimationSet_Type type = last->GetCurrentType();
    set->SetCurrentType(type);  // the animation goes on, unless the new set has another one for the pose
    const bool loops = last->IsRepeating(*this, type);
    const bool isPose = loops || (type == AnimationSet_Type::AttackIdle && last->IsPlaying(*this, type));
    if (!isPose || set->IsPlaying(*this, type) || set->IsEmpty(type)) return;
    PlayClip(type, IsMoving() ? m_parts->moveShare * m_parts->moveClipSpeed : 1, loops, Name::noName, kFirst);
    if (IsMoving()) ApplyMoveSpeed();
}

bool Character::PlayClip(AnimationSet_Type type, float speed, bool loop, const Name& name, unsigned iteration) {
    if (!m_animationSet || !m_animationSet->PlayAnimation(*this, type, name, speed, loop, iteration)) return false;
    m_animationSet->SetCurrentType(type);
    return true;
}

bool Character::CanPlayAnimation(AnimationSet_Type type) const {
    return m_animationSet && !m_animationSet->IsEmpty(type);
}
bool Character::CanWalk() const { return CanPlayAnimation(AnimationSet_Type::Walk); }

void Character::SetAnimationData(AnimationSet_Type type, const Name& name, float speed, bool loop, unsigned iteration) {
    m_animationData = {type, name, speed, loop, iteration};
}

bool Character::JustSpawnedWithAnimation() const {
    constexpr unsigned kNumFirstUpdates = 30;
    return m_spawnAnimationEnabled && GetNumUpdates() < kNumFirstUpdates;
}

// --- Scripted moves and animations, which report to their quest ------------------------------------------------------

void Character::SendQuestMoveCompletedEvent(const std::string& idTag) {
    GameEvent_QuestMoveCompleted event;
    event.idTag = idTag;
    event.objectName = GetObjectName();
    EventManager::Send(event);
}

void Character::SendQuestAnimationCompletedEvent(const std::string& idTag) {
    GameEvent_QuestAnimationCompleted event;
    event.idTag = idTag;
    event.objectName = GetObjectName();
    EventManager::Send(event);
}

}  // namespace GAME
