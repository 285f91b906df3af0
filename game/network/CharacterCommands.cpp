#include "game/network/CharacterCommands.h"

namespace GAME {

void ShowCharacterConfigCmd::Execute() {
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId())) character->SetVisibility(m_visible);
}

}  // namespace GAME
