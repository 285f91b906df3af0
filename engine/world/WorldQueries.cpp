// The world's spatial queries: shapes, rays, line of sight and the ground.
#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/world/Entity.h"
#include "engine/world/World.h"
#include "engine/world/WorldIndex.h"

namespace GAME {

namespace {

// Stands for no hit, so results can be compared and the smallest taken without a special case.
constexpr float kInfinity = std::numeric_limits<float>::infinity();

// The queries for entities append nothing when this is false, and leave what the list already
// holds.
bool IsInWorld(const Region* region) { return region && !region->IsPrivate(); }

// Regions are shifted against each other but not turned, so the direction stays, and distances
// along the ray can be compared between regions.
Ray ToRegion(const WorldRay& ray, const Region& region) {
    return {region.GetRelativePosition(ray.origin), ray.direction};
}

// The part of a ray above or below a region's ground plan; empty when it passes beside it.
struct Section {
    float from = 0, to = 0;
    bool IsEmpty() const { return from > to; }
};

// Cuts the ray to the stretch between the box's sides in x and then in z. From x = -10 with
// direction 1 and a box from 0 to 128, the stretch runs from 10 to 138, or to the length if that
// is shorter. Height plays no part.
Section GetSection(const Region& region, const Ray& ray, float length) {
    Section section{0, length};
    const ABBox& box = region.GetBoundingBox();
    const auto clip = [&](float origin, float direction, float centre, float halfExtent) {
        if (direction == 0) {
            // A ray parallel to these sides is between them all the way or not at all. The start
            // is never below 0, so an end of -1 makes the section empty.
            if (std::fabs(origin - centre) > halfExtent) section.to = -1;
            return;
        }
        const float a = (centre - halfExtent - origin) / direction, b = (centre + halfExtent - origin) / direction;
        // With a negative direction the far side gives the smaller distance, so the two are put in
        // order first.
        section.from = std::max(section.from, std::min(a, b));
        section.to = std::min(section.to, std::max(a, b));
    };
    clip(ray.origin.x, ray.direction.x, box.centre.x, box.halfExtents.x);
    clip(ray.origin.z, ray.direction.z, box.centre.z, box.halfExtents.z);
    return section;
}

// Where a ray first goes from above the ground to below it.
float GetDistanceToGround(const Region& region, const Ray& ray, const Section& section) {
    const RegionInfo& info = region.GetInfo();
    const auto getPoint = [&](float distance) { return ray.origin + ray.direction * distance; };
    if (info.heights.empty()) {
        // A level or rising ray can't come down through flat ground; -1 lies before any section
        // and so ends as no hit. From 10 m above with a slope of -0.5 the distance is 20.
        const float distance = ray.direction.y < 0 ? (info.ground - ray.origin.y) / ray.direction.y : -1;
        return distance >= section.from && distance <= section.to ? distance : kInfinity;
    }
    const auto getClearance = [&](float distance) {
        // Rounding may put the ends of the section just outside.
        const Vec3 point = getPoint(distance);
        const float x = std::clamp(point.x, 0.0f, info.size.x), z = std::clamp(point.z, 0.0f, info.size.z);
        return point.y - region.GetGroundHeight({x, 0, z});
    };
    // Half the spacing of the heights, but not less than 1/4096 of the section, which bounds the
    // number of samples.
    const float step = std::max(info.heightSpacing * 0.5f, (section.to - section.from) / 4096);
    float above = section.from;
    // A ray that starts under the ground has no hit until it has come out and gone in again.
    bool isAbove = getClearance(above) >= 0;
    while (above < section.to) {
        float below = std::min(above + step, section.to);
        const bool isNextAbove = getClearance(below) >= 0;
        if (isAbove && !isNextAbove) {
            // The ground lies between the two ends, the first not under it and the second under
            // it. Each round halves the gap, so 16 of them leave 1/65536 of a step.
            for (int i = 0; i < 16; ++i) {
                const float middle = (above + below) * 0.5f;
                (getClearance(middle) >= 0 ? above : below) = middle;
            }
            return below;
        }
        isAbove = isNextAbove;
        above = below;
    }
    return kInfinity;
}

// Water that isn't finite counts as none. A ray that starts under the surface gets a negative
// distance and so no hit.
float GetDistanceToWater(const Region& region, const Ray& ray, const Section& section) {
    const float water = region.GetInfo().water;
    if (!std::isfinite(water) || ray.direction.y >= 0) return kInfinity;
    const float distance = (water - ray.origin.y) / ray.direction.y;
    return distance >= section.from && distance <= section.to ? distance : kInfinity;
}

// Bounds and walls share their indices. The turned box is tested only if its bounds are reached no
// later than the nearest wall so far.
float GetDistanceToWalls(const Region& region, const Ray& ray, float length) {
    float nearest = kInfinity;
    const std::vector<OBBox>& walls = region.GetInfo().walls;
    const std::vector<ABBox>& bounds = region.GetWallBounds();
    for (size_t i = 0; i < walls.size(); ++i)
        if (IntersectRay(ray, bounds[i]) <= std::min(length, nearest))
            nearest = std::min(nearest, IntersectRay(ray, walls[i]));
    return nearest <= length ? nearest : kInfinity;
}

}  // namespace

void World::GetEntitiesInSphere(std::vector<Entity*>& out, Region* region, const Sphere& sphere, bool, int) const {
    if (IsInWorld(region)) m_index->FindInSphere(out, *region, sphere);
}

// An entity needs just one of the bits. With 0 nothing is found, since that is still a filter and
// not the absence of one.
void World::GetTaggedEntitiesInSphere(std::vector<Entity*>& out, Region* region, const Sphere& sphere,
                                      uint32_t anyOfTags) const {
    if (IsInWorld(region)) m_index->FindInSphere(out, *region, sphere, anyOfTags);
}

void World::GetEntitiesInCone(std::vector<Entity*>& out, const WorldVec3& apex, const Vec3& direction, float fullAngle,
                              float distance) const {
    if (IsInWorld(apex.GetRegion()))
        m_index->FindInCone(out, *apex.GetRegion(), {apex.GetRegionPosition(), direction.Normalized()}, fullAngle,
                            distance);
}

// The direction is used as it is, so the length is in metres only if the direction has length 1.
void World::GetEntitiesAroundRay(std::vector<Entity*>& out, const WorldRay& ray, float length, float radius) const {
    const Region* region = ray.origin.GetRegion();
    if (IsInWorld(region))
        m_index->FindAroundRay(out, *region, {ray.origin.GetRegionPosition(), ray.direction}, length, radius);
}

void World::GetEntitiesInFrustum(std::vector<Entity*>& out, const WorldFrustum& frustum) const {
    if (IsInWorld(frustum.region)) m_index->FindInFrustum(out, *frustum.region, frustum.frustum);
}

// Visits entities whose boxes the ray touches, the nearest box first, until the visitor returns
// false. Each call gets the ray in the space of the entity's own region.
template <class Visit>
void World::VisitRay(const WorldRay& ray, float length, Visit visit) const {
    // Entities may query the world from their callbacks, so the list is moved out meanwhile.
    std::vector<Entity*> entities = std::exchange(m_onRay, {});
    // The index appends, so what the last ray left must go; the memory is kept for reuse.
    entities.clear();
    GetEntitiesAroundRay(entities, ray, length, 0);
    for (Entity* entity : entities)
        if (!visit(*entity, ToRegion(ray, *entity->GetRegion()))) break;
    m_onRay = std::move(entities);
}

void World::GetAllIntersections(std::vector<WorldIntersection>& out, const WorldRay& ray, float length,
                                bool nearestFirst) const {
    // Only what this call adds is sorted; earlier results stay in front as they were.
    const size_t first = out.size();
    VisitRay(ray, length, [&](Entity& entity, const Ray& regionRay) {
        WorldIntersection hit{{}, entity.GetRegion(), &entity};
        entity.GetIntersection(regionRay, hit, kSurfaceNone, false);
        if (hit.distance <= length) out.push_back(hit);
        return true;
    });
    std::sort(out.begin() + first, out.end(), [=](const WorldIntersection& a, const WorldIntersection& b) {
        // Equal distances fall through to the id, which keeps the order the same from run to run.
        if (nearestFirst && a.distance != b.distance) return a.distance < b.distance;
        return a.entity->GetObjectId() < b.entity->GetObjectId();
    });
}

// Goes through water, ground and walls of all regions first, because the nearest of these limits
// how far entities have to be searched.
WorldIntersection World::GetIntersection(const WorldRay& ray, int mask) const {
    WorldIntersection nearest;
    if (!IsInWorld(ray.origin.GetRegion())) return nearest;
    // The ray has no length of its own, so the farthest end of its sections serves as one for the
    // entities.
    float worldEnd = 0;
    for (const auto& [id, region] : m_regions) {
        const Ray regionRay = ToRegion(ray, *region);
        const Section section = GetSection(*region, regionRay, std::numeric_limits<float>::max());
        if (section.IsEmpty()) continue;
        worldEnd = std::max(worldEnd, section.to);
        const auto take = [&](float distance, uint32_t surface) {
            // The first of equal distances stays, so where water and ground meet the surface is
            // water.
            if (distance >= nearest.distance) return;
            nearest = {{distance, regionRay.origin + regionRay.direction * distance, surface}, region.get(), nullptr};
        };
        if (mask & kHitGround) {
            take(GetDistanceToWater(*region, regionRay, section), kSurfaceWater);
            take(GetDistanceToGround(*region, regionRay, section), kSurfaceDefault);
        }
        if (mask & kHitWalls) take(GetDistanceToWalls(*region, regionRay, section.to), kSurfaceDefault);
    }
    if (mask & kHitStaticEntities) {
        // With a wall at 30 m and the world ending at 200 m, entities are searched up to 30 m
        // only.
        VisitRay(ray, std::min(worldEnd, nearest.distance), [&](Entity& entity, const Ray& regionRay) {
            if (!entity.IsStatic() || !entity.GetIsPartOfLevel() || !entity.IsVisible()) return true;
            WorldIntersection hit{{}, entity.GetRegion(), &entity};
            entity.GetIntersection(regionRay, hit, kSurfaceNone, false);
            if (hit.distance < nearest.distance) nearest = hit;
            // The search goes on after a hit, because the order is that of the boxes, and an
            // entity with a farther box may itself be hit sooner.
            return true;
        });
    }
    return nearest;
}

// Ground, walls and entities can block the sight; water is not asked. From outside the world
// nothing is in sight.
bool World::CheckLOS(const WorldRay& ray, float distance) const {
    if (!IsInWorld(ray.origin.GetRegion())) return false;
    for (const auto& [id, region] : m_regions) {
        const Ray regionRay = ToRegion(ray, *region);
        const Section section = GetSection(*region, regionRay, distance);
        if (section.IsEmpty()) continue;
        // A ray aimed at a character's feet ends on the ground, and must not count as blocked by it.
        constexpr float kTolerance = 0.01f;
        // With a distance of 20, ground at 19.995 doesn't block and ground at 19.9 does. Walls get
        // no such allowance.
        if (GetDistanceToGround(*region, regionRay, section) < distance - kTolerance) return false;
        if (GetDistanceToWalls(*region, regionRay, distance) < distance) return false;
    }
    bool isFree = true;
    // The assignment both records the answer and ends the visit at the first entity that blocks.
    VisitRay(ray, distance,
             [&](Entity& entity, const Ray& regionRay) { return isFree = entity.CheckLOS(regionRay, distance); });
    return isFree;
}

// The height is in the space of the place's own region, or infinite if there is no region or none
// covers the place.
float World::GetFloorHeight(const WorldVec3& place) const {
    const Region* region = place.GetRegion();
    if (!region) return kInfinity;
    if (region->CoversGround(place.GetRegionPosition())) return region->GetGroundHeight(place.GetRegionPosition());
    const WorldVec3 moved = Resolve(place);
    if (!moved.GetRegion()) return kInfinity;
    const float height = moved.GetRegion()->GetGroundHeight(moved.GetRegionPosition());
    // The other region may lie at another height: a floor at 2 in a region 8 m higher is at 10
    // here.
    return region->GetRelativePosition({moved.GetRegion(), {0, height, 0}}).y;
}

WorldVec3 World::Resolve(const WorldVec3& place) const {
    Region* own = place.GetRegion();
    // The own region wins wherever it covers the ground, even if another fits the height better.
    if (!own || own->IsPrivate() || own->CoversGround(place.GetRegionPosition())) return place;
    // Of several regions above each other, take the one whose height fits best, and of those that fit alike the one
    // whose ground is nearest: the ceiling of a storey is the floor of the next.
    WorldVec3 best;
    // Pairs compare by their first number and only then by the second. At height 4 between storeys
    // with floors at 0 and 4, both may miss by 0, and then 0 beats 4 for the upper one.
    std::pair bestMiss(kInfinity, kInfinity);
    for (const auto& [id, region] : m_regions) {
        const Vec3 position = region->GetRelativePosition(place);
        if (!region->CoversGround(position)) continue;
        const std::pair miss(region->GetVerticalDistance(position),
                             std::fabs(position.y - region->GetGroundHeight(position)));
        if (miss >= bestMiss) continue;
        best = {region.get(), position};
        bestMiss = miss;
    }
    // Has no region if none covers the place, which callers must check.
    return best;
}

Vec3 World::GetDirection(const WorldVec3& from, const WorldVec3& to) { return (to - from).Normalized(); }

}  // namespace GAME
