/*
 * Helpers for creating, placing, finding and turning objects in the world. They pass the work to
 * ObjectManager and the engine's World, and add the clean-up of entities that couldn't be placed
 * and the geometry for facing and sorting.
 */
#include "game/foundation/ObjectHelpers.h"

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"

namespace GAME {

EffectEntity* CreateEffectEntityFromFile(const std::string& recordName) {
    return ObjectManager::CreateObjectFromFile<EffectEntity>(recordName);
}

SoundPak* LoadSoundPak(const std::string& recordName) {
    return ObjectManager::CreateObjectFromFile<SoundPak>(recordName);
}

void GetEntitiesInSphere(std::vector<Entity*>& out, Region* region, const Sphere& sphere) {
    gEngine->GetWorld()->GetEntitiesInSphere(out, region, sphere);
}

static bool DestroyUnless(bool isPlaced, Entity* entity) {
    // After a false result the caller's pointer is dangling and must not be used.
    if (!isPlaced) ObjectManager::DestroyObject(entity);
    return isPlaced;
}

bool PlaceOrDestroy(Entity* entity, const WorldCoords& place, bool preload) {
    return DestroyUnless(gEngine->GetWorld()->AddEntity(entity, place, preload), entity);
}

bool PlaceOrDestroy(Entity* entity, const WorldVec3& place, bool preload) {
    return DestroyUnless(gEngine->GetWorld()->AddEntity(entity, place, preload), entity);
}

WorldVec3 GetPlaceOfMass(const Entity& entity) { return entity.GetCoords().TransformPoint(entity.GetCenterOfMass()); }

Intersection PickInEditor(const Entity& marker, float radius, const Ray& regionRay, PhysicsSurface surface) {
    if (surface == kSurfaceDefault || !gEngine->IsEditor()) return {};
    return Intersect(regionRay, {marker.GetCoords().GetRegionPosition(), radius});
}

Coords GetTurnToFace(const WorldCoords& bearer, const WorldVec3& place) {
    // Dropping the height keeps the turn purely horizontal, however far above or below the place
    // is.
    constexpr auto flatten = [](const Vec3& v) { return Vec3{v.x, 0, v.z}.Normalized(); };
    const Vec3 wanted = flatten(place - bearer), facing = flatten(bearer.GetForward());
    // Rounding can push the product of two unit vectors just past 1, where acos gives NaN.
    const float angle = std::acos(std::clamp(facing.Dot(wanted), -1.0f, 1.0f));
    // The angle from acos has no sign, so the cross product picks the side. Facing (0,0,1) and
    // wanting (1,0,0) gives -1, hence a turn of +90 degrees; wanting (-1,0,0) gives 1, hence -90.
    const bool isToTheLeft = facing.x * wanted.z - facing.z * wanted.x > 0;
    Coords turn;
    turn.Rotate({0, 1, 0}, isToTheLeft ? -angle : angle);
    return turn;
}

bool CloserToPoint::operator()(const Entity* a, const Entity* b) const {
    // Squared distances sort like the distances themselves and need no root. The strict comparison
    // is what the sort algorithms require; equally distant entities count as equivalent.
    return World::GetDistanceSquared(point, a->GetCoords()) < World::GetDistanceSquared(point, b->GetCoords());
}

}  // namespace GAME
