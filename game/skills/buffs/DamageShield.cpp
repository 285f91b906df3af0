/*
 * Works out what a skill's shield leaves of a hit. Of copies the two strengths for the skill's
 * current level, and Filter passes qualifying damage through Reduce and then Absorb. With 20
 * percent and 30 flat, a hit of 100 becomes 80 and then 50.
 */
#include "game/skills/buffs/DamageShield.h"

#include <algorithm>

#include "game/combat/CombatLog.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

DamageShield DamageShield::Of(const Skill& skill) {
    const SkillProfile& profile = skill.GetSkillProfile();
    const unsigned level = skill.GetCurrentLevel();
    return {profile.GetDamageAbsorptionPercent(level), profile.GetDamageAbsorption(level)};
}

float DamageShield::Filter(const Skill& skill, float damage, CombatAttributeType type) const {
    return skill.GetSkillProfile().IsQualifyingDamage(type) ? Absorb(Reduce(damage)) : damage;
}

// Applies the percentage alone; Filter adds the flat part.
float DamageShield::Reduce(float damage) const {
    if (!(percent > 0)) return damage;
    const float reduced = damage - percent * 0.01f * damage;
    LOG_COMBAT("^bShield: Reduced (%f) Damage by (%f%%) percent, remaining damage (%f)\n", damage, percent, reduced);
    return reduced;
}

float DamageShield::Absorb(float damage) const {
    if (!(absorption > 0)) return damage;
    // The smaller value is taken so that a weak hit ends at 0, not below.
    const float absorbed = std::min(absorption, damage);
    LOG_COMBAT("^bShield: Absorbed (%f) of (%f) damage, max absorption (%f)\n", absorbed, damage, absorption);
    return damage - absorbed;
}

}  // namespace GAME
