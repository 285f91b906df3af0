/*
 * Checks the lines of text that two blocks of skill numbers produce: CreateText writes the current
 * numbers, and CreateNextText writes what the next ones change against them. The fixture stores
 * the formats before a test asks for lines, because the expected strings are built from them. Each
 * table row holds both sets of numbers with the lines expected for each. Lines for the next
 * numbers come without the leading colour code that the formats carry.
 */
#include <gmock/gmock.h>

#include "game/foundation/GameText.h"
#include "game/skills/SkillModifierBlocks.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

using Lines = std::vector<std::string>;

// Narrows each wide character to a char by itself, so the comparison holds for plain ASCII texts,
// which is what the fixture and the tests use.
Lines GetTexts(const std::vector<GameTextLine>& lines) {
    Lines texts;
    for (const GameTextLine& line : lines) texts.emplace_back(line.text.begin(), line.text.end());
    return texts;
}

// Labels have no texts here, so each stands as its tag.
class SkillModifierBlocks : public testing::Test {
protected:
    SkillModifierBlocks() {
        // The number is rounded to a whole one and the label follows as its tag, so a mana cost of
        // 12 reads "^y12 ManaCost".
        for (const char* format : {"SkillCostFormat", "SkillSecondFormat", "SkillDistanceFormat"})
            m_world.Text(format, L"^y%.0f %s");
        m_world.Text("TargetAngle", L"^y%.0f angle");
        // The name of each format is widened and put into its own text, so a line shows which
        // format was chosen: TargetNumber with 4 gives "^y4 TargetNumber".
        for (const char* format :
             {"TargetNumber", "ProjectileLaunchNumber", "ProjectileLaunchNumberMod", "ProjectileFragmentsLaunchNumber"})
            m_world.Text(format, L"^y%d " + std::wstring(format, format + std::string_view(format).size()));
        m_world.Text("ProjectileFragmentsLaunchNumberMinMax", L"^y%d-%d fragments");
        m_world.Text("ProjectilePiercingChance", L"^y%.0f%% pierce");
        m_world.Record("strike", {{"Class", "Skill"}});
        m_world.Record("modifier", {{"Class", "Skill_Modifier"}});
    }

    TestWorld m_world;
};

TEST_F(SkillModifierBlocks, EachNumberHasItsLineAndItsCondition) {
    const Skill& skill = m_world.Make<Skill>("strike");
    const Skill& modifier = m_world.Make<Skill>("modifier");
    using Numbers = SkillProfile_Modifiers;
    // A cost with an interval is shown per second: 12 / 0.5 = 24, then 14 / 0.5 = 28. Not every
    // change gets a next line: a mana cost falling from 12 to 8 does, but an active mana cost
    // falling from 5 to 4 does not. The owner matters for projectiles: a single one is silent for
    // a skill, yet a modifier shows it as an addition.
    const struct {
        const char* name;
        const Skill& owner;
        Numbers current, next;
        Lines text, nextText;  // of the current numbers, and of what the next ones change
    } cases[] = {
        {"a cost that falls", skill, {.manaCost = 12}, {.manaCost = 8}, {"^y12 ManaCost"}, {"8 ManaCost"}},
        {"a cost that is paid again and again",
         skill,
         {.manaCost = 12, .costInterval = 0.5f},
         {.manaCost = 14, .costInterval = 0.5f},
         {"^y24 ManaCostPerSecond"},
         {"28 ManaCostPerSecond"}},
        {"costs a second show when they rise",
         skill,
         {.activeLifeCost = 3, .activeManaCost = 5},
         {.activeLifeCost = 4, .activeManaCost = 4},
         {"^y5 ActiveManaCost", "^y3 ActiveLifeCost"},
         {"4 ActiveLifeCost"}},
        {"times below zero",
         skill,
         {.activeDuration = -2, .cooldownTime = -1},
         {.activeDuration = -3, .cooldownTime = -2},
         {"^y-1 CooldownTime", "^y-2 ActiveDuration"},
         {"-2 CooldownTime"}},
        {"one projectile is no news", skill, {.projectileLaunchNumber = 1}, {.projectileLaunchNumber = 1}, {}, {}},
        {"three projectiles, then one",
         skill,
         {.projectileLaunchNumber = 3},
         {.projectileLaunchNumber = 1},
         {"^y3 ProjectileLaunchNumber"},
         {"1 ProjectileLaunchNumber"}},
        {"a modifier's projectiles come on top",
         modifier,
         {.projectileLaunchNumber = 1},
         {.projectileLaunchNumber = 2},
         {"^y1 ProjectileLaunchNumberMod"},
         {"2 ProjectileLaunchNumberMod"}},
        {"the rest in order",
         skill,
         {.targetRadius = 3,
          .targetAngle = 90,
          .targetNumber = 4,
          .speedAcceleration = 6,
          .explosionRadius = 5,
          .projectilePiercing = 50},
         {.targetRadius = 2,
          .targetAngle = 80,
          .targetNumber = 3,
          .speedAcceleration = 5,
          .explosionRadius = 4,
          .projectilePiercing = 40},
         {"^y90 angle", "^y4 TargetNumber", "^y50% pierce", "^y3 TargetRadius", "^y5 ExplosionRadius",
          "^y6 RunSpeedAcceleration"},
         {"3 TargetNumber", "4 ExplosionRadius"}},
    };
    for (const auto& c : cases) {
        std::vector<GameTextLine> lines, nextLines;
        c.current.CreateText(c.owner, GameTextClass::SkillStatsCurrent, {}, lines);
        c.next.CreateNextText(c.owner, GameTextClass::SkillStatsNext, c.current, {}, nextLines);
        EXPECT_EQ(GetTexts(lines), c.text) << c.name;
        EXPECT_EQ(GetTexts(nextLines), c.nextText) << c.name;
    }
}

TEST_F(SkillModifierBlocks, ExtraLinesStandBetweenCostsAndTimes) {
    const Skill& skill = m_world.Make<Skill>("strike");
    const SkillProfile_Modifiers numbers{.manaCost = 12, .cooldownTime = 3};
    std::vector<GameTextLine> lines;
    numbers.CreateText(skill, GameTextClass::SkillStatsCurrent, {L"^r10 reserved"}, lines);
    // The empty block stands for the earlier numbers, so both 12 and 3 count as changes. The new
    // lines are appended to those already there, and the extra line loses its "^r" just as the
    // others lose their "^y".
    numbers.CreateNextText(skill, GameTextClass::SkillStatsNext, {}, {L"^r20 reserved"}, lines);
    EXPECT_EQ(GetTexts(lines), (Lines{"^y12 ManaCost", "^r10 reserved", "^y3 CooldownTime", "12 ManaCost",
                                      "20 reserved", "3 CooldownTime"}));
    EXPECT_EQ(lines.back().style, GameTextClass::SkillStatsNext);
}

TEST_F(SkillModifierBlocks, ProjectilesTellOfTheirFragments) {
    using Numbers = SkillProfile_ProjectileModifiers;
    // Equal bounds give a single number, and 2 with 4 gives a range. A maximum without a minimum
    // shows no current line, but its fall from 4 to 0 is still told. Piercing that drops from 50
    // to 40 is told here, unlike in SkillProfile_Modifiers.
    const struct {
        Numbers current, next;
        Lines text, nextText;
    } cases[] = {
        {{.fragmentsLaunchNumberMin = 2, .fragmentsLaunchNumberMax = 2},
         {.fragmentsLaunchNumberMin = 2, .fragmentsLaunchNumberMax = 4},
         {"^y2 ProjectileFragmentsLaunchNumber"},
         {"2-4 fragments"}},
        {{.fragmentsLaunchNumberMax = 4}, {}, {}, {"0 ProjectileFragmentsLaunchNumber"}},
        {{.projectileExplosionRadius = 3, .piercingChance = 50},
         {.projectileExplosionRadius = 2, .piercingChance = 40},
         {"^y50% pierce", "^y3 ExplosionRadius"},
         {"40% pierce", "2 ExplosionRadius"}},
    };
    for (const auto& c : cases) {
        std::vector<GameTextLine> lines, nextLines;
        c.current.CreateText(GameTextClass::SkillStatsCurrent, lines);
        c.next.CreateNextText(GameTextClass::SkillStatsNext, c.current, nextLines);
        EXPECT_EQ(GetTexts(lines), c.text);
        EXPECT_EQ(GetTexts(nextLines), c.nextText);
    }
}

}  // namespace
