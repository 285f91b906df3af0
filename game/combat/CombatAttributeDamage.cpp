// The attributes that deal damage, or do something else to the defender, at once or over time.

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterHookPack.h"
#include "game/combat/CombatAttribute.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/player/PlayStats.h"

namespace GAME {

namespace {

// Runs the dealt value and both ends of the range through the same function, one at a time, so the
// three stay in step. Nothing here enforces that min stays below max.
void ForEachValue(DamageValues& damage, auto change) {
    damage.value = change(damage.value);
    damage.min = change(damage.min);
    damage.max = change(damage.max);
}

void Scale(DamageValues& damage, float factor) {
    ForEachValue(damage, [=](float value) { return value * factor; });
}

void Add(DamageValues& damage, const DamageValues& added) {
    damage.value += added.value;
    damage.min += added.min;
    damage.max += added.max;
}

float AtLeastZero(float value) { return std::max(value, 0.0f); }

using Formula = float (CombatManager::*)(float) const;

// Applies the attacker's formula, if not null, and the modifier, which is a percentage of the value before the formula.
void ModifyDamage(DamageValues& damage, float modifier, const Character& attacker, Formula formula) {
    // The increment is taken before the formula runs, so the two add up instead of multiplying:
    // 100 with a modifier of 50 and a formula that yields 130 gives 180, not 195. Zero and
    // negative values skip the formula but still get their increment.
    ForEachValue(damage, [&](float value) {
        const float increment = GetIncrement(value, modifier);
        if (formula && value > 0) value = (attacker.GetCombatManager().*formula)(value);
        return value + increment;
    });
}

// A percentage of 0 leaves the damage unscaled.
void TakePercentage(DamageValues& damage, float percentage) {
    if (percentage != 0) Scale(damage, percentage / 100);
}

// Both reductions are measured on the same starting value and subtracted together: 100 with 20
// percent and 5 absolute leaves 75. The absolute part comes off the value, min and max alike, and
// none of them ends below zero.
void ReduceDamage(DamageValues& damage, float percent, float absolute) {
    ForEachValue(damage, [=](float value) { return AtLeastZero(value - (GetIncrement(value, percent) + absolute)); });
}

// Adds to what min and max already hold, so a caller can sum several attributes and must set both
// before the first call.
void AddRange(const DamageValues& damage, float& min, float& max) {
    min += damage.min;
    max += damage.max;
}

// Works on a single number, and the callers pass the dealt value, so min and max still show the
// damage before the block. The blocked share is tallied first because overwriting the damage loses
// the difference.
void BlockByShield(float& damage, const Character& defender, float blockValue, float absorption) {
    const float left =
        defender.GetCombatManager().DesignerCalculateShieldBlockDamageReduction(damage, blockValue, absorption);
    defender.GetPlayStats().TallyDamageReduction(damage - left, PlayStatsDamageReductionType::Blocked);
    damage = AtLeastZero(left);
}

}  // namespace

// Shared last step for damage that lands at once. The amount isn't tested here, so a call with
// zero still reaches the combat manager and the hook; callers that want neither must check
// beforehand.
void CombatAttribute::ApplyDamage(Character& defender, float amount, CombatAttributeType type) const {
    const PlayStatsDamageType statsType{PlayStatsDamageType::kCombatAttribute, type};
    defender.GetCombatManager().ApplyDamage(amount, statsType, type, {m_skillSourceId});
    // Runs after the damage is applied, so a hook sees the defender as the hit left it. The
    // attacker comes from the defender's own record, not from this attribute.
    defender.GetHookPack().ExecuteTwoObjectHook(CharacterHookPack::kOnHit, defender.GetObjectId(),
                                                defender.GetAttackerId());
}

// --- Instant damage --------------------------------------------------------------------------------------------------

CombatAttributeAbsDamage::CombatAttributeAbsDamage(CombatAttributeType type, float value, float min, float max,
                                                   bool process)
    : CombatAttribute(type, CombatDamageType::Absolute), m_damage{value, min, max} {
    // Decides in ProcessWith whether the attacker's formula is used. Modifiers, percentage and
    // reductions apply either way.
    m_process = process;
}

// Pierce is the one type with a formula here; the others go through the same steps without one.
// The last parameter, a flat deduction elsewhere, has no effect on this class.
void CombatAttributeAbsDamage::Process(const Character& attacker, const ReductionInfo& reductions, float percentage,
                                       float) {
    ProcessWith(m_type == CombatAttributeType::Pierce ? &CombatManager::DesignerCalculatePierceDamage : nullptr,
                attacker, reductions, percentage);
}

// The order matters, because each step works on the result of the one before. Without a formula,
// 100 with a modifier of 20, a percentage of 50, and reductions of 10 percent and 4 absolute goes
// 120, 60, then 60 - (6 + 4) = 50.
void CombatAttributeAbsDamage::ProcessWith(Formula formula, const Character& attacker, const ReductionInfo& reductions,
                                           float percentage) {
    ModifyDamage(m_damage, m_modifier, attacker, m_process ? formula : nullptr);
    TakePercentage(m_damage, percentage);
    ReduceDamage(m_damage, reductions.GetPercent(m_type), reductions.totalAbsolute);
    // The modifiers are now part of the damage; keeping them would apply them again on another
    // pass.
    m_modifier = 0;
}

// Changes the dealt value only and returns the new amount. The range keeps its earlier figures.
float CombatAttributeAbsDamage::ProcessBluntDamageModifier(float factor) {
    return m_damage.value = AtLeastZero(m_damage.value * factor);
}

void CombatAttributeAbsDamage::Execute(Character& defender) { ApplyDamage(defender, m_damage.value, m_type); }

void CombatAttributeAbsDamage::GetTotalDamage(const Character*, float& absolute, float&) const {
    absolute += m_damage.value;
}

// A duration of 0 asks for instant damage, so a query about damage over time passes this attribute
// by.
void CombatAttributeAbsDamage::GetMinMaxDamage(float& min, float& max, CombatAttributeType type, float duration,
                                               bool) const {
    if (type == m_type && duration == 0) AddRange(m_damage, min, max);
}

// Percentages add up until processing uses them: 20 and then 30 act as 50, not as 1.2 times 1.3. A
// modifier that arrives after processing waits for the next pass.
void CombatAttributeAbsDamage::ModifyAbsoluteDamage(CombatAttributeType type, float percent) {
    if (type == m_type) m_modifier += percent;
}

// Unlike modifiers, reductions act at once and multiply: two of 50 percent leave 25 of 100. A
// negative percent raises the damage, so -20 turns 100 into 120, and anything above 100 ends at
// zero.
void CombatAttributeAbsDamage::ReduceAbsoluteDamage(CombatAttributeType type, float percent) {
    if (type == m_type) m_damage.value *= 1 - percent / 100;
    m_damage.value = AtLeastZero(m_damage.value);
}

void CombatAttributeAbsDamage::DamageReductionByShield(const Character& defender, float blockValue, float absorption) {
    BlockByShield(m_damage.value, defender, blockValue, absorption);
}

// The percent is the share to keep, not an increase: 150 gives one and a half times the damage and
// 0 removes it. Negative input is ignored.
void CombatAttributeAbsDamage::ScaleDamage(float percent) {
    if (percent >= 0) Scale(m_damage, percent / 100);
}

// Matters only before processing, which applies the collected modifier and clears it.
void CombatAttributeAbsDamage::ScaleModifiers(float percent) {
    if (percent >= 0) m_modifier *= percent / 100;
}

// Takes over the numbers through GetValues, so the source may be another class; this attribute
// keeps its own type and source. The pierce ratio is received only because the call returns it.
void CombatAttributeAbsDamage::Copy(const CombatAttribute& source) {
    float pierceRatio;
    source.GetValues(m_damage.value, m_damage.min, m_damage.max, m_modifier, pierceRatio);
}

// Sets all five outputs, including a ratio this class doesn't have, because callers such as Copy
// and MergePhysicalDamage pass variables without a starting value.
void CombatAttributeAbsDamage::GetValues(float& value, float& min, float& max, float& modifier,
                                         float& pierceRatio) const {
    value = m_damage.value;
    min = m_damage.min;
    max = m_damage.max;
    modifier = m_modifier;
    pierceRatio = 0;
}

// Uses the magical formula for whatever type the attribute has, where the base class would choose
// one by type.
void CombatAttributeAbsDamageElemental::Process(const Character& attacker, const ReductionInfo& reductions,
                                                float percentage, float) {
    ProcessWith(&CombatManager::DesignerCalculateMagicalDamage, attacker, reductions, percentage);
}

// The clone starts without the modifiers collected so far, so they aren't counted a second time
// when the clone gathers its own.
std::unique_ptr<CombatAttribute> CombatAttributeDamage_BonusPhysical::Clone() const {
    auto clone = CloneAs(*this);
    clone->m_modifier = 0;
    return clone;
}

void CombatAttributeDamage_BonusPhysical::Process(const Character& attacker, const ReductionInfo& reductions,
                                                  float percentage, float) {
    ProcessWith(&CombatManager::DesignerCalculatePhysicalDamage, attacker, reductions, percentage);
}

// --- Shares of life and mana -----------------------------------------------------------------------------------------

void CombatAttributeAbsDamage_PercentLife::Process(const Character&, const ReductionInfo&, float, float) {
    // The value is a percentage of life, not an amount of damage, so the formula, the modifiers
    // and the reductions given here don't apply. Pending modifiers are dropped.
    m_modifier = 0;
}

// The amount is worked out at this moment, so life lost before this call already lowers it.
void CombatAttributeAbsDamage_PercentLife::Execute(Character& defender) {
    if (m_damage.value > 0) ApplyDamage(defender, GetAmount(defender), m_type);
}

// Without a defender there is no life to take a share of, and the total stays as it was.
void CombatAttributeAbsDamage_PercentLife::GetTotalDamage(const Character* defender, float& absolute, float&) const {
    if (m_damage.value > 0 && defender) absolute += GetAmount(*defender);
}

// Uses current life, not the maximum: 10 percent of 250 remaining life is 25. Life below zero
// counts as zero, so the damage can't turn into a negative amount.
float CombatAttributeAbsDamage_PercentLife::GetAmount(const Character& defender) const {
    return m_damage.value / 100 * AtLeastZero(defender.GetCurrentLife());
}

// The range holds percentages, which would distort a sum of plain damage, so it is added only when
// the caller asks for everything.
void CombatAttributeAbsDamage_PercentLife::GetMinMaxDamage(float& min, float& max, CombatAttributeType type,
                                                           float duration, bool all) const {
    if (all) CombatAttributeAbsDamage::GetMinMaxDamage(min, max, type, duration, all);
}

// Resistance to life damage also works against this attribute by being passed on under its own
// type. It shrinks the percentage itself: a 10 percent share against 50 percent resistance becomes
// 5 percent.
void CombatAttributeAbsDamage_PercentLife::ReduceAbsoluteDamage(CombatAttributeType type, float percent) {
    CombatAttributeAbsDamage::ReduceAbsoluteDamage(type == CombatAttributeType::Life ? m_type : type, percent);
}

// Leaves out the attacker's formula and discards the modifiers. The percent reduction is the
// total, not the one listed for this type.
void CombatAttributeAbsDamage_LifeLeech::Process(const Character&, const ReductionInfo& reductions, float percentage,
                                                 float) {
    TakePercentage(m_damage, percentage);
    ReduceDamage(m_damage, reductions.totalPercent, reductions.totalAbsolute);
    m_modifier = 0;
}

// The defender handles the leech itself, so the on-hit hook in ApplyDamage isn't run from here.
void CombatAttributeAbsDamage_LifeLeech::Execute(Character& defender) {
    if (m_damage.value > 0) defender.CombatAddLifeLeechDamage(m_damage.value);
}

void CombatAttributeAbsDamage_LifeLeech::GetMinMaxDamage(float& min, float& max, CombatAttributeType type,
                                                         float duration, bool all) const {
    if (all) CombatAttributeAbsDamage::GetMinMaxDamage(min, max, type, duration, all);
}

// The value is a percentage of the mana limit, but no more than the current mana is burned. With a
// value of 20, a limit of 300 and 40 mana left, 40 is burned instead of 60; a damage ratio of 50
// then deals 20.
void CombatAttributeAbsDamage_ManaBurn::Execute(Character& defender) {
    if (!(m_damage.value > 0)) return;
    // Must be worked out before the mana is subtracted, since the current mana is one of its
    // inputs.
    const float burned =
        std::min(m_damage.value / 100 * defender.GetManaLimit(), AtLeastZero(defender.GetCurrentMana()));
    defender.SubtractMana(burned);
    // Damage follows the mana really burned, so a defender without mana takes none, and a ratio of
    // 0 burns mana without hurting.
    const float damage = m_damageRatio / 100 * burned;
    if (damage > 0) ApplyDamage(defender, damage, m_type);
}

// Modifiers raise the damage dealt for the burned mana, not the share of mana burned. They are
// added as points: a ratio of 50 with 25 more becomes 75.
void CombatAttributeAbsDamage_ManaBurn::ModifyAbsoluteDamage(CombatAttributeType type, float percent) {
    if (type == m_type) m_damageRatio += percent;
}

// The two mana types shrink the share of mana burned, which indirectly lowers the damage too. The
// ratio type shrinks only the damage taken from the burned mana.
void CombatAttributeAbsDamage_ManaBurn::ReduceAbsoluteDamage(CombatAttributeType type, float percent) {
    const bool actsOnMana = type == CombatAttributeType::ManaBurn || type == CombatAttributeType::ManaLeach;
    CombatAttributeAbsEffect::ReduceAbsoluteDamage(actsOnMana ? m_type : type, percent);
    if (type == CombatAttributeType::ManaBurnRatio) m_damageRatio *= 1 - percent / 100;
    m_damageRatio = AtLeastZero(m_damageRatio);
}

// --- Cooldowns, crowd control, influence -----------------------------------------------------------------------------

void CombatAttributeAbsDamage_Disruption::Execute(Character& defender) {
    // The value is in seconds, while the defender's cooldowns are given milliseconds.
    if (m_damage.value > 0) defender.CombatAddCooldownDamage(SecondsToMs(m_damage.value));
}

CombatAttributeReflexDamage::CombatAttributeReflexDamage(CombatAttributeType type, float seconds, float min, float max)
    : CombatAttributeAbsEffect(type, seconds, min, max) {
    m_filterForReflect = true;
}

// The value is how long the effect lasts, so it goes in as the duration, with a fixed amount of 1.
// The duration manager then keeps the effect running.
void CombatAttributeReflexDamage::Execute(Character& defender) {
    if (m_damage.value > 0) {
        defender.GetCombatManager().GetDurationDamageMgr().AddFixedDamage(m_type, 1, m_damage.value, 0, 0);
    }
}

CombatAttributeInfluenceDamage::CombatAttributeInfluenceDamage(CombatAttributeType type, float value)
    : CombatAttributeAbsEffect(type, value, 0, 0) {
    m_filterForReflect = true;
}

void CombatAttributeInfluenceDamage_Taunt::Execute(Character& defender) {
    if (m_damage.value > 0) defender.CombatExertInfluenceTaunt(m_damage.value);
}

void CombatAttributeInfluenceDamage_Convert::Process(const Character& attacker, const ReductionInfo& reductions,
                                                     float percentage, float flat) {
    CombatAttributeAbsEffect::Process(attacker, reductions, percentage, flat);
    // Execute is given only the defender, so the attacker has to be remembered here, and
    // processing must come first. An id is kept instead of a pointer because the attacker may be
    // gone by then.
    m_attackerId = attacker.GetObjectId();
}

void CombatAttributeInfluenceDamage_Convert::Execute(Character& defender) {
    constexpr unsigned kLevelsAbove = 5;  // the most that the defender's level may exceed the attacker's
    // Conversions shorter than one second are dropped. The negated test also rejects a value that
    // isn't a number.
    if (!(m_damage.value >= 1)) return;
    const Character* attacker = ObjectManager::GetObject<Character>(m_attackerId);
    // The lookup yields null if the attacker no longer exists. An attacker of level 10 can convert
    // level 15 but not 16. The margin is added to the attacker's level because subtracting it from
    // a low defender level would wrap around in unsigned arithmetic.
    if (!attacker || attacker->GetConvertLevel() + kLevelsAbove < defender.GetConvertLevel()) return;
    defender.JoinMe(m_attackerId, SecondsToMs(m_damage.value), /*showBanner=*/true, /*suppressRegistration=*/false);
}

// Like the reflex effects, this passes its value as the duration, but it needs at least one full
// second.
void CombatAttributeInfluenceDamage_Fear::Execute(Character& defender) {
    if (m_damage.value >= 1) {
        defender.GetCombatManager().GetDurationDamageMgr().AddFixedDamage(m_type, 1, m_damage.value, 0, 0);
    }
}

// --- Over time -------------------------------------------------------------------------------------------------------

CombatAttributeDurDamage::CombatAttributeDurDamage(CombatAttributeType type, float damage, float duration,
                                                   unsigned itemSourceId, float min, float max, bool process)
    : CombatAttribute(type, CombatDamageType::OverTime), m_damage{damage, min, max}, m_duration(duration) {
    m_itemSourceId = itemSourceId;
    m_process = process;
}

std::unique_ptr<CombatAttribute> CombatAttributeDurDamage::Clone() const {
    auto clone = CloneAs(*this);
    // The factor belongs to the hit that set it, so a clone begins with a neutral one.
    clone->m_hitFactor = 1;
    return clone;
}

// Physical and bleeding damage share a formula, but only physical is reduced by the percentage for
// its own type. Bleeding and the remaining types use the total percentage.
void CombatAttributeDurDamage::Process(const Character& attacker, const ReductionInfo& reductions, float percentage,
                                       float) {
    const bool isPhysical = m_type == CombatAttributeType::Physical;
    const bool hasFormula = isPhysical || m_type == CombatAttributeType::Bleeding;
    ProcessWith(hasFormula ? &CombatManager::DesignerCalculatePhysicalDurationDamage : nullptr, attacker,
                isPhysical ? reductions.GetPercent(m_type) : reductions.totalPercent, reductions.totalAbsolute,
                percentage);
}

// Damage takes the same steps as an instant attribute. The duration is changed only by its own
// modifier, so 4 seconds with 50 percent become 6, whatever the percentage and reductions do to
// the damage.
void CombatAttributeDurDamage::ProcessWith(Formula formula, const Character& attacker, float reductionPercent,
                                           float reductionAbsolute, float percentage) {
    ModifyDamage(m_damage, m_damageModifier, attacker, m_process ? formula : nullptr);
    TakePercentage(m_damage, percentage);
    ReduceDamage(m_damage, reductionPercent, reductionAbsolute);
    m_duration = AtLeastZero(m_duration + GetIncrement(m_duration, m_durationModifier));
    m_damageModifier = m_durationModifier = 0;
}

// Besides scaling the damage, this keeps the factor for Execute, which hands it to the duration
// manager. A second call scales the damage again but replaces the stored factor.
float CombatAttributeDurDamage::ProcessBluntDamageModifier(float factor) {
    m_hitFactor = factor;
    return m_damage.value = AtLeastZero(m_damage.value * factor);
}

// Only registers the effect. Nothing is dealt through ApplyDamage here, so its hook doesn't run at
// this point.
void CombatAttributeDurDamage::Execute(Character& defender) {
    defender.GetCombatManager().GetDurationDamageMgr().AddDamage(m_type, m_damage.value, m_duration, m_itemSourceId,
                                                                 m_skillSourceId, m_hitFactor);
}

void CombatAttributeDurDamage::GetTotalDamage(const Character*, float&, float& overTime) const {
    overTime += m_damage.value;
}

// Durations must match exactly, so effects of 3 and 4 seconds are never summed into one range.
// Mana leech is left out unless the caller asks for everything.
void CombatAttributeDurDamage::GetMinMaxDamage(float& min, float& max, CombatAttributeType type, float duration,
                                               bool all) const {
    if (type != m_type || duration != m_duration) return;
    if (type != CombatAttributeType::ManaLeach || all) AddRange(m_damage, min, max);
}

void CombatAttributeDurDamage::ModifyDurationDamage(CombatAttributeType type, float damagePercent,
                                                    float durationPercent) {
    if (type != m_type) return;
    m_damageModifier += damagePercent;
    m_durationModifier += durationPercent;
}

// Lowers the dealt value only; the duration has its own reduction in ReduceDurationDamage.
void CombatAttributeDurDamage::ReduceAbsoluteDamage(CombatAttributeType type, float percent) {
    if (type == m_type) m_damage.value *= 1 - percent / 100;
    m_damage.value = AtLeastZero(m_damage.value);
}

void CombatAttributeDurDamage::DamageReductionByShield(const Character& defender, float blockValue, float absorption) {
    BlockByShield(m_damage.value, defender, blockValue, absorption);
}

// A negative percent is ignored, so a negative resistance can't prolong the effect, although it
// can raise the damage. A 4 second effect at 25 percent lasts 3.
void CombatAttributeDurDamage::ReduceDurationDamage(CombatAttributeType type, float percent) {
    if (percent > 0 && type == m_type) m_duration *= 1 - percent / 100;
    m_duration = AtLeastZero(m_duration);
}

void CombatAttributeDurDamage::ScaleDamage(float percent) {
    if (percent >= 0) Scale(m_damage, percent / 100);
}

// Scales the pending damage modifier and leaves the duration modifier alone.
void CombatAttributeDurDamage::ScaleModifiers(float percent) {
    if (percent >= 0) m_damageModifier *= percent / 100;
}

// Folds another effect of the same type, duration and source into this one. True means its range
// has been taken in, so the caller needn't keep it separately.
bool CombatAttributeDurDamage::FilterForSameSource(const CombatAttribute& other) {
    const auto getSource = [](const CombatAttribute& attribute) {
        // The item counts as the source if there is one, otherwise the skill. Two attributes with
        // neither both yield 0 and so count as the same source.
        return attribute.GetItemSourceId() ? attribute.GetItemSourceId() : attribute.GetSkillSourceId();
    };
    const bool isSame = other.GetType() == m_type && m_duration != 0 && other.GetDuration() == m_duration &&
                        getSource(other) == getSource(*this);
    if (!isSame) return false;
    // The range starts at zero because GetMinMaxDamage adds to it. Mana leech is requested as
    // well, or it would come back empty.
    float min = 0, max = 0;
    other.GetMinMaxDamage(min, max, m_type, m_duration, true);
    // Keeps the higher of each end instead of the sum: 5 to 9 together with 3 to 12 becomes 5 to
    // 12. The dealt value doesn't change.
    m_damage.min = std::max(m_damage.min, min);
    m_damage.max = std::max(m_damage.max, max);
    return true;
}

// Needs the concrete class because GetValues doesn't carry a duration. Any other source leaves
// this attribute untouched, and the source ids and hit factor are not copied.
void CombatAttributeDurDamage::Copy(const CombatAttribute& source) {
    const auto* damage = dynamic_cast<const CombatAttributeDurDamage*>(&source);
    if (!damage) return;
    m_damage = damage->m_damage;
    m_duration = damage->m_duration;
    m_damageModifier = damage->m_damageModifier;
    m_durationModifier = damage->m_durationModifier;
}

// Reduces by the percentage for its own type, where the base class uses the total for types other
// than physical.
void CombatAttributeDurDamageElemental::Process(const Character& attacker, const ReductionInfo& reductions,
                                                float percentage, float) {
    ProcessWith(&CombatManager::DesignerCalculateMagicalDurationDamage, attacker, reductions.GetPercent(m_type),
                reductions.totalAbsolute, percentage);
}

// Passes on the damage and duration but not this attribute's source ids or hit factor.
void CombatAttributeDurFixedDamage::Execute(Character& defender) {
    defender.GetCombatManager().GetDurationDamageMgr().AddFixedDamage(m_type, m_damage.value, m_duration, 0, 0);
}

// --- The weapon's damage ---------------------------------------------------------------------------------------------

CombatAttributeDamage_BasePhysical::CombatAttributeDamage_BasePhysical(float value, float pierceRatio, float min,
                                                                       float max, bool process, float factor)
    : CombatAttribute(CombatAttributeType::PhysicalPierce, CombatDamageType::Absolute),
      m_physical{value, min, max},
      m_pierceRatio(pierceRatio),
      m_factor(factor) {
    m_process = process;
}

std::unique_ptr<CombatAttribute> CombatAttributeDamage_BasePhysical::Clone() const {
    auto clone = CloneAs(*this);
    // The factor is meant for one use of the attribute, so the clone doesn't inherit it.
    clone->m_factor = 1;
    return clone;
}

// Names only the parts that hold damage. Before processing has split the weapon's damage, the
// pierce share still counts as physical.
void CombatAttributeDamage_BasePhysical::GetExecutingTypes(std::vector<CombatAttributeType>& types) const {
    if (m_physical.value > 0) types.push_back(CombatAttributeType::Physical);
    if (m_pierce.value > 0) types.push_back(CombatAttributeType::Pierce);
}

void CombatAttributeDamage_BasePhysical::Process(const Character& attacker, const ReductionInfo& reductions,
                                                 float percentage, float flat) {
    // The modifier is relative to the ratio: 40 with 25 percent more becomes 50, so 100 physical
    // damage splits into 50 and 50. Without the clamp, a ratio above 100 would leave a negative
    // physical part.
    const float ratio =
        std::clamp(m_pierceRatio + GetIncrement(m_pierceRatio, m_pierceRatioModifier), 0.0f, 100.0f) / 100;
    // The pierce share is copied and scaled before the physical part shrinks, since both are
    // shares of the same original damage. It is added to any pierce damage already present.
    DamageValues pierced = m_physical;
    Scale(pierced, ratio);
    Add(m_pierce, pierced);
    ForEachValue(m_physical, [=](float value) { return value - value * ratio; });

    // Both parts go through these steps separately, each with its own modifier, formula and
    // percent reduction.
    const auto finish = [&](DamageValues& damage, float modifier, Formula formula, float reductionPercent) {
        ModifyDamage(damage, modifier, attacker, m_process ? formula : nullptr);
        ForEachValue(damage, AtLeastZero);
        TakePercentage(damage, percentage);
        // The factor comes before the flat deduction, which is therefore not multiplied: 50 with a
        // factor of 2 and a deduction of 10 gives 90. Both parts pay the full deduction, and
        // ReduceDamage lifts a negative result to zero.
        ForEachValue(damage, [&](float value) { return m_factor * value - flat; });
        ReduceDamage(damage, reductionPercent, reductions.totalAbsolute);
    };
    finish(m_physical, m_physicalModifier, &CombatManager::DesignerCalculatePhysicalDamage,
           reductions.GetPercent(CombatAttributeType::Physical));
    // Pierce is reduced by the total percentage, physical by the one for its type.
    finish(m_pierce, m_pierceModifier, &CombatManager::DesignerCalculatePierceDamage, reductions.totalPercent);
    // Clearing the ratio keeps a further pass from moving more physical damage to pierce.
    m_pierceRatio = m_physicalModifier = m_pierceRatioModifier = m_pierceModifier = 0;
}

float CombatAttributeDamage_BasePhysical::ProcessBluntDamageModifier(float factor) {
    m_physical.value = AtLeastZero(m_physical.value * factor);
    m_pierce.value = AtLeastZero(m_pierce.value * factor);
    return m_physical.value + m_pierce.value;
}

// The two protection sums are gathered by ReduceAbsoluteDamage, so armour must have acted on this
// attribute first; otherwise the result reflects only what was collected until then.
float CombatAttributeDamage_BasePhysical::GetPhysicalAfterArmor(const Character& defender) const {
    return defender.GetCombatManager().DesignerCalculatePhysicalDamageDefense(m_physical.value, m_protection,
                                                                              m_absorbedProtection, 0);
}

void CombatAttributeDamage_BasePhysical::Execute(Character& defender) {
    if (m_physical.value > 0) {
        const float left = GetPhysicalAfterArmor(defender);
        if (left > 0) ApplyDamage(defender, left, CombatAttributeType::Physical);
        // Tallied even when nothing got through, so a hit stopped entirely by armour still counts
        // as reduced.
        defender.GetPlayStats().TallyDamageReduction(m_physical.value - left, PlayStatsDamageReductionType::Unknown);
    }
    // The physical part may have destroyed the defender, in which case the pierce part is skipped.
    // Pierce doesn't go through the armour calculation.
    if (m_pierce.value > 0 && !defender.IsDestroyed()) {
        ApplyDamage(defender, m_pierce.value, CombatAttributeType::Pierce);
    }
}

// Without a defender there is no armour to consult, and the physical part counts in full.
void CombatAttributeDamage_BasePhysical::GetTotalDamage(const Character* defender, float& absolute, float&) const {
    absolute += m_pierce.value + (defender ? GetPhysicalAfterArmor(*defender) : m_physical.value);
}

// The combined type sums both ranges: 5 to 10 physical and 2 to 3 pierce give 7 to 13.
void CombatAttributeDamage_BasePhysical::GetMinMaxDamage(float& min, float& max, CombatAttributeType type,
                                                         float duration, bool) const {
    if (duration != 0) return;
    const bool both = type == CombatAttributeType::PhysicalPierce;
    if (both || type == CombatAttributeType::Physical) AddRange(m_physical, min, max);
    if (both || type == CombatAttributeType::Pierce) AddRange(m_pierce, min, max);
}

// The pierce ratio modifier shifts damage between the parts, while the other two raise one part
// after the split.
void CombatAttributeDamage_BasePhysical::ModifyAbsoluteDamage(CombatAttributeType type, float percent) {
    if (type == CombatAttributeType::Physical) m_physicalModifier += percent;
    if (type == CombatAttributeType::PierceRatio) m_pierceRatioModifier += percent;
    if (type == CombatAttributeType::Pierce) m_pierceModifier += percent;
}

// Damage types act at once as percentages. Armour amounts are only added up here, so pieces worth
// 30 and 20 count as 50 when the damage lands.
void CombatAttributeDamage_BasePhysical::ReduceAbsoluteDamage(CombatAttributeType type, float percent) {
    const float factor = 1 - percent / 100;
    const bool both = type == CombatAttributeType::PhysicalPierce;
    if (both || type == CombatAttributeType::Physical) m_physical.value = AtLeastZero(m_physical.value * factor);
    if (both || type == CombatAttributeType::Pierce) m_pierce.value = AtLeastZero(m_pierce.value * factor);
    // For armour, `percent` is an absolute amount.
    if (type == CombatAttributeType::AbsorptionProtection) m_absorbedProtection += percent;
    if (type == CombatAttributeType::Protection) m_protection += percent;
}

// Each part meets the full block value and is tallied separately.
void CombatAttributeDamage_BasePhysical::DamageReductionByShield(const Character& defender, float blockValue,
                                                                 float absorption) {
    BlockByShield(m_physical.value, defender, blockValue, absorption);
    BlockByShield(m_pierce.value, defender, blockValue, absorption);
}

void CombatAttributeDamage_BasePhysical::ScaleDamage(float percent) {
    if (!(percent >= 0)) return;
    Scale(m_physical, percent / 100);
    Scale(m_pierce, percent / 100);
}

void CombatAttributeDamage_BasePhysical::ScaleModifiers(float percent) {
    if (percent >= 0) m_physicalModifier *= percent / 100;
}

// Reports the physical part alone, so whoever reads these values doesn't see damage already split
// off as pierce.
void CombatAttributeDamage_BasePhysical::GetValues(float& value, float& min, float& max, float& modifier,
                                                   float& pierceRatio) const {
    value = m_physical.value;
    min = m_physical.min;
    max = m_physical.max;
    modifier = m_physicalModifier;
    pierceRatio = m_pierceRatio;
}

// The weapon's damage keeps its own modifier and pierce ratio.
bool CombatAttributeDamage_BasePhysical::MergePhysicalDamage(const CombatAttribute& other) {
    // The kind must match too, which keeps physical damage over time out of the weapon's instant
    // damage.
    const bool isPhysical =
        other.GetType() == CombatAttributeType::Physical || other.GetType() == CombatAttributeType::PhysicalPierce;
    if (!isPhysical || other.GetDamageType() != m_kind) return false;
    DamageValues added;
    float modifier, pierceRatio;
    other.GetValues(added.value, added.min, added.max, modifier, pierceRatio);
    // Damage merged before processing is split by the weapon's pierce ratio like the rest, and
    // gets the weapon's modifiers.
    Add(m_physical, added);
    return true;
}

}  // namespace GAME
