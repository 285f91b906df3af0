#pragma once

#include "game/attributes/damage/DamageAttribute.h"

// Damage attributes that take part in an attack in a way of their own.

namespace GAME {

class CombatAttributeInfluenceDamage_Convert;
class CombatAttributeInfluenceDamage_Fear;

// A share of the defender's current life. Scaling an attack doesn't make it more.
class DamageAttributePercentLife : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;
};

// One effect on the defender's mind, for as long as the record says, whatever the scale.
template <class Effect>
class DamageAttributeInfluenceBy : public DamageAttributeInfluence {
public:
    using DamageAttributeInfluence::DamageAttributeInfluence;
    void AddDamageToAccumulator(CombatAttributeAccumulator&, unsigned level, bool force, float scale) const override;
};
using DamageAttributeConvert = DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Convert>;
using DamageAttributeFear = DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Fear>;

}  // namespace GAME
