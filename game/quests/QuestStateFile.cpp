/*
 * Writes and reads a character's quest states and heard conversations as two separate files. Both
 * start with the same kind of head, a magic number, a format version and the owner's id, followed
 * by numbered blocks that must be read in the order they were written. Regular saves go to the
 * save manager as jobs and regular loads put a rejected file aside, while SaveToFile and
 * LoadFromFile work directly on a given path. Reading restores straight into the player and the
 * quest repository, so a failure midway leaves the earlier part in place.
 */
#include "game/quests/QuestStateFile.h"

#include <filesystem>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/SaveManager.h"
#include "engine/data/TriggerToken.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/Quest2Repository.h"

namespace GAME {
namespace {

constexpr unsigned kQuestStateMagic = 0x58545351;         // "QSTX"
constexpr unsigned kConversationStateMagic = 0x58564E43;  // "CNVX"
// ReadHead accepts this exact value alone, so raising it makes existing files count as rejected.
// The versions of the blocks can change without that.
constexpr unsigned kStateFileVersion = 0;

// Blocks, and the versions of what they hold. The character saves of old versions have them too.
constexpr unsigned kConversationsBlock = 9, kConversationsVersion = 1;
constexpr unsigned kTokensBlock = 10, kTokensVersion = 2;
constexpr unsigned kQuestsBlock = 11, kQuestsVersion = 3;

void SaveStateFile(const std::string& path, const CheckedWriter& writer) {
    const auto data = writer.GetData();
    gEngine->GetSaveManager()->AddJob(path, data.data(), data.size(), gGameEngine->GetCloudStorage(),
                                      gEngine->GetAtomicCommit());
}

// An existing file that is rejected is put aside, so that the next save doesn't overwrite it.
bool LoadStateFile(const std::string& path, auto read) {
    std::vector<std::byte> data;
    CheckedReader reader;
    // The steps depend on each other and stop at the first failure: the bytes are fetched, opened
    // as a stream, then handed to the caller's function, which checks the head and restores the
    // contents.
    if (gEngine->GetSaveManager()->DirectRead(path, data, /*ignored=*/true, gGameEngine->GetCloudStorage()) &&
        reader.OpenMemory(data.data(), data.size()) && read(reader)) {
        return true;
    }
    // A missing file, as for a new character, just gives false. The error_code overload keeps a
    // failing file system query from throwing.
    if (std::error_code error; std::filesystem::exists(path, error)) SaveManager::PutAside(path);
    return false;
}

}  // namespace

std::string QuestStateFile::GetQuestFileName() const {
    // The name is appended as it is, so the folder must end with a separator.
    return gGameEngine->GetFullSaveFolder(&m_player) + "quests.vlq";
}

std::string QuestStateFile::GetConversationFileName() const {
    return gGameEngine->GetFullSaveFolder(&m_player) + "conversations.vlq";
}

void QuestStateFile::SaveQuests() const {
    CheckedWriter writer;
    WriteQuestStates(writer);
    SaveStateFile(GetQuestFileName(), writer);
}

void QuestStateFile::SaveConversations() const {
    CheckedWriter writer;
    WriteConversationStates(writer);
    SaveStateFile(GetConversationFileName(), writer);
}

bool QuestStateFile::LoadQuests() {
    return LoadStateFile(GetQuestFileName(), [this](CheckedReader& reader) { return ReadQuestStates(reader); });
}

bool QuestStateFile::LoadConversations() {
    return LoadStateFile(GetConversationFileName(),
                         [this](CheckedReader& reader) { return ReadConversationStates(reader); });
}

bool QuestStateFile::SaveToFile(const char* path) const {
    CheckedWriter writer;
    WriteQuestStates(writer);
    const auto data = writer.GetData();
    // Unlike SaveQuests, this writes at once instead of adding a job, so the result can be
    // returned to the caller.
    return gEngine->GetSaveManager()->DirectWrite(path, data.data(), data.size(), false, gEngine->GetAtomicCommit());
}

bool QuestStateFile::LoadFromFile(const char* path) {
    CheckedReader reader;
    // A rejected file stays where it is; only LoadStateFile puts files aside.
    return reader.Open(path) && ReadQuestStates(reader);
}

// --- The streams ----------------------------------------------------------------------------------------------------

void QuestStateFile::WriteHead(CheckedWriter& writer, unsigned magic) const {
    writer.WriteUInt32(magic);
    writer.WriteUInt32(kStateFileVersion);
    writer.WriteBytes16(m_player.GetUniqueSaveId().words);
}

bool QuestStateFile::ReadHead(CheckedReader& reader, unsigned magic) const {
    // The order matches WriteHead. Each read moves the stream on, so a field added to one method
    // must be added to the other at the same place.
    if (reader.ReadUInt32() != magic || reader.ReadUInt32() != kStateFileVersion) return false;
    UniqueId owner;
    reader.ReadBytes16(owner.words);
    // A file copied from another character's folder fails here, before any of its contents are
    // restored.
    return owner == m_player.GetUniqueSaveId();
}

// ReadQuestStates expects the tokens block before the quests block, so the two can't change places
// in one method alone.
void QuestStateFile::WriteQuestStates(CheckedWriter& writer) const {
    WriteHead(writer, kQuestStateMagic);
    writer.BeginBlock(kTokensBlock);
    writer.WriteUInt32(kTokensVersion);
    writer.WriteUInt32(static_cast<unsigned>(m_player.GetTokens().size()));
    for (const TriggerToken& token : m_player.GetTokens()) token.WriteProperties(writer);
    writer.EndBlock();

    writer.BeginBlock(kQuestsBlock);
    writer.WriteUInt32(kQuestsVersion);
    Singleton<Quest2Repository>::Get()->WriteProperties(writer);
    writer.EndBlock();
}

bool QuestStateFile::ReadQuestStates(CheckedReader& reader) {
    if (!ReadHead(reader, kQuestStateMagic) || !reader.BeginBlock(kTokensBlock)) return false;
    // The value isn't used, but it has to be read to get to the count behind it.
    reader.ReadUInt32();  // version
    const unsigned numTokens = reader.ReadUInt32();
    for (unsigned i = 0; i < numTokens; ++i) {
        TriggerToken token;
        token.ReadProperties(reader);
        // Checked before the token is handed over, so one that was cut off isn't restored. It also
        // ends the loop early if a damaged count promises more tokens than the block holds.
        if (reader.HasFailed()) break;
        m_player.RestoreToken(token);
    }
    // If the tokens block can't be closed, the quests aren't touched, though the tokens read so
    // far stay with the player.
    if (!reader.EndBlock(true) || !reader.BeginBlock(kQuestsBlock)) return false;
    // Unlike the version of the tokens, this one is passed on, so that the repository can read
    // older layouts.
    const unsigned version = reader.ReadUInt32();
    Singleton<Quest2Repository>::Get()->ReadProperties(reader, version);
    return reader.EndBlock(true);
}

void QuestStateFile::WriteConversationStates(CheckedWriter& writer) const {
    WriteHead(writer, kConversationStateMagic);
    writer.BeginBlock(kConversationsBlock);
    writer.WriteUInt32(kConversationsVersion);
    m_player.GetConversationStore().WriteProperties(writer);
    writer.EndBlock();
}

bool QuestStateFile::ReadConversationStates(CheckedReader& reader) {
    // The magic number differs from that of the quest file, so one file put in place of the other
    // is rejected.
    if (!ReadHead(reader, kConversationStateMagic) || !reader.BeginBlock(kConversationsBlock)) return false;
    reader.ReadUInt32();  // version
    m_player.GetConversationStore().ReadProperties(reader);
    return reader.EndBlock(true);
}

}  // namespace GAME
