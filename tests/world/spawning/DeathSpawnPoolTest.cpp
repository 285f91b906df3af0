/*
 * Checks which creatures and items a monster holds for its death, and that they come out only when
 * it is killed. The held ones are made while the monster still lives, so CountObjects finds them
 * before any kill, whereas Count sees them once they are released. The tests that kill run the
 * world for a second before they look.
 */
#include "game/world/FixedItemContainer.h"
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
    // Both draws give wolves, and the alpha comes on top of them: alwaysSpawn2 takes no share of
    // the spawnMin of 2.
    EXPECT_EQ(Count("wolf"), 2);
    EXPECT_EQ(Count("alpha"), 1);
}

TEST_F(DeathSpawnPoolTest, AChestComesOutWhole) {
    // The weights add up to -1000000, yet the chest must be chosen: a negative weight counts for
    // nothing and takes nothing from the others.
    const std::string pool = AddPool({{"weight1", -2000000}, {"name2", "chest"}, {"weight2", 1000000}});
    Kill(Place<Monster>(
        {{"characterLife", 10}, {"controller", "mind"}, {"poolToSpawnOnDeath", pool}, {"chanceToSpawnOnDeath", 100}}));
    Seconds(1);
    std::vector<FixedItemContainer*> chests;
    GetEntitiesInSphere(chests, &m_world.GetRegion(), {TestWorld::kMiddle, 20});
    ASSERT_EQ(chests.size(), 1u);
    EXPECT_TRUE(chests.front()->HasMesh());
}

TEST_F(DeathSpawnPoolTest, NoCreatureHoldsMoreThanTheLimit) {
    const std::string pool = AddPool({{"limit1", kMost}, {"alwaysSpawn1", true}, {"spawnMin", kMost}});
    Place<Monster>({{"poolToSpawnOnDeath", pool}, {"chanceToSpawnOnDeath", 100}});
    // The monster isn't killed here, so these are the held wolves, cut off at 1024 whatever the
    // record demands.
    EXPECT_EQ(m_world.CountObjects("wolf"), 1024);
}

TEST_F(DeathSpawnPoolTest, ACreatureThatHoldsItselfHasAnEnd) {
    m_world.Record("endless", {{"name1", "doll"}, {"alwaysSpawn1", true}});
    m_world.Record("doll", {{"Class", "Monster"},
                            {"characterLife", 10},
                            {"controller", "mind"},
                            {"poolToSpawnOnDeath", "endless"},
                            {"chanceToSpawnOnDeath", 100}});
    Kill(m_world.Spawn<Monster>("doll"));
    Seconds(1);
    EXPECT_EQ(Count("doll"), 0);
    // The loop is found and logged once, and no doll comes out of the dead one.
    EXPECT_EQ(m_world.CountLogged("leads back to itself"), 1);
}

}  // namespace
}  // namespace GAME
