#pragma once

#include <vector>

#include "engine/navigation/PathMesh.h"

namespace GAME {

class PathSearch;

// Finds spots for objects that are about to appear. Two reserved spots stay apart by the sum of their clearances.
class PointRequests {
public:
    PointRequests(PathMesh& mesh, PathSearch& search) : m_mesh(mesh), m_search(search) {}

    // Reserves at most one spot per entry of `radii`, in that order, all reachable from the centre. FillPacked begins
    // at the centre.
    std::vector<PathSpot> FillPacked(const PathSpot& centre, double extent, const std::vector<float>& radii);
    std::vector<PathSpot> FillSpread(const PathSpot& centre, double extent, const std::vector<float>& radii);

    bool Block(const PathSpot& spot, double clearance);  // true: it was free; it is reserved in any case
    // These only search; they reserve nothing.
    bool FindNear(const PathSpot& centre, double radius, double clearance, PathSpot& out);
    bool FindRandom(const PathSpot& centre, double minRadius, double maxRadius, double clearance, PathSpot& out);
    void Clear() { m_reservations.clear(); }

private:
    struct Reservation {
        PathSpot spot;
        double clearance;
    };

    bool IsOpen(const PathSpot& spot, double clearance);
    template <class Accept>
    bool FindOnSpiral(const PathSpot& centre, double extent, double clearance, PathSpot& out, Accept accept);
    bool FindPacked(const PathSpot& centre, double extent, double clearance, PathSpot& out);

    PathMesh& m_mesh;
    PathSearch& m_search;
    std::vector<Reservation> m_reservations;
};

}  // namespace GAME
