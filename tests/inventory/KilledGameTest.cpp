// Who kills the program neither doubles nor loses an item.
#include <filesystem>
#include <functional>

#include "engine/core/Lock.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/SaveFolder.h"
#include "engine/data/SaveManager.h"
#include "game/core/GameUIInterface.h"
#include "game/core/saves/LearnedFormulas.h"
#include "game/core/saves/TransferStash.h"
#include "tests/inventory/cursors/CursorFixture.h"
#include "tests/support/KilledProgram.h"

namespace GAME {
namespace {

namespace fs = std::filesystem;

class KilledGameTest : public CursorFixture, protected GameUIInterface {
protected:
    KilledGameTest() {
        RecordItem("orb", "ItemArtifact");
        RecordItem("plan", "ItemArtifactFormula",
                   {{"artifactName", "orb"},
                    {"artifactFormulaBitmapName", "small.tex"},
                    {"reagentBaseBaseName", "herb"},
                    {"reagentBaseQuantity", 1}});
        gGameEngine->SetUI(this);
        gGameEngine->EnableGameEngine();
    }
    ~KilledGameTest() override {
        gGameEngine->ExitPlayingMode();
        gGameEngine->SetUI(nullptr);
        fs::remove_all(m_before);
        fs::remove_all(m_after);
    }

    void SaveGame() override {
        CheckedWriter writer;
        player->SaveNewFormatData(writer);
        gEngine->GetSaveManager()->Write(m_saves + "/hero", writer.GetData());
    }

    // What the engine holds open in its folder stays the same file.
    static void Copy(const fs::path& from, const fs::path& to) {
        fs::remove_all(to / "My Games");
        fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }

    // What the next game finds of each item in the bags, in the shared stash and among the learned formulas.
    std::vector<int> CountAfterRestart() {
        Copy(m_saves, m_after);
        const SaveFolder restarted(m_after);
        const auto getCopy = [this](const std::string& path) {
            return m_after / fs::path(path).lexically_relative(m_saves);
        };
        Player& reader = world.Spawn<Player>("hero");
        reader.SetIsControllingCharacter(true);
        CheckedReader file;
        EXPECT_TRUE(file.Open(m_after / "hero") && reader.LoadNewFormatData(file));
        TransferStash stash;
        stash.LoadFromRecord(ObjectManager::GetLoadTable("records/game/gameengine.dbr"));
        stash.Open(getCopy(gGameEngine->GetSharedSavePath("transfer")));
        CriticalSection lock;
        LearnedFormulas formulas(lock);
        formulas.Open(getCopy(gGameEngine->GetSharedSavePath("formulas")));

        std::vector<int> counts;
        std::vector<unsigned> ids;
        for (const char* record : {"herb", "leaf", "plan"})
            counts.push_back(reader.GetInventory().GetItemCount(record, {}, {}, ids, false, true) +
                             stash.GetItemCount(record, {}, {}, ids, false, true) + (formulas.Find(record) != 0));
        ObjectManager::DestroyObject(&reader);
        stash.Close();
        formulas.Close();
        return counts;
    }

    const std::string m_saves = world.GetUserFolder();
    const fs::path m_before = m_saves + "-before", m_after = m_saves + "-after";
};

// In one save, one item goes into the shared stash, one comes out of it, and a formula is learned.
TEST_F(KilledGameTest, LeavesEachItemInOnePlace) {
    const unsigned herb = Put(kBag, "herb", 0, 0), plan = Put(kBag, "plan", 1, 0), leaf = Put(kTransfer, "leaf", 0, 0);
    const auto moveAll = [&] {
        PickUp(kBag, herb);
        Click(kTransfer, 2, 1);
        PickUp(kTransfer, leaf);
        Click(kBag, 2, 1);
        bags->UseItem(plan, kBag);
        world.Frames(3);
    };
    gGameEngine->AutoSave();
    Copy(m_saves, m_before);
    for (int call = 0; KillAtSystemCall(call, moveAll); ++call) {
        ASSERT_THAT(CountAfterRestart(), testing::Each(1)) << "killed at system call " << call;
        Copy(m_before, m_saves);
    }
    EXPECT_THAT(CountAfterRestart(), testing::Each(1));
    EXPECT_TRUE(fs::exists(gGameEngine->GetSharedSavePath("formulas")));
}

}  // namespace
}  // namespace GAME
