// What is wrong in a game's data is told where somebody can find it.
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/monsters/Monster.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Each row spawns a monster from a "wolf" record with one mistake, either in the record itself or
// in another one it leads to, and counts how often the complaint is logged. The complaint starts
// with the name of the record at fault, which need not be the wolf: a wrong "RoamBehavior" is
// reported under "dreamer", the controller that holds it.
TEST(Mistakes, AreToldOnceWithTheirRecord) {
    // A row gives only what sets its wolf apart; the loop adds the class. A record with several
    // gaps, such as "rules", appears in several rows, each looking for one of its complaints.
    const struct {
        std::vector<LoadTable::Entry> entries;
        std::string complaint;  // empty: none
    } cases[] = {
        {{{"characterLife", 40}, {"myFaction", "beasts"}}, ""},
        {{{"characterLife", 40}, {"controller", "calm"}}, ""},
        {{{"characterLife", 40}, {"myFaction", "beests"}}, "wolf: there is no faction \"beests\""},
        {{{"characterLife", 40}, {"killBonus1Faction", "me"}}, "wolf: there is no faction \"me\""},
        {{{"myFaction", "beasts"}}, "wolf: without \"characterLife\""},
        {{{"characterLife", "lots"}}, "wolf: \"characterLife\" takes a number, not \"lots\""},
        {{{"characterLife", 40}, {"attributeFileName", "nowhere"}}, "wolf: there is no file \"nowhere\""},
        {{{"characterLife", 40}, {"animationFileName", "nowhere"}}, "wolf: there is no file \"nowhere\""},
        {{{"characterLife", 40}, {"mesh", "nowhere.msh"}}, "wolf: there is no file \"nowhere.msh\""},
        {{{"characterLife", 40}, {"monsterClassification", "boss"}},
         "wolf: there is no \"monsterClassification\" \"boss\""},
        {{{"characterLife", 40}, {"controller", "dreamer"}}, "dreamer: \"Roams\" isn't one of \"NeverRoam\", \"Roam\""},
        {{{"characterLife", 40}, {"experiencePoints", 2.5}},
         "wolf: \"experiencePoints\" takes a whole number, not 2.5"},
        {{{"characterLife", 40}, {"skillName1", "bite"}, {"skillLevel1", 1}}, "bite: without \"skillMaxLevel\""},
        {{{"characterLife", 40}, {"skillName1", "howl"}, {"skillLevel1", 1}},
         "howl: \"skillManaCost\" only works in \"fear\""},
        {{{"characterLife", 40}, {"controller", "mind"}, {"attackSkillName", "bite"}}, "wolf: it never uses \"bite\""},
        {{{"characterLife", 40}, {"combatManagerRecord", "rules"}}, "rules: without \"pthThreshold2\""},
        {{{"characterLife", 40}, {"combatManagerRecord", "rules"}}, "rules: without \"defensiveAbilityEquation\""},
        {{{"characterLife", 40}, {"combatManagerRecord", "rules"}},
         "rules: without \"physicalDamageDefenseEquationDGP\""},
        {{{"characterLife", 40}, {"levelFileName", "levels"}}, "levels: without \"experienceEquation\""},
        {{{"characterLife", 40}, {"skillName2", "yelp"}, {"skillLevel2", 1}}, "wolf: without \"skillName1\""},
        {{{"characterLife", 40}, {"unarmedRunAnimation2", "trot"}}, "wolf: without \"unarmedRunAnimation1\""},
        {{{"characterLife", 40},
          {"controller", "mind"},
          {"skillName1", "yelp"},
          {"skillLevel1", 1},
          {"buffOtherSkillName", "yelp"}},
         "wolf: it never uses \"yelp\" without \"BuffAllyBehavior\" in mind"},
        {{{"characterLife", 40},
          {"controller", "mind"},
          {"skillName1", "yelp"},
          {"skillLevel1", 1},
          {"specialAttack2SkillName", "yelp"}},
         "wolf: it never uses \"yelp\" without \"specialAttack2Chance\""},
        {{{"characterLife", 40},
          {"chanceToEquipRightHand", 100},
          {"chanceToEquipRightHandItem1", 1},
          {"lootRightHandItem1", "wand"}},
         "reflex: there is no \"targetType\" \"Foe\""},
        {{{"characterLife", 40},
          {"chanceToEquipRightHand", 100},
          {"chanceToEquipRightHandItem1", 1},
          {"lootRightHandItem1", "bow"}},
         "prices: without \"weaponRanged2hCostEquation\""},
    };
    // A new world for each row keeps the complaints of one row from counting in the next.
    for (const auto& [entries, complaint] : cases) {
        TestWorld world;
        // These helper records exist in every row, but a row draws in only those its wolf names.
        // Several of them are incomplete on purpose, so filling a gap here takes away the
        // complaint some row waits for.
        world.Record("mind", {{"Class", "ControllerMonster"}});
        // Its "NeverUseDebuff" has to pass without complaint, as the second row shows, while the
        // "Roams" of the next record is refused.
        world.Record("calm", {{"Class", "ControllerMonster"}, {"DebuffEnemyBehavior", "NeverUseDebuff"}});
        world.Record("dreamer", {{"Class", "ControllerMonster"}, {"RoamBehavior", "Roams"}});
        // Has no "skillMaxLevel", which is what the row with "bite" as a skill expects to read
        // about.
        world.Record("bite", {{"Class", "Skill_AttackWeapon"}, {"skillTier", 1}});
        // The mana cost stands in the outer skill although the buff it names, "fear", is where it
        // works. "yelp" is the same skill without that mistake, for rows about how a skill is
        // used.
        world.Record("howl", {{"Class", "Skill_BuffOther"}, {"buffSkillName", "fear"}, {"skillManaCost", 5}});
        world.Record("yelp", {{"Class", "Skill_BuffOther"}, {"buffSkillName", "fear"}});
        // Leads to "reflex" in two steps: the wolf is certain to equip this mace, and the mace
        // names "reflex" as the controller of its skill. The complaint is then about the unknown
        // target type there.
        world.Record("wand", {{"Class", "WeaponMelee_Mace"},
                              {"itemCost", 5},
                              {"itemSkillName", "yelp"},
                              {"itemSkillAutoController", "reflex"}});
        // Holds a first threshold without a second, and lacks the equations for defensive ability
        // and for physical damage. Three rows use it, one for each gap.
        world.Record("rules", {{"probabilityToHitEquation", "90 - defensiveAbilityDV"},
                               {"pthThreshold1", 60},
                               {"pthDamageModifier1", 1}});
        world.Record("levels", {{"maxLevel", 10}});
        world.Record("reflex", {{"triggerType", "AttackEnemy"}, {"targetType", "Foe"}});
        world.Record("fear", {{"Class", "SkillBuff_Debuf"}, {"skillMaxLevel", 1}});
        // The bow takes its cost from "prices", which has an equation for weapons in general but
        // none for two-handed ranged ones.
        world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"itemCostName", "prices"}});
        world.Record("prices", {{"weaponCostEquation", "5"}});
        std::vector<LoadTable::Entry> record = entries;
        record.emplace_back("Class", "Monster");
        world.Record("wolf", LoadTable(record));
        // Only what is logged from the spawning on may count, not what setting up the records
        // wrote.
        world.ClearLogs();
        // Two monsters share one record, so a complaint repeated for each monster would be counted
        // twice and fail the row.
        for (int i = 0; i < 2; ++i) world.Spawn<Monster>("wolf");
        // A few updates give complaints that come only once the monster acts the chance to appear,
        // or to repeat themselves.
        world.Frames(3);
        // For a row without a complaint this counts ": ", which stands between record and message
        // in every complaint of the table, and expects none. Other rows count just their own
        // message, so further complaints about the same records don't fail them.
        EXPECT_EQ(world.CountLogged(complaint.empty() ? ": " : complaint), complaint.empty() ? 0 : 1) << complaint;
    }
}

}  // namespace
}  // namespace GAME
