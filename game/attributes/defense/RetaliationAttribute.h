#pragma once

#include "game/attributes/damage/DamageClasses.h"

// What strikes back at whoever hits a character in melee. These are damage attributes with record keys and texts of
// their own, and what they deal never grows with the character: none of its damage formulas acts on it.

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

// It acts on leeched life too.
class RetaliationAttributeTotalMod : public DamageAttributeTotalMod {
public:
    using DamageAttributeTotalMod::DamageAttributeTotalMod;

protected:
    void AddModifier(CombatAttributeAccumulator&, float percent) const override;
};

}  // namespace GAME
