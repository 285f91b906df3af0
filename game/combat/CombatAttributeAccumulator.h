#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/Random.h"
#include "game/combat/CombatAttribute.h"

namespace GAME {

struct ConversionData;

// Everything that takes part in one attack, or in one number of a tooltip: damages, what modifies them, defences and
// what modifies those. It owns them all. Attributes that have acted on others are removed; only the damages stay until
// they are cleared. The caller chooses the order of the steps:
//
//     attacker: MergePhysicalDamage, ModifyDamage, conversions, ModifyDamage, ProcessDamage
//     defender: ProcessBluntDamageModifier, ProcessDefense, ExecuteDefense, ExecuteDamage
class CombatAttributeAccumulator {
public:
    using AttributeList = std::vector<std::unique_ptr<CombatAttribute>>;

    CombatAttributeAccumulator() { m_generator.SetState(0); }
    CombatAttributeAccumulator(const CombatAttributeAccumulator&);
    // Appends copies of the other's attributes to those already held, and reseeds the generator with the other's seed.
    CombatAttributeAccumulator& operator=(const CombatAttributeAccumulator&);
    virtual ~CombatAttributeAccumulator();

    virtual RandomUniform& GetRandomGen() { return m_generator; }
    virtual bool EvaluateChance(float percent);  // 0 always passes, without a draw
    virtual float GetChanceMultiplier(float /*percent*/) const { return 1; }
    virtual bool GetIncludeProcs() const { return true; }
    virtual void SetGlobalChance(float /*percent*/) {}
    bool IsUsedForDisplay() const { return m_usedForDisplay; }

    // Replaces the contents with an exact copy, including the state of the generator.
    void CopyFrom(const CombatAttributeAccumulator&);

    void SetSeed(unsigned seed);
    unsigned GetSeed() const { return m_seed; }
    void SetRegion(CombatAttributeRegion region) { m_region = region; }
    CombatAttributeRegion GetRegion() const { return m_region; }
    void SetSource(unsigned skillId);  // sets the source skill of every damage

    // Null is ignored.
    void AddDamage(std::unique_ptr<CombatAttribute>);
    void AddDamageModifier(std::unique_ptr<CombatAttribute>);
    void AddDefense(std::unique_ptr<CombatAttribute>);  // may be merged into a defence already held
    void AddDefenseModifier(std::unique_ptr<CombatAttribute>);

    bool IsEmpty() const { return m_damages.empty(); }  // holds no damage
    bool HasDefenses() const { return !m_defenses.empty() || !m_defenseModifiers.empty(); }
    const AttributeList& GetDamage() const { return m_damages; }

    void MergePhysicalDamage();  // merges physical damage into the weapon's base damage
    void ModifyDamage();
    void ProcessDamage(const Character&, const ReductionInfo&, float percentage, float flat);
    float ProcessBluntDamageModifier(float factor);
    void ReduceDamage(float percent);
    void DamageReductionByShield(const Character& defender, float blockValue, float absorption);
    void ScaleDamage(float percent);
    void ProcessDefense(const Character&, const ReductionInfo&, float percentage, float flat);
    void ExecuteDefense();
    void ExecuteDamage(Character& defender);
    void FilterReflectDamage();                                // drops what can't be reflected
    void FilterSameSource(CombatAttributeAccumulator& other);  // drops the over-time damages that the other has too

    // Damage conversion.
    void ConvertDamage(const ConversionData&);
    void ConvertCombatAttributes(const CombatAttribute& source, CombatAttributeType outputType, float percent,
                                 AttributeList& converted) const;
    static bool IsConversionCompatibleType(CombatAttributeType damageType, CombatAttributeType inputType);
    static bool IsDurationCompatibleType(CombatDamageType kind, CombatAttributeType outputType);
    // A new, empty damage of a converted type; null when nothing converts to it.
    static std::unique_ptr<CombatAttribute> ConvertCombatAttributeForDisplay(CombatAttributeType, CombatDamageType);
    void ReplaceDamage(const CombatAttribute* old, std::unique_ptr<CombatAttribute> replacement);  // destroys the old

    // Sums. Those with output arguments add to them.
    void GetTotalDamage(const Character*, float& absolute, float& overTime) const;
    void GetTotalDamageType(const Character*, float& absolute, float& overTime, CombatAttributeType) const;
    void GetMinMaxDamage(float& min, float& max, CombatAttributeType, float duration, CombatDamageType) const;
    void GetDamageTypes(std::vector<CombatAttributeType>& types, CombatDamageType) const;  // sorted, each once
    float GetTotalDamageModifierType(const Character*, CombatAttributeType, CombatDamageType) const;
    float GetTotalDurationModifierType(const Character*, CombatAttributeType) const;
    float GetTotalDefenseType(CombatAttributeType) const;  // several pieces of armour: their average absorption
    float GetTotalDefenseModifierType(CombatAttributeType) const;

    void Clear();

protected:
    void ClearDamage();
    void ClearDamageModifiers();
    void ClearDefense();
    void ClearDefenseModifiers();

    bool m_usedForDisplay = false;

private:
    void AddCopies(const CombatAttributeAccumulator&);
    void AppendDefense(std::unique_ptr<CombatAttribute>);
    uint16_t& GetFirstDefense(const CombatAttribute& defense);

    AttributeList m_damages;
    AttributeList m_damageModifiers;
    AttributeList m_defenses;
    AttributeList m_defenseModifiers;
    RandomUniform m_generator;
    unsigned m_seed = 0;
    CombatAttributeRegion m_region = CombatAttributeRegion::FullyProtected;

    // For each type, separately for instant and over-time defences: the 1-based index of the first such defence. The
    // search for a defence to merge into starts there.
    std::array<std::array<uint16_t, kNumCombatAttributeTypes>, 2> m_firstDefenses{};
};

// An accumulator for tooltips and character sheets: every chance test passes, and attributes are weighted by their
// chance. Its generator never advances, so every roll gives the minimum.
class CombatDisplayAccumulator : public CombatAttributeAccumulator {
public:
    explicit CombatDisplayAccumulator(bool modifyProcs = true);
    void CopyFrom(const CombatDisplayAccumulator&);

    RandomUniform& GetRandomGen() override { return m_displayGenerator; }
    bool EvaluateChance(float) override { return true; }
    float GetChanceMultiplier(float percent) const override;
    void SetGlobalChance(float percent) override { m_globalChance = percent; }
    bool GetModifyProcs() const { return m_modifyProcs; }

    void SetModifyProcs(bool modify) { m_modifyProcs = modify; }      // false: attributes with a chance are left out
    void SetIncludeProcs(bool include) { m_includeProcs = include; }  // true: they count in full
    void SetProcess(bool process);                                    // of every damage

private:
    RandomUniform m_displayGenerator;
    bool m_modifyProcs;
    bool m_includeProcs = false;
    float m_globalChance = 0;  // percent, of the group that is being added
};

}  // namespace GAME
