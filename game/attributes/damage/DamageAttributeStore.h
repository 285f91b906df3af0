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

    // Lent and named by the owner before it loads. The order of draws decides what a saved item is.
    void SetRandomGen(RandomUniform* generator) { m_generator = generator; }
    RandomUniform* GetRandomGen() const { return m_generator; }
    void SetParent(unsigned objectId) { m_parentId = objectId; }  // whose the damage over time is
    unsigned GetParent() const { return m_parentId; }

    virtual void AddGlobalXorAttribute(std::unique_ptr<DamageAttribute>);  // one of these
    virtual void AddGlobalAndAttribute(std::unique_ptr<DamageAttribute>);  // all of these
    virtual void AddAttribute(std::unique_ptr<DamageAttribute>);           // by its own chance
    void Clear();                                                          // the chances of the group stay
    const AttributeList& GetAttributes() const { return m_attributes; }    // outside the group

    void MergePhysical();                          // into the first physical damage
    void MergeStore(DamageAttributeStore& other);  // takes all but the other's group
    virtual void ScaleAttributes(float percent);
    virtual void GetCostInfo(CostInfo_DamageAttributes&) const;

    virtual void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, float scale) const;
    virtual void AddModifierToAccumulator(CombatAttributeAccumulator&, unsigned level, float scale) const;

    // A weapon's base damage goes to the first list, all else to the second.
    virtual void CreateText(TextList& first, TextList& second, unsigned level, bool onlyIfChanged, bool modified) const;
    virtual void CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel,
                                bool modified) const;

    // Works out what modified texts show: what the main player would deal with the skill. Next level 0: this level.
    virtual void ProcessText(unsigned skillId, unsigned level, unsigned nextLevel) const;

protected:
    // The chance of the group: a list by level, or for an item what the last of its affixes says. The list of the first
    // load stays.
    void SetGlobalChance(RecordKey key, const LoadTable& base, const LoadTable* prefix = nullptr,
                         const LoadTable* suffix = nullptr, const LoadTable* modifier = nullptr);
    float GetGlobalChance(unsigned level) const;

    // The same with other modifiers: `modify` lets the skill and the player act on what the attributes deal.
    void ProcessText(unsigned skillId, unsigned level, unsigned nextLevel, void (*modify)(ShownAttack&)) const;

private:
    template <class Write>
    void WriteLines(TextList& first, TextList& second, float groupChance, Write write) const;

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

// The least and the most that an affix can roll.
class DamageAttributeStore_Min : public DamageAttributeStore {
public:
    virtual void Load(const LoadTable& record);
};
class DamageAttributeStore_Max : public DamageAttributeStore {
public:
    virtual void Load(const LoadTable& record);
};

}  // namespace GAME
