/*
 * Gives friends a buff for a set time. ActivateNow gathers the targets and announces them, and
 * TargetResult plays the effects, applies the buff and gives the bonus to each. ActivateNow
 * doesn't consult IsValidTarget itself.
 */
#include "game/skills/buffs/Skill_BuffOther.h"

#include "game/skills/SkillTargets.h"

namespace GAME {

REGISTER_CLASS(Skill_BuffOther, SkillActivated)

Skill_BuffOther::Skill_BuffOther() {
    m_classLabel = "^bBuff Other - Duration";
    m_isSecondary = true;
}

void Skill_BuffOther::Load(const LoadTable& record) { LoadBuffResources(record); }

void Skill_BuffOther::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    std::vector<unsigned> targets;
    const float radius = GetModifierSum().targetRadius;
    // A radius of 0 leaves just the chosen target. With neither a radius nor a target nothing is
    // announced, so no sound or secondary skill follows.
    if (radius > 0) targets = FindAround(caster, radius, true);
    if (targetId != 0) targets.push_back(targetId);
    if (!targets.empty()) Announce(targets, {.origin = caster.GetCoords()});
}

void Skill_BuffOther::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (targets.empty()) return;
    PlayActivateSound(caster.GetCoords());
    ForEachCharacter(targets, [&](Character& target) {
        CreateTargetFx(target.GetCoords(), false);
        ApplyBuffOnTarget(caster, target, m_buffSkillName, GetActiveDuration(), /*debuff=*/false, /*aura=*/false);
        GiveBonus(target);
    });
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

bool Skill_BuffOther::IsValidTarget(unsigned targetId) const {
    const auto* target = ObjectManager::GetObject<Character>(targetId);
    // The buff is looked up by name, and a target outside the world is refused.
    return target && target->IsInWorld() && !target->IsSkillBuffActive(m_buffSkillName);
}

}  // namespace GAME
