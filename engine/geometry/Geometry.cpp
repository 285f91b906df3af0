/*
 * Does the arithmetic for vectors, frames, boxes, spheres and frustums. FromForwardUp builds
 * frames with unit axes at right angles, and Inverse relies on that. Shape tests count touching as
 * a hit, and a ray that misses gets an infinite distance. Harder cases are reduced to simpler
 * ones: a point is tested as a box without size, and a ray meets a turned box within that box's
 * own frame.
 */
#include "engine/geometry/Geometry.h"

#include <iterator>

namespace GAME {

namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

Vec3 Abs(const Vec3& v) { return {std::fabs(v.x), std::fabs(v.y), std::fabs(v.z)}; }

}  // namespace

bool Vec2::IsFinite() const { return std::isfinite(x) && std::isfinite(y); }

Vec3 Vec3::Normalized() const {
    // A length that underflows to 0 or overflows to infinity also counts as no direction.
    const float length = Length();
    return length > 0 && std::isfinite(length) ? *this / length : Vec3();
}

bool Vec3::IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }

Vec3 Vec3::Perpendicular(const Vec3& direction) {
    const Vec3 size = Abs(direction);
    // The axis of the smallest component is the farthest from parallel.
    const Vec3 axis = size.x <= size.y && size.x <= size.z ? Vec3{1, 0, 0}
                      : size.y <= size.z                   ? Vec3{0, 1, 0}
                                                           : Vec3{0, 0, 1};
    const Vec3 result = direction.Cross(axis).Normalized();
    return result == Vec3() ? Vec3{1, 0, 0} : result;
}

const Coords& Coords::Identity() {
    static const Coords identity;
    return identity;
}

Coords Coords::FromForwardUp(const Vec3& origin, const Vec3& forward, const Vec3& up) {
    Coords coords;
    coords.origin = origin;
    coords.forward = forward.Normalized();
    if (coords.forward == Vec3()) return coords.forward = {0, 0, 1}, coords;
    coords.right = up.Cross(coords.forward).Normalized();
    // An `up` that is zero or parallel to forward gives no cross product, so any side at right
    // angles will do.
    if (coords.right == Vec3()) coords.right = Vec3::Perpendicular(coords.forward);
    coords.up = coords.forward.Cross(coords.right);
    return coords;
}

// The transpose undoes the rotation only while the axes are unit vectors at right angles. The
// origin is negated and measured along the old axes.
Coords Coords::Inverse() const {
    Coords inverse;
    inverse.right = {right.x, up.x, forward.x};
    inverse.up = {right.y, up.y, forward.y};
    inverse.forward = {right.z, up.z, forward.z};
    inverse.origin = {-origin.Dot(right), -origin.Dot(up), -origin.Dot(forward)};
    return inverse;
}

Coords Coords::operator*(const Coords& child) const {
    return {TransformDirection(child.right), TransformDirection(child.up), TransformDirection(child.forward),
            TransformPoint(child.origin)};
}

void Coords::Rotate(const Vec3& axis, float radians) {
    const Vec3 unit = axis.Normalized();
    // Rodrigues' formula: the part along the axis stays, the rest turns. A quarter turn about y
    // takes forward (0, 0, 1) to (1, 0, 0).
    const float cosine = std::cos(radians), sine = std::sin(radians);
    for (Vec3* side : {&right, &up, &forward})
        *side = *side * cosine + unit.Cross(*side) * sine + unit * (unit.Dot(*side) * (1 - cosine));
}

bool Coords::IsFinite() const { return right.IsFinite() && up.IsFinite() && forward.IsFinite() && origin.IsFinite(); }

void Frustum::Build(const Coords& frame, float nearWidth, float nearHeight, float farWidth, float farHeight,
                    float depth) {
    // No finite point lies below minus infinity, so every one is outside, and Inflated can't
    // change that. A near size of 0 alone is fine: it makes a pyramid.
    if (depth <= 0 || std::max(nearWidth, farWidth) <= 0 || std::max(nearHeight, farHeight) <= 0) {
        for (Plane& plane : planes) plane = {{0, 1, 0}, -kInfinity};
        return;
    }
    const Vec3 farCentre = frame.origin + frame.forward * depth;
    const auto set = [](Plane& plane, const Vec3& normal, const Vec3& point) {
        plane.normal = normal.Normalized();
        plane.offset = plane.normal.Dot(point);
    };
    // The side normals tilt by half the growth in size. With widths 2 and 6 and depth 4, `wider`
    // is 2 and the right normal (4, 0, -2), perpendicular to the slanted side (2, 0, 4).
    const float wider = (farWidth - nearWidth) / 2, higher = (farHeight - nearHeight) / 2;
    set(planes[0], -frame.forward, frame.origin);
    set(planes[1], frame.forward, farCentre);
    set(planes[2], frame.right * depth - frame.forward * wider, frame.origin + frame.right * (nearWidth / 2));
    set(planes[3], -frame.right * depth - frame.forward * wider, frame.origin - frame.right * (nearWidth / 2));
    set(planes[4], frame.up * depth - frame.forward * higher, frame.origin + frame.up * (nearHeight / 2));
    set(planes[5], -frame.up * depth - frame.forward * higher, frame.origin - frame.up * (nearHeight / 2));
}

Frustum Frustum::Inflated(float distance) const {
    Frustum inflated = *this;
    for (Plane& plane : inflated.planes) plane.offset += distance;
    return inflated;
}

bool Intersects(const ABBox& a, const ABBox& b) {
    const Vec3 distance = Abs(a.centre - b.centre), reach = a.halfExtents + b.halfExtents;
    return distance.x <= reach.x && distance.y <= reach.y && distance.z <= reach.z;
}

bool Intersects(const ABBox& box, const Frustum& frustum) {
    // Tests the corner of the box that lies farthest inward for each plane. One failing plane
    // proves a miss, but a box just beyond an edge of the frustum may still pass all six.
    return std::all_of(std::begin(frustum.planes), std::end(frustum.planes), [&](const Frustum::Plane& plane) {
        return plane.normal.Dot(box.centre) - Abs(plane.normal).Dot(box.halfExtents) <= plane.offset;
    });
}

bool Contains(const Frustum& frustum, const Vec3& point) { return Intersects(ABBox{point, {}}, frustum); }

float IntersectRay(const Ray& ray, const ABBox& box) {
    const Vec3 from = ray.origin - box.centre;
    const float origin[] = {from.x, from.y, from.z}, direction[] = {ray.direction.x, ray.direction.y, ray.direction.z};
    const float extent[] = {box.halfExtents.x, box.halfExtents.y, box.halfExtents.z};
    // Starting at 0 gives 0 from inside, and a miss for a box behind the ray, where `leave` turns
    // negative.
    float enter = 0, leave = kInfinity;
    for (int axis = 0; axis < 3; ++axis) {
        // Parallel to these two faces, a start exactly on one would divide 0 by 0.
        if (direction[axis] == 0) {
            if (std::fabs(origin[axis]) > extent[axis]) return kInfinity;
            continue;
        }
        // From x = -5 along +x, a half extent of 1 gives 4 and 6. For a negative direction the two
        // swap, hence min and max below.
        const float a = (-extent[axis] - origin[axis]) / direction[axis],
                    b = (extent[axis] - origin[axis]) / direction[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave ? enter : kInfinity;
}

float IntersectRay(const Ray& ray, const OBBox& box) {
    const Coords inverse = box.frame.Inverse();
    return IntersectRay(Ray{inverse.TransformPoint(ray.origin), inverse.TransformDirection(ray.direction)},
                        ABBox{{}, box.halfExtents});
}

float IntersectRay(const Ray& ray, const Sphere& sphere) {
    const Vec3 toCentre = sphere.centre - ray.origin;
    const float along = toCentre.Dot(ray.direction);
    const float squared = toCentre.LengthSquared(), radiusSquared = sphere.radius * sphere.radius;
    if (squared < radiusSquared) return 0;
    const bool isOutside = squared > radiusSquared;
    // Pythagoras: the squared distance of the line from the centre. With the centre 5 ahead and
    // radius 3 it is 0, so the half chord is 3 and the hit at 5 - 3 = 2. A start exactly on the
    // surface gets the exit instead.
    const float asideSquared = squared - along * along;
    if ((along < 0 && isOutside) || asideSquared > radiusSquared) return std::numeric_limits<float>::infinity();
    const float halfChord = std::sqrt(radiusSquared - asideSquared);
    return isOutside ? along - halfChord : along + halfChord;
}

Intersection Intersect(const Ray& ray, const Sphere& sphere) {
    const float distance = IntersectRay(ray, sphere);
    // For a miss, infinity times a zero component would make the point NaN.
    if (std::isinf(distance)) return {};
    return {distance, ray.origin + ray.direction * distance, kSurfaceDefault};
}

// Unit half extents turned by 45 degrees about y reach 0.71 + 0.71 = 1.41 along x.
ABBox GetBounds(const OBBox& box) {
    return {box.frame.origin, Abs(box.frame.right) * box.halfExtents.x + Abs(box.frame.up) * box.halfExtents.y +
                                  Abs(box.frame.forward) * box.halfExtents.z};
}

}  // namespace GAME
