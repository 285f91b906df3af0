#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/LoadTable.h"

// What items, affixes and skills add to the attacks of those who use them: damage at once and over time, effects on the
// defender, and what strengthens them. The retaliation attributes are built from the same families.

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

    void Add(float CostInfo_DamageAttributes::*sum, float worth);  // nothing, unless it is worth anything
};

// What tells one class of attributes from another. Everything that concerns all classes walks the tables of these rows,
// and an attribute refers to its own.
struct DamageRow {
    CombatAttributeType type;
    const char* displayTag;
    RecordKey chance, isGlobal, isExclusive;
    RecordKey value, valueMax;        // a modifier has no maximum
    RecordKey duration, durationMax;  // seconds; of a modifier percent
    const char* chanceTag = "tagChanceOf";
    const char* lengthenedTag = nullptr;  // names what only lasts longer

    // The keys of each family begin alike and end in their own way.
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
        // Where a family has no such value the key stays unfinished, as in no record.
        const auto key = [stem](std::string_view end) {
            char text[80] = {};  // the rows are made at compile time, so a longer key doesn't compile
            const char* textEnd = std::copy(end.begin(), end.end(), std::copy(stem.begin(), stem.end(), text));
            return RecordKey(std::string_view(text, textEnd));
        };
        return {type,       displayTag,    key(chance),   key("Global"),   key("XOR"),
                key(value), key(valueMax), key(duration), key(durationMax)};
    }
};

// From the least to the most.
struct ValueRange {
    float min = 0, max = 0;
    bool operator==(const ValueRange&) const = default;
};

// A range for each level. Levels past the end have those of the last one, level 0 has 0.
class LevelRanges {
public:
    // A level without a maximum has the last one given, but never less than its minimum.
    void Load(const LoadTable& record, RecordKey minima, RecordKey maxima);

    ValueRange Get(unsigned level, bool onlyIfChanged = false) const;  // 0 for what is the same a level below
    bool IsEmpty() const { return m_numbers.empty(); }
    bool HasOneLevel() const { return m_numbers.size() == 2; }
    bool operator==(const LevelRanges&) const = default;

    void AddFirst(const LevelRanges& other);
    void Scale(float percent);  // by as much as the minimum grows
    std::vector<float>& GetNumbers() { return m_numbers; }

private:
    ValueRange GetEntry(size_t index) const;

    std::vector<float> m_numbers;  // minimum and spread of each level in turn, as jitter draws for them
};

// One attribute: values a level, each with its chance in percent (0 or none: always). A loader makes it from a record,
// and a `DamageAttributeStore` owns it.
class DamageAttribute {
public:
    using TextList = std::vector<std::wstring>;

    virtual ~DamageAttribute() = default;

    CombatAttributeType GetType() const { return m_row->type; }
    const DamageRow& GetRow() const { return *m_row; }
    float GetChance(unsigned level) const;
    bool HasGlobalChance() const { return m_isGlobal; }  // its record counts it to the group of the store
    virtual bool JoinsGlobalGroup() const { return m_isGlobal; }

    // --- Loading ----------------------------------------------------------------------------------------------------
    virtual bool LoadFromTable(const LoadTable& record) = 0;  // false: the record has none
    // Into the list that the flags of its record ask for. One without values for its levels is added nowhere.
    static void AddToStore(std::unique_ptr<DamageAttribute>, DamageAttributeStore&, const LoadTable& record);
    void SetSource(unsigned objectId) { m_sourceId = objectId; }
    void AddJitter(float percent, RandomUniform* generator);
    void MinJitter(float percent);
    void MaxJitter(float percent);
    virtual void ScaleAttribute(float percent) = 0;

    // Takes in an attribute of the same type that has the same chance, if both have but one level. False: it didn't.
    virtual bool MergeDamage(const DamageAttribute&) { return false; }
    virtual bool IsOfSameClass(const DamageAttribute& other) const { return m_row == other.m_row; }
    virtual const LevelRanges& GetValueV() const;
    virtual const LevelRanges& GetDurationV() const;
    virtual const std::vector<float>& GetValueModifier() const;
    virtual const std::vector<float>& GetDurationModifier() const;
    virtual float GetPierceRatio(unsigned /*level*/) const { return 0; }  // percent
    virtual float GetDamageRatio(unsigned /*level*/) const { return 0; }

    virtual void GetCostInfo(CostInfo_DamageAttributes&) const = 0;

    // --- Combat: what it adds to an attack --------------------------------------------------------------------------
    // Forced, its own chance isn't asked: that of its group has been.
    virtual void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned /*level*/, bool /*force*/,
                                        float /*scale*/) const {}
    virtual void AddModifierToAccumulator(CombatAttributeAccumulator&, unsigned /*level*/, bool /*force*/,
                                          float /*scale*/) const {}

    // --- Texts ------------------------------------------------------------------------------------------------------
    // A weapon's base damage goes to the first list, all else to the second.
    virtual void CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged, bool modified) const;
    virtual void CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel,
                                bool modified) const;
    virtual void CreateRangeText(const DamageAttribute& maximum, TextList& first, TextList& second,
                                 unsigned level) const;

    // In a group that has a chance as a whole a line begins with an indent in place of its own chance.
    void SetHideChanceIndentLine(bool hide) { m_hidesChance = hide; }

    // What modified texts show: the values after all that modifies them, and the type that they are converted to.
    void SetModifiedMinMax(float min, float max) { m_modified = {min, max}; }
    void SetNextModifiedMinMax(float min, float max) { m_nextModified = {min, max}; }
    void SetModifiedType(CombatAttributeType type);
    virtual std::string GetTag(CombatAttributeType /*converted*/) const {
        return {};
    }  // of its line after a conversion

protected:
    explicit DamageAttribute(const DamageRow& row) : m_row(&row) {}

    void LoadChance(const LoadTable& record);
    void LoadGlobalFlag(const LoadTable& record);
    virtual bool HasLevelValues() const { return false; }
    bool CanMerge(const DamageAttribute& other) const;  // by type, chance and group

    // The lists that jitter changes, in the order of its draws. Null: no further one.
    using JitteredLists = std::array<std::vector<float>*, 2>;
    virtual JitteredLists GetJitteredLists() = 0;

    // One line each, empty when there is nothing to tell.
    virtual std::wstring GetText(unsigned level, bool onlyIfChanged, bool modified) const = 0;
    virtual std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const = 0;
    virtual std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const = 0;
    virtual bool IsBaseDamage() const { return false; }
    virtual float GetShownPierceRatio(unsigned level) const { return GetPierceRatio(level); }  // in a line of its own
    std::wstring GetPrefix(unsigned level) const;  // the indent or the chance
    std::string GetRangeTag() const;

    const DamageRow* m_row;
    std::vector<float> m_chances;
    ValueRange m_modified, m_nextModified;
    CombatAttributeType m_modifiedType{};  // 0: its own
    unsigned m_sourceId = 0;
    bool m_hidesChance = false;
    bool m_isGlobal = false;
};

// --- Damage at once --------------------------------------------------------------------------------------------------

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

    // False: its chance failed, and nothing was drawn for the value.
    bool Roll(CombatAttributeAccumulator&, unsigned level, bool force, float scale, DamageValues& rolled) const;
    virtual void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const;
    float GetAverageDamage() const;

    JitteredLists GetJitteredLists() override { return {&m_values.GetNumbers()}; }
    std::wstring GetText(unsigned level, bool onlyIfChanged, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;
    // What follows the chance, for a level and for the next one.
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

// A part of what a weapon deals by itself. It isn't jittered.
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

// Crowd control, for so many seconds.
class DamageAttributeReflex : public DamageAttributeAbsBonus {
public:
    explicit DamageAttributeReflex(const DamageRow& row, const DamageFormats& formats = kTimeFormats)
        : DamageAttributeAbsBonus(row, formats) {}
    void ScaleAttribute(float) override {}

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

// What changes how the defender behaves, for so many seconds.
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
    std::wstring GetText(unsigned level, bool onlyIfChanged, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;
    virtual std::wstring Describe(const ValueRange& damage, const ValueRange& duration) const;
    virtual std::wstring GetAmountText(const ValueRange& damage, const ValueRange& duration) const;  // its sum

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

// One whose texts show the values of its record, also where modified values are asked for.
template <class Base>
class DamageAttributeShownUnmodified : public Base {
public:
    using Base::Base;

protected:
    std::wstring GetText(unsigned level, bool onlyIfChanged, bool) const override {
        return Base::GetText(level, onlyIfChanged, /*modified=*/false);
    }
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
    std::wstring GetText(unsigned level, bool onlyIfChanged, bool modified) const override;
    std::wstring GetNextText(unsigned level, unsigned nextLevel, bool modified) const override;
    std::wstring GetRangeText(const DamageAttribute& maximum, unsigned level) const override;

private:
    std::vector<float> m_modifiers;
};
using DamageAttributeAbsModBase = DamageAttributeAbsMod;
using DamageAttributeAbsModBonus = DamageAttributeAbsMod;

// Of what acts over time, and of how long it does.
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
    std::wstring GetText(unsigned level, bool onlyIfChanged, bool modified) const override;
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
