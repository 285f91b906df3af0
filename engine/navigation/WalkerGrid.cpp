/*
 * Keeps the walkers of each cell in a linked list that runs through m_circles by index, so the
 * array may grow without breaking it. Placing a walker relinks it only when its cell changes, and
 * a search visits just the cells within reach.
 */
#include "engine/navigation/WalkerGrid.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace GAME {

namespace {

constexpr double kWalkerCellSize = 4;   // metres
constexpr int kWalkerCellsInRow = 256;  // a power of two
constexpr double kMaxWalkerRadius = 16;

// Rounds down, since a plain cast would put -1 and 1 into the same column.
int GetWalkerColumn(double position) { return static_cast<int>(std::floor(position / kWalkerCellSize)); }

int GetWalkerCell(int x, int z) {
    // The mask also wraps negative columns: -1 becomes 255, and 256 becomes 0.
    return (z & (kWalkerCellsInRow - 1)) * kWalkerCellsInRow + (x & (kWalkerCellsInRow - 1));
}

}  // namespace

void WalkerGrid::Place(int walker, const PathSpot& spot, double radius) {
    if (m_firstInCell.empty()) m_firstInCell.assign(kWalkerCellsInRow * kWalkerCellsInRow, kNobody);
    if (walker >= std::ssize(m_circles)) m_circles.resize(walker + 1);
    Circle& circle = m_circles[walker];
    circle.spot = spot;
    circle.radius = radius > 0 ? std::min(radius, kMaxWalkerRadius) : 0;
    // Never shrinks, so a search reaches far enough for every circle.
    m_largestRadius = std::max(m_largestRadius, circle.radius);

    const int cell = spot.floor < 0 ? kNobody : GetWalkerCell(GetWalkerColumn(spot.x), GetWalkerColumn(spot.z));
    if (cell == circle.cell) return;
    if (circle.cell != kNobody) {
        // Points at the list's head or at a predecessor's `next`, so both are unlinked alike.
        int* link = &m_firstInCell[circle.cell];
        while (*link != walker) link = &m_circles[*link].next;
        *link = circle.next;
    }
    circle.cell = cell;
    if (cell != kNobody) circle.next = std::exchange(m_firstInCell[cell], walker);
}

double WalkerGrid::GetOverlap(int walker, int other) const {
    const Circle &a = m_circles[walker], &b = m_circles[other];
    return a.spot.floor == b.spot.floor ? a.radius + b.radius - GetDistance(a.spot, b.spot) : 0;
}

void WalkerGrid::FindOverlapping(std::vector<int>& out, int walker, const PathSpot& spot, double depth) const {
    out.clear();
    // With two radii of 1 and a depth of 0.5, walkers less than 1.5 apart are reported.
    const double radius = m_circles[walker].radius - depth, reach = radius + m_largestRadius;
    const int minX = GetWalkerColumn(spot.x - reach), maxX = GetWalkerColumn(spot.x + reach);
    const int minZ = GetWalkerColumn(spot.z - reach), maxZ = GetWalkerColumn(spot.z + reach);
    for (int z = minZ; z <= maxZ; ++z) {
        for (int x = minX; x <= maxX; ++x) {
            for (int other = m_firstInCell[GetWalkerCell(x, z)]; other != kNobody; other = m_circles[other].next) {
                const Circle& circle = m_circles[other];
                const double toX = circle.spot.x - spot.x, toZ = circle.spot.z - spot.z;
                // A negative sum would turn positive when squared.
                const double apart = std::max(radius + circle.radius, 0.0);
                if (toX * toX + toZ * toZ < apart * apart && other != walker && circle.spot.floor == spot.floor)
                    out.push_back(other);
            }
        }
    }
}

}  // namespace GAME
