/*
 * Stores a player as a sequence of numbered blocks, each with a version of its own, and reads such
 * files back, older layouts included. Write and Read walk the same table, kBlocks, which pairs
 * each block's writer with its reader and fixes the order in the file. A reader receives the
 * version found in its block and must take the fields in the order in which that version stored
 * them. Quest states and conversations go through questStates once the blocks are done. The Player
 * methods at the end lead into this code and handle the separate header.
 */
#include "game/player/PlayerSave.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/data/SavedFields.h"
#include "engine/data/TriggerToken.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterTypes.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/story/ItemNote.h"
#include "game/player/PlayStats.h"
#include "game/player/PlayerParts.h"
#include "game/player/StashFiller.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

constexpr uint32_t kHeaderMark = 0x4D565248;  // "HRVM"
constexpr uint32_t kHeaderVersion = 1;
// Read refuses files outside this range. A change inside one block needs only a higher version in
// its kBlocks row and a test in its reader.
constexpr uint32_t kFileVersion = 6, kOldestFileVersion = 2;
constexpr uint32_t kFirstVersionWithId = 4;
constexpr uint32_t kFirstVersionWithQuestFiles = 5;
constexpr float kCellSize = 32;  // pixels; saves name places by cells

// The places that a character knows, which are listed for each difficulty.
constexpr auto kRespawnPoints = [](auto& places, uint32_t, auto visit) {
    // Two passes, because the file has the lists of the three difficulties first and the three
    // current points after them. Merging the loops would change the layout.
    for (auto& known : places) visit(known.respawnPoints);
    for (auto& known : places) visit(known.currentRespawnPoint);
};
constexpr auto kTeleporters = [](auto& places, uint32_t, auto visit) {
    for (auto& known : places) visit(known.teleporters);
};
constexpr auto kMarkers = [](auto& places, uint32_t, auto visit) {
    for (auto& known : places) visit(known.markers);
};
constexpr auto kShrines = [](auto& places, uint32_t version, auto visit) {
    for (auto& known : places) {
        visit(known.shrines);
        // The second list stands right behind the first of the same difficulty. Version 1 holds
        // three lists in a row; version 2 holds six, alternating between the two kinds.
        if (version >= 2) visit(known.discoveredShrines);
    }
};

template <class Settings, class Visit>
void VisitSaved(Settings& settings, Visit visit) {
    // This order is the file format for saving and loading alike, since both go through this
    // function.
    visit(settings.firstFlag, settings.value, settings.lastFlag);
    for (auto& entry : settings.entries) visit(entry.first, entry.second, entry.flag);
}

Quest2Repository& GetQuestRepository() { return *Singleton<Quest2Repository>::Get(); }

}  // namespace

// In the order of the file.
const PlayerSave::Block PlayerSave::kBlocks[] = {
    {1, 3, WriteFlags, ReadFlags},
    {2, 8, WriteProgress, ReadProgress},
    {3, 4, WriteItems, ReadItems},
    {4, 5, WriteStash, ReadStash},
    {5, 1, WritePlaces<kRespawnPoints>, ReadPlaces<kRespawnPoints>},
    {6, 1, WritePlaces<kTeleporters>, ReadPlaces<kTeleporters>},
    {7, 1, WritePlaces<kMarkers>, ReadPlaces<kMarkers>},
    {17, 2, WritePlaces<kShrines>, ReadPlaces<kShrines>, 3},
    {8, 5, WriteSkills, ReadSkills},
    {9, 0, nullptr, ReadConversations, 0, 5},
    {10, 0, nullptr, ReadTokens, 0, 4},
    {11, 0, nullptr, ReadQuests, 0, 4},
    {12, 1, WriteLore, ReadLore},
    {13, 5, WriteFactions, ReadFactions},
    {14, 4, WriteInterface, ReadInterface},
    {15, 1, WriteTutorial, ReadTutorial},
    {16, 7, WriteStatistics, ReadStatistics},
};

void PlayerSave::Write(const Player& player, CheckedWriter& writer) {
    writer.WriteUInt32(kFileVersion);
    writer.WriteBytes16(player.m_uniqueSaveId.words);
    for (const Block& block : kBlocks) {
        // Rows without a writer describe blocks that are found only in older files. New saves
        // leave them out.
        if (!block.write) continue;
        writer.BeginBlock(block.id);
        // The version belongs to the block's contents and comes first, because Read needs it
        // before it can call the block's reader.
        writer.WriteUInt32(block.version);
        block.write(player, writer);
        writer.EndBlock();
    }
    // These two go through questStates and not through `writer`, so the blocks alone don't hold a
    // character's whole progress.
    player.m_parts->questStates.SaveQuests();
    player.m_parts->questStates.SaveConversations();
}

bool PlayerSave::Read(Player& player, CheckedReader& reader) {
    const uint32_t fileVersion = reader.ReadUInt32();
    // A file newer than this code is refused before anything in the player is changed.
    if (fileVersion < kOldestFileVersion || fileVersion > kFileVersion) return false;
    if (fileVersion >= kFirstVersionWithId) {
        reader.ReadBytes16(player.m_uniqueSaveId.words);
    } else {
        // Files before version 4 have no id. The one made here is kept from the next save on.
        player.m_uniqueSaveId = UniqueId::Generate();
    }
    for (const Block& block : kBlocks) {
        // Skips blocks that a file of this version doesn't have. A file of version 2 has no shrine
        // block, which starts at 3; one of version 5 still has conversations, but no longer tokens
        // or quests, which end at 4.
        if (fileVersion < block.firstFileVersion || fileVersion > block.lastFileVersion) continue;
        if (!reader.BeginBlock(block.id)) return false;
        // The version is read as an argument, so it is consumed before the block's reader starts
        // on the contents.
        block.read(player, reader, reader.ReadUInt32());
        // A failure here or at BeginBlock leaves the player with whatever the earlier blocks have
        // set. After a false result it is only partly loaded.
        if (!reader.EndBlock(true)) return false;
    }
    if (fileVersion >= kFirstVersionWithQuestFiles) {  // a new character has no quest files yet
        player.m_parts->questStates.LoadQuests();
        player.m_parts->questStates.LoadConversations();
    }
    return true;
}

// --- The player itself -----------------------------------------------------------------------------------------------

void PlayerSave::WriteFlags(const Player& player, CheckedWriter& writer) {
    const GameInfo& game = *gEngine->GetGameInfo();
    // Two values share one byte, the challenge in the upper four bits and the difficulty in the
    // lower four: challenge 1 and difficulty 2 give 18. A character that hasn't been in a game
    // gets 0.
    const int difficulty = player.m_hasBeenInGame ? game.GetChallenge() << 4 | game.GetDifficulty() : 0;
    // Gold laid out in an open trade still belongs to the player: 500 in the purse and 200 set
    // aside are saved as 700. The trade manager serves this machine's own player, so the amount is
    // 0 for others.
    const unsigned goldInTrade = player.IsMainPlayer() ? gGameEngine->GetTradeManager()->GetGoldSetAside() : 0;
    writer.WriteBool(player.m_isInMainQuest);
    writer.WriteBool(player.m_hasBeenInGame);
    writer.WriteByte(static_cast<uint8_t>(difficulty));
    writer.WriteByte(static_cast<uint8_t>(player.m_greatestDifficultyCompleted));
    writer.WriteUInt32(player.GetCurrentMoney() + goldInTrade);
    writer.WriteByte(static_cast<uint8_t>(player.m_compassState));
    writer.WriteUInt32(static_cast<uint32_t>(player.m_lootMode));
    writer.WriteBool(player.m_skillWindowShowsHelp);
    writer.WriteBool(player.GetAlternateConfig());
    writer.WriteBool(player.m_isAlternateConfigEnabled);
    writer.WriteString(player.m_texture);
}

void PlayerSave::ReadFlags(Player& player, CheckedReader& reader, uint32_t version) {
    player.m_isInMainQuest = reader.ReadBool();
    player.m_hasBeenInGame = reader.ReadBool();
    // The byte is new in version 3. Reading it from an older block would shift all fields after
    // it, so the member keeps its value there.
    if (version >= 3) player.m_lastDifficulty = reader.ReadByte();
    // Bytes above kNoDifficulty are lowered to it, which keeps the member within the known range.
    player.m_greatestDifficultyCompleted = std::min<int>(reader.ReadByte(), Player::kNoDifficulty);
    // AddMoney adds to what is there, so the purse has to be emptied first for the saved amount to
    // replace it.
    player.SetCurrentMoney(0);
    player.AddMoney(reader.ReadUInt32());  // AddMoney applies the upper limit
    player.m_compassState = reader.ReadByte();
    if (version >= 2) player.m_lootMode = static_cast<int>(reader.ReadUInt32());
    player.m_skillWindowShowsHelp = reader.ReadBool();
    player.SetAlternateConfig(reader.ReadBool());
    player.m_isAlternateConfigEnabled = reader.ReadBool();
    player.m_texture = reader.ReadString();
}

// The save already lacks the experience that an imminent death will cost, because the character lives again after the
// load.
void PlayerSave::WriteProgress(const Player& player, CheckedWriter& writer) {
    // With 10000 points and a pending loss of 300, the file gets 9700. The living player isn't
    // changed by this.
    const unsigned debt = player.IsAboutToDie() ? player.GetExperienceToLose() : 0;
    for (const unsigned counter :
         {player.GetCharLevel(), player.GetExperiencePoints() - debt, player.GetModifierPoints(),
          player.GetSkillPoints(), player.GetDevotionPoints(), player.GetTotalDevotionPoints()})
        writer.WriteUInt32(counter);
    player.GetBio().WriteProperties(writer);
}

void PlayerSave::ReadProgress(Player& player, CheckedReader& reader, uint32_t version) {
    // Takes in the counters that WriteProgress lists. Their order there has to agree with this
    // call.
    player.GetExperienceControl().ReadProperties(reader, version);
    player.SetCharLevel(player.GetCharLevel());  // first: the stored base values override the level's formulas
    player.GetBio().ReadProperties(reader);
    // A living character is complete at this point. What follows deals with one that was saved
    // with no life left.
    if (player.GetCurrentLife() > 0) return;
    // No experience is lost here: a character that was saved dead has paid for its death already.
    if (player.IsHardcore())
        player.SetLifeState(LifeState::Dead);
    else
        player.GetBio().SetChanged(false);  // full life and mana, as after a respawn
}

void PlayerSave::WriteSkills(const Player& player, CheckedWriter& writer) {
    player.GetSkillManager().WriteProperties(writer);
}
void PlayerSave::ReadSkills(Player& player, CheckedReader& reader, uint32_t version) {
    player.GetSkillManager().ReadProperties(reader, version);
}

void PlayerSave::WriteFactions(const Player& player, CheckedWriter& writer) {
    player.GetFactionPack().WriteProperties(writer);
}
void PlayerSave::ReadFactions(Player& player, CheckedReader& reader, uint32_t version) {
    player.GetFactionPack().ReadProperties(reader, version);
}

void PlayerSave::WriteStatistics(const Player& player, CheckedWriter& writer) {
    player.GetPlayStats().WriteProperties(writer);
    // These numbers are carried along from the load to the next save, in the same order and right
    // behind the statistics.
    for (const unsigned value : player.m_parts->retainedSaveValues) writer.WriteUInt32(value);
}
void PlayerSave::ReadStatistics(Player& player, CheckedReader& reader, uint32_t version) {
    player.GetPlayStats().ReadProperties(reader, version);
    for (unsigned& value : player.m_parts->retainedSaveValues) value = reader.ReadUInt32();
}

// --- Items -----------------------------------------------------------------------------------------------------------

void PlayerSave::WriteItems(const Player& player, CheckedWriter& writer) {
    auto* controller = player.GetControllerAs<ControllerPlayer>();
    // The flag tells the reader whether any item data follows. For a player without a controller
    // the block consists of this flag alone.
    writer.WriteBool(controller != nullptr);
    if (!controller) return;
    controller->GetInventoryCtrl().WriteProperties(writer);
    controller->GetEquipmentCtrl().WriteProperties(writer);
}

void PlayerSave::ReadItems(Player& player, CheckedReader& reader, uint32_t version) {
    auto* controller = player.GetControllerAs<ControllerPlayer>();
    // A save made without a controller has nothing more in this block, so this must come before
    // the test of the controller: such a file loads even if there is none now.
    if (!reader.ReadBool()) return;
    if (!controller) {  // without a controller, the next save would lose the items
        gEngine->Log(kLogFailure, "Unable to load the items of a save: the player is not the controlling character.");
        return reader.SetFailed();
    }
    controller->GetInventoryCtrl().ReadProperties(reader, version);
    controller->GetEquipmentCtrl().ReadProperties(reader, version);
}

void PlayerSave::WriteStash(const Player& player, CheckedWriter& writer) {
    const InventorySack& stash = player.m_parts->stash;
    writer.WriteUInt32(stash.GetGridWidth());
    writer.WriteUInt32(stash.GetGridHeight());
    writer.WriteUInt32(static_cast<uint32_t>(stash.GetInventory().size()));
    for (const auto& [itemId, rect] : stash.GetInventory()) {
        ItemReplicaInfo info;
        // An id without an object still gets an entry, with default info. Skipping it would leave
        // fewer entries than the count written above.
        if (const Item* item = ObjectManager::GetObject<Item>(itemId)) item->GetItemReplicaInfo(info);
        info.WriteProperties(writer);
        // Pixels become cells: 64 pixels are stored as 2, and ReadStash multiplies by 32 to get 64
        // again.
        writer.WriteFloat(rect.x / kCellSize);
        writer.WriteFloat(rect.y / kCellSize);
    }
}

void PlayerSave::ReadStash(Player& player, CheckedReader& reader, uint32_t version) {
    constexpr size_t kSmallestEntry = 40;
    constexpr uint32_t kFirstVersionWithStacks = 5;  // in the items' own records
    const uint32_t width = reader.ReadUInt32(), height = reader.ReadUInt32();
    const uint32_t count = reader.ReadCount(kSmallestEntry);
    // Checked before the grid is resized and the loop starts, so sizes beyond the limits don't
    // touch the stash.
    if (std::max(width, height) > StashFiller::kMostCells || count > StashFiller::kMostEntries) {
        gEngine->Log(kLogInvalid, "Unable to load a stash of %u x %u cells with %u items.", width, height, count);
        return reader.SetFailed();
    }
    // A size of 0 in either direction leaves the stash with the grid it has.
    if (width != 0 && height != 0) player.m_parts->stash.SetGridSize(width, height);

    // The filler works directly on the player's stash and its list of unplaced items, so there is
    // nothing to copy back afterwards.
    StashFiller filler(player.m_parts->stash, player.m_parts->unplacedItems);
    for (uint32_t i = 0; i < count; ++i) {
        // Blocks before version 5 have this extra number in front of each item, and it must be
        // consumed before the item's own fields. From version 5 on it isn't there, and 0 is
        // passed.
        const uint32_t added = version < kFirstVersionWithStacks ? reader.ReadUInt32() : 0;
        ItemReplicaInfo info;
        info.ReadProperties(reader, version);
        const float x = reader.ReadFloat(), y = reader.ReadFloat();
        // An entry that was cut off holds unreliable values and isn't added. The entries before it
        // stay, and Finish still runs for them.
        if (reader.HasFailed()) break;
        filler.AddEntry(info, {x * kCellSize, y * kCellSize}, added);
    }
    filler.Finish();
}

// --- Places and lore -------------------------------------------------------------------------------------------------

template <auto VisitPlaces>
void PlayerSave::WritePlaces(const Player& player, CheckedWriter& writer) {
    // The highest possible number passes each version test in the visitors, so a save contains all
    // the lists.
    constexpr uint32_t kNewest = ~0u;
    VisitPlaces(player.m_parts->places, kNewest, SaveTo(writer));
}
template <auto VisitPlaces>
void PlayerSave::ReadPlaces(Player& player, CheckedReader& reader, uint32_t version) {
    // Runs the same visitor as WritePlaces, but with the version from the file, so lists that are
    // newer than the block aren't looked for.
    VisitPlaces(player.m_parts->places, version, LoadFrom(reader));
}

void PlayerSave::WriteLore(const Player& player, CheckedWriter& writer) {
    // The living notes are collected first because the count precedes the names. Of five ids with
    // one object gone, the file gets the count 4 and four names.
    std::vector<const ItemNote*> notes;
    for (const unsigned noteId : player.GetLoreCodex()) {
        if (const auto* note = ObjectManager::GetObject<ItemNote>(noteId)) notes.push_back(note);
    }
    writer.WriteUInt32(static_cast<uint32_t>(notes.size()));
    for (const ItemNote* note : notes) writer.WriteString(note->GetObjectName());
}
void PlayerSave::ReadLore(Player& player, CheckedReader& reader, uint32_t) {
    // The file holds record names, so each note is created anew and enters the codex under a new
    // object id. AddItemToLoreCodex ignores a null note.
    for (uint32_t count = reader.ReadCount(sizeof(uint32_t)); count > 0; --count)
        player.AddItemToLoreCodex(ObjectManager::CreateObjectFromFile<ItemNote>(reader.ReadString()));
}

// --- The interface ---------------------------------------------------------------------------------------------------

void PlayerSave::WriteInterface(const Player& player, CheckedWriter& writer) {
    PlayerSave_UISetting settings;
    player.GetUISettings(settings);
    settings.WriteProperties(writer);
    player.GetPlayerHotSlotCtrl().WriteProperties(writer);
    // The distance at the time of saving comes back as the default zoom after a load.
    writer.WriteFloat(gGameEngine->GetCamera()->GetCameraDistance());
}
void PlayerSave::ReadInterface(Player& player, CheckedReader& reader, uint32_t version) {
    PlayerSave_UISetting settings;
    settings.ReadProperties(reader);
    player.RestoreUISettings(settings);
    player.GetPlayerHotSlotCtrl().ReadProperties(reader, version);
    // Version 1 ends before this field, so 0 stands in for it.
    const float zoom = version >= 2 ? reader.ReadFloat() : 0;
    // An infinite value or NaN from the file would spoil later camera arithmetic, so it is
    // replaced by 0 as well.
    player.m_defaultCameraZoom = std::isfinite(zoom) ? zoom : 0;
}

void PlayerSave::WriteTutorial(const Player&, CheckedWriter& writer) {
    // The unlocked pages belong to the game and not to the player object, which is why the player
    // parameter has no name here.
    const std::vector<unsigned>& pages = gGameEngine->GetUnlockedTutorialPages();
    writer.WriteUInt32(static_cast<uint32_t>(pages.size()));
    for (const unsigned page : pages) writer.WriteUInt32(page);
}
void PlayerSave::ReadTutorial(Player&, CheckedReader& reader, uint32_t) {
    // Without the reset, pages unlocked by a character loaded earlier would remain and end up in
    // this one's next save.
    gGameEngine->ResetTutorialState();
    for (uint32_t count = reader.ReadCount(sizeof(uint32_t)); count > 0; --count)
        gGameEngine->UnlockTutorialPage(reader.ReadUInt32(), false);
}

void PlayerSave_UISetting::WriteProperties(CheckedWriter& writer) const { VisitSaved(*this, SaveTo(writer)); }
void PlayerSave_UISetting::ReadProperties(CheckedReader& reader) { VisitSaved(*this, LoadFrom(reader)); }

// --- Blocks that only older files have -------------------------------------------------------------------------------

void PlayerSave::ReadConversations(Player& player, CheckedReader& reader, uint32_t) {
    player.GetConversationStore().ReadProperties(reader);
}

// Version 1 has tokens for one difficulty only.
void PlayerSave::ReadTokens(Player& player, CheckedReader& reader, uint32_t version) {
    // The single list of version 1 goes to difficulty 0. Later versions have one list for each of
    // the three.
    const size_t numLists = version >= 2 ? player.m_parts->places.size() : 1;
    for (size_t i = 0; i < numLists; ++i) {
        std::vector<TriggerToken>& tokens = player.m_parts->places[i].tokens;
        for (uint32_t count = reader.ReadCount(sizeof(uint32_t)); count > 0; --count) {
            TriggerToken token;
            token.ReadProperties(reader);
            // Duplicates are dropped, so each token is held once, as BestowToken ensures during
            // play. Adding directly to the list avoids the events and save requests that
            // BestowToken would cause in the middle of a load.
            if (std::ranges::find(tokens, token) == tokens.end()) tokens.push_back(token);
        }
    }
}

void PlayerSave::ReadQuests(Player&, CheckedReader& reader, uint32_t version) {
    // Quests of old files go into the game's one repository, so the player parameter isn't needed.
    GetQuestRepository().ReadProperties(reader, version);
}

// --- The save operations of Player -----------------------------------------------------------------------------------

void Player::SaveNewFormatData(CheckedWriter& writer) const { PlayerSave::Write(*this, writer); }
bool Player::LoadNewFormatData(CheckedReader& reader) { return PlayerSave::Read(*this, reader); }

void Player::WriteNewFormatHeader(CheckedWriter& writer) const {
    writer.WriteUInt32(kHeaderMark);
    writer.WriteUInt32(kHeaderVersion);
    writer.WriteWString(m_name);
    writer.WriteBool(GetGender() == Character_Gender::Male);
    writer.WriteString(GetClassTag());
    writer.WriteUInt32(GetCharLevel());
    writer.WriteBool(m_isHardcore);
    // Comes last, after all the fields it has to cover. ReadNewFormatHeader compares it with its
    // own.
    writer.WriteCheckValue();
}

bool Player::ReadNewFormatHeader(CheckedReader& reader, std::wstring& name, bool& isMale, std::string& classTag,
                                 unsigned& level, bool& isHardcore) {
    // The mark is read first, and the version only if the mark fits. Versions above 1 are accepted
    // too, so a later header must keep these fields and the check value in the same places.
    if (reader.ReadUInt32() != kHeaderMark || reader.ReadUInt32() < kHeaderVersion) return false;
    name = reader.ReadWString();
    isMale = reader.ReadBool();
    classTag = reader.ReadString();
    level = reader.ReadUInt32();
    isHardcore = reader.ReadBool();
    // Taken when exactly the header's fields have been read, the same point at which the writer
    // stored its value.
    const uint32_t checkValue = reader.GetCheckValue();
    // The output parameters are already filled when this fails, so callers may use them only after
    // a true result.
    return reader.ReadUInt32() == checkValue && !reader.HasFailed();
}

void Player::GetUISettings(PlayerSave_UISetting& settings) const { settings = {}; }
void Player::RestoreUISettings(const PlayerSave_UISetting& settings) {
    // A player without an interface ignores the settings, but ReadInterface has still read them,
    // which keeps the fields behind them in step.
    if (m_interface) m_interface->RestoreUISettings(settings);
}

}  // namespace GAME
