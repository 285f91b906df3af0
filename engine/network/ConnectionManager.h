#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/network/NetPacket.h"

namespace GAME {

class Connection;
class Entity;
class EntityCopies;
class EntityReplicator;
class Listener;
class NetworkSession;
class ObjectContainerPacket;
class WelcomePacket;
struct NetMessage;
struct NetTraffic;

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
    unsigned (*target)(const NetPacket&);            // Controller only: the object named; 0 drops the packet
    void (*apply)(NetPacket&, int sender);           // null: no effect
    PacketRoute (*prepare)(NetPacket&) = nullptr;    // on the server, first of all: settles route and ids
    Decides decides = Decides::Controller;
    bool (*isFor)(const NetPacket&, int host) = nullptr;  // Everyone only: who gets it beside the sender. Null: all
};

// Once a process; every ConnectionManager uses the same table. A type that comes again replaces its rule.
void RegisterPackets(std::span<const PacketRule>);
const PacketRule* FindPacketRule(PACKET_TYPE);  // null: nobody registered it

struct ServerSettings {
    std::string address;  // empty: reachable from this machine only
    int port = 0;         // 0: any free one
    std::string worldFile;
    int maxPlayers = 4;      // 1 to 15; a limit below 4 shifts the game balance levels
    bool dedicated = false;  // no player of its own
};

// Carries packets between the machines of a game. Owned by the engine and there in every role: single player counts as
// a server without clients, so what it sends to the authority or to everyone is applied here, before the call returns.
class ConnectionManager {
public:
    static constexpr int kNumHosts = 16;  // 0 outside a network game, 1 the server, 2 to 15 the clients
    static constexpr int kServerHost = 1, kFirstClientHost = 2;

    ConnectionManager();
    ConnectionManager(const ConnectionManager&) = delete;
    ConnectionManager& operator=(const ConnectionManager&) = delete;

    // Tells the host why and closes at the end of the frame; the next Receive reports the loss. Never the local host.
    virtual void DisconnectHost(int host, const std::string& reason);
    virtual void SendToHost(NetPacket* packet, int host);  // the local one: applied here; unknown: dropped
    virtual void SendToClients(NetPacket* packet);         // server: every client, never here. Client: as Send
    virtual void Send(NetPacket* packet);                  // to whom: the packet's route
    virtual ~ConnectionManager();

    int GetLocalHostID() const { return m_localHost; }
    bool IsHostConnected(const int& host) const;  // true for the local host
    int GetGlobalMaxPlayers() const { return m_settings.maxPlayers; }
    // A player's host; this machine for what it alone has; else the server.
    int GetControllingHost(unsigned objectId) const;
    unsigned GetHostPlayer(int host) const;        // 0: none yet
    int GetHostOfPlayer(unsigned objectId) const;  // -1: it is nobody's player
    void SetLocalPlayer(unsigned playerId);

    // The role, as Engine tells it; all false in single player. It lasts until Leave, also when the server is lost.
    bool IsNetworkEnabled() const { return m_role != Role::Alone; }
    bool IsServer() const { return m_role == Role::Server; }
    bool IsClient() const { return m_role == Role::Client; }
    bool IsDedicatedServer() const { return IsServer() && m_settings.dedicated; }

    // For the host program. A game is started or joined before its world is loaded, since the role decides what the
    // world is filled with; otherwise, and in a running network game, the two answer false with a log line.
    bool StartServer(const ServerSettings&);
    bool Join(const std::string& address, int port);  // goes on by itself: Welcomed or ServerLost
    void Leave(const std::string& reason);            // back to single player; harmless there
    int GetServerPort() const;                        // where this machine listens; 0: it doesn't
    NetTraffic GetTraffic(int host) const;            // of the present connection with it

    void EnterWorld(Entity& player);  // client, once its world and player exist; by the session
    void LevelUnloaded();             // by the world

    // For the engine's frame.
    void Receive();  // first step: applies what arrived
    void Flush();    // last step: new entities, then one write for each connection

    void SetSession(NetworkSession* session) { m_session = session; }
    NetworkSession* GetSession() const { return m_session; }  // null without a game
    EntityReplicator& GetReplicator() { return *m_replicator; }
    void SetPacketLog(bool isOn) { m_packetLog = isOn; }  // the description of each packet at level 6

    // While one lives, a client sends nothing: it replays an action of a character that another machine controls, and
    // that machine says what comes of it.
    class Replay {
    public:
        explicit Replay(unsigned characterId);
        ~Replay();
        Replay(const Replay&) = delete;
        Replay& operator=(const Replay&) = delete;

    private:
        bool m_wasReplaying;
    };

    // One message as it came from another machine. It may hold anything: what is damaged, unknown or not for this host
    // to say is dropped with a log line.
    void HandleMessage(int sender, PACKET_TYPE type, unsigned char* body, int size);

    // For tests.
    void Attach(std::unique_ptr<Connection>, bool asServer);  // a client for this server, or the server to join
    // Every frame sends one batch and waits for one from each connection, so that each run is the same.
    void SetLockstep(bool isOn, int patienceMs = 5000) { m_lockstepPatienceMs = isOn ? patienceMs : 0; }

private:
    enum class Role { Alone, Server, Client };

    // How far it is with another machine.
    enum class Stage {
        Absent,
        Calling,    // the hello is under way
        Welcomed,   // the client loads the world; it can't read places yet, so it is sent nothing
        Playing,    // its player has entered
        Dismissed,  // closed at the end of the frame
        Lost,       // closed, and the session hasn't heard of it yet
    };
    struct Host {
        std::unique_ptr<Connection> connection;
        Stage stage = Stage::Absent;
        unsigned playerId = 0;
        unsigned heardAtMs = 0;  // machine time at which no frame of it was outstanding
        std::string endReason;
    };

    // Sending and routing
    static NetMessage Encode(NetPacket&);
    static std::unique_ptr<NetPacket> Decode(const NetMessage&);  // null: unknown, cut, too long or impossible
    void Queue(int host, const NetMessage&);
    void QueueForClients(NetPacket&, const NetMessage&, int skippedHost);
    void QueueCommand(const PacketRule&, NetPacket&, const NetMessage&, int sender);
    bool Route(const PacketRule&, PacketRoute, NetPacket&, const NetMessage&, int sender);  // true: for here as well
    void ApplyCopy(const NetMessage&);
    void Apply(NetPacket&, int sender);

    // Receiving
    std::vector<Connection*> GetOpenConnections() const;
    bool IsHeard(int host) const;
    void WaitForOthers();
    void ReceiveFrom(int host);
    void TakeMessage(int sender, const NetMessage&);
    void TakeFromClient(int sender, NetPacket&, const NetMessage&);
    void TakeFromServer(NetPacket&);
    void LogDropped(int sender, const NetMessage&) const;

    // Joining and leaving
    bool MayBegin() const;
    void TakeRole(Role, int localHost);
    void AddCaller(std::unique_ptr<Connection>);
    void AnswerCallers();
    void AnswerCaller(Host& caller);
    bool IsFull() const;
    static void Refuse(Host& caller, const std::string& reason);
    void Welcome(std::unique_ptr<Connection>);
    void TakeWelcome(const WelcomePacket&);
    void TakePlayer(int sender, NetPacket*);
    void TakeEntity(ObjectContainerPacket&);
    void Expel(int host, const std::string& reason);
    static void SayGoodbye(Connection&, const std::string& reason);
    void Close(int host, const std::string& reason);
    void ReportLosses();
    void RemoveClient(int host);

    Role m_role = Role::Alone;
    int m_localHost = 0;
    ServerSettings m_settings;  // on a client only the player limit
    std::array<Host, kNumHosts> m_hosts;
    std::unique_ptr<Listener> m_listener;
    std::vector<Host> m_callers;   // connected to this server and not welcomed yet, the oldest first
    std::vector<int> m_freeHosts;  // the one that has been free for longest comes first
    NetworkSession* m_session = nullptr;
    std::unique_ptr<EntityReplicator> m_replicator;
    std::unique_ptr<EntityCopies> m_copies;
    int m_lockstepPatienceMs = 0;  // 0: no lockstep
    bool m_isReplaying = false;
    bool m_packetLog = false;
};

ConnectionManager& GetConnections();  // the engine's

}  // namespace GAME
