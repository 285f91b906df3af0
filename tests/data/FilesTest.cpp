/*
 * Tests the way from file names to loaded data, and the way back to disk. The first fixture writes
 * a small data folder with sound and broken files and checks which names are accepted, how errors
 * are logged and how loaded data is shared. The second one checks that a save replaces its file
 * completely or not at all, alone or in a batch, even if the process dies while writing.
 */
#include <gmock/gmock.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "engine/core/Engine.h"
#include "engine/data/FileSystem.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Resource.h"
#include "engine/data/SaveManager.h"
#include "tests/TestWorld.h"

namespace GAME {

namespace fs = std::filesystem;
using testing::ElementsAre;

class FilesTest : public testing::Test {
protected:
    // outside.dbr lies next to the data folder, so the tests can try to reach a file that really
    // exists. Each of the broken text files also has a good line, which shows how much of a file
    // an error costs.
    FilesTest() {
        Write("outside.dbr", "life = 1");
        Write("data/records/Goblin.dbr", "life = 50");
        Write("data/records/broken.dbr", "life = ");
        Write("data/texts/english/b.toml", "tagSword = \"Sword\"\ntagAge = 5");
        Write("data/texts/english/a.toml", "tagShield = \"Shield\"\ntagBow = ");
        Write("data/talk.cnv", "abc");
    }
    ~FilesTest() override { fs::remove_all(m_folder); }

    // Creates the folders of the path first, since an ofstream doesn't, and closes the file before
    // it returns.
    void Write(const std::string& name, const std::string& text) {
        fs::create_directories((m_folder / name).parent_path());
        std::ofstream(m_folder / name) << text;
    }

    // In a folder of its own, since the tests of a program may run side by side.
    const fs::path m_folder = fs::path(testing::TempDir()) / ("files-" + std::to_string(getpid()));
    // Has to stay below m_folder: members are initialised in the order of their declaration, and
    // this one is built from the other.
    const std::string m_dataFolder = (m_folder / "data").string();
};

TEST_F(FilesTest, OnlyNamesInsideTheDataFolderNameFiles) {
    TestWorld world({.dataFolder = m_dataFolder});
    EXPECT_EQ(ObjectManager::GetLoadTable("records/goblin.dbr").GetInt("life"), 50);
    // Case and the kind of slash make no difference. The pointers are equal, so both names lead to
    // one table and not to two copies.
    EXPECT_EQ(ObjectManager::LoadTableFile("RECORDS\\Goblin.dbr"), ObjectManager::LoadTableFile("records/goblin.dbr"));
    // Some of these would lead to a real file if they were simply appended to the folder or handed
    // to the system. The path through ".." is refused even where it ends inside the folder. The
    // last name is 19 characters long with its closing zero, and a C function would stop at the
    // zero and open goblin.dbr.
    const std::string names[] = {"",
                                 "records",
                                 "../outside.dbr",
                                 "records/../../outside.dbr",
                                 "records/../records/goblin.dbr",
                                 "/records/goblin.dbr",
                                 "C:/records/goblin.dbr",
                                 m_dataFolder + "/records/goblin.dbr",
                                 std::string("records/goblin.dbr\0", 19)};
    for (const std::string& name : names) {
        EXPECT_EQ(ObjectManager::LoadTableFile(name), nullptr) << name;
        EXPECT_EQ(gEngine->GetFileSystem()->Open(name), nullptr) << name;
        // GetLoadTable returns a reference even for a name it can't load, and that table then has
        // no keys.
        EXPECT_FALSE(ObjectManager::GetLoadTable(name).HasKey("life")) << name;
    }
}

TEST_F(FilesTest, BrokenRecordIsNamedOnce) {
    TestWorld world({.dataFolder = m_dataFolder});
    // The failure is remembered, so asking again for a broken record gives null without another
    // message.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(ObjectManager::LoadTableFile("records/broken.dbr"), nullptr);
    EXPECT_EQ(world.CountLogged("records/broken.dbr:1: "), 1);
}

TEST_F(FilesTest, FilesAreListedByFolderAndEnding) {
    const FileSystem files(m_dataFolder, "");
    EXPECT_THAT(files.GetFiles("texts/english", ".toml"), ElementsAre("texts/english/a.toml", "texts/english/b.toml"));
    // "text" is only the beginning of a folder's name. Comparing the start of the paths without
    // the slash would find the files in "texts".
    EXPECT_THAT(files.GetFiles("text", ".toml"), ElementsAre());
}

// An error of syntax costs the whole file: tagShield stands on a good line of a.toml and is still
// missing, so its tag is shown in place of a text. A value of the wrong type costs only itself, as
// tagSword in b.toml shows. The repeated tag is reported for c.toml, the later of the two files.
TEST_F(FilesTest, BrokenTextsLeaveTheOthersWhole) {
    Write("data/texts/english/c.toml", "tagSword = \"Sword\"");
    TestWorld world({.dataFolder = m_dataFolder});
    LocalizationManager& texts = LocalizationManager::Instance();
    texts.Load(*gEngine->GetFileSystem(), Language::English);
    EXPECT_EQ(texts.Localize("tagSword"), L"Sword");
    EXPECT_EQ(texts.Localize("tagShield"), L"tagShield");
    EXPECT_EQ(world.CountLogged("texts/english/a.toml:2: "), 1);
    EXPECT_TRUE(world.HasLogged("texts/english/b.toml:2: \"tagAge\" is no text."));
    EXPECT_TRUE(world.HasLogged("texts/english/c.toml:1: \"tagSword\" has a text in another file, too."));
}

TEST_F(FilesTest, ResourcesAreSharedUntilTheirLastUserIsGone) {
    TestWorld world({.dataFolder = m_dataFolder});
    ResourceManager<ConversationResource>& resources = *gEngine->GetConversationResources();
    ConversationResource* talk = resources.LoadResource("talk.cnv");
    ASSERT_NE(talk, nullptr);
    EXPECT_EQ(resources.LoadResource("TALK.cnv"), talk);
    // Two loads mean two users, so after this first unload the data must still be there. The
    // second unload is the last one, and talk may not be used after it.
    resources.UnloadResource(talk);
    EXPECT_EQ(std::string(static_cast<const char*>(talk->GetData()), talk->GetDataSize()), "abc");
    EXPECT_EQ(talk->GetHash(), ComputeMD5("abc", 3));
    resources.UnloadResource(talk);
    resources.UnloadResource(nullptr);
    EXPECT_EQ(resources.LoadResource(""), nullptr);
    EXPECT_EQ(resources.LoadResource("missing.cnv"), nullptr);
}

class SaveManagerTest : public testing::Test {
protected:
    // Goes through DirectWrite, so within a SaveBatch a true result doesn't mean that the file has
    // changed yet.
    bool Save(const std::string& text) { return m_saves.DirectWrite(m_path, text.data(), text.size(), false, true); }
    // Returns a word of its own for a failed read, which keeps a missing file apart from an empty
    // one.
    std::string Read() {
        std::vector<std::byte> data;
        return m_saves.DirectRead(m_path, data, false, false)
                   ? std::string(reinterpret_cast<const char*>(data.data()), data.size())
                   : "unreadable";
    }

    // Lowers the largest file size the process may write, so that the system sends SIGXFSZ when a
    // write reaches that byte. The default action then kills the process, without a core file. The
    // limits stay in force for the rest of the process, so this may only be called in the child
    // that EXPECT_EXIT starts.
    void DieAtByte(rlim_t byte, const std::string& text) {
        const rlimit noCore{}, limit{byte, byte};
        setrlimit(RLIMIT_CORE, &noCore);
        setrlimit(RLIMIT_FSIZE, &limit);
        std::signal(SIGXFSZ, SIG_DFL);
        Save(text);
    }

    TestWorld m_world;
    SaveManager m_saves;
    const std::string m_path = m_world.GetUserFolder() + "/main/hero/player.gdc";
};

TEST_F(SaveManagerTest, ReadsWhatWasWritten) {
    EXPECT_EQ(Read(), "unreadable");
    EXPECT_TRUE(Save("old and long"));
    EXPECT_EQ(Read(), "old and long");
    // "new" is shorter than the text before it, so a file that was overwritten without being cut
    // would still end in the old text. The read follows at once and must already see the job's
    // result.
    m_saves.AddJob(m_path, "new", 3, false, true);
    EXPECT_EQ(Read(), "new");
    EXPECT_TRUE(Save(""));
    EXPECT_EQ(Read(), "");
}

TEST_F(SaveManagerTest, FilesOfABatchChangeTogether) {
    const std::string other = m_world.GetUserFolder() + "/stash.gst";
    Save("old");
    {
        // The batch lasts until the end of the scope. Until then reads give the old contents and
        // new files don't exist; after it the last text given for each path counts.
        const SaveBatch batch(m_saves);
        EXPECT_TRUE(Save("newer"));
        EXPECT_TRUE(Save("new"));
        EXPECT_TRUE(m_saves.DirectWrite(other, "x", 1, false, true));
        EXPECT_EQ(Read(), "old");
        EXPECT_FALSE(std::filesystem::exists(other));
    }
    EXPECT_EQ(Read(), "new");
    EXPECT_TRUE(std::filesystem::exists(other));
    {
        const SaveBatch batch(m_saves);
        Save("newest");
        // Equal to what is on disk, but not superfluous: if this save were dropped for that
        // reason, "newest" would be left as the last one and would win.
        Save("new");  // as it was before the batch
    }
    EXPECT_EQ(Read(), "new");
}

TEST_F(SaveManagerTest, FailedSaveIsLogged) {
    // The path is now a file, so nothing can be created below it and the next write has to fail.
    ASSERT_TRUE(Save("a file, not a folder"));
    const std::string below = m_path + "/more";
    EXPECT_FALSE(m_saves.DirectWrite(below, "x", 1, false, true));
    EXPECT_TRUE(m_world.HasLogged("Unable to save \"" + below + "\": "));
    m_world.ClearLogs();
}

// The process is killed in the middle of a write: the old file is there, and the next save works.
TEST_F(SaveManagerTest, InterruptedSaveLeavesTheOldFile) {
    const std::string next(1000, 'n');
    // The limits stop the 1000 bytes before the first, after the first, in the middle and just
    // before the last. Each round saves "old" again, since the round before it ended with the new
    // text.
    for (const rlim_t lastByte : {0, 1, 500, 999}) {
        ASSERT_TRUE(Save("old"));
        EXPECT_EXIT(DieAtByte(lastByte, next), testing::KilledBySignal(SIGXFSZ), "");
        EXPECT_EQ(Read(), "old") << lastByte;
        // Whatever the killed process has left behind must not get in the way of this save.
        EXPECT_TRUE(Save(next));
        EXPECT_EQ(Read(), next);
    }
}

}  // namespace GAME
