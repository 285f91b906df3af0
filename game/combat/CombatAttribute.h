#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "game/combat/CombatTypes.h"

namespace GAME {

class Character;
class CombatManager;

// One short-lived value that takes part in one attack: a damage, a damage modifier, a defence or a defence modifier.
// The attributes of items and skills make them when they add themselves to a `CombatAttributeAccumulator`, which owns
// them and lets them act on each other and at last on the defender. An attack makes dozens, so their memory is
// recycled.
//
// All modifiers are percentages that accumulate until `Process` applies and clears them.
class CombatAttribute {
public:
    using DamageType = CombatDamageType;

    virtual ~CombatAttribute() = default;
    CombatAttribute& operator=(const CombatAttribute&) = delete;

    // A copy that can be converted again. Some classes also reset other flags (see `Forgotten`), and some return an
    // object of their base class.
    virtual std::unique_ptr<CombatAttribute> Clone() const = 0;
    CombatAttributeType GetType() const { return m_type; }
    virtual void GetExecutingTypes(std::vector<CombatAttributeType>& types) const;  // the damage types it will deal
    CombatDamageType GetDamageType() const { return m_kind; }

    // Finalizes the values: applies the character's formulas, the accumulated modifiers, the caller's percentage and
    // the reductions from debuffs.
    virtual void Process(const Character&, const ReductionInfo&, float /*percentage*/, float /*flat*/) {}
    virtual float ProcessBluntDamageModifier(float /*factor*/) { return 0; }  // scales by the hit; returns the damage
    virtual void Execute(Character& /*defender*/) {}
    virtual void Execute(CombatAttribute& /*target*/, CombatAttributeRegion) {}

    // These add to their output arguments.
    virtual void GetTotalDamage(const Character*, float& /*absolute*/, float& /*overTime*/) const {}
    virtual void GetTotalDefense(float& /*absolute*/, float& /*overTime*/) const {}
    virtual void GetTotalAbsorption(float&) const {}
    virtual void GetTotalDurationMod(const Character*, float&) const {}
    // The range that texts show. `all` includes leeches and percent-of-life damage.
    virtual void GetMinMaxDamage(float& /*min*/, float& /*max*/, CombatAttributeType, float /*duration*/,
                                 bool /*all*/) const {}

    // Called by the other attributes of the attack. Each does nothing unless the type is this attribute's.
    virtual void ModifyAbsoluteDamage(CombatAttributeType, float /*percent*/) {}
    virtual void ModifyDurationDamage(CombatAttributeType, float /*damagePercent*/, float /*durationPercent*/) {}
    virtual void ModifyAbsoluteDefense(CombatAttributeType, float /*percent*/) {}
    virtual void ModifyDurationDefense(CombatAttributeType, float /*percent*/) {}
    virtual void ModifyDefenseCap(CombatAttributeType, float /*amount*/) {}
    virtual void ReduceAbsoluteDamage(CombatAttributeType, float /*percent*/) {}
    virtual void DamageReductionByShield(const Character& /*defender*/, float /*blockValue*/, float /*absorption*/) {}
    virtual void ReduceDurationDamage(CombatAttributeType, float /*percent*/) {}

    // A negative percentage changes nothing.
    virtual void ScaleDamage(float /*percent*/) {}
    virtual void ScaleModifiers(float /*percent*/) {}

    bool GetFilterForReflectDamage() const { return m_filterForReflect; }  // can't be reflected
    // Whether `other` is the same damage over time from the same source. If so, this one takes the higher of the two
    // minima and of the two maxima.
    virtual bool FilterForSameSource(const CombatAttribute& /*other*/) { return false; }
    virtual float GetDuration() const { return 0; }  // seconds
    virtual float GetDefense() const { return 0; }
    virtual bool MergeDefense(const CombatAttribute& /*other*/) { return false; }  // true: `other` was merged in
    virtual void Copy(const CombatAttribute& /*source*/) {}                        // copies the source's values
    virtual void GetValues(float& value, float& min, float& max, float& modifier, float& pierceRatio) const;
    virtual bool MergePhysicalDamage(const CombatAttribute& /*other*/) { return false; }  // true: `other` was merged in

    void SetProcess(bool process) { m_process = process; }  // false: without the character's formulas
    void SetSkillSource(unsigned skillId) { m_skillSourceId = skillId; }
    bool GetConverted() const { return m_converted; }  // a damage is converted only once
    void SetConverted() { m_converted = true; }
    unsigned GetItemSourceId() const { return m_itemSourceId; }
    unsigned GetSkillSourceId() const { return m_skillSourceId; }

    static void* operator new(size_t size);
    static void operator delete(void* memory, size_t size);

protected:
    CombatAttribute(CombatAttributeType type, CombatDamageType kind) : m_type(type), m_kind(kind) {}
    CombatAttribute(const CombatAttribute&) = default;

    // The members that `CloneAs` resets to their defaults.
    enum Forgotten { kNothing = 0, kProcess = 1, kSkillSource = 2 };
    template <class T>
    static std::unique_ptr<T> CloneAs(const T& original, int forgotten = kNothing) {
        auto clone = std::make_unique<T>(original);
        clone->m_converted = false;
        if (forgotten & kProcess) clone->m_process = true;
        if (forgotten & kSkillSource) clone->m_skillSourceId = 0;
        return clone;
    }

    // A damage formula of the attacker's combat manager; null: none.
    using Formula = float (CombatManager::*)(float) const;

    void ApplyDamage(Character& defender, float amount, CombatAttributeType type) const;

    CombatAttributeType m_type;
    CombatDamageType m_kind;
    bool m_filterForReflect = false;
    bool m_converted = false;
    bool m_process = true;
    unsigned m_itemSourceId = 0;
    unsigned m_skillSourceId = 0;
};

// --- Damages ---------------------------------------------------------------------------------------------------------

// What a damage deals, and the range that texts show of it.
struct DamageValues {
    float value = 0, min = 0, max = 0;
};

class CombatAttributeAbsDamage : public CombatAttribute {
public:
    CombatAttributeAbsDamage(CombatAttributeType type, float value, float min, float max, bool process = true);
    explicit CombatAttributeAbsDamage(CombatAttributeType type) : CombatAttributeAbsDamage(type, 0, 0, 0) {}

    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this); }
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    float ProcessBluntDamageModifier(float factor) override;
    void Execute(Character& defender) override;
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;
    void GetMinMaxDamage(float& min, float& max, CombatAttributeType, float duration, bool all) const override;
    void ModifyAbsoluteDamage(CombatAttributeType, float percent) override;
    void ReduceAbsoluteDamage(CombatAttributeType, float percent) override;
    void DamageReductionByShield(const Character& defender, float blockValue, float absorption) override;
    void ScaleDamage(float percent) override;
    void ScaleModifiers(float percent) override;
    void Copy(const CombatAttribute& source) override;
    void GetValues(float& value, float& min, float& max, float& modifier, float& pierceRatio) const override;

protected:
    void ProcessWith(Formula, const Character& attacker, const ReductionInfo&, float percentage);

    DamageValues m_damage;
    float m_modifier = 0;
};

class CombatAttributeAbsDamageElemental : public CombatAttributeAbsDamage {
public:
    using CombatAttributeAbsDamage::CombatAttributeAbsDamage;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
};

class CombatAttributeDamage_BonusPhysical : public CombatAttributeAbsDamage {
public:
    CombatAttributeDamage_BonusPhysical(CombatAttributeType type, float value, float min, float max)
        : CombatAttributeAbsDamage(type, value, min, max) {}
    std::unique_ptr<CombatAttribute> Clone() const override;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    void Copy(const CombatAttribute&) override {}
};

// A share of the defender's current life.
class CombatAttributeAbsDamage_PercentLife : public CombatAttributeAbsDamage {
public:
    CombatAttributeAbsDamage_PercentLife(CombatAttributeType type, float percent, float min, float max)
        : CombatAttributeAbsDamage(type, percent, min, max) {}
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess); }
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    float ProcessBluntDamageModifier(float factor) override { return factor; }
    void Execute(Character& defender) override;
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;
    void GetMinMaxDamage(float& min, float& max, CombatAttributeType, float duration, bool all) const override;
    void ReduceAbsoluteDamage(CombatAttributeType, float percent) override;

private:
    float GetAmount(const Character& defender) const;
};

// Gives the attacker a share of the life that the attack takes.
class CombatAttributeAbsDamage_LifeLeech : public CombatAttributeAbsDamage {
public:
    CombatAttributeAbsDamage_LifeLeech(CombatAttributeType type, float percent, float min, float max)
        : CombatAttributeAbsDamage(type, percent, min, max) {}
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess); }
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    float ProcessBluntDamageModifier(float factor) override { return factor; }
    void Execute(Character& defender) override;
    void GetTotalDamage(const Character*, float&, float&) const override {}
    void GetMinMaxDamage(float& min, float& max, CombatAttributeType, float duration, bool all) const override;
};

// An effect that is processed like a damage but is left out of damage totals and ranges.
class CombatAttributeAbsEffect : public CombatAttributeAbsDamage {
public:
    using CombatAttributeAbsDamage::CombatAttributeAbsDamage;
    void GetTotalDamage(const Character*, float&, float&) const override {}
    void GetMinMaxDamage(float&, float&, CombatAttributeType, float, bool) const override {}
};

// Burns a share of the defender's mana, and deals a share of that as damage.
class CombatAttributeAbsDamage_ManaBurn : public CombatAttributeAbsEffect {
public:
    CombatAttributeAbsDamage_ManaBurn(CombatAttributeType type, float percent, float damageRatio, float min, float max)
        : CombatAttributeAbsEffect(type, percent, min, max), m_damageRatio(damageRatio) {}
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess); }
    void Execute(Character& defender) override;
    void ModifyAbsoluteDamage(CombatAttributeType, float percent) override;
    void ReduceAbsoluteDamage(CombatAttributeType, float percent) override;

private:
    float m_damageRatio;  // percent
};

// Adds seconds to the cooldowns of the defender's skills.
class CombatAttributeAbsDamage_Disruption : public CombatAttributeAbsEffect {
public:
    CombatAttributeAbsDamage_Disruption(CombatAttributeType type, float seconds, float min, float max)
        : CombatAttributeAbsEffect(type, seconds, min, max) {}
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess | kSkillSource); }
    void Execute(Character& defender) override;
};

// Crowd control; the value is its duration in seconds.
class CombatAttributeReflexDamage : public CombatAttributeAbsEffect {
public:
    CombatAttributeReflexDamage(CombatAttributeType type, float seconds, float min, float max);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess); }
    void Execute(Character& defender) override;
};

// An effect on the defender's behaviour: taunt, conversion, fear or confusion.
class CombatAttributeInfluenceDamage : public CombatAttributeAbsEffect {
public:
    CombatAttributeInfluenceDamage(CombatAttributeType type, float value);
    void Execute(Character& defender) override = 0;
};

class CombatAttributeInfluenceDamage_Taunt : public CombatAttributeInfluenceDamage {
public:
    using CombatAttributeInfluenceDamage::CombatAttributeInfluenceDamage;
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess | kSkillSource); }
    void Execute(Character& defender) override;
};

// Makes the defender fight for the attacker; the value is the duration in seconds.
class CombatAttributeInfluenceDamage_Convert : public CombatAttributeInfluenceDamage {
public:
    using CombatAttributeInfluenceDamage::CombatAttributeInfluenceDamage;
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess | kSkillSource); }
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    void Execute(Character& defender) override;

private:
    unsigned m_attackerId = 0;
};

// The value is the duration in seconds; below 1 it has no effect.
class CombatAttributeInfluenceDamage_Fear : public CombatAttributeInfluenceDamage {
public:
    using CombatAttributeInfluenceDamage::CombatAttributeInfluenceDamage;
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess | kSkillSource); }
    void Execute(Character& defender) override;
};
using CombatAttributeInfluenceDamage_Confusion = CombatAttributeInfluenceDamage_Fear;

// Damage over time. Its value is damage per second.
class CombatAttributeDurDamage : public CombatAttribute {
public:
    CombatAttributeDurDamage(CombatAttributeType type, float damage, float duration, unsigned itemSourceId, float min,
                             float max, bool process = true);

    std::unique_ptr<CombatAttribute> Clone() const override;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    float ProcessBluntDamageModifier(float factor) override;
    void Execute(Character& defender) override;
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;
    void GetMinMaxDamage(float& min, float& max, CombatAttributeType, float duration, bool all) const override;
    void ModifyDurationDamage(CombatAttributeType, float damagePercent, float durationPercent) override;
    void ReduceAbsoluteDamage(CombatAttributeType, float percent) override;
    void DamageReductionByShield(const Character& defender, float blockValue, float absorption) override;
    void ReduceDurationDamage(CombatAttributeType, float percent) override;
    void ScaleDamage(float percent) override;
    void ScaleModifiers(float percent) override;
    bool FilterForSameSource(const CombatAttribute& other) override;
    float GetDuration() const override { return m_duration; }
    void Copy(const CombatAttribute& source) override;

protected:
    void ProcessWith(Formula, const Character& attacker, float reductionPercent, float reductionAbsolute,
                     float percentage);

    DamageValues m_damage;
    float m_duration;
    float m_damageModifier = 0;
    float m_durationModifier = 0;
    float m_hitFactor = 1;
};

class CombatAttributeDurDamageElemental : public CombatAttributeDurDamage {
public:
    CombatAttributeDurDamageElemental(CombatAttributeType type, float damage, float duration, unsigned itemSourceId,
                                      float min, float max)
        : CombatAttributeDurDamage(type, damage, duration, itemSourceId, min, max) {}
    explicit CombatAttributeDurDamageElemental(CombatAttributeType type)
        : CombatAttributeDurDamage(type, 0, 0, 0, 0, 0) {}
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
};

// A slow, a fumble, a reduction: the value holds for the whole duration.
class CombatAttributeDurFixedDamage : public CombatAttributeDurDamage {
public:
    CombatAttributeDurFixedDamage(CombatAttributeType type, float value, float duration, unsigned itemSourceId,
                                  float min, float max)
        : CombatAttributeDurDamage(type, value, duration, itemSourceId, min, max) {}
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kProcess); }
    float ProcessBluntDamageModifier(float factor) override { return factor; }
    void Execute(Character& defender) override;
    void GetTotalDamage(const Character*, float&, float&) const override {}
    void GetMinMaxDamage(float&, float&, CombatAttributeType, float, bool) const override {}
};

// The damage of a weapon or of bare hands, which splits into physical and pierce damage when it is processed. Its type
// is always PhysicalPierce.
class CombatAttributeDamage_BasePhysical : public CombatAttribute {
public:
    CombatAttributeDamage_BasePhysical(float value, float pierceRatio, float min, float max, bool process = true,
                                       float factor = 1);

    std::unique_ptr<CombatAttribute> Clone() const override;
    void GetExecutingTypes(std::vector<CombatAttributeType>& types) const override;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    float ProcessBluntDamageModifier(float factor) override;
    void Execute(Character& defender) override;
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;
    void GetMinMaxDamage(float& min, float& max, CombatAttributeType, float duration, bool all) const override;
    void ModifyAbsoluteDamage(CombatAttributeType, float percent) override;
    void ReduceAbsoluteDamage(CombatAttributeType, float percent) override;
    void DamageReductionByShield(const Character& defender, float blockValue, float absorption) override;
    void ScaleDamage(float percent) override;
    void ScaleModifiers(float percent) override;
    void GetValues(float& value, float& min, float& max, float& modifier, float& pierceRatio) const override;
    bool MergePhysicalDamage(const CombatAttribute& other) override;

private:
    float GetPhysicalAfterArmor(const Character& defender) const;

    DamageValues m_physical;
    DamageValues m_pierce;
    float m_pierceRatio;     // percent
    float m_protection = 0;  // of the armour applied to this damage
    float m_absorbedProtection = 0;
    float m_physicalModifier = 0;
    float m_pierceRatioModifier = 0;
    float m_pierceModifier = 0;
    float m_factor;
};

// --- Damage modifiers ------------------------------------------------------------------------------------------------

class CombatAttributeAbsDamageMod : public CombatAttribute {
public:
    CombatAttributeAbsDamageMod(CombatAttributeType type, float percent);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;

private:
    float m_percent;
};

// For display only: its creator also adds a modifier for each damage type.
class CombatAttributeTotalDamageMod : public CombatAttributeAbsDamageMod {
public:
    using CombatAttributeAbsDamageMod::CombatAttributeAbsDamageMod;
    void Execute(CombatAttribute&, CombatAttributeRegion) override {}
};

class CombatAttributeDurDamageMod : public CombatAttribute {
public:
    CombatAttributeDurDamageMod(CombatAttributeType type, float damagePercent, float durationPercent);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;
    void GetTotalDurationMod(const Character*, float&) const override;

private:
    float m_damagePercent;
    float m_durationPercent;
};

// More damage in a critical hit; the attacking skill reads it from the totals.
class CombatAttribute_DamageCritBonus : public CombatAttribute {
public:
    explicit CombatAttribute_DamageCritBonus(float percent);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const override;

private:
    float m_fraction;
};

// Scales every damage, after all percentages.
class CombatAttribute_DamageMultiplier : public CombatAttribute {
public:
    explicit CombatAttribute_DamageMultiplier(float percent);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;

private:
    float m_fraction;
};

// --- Defences --------------------------------------------------------------------------------------------------------

// A resistance in percent, limited by the character's own cap and by caps of its type. Further ones of the same type
// and kind merge into it.
class CombatAttributeResistance : public CombatAttribute {
public:
    void ModifyDefenseCap(CombatAttributeType, float amount) override;
    float GetDefense() const override { return m_value; }
    bool MergeDefense(const CombatAttribute& other) override;

protected:
    CombatAttributeResistance(CombatAttributeType type, CombatDamageType kind, float value)
        : CombatAttribute(type, kind), m_value(value) {}
    void ApplyModifier(float percentage);
    void Limit(const Character& defender);

    float m_value;
    float m_modifier = 0;
    float m_capModifier = 0;
};

class CombatAttributeAbsDefense : public CombatAttributeResistance {
public:
    CombatAttributeAbsDefense(CombatAttributeType type, float value)
        : CombatAttributeResistance(type, CombatDamageType::Absolute, value) {}
    std::unique_ptr<CombatAttribute> Clone() const override;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;
    void GetTotalDefense(float& absolute, float& overTime) const override;
    void ModifyAbsoluteDefense(CombatAttributeType, float percent) override;
};

// A resistance that debuffs can't lower.
class CombatAttributeAbsDefenseRestricted : public CombatAttributeAbsDefense {
public:
    using CombatAttributeAbsDefense::CombatAttributeAbsDefense;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
};

// For display only: its creator also adds a resistance for each kind of speed.
class CombatAttributeAbsDefenseTotalSpeed : public CombatAttributeAbsDefense {
public:
    using CombatAttributeAbsDefense::CombatAttributeAbsDefense;
    void Process(const Character&, const ReductionInfo&, float, float) override {}
    void Execute(CombatAttribute&, CombatAttributeRegion) override {}
    void ModifyAbsoluteDefense(CombatAttributeType, float) override {}
    bool MergeDefense(const CombatAttribute&) override { return false; }
};

// Shortens the duration of effects over time.
class CombatAttributeDurDefense : public CombatAttributeResistance {
public:
    CombatAttributeDurDefense(CombatAttributeType type, float value)
        : CombatAttributeResistance(type, CombatDamageType::OverTime, value) {}
    std::unique_ptr<CombatAttribute> Clone() const override;
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;
    void GetTotalDefense(float& absolute, float& overTime) const override;
    void ModifyDurationDefense(CombatAttributeType, float percent) override;
};

// Block and reflection, which the combat manager reads from the totals.
class CombatAttributeDefenseMisc : public CombatAttribute {
public:
    CombatAttributeDefenseMisc(CombatAttributeType type, float value);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    void GetTotalDefense(float& absolute, float& overTime) const override;
    void ModifyAbsoluteDefense(CombatAttributeType, float percent) override;

private:
    float m_value;
    float m_modifier = 0;
};

// Armour: applies its protection to weapon damage that hits its body region. Region 0, of the armour or of the attack,
// matches every region.
class CombatAttributeDefense_AbsorptionProtection : public CombatAttribute {
public:
    CombatAttributeDefense_AbsorptionProtection(float absorption, float protection, CombatAttributeRegion region);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Process(const Character&, const ReductionInfo&, float percentage, float flat) override;
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;
    void GetTotalDefense(float& absolute, float& overTime) const override;
    void GetTotalAbsorption(float&) const override;
    void ModifyAbsoluteDefense(CombatAttributeType, float percent) override;

private:
    float m_absorption;  // percent
    float m_protection;
    float m_absorptionModifier = 0;
    float m_protectionModifier = 0;
    CombatAttributeRegion m_region;
};

// --- Defence modifiers -----------------------------------------------------------------------------------------------

class CombatAttributeAbsDefenseMod : public CombatAttribute {
public:
    CombatAttributeAbsDefenseMod(CombatAttributeType type, float percent);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;
    void GetTotalDefense(float& absolute, float& overTime) const override;
    float GetDefense() const override { return m_percent; }
    bool MergeDefense(const CombatAttribute& other) override;

private:
    float m_percent;
};

class CombatAttributeDurDefenseMod : public CombatAttribute {
public:
    CombatAttributeDurDefenseMod(CombatAttributeType type, float percent);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;

private:
    float m_percent;
};

// Changes the cap of a resistance. It has no effect on a resistance without a cap.
class CombatAttributeDefenseCap : public CombatAttribute {
public:
    CombatAttributeDefenseCap(CombatAttributeType type, float amount);
    std::unique_ptr<CombatAttribute> Clone() const override { return CloneAs(*this, kSkillSource); }
    void Execute(CombatAttribute& target, CombatAttributeRegion) override;

private:
    float m_amount;
};

}  // namespace GAME
