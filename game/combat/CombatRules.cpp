/*
 * Fills the rules of one combat record in a single pass through the constructor: region weights,
 * formulas, strength limits, hit bands and the names of critical hit effects. Two constant tables
 * drive the reading, one pairing regions with record keys and one listing formula keys by
 * position. Checks for missing entries run beside the loading and tell the record's author what
 * the gap does in play.
 */
#include "game/combat/CombatRules.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/Formulas.h"
#include "game/foundation/RecordNumbers.h"

namespace GAME {

namespace {

struct RegionKey {
    CombatAttributeRegion region;
    RecordKey key;
};
// Waist has no entry, so `regions` holds no weight for it. Chest is read from the key that says
// Torso.
constexpr RegionKey kRegionKeys[] = {
    {CombatAttributeRegion::FullyProtected, "combatRegionFullyProtectedChance"},
    {CombatAttributeRegion::Unprotected, "combatRegionUnprotectedChance"},
    {CombatAttributeRegion::Head, "combatRegionHeadChance"},
    {CombatAttributeRegion::Chest, "combatRegionTorsoChance"},
    {CombatAttributeRegion::Arms, "combatRegionArmsChance"},
    {CombatAttributeRegion::Legs, "combatRegionLegsChance"},
    {CombatAttributeRegion::Feet, "combatRegionFeetChance"},
    {CombatAttributeRegion::Shoulders, "combatRegionShouldersChance"},
};

// In the order of `CombatFormula`. The misspelt "physcial" is the key that records use.
constexpr const char* kFormulaKeys[] = {
    "physicsStrengthEquation",
    "physicalDamageEquation",
    "physicalDurationDamageEquation",
    "physicalDamagePercentage",
    "physicalDamageBonus",
    "pierceDamageEquation",
    "magicalDamageEquation",
    "magicalDurationDamageEquation",
    "physicalDamageDefenseEquationDGP",
    "physcialDamageDefenseEquationDLEP",
    "offensiveAbilityEquation",
    "defensiveAbilityEquation",
    "probabilityToHitEquation",
    "meleeBlockEquation",
    "projectileBlockEquation",
    "shieldDamageReductionEquationDGB",
    "shieldDamageReductionEquationDLEB",
    "normalPTHEquation",
};
// Catches a missing or surplus key, but not two swapped ones: a key's position alone decides which
// `CombatFormula` it fills.
static_assert(std::size(kFormulaKeys) == kNumCombatFormulas);

void RequireFormulas(const LoadTable& record) {
    RequireFormula(record, "probabilityToHitEquation", "nobody ever hits");
    RequireFormula(record, "physicalDamageDefenseEquationDGP", "armor doesn't help against greater damage");
    RequireFormula(record, "physcialDamageDefenseEquationDLEP", "armor doesn't help against smaller damage");
    for (const std::string ability : {"offensiveAbility", "defensiveAbility"}) {
        // An ability formula is required only if the hit formula mentions its variable:
        // "offensiveAbilityDV" in the text makes "offensiveAbilityEquation" necessary.
        if (record.GetString("probabilityToHitEquation").find(ability + "DV") != std::string::npos)
            RequireFormula(record, ability + "Equation", "it counts as 0 for the chance to hit");
    }
}

}  // namespace

CombatRules::CombatRules(const LoadTable& record) {
    for (const auto& [region, key] : kRegionKeys) {
        const unsigned weight = ReadUnsigned(record, key);
        regions.push_back({region, weight});
        // Must grow with every push, since each weight is a share of this sum: weights 10, 15 and
        // 25 give 50.
        totalWeight += weight;
    }
    for (int i = 0; i < kNumCombatFormulas; ++i)
        formulas[i] = LoadFormula(record, kFormulaKeys[i], "-=- Combat Manager Equation load failure : {name}");
    RequireFormulas(record);
    physicsStrengthMin = record.GetFloat("physicsStrengthMin");
    physicsStrengthMax = record.GetFloat("physicsStrengthMax");
    for (size_t i = 0; i < hitBands.size(); ++i) {
        // Records count bands from 1, so `hitBands[0]` comes from "pthThreshold1" and the last
        // from "pthThreshold6".
        const std::string number = std::to_string(i + 1);
        hitBands[i].threshold = record.GetFloat("pthThreshold" + number);
        hitBands[i].modifier = record.GetFloat("pthDamageModifier" + number);
        // Every roll exceeds a missing threshold, and is then multiplied by the missing modifier.
        constexpr float kSureHit = 100;
        // The first band is already read whenever this runs. Thresholds 50 and 0 with a second
        // modifier of 0 report "pthThreshold2"; a first threshold of 100 or more silences the
        // check for all bands.
        if (hitBands[0].threshold < kSureHit && hitBands[i].threshold <= 0 && hitBands[i].modifier == 0)
            ReportMistake(record.GetName(), "without \"pthThreshold" + number + "\" good hits do no damage");
    }
    criticalHitEffect = record.GetString("criticalhitFxPak");
    projectileCriticalHitEffect = record.GetString("projectileCritFxPak");
    ObjectManager::CacheEx(criticalHitEffect);
    ObjectManager::CacheEx(projectileCriticalHitEffect);
}

}  // namespace GAME
