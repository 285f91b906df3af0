#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/data/ByteBuffer.h"

namespace GAME {

struct UniqueId;
struct Vec3;

// Appends little-endian values to a growing block: level state, quest and conversation files, localisation blocks.
class BinaryWriter {
public:
    void WriteUInt32(uint32_t value);
    void WriteInt32(int32_t value);
    void WriteFloat(float value);
    void WriteBool(bool value);  // a word, 1 or 0
    void WriteUInt16(uint16_t value);
    void WriteByte(uint8_t value);
    void WriteVec3(const Vec3& value);
    void WriteUniqueId(const UniqueId& id);
    void WriteString(const std::string& text);  // length word, bytes

    std::span<const std::byte> GetData() const { return m_data.GetData(); }

private:
    ByteBuffer m_data;
};

// Reads what a BinaryWriter wrote, from untrusted bytes that it doesn't own. A read past the end returns 0, marks the
// reader as failed and consumes the rest, so no later value is taken from the wrong offset.
class BinaryReader {
public:
    BinaryReader(const void* data, size_t size, std::string_view fileName = {});

    std::string_view GetFileName() const { return m_fileName; }  // for the log; empty: no file

    uint32_t ReadUInt32();
    int32_t ReadInt32();
    float ReadFloat();
    bool ReadBool() { return ReadUInt32() != 0; }  // true for any word but 0
    uint16_t ReadUInt16();
    uint8_t ReadByte();
    Vec3 ReadVec3();
    UniqueId ReadUniqueId();
    uint32_t ReadCount(size_t smallestItem);  // fails and returns 0 if the remaining bytes can't hold that many items

    // False when the text is longer than 1,048,576 bytes or than the remaining data. The target is then unchanged, only
    // the length is consumed, and the reader isn't marked as failed.
    bool ReadString(std::string& text);
    bool ReadStringChecked(std::string& text);  // as ReadString, then converts to lower case

    std::span<const std::byte> GetData() const { return m_data; }  // all of it, for check values
    size_t GetPosition() const { return m_position; }
    size_t GetBytesLeft() const { return m_data.size() - m_position; }
    bool Skip(size_t size);  // fails the reader and returns false if fewer bytes are left
    bool HasFailed() const { return m_failed; }
    void SetFailed() { m_failed = true; }

private:
    template <class T>
    T Read();

    std::span<const std::byte> m_data;
    std::string_view m_fileName;
    size_t m_position = 0;
    bool m_failed = false;
};

}  // namespace GAME
