#pragma once

#include <string>

namespace GAME {

class Player;

// The paths of the game's own files, below the user folder.
std::string GetSaveFolder();  // ends in a '/'
std::string GetSharedSaveFile(const std::string& name, bool isHardcore);
std::string GetPlayerSaveFolder(const Player&,
                                bool isCustomWorld);  // for the present world and difficulty; ends in a '/'

// Turns a name that a user typed or a peer sent into a safe name for one file or folder. Long names are shortened.
std::string MakeFileName(const std::wstring& name);

}  // namespace GAME
