/*
 * Checks the lines of text with which skills describe themselves to the player, for the level they
 * have, for the next one and for their headings. The fixture registers short formats of its own,
 * so that an expected line shows which format and which number went into it. A test builds a skill
 * from a record, sets its level, lets the skill append lines to a vector and compares their texts
 * in order. A tag without a registered text comes out as the tag itself, which is why names such
 * as ManaCost or tagItemSkill stand in the expected lines.
 */
#include <gmock/gmock.h>

#include "game/combat/CombatAttribute.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/activated/SkillActivated.h"
#include "tests/skills/SkillFixture.h"

namespace GAME {

// Deals twice the fire damage.
class FieryPlayer : public Player {
    GAME_CLASS(FieryPlayer)
public:
    // The 100 is a percentage on top of the base, so 30 fire becomes 60 and 40 becomes 80 in the
    // last test.
    void ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const override {
        sum.AddDamageModifier(std::make_unique<CombatAttributeAbsDamageMod>(CombatAttributeType::Fire, 100.0f));
    }
};
// The last test names this class by a string in its record, so the class has to be registered
// under that name.
REGISTER_CLASS(FieryPlayer, Player)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SkillTexts : public SkillFixture {
protected:
    SkillTexts() {
        // The formats are kept short and distinct. Where two of them serve the same value, such as
        // SkillLifeBonus, SkillLifePercent and SkillLifeBonusAndPercent, the result tells which
        // one was chosen. The ^y in SkillDamageAbsorption is there because the text for the next
        // level is expected without it.
        for (const auto& [tag, text] : std::initializer_list<std::pair<const char*, const wchar_t*>>{
                 {"SimpleStringFormat", L"%s"},
                 {"tagCurrentLevel", L"level %d"},
                 {"tagNextLevel", L"next level %d"},
                 {"tagDevotionSkillRank", L"rank %d of %d"},
                 {"SkillCostFormat", L"%.0f %s"},
                 {"SkillPercentFormat", L"%d%% %s"},
                 {"SkillIntFormat", L"%d %s"},
                 {"SkillChanceWeight", L"weight %d"},
                 {"ProjectileLaunchNumber", L"%d projectiles"},
                 {"SkillWeaponDamageFormat", L"%d%% weapon damage"},
                 {"SkillLifeBonus", L"%d life"},
                 {"SkillLifePercent", L"%d%% life"},
                 {"SkillLifeBonusAndPercent", L"%d and %d%% life"},
                 {"SkillDamageAbsorption", L"absorbs ^y%d"},
                 {"formatQualifyingDamage", L"of %s"},
                 {"SkillPetLimit", L"%d pets"},
                 {"SkillChargeLevel", L": %d%%"},
                 {"SkillChargeLevel2", L", %d%%"},
                 {"tagSkillPetTimeToLive", L"lives %.1f s"},
                 {"SkillPetDescriptionHeading", L"summons %s"},
                 {"DamageSingleFormat", L"%d"},
                 {"DamageFire", L"%s fire"},
             })
            m_world.Text(tag, text);
    }

    using Lines = std::vector<std::wstring>;
    // Hands an empty vector to the given call and keeps only the texts of what it appended. Styles
    // are added to the end of the caller's vector, which isn't cleared, so each comparison needs a
    // fresh one.
    template <class Write>
    static Lines Collect(Write write, std::vector<GameTextClass>* styles = nullptr) {
        std::vector<GameTextLine> lines;
        write(lines);
        Lines texts;
        for (const GameTextLine& line : lines) {
            texts.push_back(line.text);
            if (styles) styles->push_back(line.style);
        }
        return texts;
    }
    // The style is fixed because the tests that use this look at the texts alone. Headings call
    // Collect themselves to see the styles too.
    static Lines Describe(const Skill& skill) {
        return Collect([&](auto& lines) { skill.CreateUIParameterText(lines, GameTextClass::SkillStatsCurrent); });
    }
    static Lines DescribeNext(const Skill& skill) {
        return Collect([&](auto& lines) { skill.CreateUINextParameterText(lines); });
    }
};

// Values in a list belong to levels 1, 2 and 3 in turn; a single value holds for each level. The
// lists are chosen so that between levels 2 and 3 some values change, some stay and one falls to
// zero.
TEST_F(SkillTexts, TellOfALevelAndOfWhatTheNextOneChanges) {
    Skill& skill = MakeSkill({{"Class", "Skill"},
                              {"skillMaxLevel", 3},
                              {"skillManaCost", {10, 10, 12}},
                              {"skillChanceWeight", 20},
                              {"skillProjectileNumber", {1, 2, 2}},
                              {"weaponDamagePct", {0, 0, 0}},
                              {"skillLifeBonus", {5, 5, 0}},
                              {"skillLifePercent", {0, 3, 4}},
                              {"damageAbsorption", {7, 7, 9}},
                              {"fireDamageQualifier", true},
                              {"petLimit", {1, 1, 2}},
                              {"offensiveFireMin", {30, 30, 40}}});
    // No level is set yet, so there is nothing current to tell, while the next level is already 1.
    EXPECT_THAT(Describe(skill), IsEmpty());
    EXPECT_EQ(DescribeNext(skill).front(), L"next level 1");

    skill.SetSkillLevel(2);
    // Level 2 takes the second entries: 10 mana, 2 projectiles, 5 life with 3%. Both life values
    // are above zero, so they share one line. A pet limit of 1 gives no line, but weapon damage is
    // told even at 0%.
    EXPECT_THAT(Describe(skill), ElementsAre(L"level 2", L"weight 20", L"10 ManaCost", L"2 projectiles",
                                             L"0% weapon damage", L"5 and 3% life", L"absorbs ^y7",
                                             L"tagDamageAbsorptionTitle", L"of tagQualifyingDamageFire", L"30 fire"));
    // Only what differs from level 2 is told: mana goes from 10 to 12, absorption from 7 to 9,
    // pets from 1 to 2 and fire from 30 to 40. The weight and the projectiles stay the same and
    // are left out. The life bonus falls to 0, so the percentage stands alone. Weapon damage is
    // the exception, as it appears though it stays at 0%.
    EXPECT_THAT(DescribeNext(skill), ElementsAre(L"next level 3", L"12 ManaCost", L"0% weapon damage", L"4% life",
                                                 L"absorbs 9", L"2 pets", L"40 fire"));
    skill.SetSkillLevel(3);
    EXPECT_THAT(Collect([&](auto& lines) { skill.CreateUINextSpecializedText2(lines); }), IsEmpty())
        << "there is no next level";
}

// The shares follow the number of charges in one line, the first after a colon and the others
// after commas. Without multipliers a single 100% stands for them all. Fractions are cut off, not
// rounded, so 1.5 gives 1%. Multipliers beyond the number of charges are ignored: with 2 charges,
// 30 and 40 don't appear.
TEST_F(SkillTexts, EachChargeHasItsShare) {
    const struct {
        int charges;
        std::vector<RecordValue> multipliers;
        Lines lines;
    } cases[] = {
        {0, {}, {}},
        {2, {}, {L"2 SkillChargeMax: 100%"}},
        {3, {1.5, 2.25, 3.0}, {L"3 SkillChargeMax: 1%, 2%, 3%"}},
        {2, {10, 20, 30, 40}, {L"2 SkillChargeMax: 10%, 20%"}},
    };
    for (const auto& c : cases) {
        Skill& skill = MakeSkill(LoadTable(std::vector<LoadTable::Entry>{{"Class", "Skill"},
                                                                         {"skillMaxLevel", 1},
                                                                         {"skillChargeLevel", c.charges},
                                                                         {"skillChargeMultipliers", c.multipliers}}));
        skill.SetSkillLevel(1);
        EXPECT_EQ(Collect([&](auto& lines) { skill.CreateUISpecializedText2(GameTextClass::Default, lines); }),
                  c.lines);
    }
}

// The origin of the skill decides what is added to its name, and origin and requested style
// together decide the styles of both lines. GrayStats3 is kept as it is for name and description,
// whereas SkillStatsCurrent is replaced by styles for skills, item skills or effects. A request
// for EffectName gives the name without the description.
TEST_F(SkillTexts, HeadingsDependOnWhereTheSkillComesFromAndWhereItIsShown) {
    using enum GameTextClass;
    const auto makeItemSkill = [](Skill& skill) { skill.SetAsItemSkill(); };
    const auto makeEffect = [](Skill& skill) {
        skill.SetAsGrantedSkillAuto();
        // The text is joined to the name as it is, so it brings its own leading space.
        skill.SetAutoActivationText(L" when hit");
    };
    const struct {
        // A plain function pointer is enough, since none of the lambdas captures anything.
        void (*prepare)(Skill&);
        GameTextClass style;
        Lines texts;
        std::vector<GameTextClass> styles;
    } cases[] = {
        {[](Skill&) {}, SkillStatsCurrent, {L"Bolt", L"It burns."}, {SkillName, SkillDescription}},
        {makeItemSkill, SkillStatsCurrent, {L"BolttagItemSkill", L"It burns."}, {ItemSkillName, ItemSkillDescription}},
        {makeItemSkill,
         ItemSetBonuses,
         {L"BolttagItemSkill", L"It burns."},
         {ItemSkillNameSet, ItemSkillDescriptionSet}},
        {makeItemSkill, GrayStats3, {L"BolttagItemSkill", L"It burns."}, {GrayStats3, GrayStats3}},
        {makeEffect, SkillStatsCurrent, {L"Bolt when hit", L"It burns."}, {EffectName, EffectDescription}},
        {makeEffect, EffectName, {L"Bolt when hit"}, {EffectName}},
    };
    for (const auto& c : cases) {
        Skill& skill =
            MakeSkill({{"Class", "Skill"}, {"skillDisplayName", "Bolt"}, {"skillBaseDescription", "It burns."}});
        c.prepare(skill);
        std::vector<GameTextClass> styles;
        // The styles are filled during this comparison, so they can be checked only after it.
        EXPECT_EQ(Collect([&](auto& lines) { skill.CreateUISkillHeading(lines, c.style); }, &styles), c.texts);
        EXPECT_EQ(styles, c.styles);
    }
}

// Players link the skills, so the ring can be closed.
TEST_F(SkillTexts, ASkillTellsOfTheOneThatItCasts) {
    Skill& strike = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 2}, {"skillDisplayName", "Strike"}});
    Skill& answer = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillDisplayName", "Answer"}});
    // Each skill casts the other, so a description that followed the links without end would never
    // return.
    strike.SetAutocastSkill(&answer, "", false);
    answer.SetAutocastSkill(&strike, "", false);
    strike.SetSkillLevel(1);
    EXPECT_THAT(Describe(strike), IsEmpty()) << "only at the highest level";
    // At level 1 of 2 the next level is the highest, so the cast skill is announced here although
    // the current text is still silent about it.
    EXPECT_THAT(DescribeNext(strike), testing::Contains(L"tagSkillGrantEffect"));
    strike.SetSkillLevel(2);
    const Lines lines = Describe(strike);
    // A count of one shows that the description of the answer doesn't go on to describe the strike
    // again.
    EXPECT_EQ(std::ranges::count(lines, L"tagSkillGrantEffect"), 1);
    EXPECT_THAT(lines, testing::Contains(testing::HasSubstr(L"Answer")));
}

// The pet's name comes from the description in its own record, here "Wolf". The lines with a
// single space separate the blocks.
TEST_F(SkillTexts, ASummonTellsOfItsPet) {
    m_world.Record("wolf", {{"Class", "Monster"}, {"description", "Wolf"}});
    Skill& skill = MakeSkill({{"Class", "Skill_SpawnPet"},
                              {"skillMaxLevel", 2},
                              {"spawnObjects", "wolf"},
                              {"spawnObjectsTimeToLive", {10, 12.5}}});
    skill.SetSkillLevel(1);
    EXPECT_THAT(Describe(skill),
                ElementsAre(L"level 1", L" ", L"summons Wolf", L"lives 10.0 s", L"SkillPetDescriptionHealth", L" ",
                            L"tagSkillPetAbilities", L"SkillPetDescriptionDamageMinOnly", L" "));
    // The lifetime grows from 10 to 12.5 s, yet no line tells of it: the single entry in
    // spawnObjects gives both levels the same pet.
    EXPECT_THAT(DescribeNext(skill), ElementsAre(L"next level 2")) << "the same kind";
}

// The numbers in the text include the bonuses of the main player, who is looked up through the
// engine. Nothing here links the skill to him. With 100% more fire, 30 is shown as 60 and 40 as
// 80.
TEST_F(SkillTexts, NumbersAreThoseThatTheMainPlayerDeals) {
    m_world.Record("player", {{"Class", "FieryPlayer"}});
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_world.Spawn<FieryPlayer>("player").GetObjectId());
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 2}, {"offensiveFireMin", {30, 40}}});
    skill.SetSkillLevel(1);
    EXPECT_THAT(Describe(skill), ElementsAre(L"level 1", L"60 fire"));
    EXPECT_THAT(DescribeNext(skill), ElementsAre(L"next level 2", L"80 fire"));
}

}  // namespace
}  // namespace GAME
