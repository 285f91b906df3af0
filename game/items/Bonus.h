#pragma once

#include <string>

namespace GAME {

class Character;
class LoadTable;

enum class ExperienceSource : int { Other = 0, Redemption = 1 };

// The gains that a character gets at once from a potion, a shrine or a kill. Characters take them with
// `Character::TakeBonus`.
struct Bonus {
    using ExperienceSource = GAME::ExperienceSource;

    // Loads the amounts from a record; the ids and the source stay as they are.
    void Load(const LoadTable&);

    unsigned recipientId = 0;  // set for each player who gets it
    float bonusLifePoints = 0;
    float bonusLifePercent = 0;      // of the maximum
    float bonusLifePercentSlow = 0;  // of the maximum, over time
    float bonusManaPoints = 0;
    float bonusManaPercent = 0;
    float bonusConstitutionPoints = 0;
    float bonusConstitutionPercent = 0;
    int bonusGoldPoints = 0;
    int bonusSkillPoints = 0;
    int bonusAttributePoints = 0;
    int bonusDevotionPoints = 0;
    int bonusExperiencePoints = 0;
    ExperienceSource experienceSource{};
    std::string bonusEffectName;  // played once on the recipient
    unsigned sourceId = 0;        // the object whose death or gift caused it; 0: none
};

// These two outlast a death, so a dead character gets them too. Defined beside `Character::TakeBonus`.
void GiveExperienceAndDevotion(const Bonus&, Character&);

}  // namespace GAME
