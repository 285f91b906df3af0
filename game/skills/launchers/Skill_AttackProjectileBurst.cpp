/*
 * Sends one projectile with the target's id and the rest of the burst with id 0, each turned by a
 * random angle about the vertical axis. ActivateNow first fixes the aim point, then the launch
 * coordinates, and all the shots are derived from these two. The angles themselves aren't sent,
 * only the turned coordinates.
 */
#include "game/skills/launchers/Skill_AttackProjectileBurst.h"

#include <numbers>

#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackProjectileBurst, SkillActivatedSpell)

Skill_AttackProjectileBurst::Skill_AttackProjectileBurst() {
    m_classLabel = "^bProjectile Burst Attack";
    m_isPrimary = m_isSecondary = true;
    m_usesDefaultWhenCoolingDown = true;
}

// A player's skill doesn't ask for a line of sight; that of any other parent does.
bool Skill_AttackProjectileBurst::GetRequiresLOS() const { return !DynamicCast<Player>(GetManager().GetParent()); }

WorldVec3 Skill_AttackProjectileBurst::GetAimPoint(unsigned targetId, const WorldVec3& target) const {
    static const Name kTarget = "Target";
    const Entity* entity = ResolveValidateTarget(targetId);
    // An id that doesn't resolve leaves the point that was passed in.
    if (!entity) return target;
    const auto* actor = DynamicCast<Actor>(entity);
    return actor && GetSkillProfile().GetTargetingMode() == SkillTargetingMode::Target
               ? actor->GetAttachedCoords(kTarget)
               : entity->GetCoords();
}

WorldCoords Skill_AttackProjectileBurst::GetBurstCoords(const Character& caster, const Name& event,
                                                        const WorldVec3& aimPoint) const {
    WorldCoords launch = GetLaunchCoords(caster, event);
    // A source location that exists in the world keeps its own orientation.
    if (ObjectManager::GetObject(GetSkillProfile().GetAlternateSourceLocationId())) return launch;
    Vec3 way = World::GetDirection(caster.GetCoords(), aimPoint);
    // Without the height the launch turns but doesn't tilt. If the aim is straight above or below
    // the caster, no direction is left and the orientation stays as it was.
    way.y = 0;
    if (way != Vec3()) launch.LookIn(launch, way, {0, 1, 0});
    return launch;
}

// Both the launch coordinates and the aim point are rotated, because a projectile ignores an aim point that is too
// close and flies along its launch direction.
void Skill_AttackProjectileBurst::SendScatteredShot(WorldCoords launch, const WorldVec3& aimPoint, float degrees,
                                                    unsigned weapon1, unsigned weapon2) const {
    constexpr Vec3 kVertical{0, 1, 0};
    const float angle = degrees * (std::numbers::pi_v<float> / 180);
    Coords turn;
    turn.Rotate(kVertical, angle);
    WorldVec3 point = launch;
    // The aim point moves by the difference between the turned path and the old one. A path of (0,
    // 0, 10) turned by 180 degrees becomes (0, 0, -10), a step of (0, 0, -20) before FollowGround.
    // Without a finite path the point stays at the launch position.
    if (const Vec3 path = aimPoint - launch; path.IsFinite()) {
        point = aimPoint;
        point.TranslateInRegion(FollowGround(aimPoint, turn.TransformDirection(path) - path));
    }
    launch.Rotate(kVertical, angle);
    SendProjectile(launch, 0, point, weapon1, weapon2);
}

void Skill_AttackProjectileBurst::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                              const WorldVec3& target) {
    if (GetManager().GetSkillServices()) {
        const WorldVec3 aimPoint = GetAimPoint(targetId, target);
        const WorldCoords launch = GetBurstCoords(caster, event, aimPoint);
        unsigned weapon1 = 0, weapon2 = 0;
        GetWeaponIdsForCallback(event, weapon1, weapon2);
        SendProjectile(launch, targetId, aimPoint, weapon1, weapon2);

        const SkillProfile_Modifiers numbers = GetModifierSum();
        // The count includes the shot above: 5 gives four scattered ones, 0 or 1 gives none.
        for (int i = 1; i < numbers.projectileLaunchNumber; ++i) {
            const float angle = gGameEngine->GetRandomGen().FGenerate(-numbers.projectileLaunchRotation,
                                                                      numbers.projectileLaunchRotation);
            SendScatteredShot(launch, aimPoint, angle, weapon1, weapon2);
        }
    }
    PlayHitSound(caster.GetCoords());
}

}  // namespace GAME
