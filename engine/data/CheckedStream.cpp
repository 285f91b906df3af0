/*
 * Writes and reads a masked stream of nested blocks. The writer collects plain bytes, fills in a
 * block's length when it is closed, and masks a copy in GetData. The reader unmasks everything
 * once in Start and then works on plain bytes, with a stack of scopes that bounds its reads.
 * BeginBlock pushes a scope whatever it returns, so each call needs its EndBlock.
 */
#include "engine/data/CheckedStream.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "engine/core/Numbers.h"
#include "engine/data/Text.h"

namespace GAME {

static_assert(std::endian::native == std::endian::little, "streams copy values as they lie in memory");

namespace {

constexpr uint32_t kKey = 0x2545F491;
constexpr size_t kKeySize = sizeof kKey;
constexpr size_t kCheckSize = sizeof(uint32_t);

// Masks plain bytes, or unmasks masked ones. A word's mask depends only on the key and on its offset.
void ToggleMask(std::span<std::byte> data) {
    // The key comes from the data itself, so there must be at least 4 bytes: the writer's
    // constructor appends them, and Start checks the size before it calls.
    uint32_t key;
    std::memcpy(&key, data.data(), kKeySize);
    const size_t words = data.size() / 4;
    // Starts at 1 because word 0 is the key, which has to stay readable. XOR with the same mask
    // restores a word, so one function serves both directions.
    for (size_t i = 1; i < words; ++i) {
        uint32_t word;
        std::memcpy(&word, &data[i * 4], 4);
        word ^= MixWord(key + static_cast<uint32_t>(i));
        std::memcpy(&data[i * 4], &word, 4);
    }
    // The last one to three bytes use the mask that a full word there would get, lowest byte
    // first. Of 10 bytes, words 0 and 1 are full, and bytes 8 and 9 take the two low bytes of the
    // mask for word 2.
    uint32_t mask = MixWord(key + static_cast<uint32_t>(words));
    for (size_t p = words * 4; p < data.size(); ++p, mask >>= 8) data[p] ^= static_cast<std::byte>(mask);
}

uint32_t CheckValue(std::span<const std::byte> bytes) {
    return HashString({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

}  // namespace

CheckedWriter::CheckedWriter() { m_plain.Append(kKey); }

void CheckedWriter::WriteUInt32(uint32_t value) { m_plain.Append(value); }
void CheckedWriter::WriteUInt16(uint16_t value) { m_plain.Append(value); }
void CheckedWriter::WriteByte(uint8_t value) { m_plain.Append(value); }
void CheckedWriter::WriteBool(bool value) { WriteByte(value); }
void CheckedWriter::WriteFloat(float value) { m_plain.Append(value); }
void CheckedWriter::WriteBytes16(const void* bytes) { m_plain.Append(bytes, 16); }

void CheckedWriter::WriteString(const std::string& text) {
    WriteUInt32(static_cast<uint32_t>(text.size()));
    m_plain.Append(text.data(), text.size());
}

void CheckedWriter::WriteWString(const std::wstring& text) {
    const std::u16string units = ToUtf16(text);
    // Counts 16-bit units after the conversion, not wide characters, whose size differs between
    // platforms. ReadWString doubles this count to get the bytes.
    WriteUInt32(static_cast<uint32_t>(units.size()));
    m_plain.Append(units.data(), units.size() * sizeof(char16_t));
}

void CheckedWriter::BeginBlock(uint32_t id) {
    // An offset, not a pointer, because the buffer may move as it grows.
    m_openBlocks.push_back(m_plain.GetSize());
    WriteUInt32(id);
    WriteUInt32(0);  // placeholder for the length, filled in by EndBlock
}

void CheckedWriter::EndBlock() {
    assert(!m_openBlocks.empty());
    const std::span<std::byte> block = m_plain.GetData().subspan(m_openBlocks.back());
    m_openBlocks.pop_back();
    // The 8 bytes of id and length aren't counted: a block holding a single 32-bit value spans 12
    // bytes here and stores 4.
    const auto length = static_cast<uint32_t>(block.size() - 8);
    std::memcpy(&block[4], &length, sizeof length);
    // Computed after the length is filled in, so that it covers the final head, and before the
    // append, which may move the buffer that `block` points into.
    WriteUInt32(CheckValue(block));
}

void CheckedWriter::WriteCheckValue() {
    assert(m_openBlocks.empty());
    // Leaves out the key, as GetCheckValue does; the two must cover the same bytes.
    WriteUInt32(CheckValue(m_plain.GetData().subspan(kKeySize)));
}

std::span<const std::byte> CheckedWriter::GetData() const {
    const auto plain = m_plain.GetData();
    // Masking a copy keeps m_plain plain, so writing and check values can go on after this call.
    m_masked.assign(plain.begin(), plain.end());
    ToggleMask(m_masked);
    return m_masked;
}

bool CheckedReader::OpenMemory(const void* data, size_t size) {
    const auto* begin = static_cast<const std::byte*>(data);
    return Start({begin, begin + size});
}

bool CheckedReader::Open(const std::string& path) {
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    // Starting with no data still resets the reader, so nothing of an earlier stream remains.
    if (error) return Start({});
    std::vector<std::byte> data(size);
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(data.data()), static_cast<std::streamsize>(size))) data.clear();
    return Start(std::move(data));
}

bool CheckedReader::Start(std::vector<std::byte> data) {
    const bool isStream = data.size() >= kKeySize;
    if (isStream) {
        ToggleMask(data);
    } else {
        data.clear();
    }
    m_data = std::move(data);
    m_position = isStream ? kKeySize : 0;
    // Drops all scopes of an earlier stream and their failures; the one left spans the whole data,
    // key included.
    m_scopes.assign(1, {.end = m_data.size()});
    return isStream;
}

const std::byte* CheckedReader::Take(size_t size) {
    // Only the innermost scope fails, and its rest is consumed, so further values read from it
    // come out as zero too.
    if (size > GetBytesLeft()) {
        m_scopes.back().failed = true;
        m_position = m_scopes.back().end;
        return nullptr;
    }
    const std::byte* taken = m_data.data() + m_position;
    m_position += size;
    return taken;
}

template <class T>
T CheckedReader::Read() {
    T value{};
    if (const std::byte* stored = Take(sizeof value)) std::memcpy(&value, stored, sizeof value);
    return value;
}

uint32_t CheckedReader::ReadUInt32() { return Read<uint32_t>(); }
uint16_t CheckedReader::ReadUInt16() { return Read<uint16_t>(); }
uint8_t CheckedReader::ReadByte() { return Read<uint8_t>(); }
float CheckedReader::ReadFloat() { return Read<float>(); }

void CheckedReader::ReadBytes16(void* bytes) {
    // Fills all 16 bytes of the target even on failure, then with zeros.
    const auto stored = Read<std::array<std::byte, 16>>();
    std::memcpy(bytes, stored.data(), stored.size());
}

std::string CheckedReader::ReadString() {
    const size_t length = ReadUInt32();
    const std::byte* stored = Take(length);
    return stored ? std::string(reinterpret_cast<const char*>(stored), length) : std::string();
}

std::wstring CheckedReader::ReadWString() {
    const size_t length = ReadUInt32();
    const std::byte* stored = Take(length * sizeof(char16_t));
    if (!stored) return {};
    std::u16string units(length, u'\0');
    std::memcpy(units.data(), stored, length * sizeof(char16_t));
    return FromUtf16(units);
}

bool CheckedReader::BeginBlock(uint32_t id) {
    const size_t begin = m_position;
    // Noted before the head is read, since a failed read moves the position. Those two reads still
    // belong to the enclosing scope, so a truncated head marks that scope as failed.
    const bool hasHead = GetBytesLeft() >= 8;
    const uint32_t storedId = ReadUInt32();
    const size_t length = ReadUInt32();
    const size_t left = GetBytesLeft();
    // The check value after the contents must fit as well: a length of 10 needs 14 bytes left, and
    // with 13 the block counts as cut.
    const bool fits = hasHead && length + kCheckSize <= left;
    const size_t end = m_position + std::min(length, left);
    uint32_t storedCheck = 0;
    if (fits) std::memcpy(&storedCheck, &m_data[end], kCheckSize);
    const bool isWhole = fits && storedCheck == CheckValue(std::span(m_data).subspan(begin, end - begin));
    m_scopes.push_back({.end = end, .cut = !fits, .failed = !isWhole});
    // Leaves nothing to read in a damaged block. A whole block with another id stays readable and
    // isn't marked as failed, though the result is false.
    if (!isWhole) m_position = end;
    return isWhole && storedId == id;
}

bool CheckedReader::EndBlock(bool verify) {
    // The first scope must stay, because the other methods use m_scopes.back() without a test.
    if (m_scopes.size() == 1) return false;
    const Scope block = m_scopes.back();
    m_scopes.pop_back();
    // Steps over the check value to whatever follows the block. The length of a cut block can't
    // tell where the next one begins, so the rest of the enclosing scope is given up.
    m_position = block.cut ? m_scopes.back().end : block.end + kCheckSize;
    return !verify || !block.failed;
}

uint32_t CheckedReader::GetCheckValue() const {
    // The minimum keeps subspan within range when the position is still 0, as for an empty stream.
    return CheckValue(std::span(m_data).first(m_position).subspan(std::min(m_position, kKeySize)));
}

size_t CheckedReader::GetBytesLeft() const { return m_scopes.back().end - m_position; }
uint32_t CheckedReader::ReadCount(size_t smallestItem) {
    const uint32_t count = ReadUInt32();
    if (count <= GetBytesLeft() / smallestItem) return count;
    // Sets only the flag; unlike a read past the end, a count that is too high doesn't consume the
    // rest.
    SetFailed();
    return 0;
}

bool CheckedReader::HasFailed() const { return m_scopes.back().failed; }

}  // namespace GAME
