/*
 * Checks how a skill works with the skills linked to it: modifiers that add to its numbers,
 * projectile modifiers, secondaries, pet bonuses, base skills and skills that are cast
 * automatically. Links are mostly made by object id, after which a change of level on either side
 * has to show in the other's results. Most tests make the owner a monster first, because its
 * skills are enabled as soon as they have a level. The last group works through the level of a
 * skill, which its automatically cast skill follows unless that one keeps levels of its own.
 */
#include <gmock/gmock.h>

#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/skills/secondaries/SkillSecondary.h"
#include "tests/skills/SkillFixture.h"

namespace GAME {
namespace {

// Writes down what drives it.
class TestSecondarySkill : public SkillSecondary {
    GAME_CLASS(TestSecondarySkill)
public:
    // Every call is added to a single string, so one comparison shows which calls came, with which
    // target and in which order.
    void PrimaryActivateNow(Character&, unsigned targetId, const std::vector<unsigned>&, const WorldVec3&) override {
        calls += "on " + std::to_string(targetId) + ", ";
    }
    void ActivateNow(Character&, const Name&, unsigned targetId, const std::vector<unsigned>&,
                     const WorldVec3&) override {
        calls += "hit " + std::to_string(targetId) + ", ";
    }
    void PrimaryStop(Character&) override { calls += "off"; }

    std::string calls;
};
// Needed for MakeSkill to create the type from the Class of a record.
REGISTER_CLASS(TestSecondarySkill, SkillSecondary)

}  // namespace
}  // namespace GAME

using namespace GAME;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using LinkedSkills = SkillFixture;

TEST_F(LinkedSkills, ModifiersAddTheirNumbersWhileTheyAreEnabled) {
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 10}, {"skillManaCost", {10, 20}}});
    Skill& modifier = MakeSkill({{"Class", "Skill_Modifier"},
                                 {"skillMaxLevel", 10},
                                 {"skillManaCost", {1, 2}},
                                 {"skillManaCostReduction", 50},
                                 {"projectileOverride", "a"}});
    Skill& second = MakeSkill({{"Class", "Skill_Modifier"}, {"skillMaxLevel", 1}, {"projectileOverride", "b"}});
    Skill& stranger = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 10}, {"skillManaCost", 100}});
    skill.SetSkillLevel(1);
    for (Skill* linked : {&modifier, &stranger, &second}) skill.AddModifier(linked->GetObjectId());
    // An id of 0 adds no entry. The list is modifier, stranger, second and later modifier again,
    // which makes 4 the first index past its end.
    skill.AddModifier(0);
    EXPECT_FLOAT_EQ(skill.GetManaCost(), 10);

    // Each of these changes the cost at once.
    m_owner.isMonster = true;  // whose skills are enabled as they are learned
    modifier.SetSkillLevel(1);
    // Flat amounts are added before the reduction: (10 + 1) * 0.5 = 5.5, then (10 + 2) * 0.5 = 6
    // at the modifier's level 2, and (20 + 2) * 0.5 = 11 at the skill's level 2.
    EXPECT_FLOAT_EQ(skill.GetManaCost(), 5.5f);
    modifier.SetSkillLevel(2);
    EXPECT_FLOAT_EQ(skill.GetManaCost(), 6);
    skill.SetSkillLevel(2);
    EXPECT_FLOAT_EQ(skill.GetManaCost(), 11);
    skill.AddModifier(modifier.GetObjectId());  // counts twice
    // Linked twice, the modifier adds 2 * 2 mana and its two reductions of 50 add up to 100
    // percent, so the cost is 0. The sum holds the 20 + 4 = 24 before any reduction.
    EXPECT_FLOAT_EQ(skill.GetManaCost(), 0);
    EXPECT_FLOAT_EQ(skill.GetModifierSum().manaCost, 24);

    SkillProfile_ProjectileModifiers projectile;
    skill.GetSkillProjectileModifierData(projectile, true);
    EXPECT_EQ(projectile.projectileOverride, "a");
    // Until now only the modifier with "a" was learned. With both learned the last entry in the
    // list wins, and that is the modifier's second one, behind "b".
    second.SetSkillLevel(1);
    // Emptied first, since an "a" left from the call above would make the check pass by itself.
    projectile = {};
    skill.GetSkillProjectileModifierData(projectile, 1, true);
    EXPECT_EQ(projectile.projectileOverride, "a");  // the one that stands last

    skill.SetSkillLevel(0);
    EXPECT_FLOAT_EQ(skill.GetModifierSum().manaCost, 0);

    std::string name = "none";
    // The values that stand here before the call show whether it wrote anything: for an entry that
    // isn't a modifier, or an index past the end, both must stay.
    unsigned level = 7;
    skill.GetModifierInfo(1, name, level);  // no modifier
    skill.GetModifierInfo(4, name, level);  // past the end
    EXPECT_EQ(name, "none");
    skill.GetModifierInfo(0, name, level);
    EXPECT_EQ(name, modifier.GetObjectName());
    EXPECT_EQ(level, 2u);
}

TEST_F(LinkedSkills, ProjectilesReportToTheSkillAndItsProjectileModifiers) {
    m_owner.isMonster = true;
    Skill& skill = MakeSkill({{"Class", "Skill"},
                              {"skillMaxLevel", 1},
                              {"explosionRadius", 2},
                              {"projectileExplosionRadius", 1},
                              {"projectilePiercingChance", 50},
                              {"projectileFragmentsName", "splinter"}});
    const LoadTable::Entry explodes{"projectileExplosionRadius", 3}, splits{"projectileFragmentsLaunchNumberMax", 2};
    Skill& modifier = MakeSkill({{"Class", "Skill_Modifier"},
                                 {"skillMaxLevel", 1},
                                 {"explosionRadius", 4},
                                 {"projectilePiercingChance", 5},
                                 explodes,
                                 splits});
    // Unlike a plain Skill_Modifier, this kind gets an entry of its own on the projectile, so its
    // explosion and fragments stay out of the skill's entry.
    Skill& reporter = MakeSkill(
        {{"Class", "Skill_ProjectileModifier"}, {"skillMaxLevel", 1}, {"projectilePiercing", 10}, explodes, splits});
    for (Skill* linked : {&modifier, &reporter}) {
        linked->SetSkillLevel(1);
        skill.AddModifier(linked->GetObjectId());
    }
    m_world.Record("bolt", {{"Class", "ProjectileBase"}});
    ProjectileBase& projectile = m_world.Make<ProjectileBase>("bolt");
    skill.AddProjectileModifier(&projectile);
    EXPECT_THAT(projectile.GetModifiers(), IsEmpty());  // nobody has learned it
    skill.SetSkillLevel(1);
    skill.AddProjectileModifier(&projectile);

    ASSERT_EQ(projectile.GetModifiers().size(), 2u);
    const ProjectileModifierStruct& own = projectile.GetModifiers()[0];
    EXPECT_EQ(own.skillId, skill.GetObjectId());
    // The two kinds of radius are added for the skill and its plain modifier: 2 + 1 + 4 + 3 = 10.
    // The reporter's 3 isn't in it.
    EXPECT_EQ(own.explosionRadius, 10);
    EXPECT_EQ(own.fragmentsMax, 2);
    // Piercing is the exception: 50 + 5 + 10 = 65 includes the reporter's 10, although its own
    // entry carries them too.
    EXPECT_EQ(own.piercingChance, 65) << "as the text tells";
    EXPECT_EQ(own.fragmentsName, "splinter");
    EXPECT_EQ(projectile.GetModifiers()[1].skillId, reporter.GetObjectId());
    EXPECT_EQ(projectile.GetModifiers()[1].piercingChance, 10);
    EXPECT_EQ(projectile.GetModifiers()[1].explosionRadius, 3);

    SkillProfile_ProjectileModifiers told;
    // The text adds up everything that is linked, the reporter included, where the projectile
    // keeps separate entries. That is why the totals differ from those above.
    skill.GetSkillProjectileModifierData(told, /*onlyIfEnabled=*/false);
    EXPECT_EQ(told.projectileExplosionRadius, 1 + 3 + 3) << "the text tells of every explosion";
    EXPECT_EQ(told.fragmentsLaunchNumberMax, 2 + 2);
}

TEST_F(LinkedSkills, SecondarySkillsAreDrivenByTheirPrimaryOne) {
    Skill& skill = MakeSkill();
    Skill& secondary = MakeSkill({{"Class", "TestSecondarySkill"}});
    // A plain Skill among the secondaries must be passed over without keeping the calls from the
    // one behind it.
    skill.AddSecondarySkill(MakeSkill().GetObjectId());
    skill.AddSecondarySkill(secondary.GetObjectId());
    skill.PrimaryActivateSecondarySkills(m_character, 7, {}, {});
    skill.ActivateSecondarySkills(m_character, Name::Create("Hit"), 8, {}, {});
    skill.PrimaryStopSecondarySkills(m_character);
    EXPECT_EQ(static_cast<TestSecondarySkill&>(secondary).calls, "on 7, hit 8, off");
}

TEST_F(LinkedSkills, PetsGetTheBonusOfThePresentLevelOnly) {
    m_owner.character = &m_character;
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 3}, {"petBonusName", "tamer"}});
    // Reads the levels of the active bonuses from the engine, so that a bonus left behind shows up
    // as an extra element.
    const auto getLevels = [] {
        std::vector<unsigned> levels;
        for (const PetBonuses::ActiveBonus& bonus : gGameEngine->GetPetBonuses().GetActive())
            levels.push_back(bonus.entry.level);
        return levels;
    };
    gGameEngine->EnableGameEngine();
    m_owner.isMonster = true;
    skill.SetSkillLevel(1);
    skill.InstallPetBonus();
    EXPECT_THAT(getLevels(), IsEmpty());  // somebody else's character

    m_character.SetIsControllingCharacter(true);
    // Installing again replaces the bonus: the second call at the same level doesn't double it,
    // and going from 2 to 3 leaves no bonus of level 2.
    for (const unsigned level : {2u, 3u}) {
        skill.SetSkillLevel(level);
        skill.InstallPetBonus();
        skill.InstallPetBonus();
        EXPECT_THAT(getLevels(), ElementsAre(level));
    }
    skill.SetSkillLevel(1);
    for (const unsigned fromItems : {2u, 0u}) {
        // A change in the levels from items renews the installed bonus without another
        // InstallPetBonus: first 1 + 2 = 3, then back to 1.
        skill.SetAugmentedSkillLevel(fromItems);
        EXPECT_THAT(getLevels(), ElementsAre(1 + fromItems));
    }
    skill.RemovePetBonus();
    EXPECT_THAT(getLevels(), IsEmpty());
}

TEST_F(LinkedSkills, ASkillThatBuildsOnOthersNeedsOneOfThem) {
    Skill& skill = MakeSkill();
    // With no base skills listed there is nothing to wait for. Once there are some, one with a
    // learned level is enough, and levels from items alone don't count.
    EXPECT_TRUE(skill.IsBaseSkillEnabled());
    Skill& first = MakeSkill();
    Skill& second = MakeSkill();
    first.SetAugmentedSkillLevel(3);  // nobody has learned it
    skill.AddBaseSkill(first.GetObjectId());
    skill.AddBaseSkill(second.GetObjectId());
    EXPECT_FALSE(skill.IsBaseSkillEnabled());
    second.SetSkillLevel(1);
    EXPECT_TRUE(skill.IsBaseSkillEnabled());
}

// --- Skills that cast themselves -------------------------------------------------------------------------------------

class AutoCastSkills : public SkillFixture {
protected:
    // The text and the records have to exist before a skill is made, because the automatically
    // cast skill is created from its record along with the skill that names it.
    AutoCastSkills() {
        m_world.Text("tagAutoSkillCondition01", L"%d%% below %.0f%%");
        m_world.Record("controller", {{"triggerType", "LowHealth"}, {"chanceToRun", 30}});
        m_world.Record("answer", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
        m_owner.character = &m_character;
    }
    LoadTable GetRecord(const std::string& autoCastSkill) {
        return {{"Class", "Skill"},
                {"skillMaxLevel", 10},
                {"autoCastSkill", autoCastSkill},
                {"autoCastController", "controller"}};
    }
};

TEST_F(AutoCastSkills, TheSkillOfTheRecordFollowsItsOwner) {
    Skill& skill = MakeSkill(GetRecord("answer"));
    Skill* answer = skill.GetAutoCastSkill();
    ASSERT_TRUE(answer);
    EXPECT_TRUE(skill.HasAutocastInDbr());
    // The 30 is the controller's chanceToRun. The record sets no health limit, so the 25 is what
    // the trigger uses without one.
    EXPECT_EQ(answer->GetAutoActivationText(), L"30% below 25%");
    skill.SetSkillLevel(2);
    skill.SetAugmentedSkillLevel(3);
    // The cast skill gets the total of its owner, 2 + 3 = 5. A received state replaces the learned
    // part only, which gives 4 + 3 = 7.
    EXPECT_EQ(answer->GetSkillLevel(), 5);
    skill.ReceiveStateUpdate({.level = 4, .enabled = true}, true);  // from a save or another machine
    EXPECT_EQ(answer->GetSkillLevel(), 7);
    skill.Install(&m_character);
    EXPECT_THAT(m_owner.autoCastSkills, ElementsAre(answer));
    skill.UnInstall(&m_character);
    EXPECT_THAT(m_owner.autoCastSkills, IsEmpty());
}

TEST_F(AutoCastSkills, APlayerLinksAnotherSkillInItsPlace) {
    Skill& skill = MakeSkill(GetRecord("answer"));
    skill.SetSkillLevel(4);
    Skill* answer = skill.GetAutoCastSkill();
    Skill& devotion = MakeSkill();
    devotion.SetSkillLevel(3);
    // Makes the linked skill keep its own level. Without it the level would follow the owner's, as
    // it does for the second skill in RingsEnd.
    devotion.SetSkillOperation(Skill_Operation::Effect);

    skill.SetAutocastSkill(&devotion, "controller", false);
    // The skill of the record isn't cast any longer and falls from 4 back to 1.
    EXPECT_EQ(answer->GetSkillLevel(), 1);
    EXPECT_EQ(devotion.GetSkillLevel(), 3);  // which keeps its own
    EXPECT_THAT(m_owner.autoCastSkills, ElementsAre(&devotion));
    EXPECT_THAT(m_owner.services.autoCastSkills, ElementsAre(devotion.GetObjectId()));
    // With true as the last argument the link is made without telling the services again, so their
    // list still has one entry.
    skill.SetAutocastSkill(&devotion, "controller", true);
    EXPECT_EQ(m_owner.services.autoCastSkills.size(), 1u);
    EXPECT_EQ(devotion.GetSkillLevel(), 3) << "the points that were spent on it";
    devotion.SetSkillLevel(0);
    skill.SetAutocastSkill(nullptr, "", false);
    EXPECT_EQ(devotion.GetSkillLevel(), 0) << "nobody learns it for that";
    EXPECT_FALSE(skill.HasAutocastSkill());
    // Only the player's link is gone. Whether the record names a skill is a separate question, and
    // its answer doesn't change.
    EXPECT_TRUE(skill.HasAutocastInDbr());
}

// Records and players can have skills cast each other.
TEST_F(AutoCastSkills, RingsEnd) {
    m_world.Record("ring1", GetRecord("ring2"));
    // Spelled with a capital, so the ring must be recognized regardless of case. Making ring1
    // creates ring2 and then stops, which gives two objects.
    m_world.Record("ring2", GetRecord("Ring1"));
    const unsigned before = ObjectManager::GetNumObjects();
    m_world.Make<Skill>("ring1");
    EXPECT_EQ(ObjectManager::GetNumObjects(), before + 2);

    Skill& first = MakeSkill();
    Skill& second = MakeSkill();
    first.SetAutocastSkill(&second, "controller", false);
    second.SetAutocastSkill(&first, "controller", false);
    // The level is passed on to second, which is linked back to first. The passing has to stop
    // there, or the two would call each other without end.
    first.SetSkillLevel(4);
    EXPECT_EQ(first.GetSkillLevel(), 4);
    EXPECT_EQ(second.GetSkillLevel(), 4);
}

}  // namespace
