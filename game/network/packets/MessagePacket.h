#pragma once

#include <tuple>

#include "engine/network/PacketFields.h"
#include "game/network/GameEngineNetworkInterface.h"

namespace GAME {

using NetworkCalls = GameEngineNetworkInterface;

// A game packet with its type number. Most stand for a call of one operation of the network interface on another
// machine: the outbound interface fills `Arguments`, the packet's fields in the operation's parameter order, and the
// receiver calls the operation with them.
template <class Packet, uint32_t kNumber, auto operation = nullptr, class Base = NetPacket>
class MessagePacket : public FieldPacket<Packet, Base> {
public:
    static constexpr PACKET_TYPE kType{kNumber};
    static constexpr auto kOperation = operation;

    MessagePacket() : FieldPacket<Packet, Base>(kType) {}
};

}  // namespace GAME
