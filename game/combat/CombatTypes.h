#pragma once

// The numbered kinds of the combat system. Records, peers and saves know them by these numbers.

namespace GAME {

// The type of a damage, a defence or a slow. The names of classes and records and the texts of the combat log differ in
// places: poison is logged as acid, life as vitality.
enum class CombatAttributeType : int {
    Unknown = 0,
    PhysicalPierce = 1,  // a weapon's damage, before it is split
    Physical = 2,
    PierceRatio = 3,
    Pierce = 4,
    Cold = 5,
    Fire = 6,
    Poison = 7,
    Lightning = 8,
    Life = 9,
    Chaos = 10,
    Aether = 11,
    ManaBurn = 12,
    Disruption = 13,
    PercentCurrentLife = 14,
    Bleeding = 15,
    TotalSpeed = 16,
    AttackSpeed = 17,
    SpellCastSpeed = 18,
    RunSpeed = 19,
    LifeLeach = 20,
    ManaLeach = 21,
    OffensiveAbility = 22,
    DefensiveAbility = 23,
    OffensiveReduction = 24,
    DefensiveReduction = 25,
    Fumble = 26,
    ProjectileFumble = 27,
    TotalDamageReductionPercent = 28,
    TotalDamageReductionAbsolute = 29,
    PhysicalDamageReductionPercent = 30,
    ElementalDamageReductionPercent = 31,
    TotalResistanceReductionPercent = 32,
    TotalResistanceReductionAbsolute = 33,
    PhysicalResistanceReductionPercent = 34,
    PhysicalResistanceReductionAbsolute = 35,
    ElementalResistanceReductionPercent = 36,
    ElementalResistanceReductionAbsolute = 37,
    AbsorptionProtection = 38,  // armour
    Absorption = 39,
    Protection = 40,
    ArmorRating = 41,
    Stun = 42,
    Sleep = 43,
    Trap = 44,
    Freeze = 45,
    Petrify = 46,
    Immobilize = 47,
    Knockdown = 48,
    TakeHit = 49,
    Taunt = 50,
    Convert = 51,
    Fear = 52,
    Confusion = 53,
    BlockModifier = 54,
    BlockAmountModifier = 55,
    Reflect = 56,
    ElementalGroup = 57,  // cold, fire and lightning together
    TotalDamageModifier = 58,
    CritDamageModifier = 59,
    DamageMultiplier = 60,
    ManaBurnRatio = 61,
    PercentReflectionResistance = 62,
    All = 63,  // for a cap that applies to every resistance
};
constexpr int kNumCombatAttributeTypes = 64;

constexpr bool IsElemental(CombatAttributeType type) {
    return type == CombatAttributeType::Cold || type == CombatAttributeType::Fire ||
           type == CombatAttributeType::Lightning;
}
constexpr bool IsCrowdControl(CombatAttributeType type) {
    return type >= CombatAttributeType::Stun && type <= CombatAttributeType::TakeHit;
}

// Whether a combat attribute acts instantly or over time.
enum class CombatDamageType : int { None = 0, Absolute = 1, OverTime = 2 };

// Where an attack lands; armour protects the region it covers.
enum class CombatAttributeRegion : int {
    FullyProtected = 0,
    Unprotected = 1,
    Head = 2,
    Chest = 3,
    Arms = 4,
    Legs = 5,
    Feet = 6,
    Waist = 7,
    Shoulders = 8,
};

enum class ParametersCombatStyle : int {
    Direct = 0,  // a spell: only the chance to hit applies
    Melee = 1,
    Ranged = 2,
    Retaliation = 3,
    Debuff = 4,  // the defender isn't notified of an attack
    DebuffHit = 5,
    Reflection = 6,
};

enum class CombatManager_State : int { NotInCombat = 0, InCombat = 1 };

// What a percentage adds to a value: a positive one raises a negative value towards zero.
constexpr float GetIncrement(float value, float percent) { return (value < 0 ? -value : value) * percent / 100; }

// What debuffs on a character take from its damages, or from its resistances.
struct ReductionInfo {
    float totalAbsolute = 0;
    float totalPercent = 0;
    float physicalAbsolute = 0;
    float physicalPercent = 0;
    float elementalAbsolute = 0;
    float elementalPercent = 0;

    // The larger of the reduction for all types and the reduction for this type.
    float GetAbsolute(CombatAttributeType type) const;
    float GetPercent(CombatAttributeType type) const;
};

// Texts of the combat log. The line of a style is complete, with its indent and line end.
const char* GetCombatAttributeTypeName(CombatAttributeType type);
const char* GetCombatRegionName(CombatAttributeRegion region);
const char* GetCombatStyleLine(ParametersCombatStyle style);

}  // namespace GAME
