/*
 * Sends each listed kind of action on a round trip: the action makes its packet, the packet
 * becomes bytes, and the bytes become a second packet that must encode and describe itself like
 * the first. Each table row pairs an action with its packet number, its decoder and a piece of the
 * expected description. Damaged input is checked as well, by cutting the bytes short and by
 * falsifying a count, and has to be refused.
 */
#include <functional>
#include <memory>

#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/network/packets/CharacterActionPackets.h"
#include "tests/character/ActingFixture.h"
#include "tests/network/PacketBytes.h"

namespace GAME {
namespace {

template <class Packet>
std::unique_ptr<NetPacket> Receive(Bytes bytes) {
    auto packet = std::make_unique<Packet>();
    // Null stands for refused bytes. Returning the base type gives each instance the same
    // signature, so that the table can hold them as function pointers.
    return Decode(*packet, std::move(bytes)) ? std::move(packet) : nullptr;
}

TEST_F(ActingFixture, EveryActionArrivesAsItWasOrdered) {
    const unsigned id = Spawn().GetObjectId();
    const WorldVec3 a = m_world.At(1, 2), b = m_world.At(3, 4);
    // The move is given animation type 256 + 5 = 261 but described as 5: only the lowest byte of
    // the type gets into the packet.
    const struct {
        // The loop takes ownership, so each row can be run only once.
        CharacterActionBase* action;
        unsigned type;
        std::unique_ptr<NetPacket> (*decode)(Bytes);
        const char* description;  // behind the character
    } kCases[] = {
        {new IdleAction(id), 102, Receive<IdleActionPacket>, ""},
        {new LongIdleAction(id), 103, Receive<LongIdleActionPacket>, ""},
        {new MoveToAction(id, a, b, 5, 6, 1.5f, AnimationSet_Type{256 + 5}), 104, Receive<MoveToPacket>,
         "Skill Number: 6; Speed: 1.5; Anim Type: 5"},
        {new WalkAction(id, a, b, 5), 105, Receive<WalkPacket>, "Target ID: 5; "},
        {new PickUpAction(id, 7), 106, Receive<PickUpItemPacket>, "Item ID: 7"},
        {new UseAction(id, 7), 107, Receive<UseItemPacket>, "Item ID: 7"},
        {new AttackAction(id, 8, a, 9, 10, {}), 108, Receive<AttackPacket>, "Skill Number: 9; Seed: 10"},
        {new TakeStunAction(id), 109, Receive<TakeStunPacket>, ""},
        {new TakeKnockdownAction(id), 110, Receive<TakeKnockdownPacket>, ""},
        {new TakeHitAction(id), 111, Receive<TakeHitPacket>, ""},
        {new TakeSleepAction(id), 112, Receive<TakeSleepPacket>, ""},
        {new ImmobilizeAction(id), 113, Receive<ImmobilizePacket>, ""},
        {new TakeTrapAction(id), 114, Receive<TakeTrapPacket>, ""},
        {new DieAction(id, {70, 71}, true), 115, Receive<DiePacket>,
         "Death Handler Id: 70; Death Handler Id: 71; Overkill: true"},
        {new ChatAction(id, 8), 116, Receive<ChatActionPacket>, "Target ID: 8"},
        {new LookAtAction(id, 8), 117, Receive<LookAtActionPacket>, "Target ID: 8"},
        {new PlayAnimationAction(id, AnimationSet_Type::Emote, "Wave", 2, true, 3), 118,
         Receive<PlayAnimationActionPacket>, "Animation Type: 35; Speed Modifier: 2; Loop: true; Iteration: 3"},
        {new EngageNpcAction(id, 8, true, true), 119, Receive<EngageNpcPacket>, "Target ID: 8"},
        {new SpawnAction(id), 120, Receive<SpawnActionPacket>, ""},
        {new RespawnAction(id, WorldCoords(a)), 121, Receive<RespawnPacket>, "RespawnCoords: "},
    };
    for (const auto& [newAction, type, decode, description] : kCases) {
        const std::unique_ptr<CharacterActionBase> action(newAction);
        EXPECT_TRUE(action->SupportsNetwork());
        // Given to every action, also to those that don't send it, so that the check at the end of
        // the loop can tell the two kinds apart.
        action->SetPreMoveData(b, 11, 12, 1);
        const std::unique_ptr<NetPacket> sent(action->GetNetPacket());
        EXPECT_EQ(sent->GetHeader()->type, type);
        EXPECT_THAT(sent->GetPacketDescription(true), testing::HasSubstr(description));
        EXPECT_EQ(static_cast<CharacterActionPacket&>(*sent).GetRegisteredId(0), id);

        const Bytes bytes = Encode(*sent);
        const std::unique_ptr<NetPacket> received = decode(bytes);
        // Has to end the test, because the lines below dereference the packet.
        ASSERT_TRUE(received) << action->ToString();
        // Comparing the bytes again covers each field that travels, without naming them type by
        // type.
        EXPECT_EQ(Encode(*received), bytes) << action->ToString();
        EXPECT_EQ(received->GetPacketDescription(false), sent->GetPacketDescription(false));
        // Tries every shorter beginning, from no bytes at all up to one less than the whole, so a
        // decoder that reads past the end at any field is noticed.
        for (size_t size = 0; size < bytes.size(); ++size)
            EXPECT_FALSE(decode({bytes.begin(), bytes.begin() + static_cast<long>(size)})) << action->ToString();

        // Types 109 to 114, from the stun to the trap, are things done to the character and carry
        // no data about a move before them. Death, 115, does carry it.
        const bool hasPreMove = type < 109 || type > 114;
        EXPECT_EQ(static_cast<CharacterActionPacket&>(*received).m_hasPreMove, hasPreMove) << action->ToString();
    }
}

TEST_F(ActingFixture, ADeathThatAnnouncesTooManyIdsIsRefused) {
    DiePacket packet;
    packet.m_handlerIds = {70, 71};
    Bytes bytes = Encode(packet);
    // Counted from the end: one last byte, two ids of four bytes and the count's own four, so it
    // starts 13 bytes before the end. The assertion guards this sum against a change of layout.
    const size_t count = bytes.size() - 1 - 2 * 4 - 4;
    ASSERT_EQ(bytes[count], 2);
    // Three ids are announced but only two are there; for the third, one byte is left of the four
    // it needs.
    bytes[count] = 3;
    EXPECT_FALSE(Receive<DiePacket>(bytes));
    // The highest byte of the count, which becomes 0xFF000003: huge if unsigned and negative if
    // signed. Either way it must be refused before anything is read or allocated by it.
    bytes[count + 3] = 0xFF;
    EXPECT_FALSE(Receive<DiePacket>(bytes));
}

}  // namespace
}  // namespace GAME
