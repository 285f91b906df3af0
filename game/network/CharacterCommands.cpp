#include "game/network/CharacterCommands.h"

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"

namespace GAME {

void PlaySoundConfigCmd::Execute() {
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId())) character->OnPlayNetSound(m_soundIndex);
}

}  // namespace GAME
