#pragma once

#include <optional>

#include "engine/geometry/Geometry.h"

namespace GAME {

// The shapes, besides spheres, for entity queries in the world. Their tests against a box are exact at any angle.

// What lies within a radius of the first `length` metres of a ray. With radius 0 it is that part of the ray itself.
struct Capsule {
    Ray axis;
    float length = 0, radius = 0;
};

// The part of a ball around the apex that lies within an angle of the axis.
struct Cone {
    Cone(const Ray& fromApex, float fullAngle, float reach);  // any angle up to a full turn

    Ray axis;
    float cosine, sine;  // of half the opening angle
    float length;
};

bool Intersects(const ABBox&, const Capsule&);
bool Intersects(const ABBox&, const Cone&);
Vec3 GetNearestPoint(const ABBox&, const Vec3& point);  // the point itself when it is inside
bool IsEmpty(const Frustum&);                           // built with a size of 0
std::optional<ABBox> GetBounds(const Frustum&);         // none when its planes don't meet in eight corners

}  // namespace GAME
