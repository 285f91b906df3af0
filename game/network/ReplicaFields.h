#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

#include "engine/network/PacketFields.h"

// The replicas of players and monsters list their fields once, as packets do. The writer and the reader below visit
// such a list.

namespace GAME {

class ReplicaWriter : public FieldWriter {
public:
    explicit ReplicaWriter(NetPacketOutBuffer& buffer) : FieldWriter(buffer), m_buffer(buffer) {}

    void Byte(unsigned value) { (*this)(nullptr, static_cast<uint8_t>(value)); }

    // A member that writes and reads itself, with the two operations that do so.
    template <class T, class Write, class Read>
    void Member(const T& member, Write write, Read) {
        (member.*write)(m_buffer);
    }

    // A list with a one-byte count: only the first 255 items of a longer one are sent.
    template <class T, class VisitItem>
    void ShortList(std::vector<T>& list, VisitItem visitItem) {
        const auto count = static_cast<unsigned>(std::min<size_t>(list.size(), std::numeric_limits<uint8_t>::max()));
        Byte(count);
        std::for_each_n(list.begin(), count, visitItem);
    }

private:
    NetPacketOutBuffer& m_buffer;
};

class ReplicaReader : public FieldReader {
public:
    explicit ReplicaReader(NetPacketInBuffer& buffer) : FieldReader(buffer), m_buffer(buffer) {}

    void Byte(unsigned& value) { value = m_buffer.Take<uint8_t>(); }

    template <class T, class Write, class Read>
    void Member(T& member, Write, Read read) {
        (member.*read)(m_buffer);
    }

    template <class T, class VisitItem>
    void ShortList(std::vector<T>& list, VisitItem visitItem) {
        list.resize(m_buffer.Take<uint8_t>());
        std::ranges::for_each(list, visitItem);
    }

private:
    NetPacketInBuffer& m_buffer;
};

}  // namespace GAME
