// Every class of armour and weapon, with its EquipmentKind.

#include "game/attributes/character/CharAttribute.h"
#include "game/combat/CombatTypes.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/items/ItemTypes.h"
#include "game/items/equipment/Armor.h"
#include "game/items/equipment/Weapon.h"

namespace GAME {

// --- Armour, clothes and jewellery -----------------------------------------------------------------------------------

static constexpr EquipmentKind Jewelry(Item_Type type, const char* requirements = "") {
    // Only the first reduction slot is named, and the protection region keeps its zero value, as
    // jewellery covers no body part. Without a prefix, as for plain ArmorJewelry, the kind has no
    // requirement formulas.
    return {.itemType = type,
            .marketType = Market_TypeEnum::Misc,
            .costFormula = "jewelryCostEquation",
            .requirementFormulas = requirements,
            .requirementReductions = {CharAttributeType::JewelryStrengthReqReduction},
            .isArmor = true};
}

// Serves clothes as well as protective armour. Those that name no region get FullyProtected: a
// vestment has the item type Chest like a chest piece, but not the region Chest, and no
// requirement formulas either.
static constexpr EquipmentKind Garment(Item_Type type, const char* requirements = "",
                                       CombatAttributeRegion region = CombatAttributeRegion::FullyProtected) {
    return {.itemType = type,
            .marketType = Market_TypeEnum::Armor,
            .costFormula = "armorCostEquation",
            .requirementFormulas = requirements,
            .requirementReductions = {CharAttributeType::ArmorStrengthReqReduction},
            .isArmor = true,
            .protectionRegion = region};
}

// The braces contain commas, which the preprocessor takes as separate arguments; the macro's
// variadic part joins them again. Since kKind is constinit, every initializer here must be a
// constant expression, which is why the helpers are constexpr. The kinds are therefore ready
// before any constructor of a global object runs.
REGISTER_EQUIPMENT(Armor, ItemEquipment,
                   {.marketType = Market_TypeEnum::Misc, .costFormula = "armorCostEquation", .isArmor = true})

REGISTER_EQUIPMENT(ArmorJewelry, Armor, Jewelry(Item_Type::Item))
REGISTER_EQUIPMENT(ArmorJewelry_Ring, ArmorJewelry, Jewelry(Item_Type::Ring, "ring"))
REGISTER_EQUIPMENT(ArmorJewelry_Bracelet, ArmorJewelry, Jewelry(Item_Type::Hands, "bracelet"))
REGISTER_EQUIPMENT(ArmorJewelry_Amulet, ArmorJewelry, Jewelry(Item_Type::Amulet, "amulet"))
REGISTER_EQUIPMENT(ArmorJewelry_Medal, ArmorJewelry, Jewelry(Item_Type::Medal, "medal"))

REGISTER_EQUIPMENT(ArmorMisc, Armor, Garment(Item_Type::Item))
REGISTER_EQUIPMENT(ArmorMisc_Vestment, ArmorMisc, Garment(Item_Type::Chest))
REGISTER_EQUIPMENT(ArmorMisc_Clothing, ArmorMisc, Garment(Item_Type::Clothing))

REGISTER_EQUIPMENT(ArmorProtective, Armor, Garment(Item_Type::Item))
REGISTER_EQUIPMENT(ArmorProtective_Head, ArmorProtective, Garment(Item_Type::Head, "head", CombatAttributeRegion::Head))
REGISTER_EQUIPMENT(ArmorProtective_Chest, ArmorProtective,
                   Garment(Item_Type::Chest, "chest", CombatAttributeRegion::Chest))
REGISTER_EQUIPMENT(ArmorProtective_Hands, ArmorProtective,
                   Garment(Item_Type::Hands, "hands", CombatAttributeRegion::Arms))
REGISTER_EQUIPMENT(ArmorProtective_Legs, ArmorProtective, Garment(Item_Type::Legs, "legs", CombatAttributeRegion::Legs))
REGISTER_EQUIPMENT(ArmorProtective_Feet, ArmorProtective, Garment(Item_Type::Feet, "feet", CombatAttributeRegion::Feet))
REGISTER_EQUIPMENT(ArmorProtective_Waist, ArmorProtective,
                   Garment(Item_Type::Waist, "waist", CombatAttributeRegion::Waist))
REGISTER_EQUIPMENT(ArmorProtective_Shoulders, ArmorProtective,
                   Garment(Item_Type::Shoulders, "shoulders", CombatAttributeRegion::Shoulders))

// --- Weapons, shields and off-hands ----------------------------------------------------------------------------------

static constexpr EquipmentKind Striking(CharAttributeType reduction = CharAttributeType::Unknown) {
    // The starting point of all weapon, shield and off-hand kinds. Slot 0 of the reductions
    // applies to every weapon, slot 1 to the family, and slot 2 stays free for Blade2h. An Unknown
    // in slot 1 is skipped when reductions are added up. The helpers below overwrite what differs,
    // so a change here reaches each kind that does not.
    return {.itemType = Item_Type::Weapon,
            .marketType = Market_TypeEnum::Misc,
            .costFormula = "weaponCostEquation",
            .requirementReductions = {CharAttributeType::WeaponStrengthReqReduction, reduction},
            .weaponType = Weapon_Type::Unknown,
            .enchantmentSounds = "melee"};
}

// One-handed melee weapons, with a hand type for either hand. They share the cost formula from
// Striking and differ in weapon type and requirement prefix, such as "sword" or "axe".
static constexpr EquipmentKind Blade(Weapon_Type type, const char* requirements) {
    EquipmentKind kind = Striking(CharAttributeType::MeleeStrengthReqReduction);
    kind.marketType = Market_TypeEnum::Melee;
    kind.requirementFormulas = requirements;
    kind.weaponType = type;
    kind.rightHand = EquipmentHandTypes::MeleeRight;
    kind.leftHand = EquipmentHandTypes::MeleeLeft;
    return kind;
}

// Two-handed weapons share the prefix "melee2h" instead of having one for each type. All three
// reduction slots are in use: 5 percent for weapons, 10 for melee and 20 for two-handed ones make
// 35, before any global reduction.
static constexpr EquipmentKind Blade2h(Weapon_Type type) {
    EquipmentKind kind = Blade(type, "melee2h");
    kind.costFormula = "weaponMelee2hCostEquation";
    kind.requirementReductions[2] = CharAttributeType::Weapon2HStrengthReqReduction;
    kind.rightHand = EquipmentHandTypes::Melee2h;
    // Blade has set a left hand, which must be cleared again for a weapon that takes both.
    kind.leftHand = EquipmentHandTypes::None;
    return kind;
}

// Keeps the hands and the melee reduction of a blade, but has no requirement formulas and is sold
// as Misc.
static constexpr EquipmentKind BareBlade() {  // a blade without a weapon type
    EquipmentKind kind = Blade(Weapon_Type::Unknown, "");
    kind.marketType = Market_TypeEnum::Misc;
    return kind;
}

// What WeaponArmor itself uses: a striking weapon with the item type Offhand, still with the
// "melee" sounds and without a hand type.
static constexpr EquipmentKind BesideWeapon() {
    EquipmentKind kind = Striking();
    kind.itemType = Item_Type::Offhand;
    return kind;
}

// The full kind for shields and off-hands, which name only a left hand.
static constexpr EquipmentKind BesideWeapon(Weapon_Type type, EquipmentHandTypes leftHand, const char* cost,
                                            const char* requirements) {
    EquipmentKind kind = BesideWeapon();
    kind.marketType = Market_TypeEnum::Armor;
    kind.costFormula = cost;
    kind.requirementFormulas = requirements;
    // Replaces the Unknown that Striking left in slot 1. Off-hands go through here too, so the
    // shield reduction also lowers their requirements.
    kind.requirementReductions[1] = CharAttributeType::ShieldStrengthReqReduction;
    kind.weaponType = type;
    kind.leftHand = leftHand;
    // Clears the "melee" inherited from Striking, so skills can't enchant shields and off-hands.
    kind.enchantmentSounds = "";
    return kind;
}

// Names only a right hand and leaves the "melee" sounds in place. Gun and Staff replace those; the
// spear, which calls this directly, keeps them. WeaponMagical also uses it, with neither weapon
// type nor hand.
static constexpr EquipmentKind Ranged(Weapon_Type type, EquipmentHandTypes rightHand, const char* cost,
                                      const char* requirements, CharAttributeType reduction) {
    EquipmentKind kind = Striking(reduction);
    kind.marketType = Market_TypeEnum::Ranged;
    kind.costFormula = cost;
    kind.requirementFormulas = requirements;
    kind.weaponType = type;
    kind.rightHand = rightHand;
    return kind;
}

// The prefix has two uses: "ranged1h" selects both the requirement formulas and the enchantment
// sounds, so changing it affects both sets of keys. The left hand is a parameter because
// one-handed guns fit either hand, while two-handed ones pass None.
static constexpr EquipmentKind Gun(Weapon_Type type, EquipmentHandTypes rightHand, EquipmentHandTypes leftHand,
                                   const char* cost, const char* prefix) {
    EquipmentKind kind = Ranged(type, rightHand, cost, prefix, CharAttributeType::HuntingStrengthReqReduction);
    kind.leftHand = leftHand;
    kind.enchantmentSounds = prefix;
    kind.attackPoint = "Shoot";
    return kind;
}

// Shares its cost formula with one-handed guns, but has its own reduction, prefix and sounds. Its
// attack point stays empty, unlike that of a gun.
static constexpr EquipmentKind Staff() {
    EquipmentKind kind = Ranged(Weapon_Type::Staff, EquipmentHandTypes::Staff, "weaponRangedCostEquation", "staff",
                                CharAttributeType::StaffStrengthReqReduction);
    kind.enchantmentSounds = "staff";
    return kind;
}

// For the root class Weapon: the item type goes back to the general Item, as with ArmorJewelry,
// ArmorMisc and ArmorProtective.
static constexpr EquipmentKind BareWeapon() {
    EquipmentKind kind = Striking();
    kind.itemType = Item_Type::Item;
    return kind;
}

// The second argument names the parent class only; no data is taken from the parent's kind.
// WeaponMelee_Sword2h derives from WeaponMelee_Sword, yet its whole kind comes from Blade2h, with
// the prefix "melee2h" and not "sword". A new class therefore needs a complete kind of its own.
REGISTER_EQUIPMENT(Weapon, ItemEquipment, BareWeapon())

REGISTER_EQUIPMENT(WeaponArmor, Weapon, BesideWeapon())
REGISTER_EQUIPMENT(WeaponArmor_Shield, WeaponArmor,
                   BesideWeapon(Weapon_Type::Shield, EquipmentHandTypes::Shield, "shieldCostEquation", "shield"))
REGISTER_EQUIPMENT(WeaponArmor_Offhand, WeaponArmor,
                   BesideWeapon(Weapon_Type::Offhand, EquipmentHandTypes::Offhand, "offhandCostEquation", "offhand"))

REGISTER_EQUIPMENT(WeaponHunting, Weapon, Striking(CharAttributeType::HuntingStrengthReqReduction))
REGISTER_EQUIPMENT(WeaponHunting_Spear, WeaponHunting,
                   Ranged(Weapon_Type::Spear, EquipmentHandTypes::Spear, "weaponCostEquation", "spear",
                          CharAttributeType::HuntingStrengthReqReduction))
REGISTER_EQUIPMENT(WeaponHunting_Ranged1h, WeaponHunting,
                   Gun(Weapon_Type::Ranged1h, EquipmentHandTypes::Ranged1hRight, EquipmentHandTypes::Ranged1hLeft,
                       "weaponRangedCostEquation", "ranged1h"))
REGISTER_EQUIPMENT(WeaponHunting_Ranged2h, WeaponHunting,
                   Gun(Weapon_Type::Ranged2h, EquipmentHandTypes::Ranged2h, EquipmentHandTypes::None,
                       "weaponRanged2hCostEquation", "ranged2h"))

REGISTER_EQUIPMENT(WeaponMagical, Weapon,
                   Ranged(Weapon_Type::Unknown, EquipmentHandTypes::None, "weaponCostEquation", "",
                          CharAttributeType::Unknown))
REGISTER_EQUIPMENT(WeaponMagical_Staff, WeaponMagical, Staff())

REGISTER_EQUIPMENT(WeaponMelee, Weapon, BareBlade())
REGISTER_EQUIPMENT(WeaponMelee_Sword, WeaponMelee, Blade(Weapon_Type::Sword, "sword"))
REGISTER_EQUIPMENT(WeaponMelee_Axe, WeaponMelee, Blade(Weapon_Type::Axe, "axe"))
REGISTER_EQUIPMENT(WeaponMelee_Mace, WeaponMelee, Blade(Weapon_Type::Mace, "mace"))
REGISTER_EQUIPMENT(WeaponMelee_Dagger, WeaponMelee, Blade(Weapon_Type::Dagger, "dagger"))
REGISTER_EQUIPMENT(WeaponMelee_Scepter, WeaponMelee, Blade(Weapon_Type::Scepter, "scepter"))
REGISTER_EQUIPMENT(WeaponMelee_Sword2h, WeaponMelee_Sword, Blade2h(Weapon_Type::Sword2h))
REGISTER_EQUIPMENT(WeaponMelee_Axe2h, WeaponMelee_Axe, Blade2h(Weapon_Type::Axe2h))
REGISTER_EQUIPMENT(WeaponMelee_Mace2h, WeaponMelee_Mace, Blade2h(Weapon_Type::Mace2h))

}  // namespace GAME
