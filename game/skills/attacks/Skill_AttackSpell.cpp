/*
 * Hits or debuffs enemies with no projectile or ring to wait for, and moves the caster in the two
 * teleport variants. ActivateNow picks the targets or a place and sends them, and TargetResult
 * does the work with what it receives, so whatever it needs must travel in the target list or in
 * AttackInfo. The debuff skills share PutDebuffOn, which applies a buff skill to each target
 * instead of striking it.
 */
#include "game/skills/attacks/Skill_AttackSpell.h"

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterMovementManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/ControllerMonster.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/attacks/RadiusAttack.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackSpell, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackSpellTeleport, Skill_AttackSpell)
REGISTER_CLASS(Skill_AttackSpellTeleportSelf, Skill_AttackSpell)
REGISTER_CLASS(Skill_AttackBuff, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackBuffRadius, Skill_AttackBuff)

// --- Direct hits -----------------------------------------------------------------------------------------------------

void Skill_AttackSpell::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    SendTargetInReach(caster, targetId);
}

void Skill_AttackSpell::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    StrikeAudibly(caster, targets, info);
    AddSpellAura(targets);
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

Skill_AttackSpellTeleport::Skill_AttackSpellTeleport() {
    m_classLabel = "^bAttack Spell Teleport";
    m_isPrimary = false;
}

// The secondary skills act at both ends of the swap: once with the hit and once after it.
void Skill_AttackSpellTeleport::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                             const AttackInfo& info) {
    if (targets.empty()) return;
    auto* target = DynamicCast<Character>(ResolveValidateTarget(targets.front()));
    // The swap comes before the hit, so the sound and the effect are at the caster's new place. If
    // there is no swap, the hit still goes ahead without them.
    if (target && SwapPlaces(caster, *target)) {
        PlayHitSound(caster.GetCoords());
        CreateTargetFx(caster.GetCoords(), false);
    }
    Skill_AttackSpell::TargetResult(caster, targets, info);
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

Skill_AttackSpellTeleportSelf::Skill_AttackSpellTeleportSelf() {
    m_classLabel = "^bAttack Spell Teleport Self";
    m_isPrimary = false;
}

void Skill_AttackSpellTeleportSelf::ActivateNow(Character& caster, const Name&, unsigned targetId,
                                                const WorldVec3& point) {
    if (!GetManager().GetSkillServices()) return;
    WorldVec3 place = point;
    const Entity* target = ResolveValidateTarget(targetId);
    // The caster stops where the two bodies touch: radii of 0.5 and 0.4 give a distance of 0.9. If
    // the point found has no region, the aimed point is kept.
    if (target && GetSkillProfile().GetTargetingMode() == SkillTargetingMode::Target) {
        const float distance = target->GetRadius() + caster.GetRadius();
        const WorldVec3 beside = caster.GetMovementManager().GetPointAwayFromGoal(target->GetCoords(), distance);
        if (beside.GetRegion()) place = beside;
    }
    place.PutOnFloor();  // the pointer may be on a wall or a rock
    // No targets are sent; the destination travels as the origin, to which TargetResult teleports
    // the caster.
    Announce({}, {.origin = WorldCoords(place)});
}

void Skill_AttackSpellTeleportSelf::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                                 const AttackInfo& info) {
    // The teleport must come first, because the steps below read the caster's new coordinates.
    caster.TeleportToLocation(info.origin);
    auto* controller = caster.GetControllerAs<ControllerMonster>();
    if (controller) controller->Teleported(caster.GetCoords());
    PlayHitSound(caster.GetCoords());
    CreateTargetFx(caster.GetCoords(), false);
    // ActivateNow sends an empty list, so the use of this call is to start the secondary skills
    // from info.origin.
    Skill_AttackSpell::TargetResult(caster, targets, info);
}

// --- Debuffs ---------------------------------------------------------------------------------------------------------

Skill_AttackBuff::Skill_AttackBuff() {
    m_classLabel = "^bNegative Buff Enemy";
    m_isSecondary = true;
    m_isRepeatable = false;
}

void Skill_AttackBuff::Load(const LoadTable& record) {
    SkillActivatedSpell::Load(record);
    LoadBuffResources(record);
}

void Skill_AttackBuff::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    if (IsTargetInLOS(caster, targetId)) SendTargetInReach(caster, targetId);
}

void PutDebuffOn(SkillActivated& skill, Character& caster, const std::vector<unsigned>& targets) {
    if (targets.empty()) return;
    // The sound plays once, at the caster, while the effect and the debuff are repeated for each
    // target.
    skill.PlayActivateSound(caster.GetCoords());
    ForEachCharacter(targets, [&](Character& target) {
        skill.CreateTargetFx(target.GetCoords(), false);
        skill.ApplyBuffOnTarget(caster, target, skill.GetBuffSkillName(), skill.GetActiveDuration(), /*debuff=*/true,
                                /*aura=*/true);
    });
}

void Skill_AttackBuff::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo&) {
    PutDebuffOn(*this, caster, targets);
}

void Skill_AttackBuffRadius::Load(const LoadTable& record) {
    Skill_AttackBuff::Load(record);
    m_isPointBlank = record.GetBool("pointBlank");
    // Centred on the caster, the skill needs nothing to aim at; otherwise the type set earlier
    // stays.
    if (m_isPointBlank) m_skillType = Skill_Type::Untargeted;
}

// Pays the cost here, once for each use, whether or not any enemy is in the radius.
void Skill_AttackBuffRadius::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& point) {
    // Asked before anything is sent, while the charge itself waits until the end, outside the test
    // for skill services.
    const bool mustPay = CountAsPaid();
    WorldVec3 centre = point;
    // The centre is the caster for a point-blank skill, otherwise the target if it still exists,
    // otherwise the aimed point.
    if (m_isPointBlank)
        centre = caster.GetCoords();
    else if (const Entity* target = ResolveValidateTarget(targetId))
        centre = target->GetCoords();

    const float radius = GetModifierSum().targetRadius;
    if (GetManager().GetSkillServices()) {
        std::vector<unsigned> targets;
        // Without a radius the skill acts on the aimed target alone: id 7 gives a list of just 7,
        // and id 0 an empty one. The sight filter below applies in either case.
        if (radius > 0)
            targets = FindAround(caster, centre, radius, false);
        else if (targetId != 0)
            targets = {targetId};
        FilterTargetsInLOS(caster, targets);
        if (!targets.empty()) Announce(targets, {.origin = WorldCoords(centre)});
    }
    // The effect shows even when no enemy was found, and also without skill services.
    CreateVisualEffect(WorldCoords(centre), radius, BoundMs(GetSkillProfile().GetRadiusTime(GetCurrentLevel())));
    if (mustPay) Charge();
}

void Skill_AttackBuffRadius::CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre) {
    ShowRadiusAttack(*this, centre, radius, msPerMetre, GetSkillProfile().GetRadiusEffectName(GetCurrentLevel()), true);
}

}  // namespace GAME
