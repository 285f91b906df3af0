/*
 * Adds a skill's own numbers and those of its modifiers to totals that the caller is building, and
 * hands a character one-off life and mana bonuses. Each collecting method first asks Contributes
 * whether the skill's contribution flags cover that kind of number, and leaves the sum alone if
 * they don't. What passes is either read from the profile at the current level, with the same
 * accumulator then going on to the modifiers, or left to a CollectLocal method. The instant
 * bonuses ask for no flag.
 */
#include "game/character/Character.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

// --- What the skill adds to its character ----------------------------------------------------------------------------

bool Skill::Contributes(SkillContribution what) const { return (GetContributions() & what) != SkillContribution::None; }

void Skill::CollectPassiveCharAttributes(CharAttributeAccumulator& sum) const {
    const bool own = Contributes(SkillContribution::Statistics);
    const bool penalties = Contributes(SkillContribution::Penalties);
    if (!own && !penalties) return;
    if (own) {
        GetSkillProfile().GetCharAttributes(sum, GetCurrentLevel());
        // Penalty reductions count as statistics: a skill with only the Penalties flag adds its
        // penalties without these.
        GetSkillProfile().GetCharAttributesPenaltyReduction(sum, GetCurrentLevel());
    }
    if (penalties) GetSkillProfile().GetCharAttributesPenalty(sum, GetCurrentLevel());
    // One visit serves both flags, so each modifier is told which of the two kinds to add. The
    // early return above spares the visit when neither is wanted.
    AddModifierCharAttributes(sum, own, penalties);
}

// Two independent flags decide here, so a skill can pass on its modifiers' attributes while it
// keeps its own out of the sum, or the other way round.
void Skill::CollectPassiveSkillAttributes(SkillAttributeAccumulator& sum) const {
    if (Contributes(SkillContribution::SkillAttributes)) GetSkillProfile().GetSkillAttributes(sum, GetCurrentLevel());
    if (Contributes(SkillContribution::ModifierSkillAttributes)) AddModifierSkillAttributes(sum);
}

void Skill::CollectPassiveOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    if (!Contributes(SkillContribution::Damage)) return;
    GetSkillProfile().GetOffensiveDamageAttributes(sum, GetCurrentLevel(), scale);
    AddModifierOffensiveDamageAttributes(sum, scale);
}

// The qualified call runs this class's version even where a derived class has its own.
void Skill::CollectPassiveOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    if (Contributes(SkillContribution::DamageModifiers))
        Skill::CollectLocalOffensiveModifierAttributes(sum, GetCurrentLevel());
}

void Skill::CollectPassiveRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    if (!Contributes(SkillContribution::Retaliation)) return;
    GetSkillProfile().GetRetaliationAttributes(sum, GetCurrentLevel());
    AddModifierRetaliationAttributes(sum);
}

void Skill::CollectPassiveDefenseAttributes(CombatAttributeAccumulator& sum) const {
    if (!Contributes(SkillContribution::Resistances)) return;
    GetSkillProfile().GetDefenseAttributes(sum, GetCurrentLevel());
    AddModifierDefenseAttributes(sum);
}

void Skill::CollectPassiveConversionAttributes(ConversionAttributeAccumulator& sum) const {
    if (Contributes(SkillContribution::Conversion)) Skill::CollectLocalConversionAttributes(sum, false);
}

void Skill::CollectPassiveRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum) const {
    if (Contributes(SkillContribution::RacialDamage)) Skill::CollectLocalRacialBonusDamage(races, sum);
}

void Skill::CollectPassiveRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& sum) const {
    if (!Contributes(SkillContribution::RacialDefense)) return;
    GetSkillProfile().GetRacialBonusDefense(races, sum, GetCurrentLevel());
    AddModifierRacialBonusDefense(races, sum);
}

// --- Instant bonuses -------------------------------------------------------------------------------------------------

void Skill::GiveBonus(Character& character) const { GiveBonus(character, PlayStatsLifeType::Skill); }

// Points and percentages are both read at the current level and travel in one Bonus, so the
// character takes them in a single call.
void Skill::GiveBonus(Character& character, PlayStatsLifeType lifeType) const {
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    Bonus bonus;
    bonus.bonusLifePoints = profile.GetLifeBonusAbsolute(level);
    bonus.bonusLifePercent = profile.GetLifeBonusPercentage(level);
    bonus.bonusManaPoints = profile.GetManaBonusAbsolute(level);
    bonus.bonusManaPercent = profile.GetManaBonusPercentage(level);
    bonus.bonusEffectName = profile.GetBonusEffectName();
    character.TakeBonus(bonus, false, lifeType);
}

}  // namespace GAME
