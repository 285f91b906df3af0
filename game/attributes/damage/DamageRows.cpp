/*
 * Builds the constant table of damage attribute classes that GetDamageAttributeRows hands out.
 * Each entry of the shared list first gets the usual keys of its kind, then passes through MakeRow
 * for exceptions, and is stored with a function that creates the class. The list's order is kept,
 * so a class number is an index into the table.
 */
#include "game/attributes/damage/DamageRows.h"

#include "game/combat/CombatTypes.h"

namespace GAME {

namespace {

// The keys of each kind of class.
constexpr auto kAbs = &DamageRow::Absolute, kAbsBase = kAbs, kReflex = kAbs;
// The table pastes a k before a row's kind to find these functions, so each kind in the list needs
// a constant of exactly that name.
constexpr auto kDur = &DamageRow::OverTime;
constexpr auto kAbsMod = &DamageRow::Modifier;
constexpr auto kDurMod = &DamageRow::OverTimeModifier;

// Aliases for the classes that are named differently from their combat attribute type.
using enum CombatAttributeType;
// The table uses a row's name as an unqualified combat attribute type, so Abs_BonusPhysical gets
// the type Physical through this alias.
constexpr CombatAttributeType BonusPhysical = Physical;
constexpr CombatAttributeType ElementalDamage = ElementalGroup;
constexpr CombatAttributeType Elemental = ElementalGroup;
constexpr CombatAttributeType LifeLeech = LifeLeach;
constexpr CombatAttributeType PhysicalReductionPercent = PhysicalDamageReductionPercent;
constexpr CombatAttributeType ElementalReductionPercent = ElementalDamageReductionPercent;

// Keys and tags in which a class departs from its kind.
constexpr DamageClassRow MakeRow(DamageAttributeClass number, DamageRow row,
                                 std::unique_ptr<DamageAttribute> (*create)()) {
    switch (number) {
        case DamageAttributeClass::Abs_ManaBurn:
            row.value = "offensiveManaBurnDrainMin";
            row.valueMax = "offensiveManaBurnDrainMax";
            break;
        case DamageAttributeClass::AbsMod_ManaBurn:
            row.chance = "offensiveManaBurnRatioAdderChance";
            row.value = "offensiveManaBurnRatioAdder";
            break;
        case DamageAttributeClass::Reflex_Freeze:
            row.chanceTag = "tagChanceTo";
            break;
        case DamageAttributeClass::DurMod_Poison:
            row.lengthenedTag = "DamageDurationPoison";
            break;
        default:
            break;
    }
    return {row, create};
}

constexpr DamageClassRow kRows[] = {
#define DAMAGE_ATTRIBUTE(kind, name, family, keys, tag)                    \
    MakeRow(DamageAttributeClass::kind##_##name, k##kind(name, keys, tag), \
            &CreateAttribute<DamageAttribute, DamageAttribute##kind##_##name>),
    DAMAGE_ATTRIBUTES(DAMAGE_ATTRIBUTE)
#undef DAMAGE_ATTRIBUTE
};

}  // namespace

std::span<const DamageClassRow> GetDamageAttributeRows() { return kRows; }

}  // namespace GAME
