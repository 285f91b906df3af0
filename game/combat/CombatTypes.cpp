/*
 * Gives the numbered combat kinds their log texts and picks the reduction that applies to a damage
 * type. The name lookups use the enum's number as an index, so the tables must follow the order of
 * the enums. The reduction getters read only the fields of their own `ReductionInfo` and change
 * nothing.
 */
#include "game/combat/CombatTypes.h"

#include <algorithm>
#include <array>

namespace GAME {

namespace {

// Serves both numbers outside the table and types inside it that have no text, such as
// `DamageMultiplier`.
constexpr const char* kUnknown = "Unknown";

// Indexed by CombatAttributeType.
constexpr std::array<const char*, kNumCombatAttributeTypes> kTypeNames = {
    kUnknown,
    "PhysicalPierce",
    "Physical",
    "PierceRatio",
    "Pierce",
    "Cold",
    "Fire",
    "Acid",
    "Lightning",
    "Vitality",
    "Chaos",
    "Aether",
    "ManaBurn",
    "Disruption",
    "PercentCurrentLife",
    "Bleeding",
    "TotalSpeed",
    "AttackSpeed",
    "SpellCastSpeed",
    "RunSpeed",
    "LifeLeech",
    "ManaLeech",
    "OffensiveAbility",
    "DefensiveAbility",
    "OffensiveReduction",
    "DefensiveReduction",
    "Fumble",
    "ProjectileFumble",
    "TotalDamageReductionPercent",
    "TotalDamageReductionAbsolute",
    "PhysicalDamageReductionPercent",
    "ElementalDamageReductionPercent",
    "TotalResistanceReductionPercent",
    "TotalResistanceReductionAbsolute",
    "PhysicalResistanceReductionPercent",
    "PhysicalResistanceReductionAbsolute",
    "ElementalResistanceReductionPercent",
    "ElementalResistanceReductionAbsolute",
    "AbsorptionProtection",
    "Absorption",
    "Protection",
    "ArmorRating",
    "Stun",
    "Sleep",
    "Trap",
    "Freeze",
    "Petrify",
    "Immobilize",
    "Knockdown",
    "TakeHit",
    "Taunt",
    "Convert",
    "Fear",
    "Confusion",
    "BlockModifier",
    "BlockAmountModifier",
    "Reflect",
    "ElementalGroup",
    "TotalDamageModifier",
    "CritDamageModifier",
    kUnknown,
    "ManaBurnRatio",
    kUnknown,
    kUnknown,
};

// Indexed by CombatAttributeRegion, with no gaps.
constexpr const char* kRegionNames[] = {
    "FullyProtected", "Unprotected", "Head", "Chest", "Arms", "Legs", "Feet", "Waist", "Shoulders",
};

}  // namespace

float ReductionInfo::GetAbsolute(CombatAttributeType type) const {
    // The two don't add up: a total of 10 and a physical reduction of 25 give 25 for Physical, not
    // 35, while Pierce gets 10.
    if (type == CombatAttributeType::Physical) return std::max(totalAbsolute, physicalAbsolute);
    if (IsElemental(type)) return std::max(totalAbsolute, elementalAbsolute);
    return totalAbsolute;
}

float ReductionInfo::GetPercent(CombatAttributeType type) const {
    if (type == CombatAttributeType::Physical) return std::max(totalPercent, physicalPercent);
    // Cold, Fire and Lightning share one value. With 20 percent for all types and 15 for the
    // elements, Fire gets 20.
    if (IsElemental(type)) return std::max(totalPercent, elementalPercent);
    return totalPercent;
}

const char* GetCombatAttributeTypeName(CombatAttributeType type) {
    // As unsigned, a negative number becomes a huge one (-1 turns into 4294967295), so a single
    // comparison rejects both ends.
    const auto index = static_cast<unsigned>(type);
    return index < kTypeNames.size() ? kTypeNames[index] : kUnknown;
}

const char* GetCombatRegionName(CombatAttributeRegion region) {
    const auto index = static_cast<unsigned>(region);
    return index < std::size(kRegionNames) ? kRegionNames[index] : "Unknown Region";
}

// Both debuff styles share a line, and Direct is logged through the default, as is any number
// outside the enum. The texts are literals, so the caller never frees them.
const char* GetCombatStyleLine(ParametersCombatStyle style) {
    switch (style) {
        case ParametersCombatStyle::Melee:
            return "    combatType = Melee Attack\n";
        case ParametersCombatStyle::Ranged:
            return "    combatType = Ranged Attack\n";
        case ParametersCombatStyle::Retaliation:
            return "    combatType = Retaliation Attack\n";
        case ParametersCombatStyle::Debuff:
        case ParametersCombatStyle::DebuffHit:
            return "    combatType = Debuff Attack\n";
        case ParametersCombatStyle::Reflection:
            return "    combatType = Reflection Attack\n";
        default:
            return "    combatType = Direct Attack\n";
    }
}

}  // namespace GAME
