#include "game/skills/Skill.h"

namespace GAME {

void Skill::CollectLocalOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned) const {}
void Skill::CollectLocalOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned) const {}
bool Skill::CollectLocalWeaponDamage(float&, bool) const { return {}; }
void Skill::CollectLocalConversionAttributes(ConversionAttributeAccumulator&, bool) const {}
void Skill::CollectLocalRacialBonusDamage(const std::vector<std::string>&, RacialBonus_Damage&) const {}
void Skill::CollectLocalRetaliationModifierAttributes(CombatAttributeAccumulator&, unsigned) const {}
void Skill::CollectWeaponDamageFromModifiers(unsigned, float&) const {}
void Skill::CollectCombatParameters(const Character&, const Entity*, ParametersCombatStyle, unsigned, unsigned,
                                    ParametersCombat&, float, bool) {}
void Skill::CollectWeaponParameters(Character*, unsigned, unsigned, unsigned, CombatDisplayAccumulator&) const {}
void Skill::CollectWeaponDamage(float&, float&, float&, float&, unsigned) const {}
int Skill::StrikeTargets(Character&, const std::vector<unsigned>&, const Strike&, const OnHit&) { return 0; }

}  // namespace GAME
