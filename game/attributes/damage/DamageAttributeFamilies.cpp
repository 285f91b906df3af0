// How each family loads, merges, is priced and takes part in an attack.

#include <memory>

#include "engine/core/Random.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

using AttributeNumbers::GetValue;

namespace {

// The midpoint of a range. If either bound isn't above 0 the sum isn't halved, so a range from 0 counts as its maximum.
float GetAverage(const ValueRange& bounds) {
    const float sum = bounds.min + bounds.max;
    // A range of 10 to 20 counts as 15, while 0 to 20 counts as 20. An empty range gives 0, which
    // `CostInfo_DamageAttributes::Add` then ignores.
    return bounds.min > 0 && bounds.max > 0 ? sum * 0.5f : sum;
}

// A chance in percent as a factor on an attribute's worth. A chance of 0 means always.
float GetShare(float chance) { return chance > 0 ? chance * 0.01f : 1; }

// Draws one value and carries the bounds along with it, so that later factors can be applied to
// all three alike.
DamageValues RollBetween(const ValueRange& bounds, RandomUniform& generator) {
    return {generator.FGenerate(bounds.min, bounds.max), bounds.min, bounds.max};
}

// The bounds are multiplied with the value, so the drawn value keeps its relative place between
// them.
DamageValues operator*(const DamageValues& damage, float factor) {
    return {damage.value * factor, damage.min * factor, damage.max * factor};
}

// Merges lists of exactly one level. With no level or several on either side it changes nothing
// and returns false.
bool AddFirst(std::vector<float>& values, const std::vector<float>& other) {
    if (values.size() != 1 || other.size() != 1) return false;
    values.front() += other.front();
    return true;
}

}  // namespace

// --- Instant damage --------------------------------------------------------------------------------------------------

bool DamageAttributeAbs::LoadFromTable(const LoadTable& record) {
    LoadChance(record);
    m_values.Load(record, m_row->value, m_row->valueMax);
    // Only the values decide. A record that has a chance but no values counts as lacking the
    // attribute, and its global flag isn't read.
    if (!HasLevelValues()) return false;
    LoadGlobalFlag(record);
    return true;
}

// The maximum grows by as much as the minimum.
void DamageAttributeAbs::ScaleAttribute(float percent) { m_values.Scale(percent); }

bool DamageAttributeAbs::MergeDamage(const DamageAttribute& other) {
    // All conditions are checked before the first change, so a refused merge leaves this attribute
    // as it was and the caller can keep both.
    if (!CanMerge(other) || !m_values.HasOneLevel() || !other.GetValueV().HasOneLevel()) return false;
    m_values.AddFirst(other.GetValueV());
    return true;
}

// The expected damage at level 1, which is the level that prices are based on. For example, 10 to
// 20 with a chance of 25 percent gives 15 * 25 * 0.01 = 3.75; with a chance of 0 it gives the full
// 15.
float DamageAttributeAbs::GetAverageDamage() const {
    const float average = GetAverage(m_values.Get(1));
    const float chance = GetChance(1);
    return chance > 0 ? average * chance * 0.01f : average;
}

void DamageAttributeAbs::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    cost.Add(&CostInfo_DamageAttributes::avgBonus, GetAverageDamage());
}

void DamageAttributeAbsBase::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    // Base damage goes into a sum of its own, so the cost formulas can weigh it apart from bonus
    // damage.
    cost.Add(&CostInfo_DamageAttributes::avgBase, GetAverageDamage());
}

bool DamageAttributeAbs::Roll(CombatAttributeAccumulator& attack, unsigned level, bool force, float scale,
                              DamageValues& rolled) const {
    const float chance = GetChance(level);
    // A failed roll returns before the value is drawn and leaves `rolled` untouched, so callers
    // may read it only after true.
    if (!force && !attack.EvaluateChance(chance)) return false;
    // The chance multiplier applies even when `force` has skipped the roll.
    rolled = RollBetween(m_values.Get(level), attack.GetRandomGen()) * attack.GetChanceMultiplier(chance) * scale;
    return true;
}

// The shared path for instant damage: roll first, then hand the result to the virtual `AddDamage`.
// Derived classes override only that last step to choose which kind of combat attribute the attack
// receives.
void DamageAttributeAbs::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                float scale) const {
    DamageValues rolled;
    if (Roll(attack, level, force, scale, rolled)) AddDamage(attack, rolled);
}

void DamageAttributeAbs::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    // The type is the row's own. The one set by `SetModifiedType` serves the texts and has no
    // effect here.
    attack.AddDamage(std::make_unique<CombatAttributeAbsDamage>(GetType(), rolled.value, rolled.min, rolled.max));
}

void DamageAttributeAbsBonusElemental::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    attack.AddDamage(
        std::make_unique<CombatAttributeAbsDamageElemental>(GetType(), rolled.value, rolled.min, rolled.max));
}

// Does the same as the bonus version, but this class derives from the base damage class, from
// which it takes its pricing and its lack of jitter.
void DamageAttributeAbsBaseElemental::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    attack.AddDamage(
        std::make_unique<CombatAttributeAbsDamageElemental>(GetType(), rolled.value, rolled.min, rolled.max));
}

void DamageAttributeReflex::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    // The rolled numbers are seconds. `ScaleAttribute` does nothing for this class, but `Roll` has
    // already applied the attack's `scale` to them.
    attack.AddDamage(std::make_unique<CombatAttributeReflexDamage>(GetType(), rolled.value, rolled.min, rolled.max));
}

// --- Damage over time ------------------------------------------------------------------------------------------------

bool DamageAttributeDur::LoadFromTable(const LoadTable& record) {
    LoadChance(record);
    m_values.Load(record, m_row->value, m_row->valueMax);
    m_durations.Load(record, m_row->duration, m_row->durationMax);
    // Both lists are needed here: damage without a duration, or the reverse, counts as missing.
    if (!HasLevelValues()) return false;
    LoadGlobalFlag(record);
    return true;
}

// The durations stay as they are, so only the amount of damage grows.
void DamageAttributeDur::ScaleAttribute(float percent) { m_values.Scale(percent); }

bool DamageAttributeDur::MergeDamage(const DamageAttribute& other) {
    const bool hasOneLevel = m_values.HasOneLevel() && m_durations.HasOneLevel() && other.GetValueV().HasOneLevel();
    // One attribute can hold only one duration range per level, so the durations must be equal.
    // Two attributes that both last 3 seconds merge; one of 3 and one of 5 seconds stay separate.
    if (!CanMerge(other) || !hasOneLevel || m_durations != other.GetDurationV()) return false;
    m_values.AddFirst(other.GetValueV());
    return true;
}

void DamageAttributeDur::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    const float share = GetShare(GetChance(1));
    // The chance reduces both the damage and the duration, so it counts twice: a damage of 10 for
    // 3 seconds at 50 percent gives 10 * 0.5 * (3 * 0.5) = 7.5.
    cost.Add(&CostInfo_DamageAttributes::avgOverTime,
             GetAverage(m_values.Get(1)) * share * (GetAverage(m_durations.Get(1)) * share));
}

void DamageAttributeDur::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                float scale) const {
    const float chance = GetChance(level);
    if (!force && !attack.EvaluateChance(chance)) return;
    RandomUniform& generator = attack.GetRandomGen();
    // The damage is drawn in its own statement before the duration. Both use the same generator,
    // so swapping the draws would change the results for a given generator state.
    const DamageValues rolled =
        RollBetween(m_values.Get(level), generator) * attack.GetChanceMultiplier(chance) * scale;
    // Neither the scale nor the chance multiplier touches the duration, and only its drawn value
    // is passed on, not its bounds.
    AddDamage(attack, rolled, RollBetween(m_durations.Get(level), generator).value);
}

void DamageAttributeDur::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled,
                                   float duration) const {
    // Unlike instant damage, damage over time also carries the object id given to `SetSource`.
    attack.AddDamage(std::make_unique<CombatAttributeDurDamage>(GetType(), rolled.value, duration, m_sourceId,
                                                                rolled.min, rolled.max));
}

void DamageAttributeDurBaseElemental::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled,
                                                float duration) const {
    attack.AddDamage(std::make_unique<CombatAttributeDurDamageElemental>(GetType(), rolled.value, duration, m_sourceId,
                                                                         rolled.min, rolled.max));
}

void DamageAttributeDurFixed::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled,
                                        float duration) const {
    attack.AddDamage(std::make_unique<CombatAttributeDurFixedDamage>(GetType(), rolled.value, duration, m_sourceId,
                                                                     rolled.min, rolled.max));
}

// --- Modifiers -------------------------------------------------------------------------------------------------------

bool DamageAttributeAbsMod::LoadFromTable(const LoadTable& record) {
    LoadChance(record);
    // A modifier has one number per level and no maximum, so combat draws no value for it.
    AttributeNumbers::ReadLevels(record, m_row->value, m_modifiers);
    if (!HasLevelValues()) return false;
    LoadGlobalFlag(record);
    return true;
}

void DamageAttributeAbsMod::ScaleAttribute(float percent) { AttributeNumbers::Scale(m_modifiers, percent); }

bool DamageAttributeAbsMod::MergeDamage(const DamageAttribute& other) {
    // The merge check must come first, because `AddFirst` already changes the list. Modifiers of
    // 10 and 15 percent become one of 25.
    return CanMerge(other) && AddFirst(m_modifiers, other.GetValueModifier());
}

void DamageAttributeAbsMod::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    // A modifier of 50 percent with a chance of 20 percent is worth 0.2 * 50 = 10.
    cost.Add(&CostInfo_DamageAttributes::mod, GetShare(GetChance(1)) * GetValue(m_modifiers, 1));
}

void DamageAttributeAbsMod::AddModifierToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                     float scale) const {
    const float chance = GetChance(level);
    if (!force && !attack.EvaluateChance(chance)) return;
    AddModifier(attack, attack.GetChanceMultiplier(chance) * GetValue(m_modifiers, level) * scale);
}

void DamageAttributeAbsMod::AddModifier(CombatAttributeAccumulator& attack, float percent) const {
    attack.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(GetType(), percent));
}

bool DamageAttributeDurMod::LoadFromTable(const LoadTable& record) {
    LoadChance(record);
    AttributeNumbers::ReadLevels(record, m_row->value, m_modifiers);
    AttributeNumbers::ReadLevels(record, m_row->duration, m_durationModifiers);
    // Either list is enough, so a modifier that only extends the duration is kept.
    if (!HasLevelValues()) return false;
    LoadGlobalFlag(record);
    return true;
}

void DamageAttributeDurMod::ScaleAttribute(float percent) {
    AttributeNumbers::Scale(m_modifiers, percent);
    AttributeNumbers::Scale(m_durationModifiers, percent);
}

bool DamageAttributeDurMod::MergeDamage(const DamageAttribute& other) {
    // Refuse the merge if it would lose the other attribute's duration modifier.
    const std::vector<float>& lengthens = other.GetDurationModifier();
    // With no duration modifier on the other side nothing can be lost, and this attribute keeps
    // its own. If the other has 20 percent and this one has none, the merge is refused.
    const bool keepsDuration = lengthens.empty() || (lengthens.size() == 1 && m_durationModifiers.size() == 1);
    // `AddFirst` comes last because it changes `m_modifiers`; everything that can refuse the merge
    // must be tested before it. It also refuses attributes without a single damage modifier each,
    // such as those that only extend the duration.
    if (!CanMerge(other) || !keepsDuration || !AddFirst(m_modifiers, other.GetValueModifier())) return false;
    // The result can be ignored: after the check above, false only means that the other attribute
    // has no duration modifier to add.
    AddFirst(m_durationModifiers, lengthens);
    return true;
}

void DamageAttributeDurMod::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    const float share = GetShare(GetChance(1));
    cost.Add(&CostInfo_DamageAttributes::mod, share * GetValue(m_modifiers, 1));
    cost.Add(&CostInfo_DamageAttributes::modDur, share * GetValue(m_durationModifiers, 1));
}

void DamageAttributeDurMod::AddModifierToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                     float scale) const {
    const float chance = GetChance(level);
    if (!force && !attack.EvaluateChance(chance)) return;
    const float multiplier = attack.GetChanceMultiplier(chance);
    // `scale` applies to the damage modifier alone, whereas `ScaleAttribute` changes both lists.
    // With a multiplier of 1 and a scale of 0.5, modifiers of 40 and 20 percent arrive as 20 and
    // 20.
    attack.AddDamageModifier(
        std::make_unique<CombatAttributeDurDamageMod>(GetType(), multiplier * GetValue(m_modifiers, level) * scale,
                                                      multiplier * GetValue(m_durationModifiers, level)));
}

}  // namespace GAME
