#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/core/GameSettings.h"
#include "engine/network/NetPacket.h"

namespace GAME {

class Connection;
class Entity;
class EntityCopies;
class EntityReplicator;
class Listener;
class NetworkSession;
class ObjectContainerPacket;
class Region;
class WelcomePacket;
struct NetMessage;
struct NetTraffic;

// Where a packet goes when it's given to ConnectionManager::Send, and where a server passes on what a client sent.
enum class PacketRoute {
    Authority,   // the server applies it
    Everyone,    // every machine applies it, the sender's too
    Others,      // every machine but the sender's
    OtherSide,   // from a client to the server, or from the server to every client
    Controller,  // the machine that controls the packet's target object
    Direct,      // only to one host by SendToHost, or with an entity
    Command,     // a change to an actor, decided by NetworkShim::RunCommand
    Action,      // a character's action, sent by NetworkShim::HandleAction
};

// Which machine has authority over a command.
enum class Decides { Controller, Server, Both };

struct PacketRule {
    PACKET_TYPE type;
    const char* name;
    NetPacket* (*create)();
    PacketRoute route;
    bool (*fromClient)(const NetPacket&, int host);  // may this client send this packet? Null: never
    unsigned (*target)(const NetPacket&);            // Controller route only: the target object; 0 drops the packet
    void (*apply)(NetPacket&, int sender);           // null: no effect
    PacketRoute (*prepare)(NetPacket&) = nullptr;    // runs first on the server: decides the route, fills in ids
    Decides decides = Decides::Controller;
    // Everyone route only: recipients besides the sender. Null: all.
    bool (*isFor)(const NetPacket&, int host) = nullptr;
};

// Call once per process; all ConnectionManagers share the table. Registering a type again replaces its rule.
void RegisterPackets(std::span<const PacketRule>);
const PacketRule* FindPacketRule(PACKET_TYPE);  // null: not registered

struct ServerSettings {
    std::string address;  // empty: reachable from this machine only
    int port = 0;         // 0: any free one
    std::string worldFile;
    int maxPlayers = 4;      // 1 to 15; a limit below 4 shifts the game balance levels
    bool dedicated = false;  // no player of its own
};

// Carries packets between the machines of a game. Owned by the engine and present in every role: single player counts
// as a server without clients, so a packet sent to the authority or to everyone is applied locally before the call
// returns.
class ConnectionManager {
public:
    static constexpr int kNumHosts = 16;  // 0 outside a network game, 1 the server, 2 to 15 the clients
    static constexpr int kServerHost = 1, kFirstClientHost = 2;

    ConnectionManager();
    ConnectionManager(const ConnectionManager&) = delete;
    ConnectionManager& operator=(const ConnectionManager&) = delete;

    // Sends the reason and closes at the end of the frame; the next Receive reports the loss. Not for the local host.
    virtual void DisconnectHost(int host, const std::string& reason);
    // Applied at once for the local host; dropped for an unknown one.
    virtual void SendToHost(NetPacket* packet, int host);
    virtual void SendToClients(NetPacket* packet);  // server: to every client, not applied locally. Client: as Send
    virtual void Send(NetPacket* packet);           // the packet's route decides who gets it
    virtual ~ConnectionManager();

    int GetLocalHostID() const { return m_localHost; }
    bool IsHostConnected(const int& host) const;  // true for the local host
    int GetGlobalMaxPlayers() const { return m_settings.maxPlayers; }
    // For a player, that player's host; for an object that exists only here, this machine; otherwise the server.
    int GetControllingHost(unsigned objectId) const;
    bool IsControlledHere(unsigned objectId) const { return GetControllingHost(objectId) == m_localHost; }
    unsigned GetHostPlayer(int host) const;        // 0: none yet
    int GetHostOfPlayer(unsigned objectId) const;  // -1: not a host's player
    void SetLocalPlayer(unsigned playerId);

    // This machine's role; all false in single player. The role lasts until Leave, even when the server is lost.
    bool IsNetworkEnabled() const { return m_role != Role::Alone; }
    bool IsServer() const { return m_role == Role::Server; }
    bool IsClient() const { return m_role == Role::Client; }
    bool IsDedicatedServer() const { return IsServer() && m_settings.dedicated; }

    // For the host program. Start or join a game before loading its world, since the role decides what the world is
    // filled with. With a world loaded or a network game running, both log and return false.
    bool StartServer(const ServerSettings&);
    bool Join(const std::string& address, int port);  // asynchronous: ends in NetworkSession::Welcomed or ServerLost
    // Back to single player, and to the game settings from before a Join; harmless if already there.
    void Leave(const std::string& reason);
    int GetServerPort() const;              // 0: not listening
    NetTraffic GetTraffic(int host) const;  // of the current connection to that host

    void EnterWorld(Entity& player);  // called by a client's session once its world and player exist
    void LevelUnloaded();             // called by the world
    void LevelReset(const Region&);   // called by the world

    // Called by the engine in every frame.
    void Receive();  // first step: applies what arrived
    void Flush();    // last step: new entities, then one write for each connection

    void SetSession(NetworkSession* session) { m_session = session; }
    NetworkSession* GetSession() const { return m_session; }  // null without a game
    EntityReplicator& GetReplicator() { return *m_replicator; }
    void SetPacketLog(bool isOn) { m_packetLog = isOn; }  // logs each packet's description at kLogDetail

    // While a Replay exists, a client sends nothing: it is replaying an action of a character that another machine
    // controls, and that machine reports the results.
    class Replay {
    public:
        explicit Replay(unsigned characterId);
        ~Replay();
        Replay(const Replay&) = delete;
        Replay& operator=(const Replay&) = delete;

    private:
        bool m_wasReplaying;
    };

    // Handles one untrusted message from another machine. A message that is damaged, unknown or not allowed from this
    // sender is logged and dropped.
    void HandleMessage(int sender, PACKET_TYPE type, unsigned char* body, int size);

    // For tests.
    void Attach(std::unique_ptr<Connection>, bool asServer);  // the other end is a client, or the server to join
    // Every frame sends one batch and waits for one from each connection, so that each run is the same.
    void SetLockstep(bool isOn, int patienceMs = 5000) { m_lockstepPatienceMs = isOn ? patienceMs : 0; }

private:
    enum class Role { Alone, Server, Client };

    // The state of the connection to another machine.
    enum class Stage {
        Absent,
        Calling,    // the hello is under way
        Welcomed,   // the client is loading the world; it can't decode positions yet, so it is sent nothing
        Playing,    // its player has entered
        Dismissed,  // closed at the end of the frame
        Lost,       // closed, but the session hasn't been told yet
    };
    static constexpr int kMostLogLines = 1000;  // for the messages of one stay
    // How many lines others may still cause in the log of this machine. Each second brings one more.
    struct LogAccount {
        int& CountLinesLeft();

        int most = kMostLogLines;
        int linesLeft = most;
        unsigned countedAtMs = 0;  // machine time
    };
    struct Host {
        std::unique_ptr<Connection> connection;
        Stage stage = Stage::Absent;
        unsigned playerId = 0;
        unsigned heardAtMs = 0;  // last machine time at which no frame from this host was outstanding
        unsigned welcomedAtMs = 0;
        LogAccount log;  // for what its messages cause
        bool hasFilledLog = false;
        std::string endReason;
    };

    // Sending and routing
    static NetMessage Encode(NetPacket&);
    static std::unique_ptr<NetPacket> Decode(const NetMessage&);  // null: unknown type, truncated, too long or invalid
    void Queue(int host, const NetMessage&);
    void QueueForClients(NetPacket&, const NetMessage&, int skippedHost);
    void QueueCommand(const PacketRule&, NetPacket&, const NetMessage&, int sender);
    // Returns true if the packet is to be applied locally as well.
    bool Route(const PacketRule&, PacketRoute, NetPacket&, const NetMessage&, int sender);
    void ApplyCopy(const NetMessage&);
    void Apply(NetPacket&, int sender);

    // Receiving
    std::vector<Connection*> GetOpenConnections() const;
    bool IsHeard(int host) const;
    void WaitForOthers();
    void ReceiveFrom(int host);
    void TakeMessage(int sender, const NetMessage&);
    void TakePacket(int sender, NetPacket*, const NetMessage&);  // null: it couldn't be read
    void TakeFromClient(int sender, NetPacket&, const NetMessage&);
    void TakeFromServer(NetPacket&);
    void LogDropped(int sender, const NetMessage&);
    int GetLogShare();

    // Joining and leaving
    bool MayBegin() const;
    void TakeRole(Role, int localHost);
    void AddCaller(std::unique_ptr<Connection>);
    void AnswerCallers();
    void AnswerCaller(Host& caller);
    bool IsFull() const;
    void Refuse(Host& caller, const std::string& reason);
    void Welcome(std::unique_ptr<Connection>);
    void TakeWelcome(const WelcomePacket&);
    void TakePlayer(int sender, NetPacket*);
    void TakeEntity(ObjectContainerPacket&);
    void Expel(int host, const std::string& reason);
    static void SayGoodbye(Connection&, const std::string& reason);
    void Close(int host, const std::string& reason);
    void ReportLosses();
    void RemoveClient(int host);
    void TakeLevelReset(unsigned regionId);

    Role m_role = Role::Alone;
    int m_localHost = 0;
    ServerSettings m_settings;  // on a client only the player limit
    GameSettings m_ownGame;     // on a client: what its host had set before it joined the server's game
    std::array<Host, kNumHosts> m_hosts;
    std::unique_ptr<Listener> m_listener;
    std::vector<Host> m_callers;   // connected to this server and not welcomed yet, the oldest first
    std::vector<int> m_freeHosts;  // host ids, the longest unused first
    LogAccount m_visitsLog;        // for the lines on who calls, comes and goes
    LogAccount m_messagesLog{.most = 6 * kMostLogLines};  // for what all messages cause, also those of leavers
    NetworkSession* m_session = nullptr;
    std::unique_ptr<EntityReplicator> m_replicator;
    std::unique_ptr<EntityCopies> m_copies;
    int m_lockstepPatienceMs = 0;  // 0: no lockstep
    bool m_isReplaying = false;
    bool m_packetLog = false;
};

ConnectionManager& GetConnections();  // the engine's

}  // namespace GAME
