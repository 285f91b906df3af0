#pragma once

#include <array>
#include <unordered_set>
#include <vector>

#include "engine/network/ConnectionManager.h"

namespace GAME {

class ObjectInteractionPacket;

// On a server: knows what each client has been shown, and a few times a second compares that with what stands in the
// client's regions. Owned by the connection manager.
class EntityReplicator {
public:
    explicit EntityReplicator(ConnectionManager& connections) : m_connections(connections) {}

    // What a client says: the regions it has loaded, the entities it made or couldn't place.
    void SetView(int host, const std::vector<unsigned>& regions);
    void EntitiesMade(int host, const std::vector<unsigned>& ids);
    void EntitiesRefused(int host, const std::vector<unsigned>& ids);
    void Forget(int host);  // it left

    bool HasObject(int host, unsigned id) const;  // for this machine: whether it exists here
    bool IsKnownToAnyClient(unsigned id) const;

    void Announce(const Entity&);  // at the end of this frame, whatever it answers to ShouldServerSpawn
    void Show(int host,
              Entity&);  // at once, ahead of a message about it; nothing if the client has it or no region there
    // Whether the client is to get the command. What it names beside its actor is sent ahead of it.
    bool PrepareForCommand(int host, ObjectInteractionPacket& command, Decides);

    void Update();  // at the end of the frame, so that an entity's data hold all that the frame's messages did to it

private:
    struct Client {
        std::vector<unsigned> regions;         // ascending
        std::unordered_set<unsigned> shown;    // sent, and neither refused nor taken back
        std::vector<unsigned> lent;            // those of them that were sent without a place
        std::unordered_set<unsigned> refused;  // not offered again before the next view
        std::vector<unsigned> waiting;         // to be sent, the nearest last
        int comparedAtMs = 0;                  // game time
        bool hasView = false, needsComparison = false, hasFirstEntities = false;
    };

    static bool IsInView(const Client&, const Entity&);
    bool IsNewTo(int host, const Entity&) const;
    void Send(int host, Entity&, bool withPlace);
    void TakeBack(int host, std::vector<unsigned> ids);
    void TakeBackWhatIsGone(int host);
    void FindNewEntities(int host);
    void SendWaiting(int host);
    int FindClientToCompare() const;  // 0: nobody is due

    ConnectionManager& m_connections;
    std::array<Client, ConnectionManager::kNumHosts> m_clients;  // by host id
    std::vector<unsigned> m_announced;
};

}  // namespace GAME
