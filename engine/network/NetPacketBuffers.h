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

// Encodes the body of a packet; meant to live on the stack. Little-endian, without tags or padding.
class NetPacketOutBuffer {
public:
    explicit NetPacketOutBuffer(NetPacket* packet);  // opens a fresh, empty body
    NetPacketOutBuffer(const NetPacketOutBuffer&) = delete;
    NetPacketOutBuffer& operator=(const NetPacketOutBuffer&) = delete;

    // Engine types, read back with the matching Remove.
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

// Decodes the untrusted body of a received packet. After the first failure every read gives 0 or an empty value. The
// destructor reports the failure, and the bytes left over, to the packet's header.
class NetPacketInBuffer {
public:
    NetPacketInBuffer(NetPacketHeader* header, unsigned char* data, int size);
    ~NetPacketInBuffer();
    NetPacketInBuffer(const NetPacketInBuffer&) = delete;
    NetPacketInBuffer& operator=(const NetPacketInBuffer&) = delete;

    void Remove(bool*);
    void Remove(std::string&);
    void Remove(std::wstring&);
    void Remove(Name*);       // noName for a name that doesn't exist on this machine
    void Remove(WorldVec3*);  // fails for a region that the world doesn't have
    void Remove(WorldCoords*);
    void Remove(SmartObjectId*);
    void Remove(SmartObjectIdList*);  // appends, as do the three lists below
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
    unsigned TakeCount(unsigned smallestItem);  // fails and returns 0 if the remaining bytes can't hold that many items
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
