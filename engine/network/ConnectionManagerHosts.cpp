// The other machines: joining, receiving and sending frames, and leaving.
#include <algorithm>
#include <numeric>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/network/Connection.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/EntityCopies.h"
#include "engine/network/EntityReplicator.h"
#include "engine/network/NetworkSession.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"

namespace GAME {

namespace {

// A caller may send frames of 64 bytes at most until its hello has been accepted; Welcome then
// raises the limit to 1 << 20, which is 1,048,576 bytes.
constexpr size_t kMaxHelloFrame = 64, kMaxClientFrame = 1 << 20;  // bytes
constexpr size_t kMaxCallers = 32;
constexpr unsigned kFramePatienceMs = 30'000;     // for a hello, and for the rest of a frame that a client began
constexpr unsigned kLoadingPatienceMs = 180'000;  // for the player of a client that has been welcomed
constexpr size_t kMaxReasonLength = 200;

bool IsClientHost(int host) {
    return host >= ConnectionManager::kFirstClientHost && host < ConnectionManager::kNumHosts;
}

// A peer's text goes to the log and to the screen.
std::string MakePrintable(std::string text) {
    if (text.size() > kMaxReasonLength) text.resize(kMaxReasonLength);
    // Control characters become spaces, so a line break in a peer's reason can't start a new line
    // in the log. The comparison is unsigned because bytes from 128 up would otherwise count as
    // negative where char is signed, and be lost with them.
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' '; }, ' ');
    return text;
}

}  // namespace

// --- Beginning and ending a game -------------------------------------------------------------------------------------

bool ConnectionManager::MayBegin() const {
    // A world without a name counts as no world. Both conditions are checked before returning, so
    // the log can show both reasons at once.
    const bool hasWorld = !gEngine->GetWorld()->GetName().empty();
    if (IsNetworkEnabled()) gEngine->Log(kLogFailure, "This machine hasn't left its last network game.");
    if (hasWorld) gEngine->Log(kLogFailure, "A network game begins before its world is loaded.");
    return !IsNetworkEnabled() && !hasWorld;
}

// Starts a role from a clean table. Assigning m_hosts drops the connections in it without a
// goodbye, so whoever wants one sent has to flush first, as Leave does. The client ids are then
// free again in ascending order.
void ConnectionManager::TakeRole(Role role, int localHost) {
    m_role = role;
    m_localHost = localHost;
    m_hosts = {};
    m_freeHosts.resize(kNumHosts - kFirstClientHost);
    std::iota(m_freeHosts.begin(), m_freeHosts.end(), kFirstClientHost);
    m_copies->Clear();
    ObjectManager::SetHostID(localHost, ObjectManager::GetFirstFreeNumber(localHost));
    if (m_session) m_session->RoleChanged();
}

bool ConnectionManager::StartServer(const ServerSettings& settings) {
    if (!MayBegin()) return false;
    // The port is opened before anything else changes, so a failure leaves the role and the
    // settings as they were.
    m_listener = Listener::Open(settings.address, settings.port);
    if (!m_listener) return false;
    m_settings = settings;
    m_settings.maxPlayers = std::clamp(settings.maxPlayers, 1, kNumHosts - 1);
    TakeRole(Role::Server, kServerHost);
    return true;
}

// True means only that a hello is queued on a new connection. The server's answer comes later,
// through TakeWelcome, or the loss of the server through ReportLosses.
bool ConnectionManager::Join(const std::string& address, int port) {
    std::unique_ptr<Connection> connection = MayBegin() ? Connection::Dial(address, port) : nullptr;
    if (!connection) return false;
    Attach(std::move(connection), /*asServer=*/false);
    return true;
}

void ConnectionManager::Attach(std::unique_ptr<Connection> connection, bool asServer) {
    if (asServer) {
        if (!IsServer()) TakeRole(Role::Server, kServerHost);
        return AddCaller(std::move(connection));
    }
    // The host id 0 is provisional; TakeWelcome replaces it with the one that the server chose.
    // The game settings are kept now because the welcome overwrites them, and Leave puts them
    // back.
    TakeRole(Role::Client, 0);
    m_ownGame = gEngine->GetGameInfo()->GetSettings();
    HelloPacket hello;
    connection->Add(Encode(hello));
    m_hosts[kServerHost] = {std::move(connection), Stage::Calling};
}

// The order matters: DisconnectHost only marks the hosts, Flush sends their goodbyes and closes
// them, and ReportLosses then cleans up after a server's clients. A client skips that report, so
// leaving by choice doesn't reach the session as ServerLost. The role goes last because the steps
// before it ask for it. Callers that haven't been welcomed are dropped without a goodbye.
void ConnectionManager::Leave(const std::string& reason) {
    if (!IsNetworkEnabled()) return;
    m_listener.reset();
    m_callers.clear();
    for (int host = 0; host < kNumHosts; ++host) DisconnectHost(host, reason);
    Flush();
    if (IsServer()) ReportLosses();
    if (IsClient()) gEngine->GetGameInfo()->SetSettings(m_ownGame);
    m_settings = {};
    TakeRole(Role::Alone, 0);
}

int ConnectionManager::GetServerPort() const { return m_listener ? m_listener->GetPort() : 0; }

// A client has a connection to the server alone. It counts another client as connected while the
// server is heard and a player id is known for that host.
bool ConnectionManager::IsHostConnected(const int& host) const {
    if (host < 0 || host >= kNumHosts) return false;
    return host == m_localHost || IsHeard(host) || (IsClient() && IsHeard(kServerHost) && m_hosts[host].playerId != 0);
}

NetTraffic ConnectionManager::GetTraffic(int host) const {
    const bool isThere = host >= 0 && host < kNumHosts && m_hosts[host].connection;
    return isThere ? m_hosts[host].connection->GetTraffic() : NetTraffic();
}

// --- The frame -------------------------------------------------------------------------------------------------------

bool ConnectionManager::IsHeard(int host) const {
    const Stage stage = m_hosts[host].stage;
    return stage == Stage::Calling || stage == Stage::Welcomed || stage == Stage::Playing;
}

std::vector<Connection*> ConnectionManager::GetOpenConnections() const {
    std::vector<Connection*> connections;
    for (int host = 0; host < kNumHosts; ++host) {
        if (IsHeard(host)) connections.push_back(m_hosts[host].connection.get());
    }
    for (const Host& caller : m_callers) connections.push_back(caller.connection.get());
    return connections;
}

// Losses are reported before callers are answered, so an id freed in this call can go to a caller
// in the same call. At most 32 connections are accepted each time, which keeps a flood of them
// from holding up the frame.
void ConnectionManager::Receive() {
    if (!IsNetworkEnabled()) return;
    for (size_t i = 0; m_listener && i < kMaxCallers; ++i) {
        std::unique_ptr<Connection> connection = m_listener->Accept();
        if (!connection) break;
        AddCaller(std::move(connection));
    }
    if (m_lockstepPatienceMs > 0) WaitForOthers();
    for (int host = 0; host < kNumHosts; ++host) ReceiveFrom(host);
    ReportLosses();
    AnswerCallers();
}

// On a new connection each side must write first, or both would wait.
void ConnectionManager::WaitForOthers() {
    const std::vector<Connection*> connections = GetOpenConnections();
    for (Connection* connection : connections) {
        if (connection->GetTraffic().bytesSent > 0) continue;
        connection->BeginFrame();
        connection->Flush();
    }
    Connection::WaitForFrames(connections, m_lockstepPatienceMs);
}

// Any message may end the connection, or the whole game.
void ConnectionManager::ReceiveFrom(int host) {
    if (!IsHeard(host)) return;
    Host& other = m_hosts[host];
    other.connection->Read();
    NetFrame frame;
    while (IsHeard(host) && other.connection->TakeFrame(frame)) {
        other.heardAtMs = GetMachineTime();
        // The host is checked again before each message, because an earlier one may have dismissed
        // it. The rest of its frame is then skipped.
        for (const NetMessage& message : frame.messages) {
            if (IsHeard(host)) TakeMessage(host, message);
        }
        // In lockstep one frame is taken per call, to match the one that Flush begins on each open
        // connection. Further frames wait for the next call.
        if (m_lockstepPatienceMs > 0) return;
    }
    if (!IsHeard(host)) return;
    // The clock runs only while a frame is incomplete, so a quiet client isn't expelled for its
    // silence. One that sends half a frame and stops is expelled once more than 30,000 ms have
    // passed.
    if (!other.connection->HasPartOfFrame()) other.heardAtMs = GetMachineTime();
    // The end is looked at after the complete frames have been taken, so that messages sent just
    // before it, such as a goodbye, still count.
    if (other.connection->HasEnded()) {
        Close(host, other.connection->GetEndReason());
    } else if (IsServer() && GetMachineTime() - other.heardAtMs > kFramePatienceMs) {
        Expel(host, "A frame was begun and never finished.");
    } else if (other.stage == Stage::Welcomed && IsServer() &&
               GetMachineTime() - other.welcomedAtMs > kLoadingPatienceMs) {
        DisconnectHost(host, "No player came.");
    }
}

// The replicator and the copies' report come first, so that what they queue leaves with this
// frame.
void ConnectionManager::Flush() {
    if (!IsNetworkEnabled()) return;
    if (IsServer()) m_replicator->Update();
    if (IsClient() && m_hosts[kServerHost].stage == Stage::Playing && m_session) m_copies->Report(*m_session);

    for (Connection* connection : GetOpenConnections()) {
        if (m_lockstepPatienceMs > 0) connection->BeginFrame();
        connection->Flush();
    }
    // Hosts dismissed since the last flush get their goodbye here and become Lost. The next
    // ReportLosses deals with them, so a client expelled during Receive is closed in this frame
    // and cleaned up in the next.
    for (int host = 0; host < kNumHosts; ++host) {
        if (m_hosts[host].stage != Stage::Dismissed) continue;
        SayGoodbye(*m_hosts[host].connection, m_hosts[host].endReason);
        Close(host, m_hosts[host].endReason);
    }
}

// --- Joining: the server's side --------------------------------------------------------------------------------------

void ConnectionManager::AddCaller(std::unique_ptr<Connection> connection) {
    // New callers go to the back, so the front one has waited longest and makes room.
    if (m_callers.size() == kMaxCallers) {
        Refuse(m_callers.front(), "Too many are calling.");
        m_callers.erase(m_callers.begin());
    }
    connection->SetFrameLimit(kMaxHelloFrame);
    m_callers.push_back({.connection = std::move(connection), .stage = Stage::Calling, .heardAtMs = GetMachineTime()});
}

void ConnectionManager::AnswerCallers() {
    for (Host& caller : m_callers) AnswerCaller(caller);
    // Refuse and Welcome only take the connection out of a caller. The empty entries are removed
    // here, after the loop, because erasing inside it would invalidate its iterators.
    std::erase_if(m_callers, [](const Host& caller) { return !caller.connection; });
}

void ConnectionManager::AnswerCaller(Host& caller) {
    caller.connection->Read();
    NetFrame frame;
    if (!caller.connection->TakeFrame(frame)) {
        if (caller.connection->HasEnded()) return Refuse(caller, caller.connection->GetEndReason());
        // A caller's time counts from when it was accepted and isn't extended by partial data.
        if (GetMachineTime() - caller.heardAtMs > kFramePatienceMs) Refuse(caller, "No hello came.");
        return;
    }
    if (frame.messages.size() != 1 || frame.messages[0].type != kHelloPacket)
        return Refuse(caller, "A client begins with a hello.");
    const std::unique_ptr<NetPacket> hello = Decode(frame.messages[0]);
    // The type was checked above, which is what makes the cast valid.
    if (!hello || static_cast<HelloPacket&>(*hello).m_protocol != kProtocolNumber)
        return Refuse(caller, "The server is another version of the game.");
    if (IsFull()) return Refuse(caller, "The game is full.");
    Welcome(std::move(caller.connection));
}

// Ids in use are those missing from the free list, and a server that isn't dedicated takes one
// place itself. With a limit of 4, such a server is full at 3 clients (3 + 1 >= 4), a dedicated
// one at 4. A lost client holds its place until ReportLosses frees its id.
bool ConnectionManager::IsFull() const {
    const int numClients = kNumHosts - kFirstClientHost - static_cast<int>(m_freeHosts.size());
    return m_freeHosts.empty() || numClients + (m_settings.dedicated ? 0 : 1) >= m_settings.maxPlayers;
}

// Logged as information only: anybody can call this port, and that is no fault of the game. For the same reason these
// lines are limited, like those on who comes and goes.
void ConnectionManager::Refuse(Host& caller, const std::string& reason) {
    const LogLimit limit(&m_visitsLog.CountLinesLeft());
    gEngine->Log(kLogInfo, "Refused a connection: %s", reason.c_str());
    SayGoodbye(*caller.connection, reason);
    caller.connection.reset();
}

// IsFull must have returned false, since an id is taken from the front of the free list. Freed ids
// return to the back, so an id is reused as late as possible.
void ConnectionManager::Welcome(std::unique_ptr<Connection> connection) {
    WelcomePacket welcome;
    welcome.m_host = m_freeHosts.front();
    m_freeHosts.erase(m_freeHosts.begin());
    welcome.m_firstObjectNumber = ObjectManager::GetFirstFreeNumber(welcome.m_host);
    welcome.m_maxPlayers = m_settings.maxPlayers;
    welcome.m_worldFile = m_settings.worldFile.empty() ? gEngine->GetWorld()->GetName() : m_settings.worldFile;
    welcome.m_game = gEngine->GetGameInfo()->GetSettings();
    connection->SetFrameLimit(kMaxClientFrame);
    connection->Add(Encode(welcome));
    // The host is now Welcomed, and its 180,000 ms to bring a player start here.
    m_hosts[welcome.m_host] = {.connection = std::move(connection),
                               .stage = Stage::Welcomed,
                               .heardAtMs = GetMachineTime(),
                               .welcomedAtMs = GetMachineTime(),
                               .log = {.linesLeft = GetLogShare(), .countedAtMs = GetMachineTime()}};
    const LogLimit limit(&m_visitsLog.CountLinesLeft());
    gEngine->Log(kLogInfo, "Host %d has joined.", welcome.m_host);
}

// Its player is the only entity that a client may send.
void ConnectionManager::TakePlayer(int sender, NetPacket* received) {
    Host& client = m_hosts[sender];
    if (client.stage != Stage::Welcomed) return Expel(sender, "A client has one player.");
    auto* packet = dynamic_cast<ObjectContainerPacket*>(received);
    const PacketRule* rule = packet ? FindPacketRule(packet->GetHeader()->type) : nullptr;
    // The packet needs a rule that lets this sender send it, and its object id must be unused
    // here, or a client could claim an existing object.
    if (!rule || !rule->fromClient || !rule->fromClient(*packet, sender) ||
        ObjectManager::GetObject(packet->GetObjectId()))
        return Expel(sender, "What the client brought is no player of its own.");

    if (!packet->GetObjectCoords().GetRegion()) packet->MoveObject(gEngine->GetWorld()->GetPlayerSpawnPoint(0));
    // The id is stored before the object is made, so if that fails, RemoveClient still destroys
    // whatever exists under it.
    client.playerId = packet->GetObjectId();
    packet->FinishObjectProcessing();
    if (!packet->HasObjectArrived()) return Expel(sender, "The client's player can't be made here.");

    // The stage changes before the rule and the session run, so both find the host playing, and a
    // second player is refused.
    client.stage = Stage::Playing;
    if (rule->apply) rule->apply(*packet, sender);
    if (m_session) m_session->HostEntered(sender);
}

// --- Joining: the client's side --------------------------------------------------------------------------------------

void ConnectionManager::TakeWelcome(const WelcomePacket& welcome) {
    // The id comes from the network and is used as an index into m_hosts later, so it is checked
    // before it is stored.
    if (!IsClientHost(welcome.m_host)) return Expel(kServerHost, "The server's welcome is damaged.");
    m_localHost = welcome.m_host;
    m_settings.maxPlayers = std::clamp(welcome.m_maxPlayers, 1, kNumHosts - 1);
    // The higher number wins, so that new objects clash neither with those the server knows nor
    // with local ones: 500 from the server and 320 here give 500.
    ObjectManager::SetHostID(m_localHost,
                             std::max(welcome.m_firstObjectNumber, ObjectManager::GetFirstFreeNumber(m_localHost)));
    gEngine->GetGameInfo()->SetSettings(welcome.m_game);
    // Set before the callback, because EnterWorld accepts a player only in this stage and the
    // session may call it from there.
    m_hosts[kServerHost].stage = Stage::Welcomed;
    if (m_session) m_session->Welcomed(welcome.m_worldFile);
}

void ConnectionManager::LevelUnloaded() { m_copies->LevelUnloaded(); }

void ConnectionManager::LevelReset(const Region& region) {
    if (!IsServer()) return;
    LevelResetPacket packet(region.GetId());
    SendToClients(&packet);
}

void ConnectionManager::TakeLevelReset(unsigned regionId) {
    World& world = *gEngine->GetWorld();
    Region* region = world.GetRegionById(regionId);
    // Noted before the reset, since only a level that was loaded beforehand is loaded again.
    const bool isLoaded = region && region->IsLevelLoaded();
    world.ResetLevel(region);
    if (isLoaded) world.LoadLevel(region);
}

void ConnectionManager::EnterWorld(Entity& player) {
    Host& server = m_hosts[kServerHost];
    if (!IsClient() || server.stage != Stage::Welcomed) {
        gEngine->Log(kLogFailure, "A client's player enters the world once, after the server's welcome.");
        return;
    }
    // From here on, Flush also reports on the entity copies to the server.
    server.stage = Stage::Playing;
    const std::unique_ptr<NetPacket> packet(player.CreateSpawnNetPacket());
    SendToHost(packet.get(), kServerHost);
}

// --- Leaving ---------------------------------------------------------------------------------------------------------

void ConnectionManager::DisconnectHost(int host, const std::string& reason) {
    if (host < 0 || host >= kNumHosts || !IsHeard(host)) return;
    m_hosts[host].stage = Stage::Dismissed;
    m_hosts[host].endReason = reason;
}

void ConnectionManager::Expel(int host, const std::string& reason) {
    const LogLimit limit(&m_visitsLog.CountLinesLeft());
    gEngine->Log(kLogInfo, "Host %d broke the protocol.", host);
    DisconnectHost(host, reason);
}

void ConnectionManager::SayGoodbye(Connection& connection, const std::string& reason) {
    GoodbyePacket goodbye(reason);
    connection.Add(Encode(goodbye));
    connection.Flush();
}

void ConnectionManager::Close(int host, const std::string& reason) {
    Host& other = m_hosts[host];
    if (!other.connection) return;
    // The reason may be a reference to this very endReason, as in Flush. MakePrintable works on
    // its own copy, so the assignment doesn't disturb it.
    other.endReason = MakePrintable(reason);
    other.connection.reset();
    other.stage = Stage::Lost;
    const LogLimit limit(&m_visitsLog.CountLinesLeft());
    gEngine->Log(kLogInfo, "Host %d is gone: %s", host, other.endReason.c_str());
}

void ConnectionManager::ReportLosses() {
    if (m_hosts[kServerHost].stage == Stage::Lost) {
        // Cleared before the callback, so the loss is reported once. Nothing is touched after it,
        // since the table may by then belong to another game.
        m_hosts[kServerHost].stage = Stage::Absent;
        // The reason is copied because the host program may leave and join again in the callback.
        const std::string reason = m_hosts[kServerHost].endReason;
        if (m_session) m_session->ServerLost(reason);
        return;
    }
    for (int host = kFirstClientHost; host < kNumHosts; ++host) {
        if (m_hosts[host].stage != Stage::Lost) continue;
        // The replicator forgets the host before its id goes back to the free list, so the next
        // client with that id doesn't inherit its state.
        m_replicator->Forget(host);
        RemoveClient(host);
        m_freeHosts.push_back(host);
        HostLeftPacket packet(host);
        SendToClients(&packet);
    }
}

void ConnectionManager::RemoveClient(int host) {
    if (!IsClientHost(host) || host == m_localHost) return;
    // The session is told first, while the player and the host's entry still exist.
    if (m_session) m_session->HostLost(host);
    ObjectManager::DestroyObject(m_hosts[host].playerId);
    m_hosts[host] = {};
}

}  // namespace GAME
