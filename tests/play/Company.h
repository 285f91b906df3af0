#pragma once

#include <array>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/network/Connection.h"
#include "tests/play/Chance.h"
#include "tests/play/Journal.h"

namespace GAME::play {

// What one machine shows, as told to the others while everybody rests.
struct View {
    struct Thing {  // or a character
        unsigned id;
        char record[60];
        char state[30];  // of a thing
        bool isPlayer, isAlive, isVisible;
        int faction;
        unsigned leader;
        float life;  // share of its limit
        int lifeLimit, strength;
        int skillLevels, numRunningSkills;  // of all skills, those of items too
        int numReadyCasts;                  // of its items
        float x, z;                         // in the world
        unsigned regionId;
    };
    struct Holding {
        char record[60];
        int count;
    };
    static constexpr int kMostThings = 500, kMostHoldings = 300;

    bool isShown = false;
    unsigned playerId = 0;
    unsigned loadedRegions[16] = {};  // 0: none
    int numThings = 0;
    Thing things[kMostThings];

    int countedAt =
        -1;  // the frame in which it counted what its player has, and the server also what lies on the ground
    int numHoldings = 0;
    Holding holdings[kMostHoldings];

    const Thing* Find(unsigned id) const;
    bool HasLoaded(unsigned regionId) const;
};

// The machines of one game, each in a process of its own. They go frame by frame in lockstep, and draw from the same
// plan who comes and leaves when. Seat 0 is the server's.
class Company {
public:
    static constexpr int kMostSeats = 3, kMostVisits = 8;

    struct Round {
        int playFrames;
        std::array<int, kMostSeats> comesAt, leavesAt;  // the frame within the round; -1: never
        int killedSeat = -1;                            // that machine leaves without a farewell and for good
    };

    Company(unsigned seed, bool isDedicated);

    unsigned GetSeed() const { return m_seed; }
    int GetNumSeats() const { return m_numSeats; }
    bool IsDedicated() const { return m_isDedicated; }
    std::string Describe() const;

    Round DrawRound();  // the same on each machine
    int DrawFrameTime();

    // The ends of the connection for a guest's next visit. Each process calls these for its own end.
    std::unique_ptr<Connection> TakeServerEnd(int seat);
    std::unique_ptr<Connection> TakeGuestEnd(int seat);
    void KeepEndsOf(int seat);  // in its process, so that the others notice when it ends

    View& GetView(int seat) { return m_views[seat]; }

private:
    unsigned m_seed;
    int m_numSeats;
    bool m_isDedicated;
    int m_latency;  // in frames
    Chance m_plan, m_rhythm;
    int m_frameMs = 33;
    std::array<bool, kMostSeats> m_isHere{true}, m_isKilled{};
    std::array<int, kMostSeats> m_visits{};
    std::array<std::array<std::pair<std::unique_ptr<Connection>, std::unique_ptr<Connection>>, kMostVisits>, kMostSeats>
        m_lines;
    View* m_views;  // shared by the processes
};

// Returns when all machines have ended.
void PlayTogether(unsigned seed, const std::string& dataFolder, const std::string& userFolder, Journal&);

}  // namespace GAME::play
