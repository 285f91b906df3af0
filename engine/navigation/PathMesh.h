#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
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
    static constexpr double kReach = 1;  // metres from which one still finds back to ground on which one can stand

    void LevelsChanged() { m_isStale = true; }

    // Never 0. An id isn't given out again for long, so removing one twice is harmless.
    unsigned AddObstacle(const Region* region, const OBBox& box);
    void RemoveObstacle(unsigned id);
    bool IsInTheWay(unsigned id, const PathSpot& from, const PathSpot& to);  // false for an id that is gone

    PathSpot Locate(const WorldVec3& place);
    WorldVec3 GetPlace(const PathSpot& spot);  // on the ground; outside the loaded regions: no place

    bool IsFree(const PathSpot& spot);
    bool IsFree(const PathSpot& from, const PathSpot& to);           // the straight line between two free ones
    PathSpot GetLastFree(const PathSpot& from, const PathSpot& to);  // in a straight line
    bool FindNearestFree(const PathSpot& spot, double radius, PathSpot& out);

    // For the search. Obstacles have numbers from 0 to GetNumObstacles. These operations take the levels as they were
    // at the last call of one of those above.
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
    uint64_t GetContactsVersion() const { return m_contactsVersion; }  // never 0; changes when one comes or goes

private:
    static constexpr double kBodyRadius = 0.4;  // how far a path keeps from what it passes

    struct Obstacle {
        ObstacleShape shape;  // on the floor of its region; on none while that isn't in the world
        std::vector<Contact> contacts;
        const Region* region = nullptr;
        unsigned generation = 0;
        bool isUsed = false;
        bool isDynamic = false;  // the others are made anew when levels change
    };
    struct Ground {  // a loaded region from above
        Region* region;
        int floor;
        double minX, minZ, maxX, maxZ;
    };

    void Refresh();
    void FindFloors();
    void AddWalls(const Ground& ground);
    void AddWater(const Ground& ground);
    void AddEdges(const Ground& ground);
    int AddShape(const Region* region, const ObstacleShape& shape, bool isDynamic);
    void RemoveShape(int index);
    void PutOnFloor(int index);
    static std::optional<ObstacleShape> MakeShape(const Region& region, const OBBox& box);  // none: it stops nobody

    int GetIndex(unsigned id) const;
    const Ground* FindGround(const PathSpot& spot) const;
    const ObstacleShape* FindCover(const PathSpot& spot) const;  // of an obstacle in which the spot lies

    bool m_isStale = true;
    std::unordered_map<const Region*, int> m_floors;
    std::vector<Ground> m_grounds;
    std::vector<Obstacle> m_obstacles;
    std::vector<int> m_unused;
    ObstacleGrid m_grid;
    uint64_t m_contactsVersion = 1;
};

}  // namespace GAME
