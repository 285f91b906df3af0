/*
 * Tests that an ItemReplicaInfo survives being saved, kept in level state, sent as a message and
 * dumped as text. Most tests write the record of MakeFull and read it into that of MakeOther, so a
 * field that wasn't carried keeps a telling value. Comparison ignores itemId and visiblePlayerId,
 * so these two are checked on their own where they matter.
 */
#include <gtest/gtest.h>

#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {
namespace {

ItemReplicaInfo MakeFull() {
    // The names all differ, and so do the unsigned numbers, so two fields swapped between writing
    // and reading are noticed.
    return {.itemId = 17,
            .baseName = "sword",
            .prefixName = "heavy",
            .suffixName = "of fire",
            .seed = 1,
            .modifierName = "crafted",
            .relicName = "claw",
            .relicBonus = "sharp",
            .relicSeed = 2,
            .enchantmentName = "oil",
            .enchantmentLevel = 3,
            .enchantmentSeed = 4,
            .transmuteName = "stick",
            .var1 = 5,
            .motion = {1, 2, 3},
            .ownerId = 6,
            .stackSize = 7,
            .visiblePlayerId = 8};
}

// What a stream doesn't carry shows as the fields of the record that it was read into.
ItemReplicaInfo MakeOther() {
    return {.itemId = 90,
            .baseName = "other",
            .modifierName = "own",
            .transmuteName = "own",
            .motion = {9, 9, 9},
            .ownerId = 91,
            .stackSize = 92,
            .visiblePlayerId = 93};
}

TEST(ItemReplicaInfo, OnlyIdAndViewerDontCountInComparison) {
    const ItemReplicaInfo full = MakeFull();
    ItemReplicaInfo other = full;
    other.itemId = 99;
    other.visiblePlayerId = 99;
    EXPECT_EQ(full, other);

    const std::pair<const char*, void (*)(ItemReplicaInfo&)> changes[] = {
        {"name", [](ItemReplicaInfo& info) { info.baseName = "Sword"; }},
        {"modifier", [](ItemReplicaInfo& info) { info.modifierName.clear(); }},
        {"enchantment", [](ItemReplicaInfo& info) { ++info.enchantmentLevel; }},
        {"motion", [](ItemReplicaInfo& info) { info.motion.y = 0; }},
        {"owner", [](ItemReplicaInfo& info) { info.ownerId = 0; }},
        {"stack", [](ItemReplicaInfo& info) { info.stackSize = 1; }},
    };
    // Each change is made to a fresh copy, so a single difference has to be enough. "Sword"
    // against "sword" shows that case counts.
    for (const auto& [name, change] : changes) {
        other = full;
        change(other);
        EXPECT_FALSE(full == other) << name;
    }
}

TEST(ItemReplicaInfo, SavesOfEveryAgeCanBeRead) {
    // Reading must use up the data exactly: a field too few leaves bytes over, and one too many
    // runs past the end.
    const auto read = [](const CheckedWriter& writer, unsigned version) {
        CheckedReader reader;
        EXPECT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
        ItemReplicaInfo info = MakeOther();
        info.ReadProperties(reader, version);
        EXPECT_FALSE(reader.HasFailed());
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
        return info;
    };

    CheckedWriter present;
    MakeFull().WriteProperties(present);
    ItemReplicaInfo expected = MakeFull();
    // Version 4 holds neither id, motion nor owner, so these keep what the record had before.
    expected.motion = {9, 9, 9};
    expected.ownerId = 91;
    const ItemReplicaInfo fromPresent = read(present, 4);
    EXPECT_EQ(fromPresent, expected);
    EXPECT_EQ(fromPresent.itemId, 90u);

    // Version 1 has five names, then the seed, the relic's seed and var1. The modifier,
    // enchantment, transmute and stack size aren't in it and stay untouched.
    CheckedWriter first;
    for (const char* name : {"sword", "heavy", "of fire", "claw", "sharp"}) first.WriteString(name);
    for (const unsigned number : {1u, 2u, 5u}) first.WriteUInt32(number);
    expected.modifierName = "own";
    expected.transmuteName = "own";
    expected.enchantmentName.clear();
    expected.enchantmentLevel = expected.enchantmentSeed = 0;
    expected.stackSize = 92;
    EXPECT_EQ(read(first, 1), expected);

    // Version 2 puts the modifier and seed before the relic and the enchantment after it. The
    // expectations build on those of version 1, so these blocks can't change places.
    CheckedWriter second;
    for (const char* name : {"sword", "heavy", "of fire", "crafted"}) second.WriteString(name);
    second.WriteUInt32(1);
    for (const char* name : {"claw", "sharp"}) second.WriteString(name);
    second.WriteUInt32(2);
    second.WriteString("oil");
    for (const unsigned number : {3u, 4u, 5u}) second.WriteUInt32(number);
    expected.modifierName = "crafted";
    expected.enchantmentName = "oil";
    expected.enchantmentLevel = 3;
    expected.enchantmentSeed = 4;
    EXPECT_EQ(read(second, 2), expected);
}

TEST(ItemReplicaInfo, LevelStateKeepsAllButTheViewer) {
    BinaryWriter writer;
    MakeFull().SaveState(writer);
    BinaryReader reader(writer.GetData().data(), writer.GetData().size());
    ItemReplicaInfo info = MakeOther();
    info.RestoreState(reader);
    EXPECT_EQ(info, MakeFull());
    // Unlike a save, level state brings back the id, the motion and the owner.
    EXPECT_EQ(info.itemId, 17u);
    EXPECT_EQ(info.visiblePlayerId, 93u);
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
}

TEST(ItemReplicaInfo, MessagesHoldOnlyWhatIsThere) {
    const auto send = [](const ItemReplicaInfo& info, bool withBaseName, unsigned expectedSize) {
        NetPacket packet(PACKET_TYPE(33));
        NetPacketOutBuffer out(&packet);
        info.WriteReplicationData(out, withBaseName);
        EXPECT_EQ(out.Done(), expectedSize);
        ItemReplicaInfo received = MakeOther();
        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(packet.GetOutBufferSize()));
        received.ReadReplicationData(in, withBaseName);
        EXPECT_EQ(in.Remaining(), 0u);
        EXPECT_FALSE(in.HasFailed());
        return received;
    };
    // Here a field left out means its default, not the receiver's old value as in saves: the
    // viewer 93 becomes 0.
    const ItemReplicaInfo fresh = send({}, true, 10);
    EXPECT_EQ(fresh, ItemReplicaInfo());
    EXPECT_EQ(fresh.visiblePlayerId, 0u);
    // A stack size of 0 takes four bytes less than the default and must arrive as 0, not as that
    // default.
    EXPECT_EQ(send({.stackSize = 0}, true, 6).stackSize, 0u);

    const ItemReplicaInfo full = send(MakeFull(), true, 99);
    EXPECT_EQ(full, MakeFull());
    EXPECT_EQ(full.itemId, 17u);
    EXPECT_EQ(full.visiblePlayerId, 8u);
    // The receiver keeps its own base name. The message is 6 bytes shorter, for the five letters
    // of "sword" and one byte more.
    EXPECT_EQ(send(MakeFull(), false, 93).baseName, "other");
}

TEST(ItemReplicaInfo, DumpsNameTheirFields) {
    for (const unsigned version : {7u, 8u}) {
        PropertyStream out;
        MakeFull().StreamProperties(&out, version);
        PropertyStream in(out.GetText());
        ItemReplicaInfo info;
        info.StreamProperties(&in, version);
        EXPECT_EQ(info.baseName, "sword");
        EXPECT_EQ(info.relicBonus, "sharp");
        EXPECT_EQ(info.var1, 5u);
        // One method both writes and reads, so both calls need the same version. Version 7 doesn't
        // carry the modifier, which stays empty.
        EXPECT_EQ(info.modifierName, version == 8 ? "crafted" : "");
    }
}

}  // namespace
}  // namespace GAME
