/*
 * Lets a character die when its life runs out: `Update` finds a living, vulnerable character at 0
 * life or less and calls `KillMe`, which marks it as dying, starts the death action and then sends
 * an event about it. Animation events that show or hide the character become commands.
 */
#include "game/character/controller/ControllerCombat.h"

#include "game/character/Character.h"
#include "game/character/DeathHandlers.h"
#include "game/character/actions/CharacterActions.h"
#include "game/foundation/GameEvents.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/commands/CharacterCommands.h"

namespace GAME {

REGISTER_CLASS(ControllerCombat, ControllerCharacter)

void ControllerCombat::Update(int elapsedMs) {
    ControllerCharacter::Update(elapsedMs);
    Character* character = GetCharacter();
    // Invincibility stops both the warning sound and the death here, even at 0 life, but a direct
    // call of `KillMe` doesn't check it.
    if (!character || !character->IsAlive() || character->IsInvincible()) return;
    const float life = character->GetCurrentLife();
    character->PlayLowHealthSoundIfNeeded(life);
    if (life <= 0) KillMe(character->GetOverKilled());
}

void ControllerCombat::HandleEvent(const Name& event) {
    static const Name kShow("show"), kHide("hide");
    // Any other event is dropped without reaching the base class.
    if (event == kShow || event == kHide) SendCommand<ShowCharacterConfigCmd>(GetParentId(), event == kShow);
}

void ControllerCombat::KillMe(bool overkilled) {
    Character* character = GetCharacter();
    // An `Npc` is turned away before any state changes, so it doesn't die here even with no life
    // left.
    if (!character || !character->IsAlive() || DynamicCast<Npc>(character)) return;
    character->SetLifeState(LifeState::Dying);
    BeginDeath();
    HandleAction(new DieAction(GetParentId(), character->GetDeathHandlers().CreateObjectIds(), overkilled));
    GameEvent_CreatureDying event;
    event.characterId = GetParentId();
    EventManager::Send(event);
}

}  // namespace GAME
