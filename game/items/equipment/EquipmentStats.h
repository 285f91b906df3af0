#pragma once

#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/items/equipment/ItemCosts.h"
#include "game/skills/SkillAttributes.h"

namespace GAME {

struct EquipmentKind;

inline constexpr unsigned kItemLevel = 1;  // an item's attributes have only one level

// The attributes that a piece of equipment has rolled from its own record and from those of its affixes, and their
// worth.
struct EquipmentStats {
    CharAttributeStore_Equipment character;
    CharAttributeStore_EquipmentPenaltyReduction penaltyReduction;
    SkillAttributeStore_Equipment skills;
    DamageAttributeStore_Equipment damage;
    RetaliationAttributeStore_Equipment retaliation;
    DefenseAttributeStore_Equipment defense;
    ConversionAttributeStore_Equipment conversion;
    ItemCosts costs;

    void SetRandomGen(RandomUniform* generator);  // used only while loading

    // All attribute stores draw from one generator, so saved items depend on the order in which the stores load.
    void Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix, const LoadTable* modifier,
              const EquipmentKind& kind);
    void UpdateCosts(const CostInfo_SkillAugments& augments);
};

}  // namespace GAME
