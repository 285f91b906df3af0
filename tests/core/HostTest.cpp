/*
 * Exercises the engine's dealings with the player in front of the screen: notices, chat lines,
 * tutorial pages, the caravan window, map entries and level limits. The fixture spawns one player,
 * names her and makes her the main player, then runs a frame before a test begins. The tests call
 * the global gGameEngine directly and read its state back, either as a returned list or as events
 * captured by the world. A test that hands the engine a UI object on its stack has to take it back
 * before that object dies.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/world/Region.h"
#include "engine/world/SectorData.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {

using testing::ElementsAre;
using testing::Field;

// Counts the goodbyes it is told to say. It is registered so that a record can name it as its
// "Class" and the world can spawn it like a driver from the game's data.
class PoliteDriver : public NpcCaravan {
    GAME_CLASS(PoliteDriver)
public:
    void SayGoodbye() override { ++goodbyes; }
    int goodbyes = 0;
};
REGISTER_CLASS(PoliteDriver, NpcCaravan)

namespace {

class HostTest : public testing::Test {
protected:
    HostTest() {
        m_world.Record("player", {{"Class", "Player"}, {"characterLife", 100}});
        m_player = &m_world.Spawn<Player>("player");
        m_player->SetPlayerName(L"Anna");
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
        m_world.Frame();
    }

    // Empties the queue after copying the texts, so each expectation sees only the notices added
    // since the previous call.
    std::vector<std::wstring> TakeNotices() {
        std::vector<std::wstring> texts;
        for (const UINotification& notice : gGameEngine->GetUINotifications()) texts.push_back(notice.text);
        gGameEngine->ClearUINotifications();
        return texts;
    }

    TestWorld m_world;
    Player* m_player;
};

// The last argument decides: with false a notice joins the queue, with true it displaces what
// waits there, so "one" is gone when "two" arrives.
TEST_F(HostTest, NoticesQueueOrTakeTheRoom) {
    gGameEngine->AddUINotification(UINotification::kNotice, L"one", false);
    gGameEngine->AddUINotification(UINotification::kNotice, L"two", false);
    EXPECT_THAT(TakeNotices(), ElementsAre(L"one", L"two"));
    gGameEngine->AddUINotification(UINotification::kNotice, L"one", false);
    gGameEngine->AddUINotification(UINotification::kNotice, L"two", true);
    EXPECT_THAT(TakeNotices(), ElementsAre(L"two"));
}

TEST_F(HostTest, OldChatLinesMakeRoom) {
    for (int i = 0; i < 250; ++i) gGameEngine->AddChatMessage(L"Anna", std::to_wstring(i), 1, m_player);
    ASSERT_EQ(gGameEngine->GetChatLines().size(), 200u);
    EXPECT_EQ(gGameEngine->GetChatLines().front().second, L"50");
    EXPECT_EQ(gGameEngine->GetChatLines().back().speakerId, m_player->GetObjectId());
}

TEST_F(HostTest, RefusalsToTalkSayWhy) {
    const unsigned player = m_player->GetObjectId();
    // Neither a response for player 0 nor a shrine response with code 0 may leave a notice.
    gGameEngine->EngageNpcResponse(0, 0, false, false);
    gGameEngine->EngageShrineResponse(player, 0, 0);
    EXPECT_THAT(TakeNotices(), testing::IsEmpty());

    // The expected texts are the bare tags because this test records no text for them. Code 99 has
    // no tag here, yet it still has to produce exactly one notice.
    const std::pair<unsigned, const wchar_t*> refusals[] = {
        {1, L"tagShrineBusy"}, {2, L"tagShrineHostActivated"}, {3, L"tagShrineLocked"}, {99, L""}};
    for (const auto& [code, text] : refusals) {
        gGameEngine->EngageShrineResponse(player, 0, code);
        EXPECT_THAT(TakeNotices(), ElementsAre(text));
    }
    gGameEngine->EngageContainerResponse(player, 0);
    EXPECT_THAT(TakeNotices(), ElementsAre(L"tagTroveBusy"));
    gGameEngine->EngageNpcResponse(player, 0, false, false);
    EXPECT_THAT(TakeNotices(), ElementsAre(L"tagNpcConversationBusy"));
}

TEST_F(HostTest, TheCaravanDriverSaysGoodbyeOnce) {
    struct Host : GameUIInterface {
        bool ShowCaravanWindow(unsigned) override { return true; }
    } host;
    m_world.Record("driver", {{"Class", "PoliteDriver"}});
    PoliteDriver& driver = m_world.Spawn<PoliteDriver>("driver");
    // Without a UI there is nobody to show the window, so the call reports failure.
    EXPECT_FALSE(gGameEngine->DisplayCaravanWindow(driver.GetObjectId()));
    gGameEngine->SetUI(&host);
    EXPECT_TRUE(gGameEngine->DisplayCaravanWindow(driver.GetObjectId()));
    gGameEngine->CaravanGoodbye();
    // The first goodbye ends the conversation. The second finds no driver to address, so the count
    // stays at 1.
    gGameEngine->CaravanGoodbye();
    EXPECT_EQ(driver.goodbyes, 1);
    // The host lives on this test's stack, and the engine would otherwise keep a pointer to a dead
    // object.
    gGameEngine->SetUI(nullptr);
}

// Pages are listed in the order of unlocking, not by number, so 63 stands before 5. Only an unlock
// with true sends an event, a repeated one does nothing, and 64 is refused altogether. After a
// reset page 5 can be unlocked anew.
TEST_F(HostTest, TutorialPagesUnlockOnceInTheirOrder) {
    std::vector<GameEvent_Tutorial>& events = m_world.Capture<GameEvent_Tutorial>();
    gGameEngine->UnlockTutorialPage(63, true);
    gGameEngine->UnlockTutorialPage(5, false);
    gGameEngine->UnlockTutorialPage(63, true);
    gGameEngine->UnlockTutorialPage(64, true);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(63, 5));
    EXPECT_THAT(events, ElementsAre(Field(&GameEvent_Tutorial::page, 63)));
    gGameEngine->ResetTutorialState();
    gGameEngine->UnlockTutorialPage(5, false);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(5));
}

TEST_F(HostTest, WhoForgetsHisPotionIsToldOfIt) {
    gGameEngine->GetTutorialProgress().potionPickedUp = true;
    m_world.Frames(5, 1000);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), testing::IsEmpty());
    // Five frames at full life brought no page, so the hint needs the wound as well as the potion.
    // Taking 70 of 100 life starts the wait: two frames of 1000 are too short, four are enough for
    // page 30.
    m_player->SubtractLife(70, {}, true, false);
    m_world.Frames(2, 1000);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), testing::IsEmpty());
    m_world.Frames(2, 1000);
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), ElementsAre(30));
}

TEST_F(HostTest, TheMapShowsPlayersAndTheOwnGrave) {
    m_world.Text("tagGrave01", L"Grave of %s");
    gGameEngine->CreateGravestone();
    std::vector<MinimapGameNugget> entries;
    gGameEngine->GetDetailMapData(entries, {&m_world.GetRegion(), {}});
    // Compares only these three fields. The grave's direction is checked on its own below.
    const auto entry = [](int kind, const wchar_t* label, bool isLocal) {
        return testing::AllOf(Field(&MinimapGameNugget::kind, kind), Field(&MinimapGameNugget::label, label),
                              Field(&MinimapGameNugget::localPlayer, isLocal));
    };
    EXPECT_THAT(entries, ElementsAre(entry(MinimapGameNugget::kOwnGrave, L"Grave of Anna", false),
                                     entry(MinimapGameNugget::kPlayer, L"Anna", true)));
    EXPECT_EQ(entries.front().direction, Vec3(0, 0, -1));
}

TEST_F(HostTest, LevelLimitsFollowTheSectorAndTheDifficulty) {
    // The sevens are markers: a lookup that fails must leave them alone, as the check of minLevel
    // shows.
    unsigned minLevel = 7, maxLevel = 7;
    int offset = 7;
    const auto get = [&](unsigned difficulty) {
        return gGameEngine->GetLevelLimits(m_player->GetCoords(), difficulty, minLevel, maxLevel, offset);
    };
    EXPECT_FALSE(get(0));
    EXPECT_EQ(minLevel, 7u);
    EXPECT_TRUE(m_world.HasLogged("GameEngine: level data unavailable when accessing limit layer for region test"));
    m_world.ClearLogs();

    SectorLayers layers;
    layers.Add(kLevelLimitLayer, 3, {0, 0, 1024, 1024});
    m_world.GetRegion().SetSectorLayers(layers);
    // One value per difficulty. Difficulty 2 reads the third of each list, giving 40, 50 and 2,
    // while 5 lies past the end and falls back to the first, so minLevel becomes 1.
    SectorDataManager::Get()->SetSectorData(
        kLevelLimitLayer, 3, {.minLevel = {1, 20, 40}, .maxLevel = {10, 30, 50}, .levelOffset = {0, -1, 2}});
    EXPECT_TRUE(get(2));
    EXPECT_EQ(std::tuple(minLevel, maxLevel, offset), std::tuple(40u, 50u, 2));
    EXPECT_TRUE(get(5));
    EXPECT_EQ(minLevel, 1u);
}

}  // namespace
}  // namespace GAME
