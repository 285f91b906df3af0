/*
 * Sends packets through the connection manager and looks at the game state they leave behind, and
 * at which of them a server accepts from a client. One machine plays both parts: it is set up as
 * server while its own player, `m_player`, stands for the client that speaks, and `m_other` for
 * anybody else. Some tests call the sending interface and read the result from the engine, others
 * hand an encoded packet to `HandleMessage` through `IsAllowed`. An accepted packet really takes
 * effect, so the order of the checks within a test matters.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/sound/AmbianceManager.h"
#include "game/character/actions/CharacterActionBase.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/GameSession.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/packets/CharacterActionPackets.h"
#include "game/network/packets/CreationPackets.h"
#include "game/network/packets/EngagementPackets.h"
#include "game/network/packets/PartyPackets.h"
#include "game/network/packets/PlayerPackets.h"
#include "game/network/packets/TradePackets.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/Player.h"
#include "tests/character/ActingFixture.h"

namespace GAME {
namespace {

// A server whose own player is the one that sends.
class PacketTableTest : public ActingFixture {
protected:
    // The base class and the members below are ready before this body runs, so the player exists
    // when it enters the game.
    PacketTableTest() {
        gGameEngine->GetSession()->EnterGame(m_player);
        gGameEngine->SetAsNetworkServer();
    }

    // Whether a client may say so, when `m_player` is its player.
    bool IsAllowed(NetPacket& packet) {
        // The verdict is read from the log: a refused packet leaves a line with "Dropped". Older
        // lines are cleared first so that they can't count against this packet, and its own are
        // cleared afterwards so that later checks of the log start empty.
        m_world.ClearLogs();
        const auto size = static_cast<int>(packet.PrepareOutBuffer());
        // The first argument is the host that the packet seems to come from; 0 is this machine,
        // whose player is `m_player`.
        m_connections.HandleMessage(0, packet.GetHeader()->type, packet.GetOutBuffer(), size);
        const bool isAllowed = !m_world.HasLogged("Dropped");
        m_world.ClearLogs();
        return isAllowed;
    }
    // Fills the packet's fields in the order of its `Arguments()`, so the values have to be given
    // in that order. `IsAllowed<GiveGoldPacket>(m_playerId, 1)` sets the player first and the
    // amount second.
    template <class Packet, class... Values>
    bool IsAllowed(const Values&... values) {
        Packet packet;
        packet.Arguments() = std::tie(values...);
        return IsAllowed(packet);
    }

    // Members are initialised in the order in which they are declared, so each id has to stay
    // below the player it is read from.
    ConnectionManager& m_connections = *gEngine->GetNetworkConnectionManager();
    Player& m_player = Spawn<Player>();
    const unsigned m_playerId = m_player.GetObjectId();
    Player& m_other = Spawn<Player>();
    const unsigned m_otherId = m_other.GetObjectId();
};

TEST_F(PacketTableTest, WhatIsSentTakesEffectWhereItArrives) {
    GameEngineNetworkInterface& game = *gGameEngine->GetNetworkInterface();
    // The interface that sends must not be the one that handles arrivals, else the calls below
    // would change the game directly and prove nothing about packets.
    ASSERT_NE(&game, gGameEngine->GetInboundNetworkInterface());

    game.GiveGoldToPlayer(m_playerId, 70);
    // A negative amount takes gold away: 70 - 20 leaves 50.
    game.GiveGoldToPlayer(m_playerId, -20);
    EXPECT_EQ(m_player.GetCurrentMoney(), 50u);

    game.SetPetBonus(m_playerId, "bonus", 5, 0.5f, 3);
    ASSERT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 1u);
    EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().front().entry,
              (PetBonuses::Entry{.owner = m_playerId, .record = "bonus", .seed = 5, .jitter = 0.5f, .level = 3}));
    // The removal repeats the values of the bonus that was set, since these are what the entry
    // consists of.
    game.RemovePetBonus(m_playerId, "bonus", 5, 0.5f, 3);
    EXPECT_TRUE(gGameEngine->GetPetBonuses().GetActive().empty());

    game.DifficultyRampUpdate(4);
    EXPECT_EQ(gGameEngine->GetDifficultyRamp(), 4u);

    game.DisplayWMessageRemote(m_playerId, true, L"Hello");
    game.QuestCommandUiNotify("tagDone");
    ASSERT_EQ(gGameEngine->GetUINotifications().size(), 2u);
    EXPECT_EQ(gGameEngine->GetUINotifications()[0].text, L"Hello");

    game.HandleChatMessage(L"Ada", L"Hi", 2, {}, 0, &m_player);
    ASSERT_EQ(gGameEngine->GetChatLines().size(), 1u);
    EXPECT_EQ(gGameEngine->GetChatLines()[0].second, L"Hi");

    gGameEngine->SendPartyRequestResponse(m_otherId, m_playerId, true);
    EXPECT_EQ(gGameEngine->GetTopPartyRequestResponse().playerId, m_otherId);
}

// Who receives an item makes it under an id of its own, so what the sender has isn't doubled.
TEST_F(PacketTableTest, ItemsForACharacterGetAFreshId) {
    m_world.Record("axe", {{"Class", "Item"}});
    const ItemReplicaInfo record{.itemId = 12345, .baseName = "axe"};
    // The sender's id 12345 goes along in the record, yet no object may exist under it afterwards.
    gGameEngine->GetNetworkInterface()->CreateItem(m_playerId, {}, record, nullptr);
    EXPECT_TRUE(m_player.HasItem("axe"));
    EXPECT_EQ(ObjectManager::GetObject(12345), nullptr);
}

TEST_F(PacketTableTest, ClientsSpeakForThemselves) {
    const unsigned nobody = 0;
    EXPECT_TRUE((IsAllowed<GiveGoldPacket>(m_playerId, 1)));
    EXPECT_FALSE((IsAllowed<GiveGoldPacket>(m_otherId, 1)));
    EXPECT_FALSE((IsAllowed<GiveGoldPacket>(nobody, 1)));
    EXPECT_TRUE((IsAllowed<TradeCancelPacket>(m_playerId, m_otherId)));
    EXPECT_FALSE((IsAllowed<TradeCancelPacket>(m_otherId, m_playerId)));
    EXPECT_FALSE((IsAllowed<EngageContainerResponsePacket>(m_playerId, m_otherId))) << "the server's alone";
    EXPECT_FALSE((IsAllowed<DestroyGravestonePacket>(0x30000005u))) << "another client's";

    // Host 5 has not entered the game, so the packet is refused although it names no player at
    // all.
    SinglePlayerHeartbeatPacket nobodys;
    nobodys.PrepareOutBuffer();
    m_connections.HandleMessage(5, nobodys.GetHeader()->type, nobodys.GetOutBuffer(),
                                static_cast<int>(nobodys.GetOutBufferSize()));
    EXPECT_TRUE(m_world.HasLogged("Dropped")) << "a client that has no player yet";

    CreateItemPacket item;
    EXPECT_TRUE(IsAllowed(item)) << "a drop";
    // The same packet is refused as soon as it puts the item on a character that isn't the
    // sender's.
    item.m_characterId = m_otherId;
    EXPECT_FALSE(IsAllowed(item));
}

// The checks build on each other: each command that is allowed changes the parties that the next
// one is judged by. A join command names the player who joins and then the party, which bears the
// id of its leader.
TEST_F(PacketTableTest, ClientsChangeTheirOwnParty) {
    std::vector<PlayerNetBasicInfo> players(2);
    players[0].heartbeat.playerId = m_playerId;
    players[1].heartbeat.playerId = m_otherId;
    gGameEngine->GetPlayerManagerClient()->HandlePlayerUpdate(players);
    const int own = static_cast<int>(m_playerId), others = static_cast<int>(m_otherId);

    EXPECT_FALSE((IsAllowed<JoinPartyConfigCmdPacket>(m_otherId, own))) << "nobody is made to join";
    EXPECT_TRUE((IsAllowed<JoinPartyConfigCmdPacket>(m_otherId, others))) << "who invited leads from now on";
    EXPECT_FALSE((IsAllowed<JoinPartyConfigCmdPacket>(m_playerId, others))) << "uninvited";
    // The same join was refused a moment ago; the invitation is all that has changed.
    gGameEngine->InvitePlayerToParty(m_playerId, others);
    EXPECT_TRUE((IsAllowed<JoinPartyConfigCmdPacket>(m_playerId, others)));
    EXPECT_TRUE(gGameEngine->GetPartyManager()->AreInPartyTogether(m_playerId, m_otherId));
    EXPECT_FALSE((IsAllowed<JoinPartyConfigCmdPacket>(m_otherId, 0))) << "a member doesn't dismiss its leader";
    EXPECT_TRUE((IsAllowed<InvitePartyConfigCmdPacket>(m_otherId, others)));
    // Unlike in the check before, `m_otherId` doesn't belong to the party it is asked to invite
    // into.
    EXPECT_FALSE((IsAllowed<InvitePartyConfigCmdPacket>(m_otherId, 77)));
}

TEST_F(PacketTableTest, ActionsOfOthersAreDoneAgain) {
    Character& copy = Spawn({}, {"Stun", "Run"});
    GiveMind(copy);
    TakeStunPacket stun;
    stun.m_character = copy.GetObjectId();
    m_connections.SendToHost(&stun, m_connections.GetLocalHostID());
    EXPECT_EQ(copy.GetActionHandler().GetActionType(), static_cast<int>(CharacterActionType::TakeStun));
    EXPECT_FALSE(IsAllowed(stun)) << "a client moves its own player alone";

    // No object has the id 4711. The test passes if handling the action simply returns.
    stun.m_character = 4711;
    m_connections.SendToHost(&stun, m_connections.GetLocalHostID());
}

TEST_F(PacketTableTest, WhoJoinsLearnsTheStateOfTheWorld) {
    GameSession& session = *gGameEngine->GetSession();
    gEngine->GetAmbianceManager()->SetTime(0.25);
    gGameEngine->SetGameBalanceLevel(3);
    gGameEngine->SetPetBonus(m_playerId, "bonus", 0, 0, 2);
    session.HostEntered(0);  // this machine itself, which takes it all a second time
    EXPECT_EQ(gEngine->GetAmbianceManager()->GetTime(), 0.25f);
    EXPECT_EQ(gGameEngine->GetBalanceDifficulty(), 3);
    // The bonus set above and its repetition make two entries; the level of the last one shows
    // that the values came along.
    EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 2u);
    EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().back().entry.level, 2u);
}

TEST_F(PacketTableTest, CopiesThatWentAstrayArePutRight) {
    const WorldVec3 near = m_world.At(515, 512), far = m_world.At(600, 512);
    PlayerPositionUpdatePacket packet;
    // Four ids but three positions: the last id has none to go with it, and taking the packet must
    // cope with that. The unknown 4711 in between has to be passed over too.
    packet.m_playerIds = {m_playerId, m_otherId, 4711, m_otherId};
    packet.m_positions = {far, near, far};
    gGameEngine->GetSession()->GetPositions().Take(packet);
    EXPECT_EQ(m_player.GetCoords().GetRegionPosition().x, 512) << "nobody knows better than its own machine";
    // The copy stands at 512 and the packet says 515, a gap small enough to be left alone. The
    // second packet says 600, a gap of 88, and the copy is moved.
    EXPECT_EQ(m_other.GetCoords().GetRegionPosition().x, 512);
    packet.m_positions[1] = far;
    gGameEngine->GetSession()->GetPositions().Take(packet);
    EXPECT_EQ(m_other.GetCoords().GetRegionPosition().x, 600);
}

}  // namespace
}  // namespace GAME
