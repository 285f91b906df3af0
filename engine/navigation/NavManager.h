#pragma once

#include <memory>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Actor;
class Crowd;
class Entity;
class PathMesh;
class PathSearch;
class PointRequests;
struct PathSpot;

struct PathRequest {
    WorldVec3 from, to;
    float range = 0;      // the path ends this far before `to`
    float maxLength = 0;  // 0: no limit
};

struct Path {
    std::vector<WorldVec3> points;  // the first is where the path begins
    float length = 0;
    bool tooLong = false;  // there may be a path, but a longer one than allowed
};

// Path finding, placement of objects and the crowd of walkers. The "path mesh" is the ground on which one can stand:
// loaded, dry, free of walls and obstacles. Owned by the engine.
class NavManager {
public:
    NavManager();
    ~NavManager();
    static NavManager* Get();

    bool IsNavDataLoaded(const Region* region) const;  // false in a level's first frame: its doors aren't shut yet
    bool IsPointOnPathMesh(const WorldVec3& point) const;
    // If there is no such point, `out` has no region.
    bool FindClosestPointOnPathMesh(const WorldVec3& from, WorldVec3& out, float radius) const;
    // Where somebody who stands in an obstacle leaves it; the place itself if it is free.
    bool FindWayOut(const WorldVec3& from, WorldVec3& out) const;
    // The farthest point toward `to` that can be reached in a straight line.
    bool FindStraightMovePoint(const WorldVec3& from, const WorldVec3& to, WorldVec3& out) const;
    // How far somebody gets who is steered toward `to`: past small things, and along walls instead of round them.
    bool FindSteeredPoint(const WorldVec3& from, const WorldVec3& to, WorldVec3& out) const;
    bool FindRandomPointInRadius(const WorldVec3& centre, float radius, WorldVec3& out);

    // Without a path: false, and a length of 0.
    bool FindPath(const PathRequest& request, Path& path) const;
    bool FindPath(const WorldVec3& from, const WorldVec3& to, float* length) const;
    bool FindPath(const WorldVec3& from, const WorldVec3& to, float range, WorldVec3& end) const;  // ends within range

    // Points for placing objects. Each keeps its clearance from the others until ClearRequestPointData or the next
    // frame. FillPointSet gives at most one point per entry of `radii`, in that order. With `nearFirst` they are packed
    // around the centre, starting with the centre itself if it is free; otherwise they are spread over the extent.
    bool FillPointSet(std::vector<WorldVec3>& out, const WorldCoords& centre, float extent,
                      const std::vector<float>& radii, bool nearFirst, bool keepReserved);
    bool BlockPoint(const WorldVec3& point, float clearance);  // true: it was free; it is reserved in any case
    bool RequestAndBlockRandomPointInRadius(const WorldVec3& centre, float radius, WorldVec3& out, float clearance);
    bool RequestAndBlockRandomPointOnRadius(const WorldVec3& centre, float radius, WorldVec3& out, float clearance);
    // False leaves `out` as it was.
    bool RequestAndBlockNearPoint(const WorldVec3& point, float radius, WorldVec3& out, float clearance);
    void ClearRequestPointData();

    // Adding or removing an obstacle takes effect at once.
    unsigned AddDynamicObstacle(Region* region, const OBBox& box);  // never 0
    void RemoveDynamicObstacle(unsigned id);                        // harmless for an unknown one

    // Walkers. Adding or removing one twice is harmless.
    void AddObject(Actor* actor);
    void RemoveObject(Actor* actor);
    // Speed in metres per second; makes no callback before returning.
    bool MoveObject(Actor* actor, const Path& path, float speed);
    bool RedirectObject(Actor* actor, const Path& path);  // the present move goes on along another path
    void SetObjectSpeed(Actor* actor, float speed);
    // Moves it there a little at a time, also while it walks. False if no straight line leads there.
    bool CorrectObject(Actor* actor, const WorldVec3& place);
    void StopObject(Actor* actor);  // without a CrowdAgentPathEnded callback
    void Update(int elapsedMs);     // before the actors' updates

    void RegionsChanged();                    // called by the world when regions are added or removed
    void LevelsChanged();                     // called by the world when the level of a region is loaded or unloaded
    void WalkerPlaced(const Entity& walker);  // called by the world when a walker gets new coordinates

private:
    bool FindPathBeside(const WorldVec3& from, const WorldVec3& goal, float range, WorldVec3& end) const;
    bool Reserve(const PathSpot& spot, float clearance, WorldVec3& out);

    std::unique_ptr<PathMesh> m_mesh;
    std::unique_ptr<PathSearch> m_search;
    std::unique_ptr<PointRequests> m_requests;
    std::unique_ptr<Crowd> m_crowd;
};

}  // namespace GAME
