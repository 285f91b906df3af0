/*
 * Checks the list of what a player carries, apart from where it lies in the bags: the events it
 * sends, the tutorial it unlocks, how it finds items by record and affix, and how props hide what
 * is worn. Most tests add items by Make, which skips the bags, and then ask the inventory.
 */
#include "game/core/GameTypes.h"
#include "game/inventory/Inventory.h"
#include "game/items/ItemRelic.h"
#include "game/world/Prop.h"
#include "tests/inventory/InventoryFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;

class InventoryTest : public InventoryFixture {
protected:
    // The base class has already spawned the player when this member is initialized, so the
    // reference is valid.
    Inventory& inventory = player->GetInventory();
};

TEST_F(InventoryTest, TellsOnceOfEachItemThatComesAndGoes) {
    // Capturing has to start before the items move. The references then show the events as they
    // come in.
    const auto& added = world.Capture<GameEvent_ItemAdd>();
    const auto& removed = world.Capture<GameEvent_ItemRemove>();
    const unsigned herb = world.Make<Item>("herb").GetObjectId();
    inventory.AddItemToInventory(herb, false);
    // Neither a second addition of the same item nor the id 0 sends an event.
    inventory.AddItemToInventory(herb, false);
    inventory.AddItemToInventory(0, false);
    EXPECT_THAT(added, ElementsAre(testing::Field(&GameEvent_ItemAdd::itemId, herb)));
    inventory.RemoveItemFromInventory(herb);
    inventory.RemoveItemFromInventory(herb);
    EXPECT_THAT(removed, ElementsAre(testing::Field(&GameEvent_ItemRemove::itemId, herb)));
}

TEST_F(InventoryTest, TheMainPlayersFirstPotionAndRelicAreExplained) {
    world.Record("draught", {{"Class", "OneShot_PotionHealth"}});
    world.Record("shard", {{"Class", "ItemRelic"}});
    SpawnPlayer().GetInventory().AddItemToInventory(world.Make<Item>("shard").GetObjectId(), true);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), testing::IsEmpty()) << "somebody else's";
    Make("herb");
    Make("draught");
    Make("shard");
    // The herb unlocks nothing, so the two pages come from the draught and the shard. The shard of
    // the other player isn't counted in the three items below either.
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(13, 18));
    EXPECT_TRUE(gGameEngine->GetTutorialProgress().potionPickedUp);
    EXPECT_EQ(gGameEngine->GetTutorialProgress().itemsGiven, 3u);
}

TEST_F(InventoryTest, AnItemIsKnownByItsAffixes) {
    // A stack of two plain herbs. With the fresh one below, 3 is the count when affixes are
    // ignored.
    Make("herb", 2);
    ItemReplicaInfo info{.baseName = "herb", .prefixName = "fresh"};
    Make("herb").SetItemReplicaInfo(info);
    std::vector<unsigned> found;
    EXPECT_EQ(inventory.GetItemCount("herb", {}, {}, found, false, false), 2) << "the plain ones";
    // Case doesn't matter in the record's name, and one match in the list of prefixes is enough.
    EXPECT_EQ(inventory.GetItemCount("HERB", {"stale", "fresh"}, {}, found, false, false), 1);
    EXPECT_EQ(inventory.GetItemCount("herb", {}, {}, found, false, true), 3);
    EXPECT_TRUE(inventory.HasItemInInventory("herb", {"fresh"}, {}, true));
    EXPECT_FALSE(inventory.HasItemInInventory("herb", {"stale"}, {}, true));
}

TEST_F(InventoryTest, APropTakesThePlaceOfWhatIsWornThere) {
    world.Record("torch", {{"Class", "Prop"}, {"propAttachPoint", "R Hand"}});
    world.Record("club", {{"Class", "TestArm"}});
    Item& club = Make("club");
    player->AttachItemAction(club.GetObjectId(), EquipLocations::RightHand);
    Prop& torch = world.Make<Prop>("torch");
    player->AddEquipmentProp(&torch);
    // The club stays attached to the same hand and is just hidden, so it can show again once the
    // torch is gone.
    EXPECT_FALSE(club.IsVisible());
    player->RemoveEquipmentProp(torch.GetObjectId());
    EXPECT_TRUE(club.IsVisible());
}

TEST_F(InventoryTest, AnIdWhoseItemIsGoneHidesNoOther) {
    // The leaf is destroyed without being taken out of the bag first, so the searches below may
    // meet an id that has no object. They must pass over it and still find the herb.
    ObjectManager::DestroyObject(&Give("leaf"));
    const unsigned herb = Give("herb").GetObjectId();
    EXPECT_TRUE(inventory.IsItemInInventory("herb"));
    EXPECT_TRUE(inventory.HasItemInInventory("herb", {}, {}, true));
    EXPECT_TRUE(bags->GetSack(0)->ContainsItem("herb"));
    EXPECT_EQ(bags->GetSack(0)->GetNotFullItem("herb"), herb);
}

}  // namespace
}  // namespace GAME
