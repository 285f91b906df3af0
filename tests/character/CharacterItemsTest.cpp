/*
 * Checks how a character gains, stacks, wears, uses up and loses items, and how it keeps money and
 * counts the pieces of a set. Most tests work on one goblin that has been spawned and updated
 * once: they hand it items made from record names, act on it, then compare its bag, its worn items
 * and what ObjectManager still knows. The two loot tests make short-lived characters instead,
 * which dress themselves from a seed and are destroyed as soon as their items have been read.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "game/character/Character.h"
#include "game/character/InventoryReplica.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/equipment/Weapon.h"
#include "tests/TestWorld.h"
#include "tests/support/RelatedSeeds.h"

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

// Overrides the weapon type in code, so that a record with nothing but a class name is enough to
// get a staff.
class TestStaff : public Weapon {
    GAME_CLASS(TestStaff)
public:
    Weapon_Type GetWeaponType() const override { return Weapon_Type::Staff; }
};
REGISTER_CLASS(TestStaff, Weapon)

class TestSword : public Weapon {
    GAME_CLASS(TestSword)
public:
    Weapon_Type GetWeaponType() const override { return Weapon_Type::Sword; }
};
REGISTER_CLASS(TestSword, Weapon)

class CharacterItemsTest : public testing::Test {
protected:
    // The stack limit of 20 and the item that counts as aether come from the game engine record,
    // so they must be given when the world is built.
    CharacterItemsTest() : world({.gameEngine = {{"itemMaxStackSize", 20}, {"aetherName", "crystal"}}}) {
        world.Record("goblin", {{"Class", "Character"}, {"characterLife", 10}});
        world.Record("crystal", {{"Class", "Item"}});
        world.Record("rags", {{"Class", "Armor"}});
        world.Record("staff", {{"Class", "TestStaff"}});
        world.Record("sword", {{"Class", "TestSword"}});
        goblin = &world.Spawn<Character>("goblin");
        world.Frame();
    }

    // Returns the id and not the pointer, so that a test can ask later whether the item still
    // exists after it was used up.
    unsigned Give(const char* record, unsigned count = 1) {
        ItemReplicaInfo info;
        info.baseName = record;
        info.stackSize = count;
        Item* item = Item::CreateItem(info);
        goblin->GiveItemToCharacter(item, false);
        return item->GetObjectId();
    }
    // Keeps the order of GetAttachedItems, so two characters compare equal only if they wear the
    // same records in the same order.
    std::vector<std::string> GetWornNames(const Character& character) const {
        std::vector<std::string> names;
        for (const unsigned id : character.GetAttachedItems()) {
            names.push_back(ObjectManager::GetObject(id)->GetObjectName());
        }
        return names;
    }

    TestWorld world;
    Character* goblin = nullptr;
};

TEST_F(CharacterItemsTest, ComeAndGoInStacks) {
    // With at most 20 to a stack, 45 crystals become 20, 20 and 5, hence three entries in the bag.
    goblin->AddAether(45);
    EXPECT_EQ(goblin->GetInventory().GetInventoryItems().size(), 3u);
    EXPECT_EQ(goblin->GetCurrentAether(), 45u);
    // Upper case finds the same item. As no stack holds more than 20, taking 30 has to go through
    // several of them, and 45 - 30 leaves 15.
    EXPECT_EQ(goblin->TakeItemFromCharacter("CRYSTAL", 30, true, false, true, true), 30);
    EXPECT_EQ(goblin->GetCurrentAether(), 15u);
    // A count of zero takes nothing; it doesn't mean all of them.
    EXPECT_EQ(goblin->TakeItemFromCharacter("crystal", 0, true, false, true, true), 0);
    EXPECT_EQ(goblin->TakeItemFromCharacter("crystal", 30, true, false, true, true), 15) << "no more than there is";
    EXPECT_FALSE(goblin->HasItem("crystal"));
}

// As a quest asks for them, which doesn't count those with affixes.
TEST_F(CharacterItemsTest, PlainOnesAreTakenFirst) {
    world.Record("fine", {{"Class", "LootRandomizer"}});
    // Each of the four differs from plain rags in one field only, so every kind of improvement is
    // tested by itself.
    const ItemReplicaInfo kImproved[] = {{.baseName = "rags", .prefixName = "fine"},
                                         {.baseName = "rags", .suffixName = "fine"},
                                         {.baseName = "rags", .relicName = "claw"},
                                         {.baseName = "rags", .enchantmentName = "salve"}};
    for (const ItemReplicaInfo& improved : kImproved) goblin->GiveItemToCharacter(Item::CreateItem(improved), false);
    const std::vector<unsigned> kept = goblin->GetInventory().GetInventoryItems();
    Give("rags");
    // One plain piece stays in the bag and the other is worn, so taking two must reach the body as
    // well.
    goblin->AttachItemAction(Give("rags"), EquipLocations::Chest);
    EXPECT_EQ(goblin->TakeItemFromCharacter("rags", 2, false, true, true, false), 2);
    // Comparing ids, not just the count, proves that the four improved pieces are the very same
    // ones as before.
    EXPECT_EQ(goblin->GetInventory().GetInventoryItems(), kept);
    // With the plain ones gone the improved ones are taken too, and asking for 9 yields the 4 that
    // are left.
    EXPECT_EQ(goblin->TakeItemFromCharacter("rags", 9, false, true, true, false), 4);
}

TEST_F(CharacterItemsTest, MoveBetweenBagAndBody) {
    const unsigned rags = Give("rags");
    goblin->AttachItemAction(rags, EquipLocations::Chest);
    EXPECT_THAT(goblin->GetInventory().GetInventoryItems(), IsEmpty());
    EXPECT_THAT(goblin->GetAttachedItems(), ElementsAre(rags));
    // Wearing an item moves it out of the bag but not away from its owner, who remains its parent.
    EXPECT_EQ(ObjectManager::GetObject<Item>(rags)->GetParent(), goblin);

    std::vector<InventoryReplica> replica;
    Give("crystal", 3);
    goblin->GetInventoryReplica(replica);
    Character& twin = world.Spawn<Character>("goblin");
    for (InventoryReplica& entry : replica) entry.item.itemId = 0;  // the twin has things of its own
    twin.SetInventoryReplica(replica);
    // The replica carries the worn rags together with their place, and the crystals with their
    // count, so the twin ends up dressed the same way and with 3 aether.
    EXPECT_EQ(twin.GetCombatManager().GetEquipManager().GetItemId(EquipLocations::Chest), twin.GetAttachedItems()[0]);
    EXPECT_EQ(twin.GetCurrentAether(), 3u);

    // The second call finds nothing to take off and must change nothing. If it put the rags into
    // the bag again, there would be three entries instead of the rags and the crystals.
    goblin->DetachItemAction(rags);
    goblin->DetachItemAction(rags);
    EXPECT_EQ(goblin->GetInventory().GetInventoryItems().size(), 2u);
}

TEST_F(CharacterItemsTest, AreUsedUpUnitByUnit) {
    const unsigned crystals = Give("crystal", 2);
    goblin->UseInventoryItem(crystals, ItemSource::Inventory, true);
    // The first use takes one unit of two and leaves the object alive; the second takes the last
    // unit, and the object goes with it.
    ASSERT_NE(ObjectManager::GetObject(crystals), nullptr) << "another machine took it for the last one";
    goblin->UseInventoryItem(crystals, ItemSource::Inventory, true);
    EXPECT_EQ(ObjectManager::GetObject(crystals), nullptr);
    EXPECT_THAT(goblin->GetInventory().GetInventoryItems(), IsEmpty());

    const unsigned sword = Give("sword");
    goblin->UseInventoryItem(sword, ItemSource::Inventory, true);
    EXPECT_EQ(ObjectManager::GetObject(sword), nullptr) << "what never stacks goes with its first use";
}

TEST_F(CharacterItemsTest, OneSeedDressesEverybodyAlike) {
    // The chest and the left hand are filled about half the time, the right hand each time. Every
    // slot has a single candidate, so the 10 given to that candidate doesn't lower the chance of
    // the slot.
    world.Record("guard", {{"Class", "Character"},
                           {"characterLife", 10},
                           {"chanceToEquipChest", 50},
                           {"lootChestItem1", "rags"},
                           {"chanceToEquipChestItem1", 10},
                           {"chanceToEquipRightHand", 100},
                           {"lootRightHandItem1", "sword"},
                           {"chanceToEquipRightHandItem1", 10},
                           {"chanceToEquipLeftHand", 50},
                           {"lootLeftHandItem1", "staff"},
                           {"chanceToEquipLeftHandItem1", 10}});
    int numStaffs = 0, numRags = 0;
    for (unsigned seed = 1; seed <= 40; ++seed) {
        Character& guard = world.Make<Character>("guard");
        // The factor spreads the seeds from 1000003 to 40000120, so neighbouring rounds don't
        // start from neighbouring numbers. The largest still fits an unsigned.
        guard.LoadLootFromSeed(seed * 1000003, 5);
        const std::vector<std::string> worn = GetWornNames(guard);
        numStaffs += static_cast<int>(std::ranges::count(worn, "staff"));
        numRags += static_cast<int>(std::ranges::count(worn, "rags"));
        // The right hand asks for a sword every time and the left for a staff every other time.
        // Since both can't be worn together, exactly one of them must remain whichever way the
        // roll goes.
        EXPECT_EQ(std::ranges::count(worn, "staff") + std::ranges::count(worn, "sword"), 1)
            << "a staff needs both hands";

        const LootStruct loot = guard.GetLootStruct();
        EXPECT_EQ(loot.neck, loot.head + 1) << "consecutive, so that a message needs only the first";
        EXPECT_EQ(loot.medal, loot.head + 12);
        // The guard is gone before the copy is made, so the copy can rely only on the loot struct.
        // The names in worn are strings and outlive it.
        ObjectManager::DestroyObject(&guard);
        Character& copy = world.Make<Character>("guard");
        copy.LoadLootFromStruct(loot);
        EXPECT_EQ(GetWornNames(copy), worn);
        ObjectManager::DestroyObject(&copy);
    }
    // At 50 percent, 40 guards should give about 20 of each. Accepting 9 to 31 leaves room for
    // chance, yet catches a slot that is nearly always or nearly never filled.
    EXPECT_THAT((std::vector{numStaffs, numRags}), Each(testing::AllOf(testing::Gt(8), testing::Lt(32))));
}

// Dressed one after the other, as a band of them is.
TEST_F(CharacterItemsTest, NoTwoThingsThatABandWearsAreRolledAlike) {
    world.Record("bandit", {{"Class", "Character"},
                            {"characterLife", 10},
                            {"chanceToEquipChest", 70},
                            {"lootChestItem1", "rags"},
                            {"chanceToEquipChestItem1", 10},
                            {"chanceToEquipLegs", 70},
                            {"lootLegsItem1", "rags"},
                            {"chanceToEquipLegsItem1", 10},
                            {"chanceToEquipRightHand", 100},
                            {"lootRightHandItem1", "sword"},
                            {"chanceToEquipRightHandItem1", 10}});
    std::vector<unsigned> seeds;
    for (int i = 0; i < 200; ++i) {
        Character& bandit = world.Make<Character>("bandit");
        // The seeds are drawn from the game's own generator one after the other, so a pattern
        // between successive seeds would show up in the items.
        bandit.LoadLootFromSeed(gGameEngine->GetRandomGen().GenerateSeed(), 5);
        for (const unsigned id : bandit.GetAttachedItems())
            seeds.push_back(ObjectManager::GetObject<Item>(id)->GetRecord().seed);
        ObjectManager::DestroyObject(&bandit);
    }
    // Each bandit wears 0.7 + 0.7 + 1 = 2.4 things on average, about 480 for 200 of them. The
    // check makes sure that the comparison below has enough to work on.
    EXPECT_GT(seeds.size(), 400u);
    // Seeds of the whole band go into one list, so items of different bandits are compared as well
    // as those of one.
    EXPECT_EQ(CountRelated(seeds), 0);
}

TEST_F(CharacterItemsTest, MoneyNeitherOverflowsNorBecomesDebt) {
    goblin->AddMoney(1'999'999'999);
    // The true sum of 5999999999 doesn't fit 32 bits and would wrap to 1705032703, so the cap of
    // two billion must be applied without adding in 32 bits first.
    goblin->AddMoney(4'000'000'000);
    EXPECT_EQ(goblin->GetCurrentMoney(), 2'000'000'000u);
    // Taking more than there is stops at zero; an unsigned subtraction would wrap round to a
    // fortune.
    goblin->SubtractMoney(4'000'000'000);
    EXPECT_EQ(goblin->GetCurrentMoney(), 0u);
}

TEST_F(CharacterItemsTest, PiecesOfASetCountByTheirKind) {
    goblin->AddItemToSet("records/set", "ring");
    goblin->AddItemToSet("records/set", "ring");
    // Backslashes and capitals name the same set, and the second ring adds no new kind, so the
    // three calls leave two kinds.
    goblin->AddItemToSet("records\\SET", "cloak");
    EXPECT_EQ(goblin->GetNumberOfItemsInSet("records/set"), 2);
    // Every piece put on needs its own removal, as a kind disappears only when its last piece
    // does.
    goblin->RemoveItemFromSet("records/set", "ring");
    EXPECT_THAT(goblin->GetItemsInSet("records/set"), ElementsAre("ring", "cloak")) << "one ring is still worn";
    goblin->RemoveItemFromSet("records/set", "ring");
    EXPECT_EQ(goblin->GetNumberOfItemsInSet("records/set"), 1);
}

}  // namespace GAME
