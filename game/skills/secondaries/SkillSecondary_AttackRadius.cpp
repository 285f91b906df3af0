/*
 * Runs expanding attacks in two stages. On the machine that controls the caster, ActivateNow
 * starts a front and announces it without targets, and Update then moves it and announces the
 * characters it reaches. TargetResult handles both kinds of result: an empty one pays and shows
 * the effect, one with targets strikes them and sets off the secondaries below. The list of fronts
 * is filled only where the skill has its services, so it stays empty elsewhere.
 */
#include "game/skills/secondaries/SkillSecondary_AttackRadius.h"

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary_AttackRadius, SkillSecondary)

// --- The start -------------------------------------------------------------------------------------------------------

void SkillSecondary_AttackRadius::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                              const std::vector<unsigned>& targets, const WorldVec3& point) {
    if (!GetServicesToAct() || !point.GetRegion()) return;
    if (targetId == 0 && !targets.empty()) targetId = targets.front();
    const Entity* target = ResolveValidateTarget(targetId);
    // The centre if no target can be found. An id whose character is gone leaves the point of the
    // strike; no id and an empty list leave the caster's own position.
    const WorldCoords elsewhere = targetId != 0 ? WorldCoords(point) : caster.GetCoords();
    RadiusAttackState front;
    front.Start(*this, caster, target ? target->GetCoords() : elsewhere);
    // Kept in the front, because the results sent from later updates must still name the weapons
    // of the hit that started it.
    GetWeaponIdsForCallback(event, front.weapon1, front.weapon2);
    // Sent even if nobody is in reach, so that the cost, the sound and the effect don't depend on
    // finding a target. Such a front is then not stored.
    SendResult(front, {});
    if (!front.pendingTargets.empty()) m_fronts.push_back(front);
}

void SkillSecondary_AttackRadius::SendResult(const RadiusAttackState& front,
                                             const std::vector<unsigned>& targets) const {
    Announce(targets, {.origin = front.centre, .weapon1 = front.weapon1, .weapon2 = front.weapon2, .melee = true});
}

// The skill can't start again until its fronts have reached all their targets. Several start when the primary skill
// strikes several times in one frame.
bool SkillSecondary_AttackRadius::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    return SkillSecondary::SetAvailability(caster, ignoreMana, ignoreCooldown) && m_fronts.empty();
}

void SkillSecondary_AttackRadius::CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre) {
    ShowRadiusAttack(*this, centre, radius, msPerMetre, GetSkillProfile().GetRadiusEffectName(GetCurrentLevel()),
                     false);
}

// --- The front -------------------------------------------------------------------------------------------------------

void SkillSecondary_AttackRadius::Update(Character& caster, int elapsedMs) {
    SkillSecondary::Update(caster, elapsedMs);
    // Asks for the services directly and not through GetServicesToAct, so that a front already
    // under way goes on if the skill is disabled meanwhile.
    if (!GetManager().GetSkillServices()) return;
    std::erase_if(m_fronts, [&](RadiusAttackState& front) {
        const std::vector<unsigned> reached = front.Advance(elapsedMs);
        // Sent before the test for removal, so the last characters reached are still struck when
        // their front is dropped.
        if (!reached.empty()) SendResult(front, reached);
        return front.pendingTargets.empty();
    });
}

// A result without targets is the start, which pays the cost.
void SkillSecondary_AttackRadius::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                               const AttackInfo& info) {
    if (targets.empty()) {
        // Only the start comes through here, so a front that reaches its targets in three separate
        // updates still pays once.
        Charge();
        PlayHitSound(info.origin);
        return CreateVisualEffect(info.origin, GetModifierSum().targetRadius,
                                  BoundMs(GetSkillProfile().GetRadiusTime(GetCurrentLevel())));
    }
    StrikeTargets(caster, targets, Strike::From(info, ParametersCombatStyle::Direct));
    // Happens once for each group reached, with 0 as the target id. A radius attack below this one
    // therefore centres on the first character of the group.
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

}  // namespace GAME
