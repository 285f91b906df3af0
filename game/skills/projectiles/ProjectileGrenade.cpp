/*
 * Throws a grenade that is armed by its first bounce, by a target on its path or by a halt of its
 * flight, and explodes when its countdown runs out. Here the state Ending means armed: Arm sets it
 * together with the countdown, and UpdateSelf counts down and calls Explode. That leads through
 * ProjectileStop, which can leave an area effect behind, to the deletion.
 */
#include "game/skills/projectiles/ProjectileGrenade.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/skills/Skill.h"
#include "game/skills/projectiles/ProjectileAreaEffect.h"

namespace GAME {

REGISTER_CLASS(ProjectileGrenade, ProjectileBase)

void ProjectileGrenade::Load(const LoadTable& record) {
    ProjectileBase::Load(record);
    m_isHarmlessInFlight = record.GetBool("harmlessInFlight");
    m_areaName = record.GetString("aeProjectileName");
    if (!m_areaName.empty()) ObjectManager::CacheEx(m_areaName);
    m_keepsRotation = record.GetBool("disableRotation");
}

void ProjectileGrenade::ProjectileGo() {
    ProjectileBase::ProjectileGo();
    // Stored before BeginFlight, whose first update may already restore this rotation.
    m_launchRotation = m_info.launchCoords.GetRegionCoords();
    if (!EnterWorld(m_info.launchCoords)) return;
    ThrowAt(GetCharacterOrPoint());
    BeginFlight();
}

void ProjectileGrenade::UpdateSelf(int elapsedMs) {
    ProjectileBase::UpdateSelf(elapsedMs);
    if (m_state == State::Idle || IsDeleted()) return;
    if (m_keepsRotation) SetCoords(WorldCoords(GetCoords(), m_launchRotation));
    if (m_state == State::Ending || !m_isHarmlessInFlight) {
        std::vector<unsigned> targets;
        GetTargetsAlongPath(targets, true);
        // A target can only shorten the countdown: with 2000 ms left and a hit time of 500 it
        // becomes 500. Before the first bounce it is still 0, so a target met then sets off the
        // explosion in this same update.
        if (!targets.empty()) Arm(std::min(m_countdown, BoundMs(GetHitTime())));
    } else {
        // GetTargetsAlongPath normally moves this on. Without it, the first search after arming
        // would cover the whole flight so far.
        m_lastPosition = GetCoords();
    }
    if (m_state != State::Ending) return;
    m_countdown -= elapsedMs;
    if (m_countdown < 1) Explode();
}

void ProjectileGrenade::Arm(int countdownMs) {
    m_state = State::Ending;
    m_countdown = countdownMs;
}

// The grenade keeps bouncing, so a collision doesn't end its flight.
void ProjectileGrenade::CollisionCallback(const CollisionData& collision) {
    if (collision.surface == kSurfaceWater) return;
    if (CollidesWithProjectiles() && DynamicCast<ProjectileBase>(collision.other)) Arm(0);
    // Later bounces neither restart the countdown nor make a sound. After Arm(0) the explosion is
    // left to the next update.
    if (m_state == State::Ending) return;
    PlayBounceSound(GetCoords());
    Arm(BoundMs(GetMissTime()));
}

void ProjectileGrenade::Explode() {
    const WorldCoords place = GetCoords();
    if (ProcessExplosion(false, place)) {
        PlayExplodingHitSound(place);
        CreateExploadingImpactFx();
    } else {
        PlayHitSound(place);
    }
    ProcessFragmentation(0, place);
    ProjectileStop();
}

void ProjectileGrenade::ProjectileStop() {
    StopFlightFx();
    CreateImpactFx();
    // Has to precede the deletion, since the area takes its place, launch data and seed from this
    // grenade.
    if (!m_areaName.empty()) LeaveArea();
    DeleteProjectile();
}

void ProjectileGrenade::LeaveArea() {
    Skill* skill = ObjectManager::GetObject<Skill>(m_info.skillId);
    if (!skill) {
        gEngine->Log(kLogFailure, "Failed to spawn grenade sub-projectile (%s) (%s) due to invalid parent skill!",
                     m_areaName.c_str(), GetObjectName().c_str());
        return;
    }
    auto* area = ObjectManager::CreateObjectFromFile<ProjectileAreaEffect>(m_areaName);
    if (!area) {
        gEngine->Log(kLogFailure, "Failed to spawn grenade sub-projectile (%s) (%s)", m_areaName.c_str(),
                     GetObjectName().c_str());
        return;
    }
    constexpr float kStraightUp = 0.9999f;
    const Vec3& forward = GetCoords().GetForward();
    ProjectileInfo info = m_info;
    info.targetId = 0;
    info.targetPoint = GetCoords();
    // The area starts level. If the grenade points almost straight up or down, its flattened
    // direction would be close to zero, so +z replaces it.
    info.launchCoords.LookIn(
        GetCoords(), std::abs(forward.y) < kStraightUp ? Vec3{forward.x, 0, forward.z} : Vec3{0, 0, 1}, {0, 1, 0});
    info.duration = ToInt(skill->GetModifierSum().activeDuration);
    area->LoadInfo(info, m_random.Next());
    if (IsFromCast()) area->SetFromCast();
    // Passed on because ProcessFragmentation does nothing for a projectile marked this way.
    if (IsFromFragment()) area->SetFromFragment();
    skill->EnableProjectiles();
    skill->AddProjectileModifier(area);
    area->Launch();
}

}  // namespace GAME
