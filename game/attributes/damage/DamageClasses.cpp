/*
 * Turns an item's damage attributes into entries of an attack, for the kinds of damage that differ
 * from their base classes. An attribute is loaded from a record, may be merged with another, and
 * later meets an attack with a level and a scale. Roll decides whether it applies and fills in a
 * value with its range, which then go to the accumulator as a new combat attribute; a weapon's
 * base damage skips Roll and draws its value directly. Classes that need only rolled values
 * override AddDamage, while those that need the level or treat the scale in their own way override
 * AddDamageToAccumulator.
 */
#include "game/attributes/damage/DamageClasses.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

using AttributeNumbers::GetValue;
using enum CombatAttributeType;

namespace {

// The row of a weapon's base damage, which the table in DamageRows.h leaves out. Its key prefix is
// that of Abs_Physical, so both classes read the same damage keys.
constexpr DamageRow kBasePhysical = DamageRow::Absolute(Unknown, "offensivePhysical", "DamageBasePhysical");

constexpr float kThird = 0.33333334f;

// Damage and pierce ratio count as one contribution.
void AddCost(CostInfo_DamageAttributes& cost, float CostInfo_DamageAttributes::*sum, float average, float pierceRatio) {
    // A ratio without damage still counts, and a ratio with damage counts once: an average of 13
    // with a ratio of 20 adds 13, 20 and a count of 1.
    if (!(average > 0 || pierceRatio > 0)) return;
    cost.*sum += average;
    cost.avgPierceRatio += pierceRatio;
    ++cost.count;
}

}  // namespace

// --- Physical damage -------------------------------------------------------------------------------------------------

DamageAttribute_BasePhysical::DamageAttribute_BasePhysical() : DamageAttribute(kBasePhysical) {}

void DamageAttribute_BasePhysical::Create_BasePhysical(DamageAttributeStore& store, const LoadTable& record) {
    auto attribute = std::make_unique<DamageAttribute_BasePhysical>();
    attribute->LoadFromTable(record);
    store.AddAttribute(std::move(attribute));
}

bool DamageAttribute_BasePhysical::LoadFromTable(const LoadTable& record) {
    m_damage.min = record.GetFloat(m_row->value);
    // An upper value below the minimum collapses the range: 10 and 0 become 10 to 10, while 10 and
    // 16 stay as they are.
    m_damage.max = m_damage.min + std::max(record.GetFloat(m_row->valueMax) - m_damage.min, 0.0f);
    m_pierceRatio = record.GetFloat("offensivePierceRatioMin");
    return true;
}

void DamageAttribute_BasePhysical::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    AddCost(cost, &CostInfo_DamageAttributes::avgBase, (m_damage.min + m_damage.max) * 0.5f, m_pierceRatio);
}

void DamageAttribute_BasePhysical::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned, bool,
                                                          float scale) const {
    // Rolls in the full range and scales afterwards. At scale 0.5, a roll of 13 from 10 to 16
    // gives 6.5 in a range of 5 to 8, and the pierce ratio, a percentage, stays.
    const float rolled = attack.GetRandomGen().FGenerate(m_damage.min, m_damage.max);
    attack.AddDamage(std::make_unique<CombatAttributeDamage_BasePhysical>(rolled * scale, m_pierceRatio,
                                                                          m_damage.min * scale, m_damage.max * scale));
}

void DamageAttributeBonusPhysical::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    attack.AddDamage(
        std::make_unique<CombatAttributeDamage_BonusPhysical>(GetType(), rolled.value, rolled.min, rolled.max));
}

bool DamageAttributePhysical::LoadFromTable(const LoadTable& record) {
    // Read before the base class loads, so the ratios are filled in even if that returns false.
    record.GetFloatArray("offensivePierceRatio", m_pierceRatios);
    return DamageAttributeAbsBonus::LoadFromTable(record);
}

bool DamageAttributePhysical::MergeDamage(const DamageAttribute& other) {
    if (!DamageAttributeAbsBonus::MergeDamage(other)) return false;
    // Runs only once the base class has accepted the merge, so a refusal leaves the ratios alone.
    // Only a list of one number is summed, 20 and 10 to 30; a list of another length keeps its
    // numbers.
    if (m_pierceRatios.size() == 1) m_pierceRatios.front() += other.GetPierceRatio(1);
    return true;
}

bool DamageAttributePhysical::IsOfSameClass(const DamageAttribute& other) const {
    // DamageAttributeBonusPhysical has no matching override, so this exception is written from one
    // side only.
    return DamageAttributeAbsBonus::IsOfSameClass(other) || dynamic_cast<const DamageAttributeBonusPhysical*>(&other);
}

float DamageAttributePhysical::GetPierceRatio(unsigned level) const { return GetValue(m_pierceRatios, level); }

void DamageAttributePhysical::GetCostInfo(CostInfo_DamageAttributes& cost) const {
    AddCost(cost, &CostInfo_DamageAttributes::avgBonus, GetAverageDamage(), GetPierceRatio(1));
}

// Overrides this method and not AddDamage because the pierce ratio depends on the level, which
// AddDamage isn't told. The scale goes into the roll and leaves the ratio alone.
void DamageAttributePhysical::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                     float scale) const {
    DamageValues rolled;
    if (!Roll(attack, level, force, scale, rolled)) return;
    attack.AddDamage(std::make_unique<CombatAttributeDamage_BasePhysical>(rolled.value, GetPierceRatio(level),
                                                                          rolled.min, rolled.max));
}

// --- Instant damage --------------------------------------------------------------------------------------------------

template <class Damage>
void DamageAttributeThirds<Damage>::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    // A single roll is split, so the three parts rise and fall together: 30 from a range of 24 to
    // 36 gives each about 10, with a range of 8 to 12.
    for (const CombatAttributeType element : {Cold, Fire, Lightning}) {
        attack.AddDamage(
            std::make_unique<Damage>(element, rolled.value * kThird, rolled.min * kThird, rolled.max * kThird));
    }
}

// The body of AddDamage is visible only in this file, so each argument used elsewhere needs its
// instantiation here, or linking fails. The same holds for the other templates below.
template class DamageAttributeThirds<CombatAttributeAbsDamage>;
template class DamageAttributeThirds<CombatAttributeAbsDamageElemental>;

template <class Base, class Damage>
void DamageAttributeUnscaled<Base, Damage>::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level,
                                                                   bool force, float scale) const {
    DamageValues rolled;
    // Rolls at scale 1 and scales just the range afterwards: at 0.5, a roll of 20 from 10 to 30
    // stays 20, with a range of 5 to 15.
    if (!this->Roll(attack, level, force, 1, rolled)) return;
    attack.AddDamage(std::make_unique<Damage>(this->GetType(), rolled.value, rolled.min * scale, rolled.max * scale));
}

template class DamageAttributeUnscaled<DamageAttributeAbsBonus, CombatAttributeAbsDamage_PercentLife>;
template class DamageAttributeUnscaled<DamageAttributeInfluence, CombatAttributeAbsDamage_Disruption>;

// The scale behind these values is already capped: DamageAttributeLimited passes 1.5 on as 1, and
// 0.5 as it is.
void DamageAttributeLifeLeech::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled) const {
    attack.AddDamage(
        std::make_unique<CombatAttributeAbsDamage_LifeLeech>(GetType(), rolled.value, rolled.min, rolled.max));
}

bool DamageAttributeManaBurn::LoadFromTable(const LoadTable& record) {
    record.GetFloatArray("offensiveManaBurnDamageRatio", m_damageRatios);
    return DamageAttributeAbsBonus::LoadFromTable(record);
}

bool DamageAttributeManaBurn::MergeDamage(const DamageAttribute& other) {
    if (!DamageAttributeAbsBonus::MergeDamage(other)) return false;
    // The same rule as for pierce ratios: single numbers are summed, so 50 and 25 percent become
    // 75, and a list of another length stays as it is.
    if (m_damageRatios.size() == 1) m_damageRatios.front() += other.GetDamageRatio(1);
    return true;
}

float DamageAttributeManaBurn::GetDamageRatio(unsigned level) const { return GetValue(m_damageRatios, level); }

void DamageAttributeManaBurn::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                     float scale) const {
    DamageValues rolled;
    if (!Roll(attack, level, force, scale, rolled)) return;
    // The ratio goes along unscaled, since the scale is already in the amount burned and would
    // otherwise count twice.
    attack.AddDamage(std::make_unique<CombatAttributeAbsDamage_ManaBurn>(GetType(), rolled.value, GetDamageRatio(level),
                                                                         rolled.min, rolled.max));
}

// --- Influence -------------------------------------------------------------------------------------------------------

template <class Effect>
void DamageAttributeInfluence::AddEffect(CombatAttributeAccumulator& attack, unsigned level, bool force) const {
    DamageValues rolled;
    // Rolls at scale 1 whatever the attack's scale, and passes on the value without its range.
    if (Roll(attack, level, force, 1, rolled)) attack.AddDamage(std::make_unique<Effect>(GetType(), rolled.value));
}

template void DamageAttributeInfluence::AddEffect<CombatAttributeInfluenceDamage_Convert>(CombatAttributeAccumulator&,
                                                                                          unsigned, bool) const;
template void DamageAttributeInfluence::AddEffect<CombatAttributeInfluenceDamage_Fear>(CombatAttributeAccumulator&,
                                                                                       unsigned, bool) const;
template void DamageAttributeInfluence::AddEffect<CombatAttributeInfluenceDamage_Taunt>(CombatAttributeAccumulator&,
                                                                                        unsigned, bool) const;

// --- Over time -------------------------------------------------------------------------------------------------------

void DamageAttributeTotalSpeed::AddDamage(CombatAttributeAccumulator& attack, const DamageValues& rolled,
                                          float duration) const {
    // Each speed gets the full value, not a third of it: a roll of 20 adds 20 to all three, with
    // the same duration and source.
    for (const CombatAttributeType speed : {AttackSpeed, SpellCastSpeed, RunSpeed}) {
        attack.AddDamage(std::make_unique<CombatAttributeDurFixedDamage>(speed, rolled.value, duration, m_sourceId,
                                                                         rolled.min, rolled.max));
    }
}

// --- Modifiers -------------------------------------------------------------------------------------------------------

void DamageAttributeElementalMod::AddModifier(CombatAttributeAccumulator& attack, float percent) const {
    // Each element gets the full percentage. Raising three equal parts by 30 percent raises their
    // sum by 30 percent too, so nothing is split here as it is for the damage itself.
    for (const CombatAttributeType element : {Cold, Fire, Lightning}) {
        attack.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(element, percent));
    }
}

void DamageAttributeBleedingMod::AddModifier(CombatAttributeAccumulator& attack, float percent) const {
    DamageAttributeAbsModBonus::AddModifier(attack, percent);  // for the statistics that a player is shown
    attack.AddDamageModifier(std::make_unique<CombatAttributeDurDamageMod>(GetType(), percent, 0.0f));
}

void DamageAttributeTotalMod::AddModifier(CombatAttributeAccumulator& attack, float percent) const {
    // Bleeding is left out because it exists only over time. The fixed list in AddModifiers has
    // it, and lacks Pierce in turn.
    AddModifiers(attack, percent, {Physical, Pierce, Cold, Fire, Poison, Lightning, Life, Chaos, Aether});
}

// Besides the total, each type gets its own modifier, separately for instant damage and damage
// over time. With nine types in `atOnce`, one percentage makes 1 + 9 + 9 = 19 modifiers.
void DamageAttributeTotalMod::AddModifiers(CombatAttributeAccumulator& attack, float percent,
                                           std::initializer_list<CombatAttributeType> atOnce) const {
    attack.AddDamageModifier(std::make_unique<CombatAttributeTotalDamageMod>(GetType(), percent));
    for (const CombatAttributeType type : atOnce) {
        attack.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(type, percent));
    }
    for (const CombatAttributeType type : {Physical, Cold, Fire, Poison, Lightning, Life, Bleeding, Chaos, Aether}) {
        attack.AddDamageModifier(std::make_unique<CombatAttributeDurDamageMod>(type, percent, 0.0f));
    }
}

template <class Modifier>
void DamageAttributeUnscaledMod<Modifier>::AddModifier(CombatAttributeAccumulator& attack, float percent) const {
    // The percentage comes from a roll at scale 1, which AddModifierToAccumulator enforces, and no
    // damage type goes with it.
    attack.AddDamageModifier(std::make_unique<Modifier>(percent));
}

template class DamageAttributeUnscaledMod<CombatAttribute_DamageCritBonus>;
template class DamageAttributeUnscaledMod<CombatAttribute_DamageMultiplier>;

}  // namespace GAME
