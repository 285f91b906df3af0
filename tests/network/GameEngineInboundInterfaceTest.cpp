/*
 * Calls the game's inbound network interface directly, as if messages of other machines had
 * arrived, and checks what they do to the world. A fresh TestWorld with records for a hero, a
 * smith and an axe serves each test; further records are added where needed. Two quest commands
 * for taking items go through the game engine itself. Most effects are read back straight after
 * the call, without a frame in between.
 */
#include <gtest/gtest.h>

#include <vector>

#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/Player.h"
#include "game/world/FixedDoor.h"
#include "game/world/FixedItem.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

class InboundInterfaceTest : public testing::Test {
protected:
    std::vector<Item*> FindItems() {
        std::vector<Item*> items;
        // Dropped items are found only within 10 of the middle, so the tests have to drop them
        // there.
        GetEntitiesInSphere(items, &m_world.GetRegion(), {TestWorld::kMiddle, 10});
        return items;
    }

    // Members are built in this order, so the world stands before the interface is fetched from
    // the game engine.
    TestWorld m_world{
        {.records = {{"hero", {{"Class", "Player"}}}, {"smith", {{"Class", "Npc"}}}, {"axe", {{"Class", "Item"}}}}}};
    GameEngineNetworkInterface& m_interface = *gGameEngine->GetInboundNetworkInterface();
};

// Gold is capped at 2,000,000,000: 1,999,999,990 plus 20 would be 10 too much. A negative amount
// takes gold away and stops at 0, so 5 minus 10 can't wrap around to a huge unsigned number.
TEST_F(InboundInterfaceTest, GoldStaysWithinItsLimits) {
    Player& player = m_world.Spawn<Player>("hero");
    player.SetCurrentMoney(1'999'999'990);
    m_interface.GiveGoldToPlayer(player.GetObjectId(), 20);
    EXPECT_EQ(player.GetCurrentMoney(), 2'000'000'000u);
    player.SetCurrentMoney(5);
    m_interface.GiveGoldToPlayer(player.GetObjectId(), -10);
    EXPECT_EQ(player.GetCurrentMoney(), 0u);
}

TEST_F(InboundInterfaceTest, AnItemForNobodyFallsToTheGround) {
    const WorldCoords place{m_world.At(512, 512)};
    // Without a motion in the record the item falls with {0, -2, 0}; the next one brings its own
    // motion and keeps it, along with its owner.
    m_interface.CreateItem(0, place, {.baseName = "axe"}, nullptr);
    ASSERT_EQ(FindItems().size(), 1u);
    EXPECT_EQ(FindItems()[0]->GetMotion(), (Vec3{0, -2, 0}));
    ObjectManager::DestroyObject(FindItems()[0]);

    m_interface.CreateItem(0, place, {.baseName = "axe", .motion = {1, 0, 0}, .ownerId = 7}, nullptr);
    ASSERT_EQ(FindItems().size(), 1u);
    EXPECT_EQ(FindItems()[0]->GetMotion(), (Vec3{1, 0, 0}));
    EXPECT_EQ(FindItems()[0]->GetOwner(), 7u);

    const unsigned numObjects = ObjectManager::GetNumObjects();
    // Neither an unknown character nor an empty place may leave the new item behind. The count is
    // taken while the second axe still lies there, and compared after a frame, so that removals
    // are done.
    m_interface.CreateItem(12345, place, {.baseName = "axe"}, nullptr);
    EXPECT_TRUE(m_world.HasLogged("GameEngine: Unable to resolve character (12345) to give item"));
    m_interface.CreateItem(0, {}, {.baseName = "axe"}, nullptr);
    m_world.Frame();
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects) << "what can't be given or dropped is gone";
}

// The second player's request changes nothing while the first is engaged. It isn't remembered
// either: after the first has left, the second has to ask again.
TEST_F(InboundInterfaceTest, AnNpcTalksToOnePlayerAtATime) {
    Npc& smith = m_world.Spawn<Npc>("smith");
    const unsigned first = m_world.Spawn<Player>("hero").GetObjectId();
    const unsigned second = m_world.Spawn<Player>("hero").GetObjectId();
    m_interface.EngageNpcRequest(first, smith.GetObjectId(), false, false);
    m_interface.EngageNpcRequest(second, smith.GetObjectId(), false, false);
    EXPECT_EQ(smith.GetSocialTarget(), first);
    EXPECT_FALSE(smith.IsChattingWithPlayer(second));

    m_interface.DisengageNpc(first, smith.GetObjectId());
    m_interface.EngageNpcRequest(second, smith.GetObjectId(), false, false);
    EXPECT_EQ(smith.GetSocialTarget(), second);
}

// Taking 3 of a stack of 5 leaves 2 in the same slot count of one. Asked for 3 more, the command
// takes the 2 that are there.
TEST_F(InboundInterfaceTest, QuestsTakeItemsByTheUnit) {
    m_world.Record("pelt", {{"Class", "Item"}, {"maxStackSize", 5}});
    Player& player = m_world.Spawn<Player>("hero");
    player.GiveItemToCharacter(Item::CreateItem({.baseName = "pelt", .stackSize = 5}), /*quiet=*/true);
    gGameEngine->QuestCommandTakeItem(player.GetObjectId(), "pelt", 3, /*flag=*/true);
    ASSERT_EQ(player.GetInventory().GetInventoryItems().size(), 1u);
    EXPECT_EQ(ObjectManager::GetObject<Item>(player.GetInventory().GetInventoryItems()[0])->GetStackSize(), 2u);
    gGameEngine->QuestCommandTakeItem(player.GetObjectId(), "pelt", 3, /*flag=*/true);
    EXPECT_FALSE(player.HasItem("pelt"));
}

TEST_F(InboundInterfaceTest, QuestsLockDoorsLeversAndTheirOwnObjectsButNoChests) {
    for (const char* kind : {"FixedItemDoor", "FixedItemDoorSwapping", "FixedItemQuestObject", "FixedItemContainer",
                             "FixedDoor", "FixedLever"})
        m_world.Record(kind, {{"Class", kind}});
    // Doors, levers and fixed items are different types, so the parameter is generic. The lock is
    // expected to hold at once, or for the chest to be ignored.
    const auto isLockedByQuest = [&](auto& object) {
        m_interface.QuestCommandLockDoor(object.GetObjectId(), true);
        return object.IsLocked();
    };
    for (const char* kind : {"FixedItemDoor", "FixedItemDoorSwapping", "FixedItemQuestObject"})
        EXPECT_TRUE(isLockedByQuest(m_world.Spawn<FixedItem>(kind))) << kind;
    EXPECT_TRUE(isLockedByQuest(m_world.Spawn<FixedDoor>("FixedDoor")));
    EXPECT_TRUE(isLockedByQuest(m_world.Spawn<FixedLever>("FixedLever")));
    EXPECT_FALSE(isLockedByQuest(m_world.Spawn<FixedItem>("FixedItemContainer")));
}

}  // namespace
}  // namespace GAME
