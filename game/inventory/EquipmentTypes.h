#pragma once

// Enums for where and how items are worn. Characters, items and skills use them without the equipment classes.

namespace GAME {

// The places of a character's body that something can be attached to.
enum class EquipLocations : int {
    None = -1,
    RightHand = 0,
    LeftHand = 1,
    Chest = 2,
    Legs = 3,
    Feet = 4,
    Head = 5,
    Neck = 6,
    Finger = 7,
    Hands = 8,
    Clothing = 9,
    Artifact = 10,
    Waist = 11,
    Shoulders = 12,
    Medal = 13,
};

// The slots of the equipment window.
enum class EquipmentCtrlLocation : int {
    None = 0,
    Head = 1,
    Neck = 2,
    Chest = 3,
    Legs = 4,
    Feet = 5,
    Finger1 = 6,
    Finger2 = 7,
    Hands = 8,
    HandRight = 9,
    HandLeft = 10,
    Artifact = 11,
    Waist = 12,
    Shoulders = 13,
    Medal = 14,
};

// Where an item that is being used comes from.
enum class ItemSource : int { Inventory = 0, PrivateStash = 1, TransferStash = 2, MadeForTheUse = 5 };

// What a character holds, which decides its set of animations.
enum class EquipManager_HandState : int {
    Unarmed = 0,
    SingleHanded = 1,
    Melee2h = 2,
    Spear = 3,
    Staff = 4,
    Ranged1h = 5,
    Ranged2h = 6,
    DualHanded = 7,  // two melee weapons
    DualRanged = 8,
};

// Bits: what the right hand holds and what may go beside it in the left one.
enum class EquipmentHandTypes : int {
    None = 0,
    MeleeLeft = 0x001,
    MeleeRight = 0x002,
    Ranged2h = 0x004,
    Spear = 0x008,
    Staff = 0x010,
    Shield = 0x020,
    Ranged1hLeft = 0x040,
    Ranged1hRight = 0x080,
    Offhand = 0x100,
    Melee2h = 0x200,
    All = -1,
};

constexpr EquipmentHandTypes operator|(EquipmentHandTypes a, EquipmentHandTypes b) {
    return static_cast<EquipmentHandTypes>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr EquipmentHandTypes operator&(EquipmentHandTypes a, EquipmentHandTypes b) {
    return static_cast<EquipmentHandTypes>(static_cast<int>(a) & static_cast<int>(b));
}
constexpr EquipmentHandTypes& operator|=(EquipmentHandTypes& a, EquipmentHandTypes b) { return a = a | b; }

// True if `types` has all the bits of `wanted`.
constexpr bool HasHandTypes(EquipmentHandTypes types, EquipmentHandTypes wanted) { return (types & wanted) == wanted; }

}  // namespace GAME
