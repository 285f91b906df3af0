/*
 * Sends each kind of character action through its network packet and back. An action makes a
 * packet, Encode turns that into bytes, and Decode builds a packet of the expected class from them
 * or returns null. Comparing the bytes of a second encoding covers the fields without naming them
 * one by one. The last test alters the bytes by hand to announce more ids than follow.
 */
#include <functional>
#include <memory>

#include "game/character/AnimationSet.h"
#include "game/network/packets/CharacterActionPackets.h"
#include "game/player/actions/CharacterActions.h"
#include "tests/player/ActingFixture.h"

namespace GAME {
namespace {

using Bytes = std::vector<unsigned char>;

// PrepareOutBuffer has to run first, as it fills the buffer and sets the size read here. The
// result is a copy that doesn't depend on the packet's buffer.
Bytes Encode(NetPacket& packet) {
    packet.PrepareOutBuffer();
    return {packet.GetOutBuffer(), packet.GetOutBuffer() + packet.GetOutBufferSize()};
}

// Returns null not just when reading failed but also when bytes are left over, so a packet that
// reads too little is caught as well.
template <class Packet>
std::unique_ptr<NetPacket> Decode(Bytes bytes) {
    auto packet = std::make_unique<Packet>();
    packet->CopyInbound(bytes.data(), static_cast<int>(bytes.size()));
    const NetPacketHeader& header = *packet->GetHeader();
    return header.failed || header.unread > 0 ? nullptr : std::move(packet);
}

TEST_F(ActingFixture, EveryActionArrivesAsItWasOrdered) {
    const unsigned id = Spawn().GetObjectId();
    const WorldVec3 a = m_world.At(1, 2), b = m_world.At(3, 4);
    const struct {
        CharacterActionBase* action;
        unsigned type;
        std::unique_ptr<NetPacket> (*decode)(Bytes);
        const char* description;  // behind the character
    } kCases[] = {
        {new IdleAction(id), 102, Decode<IdleActionPacket>, ""},
        {new LongIdleAction(id), 103, Decode<LongIdleActionPacket>, ""},
        {new MoveToAction(id, a, b, 5, 6, 1.5f, AnimationSet_Type{256 + 5}), 104, Decode<MoveToPacket>,
         "Skill Number: 6; Speed: 1.5; Anim Type: 5"},
        {new WalkAction(id, a, b, 5), 105, Decode<WalkPacket>, "Target ID: 5; "},
        {new PickUpAction(id, 7), 106, Decode<PickUpItemPacket>, "Item ID: 7"},
        {new UseAction(id, 7), 107, Decode<UseItemPacket>, "Item ID: 7"},
        {new AttackAction(id, 8, a, 9, 10, {}), 108, Decode<AttackPacket>, "Skill Number: 9; Seed: 10"},
        {new TakeStunAction(id), 109, Decode<TakeStunPacket>, ""},
        {new TakeKnockdownAction(id), 110, Decode<TakeKnockdownPacket>, ""},
        {new TakeHitAction(id), 111, Decode<TakeHitPacket>, ""},
        {new TakeSleepAction(id), 112, Decode<TakeSleepPacket>, ""},
        {new ImmobilizeAction(id), 113, Decode<ImmobilizePacket>, ""},
        {new TakeTrapAction(id), 114, Decode<TakeTrapPacket>, ""},
        {new DieAction(id, {70, 71}, true), 115, Decode<DiePacket>,
         "Death Handler Id: 70; Death Handler Id: 71; Overkill: true"},
        {new ChatAction(id, 8), 116, Decode<ChatActionPacket>, "Target ID: 8"},
        {new LookAtAction(id, 8), 117, Decode<LookAtActionPacket>, "Target ID: 8"},
        {new PlayAnimationAction(id, AnimationSet_Type::Emote, "Wave", 2, true, 3), 118,
         Decode<PlayAnimationActionPacket>, "Animation Type: 35; Speed Modifier: 2; Loop: true; Iteration: 3"},
        {new EngageNpcAction(id, 8, true, true), 119, Decode<EngageNpcPacket>, "Target ID: 8"},
        {new SpawnAction(id), 120, Decode<SpawnActionPacket>, ""},
        {new RespawnAction(id, WorldCoords(a)), 121, Decode<RespawnPacket>, "RespawnCoords: "},
    };
    // The table holds raw pointers; each turn takes ownership of its action. An empty description
    // matches any text, so those rows check nothing there. The animation type 256 + 5 is expected
    // back as 5, its lowest byte.
    for (const auto& [newAction, type, decode, description] : kCases) {
        const std::unique_ptr<CharacterActionBase> action(newAction);
        EXPECT_TRUE(action->SupportsNetwork());
        action->SetPreMoveData(b, 11, 12, 1);
        const std::unique_ptr<NetPacket> sent(action->GetNetPacket());
        EXPECT_EQ(sent->GetHeader()->type, type);
        EXPECT_THAT(sent->GetPacketDescription(true), testing::HasSubstr(description));
        EXPECT_EQ(static_cast<CharacterActionPacket&>(*sent).GetRegisteredId(0), id);

        const Bytes bytes = Encode(*sent);
        const std::unique_ptr<NetPacket> received = decode(bytes);
        ASSERT_TRUE(received) << action->ToString();
        EXPECT_EQ(Encode(*received), bytes) << action->ToString();
        EXPECT_EQ(received->GetPacketDescription(false), sent->GetPacketDescription(false));
        // Cuts the packet at every length from zero to one byte short; none of these may decode.
        for (size_t size = 0; size < bytes.size(); ++size)
            EXPECT_FALSE(decode({bytes.begin(), bytes.begin() + static_cast<long>(size)})) << action->ToString();

        // Every action was given pre-move data, but types 109 to 114, from the stun to the trap,
        // arrive without it.
        const bool hasPreMove = type < 109 || type > 114;
        EXPECT_EQ(static_cast<CharacterActionPacket&>(*received).m_hasPreMove, hasPreMove) << action->ToString();
    }
}

TEST_F(ActingFixture, ADeathThatAnnouncesTooManyIdsIsRefused) {
    DiePacket packet;
    packet.m_handlerIds = {70, 71};
    Bytes bytes = Encode(packet);
    // Counted from the end: one last byte, two ids of four bytes and the four bytes of the count,
    // whose lowest byte comes first. The assertion below guards this arithmetic against a change
    // of layout.
    const size_t count = bytes.size() - 1 - 2 * 4 - 4;
    ASSERT_EQ(bytes[count], 2);
    bytes[count] = 3;
    EXPECT_FALSE(Decode<DiePacket>(bytes));
    // Sets the highest byte of the count, making it 0xFF000003, far more ids than the packet could
    // hold.
    bytes[count + 3] = 0xFF;
    EXPECT_FALSE(Decode<DiePacket>(bytes));
}

}  // namespace
}  // namespace GAME
