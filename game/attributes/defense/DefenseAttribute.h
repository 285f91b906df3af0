#pragma once

#include <memory>
#include <string>
#include <vector>

// The defensive attributes of items, skills and characters: resistances and their modifiers, duration reductions,
// resistance caps, block, reflection and armour.

namespace GAME {

class CombatAttributeAccumulator;
class DefenseAttributeStore;
class LoadTable;
class RandomUniform;
enum class CombatAttributeRegion : int;
enum class CombatAttributeType : int;
struct DefenseAttributeRow;

// How much the defences of an item are worth, for the formulas of its price and its requirements.
struct CostInfo_DefenseAttributes {
    float armor = 0;
    float base = 0;
    float baseDuration = 0;
    float mod = 0;
    float modDuration = 0;
    int count = 0;  // of all contributions to the sums

    void Add(float CostInfo_DefenseAttributes::*sum, float worth);  // ignores a worth of 0
};

// One defence, with per-level values. A loader makes it from a record, and a `DefenseAttributeStore` owns it.
class DefenseAttribute {
public:
    using TextList = std::vector<std::wstring>;

    virtual ~DefenseAttribute() = default;

    // Returns false if the record lacks this attribute. With `keepEmpty`, the attribute then has the value 0.
    virtual bool LoadFromTable(const LoadTable& record, bool keepEmpty) = 0;
    // An attribute without per-level values is discarded. That includes armour, which the stores add themselves.
    static void AddToStore(std::unique_ptr<DefenseAttribute>, DefenseAttributeStore&);

    CombatAttributeType GetType() const;
    bool IsOfSameClass(const DefenseAttribute& other) const { return m_row == other.m_row; }
    virtual float GetChance(unsigned /*level*/) const { return 0; }  // percent; 0: always
    virtual const std::vector<float>& GetValueV() const;

    // Armour writes to both lists, everything else to the second.
    virtual void CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const = 0;
    virtual void CreateNextText(unsigned level, unsigned nextLevel, TextList& first, TextList& second) const = 0;
    virtual void CreateRangeText(const DefenseAttribute& maximum, unsigned level, TextList& first,
                                 TextList& second) const = 0;

    // Adds the attribute to the defences of a character under attack. `force` skips the chance roll.
    virtual void AddToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force) const = 0;
    virtual void GetCostInfo(CostInfo_DefenseAttributes&) const = 0;

    virtual void ScaleAttribute(float percent) = 0;
    virtual void AddJitter(float percent, RandomUniform* generator) = 0;
    virtual void MinJitter(float percent) = 0;
    virtual void MaxJitter(float percent) = 0;

    // Merges in an attribute of the same type and chance that has a single value. Returns whether it did.
    virtual bool MergeDefense(const DefenseAttribute& /*other*/) { return false; }
    virtual void SetRegion(CombatAttributeRegion) {}  // the body region that armour covers

protected:
    explicit DefenseAttribute(const DefenseAttributeRow& row) : m_row(&row) {}
    DefenseAttribute(const DefenseAttribute&) = default;

    const DefenseAttributeRow* m_row;
};

// Base of every defence but armour: one value per level, with a chance. The families differ in what they add to the
// defences, and the classes of a family in their rows; both are in DefenseRows.h.
class DefenseAttribute_Typical : public DefenseAttribute {
public:
    bool LoadFromTable(const LoadTable& record, bool keepEmpty) override;
    float GetChance(unsigned level) const override;
    const std::vector<float>& GetValueV() const override { return m_values; }

    void CreateText(unsigned level, TextList& first, TextList& second, bool changesOnly) const override;
    void CreateNextText(unsigned level, unsigned nextLevel, TextList& first, TextList& second) const override;
    void CreateRangeText(const DefenseAttribute& maximum, unsigned level, TextList& first,
                         TextList& second) const override;

    void AddToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force) const override;

    void ScaleAttribute(float percent) override;
    void AddJitter(float percent, RandomUniform* generator) override;
    void MinJitter(float percent) override;
    void MaxJitter(float percent) override;
    bool MergeDefense(const DefenseAttribute& other) override;

protected:
    using DefenseAttribute::DefenseAttribute;

    float GetValue(unsigned level) const;
    float GetWeight() const;  // in the price of an item
    virtual std::string GetTextTag(float value) const;

    virtual void AddDefense(CombatAttributeAccumulator&, float value) const = 0;

private:
    bool HasText() const;
    std::wstring GetText(float chance, float value) const;

    std::vector<float> m_chances;  // percent
    std::vector<float> m_values;
};

}  // namespace GAME
