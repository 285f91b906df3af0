#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>

#include "engine/network/NetPacket.h"

namespace GAME {

class Entity;
class EntityReplicator;
class NetworkSession;

// Where a packet goes when it's given to ConnectionManager::Send, and where a server passes on what a client sent.
enum class PacketRoute {
    Authority,   // the server applies it
    Everyone,    // every machine applies it, the sender's too
    Others,      // every machine but the sender's
    OtherSide,   // from a client the server, from the server every client
    Controller,  // the machine that controls the object named
    Direct,      // only to one host by SendToHost, or with an entity
    Command,     // a change to an actor, decided by NetworkShim::RunCommand
    Action,      // a character's action, sent by NetworkShim::HandleAction
};

// Whose word counts for a command.
enum class Decides { Controller, Server, Both };

struct PacketRule {
    PACKET_TYPE type;
    const char* name;
    NetPacket* (*create)();
    PacketRoute route;
    bool (*fromClient)(const NetPacket&, int host);  // may this client say so? Null: never
    unsigned (*target)(const NetPacket&);            // Controller only: the object named
    void (*apply)(NetPacket&, int sender);           // null: no effect
    PacketRoute (*prepare)(NetPacket&) = nullptr;    // on the server, first of all: settles route and ids
    Decides decides = Decides::Controller;
};

// Once a process; every ConnectionManager uses the same table. A type that comes again replaces its rule.
void RegisterPackets(std::span<const PacketRule>);

struct ServerSettings {
    std::string address;  // empty: reachable from this machine only
    int port = 0;         // 0: any free one
    std::string worldFile;
    int maxPlayers = 4;      // a lower limit shifts the game balance levels
    bool dedicated = false;  // no player of its own
};

// Carries packets between the machines of a game. Owned by the engine and there in every role: single player counts as
// a server without clients, so what it sends to the authority or to everyone is applied here, before the call returns.
class ConnectionManager {
public:
    static constexpr int kNumHosts = 16;  // 0 outside a network game, 1 the server, 2 to 15 the clients

    ConnectionManager();
    ConnectionManager(const ConnectionManager&) = delete;
    ConnectionManager& operator=(const ConnectionManager&) = delete;

    virtual void DisconnectHost(int host, const std::string& reason);
    virtual void SendToHost(NetPacket* packet, int host);  // the local one: applied here; unknown: dropped
    virtual void SendToClients(NetPacket* packet);         // server: every client, never here. Client: as Send
    virtual void Send(NetPacket* packet);                  // to whom: the packet's route
    virtual ~ConnectionManager();

    int GetLocalHostID() const;
    bool IsHostConnected(const int& host) const;  // true for the local host
    int GetGlobalMaxPlayers() const;
    int GetControllingHost(unsigned objectId) const;  // a player's host, else the server's
    unsigned GetHostPlayer(int host) const;           // 0: none yet
    void SetLocalPlayer(unsigned playerId);

    // The role, as Engine tells it; all false in single player.
    bool IsNetworkEnabled() const;
    bool IsServer() const;
    bool IsClient() const;
    bool IsDedicatedServer() const;

    // For the host program.
    bool StartServer(const ServerSettings&);
    bool Join(const std::string& address, int port);  // goes on by itself: Welcomed or ServerLost
    void Leave(const std::string& reason);
    void EnterWorld(Entity& player);  // client, once its world and player exist

    // For the engine's frame.
    void Receive();  // first step: applies what arrived
    void Flush();    // last step: new entities, then one write for each connection

    void SetSession(NetworkSession*);
    NetworkSession* GetSession() const;  // null without a game
    EntityReplicator& GetReplicator();
    void SetPacketLog(bool);  // the description of each packet at level 6

    // One message as it came from another machine. It may hold anything: what is damaged, unknown or not for this host
    // to say is dropped with a log line.
    void HandleMessage(int sender, PACKET_TYPE type, unsigned char* body, int size);

private:
    void Apply(const PacketRule& rule, NetPacket& packet, int sender);

    std::array<unsigned, kNumHosts> m_players{};  // by host
    NetworkSession* m_session = nullptr;
    std::unique_ptr<EntityReplicator> m_replicator;
    bool m_packetLog = false;
};

ConnectionManager& GetConnections();  // the engine's

}  // namespace GAME
