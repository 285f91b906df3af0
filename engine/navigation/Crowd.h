#pragma once

#include <cstddef>
#include <vector>

#include "engine/navigation/CrowdAgent.h"
#include "engine/navigation/PathMesh.h"

namespace GAME {

class Actor;
class Entity;
class PathSearch;
struct Path;

// Everybody who walks: follows the way it was told, finds a new one when something closes it, gives way to others, and
// reports the end. Agents may do anything from inside their callbacks, so a walker is named by its place in the list.
class Crowd {
public:
    Crowd(PathMesh& mesh, PathSearch& search) : m_mesh(mesh), m_search(search) {}

    void Add(Actor& actor);
    void Remove(Actor& actor);
    bool Move(const Actor& actor, const Path& path, float speed);
    void SetSpeed(const Actor& actor, float speed);
    void Stop(const Actor& actor);
    void ObstacleAdded(unsigned id) { m_newObstacles.push_back(id); }
    void Update(int elapsedMs);

private:
    struct Walker {
        Actor* actor = nullptr;  // null: the place is free
        CROWD::CrowdAgentParams params;
        std::vector<PathSpot> way;
        size_t next = 0;  // spot of the way it walks to
        float speed = 0;
        unsigned order = 0;  // goes up with each one that is given or stopped
        bool isMoving = false;
        bool isSettled = false;  // nobody stood in it when it last looked, and it hasn't moved since
        bool isActive = false;   // in the list below
        double shortest = 0;     // the least that was left of the way, and for how long nothing was gained
        int stuckMs = 0;
    };

    Walker* Find(const Actor& actor);
    bool IsStill(int index, const Actor& actor) const { return m_walkers[index].actor == &actor; }
    void Activate(int index);
    void PrefetchWalkers(size_t next, size_t count) const;
    void TellOnceASecond(int elapsedMs);
    void Walk(int index, int elapsedMs);
    bool FindWayAroundNewObstacles(Walker& walker, const PathSpot& spot);
    bool IsStuck(Walker& walker, const PathSpot& spot, int elapsedMs);
    void EndOrder(int index, bool reached);
    void MakeRoom(int index, int elapsedMs);
    double GetOverlap(int index, int other);
    bool GivesWay(int index, int other);
    void StepAside(int index, int other, int elapsedMs);

    PathMesh& m_mesh;
    PathSearch& m_search;
    std::vector<Walker> m_walkers;
    std::vector<int> m_unused;
    std::vector<int> m_active;             // who walks or has yet to make room; all others cost a frame nothing
    std::vector<unsigned> m_newObstacles;  // since the last update
    size_t m_nextToTell = 0;
    size_t m_tellShare = 0;  // thousandths of a walker
    std::vector<Entity*> m_near;
};

}  // namespace GAME
