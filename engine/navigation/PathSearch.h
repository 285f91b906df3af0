#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/navigation/Enclosures.h"
#include "engine/navigation/PathMesh.h"

namespace GAME {

// Finds paths that are within a percent or two of the shortest. It goes from corner to corner, as one would by eye: it
// heads for the goal, and where something is in the way, for the corners at which that ends to the left and to the
// right. The most promising leg is tried first (A*), and only then is it tested against the obstacles. So a search
// costs as much as there is to walk around, however far it is, and keeps nothing that a new obstacle could put out of
// date. Owned by the NavManager.
class PathSearch {
public:
    enum class Result { Found, TooLong, None };

    explicit PathSearch(PathMesh& mesh) : m_mesh(mesh), m_enclosures(mesh) {}

    // A path leads out of whatever covers its start. A goal slightly off the mesh is moved to the nearest point on it.
    // A maxLength of 0 means no limit.
    Result Find(const PathSpot& from, const PathSpot& to, double maxLength);
    const std::vector<PathSpot>& GetPath() const { return m_path; }  // of the last search; begins with `from`

private:
    static constexpr int kNothing = PathMesh::kNothing;

    // A corner, and the side on which a path passes its obstacle there. Start and goal have no obstacle.
    struct Turn {
        int obstacle = kNothing;
        int corner = 0;
        PathSide side = PathSide::Left;
        bool operator==(const Turn&) const = default;
    };
    // The end of a path from the start that is known to be free.
    struct Stop {
        Turn turn;
        PathSpot spot;
        double length = 0;
        int previous = kNothing;
        // Ends of the obstacle's next side, slightly inset so that a goal on it is in view.
        std::array<PathSpot, 2> nextSide = {};
        int lastLeg = kNothing;  // the last leg that begins at this stop
    };
    // A straight line that has yet to be tested against the obstacles.
    struct Leg {
        int from;  // index of a stop
        Turn to;
        int previous;  // the previous leg from the same stop
    };
    struct Candidate {
        double estimate;  // estimated length of the whole path through this leg
        int leg;
        // For a heap with the best on top. No two are equal, so every standard library gives the same order.
        bool operator<(const Candidate& other) const {
            return estimate != other.estimate ? estimate > other.estimate : leg < other.leg;
        }
    };
    // What the running search knows of an obstacle.
    struct Notes {
        uint64_t search = 0;                                      // the last search that met the obstacle
        std::array<double, ObstacleShape::kNumCorners> shortest;  // length of a path to each corner
        std::array<int, 2> sweptFrom;                             // the last stop, for each side
    };

    Result FindBetweenFree(const PathSpot& from, const PathSpot& to);
    void Try(Leg leg);
    void GoOn(Stop stop, int ahead);
    void HeadForGoal(int stop);
    void TakePathOver(int last);

    void LookAround(int stop, int obstacle);
    void Sweep(int stop, int obstacle, PathSide side);
    int FindNextPiece(const PathSpot& eye, const Turn& turn) const;
    bool IsOutOfView(int stop, const PathSpot& spot, PathSide side) const;
    void Propose(int stop, const Turn& turn);

    PathSpot GetSpot(const Turn& turn) const;
    Notes& GetNotes(int obstacle);

    PathMesh& m_mesh;
    Enclosures m_enclosures;
    std::vector<PathSpot> m_path;

    // State of the running search, kept so that a search doesn't allocate.
    uint64_t m_numSearches = 0;
    PathSpot m_goal;
    double m_maxLength = 0;
    std::vector<Stop> m_stops;
    std::vector<Leg> m_legs;
    std::vector<Candidate> m_untried;
    std::vector<Notes> m_notes;  // by obstacle
};

}  // namespace GAME
