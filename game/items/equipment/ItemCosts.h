#pragma once

#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/attributes/damage/DamageAttribute.h"
#include "game/attributes/defense/DefenseAttribute.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/skills/SkillAttributes.h"

namespace GAME {

struct CostInfo_RetaliationAttributes : CostInfo_DamageAttributes {};

struct CostInfo_ShieldAttributes {
    float blockChance = 0;  // percent
    float blockDefense = 0;
    float blockAbsorption = 0;    // percent
    float blockRecoveryTime = 0;  // seconds
};

// How much everything that a piece of equipment has rolled is worth. Its price and its requirements are worked out from
// these sums, by formulas of the item-cost record.
struct ItemCosts {
    CostInfo_CharacterAttributes character;
    CostInfo_SkillAttributes skills;
    CostInfo_DefenseAttributes defense;
    CostInfo_DamageAttributes damage;
    CostInfo_RetaliationAttributes retaliation;
    CostInfo_ConversionAttributes conversion;
    CostInfo_SkillAugments augments;
    CostInfo_ShieldAttributes shield;  // from the record; not rolled

    float GetCount() const;  // the number of rolled attributes, without conversions
    bool ResolveEquationVariable(const char* name, float& value) const;
    void Dump() const;  // to the log, without conversions
    void DumpConversion() const;
};

}  // namespace GAME
