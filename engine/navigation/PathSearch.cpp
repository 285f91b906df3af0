#include "engine/navigation/PathSearch.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace GAME {

namespace {

constexpr double kEndless = std::numeric_limits<double>::infinity();
constexpr double kHorizon = 1e5;      // metres; the edge of the world is nearer
constexpr double kWorthwhile = 1e-3;  // metres that a second path to a corner has to save
constexpr double kTightStep = 2e-4;   // metres from a corner to its stop: so close that both have the same view
// The heuristic's weight: the remaining distance counts slightly more than the distance covered. A path is too long by
// at most this factor, and among many small obstacles the search needn't compare all nearly equal paths.
constexpr double kHaste = 1.015;

// The point `distance` metres beyond the spot, on the line from the eye through it.
PathSpot GetSpotBeyond(const PathSpot& eye, const PathSpot& spot, double distance) {
    const double near = GetDistance(eye, spot);
    return near > 0 ? GetSpotBetween(eye, spot, 1 + distance / near) : spot;
}

bool IsInTriangle(const PathSpot& spot, const PathSpot& a, const PathSpot& b, const PathSpot& c) {
    const PathSide outside = LiesTo(PathSide::Left, a, b, c) ? PathSide::Right : PathSide::Left;
    return !LiesTo(outside, a, b, spot) && !LiesTo(outside, b, c, spot) && !LiesTo(outside, c, a, spot);
}

}  // namespace

PathSearch::Result PathSearch::Find(const PathSpot& from, const PathSpot& to, double maxLength) {
    m_path.clear();
    PathSpot start, goal;
    if (from.floor != to.floor || !m_mesh.FindWayOut(from, start) ||
        !m_mesh.FindNearestFree(to, PathMesh::kReach, goal)) {
        return Result::None;
    }
    const double firstStep = GetDistance(from, start);
    m_maxLength = maxLength > 0 ? maxLength - firstStep : kEndless;
    const Result result = FindBetweenFree(start, goal);
    if (result == Result::Found && firstStep > 0) m_path.insert(m_path.begin(), from);
    return result;
}

PathSearch::Result PathSearch::FindBetweenFree(const PathSpot& from, const PathSpot& to) {
    if (GetDistance(from, to) > m_maxLength) return Result::TooLong;
    const int obstacle = m_mesh.FindHit(from, to).obstacle;
    if (obstacle == kNothing) {
        m_path = {from, to};
        return Result::Found;
    }
    if (m_enclosures.AreApart(from, to)) return Result::None;

    ++m_numSearches;
    m_goal = to;
    m_notes.resize(m_mesh.GetNumObstacles());
    m_stops = {{.spot = from}};
    m_legs.clear();
    m_untried.clear();
    LookAround(0, obstacle);
    while (m_path.empty() && !m_untried.empty()) {
        std::pop_heap(m_untried.begin(), m_untried.end());
        const int leg = m_untried.back().leg;
        m_untried.pop_back();
        Try(m_legs[leg]);
    }
    if (!m_path.empty()) return GetLength(m_path) <= m_maxLength ? Result::Found : Result::TooLong;
    return m_maxLength < kEndless ? Result::TooLong : Result::None;
}

// --- Following legs --------------------------------------------------------------------------------------------------

// A leg represents all paths that pass its obstacle on its side, and is the shortest of them. The others go around an
// obstacle in front of the corner, or around one behind it, so those obstacles are looked at only now.
void PathSearch::Try(Leg leg) {
    if (leg.to.obstacle == kNothing) return TakePathOver(leg.from);
    const PathSpot from = m_stops[leg.from].spot, spot = GetSpot(leg.to);
    double& shortest = GetNotes(leg.to.obstacle).shortest[leg.to.corner];
    const double length = m_stops[leg.from].length + GetDistance(from, spot);
    const bool isShorter = length < shortest - kWorthwhile;
    if (const int before = isShorter ? m_mesh.FindHit(from, spot).obstacle : kNothing; before != kNothing)
        return LookAround(leg.from, before);

    const double sight = std::min(m_maxLength - length, kHorizon);
    const int behind = m_mesh.FindHit(spot, GetSpotBeyond(from, spot, sight)).obstacle;
    if (behind != kNothing) Sweep(leg.from, behind, leg.to.side);
    if (!isShorter) return;
    shortest = length;
    GoOn({leg.to, spot, length, leg.from}, behind);
}

// Adds a stop, sweeps inward from both borders of its view, and heads for the goal if that is in view.
void PathSearch::GoOn(Stop stop, int ahead) {
    const int index = static_cast<int>(m_stops.size());
    const ObstacleShape& shape = m_mesh.GetShape(stop.turn.obstacle);
    const int next = shape.GetOutermostCorner(stop.spot, stop.turn.side);
    stop.nextSide = {shape.GetCorner(stop.turn.corner, -kTightStep), shape.GetCorner(next, -kTightStep)};
    m_stops.push_back(stop);
    if (ahead != kNothing) Sweep(index, ahead, GetOpposite(stop.turn.side));
    Sweep(index, stop.turn.obstacle, stop.turn.side);
    if (!IsOutOfView(index, m_goal, PathSide::Left) && !IsOutOfView(index, m_goal, PathSide::Right)) HeadForGoal(index);
}

void PathSearch::HeadForGoal(int stop) {
    const int obstacle = m_mesh.FindHit(m_stops[stop].spot, m_goal).obstacle;
    if (obstacle == kNothing) {
        Propose(stop, {});
    } else {
        LookAround(stop, obstacle);
    }
}

// Where there is room, the path keeps a full kCornerStep from its corners, because walkers' coordinates are rounded.
void PathSearch::TakePathOver(int last) {
    m_path.push_back(m_goal);
    for (const Stop* stop = &m_stops[last]; stop->previous != kNothing; stop = &m_stops[stop->previous]) {
        const PathSpot wide =
            m_mesh.GetShape(stop->turn.obstacle).GetCorner(stop->turn.corner, ObstacleShape::kCornerStep);
        const bool hasRoom = m_mesh.IsFree(m_stops[stop->previous].spot, wide) && m_mesh.IsFree(wide, m_path.back());
        m_path.push_back(hasRoom ? wide : stop->spot);
    }
    m_path.push_back(m_stops.front().spot);
    std::ranges::reverse(m_path);
}

// --- Finding corners -------------------------------------------------------------------------------------------------

void PathSearch::LookAround(int stop, int obstacle) {
    Sweep(stop, obstacle, PathSide::Left);
    Sweep(stop, obstacle, PathSide::Right);
}

// Scans to one side across overlapping obstacles, such as the pieces of a wall or a shore, and proposes the corner at
// which they end.
void PathSearch::Sweep(int stop, int obstacle, PathSide side) {
    const PathSpot eye = m_stops[stop].spot;
    while (std::exchange(GetNotes(obstacle).sweptFrom[static_cast<int>(side)], stop) != stop) {
        const ObstacleShape& shape = m_mesh.GetShape(obstacle);
        const Turn turn{obstacle, shape.GetOutermostCorner(eye, side), side};
        if (IsOutOfView(stop, shape.GetCorner(turn.corner), side)) return;
        obstacle = FindNextPiece(eye, turn);
        if (obstacle == kNothing) return Propose(stop, turn);
    }
}

// An obstacle that overlaps the turn's and makes the turn useless: it hides the corner, or it stands behind it and
// leaves only a nook between the two, without the goal in it and without another obstacle in its mouth.
int PathSearch::FindNextPiece(const PathSpot& eye, const Turn& turn) const {
    const std::span<const PathMesh::Contact> contacts = m_mesh.GetContacts(turn.obstacle);
    if (contacts.empty()) return kNothing;
    const PathSpot spot = GetSpot(turn), far = GetSpotBeyond(eye, spot, kHorizon);
    const PathMesh::Contact* nearest = nullptr;
    double share = 1;
    for (const PathMesh::Contact& contact : contacts) {
        const double freeShare = m_mesh.GetShape(contact.other).GetFreeShare(eye, far);
        if (freeShare >= share) continue;
        share = freeShare;
        nearest = &contact;
    }
    if (!nearest) return kNothing;
    const PathSpot end = GetSpotBetween(eye, far, share);
    if (GetDistance(eye, end) <= GetDistance(eye, spot)) return nearest->other;
    const bool isNook =
        !IsInTriangle(m_goal, eye, end, nearest->spot) && m_mesh.FindHit(spot, far).obstacle == nearest->other;
    return isNook ? nearest->other : kNothing;
}

// From a corner a shortest path goes on between straight ahead and along the obstacle's next side. If it bent away from
// the obstacle, it would be shorter without this corner.
bool PathSearch::IsOutOfView(int stop, const PathSpot& spot, PathSide side) const {
    const Stop& last = m_stops[stop];
    if (last.previous == kNothing) return false;
    if (side == last.turn.side) return LiesTo(side, m_stops[last.previous].spot, last.spot, spot);
    return LiesTo(side, last.nextSide[0], last.nextSide[1], spot);
}

void PathSearch::Propose(int stop, const Turn& turn) {
    Stop& from = m_stops[stop];
    for (int leg = from.lastLeg; leg != kNothing; leg = m_legs[leg].previous) {
        if (m_legs[leg].to == turn) return;
    }
    const PathSpot spot = GetSpot(turn);
    const double length = from.length + GetDistance(from.spot, spot), left = GetDistance(spot, m_goal);
    if (length + left > m_maxLength) return;
    const int leg = static_cast<int>(m_legs.size());
    m_legs.push_back({stop, turn, std::exchange(from.lastLeg, leg)});
    m_untried.push_back({length + left * kHaste, leg});
    std::push_heap(m_untried.begin(), m_untried.end());
}

PathSpot PathSearch::GetSpot(const Turn& turn) const {
    if (turn.obstacle == kNothing) return m_goal;
    return m_mesh.GetShape(turn.obstacle).GetCorner(turn.corner, kTightStep);
}

PathSearch::Notes& PathSearch::GetNotes(int obstacle) {
    Notes& notes = m_notes[obstacle];
    if (notes.search != m_numSearches)
        notes = {m_numSearches, {kEndless, kEndless, kEndless, kEndless}, {kNothing, kNothing}};
    return notes;
}

}  // namespace GAME
