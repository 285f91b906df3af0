/*
 * Characters are given experience, and the tests compare the levels, points, life and statistics
 * that follow from it. The fixture's record sets the rules: an equation for the total that each
 * level costs, a last level, and the points that a new level brings. Most tests go through
 * ReceiveExperience on a spawned character, which applies bonuses and passes experience on to
 * devotion skills, while the last one feeds a bare control with saved words to check how each
 * version is read.
 */
#include <gmock/gmock.h>

#include "engine/data/CheckedStream.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {

// Learns more from the same.
class Scholar : public Character {
    GAME_CLASS(Scholar)
public:
    void ContributeMiscCharAttributes(CharAttributeAccumulator& accumulator) const override {
        Character::ContributeMiscCharAttributes(accumulator);
        // A bonus of 15 percent, added after those of the base class so that none of them is lost.
        accumulator.AddValue(CharAttributeType::IncreasedExperience, 15);
    }
};
REGISTER_CLASS(Scholar, Character)

class ExperienceLevelControlTest : public testing::Test {
protected:
    ExperienceLevelControlTest() {
        // The equation gives the total needed to leave a level: 100 for level 1, 400 for level 2,
        // 900 for level 3. Experience isn't reset at a new level, so these aren't costs to be
        // added up.
        world.Record("levels", {{"experienceEquation", "charLevel * charLevel * 100"},
                                {"maxLevel", 4},
                                {"modifierPointsPerLevel", {0, 5, 2}},
                                {"skillPointsPerLevel", 3}});
        world.Record("hero", {{"Class", "Character"}, {"levelFileName", "levels"}, {"characterLife", 50}});
    }

    TestWorld world;
};

TEST_F(ExperienceLevelControlTest, ExperienceBringsLevelsAndPoints) {
    const struct {
        unsigned amount, level, experience, modifierPoints, skillPoints;
    } kCases[] = {
        {99, 1, 99, 0, 0},
        {100, 2, 100, 5, 3},
        {899, 3, 899, 7, 6},   // two levels at once
        {5000, 4, 900, 9, 9},  // the last level, and nothing beyond
    };
    // Each case has a fresh hero, as experience adds up. With 899 he passes 100 and 400 but misses
    // 900 by one; 5000 is cut down to 900, the total at which the last level is reached.
    for (const auto& expected : kCases) {
        Character& hero = world.Spawn<Character>("hero");
        hero.ReceiveExperience(expected.amount, ExperienceSource::Other, true);
        const ExperienceLevelControl& control = hero.GetExperienceControl();
        EXPECT_EQ(control.GetLevel(), expected.level) << expected.amount;
        EXPECT_EQ(control.GetExperiencePoints(), expected.experience) << expected.amount;
        EXPECT_EQ(control.GetModifierPoints(), expected.modifierPoints) << expected.amount;
        EXPECT_EQ(control.GetSkillPoints(), expected.skillPoints) << expected.amount;
    }
}

TEST_F(ExperienceLevelControlTest, DevotionSkillsGoOnLearningAtTheLastLevel) {
    world.Record("blow", {{"Class", "Skill"}, {"skillMaxLevel", 5}});
    world.Record("comet", {{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillExperienceLevels", {100, 2000, 3000}}});
    Character& hero = world.Spawn<Character>("hero");
    // This brings the hero to the last level before he has any skill, so none of it can count for
    // the comet.
    hero.ReceiveExperience(5000, ExperienceSource::Other, true);
    SkillManager& skills = hero.GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    for (const char* skill : {"blow", "comet"})
        skills.CreateAndLoadSkill(skill, 1, Skill_Operation::Skill, masteryId, parentId);
    auto& comet = *ObjectManager::GetObject<Skill>(skills.FindSkillId("comet"));
    // The comet learns only as a devotion bound to another skill, so both must exist before their
    // ids are looked up.
    comet.SetDevotionParent(skills.FindSkillId("blow"));
    comet.SetDevotionLevel(1);
    hero.ReceiveExperience(150, ExperienceSource::Other, true);
    // All 150 reach the comet although the hero's own total stays at its limit.
    EXPECT_EQ(comet.GetDevotionExperience(), 150u);
    EXPECT_EQ(hero.GetExperienceControl().GetExperiencePoints(), 900u);
}

TEST_F(ExperienceLevelControlTest, ANewLevelHeals) {
    Character& hero = world.Spawn<Character>("hero");
    world.Frame();
    hero.GetBio().SubtractLife(20);
    // Half of the 100 needed: no new level, so life stays at 50 - 20 = 30. The next 50 complete
    // the level and fill life up to 50.
    hero.ReceiveExperience(50, ExperienceSource::Other, true);
    EXPECT_EQ(hero.GetCurrentLife(), 30);
    hero.ReceiveExperience(50, ExperienceSource::Other, true);
    EXPECT_EQ(hero.GetCurrentLife(), 50);
    EXPECT_EQ(hero.GetExperienceControl().GetLastLevelExperience(), 100u);
}

TEST_F(ExperienceLevelControlTest, OnlyNewExperienceGrowsWithTheCharactersBonus) {
    world.Record("scholar", {{"Class", "Scholar"}, {"levelFileName", "levels"}});
    const struct {
        ExperienceSource source;
        bool exact;
        unsigned experience;
    } kCases[] = {
        {ExperienceSource::Other, false, 57},  // 50 and 15 percent of it
        {ExperienceSource::Other, true, 50},
        {ExperienceSource::Redemption, false, 50},
    };
    for (const auto& [source, exact, experience] : kCases) {
        Character& scholar = world.Spawn<Character>("scholar");
        world.Frame();
        // The bonus on 50 is 7.5, and the sum of 57.5 is cut to 57. An exact amount gets no bonus,
        // nor does Redemption, even when it isn't exact.
        scholar.ReceiveExperience(50, source, exact);
        EXPECT_EQ(scholar.GetExperiencePoints(), experience);
        EXPECT_EQ(scholar.GetPlayStats().GetExperienceGained(), experience);
    }
}

// Otherwise the first kill would raise everybody to the top.
TEST_F(ExperienceLevelControlTest, WithoutAnEquationThatRisesNobodyGainsALevel) {
    for (const char* equation : {"", "100", "100 - charLevel", "charLevel * "}) {
        const std::string name = std::string("levels ") + equation;
        // A last level of 50 leaves plenty of room to climb. With a constant 100, the 100000 given
        // below would otherwise pass every threshold at once.
        world.Record(name, {{"experienceEquation", equation}, {"maxLevel", 50}});
        world.Record("hero " + name, {{"Class", "Character"}, {"levelFileName", name}});
        Character& hero = world.Spawn<Character>("hero " + name);
        hero.ReceiveExperience(100000, ExperienceSource::Other, true);
        // One level may still be gained, since the first threshold can be a valid one; climbing
        // must stop where the next is no higher. For "100 - charLevel" these are 99 and then 98.
        EXPECT_LE(hero.GetCharLevel(), 2u) << equation;
    }
    EXPECT_EQ(
        world.CountLogged("-=- ExperienceLevelControl Equation load failure : experienceEquation (charLevel * ) "), 1);
    world.ClearLogs();
}

TEST_F(ExperienceLevelControlTest, ReadsEveryLayoutOfSaves) {
    const struct {
        unsigned version;
        std::vector<unsigned> words;  // after level, experience, modifier and skill points
        unsigned devotion, totalDevotion;
    } kCases[] = {
        {1, {}, 0, 0}, {4, {7}, 0, 0}, {5, {7}, 7, 7}, {6, {7, 9}, 7, 9}, {7, {7, 9, 2, 1, 1}, 7, 9}, {8, {7, 9}, 7, 9},
    };
    for (const auto& [version, words, devotion, totalDevotion] : kCases) {
        CheckedWriter writer;
        // The saved level of 0 must come back as 1, the lowest level there is.
        for (const unsigned word : {0u, 250u, 1u, 2u}) writer.WriteUInt32(word);
        for (const unsigned word : words) writer.WriteUInt32(word);
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));

        ExperienceLevelControl control;
        control.ReadProperties(reader, version);
        // Nothing left and no failure together show that exactly the words of this version were
        // read, neither fewer nor more.
        EXPECT_EQ(reader.GetBytesLeft(), 0u) << version;
        EXPECT_FALSE(reader.HasFailed()) << version;
        EXPECT_EQ(control.GetLevel(), 1u);
        EXPECT_EQ(control.GetExperiencePoints(), 250u);
        EXPECT_EQ(control.GetDevotionPoints(), devotion) << version;
        EXPECT_EQ(control.GetTotalDevotionPoints(), totalDevotion) << version;
    }
}

}  // namespace GAME
