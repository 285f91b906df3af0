#pragma once

#include <map>
#include <span>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class PlayerPositionUpdatePacket;

// Keeps the characters in the same places on all machines: the server reports where they are, and every machine
// corrects the copies that stand elsewhere. Owned by the game session.
class PositionReporter {
public:
    // On a server
    void Report();                     // each second: the players, and some of the other characters
    void NoteJump(unsigned objectId);  // the object was teleported, warped or respawned, or has fallen
    void NoteReport(unsigned playerId, const WorldVec3&);
    void Forget(unsigned playerId) {  // who has left the game
        m_staleReports.erase(playerId);
        m_teleports.erase(playerId);
    }

    // On every machine
    void NoteTeleport(unsigned playerId, const WorldVec3& from, const WorldVec3& to);
    // Whether the player's own machine has sent this place before it heard of the last teleport.
    bool IsFromBeforeTeleport(unsigned playerId, const WorldVec3& place) const;
    void Take(const PlayerPositionUpdatePacket&);

private:
    // Where a character was last reported, and where this machine showed it then.
    struct Rest {
        bool Note(const WorldVec3& newReport, const WorldVec3& newPlace);  // true: both have stood still for a while

        WorldVec3 report, place;
        int numReports = 0;
    };

    struct Teleport {
        WorldVec3 from, to;
        int atMs = 0;  // game time
    };

    std::span<const unsigned> GetNextToReport();

    // Players whose last heartbeat still had their position from before a jump, and the number of such heartbeats.
    std::map<unsigned, int> m_staleReports;
    std::vector<unsigned> m_toReport;  // on a server: characters that clients have, but no players; from the back
    unsigned m_numReports = 0;
    std::map<unsigned, Rest> m_rests;          // of those in the last report
    std::map<unsigned, Teleport> m_teleports;  // the last one of each player
};

}  // namespace GAME
