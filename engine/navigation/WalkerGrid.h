#pragma once

#include <vector>

#include "engine/navigation/PathSpot.h"

namespace GAME {

// A spatial index of the circles that walkers occupy. Walkers are identified by their index in the crowd, which owns
// the grid. The cells wrap around about every kilometre, so the size of the world doesn't matter.
class WalkerGrid {
public:
    void Place(int walker, const PathSpot& spot, double radius);  // adds or moves; without a floor it occupies nothing
    void Remove(int walker) { Place(walker, {}, 0); }

    const PathSpot& GetSpot(int walker) const { return m_circles[walker].spot; }
    double GetOverlap(int walker, int other) const;  // metres; below 0 when they are apart
    // The walkers that would overlap this one by more than `depth` if it stood at the spot. Clears `out` first.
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
    double m_largestRadius = 0;  // of all walkers ever placed
};

}  // namespace GAME
