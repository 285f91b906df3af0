#pragma once

#include <initializer_list>

#include "game/attributes/damage/DamageAttribute.h"

// Damage attributes with special behaviour in an attack. Some ignore the attack's scale, and some only follow a scale
// below 1.

namespace GAME {

class CombatAttributeAbsDamageElemental;
class CombatAttributeAbsDamage_Disruption;
class CombatAttributeAbsDamage_PercentLife;
class CombatAttributeInfluenceDamage_Convert;
class CombatAttributeInfluenceDamage_Fear;
class CombatAttributeInfluenceDamage_Taunt;
class CombatAttribute_DamageCritBonus;
class CombatAttribute_DamageMultiplier;
class DamageAttributeStore;

// --- Physical damage -------------------------------------------------------------------------------------------------

// The base damage of a weapon, or of any equipment but armour. It is the same at every level, always applies, and is
// never jittered, merged or scaled.
class DamageAttribute_BasePhysical : public DamageAttribute {
public:
    DamageAttribute_BasePhysical();

    // Adds the attribute even if the item's record has no damage.
    static void Create_BasePhysical(DamageAttributeStore&, const LoadTable& record);

    bool LoadFromTable(const LoadTable& record) override;
    void ScaleAttribute(float) override {}
    void GetCostInfo(CostInfo_DamageAttributes&) const override;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;

protected:
    JitteredLists GetJitteredLists() override { return {}; }
    bool IsBaseDamage() const override { return true; }
    float GetShownPierceRatio(unsigned) const override { return m_pierceRatio; }
    std::wstring GetText(unsigned level, bool modified) const override;
    std::wstring GetNextText(unsigned, unsigned, bool) const override { return {}; }
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;

private:
    ValueRange m_damage;
    float m_pierceRatio = 0;  // percent
};

class DamageAttributeBonusPhysical : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

// Physical damage of which a part pierces armour. Bonus physical damage can merge into it.
class DamageAttributePhysical : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;
    bool LoadFromTable(const LoadTable& record) override;
    bool MergeDamage(const DamageAttribute& other) override;
    bool IsOfSameClass(const DamageAttribute& other) const override;
    float GetPierceRatio(unsigned level) const override;
    void GetCostInfo(CostInfo_DamageAttributes&) const override;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;

protected:
    JitteredLists GetJitteredLists() override { return {&m_values.GetNumbers(), &m_pierceRatios}; }
    std::wstring Describe(const ValueRange& damage, bool modified) const override;
    std::wstring DescribeNext(const ValueRange& damage, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;
    const std::vector<float>& GetRatios() const override { return m_pierceRatios; }

private:
    std::vector<float> m_pierceRatios;  // percent
};

// --- Instant damage --------------------------------------------------------------------------------------------------

// Deals a third of its value each as cold, fire and lightning.
template <class Damage>
class DamageAttributeThirds : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};
using DamageAttributeElemental = DamageAttributeThirds<CombatAttributeAbsDamageElemental>;

// The attack's scale changes the displayed range, never the damage dealt.
template <class Base, class Damage>
class DamageAttributeUnscaled : public Base {
public:
    using Base::Base;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;
};
using DamageAttributePercentLife =
    DamageAttributeUnscaled<DamageAttributeAbsBonus, CombatAttributeAbsDamage_PercentLife>;
using DamageAttributeDisruption =
    DamageAttributeUnscaled<DamageAttributeInfluence, CombatAttributeAbsDamage_Disruption>;

// An attribute that follows the attack's scale only below 1, and ignores `ScaleAttribute`.
template <class Base>
class DamageAttributeLimited : public Base {
public:
    using Base::Base;
    void ScaleAttribute(float) override {}
    void AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                float scale) const override {
        Base::AddDamageToAccumulator(attack, level, force, scale < 1 ? scale : 1);
    }
};
using DamageAttributeDurLimited = DamageAttributeLimited<DamageAttributeDurFixed>;

class DamageAttributeLifeLeech : public DamageAttributeLimited<DamageAttributeAbsBonus> {
public:
    using DamageAttributeLimited::DamageAttributeLimited;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

// Burns mana, and deals a part of that as damage. It never joins the store's global group, whatever the record says.
class DamageAttributeManaBurn : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;
    bool JoinsGlobalGroup() const override { return false; }
    bool LoadFromTable(const LoadTable& record) override;
    bool MergeDamage(const DamageAttribute& other) override;
    float GetDamageRatio(unsigned level) const override;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;
    // Unlike other numbers, a ratio that the level below has as well isn't told again with a new amount.
    void CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged,
                    bool modified) const override;
    std::wstring GetText(unsigned level, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;

protected:
    const std::vector<float>& GetRatios() const override { return m_damageRatios; }

private:
    std::vector<float> m_damageRatios;  // percent
};

// --- Influence -------------------------------------------------------------------------------------------------------

// One effect on how the defender behaves, for as long as the record says, whatever the scale.
template <class Effect, class Influence = DamageAttributeInfluence>
class DamageAttributeInfluenceBy : public Influence {
public:
    using Influence::Influence;
    void AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force, float) const override {
        this->template AddEffect<Effect>(attack, level, force);
    }
};
using DamageAttributeConvert = DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Convert>;
using DamageAttributeFear = DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Fear>;

// The value of a taunt is an amount of threat, not a duration, and texts don't show it.
class DamageAttributeTaunt
    : public DamageAttributeShownUnmodified<DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Taunt>> {
public:
    using DamageAttributeShownUnmodified::DamageAttributeShownUnmodified;

protected:
    std::wstring Describe(const ValueRange& threat, bool modified) const override;
};

// --- Over time -------------------------------------------------------------------------------------------------------

// Slows attacks, spells and movement alike.
class DamageAttributeTotalSpeed : public DamageAttributeDurFixed {
public:
    using DamageAttributeDurFixed::DamageAttributeDurFixed;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled, float duration) const override;
};

// --- Modifiers -------------------------------------------------------------------------------------------------------

// Modifies cold, fire and lightning damage.
class DamageAttributeElementalMod : public DamageAttributeAbsModBonus {
public:
    using DamageAttributeAbsModBonus::DamageAttributeAbsModBonus;

protected:
    void AddModifier(CombatAttributeAccumulator&, float percent) const override;
};

// Bleeding exists only over time.
class DamageAttributeBleedingMod : public DamageAttributeAbsModBonus {
public:
    using DamageAttributeAbsModBonus::DamageAttributeAbsModBonus;

protected:
    void AddModifier(CombatAttributeAccumulator&, float percent) const override;
};

// Modifies all damage types.
class DamageAttributeTotalMod : public DamageAttributeAbsModBonus {
public:
    using DamageAttributeAbsModBonus::DamageAttributeAbsModBonus;

protected:
    void AddModifier(CombatAttributeAccumulator&, float percent) const override;
    // Adds the percentage for every damage over time, and for the instant damage types in `atOnce`.
    void AddModifiers(CombatAttributeAccumulator&, float percent,
                      std::initializer_list<CombatAttributeType> atOnce) const;
};

// A modifier that ignores the attack's scale.
template <class Modifier>
class DamageAttributeUnscaledMod : public DamageAttributeAbsModBonus {
public:
    using DamageAttributeAbsModBonus::DamageAttributeAbsModBonus;
    void AddModifierToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                  float) const override {
        DamageAttributeAbsModBonus::AddModifierToAccumulator(attack, level, force, 1);
    }

protected:
    void AddModifier(CombatAttributeAccumulator&, float percent) const override;
};
using DamageAttributeMultiplierMod = DamageAttributeUnscaledMod<CombatAttribute_DamageMultiplier>;

class DamageAttributeCritMod : public DamageAttributeUnscaledMod<CombatAttribute_DamageCritBonus> {
public:
    using DamageAttributeUnscaledMod::DamageAttributeUnscaledMod;
    void ScaleAttribute(float) override {}
};

}  // namespace GAME
