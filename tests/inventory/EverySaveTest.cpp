// A save holds everything that the player owns, wherever it is at that moment.
#include <functional>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/world/World.h"
#include "game/core/GameUIInterface.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/network/CraftingInfo.h"
#include "tests/inventory/cursors/CursorFixture.h"

namespace GAME {
namespace {

class EverySaveTest : public CursorFixture, protected GameUIInterface {
protected:
    EverySaveTest() {
        RecordItem("gold", "OneShot_Gold");
        RecordItem("reward", "OneShot_InstantReward", {{"bonusSkillPoints", 1}});
        RecordItem("mint", "OneShot", {{"maxStackSize", 1}});
        RecordItem("note", "ItemNote", {{"noteBitmap", "small.tex"}});
        m_trade.GetMyTradeState().GetInventorySack().SetGridSize(6, 1);
        gGameEngine->SetUI(this);
    }
    ~EverySaveTest() override {
        gGameEngine->SetUI(nullptr);
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            if (Find(id) && Find(id)->IsInWorld()) ObjectManager::DestroyObject(id);
        }
    }

    void SaveGame() override {
        if (m_endsCursor) cursor.reset();
        player->SaveNewFormatData(m_file.emplace());
    }

    void FillBag() {
        for (int cell = 0; cell < 6; ++cell) Give("cap");
    }
    void OpenTrade() {
        constexpr unsigned kPartner = 0x20000005;
        m_trade.HandleInitiateTradeOutbound(kPartner, /*asInviter=*/true);
        m_trade.HandleInitiateTradeInbound(kPartner);
    }
    void Offer(unsigned itemId) {
        ASSERT_TRUE(m_trade.HandleAddItemOutbound({}, itemId));
        controller->SendRemoveItemFromInventory(itemId);
        gEngine->GetWorld()->RunCommands();  // a frame would show that the partner isn't there
    }

    // What a new player has who is read from the file: in the bags and slots, or on the ground for want of room.
    int CountInFile(const std::string& record) {
        Player& reader = world.Spawn<Player>("hero");
        reader.SetIsControllingCharacter(true);
        CheckedReader file;
        file.OpenMemory(m_file->GetData().data(), m_file->GetData().size());
        EXPECT_TRUE(reader.LoadNewFormatData(file));
        std::vector<unsigned> ids;
        const int count = reader.GetItemCountInStashes(record, {}, {}, ids, /*onlyComplete=*/false,
                                                       /*ignoreAffixes=*/true);
        const int gold = static_cast<int>(reader.GetCurrentMoney());
        ObjectManager::DestroyObject(&reader);
        return record == "gold" ? gold : count;
    }

    TradeManager& m_trade = *gGameEngine->GetTradeManager();
    std::optional<CheckedWriter> m_file;
    bool m_endsCursor = false;
};

TEST_F(EverySaveTest, HoldsWhatIsInNoBag) {
    const auto give = [this](const char* record, unsigned amount = 0) {
        player->GiveItemToCharacter(Item::CreateItem({.baseName = record, .var1 = amount}), /*quiet=*/true);
    };
    const struct {
        const char* place;
        const char* record;
        int count;
        std::function<void()> put;
    } cases[] = {
        {"on the cursor", "herb", 4, [&] { PickUp(kBag, Put(kBag, "herb", 0, 0, 4)); }},
        {"just taken from a stash", "leaf", 2, [&] { PickUp(kStash, Put(kStash, "leaf", 0, 0, 2)); }},
        {"just taken off", "buckler", 1,
         [&] {
             Wear("buckler", Slot::HandLeft);
             TakeOff(Slot::HandLeft);
         }},
        {"on offer", "plank", 1,
         [&] {
             OpenTrade();
             Offer(Give("plank"));
         }},
        {"accepted in a trade", "gold", 20,
         [&] {
             player->SetCurrentMoney(20);
             OpenTrade();
             m_trade.HandleSetGoldAmountOutbound(15);
             m_trade.HandleFinalizeTradeOutbound();
             EXPECT_EQ(player->GetCurrentMoney(), 5u);
         }},
        {"being read", "note", 1, [&] { bags->UseItem(Give("note"), kBag); }},
        {"a pile of gold being taken", "gold", 30, [&] { give("gold", 30); }},
        {"a reward being taken", "reward", 1, [&] { give("reward"); }},
    };
    for (const bool endsCursor : {false, true}) {
        m_endsCursor = endsCursor;
        for (const auto& row : cases) {
            SCOPED_TRACE(row.place);
            row.put();
            gGameEngine->AutoSave();
            EXPECT_EQ(CountInFile(row.record), row.count);
            cursor.reset();
            m_trade.ShutDown();
            world.Frames(3);
            player->SetCurrentMoney(0);
            EmptySacks();
        }
    }
}

// A swap in a full bag leaves a large item on the cursor. The host ends the cursor as it saves. The item stays with the
// player, and comes into a bag as soon as there is room.
TEST_F(EverySaveTest, HoldsWhatFindsNoWayBackFromTheCursor) {
    m_endsCursor = true;
    PickUp(kBag, Put(kBag, "plank", 0, 0));
    FillBag();
    for (int saves = 0; saves < 2; ++saves) {
        gGameEngine->AutoSave();
        EXPECT_EQ(CountInFile("plank"), 1);
        EXPECT_EQ(CountInFile("cap"), 6);
        world.Frames(3);
        EXPECT_EQ(CountOnGround("plank"), 0);
    }
    SaveAndLoad();
    world.Frames(3);
    EXPECT_EQ(CountOnGround("plank"), 0) << "neither does a load drop it";
    for (const int column : {0, 1})
        controller->SendRemoveItemFromInventory(GetSack(kBag).GetItemUnderPoint({column * 32.0f, 0}));
    world.Frames(2);
    EXPECT_EQ(Show(kBag), "p p c / c c c");
}

// Gold that is worth nothing, as a small share can be, is answered too.
TEST_F(EverySaveTest, HoldsGoldOnceAfterAPileOfNothing) {
    for (const unsigned amount : {0, 30}) {
        player->GiveItemToCharacter(Item::CreateItem({.baseName = "gold", .var1 = amount}), /*quiet=*/true);
        world.Frames(3);
    }
    gGameEngine->AutoSave();
    EXPECT_EQ(CountInFile("gold"), 30);
}

TEST_F(EverySaveTest, HoldsTheBagThatADeadPlayerWasGiven) {
    RecordItem("bag", "OneShot_Sack");
    player->SetLifeState(LifeState::Dead);
    player->GiveItemToCharacter(Item::CreateItem({.baseName = "bag"}), /*quiet=*/true);
    gGameEngine->AutoSave();
    EXPECT_EQ(CountInFile("bag"), 1);
}

TEST_F(EverySaveTest, HoldsAnOfferWhosePlacesAreTaken) {
    OpenTrade();
    for (int i = 0; i < 4; ++i) Offer(Give("mint"));
    FillBag();
    gGameEngine->ExitPlayingMode();
    EXPECT_EQ(CountInFile("mint"), 4);
}

// What was taken out of the transfer stash is only in the character's file, so neither is written alone.
TEST_F(EverySaveTest, FollowsACraftWithBothFiles) {
    gGameEngine->EnableGameEngine();  // which opens the stash's file
    const unsigned herbId = Put(kTransfer, "herb", 0, 0);
    Put(kTransfer, "leaf", 1, 0);
    gGameEngine->AutoSave();
    PickUp(kTransfer, herbId);
    ASSERT_TRUE(Click(kBag, 0, 0));
    CreateArtifactConfigInfo info;
    info.itemName = "mint";
    info.reagents[0] = {"leaf", 1};
    controller->SendCreateArtifactCmd(info);
    world.Frames(2);
    EXPECT_EQ(CountInFile("herb"), 1);
    EXPECT_EQ(CountInFile("mint"), 1);

    CheckedReader stash;
    ASSERT_TRUE(stash.Open(gGameEngine->GetSharedSavePath("transfer")));
    GetSack(kTransfer).DestroyAllItems();
    ASSERT_TRUE(gGameEngine->ReadPlayerTransfer(stash));
    EXPECT_EQ(Show(kTransfer), ". . . / . . .");
}

}  // namespace
}  // namespace GAME
