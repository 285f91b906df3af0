#pragma once

#include "game/attributes/damage/DamageAttributeStore.h"

namespace GAME {

// What an item, a skill or an attribute pack strikes back with. A damage store in all but its keys and its classes.
class RetaliationAttributeStore : public DamageAttributeStore {
public:
    // The chance of the group. Prefix, suffix and modifier may be null.
    void SetGlobalChance(const LoadTable& own, const LoadTable* prefix = nullptr, const LoadTable* suffix = nullptr,
                         const LoadTable* modifier = nullptr);

    // What modified texts show: how the main player would strike back with the skill. Next level 0: this level.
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

// The least and the most that an affix can roll. From one record both have the same classes at the same places.
class RetaliationAttributeStore_Min : public RetaliationAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};
class RetaliationAttributeStore_Max : public RetaliationAttributeStore {
public:
    virtual void Load(const LoadTable& affix);
};

}  // namespace GAME
