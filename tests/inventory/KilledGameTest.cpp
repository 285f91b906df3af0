// Who kills the program neither doubles nor loses an item.
#include <filesystem>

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

// The fixture registers itself as the game's UI, so a save requested through that interface lands
// in SaveGame here, while CountAfterRestart reads the result back with fresh objects.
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
        // The engine holds a bare pointer to this fixture, so it is cleared before the fixture is
        // gone.
        gGameEngine->ExitPlayingMode();
        gGameEngine->SetUI(nullptr);
    }

    void SaveGame() override {
        CheckedWriter writer;
        player->SaveNewFormatData(writer);
        gEngine->GetSaveManager()->Write(world.GetUserFolder() + "/hero", writer.GetData());
    }

    // What the next game finds of each item in the bags, in the shared stash and among the learned formulas.
    std::vector<int> CountAfterRestart(const std::string& folder) {
        const SaveFolder restarted(folder);
        const auto getShared = [&](const char* name) {
            // Swaps the live user folder at the front of the path for the given one, so the shared
            // path must begin with the user folder.
            return folder + gGameEngine->GetSharedSavePath(name).substr(world.GetUserFolder().size());
        };
        Player& reader = world.Spawn<Player>("hero");
        reader.SetIsControllingCharacter(true);
        CheckedReader file;
        EXPECT_TRUE(file.Open(folder + "/hero") && reader.LoadNewFormatData(file));
        TransferStash stash;
        stash.LoadFromRecord(ObjectManager::GetLoadTable("records/game/gameengine.dbr"));
        stash.Open(getShared("transfer"));
        // Declared before the formulas built on it, so it is destroyed after them.
        CriticalSection lock;
        LearnedFormulas formulas(lock);
        formulas.Open(getShared("formulas"));

        std::vector<int> counts;
        std::vector<unsigned> ids;
        // A plan still in the bag but already learned gives 1 + 0 + 1 = 2, and one used up but not
        // learned gives 0.
        for (const char* record : {"herb", "leaf", "plan"})
            counts.push_back(reader.GetInventory().GetItemCount(record, {}, {}, ids, false, true) +
                             stash.GetItemCount(record, {}, {}, ids, false, true) + (formulas.Find(record) != 0));
        // The count runs once per kill in the same world, so each reader has to go.
        ObjectManager::DestroyObject(&reader);
        stash.Close();
        formulas.Close();
        return counts;
    }
};

// In one save, one item goes into the shared stash, one comes out of it, and a formula is learned.
TEST_F(KilledGameTest, LeavesEachItemInOnePlace) {
    const unsigned herb = Put(kBag, "herb", 0, 0), plan = Put(kBag, "plan", 1, 0), leaf = Put(kTransfer, "leaf", 0, 0);
    const auto moveAll = [&] {
        // Herb and leaf cross over: a new hero beside an old stash would count herb 0 and leaf 2.
        PickUp(kBag, herb);
        Click(kTransfer, 2, 1);
        PickUp(kTransfer, leaf);
        Click(kBag, 2, 1);
        bags->UseItem(plan, kBag);
        world.Frames(3);
    };
    // Gives even the earliest kill a complete save to load.
    gGameEngine->AutoSave();
    ForEachKill(world.GetUserFolder(), moveAll,
                [this](const std::string& left) { EXPECT_THAT(CountAfterRestart(left), testing::Each(1)); });
    // Had the moves never been saved, the first save alone would still count 1 for each item.
    EXPECT_TRUE(std::filesystem::exists(gGameEngine->GetSharedSavePath("formulas")));
}

}  // namespace
}  // namespace GAME
