#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/data/ByteBuffer.h"

namespace GAME {

// The stream of the player's own files: scrambled values in numbered blocks that nest. Each block carries its length
// and a check value, so a reader steps over what it doesn't know and notices damage.
//
//   bytes 0 to 3   the key, in the clear; every later byte is masked by the key and its place
//   block          id, length of the contents, contents, check value over all of that
class CheckedWriter {
public:
    CheckedWriter();

    void WriteUInt32(uint32_t value);
    void WriteUInt16(uint16_t value);
    void WriteByte(uint8_t value);
    void WriteBool(bool value);  // a byte, 1 or 0
    void WriteFloat(float value);
    void WriteBytes16(const void* bytes);         // digests and unique ids
    void WriteString(const std::string& text);    // length word, bytes
    void WriteWString(const std::wstring& text);  // count word, 16-bit units

    void BeginBlock(uint32_t id);
    void EndBlock();  // closes the innermost block

    // Appends the check value of everything written so far. Only outside blocks: the length of an open one isn't known.
    void WriteCheckValue();

    std::span<const std::byte> GetData() const;  // the finished bytes, valid until the next call

private:
    ByteBuffer m_plain;
    std::vector<size_t> m_openBlocks;  // start offset of each open block
    mutable std::vector<std::byte> m_masked;
};

// Reads a CheckedWriter's stream without trusting it: nothing is read past the end of the data or of the innermost
// block. Such a read gives 0 or an empty text and marks the block as failed, until that block is left.
class CheckedReader {
public:
    bool OpenMemory(const void* data, size_t size);  // copies; false below 4 bytes
    bool Open(const std::string& path);              // false when the file can't be read or has fewer than 4 bytes

    uint32_t ReadUInt32();
    uint16_t ReadUInt16();
    uint8_t ReadByte();
    bool ReadBool() { return ReadByte() == 1; }  // true only for a stored 1
    float ReadFloat();
    void ReadBytes16(void* bytes);
    std::string ReadString();
    std::wstring ReadWString();

    // Enters the next block, also when its id differs; true when it is the expected one and undamaged. Nothing can be
    // read of a block whose check value is wrong.
    bool BeginBlock(uint32_t id);
    // Skips to the end of the innermost block and leaves it. With `verify`, returns true only if the block is undamaged
    // and nothing was read past its end.
    bool EndBlock(bool verify);

    uint32_t GetCheckValue() const;           // of everything up to here; take it before reading the stored one
    size_t GetBytesLeft() const;              // to the end of the innermost block
    uint32_t ReadCount(size_t smallestItem);  // fails and returns 0 if the remaining bytes can't hold that many items
    bool HasFailed() const;
    void SetFailed() { m_scopes.back().failed = true; }  // for a caller that finds impossible values

private:
    struct Scope {
        size_t end = 0;    // of the contents
        bool cut = false;  // the stored length exceeded the available data
        bool failed = false;
    };

    bool Start(std::vector<std::byte> data);
    const std::byte* Take(size_t size);  // null if fewer bytes are left
    template <class T>
    T Read();

    std::vector<std::byte> m_data;  // unmasked
    size_t m_position = 0;
    std::vector<Scope> m_scopes{1};  // the first is the whole stream
};

}  // namespace GAME
