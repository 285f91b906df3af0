#pragma once

#include <array>

#include "engine/objects/RTTI_ClassInfo.h"

namespace GAME {

enum class CharAttributeType : int;
enum class CombatAttributeRegion : int;
enum class EquipmentHandTypes : int;
enum class Item_Type : int;
enum class Market_TypeEnum : int;
enum class Weapon_Type : int;

// The data that distinguishes one class of equipment from another. All are defined in EquipmentKinds.cpp.
struct EquipmentKind {
    Item_Type itemType{};
    Market_TypeEnum marketType{};

    // Keys in the item-cost record: the price formula, and the prefix of the four requirement formulas. Empty: the kind
    // has no such formula.
    const char* costFormula = "";
    const char* requirementFormulas = "";

    // The attributes that lower its strength requirement. Those for dexterity and intelligence are the two enum values
    // after each.
    std::array<CharAttributeType, 3> requirementReductions{};

    // Armour
    bool isArmor = false;
    CombatAttributeRegion protectionRegion{};  // the body region that it protects

    // Weapons, shields and off-hands
    Weapon_Type weaponType{};
    EquipmentHandTypes rightHand{}, leftHand{};
    const char* enchantmentSounds = "";  // prefix of the sound keys; empty: skills can't enchant it
    const char* attackPoint = "";        // attach point of its attack effect
};

}  // namespace GAME

// In place of GAME_CLASS in a class that has a kind of its own.
#define EQUIPMENT_CLASS(Class, Base)                                  \
    GAME_CLASS(Class)                                                 \
public:                                                               \
    explicit Class(const EquipmentKind& kind = kKind) : Base(kind) {} \
                                                                      \
private:                                                              \
    static const EquipmentKind kKind;

#define REGISTER_EQUIPMENT(Class, Base, ...) \
    REGISTER_CLASS(Class, Base)              \
    constinit const EquipmentKind Class::kKind = __VA_ARGS__;
