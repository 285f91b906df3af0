#include "game/attributes/damage/DamageClasses.h"

#include "game/combat/CombatAttributeAccumulator.h"

namespace GAME {

void DamageAttributePercentLife::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level, bool force,
                                                        float scale) const {
    DamageValues rolled;
    if (!Roll(attack, level, force, 1, rolled)) return;
    attack.AddDamage(std::make_unique<CombatAttributeAbsDamage_PercentLife>(GetType(), rolled.value, rolled.min * scale,
                                                                            rolled.max * scale));
}

template <class Effect>
void DamageAttributeInfluenceBy<Effect>::AddDamageToAccumulator(CombatAttributeAccumulator& attack, unsigned level,
                                                                bool force, float) const {
    DamageValues rolled;
    if (Roll(attack, level, force, 1, rolled)) attack.AddDamage(std::make_unique<Effect>(GetType(), rolled.value));
}

template class DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Convert>;
template class DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Fear>;

}  // namespace GAME
