#pragma once

#include <tuple>

#include "engine/network/PacketFields.h"
#include "game/network/GameEngineNetworkInterface.h"

namespace GAME {

using NetworkCalls = GameEngineNetworkInterface;

// A packet of the game under its own number. Most are a call of one operation of the network interface on another
// machine: the outbound interface fills `Arguments`, the packet's fields in the order of the operation, and the
// receiver calls the operation with them.
template <class Packet, uint32_t kNumber, auto operation = nullptr, class Base = NetPacket>
class MessagePacket : public FieldPacket<Packet, Base> {
public:
    static constexpr PACKET_TYPE kType{kNumber};
    static constexpr auto kOperation = operation;

    MessagePacket() : FieldPacket<Packet, Base>(kType) {}
};

}  // namespace GAME
