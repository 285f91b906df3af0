/*
 * Finds what a body moving in a straight line meets first. The nearest wall is found first, then
 * the entities around the ray are tried, and a nearer one replaces it. An entity counts only if
 * its category is in the mask, the two don't belong together and both actors agree to the contact.
 * Rays are converted into the coordinates of the region concerned, while the resulting distance is
 * always measured along the body's own path.
 */
#include "engine/physics/PhysicsObstacles.h"

#include <cmath>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"

namespace GAME {

namespace {

Vec3 GetNormal(const OBBox& box, const Vec3& point) {
    const Vec3 local = box.frame.Inverse().TransformPoint(point);
    // Dividing by the half extents puts every face at 1. With half extents of 2, 1, 1 the local
    // point 1.5, 1, 0 becomes 0.75, 1, 0 and so lies on the top face, although its x is larger. On
    // an edge up wins over right, and right over forward.
    const float x = local.x / box.halfExtents.x, y = local.y / box.halfExtents.y, z = local.z / box.halfExtents.z;
    // The point lies on the face along whose axis it is farthest from the centre.
    if (std::fabs(y) >= std::fabs(x) && std::fabs(y) >= std::fabs(z)) return box.frame.up * std::copysign(1.0f, y);
    return std::fabs(x) >= std::fabs(z) ? box.frame.right * std::copysign(1.0f, x)
                                        : box.frame.forward * std::copysign(1.0f, z);
}

// Recognises the box that was hit by its distance along the ray, with a tolerance for rounding. If
// no box matches, the bounding box takes its place.
Vec3 GetNormal(const Actor& actor, const Ray& ray, float distance) {
    const Vec3 point = ray.origin + ray.direction * distance;
    constexpr float kSameHit = 0.001f;
    for (unsigned i = 0; i < actor.GetNumHitBoxes(); ++i) {
        const OBBox box = actor.GetHitBox(static_cast<int>(i));
        if (std::fabs(IntersectRay(ray, box) - distance) < kSameHit) return GetNormal(box, point);
    }
    const ABBox& bounds = actor.GetRegionBoundingBox();
    Coords frame;
    frame.origin = bounds.centre;
    return GetNormal({frame, bounds.halfExtents}, point);
}

bool AreOfOneOwner(const Entity& a, const Entity& b) {
    const unsigned ownerOfA = a.GetOwner(), ownerOfB = b.GetOwner();
    // Owner 0 means none; without that check all actors without an owner would count as belonging
    // together.
    return ownerOfA == b.GetObjectId() || ownerOfB == a.GetObjectId() || (ownerOfA != 0 && ownerOfA == ownerOfB);
}

bool CanTouch(const Actor& owner, uint32_t mask, const Actor& other) {
    const uint32_t category = GetPhysicsCategory(other);
    if (!(mask & category) || AreOfOneOwner(owner, other)) return false;
    // Whatever the mask says, a projectile can be touched only if its own type is
    // kCollideProjectiles.
    if (category == kPhysicsProjectile && other.GetCollisionType() != Entity::kCollideProjectiles) return false;
    return owner.PhysicsTest(&other) && other.PhysicsTest(&owner);
}

// How far another projectile flies in the same step. Without it two fast ones would pass through each other.
Vec3 GetApproach(const Actor& other) {
    constexpr float kStep = PhysicsEngine::kStepMs / 1000.0f;  // seconds
    return other.PhysicsIsSimulated() && GetPhysicsCategory(other) == kPhysicsProjectile ? other.GetMotion() * kStep
                                                                                         : Vec3();
}

void FindWall(const WorldRay& ray, float length, PhysicsTouch& nearest) {
    for (const Region* region : gEngine->GetWorld()->GetLoadedRegions()) {
        const Ray regionRay{region->GetRelativePosition(ray.origin), ray.direction};
        // The sphere around the start holds the whole path, so a region outside it can't contain a
        // touched wall.
        if (!Intersects(region->GetBoundingBox(), Sphere{regionRay.origin, length})) continue;
        const RegionInfo& info = region->GetInfo();
        for (size_t i = 0; i < info.walls.size(); ++i) {
            // Tries the wall's bounds before the exact box. Bounds and walls share their index.
            if (IntersectRay(regionRay, region->GetWallBounds()[i]) > length) continue;
            const float distance = IntersectRay(regionRay, info.walls[i]);
            // A distance of 0 means that the ray starts inside the wall.
            if (distance == 0 || distance > length || distance >= nearest.distance) continue;
            nearest = {distance, GetNormal(info.walls[i], regionRay.origin + regionRay.direction * distance)};
        }
    }
}

}  // namespace

uint32_t GetPhysicsCategory(const Actor& actor) {
    // The first body speaks for the whole system. Until setup has made one, the collision type
    // decides.
    if (const PhysicsSystem2* system = PhysicsEngine::Get()->GetSystem(actor); system && system->GetNumBodies() > 0)
        return system->GetBody(0)->GetCategory();
    switch (actor.GetCollisionType()) {
        case Entity::kCollideItem:
            return 0;
        case Entity::kCollideProjectile:
        case Entity::kCollideProjectiles:
            return kPhysicsProjectile;
        case Entity::kCollideDefault:
            break;
    }
    // Only actors that block paths count as level geometry; characters never do.
    if (actor.OccludesPathing()) return kPhysicsLevel;
    if (actor.IsStatic() || !actor.IsVisible()) return 0;
    return kPhysicsCharacter;
}

PhysicsTouch FindTouch(const Actor& owner, uint32_t mask, const WorldRay& ray, float length) {
    PhysicsTouch nearest;
    if (mask & kPhysicsLevel) FindWall(ray, length, nearest);

    // PhysicsTest must not lead back into FindTouch, which would refill this list while the loop
    // below runs over it.
    static std::vector<Entity*> entities;  // kept, so that a step allocates nothing
    entities.clear();
    constexpr float kMostApproach = 1;  // metres that another projectile flies in a step
    // A projectile beside the ray may fly into it during the step, so the search is widened by 1
    // m, which covers speeds up to 62.5 metres per second.
    gEngine->GetWorld()->GetEntitiesAroundRay(entities, ray, length, mask & kPhysicsProjectile ? kMostApproach : 0);
    for (const Entity* entity : entities) {
        const Actor* other = entity == &owner ? nullptr : DynamicCast<Actor>(entity);
        if (!other || !CanTouch(owner, mask, *other)) continue;
        // Treats the other as standing still and adds its movement, reversed, to the path. If the
        // path is 0.5 long and a projectile comes 0.3 toward it, the ray covers 0.8.
        const Vec3 way = ray.direction * length - GetApproach(*other);
        const Ray regionRay{other->GetRegion()->GetRelativePosition(ray.origin), way.Normalized()};
        if (GetPhysicsCategory(*other) == kPhysicsLevel && other->CheckLOS(regionRay, length))
            continue;  // an open door
        Intersection hit;
        other->GetIntersection(regionRay, hit, kSurfaceDefault, false);
        // Scales the hit back to the body's own path: 0.4 along a relative path of 0.8 is 0.25
        // along one of 0.5.
        const float distance = hit.distance * length / way.Length();
        if (hit.distance == 0 || distance > length || distance >= nearest.distance) continue;
        nearest = {distance, GetNormal(*other, regionRay, hit.distance), other->GetObjectId()};
    }
    return nearest;
}

}  // namespace GAME
