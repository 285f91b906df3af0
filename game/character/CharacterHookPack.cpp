/*
 * Loads a character's script hooks: it first chooses the record to read, then binds the event
 * slots to that record's keys.
 */
#include "game/character/CharacterHookPack.h"

#include "engine/data/LoadTable.h"
#include "game/character/CharacterKeys.h"

namespace GAME {

void CharacterHookPack::Load(unsigned characterId, const LoadTable& character) {
    const std::string hooks = character.GetString(CharacterKeys::kCharacterHooks);
    if (hooks.empty()) {
        LoadFromTable(characterId, character);
    } else {
        LoadFromFile(characterId, hooks);
    }
}

bool CharacterHookPack::LoadHooks(unsigned objectId, const LoadTable& record) {
    // The base class goes first; if it fails, no event is bound and the failure is passed on.
    if (!HookPack::LoadHooks(objectId, record)) return false;
    LoadEventHook(record, kOnDie, "onDie");
    LoadEventHook(record, kOnHit, "onHit");
    LoadEventHook(record, kOnKillFoe, "onKillFoe");
    LoadEventHook(record, kOnAddItem, "onAddItem");
    return true;
}

}  // namespace GAME
