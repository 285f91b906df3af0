#pragma once

#include <cmath>
#include <span>

namespace GAME {

// A point on the ground, in metres from the world's origin; doubles stay exact at its far end.
struct PathSpot {
    double x = 0, z = 0;
    int floor = -1;  // regions that touch share a floor; -1: not in the world

    bool operator==(const PathSpot&) const = default;
};

inline double GetDistance(const PathSpot& a, const PathSpot& b) {
    const double x = b.x - a.x, z = b.z - a.z;
    return std::sqrt(x * x + z * z);
}

inline double GetLength(std::span<const PathSpot> path) {
    double length = 0;
    for (size_t i = 1; i < path.size(); ++i) length += GetDistance(path[i - 1], path[i]);
    return length;
}

// 0 gives a, 1 gives b.
inline PathSpot GetSpotBetween(const PathSpot& a, const PathSpot& b, double share) {
    return {a.x + (b.x - a.x) * share, a.z + (b.z - a.z) * share, a.floor};
}

inline PathSpot GetSpotAround(const PathSpot& centre, double radius, double angle) {
    return {centre.x + radius * std::sin(angle), centre.z + radius * std::cos(angle), centre.floor};
}

// Looking along +x, left is +z.
enum class PathSide { Left, Right };

inline PathSide GetOpposite(PathSide side) { return side == PathSide::Left ? PathSide::Right : PathSide::Left; }

// Whether the spot lies on that side of the line from a through b; on the line it lies on neither.
inline bool LiesTo(PathSide side, const PathSpot& a, const PathSpot& b, const PathSpot& spot) {
    const double leftwards = (b.x - a.x) * (spot.z - a.z) - (b.z - a.z) * (spot.x - a.x);
    return side == PathSide::Left ? leftwards > 0 : leftwards < 0;
}

}  // namespace GAME
