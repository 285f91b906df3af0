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

// What tells one class of equipment from another. All of them stand in EquipmentKinds.cpp.
struct EquipmentKind {
    Item_Type itemType{};
    Market_TypeEnum marketType{};

    // Keys of formulas in the item-cost record: that of the price, and what those of the four requirements begin with.
    // Empty: the kind has no such formula.
    const char* costFormula = "";
    const char* requirementFormulas = "";

    // The statistics that lower its strength requirement. Those for dexterity and intelligence follow each.
    std::array<CharAttributeType, 3> requirementReductions{};

    // Armour
    bool isArmor = false;
    CombatAttributeRegion protectionRegion{};  // of the body

    // Weapons, shields and off-hands
    Weapon_Type weaponType{};
    EquipmentHandTypes rightHand{}, leftHand{};
    const char* enchantmentSounds = "";  // what their keys begin with; empty: skills can't enchant it
    const char* attackPoint = "";        // where its attack effect sits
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
