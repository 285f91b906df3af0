/*
 * Supplies the defaults for a packet without fields; coding and log text are left to helpers that
 * live for one call.
 */
#include "engine/network/NetPacket.h"

#include "engine/network/NetPacketBuffers.h"
#include "engine/network/NetPacketDescriber.h"

namespace GAME {

NetPacket::NetPacket(PACKET_TYPE type) : m_header{.type = type} {}
NetPacket::NetPacket(const NetPacket&) = default;
NetPacket& NetPacket::operator=(const NetPacket&) = default;
NetPacket::~NetPacket() = default;

unsigned NetPacket::PrepareOutBuffer() { return NetPacketOutBuffer(this).Done(); }

unsigned NetPacket::GetOutBufferSize() const { return static_cast<unsigned>(m_body.size()); }

void NetPacket::CopyInbound(unsigned char* data, int size) { NetPacketInBuffer(&m_header, data, size); }

std::string NetPacket::GetPacketDescription(bool oneLine) { return NetPacketDescriber(this, oneLine).GetDescription(); }

// A plain packet has no object data, so bytes here mean a malformed message; |= keeps a failure
// that CopyInbound reported.
void NetPacket::CopyInboundObject(std::span<unsigned char> bytes) { m_header.failed |= !bytes.empty(); }

}  // namespace GAME
