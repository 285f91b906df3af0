#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "game/attributes/AttributeNumbers.h"
#include "game/skills/SkillTypes.h"

// Attributes that change skills themselves: shorter cooldowns, lower mana costs, faster projectiles. Skill records,
// items and characters each keep theirs in a store; the stores add them up in an accumulator.

namespace GAME {

class SkillAttributeAccumulator;

// How much the attributes of an item are worth.
struct CostInfo_SkillAttributes {
    float base = 0;
    float bonus = 0;
    float modifier = 0;
    int bonusCount = 0;
};

// The data that distinguishes one attribute class from another.
struct SkillAttributeRow {
    SkillAttributeType type;
    RecordKey valueKey, chanceKey;
    const char* displayTag;
};

// One attribute: a value per level, with its chance in percent (0 or none: always), and what an item's prefix, suffix
// and modifier add.
class SkillAttribute {
public:
    virtual ~SkillAttribute() = default;
    virtual void AddToAccumulator(SkillAttributeAccumulator&, unsigned level, float scale) const = 0;
    virtual void GetCostInfo(CostInfo_SkillAttributes&) const = 0;

    void LoadBaseTable(const LoadTable&);
    void LoadPrefixTable(const LoadTable& record, RandomUniform* jitter) { Load(m_prefix, record, jitter); }
    void LoadSuffixTable(const LoadTable& record, RandomUniform* jitter) { Load(m_suffix, record, jitter); }
    void LoadModifierTable(const LoadTable& record, RandomUniform* jitter) { Load(m_modifier, record, jitter); }
    void LoadPrefixTableMin(const LoadTable& record) { LoadBound(m_prefix, record, &MinJitter); }
    void LoadSuffixTableMin(const LoadTable& record) { LoadBound(m_suffix, record, &MinJitter); }
    void LoadModifierTableMin(const LoadTable& record) { LoadBound(m_modifier, record, &MinJitter); }
    void LoadPrefixTableMax(const LoadTable& record) { LoadBound(m_prefix, record, &MaxJitter); }
    void LoadSuffixTableMax(const LoadTable& record) { LoadBound(m_suffix, record, &MaxJitter); }
    void LoadModifierTableMax(const LoadTable& record) { LoadBound(m_modifier, record, &MaxJitter); }

    SkillAttributeType GetType() const { return m_row->type; }
    bool IsNotEmpty() const;
    float GetValue(unsigned level) const;
    float GetChance(unsigned level) const;
    float GetPrefixValue() const { return m_prefix.value; }
    float GetPrefixChance() const { return m_prefix.chance; }
    float GetSuffixValue() const { return m_suffix.value; }
    float GetSuffixChance() const { return m_suffix.chance; }
    float GetModifierValue() const { return m_modifier.value; }
    float GetModifierChance() const { return m_modifier.chance; }

    // Adds the values without a chance to `certain`, and those that win their roll to `byChance`.
    void GetTotalValue(float& certain, float& byChance, RandomUniform&, unsigned level) const;
    float GetCertainValue(unsigned level) const;
    bool HasChance(unsigned level) const;  // whether any of its values has a chance

    void CreateText(unsigned level, std::vector<std::wstring>& lines, bool omitSame) const;
    void CreateNextText(unsigned level, unsigned nextLevel, std::vector<std::wstring>& lines) const;
    void CreateRangeText(const SkillAttribute* maximum, unsigned level, std::vector<std::wstring>& lines) const;

    void AddJitter(float percent, RandomUniform*);  // jitters the per-level values
    void ScaleAttribute(float percent);             // scales all values

    // Merges in the other's values that have the same chances. Returns true if all of them were merged.
    bool MergeAttribute(SkillAttribute& other);
    bool IsOfSameClass(const SkillAttribute& other) const { return m_row == other.m_row; }

    static float Jitter(float value, float percent, RandomUniform&);
    static float MinJitter(float value, float percent) { return AttributeNumbers::MinJitter(value, percent); }
    static float MaxJitter(float value, float percent) { return AttributeNumbers::MaxJitter(value, percent); }
    static float Scale(float value, float percent) { return AttributeNumbers::Scale(value, percent); }

protected:
    explicit SkillAttribute(const SkillAttributeRow& row) : m_row(&row) {}
    SkillAttribute(const SkillAttribute&) = default;

    float GetFirstValue() const { return m_values.empty() ? 0 : m_values.front(); }

    struct Total {
        float certain = 0, byChance = 0;
    };
    Total GetTotal(SkillAttributeAccumulator&, unsigned level) const;

private:
    struct Part {
        float value = 0;
        float chance = 0;

        bool Rolls() const { return chance > 0 && chance < 100; }
        bool operator==(const Part&) const = default;
    };

    void Load(Part&, const LoadTable&, RandomUniform* jitter);
    void LoadBound(Part&, const LoadTable&, float (*bound)(float value, float percent));
    Part GetBase(unsigned level) const { return {GetValue(level), GetChance(level)}; }
    void AppendLine(const Part&, std::vector<std::wstring>& lines) const;

    const SkillAttributeRow* m_row;
    std::vector<float> m_values, m_chances;
    Part m_prefix, m_suffix, m_modifier;
};

// A flat value.
class SkillAttributeVal : public SkillAttribute {
public:
    void AddToAccumulator(SkillAttributeAccumulator&, unsigned level, float scale) const override;
    void GetCostInfo(CostInfo_SkillAttributes&) const override;

protected:
    using SkillAttribute::SkillAttribute;
};

// Percent of the flat value.
class SkillAttributeMod : public SkillAttribute {
public:
    void AddToAccumulator(SkillAttributeAccumulator&, unsigned level, float scale) const override;
    void GetCostInfo(CostInfo_SkillAttributes&) const override;

protected:
    using SkillAttribute::SkillAttribute;
};

inline constexpr SkillAttributeRow kSkillAttributeRows[] = {
    {SkillAttributeType::CooldownReduction, "skillCooldownReduction", "skillCooldownReductionChance",
     "SkillCooldownReduction"},
    {SkillAttributeType::ManaCostReduction, "skillManaCostReduction", "skillManaCostReductionChance",
     "SkillManaCostReduction"},
    {SkillAttributeType::ProjectileSpeedModifier, "skillProjectileSpeedModifier", "skillProjectileSpeedModifierChance",
     "SkillProjectileSpeedModifier"},
    {SkillAttributeType::CooldownReduction, "skillCooldownReductionModifier", "skillCooldownReductionModifierChance",
     "SkillCooldownReductionModifier"},
    {SkillAttributeType::ManaCostReduction, "skillManaCostReductionModifier", "skillManaCostReductionModifierChance",
     "SkillManaCostReductionModifier"},
};

template <class Base, int kRow>
class SkillAttributeOfRow final : public Base {
public:
    SkillAttributeOfRow() : Base(kSkillAttributeRows[kRow]) {}
};
using SkillAttributeVal_CooldownReduction = SkillAttributeOfRow<SkillAttributeVal, 0>;
using SkillAttributeVal_ManaCostReduction = SkillAttributeOfRow<SkillAttributeVal, 1>;
using SkillAttributeVal_ProjectileSpeedModifier = SkillAttributeOfRow<SkillAttributeVal, 2>;
using SkillAttributeMod_CooldownReduction = SkillAttributeOfRow<SkillAttributeMod, 3>;
using SkillAttributeMod_ManaCostReduction = SkillAttributeOfRow<SkillAttributeMod, 4>;

// Adds up the attributes of any number of stores for one computation.
class SkillAttributeAccumulator {
public:
    SkillAttributeAccumulator() = default;
    explicit SkillAttributeAccumulator(unsigned seed) { SetSeed(seed); }

    void SetSeed(unsigned seed) { m_random = RandomUniform(seed); }
    RandomUniform& GetRandomGen() { return m_random; }
    void Clear();  // clears the sums, but doesn't reseed the generator

    // From now on, values with a chance are left out and no roll is made.
    void LeaveChancesOut() { m_leavesChancesOut = true; }
    bool LeavesChancesOut() const { return m_leavesChancesOut; }
    void NoteChance() { m_hasChances = true; }
    bool HasChances() const { return m_hasChances; }  // an added value had a chance, rolled or not

    void AddValue(SkillAttributeType type, float amount) { Add(&Sums::value, type, amount); }
    void AddChanceValue(SkillAttributeType type, float amount) { Add(&Sums::chanceValue, type, amount); }
    void AddModifier(SkillAttributeType type, float amount) { Add(&Sums::modifier, type, amount); }
    void AddChanceModifier(SkillAttributeType type, float amount) { Add(&Sums::chanceModifier, type, amount); }

    // The value, changed by the modifier's percentage of its magnitude.
    float GetValue(SkillAttributeType, bool withChance) const;

private:
    struct Sums {
        float value = 0, chanceValue = 0, modifier = 0, chanceModifier = 0;
    };
    static constexpr int kNumTypes = 3;

    static bool IsKnown(SkillAttributeType type) {
        return type >= SkillAttributeType::CooldownReduction && type <= SkillAttributeType::ProjectileSpeedModifier;
    }
    void Add(float Sums::*sum, SkillAttributeType type, float amount) {
        if (IsKnown(type)) m_sums[static_cast<int>(type) - 1].*sum += amount;
    }

    Sums m_sums[kNumTypes];
    RandomUniform m_random{0u};
    bool m_leavesChancesOut = false;
    bool m_hasChances = false;
};

// The skill attributes of one record or item, in loading order.
class SkillAttributeStore {
public:
    using AttributeList = std::vector<std::unique_ptr<SkillAttribute>>;

    void CreateText(std::vector<std::wstring>& lines, unsigned level, bool omitSame) const;
    void CreateNextText(std::vector<std::wstring>& lines, unsigned level, unsigned nextLevel) const;
    void AddToStore(std::unique_ptr<SkillAttribute>);
    void AddToAccumulator(SkillAttributeAccumulator&, unsigned level, float scale) const;
    void AddJitter(float percent);  // needs a generator
    void ScaleAttributes(float percent);
    void GetCostInfo(CostInfo_SkillAttributes&) const;
    void MergeStore(SkillAttributeStore& other);  // leaves the other empty
    void Clear() { m_attributes.clear(); }
    const AttributeList& GetAttributes() const { return m_attributes; }

    // Lent by the owner while it loads; the order of draws decides what a saved item is.
    void SetRandomGen(RandomUniform* generator) { m_generator = generator; }
    RandomUniform* GetRandomGen() const { return m_generator; }

protected:
    // Prefix, suffix and modifier may be null.
    void LoadRecords(const LoadTable& base, const LoadTable* prefix = nullptr, const LoadTable* suffix = nullptr,
                     const LoadTable* modifier = nullptr);

private:
    AttributeList m_attributes;
    RandomUniform* m_generator = nullptr;
};

class SkillAttributeStore_Skill : public SkillAttributeStore {
public:
    void Load(const LoadTable&, float jitter);
};

class SkillAttributeStore_Equipment : public SkillAttributeStore {
public:
    void Load(const LoadTable& base, const LoadTable* prefix, const LoadTable* suffix, const LoadTable* modifier,
              bool = false) {
        LoadRecords(base, prefix, suffix, modifier);
    }
};

// The _Min and _Max stores hold the lowest and highest values that an item can roll.
class SkillAttributeStore_Min : public SkillAttributeStore {
public:
    void Load(const LoadTable& record) { LoadRecords(record); }
};
class SkillAttributeStore_Max : public SkillAttributeStore {
public:
    void Load(const LoadTable& record) { LoadRecords(record); }
};

}  // namespace GAME
