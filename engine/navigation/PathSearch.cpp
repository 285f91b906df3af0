#include "engine/navigation/PathSearch.h"

#include <algorithm>
#include <limits>

namespace GAME {

constexpr int kStart = 0, kGoal = 1;  // their nodes
constexpr int kFewSteps = 32, kMaxSteps = 4000;

PathSearch::Result PathSearch::Find(const PathSpot& from, const PathSpot& to, double maxLength) {
    m_way.clear();
    m_maxLength = maxLength > 0 ? maxLength : std::numeric_limits<double>::infinity();
    PathSpot start, goal;
    if (from.floor != to.floor || !m_mesh.FindNearestFree(from, PathMesh::kReach, start) ||
        !m_mesh.FindNearestFree(to, PathMesh::kReach, goal)) {
        return Result::None;
    }
    const double firstStep = GetDistance(from, start);
    m_maxLength -= firstStep;
    const Result result = FindBetweenFree(start, goal);
    if (result == Result::Found && firstStep > 0) m_way.insert(m_way.begin(), from);
    return result;
}

PathSearch::Result PathSearch::FindBetweenFree(const PathSpot& from, const PathSpot& to) {
    if (GetDistance(from, to) > m_maxLength) return Result::TooLong;
    if (m_mesh.IsFree(from, to)) {
        m_way = {from, to};
        return Result::Found;
    }
    // First some steps from the goal: a goal that is shut in is found out there at once, and not after everything else.
    Outcome outcome = Search(to, from, kFewSteps);
    const bool isBackwards = outcome != Outcome::GaveUp;
    if (!isBackwards) outcome = Search(from, to, kMaxSteps);
    if (outcome != Outcome::Found) return m_wasCut ? Result::TooLong : Result::None;
    for (int node = kGoal; node != PathMesh::kNothing; node = m_nodes[node].previous)
        m_way.push_back(m_nodes[node].spot);
    if (!isBackwards) std::ranges::reverse(m_way);
    return Result::Found;
}

PathSearch::Outcome PathSearch::Search(const PathSpot& from, const PathSpot& to, int maxSteps) {
    ++m_number;
    m_wasCut = false;
    m_marks.resize(m_mesh.GetNumObstacles());
    m_nodes.clear();
    m_open.clear();
    AddNode(from, PathMesh::kNothing);
    AddNode(to, PathMesh::kNothing);
    m_nodes[kStart].length = 0;
    m_open.push_back({0, kStart});
    for (int step = 0; !m_open.empty(); ++step) {
        std::pop_heap(m_open.begin(), m_open.end());
        const int node = m_open.back().node;
        m_open.pop_back();
        if (m_nodes[node].isDone) continue;
        if (node == kGoal) return Outcome::Found;
        if (step == maxSteps) return Outcome::GaveUp;
        m_nodes[node].isDone = true;
        Expand(node);
    }
    return Outcome::Exhausted;
}

void PathSearch::AddNode(const PathSpot& spot, int obstacle) {
    m_nodes.push_back({spot, std::numeric_limits<double>::infinity(), obstacle});
}

// Goes on to the goal if nothing is in the way. Otherwise to the corners of what is, and to those of what is in the way
// there, and so on.
void PathSearch::Expand(int node) {
    m_inTheWay.clear();
    const PathSpot spot = m_nodes[node].spot;
    if (const int obstacle = m_mesh.FindHit(spot, m_nodes[kGoal].spot).obstacle; obstacle != PathMesh::kNothing) {
        LookAt(obstacle, node);
    } else {
        return Reach(kGoal, node);
    }
    if (m_nodes[node].obstacle != PathMesh::kNothing)
        LookAt(m_nodes[node].obstacle, node);  // perhaps once more around it

    for (size_t i = 0; i < m_inTheWay.size(); ++i) {
        const int obstacle = m_inTheWay[i];
        for (int corner = 0; corner < 4; ++corner) {
            const int next = m_marks[obstacle].firstNode + corner;
            if (m_nodes[next].neighbour != PathMesh::kNothing) LookAt(m_nodes[next].neighbour, node);
            if (const int other = m_mesh.FindHit(spot, m_nodes[next].spot).obstacle; other != PathMesh::kNothing) {
                LookAt(other, node);
            } else if (m_nodes[next].isFree && m_mesh.CanTurnAt(obstacle, corner, spot)) {
                Reach(next, node);
            }
        }
    }
}

// Each obstacle once for a node. The first time in a search its corners become nodes.
void PathSearch::LookAt(int obstacle, int node) {
    Mark& mark = m_marks[obstacle];
    if (mark.search != m_number) {
        mark = {m_number, static_cast<int>(m_nodes.size()), PathMesh::kNothing};
        for (int corner = 0; corner < 4; ++corner) {
            const PathSpot spot = m_mesh.GetCorner(obstacle, corner);
            AddNode(spot, obstacle);
            m_nodes.back().neighbour = m_mesh.FindNeighbour(obstacle, corner);
            m_nodes.back().isFree = m_mesh.IsFree(spot);
        }
    }
    if (mark.lookedAtFrom == node) return;
    mark.lookedAtFrom = node;
    m_inTheWay.push_back(obstacle);
}

void PathSearch::Reach(int node, int from) {
    const PathSpot spot = m_nodes[node].spot;
    const auto getLength = [&] { return m_nodes[from].length + GetDistance(m_nodes[from].spot, spot); };
    if (m_nodes[node].isDone || getLength() >= m_nodes[node].length) return;
    // Corners that the way needn't bend around are left out.
    for (int before = m_nodes[from].previous; before != PathMesh::kNothing; before = m_nodes[before].previous) {
        if (m_mesh.FindHit(m_nodes[before].spot, spot).obstacle != PathMesh::kNothing) break;
        from = before;
    }
    const double length = getLength(), estimate = length + GetDistance(spot, m_nodes[kGoal].spot);
    if (estimate > m_maxLength) {
        m_wasCut = true;
        return;
    }
    m_nodes[node].length = length;
    m_nodes[node].previous = from;
    m_open.push_back({estimate, node});
    std::push_heap(m_open.begin(), m_open.end());
}

}  // namespace GAME
