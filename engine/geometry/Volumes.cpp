#include "engine/geometry/Volumes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace GAME {

namespace {

constexpr float kTouching = 1e-3f;  // metres: tolerance for gaps left by rounding
constexpr Vec3 kUnitAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

bool IsReachedBy(const ABBox& box, const Ray& ray, float length) {
    const float distance = IntersectRay(ray, box);
    return std::isfinite(distance) && distance <= length;
}

// Along a line the distance to a box falls and then rises, so bisection finds its minimum.
float GetGap(const ABBox& box, const Ray& ray, float length) {
    constexpr int kHalvings = 20;
    const auto getWayOut = [&](float along) {
        const Vec3 point = ray.origin + ray.direction * along;
        return point - GetNearestPoint(box, point);
    };
    const float middle = (box.centre - ray.origin).Dot(ray.direction), reach = box.halfExtents.Length();
    float before = std::clamp(middle - reach, 0.0f, length), behind = std::clamp(middle + reach, 0.0f, length);
    for (int i = 0; i < kHalvings; ++i) {
        const float along = (before + behind) / 2;
        (getWayOut(along).Dot(ray.direction) < 0 ? before : behind) = along;
    }
    return getWayOut(behind).Length();
}

// In the three functions below, points are relative to the cone's apex.
bool IsWithinOpening(const Cone& cone, const Vec3& point) {
    return point.Dot(cone.axis.direction) >= cone.cosine * point.Length() - kTouching * cone.sine;
}

Vec3 TurnIntoOpening(const Cone& cone, const Vec3& direction) {
    if (IsWithinOpening(cone, direction)) return direction;
    const Vec3& axis = cone.axis.direction;
    const Vec3 sideways = (direction - axis * direction.Dot(axis)).Normalized();
    return axis * cone.cosine + (sideways == Vec3() ? Vec3::Perpendicular(axis) : sideways) * cone.sine;
}

// Of the part of an edge that lies within the cone's length, the point at the least angle to the axis is one of the two
// ends, or the one point where that angle has its extremum.
bool TouchesEdge(const Cone& cone, const Vec3& middle, const Vec3& direction, float halfLength) {
    const float offset = middle.Dot(direction);
    const Vec3 foot = middle - direction * offset;  // the point of the edge's line that is nearest to the apex
    const float halfChordSquared = cone.length * cone.length - foot.LengthSquared();
    if (halfChordSquared < 0) return false;
    const float halfChord = std::sqrt(halfChordSquared);
    const float first = std::max(offset - halfLength, -halfChord), last = std::min(offset + halfLength, halfChord);
    if (first > last) return false;
    const auto isWithin = [&](float along) { return IsWithinOpening(cone, foot + direction * along); };
    const float ahead = foot.Dot(cone.axis.direction);
    const float turn = ahead > 0 ? direction.Dot(cone.axis.direction) * foot.LengthSquared() / ahead : first;
    return isWithin(first) || isWithin(last) || isWithin(std::clamp(turn, first, last));
}

Vec3 GetMeetingPoint(const Frustum::Plane& a, const Frustum::Plane& b, const Frustum::Plane& c) {
    const Vec3 bc = b.normal.Cross(c.normal), ca = c.normal.Cross(a.normal), ab = a.normal.Cross(b.normal);
    return (bc * a.offset + ca * b.offset + ab * c.offset) / a.normal.Dot(bc);
}

}  // namespace

Cone::Cone(const Ray& fromApex, float fullAngle, float reach) : axis(fromApex), length(reach) {
    const float halfAngle = std::clamp(fullAngle / 2, 0.0f, std::numbers::pi_v<float>);
    cosine = std::cos(halfAngle);
    sine = std::fabs(std::sin(halfAngle));
}

Vec3 GetNearestPoint(const ABBox& box, const Vec3& point) {
    const Vec3 low = box.centre - box.halfExtents, high = box.centre + box.halfExtents;
    return {std::clamp(point.x, low.x, high.x), std::clamp(point.y, low.y, high.y), std::clamp(point.z, low.z, high.z)};
}

bool Intersects(const ABBox& box, const Capsule& capsule) {
    const Vec3 reach{capsule.radius, capsule.radius, capsule.radius};
    if (!IsReachedBy({box.centre, box.halfExtents + reach}, capsule.axis, capsule.length)) return false;
    if (capsule.radius <= 0) return true;
    // Most boxes touch the sphere beside their centre, which spares the search for the nearest one.
    const auto& [origin, direction] = capsule.axis;
    const Vec3 beside = origin + direction * std::clamp((box.centre - origin).Dot(direction), 0.0f, capsule.length);
    return (beside - GetNearestPoint(box, beside)).Length() <= capsule.radius ||
           GetGap(box, capsule.axis, capsule.length) <= capsule.radius + kTouching;
}

// What the cone cuts out of the plane of a face is one patch. Either that patch crosses an edge of the face, or any one
// of its points tells whether it lies on the face: here the one nearest to the apex.
bool Intersects(const ABBox& regionBox, const Cone& cone) {
    const ABBox box{regionBox.centre - cone.axis.origin, regionBox.halfExtents};
    const Vec3 nearest = GetNearestPoint(box, {});
    if (!(nearest.Length() <= cone.length)) return false;
    if (IsWithinOpening(cone, nearest)) return true;
    const auto getHalf = [&](int axis) { return kUnitAxes[axis % 3] * kUnitAxes[axis % 3].Dot(box.halfExtents); };
    for (int axis = 0; axis < 3; ++axis) {
        const Vec3& along = kUnitAxes[axis];
        const Vec3 towardsFace = along * std::copysign(1.0f, box.centre.Dot(along));
        if (IsReachedBy(box, {{}, TurnIntoOpening(cone, towardsFace)}, cone.length)) return true;
        const Vec3 u = getHalf(axis + 1), v = getHalf(axis + 2);
        for (const Vec3& toEdge : {u + v, u - v, v - u, -u - v})
            if (TouchesEdge(cone, box.centre + toEdge, along, along.Dot(box.halfExtents))) return true;
    }
    return false;
}

bool IsEmpty(const Frustum& frustum) { return frustum.planes[0].offset == -std::numeric_limits<float>::infinity(); }

// The planes come in pairs, as Frustum::Build sets them; a corner lies in one of each pair.
std::optional<ABBox> GetBounds(const Frustum& frustum) {
    constexpr float kEndless = std::numeric_limits<float>::infinity();
    Vec3 low{kEndless, kEndless, kEndless}, high = -low;
    for (int i = 0; i < 8; ++i) {
        const Vec3 corner =
            GetMeetingPoint(frustum.planes[i % 2], frustum.planes[2 + i / 2 % 2], frustum.planes[4 + i / 4]);
        if (!corner.IsFinite()) return std::nullopt;
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
    }
    return ABBox{(low + high) / 2, (high - low) / 2 + Vec3{kTouching, kTouching, kTouching}};
}

}  // namespace GAME
