#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace GAME {

// The game's types are in its packet table, the engine's in EnginePackets.h.
enum PACKET_TYPE : uint32_t {};

// What is known about a packet besides its fields. The in-buffer reports here how decoding went.
struct NetPacketHeader {
    PACKET_TYPE type{};
    unsigned size = 0;         // of the body
    bool failed = false;       // the body was too short or held an impossible value
    unsigned unread = 0;       // bytes that decoding left over
    unsigned longestText = 0;  // that decoding has read, in characters
};

// One message between machines: a type number and fields. A packet that is kept and reused is encoded anew for
// each send; a received one is made fresh and decoded once.
class NetPacket {
public:
    explicit NetPacket(PACKET_TYPE type);
    NetPacket(const NetPacket&);
    NetPacket& operator=(const NetPacket&);

    virtual ~NetPacket();
    virtual unsigned PrepareOutBuffer();  // encodes into an empty body and returns its size
    virtual unsigned char* GetOutBuffer() { return m_body.data(); }
    virtual unsigned GetOutBufferSize() const;
    virtual void CopyInbound(unsigned char* data, int size);
    virtual std::string GetPacketDescription(bool oneLine);   // called only while the packet log is on
    virtual bool CheckObjects(int /*host*/) { return true; }  // does this host have the objects that the packet needs?
    virtual void FinishObjectProcessing() {}                  // after decoding, before the packet is applied

    // Data that follows the body. Only an ObjectContainerPacket has any.
    virtual std::span<unsigned char> PrepareObjectBuffer() { return {}; }
    virtual void CopyInboundObject(std::span<unsigned char>);  // called after CopyInbound; also reports to the header

    NetPacketHeader* GetHeader() { return &m_header; }
    const NetPacketHeader* GetHeader() const { return &m_header; }

private:
    friend class NetPacketOutBuffer;

    NetPacketHeader m_header;
    std::vector<unsigned char> m_body;
};

}  // namespace GAME
