#pragma once

#include <cstddef>
#include <limits>
#include <vector>

#include "engine/navigation/CrowdAgent.h"
#include "engine/navigation/PathMesh.h"
#include "engine/navigation/WalkerGrid.h"

namespace GAME {

class Actor;
class Entity;
class PathSearch;
struct Path;

// Everybody who walks: follows the path it was given, finds a new one when something closes it, gives way to others,
// and reports the end. Agents may do anything from inside their callbacks, so a walker is named by its place in the
// list. Owned by the NavManager.
class Crowd {
public:
    Crowd(PathMesh& mesh, PathSearch& search) : m_mesh(mesh), m_search(search) {}

    void Add(Actor& actor);
    void Remove(Actor& actor);
    bool Move(const Actor& actor, const Path& path, float speed);
    void SetSpeed(const Actor& actor, float speed);
    void Stop(const Actor& actor);
    void CoordsChanged(const Entity& entity);
    void ObstacleAdded(unsigned id) { m_newObstacles.push_back(id); }
    void Update(int elapsedMs);

private:
    enum class State {
        Resting,       // costs a frame nothing
        Walking,       // has an order
        Halted,        // has yet to look whether somebody stands in it
        SeekingRoom,   // is wedged in, and looks a little farther for free ground in each frame
        SteppingAside  // to ground that the grid keeps for it
    };
    // Whom a walker had to go around. A pack is those who have reached its goal and leave no room between them.
    enum class Hindrance { Nobody, Walker, Bystander, Pack };
    struct Progress {
        double leastLeft = std::numeric_limits<double>::infinity();  // metres of the path
        int noGainMs = 0;                                            // since that last fell
        int blockedMs = 0;                                           // the part of that time behind somebody who stands
        Hindrance hindrance = Hindrance::Nobody;                     // since its last step; of several the most frontal
        double frontality = 0;                                       // cosine of the hindrance's angle to its course
        bool pushesThrough = false;                                  // has waited long enough for others who walk
    };
    struct Walker {
        Actor* actor = nullptr;  // null: the place is free
        State state = State::Resting;
        bool isActive = false;       // in the list below
        bool isDisplaced = false;    // somebody else has moved it since its last turn
        WorldVec3 place;             // where the crowd last saw or put it
        PathSpot spot;               // the same place
        std::vector<PathSpot> path;  // kept while it stays at the goal
        size_t next = 0;             // spot of the path it walks to
        float speed = 0;             // metres per second, also while it steps aside
        unsigned order = 0;          // goes up with each one that is given or stopped
        Progress progress;
        double searchedRadius = 0;  // metres around it in which there is no room
        CROWD::CrowdAgentParams params;
    };

    // Orders and walking
    bool IsStill(int index, const Actor& actor) const { return m_walkers[index].actor == &actor; }
    void Enter(int index, State state);
    void SetParams(int index, const CROWD::CrowdAgentParams& params);
    void NotePlace(int index);
    void PrefetchWalkers(size_t next, size_t count) const;
    void TellOnceASecond(int elapsedMs);
    void TakeTurn(int index, int elapsedMs);
    void Walk(int index, int elapsedMs);
    bool KeepPathOpen(int index);
    bool IsPathClosed(const Walker& walker);
    static PathSpot Advance(Walker& walker, int elapsedMs);
    static bool IsStuck(Walker& walker, const PathSpot& spot, int elapsedMs);
    bool PutAt(int index, const PathSpot& spot, const Coords& axes);
    void EndOrder(int index, bool reached);

    // Giving way (CrowdGivingWay.cpp)
    bool TakesGround(int index) const;
    void MakeRoom(int index, int elapsedMs);
    bool GivesWay(int index, int other);
    void GiveWay(int index, int other, int elapsedMs);
    void GoAround(int index, int other, int elapsedMs);
    Hindrance GetHindrance(int index, int other, int elapsedMs) const;
    void StepOutOf(int index, int other);
    void SeekRoom(int index);
    bool IsTaken(int index, const PathSpot& spot, double depth);
    bool TryToClaim(int index, const PathSpot& spot);
    void StepAside(int index, int elapsedMs);

    PathMesh& m_mesh;
    PathSearch& m_search;
    WalkerGrid m_grid;
    std::vector<Walker> m_walkers;
    std::vector<int> m_unused;
    std::vector<int> m_active;             // all who don't rest
    std::vector<unsigned> m_newObstacles;  // that not every walker has seen yet
    size_t m_nextToTell = 0;
    size_t m_tellShare = 0;                 // thousandths of a walker
    std::vector<int> m_touching, m_takers;  // results of the grid, kept so that a frame doesn't allocate
};

}  // namespace GAME
