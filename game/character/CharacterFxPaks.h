#pragma once

#include <map>
#include <string>

#include "game/character/CharFxPak.h"

namespace GAME {

class Character;

// The effect packs that the game engine's record defines for all characters, by size: for damage over time, hits, buffs
// and conversions. Owned by the character; each pack is made when it is first switched on.
class CharacterFxPaks {
public:
    explicit CharacterFxPaks(const Character& character) : m_character(character) {}
    ~CharacterFxPaks();
    CharacterFxPaks(const CharacterFxPaks&) = delete;
    CharacterFxPaks& operator=(const CharacterFxPaks&) = delete;

    void Enable(const std::string& key, bool on);
    void Restart(const std::string& key);

private:
    const Character& m_character;
    std::map<std::string, CharFxPak> m_paks;  // by record key
};

}  // namespace GAME
