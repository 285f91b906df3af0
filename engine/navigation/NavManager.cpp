/*
 * Turns world positions into spots on the path mesh, asks the helpers about free ground, ways and
 * placement, and turns the answers back into world positions. The mesh is shared: the search reads
 * it, and the point requests and the crowd work with both. The search holds on to the path it
 * found last, so a path is read from it right after the search that made it. Reserved points live
 * in the point requests and are dropped at the start of each frame's update, before the crowd
 * moves.
 */
#include "engine/navigation/NavManager.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/navigation/Crowd.h"
#include "engine/navigation/PathMesh.h"
#include "engine/navigation/PathSearch.h"
#include "engine/navigation/PointRequests.h"
#include "engine/world/Region.h"

namespace GAME {

// Set by the constructor and cleared by the destructor, so Get gives null outside the manager's
// lifetime.
static NavManager* s_instance = nullptr;

// The helpers take references to those made before them. Members are built in the order of their
// declaration and destroyed in reverse, so the mesh must stay declared first and the search
// second.
NavManager::NavManager()
    : m_mesh(std::make_unique<PathMesh>()),
      m_search(std::make_unique<PathSearch>(*m_mesh)),
      m_requests(std::make_unique<PointRequests>(*m_mesh, *m_search)),
      m_crowd(std::make_unique<Crowd>(*m_mesh, *m_search)) {
    s_instance = this;
}

NavManager::~NavManager() { s_instance = nullptr; }
NavManager* NavManager::Get() { return s_instance; }
void NavManager::RegionsChanged() { m_mesh->RegionsChanged(); }
void NavManager::LevelsChanged() { m_mesh->LevelsChanged(); }
void NavManager::WalkerPlaced(const Entity& walker) { m_crowd->CoordsChanged(walker); }

// The question about obstacles concerns the whole mesh, not just this region. A null region gives
// false.
bool NavManager::IsNavDataLoaded(const Region* region) const {
    return region && region->IsLevelLoaded() && m_mesh->HasAllObstacles();
}
bool NavManager::IsPointOnPathMesh(const WorldVec3& point) const { return m_mesh->IsFree(m_mesh->Locate(point)); }

bool NavManager::FindClosestPointOnPathMesh(const WorldVec3& from, WorldVec3& out, float radius) const {
    PathSpot spot;
    const bool found = m_mesh->FindNearestFree(m_mesh->Locate(from), radius, spot);
    out = found ? m_mesh->GetPlace(spot) : WorldVec3();
    return found;
}

bool NavManager::FindWayOut(const WorldVec3& from, WorldVec3& out) const {
    PathSpot spot;
    const bool found = m_mesh->FindWayOut(m_mesh->Locate(from), spot);
    out = found ? m_mesh->GetPlace(spot) : WorldVec3();
    return found;
}

// Starts from the way out, so somebody inside an obstacle can still get a point. Start and goal
// must share a floor. `out` is cleared before `from` is read, so the two mustn't be the same
// object.
bool NavManager::FindStraightMovePoint(const WorldVec3& from, const WorldVec3& to, WorldVec3& out) const {
    const PathSpot goal = m_mesh->Locate(to);
    PathSpot start;
    out = {};
    if (!m_mesh->FindWayOut(m_mesh->Locate(from), start) || start.floor != goal.floor) return false;
    out = m_mesh->GetPlace(m_mesh->GetLastFree(start, goal));
    return out.GetRegion() != nullptr;
}

bool NavManager::FindSteeredPoint(const WorldVec3& from, const WorldVec3& to, WorldVec3& out) const {
    constexpr double kBend = 1.2;  // how much longer than the straight line the way past something small may be
    constexpr double kAhead = 5;   // metres, at least: a wall leaves little of a way that leads into it
    const PathSpot goal = m_mesh->Locate(to);
    PathSpot start;
    out = {};
    if (!m_mesh->FindWayOut(m_mesh->Locate(from), start) || start.floor != goal.floor) return false;
    const auto isNearlyStraight = [&](const PathSpot& spot) {
        return m_mesh->IsFree(spot) &&
               m_search->Find(start, spot, kBend * GetDistance(start, spot)) == PathSearch::Result::Found;
    };
    // Hands back the caller's own point instead of one rebuilt from the spot. With a goal 10 m
    // away, a way of up to 12 m counts as nearly straight.
    if (isNearlyStraight(goal)) {
        out = to;
    } else {
        // A goal 2 m away gives a stretch of 2.5 and so a target 5 m ahead; one 8 m away gives 1
        // and stays where it is. The 0.1 keeps the division sound when start and goal coincide.
        const double stretch = std::max(1.0, kAhead / std::max(GetDistance(start, goal), 0.1));
        const PathSpot ahead = GetSpotBetween(start, goal, stretch);
        out = m_mesh->GetPlace(isNearlyStraight(ahead) ? ahead : m_mesh->Slide(start, ahead));
    }
    return out.GetRegion() != nullptr;
}

// Reserves nothing, so a later call may give the same place. On failure `out` stays as it was.
bool NavManager::FindRandomPointInRadius(const WorldVec3& centre, float radius, WorldVec3& out) {
    PathSpot spot;
    if (!m_requests->FindRandom(m_mesh->Locate(centre), 0, radius, 0, spot)) return false;
    out = m_mesh->GetPlace(spot);
    return true;
}

bool NavManager::FindPath(const PathRequest& request, Path& path) const {
    path = {};
    const PathSpot from = m_mesh->Locate(request.from), to = m_mesh->Locate(request.to);
    const double range = std::max(request.range, 0.0f);
    // The search runs all the way to the goal, but the path is cut short by the range, so the
    // limit grows by it. With a limit of 20 and a range of 3, a way of 23 passes and is cut to 20.
    const double maxLength = request.maxLength > 0 ? request.maxLength + range : 0;
    const PathSearch::Result result = m_search->Find(from, to, maxLength);
    path.tooLong = result == PathSearch::Result::TooLong;
    if (result != PathSearch::Result::Found) return false;

    // A path to a goal off the mesh ends up to a metre beside it.
    const std::vector<PathSpot>& spots = m_search->GetPath();
    // The gap between the last spot and the goal already counts towards the range: with a range of
    // 3 and a gap of 1, only 2 more are cut off.
    const double rangeAtEnd = std::max(range - GetDistance(spots.back(), to), 0.0);
    double length = std::max(GetLength(spots) - rangeAtEnd, 0.0);

    path.length = static_cast<float>(length);
    path.points.push_back(request.from);
    // `length` is what remains to be walked. With two steps of 5 and a length of 8, the first is
    // taken whole and the second ends at 3 / 5 of its way. The division happens only when the step
    // is longer than a positive rest, so never by zero. With nothing to walk, the path is just its
    // first point.
    for (size_t i = 1; i < spots.size() && length > 0; ++i) {
        const double step = GetDistance(spots[i - 1], spots[i]);
        path.points.push_back(
            m_mesh->GetPlace(step <= length ? spots[i] : GetSpotBetween(spots[i - 1], spots[i], length / step)));
        length -= step;
    }
    return true;
}

bool NavManager::FindPath(const WorldVec3& from, const WorldVec3& to, float* length) const {
    Path path;
    const bool found = FindPath({from, to}, path);
    if (length) *length = path.length;
    return found;
}

// The shortest way to somewhere beside a goal that lies in an obstacle, such as a closed door or a shrine.
bool NavManager::FindPathBeside(const WorldVec3& from, const WorldVec3& goal, float range, WorldVec3& end) const {
    constexpr float kAnyLength = std::numeric_limits<float>::infinity();
    float shortest = kAnyLength;
    for (const WorldVec3& place : m_mesh->FindPlacesBeside(goal, range, from)) {
        Path path;
        // Breaking instead of skipping relies on the places coming in order of their distance from
        // `from`.
        if ((place - from).Length() >= shortest) break;
        // The best length so far limits the next search. A best of 0 would mean no limit, but the
        // test above then ends the loop first.
        if (!FindPath({.from = from, .to = place, .maxLength = shortest}, path)) continue;
        shortest = path.length;
        end = place;
    }
    return shortest < kAnyLength;
}

bool NavManager::FindPath(const WorldVec3& from, const WorldVec3& to, float range, WorldVec3& end) const {
    if (!IsPointOnPathMesh(to) && FindPathBeside(from, to, range, end)) return true;
    Path path;
    if (!FindPath({from, to, range}, path)) return false;
    // A path is measured on the map, where a slope looks shorter than it is.
    const Vec3 rest = to - path.points.back();
    // Shrinks the range by the slope of the rest. With a range of 5 and a rest of 5 across and
    // 3.75 up, the real distance is 6.25, so the second call uses 4, which is 5 along the same
    // slope. Both calls search alike and differ just in how much they cut off.
    if (rest.y != 0 && rest.Length() > range)
        FindPath({from, to, range * std::hypot(rest.x, rest.z) / rest.Length()}, path);
    end = path.points.back();
    return true;
}

bool NavManager::FillPointSet(std::vector<WorldVec3>& out, const WorldCoords& centre, float extent,
                              const std::vector<float>& radii, bool nearFirst, bool keepReserved) {
    out.clear();
    const PathSpot spot = m_mesh->Locate(centre);
    const auto fill = nearFirst ? &PointRequests::FillPacked : &PointRequests::FillSpread;
    for (const PathSpot& found : (m_requests.get()->*fill)(spot, extent, radii)) out.push_back(m_mesh->GetPlace(found));
    // Earlier reservations are cleared only now, so the fill above still respected them.
    if (!keepReserved) m_requests->Clear();
    // True even if there are fewer points than radii, so a caller who needs them all must compare
    // the sizes.
    return !out.empty();
}

bool NavManager::BlockPoint(const WorldVec3& point, float clearance) {
    return m_requests->Block(m_mesh->Locate(point), clearance);
}

bool NavManager::RequestAndBlockRandomPointInRadius(const WorldVec3& centre, float radius, WorldVec3& out,
                                                    float clearance) {
    PathSpot spot;
    return m_requests->FindRandom(m_mesh->Locate(centre), 0, radius, clearance, spot) && Reserve(spot, clearance, out);
}

// The same radius as inner and outer bound leaves just the circle, where the function above passes
// 0 as the inner one.
bool NavManager::RequestAndBlockRandomPointOnRadius(const WorldVec3& centre, float radius, WorldVec3& out,
                                                    float clearance) {
    PathSpot spot;
    return m_requests->FindRandom(m_mesh->Locate(centre), radius, radius, clearance, spot) &&
           Reserve(spot, clearance, out);
}

bool NavManager::RequestAndBlockNearPoint(const WorldVec3& point, float radius, WorldVec3& out, float clearance) {
    PathSpot spot;
    return m_requests->FindNear(m_mesh->Locate(point), radius, clearance, spot) && Reserve(spot, clearance, out);
}

// Runs only after a spot was found, so a failed request neither reserves anything nor touches
// `out`. The constant result lets it end the callers' conditions.
bool NavManager::Reserve(const PathSpot& spot, float clearance, WorldVec3& out) {
    m_requests->Block(spot, clearance);
    out = m_mesh->GetPlace(spot);
    return true;
}

void NavManager::ClearRequestPointData() { m_requests->Clear(); }

// The mesh comes first because it makes the number by which the crowd learns of the obstacle.
unsigned NavManager::AddDynamicObstacle(Region* region, const OBBox& box) {
    const unsigned id = m_mesh->AddObstacle(region, box);
    m_crowd->ObstacleAdded(id);
    return id;
}

void NavManager::RemoveDynamicObstacle(unsigned id) { m_mesh->RemoveObstacle(id); }

void NavManager::AddObject(Actor* actor) {
    if (actor) m_crowd->Add(*actor);
}
void NavManager::RemoveObject(Actor* actor) {
    if (actor) m_crowd->Remove(*actor);
}
// A null actor gives false here and in the other calls with a result; those without one ignore it.
bool NavManager::MoveObject(Actor* actor, const Path& path, float speed) {
    return actor && m_crowd->Move(*actor, path, speed);
}
bool NavManager::RedirectObject(Actor* actor, const Path& path) { return actor && m_crowd->Redirect(*actor, path); }
void NavManager::SetObjectSpeed(Actor* actor, float speed) {
    if (actor) m_crowd->SetSpeed(*actor, speed);
}
bool NavManager::CorrectObject(Actor* actor, const WorldVec3& place) {
    return actor && m_crowd->Correct(*actor, place);
}
void NavManager::StopObject(Actor* actor) {
    if (actor) m_crowd->Stop(*actor);
}

// Clearing comes before the crowd's update, so a point reserved while the walkers move lasts until
// the next frame.
void NavManager::Update(int elapsedMs) {
    m_mesh->FrameBegins();
    m_requests->Clear();
    m_crowd->Update(elapsedMs);
}

}  // namespace GAME
