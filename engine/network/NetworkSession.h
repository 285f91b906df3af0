#pragma once

#include <string>
#include <vector>

namespace GAME {

class ActorConfigCommand;
class Entity;
class NetPacketInBuffer;

// The game's half of joining, playing and leaving. The connection manager calls it and doesn't own it.
class NetworkSession {
public:
    virtual ~NetworkSession();
    virtual bool AllowCommand(ActorConfigCommand&) = 0;       // before a command runs; false drops it
    virtual void Welcomed(const std::string& worldFile) = 0;  // client: load this world
    virtual void HostEntered(int host) = 0;                   // server: send that client the state of the world
    virtual void FirstEntitiesSent(int host) = 0;  // server: the entities around that client's player have been sent
    virtual void RefreshEntity(Entity&, NetPacketInBuffer&) = 0;  // client: new data for an entity it already has
    virtual void ViewChanged(const std::vector<unsigned>& regions) = 0;  // client: tell the server what is loaded
    // Client: which of the entities offered by the server were created, and which refused.
    virtual void EntitiesAnswered(const std::vector<unsigned>& made, const std::vector<unsigned>& refused) = 0;
    virtual void HostLost(int host) = 0;                     // before that host's player is destroyed
    virtual void ServerLost(const std::string& reason) = 0;  // client
    virtual void RoleChanged() {}  // the machine has become a server or a client, or is back in single player
};

}  // namespace GAME
