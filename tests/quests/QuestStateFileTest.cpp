/*
 * Checks how a player's quests, tokens and used speeches get to files and back, and what becomes
 * of files that are damaged or belong to another character. Some tests go through the save folder,
 * where quests.vlq and conversations.vlq lie beside the player's own data, while others write to
 * memory and change bytes there. Quest progress lives in the shared quests object and not in the
 * player, so a test must call Reset and Load between saving and loading, or it would find the old
 * progress still in place.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/data/TriggerToken.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/QuestStateFile.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kFeud[] = "quests/feud.qst";

class QuestStateFileTest : public QuestTest {
protected:
    QuestStateFileTest()
        : QuestTest({{kFeud, QuestFile(9, kOnce,
                                       {Task(1, {.objectives = {Objective(1, {WantsToken("truce")})}}),
                                        Task(2, {.objectives = {Objective(1, {WantsToken("truce")})}})})}}) {}

    // Of one name, so that all of them keep their saves in one folder.
    Player& SpawnIda() {
        Player& player = SpawnMainPlayer();
        player.SetPlayerName(L"Ida");
        return player;
    }
    // For a player who starts from nothing. One who is about to load a save is made by SpawnIda
    // instead and takes the identity from that save.
    Player& SpawnNewIda() {
        Player& player = SpawnIda();
        player.GiveInitialEquipment();  // and an identity
        return player;
    }
    static std::vector<std::string> GetTokens(const Player& player) {
        std::vector<std::string> names;
        for (const TriggerToken& token : player.GetTokens()) names.push_back(token.GetName());
        return names;
    }
};

// A stranger and a copy of the saved player use the same folder one after the other. The stranger
// must get nothing from the files, and the copy everything.
TEST_F(QuestStateFileTest, KeepsQuestsTokensAndSpeeches) {
    Player& player = SpawnNewIda();
    player.BestowToken(TriggerToken("feud"));
    player.GetConversationStore().RegisterConversation(5, {});
    player.GetConversationStore().AddSpeechToConversations(5, 3);
    Begin(kFeud, 1);
    CheckedWriter save;
    player.SaveNewFormatData(save);
    // Forgets the progress in memory, so that whatever is found in progress below has come from
    // the file.
    quests.Reset();
    quests.Load();

    Player& stranger = SpawnNewIda();
    EXPECT_FALSE(stranger.GetQuestStateFile().LoadQuests()) << "another character's";
    EXPECT_FALSE(stranger.GetQuestStateFile().LoadConversations());
    EXPECT_THAT(GetTokens(stranger), IsEmpty());
    EXPECT_TRUE(GetTask(kFeud, 1).IsAvailable());
    // Refusing the files has moved them aside under names ending in ".bad". They are put back for
    // their owner, whose load would otherwise find nothing.
    for (const char* name : {"quests.vlq", "conversations.vlq"}) {
        const std::string path = gGameEngine->GetFullSaveFolder(&stranger) + name;
        std::filesystem::rename(path + ".bad", path);
    }

    Player& copy = SpawnIda();
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(save.GetData().data(), save.GetData().size()));
    ASSERT_TRUE(copy.LoadNewFormatData(reader));
    EXPECT_THAT(GetTokens(copy), ElementsAre("feud"));
    EXPECT_TRUE(copy.GetConversationStore().IsSpeechUsed(5, 3));
    EXPECT_TRUE(GetTask(kFeud, 1).InProgress(false));
}

TEST_F(QuestStateFileTest, ADamagedFileOutlivesTheNextSave) {
    Player& player = SpawnNewIda();
    player.SetPlayerName(std::wstring(29, L'\u9F8D'));  // too long for the name of a folder
    QuestStateFile& file = player.GetQuestStateFile();
    world.ClearLogs();
    EXPECT_FALSE(file.LoadQuests());
    file.SaveQuests();
    EXPECT_TRUE(file.LoadQuests());
    EXPECT_THAT(world.GetLog(), IsEmpty()) << "a missing file is no fault";

    const std::string path = gGameEngine->GetFullSaveFolder(&player) + "quests.vlq";
    // Opening for both reading and writing keeps the rest of the file. Only bytes 4 to 7 are
    // overwritten, so the size stays the same, which the comparison at the end relies on.
    std::fstream(path, std::ios::in | std::ios::out | std::ios::binary).seekp(4).write("????", 4);
    EXPECT_FALSE(file.LoadQuests());
    file.SaveQuests();
    EXPECT_EQ(world.CountLogged("quests.vlq.bad"), 1);
    // The damaged file was kept whole under its new name. The fresh one has the same length
    // because the player's state hasn't changed between the two saves.
    EXPECT_EQ(std::filesystem::file_size(path + ".bad"), std::filesystem::file_size(path));
}

TEST_F(QuestStateFileTest, WhatCameBeforeTheDamageCounts) {
    Player& player = SpawnIda();
    player.BestowToken(TriggerToken("feud"));
    CheckedWriter writer;
    player.GetQuestStateFile().WriteQuestStates(writer);
    std::vector<std::byte> save(writer.GetData().begin(), writer.GetData().end());
    // Changing a single bit of the last byte leaves the tokens, which come earlier, intact.
    // Reading must report failure and still hand over those tokens.
    save.back() ^= std::byte{1};  // of the quests' check value
    Player& copy = SpawnIda();
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(save.data(), save.size()));
    EXPECT_FALSE(copy.GetQuestStateFile().ReadQuestStates(reader));
    EXPECT_THAT(GetTokens(copy), ElementsAre("feud"));
    // Each shorter length, down to four bytes, must still open and then fail to read, so a save
    // that ends too early is never taken for a complete one.
    for (size_t size = 4; size < save.size(); ++size) {
        ASSERT_TRUE(reader.OpenMemory(save.data(), size));
        EXPECT_FALSE(copy.GetQuestStateFile().ReadQuestStates(reader)) << size;
    }
}

TEST_F(QuestStateFileTest, NoChangedBitReachesAQuest) {
    QuestStateFile& file = SpawnIda().GetQuestStateFile();
    Begin(kFeud, 1);
    CheckedWriter writer;
    file.WriteQuestStates(writer);
    quests.Reset();
    quests.Load();
    // One bit is changed in each byte in turn. Either opening or reading may notice it, but no
    // quest may have started by then. The quests are not reset within the loop, so ASSERT stops at
    // the first place that lets one through, before later places can fail because of it.
    for (size_t place = 0; place < writer.GetData().size(); ++place) {
        std::vector<std::byte> save(writer.GetData().begin(), writer.GetData().end());
        save[place] ^= std::byte{2};
        CheckedReader reader;
        EXPECT_FALSE(reader.OpenMemory(save.data(), save.size()) && file.ReadQuestStates(reader)) << place;
        ASSERT_FALSE(quests.GetQuest(kFeud)->IsStarted()) << place;
    }
}

TEST_F(QuestStateFileTest, ReportsWhatItCannotWriteOrRead) {
    Player& player = SpawnIda();
    const std::string path = world.GetUserFolder() + "/copy.vlq";
    // The file doesn't exist until the successful save below, so this first load has to fail.
    EXPECT_FALSE(player.LoadQuestStatesFromFile(path));
    EXPECT_FALSE(player.SaveQuestStatesToFile("/proc/none/copy.vlq"));
    EXPECT_TRUE(player.SaveQuestStatesToFile(path));
    EXPECT_TRUE(player.LoadQuestStatesFromFile(path));
    // The two failures above were wanted, so whatever they logged is dropped.
    world.ClearLogs();
}

}  // namespace
}  // namespace GAME
