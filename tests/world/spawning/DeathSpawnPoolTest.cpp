#include "tests/world/spawning/SpawnFixture.h"

namespace GAME {
namespace {

class DeathSpawnPoolTest : public SpawnFixture {};

TEST_F(DeathSpawnPoolTest, WhatACreatureHoldsComesOutWhenItDies) {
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

TEST_F(DeathSpawnPoolTest, NoCreatureHoldsMoreThanTheLimit) {
    const std::string pool = AddPool({{"limit1", kMost}, {"alwaysSpawn1", true}, {"spawnMin", kMost}});
    Place<Monster>({{"poolToSpawnOnDeath", pool}, {"chanceToSpawnOnDeath", 100}});
    EXPECT_EQ(m_world.CountObjects("wolf"), 1024);
}

TEST_F(DeathSpawnPoolTest, ACreatureThatHoldsItselfHasAnEnd) {
    m_world.Record("endless", {{"spawnMin", 1}, {"spawnMax", 1}, {"name1", "doll"}, {"weight1", 1}});
    m_world.Record("doll", {{"Class", "Monster"},
                            {"characterLife", 10},
                            {"controller", "mind"},
                            {"poolToSpawnOnDeath", "endless"},
                            {"chanceToSpawnOnDeath", 100}});
    Kill(m_world.Spawn<Monster>("doll"));
    Seconds(1);
    EXPECT_EQ(Count("doll"), 0);
    EXPECT_TRUE(m_world.HasLogged("leads back to itself"));
}

}  // namespace
}  // namespace GAME
