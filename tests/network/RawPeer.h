#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/network/Connection.h"

namespace GAME {

class TestWorld;

// The other end of one of this process's connections. It has no game behind it and sends whatever it is told to.
class RawPeer {
public:
    enum Role { kClient, kServer };
    explicit RawPeer(Role);  // attaches its other end to the engine's connection manager

    void Send(NetPacket&);  // this and the next: in a frame of its own
    void Send(const NetMessage&);
    void SendBytes(std::span<const unsigned char>);  // as they are
    void HangUp() { m_connection.reset(); }

    // As a client; each runs a frame of the server.
    void SayHello(TestWorld&);
    void BringPlayer(TestWorld&, const std::string& record = "hero");
    void Enter(TestWorld&);  // BringPlayer, and on until it has region 1 and stands in the list of players
    void Join(TestWorld& server) { SayHello(server), Enter(server); }

    void Read();  // what has arrived
    int Count(unsigned type) const;

    int host = 0;  // from the welcome
    unsigned firstObjectNumber = 0;
    unsigned playerId = 0;
    std::optional<std::string> goodbye;
    std::vector<unsigned> types;  // of all that was read

private:
    int m_socket;
    std::unique_ptr<Connection> m_connection;
};

// An entity's spawn packet as it travels, kept beyond the entity.
struct PackedEntity {
    // Made from the record under that id, at the first spawn point, and destroyed again.
    PackedEntity(const std::string& record, unsigned id);
    NetMessage GetMessage() { return {type, body, object}; }

    PACKET_TYPE type;
    std::vector<unsigned char> body, object;
};

}  // namespace GAME
