// Chances, abilities and damages as the formulas of the combat record give them.

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Random.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/combat/CombatLog.h"
#include "game/combat/CombatManager.h"
#include "game/combat/CombatRules.h"

namespace GAME {

namespace {

// Also the smallest range CalculateDamageModifier rolls over and the smallest divisor in
// DesignerCalculateCriticalChance, which keeps the two on the same scale.
constexpr float kSureHit = 100;  // the chance to hit at which an attack can't miss

}  // namespace

// The names a formula may use. Most map to members that the const Designer methods fill just
// before Evaluate, so a formula naming a variable its method doesn't set reads whatever an earlier
// call left there. The lambdas read the character at the moment of evaluation instead. Since const
// calls write these shared members, one manager must not evaluate formulas on two threads at once.
const EquationVariables<CombatManager> CombatManager::s_variables{
    {"physicalDamageDV", &CombatManager::m_physicalDamageDV},
    {"pierceDamageDV", &CombatManager::m_pierceDamageDV},
    {"magicalDamageDV", &CombatManager::m_magicalDamageDV},
    {"sumProtectionDV", &CombatManager::m_sumProtectionDV},
    {"sumAbsorptionDV", &CombatManager::m_sumAbsorptionDV},
    {"bonusDV", &CombatManager::m_bonusDV},
    {"offensiveAbilityDV", &CombatManager::m_offensiveAbilityDV},
    {"offensiveAbilityModifierDV", &CombatManager::m_offensiveAbilityModifierDV},
    {"defensiveAbilityDV", &CombatManager::m_defensiveAbilityDV},
    {"defensiveAbilityModifierDV", &CombatManager::m_defensiveAbilityModifierDV},
    {"probabilityToHitDV", &CombatManager::m_probabilityToHitDV},
    {"blockChanceDV", &CombatManager::m_blockChanceDV},
    {"blockChanceModifierDV", &CombatManager::m_blockChanceModifierDV},
    {"shieldDefenseDV", &CombatManager::m_shieldDefenseDV},
    {"shieldAbsorptionDV", &CombatManager::m_shieldAbsorptionDV},
    {"damageDV", &CombatManager::m_damageDV},
    {"damage", &CombatManager::m_lastTotalDamage},
    {"strengthDV", [](const CombatManager& manager) { return manager.GetTotal(CharAttributeType::Strength); }},
    {"dexterityDV", [](const CombatManager& manager) { return manager.GetTotal(CharAttributeType::Dexterity); }},
    {"intelligenceDV", [](const CombatManager& manager) { return manager.GetTotal(CharAttributeType::Intelligence); }},
    {"characterLevelDV",
     [](const CombatManager& manager) { return static_cast<float>(manager.m_character->GetCharLevel()); }},
    {"maxLife", [](const CombatManager& manager) { return manager.m_character->GetLifeLimit(); }},
};

bool CombatManager::ResolveEquationVariable(const char* name, float& value) const {
    return s_variables.Resolve(*this, name, value);
}

// Returns `missing` if there is no formula or its result isn't finite.
float CombatManager::Evaluate(CombatFormula formula, float missing) const {
    const EquationAlgebra& equation = m_rules->GetFormula(formula);
    if (equation.IsEmpty()) return missing;
    const float value = equation.Evaluate(*this);
    // A division by zero or similar inside a formula thus ends in the fallback instead of
    // spreading infinity or NaN. Damage methods pass the damage itself, so it stays unchanged;
    // abilities and chances pass 0.
    return std::isfinite(value) ? value : missing;
}

float CombatManager::GetTotal(CharAttributeType type) const { return m_character->GetTotalCharAttribute(type); }

// --- Damage ----------------------------------------------------------------------------------------------------------

float CombatManager::DesignerCalculatePhysicalDamage(float damage) const {
    // The input must be stored before Evaluate, because the formula reads it by name. The duration
    // and percentage variants below share this member and differ only in the formula they pick.
    m_physicalDamageDV = damage;
    return Evaluate(CombatFormula::PhysicalDamage, damage);
}

float CombatManager::DesignerCalculatePhysicalDurationDamage(float damage) const {
    m_physicalDamageDV = damage;
    return Evaluate(CombatFormula::PhysicalDurationDamage, damage);
}

float CombatManager::DesignerCalculatePhysicalDamagePercentage(float damage) const {
    m_physicalDamageDV = damage;
    return Evaluate(CombatFormula::PhysicalDamagePercentage, damage);
}

// Takes no input of its own, so the formula has only the character's values and leftovers of
// earlier calls to work with. The fallback of 0 adds nothing.
float CombatManager::DesignerCalculatePhysicalDamageBonus() const {
    return Evaluate(CombatFormula::PhysicalDamageBonus, 0);
}

float CombatManager::DesignerCalculatePierceDamage(float damage) const {
    m_pierceDamageDV = damage;
    return Evaluate(CombatFormula::PierceDamage, damage);
}

float CombatManager::DesignerCalculateMagicalDamage(float damage) const {
    m_magicalDamageDV = damage;
    return Evaluate(CombatFormula::MagicalDamage, damage);
}

float CombatManager::DesignerCalculateMagicalDurationDamage(float damage) const {
    m_magicalDamageDV = damage;
    return Evaluate(CombatFormula::MagicalDurationDamage, damage);
}

// Reduces physical damage by armor. The absorption comes in as a total belonging to the whole
// protection and is turned into a share of it; the bonus then raises both. Protection 100,
// absorption 60 and bonus 0.25 give a protection of 125 and a share of 0.6 * 1.25 = 0.75.
float CombatManager::DesignerCalculatePhysicalDamageDefense(float damage, float protection, float absorption,
                                                            float bonus) const {
    // Also keeps the division by protection below from dividing by zero.
    if (protection <= 0) return damage;
    m_physicalDamageDV = damage;
    m_sumProtectionDV = (bonus + 1) * protection;
    m_sumAbsorptionDV = (bonus + 1) * (absorption / protection);
    LOG_COMBAT("    protection = %f\n", protection);
    LOG_COMBAT("    protectionAbsorption = %f\n", absorption);
    LOG_COMBAT("    absorption = %f\n", absorption / protection);
    LOG_COMBAT("    bonus = %f\n", bonus);
    LOG_COMBAT("    modified protection = %f\n", m_sumProtectionDV);
    LOG_COMBAT("    modified absorption = %f\n", m_sumAbsorptionDV);
    // The comparison uses the protection after the bonus, so the bonus can change which formula
    // applies: in the example above, 110 damage exceeds 100 but not 125. Equal values take the
    // formula for smaller damage.
    const CombatFormula formula = m_physicalDamageDV > m_sumProtectionDV ? CombatFormula::DefenseAgainstGreaterDamage
                                                                         : CombatFormula::DefenseAgainstSmallerDamage;
    // A formula that subtracts more than the damage would go below zero; the floor keeps the
    // defense from producing negative damage.
    return std::max(Evaluate(formula, damage), 0.0f);
}

// Works like the armor defense, but compares the damage with the plain block value and takes the
// absorption as given. Damage equal to the block value counts as smaller.
float CombatManager::DesignerCalculateShieldBlockDamageReduction(float damage, float blockValue,
                                                                 float absorption) const {
    m_damageDV = damage;
    m_shieldDefenseDV = blockValue;
    m_shieldAbsorptionDV = absorption;
    const bool isGreater = damage > blockValue;
    const CombatFormula formula =
        isGreater ? CombatFormula::ShieldAgainstGreaterDamage : CombatFormula::ShieldAgainstSmallerDamage;
    // Without a formula the damage passes unchanged, and the log shows no block reduction that
    // never took place.
    if (m_rules->GetFormula(formula).IsEmpty()) return damage;
    LOG_COMBAT("    Shield Block Reduction (Damage %s Block)\n", isGreater ? ">" : "<=");
    const float left = std::max(Evaluate(formula, damage), 0.0f);
    LOG_COMBAT("           Damage (%f) Result (%f)\n", damage, left);
    return left;
}

// --- Abilities and the chance to hit ---------------------------------------------------------------------------------

float CombatManager::DesignerCalculateOffensiveAbility(float bonus) const {
    // Shared with the defensive calculation, so each of the two sets it anew on every call.
    m_bonusDV = bonus;
    m_offensiveAbilityDV = GetTotal(CharAttributeType::OffensiveAbility);
    m_offensiveAbilityModifierDV = GetTotal(CharAttributeType::OffensiveAbilityModifier);
    // The contribution step runs on the formula's result even when that is the fallback of 0.
    return ContributeOffensiveAbility(Evaluate(CombatFormula::OffensiveAbility, 0));
}

float CombatManager::DesignerCalculateDefensiveAbility(float bonus) const {
    m_bonusDV = bonus;
    m_defensiveAbilityDV = GetTotal(CharAttributeType::DefensiveAbility);
    m_defensiveAbilityModifierDV = GetTotal(CharAttributeType::DefensiveAbilityModifier);
    return ContributeDefensiveAbility(Evaluate(CombatFormula::DefensiveAbility, 0));
}

// Reuses the two ability members with another meaning: the ability calculations store the raw
// attribute totals there, while here they hold the finished abilities of the two sides. The result
// is only returned; m_probabilityToHitDV is left for the methods that need it.
float CombatManager::DesignerCalculateProbabilityToHit(float offensiveAbility, float defensiveAbility) const {
    m_offensiveAbilityDV = offensiveAbility;
    m_defensiveAbilityDV = defensiveAbility;
    const float probabilityToHit = Evaluate(CombatFormula::ProbabilityToHit, 0);
    LOG_COMBAT("    PTH Offensive Ability %f\n", offensiveAbility);
    LOG_COMBAT("    PTH Defensive Ability %f\n", defensiveAbility);
    LOG_COMBAT("    PTH %f\n", probabilityToHit);
    return probabilityToHit;
}

// The share of the roll range in CalculateDamageModifier that lies above the second band's
// threshold without missing. With a threshold of 90, a chance to hit of 120 gives 30 / 120 = 0.25,
// 95 gives 5 / 100 = 0.05, and 80 would be negative and becomes 0. The rules must hold at least
// two bands.
float CombatManager::DesignerCalculateCriticalChance(float probabilityToHit) const {
    const float chance = (probabilityToHit - m_rules->hitBands[1].threshold) / std::max(probabilityToHit, kSureHit);
    return std::max(chance, 0.0f);
}

// Decides between a miss, a normal hit and a banded hit from one random value, expected between 0
// and 1. A miss returns 0 with band 0; a normal hit also reports band 0, so the band alone doesn't
// tell them apart.
float CombatManager::CalculateDamageModifier(float probabilityToHit, float random, unsigned& band) const {
    constexpr float kNormalHit = 0.75f;
    LOG_COMBAT("    PTH %f, Rand Value %f\n", probabilityToHit, random);
    band = 0;
    // The range is at least 100 and grows with the chance to hit. At 80, a random value of 0.9
    // rolls 90 and misses; at 120, a value of 0.5 rolls 60, and no roll can miss, but higher bands
    // come within reach.
    const float roll = std::max(kSureHit, probabilityToHit) * random;
    if (probabilityToHit < kSureHit) {
        LOG_COMBAT("    PTH Random Number %f\n", roll);
        if (roll > probabilityToHit) {
            LOG_COMBAT("    PTH Missed Hit\n");
            return 0;
        }
    }

    const auto& bands = m_rules->hitBands;
    // Tests the chance to hit, not the roll. Up to the first threshold the formula sets the
    // modifier; above it the band table does, even for a low roll.
    if (probabilityToHit <= bands[0].threshold) {
        m_probabilityToHitDV = probabilityToHit;
        const float modifier = Evaluate(CombatFormula::NormalHit, kNormalHit);
        LOG_COMBAT("    PTH Modifier Equation result %f\n", modifier);
        return modifier;
    }
    LOG_COMBAT("    PTH Random Number %f\n", roll);
    LOG_COMBAT("    PTH Uber Hit\n");
    // Searches from the highest band down for the first threshold below the roll, so the
    // thresholds must ascend. With 70, 90 and 105, a roll of 96 fails 105, passes 90 and ends at
    // band 1. Band 0 takes every roll that passes none of the others.
    for (band = static_cast<unsigned>(bands.size()) - 1; band > 0 && !(roll > bands[band].threshold);) --band;
    LOG_COMBAT("    PTH Modifier value %f\n", bands[band].modifier);
    return bands[band].modifier;
}

// --- Avoiding and blocking -------------------------------------------------------------------------------------------

bool CombatManager::CanIDodgeAttack(RandomUniform& generator) const {
    return Evades(CharAttributeType::DodgePercent, "Dodge", "miss", generator);
}

bool CombatManager::CanIDeflectProjectile(RandomUniform& generator) const {
    return Evades(CharAttributeType::DeflectProjectile, "Deflect Projectile", "deflection", generator);
}

bool CombatManager::Evades(CharAttributeType type, const char* kind, const char* outcome,
                           RandomUniform& generator) const {
    const float chance = GetTotal(type);
    // Returns before drawing, so a character without this chance leaves the generator's sequence
    // untouched. Adding a draw here would shift the later rolls made with the same generator.
    if (chance <= 0) return false;
    const float roll = generator.FGenerate(0, 100);
    // Strict, so a roll equal to the chance doesn't evade; RollBlock counts equality as success.
    const bool evades = chance > roll;
    if (evades) {
        LOG_COMBAT("    ^y%s Chance (%f) caused a %s\n", kind, chance, outcome);
    } else {
        LOG_COMBAT("    ^y%s Chance (%f) not met (%f)\n", kind, chance, roll);
    }
    return evades;
}

bool CombatManager::DesignerCalculateMeleeBlockChance(float chance, float modifiers, float probabilityToHit,
                                                      float& blockChance, RandomUniform& generator) const {
    // All three inputs are stored first, since RollBlock reads them from the members both in the
    // formula and in its log lines.
    m_probabilityToHitDV = probabilityToHit;
    m_blockChanceDV = chance;
    m_blockChanceModifierDV = modifiers;
    // The cap of 100 affects the chance handed back to the caller, not the outcome, since the roll
    // goes no higher than 100.
    return RollBlock(CombatFormula::MeleeBlock, "Melee", 100, blockChance, generator);
}

bool CombatManager::DesignerCalculateProjectileBlockChance(float chance, float modifiers, float probabilityToHit,
                                                           RandomUniform& generator) const {
    m_probabilityToHitDV = probabilityToHit;
    m_blockChanceDV = chance;
    m_blockChanceModifierDV = modifiers;
    float blockChance;
    // The largest float means no cap. The chance is received in a local only because RollBlock
    // needs a place for it; the caller learns just whether the block succeeded.
    return RollBlock(CombatFormula::ProjectileBlock, "Projectile", std::numeric_limits<float>::max(), blockChance,
                     generator);
}

bool CombatManager::RollBlock(CombatFormula formula, const char* kind, float maxChance, float& chance,
                              RandomUniform& generator) const {
    // Written even when the block then fails. A missing formula gives 0, which no roll from 1
    // upward can meet, while a chance of 100 always blocks.
    chance = std::min(Evaluate(formula, 0), maxChance);
    const float roll = generator.FGenerate(1, 100);
    const bool blocks = roll <= chance;
    LOG_COMBAT("    %s Block Chance %f\n", kind, m_blockChanceDV);
    LOG_COMBAT("    %s Block Chance Modifiers %f\n", kind, m_blockChanceModifierDV);
    LOG_COMBAT("    %s Block PTH %f\n", kind, m_probabilityToHitDV);
    LOG_COMBAT("    %s Block Chance %f, Random Chance (%f)\n", kind, chance, roll);
    LOG_COMBAT("    %s Block %s\n", kind, blocks ? "True" : "False");
    return blocks;
}

// --- Regions ---------------------------------------------------------------------------------------------------------

CombatAttributeRegion CombatManager::PickRegion(RandomUniform& generator) const {
    // Drawn before the check for weights, so the generator advances by one step whether or not the
    // rules have regions. The check itself prevents a modulo by zero.
    const unsigned state = generator.Next();
    if (m_rules->totalWeight == 0) return CombatAttributeRegion::FullyProtected;
    unsigned roll = state % m_rules->totalWeight;
    // Walks the weights like a line of segments, taking off each one passed. With weights 20, 30
    // and 50 and a state of 1245, the roll is 45: it isn't below 20, becomes 25, and is below 30,
    // so the second region is picked.
    for (const auto& [region, weight] : m_rules->regions) {
        if (roll < weight) return region;
        roll -= weight;
    }
    // Reached only if the listed weights add up to less than totalWeight.
    return CombatAttributeRegion::FullyProtected;
}

// Returns the raw weight, which is a percentage only if totalWeight is 100. A region that isn't
// listed gives 0, and for one listed twice only the first entry counts.
float CombatManager::GetRegionChance(CombatAttributeRegion region) const {
    const auto found = std::ranges::find(m_rules->regions, region, &CombatRules::RegionWeight::region);
    return found != m_rules->regions.end() ? static_cast<float>(found->weight) : 0;
}

}  // namespace GAME
