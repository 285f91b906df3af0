// Routing of packets, and checks on their senders. Joining and leaving are in ConnectionManagerHosts.cpp.
#include "engine/network/ConnectionManager.h"

#include <algorithm>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/network/Connection.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/EntityCopies.h"
#include "engine/network/EntityReplicator.h"
#include "engine/network/NetworkSession.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"

namespace GAME {

namespace {

// Turns packets into messages and back, and decides by a table of rules, indexed by packet type,
// who gets them. A client hands what it sends to the server; a server, or a single player game,
// runs it through Route, which queues it for clients and tells whether to apply it here too.
// Arriving messages are decoded and their log lines limited in TakeMessage. Those from a client
// then need the rule's permission before they join the same Route, while those from the server are
// applied directly. The stage in m_hosts gates the traffic: Queue drops what is meant for a host
// that isn't Playing.
constexpr uint32_t kMaxPacketTypes = 256;
using PacketRules = std::array<PacketRule, kMaxPacketTypes>;  // by type; an entry without `create` is unregistered

// The connection manager acts on these itself.
template <class Packet>
void AddEngineRule(PacketRules& rules, const char* name) {
    // A temporary packet supplies the number from its own header. The rule fields left out are
    // null, so TakeFromClient drops these types and Apply runs no handler for them.
    const PACKET_TYPE type = Packet().GetHeader()->type;
    rules[type] = {type, name, []() -> NetPacket* { return new Packet; }, PacketRoute::Direct};
}

PacketRules MakeEngineRules() {
    PacketRules rules{};
    AddEngineRule<HelloPacket>(rules, "HelloPacket");
    AddEngineRule<WelcomePacket>(rules, "WelcomePacket");
    AddEngineRule<GoodbyePacket>(rules, "GoodbyePacket");
    AddEngineRule<SpawnEntityPacket>(rules, "SpawnEntityPacket");
    AddEngineRule<DestroyEntityPacket>(rules, "DestroyEntityPacket");
    AddEngineRule<HostLeftPacket>(rules, "HostLeftPacket");
    AddEngineRule<LevelResetPacket>(rules, "LevelResetPacket");
    return rules;
}

// Filled during static initialization. RegisterPackets mustn't be called from another file's
// static initializer, which could run earlier and have its rules overwritten here.
PacketRules s_rules = MakeEngineRules();

// No bounds check: the packet must come from Decode, which has already found a rule for its type.
const PacketRule& GetRule(const NetPacket& decoded) { return s_rules[decoded.GetHeader()->type]; }

}  // namespace

NetworkSession::~NetworkSession() = default;

void RegisterPackets(std::span<const PacketRule> rules) {
    for (const PacketRule& rule : rules) {
        // Throws std::out_of_range for a number from 256 up. A clash of names is only logged, and
        // the later rule still wins.
        PacketRule& place = s_rules.at(rule.type);
        if (place.create && std::string_view(place.name) != rule.name)
            gEngine->Log(kLogFailure, "The packets %s and %s have the same number, %u.", place.name, rule.name,
                         rule.type);
        place = rule;
    }
}

const PacketRule* FindPacketRule(PACKET_TYPE type) {
    return type < kMaxPacketTypes && s_rules[type].create ? &s_rules[type] : nullptr;
}

ConnectionManager& GetConnections() { return *gEngine->GetNetworkConnectionManager(); }

// The replicator receives a manager that is still under construction: m_copies is declared after
// it and doesn't exist yet, so the replicator's constructor mustn't use it.
ConnectionManager::ConnectionManager()
    : m_replicator(std::make_unique<EntityReplicator>(*this)), m_copies(std::make_unique<EntityCopies>()) {}
// Defined here because the header only forward-declares the types that the unique_ptr members
// delete.
ConnectionManager::~ConnectionManager() = default;

// --- Who controls what -----------------------------------------------------------------------------------------------

unsigned ConnectionManager::GetHostPlayer(int host) const {
    return host >= 0 && host < kNumHosts ? m_hosts[host].playerId : 0;
}

int ConnectionManager::GetHostOfPlayer(unsigned objectId) const {
    // Hosts without a player store 0, so an id of 0 would otherwise match one of them.
    if (objectId == 0) return -1;
    // Compared first, so that the local player is recognized whichever host its id points to. For
    // other ids only the entry of the host that made the object is checked.
    if (objectId == m_hosts[m_localHost].playerId) return m_localHost;
    const int maker = GetHostOfObject(objectId);
    return objectId == m_hosts[maker].playerId ? maker : -1;
}

void ConnectionManager::SetLocalPlayer(unsigned playerId) { m_hosts[m_localHost].playerId = playerId; }

// Example on client 3: the player of host 5 gives 5, an object that exists here and isn't one of
// the server's copies gives 3, and a copy or an unknown id gives 1. On a server, whatever isn't a
// host's player gives 1.
int ConnectionManager::GetControllingHost(unsigned objectId) const {
    if (m_role == Role::Alone) return m_localHost;
    if (const int host = GetHostOfPlayer(objectId); host >= 0) return host;
    const bool isOnlyHere = IsClient() && !m_copies->Contains(objectId) && ObjectManager::GetObject(objectId);
    return isOnlyHere ? m_localHost : kServerHost;
}

// Keeps the previous state, so that Replays can be nested. An inner one for a character controlled
// here lets packets out again until its destructor restores the outer state.
ConnectionManager::Replay::Replay(unsigned characterId) : m_wasReplaying(GetConnections().m_isReplaying) {
    ConnectionManager& connections = GetConnections();
    connections.m_isReplaying = connections.IsClient() && !connections.IsControlledHere(characterId);
}

ConnectionManager::Replay::~Replay() { GetConnections().m_isReplaying = m_wasReplaying; }

// --- Sending ---------------------------------------------------------------------------------------------------------

NetMessage ConnectionManager::Encode(NetPacket& packet) {
    // Has to come first, as it yields the size of the span. The message points into the packet's
    // buffers, so use it before the packet is encoded again or destroyed.
    const unsigned size = packet.PrepareOutBuffer();
    return {packet.GetHeader()->type, {packet.GetOutBuffer(), size}, packet.PrepareObjectBuffer()};
}

std::unique_ptr<NetPacket> ConnectionManager::Decode(const NetMessage& message) {
    const PacketRule* rule = FindPacketRule(message.type);
    if (!rule) return nullptr;
    std::unique_ptr<NetPacket> packet(rule->create());
    packet->CopyInbound(message.body.data(), static_cast<int>(message.body.size()));
    packet->CopyInboundObject(message.object);
    const NetPacketHeader& header = *packet->GetHeader();
    // Leftover bytes count as damage too: a body of 12 bytes of which the packet reads 8 is
    // rejected. The move is needed because the conditional expression would otherwise have to copy
    // the unique_ptr.
    return header.failed || header.unread > 0 ? nullptr : std::move(packet);
}

void ConnectionManager::Send(NetPacket* packet) {
    const PacketRule* rule = FindPacketRule(packet->GetHeader()->type);
    // Direct and unregistered packets are dropped without a log line.
    if (!rule || rule->route == PacketRoute::Direct) return;
    if (IsClient()) return SendToHost(packet, kServerHost);
    // Must precede Encode, because prepare may fill in ids that the message has to contain.
    const PacketRoute route = rule->prepare ? rule->prepare(*packet) : rule->route;
    const NetMessage message = Encode(*packet);
    if (Route(*rule, route, *packet, message, m_localHost)) ApplyCopy(message);
}

void ConnectionManager::SendToHost(NetPacket* packet, int host) {
    if (host == m_localHost) {
        // ApplyCopy looks up the name in s_rules without a check when decoding fails, so
        // unregistered types must stop here. A Replay doesn't hold back packets to the local host.
        if (FindPacketRule(packet->GetHeader()->type)) ApplyCopy(Encode(*packet));
    } else if (IsHostConnected(host) && !m_isReplaying) {
        Queue(host, Encode(*packet));
    }
}

void ConnectionManager::SendToClients(NetPacket* packet) {
    if (IsClient()) return Send(packet);
    // In single player neither branch runs, so the packet has no effect.
    if (IsServer()) QueueForClients(*packet, Encode(*packet), m_localHost);
}

void ConnectionManager::Queue(int host, const NetMessage& message) {
    if (m_hosts[host].stage == Stage::Playing) m_hosts[host].connection->Add(message);
}

void ConnectionManager::QueueForClients(NetPacket& packet, const NetMessage& message, int skippedHost) {
    for (int host = kFirstClientHost; host < kNumHosts; ++host) {
        // CheckObjects can exclude single clients. It is asked last, only about clients that could
        // get the message.
        if (host != skippedHost && m_hosts[host].stage == Stage::Playing && packet.CheckObjects(host))
            Queue(host, message);
    }
}

// A client has already run its own player's commands, so they aren't sent back to it. Commands that it only requested
// are.
void ConnectionManager::QueueCommand(const PacketRule& rule, NetPacket& packet, const NetMessage& message, int sender) {
    // The cast is unchecked: a rule may use the Command route only for packets derived from
    // ObjectInteractionPacket.
    auto& command = static_cast<ObjectInteractionPacket&>(packet);
    // Example: client 3 commands its own player and the server doesn't decide, so 3 is skipped. If
    // the command's first object is a monster, 3 gets it back like the other clients.
    const bool isRequest = rule.decides == Decides::Server || command.GetRegisteredId(0) != GetHostPlayer(sender);
    for (int host = kFirstClientHost; host < kNumHosts; ++host) {
        if (m_hosts[host].stage != Stage::Playing || (host == sender && !isRequest)) continue;
        if (m_replicator->PrepareForCommand(host, command, rule.decides)) Queue(host, message);
    }
}

// Routes a packet on the server, its own or a client's. Everything is queued before anything is applied locally,
// because applying may send more packets and may reuse this one.
bool ConnectionManager::Route(const PacketRule& rule, PacketRoute route, NetPacket& packet, const NetMessage& message,
                              int sender) {
    const bool isOwn = sender == m_localHost;
    switch (route) {
        case PacketRoute::Authority:
        case PacketRoute::Direct:
            return true;
        case PacketRoute::Everyone: {
            // The sender gets its packet back even if isFor would refuse it. If client 3 sends and
            // isFor accepts only 5, then 3 and 5 get it and the server doesn't apply it.
            const auto gets = [&](int host) { return !rule.isFor || host == sender || rule.isFor(packet, host); };
            for (int host = kFirstClientHost; host < kNumHosts; ++host) {
                if (gets(host)) Queue(host, message);
            }
            return gets(m_localHost);
        }
        case PacketRoute::OtherSide:
            // A client's packet ends at the server, which applies it. The server's own goes to the
            // clients and isn't applied here.
            if (isOwn) QueueForClients(packet, message, sender);
            return !isOwn;
        case PacketRoute::Others:
        case PacketRoute::Action:
            QueueForClients(packet, message, sender);
            return !isOwn;
        case PacketRoute::Command:
            QueueCommand(rule, packet, message, sender);
            return !isOwn;
        case PacketRoute::Controller: {
            const unsigned target = rule.target(packet);
            // Without a network the packet goes on, since GetControllingHost then returns the
            // local host even for 0.
            if (target == 0 && IsNetworkEnabled()) return false;
            const int host = GetControllingHost(target);
            Queue(host, message);
            return host == m_localHost;
        }
    }
    // Reached only by a value outside the enum, since each route above returns.
    return false;
}

// Applies a freshly decoded copy, as if it had come over the wire, because the sender may reuse its packet meanwhile.
void ConnectionManager::ApplyCopy(const NetMessage& message) {
    if (const auto copy = Decode(message)) {
        Apply(*copy, m_localHost);
    } else {
        gEngine->Log(kLogInvalid, "%s can't read what it has written.", s_rules[message.type].name);
    }
}

void ConnectionManager::Apply(NetPacket& packet, int sender) {
    const PacketRule& rule = GetRule(packet);
    if (m_packetLog) {
        const LogLimit none(nullptr);  // the host program has asked for every packet
        gEngine->Log(kLogDetail, "%s from host %d: %s", rule.name, sender, packet.GetPacketDescription(true).c_str());
    }
    // Comes before the rule's handler, which can thus rely on the packet's objects having been
    // processed.
    packet.FinishObjectProcessing();
    if (rule.apply) rule.apply(packet, sender);
}

// --- Receiving -------------------------------------------------------------------------------------------------------

void ConnectionManager::HandleMessage(int sender, PACKET_TYPE type, unsigned char* body, int size) {
    // A negative size would become a huge one in the cast to size_t below. The type needs no check
    // here, because Decode rejects unknown ones.
    if (sender < 0 || sender >= kNumHosts || size < 0) return;
    TakeMessage(sender, {type, {body, static_cast<size_t>(size)}, {}});
}

int& ConnectionManager::LogAccount::CountLinesLeft() {
    const unsigned seconds = (GetMachineTime() - countedAtMs) / 1000;
    // Advances by whole seconds only, so that the remainder counts next time: 2700 ms after the
    // last count, two lines are earned and 700 ms are kept.
    countedAtMs += seconds * 1000;
    // Relies on linesLeft never exceeding most, as a negative difference would turn into a huge
    // unsigned number. With 999 of 1000 left, a minute's pause adds just one line.
    linesLeft += static_cast<int>(std::min<unsigned>(seconds, most - linesLeft));
    return linesLeft;
}

// How many lines a newcomer's messages may cause. All who have come lately share an account, because somebody may leave
// and come back in a loop. Nobody gets all that is left in it: the next may be honest.
int ConnectionManager::GetLogShare() { return std::min(m_messagesLog.CountLinesLeft() / 3, kMostLogLines); }

// Whatever logs it, what another machine's messages cause is limited: one that sends nothing but nonsense mustn't fill
// the disk of whoever keeps the log. The server's welcome isn't counted, because the host program loads its world in
// response.
void ConnectionManager::TakeMessage(int sender, const NetMessage& message) {
    const std::unique_ptr<NetPacket> packet = Decode(message);
    // Handled before anything else, at whatever stage the sender is. A goodbye that can't be
    // decoded goes on and is dropped like other damaged messages.
    if (packet && message.type == kGoodbyePacket) return Close(sender, static_cast<GoodbyePacket&>(*packet).m_reason);
    Host& host = m_hosts[sender];
    // Noted now, because taking the welcome can change the stage.
    const bool isWelcome = host.stage == Stage::Calling;
    const int linesBefore = host.log.CountLinesLeft();
    {
        // The inner block ends this limit before the notice below is logged; under it, the notice
        // would find no lines left.
        const LogLimit limit(isWelcome ? nullptr : &host.log.linesLeft);
        TakePacket(sender, packet.get(), message);
    }
    const int numLines = linesBefore - host.log.linesLeft;
    if (numLines <= 0) return;
    // The shared account pays for the same lines, but stops at 0: if 5 were used and 3 are left,
    // it holds 0, not -2.
    m_messagesLog.linesLeft = std::max(m_messagesLog.CountLinesLeft() - numLines, 0);
    // The exchange runs only once the account is empty, so the notice isn't repeated when the host
    // earns lines and uses them up again.
    if (host.log.linesLeft == 0 && !std::exchange(host.hasFilledLog, true))
        gEngine->Log(kLogInfo,
                     "The messages from host %d have used up their lines here, and earn one each second. Further ones "
                     "aren't logged.",
                     sender);
}

void ConnectionManager::TakePacket(int sender, NetPacket* packet, const NetMessage& message) {
    // Tested before the null check, so TakePlayer also gets null when a message with an object
    // couldn't be read.
    if (IsServer() && !message.object.empty()) return TakePlayer(sender, packet);
    if (!packet) return LogDropped(sender, message);
    IsClient() ? TakeFromServer(*packet) : TakeFromClient(sender, *packet, message);
}

void ConnectionManager::TakeFromClient(int sender, NetPacket& packet, const NetMessage& message) {
    const PacketRule& rule = GetRule(packet);
    const bool hasEntered = m_hosts[sender].stage != Stage::Welcomed;
    // The permission is checked before prepare and Route, so a refused packet is neither changed
    // nor passed on.
    if (!hasEntered || !rule.fromClient || !rule.fromClient(packet, sender)) return LogDropped(sender, message);
    const PacketRoute route = rule.prepare ? rule.prepare(packet) : rule.route;
    // Without prepare, the received bytes are forwarded as they are. With it, the packet is
    // encoded again, because its contents may have changed.
    if (Route(rule, route, packet, rule.prepare ? Encode(packet) : message, sender)) Apply(packet, sender);
}

void ConnectionManager::TakeFromServer(NetPacket& packet) {
    const PACKET_TYPE type = packet.GetHeader()->type;
    // Until the welcome has arrived, any other readable packet ends the connection.
    if (m_hosts[kServerHost].stage == Stage::Calling) {
        if (type == kWelcomePacket) return TakeWelcome(static_cast<WelcomePacket&>(packet));
        return Expel(kServerHost, "The server didn't begin with a welcome.");
    }
    if (auto* container = dynamic_cast<ObjectContainerPacket*>(&packet)) return TakeEntity(*container);
    // Precedes the engine's own reactions below, so a handler registered for one of these types
    // still sees the state before them.
    Apply(packet, kServerHost);
    if (type == kDestroyEntityPacket) m_copies->Destroy(static_cast<DestroyEntityPacket&>(packet).m_entityIds);
    if (type == kHostLeftPacket) RemoveClient(static_cast<HostLeftPacket&>(packet).m_host);
    if (type == kLevelResetPacket) TakeLevelReset(static_cast<LevelResetPacket&>(packet).m_regionId);
}

// The entity is registered as the server's before it loads, because a character decides in Load whether it is
// controlled here.
void ConnectionManager::TakeEntity(ObjectContainerPacket& packet) {
    const unsigned id = packet.GetObjectId();
    const int maker = GetHostOfObject(id);
    const auto* present = ObjectManager::GetObject<Entity>(id);
    const bool isPossession = present && !present->IsInWorld() && maker == m_localHost;
    // What this machine made and holds outside the world, and its own player, keep their local
    // state; the server's version is ignored.
    if (id == GetHostPlayer(m_localHost) || isPossession) return;
    // Needed before Apply, so that GetControllingHost already names the player's host while the
    // character loads. The local entry is left alone.
    if (packet.BringsPlayer() && maker != m_localHost) m_hosts[maker].playerId = id;
    m_copies->Add(id, packet.BringsPlayer());
    Apply(packet, kServerHost);
    // Must follow Apply, since only then is it known whether the object has arrived.
    m_copies->Answer(id, packet.HasObjectArrived());
}

// Honest clients cause this too: a packet may be out of date when it arrives.
void ConnectionManager::LogDropped(int sender, const NetMessage& message) {
    // The type comes from the wire and may be beyond the table, so it goes through the checked
    // lookup instead of GetRule.
    const PacketRule* rule = FindPacketRule(message.type);
    gEngine->Log(kLogDetail, "Dropped %s (type %u, %zu bytes) from host %d.", rule ? rule->name : "an unknown packet",
                 static_cast<unsigned>(message.type), message.body.size(), sender);
}

}  // namespace GAME
