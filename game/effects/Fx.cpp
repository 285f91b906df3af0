/*
 * Gives effects a position that can be borrowed from another entity, and bends the grass there
 * when an animation event asks for it.
 */
#include "game/effects/Fx.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

REGISTER_CLASS(Fx, Entity)

void Fx::Load(const LoadTable& record) { m_disturbanceRadius = record.GetFloat("disturbanceRadius"); }

void Fx::SetParent(Entity* parent) { m_followedId = parent ? parent->GetObjectId() : 0; }

WorldCoords Fx::GetMyWorldCoords() const {
    // The entity is looked up by id at each call instead of being held by pointer. Without one, or
    // when the lookup finds nothing, the effect's own position counts.
    const Entity* followed = ObjectManager::GetObject<Entity>(m_followedId);
    return followed ? followed->GetCoords() : GetCoords();
}

void Fx::AnimationCallback(int channel, const Name& event) {
    // Static, so that the name is created once and later events need only a comparison.
    static const Name kDisplaceGrass = "DisplaceGrass";
    Entity::AnimationCallback(channel, event);
    if (event == kDisplaceGrass)
        gEngine->GetWorld()->CreatePointDisturbance(GetMyWorldCoords(), m_disturbanceRadius, 5, true, 0);
}

// The editor picks an effect by a sphere with a radius of one metre.
void Fx::GetIntersection(const Ray& ray, Intersection& out, PhysicsSurface surface, bool) const {
    out = PickInEditor(*this, 1, ray, surface);
}

}  // namespace GAME
