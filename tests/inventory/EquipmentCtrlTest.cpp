/*
 * Drives the equipment controller of a spawned player through its slots and compares two views of
 * the result. GetItem tells which id a slot holds, while IsWorn asks the EquipManager what counts
 * in combat, after frames in which the waiting commands run. The two may differ: an item can keep
 * its slot and yet not count. AutoInsertItem fills what is free, PlaceItem swaps and hands back
 * what was there, and SmartAutoInsert reports what it displaces. The last test writes the slots to
 * two kinds of stream and reads them into new players.
 */
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/EquipmentCtrl.h"
#include "tests/inventory/InventoryFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using Slot = EquipmentCtrlLocation;

class EquipmentCtrlTest : public InventoryFixture {
protected:
    EquipmentCtrlTest() {
        // The two numbers go into the record, from which TestArm::Load reads them back as hand
        // types. The test can so invent weapons without a real weapon class for each.
        const auto weapon = [this](const char* name, int right, int left, int strength = 0) {
            world.Record(name, {{"Class", "TestArm"},
                                {"bitmap", "small.tex"},
                                {"right", right},
                                {"left", left},
                                {"strengthRequirement", strength}});
        };
        // The first number is the hand type for the right hand and the second for the left, and 0
        // means that the thing doesn't go into that hand. A sword has both, a spear has a right
        // one alone and a shield a left one alone.
        weapon("sword", 0x002, 0x001);
        weapon("pistol", 0x080, 0x040);
        weapon("spear", 0x008, 0);
        weapon("shield", 0, 0x020);
        weapon("maul", 0x200, 0);
        weapon("heavy sword", 0x002, 0x001, 500);
    }

    unsigned MakeId(const char* record) { return Make(record).GetObjectId(); }
    // PlaceItem changes the id it is given, so the return value is what the caller now holds
    // instead: the item that was displaced, 0 for none, or the same id if the placing was refused.
    unsigned Place(Slot slot, unsigned itemId) {
        equipment->PlaceItem(slot, itemId);
        return itemId;
    }
    bool IsWorn(unsigned itemId) {  // once its commands have run
        // What is worn changes through commands, so asking in the same frame would still give the
        // former state.
        world.Frames(2);
        return player->GetCombatManager().GetEquipManager().HasItem(itemId);
    }
};

TEST_F(EquipmentCtrlTest, EachKindOfThingHasItsSlot) {
    struct Case {
        const char* kind;
        Slot slot;
        // False for a kind that leaves its slot as it is when a second one of the kind comes
        // along.
        bool replacesAnother = true;  // by itself
    };
    // At least one row must name Case, because a bare braced row gives the loop no type to deduce.
    for (const auto& [kind, slot, replacesAnother] : {Case{"ArmorProtective_Head", Slot::Head},
                                                      {"ArmorJewelry_Amulet", Slot::Neck},
                                                      {"ArmorJewelry_Medal", Slot::Medal},
                                                      Case{"ArmorProtective_Hands", Slot::Hands},
                                                      {"ArmorJewelry_Bracelet", Slot::Hands, false},
                                                      Case{"ArmorProtective_Chest", Slot::Chest},
                                                      {"ArmorMisc_Vestment", Slot::Chest, false}}) {
        world.Record(kind, {{"Class", kind}});
        const unsigned first = MakeId(kind), second = MakeId(kind);
        EXPECT_TRUE(equipment->AutoInsertItem(first)) << kind;
        EXPECT_EQ(equipment->GetItem(slot), first) << kind;
        // The slot is taken by the first one, and AutoInsertItem doesn't swap.
        EXPECT_FALSE(equipment->AutoInsertItem(second)) << kind;
        bool flag = true;
        EXPECT_TRUE(equipment->CanItemBePlaced(slot, second, flag)) << kind << ": placing swaps, whatever the flag";
        EXPECT_FALSE(equipment->CanItemBePlaced_Legs(second, /*onlyIfEmpty=*/false)) << kind;
        std::vector<unsigned> displaced;
        EXPECT_EQ(equipment->SmartAutoInsert(second, displaced), replacesAnother) << kind;
        EXPECT_EQ(IsWorn(second), replacesAnother) << kind;
        // Gloves and bracelets share the hands, and chest armor and vestments the chest. Whatever
        // stayed behind would make the first insertion of the next row fail.
        EXPECT_TRUE(equipment->RemoveItem(replacesAnother ? second : first)) << kind;
    }
}

TEST_F(EquipmentCtrlTest, RingsTakeTwoFingersAndThenTheSecondOne) {
    world.Record("ring", {{"Class", "ArmorJewelry_Ring"}});
    const unsigned first = MakeId("ring"), second = MakeId("ring"), third = MakeId("ring");
    EXPECT_TRUE(equipment->AutoInsertItem(first));
    EXPECT_TRUE(equipment->AutoInsertItem(second));
    std::vector<unsigned> displaced;
    // With both fingers taken, the ring on the second one gives way and the first stays.
    EXPECT_TRUE(equipment->SmartAutoInsert(third, displaced));
    EXPECT_THAT(displaced, ElementsAre(second));
    EXPECT_EQ(equipment->GetItem(Slot::Finger1), first);
    EXPECT_EQ(equipment->GetItem(Slot::Finger2), third);
}

TEST_F(EquipmentCtrlTest, HandsHoldWhatGoesTogether) {
    struct Case {
        const char* right;
        const char* left;
        bool allowed;
        // Bits of the left hand types that may join a weapon in the right hand: 0x001 is that of
        // the sword, 0x040 that of the pistol. Even with both, 0x041, a pistol and a sword don't
        // go together.
        int dualWield = 0;
    };
    for (const Case& pair : {Case{"sword", "shield", true},
                             {"spear", "shield", true},
                             {"pistol", "shield", true},
                             {"maul", "shield", true},
                             Case{"sword", "sword", false},
                             {"sword", "sword", true, 0x001},
                             {"pistol", "pistol", false, 0x001},
                             Case{"pistol", "pistol", true, 0x040},
                             {"pistol", "sword", false, 0x041},
                             {"sword", "spear", false}}) {
        equipment->SetAllowDualWeapons(static_cast<EquipmentHandTypes>(pair.dualWield));
        const unsigned right = MakeId(pair.right);
        Place(Slot::HandRight, right);
        // This asks without placing, so the left hand stays empty, and emptying the right hand
        // below is enough to start the next pair afresh.
        EXPECT_EQ(equipment->CanItemBePlaced_HandLeft(MakeId(pair.left), /*onlyIfEmpty=*/false, /*otherSet=*/false),
                  pair.allowed)
            << pair.right << " and " << pair.left << " with " << pair.dualWield;
        equipment->RemoveItem(right);
    }
}

TEST_F(EquipmentCtrlTest, AThingForBothHandsFillsThem) {
    const unsigned shield = MakeId("shield"), maul = MakeId("maul"), sword = MakeId("sword");
    Place(Slot::HandLeft, shield);
    // The right hand is free, but the maul needs the left one too, and the shield is there.
    EXPECT_FALSE(equipment->IsEquipSlotEmpty(maul));
    EXPECT_EQ(Place(Slot::HandRight, maul), shield);
    EXPECT_EQ(equipment->GetItem(Slot::HandLeft), maul);
    EXPECT_EQ(Place(Slot::HandLeft, shield), maul) << "both hands are empty now";
    EXPECT_EQ(equipment->GetItem(Slot::HandRight), 0u);
    Place(Slot::HandRight, sword);

    std::vector<unsigned> displaced;
    // True although nothing has moved yet. With two items in the way the method just lists them,
    // and the caller has to remove both and call again.
    EXPECT_TRUE(equipment->SmartAutoInsert(maul, displaced));
    EXPECT_THAT(displaced, ElementsAre(sword, shield)) << "the caller takes them off first";
    EXPECT_EQ(equipment->GetItem(Slot::HandRight), sword);
}

TEST_F(EquipmentCtrlTest, AShieldBesideAThingForBothHandsLeavesAlone) {
    const unsigned shield = MakeId("shield"), other = MakeId("shield"), maul = MakeId("maul"), sword = MakeId("sword");
    Place(Slot::HandRight, sword);
    Place(Slot::HandLeft, shield);
    // With a sword in the right hand the maul takes the place of the sword alone, and the shield
    // stays. In the test above the right hand was empty, and the maul pushed the shield out.
    EXPECT_EQ(Place(Slot::HandRight, maul), sword);
    EXPECT_EQ(Place(Slot::HandLeft, other), other) << "it would displace two";
    std::vector<unsigned> displaced;
    EXPECT_TRUE(equipment->SmartAutoInsert(other, displaced));
    EXPECT_THAT(displaced, ElementsAre(shield, maul));
    // Once the shield is gone, the maul is still in the right hand and still counts.
    EXPECT_TRUE(equipment->RemoveItem(shield));
    EXPECT_EQ(equipment->GetItem(Slot::HandRight), maul);
    EXPECT_TRUE(IsWorn(maul));
}

TEST_F(EquipmentCtrlTest, WhatIsTooHeavyStaysInItsPlaceButDoesNotCount) {
    const unsigned sword = MakeId("heavy sword");
    // AutoInsertItem heeds the requirement of 500, but placing by hand does not. The sword
    // therefore counts until AttributesHaveChanged has the requirements looked at again.
    EXPECT_FALSE(equipment->AutoInsertItem(sword));
    Place(Slot::HandRight, sword);
    EXPECT_TRUE(IsWorn(sword));
    equipment->AttributesHaveChanged();
    EXPECT_FALSE(IsWorn(sword));
    EXPECT_EQ(equipment->GetItem(Slot::HandRight), sword);
    equipment->SetIgnoreRequirements(true);
    EXPECT_TRUE(IsWorn(sword));
}

TEST_F(EquipmentCtrlTest, ASecondWeaponCountsAsLongAsASkillAllowsIt) {
    equipment->SetAllowDualWeapons(EquipmentHandTypes::MeleeLeft);
    const unsigned first = MakeId("sword"), second = MakeId("sword");
    EXPECT_TRUE(equipment->AutoInsertItem(first));
    EXPECT_TRUE(equipment->AutoInsertItem(second));
    EXPECT_TRUE(IsWorn(second));
    // Taking the permission away stops the left sword from counting, but it keeps its slot.
    equipment->SetAllowDualWeapons(EquipmentHandTypes::None);
    EXPECT_FALSE(IsWorn(second));
    EXPECT_TRUE(IsWorn(first));
    EXPECT_EQ(equipment->GetItem(Slot::HandLeft), second);
}

TEST_F(EquipmentCtrlTest, ChangesBetweenTwoSetsOfWeapons) {
    const unsigned sword = MakeId("sword"), maul = MakeId("maul");
    Place(Slot::HandRight, sword);
    // A copy, because placing may overwrite the id, and the checks below still need that of the
    // maul.
    unsigned other = maul;
    equipment->PlaceItem_HandRight(other, true, true);
    EXPECT_FALSE(IsWorn(maul));
    bool isAlternate = false;
    // The maul was placed by the right hand but is found in the left, since it fills both. The
    // flag tells that this is the resting set.
    EXPECT_EQ(equipment->GetEquippedLocation(maul, isAlternate), Slot::HandLeft);
    EXPECT_TRUE(isAlternate);

    hands->SetAlternateEquipment(true);
    EXPECT_TRUE(IsWorn(maul));
    EXPECT_FALSE(IsWorn(sword));
    EXPECT_EQ(equipment->GetItem(Slot::HandRight), maul);
    EXPECT_TRUE(equipment->RemoveItem(sword)) << "from the set that rests";
    EXPECT_FALSE(equipment->RemoveItem(sword));
    EXPECT_TRUE(equipment->RemoveItem(0)) << "an empty slot matches";
}

TEST_F(EquipmentCtrlTest, IsReadBackAsItWasSaved) {
    Place(Slot::HandRight, MakeId("sword"));
    Place(Slot::HandLeft, MakeId("shield"));
    unsigned maul = MakeId("maul");
    equipment->PlaceItem_HandRight(maul, true, true);
    world.Frames(2);
    // Each call spawns a player of its own, so the second format can't pass on what the first one
    // has read.
    const auto expectSame = [this](auto read) {
        Player& other = SpawnPlayer();
        EquipmentCtrl& copy = other.GetControllerAs<ControllerPlayer>()->GetEquipmentCtrl();
        read(copy);
        const EquipManager& worn = other.GetCombatManager().GetEquipManager();
        EXPECT_TRUE(worn.HasItem("sword") && worn.HasItem("shield") && !worn.HasItem("maul"));
        // The maul belongs to the resting set: it must be carried after the load, but not worn
        // until the sets change.
        EXPECT_TRUE(other.GetInventory().IsItemInInventory("maul"));
        EXPECT_TRUE(copy.IsItemAttached(copy.GetItem(Slot::HandLeft)));
        copy.SetAlternateEquipment(true);
        EXPECT_EQ(ObjectManager::GetObject(copy.GetItem(Slot::HandRight))->GetObjectName(), "maul");
        EXPECT_EQ(copy.GetItem(Slot::Head), 0u);
    };

    CheckedWriter writer;
    equipment->WriteProperties(writer);
    expectSame([&](EquipmentCtrl& copy) {
        CheckedReader reader;
        reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
        copy.ReadProperties(reader, 4);
        // Bytes left over would mean that reading and writing disagree about the layout.
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
    });
    PropertyStream out;
    // One method works both ways: it writes to this stream, which starts empty, and reads from the
    // one below, which is made from the text.
    equipment->StreamProperties(&out);
    expectSame([&](EquipmentCtrl& copy) {
        PropertyStream in(out.GetText());
        copy.StreamProperties(&in);
    });
}

}  // namespace
}  // namespace GAME
