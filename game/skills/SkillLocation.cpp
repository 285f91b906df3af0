/*
 * Reports three moments of an actor's life, its load, first update and destruction, as events that
 * carry its object id and name. In the editor it also shows the actor and enters it in a filter,
 * which the destructor undoes.
 */
#include "game/skills/SkillLocation.h"

#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "game/foundation/GameEvents.h"

namespace GAME {

REGISTER_CLASS(SkillLocation, Actor)

template <class Event>
static void Announce(const SkillLocation& location) {
    Event event;
    event.objectId = location.GetObjectId();
    event.objectName = location.GetObjectName();
    EventManager::Send(event);
}

void SkillLocation::Load(const LoadTable& record) {
    ForceDefaultMeshFile("System/Meshes/Sphere.msh");
    Actor::Load(record);
    Announce<GameEvent_GenericEntityLoad>(*this);
}

void SkillLocation::InitialUpdate() {
    Actor::InitialUpdate();
    SetVisibility(gEngine->IsEditor());
    if (gEngine->IsEditor()) EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kSkillLocation);
    Announce<GameEvent_GenericEntityInitialUpdate>(*this);
}

void SkillLocation::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    if (gEngine->IsCharacterDataLogEnabled()) DebugRender();
}

SkillLocation::~SkillLocation() {
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
    // The Actor base still exists while this body runs, so the id and name can still be read.
    Announce<GameEvent_GenericEntityDestroy>(*this);
}

}  // namespace GAME
