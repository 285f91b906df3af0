#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// A point on the ground, in metres from the world's origin; doubles stay exact at its far end.
struct PathSpot {
    double x = 0, z = 0;
    int floor = -1;  // regions that touch share one; -1: not in the world

    bool operator==(const PathSpot&) const = default;
};

double GetDistance(const PathSpot& a, const PathSpot& b);
PathSpot GetSpotBetween(const PathSpot& a, const PathSpot& b, double share);  // 0 gives a, 1 gives b
PathSpot GetSpotAround(const PathSpot& centre, double radius, double angle);

// The ground on which one can stand: loaded regions without what stands on them. Walls, water, the edge of the world
// and the boxes of closed doors, chests and the like are all obstacles: rectangles seen from above, widened by half a
// body. So every way is exact, and a new obstacle counts at once.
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

    // For ways around obstacles, which have numbers from 0 to GetNumObstacles.
    struct Hit {
        double share = 1;  // of the line that is free
        int obstacle = kNothing;
    };
    int GetNumObstacles() const { return static_cast<int>(m_obstacles.size()); }
    Hit FindHit(const PathSpot& from, const PathSpot& to) const;       // the first obstacle on the line
    int FindCover(const PathSpot& spot, int except = kNothing) const;  // an obstacle in which the spot lies
    bool IsOnGround(const PathSpot& spot) const { return FindGround(spot) != nullptr; }
    PathSpot GetCorner(int obstacle, int corner) const;  // 0 to 3; a step outside, so that one can stand there
    int FindNeighbour(int obstacle, int corner) const;   // another obstacle that goes on where this one has its corner
    // Whether a straight line can touch the corner and go on beyond it.
    bool CanTurnAt(int obstacle, int corner, const PathSpot& from) const;

private:
    static constexpr double kBodyRadius = 0.4;   // how far a way keeps from what it passes
    static constexpr double kCornerStep = 0.01;  // from an obstacle to whoever turns at its corner

    struct Rectangle {
        double x = 0, z = 0;          // centre
        double axisX = 1, axisZ = 0;  // direction of the first side
        double half[2] = {};          // along it and across
    };
    struct Obstacle {
        Rectangle shape;
        const Region* region = nullptr;
        int floor = -1;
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
    int AddShape(const Region* region, const Rectangle& shape, bool isDynamic);
    void RemoveShape(int index);
    void Index(int index);
    template <class Visit>
    static void ForEachCell(const Obstacle& obstacle, Visit visit);
    static std::optional<Rectangle> GetFootprint(const Region& region, const OBBox& box);  // none: it stops nobody
    static PathSpot GetCorner(const Obstacle& obstacle, int corner, double outwards);
    static double GetFreeShare(const Rectangle& shape, const PathSpot& from, const PathSpot& to);

    int GetIndex(unsigned id) const;
    const Ground* FindGround(const PathSpot& spot) const;
    const std::vector<int>* FindCell(int floor, int x, int z) const;

    bool m_isStale = true;
    std::unordered_map<const Region*, int> m_floors;
    std::vector<Ground> m_grounds;
    std::vector<Obstacle> m_obstacles;
    std::vector<int> m_unused;
    std::unordered_map<uint64_t, std::vector<int>> m_cells;  // obstacles by cell, for all floors
};

}  // namespace GAME
