#pragma once

#include <string>

namespace GAME {
class Player;
}

// New characters, and the files of saved ones: the library reads and writes the bytes, the host chooses where they lie.
// Both kinds of player are made once the world and its quests are loaded, and are in no world yet. Null: a log line
// says why there is none.

namespace GAME::sample {

Player* CreateCharacter(const std::wstring& name);
Player* LoadCharacter(const std::wstring& name);
void SaveCharacter(const Player&);

}  // namespace GAME::sample
