#pragma once

#include <array>
#include <set>
#include <unordered_set>
#include <vector>

#include "engine/network/ConnectionManager.h"

namespace GAME {

class ObjectInteractionPacket;
class Region;

// On a server: tracks which entities each client has been sent, and a few times a second compares that with the
// entities in the client's regions. Owned by the connection manager.
class EntityReplicator {
public:
    explicit EntityReplicator(ConnectionManager& connections) : m_connections(connections) {}

    // Reports from a client: the regions it has loaded, and the entities it created or couldn't place.
    void SetView(int host, const std::vector<unsigned>& regions);
    void EntitiesMade(int host, const std::vector<unsigned>& ids);
    void EntitiesRefused(int host, const std::vector<unsigned>& ids);
    void Forget(int host);  // the client has left

    bool HasObject(int host, unsigned id) const;  // for this machine: whether it exists here
    bool IsKnownToAnyClient(unsigned id) const;
    std::vector<unsigned> GetKnownToClients() const;  // ascending
    bool IsInAnyView(const Region&) const;            // whether a client has reported it as loaded

    void Announce(const Entity&);  // sends it at the end of this frame, regardless of ShouldServerSpawn
    // Sends the entity at once, ahead of a message about it, unless the client has it already or lacks its region.
    void Show(int host, Entity&);
    // A client that lacks the attacker can't work out what the blow does, and gets the target's new data.
    void NoteBlow(unsigned targetId, unsigned attackerId);
    void SendAgain(unsigned id);  // the entity's new data to every client that has it
    // Returns whether the client should get the command, and first sends the objects that the command names besides its
    // actor.
    bool PrepareForCommand(int host, ObjectInteractionPacket& command, Decides);

    void Update();  // at the end of the frame, so that an entity's data include the effects of this frame's messages

private:
    struct Client {
        std::vector<unsigned> regions;         // ascending
        std::unordered_set<unsigned> shown;    // sent, and neither refused nor taken back
        std::vector<unsigned> lent;            // those of `shown` that were sent without a position
        std::unordered_set<unsigned> refused;  // not offered again before the next view report
        std::vector<unsigned> waiting;         // to be sent, the nearest last
        std::set<unsigned> outdated;           // of `shown`, to be sent again
        int comparedAtMs = 0;                  // game time
        bool hasView = false, needsComparison = false, hasFirstEntities = false;
    };

    static bool IsInView(const Client&, const Entity&);
    bool IsNewTo(int host, const Entity&) const;
    void Send(int host, Entity&, bool withPlace);
    void TakeBack(int host, std::vector<unsigned> ids);
    void ShowVictims(int host, const ObjectInteractionPacket&);
    void LendObjects(int host, const ObjectInteractionPacket&);
    void TakeBackObjects(int host, const ObjectInteractionPacket&);
    void TakeBackWhatIsGone(int host);
    void FindNewEntities(int host);
    void SendWaiting(int host);
    void SendOutdated(int host);
    int FindClientToCompare() const;  // 0: no client is due

    ConnectionManager& m_connections;
    std::array<Client, ConnectionManager::kNumHosts> m_clients;  // by host id
    std::vector<unsigned> m_announced;
};

}  // namespace GAME
