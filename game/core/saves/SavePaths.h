#pragma once

#include <string>

namespace GAME {

class Player;

// Where the game's own files lie, below the documents folder of whoever plays.
std::string GetSaveFolder();  // ends in a '/'
std::string GetSharedSaveFile(const std::string& name, bool isHardcore);
std::string GetPlayerSaveFolder(const Player&,
                                bool isCustomWorld);  // for the present world and difficulty; ends in a '/'

// A name that somebody typed, or a peer sent, as the name of one file or folder. One that is too long is cut.
std::string MakeFileName(const std::wstring& name);

}  // namespace GAME
