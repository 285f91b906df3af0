#pragma once

#include <vector>

#include "engine/network/NetPacket.h"

namespace GAME {

using Bytes = std::vector<unsigned char>;

inline Bytes Encode(NetPacket& packet) {
    packet.PrepareOutBuffer();
    return {packet.GetOutBuffer(), packet.GetOutBuffer() + packet.GetOutBufferSize()};
}

// False: the packet refuses the bytes, or leaves some unread.
inline bool Decode(NetPacket& packet, Bytes bytes) {
    packet.CopyInbound(bytes.data(), static_cast<int>(bytes.size()));
    return !packet.GetHeader()->failed && packet.GetHeader()->unread == 0;
}

}  // namespace GAME
