/*
 * Turns a cast into launch commands and each arriving command into a projectile. A subclass works
 * out the launch coordinates and the aim, then SendProjectile hands them to the skill services
 * with a new seed. CreateProjectile takes the same values back, now with the projectile's id, so
 * whatever was chosen at the cast has to travel in the command.
 */
#include "game/skills/launchers/ProjectileSpell.h"

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

WorldCoords ProjectileSpell::GetHandCoords(const Character& caster, const Name& event) {
    WorldCoords coords = caster.GetCoords();
    coords.Translation(GetCoordsFromCallback(caster, event));
    return coords;
}

WorldCoords ProjectileSpell::GetLaunchCoords(const Character& caster, const Name& event) const {
    const auto* source = ObjectManager::GetObject<Entity>(GetSkillProfile().GetAlternateSourceLocationId());
    return source ? source->GetCoords() : GetHandCoords(caster, event);
}

// Id 0 means that the aim is only a point. Otherwise DropUnseen works on a list of one, and the
// target is in sight if its id is still there.
bool ProjectileSpell::IsAimInLOS(const Character& caster, unsigned targetId, const WorldVec3& target) const {
    if (targetId == 0) return IsTargetInLOS(caster, target);
    std::vector<unsigned> seen{targetId};
    DropUnseen(seen, caster);
    return !seen.empty();
}

void ProjectileSpell::SendProjectile(const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                                     unsigned weapon1, unsigned weapon2) const {
    if (SkillServicesBase* services = GetManager().GetSkillServices()) {
        // The seed is drawn once, by the sender, so that whoever carries out the command gets the
        // same one.
        services->SendCreateProjectile(this, launch, targetId, aimPoint, gGameEngine->GetRandomGen().GenerateSeed(),
                                       weapon1, weapon2);
    }
}

void ProjectileSpell::CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId,
                                       const WorldVec3& aimPoint, unsigned weapon1, unsigned weapon2,
                                       unsigned projectileId, unsigned seed) {
    ProjectileInfo info{.launchCoords = launch,
                        .sourceId = weapon1,
                        .alternateSourceId = weapon2,
                        .targetId = targetId,
                        .targetPoint = aimPoint};
    CreateOwnProjectile(owner, info, projectileId, seed);
}

}  // namespace GAME
