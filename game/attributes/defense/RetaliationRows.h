/*
 * Holds the single list from which everything that must agree about the retaliation classes is
 * generated: the enumeration of class numbers, one attribute type per class, and the table of rows
 * with keys and factories. Each expansion defines RETALIATION_ATTRIBUTE to pick the columns it
 * needs, runs the list through it and undefines it again, so the next one can give it another
 * meaning. A class is therefore added, moved or removed by editing one line of the list, and
 * GetRow can use a class number directly as an index into the table.
 */
#pragma once

#include <span>

#include "game/attributes/AttributeClass.h"
#include "game/attributes/damage/DamageLoading.h"
#include "game/attributes/defense/RetaliationAttribute.h"

// The table of all retaliation classes. Every store loads in this order, so the order decides which jitter a seed gives
// to which attribute.

namespace GAME {

// ROW(Dur, Fire, ...) is RetaliationAttributeDur_Fire. Then come its family and the middle of its keys and tags.
#define RETALIATION_ATTRIBUTES(ROW)                                                   \
    ROW(Abs, Physical, DamageAttributeAbsBonus, "Physical")                           \
    ROW(AbsMod, PierceRatio, DamageAttributeAbsModBonus, "PierceRatio")               \
    ROW(Abs, Pierce, RetaliationAttributePierce, "Pierce")                            \
    ROW(Abs, Fire, DamageAttributeAbsBonus, "Fire")                                   \
    ROW(Abs, Cold, DamageAttributeAbsBonus, "Cold")                                   \
    ROW(Abs, Lightning, DamageAttributeAbsBonus, "Lightning")                         \
    ROW(Abs, Poison, DamageAttributeAbsBonus, "Poison")                               \
    ROW(Abs, Life, DamageAttributeAbsBonus, "Life")                                   \
    ROW(Abs, Aether, DamageAttributeAbsBonus, "Aether")                               \
    ROW(Abs, Chaos, DamageAttributeAbsBonus, "Chaos")                                 \
    ROW(Abs, ElementalDamage, RetaliationAttributeElemental, "Elemental")             \
    ROW(Abs, PercentCurrentLife, DamageAttributePercentLife, "PercentCurrentLife")    \
    ROW(Dur, Physical, RetaliationAttributeDurBonus, "Physical")                      \
    ROW(Dur, Bleeding, RetaliationAttributeDurBonus, "Bleeding")                      \
    ROW(Dur, Fire, DamageAttributeDurBonus, "Fire")                                   \
    ROW(Dur, Cold, DamageAttributeDurBonus, "Cold")                                   \
    ROW(Dur, Lightning, DamageAttributeDurBonus, "Lightning")                         \
    ROW(Dur, Poison, DamageAttributeDurBonus, "Poison")                               \
    ROW(Dur, Life, DamageAttributeDurBonus, "Life")                                   \
    ROW(Dur, Aether, DamageAttributeDurBonus, "Aether")                               \
    ROW(Dur, Chaos, DamageAttributeDurBonus, "Chaos")                                 \
    ROW(Dur, LifeLeach, DamageAttributeDurBonus, "LifeLeach")                         \
    ROW(Dur, ManaLeach, DamageAttributeDurBonus, "ManaLeach")                         \
    ROW(AbsMod, TotalDamageModifier, RetaliationAttributeTotalMod, "TotalDamage")     \
    ROW(AbsMod, Physical, DamageAttributeAbsModBonus, "Physical")                     \
    ROW(AbsMod, Pierce, DamageAttributeAbsModBonus, "Pierce")                         \
    ROW(AbsMod, Fire, DamageAttributeAbsModBonus, "Fire")                             \
    ROW(AbsMod, Cold, DamageAttributeAbsModBonus, "Cold")                             \
    ROW(AbsMod, Lightning, DamageAttributeAbsModBonus, "Lightning")                   \
    ROW(AbsMod, Poison, DamageAttributeAbsModBonus, "Poison")                         \
    ROW(AbsMod, Life, DamageAttributeAbsModBonus, "Life")                             \
    ROW(AbsMod, Aether, DamageAttributeAbsModBonus, "Aether")                         \
    ROW(AbsMod, Chaos, DamageAttributeAbsModBonus, "Chaos")                           \
    ROW(AbsMod, Elemental, DamageAttributeElementalMod, "Elemental")                  \
    ROW(DurMod, Physical, DamageAttributeDurModBonus, "Physical")                     \
    ROW(DurMod, Bleeding, DamageAttributeDurModBonus, "Bleeding")                     \
    ROW(DurMod, Fire, DamageAttributeDurModBonus, "Fire")                             \
    ROW(DurMod, Cold, DamageAttributeDurModBonus, "Cold")                             \
    ROW(DurMod, Lightning, DamageAttributeDurModBonus, "Lightning")                   \
    ROW(DurMod, Poison, DamageAttributeDurModBonus, "Poison")                         \
    ROW(DurMod, Life, DamageAttributeDurModBonus, "Life")                             \
    ROW(DurMod, Aether, DamageAttributeDurModBonus, "Aether")                         \
    ROW(DurMod, Chaos, DamageAttributeDurModBonus, "Chaos")                           \
    ROW(DurMod, LifeLeach, DamageAttributeDurModBonus, "LifeLeach")                   \
    ROW(DurMod, ManaLeach, DamageAttributeDurModBonus, "ManaLeach")                   \
    ROW(Dur, AttackSpeed, DamageAttributeDurFixed, "AttackSpeed")                     \
    ROW(DurMod, AttackSpeed, DamageAttributeDurModBonus, "AttackSpeed")               \
    ROW(Dur, SpellCastSpeed, DamageAttributeDurFixed, "SpellCastSpeed")               \
    ROW(DurMod, SpellCastSpeed, DamageAttributeDurModBonus, "SpellCastSpeed")         \
    ROW(Dur, RunSpeed, DamageAttributeDurFixed, "RunSpeed")                           \
    ROW(DurMod, RunSpeed, DamageAttributeDurModBonus, "RunSpeed")                     \
    ROW(Dur, OffensiveAbility, DamageAttributeDurFixed, "OffensiveAbility")           \
    ROW(DurMod, OffensiveAbility, DamageAttributeDurModBonus, "OffensiveAbility")     \
    ROW(Dur, DefensiveAbility, DamageAttributeDurFixed, "DefensiveAbility")           \
    ROW(DurMod, DefensiveAbility, DamageAttributeDurModBonus, "DefensiveAbility")     \
    ROW(Dur, OffensiveReduction, DamageAttributeDurFixed, "OffensiveReduction")       \
    ROW(DurMod, OffensiveReduction, DamageAttributeDurModBonus, "OffensiveReduction") \
    ROW(Reflex, Stun, RetaliationAttributeReflex, "Stun")                             \
    ROW(AbsMod, Stun, DamageAttributeAbsModBonus, "Stun")                             \
    ROW(Reflex, Sleep, RetaliationAttributeReflex, "Sleep")                           \
    ROW(AbsMod, Sleep, DamageAttributeAbsModBonus, "Sleep")                           \
    ROW(Reflex, Freeze, RetaliationAttributeReflex, "Freeze")                         \
    ROW(Abs, Convert, RetaliationAttributeConvert, "Convert")                         \
    ROW(Abs, Fear, RetaliationAttributeFear, "Fear")                                  \
    ROW(Abs, Confusion, RetaliationAttributeFear, "Confusion")                        \
    ROW(Reflex, Trap, RetaliationAttributeReflex, "Trap")                             \
    ROW(Reflex, Petrify, RetaliationAttributeReflex, "Petrify")                       \
    ROW(Reflex, Knockdown, RetaliationAttributeReflex, "Knockdown")                   \
    ROW(AbsMod, Knockdown, DamageAttributeAbsModBonus, "Knockdown")

// The numbers follow from the position in the list, starting at 0: Abs_Physical is 0,
// AbsMod_PierceRatio is 1 and Abs_Pierce is 2. Inserting a row shifts the numbers of all rows
// after it, and the table shifts along with them because it comes from the same list. A number
// that is kept outside the running program would not follow such a change.
enum class RetaliationAttributeClass : int {
// Kind and name together form the enumerator, so Abs_Fire, Dur_Fire, AbsMod_Fire and DurMod_Fire
// can stand side by side, but the same pair may occur only once. The family and the stem vanish
// into the variadic part.
#define RETALIATION_ATTRIBUTE(kind, name, ...) kind##_##name,
    RETALIATION_ATTRIBUTES(RETALIATION_ATTRIBUTE)
#undef RETALIATION_ATTRIBUTE
};

// The span covers a constant array that lives as long as the program, so a reference to one of its
// rows may be kept.
std::span<const DamageClassRow> GetRetaliationAttributeRows();  // in the order of the classes
// Expects one of the enumerators. The index isn't checked, so a number cast from elsewhere must be
// tested against the size of the table first.
inline const DamageClassRow& GetRow(RetaliationAttributeClass number) {
    // A scoped enumeration doesn't convert to an integer by itself, hence the cast.
    // AbsMod_PierceRatio, for example, becomes index 1, the second row.
    return GetRetaliationAttributeRows()[static_cast<size_t>(number)];
}

// Many rows share a family, and the class number as a second template argument keeps their types
// apart: RetaliationAttributeAbs_Fire and RetaliationAttributeAbs_Cold both build on
// DamageAttributeAbsBonus but are two different types. The table needs this, since its factory is
// instantiated once for each of these types and has no other way to tell which class to create.
#define RETALIATION_ATTRIBUTE(kind, name, family, ...) \
    using RetaliationAttribute##kind##_##name = AttributeOfClass<family, RetaliationAttributeClass::kind##_##name>;
// Has to follow the enumeration, because each alias names its enumerator, and the family classes
// must be declared by now as well.
RETALIATION_ATTRIBUTES(RETALIATION_ATTRIBUTE)
#undef RETALIATION_ATTRIBUTE

}  // namespace GAME
