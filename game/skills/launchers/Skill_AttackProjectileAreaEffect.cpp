/*
 * Sends projectiles in a loop, which the drop variant replaces with its own, and builds them when
 * their commands arrive. Both loops check the line of sight once for the whole cast and mark the
 * first projectile, so that the hit sound is played once. CreateProjectile asks the virtual
 * methods which projectile to make and whether it still has to be launched. Dropping draws two
 * random places per projectile, one to land on and one to start from, and sends the resulting
 * coordinates.
 */
#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"

#include <cmath>
#include <numbers>

#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/foundation/Chance.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectileAreaEffect, SkillActivatedSpell)
REGISTER_CLASS(Skill_AttackProjectileDrop, Skill_AttackProjectileAreaEffect)

// --- Area ------------------------------------------------------------------------------------------------------------

Skill_AttackProjectileAreaEffect::Skill_AttackProjectileAreaEffect() {
    m_classLabel = "^bAttack Area Effect";
    m_isSecondary = true;
}

WorldCoords Skill_AttackProjectileAreaEffect::GetLaunchPoint(Character& caster, const Name& event) const {
    return GetHandCoords(caster, event);
}

void Skill_AttackProjectileAreaEffect::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                                   const WorldVec3& target) {
    if (!GetManager().GetSkillServices() || !IsAimInLOS(caster, targetId, target)) return;
    // The launch point is asked for anew each time, so an override can give each projectile its
    // own.
    for (int i = 0; i < GetNumProjectiles(); ++i)
        SendProjectile(GetLaunchPoint(caster, event), targetId, target, i == 0);
}

void Skill_AttackProjectileAreaEffect::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                                        const WorldVec3& aimPoint, unsigned isFirst, unsigned,
                                                        unsigned projectileId, unsigned seed) {
    if (isFirst) PlayHitSound(launch);
    const std::string special = GetSpecialProjectileName(projectileId);
    ProjectileBase* projectile = MakeProjectile(special.empty() ? GetProjectileName() : special, projectileId);
    if (!projectile) return;
    // The duration isn't part of the command: it comes from the skill's modifiers at the time when
    // the projectile is created.
    ProjectileInfo info{.launchCoords = launch,
                        .sourceId = isFirst,
                        .targetId = targetId,
                        .targetPoint = aimPoint,
                        .duration = ToInt(GetModifierSum().activeDuration)};
    Prepare(*projectile, info, owner, seed);
    projectile->PlaySwipeSound(owner.GetCoords());
    // An override that returns true has launched the projectile itself, so a call of Launch here
    // would be a second one.
    if (!DoSpecialProjectileGo(owner, projectile)) projectile->Launch();
}

// --- Drop ------------------------------------------------------------------------------------------------------------

void Skill_AttackProjectileDrop::Load(const LoadTable& record) {
    Skill_AttackProjectileAreaEffect::Load(record);
    m_dropRadius = record.GetFloat("dropRadius");
    m_dropHeight = record.GetFloat("dropHeight");
    m_dropVariation = record.GetFloat("dropVariation");
    m_numProjectiles = BoundCount(record.GetInt("numProjectiles"), kProjectileLimit, record.GetName());
    m_launchesAboveTarget = record.GetBool("launchAboveTarget");
}

WorldCoords Skill_AttackProjectileDrop::GetLaunchPoint(Character& caster, const Name&) const {
    return caster.GetCoords();
}

// The distance is drawn directly, so places crowd towards the centre: with a farthest step of 4,
// about half lie within 2, which is only a quarter of the area.
static Vec3 DrawStepAside(float farthest) {
    const float angle = RandomShare() * 2 * std::numbers::pi_v<float>;
    const float distance = RandomShare() * farthest;
    return {std::cos(angle) * distance, 0, std::sin(angle) * distance};
}

WorldVec3 Skill_AttackProjectileDrop::GetLaunchPointAbove(const WorldVec3& base) const {
    Vec3 step = DrawStepAside(m_dropRadius);
    // The height varies to both sides of m_dropHeight: 10 with a variation of 2 gives 8 to 12.
    step.y = m_dropHeight - m_dropVariation + RandomShare() * 2 * m_dropVariation;
    WorldVec3 point = base;
    point.TranslateInRegion(step);
    return point;
}

void Skill_AttackProjectileDrop::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                             const WorldVec3& target) {
    if (!GetManager().GetSkillServices() || !IsAimInLOS(caster, targetId, target)) return;
    const auto* entity = ObjectManager::GetObject<Entity>(targetId);
    for (int i = 0; i < GetNumProjectiles(); ++i) {
        // Each drop starts again from the target's position, or from the given point if there is
        // no such entity, so the random steps don't add up.
        WorldVec3 landing = entity ? entity->GetCoords() : target;
        landing.TranslateInRegion(FollowGround(landing, DrawStepAside(GetModifierSum().targetRadius)));
        WorldCoords launch = GetLaunchPoint(caster, event);
        // Only the position is replaced; the orientation stays the caster's. The start has a
        // random step of its own, so it needn't be straight above the landing place.
        launch.Translation(GetLaunchPointAbove(m_launchesAboveTarget ? landing : launch));
        // Id 0 is sent even if a target was given, so the command names only the landing place.
        SendProjectile(launch, 0, landing, i == 0);
    }
}

}  // namespace GAME
