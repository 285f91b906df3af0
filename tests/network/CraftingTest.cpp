// Crafting, recovery, dismantling and tinkering, as the host asks for them through the player's controller. The world
// fails a test that leaves an object behind.
#include "engine/core/Random.h"
#include "game/inventory/InventorySack.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/items/loot/LootRandomizerTable.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/player/PlayStats.h"
#include "tests/network/CommandScene.h"

namespace GAME {
namespace {

// Sends crafting and enchanter orders through the hero's controller, or runs a command directly,
// and compares what is owned afterwards. Pack, Hold, Stash and Transfer lay out the goods.
// GetGoods then lets frames pass and writes bags, body, both stashes and money into one line,
// while GetOnlyItem returns the one item that should be left. Orders sent through the controller
// take effect in later frames, so a test has to run frames before it looks. Within a test the hero
// keeps goods and money from step to step, so later expectations build on earlier ones.
class CraftingTest : public testing::Test, protected CommandScene {
protected:
    // The entry in the stash outlives the item that was handed in, so that item is destroyed here;
    // otherwise it would be left over at the end of the test.
    void Stash(const ItemReplicaInfo& record) {
        Item* item = Item::CreateItem(record);
        EXPECT_TRUE(hero.AddItemToPrivateStash(item->GetObjectId(), /*silent=*/true));
        ObjectManager::DestroyObject(item);
    }
    void Transfer(const ItemReplicaInfo& record) {
        Item* item = Item::CreateItem(record);
        EXPECT_TRUE(gGameEngine->AddItemToTransfer(item->GetObjectId(), 0, /*silent=*/true));
        ObjectManager::DestroyObject(item);
    }

    // Bags and body | stash | transfer stash | money, once the commands have run.
    std::string GetGoods() {
        // The orders are still on their way when a test asks for the goods; without these frames
        // the line would show the state before them.
        world.Frames(4);
        const auto list = [](const InventorySack& sack) {
            std::vector<unsigned> itemIds;
            for (const auto& [itemId, rect] : sack.GetInventory()) itemIds.push_back(itemId);
            return List(itemIds);
        };
        return List(GetOwnedIds()) + " | " + list(hero.GetPrivateStash()) + " | " +
               list(*gGameEngine->GetCurrentTransferSack()) + " | " + std::to_string(hero.GetCurrentMoney());
    }
    std::vector<unsigned> GetOwnedIds() const {
        // Worn and held items aren't in the bags, so they are appended. A ring on the finger
        // counts as owned just like one in a bag.
        std::vector<unsigned> itemIds = hero.GetInventory().GetInventoryItems();
        std::ranges::copy(hero.GetAttachedItems(), std::back_inserter(itemIds));
        return itemIds;
    }
    // The size check doesn't stop the test: with several items the first is returned, and with
    // none at(0) throws.
    Item& GetOnlyItem() {
        world.Frames(4);
        EXPECT_THAT(GetOwnedIds(), testing::SizeIs(1));
        return *ObjectManager::GetObject<Item>(GetOwnedIds().at(0));
    }
};

// Of 7 ore, 3 come from the bags, 3 from the stash and 1 from the transfer stash, which keeps 2.
// The bags alone cover the 2 salt and keep 1. The 4 herbs of the base reagent skip the bags: 3
// come from the stash and 1 from the transfer stash.
TEST_F(CraftingTest, ReagentsComeFromTheBagsThenTheStashThenTheTransferStash) {
    for (const char* reagent : {"ore", "salt", "herb"}) {
        Pack({.baseName = reagent, .stackSize = 3});
        Stash({.baseName = reagent, .stackSize = 3});
        Transfer({.baseName = reagent, .stackSize = 3});
    }
    CreateArtifactConfigInfo order{
        .itemId = 900, .itemName = "unknown", .seed = 7, .baseReagent = {"herb", 4}, .cost = 300};
    order.reagents[0] = {"ore", 7};
    // Slots 1 to 4 stay empty, so a gap in the list must not end the search for reagents.
    order.reagents[5] = {"salt", 2};
    const std::string before = GetGoods();
    // An item name without a record refuses the whole order: reagents, money and the count of
    // crafted items stay as they were.
    GetController().SendCreateArtifactCmd(order);
    EXPECT_EQ(GetGoods(), before);
    EXPECT_EQ(hero.GetPlayStats().GetNumberOfItemsCrafted(), 0u);
    world.ClearLogs();

    order.itemName = "ring";
    GetController().SendCreateArtifactCmd(order);
    EXPECT_EQ(GetGoods(), "herb x3, ring, salt | salt x3 | herb x2, ore x2, salt x3 | 700")
        << "the base reagent never comes from the bags";
    // The new item gets the id and the seed that the order brought, so the sender knows beforehand
    // under which id to find it.
    EXPECT_EQ(ObjectManager::GetObject<Item>(900)->GetRecord().seed, 7u);
    EXPECT_EQ(hero.GetPlayStats().GetNumberOfItemsCrafted(), 1u);
}

// A quantity of 0 makes one claw like a quantity of 1, so five claws come out of the three orders.
// The first of each order is completed, and these three share a stack; the two further ones of the
// last order stay single pieces.
TEST_F(CraftingTest, OnlyTheFirstUnitIsCompletedAndCounted) {
    for (const unsigned quantity : {0, 1, 3}) {
        const unsigned itemId = ObjectManager::CreateObjectID();
        const unsigned crafted = hero.GetPlayStats().GetNumberOfItemsCrafted();
        // The price of 600 is covered only once by the 1000 at the start. The second order takes
        // the remaining 400 and the third finds nothing, yet both are carried out and the money
        // stops at 0.
        GetController().SendCreateArtifactCmd(
            {.itemId = itemId, .itemQuantity = quantity, .itemName = "claw", .cost = 600, .completeRelic = true});
        world.Frames(2);
        EXPECT_EQ(hero.GetPlayStats().GetNumberOfItemsCrafted(), crafted + 1);
    }
    EXPECT_EQ(GetGoods(), "claw, claw, claw x3 |  |  | 0") << "complete relics stack, pieces don't";
}

// The order asks for 4 ore while the other player carries 1. The ring is made all the same and
// that ore is used up, but the shortfall isn't taken from the stashes here, which belong to the
// hero. The hero's money stays as well.
TEST_F(CraftingTest, AnotherPlayersCraftLeavesTheStashesOfThisMachineAlone) {
    Stash({.baseName = "ore"});
    Transfer({.baseName = "ore"});
    Player& other = world.Spawn<Player>("hero");
    other.GiveItemToCharacter(Item::CreateItem({.baseName = "ore"}), /*quiet=*/true);
    Receive(CreateArtifactConfigCmd(
        other.GetObjectId(), {.itemId = 900, .itemName = "ring", .baseReagent = {"ore", 1}, .reagents = {{"ore", 3}}}));
    EXPECT_EQ(List(other.GetInventory().GetInventoryItems()), "ring");
    EXPECT_EQ(GetGoods(), " | ore | ore | 1000");
}

// Recovering the relic wins over removing the enchantment when both are asked for, and uses up the
// ring. Without a relic the ring remains. Removing the enchantment leaves the claw in its place,
// unless there is no enchantment, as in the last case: then the claw goes, just as it does when
// neither flag is set.
TEST_F(CraftingTest, AnEnchanterRecoversTheRelicOrStripsTheEquipment) {
    const struct {
        const char *relic, *enchantment;
        bool recoverRelic, removeEnchantment;
        const char* left;
    } cases[] = {
        {"claw", "oil", true, true, "claw"},       {"", "oil", true, false, "ring"},
        {"claw", "oil", false, true, "ring+claw"}, {"claw", "oil", false, false, "ring"},
        {"claw", "", false, true, "ring"},
    };
    for (const auto& c : cases) {
        const unsigned ringId =
            Hold({.baseName = "ring", .relicName = c.relic, .enchantmentName = c.enchantment, .var1 = 2});
        Item& ring = *ObjectManager::GetObject<Item>(ringId);
        ring.SetSoulbound(true);
        // The enchanter takes 25.5 percent of the item's cost, rounded down: 25 for a cost of 100.
        // It has to be worked out before the order, which may destroy the ring or change its
        // worth.
        const unsigned price = ring.GetItemCost(false) * 255 / 1000, recoveredId = ObjectManager::CreateObjectID();
        // With a price of 0 the money would look the same whether or not the enchanter was paid.
        ASSERT_GT(price, 0u);
        hero.SetCurrentMoney(1000);
        GetController().SendEnchanterRecoveryCmd(ringId, recoveredId, c.recoverRelic, c.removeEnchantment);
        EXPECT_EQ(GetGoods(), c.left + (" |  |  | " + std::to_string(1000 - price)));
        const Item& left = GetOnlyItem();
        EXPECT_FALSE(left.IsSoulbound());
        const auto* relic = DynamicCast<ItemRelic>(&left);
        // A recovered relic is a new object under the id sent with the order, while stripped
        // equipment stays the same object. The relic's level comes from var1 of the ring.
        EXPECT_EQ(left.GetObjectId(), relic ? recoveredId : ringId);
        if (relic) EXPECT_EQ(relic->GetRelicLevel(), 2u);
        // The next round again expects a single item, so this one has to be gone by then.
        GetController().SendRemoveItemFromInventory(left.GetObjectId());
        world.Frames(2);
    }
}

TEST_F(CraftingTest, ARelicThatCantBeRecoveredStaysInTheEquipment) {
    const unsigned ringId = Hold({.baseName = "ring", .relicName = "claw", .var1 = 2});
    // The id for the relic is already taken by the hero, so the relic can't be created. The ring
    // must keep its claw then, and nothing is charged.
    GetController().SendEnchanterRecoveryCmd(ringId, /*recoveredId=*/heroId, /*recoverRelic=*/true, false);
    EXPECT_EQ(GetGoods(), "ring+claw |  |  | 1000");
    world.ClearLogs();
}

TEST_F(CraftingTest, AnItemThatIsSoldBeforeTheEnchantersTurnDoesNotComeBack) {
    const auto hold = [&] { return Hold({.baseName = "ring", .relicName = "claw", .var1 = 2}); };
    const unsigned recoveredFromId = hold(), tinkeredId = hold();
    GetController().SendEnchanterRecoveryCmd(recoveredFromId, ObjectManager::CreateObjectID(), /*recoverRelic=*/true,
                                             /*removeEnchantment=*/false);
    GetController().SendEnchanterTinkerCmd(tinkeredId, "", 0);
    // Both removals are sent before a frame has run, so the enchanter's orders find their items
    // gone. Neither the ring nor its claw may reappear, and the recovery isn't charged.
    for (const unsigned itemId : {recoveredFromId, tinkeredId}) GetController().SendRemoveItemFromInventory(itemId);
    EXPECT_EQ(GetGoods(), " |  |  | 1000");
}

// The item goes into the stash, but its result turns up among the hero's own goods with both
// stashes empty. That holds for recovering, stripping and tinkering, from either stash.
TEST_F(CraftingTest, WhatAnEnchanterWorksOnLeavesItsStash) {
    const auto stash = [&](bool isShared) {
        const ItemReplicaInfo ring{.baseName = "ring", .relicName = "claw", .var1 = 2};
        isShared ? Transfer(ring) : Stash(ring);
        return (isShared ? *gGameEngine->GetCurrentTransferSack() : hero.GetPrivateStash()).GetFirstItem();
    };
    for (const bool isShared : {false, true}) {
        for (const bool recoverRelic : {false, true}) {
            GetController().SendEnchanterRecoveryCmd(stash(isShared), ObjectManager::CreateObjectID(), recoverRelic,
                                                     /*removeEnchantment=*/false);
            // The first 12 characters end at the last bar and leave out the money, which shrinks
            // from round to round.
            EXPECT_EQ(GetGoods().substr(0, 12), recoverRelic ? "claw |  |  |" : "ring |  |  |");
            GetController().SendRemoveItemFromInventory(GetOnlyItem().GetObjectId());
        }
        GetController().SendEnchanterTinkerCmd(stash(isShared), "", 0);
        EXPECT_EQ(GetGoods().substr(0, 17), "ring+claw |  |  |");
        GetController().SendRemoveItemFromInventory(GetOnlyItem().GetObjectId());
    }
}

// Three units of 2 ore are 6, which together with the 9 in the bags make 15: a stack of 10 and one
// of 5. A quantity of 0 still gives one unit, as the herb shows, and a bonus id of 0 means no
// bonus.
TEST_F(CraftingTest, DismantlingGivesEveryUnitAndTheBonusItem) {
    // The test doesn't destroy these items itself: the order takes them over by their ids.
    const auto make = [](const char* record, unsigned stackSize) {
        return Item::CreateItem({.baseName = record, .stackSize = stackSize})->GetObjectId();
    };
    Pack({.baseName = "ore", .stackSize = 9});
    GetController().SendEnchanterDismantleCmd(make("ore", 2), 3, make("salt", 1), 100);
    EXPECT_EQ(GetGoods(), "ore x10, ore x5, salt |  |  | 900");
    GetController().SendEnchanterDismantleCmd(0, 3, make("salt", 1), 100);
    EXPECT_EQ(GetGoods(), "ore x10, ore x5, salt x2 |  |  | 900") << "without the first item nothing is paid";
    GetController().SendEnchanterDismantleCmd(make("herb", 1), 0, 0, 100);
    EXPECT_EQ(GetGoods(), "herb, ore x10, ore x5, salt x2 |  |  | 800");
}

TEST_F(CraftingTest, TinkeringRollsANewSeedAndABonusFromIt) {
    world.Record("bonuses", {{"Class", "LootRandomizerTable"},
                             {"randomizerName1", "luck"},
                             {"randomizerWeight1", 1},
                             {"randomizerName2", "might"},
                             {"randomizerWeight2", 1}});
    // The claw starts with "old", which isn't in the table, so a bonus that was merely kept would
    // be noticed.
    for (const char* bonus : {"luck", "might", "old"}) world.Record(bonus, {{"Class", "LootRandomizer"}});
    unsigned itemId = Hold({.baseName = "claw", .seed = 7, .relicBonus = "old", .var1 = 2});
    for (unsigned round = 1; round <= 8; ++round) {
        // Each tinkering uses up one aether. If it stayed behind, GetOnlyItem would find two
        // items.
        Pack({.baseName = "aether"});
        RandomUniformLocked seeds;
        seeds.SetSeed(round * 1234567);
        // Both generators start from the same seed, so the test can foretell the seed that the
        // command draws. The command is executed directly, because frames in between could draw
        // numbers from the game's generator first.
        gGameEngine->GetRandomGen().SetSeed(round * 1234567);
        EnchanterTinkerConfigCmd(heroId, itemId, "bonuses", 10).Execute();

        const ItemReplicaInfo& record = GetOnlyItem().GetRecord();
        // The tinkered claw is a new object, so its id must differ from the old one. The exchange
        // also stores the new id for the next round.
        EXPECT_NE(std::exchange(itemId, record.itemId), record.itemId);
        EXPECT_EQ(record.seed, seeds.GenerateSeed());
        EXPECT_EQ(record.var1, 2u);
        LootRandomizerTable bonuses;
        bonuses.ManualLoad("bonuses");
        // The bonus depends on nothing but the item's new seed: the same table rolled with it
        // again must give the same bonus.
        RandomUniform generator(record.seed);
        std::string bonus;
        bonuses.GetRandomizerName(bonus, generator);
        EXPECT_EQ(record.relicBonus, bonus);
    }
    // Eight rounds at 10 each take 80 from the 1000.
    EXPECT_EQ(hero.GetCurrentMoney(), 920u);

    GetController().SendEnchanterTinkerCmd(itemId, "", 0);
    EXPECT_TRUE(GetOnlyItem().IsComplete()) << "without a table";
    EXPECT_EQ(GetOnlyItem().GetRecord().relicBonus, "");
}

TEST_F(CraftingTest, ATinkeredRingKeepsItsRelicWhole) {
    GetController().SendEnchanterTinkerCmd(Hold({.baseName = "ring", .relicName = "claw", .var1 = 3}), "", 0);
    EXPECT_TRUE(static_cast<const ItemEquipment&>(GetOnlyItem()).GetRelic()->IsComplete());
}

TEST_F(CraftingTest, TinkeringWithAnItemThatCantBeMadeAnewTakesNothing) {
    Pack({.baseName = "aether", .stackSize = 2});
    // An item created without a record can't be created a second time, so the order is refused
    // before the aether or the 10 are taken.
    const unsigned recordlessId = ObjectManager::CreateObject<Item>("OneShot")->GetObjectId();
    hero.GetInventory().AddItemToInventory(recordlessId, /*quiet=*/true);
    const std::string before = GetGoods();
    GetController().SendEnchanterTinkerCmd(recordlessId, "", 10);
    EXPECT_EQ(GetGoods(), before);
    world.ClearLogs();

    GetController().SendRemoveItemFromInventory(recordlessId);
    GetController().SendEnchanterTinkerCmd(recordlessId, "", 10);
    EXPECT_EQ(GetGoods(), "aether |  |  | 990") << "for an item that is gone the enchanter is paid all the same";
}

}  // namespace
}  // namespace GAME
