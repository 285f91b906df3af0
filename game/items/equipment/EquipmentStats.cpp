/*
 * Passes the random generator, the loading and the cost calculation on to each attribute store of
 * a piece of equipment. The generator must be set before Load, which rolls the values, and
 * UpdateCosts belongs after it.
 */
#include "game/items/equipment/EquipmentStats.h"

#include "game/items/equipment/ItemEquipment.h"

namespace GAME {

void EquipmentStats::SetRandomGen(RandomUniform* generator) {
    character.SetRandomGen(generator);
    penaltyReduction.SetRandomGen(generator);
    skills.SetRandomGen(generator);
    damage.SetRandomGen(generator);
    retaliation.SetRandomGen(generator);
    defense.SetRandomGen(generator);
    conversion.SetRandomGen(generator);
}

void EquipmentStats::Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix,
                          const LoadTable* modifier, const EquipmentKind& kind) {
    character.Load(item, prefix, suffix, modifier, kind.isArmor);
    penaltyReduction.Load(item, prefix, suffix, modifier, kind.isArmor);
    skills.Load(item, prefix, suffix, modifier, kind.isArmor);
    damage.Load(item, prefix, suffix, modifier, kind.isArmor);
    retaliation.Load(item, prefix, suffix, modifier, kind.isArmor);
    // Only the defence store needs the body region that the item protects.
    defense.Load(item, prefix, suffix, modifier, kind.isArmor, kind.protectionRegion);
    conversion.Load(item, prefix, suffix, modifier);
}

void EquipmentStats::UpdateCosts(const CostInfo_SkillAugments& augments) {
    // Starts from empty costs, so nothing is left over from an earlier call. The shield's cost is
    // carried over because no store here supplies it.
    costs = {.augments = augments, .shield = costs.shield};
    character.GetCostInfo(costs.character);
    // Goes into the character costs, as penalty reduction has no entry of its own.
    penaltyReduction.GetCostInfo(costs.character);
    skills.GetCostInfo(costs.skills);
    defense.GetCostInfo(costs.defense);
    damage.GetCostInfo(costs.damage);
    retaliation.GetCostInfo(costs.retaliation);
    conversion.GetCostInfo(costs.conversion);
}

}  // namespace GAME
