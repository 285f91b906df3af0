#pragma once

#include "game/attributes/damage/DamageAttributeStore.h"

namespace GAME {

// The retaliation attributes of an item, a skill or an attribute pack. It differs from a damage store only in its keys
// and classes.
class RetaliationAttributeStore : public DamageAttributeStore {
public:
    // The chance of the group. Prefix, suffix and modifier may be null.
    void SetGlobalChance(const LoadTable& own, const LoadTable* prefix = nullptr, const LoadTable* suffix = nullptr,
                         const LoadTable* modifier = nullptr);

    // Computes the values for modified texts: the main player's retaliation with the skill. A `nextLevel` of 0 means
    // the current level's text.
    void ProcessText(unsigned skillId, unsigned level, unsigned nextLevel) const override;
};

class RetaliationAttributeStore_Equipment : public RetaliationAttributeStore {
public:
    virtual void Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix,
                      const LoadTable* modifier, bool isArmor);
};

class RetaliationAttributeStore_Skill : public RetaliationAttributeStore {
public:
    virtual void Load(const LoadTable& record, float jitterPercent);
};

// The _Min and _Max stores hold the lowest and highest values that an affix can roll. Loaded from one record, both have
// the same classes at the same indices.
class RetaliationAttributeStore_Min : public RetaliationAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};
class RetaliationAttributeStore_Max : public RetaliationAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};

}  // namespace GAME
