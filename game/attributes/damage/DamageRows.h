/*
 * Keeps one list of damage attribute classes as a macro and expands it wherever something must
 * exist once per class. Here the list becomes the numbers of an enum and the names of the classes;
 * DamageRows.cpp expands it again into the table of keys, tags and creating functions. Since all
 * of these come from the same list in the same order, the number of a class is also its index in
 * the table, which GetRow relies on. Loading walks the table, uses a row's index to ask whether
 * the records mention the class, and creates attributes through the row.
 */
#pragma once

#include <span>

#include "game/attributes/AttributeClass.h"
#include "game/attributes/damage/DamageClasses.h"
#include "game/attributes/damage/DamageLoading.h"

// The table of all damage attribute classes, except a weapon's base damage. Every store loads in this order, so the
// order decides which jitter a seed gives to which attribute.

namespace GAME {

// ROW(Dur, Fire, ...) is DamageAttributeDur_Fire, of the combat attribute type Fire. Then come its family, what its
// record keys begin with, and the tag of its text.
#define DAMAGE_ATTRIBUTES(ROW)                                                                                      \
    ROW(Abs, Physical, Physical, "offensivePhysical", "")                                                           \
    ROW(AbsBase, Fire, AbsBaseElemental, "offensiveBaseFire", "tagDamageBaseFire")                                  \
    ROW(AbsBase, Cold, AbsBaseElemental, "offensiveBaseCold", "tagDamageBaseCold")                                  \
    ROW(AbsBase, Lightning, AbsBaseElemental, "offensiveBaseLightning", "tagDamageBaseLightning")                   \
    ROW(AbsBase, Poison, AbsBaseElemental, "offensiveBasePoison", "tagDamageBasePoison")                            \
    ROW(AbsBase, Life, AbsBaseElemental, "offensiveBaseLife", "tagDamageBaseVitality")                              \
    ROW(AbsBase, Aether, AbsBaseElemental, "offensiveBaseAether", "tagDamageBaseAether")                            \
    ROW(AbsBase, Chaos, AbsBaseElemental, "offensiveBaseChaos", "tagDamageBaseChaos")                               \
    ROW(Abs, BonusPhysical, BonusPhysical, "offensiveBonusPhysical", "DamageBonusPhysical")                         \
    ROW(AbsMod, PierceRatio, AbsModBonus, "offensivePierceRatio", "DamageModifierPierceRatio")                      \
    ROW(Abs, Pierce, AbsBonus, "offensivePierce", "DamagePierce")                                                   \
    ROW(Abs, Fire, AbsBonusElemental, "offensiveFire", "DamageFire")                                                \
    ROW(Abs, Cold, AbsBonusElemental, "offensiveCold", "DamageCold")                                                \
    ROW(Abs, Lightning, AbsBonusElemental, "offensiveLightning", "DamageLightning")                                 \
    ROW(Abs, Poison, AbsBonusElemental, "offensivePoison", "DamagePoison")                                          \
    ROW(Abs, Life, AbsBonusElemental, "offensiveLife", "DamageLife")                                                \
    ROW(Abs, Aether, AbsBonusElemental, "offensiveAether", "DamageAether")                                          \
    ROW(Abs, Chaos, AbsBonusElemental, "offensiveChaos", "DamageChaos")                                             \
    ROW(Abs, ElementalDamage, Elemental, "offensiveElemental", "DamageElemental")                                   \
    ROW(Abs, PercentCurrentLife, PercentLife, "offensivePercentCurrentLife", "DamagePercentCurrentLife")            \
    ROW(Dur, Physical, DurBonus, "offensiveSlowPhysical", "DamageDurationPhysical")                                 \
    ROW(Dur, Bleeding, DurBonus, "offensiveSlowBleeding", "DamageDurationBleeding")                                 \
    ROW(Dur, Fire, DurBonusElemental, "offensiveSlowFire", "DamageDurationFire")                                    \
    ROW(Dur, Cold, DurBonusElemental, "offensiveSlowCold", "DamageDurationCold")                                    \
    ROW(Dur, Lightning, DurBonusElemental, "offensiveSlowLightning", "DamageDurationLightning")                     \
    ROW(Dur, Poison, DurBonusElemental, "offensiveSlowPoison", "DamageDurationPoison")                              \
    ROW(Dur, Life, DurBonusElemental, "offensiveSlowLife", "DamageDurationLife")                                    \
    ROW(Dur, Aether, DurBonusElemental, "offensiveSlowAether", "DamageDurationAether")                              \
    ROW(Dur, Chaos, DurBonusElemental, "offensiveSlowChaos", "DamageDurationChaos")                                 \
    ROW(Dur, LifeLeach, DurBonus, "offensiveSlowLifeLeach", "DamageDurationLifeLeach")                              \
    ROW(Dur, ManaLeach, DurBonus, "offensiveSlowManaLeach", "DamageDurationManaLeach")                              \
    ROW(Abs, ManaBurn, ManaBurn, "offensiveManaBurn", "DamageManaDrain")                                            \
    ROW(AbsMod, TotalDamageModifier, TotalMod, "offensiveTotalDamage", "tagDamageModifierTotalDamage")              \
    ROW(AbsMod, CritDamageModifier, CritMod, "offensiveCritDamage", "tagDamageModifierCritDamage")                  \
    ROW(AbsMod, DamageMultiplier, MultiplierMod, "offensiveDamageMult", "tagDamageModifierDamageMult")              \
    ROW(AbsMod, Physical, AbsModBonus, "offensivePhysical", "DamageModifierPhysical")                               \
    ROW(AbsMod, Pierce, AbsModBonus, "offensivePierce", "DamageModifierPierce")                                     \
    ROW(AbsMod, Fire, AbsModBonus, "offensiveFire", "DamageModifierFire")                                           \
    ROW(AbsMod, Cold, AbsModBonus, "offensiveCold", "DamageModifierCold")                                           \
    ROW(AbsMod, Lightning, AbsModBonus, "offensiveLightning", "DamageModifierLightning")                            \
    ROW(AbsMod, Poison, AbsModBonus, "offensivePoison", "DamageModifierPoison")                                     \
    ROW(AbsMod, Life, AbsModBonus, "offensiveLife", "DamageModifierLife")                                           \
    ROW(AbsMod, Aether, AbsModBonus, "offensiveAether", "DamageModifierAether")                                     \
    ROW(AbsMod, Chaos, AbsModBonus, "offensiveChaos", "DamageModifierChaos")                                        \
    ROW(AbsMod, Elemental, ElementalMod, "offensiveElemental", "DamageModifierElemental")                           \
    ROW(DurMod, Physical, DurModBonus, "offensiveSlowPhysical", "DamageDurationModifierPhysical")                   \
    ROW(AbsMod, Bleeding, BleedingMod, "offensiveBleeding", "DamageModifierBleeding")                               \
    ROW(DurMod, Bleeding, DurModBonus, "offensiveSlowBleeding", "DamageDurationModifierBleeding")                   \
    ROW(DurMod, Fire, DurModBonus, "offensiveSlowFire", "DamageDurationModifierFire")                               \
    ROW(DurMod, Cold, DurModBonus, "offensiveSlowCold", "DamageDurationModifierCold")                               \
    ROW(DurMod, Lightning, DurModBonus, "offensiveSlowLightning", "DamageDurationModifierLightning")                \
    ROW(DurMod, Poison, DurModBonus, "offensiveSlowPoison", "DamageDurationModifierPoison")                         \
    ROW(DurMod, Life, DurModBonus, "offensiveSlowLife", "DamageDurationModifierLife")                               \
    ROW(DurMod, Aether, DurModBonus, "offensiveSlowAether", "DamageDurationModifierAether")                         \
    ROW(DurMod, Chaos, DurModBonus, "offensiveSlowChaos", "DamageDurationModifierChaos")                            \
    ROW(DurMod, LifeLeach, DurModBonus, "offensiveSlowLifeLeach", "DamageDurationModifierLifeLeach")                \
    ROW(DurMod, ManaLeach, DurModBonus, "offensiveSlowManaLeach", "DamageDurationModifierManaLeach")                \
    ROW(AbsMod, ManaBurn, AbsModBonus, "offensiveManaBurn", "DamageModifierManaBurn")                               \
    ROW(Abs, LifeLeech, LifeLeech, "offensiveLifeLeech", "DamageLifeLeech")                                         \
    ROW(Abs, Disruption, Disruption, "offensiveDisruption", "DamageDisruption")                                     \
    ROW(Abs, Taunt, Taunt, "offensiveTaunt", "DamageTaunt")                                                         \
    ROW(Reflex, Stun, Reflex, "offensiveStun", "DamageStun")                                                        \
    ROW(Reflex, Knockdown, Reflex, "offensiveKnockdown", "DamageKnockdown")                                         \
    ROW(Reflex, Sleep, Reflex, "offensiveSleep", "tagDamageSleep")                                                  \
    ROW(Reflex, Freeze, Reflex, "offensiveFreeze", "DamageFreeze")                                                  \
    ROW(Abs, Convert, Convert, "offensiveConvert", "DamageConvert")                                                 \
    ROW(Abs, Fear, Fear, "offensiveFear", "DamageFear")                                                             \
    ROW(Abs, Confusion, Fear, "offensiveConfusion", "DamageConfusion")                                              \
    ROW(Reflex, Trap, Reflex, "offensiveTrap", "DamageTrap")                                                        \
    ROW(Reflex, Petrify, Reflex, "offensivePetrify", "DamagePetrify")                                               \
    ROW(AbsMod, Stun, AbsModBonus, "offensiveStun", "DamageModifierStun")                                           \
    ROW(AbsMod, Knockdown, AbsModBonus, "offensiveKnockdown", "DamageModifierKnockdown")                            \
    ROW(AbsMod, Sleep, AbsModBonus, "offensiveSleep", "tagDamageModifierSleep")                                     \
    ROW(Dur, TotalSpeed, TotalSpeed, "offensiveSlowTotalSpeed", "DamageDurationTotalSpeed")                         \
    ROW(Dur, AttackSpeed, DurFixed, "offensiveSlowAttackSpeed", "DamageDurationAttackSpeed")                        \
    ROW(Dur, SpellCastSpeed, DurFixed, "offensiveSlowSpellCastSpeed", "DamageDurationSpellCastSpeed")               \
    ROW(Dur, RunSpeed, DurFixed, "offensiveSlowRunSpeed", "DamageDurationRunSpeed")                                 \
    ROW(Dur, OffensiveAbility, DurLimited, "offensiveSlowOffensiveAbility", "DamageDurationOffensiveAbility")       \
    ROW(Dur, DefensiveAbility, DurLimited, "offensiveSlowDefensiveAbility", "DamageDurationDefensiveAbility")       \
    ROW(Dur, OffensiveReduction, DurLimited, "offensiveSlowOffensiveReduction", "DamageDurationOffensiveReduction") \
    ROW(Dur, DefensiveReduction, DurLimited, "offensiveSlowDefensiveReduction", "DamageDurationDefensiveReduction") \
    ROW(DurMod, AttackSpeed, DurModBonus, "offensiveSlowAttackSpeed", "DamageDurationModifierAttackSpeed")          \
    ROW(DurMod, SpellCastSpeed, DurModBonus, "offensiveSlowSpellCastSpeed", "DamageDurationModifierSpellCastSpeed") \
    ROW(DurMod, RunSpeed, DurModBonus, "offensiveSlowRunSpeed", "DamageDurationModifierRunSpeed")                   \
    ROW(DurMod, OffensiveAbility, DurModBonus, "offensiveSlowOffensiveAbility",                                     \
        "DamageDurationModifierOffensiveAbility")                                                                   \
    ROW(DurMod, DefensiveAbility, DurModBonus, "offensiveSlowDefensiveAbility",                                     \
        "DamageDurationModifierDefensiveAbility")                                                                   \
    ROW(DurMod, OffensiveReduction, DurModBonus, "offensiveSlowOffensiveReduction",                                 \
        "DamageDurationModifierOffensiveReduction")                                                                 \
    ROW(Dur, PhysicalReductionPercent, DurLimited, "offensivePhysicalReductionPercent",                             \
        "DamagePhysicalReductionPercent")                                                                           \
    ROW(Dur, ElementalReductionPercent, DurLimited, "offensiveElementalReductionPercent",                           \
        "DamageElementalReductionPercent")                                                                          \
    ROW(Dur, TotalDamageReductionPercent, DurLimited, "offensiveTotalDamageReductionPercent",                       \
        "DamageTotalDamageReductionPercent")                                                                        \
    ROW(Dur, TotalDamageReductionAbsolute, DurLimited, "offensiveTotalDamageReductionAbsolute",                     \
        "DamageTotalDamageReductionAbsolute")                                                                       \
    ROW(Dur, TotalResistanceReductionPercent, DurLimited, "offensiveTotalResistanceReductionPercent",               \
        "DamageTotalResistanceReductionPercent")                                                                    \
    ROW(Dur, TotalResistanceReductionAbsolute, DurLimited, "offensiveTotalResistanceReductionAbsolute",             \
        "DamageTotalResistanceReductionAbsolute")                                                                   \
    ROW(Dur, PhysicalResistanceReductionPercent, DurLimited, "offensivePhysicalResistanceReductionPercent",         \
        "DamagePhysicalResistanceReductionPercent")                                                                 \
    ROW(Dur, PhysicalResistanceReductionAbsolute, DurLimited, "offensivePhysicalResistanceReductionAbsolute",       \
        "DamagePhysicalResistanceReductionAbsolute")                                                                \
    ROW(Dur, ElementalResistanceReductionPercent, DurLimited, "offensiveElementalResistanceReductionPercent",       \
        "DamageElementalResistanceReductionPercent")                                                                \
    ROW(Dur, ElementalResistanceReductionAbsolute, DurLimited, "offensiveElementalResistanceReductionAbsolute",     \
        "DamageElementalResistanceReductionAbsolute")                                                               \
    ROW(Dur, Fumble, DurLimited, "offensiveFumble", "DamageDurationFumble")                                         \
    ROW(Dur, ProjectileFumble, DurLimited, "offensiveProjectileFumble", "DamageDurationProjectileFumble")

// Counts from 0 in the order of the list: Abs_Physical is 0, AbsBase_Fire is 1, Abs_BonusPhysical
// is 8 and Dur_Physical is 20. A row that is inserted, removed or moved renumbers the rows behind
// it, so a number holds only for one state of the list and is unfit for saved data. Code that uses
// the names, such as the switch in MakeRow, follows a class to its new number, and stops compiling
// if the row is gone.
enum class DamageAttributeClass : int {
// Joins the first two columns into an enumerator and swallows the family, keys and tag through the
// ellipsis. The kind has to be part of the name because a type can recur under several kinds: Fire
// gives AbsBase_Fire, Abs_Fire, Dur_Fire, AbsMod_Fire and DurMod_Fire. A pair of kind and name
// must be unique in the list, since a second row with the same pair would declare the enumerator
// twice and not compile. Key prefixes have no such limit: Abs_Fire and AbsMod_Fire both use
// offensiveFire.
#define DAMAGE_ATTRIBUTE(kind, name, ...) kind##_##name,
    // The row macro brings the comma between enumerators, and the one left after the last is
    // allowed. The macro is undefined right after its use because DAMAGE_ATTRIBUTE gets another
    // body below and a third one in DamageRows.cpp, and a new definition would clash with one
    // still in force. The whole list is a single macro, so each of its lines but the last needs
    // the backslash, including both halves of a row that is broken in two.
    DAMAGE_ATTRIBUTES(DAMAGE_ATTRIBUTE)
#undef DAMAGE_ATTRIBUTE
};

// The rows are a constant array in DamageRows.cpp, so the span and references into it stay valid
// for the whole run. A caller that gives LoadDamageClasses only a part of the table has to pass
// the offset of that part as `first`, because the records are asked by the index in the whole
// table. For the rows from Dur_Physical on that is 20; with the default of 0 they would be looked
// up as Abs_Physical and the rows after it.
std::span<const DamageClassRow> GetDamageAttributeRows();  // in the order of the classes
// Needs no search, because the enum and the table grow from one list. The index isn't checked, and
// reading a std::span past its end is undefined, so a number cast from an integer must be known to
// be one of the enumerators. The row includes the exceptions from MakeRow: for Abs_ManaBurn,
// `value` is offensiveManaBurnDrainMin, which doesn't follow from the prefix in the list alone.
// Take keys from the row, therefore, and don't put them together from the prefix.
inline const DamageClassRow& GetRow(DamageAttributeClass number) {
    // A scoped enum doesn't convert to an integer by itself, hence the cast. Abs_Pierce gives 10,
    // which is the eleventh row.
    return GetDamageAttributeRows()[static_cast<size_t>(number)];
}

// Names a class by its kind and name, and builds it from its family, which holds the behaviour,
// and its number. The row Abs, ElementalDamage, Elemental becomes
// DamageAttributeAbs_ElementalDamage, based on DamageAttributeElemental. Rows may share a family:
// Abs_Fear and Abs_Confusion both use DamageAttributeFear, and the number as second argument tells
// them apart. The family must already be declared at this point with the prefix DamageAttribute,
// so a new behaviour needs its class in one of the included headers first.
#define DAMAGE_ATTRIBUTE(kind, name, family, ...) \
    using DamageAttribute##kind##_##name =        \
        AttributeOfClass<DamageAttribute##family, DamageAttributeClass::kind##_##name>;
// A new class takes a row in the list and no edit here, but DamageRows.cpp has its own demands.
// The name in the second column must be a CombatAttributeType or have an alias there, as
// BonusPhysical has for Physical, and the kind needs a constant such as kReflex. Keys or tags that
// don't follow from the kind need a case in MakeRow. No semicolon follows this line, because the
// `using` of each row ends with its own.
DAMAGE_ATTRIBUTES(DAMAGE_ATTRIBUTE)
#undef DAMAGE_ATTRIBUTE
using DamageAttribute_Physical = DamageAttributeAbs_Physical;

}  // namespace GAME
