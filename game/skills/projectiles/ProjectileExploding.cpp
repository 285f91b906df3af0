/*
 * Launches a projectile along a trajectory or a straight line and lets it explode after its first
 * collision outside water. The collision, or a halt of the flight, only stops the flight effects
 * and marks the state as ending. The following update then sets off the explosion and the
 * fragments and deletes the projectile.
 */
#include "game/skills/projectiles/ProjectileExploding.h"

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(ProjectileExploding, ProjectileBase)

void ProjectileExploding::Load(const LoadTable& record) {
    ProjectileBase::Load(record);
    m_usesTrajectory = record.GetBool("useTrajectory", true);
}

void ProjectileExploding::ProjectileGo() {
    ProjectileBase::ProjectileGo();
    if (!EnterWorld(m_info.launchCoords)) return;
    m_usesTrajectory ? ThrowAt(GetCharacterOrPoint()) : MoveStraightLine(GetCharacterOrPoint());
    BeginFlight();
}

void ProjectileExploding::CollisionCallback(const CollisionData& collision) {
    // Without the state check, a second contact before the next update would create the impact
    // effect again.
    if (collision.surface == kSurfaceWater || m_state == State::Ending) return;
    ProjectileBase::CollisionCallback(collision);
    ProjectileStop();
}

void ProjectileExploding::ProjectileStop() {
    StopFlightFx();
    CreateImpactFx();
    m_state = State::Ending;
}

void ProjectileExploding::UpdateSelf(int elapsedMs) {
    ProjectileBase::UpdateSelf(elapsedMs);
    if (m_state != State::Ending || IsDeleted()) return;
    const WorldCoords place = GetCoords();
    PlayHitSound(place);
    // Unfiltered, so everybody in the radius is reported, even targets that the projectile already
    // knows.
    if (ProcessExplosion(true, place)) {
        PlayExplodingHitSound(place);
        CreateExploadingImpactFx();
    }
    ProcessFragmentation(0, place);
    DeleteProjectile();
}

}  // namespace GAME
