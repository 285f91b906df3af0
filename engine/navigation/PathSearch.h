#pragma once

#include <vector>

#include "engine/navigation/PathMesh.h"

namespace GAME {

// Finds ways from corner to corner. Only the corners of what really stands in the way are looked at, so a search costs
// as much as there is to walk around, however far it is.
class PathSearch {
public:
    enum class Result { Found, TooLong, None };

    explicit PathSearch(PathMesh& mesh) : m_mesh(mesh) {}

    // Who stands or wants to go a step off the mesh begins or ends on its nearest point. A limit of 0 is none.
    Result Find(const PathSpot& from, const PathSpot& to, double maxLength);
    const std::vector<PathSpot>& GetPath() const { return m_way; }  // of the last search; begins with `from`

private:
    enum class Outcome { Found, Exhausted, GaveUp };

    struct Node {
        PathSpot spot;
        double length;  // of the shortest way found so far
        int obstacle;   // whose corner it is; nothing for start and goal
        int previous = PathMesh::kNothing;
        int neighbour = PathMesh::kNothing;  // another obstacle that goes on at this corner
        bool isFree = true;
        bool isDone = false;
    };
    struct Candidate {
        double estimate;
        int node;
        // For a heap with the best on top; of equal ones the first found.
        bool operator<(const Candidate& other) const {
            return estimate != other.estimate ? estimate > other.estimate : node > other.node;
        }
    };
    struct Mark {
        unsigned search = 0;  // the one in which the obstacle was last met
        int firstNode = 0;    // of its four
        int lookedAtFrom = PathMesh::kNothing;
    };

    Result FindBetweenFree(const PathSpot& from, const PathSpot& to);
    Outcome Search(const PathSpot& from, const PathSpot& to, int maxSteps);
    void Expand(int node);
    void LookAt(int obstacle, int node);
    void Reach(int node, int from);
    void AddNode(const PathSpot& spot, int obstacle);

    PathMesh& m_mesh;
    std::vector<PathSpot> m_way;
    // State of the running search, kept so that a search doesn't allocate.
    unsigned m_number = 0;
    double m_maxLength = 0;
    bool m_wasCut = false;
    bool m_isThorough = false;  // looks also at what stands before corners that nobody can reach
    std::vector<Node> m_nodes;  // start, goal, then four for each obstacle
    std::vector<Candidate> m_open;
    std::vector<Mark> m_marks;
    std::vector<int> m_inTheWay;  // of the node that is being expanded
};

}  // namespace GAME
