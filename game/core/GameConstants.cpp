/*
 * Copies the game-engine record into plain fields, so that later reads need no lookup by name, and
 * answers the two questions that need a range check. An entry that the record lacks gets the
 * default written beside its name, or the reader's own default where none is written. Load has to
 * finish before other threads read the fields, as nothing here takes a lock.
 */
#include "game/core/GameConstants.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/foundation/RecordNumbers.h"

namespace GAME {

void GameConstants::Load(const LoadTable& record) {
    meleeRange = record.GetFloat("meleeRange", 0.4f);
    shortRange = record.GetFloat("shortRange", 2.0f);
    moderateRange = record.GetFloat("moderateRange", 4.0f);
    longRange = record.GetFloat("longRange", 8.0f);
    maximumRange = record.GetFloat("maximumRange", 12.0f);
    bossRange = record.GetFloat("bossRange", 20.0f);
    meleeTargetDistance = record.GetFloat("meleeTargetDistance");
    meleeAutoTargetDistance = record.GetFloat("meleeAutoTargetDistance");
    alertDistance = record.GetFloat("alertDistance");

    // The record counts in seconds and the field in milliseconds: 3.0 becomes 3000.
    combatIdleTime = SecondsToMs(record.GetFloat("combatIdleTime", 3.0f));
    pvpDamageMultiplier = record.GetFloat("pvpDamageMultiplier");
    pvpCrowdControlDurationMultiplier = record.GetFloat("pvpCrowdControlDurationMultiplier");
    // A record value of 4 is stored as 0.25.
    absMaxDamageScaling = 1 / record.GetFloat("absMaxDamageScaling");
    record.GetFloatArray("damageMagnitude", damageMagnitude);
    if (damageMagnitude.empty()) damageMagnitude = {100};
    record.GetStringArray("critStyle", critStyles);
    // GetCritTextStyle falls back to entry 0 and returns a reference to it, so the list needs at
    // least one entry.
    if (critStyles.empty()) critStyles = {"hitStyle"};
    armorDefensiveAbsorption = record.GetFloat("armorDefensiveAbsorption");
    dualWieldBonusFactor = record.GetFloat("dualWieldBonusFactor", 1.0f);
    record.GetIntArray("skillMasteryTierLevel", skillMasteryTierLevels);

    itemMaxStackSize = record.GetInt("itemMaxStackSize");
    itemSparkleMinTime = record.GetFloat("itemSparkleMinTime", 3.0f);
    itemSparkleMaxTime = record.GetFloat("itemSparkleMaxTime", 5.0f);
    itemHandsAnimationName = record.GetString("itemHandsAnimationName");
    itemCostName = record.GetString("itemCostName", "records/game/itemcostformulas.dbr");
    aetherName = record.GetString("aetherName");
    devotionCap = ReadUnsigned(record, "devotionCap");
    maxBoosterValue = record.GetFloat("maxBoosterValue");
    endBossRecord = record.GetString("endBossRecord");
    debugSpheres = record.GetBool("debugSpheres");

    inventorySack0DimsX = record.GetInt("UICharWindowInventorySack0DimsX");
    inventorySack0DimsY = record.GetInt("UICharWindowInventorySack0DimsY");
    inventorySack1DimsX = record.GetInt("UICharWindowInventorySack1DimsX");
    inventorySack1DimsY = record.GetInt("UICharWindowInventorySack1DimsY");
}

const std::string& GameConstants::GetCritTextStyle(unsigned index) const {
    // With three styles, index 2 gives the third and index 3 gives the first.
    return critStyles[index < critStyles.size() ? index : 0];
}

unsigned GameConstants::GetSkillMasteryLevel(unsigned tier) const {
    // Either case would make the index below 0 - 1, which wraps round to a huge unsigned number.
    if (tier == 0 || skillMasteryTierLevels.empty()) return 0;
    // Tiers count from 1 and entries from 0; a tier past the end gets the last entry. With levels
    // {1, 10, 25}, tier 2 gives 10 and tier 7 gives 25.
    return static_cast<unsigned>(skillMasteryTierLevels[std::min<size_t>(tier, skillMasteryTierLevels.size()) - 1]);
}

}  // namespace GAME
