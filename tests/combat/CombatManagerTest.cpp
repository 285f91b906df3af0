/*
 * Checks how a character's CombatManager turns the equations and numbers of a record into damage,
 * hits, critical chances, blocks, struck regions and weakened figures. The fixture spawns one
 * soldier, and WithRules loads each new record into his one combat manager, so a later load also
 * changes what earlier references show. The tests then call the calculations with chosen numbers.
 * Where chance matters, seeded generators make the draws repeatable.
 */
#include <gtest/gtest.h>

#include <limits>

#include "engine/core/Random.h"
#include "game/character/Character.h"
#include "game/combat/CombatManager.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

struct CombatManagerTest : testing::Test {
    CombatManagerTest() {
        // KnowsTheVariablesOfItsFormulas reads these two back as MAXLIFE and strengthDV, so new
        // values here need new figures there.
        world.Record("soldier", {{"Class", "Character"}, {"characterLife", 200}, {"characterStrength", 12}});
        soldier = &world.Spawn<Character>("soldier");
        world.Frame();
    }
    // The soldier's combat manager, with a record of these rules.
    CombatManager& WithRules(const LoadTable& rules) {
        const std::string name = "rules" + std::to_string(++numRules);
        world.Record(name, rules);
        soldier->GetCombatManager().LoadRecord(name);
        return soldier->GetCombatManager();
    }

    TestWorld world;
    Character* soldier;
    int numRules = 0;
};

TEST_F(CombatManagerTest, FightsWithoutRules) {
    // Both start from seed 7 and neither is reset between the two records, so one draw too many or
    // too few shows at the next comparison.
    RandomUniform generator(7), expected(7);
    for (const LoadTable& rules : {LoadTable{},
                                   // Neither of these is a number.
                                   LoadTable{{"physicalDamageEquation", "1 / 0"},
                                             {"pierceDamageEquation", "0 / 0"},
                                             {"offensiveAbilityEquation", "1 / 0"},
                                             {"probabilityToHitEquation", "0 / 0"},
                                             {"normalPTHEquation", "1 / 0"},
                                             {"meleeBlockEquation", "1 / 0"},
                                             {"physicalDamageDefenseEquationDGP", "0 / 0"}}}) {
        const CombatManager& combat = WithRules(rules);
        // An infinite or undefined result counts like a missing equation: damage passes unchanged,
        // while bonuses, abilities and chances fall back to 0.
        EXPECT_EQ(combat.DesignerCalculatePhysicalDamage(30), 30);
        EXPECT_EQ(combat.DesignerCalculatePierceDamage(30), 30);
        EXPECT_EQ(combat.DesignerCalculatePhysicalDamageBonus(), 0);
        EXPECT_EQ(combat.DesignerCalculateOffensiveAbility(0), 0);
        EXPECT_EQ(combat.DesignerCalculateProbabilityToHit(50, 10), 0);
        EXPECT_EQ(combat.DesignerCalculatePhysicalDamageDefense(30, 10, 5, 0), 30);
        EXPECT_EQ(combat.DesignerCalculateShieldBlockDamageReduction(30, 10, 5), 30);
        unsigned band = 0;
        EXPECT_EQ(combat.CalculateDamageModifier(0, 0, band), 0.75f);
        EXPECT_EQ(combat.PickRegion(generator), CombatAttributeRegion::FullyProtected);
        float chance = 50;
        EXPECT_FALSE(combat.DesignerCalculateMeleeBlockChance(100, 0, 0, chance, generator));
        EXPECT_EQ(chance, 0);
        EXPECT_FALSE(combat.DesignerCalculateProjectileBlockChance(100, 0, 0, generator));
        // Three draws match the three calls above that take the generator: the region, the melee
        // block and the projectile block. Each draws even when the record leaves nothing to
        // decide.
        for (int i = 0; i < 3; ++i) expected.Next();
        EXPECT_EQ(generator.GetState(), expected.GetState()) << "one draw each, whatever the record says";
    }
}

TEST_F(CombatManagerTest, KnowsTheVariablesOfItsFormulas) {
    struct Case {
        const char* formula;
        float value;
    };
    // bonusDV is the argument 3 of the call below, so the first formula gives 3 * 2 = 6. The last
    // gives 3 - 5 = -2, which is raised to 0.
    for (const Case& test : {Case{"bonusDV * 2", 6},
                             {"strengthDV", 12},
                             {"MAXLIFE", 200},
                             {"characterLevelDV + 1", static_cast<float>(soldier->GetCharLevel() + 1)},
                             {"bonusDV - 5", 0}}) {
        EXPECT_EQ(WithRules({{"offensiveAbilityEquation", test.formula}}).DesignerCalculateOffensiveAbility(3),
                  test.value)
            << test.formula;
    }
    WithRules({{"pierceDamageEquation", "pierceDamageDV + luck"}}).DesignerCalculatePierceDamage(1);
    EXPECT_TRUE(world.HasLogged("Unknown variable luck"));
    // No calculation is called here, so the broken formula must be reported by loading the record
    // alone.
    WithRules({{"physicalDamageBonus", "3 +"}});
    EXPECT_EQ(world.CountLogged("-=- Combat Manager Equation load failure : physicalDamageBonus"), 1);
    world.ClearLogs();
}

TEST_F(CombatManagerTest, HitsByBands) {
    const CombatManager& combat = WithRules({{"normalPTHEquation", "probabilityToHitDV / 100"},
                                             {"pthThreshold1", 80},
                                             {"pthDamageModifier1", 1},
                                             {"pthThreshold2", 90},
                                             {"pthDamageModifier2", 1.1f},
                                             {"pthThreshold3", 100},
                                             {"pthDamageModifier3", 1.2f},
                                             {"pthThreshold4", 110},
                                             {"pthDamageModifier4", 1.3f},
                                             {"pthThreshold5", 120},
                                             {"pthDamageModifier5", 1.4f},
                                             {"pthThreshold6", 130},
                                             {"pthDamageModifier6", 1.5f}});
    struct Case {
        float probabilityToHit, random, modifier;
        unsigned band;
    };
    // Up to the first threshold the chance itself scales the damage, so 50 gives 0.5 and 80 gives
    // 0.8. Beyond it the roll picks a band, and for a chance over 100 the roll is the random
    // number times that chance: 150 * 0.75 = 112.5 lies between the thresholds 110 and 120, which
    // makes band 3 and 1.3.
    for (const Case& test : {Case{50, 0.5f, 0.5f, 0},
                             {50, 0.51f, 0, 0},  // a miss
                             {80, 0.8f, 0.8f, 0},
                             {90, 0.89f, 1, 0},  //
                             {100, 0.9f, 1, 0},
                             {100, 0.91f, 1.1f, 1},  // a roll of exactly a threshold is below it
                             {100, 0.999f, 1.1f, 1},
                             {150, 0.7f, 1.2f, 2},  // high chances roll higher
                             {150, 0.75f, 1.3f, 3},
                             {150, 0.85f, 1.4f, 4},
                             {150, 0.99f, 1.5f, 5},
                             {150, 0, 1, 0}}) {
        // 9 is no band, so the check below proves that the call writes one even for a miss.
        unsigned band = 9;
        EXPECT_EQ(combat.CalculateDamageModifier(test.probabilityToHit, test.random, band), test.modifier)
            << test.probabilityToHit << " " << test.random;
        EXPECT_EQ(band, test.band);
    }
    EXPECT_EQ(combat.DesignerCalculateCriticalChance(80), 0);
    // Rolls above the second threshold, 90, are critical, and rolls run to 100 or to the chance if
    // that is higher. So 95 gives (95 - 90) / 100 = 0.05, and 150 gives (150 - 90) / 150 = 0.4.
    EXPECT_NEAR(combat.DesignerCalculateCriticalChance(95), 0.05f, 1e-6f);
    EXPECT_NEAR(combat.DesignerCalculateCriticalChance(150), 0.4f, 1e-6f);
}

TEST_F(CombatManagerTest, BlowsLandByWeight) {
    // This weight would send nearly every blow to the head if the next record were added to it
    // instead of taking its place.
    WithRules({{"combatRegionHeadChance", 1000}});
    const CombatManager& combat = WithRules({{"combatRegionHeadChance", 1},
                                             {"combatRegionTorsoChance", 2},
                                             {"combatRegionLegsChance", -5},
                                             {"combatRegionShouldersChance", 1}});
    std::map<CombatAttributeRegion, int> hits;
    RandomUniform generator(3);
    for (int i = 0; i < 4000; ++i) ++hits[combat.PickRegion(generator)];
    EXPECT_EQ(hits.size(), 3) << "neither what weighs less than nothing nor what the record before had";
    // The weights that count are 1, 2 and 1, so of 4000 picks a quarter should strike the head and
    // half the chest, give or take 100.
    EXPECT_NEAR(hits[CombatAttributeRegion::Head], 1000, 100);
    EXPECT_NEAR(hits[CombatAttributeRegion::Chest], 2000, 100);
    EXPECT_EQ(combat.GetRegionChance(CombatAttributeRegion::Chest), 2);
    EXPECT_EQ(combat.GetRegionChance(CombatAttributeRegion::Waist), 0);
}

TEST_F(CombatManagerTest, ArmourAndShieldsTakeTheirShare) {
    const CombatManager& combat =
        WithRules({{"physicalDamageDefenseEquationDGP", "physicalDamageDV - sumProtectionDV"},
                   {"physcialDamageDefenseEquationDLEP", "physicalDamageDV * sumAbsorptionDV - 5"},
                   {"shieldDamageReductionEquationDGB", "damageDV - shieldDefenseDV"},
                   {"shieldDamageReductionEquationDLEB", "damageDV * shieldAbsorptionDV - 1"},
                   {"meleeBlockEquation", "blockChanceDV"},
                   {"projectileBlockEquation", "blockChanceDV + blockChanceModifierDV"}});
    struct Case {
        float damage, protection, absorption, bonus, left;
    };
    // 100 against 40 leaves 60, and a bonus of 1 doubles the protection to 80, which leaves 20.
    // Damage equal to the protection takes the second equation, where the absorption arrives as a
    // share of the protection: 20 / 40 = 0.5, and 40 * 0.5 - 5 = 15. For 5 the result of -2.5 is
    // raised to 0, while -7 comes back as it is.
    for (const Case& test :
         {Case{100, 40, 20, 0, 60}, {100, 40, 20, 1, 20}, {40, 40, 20, 0, 15}, {5, 40, 20, 0, 0}, {-7, 0, 20, 0, -7}}) {
        EXPECT_EQ(
            combat.DesignerCalculatePhysicalDamageDefense(test.damage, test.protection, test.absorption, test.bonus),
            test.left)
            << test.damage;
    }
    EXPECT_EQ(combat.DesignerCalculateShieldBlockDamageReduction(50, 30, 0.5f), 20);
    EXPECT_EQ(combat.DesignerCalculateShieldBlockDamageReduction(30, 30, 0.5f), 14);
    EXPECT_EQ(combat.DesignerCalculateShieldBlockDamageReduction(1, 30, 0.5f), 0);

    RandomUniform generator(1);
    float chance;
    EXPECT_TRUE(combat.DesignerCalculateMeleeBlockChance(250, 0, 0, chance, generator));
    EXPECT_EQ(chance, 100);
    EXPECT_FALSE(combat.DesignerCalculateMeleeBlockChance(0.9f, 0, 0, chance, generator)) << "rolls start at 1";
    EXPECT_TRUE(combat.DesignerCalculateProjectileBlockChance(60, 60, 0, generator));
}

// Every slow and reduction reaches the figure that it is meant for.
TEST_F(CombatManagerTest, FeelsWhatWeighsOnTheCharacter) {
    CombatManager& combat = WithRules({{"defensiveAbilityEquation", "40"}});
    DurationDamageManager& effects = combat.GetDurationDamageMgr();
    // The amount of each type is its own number, so a figure that reads the wrong type comes out
    // wrong: the run speed of 81 is 100 less 19.
    for (int type = 17; type <= 37; ++type) {
        effects.AddFixedDamage(static_cast<CombatAttributeType>(type), static_cast<float>(type), 1, 0, 0);
    }
    effects.EndAttack();
    // Abilities lose an absolute amount and stop at 0, as 10 less 22 does. The defensive ability
    // starts from the equation's 40 and loses 23, which leaves 17.
    const std::pair<float, float> figures[] = {
        {combat.GetAttackSpeed(100), 83},
        {combat.ContributeSpellCastSpeed(100), 83},
        {combat.GetRunSpeed(100), 81},
        {combat.ContributeOffensiveAbility(100), 78},
        {combat.ContributeOffensiveAbility(10), 0},
        {combat.ContributeDefensiveAbility(100), 77},
        {combat.DesignerCalculateDefensiveAbility(0), 17},
        {combat.ContributeOffensiveReduction(), 24},
        {combat.ContributeDefensiveReduction(), 25},
        {combat.ContributeFumbleDamage(), 26},
        {combat.ContributeProjectileFumbleDamage(), 27},
        {combat.ContributeTotalDamageReductionPercent(), 28},
        {combat.ContributeTotalDamageReductionAbsolute(), 29},
        {combat.ContributePhysicalDamageReductionPercent(), 30},
        {combat.ContributeElementalDamageReductionPercent(), 31},
        {combat.ContributeTotalResistanceReductionPercent(), 32},
        {combat.ContributeTotalResistanceReductionAbsolute(), 33},
        {combat.ContributePhysicalResistanceReductionPercent(), 34},
        {combat.ContributePhysicalResistanceReductionAbsolute(), 35},
        {combat.ContributeElementalResistanceReductionPercent(), 36},
        {combat.ContributeElementalResistanceReductionAbsolute(), 37},
    };
    for (size_t i = 0; i < std::size(figures); ++i) EXPECT_NEAR(figures[i].first, figures[i].second, 1e-4f) << i;
}

TEST_F(CombatManagerTest, TheFightEndsWhenNobodyStrikes) {
    CombatManager& combat = soldier->GetCombatManager();
    combat.SetCombatState(CombatManager_State::InCombat, 100, 0);
    combat.Update(99, soldier->GetBio());
    EXPECT_EQ(combat.GetCombatState(), CombatManager_State::InCombat);
    // 99 of the 100 ms have gone, so this last one brings the time to exactly 0, and that is
    // enough to end the fight.
    combat.Update(1, soldier->GetBio());
    EXPECT_EQ(combat.GetCombatState(), CombatManager_State::NotInCombat);
}

}  // namespace
