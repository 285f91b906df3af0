/*
 * Defines the defence classes by one macro list, which is expanded into an enumeration and into
 * one C++ type per class. A family holds the behaviour that its classes share: which part of the
 * price their weight goes to, how a value enters the accumulator and, for some, which text is
 * used. AttributeOfClass joins a family to a class number, and that number is also the index of
 * the class's row. The stores load ranges of these numbers, so a row's position decides not only
 * its order but also which stores read it.
 */
#pragma once

#include <memory>
#include <span>

#include "engine/data/LoadTable.h"
#include "game/attributes/AttributeClass.h"
#include "game/attributes/defense/DefenseAttribute.h"

// The table of all defence classes but armour. Items load in this order, so the order decides which jitter a seed gives
// to which attribute.

namespace GAME {

// The data that distinguishes one defence class from another. Each attribute points to its own row.
struct DefenseAttributeRow {
    // Not unique: Fire, for example, has a row in each of the kinds Abs, AbsMod, Dur, DurMod and
    // DefenseCap. A type need not have them all, as Pierce has no Dur or DurMod row. To identify a
    // class, use its number and not its type.
    CombatAttributeType type;
    // For Abs_Fire these are "defensiveFire" and "defensiveFireChance". The stores build their
    // lookup table from the first key alone.
    RecordKey key, chanceKey;
    const char* tag;  // the tooltip line, with an R at the end for a range; empty: none
    // Makes an attribute of the row's own C++ type, owned by the caller. The loaders call
    // LoadFromTable on it next, as it has no values from a record yet. Through this pointer they
    // can create a class from its number without a switch over the types.
    std::unique_ptr<DefenseAttribute> (*create)();
};

// --- Families --------------------------------------------------------------------------------------------------------

class DefenseAttributeAbs : public DefenseAttribute_Typical {
public:
    // The families derived from this one do not override the price, so block, reflection and the
    // restricted resistances are also counted under base. To price one of them differently,
    // override this method there.
    void GetCostInfo(CostInfo_DefenseAttributes& cost) const override {
        // The part of the price is chosen by a pointer to member, so the families differ in this
        // argument alone.
        cost.Add(&CostInfo_DefenseAttributes::base, GetWeight());
    }

protected:
    using DefenseAttribute_Typical::DefenseAttribute_Typical;
    // The step that derived families replace to send the value elsewhere. It receives a bare
    // percentage, without level or chance, so anything that depends on those has to be handled
    // before this call.
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// A resistance that no attacker can reduce.
class DefenseAttributeAbsRestricted : public DefenseAttributeAbs {
protected:
    using DefenseAttributeAbs::DefenseAttributeAbs;
    // Replaces the plain resistance of the base family rather than adding to it. The two must stay
    // apart in the accumulator, or a reduction of resistances would reach this one as well.
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// Modifiers, which are priced apart from the resistances that they modify. It derives from the
// typical attribute and not from DefenseAttributeAbs, so it inherits neither the base price nor
// the plain resistance. The modifiers of armour protection and absorption belong here too,
// although they have no Abs row.
class DefenseAttributeAbsMod : public DefenseAttribute_Typical {
public:
    void GetCostInfo(CostInfo_DefenseAttributes& cost) const override {
        cost.Add(&CostInfo_DefenseAttributes::mod, GetWeight());
    }

protected:
    using DefenseAttribute_Typical::DefenseAttribute_Typical;
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// Shortens the duration of effects over time.
class DefenseAttributeDur : public DefenseAttribute_Typical {
public:
    // Durations have a part of the price to themselves, so a weight here does not raise the sum
    // for resistances of the same damage type.
    void GetCostInfo(CostInfo_DefenseAttributes& cost) const override {
        cost.Add(&CostInfo_DefenseAttributes::baseDuration, GetWeight());
    }

protected:
    using DefenseAttribute_Typical::DefenseAttribute_Typical;
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// Relates to DefenseAttributeDur as DefenseAttributeAbsMod does to DefenseAttributeAbs: it has the
// same damage types, but its own part of the price and its own way into the accumulator.
class DefenseAttributeDurMod : public DefenseAttribute_Typical {
public:
    void GetCostInfo(CostInfo_DefenseAttributes& cost) const override {
        cost.Add(&CostInfo_DefenseAttributes::modDuration, GetWeight());
    }

protected:
    using DefenseAttribute_Typical::DefenseAttribute_Typical;
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// Changes the cap of a resistance. It has no chance and no price.
class DefenseAttributeDefenseCap : public DefenseAttribute_Typical {
public:
    // The empty body is what keeps caps out of the price: no weight is added to any part, however
    // large the change of the cap.
    void GetCostInfo(CostInfo_DefenseAttributes&) const override {}

protected:
    using DefenseAttribute_Typical::DefenseAttribute_Typical;
    void AddDefense(CombatAttributeAccumulator&, float amount) const override;
};

// Block and reflection.
class DefenseAttributeMisc : public DefenseAttributeAbs {
protected:
    using DefenseAttributeAbs::DefenseAttributeAbs;
    // Keeps the price of DefenseAttributeAbs, but replaces its way into the accumulator, so that a
    // block or reflection value is not counted as a resistance.
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// --- Families of few classes -----------------------------------------------------------------------------------------

// Uses a different text when the value makes its owner more vulnerable.
class DefenseAttributeAbsIncapacity : public DefenseAttributeAbsRestricted {
protected:
    using DefenseAttributeAbsRestricted::DefenseAttributeAbsRestricted;
    // Takes the value because the row has a single tag, which cannot tell the two cases apart. The
    // choice is thus made when text is created and not when the attribute is loaded, so scaling or
    // jitter may still affect it.
    std::string GetTextTag(float value) const override;
};

// One attribute that stands for a group of damage types. Only the way into the accumulator differs
// from a single resistance. The price is inherited, so the weight is counted once and not once per
// damage type.
class DefenseAttributeAbsElemental : public DefenseAttributeAbs {
protected:
    using DefenseAttributeAbs::DefenseAttributeAbs;
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// The modifier for the same group. Its combat attribute type is Elemental, while that of the
// resistance is ElementalResistance, so a search by type for one does not find the other.
class DefenseAttributeAbsModElemental : public DefenseAttributeAbsMod {
protected:
    using DefenseAttributeAbsMod::DefenseAttributeAbsMod;
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// The family of a single class, Abs_TotalSpeed. Price and text come from the families above, and
// only the way into the accumulator is its own.
class DefenseAttributeAbsTotalSpeed : public DefenseAttributeAbsRestricted {
protected:
    using DefenseAttributeAbsRestricted::DefenseAttributeAbsRestricted;
    void AddDefense(CombatAttributeAccumulator&, float percent) const override;
};

// Belongs to the restricted family, but adds a plain resistance.
class DefenseAttributeAbsReflection : public DefenseAttributeAbsRestricted {
protected:
    using DefenseAttributeAbsRestricted::DefenseAttributeAbsRestricted;
    // The qualified name calls the plain version directly, past the override in the restricted
    // family. Without it the virtual call would come back to this method and never end.
    void AddDefense(CombatAttributeAccumulator& accumulator, float percent) const override {
        DefenseAttributeAbs::AddDefense(accumulator, percent);
    }
};

// Changes the cap of every damage type, but not the caps of crowd control.
class DefenseAttributeDefenseCapAll : public DefenseAttributeDefenseCap {
protected:
    using DefenseAttributeDefenseCap::DefenseAttributeDefenseCap;
    // Must be kept in step with the list of classes: a new damage type with a cap has to be
    // covered here as well, or DefenseCap_All would leave its cap unchanged.
    void AddDefense(CombatAttributeAccumulator&, float amount) const override;
};

// Uses the block modifier's chance in its text and price, but always applies in combat.
class DefenseAttributeMiscBlockAmount : public DefenseAttributeMisc {
public:
    // Overridden here and not in AddDefense, because AddDefense gets only a percentage and can no
    // longer influence whether the chance counts.
    void AddToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force) const override;

protected:
    using DefenseAttributeMisc::DefenseAttributeMisc;
};

// --- The classes -----------------------------------------------------------------------------------------------------

// ROW(AbsMod, Fire, ...) is DefenseAttributeAbsMod_Fire, of the combat attribute type Fire. Then come its family, the
// key of its values, with "Chance" at the end for their chances, and the tag of its text.
#define DEFENSE_ATTRIBUTES(ROW)                                                                                   \
    ROW(Misc, BlockModifier, Misc, "defensiveBlockModifier", "DefenseBlockModifier")                              \
    ROW(Misc, BlockAmountModifier, MiscBlockAmount, "defensiveBlockAmountModifier", "DefenseBlockAmountModifier") \
    ROW(AbsMod, Protection, AbsMod, "defensiveProtectionModifier", "DefenseProtectionModifier")                   \
    ROW(AbsMod, Absorption, AbsMod, "defensiveAbsorptionModifier", "DefenseAbsorptionModifier")                   \
    ROW(Abs, Physical, Abs, "defensivePhysical", "DefensePhysical")                                               \
    ROW(Abs, Pierce, Abs, "defensivePierce", "DefensePierce")                                                     \
    ROW(Abs, Fire, Abs, "defensiveFire", "DefenseFire")                                                           \
    ROW(Abs, Cold, Abs, "defensiveCold", "DefenseCold")                                                           \
    ROW(Abs, Lightning, Abs, "defensiveLightning", "DefenseLightning")                                            \
    ROW(Abs, Poison, Abs, "defensivePoison", "DefensePoison")                                                     \
    ROW(Abs, Life, Abs, "defensiveLife", "DefenseLife")                                                           \
    ROW(Abs, Aether, Abs, "defensiveAether", "DefenseAether")                                                     \
    ROW(Abs, Chaos, Abs, "defensiveChaos", "DefenseChaos")                                                        \
    ROW(Abs, ElementalResistance, AbsElemental, "defensiveElementalResistance", "DefenseElementalResistance")     \
    ROW(Abs, Bleeding, Abs, "defensiveBleeding", "DefenseBleeding")                                               \
    ROW(Abs, LifeLeach, AbsRestricted, "defensiveSlowLifeLeach", "DefenseLifeLeach")                              \
    ROW(Abs, ManaLeach, AbsRestricted, "defensiveSlowManaLeach", "DefenseManaLeach")                              \
    ROW(Abs, ManaBurn, Abs, "defensiveManaBurn", "")                                                              \
    ROW(AbsMod, Physical, AbsMod, "defensivePhysicalModifier", "DefensePhysicalModifier")                         \
    ROW(AbsMod, Pierce, AbsMod, "defensivePierceModifier", "DefensePierceModifier")                               \
    ROW(AbsMod, Fire, AbsMod, "defensiveFireModifier", "DefenseFireModifier")                                     \
    ROW(AbsMod, Cold, AbsMod, "defensiveColdModifier", "DefenseColdModifier")                                     \
    ROW(AbsMod, Lightning, AbsMod, "defensiveLightningModifier", "DefenseLightningModifier")                      \
    ROW(AbsMod, Poison, AbsMod, "defensivePoisonModifier", "DefensePoisonModifier")                               \
    ROW(AbsMod, Life, AbsMod, "defensiveLifeModifier", "DefenseLifeModifier")                                     \
    ROW(AbsMod, Aether, AbsMod, "defensiveAetherModifier", "DefenseAetherModifier")                               \
    ROW(AbsMod, Chaos, AbsMod, "defensiveChaosModifier", "DefenseChaosModifier")                                  \
    ROW(AbsMod, Elemental, AbsModElemental, "defensiveElementalModifier", "DefenseElementalModifier")             \
    ROW(AbsMod, Bleeding, AbsMod, "defensiveBleedingModifier", "DefenseBleedingModifier")                         \
    ROW(AbsMod, LifeLeach, AbsMod, "defensiveSlowLifeLeachModifier", "DefenseLifeLeachModifier")                  \
    ROW(AbsMod, ManaLeach, AbsMod, "defensiveSlowManaLeachModifier", "DefenseManaLeachModifier")                  \
    ROW(Dur, Physical, Dur, "defensivePhysicalDuration", "DefensePhysicalDuration")                               \
    ROW(Dur, Fire, Dur, "defensiveFireDuration", "DefenseFireDuration")                                           \
    ROW(Dur, Cold, Dur, "defensiveColdDuration", "DefenseColdDuration")                                           \
    ROW(Dur, Lightning, Dur, "defensiveLightningDuration", "DefenseLightningDuration")                            \
    ROW(Dur, Poison, Dur, "defensivePoisonDuration", "DefensePoisonDuration")                                     \
    ROW(Dur, Life, Dur, "defensiveLifeDuration", "DefenseLifeDuration")                                           \
    ROW(Dur, Aether, Dur, "defensiveAetherDuration", "DefenseAetherDuration")                                     \
    ROW(Dur, Chaos, Dur, "defensiveChaosDuration", "DefenseChaosDuration")                                        \
    ROW(Dur, Bleeding, Dur, "defensiveBleedingDuration", "DefenseBleedingDuration")                               \
    ROW(Dur, LifeLeach, Dur, "defensiveSlowLifeLeachDuration", "DefenseLifeLeachDuration")                        \
    ROW(Dur, ManaLeach, Dur, "defensiveSlowManaLeachDuration", "DefenseManaLeachDuration")                        \
    ROW(DurMod, Physical, DurMod, "defensivePhysicalDurationModifier", "DefensePhysicalDurationModifier")         \
    ROW(DurMod, Fire, DurMod, "defensiveFireDurationModifier", "DefenseFireDurationModifier")                     \
    ROW(DurMod, Cold, DurMod, "defensiveColdDurationModifier", "DefenseColdDurationModifier")                     \
    ROW(DurMod, Lightning, DurMod, "defensiveLightningDurationModifier", "DefenseLightningDurationModifier")      \
    ROW(DurMod, Poison, DurMod, "defensivePoisonDurationModifier", "DefensePoisonDurationModifier")               \
    ROW(DurMod, Life, DurMod, "defensiveLifeDurationModifier", "DefenseLifeDurationModifier")                     \
    ROW(DurMod, Aether, DurMod, "defensiveAetherDurationModifier", "DefenseAetherDurationModifier")               \
    ROW(DurMod, Chaos, DurMod, "defensiveChaosDurationModifier", "DefenseChaosDurationModifier")                  \
    ROW(DurMod, Bleeding, DurMod, "defensiveBleedingDurationModifier", "DefenseBleedingDurationModifier")         \
    ROW(DurMod, LifeLeach, DurMod, "defensiveSlowLifeLeachDurationModifier", "DefenseLifeLeachDurationModifier")  \
    ROW(DurMod, ManaLeach, DurMod, "defensiveSlowManaLeachDurationModifier", "DefenseManaLeachDurationModifier")  \
    ROW(Abs, Disruption, AbsRestricted, "defensiveDisruption", "DefenseDisruption")                               \
    ROW(Abs, Stun, AbsIncapacity, "defensiveStun", "DefenseStun")                                                 \
    ROW(AbsMod, Stun, AbsMod, "defensiveStunModifier", "DefenseStunModifier")                                     \
    ROW(Abs, Freeze, AbsIncapacity, "defensiveFreeze", "DefenseFreeze")                                           \
    ROW(Abs, Trap, AbsIncapacity, "defensiveTrap", "DefenseTrap")                                                 \
    ROW(Abs, Petrify, AbsIncapacity, "defensivePetrify", "DefensePetrify")                                        \
    ROW(Abs, Sleep, AbsRestricted, "defensiveSleep", "tagDefenseSleep")                                           \
    ROW(AbsMod, Sleep, AbsMod, "defensiveSleepModifier", "tagDefenseSleepModifier")                               \
    ROW(Abs, Knockdown, AbsIncapacity, "defensiveKnockdown", "DefenseKnockdown")                                  \
    ROW(AbsMod, Knockdown, AbsMod, "defensiveKnockdownModifier", "DefenseKnockdownModifier")                      \
    ROW(Abs, Taunt, AbsRestricted, "defensiveTaunt", "DefenseTaunt")                                              \
    ROW(Abs, Fear, AbsRestricted, "defensiveFear", "DefenseFear")                                                 \
    ROW(Abs, Confusion, AbsRestricted, "defensiveConfusion", "DefenseConfusion")                                  \
    ROW(Abs, Convert, AbsRestricted, "defensiveConvert", "DefenseConvert")                                        \
    ROW(Abs, TotalSpeed, AbsTotalSpeed, "defensiveTotalSpeedResistance", "tagTotalSpeedResistance")               \
    ROW(DefenseCap, Physical, DefenseCap, "defensivePhysicalMaxResist", "DefensePhysicalMaxResist")               \
    ROW(DefenseCap, Pierce, DefenseCap, "defensivePierceMaxResist", "DefensePierceMaxResist")                     \
    ROW(DefenseCap, Fire, DefenseCap, "defensiveFireMaxResist", "DefenseFireMaxResist")                           \
    ROW(DefenseCap, Cold, DefenseCap, "defensiveColdMaxResist", "DefenseColdMaxResist")                           \
    ROW(DefenseCap, Lightning, DefenseCap, "defensiveLightningMaxResist", "DefenseLightningMaxResist")            \
    ROW(DefenseCap, Poison, DefenseCap, "defensivePoisonMaxResist", "DefensePoisonMaxResist")                     \
    ROW(DefenseCap, Life, DefenseCap, "defensiveLifeMaxResist", "DefenseLifeMaxResist")                           \
    ROW(DefenseCap, Aether, DefenseCap, "defensiveAetherMaxResist", "DefenseAetherMaxResist")                     \
    ROW(DefenseCap, Chaos, DefenseCap, "defensiveChaosMaxResist", "DefenseChaosMaxResist")                        \
    ROW(DefenseCap, Bleeding, DefenseCap, "defensiveBleedingMaxResist", "DefenseBleedingMaxResist")               \
    ROW(DefenseCap, LifeLeach, DefenseCap, "defensiveSlowLifeLeachMaxResist", "DefenseLifeLeachMaxResist")        \
    ROW(DefenseCap, ManaLeach, DefenseCap, "defensiveSlowManaLeachMaxResist", "DefenseManaLeachMaxResist")        \
    ROW(DefenseCap, Disruption, DefenseCap, "defensiveDisruptionMaxResist", "DefenseDisruptionMaxResist")         \
    ROW(DefenseCap, Trap, DefenseCap, "defensiveTrapMaxResist", "DefenseTrapMaxResist")                           \
    ROW(DefenseCap, Petrify, DefenseCap, "defensivePetrifyMaxResist", "DefensePetrifyMaxResist")                  \
    ROW(DefenseCap, Freeze, DefenseCap, "defensiveFreezeMaxResist", "DefenseFreezeMaxResist")                     \
    ROW(DefenseCap, Stun, DefenseCap, "defensiveStunMaxResist", "DefenseStunMaxResist")                           \
    ROW(DefenseCap, Sleep, DefenseCap, "defensiveSleepMaxResist", "DefenseSleepMaxResist")                        \
    ROW(DefenseCap, All, DefenseCapAll, "defensiveAllMaxResist", "DefenseAllMaxResist")                           \
    ROW(Misc, Reflect, Misc, "defensiveReflect", "DefenseReflect")                                                \
    ROW(Abs, PercentReflectionResistance, AbsReflection, "defensivePercentReflectionResistance",                  \
        "DefenseReflectResist")                                                                                   \
    ROW(Abs, ManaBurnRatio, Abs, "defensiveManaBurnRatio", "")                                                    \
    ROW(Abs, PercentCurrentLife, AbsRestricted, "defensivePercentCurrentLife", "")

// The numbers start at 0 and have no gaps, because they index the rows: Misc_BlockModifier is 0,
// Misc_BlockAmountModifier 1, AbsMod_Protection 2, AbsMod_Absorption 3 and Abs_Physical 4. A row
// inserted in the middle moves all later numbers up by one, so do not store them anywhere that
// outlives a build.
enum class DefenseAttributeClass : int {
// Takes the first two arguments and drops the rest: ROW(DurMod, Fire, ...) becomes DurMod_Fire.
// Kind and name together must be unique, while the name alone may repeat.
#define DEFENSE_ATTRIBUTE(kind, name, ...) kind##_##name,
    DEFENSE_ATTRIBUTES(DEFENSE_ATTRIBUTE)
#undef DEFENSE_ATTRIBUTE
};

// A span owns nothing, and attributes keep pointers to their rows, so the rows must outlive every
// attribute and must not move.
std::span<const DefenseAttributeRow> GetDefenseAttributeRows();  // in the order of the classes
// Does not check the number, which must be one of the enumerators. The reference stays valid for
// as long as the rows do.
inline const DefenseAttributeRow& GetRow(DefenseAttributeClass number) {
    return GetDefenseAttributeRows()[static_cast<size_t>(number)];
}

// The second use of the list, with another macro body under the same name, hence the #undef before
// it. The family is independent of the kind: DefenseAttributeAbs_Stun is built on
// DefenseAttributeAbsIncapacity, not on DefenseAttributeAbs. As the class number is a template
// argument, two classes of one family are still different types. The aliases name both the
// families and the enumerators, so they have to follow them.
#define DEFENSE_ATTRIBUTE(kind, name, family, ...) \
    using DefenseAttribute##kind##_##name =        \
        AttributeOfClass<DefenseAttribute##family, DefenseAttributeClass::kind##_##name>;
DEFENSE_ATTRIBUTES(DEFENSE_ATTRIBUTE)
#undef DEFENSE_ATTRIBUTE

// --- Which classes the stores load -----------------------------------------------------------------------------------

struct DefenseAttributeClasses {
    // Both ends are included, so a single class is written with the same number twice. The first
    // must not come after the last, since the loader's loop would then load nothing, without an
    // error.
    DefenseAttributeClass first, last;
};

// Relies on the caps being one unbroken run in the list. A new cap belongs between these two ends.
// Outside them IsDefenseCap would miss it, and an item's own record would have it jittered.
constexpr DefenseAttributeClasses kDefenseCaps{DefenseAttributeClass::DefenseCap_Physical,
                                               DefenseAttributeClass::DefenseCap_All};
// Compares positions only: DefenseCap_Stun lies inside the run, while its neighbours
// Abs_TotalSpeed, just before it, and Misc_Reflect, just after it, do not.
constexpr bool IsDefenseCap(DefenseAttributeClass number) {
    return number >= kDefenseCaps.first && number <= kDefenseCaps.last;
}

// Follows the order of the rows but leaves out three: Abs_Convert, which lies between the first
// two ranges, and Abs_ManaBurnRatio and Abs_PercentCurrentLife at the end. Abs_TotalSpeed, the
// caps and Misc_Reflect are adjacent, yet the caps must not be joined to either neighbour, because
// the loader turns off jitter by group.
inline constexpr DefenseAttributeClasses kItemDefenses[] = {
    {DefenseAttributeClass::Misc_BlockModifier, DefenseAttributeClass::Abs_Confusion},
    {DefenseAttributeClass::Abs_TotalSpeed, DefenseAttributeClass::Abs_TotalSpeed},
    kDefenseCaps,
    {DefenseAttributeClass::Misc_Reflect, DefenseAttributeClass::Abs_PercentReflectionResistance},
};
// Covers each class once, including the three that items leave out, but not in row order: the two
// block classes come after the caps, and the reflection resistance comes last. Reordering the
// ranges would change the order of a skill's text lines and which random jitter each attribute
// gets. A class that appeared in two ranges would be loaded twice.
inline constexpr DefenseAttributeClasses kSkillDefenses[] = {
    {DefenseAttributeClass::AbsMod_Protection, DefenseAttributeClass::Abs_TotalSpeed},
    kDefenseCaps,
    {DefenseAttributeClass::Misc_BlockModifier, DefenseAttributeClass::Misc_BlockAmountModifier},
    {DefenseAttributeClass::Misc_Reflect, DefenseAttributeClass::Misc_Reflect},
    {DefenseAttributeClass::Abs_ManaBurnRatio, DefenseAttributeClass::Abs_PercentCurrentLife},
    {DefenseAttributeClass::Abs_PercentReflectionResistance, DefenseAttributeClass::Abs_PercentReflectionResistance},
};
// The same classes as in kItemDefenses, with the two block classes moved behind the caps. Keep the
// two lists in step, or an affix could give an item something that its range does not show.
// Because of the different order, an index into a _Min or _Max store does not fit the store of an
// item.
inline constexpr DefenseAttributeClasses kAffixRangeDefenses[] = {
    {DefenseAttributeClass::AbsMod_Protection, DefenseAttributeClass::Abs_Confusion},
    {DefenseAttributeClass::Abs_TotalSpeed, DefenseAttributeClass::Abs_TotalSpeed},
    kDefenseCaps,
    {DefenseAttributeClass::Misc_BlockModifier, DefenseAttributeClass::Misc_BlockAmountModifier},
    {DefenseAttributeClass::Misc_Reflect, DefenseAttributeClass::Abs_PercentReflectionResistance},
};

}  // namespace GAME
