/*
 * Turns the list of retaliation classes into a constant table that ties each class to its record
 * keys, text tags and factory, and hands it out through GetRetaliationAttributeRows. The order of
 * the list is the order of the table, so a class number is also an index into it. The overrides
 * below feed rolled values into an attack and mark them as exempt from the damage formulas.
 */
#include "game/attributes/defense/RetaliationAttribute.h"

#include "game/attributes/defense/RetaliationRows.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

namespace {

constexpr bool kWithoutFormulas = false;

using enum CombatAttributeType;
// The row macros pass the row's name on as a damage type, so the names Elemental and
// ElementalDamage must both resolve to the one group type.
constexpr CombatAttributeType Elemental = ElementalGroup;
constexpr CombatAttributeType ElementalDamage = ElementalGroup;

// How the keys and tags of each kind are formed.
#define RETALIATION_ROW_Abs(type, stem) DamageRow::Absolute(type, "retaliation" stem, "Retaliation" stem)
#define RETALIATION_ROW_Reflex(type, stem) RETALIATION_ROW_Abs(type, stem)
// For the stem "Fire" this passes "retaliationSlowFire" as the key and "RetaliationDurationFire"
// as the tag.
#define RETALIATION_ROW_Dur(type, stem) DamageRow::OverTime(type, "retaliationSlow" stem, "RetaliationDuration" stem)
#define RETALIATION_ROW_AbsMod(type, stem) DamageRow::Modifier(type, "retaliation" stem, "RetaliationModifier" stem)
#define RETALIATION_ROW_DurMod(type, stem) \
    DamageRow::OverTimeModifier(type, "retaliationSlow" stem, "RetaliationDurationModifier" stem)

constexpr DamageClassRow MakeRow(DamageRow row, std::unique_ptr<DamageAttribute> (*create)()) {
    // The row is a copy, so replacing the tag formed from the stem touches this one entry only.
    if (row.type == TotalDamageModifier) row.displayTag = "tagRetaliationModifierTotalDamage";
    return {row, create};
}

constexpr DamageClassRow kRows[] = {
#define RETALIATION_ATTRIBUTE(kind, name, family, stem) \
    MakeRow(RETALIATION_ROW_##kind(name, stem), &CreateAttribute<DamageAttribute, RetaliationAttribute##kind##_##name>),
    RETALIATION_ATTRIBUTES(RETALIATION_ATTRIBUTE)
#undef RETALIATION_ATTRIBUTE
};

}  // namespace

std::span<const DamageClassRow> GetRetaliationAttributeRows() { return kRows; }

void RetaliationAttributePierce::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    attack.AddDamage(
        std::make_unique<CombatAttributeAbsDamage>(GetType(), rolled.value, rolled.min, rolled.max, kWithoutFormulas));
}

void RetaliationAttributeDurBonus::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled,
                                             float duration) const {
    attack.AddDamage(std::make_unique<CombatAttributeDurDamage>(GetType(), rolled.value, duration, m_sourceId,
                                                                rolled.min, rolled.max, kWithoutFormulas));
}

// The list decides what a total modifier reaches: a type that isn't in it, such as ManaLeach, gets
// no modifier from here.
void RetaliationAttributeTotalMod::AddModifier(CombatAttributeAccumulator& attack, float percent) const {
    AddModifiers(attack, percent, {Physical, Pierce, Cold, Fire, Poison, Lightning, Life, LifeLeach, Chaos, Aether});
}

}  // namespace GAME
