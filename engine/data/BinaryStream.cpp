/*
 * Copies values between memory and a plain run of bytes. The stream holds no type marks, so reads
 * must repeat the order and widths of the writes. Fixed-size reads end in Read, which advances
 * through Skip, where the bounds test and the failure flag live; a caller can therefore read
 * several values and ask HasFailed once afterwards.
 */
#include "engine/data/BinaryStream.h"

#include <algorithm>
#include <cstring>

#include "engine/data/Text.h"
#include "engine/geometry/Geometry.h"
#include "engine/objects/UniqueId.h"

namespace GAME {

static_assert(std::endian::native == std::endian::little, "streams copy values as they lie in memory");

namespace {

constexpr uint32_t kMaxStringLength = 1048576;

}  // namespace

void BinaryWriter::WriteUInt32(uint32_t value) { m_data.Append(value); }
void BinaryWriter::WriteInt32(int32_t value) { m_data.Append(value); }
void BinaryWriter::WriteFloat(float value) { m_data.Append(value); }
void BinaryWriter::WriteBool(bool value) { WriteUInt32(value); }
void BinaryWriter::WriteUInt16(uint16_t value) { m_data.Append(value); }
void BinaryWriter::WriteByte(uint8_t value) { m_data.Append(value); }

void BinaryWriter::WriteVec3(const Vec3& value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
    WriteFloat(value.z);
}

void BinaryWriter::WriteUniqueId(const UniqueId& id) { m_data.Append(id.words); }

void BinaryWriter::WriteString(const std::string& text) {
    WriteUInt32(static_cast<uint32_t>(text.size()));
    m_data.Append(text.data(), text.size());
}

// Keeps only views of the bytes and of the name, so both must outlive the reader.
BinaryReader::BinaryReader(const void* data, size_t size, std::string_view fileName)
    : m_data(static_cast<const std::byte*>(data), size), m_fileName(fileName) {}

template <class T>
T BinaryReader::Read() {
    T value{};
    // Saved first because Skip moves m_position; if Skip fails, the value stays zero.
    const size_t position = m_position;
    if (Skip(sizeof value)) std::memcpy(&value, m_data.data() + position, sizeof value);
    return value;
}

uint32_t BinaryReader::ReadUInt32() { return Read<uint32_t>(); }
int32_t BinaryReader::ReadInt32() { return Read<int32_t>(); }
float BinaryReader::ReadFloat() { return Read<float>(); }
uint16_t BinaryReader::ReadUInt16() { return Read<uint16_t>(); }
uint8_t BinaryReader::ReadByte() { return Read<uint8_t>(); }

Vec3 BinaryReader::ReadVec3() {
    Vec3 value;
    value.x = ReadFloat();
    value.y = ReadFloat();
    value.z = ReadFloat();
    return value;
}

UniqueId BinaryReader::ReadUniqueId() {
    UniqueId id;
    for (uint32_t& word : id.words) word = ReadUInt32();
    return id;
}

uint32_t BinaryReader::ReadCount(size_t smallestItem) {
    const uint32_t count = ReadUInt32();
    // Dividing avoids the overflow that multiplying the count could cause. With 40 bytes left and
    // items of 12, a count of 3 passes and 4 fails. smallestItem must not be 0.
    if (count <= GetBytesLeft() / smallestItem) return count;
    // One byte more than is left is bound to fail, which sets the flag and moves to the end.
    Skip(GetBytesLeft() + 1);
    return 0;
}

bool BinaryReader::ReadString(std::string& text) {
    const uint32_t length = ReadUInt32();
    // A failed length read gives 0, which would pass for an empty text without the test of
    // m_failed.
    if (m_failed || length > kMaxStringLength || length > GetBytesLeft()) return false;
    text.assign(reinterpret_cast<const char*>(m_data.data() + m_position), length);
    m_position += length;
    return true;
}

bool BinaryReader::ReadStringChecked(std::string& text) {
    if (!ReadString(text)) return false;
    std::ranges::transform(text, text.begin(), ToLowerAscii);
    return true;
}

bool BinaryReader::Skip(size_t size) {
    const bool fits = size <= GetBytesLeft();
    if (!fits) m_failed = true;
    m_position = fits ? m_position + size : m_data.size();
    return fits;
}

}  // namespace GAME
