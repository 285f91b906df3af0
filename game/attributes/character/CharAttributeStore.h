#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/attributes/character/CharAttribute.h"

namespace GAME {

// The statistics of one record or item, in loading order, which is also the order of tooltip lines. The subclasses
// differ in which records and classes they read, and in how they jitter. A store is owned by the object that it was
// loaded for.
class CharAttributeStore {
public:
    using AttributeList = std::vector<std::unique_ptr<CharAttribute>>;
    using TextList = CharAttribute::TextList;

    void CreateText(TextList& first, TextList& second, unsigned level, bool changesOnly) const;
    void CreateNextText(TextList& first, TextList& second, unsigned level, unsigned nextLevel) const;
    void AddToStore(std::unique_ptr<CharAttribute> attribute) { m_attributes.push_back(std::move(attribute)); }
    void AddToAccumulator(CharAttributeAccumulator&, unsigned level) const;
    void ScaleAttributes(float percent);
    void GetCostInfo(CostInfo_CharacterAttributes&) const;
    void Clear() { m_attributes.clear(); }

    // Merges the other store's attributes into those of the same class, appends the rest, and leaves it empty.
    void MergeStore(CharAttributeStore& other);

    // Lent by the owner while it loads. Without one nothing is jittered.
    void SetRandomGen(RandomUniform* generator) { m_generator = generator; }
    RandomUniform* GetRandomGen() const { return m_generator; }

    const AttributeList& GetAttributes() const { return m_attributes; }
    unsigned CalculateAllocatedMemory() const;  // bytes

protected:
    CharAttribute* Find(CharAttributeType type) const;  // the first of that type, or null

private:
    AttributeList m_attributes;
    RandomUniform* m_generator = nullptr;
};

// A character's own record. Its bio keeps two of them: one stays as the record has it, one grows with the character.
class CharAttributeStore_Bio : public CharAttributeStore {
public:
    void Load(const LoadTable& record);
    void SetBaseValue(CharAttributeType type, float value) { Change(type, &CharAttribute::SetBaseValue, value); }
    void MoveBaseValue(CharAttributeType type, float value) { Change(type, &CharAttribute::MoveBaseValue, value); }
    float GetBaseValue(CharAttributeType type) const;  // of the first level, or 0

private:
    void Change(CharAttributeType type, void (CharAttribute::*change)(float), float value);
};

// An item's own record and those of its affixes, which may be null.
class CharAttributeStore_Equipment : public CharAttributeStore {
public:
    void Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix, const LoadTable* modifier,
              bool isArmor);
};

// An item's reduction of the mana that skills reserve.
class CharAttributeStore_EquipmentPenaltyReduction : public CharAttributeStore {
public:
    void Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix, const LoadTable* modifier,
              bool isArmor);
};

class CharAttributeStore_Skill : public CharAttributeStore {
public:
    void Load(const LoadTable& record, float jitterPercent);
};

// The mana that a skill reserves while it is in effect.
class CharAttributeStore_SkillPenalty : public CharAttributeStore {
public:
    void Load(const LoadTable& record);
};

class CharAttributeStore_SkillPenaltyReduction : public CharAttributeStore {
public:
    void Load(const LoadTable& record);
};

// The _Min and _Max stores hold the lowest and highest values that an affix can roll. Loaded from one record, both have
// the same classes at the same indices.
class CharAttributeStore_Min : public CharAttributeStore {
public:
    void Load(const LoadTable& affix);
};
class CharAttributeStore_Max : public CharAttributeStore {
public:
    void Load(const LoadTable& affix);
};

}  // namespace GAME
