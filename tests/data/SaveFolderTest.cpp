/*
 * Checks that a batch of saved files is replaced as a whole, even if the program dies at any point
 * of it. The fixture lays out a folder, saves into it through SaveManager and SaveBatch, and reads
 * it back as a map from names to contents. One test kills the save, and then also the recovery
 * that constructing a SaveFolder performs. The other writes "saves.lock" by hand to see which
 * notes that recovery follows.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>

#include "engine/data/CheckedStream.h"
#include "engine/data/SaveFolder.h"
#include "engine/data/SaveManager.h"
#include "tests/TestWorld.h"
#include "tests/support/KilledProgram.h"

namespace GAME {

namespace fs = std::filesystem;

// A game replaces one file of its folder of saves, and adds another.
class SaveFolderTest : public testing::Test {
protected:
    using Files = std::map<std::string, std::string>;

    // Empties the folder first, so afterwards it holds exactly the given files. The folder itself
    // comes back as the parent of the first file.
    void Write(const Files& files) const {
        fs::remove_all(m_folder);
        for (const auto& [name, contents] : files) {
            fs::create_directories((m_folder / name).parent_path());
            std::ofstream(m_folder / name) << contents;
        }
    }
    static Files Read(const fs::path& folder) {
        Files files;
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            const std::string name = entry.path().lexically_relative(folder);
            // The note and the files ending in ".new" or ".was" are tools of the batch, not saves.
            // They may be left over after a kill without making the folder count as changed.
            if (!entry.is_regular_file() || name == "saves.lock" || name.ends_with(".new") || name.ends_with(".was"))
                continue;
            std::ifstream file(entry.path(), std::ios::binary);
            files[name] = {std::istreambuf_iterator<char>(file), {}};
        }
        return files;
    }
    void Save(const Files& files) const {
        SaveManager saves(m_folder);
        // Declared after the manager and so destroyed before it: the batch ends while the manager
        // is still alive, with both writes inside it.
        const SaveBatch batch(saves);
        for (const auto& [name, contents] : files)
            saves.DirectWrite(m_folder / name, contents.data(), contents.size(), false, true);
    }

    TestWorld m_world;
    // Needs m_world, so it has to be declared after it.
    const fs::path m_folder = m_world.GetUserFolder() + "/saves";
    const Files m_old{{"a.character", "old"}};
    // Replaces one file and adds another in a subfolder, so undoing the batch means both restoring
    // and removing.
    const Files m_new{{"a.character", "new"}, {"shared/stash.gst", "first"}};
};

// The next game may be killed, too, while it puts back what it finds.
TEST_F(SaveFolderTest, FilesOfABatchChangeTogetherWheneverTheProgramIsKilled) {
    // Either state will do, since a kill may come before or after the batch takes effect. Only a
    // mixture is wrong.
    const auto isWhole = [this](const std::string& folder) { return Read(folder) == m_old || Read(folder) == m_new; };
    const auto start = [](const std::string& folder) { const SaveFolder game(folder); };
    int numHalves = 0;
    Write(m_old);
    ForEachKill(
        m_folder, [this] { Save(m_new); },
        [&](const std::string& left) {
            // Counted before any recovery has run on the folder that the kill left.
            if (!isWhole(left)) ++numHalves;
            ForEachKill(
                left, [&] { start(left); },
                [&](const std::string& leftAgain) {
                    // A recovery that was itself cut off must be finished by the next one.
                    start(leftAgain);
                    EXPECT_TRUE(isWhole(leftAgain));
                });
            EXPECT_TRUE(isWhole(left));
        });
    EXPECT_EQ(Read(m_folder), m_new);
    // At least one kill must have left a mixture. Otherwise the recovery had nothing to repair and
    // the checks above would pass without showing anything.
    EXPECT_GE(numHalves, 1);
}

// Folders of saves are passed on, and a note can name any file.
TEST_F(SaveFolderTest, ANoteIsFollowedOnlyIfItIsWholeAndNamesFilesOfTheFolder) {
    // Builds a note that names one file and says it wasn't there before the batch. Following such
    // a note means deleting that file, which makes it easy to see whether it was followed.
    const auto note = [](const std::string& file) {
        CheckedWriter writer;
        writer.BeginBlock(1);
        writer.WriteString(file);
        writer.WriteBool(/*wasThere=*/false);
        writer.EndBlock();
        return std::string(reinterpret_cast<const char*>(writer.GetData().data()), writer.GetData().size());
    };
    const std::string good = note("a.character"), outside = m_world.GetUserFolder() + "/outside";
    std::ofstream(outside) << "precious";
    // Three notes that aren't whole: one byte short, only four bytes long, and nothing but zeros.
    // Then four whole ones whose names lead out of the folder or are empty.
    for (const std::string& harmless : {good.substr(0, good.size() - 1), good.substr(0, 4), std::string(100, '\0'),
                                        note("../outside"), note(outside), note("x/../../outside"), note("")}) {
        Write({{"a.character", "old"}, {"saves.lock", harmless}});
        const SaveFolder folder(m_folder);
        EXPECT_EQ(Read(m_folder), m_old);
        EXPECT_TRUE(fs::exists(outside));
    }
    Write({{"a.character", "half of a batch"}, {"saves.lock", good}});
    const SaveFolder folder(m_folder);
    // The old contents can't come back, because the note says there were none: the file is removed
    // and the folder ends up empty.
    EXPECT_EQ(Read(m_folder), Files());
}

}  // namespace GAME
