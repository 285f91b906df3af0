/*
 * Copies the amounts of a bonus from a record, in which each one is stored under the member's own
 * name.
 */
#include "game/items/Bonus.h"

#include "engine/data/LoadTable.h"

namespace GAME {

// Overwrites each amount, so loading another record into the same bonus adds nothing up. The
// recipient, the experience source and the source id can be set before or after.
void Bonus::Load(const LoadTable& record) {
    bonusLifePoints = record.GetFloat("bonusLifePoints");
    bonusLifePercent = record.GetFloat("bonusLifePercent");
    bonusLifePercentSlow = record.GetFloat("bonusLifePercentSlow");
    bonusManaPoints = record.GetFloat("bonusManaPoints");
    bonusManaPercent = record.GetFloat("bonusManaPercent");
    bonusConstitutionPoints = record.GetFloat("bonusConstitutionPoints");
    bonusConstitutionPercent = record.GetFloat("bonusConstitutionPercent");
    bonusGoldPoints = record.GetInt("bonusGoldPoints");
    bonusSkillPoints = record.GetInt("bonusSkillPoints");
    bonusAttributePoints = record.GetInt("bonusAttributePoints");
    bonusDevotionPoints = record.GetInt("bonusDevotionPoints");
    bonusExperiencePoints = record.GetInt("bonusExperiencePoints");
    bonusEffectName = record.GetString("bonusEffectName");
}

}  // namespace GAME
