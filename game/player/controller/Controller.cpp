/*
 * Ties a controller to its character by id, filters the actions that reach the character's action
 * handler, and starts the death when no life is left. A death takes the same path as other
 * actions: the update finds the life used up, marks the character as dying and hands a die action
 * to the filter.
 */
#include "engine/events/GameEvents.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/DeathHandlers.h"
#include "game/player/actions/CharacterActionHandler.h"
#include "game/player/actions/CharacterActions.h"
#include "game/player/controller/ControllerAI.h"

namespace GAME {

REGISTER_CLASS(Controller, Object)
REGISTER_CLASS(ControllerBaseCharacter, Controller)
REGISTER_CLASS(ControllerCharacter, ControllerBaseCharacter)
REGISTER_CLASS(ControllerCombat, ControllerCharacter)
REGISTER_CLASS(ControllerAI, ControllerCombat)

void Controller::AttachParent(unsigned characterId) {
    // The id is set first, so that an override of the next call can already look up the character.
    m_parentId = characterId;
    PostParentAttached();
}

Character* ControllerBaseCharacter::GetCharacter() const { return ObjectManager::GetObject<Character>(GetParentId()); }

void ControllerBaseCharacter::Update(int) {
    if (!m_wasUpdated) InitialUpdate();
    // Set after the call, so during `InitialUpdate` the controller still counts as not updated.
    m_wasUpdated = true;
}

void ControllerBaseCharacter::HandleAction(CharacterAction* action) {
    // Owned from here on, so each early return frees the action.
    std::unique_ptr<CharacterAction> owned(action);
    Character* character = GetCharacter();
    if (!character) return;
    // The dying do nothing but die, once; the dead only rise.
    CharacterActionHandler& handler = character->GetActionHandler();
    const auto type = static_cast<CharacterActionType>(action->GetType());
    if (character->GetLifeState() == LifeState::Dead && type != CharacterActionType::Respawn) return;
    if (character->GetLifeState() == LifeState::Dying && type != CharacterActionType::Die) return;
    // A second death while the first is current is dropped, or the death handlers would run twice.
    if (type == CharacterActionType::Die && handler.GetActionType() == action->GetType()) return;
    int budget = CharacterActionHandler::kMaxStarts;
    handler.Execute(owned.release(), budget);
}

void ControllerCombat::Update(int elapsedMs) {
    ControllerCharacter::Update(elapsedMs);
    Character* character = GetCharacter();
    // An invincible character without life is left alone until it is no longer invincible.
    if (!character || !character->IsAlive() || character->IsInvincible()) return;
    const float life = character->GetCurrentLife();
    character->PlayLowHealthSoundIfNeeded(life);
    if (life <= 0) KillMe(character->GetOverKilled());
}

void ControllerCombat::KillMe(bool overkilled) {
    Character* character = GetCharacter();
    if (!character || !character->IsAlive()) return;
    // Set before the calls below: from here on `HandleAction` drops whatever isn't a death, even
    // if `BeginDeath` asks for it.
    character->SetLifeState(LifeState::Dying);
    BeginDeath();
    HandleAction(new DieAction(GetParentId(), character->GetDeathHandlers().CreateObjectIds(), overkilled));
    GameEvent_CreatureDying event;
    event.characterId = GetParentId();
    EventManager::Send(event);
}

}  // namespace GAME
