/*
 * Gives skills that put things into the world to a hunter, a player or a beast, lets game time
 * pass and counts what stands there. The fixture records the creatures, and each test records a
 * skill with its own values. Walls are cast, while generators and the death spawn need only be
 * learned. GetStones and GetSteps see living stones near the hunter, whereas CountNear takes in
 * other entities around the field and doesn't ask whether they live.
 */
#include <algorithm>

#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/PetPen.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/summoning/Skill_DefensiveWall.h"
#include "game/skills/summoning/Skill_MonsterGenerator.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

class WallsAndGenerators : public BuffFixture {
protected:
    WallsAndGenerators() {
        m_world.Record("mind", {{"Class", "ControllerMonster"}});
        // Both have 50 life, but only "stone" is a name that GetStones counts.
        for (const char* name : {"stone", "mortal"}) {
            m_world.Record(name,
                           {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5}, {"controller", "mind"}});
        }
        m_world.Record("chest", {{"Class", "Actor"}});
    }

    // Of those that live.
    std::vector<Character*> GetStones() const {
        std::vector<Character*> stones;
        ForEachCharacter(FindAround(*m_hunter, 30, true), [&](Character& character) {
            if (character.GetObjectName() == "stone" && character.IsAlive()) stones.push_back(&character);
        });
        return stones;
    }
    std::vector<Vec3> GetSteps() const {
        std::vector<Vec3> steps;
        // Offsets keep the order in which the search found the stones, and the row test relies on
        // it.
        for (const Character* stone : GetStones()) steps.push_back(stone->GetCoords() - m_hunter->GetCoords());
        return steps;
    }
    size_t CountNear(const char* record) {
        std::vector<Entity*> near;
        // Isn't limited to characters, so it finds the chest, which is a plain Actor.
        GetEntitiesInSphere(near, &m_world.GetRegion(), {kField, 20});
        return std::ranges::count(near, record, &Entity::GetObjectName);
    }
    Entries Stones(Entries more) const {
        more.emplace_back("spawnObjects", "stone");
        return more;
    }
};

TEST_F(WallsAndGenerators, RingsOfWallsStandForTheirTime) {
    // An angle of 45 puts 360 / 45 = 8 stones on a ring, so two rings have 16. The inner ring has
    // distance 3, the outer one 3 + 3 = 6.
    auto& skill = Learn<Skill_DefensiveWall>(*m_hunter, Stones({{"spawnObjectsTimeToLive", 2},
                                                                {"spawnObjectsNumberOfRings", 2},
                                                                {"spawnObjectsSpacingAngle", 45},
                                                                {"spawnObjectsDistanceInnerCircle", 3},
                                                                {"spawnObjectsDistanceIncrement", 3},
                                                                {"skillManaCost", 10}}));
    for (int cast = 1; cast <= 2; ++cast) {
        Cast(*m_hunter, skill);
        m_world.Frame();
        EXPECT_EQ(GetStones().size(), 16u) << "a second cast replaces the first";
        EXPECT_NEAR(m_hunter->GetCurrentMana(), 100 - 10 * cast, 1);
    }
    for (const Vec3& step : GetSteps()) {
        // The offsets are longer than the record's distances by the square root of 2: about 4.24
        // for 3 and 8.49 for 6. The division brings them back to the record's numbers.
        const float distance = step.Length() / 1.4142135f;
        EXPECT_TRUE(std::abs(distance - 3) < 0.1f || std::abs(distance - 6) < 0.1f) << distance;
    }
    // The time to live is in seconds, the waits in milliseconds: after 1500 the walls still stand,
    // after 2500 in all they are gone.
    Wait(1500);
    EXPECT_EQ(GetStones().size(), 16u);
    Wait(1000);
    EXPECT_EQ(GetStones().size(), 0u);
}

TEST_F(WallsAndGenerators, ARowStandsAcrossOrAlongTheCastersView) {
    struct Case {
        const char* direction;
        int count;
        std::vector<Vec3> steps;
    };
    // Across the view, four stones 2 apart are centred, so they run from -3 to 3 at distance 4.
    // Along it, the first stands at 4 and each further one 2 beyond: 4, 6, 8.
    for (const Case& row : {Case{"X", 4, {{-3, 0, 4}, {-1, 0, 4}, {1, 0, 4}, {3, 0, 4}}},
                            Case{"Z", 3, {{0, 0, 4}, {0, 0, 6}, {0, 0, 8}}}}) {
        auto& skill = Learn<Skill_DefensiveLine>(*m_hunter, Stones({{"spawnDirection", row.direction},
                                                                    {"spawnObjectsCount", row.count},
                                                                    {"spawnObjectsDistance", 4},
                                                                    {"spawnObjectsSpacing", 2},
                                                                    {"pointBlank", true}}));
        Cast(*m_hunter, skill);
        const std::vector<Vec3> steps = GetSteps();
        // Must end the test on a mismatch, since the loop below uses one index for both lists.
        ASSERT_EQ(steps.size(), row.steps.size());
        for (size_t i = 0; i < steps.size(); ++i) EXPECT_LT((steps[i] - row.steps[i]).Length(), 0.1f) << i;
        // The first row has to be gone before the next case, or GetSteps would return its stones
        // too.
        skill.StopSkill(*m_hunter);
        Wait(200);
        EXPECT_EQ(GetStones().size(), 0u);
    }
}

TEST_F(WallsAndGenerators, AGeneratorReplacesWhatDied) {
    const auto& skill = Learn<Skill_MonsterGenerator>(
        *m_hunter, {{"spawnObjects", {"stone", "stone"}}, {"petLimit", 3}, {"petBurstSpawn", 2}, {"petPeriod", 1}});
    EXPECT_EQ(skill.GetCurrentLevel(), 1u);
    const auto count = [this] {
        int number = 0;
        for (const PetPen::Entry& entry : m_hunter->GetPetPen().GetPets()) {
            // A pet counts only if its id still leads to a monster and that monster lives. The
            // condition adds 1 or 0.
            const auto* monster = ObjectManager::GetObject<Monster>(entry.petId);
            number += monster && monster->IsAlive();
        }
        return number;
    };
    Wait(200);
    EXPECT_EQ(count(), 2);
    // A second burst of 2 would make 4, but the limit of 3 lets in only one more.
    Wait(1000);
    EXPECT_EQ(count(), 3);
    Wait(2000);
    EXPECT_EQ(count(), 3);
    // The damage far exceeds the 50 life. The gap isn't filled at once: the count is 2 after 100
    // ms and back at 3 only after a further period.
    Hurt(*ObjectManager::GetObject<Monster>(m_hunter->GetPetPen().GetPets()[0].petId), 1000, CombatAttributeType::Fire);
    Wait(100);
    EXPECT_EQ(count(), 2);
    Wait(1100);
    EXPECT_EQ(count(), 3);
}

TEST_F(WallsAndGenerators, ABroodThatBreedsDoublesWithEachPeriod) {
    // The skill names "worm" before that record exists, because the worm's record needs the
    // skill's name in turn.
    const std::string breeds = MakeRecord<Skill_MonsterGenerator>(
        {{"spawnObjects", "worm"}, {"petLimit", 9}, {"petBurstSpawn", 1}, {"petPeriod", 2}});
    m_world.Record("worm", {{"Class", "Monster"},
                            {"characterLife", 50},
                            {"controller", "mind"},
                            {"skillName1", breeds},
                            {"skillLevel1", 1}});
    Place("worm", 5, 0);
    Wait(500);
    // The checks come at 500, 2500, 4500 and 6500 ms, clear of the moments when a period ends. The
    // first worm has made only four others by the last check, so the limit of 9 doesn't slow the
    // doubling.
    for (const size_t number : {2, 4, 8, 16}) {
        EXPECT_EQ(CountNear("worm"), number);
        Wait(2000);
    }
}

TEST_F(WallsAndGenerators, WhatAPlayerGeneratesLeavesWithTheSkill) {
    m_world.Record("player", {{"Class", "Player"}, {"characterLife", 100}});
    Character& player = Place("player", 20, 0);
    auto& skill = Learn<Skill_MonsterGenerator>(
        player, {{"spawnObjects", "stone"}, {"petLimit", 2}, {"petBurstSpawn", 2}, {"petPeriod", 1}});
    Wait(200);
    EXPECT_EQ(GetStones().size(), 2u);
    // Takes the skill from level 1 to 0, and its living stones must go with it.
    skill.DecrementSkillLevel();
    Wait(1000);
    EXPECT_EQ(GetStones().size(), 0u);
}

TEST_F(WallsAndGenerators, SomethingIsLeftWhereItsOwnerDied) {
    Character& beast = Place("mortal", 5, 0);
    Learn<Skill_OnDeathSpawnActor>(beast, {{"spawnObjects", "chest"}});
    // Shows that learning alone leaves no chest, so the one counted later comes from the death.
    EXPECT_EQ(CountNear("chest"), 0u);
    Hurt(beast, 5000, CombatAttributeType::Fire);
    Wait(500);
    EXPECT_EQ(CountNear("chest"), 1u);
}

}  // namespace
}  // namespace GAME
