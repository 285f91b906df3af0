#pragma once

#include "engine/geometry/Geometry.h"

namespace GAME {

class Region;

// A position in the world: a region and coordinates within it. One without a region is invalid; comments call that "no
// place".
class WorldVec3 {
public:
    WorldVec3() = default;  // no region
    WorldVec3(Region* region, const Vec3& regionPosition) : m_region(region), m_position(regionPosition) {}

    Region* GetRegion() const { return m_region; }
    const Vec3& GetRegionPosition() const { return m_position; }

    // May cross regions; outside all of them the region is null.
    void Translate(const Vec3& offset, bool toFloor = false);
    void TranslateInRegion(const Vec3& offset) { m_position += offset; }
    bool TranslateToFloor(const Vec3& offset = {});  // also puts it on the floor; false and unchanged if there is none
    void PutOnFloor();                               // without a floor the region becomes null
    bool operator==(const WorldVec3&) const = default;

protected:
    Region* m_region = nullptr;
    Vec3 m_position;
};

// The vector between two positions, across regions; infinite if either has no region.
Vec3 SubtractAcrossRegions(const WorldVec3& to, const WorldVec3& from);
inline Vec3 operator-(const WorldVec3& to, const WorldVec3& from) {
    const bool isOneRegion = to.GetRegion() && to.GetRegion() == from.GetRegion();
    return isOneRegion ? to.GetRegionPosition() - from.GetRegionPosition() : SubtractAcrossRegions(to, from);
}

// A position with axes; usable wherever a WorldVec3 is.
class WorldCoords : public WorldVec3 {
public:
    WorldCoords() = default;
    WorldCoords(Region* region, const Coords& coords);
    explicit WorldCoords(const WorldVec3& place, const Coords& axes = Coords::Identity());

    Coords GetRegionCoords() const { return {m_right, m_up, m_forward, m_position}; }
    const Vec3& GetRight() const { return m_right; }
    const Vec3& GetUp() const { return m_up; }
    const Vec3& GetForward() const { return m_forward; }
    bool operator==(const WorldCoords&) const = default;

    void Translation(const WorldVec3& place) { static_cast<WorldVec3&>(*this) = place; }  // keeps the axes
    void ClearRotation() { SetAxes(Coords::Identity()); }
    void Orthonormalize();
    void Rotate(const Vec3& axis, float radians);
    void RotateAroundPoint(const WorldVec3& centre, const Vec3& axis, float radians);

    // LookIn and LookAtNoLean set the position too. They keep the axes when there is no direction to look in.
    void LookIn(const WorldVec3& origin, const Vec3& direction, const Vec3& up);
    void LookAtNoLean(const WorldVec3& from, const WorldVec3& to, const Vec3& up);  // horizontal turn only

    WorldVec3 TransformPoint(const Vec3& local) const;
    WorldCoords operator*(const Coords& child) const;
    static WorldCoords Lerp(const WorldCoords& a, const WorldCoords& b, float t);  // 0 gives a, 1 gives b

private:
    void SetAxes(const Coords& coords);

    Vec3 m_right{1, 0, 0}, m_up{0, 1, 0}, m_forward{0, 0, 1};
};

struct WorldRay {
    WorldVec3 origin;
    Vec3 direction;
};

struct WorldFrustum {
    Region* region = nullptr;
    Frustum frustum;
    const Frustum& GetRegionFrustum() const { return frustum; }
};

}  // namespace GAME
