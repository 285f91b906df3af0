// Stuns, sleep, traps and similar effects: how they begin and end on a character.
#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterParts.h"
#include "game/character/controller/ControllerCombat.h"

namespace GAME {

namespace {

// Each row pairs an effect type with the two controller methods that begin and end it, so that
// starting and stopping an effect go through the same row.
struct InvoluntaryEffect {
    CombatAttributeType type;
    void (ControllerCombat::*begin)();
    void (ControllerCombat::*end)();
};

// Freezing and petrifying have no state of their own.
constexpr InvoluntaryEffect kInvoluntaryEffects[] = {
    {CombatAttributeType::Stun, &ControllerCombat::BeginStun, &ControllerCombat::EndStun},
    {CombatAttributeType::Sleep, &ControllerCombat::BeginSleep, &ControllerCombat::EndSleep},
    {CombatAttributeType::Trap, &ControllerCombat::BeginTrap, &ControllerCombat::EndTrap},
    {CombatAttributeType::Freeze, &ControllerCombat::BeginStun, &ControllerCombat::EndStun},
    {CombatAttributeType::Petrify, &ControllerCombat::BeginStun, &ControllerCombat::EndStun},
    {CombatAttributeType::Immobilize, &ControllerCombat::BeginImmobilize, &ControllerCombat::EndImmobilize},
    {CombatAttributeType::Knockdown, &ControllerCombat::BeginKnockdown, &ControllerCombat::EndKnockdown},
    {CombatAttributeType::TakeHit, &ControllerCombat::BeginTakeHit, &ControllerCombat::EndTakeHit},
};

// `call` selects the begin or the end column, so one search serves both directions. Nothing
// happens if the id leads to no ControllerCombat, or if the type has no row, as with Fear.
void TellController(unsigned controllerId, CombatAttributeType type,
                    void (ControllerCombat::*InvoluntaryEffect::*call)()) {
    auto* controller = ObjectManager::GetObject<ControllerCombat>(controllerId);
    if (!controller) return;
    for (const InvoluntaryEffect& effect : kInvoluntaryEffects) {
        // The inner `.*` reads the chosen column of the row, and the outer `->*` calls the method
        // found there on the controller.
        if (effect.type == type) return (controller->*(effect.*call))();
    }
}

}  // namespace

void Character::StartInvoluntaryEffect(CombatAttributeType type) {
    TellController(m_controllerId, type, &InvoluntaryEffect::begin);
}
void Character::StopInvoluntaryEffect(CombatAttributeType type) {
    TellController(m_controllerId, type, &InvoluntaryEffect::end);
}

// The caller has to pass the state that its own Release method compares with, or the character
// won't be set free again.
void Character::StandHelpless(ActionState state, AnimationSet_Type animation) {
    StopMoving();
    m_actionState = state;
    PlayClip(animation, 1, true);
}

void Character::ExecuteStun() { StandHelpless(ActionState::Stun, AnimationSet_Type::Stun); }
// Sleep borrows the stun clip but keeps its own state, so ReleaseStun doesn't wake a sleeper.
void Character::ExecuteSleep() { StandHelpless(ActionState::Sleep, AnimationSet_Type::Stun); }

void Character::ExecuteKnockdown() {
    StopMoving();
    m_actionState = ActionState::Knockdown;
    // ReleaseKnockdown makes up for this by joining navigation again.
    LeaveNavigation();
    if (GetPhysicsMesh()) {
        SetPhysicsSimulation(kRagdollSimulation);
    } else {
        PlayClip(AnimationSet_Type::Stun, 1, true);
    }
}

void Character::ExecuteTakeHit() {
    StopMoving();
    m_actionState = ActionState::TakeHit;
    // A character without a TakeHit animation falls back on CriticalHit.
    const bool takesHit = CanPlayAnimation(AnimationSet_Type::TakeHit);
    PlayClip(takesHit ? AnimationSet_Type::TakeHit : AnimationSet_Type::CriticalHit, 1, false);
}

void Character::ExecuteImmobilize() {
    StandHelpless(ActionState::Immobilize, AnimationSet_Type::AttackIdle);
    m_immobilized = true;
}

void Character::ExecuteTrap() {
    StopMoving();
    // Sets the state without starting a clip, which is why this doesn't go through StandHelpless.
    m_actionState = ActionState::Trap;
    m_trapped = true;
}

void Character::ReleaseStun() {
    // Another effect may have taken over since. If a knockdown followed the stun, the state is now
    // Knockdown, and the end of the stun must not cut it short.
    if (m_actionState == ActionState::Stun) CharacterStop();
}
void Character::ReleaseSleep() {
    if (m_actionState == ActionState::Sleep) CharacterStop();
}
void Character::ReleaseImmobilize() {
    // Cleared even if another state has replaced Immobilize, because the flag is kept apart from
    // the action state.
    m_immobilized = false;
    if (m_actionState == ActionState::Immobilize) CharacterStop();
}
void Character::ReleaseKnockdown() {
    // The dead stay out of navigation, and a character that is already registered isn't joined
    // twice.
    if (IsAlive() && !m_movement.IsRegistered()) JoinNavigation();
}

}  // namespace GAME
