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
    virtual bool AllowCommand(ActorConfigCommand&) = 0;           // before a command runs; false drops it
    virtual void Welcomed(const std::string& worldFile) = 0;      // client: load this world
    virtual void HostEntered(int host) = 0;                       // server: tell it the state of the world
    virtual void FirstEntitiesSent(int host) = 0;                 // server: all that stood around it is there now
    virtual void RefreshEntity(Entity&, NetPacketInBuffer&) = 0;  // client: data for an entity that it has
    virtual void ViewChanged(const std::vector<unsigned>& regions) = 0;  // client: tell the server what is loaded
    // Client: what came of the entities that the server showed it.
    virtual void EntitiesAnswered(const std::vector<unsigned>& made, const std::vector<unsigned>& refused) = 0;
    virtual void HostLost(int host) = 0;                     // before that host's player is destroyed
    virtual void ServerLost(const std::string& reason) = 0;  // client
    virtual void RoleChanged() {}  // the machine has become a server or a client, or is alone again
};

}  // namespace GAME
