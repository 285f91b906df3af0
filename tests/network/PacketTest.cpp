/*
 * Encodes packets to bytes, decodes them again and checks that nothing is lost, that damaged bytes
 * are noticed and that the descriptions read as expected. `EverythingPacket` carries the fields
 * for this and `MakeEverything` fills them with values that are awkward to encode; the round trip,
 * the description and the truncation test share them. The later tests go below the packet and feed
 * hand-made bytes to the in-buffer. Places are resolved against the regions of a world, so tests
 * that use them need a `TestWorld` that outlives the packets.
 */
#include <gtest/gtest.h>

#include <memory>

#include "engine/data/Text.h"
#include "engine/network/EnginePackets.h"
#include "engine/objects/UniqueId.h"
#include "engine/world/Region.h"
#include "tests/TestWorld.h"
#include "tests/network/PacketBytes.h"

namespace GAME {
namespace {

// One field of every kind.
class EverythingPacket : public FieldPacket<EverythingPacket, ObjectInteractionPacket> {
public:
    EverythingPacket() : FieldPacket(PACKET_TYPE{200}) {}

    // A visitor is handed the fields in this order, which is also the order of the description. A
    // new field needs a line here, a value in `MakeEverything` and a check in the round trip, else
    // it goes untested.
    template <class Visitor>
    void Fields(Visitor& v) {
        v("Actor: ", m_actor);
        v("Flag: ", m_flag);
        v("Byte: ", m_byte);
        v("Number: ", m_number);
        v("Record: ", m_record);
        v("Text: ", m_text);
        v("Event: ", m_event);
        v("Place: ", m_place);
        // Without a label the field still travels but is left out of the description, as
        // `DescribesItsFields` shows.
        v(nullptr, m_uniqueId);
        v("Items: ", m_items);
        v("Way: ", m_way);
        v("Names: ", m_names);
        v("Frame: ", m_frame);
    }

    // The id gets the packet it belongs to and can be asked for there through `GetRegisteredId`.
    // `CopiesKnowTheirOwnIds` guards what this means for copies.
    SmartObjectId m_actor{this};
    bool m_flag = false;
    unsigned char m_byte = 0;
    float m_number = 0;
    std::string m_record;
    std::wstring m_text;
    Name m_event;
    WorldVec3 m_place;
    UniqueId m_uniqueId;
    SmartObjectIdListNullable m_items{this};
    std::vector<WorldVec3> m_way;
    std::vector<std::string> m_names;
    WorldCoords m_frame;
};

EverythingPacket MakeEverything(const TestWorld& world) {
    EverythingPacket packet;
    packet.m_actor = 70;
    packet.m_flag = true;
    packet.m_byte = 200;
    packet.m_number = 1.5f;
    packet.m_record = std::string(300, 'r');  // its length takes more than a byte
    packet.m_text = L"Zürich \U0001F409";     // the last sign is two units on the wire
    packet.m_event = Name("Hit");
    packet.m_place = world.At(3, 4);
    packet.m_uniqueId = {{1, 2, 3, 4}};
    packet.m_items = std::vector<unsigned>{8, 9};
    // The second point is no place at all and must survive the trip as such, like the empty name
    // in the next line.
    packet.m_way = {world.At(1, 2), WorldVec3()};
    packet.m_names = {"one", ""};
    packet.m_frame = WorldCoords(world.At(5, 6));
    // The turn gives the frame axes that differ from the default ones, so losing the rotation
    // would show in the comparison.
    packet.m_frame.Rotate({0, 1, 0}, 1);
    return packet;
}

TEST(Packet, ArrivesAsItWasSent) {
    TestWorld world;
    EverythingPacket sent = MakeEverything(world), received;
    ASSERT_TRUE(Decode(received, Encode(sent)));
    EXPECT_EQ(received.m_actor.GetId(), 70u);
    EXPECT_TRUE(received.m_flag);
    EXPECT_EQ(received.m_byte, 200);
    EXPECT_EQ(received.m_number, 1.5f);
    EXPECT_EQ(received.m_record, sent.m_record);
    EXPECT_EQ(received.m_text, sent.m_text);
    EXPECT_EQ(received.m_event, sent.m_event);
    EXPECT_EQ(received.m_place, sent.m_place);
    EXPECT_EQ(received.m_uniqueId, sent.m_uniqueId);
    EXPECT_EQ(received.m_items.GetIdList(), (std::vector<unsigned>{8, 9}));
    EXPECT_EQ(received.m_way, sent.m_way);
    EXPECT_EQ(received.m_names, sent.m_names);
    EXPECT_EQ(received.m_frame, sent.m_frame);
    // Comparing the bytes also covers what the checks above might miss, as far as it is encoded.
    EXPECT_EQ(Encode(sent), Encode(received)) << "a packet that is sent again is encoded anew";
}

TEST(Packet, ChatNamesItsRecipients) {
    ChatPacket sent, received;
    sent.m_first = L"Ada";
    sent.m_second = L"Hello!";
    sent.m_chatType = 2;
    sent.m_recipients = {70, 71};
    sent.m_speakerId = 72;
    ASSERT_TRUE(Decode(received, Encode(sent)));
    // The value was not set and appears as 0; each recipient gets a label of its own.
    EXPECT_EQ(received.GetPacketDescription(true),
              "First text: Ada; Second text: Hello!; Type: 2; Recipient: 70; Recipient: 71; Value: 0; Speaker: 72");
}

TEST(Packet, DescribesItsFields) {
    TestWorld world;
    EverythingPacket packet = MakeEverything(world);
    packet.m_record = "goblin";
    EXPECT_EQ(
        packet.GetPacketDescription(true),
        "Actor: 70; Flag: true; Byte: 200; Number: 1.5; Record: goblin; Text: " + ToUtf8(packet.m_text) +
            "; Event: Hit; Place: region 1 (3, 0, 4); Items: 8, 9; Way: region 1 (1, 0, 2); Way: no place; Names: one; "
            "Names: ; Frame: region 1 (5, 0, 6)");
    // The number passed last is the depth, and each step indents by two spaces: the heading at 1
    // gets two, the level at 2 gets four.
    NetPacketDescriber lines(&packet, false);
    lines.Heading("Game Player", 1);
    lines.Describe("Level: ", 3, 2);
    EXPECT_EQ(lines.GetDescription(), "  Game Player\n    Level: 3");
}

TEST(Packet, CopiesKnowTheirOwnIds) {
    auto original = std::make_unique<EverythingPacket>();
    original->m_actor = 70;
    EverythingPacket copy = *original;
    // Changing and then destroying the original shows that the copy registered its own id. If it
    // still pointed into the original, the assignment of 72 would write to freed memory.
    original->m_actor = 71;
    EXPECT_EQ(copy.GetRegisteredId(0), 70u);
    original.reset();
    copy.m_actor = 72;
    EXPECT_EQ(copy.GetRegisteredId(0), 72u);
    EXPECT_EQ(copy.GetRegisteredId(1), 0u) << "a list has no index";
}

TEST(Packet, CutShortOrTooLongIsNoticed) {
    TestWorld world;
    EverythingPacket sent = MakeEverything(world);
    const Bytes whole = Encode(sent);
    // Each proper prefix is tried, from no bytes up to one less than the whole, so a cut inside
    // any field must be noticed.
    for (size_t length = 0; length < whole.size(); ++length) {
        EverythingPacket received;
        ASSERT_FALSE(Decode(received, Bytes(whole.begin(), whole.begin() + static_cast<long>(length))))
            << length << " bytes";
    }
    Bytes longer = whole;
    longer.push_back(0);
    EverythingPacket received;
    EXPECT_FALSE(Decode(received, longer));
    EXPECT_EQ(received.GetHeader()->unread, 1u);
}

TEST(Packet, ImpossibleValuesFail) {
    TestWorld world;
    // The reader gets the buffer itself, so it can check both the failure and that its output was
    // left empty.
    const auto fails = [](Bytes bytes, auto read) {
        NetPacketHeader header;
        NetPacketInBuffer buffer(&header, bytes.data(), static_cast<int>(bytes.size()));
        read(buffer);
        return buffer.HasFailed();
    };
    // Read as a count, the first four bytes promise over four billion entries while four bytes
    // follow. The reader has to refuse the count and not make room for it.
    const Bytes manyItems = {0xFF, 0xFF, 0xFF, 0xFF, 1, 2, 3, 4};  // a count, or the id of no region
    const Bytes longText = {0xFF, 0xFF, 0xFF, 0xFF, 0x7F, 'a'};
    EXPECT_TRUE(fails(longText, [](auto& buffer) {
        std::string text;
        buffer.Remove(text);
        EXPECT_EQ(text, "");
    }));
    EXPECT_TRUE(fails(longText, [](auto& buffer) {
        std::wstring text;
        buffer.Remove(text);
        EXPECT_EQ(text, L"");
    }));
    EXPECT_TRUE(fails(manyItems, [](auto& buffer) {
        std::vector<unsigned> ids;
        buffer.RemoveIdList(ids);
        EXPECT_TRUE(ids.empty());
    }));
    EXPECT_TRUE(fails(manyItems, [](auto& buffer) {
        std::vector<WorldCoords> way;
        buffer.RemoveWorldCoordsList(way);
        EXPECT_TRUE(way.empty());
    }));

    // Bytes 0 to 3 hold the region's id, and x, y and z follow with four bytes each.
    Bytes place(16, 0);
    place[0] = 99;  // a region that this world doesn't have
    const auto readPlace = [](auto& buffer) {
        WorldVec3 position;
        buffer.Remove(&position);
        EXPECT_EQ(position, WorldVec3());
    };
    EXPECT_TRUE(fails(place, readPlace));
    // Only the lowest byte of the id is written, so this needs a region whose id is below 256. The
    // good place shows that the failure before came from the region alone.
    place[0] = static_cast<unsigned char>(world.GetRegion().GetId());
    EXPECT_FALSE(fails(place, [](auto& buffer) {
        WorldVec3 position;
        buffer.Remove(&position);
    }));
    // Bytes 4 to 7 are now 00 00 C0 7F, which is 0x7FC00000 with the lowest byte first, a quiet
    // NaN.
    place[6] = 0xC0, place[7] = 0x7F;  // x is not a number
    EXPECT_TRUE(fails(place, readPlace));
}

TEST(Packet, ReceivedNamesMakeNoNewOnes) {
    NetPacket packet(PACKET_TYPE{200});
    NetPacketOutBuffer out(&packet);
    out.Add(std::string("a name that nobody uses"));
    out.Done();
    NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(packet.GetOutBufferSize()));
    // The name starts out filled, so finding it empty proves that reading replaced it.
    Name name("Hit");
    in.Remove(&name);
    EXPECT_TRUE(name.IsEmpty());
    EXPECT_TRUE(Name::Find("a name that nobody uses").IsEmpty());
}

}  // namespace
}  // namespace GAME
