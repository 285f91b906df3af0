#pragma once

#include <cmath>
#include <string>
#include <type_traits>
#include <vector>

namespace GAME {

class Name;
class NetPacket;
class SmartObjectId;
class SmartObjectIdList;
class WorldCoords;
class WorldVec3;
struct NetPacketHeader;

// Fills the body of a packet. Lives on the stack of whoever encodes. Little-endian, without tags or padding.
class NetPacketOutBuffer {
public:
    explicit NetPacketOutBuffer(NetPacket* packet);  // opens a fresh, empty body
    NetPacketOutBuffer(const NetPacketOutBuffer&) = delete;
    NetPacketOutBuffer& operator=(const NetPacketOutBuffer&) = delete;

    // Encodings of the engine, read back with the Remove of the same kind.
    void Add(const bool*);
    void Add(const std::string&);
    void Add(const std::wstring&);
    void Add(const Name*);
    void Add(const WorldVec3*);
    void Add(const WorldCoords*);
    void Add(const SmartObjectId*);  // nullable ones as well
    void Add(const SmartObjectIdList*);
    void AddFileName(const std::string& record);  // read with Remove(std::string&)
    void AddRaw(const std::string&);              // read with RemoveRaw

    // Plain memory.
    void AddByte(const void* data) { AddBytes(data, 1); }
    void AddBytes2(const void* data) { AddBytes(data, 2); }
    void AddBytes4(const void* data) { AddBytes(data, 4); }
    void AddBytes8(const void* data) { AddBytes(data, 8); }
    void AddBytes12(const void* data) { AddBytes(data, 12); }
    void AddBytes16(const void* data) { AddBytes(data, 16); }
    void AddBytes(const void* data, unsigned size);

    void AddCount(size_t);  // 32 bits, read with TakeCount
    void AddWorldCoordsList(const std::vector<WorldCoords>&);

    unsigned Done(bool = true);  // size of the body

private:
    void AddLength(size_t);

    NetPacket& m_packet;
    std::vector<unsigned char>& m_body;
};

// Reads the body of a received packet, which may hold anything. After the first failure every read gives 0 or an
// empty value, and the mark stays; the destructor reports it, and the bytes left over, to the packet's header.
class NetPacketInBuffer {
public:
    NetPacketInBuffer(NetPacketHeader* header, unsigned char* data, int size);
    ~NetPacketInBuffer();
    NetPacketInBuffer(const NetPacketInBuffer&) = delete;
    NetPacketInBuffer& operator=(const NetPacketInBuffer&) = delete;

    void Remove(bool*);
    void Remove(std::string&);
    void Remove(std::wstring&);
    void Remove(Name*);       // noName for a name that nothing here uses
    void Remove(WorldVec3*);  // fails for a region that the world doesn't have
    void Remove(WorldCoords*);
    void Remove(SmartObjectId*);
    void Remove(SmartObjectIdList*);  // appends, as the three lists below
    void RemoveRaw(std::string&);

    bool Take(void* to, unsigned size);
    // Fails for a float that isn't finite, also in a vector: it would spread through all that is computed from it.
    template <class T>
    T Take() {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_same_v<T, bool>);
        T value{};
        Take(&value, sizeof value);
        if (IsFinite(value)) return value;
        Fail();
        return T{};
    }
    unsigned TakeCount(unsigned smallestItem);  // 0 and failed when the rest can't hold so many items
    void RemoveIdList(std::vector<unsigned>&);
    void RemoveWorldCoordsList(std::vector<WorldCoords>&);
    void RemoveWorldVec3List(std::vector<WorldVec3>&);

    unsigned Remaining() const { return static_cast<unsigned>(m_end - m_position); }
    bool HasFailed() const { return m_failed; }
    void Fail();  // for readers that find an impossible value

private:
    template <class T>
    static bool IsFinite(const T& value) {
        if constexpr (std::is_floating_point_v<T>) {
            return std::isfinite(value);
        } else if constexpr (requires { value.IsFinite(); }) {
            return value.IsFinite();
        } else {
            return true;
        }
    }
    unsigned TakeLength(unsigned unitSize);

    NetPacketHeader* m_header;
    const unsigned char* m_position;
    const unsigned char* m_end;
    bool m_failed = false;
};

}  // namespace GAME
