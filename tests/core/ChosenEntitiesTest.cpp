/*
 * Checks choices that a group of entities shares: which single member exists for a given game
 * seed, and which index its members have in common. Groups are tied together by unique ids, so
 * each test spawns entities and registers their ids before it asks the game engine.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/world/Entity.h"
#include "engine/world/InstanceGroups.h"
#include "game/core/GameEngine.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

class ChosenEntitiesTest : public testing::Test {
protected:
    ChosenEntitiesTest() { m_world.Record("thing", {{"Class", "Entity"}}); }

    // The ids go into the group in the order of the returned entities, and each call makes a
    // separate group, even for the same type.
    std::vector<Entity*> MakeGroup(const std::string& type, int count) {
        std::vector<Entity*> entities;
        std::vector<UniqueId> ids;
        for (int i = 0; i < count; ++i) {
            entities.push_back(&m_world.Spawn<Entity>("thing"));
            ids.push_back(UniqueId::Generate());
            entities.back()->SetUniqueID(ids.back());
        }
        InstanceGroupManager::Get()->AddGroup(type, ids);
        return entities;
    }

    TestWorld m_world;
};

TEST_F(ChosenEntitiesTest, OneOfAGroupExistsByTheSeedOfTheGame) {
    const std::vector<Entity*> group = MakeGroup("Unique Entities", 5);
    std::set<long> chosenPlaces;
    for (unsigned seed = 1; seed <= 50; ++seed) {
        gEngine->GetGameInfo()->SetSeed(seed);
        // The second argument is the answer for an entity without a group, as the loner below
        // shows; false keeps such an entity from counting as chosen.
        const auto isSelected = [](const Entity* entity) { return gGameEngine->IsUniqueEntitySelected(entity, false); };
        EXPECT_EQ(std::ranges::count_if(group, isSelected), 1);
        chosenPlaces.insert(std::ranges::find_if(group, isSelected) - group.begin());
    }
    // Every place must win at least once. With an even choice, 50 seeds miss a given one of 5
    // places with a chance of 0.8^50, about 1 in 70,000.
    EXPECT_EQ(chosenPlaces.size(), 5u);

    const Entity& loner = m_world.Spawn<Entity>("thing");
    EXPECT_TRUE(gGameEngine->IsUniqueEntitySelected(&loner, true));
    EXPECT_FALSE(gGameEngine->IsUniqueEntitySelected(&loner, false));
}

TEST_F(ChosenEntitiesTest, UnifiedEntitiesChooseAlike) {
    const std::vector<Entity*> group = MakeGroup("Unified Entities", 2), other = MakeGroup("Unified Entities", 1);
    // A value that no lookup would give, to show that failed lookups leave the variable alone.
    unsigned index = 99;
    EXPECT_FALSE(gGameEngine->GetEntityUnificationIndex(group[0], index));
    gGameEngine->SetEntityUnificationIndex(group[0], 3);
    EXPECT_FALSE(gGameEngine->GetEntityUnificationIndex(other[0], index));
    EXPECT_EQ(index, 99u);
    // Set through the first member, read through the second: the index belongs to the group.
    EXPECT_TRUE(gGameEngine->GetEntityUnificationIndex(group[1], index));
    EXPECT_EQ(index, 3u);

    // Leaving the game forgets the indices, so that they don't carry over into the next one.
    gGameEngine->ExitPlayingMode();
    EXPECT_FALSE(gGameEngine->GetEntityUnificationIndex(group[1], index));
}

}  // namespace
}  // namespace GAME
