/*
 * Exercises the lists of players that client and server keep, and what hangs on them: parties,
 * invitations, shared rewards, bans and the equipment others are seen with. A player comes into
 * play as a `PlayerNetBasicInfo`, a summary that is either taken from a spawned object or made up
 * by `MakeInfo` for a player without one. Summaries go to the server's manager as a new player, or
 * straight into the client's list as an update. A summary is a snapshot and can lag behind its
 * object, and several tests turn on that difference. Answers to dialogs and changes of level are
 * followed by frames before their effects are checked.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/Bonus.h"
#include "game/items/Item.h"
#include "game/network/GameSession.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"
#include "tests/support/ForeignLanguage.h"

namespace GAME {
namespace {

using testing::ElementsAre;

// A party is named by the id of its leader, and 0 means no party. The id need not belong to an
// object, which is enough for tests that look at the lists alone.
PlayerNetBasicInfo MakeInfo(unsigned id, const wchar_t* name, int level, int party, const WorldVec3& position) {
    PlayerNetBasicInfo info;
    info.heartbeat.playerId = id;
    info.heartbeat.level = level;
    info.heartbeat.partyId = party;
    info.heartbeat.position = position;
    info.name = name;
    return info;
}

class PlayerManagerTest : public testing::Test {
protected:
    // Makes the object and announces it to the server with its summary of this moment. What
    // changes on the player afterwards, such as its name or its place, isn't in that summary.
    Player& SpawnPlayer(const Vec3& position = TestWorld::kMiddle) {
        Player& player = m_world.Spawn<Player>("hero", position);
        PlayerNetBasicInfo info;
        player.GetPlayerNetBasicInfo(info);
        gGameEngine->GetPlayerManagerServer()->HandleNewPlayer(info);
        return player;
    }

    // The equations decide the sums in the gold tests. For 100 gold a lone finder gets 100 * 0.75
    // / 1 = 75 as the active share, and a bystander gets 100 * 0.25 = 25 as the passive one.
    TestWorld m_world{{.records = {{"hero", {{"Class", "Player"}, {"myFaction", "player"}}},
                                   {"records/game/playerrewardsharing.dbr",
                                    {{"ActiveGold", "amountOfGold * 0.75 / evaluatingPartyMemberCount"},
                                     {"PassiveGold", "amountOfGold * 0.25"}}}}}};
    PlayerManagerClient& m_players = *gGameEngine->GetPlayerManagerClient();
    PartyManager& m_parties = *gGameEngine->GetPartyManager();
};

// Asking for an unknown id must not fail, since ids can outlast their players.
TEST_F(PlayerManagerTest, StrangersHaveNeutralAnswers) {
    EXPECT_EQ(m_players.GetPlayerName(5), L"ErrorName");
    EXPECT_EQ(m_players.GetPlayerLevel(5), L"");
    EXPECT_EQ(m_players.GetPlayerIdFromHostId(0), 0u);
    EXPECT_FALSE(m_players.GetPlayerInfo(5).isMale);
}

TEST_F(PlayerManagerTest, FindsPlayersByNameInAnyCaseAndInQuotes) {
    m_players.HandlePlayerUpdate({MakeInfo(10, L"Ada", 1, 0, {}), MakeInfo(11, L"Bo", 1, 0, {})});
    EXPECT_EQ(m_players.GetPlayerWithName(L"BO"), 11u);
    EXPECT_EQ(m_players.GetPlayerWithName(L"\"ada\""), 10u);
    // An opening quote without a closing one finds nobody, and the start of a name isn't enough
    // either.
    EXPECT_EQ(m_players.GetPlayerWithName(L"\"a"), 0u);
    EXPECT_EQ(gEngine->GetGameInfo()->GetPlayers().size(), 2u) << "the host's list follows";

    m_players.HandlePlayerUpdate({MakeInfo(12, L"Inga", 1, 0, {})});
    const ForeignLanguage language;
    EXPECT_EQ(m_players.GetPlayerWithName(L"inga"), 12u);
}

// Player 11 stands 24.9 away and counts, 12 stands at exactly 25 and doesn't, and 13 is close but
// has no party. That leaves (10 + 13) / 2 = 11.5, which becomes 12. The count in the last check
// takes in the border, so it finds 10, 11 and 12.
TEST_F(PlayerManagerTest, OnlyThePartyNearByCountsForItsLevel) {
    const WorldVec3 here = m_world.At(100, 100);
    m_players.HandlePlayerUpdate({MakeInfo(10, L"", 10, 10, here), MakeInfo(11, L"", 13, 10, m_world.At(100, 124.9f)),
                                  MakeInfo(12, L"", 90, 10, m_world.At(100, 125)), MakeInfo(13, L"", 90, 0, here)});
    EXPECT_EQ(m_players.GetAveragePartyLevel(10, here), 12u) << "11.5, rounded up";
    EXPECT_EQ(m_parties.GetNumPlayersInPartyNear(10, here, 25), 3) << "here the border counts";
}

TEST_F(PlayerManagerTest, WhoEntersTheGameIsInEveryList) {
    Player& player = m_world.Spawn<Player>("hero");
    player.SetPlayerName(L"Ada");
    gGameEngine->GetSession()->EnterGame(player);
    EXPECT_EQ(gGameEngine->GetMainPlayer(), &player);
    EXPECT_EQ(gGameEngine->GetPlayerName(player.GetObjectId()), L"Ada");
    EXPECT_EQ(gGameEngine->GetPlayerManagerServer()->GetNumberOfPlayers(), 1u);
    // The difficulty is checked after a frame, when the new number of players has been taken into
    // account.
    m_world.Frame();
    EXPECT_EQ(gGameEngine->GetBalanceDifficulty(), 1) << "one player in the easiest game";

    gGameEngine->ExitPlayingMode();
    EXPECT_EQ(gGameEngine->GetMainPlayer(), nullptr);
    EXPECT_EQ(gGameEngine->GetBalanceDifficulty(), 0);
}

// This machine knows its own player best, so neither an update with level 77 nor a heartbeat with
// level 50 may change it. The same messages do change player 11, which proves that they were
// handled.
TEST_F(PlayerManagerTest, OthersDontOverwriteTheMainPlayer) {
    Player& player = SpawnPlayer();
    m_players.SetMainPlayer(player.GetObjectId());
    m_players.HandlePlayerUpdate({MakeInfo(player.GetObjectId(), L"", 77, 0, {}), MakeInfo(11, L"", 3, 0, {})});
    PlayerNetHeartbeatInfo heartbeat;
    heartbeat.level = 50;
    heartbeat.playerId = player.GetObjectId();
    PlayerNetHeartbeatInfo other = heartbeat;
    other.playerId = 11;
    m_players.HandlePlayerHeartbeatInbound({heartbeat, other});
    EXPECT_LT(m_players.GetPlayerInfo(player.GetObjectId()).heartbeat.level, 50);
    EXPECT_EQ(m_players.GetPlayerInfo(11).heartbeat.level, 50);
}

TEST_F(PlayerManagerTest, ALostHostLosesItsPlayerAndItsParty) {
    // The bits from 28 upwards of an id hold the host, so this is object 1 of host 2. The ids 11
    // and 12 have zeros there and belong to host 0.
    constexpr unsigned kLeader = 2u << 28 | 1;
    const std::vector<PlayerNetBasicInfo> players{MakeInfo(kLeader, L"Ada", 1, static_cast<int>(kLeader), {}),
                                                  MakeInfo(11, L"Bo", 1, static_cast<int>(kLeader), {}),
                                                  MakeInfo(12, L"Cy", 1, static_cast<int>(kLeader), {})};
    for (const PlayerNetBasicInfo& info : players) gGameEngine->GetPlayerManagerServer()->HandleNewPlayer(info);
    ASSERT_EQ(m_parties.GetNumPlayersInParty(static_cast<int>(kLeader)), 3);

    // Takes a host and not a player id: host 2 goes, and the leader goes with it.
    gGameEngine->RemovePlayerFromGame(2);
    EXPECT_THAT(m_players.GetAllPlayersInGame(), ElementsAre(11, 12));
    EXPECT_EQ(gGameEngine->GetPlayerManagerServer()->GetNumberOfPlayers(), 2u);
    // The party was named after the leader who left, so it goes on under the id of its new one,
    // 11.
    EXPECT_EQ(m_parties.GetParty(12), 11) << "the first of the others leads on";

    // No player belongs to host 7, so nothing may be removed.
    gGameEngine->GetPlayerManagerServer()->RemovePlayerFromGame(7);
    EXPECT_EQ(gGameEngine->GetPlayerManagerServer()->GetNumberOfPlayers(), 2u);
}

// The killer gets the active share of 75, and the passive 25 goes to each living player nearer
// than 25: `near` at 24.9 does, `far` at 25 doesn't, and the fallen one is out although he lies at
// 5.
TEST_F(PlayerManagerTest, PlayersNearAKillShareItsGold) {
    Player& killer = SpawnPlayer();
    Player& near = SpawnPlayer(TestWorld::kMiddle + Vec3{24.9f, 0, 0});
    Player& far = SpawnPlayer(TestWorld::kMiddle + Vec3{25, 0, 0});
    Player& fallen = SpawnPlayer(TestWorld::kMiddle + Vec3{5, 0, 0});
    fallen.SetLifeState(LifeState::Dead);
    Player& arrived = SpawnPlayer(TestWorld::kMiddle + Vec3{200, 0, 0});  // his last heartbeat came from there
    // The list still has him 200 away. That he is paid shows that the distance is taken from the
    // object and not from its last heartbeat.
    arrived.TeleportToLocation(killer.GetCoords());
    Bonus bonus;
    bonus.bonusGoldPoints = 100;
    gGameEngine->GetPlayerManagerServer()->HandleBonus(bonus, killer.GetCoords(), killer.GetObjectId());
    EXPECT_EQ(killer.GetCurrentMoney(), 75u);
    EXPECT_EQ(near.GetCurrentMoney(), 25u);
    EXPECT_EQ(arrived.GetCurrentMoney(), 25u);
    EXPECT_EQ(far.GetCurrentMoney(), 0u);
    EXPECT_EQ(fallen.GetCurrentMoney(), 0u);
}

// The gold lies at (100, 100), far from where the list has the finder. He must count in his party
// all the same: with nobody counted, the active share would be divided by 0, while one member
// gives 100 * 0.75 / 1 = 75.
TEST_F(PlayerManagerTest, WhoFindsGoldFarFromHisLastHeartbeatCountsInHisParty) {
    Player& finder = SpawnPlayer();
    SpawnPlayer();
    m_players.AddPlayerToParty(finder.GetObjectId(), static_cast<int>(finder.GetObjectId()));
    const Bonus gold{.bonusGoldPoints = 100};
    gGameEngine->GetPlayerManagerServer()->HandleBonus(gold, m_world.At(100, 100), finder.GetObjectId());
    EXPECT_EQ(finder.GetCurrentMoney(), 75u);
}

TEST_F(PlayerManagerTest, ExperienceFromFoodNeedsNoDamage) {
    const Bonus food{.bonusExperiencePoints = 500};
    Player& eater = SpawnPlayer();
    // Returns what one meal adds, so the second check isn't disturbed by what the first one gave.
    const auto eat = [&] {
        const unsigned before = eater.GetExperiencePoints();
        gGameEngine->GetPlayerManagerServer()->HandleBonus(food, eater.GetCoords(), eater.GetObjectId());
        return eater.GetExperiencePoints() - before;
    };
    EXPECT_EQ(eat(), 500u) << "alone";
    // The other player neither takes a share of the meal nor lowers it.
    SpawnPlayer(TestWorld::kMiddle + Vec3{40, 0, 0});
    EXPECT_EQ(eat(), 500u) << "in company";
}

// Three leaders invite at once and the dialogs come one by one: 21 is declined with 0, 22 is
// accepted with 1, and 23 must then be dropped unasked because the player has a party.
TEST_F(PlayerManagerTest, InvitationsAreAskedOneAfterTheOther) {
    Player& player = SpawnPlayer();
    m_players.SetMainPlayer(player.GetObjectId());
    for (const unsigned leader : {21u, 22u, 23u}) {
        gGameEngine->GetPlayerManagerServer()->HandleNewPlayer(MakeInfo(leader, L"", 1, 0, {}));
    }
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    for (const int leader : {21, 22, 23}) m_parties.HandlePartyInvite(player.GetObjectId(), leader);
    dialogs.Answer(0);
    m_world.Frame();
    ASSERT_NE(dialogs.GetCurrentDialog(), nullptr) << "the next one asks";
    dialogs.Answer(1);
    m_world.Frame();
    EXPECT_EQ(m_parties.GetParty(player.GetObjectId()), 22);
    EXPECT_TRUE(m_parties.IsPartyLeader(22));
    EXPECT_EQ(dialogs.GetCurrentDialog(), nullptr) << "who has a party needs no other";

    // An invitation that arrives when the player already has a party opens no dialog either.
    m_parties.HandlePartyInvite(player.GetObjectId(), 23);
    EXPECT_EQ(dialogs.GetCurrentDialog(), nullptr);
}

TEST_F(PlayerManagerTest, InvitationsOfWhoHasLeftOrAskedAlreadyAreDropped) {
    Player& player = SpawnPlayer();
    m_players.SetMainPlayer(player.GetObjectId());
    constexpr unsigned kLeaver = 2u << 28 | 1;
    for (const unsigned leader : {kLeaver, 22u})
        gGameEngine->GetPlayerManagerServer()->HandleNewPlayer(MakeInfo(leader, L"", 1, 0, {}));
    // Both leaders ask twice. The first dialog is that of the leaver, who goes while it is still
    // open, and the repetitions must not queue up behind.
    for (const unsigned leader : {kLeaver, 22u, kLeaver, 22u})
        m_parties.HandlePartyInvite(player.GetObjectId(), static_cast<int>(leader));
    gGameEngine->RemovePlayerFromGame(2);

    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    // Accepting comes too late: the leader is gone, so the player stays without a party and 22 is
    // next.
    dialogs.Answer(1);
    m_world.Frame();
    EXPECT_TRUE(m_parties.IsNotInParty(player.GetObjectId()));
    ASSERT_NE(dialogs.GetCurrentDialog(), nullptr) << "the next one asks";
    dialogs.Answer(0);
    m_world.Frame();
    // A single refusal settles the matter with 22, so his second invitation was not kept.
    EXPECT_EQ(dialogs.GetCurrentDialog(), nullptr);
}

TEST_F(PlayerManagerTest, InvitationsEndWithTheGame) {
    Player& player = m_world.Spawn<Player>("hero");
    gGameEngine->GetSession()->EnterGame(player);
    for (const int leader : {21, 22}) m_parties.HandlePartyInvite(player.GetObjectId(), leader);
    // One invitation is being asked at this point and another is waiting; leaving the game has to
    // discard both.
    gGameEngine->ExitPlayingMode();

    gGameEngine->GetSession()->EnterGame(player);
    m_parties.HandlePartyInvite(player.GetObjectId(), 23);
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    ASSERT_NE(dialogs.GetCurrentDialog(), nullptr);
    // If 21 or 22 had been kept, a further dialog would open after this answer.
    dialogs.Answer(0);
    m_world.Frame();
    EXPECT_EQ(dialogs.GetCurrentDialog(), nullptr);
}

TEST_F(PlayerManagerTest, TheMainPlayersSummaryFollowsItsLevel) {
    m_world.Record("levels", {{"experienceEquation", "charLevel * 100"}, {"maxLevel", 10}});
    m_world.Record("pupil", {{"Class", "Player"}, {"characterLife", 10}, {"levelFileName", "levels"}});
    Player& player = m_world.Spawn<Player>("pupil");
    player.SetCharLevel(3);
    gGameEngine->GetSession()->EnterGame(player);
    EXPECT_EQ(m_players.GetPlayerLevel(player.GetObjectId()), L"3");

    player.ReceiveExperience(450, ExperienceSource::Other, /*exact=*/true);
    // This player exists as an object but was not announced, so it must not count. With its level
    // 9 the average would be (5 + 9) / 2 = 7 and not 5.
    m_world.Spawn<Player>("pupil").SetCharLevel(9);
    // The frames give the summary time to take over the new level from the object.
    m_world.Frames(50);
    EXPECT_EQ(m_players.GetAveragePartyLevel(player.GetObjectId(), player.GetCoords()), 5u);
}

// The ghost's id belongs to host 2 and no object has it. Naming it twice must not list it twice,
// and once another player is the main one, removing host 2 takes the ghost away and leaves that
// player.
TEST_F(PlayerManagerTest, AMainPlayerWithoutAnObjectIsListedOnceAndTakesNobodyElseAlong) {
    constexpr unsigned kGhost = 2u << 28 | 1;
    m_players.SetMainPlayer(kGhost);
    m_players.SetMainPlayer(kGhost);
    EXPECT_THAT(m_players.GetAllPlayersInGame(), ElementsAre(kGhost));
    const unsigned playerId = m_world.Spawn<Player>("hero").GetObjectId();
    gGameEngine->SetAsNetworkClient();  // else the server's list would replace this one
    m_players.SetMainPlayer(playerId);
    m_players.RemovePlayerFromGame(2);
    EXPECT_THAT(m_players.GetAllPlayersInGame(), ElementsAre(playerId));
    EXPECT_TRUE(m_players.IsPlayerInList(playerId));
}

TEST_F(PlayerManagerTest, AutomaticPartiesNeedAMainPlayer) {
    gEngine->GetGameInfo()->SetAutoParty(true);
    PlayerManagerServer& server = *gGameEngine->GetPlayerManagerServer();
    for (const unsigned playerId : {11u, 12u}) server.HandleNewPlayer(MakeInfo(playerId, L"", 1, 11, {}));
    // There is no main player to gather a party around yet, so the update must leave the existing
    // party of 11 and 12 alone.
    server.Update(1200);
    EXPECT_TRUE(m_parties.AreInPartyTogether(11, 12));

    const unsigned hostsId = SpawnPlayer().GetObjectId();
    m_players.SetMainPlayer(hostsId);
    server.Update(1200);
    // With a main player set, the same update brings him and the others into one party.
    EXPECT_TRUE(m_parties.AreInPartyTogether(hostsId, 12));
}

TEST_F(PlayerManagerTest, NobodyHearsOfAStrangerLeaving) {
    m_players.SetMainPlayer(SpawnPlayer().GetObjectId());
    PlayerManagerServer& server = *gGameEngine->GetPlayerManagerServer();
    server.HandleNewPlayer(MakeInfo(11, L"Bo", 1, 0, {}));
    // The arrivals may have left notifications, so the count starts from none.
    gGameEngine->ClearUINotifications();
    server.HandleRemovePlayer(4711);
    EXPECT_THAT(gGameEngine->GetUINotifications(), testing::IsEmpty());
    server.HandleRemovePlayer(11);
    EXPECT_THAT(gGameEngine->GetUINotifications(), testing::SizeIs(1));
}

TEST_F(PlayerManagerTest, ABanByNameSparesThisMachine) {
    Player& own = SpawnPlayer();
    // The id puts the guest on host 2, while `own` belongs to host 0, this machine. Both bear the
    // name that is banned, and the log must show one ban, that of host 2.
    auto* guest = ObjectManager::CreateObjectFromFile<Player>("hero", 2u << 28 | 9);
    gGameEngine->GetPlayerManagerServer()->HandleNewPlayer(MakeInfo(guest->GetObjectId(), L"Ada", 1, 0, {}));
    for (Player* player : {&own, guest}) player->SetPlayerName(L"Ada");
    m_players.BanPlayer("Ada");
    EXPECT_TRUE(m_world.HasLogged("Banning Host 2 (Ada)"));
    EXPECT_EQ(m_world.CountLogged("Banning Host"), 1);
    // The test made this object under an id of its choice and not through `m_world`, so it removes
    // it as well.
    ObjectManager::DestroyObject(guest);
}

TEST_F(PlayerManagerTest, TheListTellsWhatOthersWearNow) {
    m_world.Record("cap", {{"Class", "ArmorProtective_Head"}, {"itemLevel", 8}});
    Player& player = SpawnPlayer();
    // The cap is put on after the player was announced, so the summary of that moment lacks it.
    // Only a renewed list can show one piece of equipment and its item level of 8.
    player.AttachItemAction(m_world.Make<Item>("cap").GetObjectId(), EquipLocations::Head);
    SpawnPlayer();  // whose arrival renews the list
    const PlayerNetBasicInfo info = m_players.GetPlayerInfo(player.GetObjectId());
    EXPECT_EQ(info.equipment.size(), 1u);
    EXPECT_EQ(info.itemLevel, 8u);
}

TEST_F(PlayerManagerTest, PlayersAreMadeToWearWhatTheirSummaryLists) {
    // The derived type makes `VerifyPlayerEquipment` callable from here. It is a manager of its
    // own, so the engine's list has no part in this.
    struct : PlayerManagerClient {
        using PlayerManagerClient::VerifyPlayerEquipment;
    } players;
    m_world.Record("cap", {{"Class", "ArmorProtective_Head"}});
    Player& player = m_world.Spawn<Player>("hero");
    const unsigned wornId = m_world.Make<Item>("cap").GetObjectId(), listedId = m_world.Make<Item>("cap").GetObjectId();
    player.AttachItemAction(wornId, EquipLocations::Head);
    PlayerNetBasicInfo info = MakeInfo(player.GetObjectId(), L"", 1, 0, {});
    // The same item is listed for the head and for locations 14 and -2. Just one attached item may
    // come of it, in place of the worn cap.
    for (const int location : {static_cast<int>(EquipLocations::Head), 14, -2}) {
        info.equipment.emplace_back().itemId = listedId;
        info.equipment.back().equipLocation = location;
    }
    players.HandlePlayerUpdate({info});
    // The first pass swaps the cap and logs the mismatch; the second must find everything in
    // order, hence one line in the log.
    for (int i = 0; i < 2; ++i) players.VerifyPlayerEquipment();
    EXPECT_THAT(player.GetAttachedItems(), ElementsAre(listedId));
    EXPECT_EQ(m_world.CountLogged("Player equipment doesn't match server's definitive list"), 1);
}

}  // namespace
}  // namespace GAME
