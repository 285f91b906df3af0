/*
 * Provides a marker for patrols that holds a radius and a running flag from its record and takes
 * no action itself.
 */
#include "game/world/PatrolPoint.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(PatrolPoint, Actor)

// Only designers see it.
PatrolPoint::PatrolPoint() { SetVisibility(gEngine->IsEditor()); }

void PatrolPoint::Load(const LoadTable& record) {
    Actor::Load(record);
    m_radius = record.GetFloat("radius");
    m_shouldRun = record.GetBool("shouldRun");
}

}  // namespace GAME
