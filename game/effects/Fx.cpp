#include "game/effects/Fx.h"

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(Fx, Entity)

void Fx::Load(const LoadTable& record) { m_disturbanceRadius = record.GetFloat("disturbanceRadius"); }

void Fx::SetParent(Entity* parent) { m_followedId = parent ? parent->GetObjectId() : 0; }

WorldCoords Fx::GetMyWorldCoords() const {
    const Entity* followed = ObjectManager::GetObject<Entity>(m_followedId);
    return followed ? followed->GetCoords() : GetCoords();
}

void Fx::AnimationCallback(int channel, const Name& event) {
    static const Name kDisplaceGrass = "DisplaceGrass";
    Entity::AnimationCallback(channel, event);
    if (event == kDisplaceGrass)
        gEngine->GetWorld()->CreatePointDisturbance(GetMyWorldCoords(), m_disturbanceRadius, 5, true, 0);
}

// A ball of one metre.
void Fx::GetIntersection(const Ray& ray, Intersection& out, PhysicsSurface surface, bool) const {
    out = {};
    if (surface == kSurfaceDefault || !gEngine->IsEditor()) return;
    const Vec3 toCentre = GetCoords().GetRegionPosition() - ray.origin;
    const float distanceSquared = toCentre.LengthSquared();
    if (distanceSquared <= 1) {
        out.distance = 0;
    } else {
        const float onRay = toCentre.Dot(ray.direction);
        const float besideSquared = distanceSquared - onRay * onRay;
        if (onRay < 0 || besideSquared > 1) return;
        out.distance = onRay - std::sqrt(1 - besideSquared);
    }
    out.point = ray.origin + ray.direction * out.distance;
    out.surface = kSurfaceDefault;
}

}  // namespace GAME
