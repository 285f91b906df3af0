#pragma once

#include <algorithm>
#include <array>
#include <optional>

#include "engine/navigation/PathSpot.h"

namespace GAME {

// The ground that an obstacle covers: a rectangle seen from above, excluding its border.
struct ObstacleShape {
    static constexpr int kNumCorners = 4;
    static constexpr double kCornerStep = 0.01;  // metres that a path keeps from a corner

    using Offset = std::array<double, 2>;  // metres from the centre: along the axis, and across it to the left

    PathSpot centre;
    double axisX = 1, axisZ = 0;  // a unit vector
    Offset half = {};

    Offset GetOffset(const PathSpot& spot) const;
    PathSpot GetSpot(const Offset& offset) const;
    // Corner 0 is front left; numbers go leftward around the shape.
    PathSpot GetCorner(int corner, double outwards = 0) const;
    int GetOutermostCorner(const PathSpot& eye, PathSide side) const;  // as seen from outside

    // The nearest spot to `spot` for a walker who goes along the side at which he stands.
    PathSpot GetSpotAlongside(const PathSpot& spot, const PathSpot& walker) const;

    bool Contains(const PathSpot& spot) const;
    // Share of the line before it enters; 1 if it doesn't.
    double GetFreeShare(const PathSpot& from, const PathSpot& to) const;
    std::optional<PathSpot> FindCommonSpot(const ObstacleShape& other) const;
};

// Inline, because the inner loops of a search consist of these.

inline ObstacleShape::Offset ObstacleShape::GetOffset(const PathSpot& spot) const {
    const double x = spot.x - centre.x, z = spot.z - centre.z;
    return {x * axisX + z * axisZ, z * axisX - x * axisZ};
}

inline PathSpot ObstacleShape::GetSpot(const Offset& offset) const {
    const auto [along, across] = offset;
    return {centre.x + along * axisX - across * axisZ, centre.z + along * axisZ + across * axisX, centre.floor};
}

inline PathSpot ObstacleShape::GetCorner(int corner, double outwards) const {
    static constexpr Offset kSigns[kNumCorners] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    return GetSpot({(half[0] + outwards) * kSigns[corner][0], (half[1] + outwards) * kSigns[corner][1]});
}

inline int ObstacleShape::GetOutermostCorner(const PathSpot& eye, PathSide side) const {
    // Indexed by where the eye is. Rows: to the right, level, to the left. Columns: behind, level, ahead.
    static constexpr int kLeftmost[3][3] = {{1, 2, 2}, {1, 0, 3}, {0, 0, 3}};
    static constexpr int kRightmost[3][3] = {{3, 3, 0}, {2, 0, 0}, {2, 1, 1}};
    const Offset offset = GetOffset(eye);
    const auto getZone = [&](int i) { return (offset[i] > -half[i]) + (offset[i] >= half[i]); };
    return (side == PathSide::Left ? kLeftmost : kRightmost)[getZone(1)][getZone(0)];
}

inline PathSpot ObstacleShape::GetSpotAlongside(const PathSpot& spot, const PathSpot& walker) const {
    const Offset from = GetOffset(walker);
    Offset to = GetOffset(spot);
    const int facing = std::abs(from[0]) - half[0] > std::abs(from[1]) - half[1] ? 0 : 1;
    to[facing] = from[facing];
    return GetSpot(to);
}

inline bool ObstacleShape::Contains(const PathSpot& spot) const {
    const auto [along, across] = GetOffset(spot);
    return std::abs(along) < half[0] && std::abs(across) < half[1];
}

inline double ObstacleShape::GetFreeShare(const PathSpot& from, const PathSpot& to) const {
    const Offset start = GetOffset(from), end = GetOffset(to), line{end[0] - start[0], end[1] - start[1]};
    // Early out: most shapes are separated from the line by its normal or by one of their own axes.
    const double reach = half[0] * std::abs(line[1]) + half[1] * std::abs(line[0]);
    if (std::abs(start[0] * line[1] - start[1] * line[0]) >= reach) return 1;
    for (int i = 0; i < 2; ++i) {
        if (std::min(start[i], end[i]) >= half[i] || std::max(start[i], end[i]) <= -half[i]) return 1;
    }
    double enter = 0;
    for (int i = 0; i < 2; ++i) {
        if (line[i] != 0) enter = std::max(enter, (std::copysign(half[i], -line[i]) - start[i]) / line[i]);
    }
    return std::min(enter, 1.0);
}

}  // namespace GAME
