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

// Moves all walkers: each follows its path, searches a new one when an obstacle blocks it, gives way to others, and
// reports the end of the path. Agents may do anything inside their callbacks, so walkers are referred to by index, not
// by reference. Owned by the NavManager.
class Crowd {
public:
    Crowd(PathMesh& mesh, PathSearch& search) : m_mesh(mesh), m_search(search) {}

    void Add(Actor& actor);
    void Remove(Actor& actor);
    bool Move(const Actor& actor, const Path& path, float speed);
    bool Redirect(const Actor& actor, const Path& path);
    void SetSpeed(const Actor& actor, float speed);
    void Stop(const Actor& actor);
    bool Correct(const Actor& actor, const WorldVec3& place);
    void CoordsChanged(const Entity& entity);
    void ObstacleAdded(unsigned id) { m_newObstacles.push_back(id); }
    void Update(int elapsedMs);

private:
    enum class State {
        Resting,       // costs nothing per frame
        Walking,       // has a move order
        Halted,        // has stopped, and has yet to check for overlap with others
        SeekingRoom,   // is wedged in, and searches a little farther for free ground each frame
        SteppingAside  // moves to a spot that the grid has reserved for it
    };
    // What a walker had to go around. An occupant stands so near its goal that it can't get there. A pack is a group
    // that has reached the walker's goal and leaves no gap.
    enum class Hindrance { Nobody, Walker, Bystander, Occupant, Pack };
    struct Progress {
        double leastLeft = std::numeric_limits<double>::infinity();  // shortest remaining path length so far, metres
        int noGainMs = 0;                                            // since leastLeft last decreased
        int blockedMs = 0;                        // the part of noGainMs spent behind a standing walker
        Hindrance hindrance = Hindrance::Nobody;  // since the last step; of several, the most head-on
        double frontality = 0;                    // cosine of the hindrance's angle to its course
        double chosenSide = 0;                    // 1 or -1 once it keeps to one side of a hindrance
        bool pushesThrough = false;               // has waited long enough for other moving walkers
    };
    struct Correction {
        float x = 0, z = 0;  // metres that are left
        int ms = 0;          // the time that they take
    };
    struct Walker {
        Actor* actor = nullptr;  // null: an unused slot
        State state = State::Resting;
        bool isActive = false;       // listed in m_active
        bool isDisplaced = false;    // moved from outside the crowd since its last update
        WorldVec3 place;             // where the crowd last saw or put it
        PathSpot spot;               // `place` as a PathSpot
        std::vector<PathSpot> path;  // kept while the walker stays at the goal
        size_t next = 0;             // index in `path` of the spot being approached
        float speed = 0;             // metres per second, also while it steps aside
        unsigned order = 0;          // incremented whenever an order is given or stopped
        Progress progress;
        Correction correction;
        int jostledMs = 0;          // until it counts as let alone
        bool tookGround = true;     // a second ago
        PathSpot trail;             // drawn along behind a jostled walker
        double searchedRadius = 0;  // metres around the walker already searched without finding room
        CROWD::CrowdAgentParams params;
    };

    // Orders and walking
    bool IsStill(int index, const Actor& actor) const { return m_walkers[index].actor == &actor; }
    void Enter(int index, State state);
    void SetParams(int index, const CROWD::CrowdAgentParams& params);
    void NotePlace(int index);
    void PrefetchWalkers(size_t next, size_t count) const;
    void TellOnceASecond(int elapsedMs);
    void NoteAppearance(int index);
    void TakeTurn(int index, int elapsedMs);
    void GoOnCorrecting(int index, int elapsedMs);
    void Walk(int index, int elapsedMs);
    bool KeepPathOpen(int index);
    bool IsPathClosed(const Walker& walker);
    static PathSpot Advance(Walker& walker, int elapsedMs);
    static double GetWayLeft(const Walker& walker, const PathSpot& spot);
    static bool IsStuck(Walker& walker, const PathSpot& spot, int elapsedMs);
    bool PutAt(int index, const PathSpot& spot, const Coords& axes);
    void EndOrder(int index, bool reached);

    // Giving way (CrowdGivingWay.cpp)
    bool TakesGround(int index) const;
    void MakeRoom(int index, int elapsedMs);
    void MakeRoomFor(int index, int elapsedMs);
    bool LeavesSpotTo(int index, int other) const;
    bool GivesWay(int index, int other);
    bool RunsThrough(int index, int other) const;
    void GiveWay(int index, int other, int elapsedMs);
    void GoAround(int index, int other, int elapsedMs);
    double GetSpeedAside(int index, int other) const;
    static void NoteJostling(Walker& walker);
    static Vec3 ChooseFacing(Walker& walker, const PathSpot& spot, const Vec3& direction, int elapsedMs);
    double ChooseSide(int index, int other, double pathSide);
    bool HasRoomBeside(int other, int index, double side);
    bool RejoinPath(Walker& walker, const PathSpot& from);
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
    std::vector<int> m_active;             // walkers that aren't resting
    std::vector<unsigned> m_newObstacles;  // not yet checked against every walker's path
    size_t m_nextToTell = 0;
    size_t m_tellShare = 0;                 // CrowdAgentUpdate calls that are due, in thousandths
    std::vector<int> m_touching, m_takers;  // results of the grid, kept so that a frame doesn't allocate
};

}  // namespace GAME
