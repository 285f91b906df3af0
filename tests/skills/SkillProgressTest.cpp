/*
 * Follows what the skill manager grants and counts as a character grows: masteries, the price of
 * points taken back, experience of devotion skills and levels raised by name. The tests load a
 * small record or learn a few skills and then take steps on one manager. It keeps its state
 * between the steps, so the rows of a table depend on those above them and can't be reordered.
 */
#include <limits>

#include "engine/core/Engine.h"
#include "engine/graphics/Cue.h"
#include "game/core/GameEngine.h"
#include "game/skills/buffs/Skill_Mastery.h"
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using SkillProgressTest = SkillManagerFixture;

TEST_F(SkillProgressTest, MasteriesComeOneAtATime) {
    m_skills.Load({{"masteryIncrementLevel", {10, 20, 0, 40}}});
    // A call grants one mastery at most. Level 25 has passed both 10 and 20 but needs two calls to
    // reach 2. The third entry of 0 ends the list, so level 50 gets no more, although it is above
    // the 40 behind it.
    const struct { unsigned charLevel, allowed; } steps[] = {{9, 0}, {25, 1}, {25, 2}, {50, 2}};
    for (const auto& step : steps) {
        m_skills.UpdateMasteriesAllowed(step.charLevel);
        EXPECT_EQ(m_skills.GetMasteriesAllowed(), step.allowed) << step.charLevel;
    }
}

TEST_F(SkillProgressTest, TakingPointsBackGetsDearer) {
    m_skills.Load({{"reclamationPointTiers", {0, 10, 20}}, {"reclamationPointCosts", {100, 200, 300}}});
    // The number of points taken back runs on through the rows: 9, still 9 after the refusal, then
    // 12, 10, 8 and 0. A point is priced by the count before it, so the tenth still costs 100 and
    // the next two cost 200. A refused request changes neither the money nor the count.
    const struct {
        int count;
        unsigned money;
        bool works;
        unsigned moneyAfter, costAfter;
    } steps[] = {
        {9, 1000, true, 100, 100},
        {3, 499, false, 499, 100},  // 100, 200 and 200
        {3, 500, true, 0, 200},
        {-2, 0, true, 400, 200},
        {-2, 1999999900, true, 2000000000, 100},
        {-100, 0, true, 800, 100},  // only 8 are left
        {2000000000, 5000, false, 5000, 100},
    };
    // A negative count returns points at the price they had. From 12 to 10 that is twice 200. From
    // 10 to 8 it is twice 100, which would make 2000000100 and is cut to the limit of 2000000000.
    for (const auto& step : steps) {
        m_fighter.SetCurrentMoney(step.money);
        EXPECT_EQ(m_skills.UseReclamationPoints(step.count), step.works) << step.count;
        EXPECT_EQ(m_fighter.GetCurrentMoney(), step.moneyAfter) << step.count;
        EXPECT_EQ(m_skills.GetCurrentSkillReclamationCost(), step.costAfter) << step.count;
    }
    m_skills.Load({{"reclamationPointTiers", {5, 10, 20}}, {"reclamationPointCosts", {100, 200}}});
    EXPECT_EQ(m_skills.GetCurrentSkillReclamationCost(), 200) << "a short list goes on with its last entry";
    m_skills.Load({});
    EXPECT_EQ(m_skills.GetCurrentSkillReclamationCost(), 0);
}

TEST_F(SkillProgressTest, DevotionSkillsLearnWithTheSkillOnWhichTheyHang) {
    // Level 0 means that the blow is known but not yet learned, which the second refusal below
    // depends on.
    Skill& blow = Learn("blow", {{"Class", "Skill"}, {"skillMaxLevel", 5}}, 0);
    Skill& comet =
        Learn("comet", {{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillExperienceLevels", {100, 200, 300}}});
    EXPECT_FALSE(m_skills.AddExperience(1000)) << "it hangs on nothing";
    comet.SetDevotionParent(blow.GetObjectId());
    EXPECT_FALSE(m_skills.AddExperience(1000)) << "nobody has learned the blow";
    EXPECT_EQ(comet.GetDevotionExperience(), 0);
    blow.SetSkillLevel(1);
    comet.SetDevotionLevel(1);
    // A level is reached exactly at its threshold: 150 and 50 make 200, enough for level 2, while
    // 299 is one short of level 3. Experience stops at 300, so the surplus of 400 is lost.
    const struct {
        unsigned gained, level, experience;
    } steps[] = {{150, 1, 150}, {50, 2, 200}, {99, 2, 299}, {400, 3, 300}, {400, 3, 300}};
    for (const auto& step : steps) {
        const unsigned before = comet.GetDevotionLevel();
        // The return value tells whether a level was gained, not whether experience was added.
        EXPECT_EQ(m_skills.AddExperience(step.gained), step.level > before) << step.gained;
        EXPECT_EQ(comet.GetDevotionLevel(), step.level) << step.gained;
        EXPECT_EQ(comet.GetDevotionExperience(), step.experience) << step.gained;
    }
    // One text for each rise, from 1 to 2 and from 2 to 3.
    EXPECT_EQ(gEngine->GetCinematicTexts().size(), 2);
    comet.SetSkillOperation(Skill_Operation::Effect);
    EXPECT_EQ(m_skills.GetNumDevotionPointsSpent(), 1) << "what it has learned by itself was free";
}

TEST_F(SkillProgressTest, ADevotionSkillThatAnotherHasReplacedLearnsNoMore) {
    m_world.Record("rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Self"}});
    Skill& blow = Learn("blow", {{"Class", "Skill"}, {"skillMaxLevel", 5}});
    for (const char* name : {"comet", "star"}) {
        Skill& devotion =
            Learn(name, {{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillExperienceLevels", {100, 200}}});
        devotion.SetSkillOperation(Skill_Operation::Effect);
        // The second round puts "star" in the place of "comet". Both still name the blow as their
        // parent, so that link alone can't decide who learns; the blow's present autocast skill
        // does.
        blow.SetAutocastSkill(&devotion, "rage", /*quiet=*/false);
        devotion.SetDevotionParent(blow.GetObjectId());
    }
    m_skills.AddExperience(50);
    EXPECT_EQ(Get("comet").GetDevotionExperience(), 0);
    EXPECT_EQ(Get("star").GetDevotionExperience(), 50);
}

TEST_F(SkillProgressTest, ThingsRaiseWhatTheyName) {
    // Both ids are passed from call to call by reference, so the order of creation matters: "walk"
    // comes before "war" and belongs to no mastery, while the two after it do.
    unsigned masteryId = 0, parentId = 0;
    const LoadTable skill = {{"Class", "Skill"}, {"skillMaxLevel", 10}, {"skillUltimateLevel", 20}};
    m_world.Record("war", {{"Class", "Skill_Mastery"}, {"skillMaxLevel", 50}});
    for (const char* name : {"walk", "blow", "shout"}) m_world.Record(name, skill);
    for (const char* name : {"walk", "war", "blow", "shout"})
        m_skills.CreateAndLoadSkill(name, 1, Skill_Operation::None, masteryId, parentId);
    const auto getLevels = [&] {
        std::vector<unsigned> levels;
        for (const char* name : {"walk", "blow", "shout"}) levels.push_back(Get(name).GetCurrentLevel());
        return levels;
    };
    // The named skill is the exception here: everything but "blow" rises by 1.
    m_skills.SetAllSkillAugment(1, "blow");
    EXPECT_THAT(getLevels(), ElementsAre(2, 1, 2));
    // Only the skills under the mastery rise, so "walk" stays at 2. The different augments add up:
    // "shout" has 1 + 1 + 2 = 4.
    m_skills.SetMasteryAugment("war", 2);
    EXPECT_THAT(getLevels(), ElementsAre(2, 3, 4));
    m_skills.SetSkillLevelAugment("walk", 5);
    EXPECT_THAT(getLevels(), ElementsAre(7, 3, 4));
    // Each removal repeats the amount and the name of its counterpart, in any order, and the
    // learned levels are left.
    m_skills.RemoveMasteryAugment("war", 2);
    m_skills.RemoveAllSkillAugment(1, "blow");
    m_skills.RemoveSkillLevelAugment("walk", 5);
    EXPECT_THAT(getLevels(), ElementsAre(1, 1, 1));

    std::vector<unsigned> masteries;
    m_skills.GetSkillMasteryIds(masteries);
    EXPECT_THAT(masteries, ElementsAre(m_skills.FindSkillId("war")));
    // Augments are gone by now and would not count as points anyway. Three skills besides the
    // mastery hold a point, but only two of them count as regular.
    EXPECT_EQ(m_skills.GetNumRegularSkillPoints(), 2);
    EXPECT_EQ(m_skills.GetNumMasteryPoints(), 1);
    EXPECT_EQ(m_skills.GetNumOfNonMasterySkillsWithPoints(), 3);
}

TEST_F(SkillProgressTest, ThePointsOfADamagedSaveDoNotWrap) {
    for (const char* name : {"first", "second", "third"})
        Learn(name, {{"Class", "Skill_Mastery"}, {"skillMaxLevel", 50}}, std::numeric_limits<int>::max());
    // Three times 2147483647 is more than an unsigned holds and would wrap to 2147483645. The sum
    // stops at the greatest value instead.
    EXPECT_EQ(m_skills.GetNumMasteryPoints(), std::numeric_limits<unsigned>::max());
}

}  // namespace
}  // namespace GAME
