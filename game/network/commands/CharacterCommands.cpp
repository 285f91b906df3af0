/*
 * Applies a stored visibility or damage effect change to the character that the actor id names;
 * both commands look it up when they run and do nothing if it is gone.
 */
#include "game/network/commands/CharacterCommands.h"

namespace GAME {

void ShowCharacterConfigCmd::Execute() {
    const auto [visible] = m_arguments;
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId())) character->SetVisibility(visible);
}

void StartStopDamageEffectConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    const auto [start, type] = m_arguments;
    start ? character->StartDamageEffect(type) : character->StopDamageEffect(type);
}

}  // namespace GAME
