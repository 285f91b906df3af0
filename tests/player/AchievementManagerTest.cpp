/*
 * Checks when achievements unlock: by counted kills, by statistics and standings looked at on a
 * timer, by tokens, and by a direct call. Each test writes records into m_world, has the
 * achievement manager load them as groups, and then feeds it deaths, tokens or frames. The result
 * is read from the captured unlock events, so an achievement that Steamworks already holds shows
 * up as an empty list.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Steamworks.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/AchievementManager.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class AchievementManagerTest : public testing::Test {
protected:
    AchievementManagerTest() {
        m_world.Record("hero", {{"Class", "Player"}, {"characterLife", 10}});
        m_world.Record("wolf", {{"Class", "Pet"}, {"characterLife", 10}});
        m_player = &m_world.Spawn<Player>("hero");
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
        m_world.Frame();
    }
    // Uses the fixed names "achievement" and "group", so it suits tests with a single achievement;
    // the others record and load groups of their own.
    void Load(LoadTable record) {
        m_world.Record("achievement", std::move(record));
        m_world.Record("group", {{"achievements", {"achievement"}}, {"button", "beasts"}});
        gGameEngine->GetAchievementManager()->LoadGroups({"group"});
    }
    std::vector<std::string> GetUnlocked() const {
        std::vector<std::string> ids;
        for (const GameEvent_AchievementUnlocked& event : m_unlocked) ids.push_back(event.achievementId);
        return ids;
    }
    // Sends the event directly, so the dead creature needs no object in the world; just the killer
    // must exist, because it goes in by its id.
    static void SendDeath(const std::string& creature, const Character& killer) {
        GameEvent_CreatureDeath event;
        event.objectName = creature;
        event.killerId = killer.GetObjectId();
        EventManager::Send(event);
    }

    TestWorld m_world;
    // Must stay below m_world, since members are initialised in the order of their declaration and
    // this reference comes out of it.
    std::vector<GameEvent_AchievementUnlocked>& m_unlocked = m_world.Capture<GameEvent_AchievementUnlocked>();
    Player* m_player;
};

TEST_F(AchievementManagerTest, CountsTheKillsOfPlayersAndTheirPets) {
    Load({{"type", "Kill"}, {"id", "boar hunter"}, {"killDbrs", {"records/boar.dbr"}}, {"killCount", 3}});
    Pet& wolf = m_world.Spawn<Pet>("wolf");
    SendDeath("records/boar.dbr", wolf);
    wolf.JoinMe(m_player->GetObjectId(), -1, false, false);
    SendDeath("Records\\Boar.dbr", wolf);
    SendDeath("records/boar.dbr", *m_player);
    SendDeath("records/deer.dbr", *m_player);
    // Three boars are dead by now and the count needed is 3, so the list would not be empty if the
    // kill from before JoinMe counted like the two after it.
    EXPECT_THAT(GetUnlocked(), IsEmpty()) << "the first one was a wild wolf's";
    // The second of these kills is one more than needed and shows that an unlock is not announced
    // twice.
    SendDeath("records/boar.dbr", *m_player);
    SendDeath("records/boar.dbr", *m_player);
    EXPECT_THAT(GetUnlocked(), ElementsAre("boar hunter"));
    EXPECT_TRUE(Steamworks::AchievementIsUnlocked("boar hunter"));
}

TEST_F(AchievementManagerTest, LooksAtStatisticsAndStandingsEveryThreeSeconds) {
    const struct {
        LoadTable record;
        bool isReached;
    } cases[] = {
        {{{"type", "Stat"}, {"id", "crafter"}, {"statName", "NUM_ITEMS_CRAFTED"}, {"statCount", 1}}, true},
        {{{"type", "Stat"}, {"id", "master"}, {"statName", "NUM_ITEMS_CRAFTED"}, {"statCount", 2}}, false},
        {{{"type", "Stat"}, {"id", "nonsense"}, {"statName", "NUM_SNEEZES"}}, false},
        {{{"type", "Stat"}, {"id", "brave"}, {"statName", "PLAYER_LEVEL_HARDCORE"}, {"statCount", 1}}, false},
        {{{"type", "Faction"}, {"id", "indifferent"}, {"factionCount", 21}}, true},
        {{{"type", "Faction"}, {"id", "hated"}, {"factionCount", 1}, {"factionValue", -1}}, false},
        {{{"id", "scripted"}}, false},
    };
    // One crafted item reaches "crafter", which asks for 1, but not "master", which asks for 2.
    m_player->GetPlayStats().ICrafted();
    for (const auto& [record, isReached] : cases) {
        const std::string id = record.GetString("id");
        m_world.Record(id, record);
        m_world.Record(id + " group", {{"achievements", {id}}});
        gGameEngine->GetAchievementManager()->LoadGroups({id + " group"});
    }
    EXPECT_TRUE(m_world.HasLogged("nonsense: there is no \"statName\" \"NUM_SNEEZES\""));
    // 2900 ms stop just short of the check, and the next 100 complete the three seconds.
    m_world.Frame(2900);
    EXPECT_THAT(GetUnlocked(), IsEmpty());
    m_world.Frame(100);
    EXPECT_THAT(GetUnlocked(), ElementsAre("crafter", "indifferent"));
    gGameEngine->UnlockAchievement("scripted");
    // Neither the repeated call nor an id that no group holds may add an event.
    gGameEngine->UnlockAchievement("scripted");
    gGameEngine->UnlockAchievement("unknown");
    EXPECT_THAT(GetUnlocked(), ElementsAre("crafter", "indifferent", "scripted"));
}

TEST_F(AchievementManagerTest, OneThatNeedsNoFactionUnlocksOnLoadingEvenWithoutAPlayer) {
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(0);
    // No frame runs after loading, so the unlock has to happen inside LoadGroups; the record has
    // no factionCount to reach.
    Load({{"type", "Faction"}, {"id", "loner"}});
    EXPECT_THAT(GetUnlocked(), ElementsAre("loner"));
}

TEST_F(AchievementManagerTest, WhatAResetLocksIsCheckedAgain) {
    Steamworks::AchievementUnlock("novice");  // in an earlier run
    Load({{"type", "Stat"}, {"id", "novice"}, {"statName", "PLAYER_LEVEL"}, {"statCount", 1}});
    m_world.Frame(3000);
    EXPECT_THAT(GetUnlocked(), IsEmpty());
    // Until here the level was already sufficient but Steamworks held the achievement, so no event
    // came. The reset makes the next timed check announce it.
    gGameEngine->GetAchievementManager()->Reset();
    m_world.Frame(3000);
    EXPECT_THAT(GetUnlocked(), ElementsAre("novice"));
}

TEST_F(AchievementManagerTest, WhatAResetLocksCanBeEarnedAgain) {
    m_world.Record("hunter",
                   {{"type", "Kill"}, {"id", "hunter"}, {"killDbrs", {"records/boar.dbr"}}, {"killCount", 2}});
    m_world.Record("sworn", {{"type", "Token"}, {"id", "sworn"}, {"tokenName", "oath"}});
    m_world.Record("deeds", {{"achievements", {"hunter", "sworn"}}});
    for (const char* id : {"hunter", "sworn"}) Steamworks::AchievementUnlock(id);  // in an earlier run
    gGameEngine->GetAchievementManager()->LoadGroups({"deeds"});
    // Does everything both achievements ask for and returns how many unlocked. The list must still
    // be empty before the second kill, as killCount is 2. The token is taken away again so that
    // the next call can bestow it anew, and the exchange empties the captured list itself, so each
    // call counts from zero.
    const auto earn = [this] {
        for (int kill = 0; kill < 2; ++kill) {
            EXPECT_THAT(GetUnlocked(), IsEmpty());
            SendDeath("records/boar.dbr", *m_player);
        }
        m_player->BestowTokenNow("oath");
        m_player->RemoveTokenNow("oath");
        return std::exchange(m_unlocked, {}).size();
    };
    EXPECT_EQ(earn(), 0u);
    // The second round shows that a reset also works on what was earned after an earlier reset,
    // with the kills counted from the start again.
    for (int run = 0; run < 2; ++run) {
        gGameEngine->GetAchievementManager()->Reset();
        EXPECT_EQ(earn(), 2u) << run;
        EXPECT_EQ(earn(), 0u) << run;
    }
}

TEST_F(AchievementManagerTest, ATokenUnlocksAllThatWaitForIt) {
    // Two of the three wait for "oath" and "free" for "pardon". The group lists "free" between the
    // others, so the first token has to pass over it and still reach "bound".
    for (const char* id : {"sworn", "bound", "free"})
        m_world.Record(id,
                       {{"type", "Token"}, {"id", id}, {"tokenName", id == std::string("free") ? "pardon" : "oath"}});
    m_world.Record("vows", {{"achievements", {"sworn", "free", "bound"}}});
    gGameEngine->GetAchievementManager()->LoadGroups({"vows"});
    m_player->BestowTokenNow("oath");
    EXPECT_THAT(GetUnlocked(), ElementsAre("sworn", "bound"));
    m_player->BestowTokenNow("pardon");
    EXPECT_THAT(GetUnlocked(), ElementsAre("sworn", "bound", "free"));
}

}  // namespace
}  // namespace GAME
