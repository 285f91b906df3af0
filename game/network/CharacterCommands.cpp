/*
 * Carries out commands on a character that is looked up by its id only on execution; if none is
 * found, nothing happens.
 */
#include "game/network/CharacterCommands.h"

namespace GAME {

void ShowCharacterConfigCmd::Execute() {
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId())) character->SetVisibility(m_visible);
}

void StartStopDamageEffectConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    m_start ? character->StartDamageEffect(m_type) : character->StopDamageEffect(m_type);
}

}  // namespace GAME
