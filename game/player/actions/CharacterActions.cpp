/*
 * Lets a character die or turn to an NPC. The actions keep ids and look their objects up on each
 * call, as these may be gone by then. Starting a death runs the character's death handlers,
 * animation events go on to them, and finishing it makes the character dead.
 */
#include "game/player/actions/CharacterActions.h"

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/DeathHandlers.h"
#include "game/monsters/Npc.h"
#include "game/player/PlayStats.h"

namespace GAME {

Character* CharacterActionBase::GetCharacter() const { return ObjectManager::GetObject<Character>(m_ownerId); }

void DieAction::Execute() {
    Character* character = GetCharacter();
    if (!character) return;
    character->SetLifeState(LifeState::Dying);
    character->SetActionState(ActionState::Dying);
    // The handlers get their ids before they run, because they make their objects under them.
    character->GetDeathHandlers().AssignObjectIds(m_handlerIds);
    character->GetDeathHandlers().Execute(m_overkilled);
    character->GetPlayStats().IncrementDeaths();
}

void DieAction::AnimationCallback(const Name& event) {
    Character* character = m_active ? GetCharacter() : nullptr;
    if (character) character->GetDeathHandlers().AnimationCallback(event);
}

void DieAction::Finish() {
    // A character that rises again replaces this action, and isn't dead any more.
    Character* character = GetCharacter();
    if (character && character->GetLifeState() == LifeState::Dying) character->ImDead();
    CharacterActionBase::Finish();
}

void EngageNpcAction::Execute() {
    const Character* character = GetCharacter();
    // Without a living character the action ends at once, and the NPC isn't told.
    if (!character || !character->IsAlive()) return Finish();
    auto* npc = ObjectManager::GetObject<Npc>(m_npcId);
    if (!npc) return;  // it goes on until another action comes
    npc->OnPlayerInteract(m_ownerId, m_first, m_second);
    Finish();
}

}  // namespace GAME
