/*
 * Strikes the targets of a modifier with a melee blow of its own; the radius form finds them
 * itself.
 */
#include "game/skills/buffs/Skill_MeleeModifier.h"

#include "game/combat/CombatTypes.h"
#include "game/skills/SkillTargets.h"

namespace GAME {

REGISTER_CLASS(Skill_MeleeModifier, Skill_Modifier)
REGISTER_CLASS(Skill_MeleeModifierRadius, Skill_MeleeModifier)

void Skill_MeleeModifier::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                       const AttackInfo& info) {
    StrikeTargets(
        caster, targets,
        {.style = ParametersCombatStyle::Melee, .origin = info.origin, .seed = info.seed, .withoutThrow = true});
}

void Skill_MeleeModifierRadius::ActivateModifierAttack(Character& caster, unsigned, const WorldVec3&) {
    constexpr float kRadius = 3;  // metres
    // Searches around the caster and ignores the target that was passed in. A disabled modifier
    // announces nothing, so no strike follows.
    if (IsSkillEnabled()) Announce(FindAround(caster, kRadius, false), {.origin = caster.GetCoords()});
}

}  // namespace GAME
