/*
 * Advances a clock that wraps at 1 and counts its changes between day and night. Separately, it
 * measures the distance between the boss and player tracked by the Jukebox.
 */
#include "engine/sound/AmbianceManager.h"

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/Jukebox.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"

namespace GAME {

void AmbianceManager::SetTime(double dayFraction) {
    if (!std::isfinite(dayFraction)) return;
    const bool wasDay = GetIsDay();
    // Keeps the fraction: 1.25 becomes 0.25, and -0.25 becomes 0.75.
    m_time = dayFraction - std::floor(dayFraction);
    // Compares only start and end, so a jump from one day into the next counts nothing.
    if (GetIsDay() != wasDay) ++m_numChanges;
}

void AmbianceManager::Update(int elapsedMs) {
    // With a day of 60000 ms, a frame of 30 ms adds 0.0005.
    if (m_dayLength > 0) SetTime(m_time + static_cast<double>(elapsedMs) / m_dayLength);
}

bool AmbianceManager::TargetIsInBossMusicZone() const {
    constexpr float kZoneRadius = 50;
    const Jukebox& jukebox = *gEngine->GetJukebox();
    const Entity* boss = ObjectManager::GetObject<Entity>(jukebox.GetTrackedBoss());
    const Entity* player = ObjectManager::GetObject<Entity>(jukebox.GetTrackedPlayer());
    return boss && player && boss->IsInWorld() && player->IsInWorld() &&
           World::GetDistance(boss->GetCoords(), player->GetCoords()) <= kZoneRadius;
}

}  // namespace GAME
