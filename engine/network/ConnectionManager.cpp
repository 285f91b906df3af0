#include "engine/network/ConnectionManager.h"

#include "engine/core/Engine.h"
#include "engine/network/EntityReplicator.h"
#include "engine/network/NetworkSession.h"

namespace GAME {

namespace {

constexpr int kLocalHost = 0;  // outside a network game
constexpr uint32_t kMaxPacketTypes = 256;

std::array<PacketRule, kMaxPacketTypes> s_rules;  // by type; without `create`: nobody registered it

const PacketRule* FindRule(PACKET_TYPE type) {
    return type < kMaxPacketTypes && s_rules[type].create ? &s_rules[type] : nullptr;
}

// Null for a body that is too short, too long or holds an impossible value.
std::unique_ptr<NetPacket> Decode(const PacketRule& rule, unsigned char* body, int size) {
    std::unique_ptr<NetPacket> packet(rule.create());
    packet->CopyInbound(body, size);
    const NetPacketHeader& header = *packet->GetHeader();
    return header.failed || header.unread > 0 ? nullptr : std::move(packet);
}

}  // namespace

NetworkSession::~NetworkSession() = default;

void RegisterPackets(std::span<const PacketRule> rules) {
    for (const PacketRule& rule : rules) s_rules.at(rule.type) = rule;
}

ConnectionManager::ConnectionManager() : m_replicator(std::make_unique<EntityReplicator>()) {}
ConnectionManager::~ConnectionManager() = default;

void ConnectionManager::Send(NetPacket* packet) {
    const PacketRule* rule = FindRule(packet->GetHeader()->type);
    if (!rule) return;
    switch (rule->prepare ? rule->prepare(*packet) : rule->route) {
        case PacketRoute::Authority:
        case PacketRoute::Everyone:
            SendToHost(packet, kLocalHost);
            break;
        case PacketRoute::Controller:
            SendToHost(packet, GetControllingHost(rule->target(*packet)));
            break;
        default:
            SendToClients(packet);
            break;
    }
}

// Applied from a fresh copy, as if it had come over the wire: the sender may reuse the packet meanwhile.
void ConnectionManager::SendToHost(NetPacket* packet, int host) {
    const PacketRule* rule = FindRule(packet->GetHeader()->type);
    if (!rule || host != kLocalHost) return;
    const auto size = static_cast<int>(packet->PrepareOutBuffer());
    if (const auto copy = Decode(*rule, packet->GetOutBuffer(), size)) {
        Apply(*rule, *copy, host);
    } else {
        gEngine->Log(kLogInvalid, "%s can't read what it has written.", rule->name);
    }
}

void ConnectionManager::HandleMessage(int sender, PACKET_TYPE type, unsigned char* body, int size) {
    const PacketRule* rule = FindRule(type);
    const auto packet = rule ? Decode(*rule, body, size) : nullptr;
    if (packet && rule->fromClient && rule->fromClient(*packet, sender)) {
        Apply(*rule, *packet, sender);
    } else {
        gEngine->Log(kLogDetail, "Dropped %s (type %u, %d bytes) from host %d.",
                     rule ? rule->name : "an unknown packet", static_cast<unsigned>(type), size, sender);
    }
}

void ConnectionManager::Apply(const PacketRule& rule, NetPacket& packet, int sender) {
    if (m_packetLog)
        gEngine->Log(kLogDetail, "%s from host %d: %s", rule.name, sender, packet.GetPacketDescription(true).c_str());
    packet.FinishObjectProcessing();
    if (rule.apply) rule.apply(packet, sender);
}

// Single player is a server without clients.
void ConnectionManager::SendToClients(NetPacket*) {}
void ConnectionManager::DisconnectHost(int, const std::string&) {}
void ConnectionManager::Receive() {}
void ConnectionManager::Flush() {}

int ConnectionManager::GetLocalHostID() const { return kLocalHost; }
bool ConnectionManager::IsHostConnected(const int& host) const { return host == kLocalHost; }
int ConnectionManager::GetGlobalMaxPlayers() const { return ServerSettings().maxPlayers; }
int ConnectionManager::GetControllingHost(unsigned) const { return kLocalHost; }

unsigned ConnectionManager::GetHostPlayer(int host) const {
    return host >= 0 && host < kNumHosts ? m_players[static_cast<size_t>(host)] : 0;
}

void ConnectionManager::SetLocalPlayer(unsigned playerId) { m_players[kLocalHost] = playerId; }

bool ConnectionManager::IsNetworkEnabled() const { return false; }
bool ConnectionManager::IsServer() const { return false; }
bool ConnectionManager::IsClient() const { return false; }
bool ConnectionManager::IsDedicatedServer() const { return false; }

bool ConnectionManager::StartServer(const ServerSettings&) {
    gEngine->Log(kLogFailure, "This program plays alone: it can't start a server.");
    return false;
}

bool ConnectionManager::Join(const std::string& address, int port) {
    gEngine->Log(kLogFailure, "This program plays alone: it can't join %s:%d.", address.c_str(), port);
    return false;
}

void ConnectionManager::Leave(const std::string&) {}
void ConnectionManager::EnterWorld(Entity&) {}

void ConnectionManager::SetSession(NetworkSession* session) { m_session = session; }
NetworkSession* ConnectionManager::GetSession() const { return m_session; }
EntityReplicator& ConnectionManager::GetReplicator() { return *m_replicator; }
void ConnectionManager::SetPacketLog(bool isOn) { m_packetLog = isOn; }

ConnectionManager& GetConnections() { return *gEngine->GetNetworkConnectionManager(); }

}  // namespace GAME
