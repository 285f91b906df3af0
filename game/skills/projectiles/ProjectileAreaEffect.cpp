/*
 * Runs a stationary area on two countdowns in ms: the time it has left and the time until its next
 * pulse. ProjectileGo places the area, sets both and begins the flight; UpdateSelf then takes the
 * timer's elapsed time off both and either ends the area or lets it pulse. A pulse makes the
 * explosion, throws the fragments and then tells the skills which friends are in range.
 */
#include "game/skills/projectiles/ProjectileAreaEffect.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxPak.h"
#include "game/skills/Skill.h"

namespace GAME {

REGISTER_CLASS(ProjectileAreaEffect, ProjectileBase)

void ProjectileAreaEffect::Load(const LoadTable& record) {
    constexpr int kLeastInterval = 400;  // ms
    ProjectileBase::Load(record);
    m_areaEffectName = record.GetString("areaEffect");
    m_targetInterval = std::max(BoundMs(record.GetInt("targetInterval", 1000)), kLeastInterval);
}

// An area that lasts longer than one interval waits that interval before its first pulse; any other pulses at once.
void ProjectileAreaEffect::ProjectileGo() {
    ProjectileBase::ProjectileGo();
    WorldCoords place = m_info.launchCoords;
    if (const WorldVec3 aim = GetCharacterOrPoint(); aim.GetRegion()) place.Translation(aim);  // fragments have no aim
    // A false from EnterWorld means that the projectile is already deleted, so nothing more may be
    // started on it.
    if (AddToWorld() && !EnterWorld(place)) return;
    m_timeLeft = BoundMs(m_info.duration * 1000.0);
    // With a duration of 5 s and an interval of 1000, the first pulse comes after 1000 ms. With 1
    // s, 1000 < 1000 is false, so the countdown starts at 0.
    m_pulseCountdown = m_targetInterval < m_timeLeft ? m_targetInterval : 0;
    m_timer.Reset();
    BeginFlight();
    FxPak::Play(m_areaEffectName, place);
}

void ProjectileAreaEffect::UpdateSelf(int elapsedMs) {
    ProjectileBase::UpdateSelf(elapsedMs);
    if (IsDeleted()) return;
    m_timer.Update();
    if (m_state != State::Flying) return;
    m_timeLeft -= m_timer.GetElapsedTime();
    m_pulseCountdown -= m_timer.GetElapsedTime();
    const bool isLaunch = elapsedMs < 1;
    // In an update of 0 ms, an area with no time left still pulses instead of ending.
    if (m_timeLeft <= 0 && !isLaunch)
        ProjectileStop();
    else if (m_pulseCountdown < 1)
        Pulse();
}

// The time by which a frame overshoots counts towards the next pulse.
void ProjectileAreaEffect::Pulse() {
    // At -30 with an interval of 400, the next wait is 370 ms. After a long stall, -900 becomes 1
    // rather than -500, so missed pulses don't pile up.
    m_pulseCountdown = std::max(m_pulseCountdown + m_targetInterval, 1);
    m_info.areaPulse = true;
    ProcessExplosion(true, GetCoords());
    // Without this, targets struck by this pulse would still count as already hit at the next one.
    SetFilteredTargets({});
    ProcessFragmentation(0, GetCoords());
    ProcessFriendsInArea();
}

// The friends include the owner.
void ProjectileAreaEffect::ProcessFriendsInArea() {
    const WorldCoords place = GetCoords();
    for (const ProjectileTracking& tracking : GetModifiers()) {
        if (!(tracking.explosionRadius > 0)) continue;
        std::vector<unsigned> friends;
        gGameEngine->GetTargetsInRadius(m_info.factions, place, tracking.explosionRadius, friends, 0, /*friends=*/true,
                                        /*includeHiding=*/false);
        Skill* skill = ObjectManager::GetObject<Skill>(tracking.skillId);
        if (skill && !friends.empty()) skill->TargetFriendInformation(m_info, place, friends);
    }
}

void ProjectileAreaEffect::ProjectileStop() {
    StopFlightFx();
    CreateImpactFx();
    PlayHitSound(GetCoords());
    m_state = State::Ending;
    DeleteProjectile();
}

void ProjectileAreaEffect::PlaySwipeSound(const WorldVec3&) { ProjectileBase::PlaySwipeSound(m_info.targetPoint); }

}  // namespace GAME
