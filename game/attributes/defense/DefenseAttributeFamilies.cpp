/*
 * Builds the table of rows that describes the defence classes, and defines what their families add
 * to a character's defences. The base class rolls the chance and applies its multiplier before it
 * calls AddDefense, so the functions here receive a final value. Most wrap it in one combat
 * attribute of the row's type; the elemental, total speed and general cap classes spread it over
 * several types.
 */
#include "game/attributes/defense/DefenseRows.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

namespace {

constexpr CombatAttributeType kElements[] = {CombatAttributeType::Cold, CombatAttributeType::Fire,
                                             CombatAttributeType::Lightning};

// Some keys are not formed like the others.
constexpr RecordKey GetChanceKey(DefenseAttributeClass number, RecordKey usual) {
    // These keys replace the usual one, which is the value key with "Chance" appended.
    if (number == DefenseAttributeClass::Misc_BlockAmountModifier) return "defensiveBlockModifierChance";
    if (number == DefenseAttributeClass::Abs_TotalSpeed) return "defensiveTotalSpeedChance";
    return IsDefenseCap(number) ? RecordKey("") : usual;
}

using enum CombatAttributeType;
// The table below uses the names from the attribute list directly as combat types. These aliases
// let two names that stand for the elemental group resolve to ElementalGroup.
constexpr CombatAttributeType Elemental = ElementalGroup;
constexpr CombatAttributeType ElementalResistance = ElementalGroup;

// One list entry yields the type, the keys, the tag and the function that creates the class, so
// they can't get out of step. Attributes point to their row and are compared by that pointer,
// which is why rows must stay in place and must not be copied for use.
constexpr DefenseAttributeRow kRows[] = {
#define DEFENSE_ATTRIBUTE(kind, name, family, key, tag)                                \
    {name, key, GetChanceKey(DefenseAttributeClass::kind##_##name, key "Chance"), tag, \
     &CreateAttribute<DefenseAttribute, DefenseAttribute##kind##_##name>},
    DEFENSE_ATTRIBUTES(DEFENSE_ATTRIBUTE)
#undef DEFENSE_ATTRIBUTE
};

}  // namespace

// The span refers to a static array, so it and pointers to its rows stay valid while the program
// runs.
std::span<const DefenseAttributeRow> GetDefenseAttributeRows() { return kRows; }

// The type comes from the row, so one body serves the classes of the family that don't override
// it.
void DefenseAttributeAbs::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefense(std::make_unique<CombatAttributeAbsDefense>(GetType(), percent));
}

void DefenseAttributeAbsRestricted::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefense(std::make_unique<CombatAttributeAbsDefenseRestricted>(GetType(), percent));
}

// Modifiers go into the accumulator through a call of their own, apart from the plain defences.
void DefenseAttributeAbsMod::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefenseModifier(std::make_unique<CombatAttributeAbsDefenseMod>(GetType(), percent));
}

void DefenseAttributeDur::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefense(std::make_unique<CombatAttributeDurDefense>(GetType(), percent));
}

void DefenseAttributeDurMod::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefenseModifier(std::make_unique<CombatAttributeDurDefenseMod>(GetType(), percent));
}

void DefenseAttributeDefenseCap::AddDefense(CombatAttributeAccumulator& accumulator, float amount) const {
    accumulator.AddDefenseModifier(std::make_unique<CombatAttributeDefenseCap>(GetType(), amount));
}

void DefenseAttributeMisc::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefense(std::make_unique<CombatAttributeDefenseMisc>(GetType(), percent));
}

// Overrides the step that would roll the chance, not just AddDefense. The value of the level goes
// in whole, without a roll or a multiplier, so `force` makes no difference.
void DefenseAttributeMiscBlockAmount::AddToAccumulator(CombatAttributeAccumulator& accumulator, unsigned level,
                                                       bool) const {
    accumulator.AddDefense(std::make_unique<CombatAttributeAbsDefenseMod>(GetType(), GetValue(level)));
}

std::string DefenseAttributeAbsIncapacity::GetTextTag(float value) const {
    const std::string tag = DefenseAttributeAbsRestricted::GetTextTag(value);
    // Only values below 0 switch to the other text: -15 appends "Negative" to the tag, while 0 and
    // 15 keep it as it is.
    return value < 0 ? tag + "Negative" : tag;
}

void DefenseAttributeAbsElemental::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    // Each element gets the full percentage: 30 becomes 30 for cold, 30 for fire and 30 for
    // lightning, not 10 each. The chance was rolled before this call, so the three come together
    // or not at all.
    for (const CombatAttributeType element : kElements) {
        accumulator.AddDefense(std::make_unique<CombatAttributeAbsDefense>(element, percent));
    }
}

void DefenseAttributeAbsModElemental::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    for (const CombatAttributeType element : kElements) {
        accumulator.AddDefenseModifier(std::make_unique<CombatAttributeAbsDefenseMod>(element, percent));
    }
}

void DefenseAttributeAbsTotalSpeed::AddDefense(CombatAttributeAccumulator& accumulator, float percent) const {
    accumulator.AddDefense(std::make_unique<CombatAttributeAbsDefenseTotalSpeed>(GetType(), percent));
    // The three single speeds get the same percentage in addition to the entry for total speed, so
    // one attribute of 20 adds four entries of 20.
    for (const CombatAttributeType speed : {AttackSpeed, SpellCastSpeed, RunSpeed}) {
        accumulator.AddDefense(std::make_unique<CombatAttributeAbsDefenseRestricted>(speed, percent));
    }
}

void DefenseAttributeDefenseCapAll::AddDefense(CombatAttributeAccumulator& accumulator, float amount) const {
    // The cap of each listed type is changed by the full amount. A damage type that is missing
    // from this list is not affected by the attribute.
    for (const CombatAttributeType type :
         {Physical, Pierce, Cold, Fire, Poison, Lightning, Life, Chaos, Aether, Bleeding}) {
        accumulator.AddDefenseModifier(std::make_unique<CombatAttributeDefenseCap>(type, amount));
    }
}

}  // namespace GAME
