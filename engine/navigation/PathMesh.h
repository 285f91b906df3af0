#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/navigation/ObstacleGrid.h"

namespace GAME {

// The ground on which one can stand: loaded regions without what stands on them. Walls, water, the edge of the world
// and the boxes of closed doors, chests and the like are all obstacles: rectangles seen from above, widened by half a
// body. So every path is exact, and a new obstacle counts at once.
class PathMesh {
public:
    static constexpr int kNothing = -1;
    static constexpr double kReach = 1;  // metres within which a spot off the mesh is moved onto it

    void RegionsChanged() {  // regions were added or removed
        m_areFloorsStale = true;
        LevelsChanged();
    }
    void LevelsChanged() {
        m_isStale = true;
        m_numFrames = 0;
    }
    void FrameBegins() { m_numFrames = std::min(m_numFrames + 1, 2); }
    // Doors, chests and rocks begin to block paths in the first frame of their level.
    bool HasAllObstacles() const { return m_numFrames == 2; }

    // Returns an id, never 0. Ids aren't reused for a long time, so removing one twice is harmless.
    unsigned AddObstacle(const Region* region, const OBBox& box);
    void RemoveObstacle(unsigned id);
    bool IsInTheWay(unsigned id, const PathSpot& from, const PathSpot& to);  // false for an id that is gone

    PathSpot Locate(const WorldVec3& place);
    WorldVec3 GetPlace(const PathSpot& spot);  // on the ground; has no region outside the loaded regions

    bool IsFree(const PathSpot& spot);
    bool IsFree(const PathSpot& from, const PathSpot& to);  // tests the line between two free spots
    bool CanStep(const PathSpot& from, const PathSpot& to) { return IsFree(to) && IsFree(from, to); }
    PathSpot GetLastFree(const PathSpot& from, const PathSpot& to);  // in a straight line
    PathSpot Slide(const PathSpot& from, const PathSpot& to);        // the same, and on along what is in the way
    bool FindNearestFree(const PathSpot& spot, double radius, PathSpot& out);
    // Free places within the range of a goal in an obstacle, the nearest to `from` first. The wall around a door parts
    // the ground beside it, and each part has its place.
    std::vector<WorldVec3> FindPlacesBeside(const WorldVec3& goal, float range, const WorldVec3& from);
    // Where somebody at that spot gets free: by the shortest way out of what covers it, and through no wall or gate.
    bool FindWayOut(const PathSpot& spot, PathSpot& out);

    // For PathSearch. Obstacles are numbered from 0 up to GetNumObstacles. These operations don't refresh the mesh:
    // they see the levels as of the last call of an operation above.
    struct Hit {
        double share = 1;  // of the line that is free
        int obstacle = kNothing;
    };
    struct Contact {  // two obstacles overlap
        int other;
        PathSpot spot;  // lies in both
    };
    int GetNumObstacles() const { return static_cast<int>(m_obstacles.size()); }
    Hit FindHit(const PathSpot& from, const PathSpot& to) const;  // the first obstacle on the line
    const ObstacleGrid& GetGrid() const { return m_grid; }
    const ObstacleShape& GetShape(int obstacle) const { return m_obstacles[obstacle].shape; }
    std::span<const Contact> GetContacts(int obstacle) const { return m_obstacles[obstacle].contacts; }
    // Never 0; changes whenever a contact is added or removed.
    uint64_t GetContactsVersion() const { return m_contactsVersion; }

private:
    // The clearance between a path and what it passes. It is a hair more than 0.4 m, so that the posts of a doorway of
    // 0.8 m overlap whatever the rounding: then the ground behind it is known to be cut off, without a search.
    static constexpr double kBodyRadius = 0.4002;

    struct Obstacle {
        ObstacleShape shape;  // on the floor of its region; no floor while the region isn't in the world
        std::vector<Contact> contacts;
        const Region* region = nullptr;
        unsigned generation = 0;
        bool isUsed = false;
        bool isDynamic = false;  // static obstacles are rebuilt when levels change
    };
    struct Ground {  // a loaded region from above
        Region* region;
        int floor;
        double minX, minZ, maxX, maxZ;
    };
    struct Side;

    void Refresh();
    void FindFloors();
    static Ground MakeGround(Region& region, int floor);
    void AddWalls(const Ground& ground);
    void AddWater(const Ground& ground);
    void AddEdges(const Ground& ground);
    std::vector<std::pair<double, double>> FindOpenings(const Ground& ground, const Side& side) const;
    void AddEdge(const Ground& ground, const Side& side, double begin, double end);
    int AddShape(const Region* region, const ObstacleShape& shape, bool isDynamic);
    void RemoveShape(int index);
    void PutOnFloor(int index);
    // Empty if the box blocks nothing.
    static std::optional<ObstacleShape> MakeShape(const Region& region, const OBBox& box);

    int GetIndex(unsigned id) const;
    const Ground* FindGround(const PathSpot& spot) const;
    const ObstacleShape* FindCover(const PathSpot& spot) const;  // the shape of an obstacle that contains the spot
    template <class Visit>
    void VisitExits(const PathSpot& spot, Visit) const;  // straight out of the obstacles that cover the spot
    template <class Accept>
    bool FindNearest(const PathSpot& spot, double radius, Accept accept, PathSpot& out) const;
    bool IsWayOut(const PathSpot& from, const PathSpot& to, double climbable) const;
    ObstacleShape GetSolid(int obstacle) const;  // without the clearance

    bool m_isStale = true, m_areFloorsStale = true;
    int m_numFrames = 0;  // since levels changed; 2: or more
    std::unordered_map<const Region*, int> m_floors;
    std::vector<Ground> m_grounds;
    std::vector<Obstacle> m_obstacles;
    std::vector<int> m_unused;
    ObstacleGrid m_grid;
    uint64_t m_contactsVersion = 1;
};

}  // namespace GAME
