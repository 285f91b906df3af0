#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace GAME {

// Metres and radians; y is up, `forward` is the facing. A turn by a about the vertical gives right (cos a, 0, -sin a)
// and forward (sin a, 0, cos a).

struct Vec2 {
    float x = 0, y = 0;
    bool operator==(const Vec2&) const = default;
    bool IsFinite() const;
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    constexpr Vec3 operator+(const Vec3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    constexpr Vec3 operator-(const Vec3& other) const { return {x - other.x, y - other.y, z - other.z}; }
    constexpr Vec3 operator-() const { return {-x, -y, -z}; }
    constexpr Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
    constexpr Vec3 operator/(float divisor) const { return {x / divisor, y / divisor, z / divisor}; }
    constexpr Vec3& operator+=(const Vec3& other) { return *this = *this + other; }
    constexpr Vec3& operator-=(const Vec3& other) { return *this = *this - other; }
    constexpr Vec3& operator*=(float factor) { return *this = *this * factor; }
    constexpr bool operator==(const Vec3&) const = default;

    constexpr float Dot(const Vec3& other) const { return x * other.x + y * other.y + z * other.z; }
    constexpr Vec3 Cross(const Vec3& other) const {
        return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
    }
    float Length() const { return std::sqrt(LengthSquared()); }
    constexpr float LengthSquared() const { return Dot(*this); }
    Vec3 Normalized() const;  // zero for a vector without direction; never NaN
    void Normalize() { *this = Normalized(); }
    bool IsFinite() const;
    static Vec3 Perpendicular(const Vec3& direction);  // a unit vector at right angles; (1, 0, 0) for zero
};

constexpr Vec3 operator*(float factor, const Vec3& vector) { return vector * factor; }

struct IntVec3 {
    int x = 0, y = 0, z = 0;
    bool operator==(const IntVec3&) const = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
};

struct Color {
    float r = 0, g = 0, b = 0, a = 0;
    bool operator==(const Color&) const = default;
};

// A frame: three axes and an origin.
struct Coords {
    Vec3 right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1}, origin;

    static const Coords& Identity();
    // The forward axis is kept exactly; an `up` parallel to it is replaced.
    static Coords FromForwardUp(const Vec3& origin, const Vec3& forward, const Vec3& up);

    bool operator==(const Coords&) const = default;
    Coords Inverse() const;
    Coords operator*(const Coords& child) const;  // transforms `child` from this frame into the outer frame
    Vec3 TransformPoint(const Vec3& local) const { return origin + TransformDirection(local); }
    Vec3 TransformDirection(const Vec3& local) const { return right * local.x + up * local.y + forward * local.z; }
    void Rotate(const Vec3& axis, float radians);
    bool IsFinite() const;
};

struct Ray {
    Vec3 origin, direction;  // the direction is a unit vector
};

struct Sphere {
    Vec3 centre;
    float radius = 0;
};

struct ABBox {
    Vec3 centre, halfExtents;
    bool operator==(const ABBox&) const = default;
};

struct OBBox {
    Coords frame;
    Vec3 halfExtents;
};

// Six planes with their normals pointing out. A frustum of size 0 contains nothing.
struct Frustum {
    struct Plane {
        Vec3 normal;
        float offset = 0;  // a point is outside when dot(normal, point) exceeds this
    } planes[6];

    // The near face lies in the frame's origin, the far one `depth` along its forward axis; equal sizes make a box.
    void Build(const Coords& frame, float nearWidth, float nearHeight, float farWidth, float farHeight, float depth);
    Frustum Inflated(float distance) const;  // every plane pushed outward
};

enum PhysicsSurface : uint32_t { kSurfaceDefault = 0, kSurfaceWater = 7, kSurfaceNone = 100 };

// Where a ray hits; a miss is an infinite distance.
struct Intersection {
    float distance = std::numeric_limits<float>::infinity();
    Vec3 point;  // region space
    uint32_t surface = kSurfaceNone;
};

bool Intersects(const ABBox&, const ABBox&);
inline bool Intersects(const ABBox& box, const Sphere& sphere) {
    const auto getGap = [](float offset, float halfExtent) { return std::max(std::fabs(offset) - halfExtent, 0.0f); };
    const Vec3 offset = sphere.centre - box.centre, size = box.halfExtents;
    const Vec3 gap{getGap(offset.x, size.x), getGap(offset.y, size.y), getGap(offset.z, size.z)};
    return gap.LengthSquared() <= sphere.radius * sphere.radius;
}
bool Intersects(const ABBox&, const Frustum&);
bool Contains(const Frustum&, const Vec3& point);
float IntersectRay(const Ray&, const ABBox&);  // distance along the ray, 0 from inside, infinite for a miss
float IntersectRay(const Ray&, const OBBox&);
float IntersectRay(const Ray&, const Sphere&);
Intersection Intersect(const Ray&, const Sphere&);  // as IntersectRay, with the hit point and the default surface
ABBox GetBounds(const OBBox&);

}  // namespace GAME
