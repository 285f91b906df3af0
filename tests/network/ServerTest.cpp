// A running server, and clients that send whatever they like.
#include <gmock/gmock.h>

#include <cstring>
#include <deque>
#include <functional>
#include <limits>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/data/TriggerToken.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/EntityReplicator.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/Region.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerAI.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/DialogManager.h"
#include "game/core/GameActivity.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/GameSession.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/commands/SkillCommands.h"
#include "game/network/packets/CreationPackets.h"
#include "game/network/packets/InspectionPackets.h"
#include "game/network/packets/MarketPackets.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/PlayerPackets.h"
#include "game/network/packets/QuestPackets.h"
#include "game/network/packets/TradePackets.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/network/Machines.h"
#include "tests/network/MarchesGame.h"
#include "tests/network/RawPeer.h"

namespace GAME {
namespace {

using testing::AnyOf;
using testing::Each;
using testing::Field;
using testing::HasSubstr;
using testing::Optional;

// Holds one running server with a player of its own, and the raw clients that a test calls up. A
// test moves both sides by hand: peers send, frames of the server take the messages in, and Read()
// collects the answers. The peers are declared after the machine, so they are destroyed before it.
class ServerTest : public testing::Test {
protected:
    // The default dummy stands in region 2, while a client that has entered has region 1. So the
    // dummy isn't offered to a client until that client sends a view with region 2. Derived
    // fixtures pass their own game here.
    explicit ServerTest(const NetworkGame& game = {.placements = Place("dummy", 2, 5, 5)}) : m_server(game, 1) {
        m_server.Serve();
    }

    // A deque leaves references to its elements valid when it grows at the end, so a test may keep
    // the result while it calls further peers. A vector would break that.
    RawPeer& Call() { return m_peers.emplace_back(RawPeer::kClient); }
    RawPeer& Join() {
        RawPeer& peer = Call();
        peer.Join(m_server);
        return peer;
    }
    // Fills the packet through its tuple of arguments. The values must match that tuple in number
    // and order, and each must be assignable to its element, which is why callers write 0u or
    // std::string(...) in full.
    template <class Packet, class... Values>
    static void Say(RawPeer& peer, const Values&... values) {
        Packet packet;
        packet.Arguments() = std::tie(values...);
        peer.Send(packet);
    }
    // For commands and actions that make their own packet. The caller owns what GetNetPacket()
    // returns, hence the unique_ptr.
    static void Say(RawPeer& peer, auto&& commandOrAction) {
        const std::unique_ptr<NetPacket> packet(commandOrAction.GetNetPacket());
        peer.Send(*packet);
    }
    // In the same moment, but no more at once than a connection holds.
    void SendMany(int number, const std::function<void()>& send) {
        // Sending 250 runs a frame after 100, 200 and 250. These frames last 0 ms, so an allowance
        // that refills with time gains nothing in between. With a number of 0 nothing is sent and
        // no frame runs.
        for (int i = 1; i <= number; ++i) {
            send();
            if (i % 100 == 0 || i == number) m_server.Frame(0);
        }
    }
    // Includes the server's own player: one guest makes 2.
    static size_t CountPlayers() { return gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame().size(); }

    // Must exist before the first RawPeer, which attaches itself to the engine's connection
    // manager.
    Machine m_server;
    std::deque<RawPeer> m_peers;
};

// Each case calls a new peer, brings it to its stage and lets it misbehave. Afterwards the reason
// must be logged once, the host must be gone with every object it brought, and another guest must
// still be playing.
TEST_F(ServerTest, BadInputEndsThatOneConnection) {
    using Raw = std::vector<unsigned char>;
    // How far the peer gets first: merely connected, given a host id by the welcome, or in the
    // game with a player and region 1.
    enum Stage { kCalling, kWelcomed, kPlaying };
    struct Case {
        // A part of the line that the server is expected to log. It also names the case in a
        // failure.
        const char* reason;
        Stage stage;
        std::function<void(RawPeer&)> misbehave;
    };
    const auto bytes = [](Raw raw) { return [raw](RawPeer& peer) { peer.SendBytes(raw); }; };
    // Mutable, because Send() takes a packet that isn't const. Each call of peer.Send works on the
    // lambda's own copy.
    const auto packet = [](auto sent) { return [sent](RawPeer& peer) mutable { peer.Send(sent); }; };
    // Host 0 stands for the peer's own id. The host fills the top four bits of an object id, so
    // host 2 gives 0x20005000, and host 1 gives 0x10005000, an id of the server's.
    const auto brings = [](const char* record, unsigned host, std::function<void(PackedEntity&)> spoil = {}) {
        return [=](RawPeer& peer) {
            PackedEntity entity(record, (host ? host : static_cast<unsigned>(peer.host)) << 28 | 0x5000);
            if (spoil) spoil(entity);
            peer.Send(entity.GetMessage());
        };
    };
    // Makes the packet of another entity claim to be a player's, in its type and in the kind
    // inside its object data. That data begins with four bytes of id and one of length, so after a
    // record of 5 characters the kind is at index 4 + 1 + 5 = 10.
    const auto asPlayer = [](PackedEntity& entity) {
        entity.type = SpawnPlayerPacket().GetHeader()->type;
        entity.body.resize(entity.body.size() + 8);
        entity.object[4 + 1 + entity.object[4]] = ObjectContainerPacket::kPlayer;  // behind id and record
    };
    HelloPacket otherVersion;
    ++otherVersion.m_protocol;
    // Raw messages start with their length in four bytes, lowest first: 1, 0, 16, 0 is 16 * 65536
    // + 1 = 1048577. Before the hello a far smaller limit holds, which 65 already exceeds.
    const Case cases[] = {
        {"another version", kCalling, packet(otherVersion)},
        {"begins with a hello", kCalling, packet(GiveGoldPacket())},
        {"65 bytes is too large", kCalling, bytes({65, 0, 0, 0})},
        {"No hello came", kCalling, [this](RawPeer&) { m_server.Frame(), m_server.Frame(31'000); }},
        {"1048577 bytes is too large", kPlaying, bytes({1, 0, 16, 0})},
        {"middle of a message", kPlaying, bytes({3, 0, 0, 0, 162, 0, 8})},
        {"middle of a message", kPlaying, bytes({11, 0, 0, 0, 162, 0, 255, 255, 255, 255, 2, 0, 0, 0, 7})},
        {"never finished", kPlaying,
         [this](RawPeer& peer) {
             // Announces 9 bytes and sends one. The first frame takes that in, and the long one
             // lets the time for the rest run out.
             peer.SendBytes(Raw{9, 0, 0, 0, 1}), m_server.Frame(), m_server.Frame(31'000);
         }},
        {"No player came", kWelcomed, [this](RawPeer&) { m_server.Frame(), m_server.Frame(181'000); }},
        {"connection was lost", kPlaying,
         [](RawPeer& peer) {
             // Hangs up within a message. What counts then is the lost connection, and the
             // unfinished message adds no second line with that reason.
             peer.SendBytes(Raw{9, 0, 0, 0, 1}), peer.HangUp();
         }},
        {"has one player", kPlaying, brings("hero", 0)},
        {"no player of its own", kWelcomed, brings("dummy", 0)},
        {"no player of its own", kWelcomed, brings("dummy", 0, asPlayer)},
        {"no player of its own", kWelcomed, brings("hero", 1)},
        {"can't be made here", kWelcomed, brings("hero", 0, [](PackedEntity& entity) { entity.object.pop_back(); })},
        {"can't be made here", kWelcomed, brings("hero", 0, [](PackedEntity& entity) { entity.object.push_back(0); })},
    };
    // Stays through all the cases. Together with the server's player it makes the 2 that are
    // counted after each.
    RawPeer& honest = Join();
    for (const Case& test : cases) {
        SCOPED_TRACE(test.reason);
        // Taken before the peer calls, so the player and all else that comes with it must have
        // gone again for the numbers to agree.
        const unsigned numObjects = ObjectManager::GetNumObjects();
        RawPeer& peer = Call();
        if (test.stage == kWelcomed) peer.SayHello(m_server);
        if (test.stage == kPlaying) peer.Join(m_server);
        // Drops what was logged while the peer joined, so that the line counted below comes from
        // the misbehaviour.
        m_server.ClearLogs();
        test.misbehave(peer);
        // One frame isn't enough: a player whose host has been cut off is cleared away in the
        // frame after.
        m_server.Frames(3);
        EXPECT_EQ(m_server.CountLogged(test.reason), 1);
        if (test.stage == kCalling) {
            EXPECT_THAT(m_server.GetLog(), Each(Field(&TestWorld::LogLine::level, AnyOf(kLogInfo, kLogDetail))))
                << "no fault of this game";
        }
        // The host stays 0 for a peer that never got a welcome, and then there is no id to ask
        // about.
        EXPECT_TRUE(peer.host == 0 || !GetConnections().IsHostConnected(peer.host));
        EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);
        EXPECT_EQ(CountPlayers(), 2u);
    }
    Say<GiveGoldPacket>(honest, honest.playerId, 5);
    m_server.Frame();
    // A player starts with 500, so 505 shows that the gift of 5 arrived and that the honest guest
    // is still heard.
    EXPECT_EQ(m_server.PlayerOfHost(honest.host).GetCurrentMoney(), 505u);
}

// The server's chat goes to both guests, but one of them never reads. What waits for it grows to
// as much as 200 * 50,000 characters, until the server gives it up. The one that reads gets all
// 200 messages.
TEST_F(ServerTest, AClientThatNeverReadsIsCutOff) {
    RawPeer &deaf = Join(), &honest = Join();
    const std::wstring speech(50'000, L'a');
    for (int i = 0; i < 200; ++i) {
        gGameEngine->GetNetworkInterface()->HandleChatMessage(L"", speech, 0, {}, 0, nullptr);
        m_server.Frame();
        honest.Read();
    }
    EXPECT_EQ(m_server.CountLogged("doesn't read"), 1);
    EXPECT_FALSE(GetConnections().IsHostConnected(deaf.host));
    EXPECT_EQ(honest.Count(kChatPacket), 200);
    // The remaining guest is also told, once, that the other has left.
    EXPECT_EQ(honest.Count(kHostLeftPacket), 1);
}

TEST_F(ServerTest, AClientIsNeitherHeardNorSentAnythingBeforeItsPlayerEnters) {
    RawPeer& peer = Call();
    peer.SayHello(m_server);
    ChatPacket chat;
    peer.Send(chat);
    // Long enough for the chat to be handled and for updates to fall due, if either were going to
    // happen for a host without a player.
    m_server.Seconds(3);
    peer.Read();
    EXPECT_THAT(peer.types, testing::ElementsAre(kWelcomePacket));
    EXPECT_THAT(gGameEngine->GetChatLines(), testing::IsEmpty());
    peer.BringPlayer(m_server);
    // Index 0 is the welcome, so index 1 is the first message after it: the world comes before
    // anything else.
    EXPECT_EQ(peer.types.at(1), WorldInitPacket().GetHeader()->type);
}

TEST_F(ServerTest, ADisconnectedHostIsToldWhyAndIsMissedInTheNextFrame) {
    RawPeer& peer = Join();
    // Naming the server's own id must do nothing. The last check of this test, that the game is
    // still served, depends on it.
    GetConnections().DisconnectHost(GetConnections().GetLocalHostID(), "itself");
    GetConnections().DisconnectHost(peer.host, "Good night.");
    // Sent after the disconnection but before the next frame, so it is waiting when the server
    // reads again. The money must stay at 500.
    Say<GiveGoldPacket>(peer, peer.playerId, 5);
    // DisconnectHost() leaves the player in the list. It goes two frames later, after one in which
    // the goodbye is sent.
    EXPECT_EQ(CountPlayers(), 2u);
    m_server.Frame();
    peer.Read();
    EXPECT_EQ(peer.goodbye, "Good night.");
    EXPECT_EQ(m_server.PlayerOfHost(peer.host).GetCurrentMoney(), 500u) << "it isn't heard any more";
    m_server.Frame();
    EXPECT_EQ(CountPlayers(), 1u);
    EXPECT_TRUE(gEngine->IsNetworkServer());
}

TEST_F(ServerTest, TheLimitCountsThePlayerAtTheServer) {
    // Three guests and the server's player make four, which is the limit here. The next caller
    // gets a goodbye in place of a welcome.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Join().goodbye, std::nullopt);
    Call().SayHello(m_server);
    EXPECT_THAT(m_peers.back().goodbye, Optional(HasSubstr("full")));
}

// Host ids are handed out in turn, and a freed one waits until the others have been used. The
// gravestone outlives its maker, so it shows whether the next holder of the id could make an
// object with a number that is still taken.
TEST_F(ServerTest, AHostIdComesBackLastAndWithUnusedObjectNumbers) {
    RawPeer& first = Join();
    // An id from the first guest's own range, some way beyond its player's.
    const unsigned graveId = first.playerId + 1000;
    Say<CreateGravestonePacket>(first, gEngine->GetWorld()->GetPlayerSpawnPoint(0), first.playerId, graveId);
    m_server.Frame();
    for (int i = 0; i < 14; ++i) {
        m_peers.back().HangUp();
        m_server.Frame();
        Call().SayHello(m_server);
        // The first caller had 2. Then i = 0 gets 3, i = 12 gets 15, and i = 13 gets 2 again.
        EXPECT_EQ(m_peers.back().host, i < 13 ? 3 + i : 2);
    }
    ASSERT_NE(ObjectManager::GetObject(graveId), nullptr) << "it is still fading";
    // The new holder of host id 2 must start its numbers beyond those its predecessor used.
    // Otherwise its objects would meet the gravestone, which still exists.
    EXPECT_GT(2u << 28 | m_peers.back().firstObjectNumber, graveId);
}

TEST_F(ServerTest, HighObjectNumbersOfAGuestKeepNobodyOut) {
    // The frame lets the server notice the loss, after which the host id can be given out again.
    const auto hangUp = [this](RawPeer& peer) {
        peer.HangUp();
        m_server.Frame();
    };
    RawPeer& liar = Join();
    // 0x0FFFFFFF is the highest number that fits into the 28 bits below the host id. If the next
    // holder simply had to start behind the highest one seen, there would be none left for it.
    for (const unsigned number : {0x0FFFFFFFu, 4u, 0x1000u}) {
        Say<CreateItemPacket>(liar, 0u, gEngine->GetWorld()->GetPlayerSpawnPoint(0),
                              ItemReplicaInfo{.itemId = 2u << 28 | number, .baseName = "ring"});
        m_server.Frame();
        ASSERT_NE(ObjectManager::GetObject(2u << 28 | number), nullptr);
    }
    hangUp(liar);
    // Thirteen callers use up the ids 3 to 15, so that the next one gets 2, the liar's. The second
    // round shows that the id remains usable.
    for (int round = 0; round < 2; ++round) {
        for (int host = 3; host < 16; ++host) {
            Call().SayHello(m_server);
            hangUp(m_peers.back());
        }
        RawPeer& next = Join();
        EXPECT_EQ(next.host, 2);
        EXPECT_EQ(next.goodbye, std::nullopt);
        EXPECT_EQ(CountPlayers(), 2u);
        hangUp(next);
    }
}

TEST_F(ServerTest, EveryClientSeesWhatIsNewAlsoAfterTheClockHasWrapped) {
    // The clock is an int. 20 frames of 200 ms add 4000 to a value 1000 below the maximum, which
    // takes it into the negative numbers.
    SetGameTime(std::numeric_limits<int>::max() - 1000);
    for (int i = 0; i < 3; ++i) Join();
    m_server.Frames(20, 200);  // so long a frame that each client is due in each
    ASSERT_LT(GetGameTime(), 0);
    Monster& boar = m_server.Make<Monster>("boar");
    // Placed beside the server's player only now, after the wrap, so the clients can't have heard
    // of it before.
    gEngine->GetWorld()->AddEntity(&boar, m_server.GetPlayer().GetCoords(), /*preload=*/true);
    // Empties both what has arrived and the list of types, so that the counts below cover the next
    // six frames alone.
    for (RawPeer& peer : m_peers) peer.Read(), peer.types.clear();
    m_server.Frames(6, 200);
    for (RawPeer& peer : m_peers) {
        peer.Read();
        // Exactly one: a client that the wrapped clock held back would have 0, and one that is
        // offered the boar repeatedly would have more.
        EXPECT_EQ(peer.Count(kSpawnEntityPacket), 1);
    }
}

TEST_F(ServerTest, WhatIsForAPlayerWhoHasLeftReachesNobody) {
    // Only the second stays. It later sends a message to a player id that no longer belongs to
    // anyone.
    RawPeer &leaver = Join(), &other = Join();
    leaver.HangUp();
    m_server.Frame();
    gGameEngine->ClearUINotifications();
    // Tried both ways, passed on for another guest and sent by the server itself. Neither may end
    // up on the server's own screen for want of its addressee.
    Say<RemoteWMessagePacket>(other, leaver.playerId, true, std::wstring(L"for the leaver"));
    gGameEngine->DisplayWMessageRemote(leaver.playerId, true, L"for the leaver");
    // The counterpart that must arrive. It shows that the messages above failed because of their
    // addressee and not for another reason.
    Say<RemoteWMessagePacket>(other, gGameEngine->GetPlayerId(), true, std::wstring(L"for the host"));
    m_server.Frame();
    ASSERT_EQ(gGameEngine->GetUINotifications().size(), 1u);
    EXPECT_EQ(gGameEngine->GetUINotifications()[0].text, L"for the host");
}

// A guest may make objects under ids of its own host alone. Four kinds of messages that create one
// are tried with ids of the server, of a host that isn't there and of the sender.
TEST_F(ServerTest, NewObjectsHaveIdsOfTheirSender) {
    RawPeer& peer = Join();
    const WorldCoords place = gEngine->GetWorld()->GetPlayerSpawnPoint(0);
    TradeManager& trade = *gGameEngine->GetTradeManager();
    // Gives the offered item room, and the two calls below open the trade from both ends. What
    // then decides about the item is its id.
    trade.GetHisTradeState().GetInventorySack().SetDims(128, 128, /*searchVertical=*/false);
    trade.HandleInitiateTradeOutbound(peer.playerId, /*asInviter=*/true);
    Say<TradeInitiatePacket>(peer, peer.playerId, gGameEngine->GetPlayerId());
    // The sender's own host comes last, so the final round also shows that the refusals ended
    // neither its connection nor the trade.
    for (const unsigned host : {1u, 3u, 2u}) {
        const unsigned id = host << 28 | 0x5000;
        Say<CreateGravestonePacket>(peer, place, peer.playerId, id);
        Say<CreateItemTeleportPacket>(peer, place, peer.playerId, id + 1, std::string());
        Say<CreateItemPacket>(peer, peer.playerId, place, ItemReplicaInfo{.itemId = id + 2, .baseName = "pelt"});
        Say<TradeAddItemPacket>(peer, peer.playerId, gGameEngine->GetPlayerId(), Vec2(),
                                ItemReplicaInfo{.itemId = id + 3, .baseName = "pelt"});
        m_server.Frame();
        // Offsets 0 to 3 are the gravestone, the riftgate, the item on the ground and the item in
        // the trade. For host 2 they are 0x20005000 to 0x20005003.
        for (unsigned i = 0; i < 4; ++i) EXPECT_EQ(ObjectManager::GetObject(id + i) != nullptr, host == 2) << i;
    }
}

// Sends 300 rounds of messages that each leave something behind at the server, and checks that
// each of the lists stops at its limit.
TEST_F(ServerTest, NoListGrowsWithEachMessage) {
    RawPeer& peer = Join();
    const unsigned dummyId = m_server.Find<Monster>("dummy").GetObjectId();
    // Starts close to the limit: 4000 tokens and 300 more would be 4300, but 4096 are kept.
    Say<QuestCommandDeclareTokensPacket>(peer, peer.playerId, std::vector<TriggerToken>(4000));
    const unsigned firstActivity = 1;
    for (int i = 0; i < 300; ++i) {
        Say<SetPetBonusPacket>(peer, peer.playerId, std::string("hardypets"), 0u, 0.0f, 1u);
        Say<QuestCommandGiveTokenPacket>(peer, peer.playerId, std::to_string(i));
        StartServerRespawnPacket respawn;
        respawn.m_playerId = peer.playerId;
        peer.Send(respawn);
        AckEntityPacket acknowledgement;
        acknowledgement.m_entityIds = {dummyId};
        peer.Send(acknowledgement);
        for (int garbage = 0; garbage < 4; ++garbage) peer.Send({.type = PACKET_TYPE{250}});
        m_server.Frame(1);
    }
    // 300 rounds with 4 unknown messages are 1200, of which 1000 are logged.
    EXPECT_EQ(m_server.CountLogged("Dropped"), 1000);
    EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 256u);
    EXPECT_EQ(Singleton<Quest2Repository>::Get()->GetAllPlayerTokens().at(peer.playerId).size(), 4096u);
    EXPECT_NE(ActivityManager::Get()->GetActivity(firstActivity), nullptr);
    // The 300 requests to respawn lead to a single activity, as the second id was never given out.
    EXPECT_EQ(ActivityManager::Get()->GetActivity(firstActivity + 1), nullptr);
    // An acknowledgement of something that was never sent must not enter it among the objects the
    // guest has.
    EXPECT_FALSE(GetConnections().GetReplicator().HasObject(peer.host, dummyId)) << "it was never offered";
}

// Whatever logs it: the check of a message, or what the message sets off.
TEST_F(ServerTest, NobodyFillsTheLog) {
    // Four ways to make the server log something: an unknown type, a message that isn't a client's
    // to send, and two whose contents can't be carried out.
    const std::function<void(RawPeer&)> misdeeds[] = {
        [](RawPeer& peer) { peer.Send({.type = PACKET_TYPE{250}}); },
        [](RawPeer& peer) { peer.Send({.type = kWelcomePacket}); },
        [](RawPeer& peer) { Say(peer, PlaySoundConfigCmd(peer.playerId, 1000)); },
        [](RawPeer& peer) { Say<QuestCommandEventPacket>(peer, std::string("unheard-of")); },
    };
    for (const auto& commit : misdeeds) {
        // A new peer for each, so that none starts with lines already used up by the one before.
        RawPeer& peer = Join();
        m_server.ClearLogs();
        SendMany(1200, [&] { commit(peer); });
        // Of 1200 mistakes 1000 are logged, and one line says that no more will be: 1001.
        EXPECT_EQ(m_server.GetLog().size(), 1001u);
        EXPECT_EQ(m_server.CountLogged("Further ones aren't logged."), 1);
        peer.HangUp();
        m_server.Frame();
        EXPECT_TRUE(m_server.HasLogged("is gone")) << "what the server does itself";
    }
}

TEST_F(ServerTest, WhoComesBackInALoopFillsNoLogAndTakesNobodyElsesLines) {
    // One call from hello to hang-up, with the given number of mistakes. The frame at the end
    // frees the host id for a later caller.
    const auto visit = [this](int numMistakes) {
        RawPeer& peer = Call();
        peer.SayHello(m_server);
        SendMany(numMistakes, [&] { peer.Send({.type = PACKET_TYPE{250}}); });
        peer.HangUp();
        m_server.Frame();
    };
    m_server.ClearLogs();
    for (int i = 0; i < 14; ++i) visit(1100);
    // 14 visits with 1100 mistakes each would give 14,000 lines if every visit had the full 1000.
    // Coming back must not renew the allowance.
    EXPECT_LT(m_server.CountLogged("Dropped"), 6000);

    m_server.ClearLogs();
    RawPeer& honest = Join();
    // The 14 visits used the ids 2 to 15, so this guest gets the first of them again. It must not
    // inherit the spent allowance of whoever had that id.
    ASSERT_EQ(honest.host, 2) << "as the first of the liars";
    // Clears the log first, so the answer is about this one mistake.
    const auto isMistakeLogged = [&] {
        m_server.ClearLogs();
        honest.Send({.type = PACKET_TYPE{250}});
        m_server.Frame();
        return m_server.HasLogged("Dropped");
    };
    EXPECT_TRUE(isMistakeLogged());

    m_server.ClearLogs();
    // Few mistakes, but many visits. Arrivals and departures are logged too, and even one line for
    // each of the two would make 2000.
    for (int i = 0; i < 1000; ++i) visit(2);
    EXPECT_LT(m_server.GetLog().size(), 1200u) << "nor does who only comes and goes";
    EXPECT_TRUE(isMistakeLogged());
    // One frame of an hour. After it a visitor has the full 1000 lines again.
    m_server.Frame(3'600'000);
    m_server.ClearLogs();
    visit(1100);
    EXPECT_EQ(m_server.CountLogged("Dropped"), 1000) << "all is forgotten";
}

// Mana, cooldowns and pet limits hold on the guest's own machine alone.
class OrdersTest : public ServerTest {
protected:
    explicit OrdersTest(const NetworkGame& game = {}) : ServerTest(game) {}

    // Commands name a skill by its reference number. FindSkillId() gives an object id, which has
    // to be translated first.
    unsigned FindSkill(const char* skill) const {
        const SkillManager& skills = m_guest.GetSkillManager();
        return skills.GetSkillReferenceNumber(skills.FindSkillId(skill));
    }
    // Pets can be ordered by two different commands, and both must be charged to the same
    // allowance. The flag turns before it is read, so the first order has a gesture and four
    // orders are two of each.
    void OrderPets(int numTimes) {  // by turns with a gesture and without
        const unsigned id = m_guest.GetObjectId(), skill = FindSkill("summon");
        SendMany(numTimes, [&, hasGesture = false]() mutable {
            hasGesture = !hasGesture;
            if (hasGesture) {
                Say(m_peer, SkillTargetResultConfigCmd(id, skill, {}, {.origin = m_guest.GetCoords()}, 0));
            } else {
                Say(m_peer, ActivateSkillConfigCmd(id, skill, id, m_guest.GetCoords(), "End"));
            }
        });
    }
    // Orders one arrow with each command, all aimed at one point away from the guest.
    void OrderArrows(int number, const char* skill = "bolt") {
        SendMany(number, [&] {
            Say(m_peer, CreateProjectileConfigCmd(m_guest.GetObjectId(), FindSkill(skill), 0, 0, m_guest.GetCoords(), 0,
                                                  m_server.At(1, 60, 12), 0, 5, 0));
        });
    }

    // Base classes are constructed before members, so the server is already running when this peer
    // joins. m_guest needs the host id from here and must stay declared after it.
    RawPeer& m_peer = Join();
    // The server's copy of the guest, which is destroyed once the guest leaves. A test that uses
    // it must not hang up m_peer.
    const Player& m_guest = m_server.PlayerOfHost(m_peer.host);
};

TEST_F(OrdersTest, NobodyFillsTheWorldWithWhatHisSkillsMake) {
    // 500 orders within ten short rounds, of which 50 to 60 may succeed. The small margin covers
    // what the allowance regains while the frames pass.
    for (int frame = 0; frame < 10; ++frame, m_server.Frame()) OrderPets(50);
    EXPECT_GE(m_server.CountObjects("hound"), 50);
    EXPECT_LE(m_server.CountObjects("hound"), 60);
    OrderArrows(100);
    // The pets have used up what the arrows would need. After a second there is enough again for
    // 100 of them.
    EXPECT_LT(m_server.CountObjects("arrow"), 10) << "one allowance for all";
    m_server.Seconds(1);
    OrderArrows(100);
    EXPECT_GE(m_server.CountObjects("arrow"), 100);
}

// Only one of them lives. The corpses stay until there are too many.
TEST_F(OrdersTest, TheCorpsesOfPetsMakeRoomForEachOther) {
    constexpr int kMost = 1024;
    // The living pet comes first, so it is older than all the corpses and would be the first to go
    // if age alone decided.
    OrderPets(1);
    // The corpses are made directly and reported to the session as summoned, which leaves the
    // allowance for orders out of it.
    for (int i = 0; i < kMost + 100; ++i) {
        Monster& hound = m_server.Make<Monster>("hound");
        hound.SetLifeState(LifeState::Dead);
        hound.JoinMe(m_guest.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
        gGameEngine->GetSession()->NoteSummoned(hound.GetObjectId());
    }
    // 1 living and 1124 dead hounds have been made, besides the skill's own. With 1024 + 1 left,
    // 101 have gone.
    EXPECT_EQ(m_server.CountObjects("hound"), kMost + 1) << "the skill has one to describe";
    m_server.Frame();
    // The living pet must not be among those that made room.
    EXPECT_EQ(std::ranges::count_if(m_server.FindAll<Monster>("hound"), &Monster::IsAlive), 1);
}

TEST_F(OrdersTest, TheCorpsesOfLeaversPetsAreLimitedTogether) {
    constexpr int kMost = 1024;
    // Each visitor stays within the limit with 1024 corpses, but the two together leave 2048. The
    // limit must hold for the sum, or a guest could exceed it by coming back.
    for (int visit = 0; visit < 2; ++visit) {
        RawPeer& peer = Join();
        for (int i = 0; i < kMost; ++i) {
            Monster& hound = m_server.Make<Monster>("hound");
            hound.SetLifeState(LifeState::Dead);
            hound.JoinMe(peer.playerId, kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
            gGameEngine->GetSession()->NoteSummoned(hound.GetObjectId());
        }
        peer.HangUp();
        m_server.Frame();
    }
    EXPECT_LE(m_server.CountObjects("hound"), kMost + 1) << "the skill has one to describe";
}

class LargestOrdersTest : public OrdersTest {
protected:
    // Gives the skills large yields: 255 projectiles or drops at a time, up to 360 fragments, and
    // 8 pets from one order. This is what the allowance has to cover for a guest who merely plays.
    LargestOrdersTest()
        : OrdersTest(
              {.records = {
                   {"bolt",
                    {{"Class", "Skill_AttackProjectile"},
                     {"skillMaxLevel", 1},
                     {"skillProjectileNumber", 255},
                     {"skillProjectileName", "arrow"},
                     {"projectileFragmentsName", "arrow"},
                     {"projectileFragmentsLaunchNumberMax", 360}}},
                   {"summon",
                    {{"Class", "Skill_SpawnPet"},
                     {"skillMaxLevel", 1},
                     {"spawnObjects", "hound"},
                     {"petLimit", 8},
                     {"petBurstSpawn", 8}}},
                   {"guestskills",
                    {{"skillName1", "rain"}, {"skillLevel1", "1"}, {"skillName2", "wall"}, {"skillLevel2", "1"}}},
                   {"rain",
                    {{"Class", "Skill_AttackProjectileDrop"},
                     {"skillMaxLevel", 1},
                     {"numProjectiles", 255},
                     {"skillProjectileName", "arrow"}}},
                   {"wall", {{"Class", "Skill_DefensiveWall"}, {"skillMaxLevel", 1}}}}}) {}
};

// What a busy guest orders within some seconds arrives at once, because the line was disturbed.
TEST_F(LargestOrdersTest, AnHonestGuestGetsAllThatHisSkillsMake) {
    // Two volleys of 255, the wall, and four orders for 8 pets each, all without time passing.
    // Nothing may be dropped, so this bounds the allowance from below, as the tests of too many
    // orders bound it from above.
    m_server.ClearLogs();
    OrderArrows(255);
    OrderArrows(255, "rain");
    Say(m_peer, SpawnObjectConfigCmd(m_guest.GetObjectId(), FindSkill("wall"), 0, 0, m_guest.GetCoords(), 0, {},
                                     std::vector<unsigned>(72), 5));
    OrderPets(4);
    EXPECT_FALSE(m_server.HasLogged("Dropped"));
}

// What a player carries and drops is sent to whoever joins, and all that lies there is updated in every frame.
TEST_F(ServerTest, NobodyKeepsOthersOutWithItsThings) {
    RawPeer& peer = Join();
    const Player& liar = m_server.PlayerOfHost(peer.host);
    unsigned numBrought = 0;
    // Sends the same item twice: once as a gift into the guest's own inventory, and once to lie on
    // the ground.
    const auto bringAndDrop = [&](const ItemReplicaInfo& record) {
        // Spreads the drops over a grid of 25 by 25 places, 2 apart. With 27 brought so far, x is
        // 27 % 25 * 2 = 4 and z is 27 / 25 * 2 = 2.
        const auto x = static_cast<float>(numBrought % 25 * 2), z = static_cast<float>(numBrought / 25 % 25 * 2);
        AddInventoryItemConfigCmdPacket gift;
        gift.m_parent = peer.playerId;
        gift.m_item = record;
        // Counts up from the guest's player id, which keeps the host bits and gives each carried
        // item an id of its own.
        gift.m_item.itemId = peer.playerId + ++numBrought;
        peer.Send(gift);
        Say<CreateItemPacket>(peer, 0u, WorldCoords(m_server.At(1, x, z)), record);
    };
    // Reads in each frame, because a client that lets its messages pile up is cut off.
    const auto sendAll = [&] {
        for (int i = 0; i < 20; ++i, m_server.Frame()) peer.Read();
    };
    // All pelts in the world less those in the guest's inventory.
    const auto countDrops = [&] {
        return m_server.CountObjects("pelt") - static_cast<int>(liar.GetInventory().GetInventoryItems().size());
    };
    // A name of this length would by itself use up the 200,000 bytes that a newcomer may cost at
    // the end of the test.
    const std::string longName(200'000, 'a');
    bringAndDrop({.baseName = "pelt", .prefixName = longName});
    bringAndDrop({.baseName = "pelt", .relicName = longName});
    SinglePlayerHeartbeatPacket heartbeat;
    heartbeat.m_player.playerId = peer.playerId;
    heartbeat.m_player.areaNameTag = longName;
    peer.Send(heartbeat);
    sendAll();
    // Items with such names are neither carried nor dropped. The heartbeat tries the same with the
    // name of an area.
    EXPECT_EQ(m_server.CountObjects("pelt"), 0);

    for (int i = 0; i < 1100; ++i) bringAndDrop({.baseName = "pelt", .seed = static_cast<unsigned>(i)});
    sendAll();
    // Of 1100 offered each way, 1000 may be carried and 500 may lie on the ground.
    EXPECT_EQ(liar.GetInventory().GetInventoryItems().size(), 1000u);
    EXPECT_EQ(countDrops(), 500);
    RawPeer& newcomer = Join();
    m_server.Seconds(1);
    newcomer.Read();
    EXPECT_TRUE(GetConnections().IsHostConnected(newcomer.host));
    // Covers the whole entry, with the many things of the other guest. The newcomer must get
    // through it without being cut off.
    EXPECT_LT(GetConnections().GetTraffic(newcomer.host).bytesSent, 200'000u);
}

TEST_F(ServerTest, WhatLeaversHaveDroppedIsLimitedTogether) {
    // One visit: join, drop the given number of things on a grid, hang up.
    const auto leaveBehind = [this](const char* record, int number) {
        RawPeer& peer = Join();
        SendMany(number, [&, i = 0]() mutable {
            const auto x = static_cast<float>(++i % 25 * 2), z = static_cast<float>(i / 25 * 2);
            Say<CreateItemPacket>(peer, 0u, WorldCoords(m_server.At(1, x, z)), ItemReplicaInfo{.baseName = record});
        });
        peer.HangUp();
        m_server.Frame(2000);  // in which it may drop as much again
    };
    for (int i = 0; i < 14; ++i) leaveBehind("ring", 40);
    // 560 rings from 14 small visits stay below the common limit, so none may vanish.
    EXPECT_EQ(m_server.CountObjects("ring"), 14 * 40) << "a party that comes and goes all evening";
    leaveBehind("pelt", 300);
    EXPECT_EQ(m_server.CountObjects("pelt"), 300) << "whoever is cut off while he moves his goods";
    // 2500 more pelts come to the 560 rings and 300 pelts, far beyond the limit of 2500 for all
    // leavers.
    for (int i = 0; i < 5; ++i) leaveBehind("pelt", 500);
    // Room is made among the pelts, of which single visitors left hundreds. Those who left 40
    // rings each lose nothing.
    EXPECT_EQ(m_server.CountObjects("ring"), 14 * 40);
    EXPECT_LE(m_server.CountObjects("pelt"), 2500 - 14 * 40);
}

TEST_F(ServerTest, OnlyWhoeverSeesAnItemPicksItUp) {
    RawPeer& peer = Join();
    // First an item that the server's player alone may see, which must stay where it is, then one
    // for the sender.
    for (const unsigned playerId : {gGameEngine->GetPlayerId(), peer.playerId}) {
        Item& item = m_server.Make<Item>("pelt");
        item.SetVisiblePlayer(playerId);
        gEngine->GetWorld()->AddEntity(&item, gEngine->GetWorld()->GetPlayerSpawnPoint(0), true);
        Say(peer, CharPickUpConfigCmd(peer.playerId, item.GetObjectId()));
        m_server.Frame();
        EXPECT_EQ(item.IsInWorld(), playerId != peer.playerId);
    }
}

TEST_F(ServerTest, NobodyTakesOpensOrSpeaksToAnythingFromAfar) {
    m_server.Record("coffer", {{"Class", "FixedItemBlastContainer"}});
    m_server.Record("guide", {{"Class", "Npc"}, {"characterLife", 10}});
    // Collects the events from here on, so it has to be set up before anyone talks. It isn't
    // emptied between the rounds: 0 after the far one, 1 after the near one.
    const auto& talks = m_server.Capture<GameEvent_Talk>();
    RawPeer& peer = Join();
    // The same four orders from far away and then from nearby, each time with new things. The
    // second round shows that distance alone was the obstacle in the first.
    for (const bool isNear : {false, true}) {
        const auto place = [&]<class Thing>(Thing& thing) -> Thing& {
            gEngine->GetWorld()->AddEntity(&thing, m_server.At(1, isNear ? 30 : 60, 12), true);
            return thing;
        };
        const Item& item = place(m_server.Make<Item>("pelt"));
        const FixedItem &chest = place(m_server.Make<FixedItem>("chest")),
                        &coffer = place(m_server.Make<FixedItem>("coffer"));
        const Npc& guide = place(m_server.Make<Npc>("guide"));
        m_server.Frame();
        Say(peer, CharPickUpConfigCmd(peer.playerId, item.GetObjectId()));
        Say(peer, UseAction(peer.playerId, chest.GetObjectId()));
        Say(peer, EngageNpcAction(peer.playerId, guide.GetObjectId(), false, false));
        // The coffer is told its new state directly, not by way of an action of the player. This
        // message needs the same check of distance.
        Say(peer, FixedItemStateChangeConfigCmd(coffer.GetObjectId(), FixedItem_State::Opening, peer.playerId, false));
        m_server.Seconds(1);
        EXPECT_EQ(item.IsInWorld(), !isNear);
        EXPECT_EQ(chest.GetFixedItemState() == FixedItem_State::Open, isNear);
        EXPECT_EQ(coffer.GetFixedItemState() == FixedItem_State::Opening, isNear);
        EXPECT_EQ(talks.size(), isNear ? 1u : 0u);
    }
}

TEST_F(ServerTest, AQuestGivesNoOrdersToOthersPets) {
    RawPeer& peer = Join();
    // A monster without a leader, a pet of the sender and a pet of the server's player. A quest
    // may command the first two.
    for (const unsigned leaderId : {0u, peer.playerId, gGameEngine->GetPlayerId()}) {
        Monster& boar = m_server.Make<Monster>("boar");
        gEngine->GetWorld()->AddEntity(&boar, m_server.At(1, 30, 30), true);
        if (leaderId) boar.JoinMe(leaderId, kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
        m_server.Seconds(1);
        Say<QuestCommandWalkPacket>(peer, boar.GetObjectId(), 0u, m_server.At(1, 50, 30), false);
        Say<QuestCommandEnableMonsterSkillsPacket>(peer, boar.GetObjectId(), false);
        m_server.Frames(5);
        const bool isOthers = leaderId == gGameEngine->GetPlayerId();
        // Skills stay enabled, and the walk doesn't begin, exactly where both orders were refused.
        EXPECT_EQ(boar.AreSkillsEnabled(), isOthers);
        EXPECT_EQ(boar.GetControllerAs<ControllerAI>()->IsInState("QuestWalk"), !isOthers);
    }
}

TEST_F(ServerTest, NobodyFillsAnotherPlayersScreenOrConnection) {
    RawPeer& peer = Join();
    const unsigned playerId = gGameEngine->GetPlayerId();
    const std::wstring speech(2000, L'a');
    gGameEngine->ClearUINotifications();
    const unsigned marketId = m_server.Make<Npc>("merchant").GetObjectId();
    Say<MarketC2SUpdateRequestPacket>(peer, marketId);
    m_server.Frames(2);
    peer.Read();
    const unsigned offer = MarketS2CUpdatePacket().GetHeader()->type;
    // The answer to the first request isn't part of the flood and is subtracted below.
    const int numOffers = peer.Count(offer);
    for (int i = 0; i < 100; ++i) {
        Say<MarketC2SUpdateRequestPacket>(peer, marketId);
        Say<RemoteWMessagePacket>(peer, playerId, false, speech);
        Say<RemoteWMessagePacket>(peer, playerId, true, speech);
        InspectRequestPacket request;
        request.m_requestId = playerId;
        request.m_requesterId = peer.playerId;
        peer.Send(request);
        // 100 rounds in 10 frames, so ten requests of each kind meet in one frame and get one
        // answer.
        if (i % 10 == 9) m_server.Frame();
    }
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    int numDialogs = 0;
    // Answering a dialog brings up the next, which is how the waiting ones are counted. Of 100
    // messages 20 are kept, each cut from 2000 characters to 1000.
    for (; dialogs.GetCurrentDialog(); dialogs.Answer(0), ++numDialogs)
        EXPECT_EQ(dialogs.GetCurrentDialog()->text.size(), 1000u);
    EXPECT_EQ(numDialogs, 20);
    EXPECT_EQ(gGameEngine->GetUINotifications().size(), 20u);
    EXPECT_EQ(gGameEngine->GetUINotifications().back().text.size(), 1000u);
    peer.Read();
    EXPECT_EQ(peer.Count(InspectHelperPacket().GetHeader()->type), 10) << "one in each frame";
    EXPECT_EQ(peer.Count(offer) - numOffers, 10);
}

TEST_F(ServerTest, ABonusTakesFromItsSenderAlone) {
    RawPeer& peer = Join();
    Player &liar = m_server.PlayerOfHost(peer.host), &host = m_server.GetPlayer();
    for (Player* player : {&liar, &host}) player->SetSkillPoints(5);
    const unsigned points = host.GetModifierPoints();
    SinglePlayerHeartbeatPacket heartbeat;
    heartbeat.m_player.playerId = peer.playerId;
    heartbeat.m_player.position = liar.GetCoords();
    peer.Send(heartbeat);
    // Losses mixed with a gain. The server's player must get the 7 attribute points and none of
    // the losses.
    const Bonus bonus{
        .bonusLifePoints = -50, .bonusLifePercent = -10, .bonusSkillPoints = -5, .bonusAttributePoints = 7};
    Say<BonusToServerPacket>(peer, bonus, WorldVec3(host.GetCoords()), peer.playerId);
    m_server.Frame();
    EXPECT_EQ(host.GetCurrentLife(), 200);
    EXPECT_EQ(host.GetSkillPoints(), 5u);
    EXPECT_EQ(host.GetModifierPoints(), points + 7);
    // Of 200 life, 50 points and 10 percent, which is 20, are taken: 130.
    EXPECT_NEAR(liar.GetCurrentLife(), 130, 1);
    EXPECT_EQ(liar.GetSkillPoints(), 0u);
}

// With this equation a kill gives less the higher the level that is reckoned with, so a false
// level of one player shows in what another receives.
struct LevelsTest : ServerTest {
    LevelsTest()
        : ServerTest(
              {.records = {
                   {"records/game/gameengine.dbr", {{"experienceRewardEquation", "experiencePoints / playerLevel"}}},
                   {"novice", {{"Class", "Player"}, {"characterLife", 200}, {"myFaction", "player"}}}}}) {}

    // Makes a victim beside the server's player, credits him with the damage and kills it. The 20
    // frames let the reward arrive before the difference is taken.
    unsigned Kill(const char* record) {  // what it gives to the player at the server
        Player& host = m_server.GetPlayer();
        Monster& victim = m_server.Make<Monster>(record);
        gEngine->GetWorld()->AddEntity(&victim, host.GetCoords(), /*preload=*/true);
        m_server.Frame();
        const unsigned before = host.GetExperiencePoints();
        victim.SetLastAttackerId(host.GetObjectId());
        gGameEngine->RegisterDamage(victim.GetObjectId(), host.GetObjectId(), 10);
        victim.SubtractLife(victim.GetCurrentLife(), {}, /*force=*/true, /*mayGib=*/false);
        m_server.Frames(20);
        return host.GetExperiencePoints() - before;
    }
};

// Those who are in no party share by their average level.
TEST_F(LevelsTest, NobodysLiesTakeTheExperienceOfOthers) {
    struct Case {
        const char* record;  // of the liar; a novice's level has no limit
        int level;
        bool isNear;
        unsigned experience;
    };
    // The boar gives 30 at level 1. A guest of level 5 nearby raises the average to (1 + 5) / 2 =
    // 3, and 30 / 3 = 10. Levels that can't be true, and guests far away, must leave the 30 as
    // they are.
    const Case cases[] = {{"hero", 1'000'000, true, 30},  {"hero", 51, true, 30}, {"hero", -1'000'000, true, 30},
                          {"hero", 5, true, 10},          {"hero", 5, false, 30}, {"novice", 5, true, 10},
                          {"novice", 1'000'000, true, 30}};
    for (const Case& test : cases) {
        // The level can arrive in the summary or in a heartbeat, so each lie is told both ways.
        for (const bool isSummary : {true, false}) {
            SCOPED_TRACE(std::string(test.record) + std::to_string(test.level) + (isSummary ? " summary" : ""));
            RawPeer& peer = Call();
            peer.SayHello(m_server);
            peer.BringPlayer(m_server, test.record);
            Player& copy = m_server.PlayerOfHost(peer.host);
            // The place of the server's copy, which decides whether the guest is near.
            copy.SetCoords(WorldCoords(m_server.At(1, test.isNear ? 21 : 60, 12)));
            SinglePlayerBasicInfoPacket summary;
            SinglePlayerHeartbeatPacket heartbeat;
            heartbeat.m_player.playerId = peer.playerId;
            heartbeat.m_player.level = test.level;
            // Claims to stand beside the server's player in every case. The far guest of level 5
            // must still leave the 30 alone, so the claim doesn't count.
            heartbeat.m_player.position = m_server.GetPlayer().GetCoords();
            heartbeat.m_player.health = heartbeat.m_player.maxHealth = 200;
            summary.m_player.heartbeat = heartbeat.m_player;
            // An honest level in the summary, so that the heartbeat sent after it is the one that
            // lies.
            if (!isSummary) summary.m_player.heartbeat.level = 1;
            peer.Send(summary);
            if (!isSummary) peer.Send(heartbeat);
            m_server.Frame();
            gGameEngine->GetPlayerManagerServer()->Update(2000);  // tells all machines
            EXPECT_EQ(Kill("boar"), test.experience);
            peer.HangUp();
            m_server.Frames(2);
        }
    }
}

// The monsters that others meet are fitted to the players' levels.
TEST_F(LevelsTest, NobodyBringsALevelBeyondTheLimit) {
    Player& copy = m_server.PlayerOfHost(Join().host);
    copy.SetCharLevel(1'000'000);  // as its own machine might
    const std::unique_ptr<NetPacket> packet(copy.CreateSpawnNetPacket());
    NetPacketOutBuffer out(packet.get());
    copy.WriteReplicationData(out);
    // Completes the packet, and must come before its buffer and size are handed to the reader.
    out.Done();
    NetPacketInBuffer in(packet->GetHeader(), packet->GetOutBuffer(), packet->GetOutBufferSize());
    copy.ReadReplicationData(in);
    copy.ApplyReplicationData();
    EXPECT_EQ(copy.GetCharLevel(), 50u);
}

// The guest strikes, curses and blesses the server's player, that player's pet and a dummy. Harm
// may reach the first two in PvP outside peaceful ground, while the blessing and the dummy's harm
// come through in each case.
TEST_F(ServerTest, AnAttackHurtsNoPlayerOrPetWhoIsNoFoe) {
    m_server.Record("curse", {{"Class", "Skill_AttackBuff"}, {"skillMaxLevel", 1}, {"buffSkillName", "weakness"}});
    m_server.Record("weakness", {{"Class", "SkillBuff_Debuf"}, {"skillMaxLevel", 1}, {"characterStrength", -9}});
    m_server.Record("blessing", {{"Class", "Skill_BuffOther"}, {"skillMaxLevel", 1}, {"buffSkillName", "bliss"}});
    m_server.Record("bliss", {{"Class", "SkillBuff"}, {"skillMaxLevel", 1}, {"characterStrength", 9}});
    RawPeer& peer = Join();
    SkillManager& skills = m_server.PlayerOfHost(peer.host).GetSkillManager();
    Player& host = m_server.GetPlayer();
    const Monster& dummy = m_server.Find<Monster>("dummy");
    Monster& pet = m_server.Make<Monster>("boar");
    pet.JoinMe(peer.playerId, kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
    for (const char* skill : {"curse", "blessing"}) {
        unsigned masteryId = 0, parentId = 0;
        // Teaches the skills to the server's copy of the guest, because the commands refer to
        // skills by that copy's reference numbers.
        skills.CreateAndLoadSkill(skill, 1, Skill_Operation::Skill, masteryId, parentId);
    }
    // The guest reports standings of its own making. The case without PvP shows that they don't
    // turn the server's player into a foe.
    FactionStandingsPacket hatred;
    hatred.m_playerId = peer.playerId;
    hatred.m_standings = "0:-9000:";
    peer.Send(hatred);
    m_server.Record("hound", {{"Class", "Pet"}, {"characterLife", 1000}, {"myFaction", "player"}});
    Monster& hostsHound = m_server.Make<Monster>("hound");
    gEngine->GetWorld()->AddEntity(&hostsHound, host.GetCoords(), /*preload=*/true);
    hostsHound.JoinMe(host.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
    SectorLayers layers;
    // From -1024 over 2048 each way, the rectangle covers the ground where the players stand, and
    // the switch below makes it peaceful or not.
    layers.Add(kPeacefulLayer, 1, {-1024, -1024, 2048, 2048});
    host.GetRegion()->SetSectorLayers(layers);

    struct Case {
        bool isPvP, isPeaceful, isHurt;
    };
    // The harmful case has to be last: the buff and the id of who struck would otherwise linger
    // and spoil the checks of the others.
    for (const Case& test : {Case{false, false, false}, Case{true, true, false}, Case{true, false, true}}) {
        gEngine->GetGameInfo()->SetJoinedGameIsPvP(test.isPvP);
        SectorDataManager::Get()->SetSectorData(kPeacefulLayer, 1, {.on = test.isPeaceful});
        const std::vector<unsigned> targets{host.GetObjectId(), hostsHound.GetObjectId(), dummy.GetObjectId()};
        for (const char* skill : {"strike", "curse", "blessing"}) {
            const unsigned reference = skills.GetSkillReferenceNumber(skills.FindSkillId(skill));
            Say(peer, SkillTargetResultConfigCmd(peer.playerId, reference, targets, {.seed = 5, .melee = true}, 1));
        }
        m_server.Frame();
        for (const Character* victim : {static_cast<Character*>(&host), static_cast<Character*>(&hostsHound)}) {
            EXPECT_EQ(victim->GetAttackerId() == peer.playerId, test.isHurt);
            EXPECT_EQ(victim->IsSkillBuffActive("weakness"), test.isHurt);
            EXPECT_TRUE(victim->IsSkillBuffActive("bliss"));
        }
        EXPECT_LT(dummy.GetCurrentLife(), 1000);
        EXPECT_TRUE(dummy.IsSkillBuffActive("weakness"));

        // A fixed seed, so that the pet's attack comes out the same in each run.
        RandomUniform random(5);
        ParametersCombat attack(random);
        attack.attackerId = pet.GetObjectId();
        // Called directly on the pet, without a message, since what a pet does must follow the
        // same rule as its master's skills.
        pet.AttackTarget(/*skillId=*/0, host, attack, /*notify=*/true, /*weapon1=*/0, /*weapon2=*/0);
        EXPECT_EQ(host.GetAttackerId() == pet.GetObjectId(), test.isHurt);
    }
}

TEST_F(ServerTest, TheRiftgateOfAPlayerWhoWasNeverListedGoesWithThatPlayer) {
    RawPeer& peer = Call();
    peer.SayHello(m_server);
    // Stops short of Enter(), so the player exists but never gets into the list of players.
    // Clearing up must not depend on that list.
    peer.BringPlayer(m_server);
    const unsigned gateId = peer.playerId + 1000;
    Say<CreateItemTeleportPacket>(peer, gEngine->GetWorld()->GetPlayerSpawnPoint(0), peer.playerId, gateId,
                                  std::string());
    m_server.Frame();
    ASSERT_NE(ObjectManager::GetObject(gateId), nullptr);
    peer.HangUp();
    // Time for the gate to fade after its owner has gone.
    m_server.Seconds(10);
    EXPECT_EQ(ObjectManager::GetObject(gateId), nullptr);
    EXPECT_EQ(gGameEngine->GetTeleportInfo(gateId), nullptr) << "nor does a latecomer hear of it";
}

TEST_F(ServerTest, ARefusedEntityIsOfferedAgainAfterTheNextView) {
    RawPeer& peer = Join();
    FrustumUpdatePacket view;
    view.m_regionIds = {2};
    NackEntityPacket refusal;
    refusal.m_entityIds = {m_server.Find<Monster>("dummy").GetObjectId()};
    // The number returned is a running total, so an unchanged value means that nothing new was
    // offered.
    const auto countOffersAfter = [&](NetPacket& packet) {
        peer.Send(packet);
        m_server.Seconds(1);
        peer.Read();
        return peer.Count(kSpawnEntityPacket);
    };
    EXPECT_EQ(countOffersAfter(view), 1);
    // A refusal doesn't bring the entity straight back, or the two sides could go on offering and
    // refusing without end. The next view does, once: 2 after it, and still 2 after another.
    EXPECT_EQ(countOffersAfter(refusal), 1);
    EXPECT_EQ(countOffersAfter(view), 2);
    EXPECT_EQ(countOffersAfter(view), 2);
}

TEST_F(ServerTest, AGameBeginsBeforeItsWorldAndOnlyOnce) {
    // A running server can't become a client, not even of itself, and the attempt must leave it
    // serving.
    EXPECT_FALSE(GetConnections().Join("127.0.0.1", GetConnections().GetServerPort()));
    EXPECT_TRUE(gEngine->IsNetworkServer());
    m_server.LeaveGame();
    // Ports end at 65535. The game was left first, so it is the port that is refused here and not
    // a second start.
    EXPECT_FALSE(GetConnections().StartServer({.port = 70'000}));
    gEngine->GetWorld()->Load(kMarchesWorld);
    // The settings are fine this time, but the world has already been loaded.
    EXPECT_FALSE(GetConnections().StartServer({}));
    EXPECT_FALSE(gEngine->IsNetworkEnabled());
}

struct LargestServerTest : ServerTest {
    // Asks for 99, but the host ids that clients can have, 2 to 15, allow 14 of them besides the
    // server.
    LargestServerTest() : ServerTest({.maxPlayers = 99}) {}
};

TEST_F(LargestServerTest, FourteenClientsJoinAndTheFifteenthIsToldThatTheGameIsFull) {
    for (int i = 0; i < 14; ++i) EXPECT_EQ(Join().host, 2 + i);
    EXPECT_EQ(CountPlayers(), 15u);
    Call().SayHello(m_server);
    EXPECT_EQ(m_peers.back().goodbye, "The game is full.");
}

// --- A client, and a server that sends whatever it likes -------------------------------------------------------------

struct ClientTest : testing::Test {
    // Sends a welcome with that host id and gives the client three frames to load the world and
    // answer. The answer is read at the end, so it doesn't wait among later messages.
    void Welcome(int host) {
        WelcomePacket welcome;
        welcome.m_host = host;
        welcome.m_worldFile = kMarchesWorld;
        server.Send(welcome);
        client.Frames(3);
        server.Read();
    }

    // Declared before the peer, which needs this machine's connection manager to attach to and is
    // destroyed first.
    Machine client{{}, 2};
    RawPeer server{RawPeer::kServer};
};

TEST_F(ClientTest, AWelcomeWithoutAClientsHostIdEndsTheGame) {
    // 16 needs a fifth bit, while an object id has room for four bits of host.
    Welcome(16);
    EXPECT_THAT(client.lossReason, Optional(HasSubstr("damaged")));
    EXPECT_FALSE(client.IsInGame());
}

TEST_F(ClientTest, AfterAVisitItsOwnSettingsHoldAgain) {
    WelcomePacket welcome;
    welcome.m_host = 2;
    welcome.m_worldFile = kMarchesWorld;
    // Values that differ from the client's own, so that any that stayed behind after the visit
    // would show.
    welcome.m_game = {.difficulty = 2, .mode = 1, .hardcore = true, .isPvP = true, .autoParty = true};
    server.Send(welcome);
    client.Frames(3);
    const GameInfo& game = *gEngine->GetGameInfo();
    EXPECT_EQ(game.GetMode(), 1);
    EXPECT_TRUE(game.GetHardcore());
    client.LeaveGame();
    EXPECT_EQ(game.GetDifficulty(), 0);
    EXPECT_EQ(game.GetMode(), 0);
    EXPECT_FALSE(game.GetHardcore() || game.GetJoinedGameIsPvP() || game.GetAutoParty());
}

TEST_F(ClientTest, AnEntityWithDamagedDataIsDestroyedAndRefused) {
    Welcome(2);
    int numRefused = 0;
    for (const char* record : {"dummy", "pelt", "door"}) {
        // The same id can serve for all three, because each damaged entity has to be gone before
        // the next arrives.
        const unsigned id = 1u << 28 | 0x5000;
        PackedEntity entity(record, id);
        // One byte short, so reading fails at the very end, when most of the entity has already
        // been made.
        entity.object.pop_back();
        server.Send(entity.GetMessage());
        client.Frame();
        server.Read();
        EXPECT_EQ(ObjectManager::GetObject(id), nullptr) << record;
        EXPECT_EQ(server.Count(NackEntityPacket().GetHeader()->type), ++numRefused);
    }
    // A refused entity must not be acknowledged as well, or the server would think that the client
    // has it.
    EXPECT_EQ(server.Count(AckEntityPacket().GetHeader()->type), 0);
}

// The first row was found by fuzzing, the second is the same fault by another message.
TEST_F(ClientTest, AnIdFromTheServerDestroysNothingOfThePlayer) {
    Welcome(2);
    client.GetPlayer().GetPrivateStash().SetGridSize(4, 4);
    Item* stashed = Item::CreateItem({.baseName = "ring"});
    client.GetPlayer().GetPrivateStash().AddItem(stashed, /*findPosition=*/true, /*silent=*/true);
    const unsigned skillId = client.GetPlayer().GetSkillManager().FindSkillId("strike");
    // ownId is what gets written into the next message, and the loop below sets it. shownId counts
    // up, so that each entity comes under a fresh id.
    unsigned ownId = skillId, shownId = 1u << 28 | 0x5000;
    // Captures ownId by reference and so writes the value that holds when the message is made, not
    // the one from here.
    const auto overwrite = [&ownId](unsigned char* bytes) { std::memcpy(bytes, &ownId, sizeof ownId); };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"as the last of an NPC's loot",
         [&] {
             PackedEntity entity("merchant", ++shownId);
             // The object data of this NPC ends with the id of its last piece of loot, so the last
             // four bytes are replaced.
             overwrite(&entity.object[entity.object.size() - sizeof skillId]);
             server.Send(entity.GetMessage());
         }},
        {"as an entity that is shown and taken back",
         [&] {
             PackedEntity entity("pelt", ++shownId);
             // The id stands at the start of both parts of the message. They must agree, or the
             // entity would be refused for that alone.
             overwrite(entity.body.data());
             overwrite(entity.object.data());
             server.Send(entity.GetMessage());
             DestroyEntityPacket destruction;
             // If the client had accepted the entity under this id, taking it back would now
             // destroy the player's own object.
             destruction.m_entityIds = {ownId};
             server.Send(destruction);
         }},
    };
    for (const auto& [name, send] : cases) {
        // Tried against a skill and a stashed item, two things that belong to the player without
        // being entities in the world.
        for (const unsigned id : {skillId, stashed->GetObjectId()}) {
            ownId = id;
            send();
            client.Frames(2);
            ASSERT_NE(ObjectManager::GetObject(ownId), nullptr) << name;
        }
    }
}

// In stashes, trades and on the cursor, each under an id that is easily guessed.
TEST_F(ClientTest, ItemsOfThisMachineAreOutOfReachForOthers) {
    Welcome(2);
    const unsigned guestId = 3u << 28 | 0x5000;
    server.Send(PackedEntity("hero", guestId).GetMessage());
    client.Frame();
    Player &player = client.GetPlayer(), &guest = *ObjectManager::GetObject<Player>(guestId);
    player.GetPrivateStash().SetGridSize(4, 4);
    Item* stashed = Item::CreateItem({.baseName = "ring"});
    ASSERT_TRUE(player.GetPrivateStash().AddItem(stashed, /*findPosition=*/true, /*silent=*/true));
    // Carried in the inventory, where the other ring lies in the stash. Both were made by this
    // machine and have ids of its host.
    const unsigned carriedId = Item::CreateItem({.baseName = "ring"})->GetObjectId();
    player.GetInventory().AddItemToInventory(carriedId, /*quiet=*/true);

    using Make = std::function<ActorConfigCommand*(unsigned actorId, unsigned itemId)>;
    // Each entry builds one command around an actor and an item. EnchanterDismantle is there
    // twice, because it takes an item id in two places.
    const Make commands[] = {
        [](auto actor, auto id) { return new AttachItemConfigCmd(actor, id, EquipLocations::Finger); },
        [](auto actor, auto id) { return new UseItemConfigCmd(actor, id, ItemSource::PrivateStash, true); },
        [](auto actor, auto id) { return new UseItemOnConfigCmd(actor, 900, {.baseName = "claw"}, id, {}, 0); },
        [](auto actor, auto id) { return new CharPickUpConfigCmd(actor, id); },
        [](auto actor, auto id) { return new AddInventoryItemConfigCmd(actor, id); },
        [](auto actor, auto id) { return new RemoveInventoryItemConfigCmd(actor, id); },
        [](auto actor, auto id) { return new EnchanterRecoveryConfigCmd(actor, id, 0, true, false); },
        [](auto actor, auto id) { return new EnchanterDismantleConfigCmd(actor, id, 1, 0, 0); },
        [](auto actor, auto id) { return new EnchanterDismantleConfigCmd(actor, 0, 1, id, 0); },
        [](auto actor, auto id) { return new EnchanterTinkerConfigCmd(actor, id, "", 0); },
    };
    for (size_t i = 0; i < std::size(commands); ++i) {
        // The server speaks once for the other guest and once for this machine's own player.
        // Neither name may give it access to the two rings.
        for (const unsigned actorId : {guestId, player.GetObjectId()}) {
            for (const unsigned itemId : {stashed->GetObjectId(), carriedId}) {
                const std::unique_ptr<ActorConfigCommand> command(commands[i](actorId, itemId));
                const std::unique_ptr<NetPacket> packet(command->GetNetPacket());
                server.Send(*packet);
            }
        }
        client.Frame();
        SCOPED_TRACE(i);
        // Checked after each kind of command, so that a failure names the one that did it. The ids
        // are looked up first, since the lines below use the stashed item itself.
        ASSERT_TRUE(ObjectManager::GetObject(stashed->GetObjectId()) && ObjectManager::GetObject(carriedId));
        EXPECT_TRUE(player.GetPrivateStash().ContainsItem(stashed->GetObjectId()));
        EXPECT_THAT(player.GetInventory().GetInventoryItems(), testing::ElementsAre(carriedId));
        // Nothing may have been worked into the ring either, which would leave it in place but
        // changed.
        EXPECT_EQ(stashed->GetRecord().relicName, "");
        EXPECT_FALSE(guest.HasItem("ring"));
    }
}

TEST_F(ClientTest, ItControlsItsPlayerAndWhatItAloneHas) {
    Welcome(2);
    // petId is made by this client and so carries host 2, though the server is the one who sends
    // the pet.
    const unsigned monsterId = 1u << 28 | 0x5000, petId = ObjectManager::CreateObjectID(), guestId = 3u << 28 | 0x5000;
    server.Send(PackedEntity("dummy", monsterId).GetMessage());
    server.Send(PackedEntity("hound", petId).GetMessage());
    server.Send(PackedEntity("hero", guestId).GetMessage());
    client.Frame();
    Player& player = client.GetPlayer();
    player.CreatePaperDoll(/*withEquipment=*/true);
    const ConnectionManager& connections = GetConnections();
    EXPECT_EQ(connections.GetControllingHost(player.GetObjectId()), 2);
    // The paper doll is an object of its own, which exists on this machine alone.
    EXPECT_EQ(connections.GetControllingHost(player.GetPaperDoll()->GetObjectId()), 2);
    EXPECT_EQ(connections.GetControllingHost(client.Make<Player>("hero").GetObjectId()), 2) << "from its creation on";
    EXPECT_EQ(connections.GetControllingHost(monsterId), 1);
    // The id says host 2, but the pet arrived from the server, and that decides.
    EXPECT_EQ(connections.GetControllingHost(petId), 1) << "whoever made its id";
    // A player is controlled by the host in its id, here 3, even though the server passed it on.
    EXPECT_EQ(connections.GetControllingHost(guestId), 3);
}

}  // namespace
}  // namespace GAME
