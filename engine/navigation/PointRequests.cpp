/*
 * Picks spots by testing candidates in order and taking the first that lies off the obstacles and
 * far enough from earlier reservations. Candidates lie on a spiral or are drawn at random. The
 * Find methods reserve nothing, while the Fill methods reserve each spot before they look for the
 * next, so that later ones keep clear of it. The Fill methods also demand a path to each spot, and
 * thereby replace the path that the shared search last held.
 */
#include "engine/navigation/PointRequests.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/navigation/PathSearch.h"

namespace GAME {

constexpr double kGoldenAngle = 2 * std::numbers::pi * (2 - std::numbers::phi);  // its multiples never line up
constexpr int kRandomTries = 32;
constexpr int kMaxSpots = 10000;

static double GetSideChance() { return SideRand() / 4294967296.0; }  // 0 to below 1

// The clearance counts only towards other reservations; the mesh is asked about the bare point.
// Circles may touch: clearances of 1 and 2 are fine at a distance of 3.
bool PointRequests::IsOpen(const PathSpot& spot, double clearance) {
    return std::ranges::all_of(m_reservations,
                               [&](const Reservation& other) {
                                   return other.spot.floor != spot.floor ||
                                          GetDistance(other.spot, spot) >= other.clearance + clearance;
                               }) &&
           m_mesh.IsFree(spot);
}

bool PointRequests::Block(const PathSpot& spot, double clearance) {
    // Has to be asked before the reservation is added, or the spot would collide with itself.
    const bool wasFree = IsOpen(spot, clearance);
    m_reservations.push_back({spot, clearance});
    return wasFree;
}

// The open spot nearest to the centre, on a spiral that covers the area evenly.
template <class Accept>
bool PointRequests::FindOnSpiral(const PathSpot& centre, double extent, double clearance, PathSpot& out,
                                 Accept accept) {
    // With a clearance of 1 and an extent of 5 the spacing is 0.5, which gives 10 * 10 + 1 = 101
    // candidates, the last of them 0.5 * sqrt(100) = 5 metres out. An extent of 0 still tries the
    // centre.
    const double spacing = std::clamp(clearance / 2, 0.25, 1.0);
    const int count = std::min(ToInt(extent / spacing * (extent / spacing)), kMaxSpots - 1) + 1;
    for (int i = 0; i < count; ++i) {
        const PathSpot spot = GetSpotAround(centre, spacing * std::sqrt(i), i * kGoldenAngle);
        // The acceptance test comes last because it may run a whole path search.
        if (!IsOpen(spot, clearance) || !accept(spot)) continue;
        out = spot;
        return true;
    }
    return false;
}

bool PointRequests::FindNear(const PathSpot& centre, double radius, double clearance, PathSpot& out) {
    return FindOnSpiral(centre, radius, clearance, out, [](const PathSpot&) { return true; });
}

bool PointRequests::FindRandom(const PathSpot& centre, double minRadius, double maxRadius, double clearance,
                               PathSpot& out) {
    for (int i = 0; i < kRandomTries; ++i) {
        const double share = GetSideChance();
        // Spreads the spots evenly over the ring's area instead of crowding them at its inner
        // edge: between 3 and 5 metres, a share of 0.5 gives sqrt(9 + 8), about 4.12, not 4.
        const double radius =
            std::sqrt(minRadius * minRadius + share * (maxRadius * maxRadius - minRadius * minRadius));
        const PathSpot spot = GetSpotAround(centre, radius, GetSideChance() * 2 * std::numbers::pi);
        if (!IsOpen(spot, clearance)) continue;
        out = spot;
        return true;
    }
    return false;
}

// A spot behind a wall, to which the way leads round it, is taken only if there is no other.
bool PointRequests::FindPacked(const PathSpot& centre, double extent, double clearance, PathSpot& out) {
    constexpr double kBend = 1.5, kStep = 0.5;  // how much longer than the straight line a short way may be
    const auto find = [&](auto getLongestWay) {
        return FindOnSpiral(centre, extent, clearance, out, [&](const PathSpot& spot) {
            return m_search.Find(centre, spot, getLongestWay(spot)) == PathSearch::Result::Found;
        });
    };
    // The added kStep also keeps the limit above 0 at the centre itself, where 0 would mean no
    // limit.
    return find([&](const PathSpot& spot) { return GetDistance(centre, spot) * kBend + kStep; }) ||
           find([&](const PathSpot&) { return 2 * extent; });
}

std::vector<PathSpot> PointRequests::FillPacked(const PathSpot& centre, double extent,
                                                const std::vector<float>& radii) {
    std::vector<PathSpot> spots;
    for (const float radius : radii) {
        PathSpot spot;
        // Ends at the first failure, so the spots found match the first entries of `radii` by
        // index.
        if (!FindPacked(centre, extent, radius, spot)) break;
        Block(spot, radius);
        spots.push_back(spot);
    }
    return spots;
}

std::vector<PathSpot> PointRequests::FillSpread(const PathSpot& centre, double extent,
                                                const std::vector<float>& radii) {
    std::vector<PathSpot> spots;
    const double turn = GetSideChance() * 2 * std::numbers::pi;
    // A centre inside an obstacle, such as a shrine that calls its guardians, is moved to the obstacle's edge.
    PathSpot start;
    if (!m_mesh.FindNearestFree(centre, std::max<double>(extent, PathMesh::kReach), start)) return spots;
    for (const float radius : radii) {
        const auto index = static_cast<double>(spots.size());
        // With 4 radii and an extent of 10 the distances are about 3.5, 6.1, 7.9 and 9.4, so each
        // spot gets an equal share of the area.
        const double distance = extent * std::sqrt((index + 0.5) / static_cast<double>(radii.size()));
        const PathSpot wanted = GetSpotAround(centre, distance, turn + index * kGoldenAngle);
        PathSpot spot;
        const auto isInReach = [&](const PathSpot& candidate) {
            return GetDistance(centre, candidate) <= extent &&
                   m_search.Find(start, candidate, 2 * extent) == PathSearch::Result::Found;
        };
        // The wanted spot lies within the extent, so a spiral of twice that size can reach across
        // the whole area; isInReach drops what lies outside.
        if (!FindOnSpiral(wanted, 2 * extent, radius, spot, isInReach)) break;
        Block(spot, radius);
        spots.push_back(spot);
    }
    return spots;
}

}  // namespace GAME
