/*
 * Defines the methods that take an accumulator or a bonus to contribute to. Their bodies are
 * empty, so a total is the same before and after the call, and a caller can make the calls in any
 * order.
 */
#include "game/skills/SkillManager.h"

namespace GAME {

// Two overloads have this name and five parameters each. The place of the accumulator tells them
// apart: third here, second in the one further down, which ends in two bools.
void SkillManager::CollectAvailableOffensiveDamageAttributes(unsigned, unsigned, CombatAttributeAccumulator&, float,
                                                             bool) const {}
void SkillManager::CollectAvailableOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned) const {}
void SkillManager::GetCharAttributes(CharAttributeAccumulator&) const {}
void SkillManager::GetSkillAttributes(SkillAttributeAccumulator&) const {}
void SkillManager::GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float) const {}
void SkillManager::GetOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned) const {}
void SkillManager::GetRetaliationAttributes(CombatAttributeAccumulator&, unsigned) const {}
void SkillManager::GetDefenseAttributes(CombatAttributeAccumulator&) const {}
void SkillManager::GetConversionAttributes(ConversionAttributeAccumulator&) const {}
// The bonus is an in-out argument and isn't written, so it must be initialized before the call.
void SkillManager::ContributeRacialBonusDamage(const std::vector<std::string>&, RacialBonus_Damage&) const {}
void SkillManager::ContributeRacialBonusDefense(const std::vector<std::string>&, RacialBonus_Defense&) const {}
void SkillManager::CollectAvailableSkillAttributes(SkillAttributeAccumulator&) const {}
void SkillManager::CollectAvailableOffensiveDamageAttributes(unsigned, CombatAttributeAccumulator&, float, bool,
                                                             bool) const {}
void SkillManager::CollectAvailableRetaliationAttributes(CombatAttributeAccumulator&) const {}
void SkillManager::CollectAvailableConversionAttributes(ConversionAttributeAccumulator&) const {}

}  // namespace GAME
