/*
 * Builds the paths of save folders and files from the user folder, the world, the difficulty and
 * the player's name. Names of players and worlds pass through MakeFileName, which encodes them so
 * that they can't add path separators or dots.
 */
#include "game/core/saves/SavePaths.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/FileSystem.h"
#include "engine/data/Text.h"
#include "engine/world/World.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

constexpr const char* kDifficultyFolders[] = {"Normal", "Elite", "Ultimate"};

bool IsPlain(char character) {
    return (character >= '0' && character <= '9') ||
           (ToLowerAscii(character) >= 'a' && ToLowerAscii(character) <= 'z') || character == ' ' || character == '-' ||
           character == '_';
}

// In bytes: file systems allow 255, and a save is written under a name with this ending first.
constexpr size_t kLongestFileName = 255 - std::string_view(".character.new").size();

// An unshortened name never contains '~', and the hash distinguishes names with the same beginning.
std::string Shorten(const std::string& fileName) {
    // A shortened name has 200 + 9 = 209 bytes, well below the limit of 241. The buffer holds '~',
    // eight hex digits and the terminator.
    constexpr size_t kKept = 200;
    char hash[10];
    std::snprintf(hash, sizeof hash, "~%08X", HashString(fileName));
    return fileName.substr(0, kKept) + hash;
}

}  // namespace

std::string GetSaveFolder() { return gEngine->GetFileSystem()->GetUserFolder() + "/My Games/Veldmoor/save/"; }

std::string GetSharedSaveFile(const std::string& name, bool isHardcore) {
    return GetSaveFolder() + name + (isHardcore ? ".gsh" : ".gst");
}

std::string GetPlayerSaveFolder(const Player& player, bool isCustomWorld) {
    // Drops the folder and the extension, so "maps/world001.map" gives "world001".
    const std::string world = std::filesystem::path(gEngine->GetWorld()->GetName()).stem().string();
    const int difficulty = std::clamp(gEngine->GetGameInfo()->GetDifficulty(), 0, 2);
    return GetSaveFolder() + (isCustomWorld ? "user/" : "main/") + MakeFileName(player.GetPlayerName()) + '/' +
           MakeFileName(FromUtf8(world)) + '/' + kDifficultyFolders[difficulty] + '/';
}

std::string MakeFileName(const std::wstring& name) {
    // No other name gives a lone '%', because an encoded byte always has two digits after it.
    if (name.empty()) return "%";
    std::string fileName;
    for (const char character : ToUtf8(name)) {
        char code[4];
        // Works on UTF-8 bytes: 'é' becomes "%C3%A9" and ".." becomes "%2E%2E". Without the cast,
        // a negative char would be sign-extended and give too many digits.
        std::snprintf(code, sizeof code, "%%%02X", static_cast<unsigned char>(character));
        if (IsPlain(character))
            fileName += character;
        else
            fileName += code;
    }
    // Encoding triples a byte, so 80 encoded bytes (240) still fit, but 81 (243) are shortened.
    return fileName.size() > kLongestFileName ? Shorten(fileName) : fileName;
}

}  // namespace GAME
