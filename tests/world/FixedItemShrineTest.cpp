/*
 * Checks how a shrine answers a use: it gives its bonus in pulses to friends around it, rests, and
 * is ready again unless it serves only once. Each test places a shrine from a record, asks for the
 * use and lets frames run, because the states and pulses follow with time. The records give their
 * times in seconds and the frames take milliseconds, so 95 frames of 100 are 9.5 seconds of a
 * shrine's life.
 */
#include "engine/map/MinimapGameNugget.h"
#include "game/foundation/GameEvents.h"
#include "game/world/FixedItemShrine.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

using State = FixedItem_State;

class FixedItemShrineTest : public UseFixture {
protected:
    // Pass only keys that aren't in the list below, since it is appended to the caller's entries
    // and not merged with them.
    FixedItemShrine& PlaceShrine(std::vector<LoadTable::Entry> more = {}) {
        more.insert(more.end(), {{"shrineActiveTime", 10},
                                 {"shrineDormantTime", 5},
                                 {"shrineSampleTime", 2},
                                 {"shrineRadius", 10},
                                 {"bonusLifePoints", 1}});
        return Place<FixedItemShrine>(more);
    }
    // States and their lengths in seconds, as they follow on a use.
    std::vector<std::pair<State, int>> Watch(const FixedItem& shrine, int seconds) {
        std::vector<std::pair<State, int>> states;
        // Half a second goes by first, so that the samples fall between the whole seconds at which
        // states change. An active time of 10 is seen at 0.5 to 9.5 and counts as 10.
        m_world.Frames(5, 100);
        for (int i = 0; i < seconds; ++i) {
            const State state = shrine.GetFixedItemState();
            // Only the last entry is compared, so a state that comes back later gets an entry of
            // its own.
            if (states.empty() || states.back().first != state) states.emplace_back(state, 0);
            ++states.back().second;
            m_world.Frames(10, 100);
        }
        return states;
    }
};

TEST_F(FixedItemShrineTest, GivesItsBonusInPulsesToFriendsNearIt) {
    Player& near = SpawnPlayer({-4, 0, 0});
    Player& far = SpawnPlayer({-30, 0, 0});
    // Full life would hide the bonus, so everyone starts with 50 missing.
    for (Player* player : {m_player, &near, &far}) player->SubtractLife(50, {}, false, false);
    const auto& uses = m_world.Capture<GameEvent_FixedItemUse>();
    FixedItemShrine& shrine = PlaceShrine();
    shrine.RequestToUse(GetPlayerId());
    const float before = near.GetCurrentLife();
    m_world.Frames(2);
    EXPECT_FLOAT_EQ(near.GetCurrentLife(), before + 1) << "the first one comes at once";
    m_world.Frames(95, 100);
    // Five pulses by now, at 0, 2, 4, 6 and 8 seconds.
    EXPECT_FLOAT_EQ(near.GetCurrentLife(), before + 5);
    m_world.Frames(100, 100);
    EXPECT_FLOAT_EQ(near.GetCurrentLife(), before + 6) << "the last one comes as it ends";
    EXPECT_FLOAT_EQ(far.GetCurrentLife(), 50);
    EXPECT_EQ(uses.size(), 1u) << "quests count them";
}

TEST_F(FixedItemShrineTest, WithoutASampleTimeItPulsesOnceForEachUse) {
    m_player->SubtractLife(50, {}, false, false);
    auto& shrine = Place<FixedItemShrine>({{"shrineActiveTime", 1}, {"shrineRadius", 10}, {"bonusLifePoints", 1}});
    // The record names no dormant time, and the two seconds of a round outlast the active one, so
    // the second use finds the shrine ready.
    for (const float life : {51.0f, 52.0f}) {
        shrine.RequestToUse(GetPlayerId());
        Seconds(2);
        EXPECT_FLOAT_EQ(m_player->GetCurrentLife(), life);
    }
}

TEST_F(FixedItemShrineTest, WorksThenRestsThenIsReadyAgain) {
    FixedItemShrine& shrine = PlaceShrine();
    EXPECT_TRUE(shrine.IsOfInterest());
    shrine.RequestToUse(GetPlayerId());
    using testing::ElementsAre;
    using testing::Pair;
    EXPECT_THAT(Watch(shrine, 17), ElementsAre(Pair(State::Active, 10), Pair(State::Dormant, 5), Pair(State::Idle, 2)));

    FixedItemShrine& once = PlaceShrine({{"oneTimeUse", true}});
    once.RequestToUse(GetPlayerId());
    // Twenty seconds of rest are far more than the dormant time of 5: after its one use it doesn't
    // return to Idle.
    EXPECT_THAT(Watch(once, 30), ElementsAre(Pair(State::Active, 10), Pair(State::Dormant, 20)));
    std::vector<MinimapGameNugget> map;
    once.AppendDetailMapData(map);
    EXPECT_TRUE(map.empty());
}

TEST_F(FixedItemShrineTest, AClipLeadsFromOneStateToTheNext) {
    FixedItemShrine& shrine = PlaceShrine({{"idleToActiveAnimation", "open.anm"}, {"activeAnimation", "idle.anm"}});
    shrine.RequestToUse(GetPlayerId());
    // The clip holds the shrine in the state between for about a second, so the samples at 0.9 and
    // 1.1 lie on both sides of its end.
    Seconds(0.9f);
    EXPECT_EQ(shrine.GetFixedItemState(), State::IdleToActive);
    Seconds(0.2f);
    EXPECT_EQ(shrine.GetFixedItemState(), State::Active);
    EXPECT_EQ(shrine.GetCurrentAnimation()->GetName(), "idle.anm");
}

TEST_F(FixedItemShrineTest, OneThatWasSavedOnTheWayArrives) {
    FixedItemShrine& shrine = PlaceShrine({{"dormantToIdleAnimation", "open.anm"}});
    shrine.SetFixedItemState(State::DormantToIdle, 0, false, true);
    // The save must happen in the middle of the change, or the reload would prove nothing.
    ASSERT_EQ(shrine.GetFixedItemState(), State::DormantToIdle);
    EXPECT_TRUE(Reload(shrine).IsOfInterest());
}

TEST_F(FixedItemShrineTest, ALockedOneDoesNothing) {
    FixedItemShrine& shrine = PlaceShrine({{"locked", true}});
    shrine.RequestToUse(GetPlayerId());
    Seconds(1);
    EXPECT_EQ(shrine.GetFixedItemState(), State::Idle);
    EXPECT_FALSE(shrine.IsOfInterest());
}

}  // namespace
}  // namespace GAME
