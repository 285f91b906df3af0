#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class CombatAttributeAccumulator;
class DamageAttribute;
class LoadTable;
class RandomUniform;
class RecordKey;
struct CostInfo_DamageAttributes;
struct ShownAttack;

// The damage attributes of one item, skill, item set or pack. Most take part by their own chances. Others form a group
// with one chance for all of it: on one roll either every member takes part, or a single one that is picked by weight.
class DamageAttributeStore {
public:
    using AttributeList = std::vector<std::unique_ptr<DamageAttribute>>;
    using TextList = std::vector<std::wstring>;

    DamageAttributeStore();
    virtual ~DamageAttributeStore();
    DamageAttributeStore(const DamageAttributeStore&) = delete;
    DamageAttributeStore& operator=(const DamageAttributeStore&) = delete;

    // The owner sets the generator and the parent before loading. Saved items depend on the order of the draws.
    void SetRandomGen(RandomUniform* generator) { m_generator = generator; }
    RandomUniform* GetRandomGen() const { return m_generator; }
    void SetParent(unsigned objectId) { m_parentId = objectId; }  // the source of its damage over time
    unsigned GetParent() const { return m_parentId; }

    virtual void AddGlobalXorAttribute(std::unique_ptr<DamageAttribute>);  // one of this group applies
    virtual void AddGlobalAndAttribute(std::unique_ptr<DamageAttribute>);  // all of this group apply
    virtual void AddAttribute(std::unique_ptr<DamageAttribute>);           // applies by its own chance
    void Clear();                                                          // keeps the global chances
    const AttributeList& GetAttributes() const { return m_attributes; }    // those outside the global groups

    void MergePhysical();                          // merges physical damages into the first one
    void MergeStore(DamageAttributeStore& other);  // takes the other's attributes, except its global groups
    virtual void ScaleAttributes(float percent);
    virtual void GetCostInfo(CostInfo_DamageAttributes&) const;

    virtual void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, float scale) const;
    virtual void AddModifierToAccumulator(CombatAttributeAccumulator&, unsigned level, float scale) const;

    // A weapon's base damage goes to the first list, all else to the second.
    virtual void CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged, bool modified) const;
    virtual void CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel,
                                bool modified) const;

    // Computes the values for modified texts: what the main player would deal with the skill. A `nextLevel` of 0 means
    // the current level's text.
    virtual void ProcessText(unsigned skillId, unsigned level, unsigned nextLevel) const;

protected:
    // Loads the global group's chance: a per-level list from `base`, overridden for an item by the last affix that has
    // one. A list that is already loaded is kept.
    void SetGlobalChance(RecordKey key, const LoadTable& base, const LoadTable* prefix = nullptr,
                         const LoadTable* suffix = nullptr, const LoadTable* modifier = nullptr);
    float GetGlobalChance(unsigned level) const;

    // The same with other modifiers: `modify` lets the skill and the player act on what the attributes deal.
    void ProcessText(unsigned skillId, unsigned level, unsigned nextLevel, void (*modify)(ShownAttack&)) const;

private:
    void WriteLines(TextList& first, TextList& second, float groupChance, auto write) const;

    using Contribution = void (DamageAttribute::*)(CombatAttributeAccumulator&, unsigned level, bool force,
                                                   float scale) const;
    void Contribute(Contribution, CombatAttributeAccumulator&, unsigned level, float plainScale,
                    float groupScale) const;
    const DamageAttribute& PickOne(RandomUniform& generator, unsigned level) const;

    AttributeList m_oneOfGroup, m_allOfGroup, m_attributes;
    RandomUniform* m_generator = nullptr;
    std::vector<float> m_globalChances;  // percent
    float m_prefixChance = 0, m_suffixChance = 0, m_modifierChance = 0;
    unsigned m_parentId = 0;
};

// Prefix, suffix and modifier may be null.
class DamageAttributeStore_Equipment : public DamageAttributeStore {
public:
    virtual void Load(const LoadTable& base, const LoadTable* prefix, const LoadTable* suffix,
                      const LoadTable* modifier, bool isArmor);
};

class DamageAttributeStore_Skill : public DamageAttributeStore {
public:
    virtual void Load(const LoadTable& record, float jitter);
};

// The _Min and _Max stores hold the lowest and highest values that an affix can roll.
class DamageAttributeStore_Min : public DamageAttributeStore {
public:
    virtual void Load(const LoadTable& record);
};
class DamageAttributeStore_Max : public DamageAttributeStore {
public:
    virtual void Load(const LoadTable& record);
};

}  // namespace GAME
