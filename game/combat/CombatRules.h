#pragma once

#include <array>
#include <string>
#include <vector>

#include "game/combat/CombatTypes.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class LoadTable;

enum class CombatFormula : int {
    PhysicsStrength,
    PhysicalDamage,
    PhysicalDurationDamage,
    PhysicalDamagePercentage,
    PhysicalDamageBonus,
    PierceDamage,
    MagicalDamage,
    MagicalDurationDamage,
    DefenseAgainstGreaterDamage,  // damage above the protection
    DefenseAgainstSmallerDamage,  // damage up to the protection
    OffensiveAbility,
    DefensiveAbility,
    ProbabilityToHit,
    MeleeBlock,
    ProjectileBlock,
    ShieldAgainstGreaterDamage,  // damage above the block value
    ShieldAgainstSmallerDamage,
    NormalHit,
};
constexpr int kNumCombatFormulas = static_cast<int>(CombatFormula::NormalHit) + 1;

// The contents of a combat record: the chances of the body regions, the hit bands and the formulas. Shared by all
// characters that name the record.
struct CombatRules {
    struct RegionWeight {
        CombatAttributeRegion region;
        unsigned weight;
    };
    struct HitBand {
        float threshold = 0;
        float modifier = 0;
    };

    CombatRules() = default;
    explicit CombatRules(const LoadTable& record);

    const EquationAlgebra& GetFormula(CombatFormula formula) const { return formulas[static_cast<int>(formula)]; }

    std::vector<RegionWeight> regions;
    unsigned totalWeight = 0;
    std::array<EquationAlgebra, kNumCombatFormulas> formulas;  // empty where the record has none
    float physicsStrengthMin = 0, physicsStrengthMax = 0;
    std::array<HitBand, 6> hitBands;
    std::string criticalHitEffect, projectileCriticalHitEffect;  // records of effect packs
};

}  // namespace GAME
