/*
 * These tests drive the ConnectionManager of a running TestWorld with a one-number packet and
 * check which packets and actor commands take effect. Rules built per test are registered first,
 * then packets go in through the send calls or, as if from a remote host, through HandleMessage.
 * Whatever gets through ends in Apply, which appends number and sender to one shared list that the
 * fixture empties before each test. Commands take another path: they are enqueued on an actor and
 * run as frames pass.
 */
#include <gtest/gtest.h>

#include "engine/core/Engine.h"
#include "engine/network/ActorConfigCommand.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetworkSession.h"
#include "engine/network/PacketFields.h"
#include "engine/world/Actor.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

class NumberPacket : public FieldPacket<NumberPacket> {
public:
    explicit NumberPacket(unsigned type, unsigned number = 0) : FieldPacket(PACKET_TYPE{type}), m_number(number) {}

    // The single field is the entire body: four bytes, low byte first, so the number 2 arrives as
    // 2, 0, 0, 0.
    template <class Visitor>
    void Fields(Visitor& v) {
        v("Number: ", m_number);
    }

    unsigned m_number;
};

struct Applied {
    unsigned number;
    int sender;
    bool operator==(const Applied&) const = default;
};
// Order matters here: tests compare the list as a whole, so it also shows which application
// finished first.
std::vector<Applied> s_applied;

void Apply(NetPacket& packet, int sender) {
    s_applied.push_back({static_cast<NumberPacket&>(packet).m_number, sender});
}

// The type is a template parameter so that the create lambda can use it without a capture and
// still convert to a plain function pointer. With fromClient left null, a packet of this type
// coming from a client is dropped.
template <unsigned type>
PacketRule Rule(PacketRoute route) {
    return {.type = PACKET_TYPE{type},
            .name = "NumberPacket",
            .create = []() -> NetPacket* { return new NumberPacket(type); },
            .route = route,
            .fromClient = nullptr,
            .target = [](const NetPacket& packet) { return static_cast<const NumberPacket&>(packet).m_number; },
            .apply = Apply};
}

struct Connections : testing::Test {
    Connections() { s_applied.clear(); }

    TestWorld world;
    // Declared after world, so the manager is looked up only once the TestWorld has been
    // constructed.
    ConnectionManager& connection = *gEngine->GetNetworkConnectionManager();
};

TEST_F(Connections, SinglePlayerAppliesWhatAServerWouldApply) {
    const PacketRule rules[] = {
        Rule<200>(PacketRoute::Authority), Rule<201>(PacketRoute::Everyone),  Rule<202>(PacketRoute::Controller),
        Rule<203>(PacketRoute::Others),    Rule<204>(PacketRoute::OtherSide),
    };
    RegisterPackets(rules);
    for (unsigned type = 200; type <= 204; ++type) {
        // Number equals type, so each entry in the list names the rule it came through.
        NumberPacket packet(type, type);
        connection.Send(&packet);
        connection.SendToClients(&packet);
        connection.SendToHost(&packet, 5);  // nobody there
    }
    // Three calls per type leave at most one entry: 200, 201 and 202 apply once, while Others and
    // OtherSide have no recipient in single player.
    EXPECT_EQ(s_applied, (std::vector<Applied>{{200, 0}, {201, 0}, {202, 0}}));

    // Addressing the local host directly applies even an OtherSide packet; 7 sets this entry apart
    // from those of the loop.
    NumberPacket direct(204, 7);
    connection.SendToHost(&direct, connection.GetLocalHostID());
    EXPECT_EQ(s_applied.back(), (Applied{7, 0}));
}

TEST_F(Connections, APacketMayBeReusedWhileItIsApplied) {
    // Static, so the captureless apply lambda can reach it.
    static NumberPacket s_packet(200);
    PacketRule rule = Rule<200>(PacketRoute::Authority);
    rule.apply = [](NetPacket& packet, int sender) {
        // The handler changes the sent object and sends it again before recording its own packet.
        // Sends of 0, 1 and 2 nest, and the innermost records first, giving 2, 1, 0. If the
        // handler were given s_packet itself, all three entries would read 3.
        s_packet.m_number += 1;
        if (s_packet.m_number < 3) gEngine->GetNetworkConnectionManager()->Send(&s_packet);
        Apply(packet, sender);
    };
    RegisterPackets({&rule, 1});
    connection.Send(&s_packet);
    EXPECT_EQ(s_applied, (std::vector<Applied>{{2, 0}, {1, 0}, {0, 0}}));
}

TEST_F(Connections, WhatAClientMayNotSayIsDropped) {
    PacketRule checked = Rule<200>(PacketRoute::Authority);
    // A client may only name itself: host 2 passes with number 2 and fails with 3.
    checked.fromClient = [](const NetPacket& packet, int host) {
        return static_cast<const NumberPacket&>(packet).m_number == static_cast<unsigned>(host);
    };
    const PacketRule rules[] = {checked, Rule<201>(PacketRoute::Authority)};
    RegisterPackets(rules);

    struct Case {
        const char* what;
        unsigned type;
        std::vector<unsigned char> body;
        bool isApplied;
    };
    const Case cases[] = {
        {"for itself", 200, {2, 0, 0, 0}, true},
        {"for another", 200, {3, 0, 0, 0}, false},
        {"too short", 200, {2, 0, 0}, false},
        {"too long", 200, {2, 0, 0, 0, 0}, false},
        {"the server's alone", 201, {2, 0, 0, 0}, false},
        {"of no known type", 199, {2, 0, 0, 0}, false},
        {"of an impossible type", 0xFFFFFFFF, {}, false},
    };
    for (Case test : cases) {
        s_applied.clear();
        world.ClearLogs();
        // Host 2 is the sender in every case. A body one byte short or long must be refused, as
        // must a type without a rule.
        connection.HandleMessage(2, PACKET_TYPE{test.type}, test.body.data(), static_cast<int>(test.body.size()));
        EXPECT_EQ(s_applied.size(), test.isApplied ? 1u : 0u) << test.what;
        EXPECT_EQ(world.HasLogged("Dropped"), !test.isApplied) << test.what;
    }
    world.ClearLogs();
}

struct CountingCommand : ActorConfigCommand {
    CountingCommand(unsigned actorId, int& count) : ActorConfigCommand(actorId), m_count(count) {}
    void Execute() override { ++m_count; }
    // With no other host connected, running a command must not even ask for its packet.
    NetPacket* GetNetPacket() override {
        ADD_FAILURE() << "nobody would get it";
        return nullptr;
    }
    int& m_count;
};

struct RefusingSession : NetworkSession {
    bool AllowCommand(ActorConfigCommand&) override { return false; }
    void Welcomed(const std::string&) override {}
    void HostEntered(int) override {}
    void FirstEntitiesSent(int) override {}
    void RefreshEntity(Entity&, NetPacketInBuffer&) override {}
    void ViewChanged(const std::vector<unsigned>&) override {}
    void EntitiesAnswered(const std::vector<unsigned>&, const std::vector<unsigned>&) override {}
    void HostLost(int) override {}
    void ServerLost(const std::string&) override {}
};

TEST_F(Connections, CommandsRunOnceUnlessTheGameRefusesThem) {
    world.Record("post", {{"Class", "Actor"}});
    Actor& post = world.Spawn<Actor>("post");
    int count = 0;
    post.Enqueue(new CountingCommand(post.GetObjectId(), count));
    EXPECT_EQ(count, 0) << "never inside the call";
    // Two frames, one run: the second frame would expose a command that stayed queued.
    world.Frames(2);
    EXPECT_EQ(count, 1);

    RefusingSession session;
    connection.SetSession(&session);
    post.Enqueue(new CountingCommand(post.GetObjectId(), count));
    world.Frame();
    EXPECT_EQ(count, 1);
    // The session is a local that dies before the fixture's world, so the manager must let go of
    // the pointer first.
    connection.SetSession(nullptr);
}

}  // namespace
}  // namespace GAME
