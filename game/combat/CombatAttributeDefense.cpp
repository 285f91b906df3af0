// The attributes that act on other attributes: damage modifiers, defences and defence modifiers.

#include <algorithm>

#include "game/character/Character.h"
#include "game/combat/CombatAttribute.h"

namespace GAME {

namespace {

// The percent is relative to the value: 40 with 25 percent becomes 50, not 65.
float Modify(float value, float percent) { return value + GetIncrement(value, percent); }

// Zero or a negative percentage leaves the value as it is.
float TakePercentage(float value, float percentage) { return percentage > 0 ? value * (percentage / 100) : value; }

// The result may be negative.
float Reduce(float value, float percent, float absolute) { return value - (GetIncrement(value, percent) + absolute); }

}  // namespace

// --- Damage modifiers ------------------------------------------------------------------------------------------------

CombatAttributeAbsDamageMod::CombatAttributeAbsDamageMod(CombatAttributeType type, float percent)
    : CombatAttribute(type, CombatDamageType::Absolute), m_percent(percent) {}

// The target compares the type with its own and ignores what doesn't match. This has to happen
// before the target is processed, because that step applies the collected modifiers and clears
// them.
void CombatAttributeAbsDamageMod::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ModifyAbsoluteDamage(m_type, m_percent);
}

// The figure added is a percentage, so this total makes sense only when summed with other
// modifiers, not with damage.
void CombatAttributeAbsDamageMod::GetTotalDamage(const Character*, float& absolute, float&) const {
    absolute += m_percent;
}

CombatAttributeDurDamageMod::CombatAttributeDurDamageMod(CombatAttributeType type, float damagePercent,
                                                         float durationPercent)
    : CombatAttribute(type, CombatDamageType::OverTime),
      m_damagePercent(damagePercent),
      m_durationPercent(durationPercent) {}

// Hands over both percentages in one call; the target keeps them apart and applies each to its own
// quantity.
void CombatAttributeDurDamageMod::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ModifyDurationDamage(m_type, m_damagePercent, m_durationPercent);
}

void CombatAttributeDurDamageMod::GetTotalDamage(const Character*, float& absolute, float&) const {
    absolute += m_damagePercent;
}

void CombatAttributeDurDamageMod::GetTotalDurationMod(const Character*, float& duration) const {
    duration += m_durationPercent;
}

// Stored as a fraction, so 50 percent becomes 0.5, and GetTotalDamage reports it in that form.
CombatAttribute_DamageCritBonus::CombatAttribute_DamageCritBonus(float percent)
    : CombatAttribute(CombatAttributeType::CritDamageModifier, CombatDamageType::Absolute),
      m_fraction(percent * 0.01f) {}

void CombatAttribute_DamageCritBonus::GetTotalDamage(const Character*, float& absolute, float&) const {
    absolute += m_fraction;
}

CombatAttribute_DamageMultiplier::CombatAttribute_DamageMultiplier(float percent)
    : CombatAttribute(CombatAttributeType::DamageMultiplier, CombatDamageType::Absolute), m_fraction(percent * 0.01f) {}

void CombatAttribute_DamageMultiplier::Execute(CombatAttribute& target, CombatAttributeRegion) {
    // Turns the fraction back into the share to keep: a bonus of 25 percent is stored as 0.25 and
    // passed as 125. The floor matters below -100 percent, because ScaleDamage ignores negative
    // input and would leave the damage whole instead of removing it.
    target.ScaleDamage(std::max(1 + m_fraction, 0.0f) * 100);
}

// --- Resistances -----------------------------------------------------------------------------------------------------

void CombatAttributeResistance::ModifyDefenseCap(CombatAttributeType type, float amount) {
    // The amount is in points added to the character's cap, not a percentage of it.
    if (type == m_type) m_capModifier += amount;
}

// Adds up resistances of the same type and kind and returns true once the other is included.
// Pending modifiers of the other are not taken over.
bool CombatAttributeResistance::MergeDefense(const CombatAttribute& other) {
    if (other.GetType() != m_type || other.GetDamageType() != m_kind) return false;
    m_value += other.GetDefense();
    return true;
}

// The modifier is relative to the resistance: 40 with 25 percent more becomes 50, and a percentage
// of 50 then halves it to 25. It is cleared so that another pass can't apply it again.
void CombatAttributeResistance::ApplyModifier(float percentage) {
    m_value = TakePercentage(Modify(m_value, m_modifier), percentage);
    m_modifier = 0;
}

// With a character cap of 80 and a modifier of 5, a resistance of 90 is cut to 85. If the
// character's cap or the adjusted one isn't positive, there is no limit at all.
void CombatAttributeResistance::Limit(const Character& defender) {
    const float characterCap = defender.GetDefenseAttributeCap();
    const float cap = characterCap + m_capModifier;
    if (characterCap > 0 && cap > 0) m_value = std::min(m_value, cap);
}

std::unique_ptr<CombatAttribute> CombatAttributeAbsDefense::Clone() const {
    auto clone = CloneAs(*this, kSkillSource);
    // Cap changes collected by the original stay with it; the clone gathers its own.
    clone->m_capModifier = 0;
    return clone;
}

// The cap comes last, so resistance above it absorbs reductions first: 100 less 10 absolute is 90,
// which a cap of 80 still cuts to 80. The result may fall below zero, and the defender then takes
// extra damage.
void CombatAttributeAbsDefense::Process(const Character& defender, const ReductionInfo& reductions, float percentage,
                                        float) {
    ApplyModifier(percentage);
    m_value = Reduce(m_value, reductions.GetPercent(m_type), reductions.GetAbsolute(m_type));
    Limit(defender);
}

// The value serves as the percent to take off, so a resistance of -20 multiplies matching damage
// by 1.2.
void CombatAttributeAbsDefense::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ReduceAbsoluteDamage(m_type, m_value);
}

void CombatAttributeAbsDefense::GetTotalDefense(float& absolute, float&) const { absolute += m_value; }

void CombatAttributeAbsDefense::ModifyAbsoluteDefense(CombatAttributeType type, float percent) {
    if (type == m_type) m_modifier += percent;
}

// Takes the same path without the reductions, so effects that lower resistances don't touch this
// one.
void CombatAttributeAbsDefenseRestricted::Process(const Character& defender, const ReductionInfo&, float percentage,
                                                  float) {
    ApplyModifier(percentage);
    Limit(defender);
}

std::unique_ptr<CombatAttribute> CombatAttributeDurDefense::Clone() const {
    auto clone = CloneAs(*this, kSkillSource);
    clone->m_capModifier = 0;
    return clone;
}

// Ignores the reductions and stops at zero, because a resistance to duration may shorten an effect
// but not lengthen it.
void CombatAttributeDurDefense::Process(const Character& defender, const ReductionInfo&, float percentage, float) {
    ApplyModifier(percentage);
    m_value = std::max(m_value, 0.0f);
    Limit(defender);
}

// Shortens how long a matching effect lasts and leaves its damage alone.
void CombatAttributeDurDefense::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ReduceDurationDamage(m_type, m_value);
}

void CombatAttributeDurDefense::GetTotalDefense(float&, float& overTime) const { overTime += m_value; }

void CombatAttributeDurDefense::ModifyDurationDefense(CombatAttributeType type, float percent) {
    if (type == m_type) m_modifier += percent;
}

// --- Block, reflection, armour ---------------------------------------------------------------------------------------

CombatAttributeDefenseMisc::CombatAttributeDefenseMisc(CombatAttributeType type, float value)
    : CombatAttribute(type, CombatDamageType::None), m_value(value) {}

// The percentage scales the modified value, and the reductions come last. Neither a cap nor a
// floor follows, so the result can be negative.
void CombatAttributeDefenseMisc::Process(const Character&, const ReductionInfo& reductions, float percentage, float) {
    m_value = Reduce(TakePercentage(Modify(m_value, m_modifier), percentage), reductions.GetPercent(m_type),
                     reductions.GetAbsolute(m_type));
    m_modifier = 0;
}

void CombatAttributeDefenseMisc::GetTotalDefense(float& absolute, float&) const { absolute += m_value; }

void CombatAttributeDefenseMisc::ModifyAbsoluteDefense(CombatAttributeType type, float percent) {
    if (type == m_type) m_modifier += percent;
}

CombatAttributeDefense_AbsorptionProtection::CombatAttributeDefense_AbsorptionProtection(float absorption,
                                                                                         float protection,
                                                                                         CombatAttributeRegion region)
    : CombatAttribute(CombatAttributeType::AbsorptionProtection, CombatDamageType::None),
      m_absorption(absorption),
      m_protection(protection),
      m_region(region) {}

// Absorption gets only its own modifier, while the percentage, the flat deduction and the
// reductions act on protection. Protection of 200 with a modifier of 10, a percentage of 50, a
// deduction of 10 and a 20 percent reduction goes 220, 110, 100, 80.
void CombatAttributeDefense_AbsorptionProtection::Process(const Character&, const ReductionInfo& reductions,
                                                          float percentage, float flat) {
    // Above 100 percent, the absorbed share passed on in Execute would exceed the protection
    // itself.
    m_absorption = std::min(Modify(m_absorption, m_absorptionModifier), 100.0f);
    m_protection = Reduce(TakePercentage(Modify(m_protection, m_protectionModifier), percentage) - flat,
                          reductions.totalPercent, reductions.totalAbsolute);
    m_absorptionModifier = m_protectionModifier = 0;
}

// Armour acts when the hit lands on its region, or when either side stands for the whole body.
void CombatAttributeDefense_AbsorptionProtection::Execute(CombatAttribute& target, CombatAttributeRegion region) {
    constexpr auto kEverywhere = CombatAttributeRegion::FullyProtected;
    if (region != m_region && region != kEverywhere && m_region != kEverywhere) return;
    // Passes amounts, not percentages: 70 percent absorption of 200 protection gives 140. The
    // target adds both figures to those of other armour and uses them only when its physical
    // damage is worked out.
    target.ReduceAbsoluteDamage(CombatAttributeType::AbsorptionProtection, m_absorption / 100 * m_protection);
    target.ReduceAbsoluteDamage(CombatAttributeType::Protection, m_protection);
}

void CombatAttributeDefense_AbsorptionProtection::GetTotalDefense(float& absolute, float&) const {
    absolute += m_protection;
}

void CombatAttributeDefense_AbsorptionProtection::GetTotalAbsorption(float& absorption) const {
    absorption += m_absorption;
}

// The two halves are modified under their own types; the combined type changes neither.
void CombatAttributeDefense_AbsorptionProtection::ModifyAbsoluteDefense(CombatAttributeType type, float percent) {
    if (type == CombatAttributeType::Absorption) m_absorptionModifier += percent;
    if (type == CombatAttributeType::Protection) m_protectionModifier += percent;
}

// --- Defence modifiers -----------------------------------------------------------------------------------------------

CombatAttributeAbsDefenseMod::CombatAttributeAbsDefenseMod(CombatAttributeType type, float percent)
    : CombatAttribute(type, CombatDamageType::Absolute), m_percent(percent) {}

// Must reach the defence before it is processed, since that is when collected modifiers are
// applied and cleared.
void CombatAttributeAbsDefenseMod::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ModifyAbsoluteDefense(m_type, m_percent);
}

void CombatAttributeAbsDefenseMod::GetTotalDefense(float& absolute, float&) const { absolute += m_percent; }

// Joins modifiers of the same type and kind by adding percentages, so 10 and 15 act as 25 on the
// defence.
bool CombatAttributeAbsDefenseMod::MergeDefense(const CombatAttribute& other) {
    if (other.GetType() != m_type || other.GetDamageType() != m_kind) return false;
    m_percent += other.GetDefense();
    return true;
}

CombatAttributeDurDefenseMod::CombatAttributeDurDefenseMod(CombatAttributeType type, float percent)
    : CombatAttribute(type, CombatDamageType::None), m_percent(percent) {}

// Acts on defences against duration only, through a separate call from the one for absolute
// defences.
void CombatAttributeDurDefenseMod::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ModifyDurationDefense(m_type, m_percent);
}

CombatAttributeDefenseCap::CombatAttributeDefenseCap(CombatAttributeType type, float amount)
    : CombatAttribute(type, CombatDamageType::None), m_amount(amount) {}

// Has to run before the resistance is processed, because the cap is read at the end of that step.
void CombatAttributeDefenseCap::Execute(CombatAttribute& target, CombatAttributeRegion) {
    target.ModifyDefenseCap(m_type, m_amount);
}

}  // namespace GAME
