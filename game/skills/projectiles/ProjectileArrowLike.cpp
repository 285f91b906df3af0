#include "game/skills/projectiles/ProjectileArrowLike.h"

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"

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

// Arrows of a volley fly past each other.
bool ProjectileArrowLike::PhysicsTest(const Entity* other) const { return !DynamicCast<ProjectileArrowLike>(other); }

// Only level geometry, including houses and rocks, stops the arrow here; moving entities don't.
void ProjectileArrowLike::CollisionCallback(const CollisionData& collision) {
    const bool isLevel = !collision.other || collision.other->IsStatic();
    if (!isLevel || collision.surface == kSurfaceWater) return;
    ProjectileBase::CollisionCallback(collision);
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
    coords.Translate(coords.GetForward() * 0.5f);
    if (coords.GetRegion()) SetCoords(coords);
}

}  // namespace GAME
