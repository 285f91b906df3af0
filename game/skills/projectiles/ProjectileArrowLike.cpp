/*
 * Flies an arrow until it strikes a target, spends its range or runs into an obstacle. Each of
 * these ends goes through ProjectileStop, which turns Flying into Ending and sets how long the
 * arrow stays; UpdateSelf counts that time down and then deletes it. A stop time of 0 means
 * deletion in the next update, not at once.
 */
#include "game/skills/projectiles/ProjectileArrowLike.h"

#include "engine/physics/PhysicsSystem2.h"

namespace GAME {

REGISTER_CLASS(ProjectileArrowLike, ProjectileBase)

void ProjectileArrowLike::ProjectileGo() {
    ProjectileBase::ProjectileGo();
    if (ShootAtTarget()) BeginFlight();
}

void ProjectileArrowLike::UpdateSelf(int elapsedMs) {
    ProjectileBase::UpdateSelf(elapsedMs);
    if (IsDeleted()) return;
    m_stopTimer -= elapsedMs;
    if (m_state == State::Flying) {
        if (StrikePathTargets() || HasReachedItsRange()) ProjectileStop(0);
    } else if (m_state == State::Ending && m_stopTimer < 1) {
        DeleteProjectile();
    }
}

// Other projectiles don't stop an arrow, although a fireball bursts on it.
bool ProjectileArrowLike::PhysicsSetup(PhysicsSystem2* system) {
    ProjectileBase::PhysicsSetup(system);
    if (PhysicsBody* body = system->GetBody(0)) body->SetPassedCategories(kPhysicsProjectile);
    return true;
}

// Only what blocks paths stops the arrow here: the level, rocks and closed gates.
void ProjectileArrowLike::CollisionCallback(const CollisionData& collision) {
    const bool blocks = !collision.other || collision.other->OccludesPathing();
    if (!blocks || collision.surface == kSurfaceWater) return;
    ProjectileBase::CollisionCallback(collision);
    // Searches the last stretch of the path before the obstacle. If a target there ends the
    // flight, the state is no longer Flying and the arrow doesn't stick in the obstacle.
    if (m_state == State::Flying) UpdateSelf(0);
    if (m_state != State::Flying) return;
    ProjectileStop(BoundMs(GetMissTime()));
    Penetrate();
}

void ProjectileArrowLike::ProjectileStop(int stopTimeMs) {
    m_stopTimer = stopTimeMs;
    m_state = State::Ending;
    StopFlightFx();
}

void ProjectileArrowLike::Penetrate() {
    WorldCoords coords = GetCoords();
    // Pushes the arrow 0.5 along its forward axis, into what it has hit. If that point lies in no
    // region, the arrow stays where it is.
    coords.Translate(coords.GetForward() * 0.5f);
    if (coords.GetRegion()) SetCoords(coords);
}

}  // namespace GAME
