#pragma once

#include <memory>
#include <vector>

#include "game/attributes/defense/DefenseAttribute.h"

namespace GAME {

// The defences that one record or item gives, in loading order: that of tooltip lines, and that in which their chances
// draw in an attack. The kinds differ in which records and classes they read, and in how their values are jittered. A
// store belongs to whatever it was loaded for.
class DefenseAttributeStore {
public:
    using AttributeList = std::vector<std::unique_ptr<DefenseAttribute>>;
    using TextList = DefenseAttribute::TextList;

    DefenseAttributeStore() = default;
    virtual ~DefenseAttributeStore() = default;
    DefenseAttributeStore(const DefenseAttributeStore&) = delete;
    DefenseAttributeStore& operator=(const DefenseAttributeStore&) = delete;

    virtual void CreateText(TextList& first, TextList& second, unsigned level, bool changesOnly) const;
    virtual void CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel) const;
    virtual void AddAttribute(std::unique_ptr<DefenseAttribute>);  // null is ignored
    virtual void AddToAccumulator(CombatAttributeAccumulator&, unsigned level) const;
    virtual void ScaleAttributes(float percent);
    void GetCostInfo(CostInfo_DefenseAttributes&) const;
    void SetCombatRegion(CombatAttributeRegion) const;  // which armour covers
    void Clear() { m_attributes.clear(); }

    // Leaves the other store empty. What it has goes into attributes of the same class, or else to the end.
    void MergeStore(DefenseAttributeStore& other);

    // Lent by the owner while it loads. Without one nothing is jittered at random.
    void SetRandomGen(RandomUniform* generator) { m_generator = generator; }
    RandomUniform* GetRandomGen() const { return m_generator; }

    const AttributeList& GetAttributes() const { return m_attributes; }

private:
    AttributeList m_attributes;
    RandomUniform* m_generator = nullptr;
};

// An item's own record and those of its affixes, which may be null.
class DefenseAttributeStore_Equipment : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix,
                      const LoadTable* modifier, bool isArmor, CombatAttributeRegion region);
};

class DefenseAttributeStore_Skill : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& record, float jitterPercent);
};

// The resistances that a character has by nature, of a fixed set of kinds; what the record doesn't name is 0.
class DefenseAttributeStore_Character : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& record);
};

// The least and the most that an affix can roll. From one record both have the same classes at the same places.
class DefenseAttributeStore_Min : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};
class DefenseAttributeStore_Max : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};

}  // namespace GAME
