/*
 * Plays the far end of a network link by hand. One end of a local socket pair stays with the peer
 * and the other joins the engine's own connections, so a test can exchange packets with the engine
 * without starting a second one. Each exchange runs send, a frame of the server, then Read.
 * SayHello belongs before BringPlayer, because the welcome it reads brings the numbers from which
 * the player's id is made.
 */
#include "tests/network/RawPeer.h"

#include <sys/socket.h>

#include <algorithm>
#include <stdexcept>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EnginePackets.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"
#include "game/network/packets/PlayerPackets.h"
#include "game/network/packets/WorldPackets.h"
#include "tests/TestWorld.h"

namespace GAME {

RawPeer::RawPeer(Role role) {
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, sockets) != 0) throw std::runtime_error("no sockets");
    m_socket = sockets[0];
    m_connection = std::make_unique<Connection>(m_socket);
    // The flag describes the engine's end, so it is the opposite of the peer's role: a peer that
    // plays a client faces a server.
    GetConnections().Attach(std::make_unique<Connection>(sockets[1]), /*asServer=*/role == kClient);
}

void RawPeer::Send(NetPacket& packet) {
    const unsigned size = packet.PrepareOutBuffer();
    Send({packet.GetHeader()->type, {packet.GetOutBuffer(), size}, packet.PrepareObjectBuffer()});
}

void RawPeer::Send(const NetMessage& message) {
    m_connection->Add(message);
    m_connection->Flush();
}

// Goes around m_connection, so the bytes reach the engine just as the test wrote them.
// MSG_NOSIGNAL keeps a closed far end from killing the test program with SIGPIPE.
void RawPeer::SendBytes(std::span<const unsigned char> bytes) {
    send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
}

void RawPeer::SayHello(TestWorld& server) {
    HelloPacket hello;
    Send(hello);
    server.Frame();
    Read();
}

void RawPeer::BringPlayer(TestWorld& server, const std::string& record) {
    // The host number goes into the top four bits: host 2 and first number 5 give 0x20000005.
    playerId = static_cast<unsigned>(host) << 28 | firstObjectNumber;
    Send(PackedEntity(record, playerId).GetMessage());
    server.Frame();
    Read();
}

void RawPeer::Enter(TestWorld& server) {
    BringPlayer(server);
    FrustumUpdatePacket view;
    // 1 is the id of the region that TestWorld builds.
    view.m_regionIds = {1};
    Send(view);
    SinglePlayerBasicInfoPacket summary;
    summary.m_player.heartbeat.playerId = playerId;
    Send(summary);
    server.Frame();
    Read();
}

void RawPeer::Read() {
    m_connection->Flush();
    m_connection->Read();
    for (NetFrame frame; m_connection->TakeFrame(frame);) {
        for (const NetMessage& message : frame.messages) {
            // Read only appends, so Count adds up over several reads.
            types.push_back(message.type);
            const auto decode = [&](auto packet) {
                packet.CopyInbound(message.body.data(), static_cast<int>(message.body.size()));
                return packet;
            };
            if (message.type == kGoodbyePacket) goodbye = decode(GoodbyePacket()).m_reason;
            if (message.type != kWelcomePacket) continue;
            const WelcomePacket welcome = decode(WelcomePacket());
            host = welcome.m_host;
            firstObjectNumber = welcome.m_firstObjectNumber;
        }
    }
}

int RawPeer::Count(unsigned type) const { return static_cast<int>(std::ranges::count(types, type)); }

// Makes a real entity just to copy its spawn packet, then destroys it at once, so that none of its
// own stands under this id when the message is sent.
PackedEntity::PackedEntity(const std::string& record, unsigned id) {
    auto* entity = ObjectManager::CreateObjectFromFile<Entity>(record, id);
    if (!entity) throw std::runtime_error("nothing could be made from " + record);
    entity->SetCoords(gEngine->GetWorld()->GetPlayerSpawnPoint(0));
    const std::unique_ptr<NetPacket> packet(entity->CreateSpawnNetPacket());
    type = packet->GetHeader()->type;
    const unsigned size = packet->PrepareOutBuffer();
    body.assign(packet->GetOutBuffer(), packet->GetOutBuffer() + size);
    const std::span<unsigned char> bytes = packet->PrepareObjectBuffer();
    object.assign(bytes.begin(), bytes.end());
    ObjectManager::DestroyObject(entity);
    ObjectManager::FreeDestroyedObjects();
}

}  // namespace GAME
