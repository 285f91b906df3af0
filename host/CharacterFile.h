#pragma once

#include <string>

namespace GAME {
class Player;
}

// Creates new characters and loads saved ones: the library reads and writes the bytes, the host chooses the path. Call
// either once the world and its quests are loaded; the player isn't in the world yet. On failure they log the reason
// and return null.

namespace GAME::sample {

Player* CreateCharacter(const std::wstring& name);
Player* LoadCharacter(const std::wstring& name);
void SaveCharacter(const Player&);

}  // namespace GAME::sample
