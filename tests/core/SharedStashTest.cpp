/*
 * Tests the stash that a player's characters share, from placing and taking items to keeping it in
 * a file. EnableGameEngine loads the stash and ExitPlayingMode writes it and destroys its items,
 * so leaving and returning takes the contents through the file. Later tests damage that file or
 * make the disk fail, and check that stash and character change together or not at all. The tests
 * share a world with small sacks, where each item covers one cell and the expected positions can
 * be counted by hand.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/FileSystem.h"
#include "engine/data/SaveManager.h"
#include "engine/graphics/GraphicsEngine.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/inventory/InventorySack.h"
#include "game/items/ItemRelic.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"
#include "tests/support/PaintedItem.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

// A relic whose picture is the 32 by 32 square, which makes it one cell large. Without a bitmap of
// known size its place in a sack couldn't be predicted.
class PaintedRelic : public ItemRelic {
    GAME_CLASS(PaintedRelic)
public:
    GraphicsTexture* GetBitmap() const override { return gEngine->GetGraphicsEngine()->LoadTexture("square.tex"); }
};
REGISTER_CLASS(PaintedRelic, ItemRelic)

// A stash of two sacks with three by three places, and items that take one each.
class SharedStashTest : public testing::Test {
protected:
    SharedStashTest() {
        m_world.Record("square.tex", {{"width", 32}, {"height", 32}});
        m_world.Record("potion", {{"Class", "PaintedItem"}});
        // Its own limit of 1 overrides the general stack size of 10, so each recipe needs a cell
        // to itself.
        m_world.Record("recipe", {{"Class", "PaintedItem"}, {"maxStackSize", 1}});
        m_world.Record("heirloom", {{"Class", "PaintedItem"}, {"soulbound", true}});
        m_world.Record("claw", {{"Class", "PaintedRelic"}, {"completedRelicLevel", 3}});
        // Comes after the records, since loading a stash creates items from them.
        gGameEngine->EnableGameEngine();
    }
    // Runs while m_world still exists, because members are destroyed only after the destructor's
    // body.
    ~SharedStashTest() override { gGameEngine->ExitPlayingMode(); }

    Item& Make(const std::string& record, unsigned stackSize = 1, unsigned seed = 0) {
        Item& item = m_world.Make<Item>(record);
        item.SetItemReplicaInfo({.seed = seed, .stackSize = stackSize});
        return item;
    }
    // Offers the item by id. The stash takes a copy, so the caller's object remains and can be
    // examined or offered again.
    bool Add(Item& item, unsigned sack = 0) { return gGameEngine->AddItemToTransfer(item.GetObjectId(), sack, true); }

    void LeaveAndReturn() {
        gGameEngine->ExitPlayingMode();
        gGameEngine->EnableGameEngine();
    }

    static std::string ReadFile(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // What lies in a sack, as cells and stack sizes.
    using Place = std::tuple<float, float, unsigned>;
    // Divides pixel positions by the cell size of 32 and sorts the result, so expectations don't
    // depend on the order in the inventory. Sorting goes by column first, then by row.
    static std::vector<Place> GetContents(unsigned sack = 0) {
        std::vector<Place> places;
        for (const auto& [id, rect] : gGameEngine->GetTransferSacks()[sack]->GetInventory())
            places.emplace_back(rect.x / 32, rect.y / 32, ObjectManager::GetObject<Item>(id)->GetStackSize());
        std::ranges::sort(places);
        return places;
    }
    // The sack must hold something, as the first entry is read without a check.
    static unsigned GetFirstItem(unsigned sack = 0) {
        return gGameEngine->GetTransferSacks()[sack]->GetInventory().begin()->first;
    }

    TestWorld m_world{{.gameEngine = {{"transferSackCount", 2},
                                      {"UITransferSackDimsX", 96},
                                      {"UITransferSackDimsY", 96},
                                      {"itemMaxStackSize", 10}}}};
};

TEST_F(SharedStashTest, HoldsCopiesOnStacksThenDownTheColumns) {
    Item& given = Make("potion", 7, 5);
    EXPECT_TRUE(Add(given));
    EXPECT_EQ(given.GetStackSize(), 7u);
    EXPECT_NE(GetFirstItem(), given.GetObjectId());
    EXPECT_EQ(ObjectManager::GetObject<Item>(GetFirstItem())->GetRecord().seed, 5u);

    EXPECT_TRUE(Add(Make("potion", 7)));
    // Of the second 7 potions, 3 fill the first stack up to 10 and the other 4 go to the cell
    // below it.
    EXPECT_THAT(GetContents(), ElementsAre(Place(0, 0, 10), Place(0, 1, 4)));
    // The position is in pixels: 64, 32 is column 2, row 1.
    EXPECT_TRUE(gGameEngine->AddItemToTransfer(1, Vec2{64, 32}, given.GetObjectId(), true));
    EXPECT_THAT(GetContents(1), ElementsAre(Place(2, 1, 7)));

    // Refused are a soulbound item, a third sack where only 0 and 1 exist, and an id that belongs
    // to no item.
    EXPECT_FALSE(Add(Make("heirloom")));
    EXPECT_FALSE(Add(given, 2));
    EXPECT_FALSE(gGameEngine->AddItemToTransfer(12345, 0, true));
}

TEST_F(SharedStashTest, WhatDoesntFitStaysWithItsOwner) {
    // Eight recipes and a stack of 6 potions occupy all nine cells. From the 9 potions offered
    // next, 4 top up that stack and 5 stay with the giver. The call returns false even though part
    // of the stack was moved.
    for (int i = 0; i < 8; ++i) EXPECT_TRUE(Add(Make("recipe")));
    EXPECT_TRUE(Add(Make("potion", 6)));
    Item& rest = Make("potion", 9);
    EXPECT_FALSE(Add(rest));
    EXPECT_EQ(rest.GetStackSize(), 5u);
    // Asking for more than there is yields what there is.
    EXPECT_EQ(gGameEngine->TakeItemFromTransfer("potion", 100, true, false, true), 10);
}

TEST_F(SharedStashTest, AnItemWithoutAPlaceDoesNotComeBackInThatOfAnother) {
    // Lies in the sack without a position and is added before the one that has a cell. On loading,
    // the placed stack must keep cell 0, 0 and the other move to a free one. The full stack of 10
    // also rules out that the two merge.
    gGameEngine->GetTransferSacks()[0]->AddItem(&Make("potion", 2), /*findPosition=*/false, /*silent=*/true);
    gGameEngine->GetTransferSacks()[0]->AddItem(Vec2{0, 0}, &Make("potion", 10), /*silent=*/true);
    LeaveAndReturn();
    EXPECT_THAT(GetContents(), ElementsAre(Place(0, 0, 10), Place(0, 1, 2)));
}

TEST_F(SharedStashTest, AFileThatCannotEvenBeLookedAtIsNotTakenForAMissingOne) {
    gGameEngine->ExitPlayingMode();
    const std::filesystem::path path = gGameEngine->GetSharedSavePath("transfer");
    std::filesystem::create_directories(path.parent_path());
    // A link to itself can't be resolved, so even asking whether the file exists ends in an error
    // instead of a plain no. Taking that for "no stash yet" would hide a file that may still hold
    // items.
    std::filesystem::create_symlink(path, path);
    gGameEngine->EnableGameEngine();
    EXPECT_TRUE(m_world.HasLogged("can't be read"));
}

TEST_F(SharedStashTest, ItemsAreTakenByStackOrByPieces) {
    Add(Make("potion", 3));
    Add(Make("potion", 9), 1);
    Item& relic = Make("claw");
    // Level 2 of the 3 needed, so the relic is incomplete.
    static_cast<ItemRelic&>(relic).SetRelicLevel(2);
    Add(relic, 1);

    EXPECT_EQ(gGameEngine->TakeItemFromTransfer("POTION", 0, true, false, true), 0);
    EXPECT_EQ(gGameEngine->TakeItemFromTransfer("claw", 1, true, false, true), 0);  // incomplete ones don't stack
    EXPECT_EQ(gGameEngine->TakeItemFromTransfer("claw", 1, false, true, true), 1);
    // The 3 potions of the first sack go first, then 2 of the 9 in the second. That empties sack 0
    // and leaves 7. Record names match regardless of case.
    EXPECT_EQ(gGameEngine->TakeItemFromTransfer("POTION", 5, true, false, true), 5);
    EXPECT_THAT(GetContents(), IsEmpty());
    std::vector<unsigned> found;
    EXPECT_EQ(gGameEngine->GetTransferItemCount("potion", {}, {}, found, false, true), 7);

    const unsigned last = found.at(0);
    // A count of -1 means the whole stack, but -2 is no valid count and takes nothing.
    EXPECT_EQ(gGameEngine->TakeItemFromTransfer(last, -2, true, false, true), 0);
    EXPECT_EQ(gGameEngine->TakeItemFromTransfer(last, -1, true, false, false), 7);
    // With false as the last argument the item outlives its removal from the stash, so the test
    // has to destroy it.
    EXPECT_NE(ObjectManager::GetObject(last), nullptr);
    ObjectManager::DestroyObject(last);
}

TEST(SharedStashSizeTest, ADamagedRecordDoesntFillTheMemory) {
    TestWorld world{{.gameEngine = {{"transferSackCount", 2'000'000'000}}}};
    // The sack count comes from data and has to be bounded before sacks are created for it.
    EXPECT_LT(gGameEngine->GetTransferSacks().size(), 1000u);
}

TEST_F(SharedStashTest, OutlivesTheGame) {
    Add(Make("potion", 4, 77));
    gGameEngine->AddItemToTransfer(1, Vec2{32, 64}, Make("recipe").GetObjectId(), true);
    const unsigned firstCopy = GetFirstItem();
    LeaveAndReturn();
    // The items are made anew on return, so ids from before are void. Cell, stack size and seed
    // are what the file preserves.
    EXPECT_EQ(ObjectManager::GetObject(firstCopy), nullptr);
    EXPECT_THAT(GetContents(), ElementsAre(Place(0, 0, 4)));
    EXPECT_THAT(GetContents(1), ElementsAre(Place(1, 2, 1)));
    EXPECT_EQ(ObjectManager::GetObject<Item>(GetFirstItem())->GetRecord().seed, 77u);
}

TEST_F(SharedStashTest, DamagedFileIsPutAsideAtWhateverByte) {
    Add(Make("potion", 4));
    gGameEngine->ExitPlayingMode();
    const std::string path = gGameEngine->GetSharedSavePath("transfer");
    const std::string whole = ReadFile(path);
    ASSERT_GT(whole.size(), 100u);

    // Loads the given bytes and reports whether the stash came up empty and the file was moved to
    // ".bad". Leaving again must not write a new stash over the old path. The removal both proves
    // that the ".bad" file existed and clears its name for the next round.
    const auto loadDamaged = [&](const std::string& contents) {
        std::ofstream(path, std::ios::binary) << contents;
        gGameEngine->EnableGameEngine();
        const bool isEmpty = GetContents().empty();
        gGameEngine->ExitPlayingMode();
        return isEmpty && !std::filesystem::exists(path) && std::filesystem::remove(path + ".bad");
    };
    for (size_t i = 4; i < whole.size(); ++i) {
        std::string changed = whole;
        // Flips a single bit, so the damage has to be noticed wherever it falls, even in a number
        // that would still look plausible.
        changed[i] ^= 0x10;
        EXPECT_TRUE(loadDamaged(changed)) << "changed at byte " << i;
        EXPECT_TRUE(loadDamaged(whole.substr(0, i))) << "cut at byte " << i;
    }
    EXPECT_TRUE(m_world.HasLogged("\" can't be read. It is kept as \""));
    m_world.ClearLogs();
}

TEST_F(SharedStashTest, NoRefusedFileReplacesAnother) {
    const std::string path = gGameEngine->GetSharedSavePath("transfer");
    // Nothing has been saved yet, so the folder may not exist.
    CreateDirectoryTree(path);
    for (const char* contents : {"first", "second", "third"}) {
        std::ofstream(path) << contents;
        LeaveAndReturn();
    }
    // Each refused file gets the next free name, so none of the three contents is lost.
    EXPECT_EQ(ReadFile(path + ".bad") + ReadFile(path + ".bad2") + ReadFile(path + ".bad3"), "firstsecondthird");
}

TEST_F(SharedStashTest, FormulasAreLearnedOnceWithTheirSeed) {
    std::vector<GameEvent_Tutorial>& pages = m_world.Capture<GameEvent_Tutorial>();
    Item& recipe = Make("recipe", 1, 42);
    EXPECT_EQ(gGameEngine->IsItemInFormulas("recipe"), 0u);
    EXPECT_TRUE(gGameEngine->AddItemToFormulas(recipe.GetObjectId(), 3));
    EXPECT_EQ(gGameEngine->IsItemInFormulas("RECIPE"), recipe.GetObjectId());
    ASSERT_EQ(pages.size(), 1u);
    EXPECT_EQ(pages[0].page, 42u);

    // Learning a known formula succeeds but consumes the item, which is why a third call with the
    // same id fails. The first copy stays, and its seed of 42 rather than the second's 0 comes
    // back after loading.
    const unsigned again = Make("recipe").GetObjectId();
    EXPECT_TRUE(gGameEngine->AddItemToFormulas(again, 3));
    EXPECT_EQ(ObjectManager::GetObject(again), nullptr);
    EXPECT_FALSE(gGameEngine->AddItemToFormulas(again, 3));

    LeaveAndReturn();
    ASSERT_THAT(gGameEngine->GetFormulas(), ElementsAre(gGameEngine->IsItemInFormulas("recipe")));
    EXPECT_EQ(ObjectManager::GetObject<Item>(gGameEngine->GetFormulas()[0])->GetRecord().seed, 42u);
}

// An item that moves between a bag and the stash must not be in both files or in none.
TEST_F(SharedStashTest, StashAndCharacterChangeTogether) {
    struct Host : GameUIInterface {
        void SaveGame() override {
            ++saves;
            stashIsOut = std::filesystem::exists(gGameEngine->GetSharedSavePath("transfer"));
        }
        int saves = 0;
        // Starts as true so that the check below fails if SaveGame is never called.
        bool stashIsOut = true;
    } host;
    Add(Make("potion"));
    gGameEngine->AutoSave();
    gGameEngine->SetUI(&host);
    gGameEngine->SetSaveEnabled(false);
    gGameEngine->AutoSave();
    EXPECT_EQ(host.saves, 0);
    gGameEngine->SetSaveEnabled(true);
    gGameEngine->AutoSave();
    EXPECT_EQ(host.saves, 1);
    // The stash file was not there yet when the host was asked to save. So neither the AutoSave
    // without a UI nor the one with saving disabled had written it, and the last one didn't put it
    // in place before the character's turn.
    EXPECT_FALSE(host.stashIsOut);
    EXPECT_TRUE(std::filesystem::exists(gGameEngine->GetSharedSavePath("transfer")));
    gGameEngine->SetUI(nullptr);
}

// The same stash, with a host that saves a character.
class SharedStashSavingTest : public SharedStashTest, private GameUIInterface {
protected:
    SharedStashSavingTest() {
        m_world.Record("hero", {{"Class", "Player"}});
        m_player = &m_world.Make<Player>("hero");
        gGameEngine->SetUI(this);
        gGameEngine->SetSaveEnabled(true);
    }
    // Detaches the UI before the base destructor leaves the game, which could otherwise call into
    // a host already half destroyed.
    ~SharedStashSavingTest() override { gGameEngine->SetUI(nullptr); }

    // Lets the new version of a file be written through a link to /dev/full, where Linux fails
    // every write as if the disk were full. The link can't be made while something else has that
    // name.
    static void FillDisk(const std::string& path) { std::filesystem::create_symlink("/dev/full", path + ".new"); }

    Player* m_player = nullptr;
    // Both paths need the world and the engine, which the base class has set up by the time these
    // members are initialised.
    const std::string m_characterFile = m_world.GetUserFolder() + "/hero.sav";
    const std::string m_stashFile = gGameEngine->GetSharedSavePath("transfer");

private:
    // Hands the character to the save manager as a job, so that it can succeed or fail along with
    // the stash.
    void SaveGame() override {
        CheckedWriter writer;
        m_player->SaveNewFormatData(writer);
        const auto data = writer.GetData();
        gEngine->GetSaveManager()->AddJob(m_characterFile, data.data(), data.size(), false, true);
    }
};

TEST_F(SharedStashSavingTest, WhenOneFileCannotBeSavedAllStayOldUntilTheNextSave) {
    // A directory in the file's place lets the new data be written but not moved to its final
    // name, so the failure comes later than with a full disk.
    const auto blockName = [](const std::string& path) {
        std::filesystem::remove(path);
        std::filesystem::create_directory(path);
    };
    const struct {
        void (*hinder)(const std::string& path);
        std::string path;
    } kCases[] = {{blockName, m_characterFile},  // with no stash yet that could come back
                  {FillDisk, m_characterFile},
                  {FillDisk, m_stashFile},
                  {blockName, m_characterFile}};
    for (const auto& [hinder, path] : kCases) {
        const std::string oldStash = ReadFile(m_stashFile), oldCharacter = ReadFile(m_characterFile);
        // Recipes don't stack, so each round makes the stash file longer. The coin below likewise
        // makes the character's file differ from its old version.
        ASSERT_TRUE(Add(Make("recipe")));
        m_player->AddMoney(1);
        hinder(path);
        m_world.ClearLogs();
        gGameEngine->AutoSave();
        EXPECT_TRUE(m_world.HasLogged("Unable to save \"" + path + "\""));
        EXPECT_TRUE(m_world.HasLogged("The game is not saved"));
        EXPECT_EQ(ReadFile(m_stashFile), oldStash) << path;
        // blockName has deleted the old character itself, so there is nothing to compare. The
        // directory only has to go so that the next save can succeed.
        if (std::filesystem::is_directory(path))
            std::filesystem::remove(path);
        else
            EXPECT_EQ(ReadFile(m_characterFile), oldCharacter) << path;
        // A failed save must clean up after itself: a leftover ".new" or ".replaced" could get in
        // the way of later saves.
        for (const auto& file : std::filesystem::recursive_directory_iterator(m_world.GetUserFolder()))
            EXPECT_THAT(file.path().extension().string(), testing::Not(testing::AnyOf(".new", ".replaced")));

        // The obstacle is gone, so this save brings both files up to date. The message count stays
        // at 1 because success adds no further complaint.
        gGameEngine->AutoSave();
        EXPECT_EQ(m_world.CountLogged("The game is not saved"), 1);
        EXPECT_GT(ReadFile(m_stashFile).size(), oldStash.size()) << path;
        EXPECT_NE(ReadFile(m_characterFile), oldCharacter) << path;
    }
}

// Crafting and leaving the game write the stash without being asked to save.
TEST_F(SharedStashSavingTest, AfterAFailedSaveTheStashIsWrittenOnlyWithTheCharacter) {
    ASSERT_TRUE(Add(Make("recipe")));
    // Each of the three ways to save meets a full disk again. A stash written alone would hold an
    // item that the character's file may still list as carried.
    for (const auto save : {&GameEngine::AutoSave, &GameEngine::SaveTransferStash, &GameEngine::ExitPlayingMode}) {
        FillDisk(m_characterFile);
        (gGameEngine->*save)();
        EXPECT_FALSE(std::filesystem::exists(m_stashFile));
    }

    gGameEngine->EnableGameEngine();
    ASSERT_TRUE(Add(Make("recipe")));
    FillDisk(m_characterFile);
    gGameEngine->AutoSave();
    // Leaving now writes the character that failed before and the stash with it. Only one recipe
    // comes back, since the one from the first session never reached the disk.
    LeaveAndReturn();  // with room on the disk
    EXPECT_TRUE(std::filesystem::exists(m_characterFile));
    EXPECT_THAT(GetContents(), ElementsAre(Place(0, 0, 1)));
}

}  // namespace GAME
