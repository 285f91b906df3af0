#pragma once

namespace GAME {

// The type of an item, by which transmuters and windows compare items.
enum class Item_Type : int {
    Item = 0,
    Head = 1,
    Amulet = 2,
    Chest = 3,  // vestments too
    Legs = 4,
    Feet = 5,
    Ring = 6,
    Hands = 7,    // bracelets too
    Offhand = 8,  // shields too
    Weapon = 9,
    Clothing = 10,
    Artifact = 11,
    ArtifactFormula = 12,
    Waist = 13,
    Shoulders = 14,
    Medal = 15,
    Relic = 16,
    OneShot = 17,
    OneShotSack = 18,
    QuestItem = 19,
    Note = 20,
    Enchantment = 21,
    Transmuter = 22,
    FactionBooster = 23,
    DevotionReset = 24,
};

// The three tiers of artifacts.
enum class ItemArtifactClass : int { Lesser = 0, Greater = 1, Divine = 2 };

}  // namespace GAME
