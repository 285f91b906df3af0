#pragma once

#include <cstdint>
#include <tuple>

#include "engine/network/PacketFields.h"

namespace GAME {

// Base of all command packets: holds the actor that the command is for.
class ConfigCmdPacket : public ObjectInteractionPacket {
public:
    using ObjectInteractionPacket::ObjectInteractionPacket;
    auto Arguments() { return std::tie(); }

    void Fields(auto& v) { v("Parent ID: ", m_parent); }

    SmartObjectId m_parent{this};
};

// The packet of one command. `Fields` are in wire order; `Arguments` are the same members in the order of the command's
// constructor: the command fills them, and the receiver rebuilds the command from them.
template <class Packet, uint32_t kNumber, class Base = ConfigCmdPacket>
class CommandPacket : public FieldPacket<Packet, Base> {
public:
    CommandPacket() : FieldPacket<Packet, Base>(PACKET_TYPE{kNumber}) {}
};

}  // namespace GAME
