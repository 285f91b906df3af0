/*
 * Checks when a portal opens, what it spawns and when it stops. Time of day decides whether it may
 * open, weights choose its pool, and delay, population and charges limit its spawning. The tests
 * place portals, let the world run and count the monsters, some of them across a reload of the
 * level. Since the monsters of earlier portals stay in the world, a test with several rounds
 * destroys them or includes them in its numbers.
 */
#include "engine/sound/AmbianceManager.h"
#include "game/world/spawning/MonsterPortal.h"
#include "tests/world/spawning/SpawnFixture.h"

namespace GAME {
namespace {

class MonsterPortalTest : public SpawnFixture {
protected:
    MonsterPortal& PlacePortal(Entries record = {}) {
        // The defaults go behind the caller's entries and replace none, so a key given by both is
        // in the list twice, the caller's first.
        record.insert(record.end(), {{"portalEnabled", true},
                                     {"pool1", AddPool()},
                                     {"weight1", 1000000},
                                     {"minSpawnDelay", 1},
                                     {"maxSpawnDelay", 1},
                                     {"maxPopulation", 3},
                                     {"minSpawnLevel", 7},
                                     {"maxSpawnLevel", 9}});
        return Place<MonsterPortal>(std::move(record));
    }
};

TEST_F(MonsterPortalTest, ItKeepsANumberOfMonstersAlive) {
    const MonsterPortal& portal = PlacePortal({{"spawnMode", "Radial"}});
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Open);
    EXPECT_EQ(Count(), 1);
    Seconds(10);
    ASSERT_EQ(Count(), 3);
    EXPECT_EQ(GetMonsters().front()->GetCharLevel(), 7u);
    Kill(*GetMonsters().front());
    // With a delay of one second, this is time enough for one replacement.
    Seconds(1.5f);
    EXPECT_EQ(Count(), 3);
}

TEST_F(MonsterPortalTest, ANegativePopulationIsNoLimit) {
    Place<MonsterPortal>({{"portalEnabled", true}, {"pool1", AddPool()}, {"weight1", kMost}, {"maxPopulation", -1}});
    m_world.Frames(4);
    // One monster comes with the placing and one more in each of the four frames.
    EXPECT_EQ(Count(), 5);
}

TEST_F(MonsterPortalTest, ItsPoolsShareItByTheirWeightsHoweverSmall) {
    const std::string wolves = AddPool(), alphas = AddPool({{"name1", "alpha"}});
    constexpr int kPortals = 200;
    struct Case {
        int wolfWeight, alphaWeight, numWolves;
    };
    // With both weights at 0 the first pool supplies every monster.
    for (const Case& test : {Case{1, 0, kPortals}, {0, 1, 0}, {0, 0, kPortals}, {1, 1, kPortals / 2}}) {
        for (int i = 0; i < kPortals; ++i) {
            Place<MonsterPortal>({{"portalEnabled", true},
                                  {"pool1", wolves},
                                  {"weight1", test.wolfWeight},
                                  {"pool2", alphas},
                                  {"weight2", test.alphaWeight},
                                  {"numSpawnCharges", 1},
                                  {"maxPopulation", 1}});
        }
        EXPECT_EQ(Count(), kPortals) << test.wolfWeight << ", " << test.alphaWeight;
        // Results of 0 or 200 wolves leave nothing to chance and must be exact. An even split
        // expects 100 with a standard deviation of about 7, so 30 is more than four of these.
        const bool isSure = test.numWolves % kPortals == 0;
        EXPECT_NEAR(Count("wolf"), test.numWolves, isSure ? 0 : 30) << test.wolfWeight << ", " << test.alphaWeight;
        // The old portals stay, but their single charge is used, so the next case starts from zero
        // and counts its own monsters only.
        for (Monster* monster : GetMonsters()) ObjectManager::DestroyObject(monster);
    }
}

// Two draws for each choice of a pool, and one for each turn to spawn.
TEST_F(MonsterPortalTest, ByDayItChoosesItsPoolAgainAtItsFirstTurn) {
    const std::string record =
        Write<MonsterPortal>({{"portalEnabled", true}, {"pool1", AddPool()}, {"weight1", kMost}});
    for (const auto& [time, numDraws] : {std::pair{0.0, 3}, {0.5, 5}}) {
        gEngine->GetAmbianceManager()->SetTime(time);
        auto& portal = m_world.Spawn<MonsterPortal>(record);
        // A copy of the generator, taken after Spawn, is moved on by the expected draws. At time 0
        // that is one choice and one turn, 2 + 1 = 3; at 0.5 a second choice makes it 5.
        RandomUniform expected;
        expected.SetState(gGameEngine->GetRandomGen().GetState());
        for (int i = 0; i < numDraws; ++i) expected.Next();
        m_world.Frame();
        EXPECT_EQ(gGameEngine->GetRandomGen().GetState(), expected.GetState()) << time;
        ObjectManager::DestroyObject(&portal);
    }
}

TEST_F(MonsterPortalTest, ItClosesForGoodWhenItsChargesAreUsed) {
    const MonsterPortal& portal = PlacePortal({{"numSpawnCharges", 2}, {"resetOnChange", true}});
    Seconds(5);
    EXPECT_EQ(Count(), 2);
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Closed);
    gEngine->GetAmbianceManager()->SetTime(0);
    // Longer than the 31 seconds in which a night portal opens, so a mere delay can't pass for
    // staying closed.
    Seconds(40);
    EXPECT_EQ(Count(), 2);
}

TEST_F(MonsterPortalTest, ItsLimitsHoldAtEveryVisit) {
    PlacePortal();
    ReloadLevel();
    Seconds(10);
    EXPECT_EQ(Count(), 3);
    ReloadLevel();
    Seconds(10);
    EXPECT_EQ(Count(), 3);

    auto* portal = &PlacePortal({{"numSpawnCharges", 2}});
    for (int visit = 0; visit < 2; ++visit) {
        // Reload returns a new portal, and the old pointer must not be used again. The charge
        // spent at placing has to be remembered: 3 monsters of the first portal and 2 of this one
        // make 5 on both visits.
        portal = &Reload(*portal);
        Seconds(5);
        EXPECT_EQ(Count(), 5);
        EXPECT_EQ(portal->GetState(), MonsterPortal::State::Closed);
    }
}

TEST_F(MonsterPortalTest, ADayThatBreaksElsewhereRefillsItsChargesToo) {
    for (const bool isWholeDay : {false, true}) {
        gEngine->GetAmbianceManager()->SetTime(0.5);
        PlacePortal({{"numSpawnCharges", 2}, {"resetOnChange", true}, {"maxPopulation", 9}});
        ASSERT_EQ(Count(), 1);
        gEngine->GetWorld()->UnloadLevel(&m_world.GetRegion());
        gEngine->GetAmbianceManager()->SetTime(0);
        // Now the time is the same as when the level was unloaded, so comparing the two times
        // wouldn't show that a day has passed.
        if (isWholeDay) gEngine->GetAmbianceManager()->SetTime(0.5);
        ReloadLevel();
        Seconds(5);
        // One from before and two from the refilled charges; without the refill only one charge
        // would be left, making 2.
        EXPECT_EQ(Count(), 3) << isWholeDay;
        for (Monster* monster : GetMonsters()) ObjectManager::DestroyObject(monster);
    }
}

TEST_F(MonsterPortalTest, ItOpensSomeTimeAfterNightfall) {
    const MonsterPortal& portal = PlacePortal({{"spawnTime", "Night"}});
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Closed);
    Seconds(2);
    EXPECT_EQ(Count(), 0);
    gEngine->GetAmbianceManager()->SetTime(0);
    m_world.Frame();
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Opening);
    Seconds(31);
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Open);
    // The moment of opening within the 31 seconds isn't fixed here, so neither is the number of
    // monsters.
    EXPECT_GT(Count(), 0);
}

}  // namespace
}  // namespace GAME
