#pragma once

#include <cstddef>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/network/NetPacketBuffers.h"
#include "engine/network/NetPacketDescriber.h"
#include "engine/network/Packets.h"

namespace GAME {

// A packet lists its fields once, in wire order, and writing, reading and describing walk that list:
//
//     class GiveGoldPacket : public FieldPacket<GiveGoldPacket, NetPacket> {
//     public:
//         GiveGoldPacket() : FieldPacket(PACKET_TYPE{162}) {}
//         void Fields(auto& v) { v("Player ID: ", m_playerId); v("Gold: ", m_gold); }
//         unsigned m_playerId = 0, m_gold = 0;
//     };
//
// A null label: sent, but not described. Lists are a 32-bit count and the items; they have a label for each item.
// `VisitList` is for items that are records, `Replica` for what writes itself; `Heading`, `Note` and
// `NoteEach` add to the description alone.

template <class T>
concept PlainMemory =
    std::is_trivially_copyable_v<T> && !std::is_same_v<T, bool> && !std::is_base_of_v<SmartObjectId, T> &&
    !std::is_base_of_v<WorldVec3, T> && !std::is_same_v<T, Name>;

class FieldVisitor {
public:
    void Heading(const char*, int = 0) {}
    void Note(const char*, const auto&) {}
    template <class T>
    void NoteEach(const char*, const std::vector<T>&, int = 0) {}
    void Replica(const auto&, bool) {}
};

class FieldWriter : public FieldVisitor {
public:
    explicit FieldWriter(NetPacketOutBuffer& buffer) : m_buffer(buffer) {}

    void Count(size_t& count, unsigned) { m_buffer.AddCount(count); }
    void Replica(const auto& value, bool isWhole) { value.WriteReplicationData(m_buffer, isWhole); }

    void operator()(const char*, const std::string& value) { m_buffer.Add(value); }
    void operator()(const char*, const std::wstring& value) { m_buffer.Add(value); }
    template <class T>
    void operator()(const char*, const std::vector<T>& list) {
        m_buffer.AddCount(list.size());
        for (const T& item : list) (*this)(nullptr, item);
    }
    template <PlainMemory T>
    void operator()(const char*, const T& value) {
        m_buffer.AddBytes(&value, sizeof value);
    }
    void operator()(const char*, const auto& value) { m_buffer.Add(&value); }

private:
    NetPacketOutBuffer& m_buffer;
};

class FieldReader : public FieldVisitor {
public:
    explicit FieldReader(NetPacketInBuffer& buffer) : m_buffer(buffer) {}

    void Count(size_t& count, unsigned smallestItem) { count = m_buffer.TakeCount(smallestItem); }
    void Replica(auto& value, bool isWhole) { value.ReadReplicationData(m_buffer, isWhole); }

    void operator()(const char*, std::string& value) { m_buffer.Remove(value); }
    void operator()(const char*, std::wstring& value) { m_buffer.Remove(value); }
    template <class T>
    void operator()(const char*, std::vector<T>& list) {
        const unsigned smallestItem = PlainMemory<T> ? sizeof(T) : 1;
        for (unsigned count = m_buffer.TakeCount(smallestItem); count > 0 && !m_buffer.HasFailed(); --count) {
            (*this)(nullptr, list.emplace_back());
        }
    }
    template <PlainMemory T>
    void operator()(const char*, T& value) {
        value = m_buffer.Take<T>();
    }
    void operator()(const char*, auto& value) { m_buffer.Remove(&value); }

private:
    NetPacketInBuffer& m_buffer;
};

class FieldDescriber : public FieldVisitor {
public:
    explicit FieldDescriber(NetPacketDescriber& describer) : m_describer(describer) {}

    void Count(size_t&, unsigned) {}
    void Heading(const char* label, int indent = 0) {  // lines after an indented heading are indented further
        m_describer.Heading(label, indent);
        m_indent = indent > 0 ? indent + 1 : 0;
    }
    void Note(const char* label, const auto& value) { (*this)(label, value); }
    template <class T>
    void NoteEach(const char* label, const std::vector<T>& list, int indent = 0) {  // each label with its item's index
        for (size_t i = 0; i < list.size(); ++i)
            m_describer.Describe((label + std::to_string(i) + ": ").c_str(), list[i], indent);
    }

    void operator()(std::nullptr_t, const auto&) {}
    template <class T>
    void operator()(const char* label, const std::vector<T>& list) {
        for (const T& item : list) (*this)(label, item);
    }
    template <class T>
    void operator()(const char* label, const T& value) {
        if constexpr (std::is_enum_v<T>)
            m_describer.Describe(label, static_cast<int>(value), m_indent);
        else
            m_describer.Describe(label, value, m_indent);
    }

private:
    NetPacketDescriber& m_describer;
    int m_indent = 0;
};

// The size of the smallest item bounds how many items the remaining bytes can hold.
template <class Visitor, class T, class VisitItem>
void VisitList(Visitor& v, std::vector<T>& list, unsigned smallestItem, VisitItem visitItem) {
    size_t count = list.size();
    v.Count(count, smallestItem);
    list.resize(count);
    for (T& item : list) visitItem(item);
}

template <class Packet, class Base = NetPacket>
class FieldPacket : public Base {
public:
    using Base::Base;

    unsigned PrepareOutBuffer() override {
        NetPacketOutBuffer buffer(this);
        Walk(FieldWriter(buffer));
        return buffer.Done(false);
    }
    void CopyInbound(unsigned char* data, int size) override {
        NetPacketInBuffer buffer(this->GetHeader(), data, size);
        Walk(FieldReader(buffer));
    }
    std::string GetPacketDescription(bool oneLine) override {
        NetPacketDescriber describer(this, oneLine);
        Walk(FieldDescriber(describer));
        return describer.GetDescription();
    }

private:
    void Walk(auto visitor) { static_cast<Packet&>(*this).Fields(visitor); }
};

}  // namespace GAME
