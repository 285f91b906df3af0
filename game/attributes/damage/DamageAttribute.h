#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/LoadTable.h"

// The attributes that items, affixes and skills add to their user's attacks: instant damage, damage over time, effects
// on the defender, and modifiers of these. The retaliation attributes are built from the same families.

namespace GAME {

class CombatAttributeAccumulator;
class DamageAttributeStore;
class RandomUniform;
enum class CombatAttributeType : int;
struct DamageValues;

// How much the damages of an item are worth, for the formulas of its price and its requirements.
struct CostInfo_DamageAttributes {
    float avgBase = 0;
    float avgPierceRatio = 0;
    float avgBonus = 0;
    float avgOverTime = 0;
    float mod = 0;
    float modDur = 0;
    unsigned count = 0;

    void Add(float CostInfo_DamageAttributes::*sum, float worth);  // ignores a worth that isn't above 0
};

// The data that distinguishes one attribute class from another. Code that concerns all classes walks the tables of
// these rows, and each attribute points to its own row.
struct DamageRow {
    CombatAttributeType type;
    const char* displayTag;
    RecordKey chance, isGlobal, isExclusive;
    RecordKey value, valueMax;        // a modifier has no maximum
    RecordKey duration, durationMax;  // seconds; for a modifier, percent
    const char* chanceTag = "tagChanceOf";
    const char* lengthenedTag = nullptr;  // text for a modifier that only extends the duration

    // The record keys of a row are a common stem plus endings that depend on the family.
    static constexpr DamageRow Absolute(CombatAttributeType type, std::string_view stem, const char* displayTag) {
        return Make(type, displayTag, stem, "Chance", "Min", "Max", "", "");
    }
    static constexpr DamageRow OverTime(CombatAttributeType type, std::string_view stem, const char* displayTag) {
        return Make(type, displayTag, stem, "Chance", "Min", "Max", "DurationMin", "DurationMax");
    }
    static constexpr DamageRow Modifier(CombatAttributeType type, std::string_view stem, const char* displayTag) {
        return Make(type, displayTag, stem, "ModifierChance", "Modifier", "", "", "");
    }
    static constexpr DamageRow OverTimeModifier(CombatAttributeType type, std::string_view stem,
                                                const char* displayTag) {
        return Make(type, displayTag, stem, "ModifierChance", "Modifier", "", "DurationModifier", "");
    }

private:
    static constexpr DamageRow Make(CombatAttributeType type, const char* displayTag, std::string_view stem,
                                    std::string_view chance, std::string_view value, std::string_view valueMax,
                                    std::string_view duration, std::string_view durationMax) {
        // A family that lacks a value passes an empty ending. That leaves the bare stem, which no record has as a key.
        const auto key = [stem](std::string_view end) {
            char text[80] = {};  // the rows are made at compile time, so a longer key doesn't compile
            const char* textEnd = std::copy(end.begin(), end.end(), std::copy(stem.begin(), stem.end(), text));
            return RecordKey(std::string_view(text, textEnd));
        };
        return {type,       displayTag,    key(chance),   key("Global"),   key("XOR"),
                key(value), key(valueMax), key(duration), key(durationMax)};
    }
};

struct ValueRange {
    float min = 0, max = 0;
    bool operator==(const ValueRange&) const = default;
};

// A value range per level. Levels past the end use the last range; level 0 gives 0.
class LevelRanges {
public:
    // A level without a maximum has the last one given, but never less than its minimum.
    void Load(const LoadTable& record, RecordKey minima, RecordKey maxima);

    ValueRange Get(unsigned level) const;
    bool IsEmpty() const { return m_numbers.empty(); }
    bool HasOneLevel() const { return m_numbers.size() == 2; }
    bool operator==(const LevelRanges&) const = default;

    void AddFirst(const LevelRanges& other);
    void Scale(float percent);  // scales the minimum and keeps the spread
    std::vector<float>& GetNumbers() { return m_numbers; }
    const std::vector<float>& GetNumbers() const { return m_numbers; }

private:
    std::vector<float> m_numbers;  // minimum and spread of each level in turn, the order in which jitter draws
};

// One damage attribute: per-level values, each with a chance in percent (0 or missing: always). A loader makes it from
// a record, and a `DamageAttributeStore` owns it.
class DamageAttribute {
public:
    using TextList = std::vector<std::wstring>;

    virtual ~DamageAttribute() = default;

    CombatAttributeType GetType() const { return m_row->type; }
    const DamageRow& GetRow() const { return *m_row; }
    float GetChance(unsigned level) const;
    bool HasGlobalChance() const { return m_isGlobal; }  // whether it belongs to the store's global-chance group
    virtual bool JoinsGlobalGroup() const { return m_isGlobal; }

    // --- Loading ----------------------------------------------------------------------------------------------------
    virtual bool LoadFromTable(const LoadTable& record) = 0;  // false if the record lacks this attribute
    // Adds the attribute to the store's plain, XOR or AND list, as the record's flags say. An attribute without
    // per-level values is discarded.
    static void AddToStore(std::unique_ptr<DamageAttribute>, DamageAttributeStore&, const LoadTable& record);
    void SetSource(unsigned objectId) { m_sourceId = objectId; }
    void AddJitter(float percent, RandomUniform* generator);
    void MinJitter(float percent);
    void MaxJitter(float percent);
    virtual void ScaleAttribute(float percent) = 0;

    // Merges in an attribute of the same type and chance, if both have a single level. Returns whether it did.
    virtual bool MergeDamage(const DamageAttribute&) { return false; }
    virtual bool IsOfSameClass(const DamageAttribute& other) const { return m_row == other.m_row; }
    virtual const LevelRanges& GetValueV() const;
    virtual const LevelRanges& GetDurationV() const { return DamageAttribute::GetValueV(); }
    virtual const std::vector<float>& GetValueModifier() const;
    virtual const std::vector<float>& GetDurationModifier() const { return DamageAttribute::GetValueModifier(); }
    virtual float GetPierceRatio(unsigned /*level*/) const { return 0; }  // percent
    virtual float GetDamageRatio(unsigned /*level*/) const { return 0; }

    virtual void GetCostInfo(CostInfo_DamageAttributes&) const = 0;

    // --- Combat: what it adds to an attack --------------------------------------------------------------------------
    // `force` skips the attribute's own chance roll, because its group has already rolled.
    virtual void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned /*level*/, bool /*force*/,
                                        float /*scale*/) const {}
    virtual void AddModifierToAccumulator(CombatAttributeAccumulator&, unsigned /*level*/, bool /*force*/,
                                          float /*scale*/) const {}

    // --- Texts ------------------------------------------------------------------------------------------------------
    // A weapon's base damage goes to the first list, all else to the second. With `onlyIfChanged`, an attribute is told
    // in full if any of its numbers differs from the level below, and else not at all.
    virtual void CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged, bool modified) const;
    virtual void CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel,
                                bool modified) const;
    virtual void CreateRangeText(const DamageAttribute& maximum, TextList& first, TextList& second,
                                 unsigned level) const;

    // In a global-chance group, a line begins with an indent instead of the attribute's own chance.
    void SetHideChanceIndentLine(bool hide) { m_hidesChance = hide; }

    // What texts show when `modified` is set: the values after all modifiers, and the type after conversion.
    void SetModifiedMinMax(float min, float max) { m_modified = {min, max}; }
    void SetNextModifiedMinMax(float min, float max) { m_nextModified = {min, max}; }
    void SetModifiedType(CombatAttributeType type);
    virtual std::string GetTag(CombatAttributeType /*converted*/) const {
        return {};
    }  // the text tag after a damage conversion

protected:
    explicit DamageAttribute(const DamageRow& row) : m_row(&row) {}

    void LoadChance(const LoadTable& record);
    void LoadGlobalFlag(const LoadTable& record);
    virtual bool HasLevelValues() const { return false; }
    virtual const std::vector<float>& GetRatios() const;  // percentages that some classes have besides
    bool RepeatsLevel(unsigned level) const;              // has the numbers of the level below
    bool CanMerge(const DamageAttribute& other) const;    // same type and chance, and not in the global group

    // The lists that jitter changes, in the order of its draws. Unused entries are null.
    using JitteredLists = std::array<std::vector<float>*, 2>;
    virtual JitteredLists GetJitteredLists() = 0;

    // One line each, empty when there is nothing to tell.
    virtual std::wstring GetText(unsigned level, bool modified) const = 0;
    virtual std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const = 0;
    virtual std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const = 0;
    virtual bool IsBaseDamage() const { return false; }
    virtual float GetShownPierceRatio(unsigned level) const { return GetPierceRatio(level); }  // shown on its own line
    std::wstring GetPrefix(unsigned level) const;  // the indent or the chance
    std::string GetRangeTag() const;

    const DamageRow* m_row;
    std::vector<float> m_chances;
    ValueRange m_modified, m_nextModified;
    CombatAttributeType m_modifiedType{};  // 0: not converted
    unsigned m_sourceId = 0;
    bool m_hidesChance = false;
    bool m_isGlobal = false;
};

// --- Instant damage --------------------------------------------------------------------------------------------------

// How the numbers of a text are written.
struct DamageFormats {
    const char* single;
    const char* one;  // for a value of exactly 1
    const char* range;
};
inline constexpr DamageFormats kAmountFormats{"DamageSingleFormat", "DamageSingleFormat", "DamageRangeFormat"};
inline constexpr DamageFormats kTimeFormats{"DamageFixedSingleFormatTime", "DamageFixedSingleFormatSecond",
                                            "DamageFixedRangeFormatTime"};

class DamageAttributeAbs : public DamageAttribute {
public:
    explicit DamageAttributeAbs(const DamageRow& row, const DamageFormats& formats = kAmountFormats)
        : DamageAttribute(row), m_formats(&formats) {}

    bool LoadFromTable(const LoadTable& record) override;
    void ScaleAttribute(float percent) override;
    bool MergeDamage(const DamageAttribute& other) override;
    const LevelRanges& GetValueV() const override { return m_values; }
    void GetCostInfo(CostInfo_DamageAttributes&) const override;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;
    std::string GetTag(CombatAttributeType converted) const override;

protected:
    bool HasLevelValues() const override { return !m_values.IsEmpty(); }

    // Returns false if the chance roll failed; the value is then not drawn.
    bool Roll(CombatAttributeAccumulator&, unsigned level, bool force, float scale, DamageValues& rolled) const;
    virtual void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const;
    float GetAverageDamage() const;

    JitteredLists GetJitteredLists() override { return {&m_values.GetNumbers()}; }
    std::wstring GetText(unsigned level, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;
    // The part of the line after the chance, used for both the current and the next level.
    virtual std::wstring Describe(const ValueRange& damage, bool modified) const;
    virtual std::wstring DescribeNext(const ValueRange& damage, bool modified) const {
        return Describe(damage, modified);
    }

    LevelRanges m_values;

private:
    const DamageFormats* m_formats;
};
using DamageAttributeAbsBonus = DamageAttributeAbs;

class DamageAttributeAbsBonusElemental : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

// Part of a weapon's base damage. It isn't jittered.
class DamageAttributeAbsBase : public DamageAttributeAbs {
public:
    using DamageAttributeAbs::DamageAttributeAbs;
    void GetCostInfo(CostInfo_DamageAttributes&) const override;

protected:
    JitteredLists GetJitteredLists() override { return {}; }
    bool IsBaseDamage() const override { return true; }
};

class DamageAttributeAbsBaseElemental : public DamageAttributeAbsBase {
public:
    using DamageAttributeAbsBase::DamageAttributeAbsBase;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

// Crowd control; the value is the duration in seconds.
class DamageAttributeReflex : public DamageAttributeAbsBonus {
public:
    explicit DamageAttributeReflex(const DamageRow& row, const DamageFormats& formats = kTimeFormats)
        : DamageAttributeAbsBonus(row, formats) {}
    void ScaleAttribute(float) override {}

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

// An effect on the defender's behaviour; the value is the duration in seconds.
class DamageAttributeInfluence : public DamageAttributeAbsBonus {
public:
    explicit DamageAttributeInfluence(const DamageRow& row, const DamageFormats& formats = kTimeFormats)
        : DamageAttributeAbsBonus(row, formats) {}
    void ScaleAttribute(float) override {}

protected:
    template <class Effect>
    void AddEffect(CombatAttributeAccumulator&, unsigned level, bool force) const;  // never scaled
};

class DamageAttributeInfluenceHidden : public DamageAttributeInfluence {
public:
    using DamageAttributeInfluence::DamageAttributeInfluence;
    void CreateText(TextList&, TextList&, unsigned, bool, bool) const override {}
    void CreateNextText(TextList&, TextList&, unsigned, unsigned, bool) const override {}
    void CreateRangeText(const DamageAttribute&, TextList&, TextList&, unsigned) const override {}
};

// --- Damage over time ------------------------------------------------------------------------------------------------

class DamageAttributeDur : public DamageAttribute {
public:
    explicit DamageAttributeDur(const DamageRow& row) : DamageAttribute(row) {}

    bool LoadFromTable(const LoadTable& record) override;
    void ScaleAttribute(float percent) override;
    bool MergeDamage(const DamageAttribute& other) override;
    const LevelRanges& GetValueV() const override { return m_values; }
    const LevelRanges& GetDurationV() const override { return m_durations; }
    void GetCostInfo(CostInfo_DamageAttributes&) const override;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;

protected:
    bool HasLevelValues() const override { return !m_values.IsEmpty() && !m_durations.IsEmpty(); }
    virtual void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled, float duration) const;

    JitteredLists GetJitteredLists() override { return {&m_values.GetNumbers()}; }
    std::wstring GetText(unsigned level, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;
    virtual std::wstring Describe(const ValueRange& damage, const ValueRange& duration) const;
    virtual std::wstring GetAmountText(const ValueRange& damage, const ValueRange& duration) const;  // the total

    LevelRanges m_values;
    LevelRanges m_durations;  // seconds
};
using DamageAttributeDurBase = DamageAttributeDur;
using DamageAttributeDurBonus = DamageAttributeDur;

class DamageAttributeDurBaseElemental : public DamageAttributeDurBase {
public:
    using DamageAttributeDurBase::DamageAttributeDurBase;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled, float duration) const override;
};
using DamageAttributeDurBonusElemental = DamageAttributeDurBaseElemental;

// An attribute whose texts show the record's values even when modified values are asked for.
template <class Base>
class DamageAttributeShownUnmodified : public Base {
public:
    using Base::Base;

protected:
    std::wstring GetText(unsigned level, bool) const override { return Base::GetText(level, /*modified=*/false); }
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool) const override {
        return Base::GetNextText(level, nextLevel, /*modified=*/false);
    }
};

// A slow, a fumble, a reduction: the value holds for the whole duration.
class DamageAttributeDurFixed : public DamageAttributeShownUnmodified<DamageAttributeDur> {
public:
    using DamageAttributeShownUnmodified::DamageAttributeShownUnmodified;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled, float duration) const override;
    std::wstring Describe(const ValueRange& value, const ValueRange& duration) const override;
    std::wstring GetAmountText(const ValueRange& value, const ValueRange& duration) const override;
};

// --- Modifiers, in percent -------------------------------------------------------------------------------------------

class DamageAttributeAbsMod : public DamageAttribute {
public:
    explicit DamageAttributeAbsMod(const DamageRow& row) : DamageAttribute(row) {}

    bool LoadFromTable(const LoadTable& record) override;
    void ScaleAttribute(float percent) override;
    bool MergeDamage(const DamageAttribute& other) override;
    const std::vector<float>& GetValueModifier() const override { return m_modifiers; }
    void GetCostInfo(CostInfo_DamageAttributes&) const override;
    void AddModifierToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;

protected:
    bool HasLevelValues() const override { return !m_modifiers.empty(); }
    virtual void AddModifier(CombatAttributeAccumulator&, float percent) const;

    JitteredLists GetJitteredLists() override { return {&m_modifiers}; }
    std::wstring GetText(unsigned level, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;

private:
    std::vector<float> m_modifiers;
};
using DamageAttributeAbsModBase = DamageAttributeAbsMod;
using DamageAttributeAbsModBonus = DamageAttributeAbsMod;

// Modifies a damage over time and its duration.
class DamageAttributeDurMod : public DamageAttribute {
public:
    explicit DamageAttributeDurMod(const DamageRow& row) : DamageAttribute(row) {}

    bool LoadFromTable(const LoadTable& record) override;
    void ScaleAttribute(float percent) override;
    bool MergeDamage(const DamageAttribute& other) override;
    const std::vector<float>& GetValueModifier() const override { return m_modifiers; }
    const std::vector<float>& GetDurationModifier() const override { return m_durationModifiers; }
    void GetCostInfo(CostInfo_DamageAttributes&) const override;
    void AddModifierToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;

protected:
    bool HasLevelValues() const override { return !m_modifiers.empty() || !m_durationModifiers.empty(); }
    JitteredLists GetJitteredLists() override { return {&m_modifiers, &m_durationModifiers}; }
    std::wstring GetText(unsigned level, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;

private:
    std::wstring Describe(float percent, float durationPercent) const;

    std::vector<float> m_modifiers;
    std::vector<float> m_durationModifiers;
};
using DamageAttributeDurModBase = DamageAttributeDurMod;
using DamageAttributeDurModBonus = DamageAttributeDurMod;

}  // namespace GAME
