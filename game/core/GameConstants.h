#pragma once

#include <string>
#include <vector>

namespace GAME {

class LoadTable;

// The numbers of the game-engine record. They don't change after loading, so every thread may read them.
struct GameConstants {
    void Load(const LoadTable& record);

    const std::string& GetCritTextStyle(unsigned index) const;  // the first for an index past the end
    unsigned GetSkillMasteryLevel(unsigned tier) const;         // 0 for tier 0

    // Ranges in metres.
    float meleeRange = 0.4f, shortRange = 2, moderateRange = 4, longRange = 8, maximumRange = 12, bossRange = 20;
    float meleeTargetDistance = 0, meleeAutoTargetDistance = 0, alertDistance = 0;

    int combatIdleTime = 3000;  // ms
    float pvpDamageMultiplier = 0;
    float pvpCrowdControlDurationMultiplier = 1;  // 1 until a record is loaded, whose default is 0
    float absMaxDamageScaling = 0;                // the reciprocal of the record's number; infinite for 0
    std::vector<float> damageMagnitude{100};  // percent of stacked damage over time that counts, by rank; never empty
    std::vector<std::string> critStyles{"hitStyle"};
    float armorDefensiveAbsorption = 0;
    float dualWieldBonusFactor = 1;
    std::vector<int> skillMasteryTierLevels;

    int itemMaxStackSize = 0;
    float itemSparkleMinTime = 3, itemSparkleMaxTime = 5;  // seconds
    std::string itemHandsAnimationName;
    std::string itemCostName = "records/game/itemcostformulas.dbr";
    std::string aetherName;
    unsigned devotionCap = 0;
    float maxBoosterValue = 0;
    std::string endBossRecord;
    bool debugSpheres = false;  // drawn by the target queries

    // Pixel sizes of the first bag and of later ones.
    int inventorySack0DimsX = 0, inventorySack0DimsY = 0, inventorySack1DimsX = 0, inventorySack1DimsY = 0;
};

}  // namespace GAME
