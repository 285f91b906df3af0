#pragma once

#include <vector>

#include "engine/navigation/PathSpot.h"

namespace GAME {

// The ground that each walker takes, a circle, and who else takes it. Walkers are named by their place in the crowd,
// which owns the grid. The cells repeat about every kilometre, so the size of the world doesn't matter.
class WalkerGrid {
public:
    void Place(int walker, const PathSpot& spot, double radius);  // new or moved; without a floor it takes no ground
    void Remove(int walker) { Place(walker, {}, 0); }

    const PathSpot& GetSpot(int walker) const { return m_circles[walker].spot; }
    double GetOverlap(int walker, int other) const;  // metres; below 0 when they are apart
    // Those who would stand deeper than `depth` in the walker if it stood at the spot. Clears `out` first.
    void FindOverlapping(std::vector<int>& out, int walker, const PathSpot& spot, double depth) const;

private:
    static constexpr int kNobody = -1;

    struct Circle {
        PathSpot spot;
        double radius = 0;
        int cell = kNobody;
        int next = kNobody;  // in the same cell
    };

    std::vector<Circle> m_circles;
    std::vector<int> m_firstInCell;
    double m_largestRadius = 0;  // that was ever placed
};

}  // namespace GAME
