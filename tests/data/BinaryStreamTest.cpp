/*
 * Tests that BinaryReader gives back what BinaryWriter wrote, and how it behaves when the data
 * ends too early. Values carry no type tags, so they have to be read in the order in which they
 * were written. A number that doesn't fit fails the reader for good, while a text that doesn't fit
 * is reported by the return value alone and reading goes on.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "engine/data/BinaryStream.h"
#include "engine/geometry/Geometry.h"
#include "engine/objects/UniqueId.h"

using namespace GAME;

namespace {

// The reader gets a bare pointer into the writer's data, so the writer has to stay alive and
// unchanged while the reader is in use.
BinaryReader Read(const BinaryWriter& writer) { return {writer.GetData().data(), writer.GetData().size()}; }

TEST(BinaryStream, GivesBackEveryKindOfValue) {
    const UniqueId id = {{1, 2, 3, 4}};
    BinaryWriter writer;
    writer.WriteByte(200);
    writer.WriteUInt16(0xBEEF);
    writer.WriteInt32(-5);
    writer.WriteBool(true);
    writer.WriteUInt32(2);  // any word but 0 is true
    writer.WriteVec3({1, -2.5f, 3});
    writer.WriteUniqueId(id);
    // Written twice because it is read in two ways: ReadString keeps the case, ReadStringChecked
    // turns it to lower case.
    writer.WriteString("Records/Goblin.dbr");
    writer.WriteString("Records/Goblin.dbr");
    writer.WriteFloat(0.1f);
    // A bool takes a whole word of 4 bytes, and a text takes 4 bytes of length and its 18
    // characters without a closing zero. The sum is 91.
    EXPECT_EQ(writer.GetData().size(), 1u + 2 + 4 + 4 + 4 + 12 + 16 + 2 * (4 + 18) + 4);

    BinaryReader reader = Read(writer);
    EXPECT_EQ(reader.ReadByte(), 200);
    EXPECT_EQ(reader.ReadUInt16(), 0xBEEF);
    EXPECT_EQ(reader.ReadInt32(), -5);
    EXPECT_TRUE(reader.ReadBool());
    EXPECT_TRUE(reader.ReadBool());
    EXPECT_EQ(reader.ReadVec3(), (Vec3{1, -2.5f, 3}));
    EXPECT_EQ(reader.ReadUniqueId(), id);
    std::string text;
    EXPECT_TRUE(reader.ReadString(text));
    EXPECT_EQ(text, "Records/Goblin.dbr");
    EXPECT_TRUE(reader.ReadStringChecked(text));
    EXPECT_EQ(text, "records/goblin.dbr");
    EXPECT_EQ(reader.ReadFloat(), 0.1f);
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
    EXPECT_FALSE(reader.HasFailed());
}

TEST(BinaryStream, ANumberPastTheEndReadsAsZeroAndLeavesNothing) {
    BinaryWriter writer;
    writer.WriteByte(1);
    writer.WriteByte(2);
    BinaryReader reader = Read(writer);
    // Four bytes are asked for and two are left. The reader drops those two as well, which is why
    // the next ReadByte gives 0 and not 1.
    EXPECT_EQ(reader.ReadUInt32(), 0u);
    EXPECT_TRUE(reader.HasFailed());
    EXPECT_EQ(reader.ReadByte(), 0);
}

// Existing files hold texts that don't fit; the fields behind them are read all the same.
TEST(BinaryStream, ATextThatDoesNotFitIsLeftOut) {
    // A length of 1048576 is the most that is taken, even if more bytes are there. In the last
    // case, adding the 4 bytes before the text to 0xFFFFFFFF in 32 bits would give 3, which seems
    // to fit, so the length must be compared with what is left.
    const struct {
        const char* what;
        uint32_t length;
        size_t bytes;
        bool fits;
    } cases[] = {
        {"whole", 3, 3, true},
        {"one byte short", 4, 3, false},
        {"longest", 1048576, 1048576, true},
        {"too long, though all there", 1048577, 1048577, false},
        {"would wrap around", 0xFFFFFFFF, 8, false},
    };
    for (const auto& [what, length, bytes, fits] : cases) {
        std::string data(4 + bytes, 'x');
        std::memcpy(data.data(), &length, 4);
        BinaryReader reader(data.data(), data.size());
        std::string text = "old";
        EXPECT_EQ(reader.ReadString(text), fits) << what;
        EXPECT_EQ(text, fits ? std::string(length, 'x') : "old") << what;
        // After a refused text the reader stands right behind the length, at 4, with the target
        // string untouched and no failure set.
        EXPECT_EQ(reader.GetPosition(), fits ? 4 + bytes : 4) << what;
        EXPECT_FALSE(reader.HasFailed()) << what;
    }
}

}  // namespace
