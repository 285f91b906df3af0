/*
 * Creates, loads and saves player characters, with one file per character name in the save folder.
 * A file holds a header and then the character's data, and loading needs both: the header supplies
 * what the blank player must know before the data is read into it. Creating and loading return
 * null on failure.
 */
#include "host/CharacterFile.h"

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/SaveManager.h"
#include "game/core/saves/SavePaths.h"
#include "game/player/Player.h"

namespace GAME::sample {
namespace {

std::string GetCharacterPath(const std::wstring& name) { return GetSaveFolder() + MakeFileName(name) + ".character"; }

// Name and controller are set before the save is read: the name locates the quest progress, and the controller holds
// the bags.
Player* CreateBlankPlayer(const std::wstring& name) {
    auto* player = ObjectManager::CreateObjectFromFile<Player>("records/creatures/hero.dbr");
    if (!player) return nullptr;
    player->SetPlayerName(name);
    player->SetIsControllingCharacter(true);
    return player;
}

}  // namespace

Player* CreateCharacter(const std::wstring& name) {
    Player* player = CreateBlankPlayer(name);
    // Only a new character gets this; a loaded one takes its state from the save.
    if (player) player->GiveInitialEquipment();
    return player;
}

Player* LoadCharacter(const std::wstring& name) {
    CheckedReader reader;
    std::wstring savedName;
    std::string classTag;
    unsigned level = 0;
    bool isMale = false, isHardcore = false;
    // Leaves the reader just behind the header, where LoadNewFormatData goes on below.
    const bool hasHeader = reader.Open(GetCharacterPath(name)) &&
                           Player::ReadNewFormatHeader(reader, savedName, isMale, classTag, level, isHardcore);

    Player* player = hasHeader ? CreateBlankPlayer(savedName) : nullptr;
    if (player) player->SetIsHardcore(isHardcore);  // only the header has it, as the name
    if (player && player->LoadNewFormatData(reader)) return player;
    // A player whose data can't be read in full is destroyed, so the caller gets either a complete
    // character or null.
    ObjectManager::DestroyObject(player);
    gEngine->Log(kLogFailure, "The character \"%s\" can't be read.", GetCharacterPath(name).c_str());
    return nullptr;
}

void SaveCharacter(const Player& player) {
    CheckedWriter writer;
    // The header must be written first, as LoadCharacter reads both from one stream in this order.
    player.WriteNewFormatHeader(writer);
    player.SaveNewFormatData(writer);
    gEngine->GetSaveManager()->Write(GetCharacterPath(player.GetPlayerName()), writer.GetData());
}

}  // namespace GAME::sample
