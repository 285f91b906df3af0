/*
 * Reads a waypoint's radius and whether to run to it, and lists the point in the editor's filter.
 */
#include "game/world/places/PatrolPoint.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/DebugRenderManager.h"

namespace GAME {

REGISTER_CLASS(PatrolPoint, Actor)

// Visible only in the editor.
PatrolPoint::PatrolPoint() { SetVisibility(gEngine->IsEditor()); }

PatrolPoint::~PatrolPoint() {
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
}

void PatrolPoint::Load(const LoadTable& record) {
    Actor::Load(record);
    m_radius = record.GetFloat("radius");
    m_shouldRun = record.GetBool("shouldRun");
}

void PatrolPoint::InitialUpdate() {
    Actor::InitialUpdate();
    // The destructor removes the same id under the same condition; the two have to be changed
    // together.
    if (gEngine->IsEditor()) EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kPatrolPoint);
}

}  // namespace GAME
