#pragma once

#include "game/items/Bonus.h"

namespace GAME {

// The fields of a Bonus in a packet, in two halves: some packets put the source of the experience between them.
void VisitBonusPoints(auto& v, Bonus& bonus) {
    v("Life Points: ", bonus.bonusLifePoints);
    v("Life Percent: ", bonus.bonusLifePercent);
    v("Life Percent Slow: ", bonus.bonusLifePercentSlow);
    v("Mana Points: ", bonus.bonusManaPoints);
    v("Mana Percent: ", bonus.bonusManaPercent);
    v("Gold Points: ", bonus.bonusGoldPoints);
    v("Skill Points: ", bonus.bonusSkillPoints);
    v("Attribute Points: ", bonus.bonusAttributePoints);
    v("Exp Points: ", bonus.bonusExperiencePoints);
}

void VisitBonusRest(auto& v, Bonus& bonus) {
    v("Constitution Points: ", bonus.bonusConstitutionPoints);
    v("Constitution Percent: ", bonus.bonusConstitutionPercent);
    v("Devotion Points: ", bonus.bonusDevotionPoints);
    v(nullptr, bonus.sourceId);
    v(nullptr, bonus.bonusEffectName);
}

}  // namespace GAME
