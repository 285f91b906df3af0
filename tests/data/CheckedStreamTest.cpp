/*
 * Tests the checked format in which saves are kept: a stream of values and nested blocks, each
 * block with an id and verified when it is closed. The helpers write and read a small save, which
 * then serves to show that unknown parts can be stepped over and that any cut or changed byte is
 * refused. Reading has to open and close blocks in the order of writing, and a failure inside a
 * block ends with that block.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/data/CheckedStream.h"
#include "engine/objects/UniqueId.h"

using namespace GAME;

namespace {

// Turns the writer's chars into unsigned bytes, so that they can be compared with number literals
// and changed bit by bit.
std::vector<uint8_t> Bytes(const CheckedWriter& writer) {
    const auto data = writer.GetData();
    const auto* begin = reinterpret_cast<const uint8_t*>(data.data());
    return {begin, begin + data.size()};
}

// Callers often pass a temporary vector that is gone before they read, so this relies on
// OpenMemory keeping the bytes itself.
CheckedReader Open(const std::vector<uint8_t>& bytes) {
    CheckedReader reader;
    EXPECT_TRUE(reader.OpenMemory(bytes.data(), bytes.size()));
    return reader;
}

// A small save: a version and two blocks, the first with a list of blocks inside.
std::vector<uint8_t> WriteBags() {
    CheckedWriter writer;
    writer.BeginBlock(3);
    writer.WriteUInt32(2);
    // The items are nested blocks with the id 0, and their lengths differ, so a reader can't find
    // the second one by a fixed step.
    for (const char* item : {"sword", "a very long name of a shield"}) {
        writer.BeginBlock(0);
        writer.WriteString(item);
        writer.EndBlock();
    }
    writer.EndBlock();
    writer.BeginBlock(4);
    writer.WriteWString(L"Ünï \U0001F5E1");
    writer.EndBlock();
    return Bytes(writer);
}

// Reads it as saves are read: counts checked against what is left, blocks verified.
bool ReadBags(const std::vector<uint8_t>& bytes) {
    CheckedReader reader;
    if (!reader.OpenMemory(bytes.data(), bytes.size()) || !reader.BeginBlock(3)) return false;
    const uint32_t count = reader.ReadUInt32();
    // The count comes from the file and can be damaged like anything else. Taking 12 bytes as the
    // least an item needs, a huge count is refused here instead of sending the loop on a very long
    // way.
    if (count > reader.GetBytesLeft() / 12) return false;
    for (uint32_t i = 0; i < count; ++i) {
        if (!reader.BeginBlock(0)) return false;
        reader.ReadString();
        if (!reader.EndBlock(true)) return false;
    }
    if (!reader.EndBlock(true) || !reader.BeginBlock(4)) return false;
    reader.ReadWString();
    // Bytes behind the last block count as damage too.
    return reader.EndBlock(true) && reader.GetBytesLeft() == 0;
}

TEST(CheckedStream, KeepsTheBytesOfExistingFiles) {
    CheckedWriter writer;
    writer.WriteUInt32(6);
    writer.BeginBlock(1);
    writer.WriteUInt32(3);
    writer.WriteByte(1);
    writer.WriteString("ab");
    writer.EndBlock();
    // These bytes are fixed. The tests that write and read back would still pass if writer and
    // reader changed in the same way, but existing files could no longer be read; only this
    // comparison shows that.
    const std::vector<uint8_t> expected = {0x91, 0xf4, 0x45, 0x25, 0x0e, 0xd4, 0x49, 0x4a, 0x8f, 0xe1, 0x4a,
                                           0x39, 0x02, 0xe7, 0x5c, 0x6c, 0xb3, 0xa7, 0x59, 0x7d, 0x6e, 0x3f,
                                           0x27, 0x6f, 0x26, 0xbe, 0x82, 0x41, 0x90, 0x51, 0xf6};
    EXPECT_EQ(Bytes(writer), expected);
}

TEST(CheckedStream, GivesBackEveryKindOfValue) {
    const UniqueId id = {{1, 2, 3, 0xFFFFFFFF}};
    CheckedWriter writer;
    writer.WriteUInt16(0xBEEF);
    writer.WriteBool(true);
    writer.WriteByte(2);  // a stored 2 isn't true
    writer.WriteFloat(-0.1f);
    // Sixteen raw bytes are taken from the address, so the target must be at least that large.
    writer.WriteBytes16(&id);
    writer.WriteWString(L"Ünï \U0001F5E1");
    writer.WriteString("");
    writer.WriteUInt32(0x80000001);

    CheckedReader reader = Open(Bytes(writer));
    EXPECT_EQ(reader.ReadUInt16(), 0xBEEF);
    EXPECT_TRUE(reader.ReadBool());
    EXPECT_FALSE(reader.ReadBool());
    EXPECT_EQ(reader.ReadFloat(), -0.1f);
    UniqueId readId;
    reader.ReadBytes16(&readId);
    EXPECT_EQ(readId, id);
    EXPECT_EQ(reader.ReadWString(), L"Ünï \U0001F5E1");
    EXPECT_EQ(reader.ReadString(), "");
    EXPECT_EQ(reader.ReadUInt32(), 0x80000001);
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
    EXPECT_FALSE(reader.HasFailed());
}

// Older readers meet newer files: unread rests and unknown blocks are stepped over, and verified all the same.
TEST(CheckedStream, StepsOverWhatItDoesNotKnow) {
    const std::vector<uint8_t> bytes = WriteBags();
    CheckedReader reader = Open(bytes);
    EXPECT_TRUE(reader.BeginBlock(3));
    EXPECT_EQ(reader.ReadUInt32(), 2u);
    // The block found here has the id 0. The result tells only that the id is another one; the
    // block is open nevertheless and needs its own EndBlock, or the calls that follow would close
    // the wrong one.
    EXPECT_FALSE(reader.BeginBlock(17)) << "another id is entered all the same";
    EXPECT_EQ(reader.ReadString(), "sword");
    EXPECT_TRUE(reader.EndBlock(true));
    EXPECT_TRUE(reader.EndBlock(true)) << "with its second block unread";
    EXPECT_TRUE(reader.BeginBlock(4));
    EXPECT_TRUE(reader.EndBlock(true));
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
    EXPECT_FALSE(reader.EndBlock(true)) << "no block is open";
}

// The block holds a single byte and four are asked for. The read must not borrow from the 42
// behind the block, and the 7 is lost as well. EndBlock then reports the failure, clears it and
// puts the reader behind the block, where the 42 is read as usual.
TEST(CheckedStream, AReadPastTheBlockFailsThatBlockOnly) {
    CheckedWriter writer;
    writer.BeginBlock(1);
    writer.WriteByte(7);
    writer.EndBlock();
    writer.WriteUInt32(42);

    CheckedReader reader = Open(Bytes(writer));
    EXPECT_TRUE(reader.BeginBlock(1));
    EXPECT_EQ(reader.ReadUInt32(), 0u);
    EXPECT_EQ(reader.ReadByte(), 0) << "nothing is left after a failed read";
    EXPECT_TRUE(reader.HasFailed());
    EXPECT_FALSE(reader.EndBlock(true));
    EXPECT_FALSE(reader.HasFailed());
    EXPECT_EQ(reader.ReadUInt32(), 42u);
}

TEST(CheckedStream, RunningCheckValueMatchesTheStoredOne) {
    CheckedWriter writer;
    writer.WriteString("header");
    writer.WriteCheckValue();
    CheckedReader reader = Open(Bytes(writer));
    reader.ReadString();
    // The running value has to be taken before the stored one is read, at the same point of the
    // stream at which the writer stored its own.
    const uint32_t expected = reader.GetCheckValue();
    EXPECT_EQ(reader.ReadUInt32(), expected);
}

TEST(CheckedStream, RefusesDamage) {
    const std::vector<uint8_t> whole = WriteBags();
    // If the undamaged save were refused, all checks below would pass without showing anything, so
    // the test stops here in that case.
    ASSERT_TRUE(ReadBags(whole));
    for (size_t i = 0; i < whole.size(); ++i) {
        EXPECT_FALSE(ReadBags({whole.begin(), whole.begin() + static_cast<ptrdiff_t>(i)})) << "cut at " << i;
        // The lowest bit, the highest bit and all bits of a byte are flipped in turn. No byte is
        // exempt, so lengths, ids and check values are covered along with the contents.
        for (const uint8_t change : {0x01, 0x80, 0xFF}) {
            std::vector<uint8_t> damaged = whole;
            damaged[i] ^= change;
            EXPECT_FALSE(ReadBags(damaged)) << "byte " << i << " changed by " << int(change);
        }
    }
}

// One reader goes through all the attempts. A failed Open must leave it empty, so that a read
// gives 0, and still able to open a proper file afterwards.
TEST(CheckedStream, OpensFiles) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path();
    const std::string path = (folder / ("checked-stream-" + std::to_string(std::rand()))).string();
    CheckedReader reader;
    EXPECT_FALSE(reader.Open(path)) << "missing";
    EXPECT_FALSE(reader.Open(folder.string())) << "a folder";
    // The stream is a temporary and closes at the end of the statement, so the text is in the file
    // before Open looks at it.
    std::ofstream(path) << "abc";
    EXPECT_FALSE(reader.Open(path)) << "too short";
    EXPECT_EQ(reader.ReadUInt32(), 0u);

    CheckedWriter writer;
    writer.WriteUInt32(7);
    const std::vector<uint8_t> bytes = Bytes(writer);
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    EXPECT_TRUE(reader.Open(path));
    EXPECT_EQ(reader.ReadUInt32(), 7u);
    std::remove(path.c_str());
}

}  // namespace
