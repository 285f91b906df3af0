/*
 * Asks a loaded character directly, and searches the saved levels only when no character with this
 * id is loaded.
 */
#include "game/character/Survival.h"

#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "game/character/Character.h"

namespace GAME {

bool LivesAnywhere(unsigned characterId) {
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    return character ? character->IsAlive() : LevelState::IsSavedAnywhere(characterId);
}

}  // namespace GAME
