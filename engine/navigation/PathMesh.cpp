/*
 * Turns boxes into numbered ground rectangles and answers where a walker can stand, how far he
 * gets in a straight line and how he leaves what covers him. A rectangle is widened by the body's
 * clearance, so the walker himself counts as a point. It then gets the floor of its region,
 * contacts with what it overlaps, and its entry in the grid, from which the queries draw their
 * candidates. Adding and removing work on the mesh as it stands, whereas helpers such as
 * FindGround and FindNearest rely on their caller to have called Refresh.
 */
#include "engine/navigation/PathMesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/world/Region.h"

namespace GAME {

namespace {

constexpr float kStepHeight = 0.3f;   // lower obstacles are walked over
constexpr float kHeadHeight = 2.2f;   // obstacles above this height are walked under
constexpr float kFarthest = 1e5f;     // metres; numbers beyond that are damaged data
constexpr float kLargest = 600;       // half the side of an obstacle; the cells of a larger one would fill the memory
// The low 20 bits hold the index plus one, the upper 12 the generation: index 4 in generation 3
// gives 3 * 1048576 + 5 = 3145733.
constexpr int kGenerationShift = 20;  // an id is an obstacle's number plus a count of that number's reuses

// Written with "less than", so that NaN fails too.
bool IsNear(const Vec3& position) {
    return std::fabs(position.x) < kFarthest && std::fabs(position.y) < kFarthest && std::fabs(position.z) < kFarthest;
}

}  // namespace

// A box that blocks nothing still takes up a number, with an empty shape and no region, so the
// caller gets an id that can be removed like any other. Half sizes of 0 contain no spot and stop
// no line.
unsigned PathMesh::AddObstacle(const Region* region, const OBBox& box) {
    const auto shape = region ? MakeShape(*region, box) : std::nullopt;
    const int index = AddShape(shape ? region : nullptr, shape.value_or(ObstacleShape()), true);
    return static_cast<unsigned>(index + 1) | m_obstacles[index].generation << kGenerationShift;
}

void PathMesh::RemoveObstacle(unsigned id) {
    if (const int index = GetIndex(id); index != kNothing) RemoveShape(index);
}

// Id 0 becomes index -1 and is turned away here. The generation tells an old id from the present
// user of the same number, and static obstacles can't be reached by id at all.
int PathMesh::GetIndex(unsigned id) const {
    const int index = static_cast<int>(id & ((1u << kGenerationShift) - 1)) - 1;
    if (index < 0 || index >= GetNumObstacles()) return kNothing;
    const Obstacle& obstacle = m_obstacles[index];
    return obstacle.isUsed && obstacle.isDynamic && obstacle.generation == id >> kGenerationShift ? index : kNothing;
}

// The box seen from above: a rectangle aligned with one of the box's axes, large enough to contain a tilted box.
std::optional<ObstacleShape> PathMesh::MakeShape(const Region& region, const OBBox& box) {
    const ABBox bounds = GetBounds(box);
    if (!IsNear(bounds.centre) || !IsNear(bounds.halfExtents)) return std::nullopt;
    if (std::max(bounds.halfExtents.x, bounds.halfExtents.z) > kLargest) return std::nullopt;
    // An arch over a gate and a threshold below the feet block nothing.
    const float height = bounds.centre.y - region.GetGroundHeight(bounds.centre), half = bounds.halfExtents.y;
    // With a ground height that isn't finite this test is skipped and the box blocks. Otherwise a
    // box centred 3 m above the ground with a half height of 0.5 begins at 2.5 m and is left out,
    // as is one whose top is at 0.2 m.
    if (std::isfinite(height) && (height - half > kHeadHeight || height + half < kStepHeight)) return std::nullopt;

    const Vec3 axes[] = {box.frame.right, box.frame.up, box.frame.forward};
    const float halves[] = {box.halfExtents.x, box.halfExtents.y, box.halfExtents.z};
    // The right axis serves unless it is so steep that its horizontal part is at most half a unit
    // long. Then the forward axis, which is perpendicular to it, lies flat enough to give a
    // reliable direction.
    const Vec3& side = axes[0].x * axes[0].x + axes[0].z * axes[0].z > 0.25f ? axes[0] : axes[2];
    const double length = std::sqrt(double(side.x) * side.x + double(side.z) * side.z);

    ObstacleShape shape;
    // Added as doubles, because a float would lose centimetres far from the world's origin.
    shape.centre.x = region.GetOffsetFromWorld().x + double(box.frame.origin.x);
    shape.centre.z = region.GetOffsetFromWorld().z + double(box.frame.origin.z);
    if (length > 0) {
        shape.axisX = side.x / length;
        shape.axisZ = side.z / length;
    }
    // Each axis of the box adds its own reach along and across the rectangle, so a tilted box is
    // covered whole. An upright box with half extents 1, 2 and 0.5 gets 1 and 0.5, since its up
    // axis adds nothing; the clearance makes that 1.4002 and 0.9002.
    for (int i = 0; i < 3; ++i) {
        shape.half[0] += std::abs(axes[i].x * shape.axisX + axes[i].z * shape.axisZ) * halves[i];
        shape.half[1] += std::abs(axes[i].z * shape.axisX - axes[i].x * shape.axisZ) * halves[i];
    }
    for (double& half : shape.half) half += kBodyRadius;
    return shape;
}

// Takes the number freed last, or a new one if none is free. The generation is left alone, since
// it must outlast the obstacle.
int PathMesh::AddShape(const Region* region, const ObstacleShape& shape, bool isDynamic) {
    if (m_unused.empty()) {
        m_unused.push_back(GetNumObstacles());
        m_obstacles.emplace_back();
    }
    const int index = m_unused.back();
    m_unused.pop_back();
    // Taken only now, because the growth of the vector above may move its elements.
    Obstacle& obstacle = m_obstacles[index];
    obstacle.shape = shape;
    obstacle.region = region;
    obstacle.isUsed = true;
    obstacle.isDynamic = isDynamic;
    PutOnFloor(index);
    return index;
}

void PathMesh::RemoveShape(int index) {
    Obstacle& obstacle = m_obstacles[index];
    // Must come first, while the shape still has the position and floor with which it was added.
    m_grid.Remove(index, obstacle.shape);
    // Contacts are kept on both sides, so the other side's entry goes too; otherwise it would
    // refer to whatever gets this number next.
    for (const Contact& contact : std::exchange(obstacle.contacts, {})) {
        std::erase_if(m_obstacles[contact.other].contacts, [&](const Contact& back) { return back.other == index; });
        ++m_contactsVersion;
    }
    obstacle.isUsed = false;
    // Makes the ids given out so far invalid. After 4095 it starts again at 0, so an old id could
    // match only after 4096 reuses of one number.
    obstacle.generation = (obstacle.generation + 1) % (1u << (32 - kGenerationShift));
    m_unused.push_back(index);
}

// Expects an obstacle that is neither in the grid nor has contacts, as after AddShape or the
// clearing in Refresh. The floors are those of the last Refresh; the next one places the obstacle
// again.
void PathMesh::PutOnFloor(int index) {
    Obstacle& obstacle = m_obstacles[index];
    const auto floor = m_floors.find(obstacle.region);
    obstacle.shape.centre.floor = floor == m_floors.end() ? -1 : floor->second;
    for (const int other : m_grid.FindAround(obstacle.shape)) {
        const std::optional<PathSpot> spot = obstacle.shape.FindCommonSpot(GetShape(other));
        if (!spot) continue;
        obstacle.contacts.push_back({other, *spot});
        m_obstacles[other].contacts.push_back({index, *spot});
        ++m_contactsVersion;
    }
    // Added after the search for contacts, so that it doesn't find itself.
    m_grid.Add(index, obstacle.shape);
}

PathSpot PathMesh::Locate(const WorldVec3& place) {
    Refresh();
    const Region* region = place.GetRegion();
    const Vec3& position = place.GetRegionPosition();
    // The region is looked up by its address and used only once it is found, so a region that has
    // left the world isn't touched.
    const auto floor = m_floors.find(region);
    if (floor == m_floors.end() || !IsNear(position)) return {};
    const IntVec3 offset = region->GetOffsetFromWorld();
    return {offset.x + double(position.x), offset.z + double(position.z), floor->second};
}

WorldVec3 PathMesh::GetPlace(const PathSpot& spot) {
    Refresh();
    const Ground* ground = FindGround(spot);
    if (!ground) return {};
    // Subtracted as doubles and narrowed afterwards, because the difference is small even where
    // the coordinates are large.
    Vec3 position{static_cast<float>(spot.x - ground->minX), 0, static_cast<float>(spot.z - ground->minZ)};
    position.y = ground->region->GetGroundHeight(position);
    return {ground->region, position};
}

const PathMesh::Ground* PathMesh::FindGround(const PathSpot& spot) const {
    for (const Ground& ground : m_grounds) {
        // The borders belong to the ground, so a spot on the line between two regions goes to the
        // one listed first.
        if (ground.floor == spot.floor && spot.x >= ground.minX && spot.x <= ground.maxX && spot.z >= ground.minZ &&
            spot.z <= ground.maxZ) {
            return &ground;
        }
    }
    return nullptr;
}

const ObstacleShape* PathMesh::FindCover(const PathSpot& spot) const {
    for (const int obstacle : m_grid.FindAt(spot)) {
        if (GetShape(obstacle).Contains(spot)) return &GetShape(obstacle);
    }
    return nullptr;
}

bool PathMesh::IsFree(const PathSpot& spot) {
    Refresh();
    return FindGround(spot) && !FindCover(spot);
}

bool PathMesh::IsFree(const PathSpot& from, const PathSpot& to) {
    Refresh();
    return from.floor == to.floor && FindHit(from, to).obstacle == kNothing;
}

PathSpot PathMesh::GetLastFree(const PathSpot& from, const PathSpot& to) {
    Refresh();
    const Hit hit = FindHit(from, to);
    if (hit.obstacle == kNothing) return to;
    // Stops a centimetre before the obstacle: on a line of 5 m that is hit at 0.4, the share
    // becomes 0.4 - 0.01 / 5 = 0.398. The distance isn't 0 here, as a line without length hits
    // nothing.
    return GetSpotBetween(from, to, std::max(0.0, hit.share - ObstacleShape::kCornerStep / GetDistance(from, to)));
}

// Each round walks up to the next obstacle, then moves the goal onto the line through the walker
// parallel to the side he faces. The number of rounds is limited, and the walker's last spot is
// returned when they run out.
PathSpot PathMesh::Slide(const PathSpot& from, const PathSpot& to) {
    constexpr int kMostSides = 4;
    PathSpot walker = from, goal = to;
    for (int i = 0; i < kMostSides; ++i) {
        walker = GetLastFree(walker, goal);
        const int obstacle = FindHit(walker, goal).obstacle;
        if (obstacle == kNothing) return goal;
        goal = GetShape(obstacle).GetSpotAlongside(goal, walker);
        if (GetDistance(goal, to) >= GetDistance(walker, to)) break;  // in a corner the walker comes to rest
    }
    return walker;
}

bool PathMesh::IsInTheWay(unsigned id, const PathSpot& from, const PathSpot& to) {
    Refresh();
    const int index = GetIndex(id);
    return index != kNothing && GetShape(index).centre.floor == from.floor &&
           GetShape(index).GetFreeShare(from, to) < 1;
}

PathMesh::Hit PathMesh::FindHit(const PathSpot& from, const PathSpot& to) const {
    Hit hit;
    m_grid.VisitAlong(from, to, hit.share, [&](int obstacle) {
        const double share = GetShape(obstacle).GetFreeShare(from, to);
        // A share of 1 means that the obstacle isn't entered, so it never becomes a hit.
        if (share < hit.share) hit = {share, obstacle};
    });
    return hit;
}

template <class Visit>
void PathMesh::VisitExits(const PathSpot& spot, Visit visit) const {
    for (const int obstacle : m_grid.FindAt(spot)) {
        const ObstacleShape& cover = GetShape(obstacle);
        if (!cover.Contains(spot)) continue;
        const auto [along, across] = cover.GetOffset(spot);
        // Four exits for each cover, a centimetre past its sides. With halves of 1 and 0.7, a spot
        // at 0.2 along and 0.5 across gets (±1.01, 0.5) and (0.2, ±0.71). An exit may lie in
        // another obstacle, so the visitor has to check it.
        for (const double side : {-1.0, 1.0}) {
            visit(cover.GetSpot({side * (cover.half[0] + ObstacleShape::kCornerStep), across}));
            visit(cover.GetSpot({along, side * (cover.half[1] + ObstacleShape::kCornerStep)}));
        }
    }
}

// Looks straight out of the obstacles that cover the spot, and nearer than that on rings around it.
template <class Accept>
bool PathMesh::FindNearest(const PathSpot& spot, double radius, Accept accept, PathSpot& out) const {
    double nearest = radius;
    const auto consider = [&](const PathSpot& candidate) {
        const double distance = GetDistance(spot, candidate);
        // Ordered by cost: the distance rules out most work before the obstacles are searched, and
        // `accept`, which may test a whole line, comes last.
        if (distance > nearest || !FindGround(candidate) || FindCover(candidate) || !accept(candidate)) return false;
        nearest = distance;
        out = candidate;
        return true;
    };
    bool found = false;
    // The exits come first because each one found lowers `nearest`, which ends the rings sooner.
    VisitExits(spot, [&](const PathSpot& exit) { found |= consider(exit); });
    // Outer rings are coarser, so that none has more than about a hundred spots.
    constexpr double kLeastStep = 0.25, kFineRing = 4;
    for (double ring = kLeastStep, step = kLeastStep; ring <= nearest; ring += step) {
        // Up to 4 m the rings and their spots are 0.25 m apart, beyond that in proportion: at 8 m
        // the step is 0.5 m, which makes 101 spots.
        step = kLeastStep * std::max(1.0, ring / kFineRing);
        const int count = static_cast<int>(2 * std::numbers::pi * ring / step) + 1;
        for (int i = 0; i < count; ++i) {
            // The first hit will do: the ring is no farther than the best exit, and later rings
            // are only farther out.
            if (consider(GetSpotAround(spot, ring, 2 * std::numbers::pi * i / count))) return true;
        }
    }
    return found;
}

bool PathMesh::FindNearestFree(const PathSpot& spot, double radius, PathSpot& out) {
    if (spot.floor < 0) return false;
    // Also refreshes the mesh, which FindNearest doesn't do itself.
    if (IsFree(spot)) {
        out = spot;
        return true;
    }
    return FindNearest(
        spot, radius, [](const PathSpot&) { return true; }, out);
}

std::vector<WorldVec3> PathMesh::FindPlacesBeside(const WorldVec3& goal, float range, const WorldVec3& from) {
    constexpr double kJustWithin = 0.999;  // of the range, because rounding may put a spot beyond it
    constexpr double kRings[] = {kJustWithin, 0.66, 0.33};
    constexpr int kDirections = 16;
    const PathSpot centre = Locate(goal), start = Locate(from);
    const auto isPlace = [&](const PathSpot& spot) {
        return IsFree(spot) && (GetPlace(spot) - goal).Length() <= range;
    };
    // As a rule nothing is between.
    for (const double share : {1.0, kJustWithin}) {
        // Somebody already within the range stays where he is, because the share is capped at 1.
        // With a range of 2 m and a distance of 10 m the shares tried are 0.2 and 0.1998.
        const PathSpot spot = GetSpotBetween(centre, start, std::min(1.0, share * range / GetDistance(centre, start)));
        if (isPlace(spot) && IsFree(start, spot)) return {GetPlace(spot)};
    }

    std::vector<PathSpot> spots;
    const auto consider = [&](const PathSpot& spot) {
        if (isPlace(spot)) spots.push_back(spot);
    };
    const double ahead = std::atan2(start.x - centre.x, start.z - centre.z);
    for (const double ring : kRings) {
        for (int i = 0; i < kDirections; ++i)
            consider(GetSpotAround(centre, ring * range, ahead + 2 * std::numbers::pi * i / kDirections));
    }
    VisitExits(centre, consider);  // the niche of a narrow door slips through the rings
    std::ranges::stable_sort(spots, {}, [&](const PathSpot& spot) { return GetDistance(start, spot); });

    std::vector<PathSpot> chosen;
    std::vector<WorldVec3> places;
    for (const PathSpot& spot : spots) {
        // Drops a spot that a chosen one reaches in a straight line. As the spots are sorted, the
        // nearest of such a group is the one kept. A part with a bend may still yield several
        // places.
        if (std::ranges::any_of(chosen, [&](const PathSpot& other) { return IsFree(other, spot); })) continue;
        chosen.push_back(spot);
        places.push_back(GetPlace(spot));
    }
    return places;
}

// Somebody in the middle of a heap may climb over things that are no longer than what he stands on. Gates and walls
// are.
bool PathMesh::FindWayOut(const PathSpot& spot, PathSpot& out) {
    if (spot.floor < 0) return false;
    if (IsFree(spot)) {
        out = spot;
        return true;
    }
    double radius = kReach, longest = 0;
    for (const int obstacle : m_grid.FindAt(spot)) {
        const ObstacleShape &shape = GetShape(obstacle), solid = GetSolid(obstacle);
        if (!shape.Contains(spot)) continue;
        // The whole diagonal is added, so that the search gets past the far side from any spot
        // inside: halves of 3 and 4 give 1 + 2 * 5 = 11 m.
        radius = std::max(radius, kReach + 2 * std::hypot(shape.half[0], shape.half[1]));
        // Only a solid that he stands in counts, not its margin; leaning against something long
        // gives no right to climb.
        if (solid.Contains(spot)) longest = std::max({longest, solid.half[0], solid.half[1]});
    }
    const auto find = [&](double climbable) {
        return FindNearest(
            spot, radius, [&](const PathSpot& candidate) { return IsWayOut(spot, candidate, climbable); }, out);
    };
    // The first search climbs nothing but what he is in. The second also crosses things as long as
    // that, with a centimetre to spare for rounding.
    return find(0) || (longest > 0 && find(longest + ObstacleShape::kCornerStep));
}

// The margin around an obstacle is only for comfort, so what counts here is the obstacle without it. Otherwise whoever
// leans against a closed gate could leave on its other side.
bool PathMesh::IsWayOut(const PathSpot& from, const PathSpot& to, double climbable) const {
    bool isOpen = true;
    constexpr double kWholeLine = 1;
    m_grid.VisitAlong(from, to, kWholeLine, [&](int obstacle) {
        const ObstacleShape solid = GetSolid(obstacle);
        const auto [least, most] = std::minmax(solid.half[0], solid.half[1]);
        // Without the clearance, the walls at a region's edge have a negative thickness, 0.05 -
        // 0.4002, and are passed over here; FindNearest still demands ground under the candidate.
        // What contains the start can't hold him, or there would be no way out.
        if (least <= 0 || most <= climbable || solid.Contains(from)) return;
        isOpen = isOpen && solid.GetFreeShare(from, to) == 1;
    });
    return isOpen;
}

// Works on a copy. The halves may become negative, and such a shape contains nothing.
ObstacleShape PathMesh::GetSolid(int obstacle) const {
    ObstacleShape solid = GetShape(obstacle);
    for (double& half : solid.half) half -= kBodyRadius;
    return solid;
}

}  // namespace GAME
