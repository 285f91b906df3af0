#include "engine/sound/AmbianceManager.h"
#include "game/world/spawning/MonsterPortal.h"
#include "tests/world/spawning/SpawnFixture.h"

namespace GAME {
namespace {

class MonsterPortalTest : public SpawnFixture {
protected:
    MonsterPortal& PlacePortal(Entries record = {}) {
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
    Seconds(1.5f);
    EXPECT_EQ(Count(), 3);
}

TEST_F(MonsterPortalTest, ItClosesForGoodWhenItsChargesAreUsed) {
    const MonsterPortal& portal = PlacePortal({{"numSpawnCharges", 2}, {"resetOnChange", true}});
    Seconds(5);
    EXPECT_EQ(Count(), 2);
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Closed);
    gEngine->GetAmbianceManager()->SetTime(0);
    Seconds(40);
    EXPECT_EQ(Count(), 2);
}

TEST_F(MonsterPortalTest, ItOpensSomeTimeAfterNightfall) {
    for (const char* sound : {"hum", "gong"}) m_world.Record(sound, {{"Class", "SoundPak"}, {"soundFile1", "a.wav"}});
    const MonsterPortal& portal = PlacePortal({{"spawnTime", "Night"}, {"activeSound", "hum"}});
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Closed);
    Seconds(2);
    EXPECT_EQ(Count(), 0);
    gEngine->GetAmbianceManager()->SetTime(0);
    m_world.Frame();
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Opening);
    Seconds(31);
    EXPECT_EQ(portal.GetState(), MonsterPortal::State::Open);
    EXPECT_GT(Count(), 0);
}

// --- Creatures within creatures -------------------------------------------------------------------------------------

TEST_F(MonsterPortalTest, WhatACreatureHoldsComesOutWhenItDies) {
    m_world.Record("brood", {{"spawnMin", 2},
                             {"spawnMax", 2},
                             {"name1", "wolf"},
                             {"weight1", 1},
                             {"name2", "alpha"},
                             {"alwaysSpawn2", true},
                             {"limit2", 1}});
    auto& mother = Place<Monster>({{"characterLife", 10},
                                   {"controller", "mind"},
                                   {"poolToSpawnOnDeath", "brood"},
                                   {"chanceToSpawnOnDeath", 100}});
    EXPECT_EQ(Count("wolf"), 0);
    Kill(mother);
    Seconds(1);
    EXPECT_EQ(Count("wolf"), 2);
    EXPECT_EQ(Count("alpha"), 1);
}

TEST_F(MonsterPortalTest, ACreatureThatHoldsItselfHasAnEnd) {
    m_world.Record("endless", {{"spawnMin", 1}, {"spawnMax", 1}, {"name1", "doll"}, {"weight1", 1}});
    m_world.Record("doll", {{"Class", "Monster"},
                            {"characterLife", 10},
                            {"controller", "mind"},
                            {"poolToSpawnOnDeath", "endless"},
                            {"chanceToSpawnOnDeath", 100}});
    Kill(m_world.Spawn<Monster>("doll"));
    Seconds(1);
    EXPECT_EQ(Count("doll"), 1);
    EXPECT_TRUE(m_world.HasLogged("leads back to itself"));
}

}  // namespace
}  // namespace GAME
