#pragma once

#include "game/attributes/damage/DamageClasses.h"

// Retaliation: the damage dealt back to a melee attacker. These are damage attributes with their own record keys and
// texts. The character's damage formulas don't apply to them.

namespace GAME {

class CombatAttributeAbsDamage;

inline constexpr DamageFormats kRetaliationTimeFormats{
    "RetaliationFixedSingleFormatTime", "RetaliationFixedSingleFormatSecond", "RetaliationFixedRangeFormatTime"};

// An effect that holds the attacker for some seconds.
template <class Base>
class RetaliationAttributeTimed : public Base {
public:
    explicit RetaliationAttributeTimed(const DamageRow& row) : Base(row, kRetaliationTimeFormats) {}
};
using RetaliationAttributeReflex = RetaliationAttributeTimed<DamageAttributeReflex>;
using RetaliationAttributeInfluence = RetaliationAttributeTimed<DamageAttributeInfluence>;
using RetaliationAttributeConvert =
    DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Convert, RetaliationAttributeInfluence>;
using RetaliationAttributeFear =
    DamageAttributeInfluenceBy<CombatAttributeInfluenceDamage_Fear, RetaliationAttributeInfluence>;

class RetaliationAttributePierce : public DamageAttributeAbsBonus {
public:
    using DamageAttributeAbsBonus::DamageAttributeAbsBonus;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled) const override;
};

using RetaliationAttributeElemental = DamageAttributeThirds<CombatAttributeAbsDamage>;

class RetaliationAttributeDurBonus : public DamageAttributeDurBonus {
public:
    using DamageAttributeDurBonus::DamageAttributeDurBonus;

protected:
    void AddDamage(CombatAttributeAccumulator&, const DamageValues& rolled, float duration) const override;
};

// Also modifies life leech.
class RetaliationAttributeTotalMod : public DamageAttributeTotalMod {
public:
    using DamageAttributeTotalMod::DamageAttributeTotalMod;

protected:
    void AddModifier(CombatAttributeAccumulator&, float percent) const override;
};

}  // namespace GAME
