/*
 * Keeps one effect pack per record key and switches it on or off, reading its record by the
 * character's size class when it is first needed.
 */
#include "game/character/CharacterFxPaks.h"

#include "engine/data/LoadTable.h"
#include "game/character/CharFxPak.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"

namespace GAME {

CharacterFxPaks::~CharacterFxPaks() = default;

void CharacterFxPaks::Enable(const std::string& key, bool on) {
    auto pak = m_paks.find(key);
    if (pak == m_paks.end()) {
        // Switching off a pack that doesn't exist yet must not load it.
        if (!on || !gGameEngine) return;
        pak = m_paks.try_emplace(key).first;
        const auto sizeClass = static_cast<unsigned>(m_character.GetSizeClass());
        pak->second.SetParent(m_character.GetObjectId());
        pak->second.LoadFromDatabase(gGameEngine->GetDatabase().GetString(key, sizeClass, ""));
        pak->second.InitializeFxPak();
    }
    pak->second.Enable(on);
}

void CharacterFxPaks::Restart(const std::string& key) {
    // A pack that is already on has to go off first to begin anew.
    Enable(key, false);
    Enable(key, true);
}

}  // namespace GAME
