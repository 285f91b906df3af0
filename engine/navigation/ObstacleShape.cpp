#include "engine/navigation/ObstacleShape.h"

#include <vector>

namespace GAME {

// Whether the other lies wholly beyond one side of the shape.
static bool IsBeside(const ObstacleShape& shape, const ObstacleShape& other) {
    const auto [along, across] = shape.GetOffset(other.centre);
    const double cosine = std::abs(shape.axisX * other.axisX + shape.axisZ * other.axisZ);
    const double sine = std::abs(shape.axisX * other.axisZ - shape.axisZ * other.axisX);
    return std::abs(along) >= shape.half[0] + other.half[0] * cosine + other.half[1] * sine ||
           std::abs(across) >= shape.half[1] + other.half[0] * sine + other.half[1] * cosine;
}

// Clips the other shape against each side of this one. Both are shrunk slightly, so that rounding can't put the spot
// outside either.
std::optional<PathSpot> ObstacleShape::FindCommonSpot(const ObstacleShape& other) const {
    constexpr double kHair = 1e-6;
    if (IsBeside(*this, other) || IsBeside(other, *this)) return std::nullopt;
    std::vector<PathSpot> patch(kNumCorners), rest;
    for (int corner = 0; corner < kNumCorners; ++corner) patch[corner] = other.GetCorner(corner, -kHair);
    rest.reserve(2 * kNumCorners);
    for (int side = 0; side < kNumCorners; ++side) {
        const auto getDepth = [&](const PathSpot& spot) {
            return half[side % 2] - kHair - GetOffset(spot)[side % 2] * (side < 2 ? 1 : -1);
        };
        rest.clear();
        for (size_t i = 0; i < patch.size(); ++i) {
            const PathSpot &a = patch[i], &b = patch[(i + 1) % patch.size()];
            const double depthOfA = getDepth(a), depthOfB = getDepth(b);
            if (depthOfA > 0) rest.push_back(a);
            if ((depthOfA > 0) != (depthOfB > 0))
                rest.push_back(GetSpotBetween(a, b, depthOfA / (depthOfA - depthOfB)));
        }
        if (rest.empty()) return std::nullopt;
        std::swap(patch, rest);
    }
    return GetSpotBetween(patch.front(), patch[patch.size() / 2], 0.5);
}

}  // namespace GAME
