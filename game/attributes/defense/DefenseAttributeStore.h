#pragma once

#include <memory>
#include <vector>

#include "game/attributes/defense/DefenseAttribute.h"

namespace GAME {

// The defences of one record or item, in loading order, which is also the order of tooltip lines and of chance rolls in
// an attack. The subclasses differ in which records and classes they read, and in how they jitter. A store is owned by
// the object that it was loaded for.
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
    void SetCombatRegion(CombatAttributeRegion) const;  // the body region that armour covers
    void Clear() { m_attributes.clear(); }

    // Merges the other store's attributes into those of the same class, appends the rest, and leaves it empty.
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

// A character's innate resistances, for a fixed set of types; those missing from the record are 0.
class DefenseAttributeStore_Character : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& record);
};

// The _Min and _Max stores hold the lowest and highest values that an affix can roll. Loaded from one record, both have
// the same classes at the same indices.
class DefenseAttributeStore_Min : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};
class DefenseAttributeStore_Max : public DefenseAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};

}  // namespace GAME
