/*
 * Holds a radius at a spot of the level. The rest serves the editor, where the point is visible,
 * scaled to its radius, pickable and listed in the filter by its object id.
 */
#include "game/world/places/NpcWanderPoint.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/DebugRenderManager.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(NpcWanderPoint, Actor)

NpcWanderPoint::NpcWanderPoint() { SetVisibility(gEngine->IsEditor()); }

NpcWanderPoint::~NpcWanderPoint() {
    // Takes back what InitialUpdate has added, under the same condition, so that the filter
    // doesn't keep the id of a destroyed object.
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
}

void NpcWanderPoint::Load(const LoadTable& record) {
    Actor::Load(record);
    m_radius = record.GetFloat("radius", 1);
}

void NpcWanderPoint::InitialUpdate() {
    Actor::InitialUpdate();
    if (!gEngine->IsEditor()) return;
    SetScale(GetRadius());
    EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kWanderPoint);
}

// Designers pick it by the sphere of its radius. No ray of the game hits it.
void NpcWanderPoint::GetIntersection(const Ray& ray, Intersection& hit, PhysicsSurface surface, bool) const {
    hit = PickInEditor(*this, GetRadius(), ray, surface);
}

}  // namespace GAME
