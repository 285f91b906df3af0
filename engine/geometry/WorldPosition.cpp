/*
 * Moves, turns and compares positions that are stored as a region and coordinates within it.
 * Translate lets the world resolve the region again, so it needs a running engine with a world,
 * while turning and TransformPoint stay in the current region. Regions are only shifted against
 * each other, never turned, so axes hold across them. A missing region shows up as an infinite
 * difference, which callers here test before using it.
 */
#include "engine/geometry/WorldPosition.h"

#include <cmath>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"

namespace GAME {

void WorldVec3::Translate(const Vec3& offset, bool toFloor) {
    // The offset counts in the old region's coordinates. The assignment replaces region and
    // position together, but in a WorldCoords it leaves the axes alone.
    m_position += offset;
    *this = gEngine->GetWorld()->Resolve(*this);
    if (toFloor) PutOnFloor();
}

bool WorldVec3::TranslateToFloor(const Vec3& offset) {
    WorldVec3 moved = *this;
    moved.Translate(offset, true);
    if (!moved.m_region) return false;
    *this = moved;
    return true;
}

void WorldVec3::PutOnFloor() {
    if (!m_region) return;
    const float height = gEngine->GetWorld()->GetFloorHeight(*this);
    if (std::isfinite(height))
        m_position.y = height;
    else
        *this = WorldVec3();
}

Vec3 SubtractAcrossRegions(const WorldVec3& to, const WorldVec3& from) {
    const Region *toRegion = to.GetRegion(), *fromRegion = from.GetRegion();
    if (!toRegion || !fromRegion) {
        constexpr float kInfinity = std::numeric_limits<float>::infinity();
        return {kInfinity, kInfinity, kInfinity};
    }
    const Vec3 difference = to.GetRegionPosition() - from.GetRegionPosition();
    if (toRegion == fromRegion) return difference;
    // Subtracting as integers first keeps large offsets exact. From x = 98 in a region at 200 to x
    // = 2 in one at 300 it is -96 + 100 = 4.
    const IntVec3 a = toRegion->GetOffsetFromWorld(), b = fromRegion->GetOffsetFromWorld();
    return difference +
           Vec3{static_cast<float>(a.x - b.x), static_cast<float>(a.y - b.y), static_cast<float>(a.z - b.z)};
}

WorldCoords::WorldCoords(Region* region, const Coords& coords) : WorldVec3(region, coords.origin) { SetAxes(coords); }
WorldCoords::WorldCoords(const WorldVec3& place, const Coords& axes) : WorldVec3(place) { SetAxes(axes); }

void WorldCoords::SetAxes(const Coords& coords) {
    m_right = coords.right;
    m_up = coords.up;
    m_forward = coords.forward;
}

void WorldCoords::Orthonormalize() { SetAxes(Coords::FromForwardUp({}, m_forward, m_up)); }

void WorldCoords::Rotate(const Vec3& axis, float radians) {
    Coords coords = GetRegionCoords();
    coords.Rotate(axis, radians);
    SetAxes(coords);
}

void WorldCoords::RotateAroundPoint(const WorldVec3& centre, const Vec3& axis, float radians) {
    const Vec3 arm = *this - centre;
    if (!arm.IsFinite()) return;
    Coords turn;
    turn.Rotate(axis, radians);
    // An arm of (0, 0, 2) turned a quarter about y becomes (2, 0, 0), so the position moves by (2,
    // 0, -2).
    TranslateInRegion(turn.TransformDirection(arm) - arm);
    Rotate(axis, radians);
}

void WorldCoords::LookIn(const WorldVec3& origin, const Vec3& direction, const Vec3& up) {
    Translation(origin);
    if (const Vec3 forward = direction.Normalized(); forward != Vec3()) SetAxes(Coords::FromForwardUp({}, forward, up));
}

void WorldCoords::LookAtNoLean(const WorldVec3& from, const WorldVec3& to, const Vec3& up) {
    const Vec3 direction = to - from, vertical = up.Normalized();
    // Removes the part along `up`: (3, 4, 0) becomes (3, 0, 0). A target straight above leaves
    // zero, so the axes stay.
    LookIn(from, direction.IsFinite() ? direction - vertical * direction.Dot(vertical) : Vec3(), up);
}

WorldVec3 WorldCoords::TransformPoint(const Vec3& local) const {
    return {m_region, GetRegionCoords().TransformPoint(local)};
}
WorldCoords WorldCoords::operator*(const Coords& child) const { return {m_region, GetRegionCoords() * child}; }

WorldCoords WorldCoords::Lerp(const WorldCoords& a, const WorldCoords& b, float t) {
    const Vec3 way = b - a;
    // Without a finite way between them there is nothing to blend, so `a` holds until t reaches 1.
    if (t <= 0 || (t < 1 && !way.IsFinite())) return a;
    if (t >= 1) return b;
    const Vec3 forward = a.m_forward * (1 - t) + b.m_forward * t;
    WorldCoords coords = a;
    // Opposite forward axes cancel out at t = 0.5, and LookIn then keeps the axes of `a`.
    // Translate comes last, as it may change the region.
    coords.LookIn(a, forward, a.m_up * (1 - t) + b.m_up * t);
    coords.Translate(way * t);
    return coords;
}

}  // namespace GAME
