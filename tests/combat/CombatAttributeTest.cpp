/*
 * Checks single combat attributes: how a damage or a resistance gets its final value, and what it
 * then does to a character. The usual path is to construct one, to add modifiers, to call Process
 * with an attacker or defender and the reductions, and then to read totals or call Execute.
 * Modifiers have to come before Process, which works them in. Sufferer stands in for the victim
 * and notes the effects that reach it, while the fixture's record supplies the formulas. The last
 * test needs no world, as it only looks at what a clone keeps.
 */
#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <tuple>
#include <utility>
#include <vector>

#include "game/character/Character.h"
#include "game/combat/CombatAttribute.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "tests/TestWorld.h"

namespace GAME {

// Remembers what attacks do to it, and has a limit for its resistances.
class Sufferer : public Character {
    // Together with REGISTER_CLASS below, this lets the world create a Sufferer from a record
    // whose "Class" names it.
    GAME_CLASS(Sufferer)
public:
    void CombatAddCooldownDamage(int ms) override { cooldownMs += ms; }
    void CombatAddLifeLeechDamage(float percent) override { lifeLeech += percent; }
    void CombatExertInfluenceTaunt(float value) override { taunt += value; }
    // Keeps only the latest call, whereas the methods above add up what they are given.
    void JoinMe(unsigned leader, int ms, bool, bool) override { leaderId = leader, joinMs = ms; }
    unsigned GetConvertLevel() const override { return convertLevel; }
    // The test of resistances sets this for each case; 0 means that there is no limit.
    float GetDefenseAttributeCap() const override { return defenseCap; }

    int cooldownMs = 0, joinMs = 0;
    unsigned leaderId = 0, convertLevel = 0;
    float lifeLeech = 0, taunt = 0, defenseCap = 0;
};
REGISTER_CLASS(Sufferer, Character)

namespace {

using enum CombatAttributeType;
using AttributePtr = std::unique_ptr<CombatAttribute>;

// The comparison is exact, so the tests that use it choose numbers that floats hold without
// rounding.
struct Totals {
    float absolute = 0, overTime = 0;
    bool operator==(const Totals&) const = default;
};

// Asks without a defender, so the result is what the attribute holds by itself.
Totals GetDamage(const CombatAttribute& attribute) {
    Totals totals;
    attribute.GetTotalDamage(nullptr, totals.absolute, totals.overTime);
    return totals;
}

class CombatAttributes : public testing::Test {
protected:
    // Each formula changes its input in its own way, so a result tells which one was used: 10
    // pierce becomes 30, 10 magical 20, and 10 magical over time 40.
    CombatAttributes() {
        m_world.Record("combat",
                       {{"physicalDamageEquation", "physicalDamageDV+20"},
                        {"physicalDurationDamageEquation", "physicalDamageDV*3"},
                        {"pierceDamageEquation", "pierceDamageDV*3"},
                        {"magicalDamageEquation", "magicalDamageDV*2"},
                        {"magicalDurationDamageEquation", "magicalDamageDV*4"},
                        {"physicalDamageDefenseEquationDGP", "physicalDamageDV-sumProtectionDV*sumAbsorptionDV"},
                        {"shieldDamageReductionEquationDGB", "damageDV-shieldDefenseDV"},
                        {"shieldDamageReductionEquationDLEB", "0"}});
        m_world.Record(
            "fighter",
            {{"Class", "Sufferer"}, {"combatManagerRecord", "combat"}, {"characterLife", 400}, {"characterMana", 200}});
    }

    // Gives a new fighter at each call, with 400 life and 200 mana.
    Sufferer& Spawn() { return m_world.Spawn<Sufferer>("fighter"); }

    TestWorld m_world;
};

TEST_F(CombatAttributes, AreMadeFinalByFormulaModifierPercentageAndReductions) {
    const Sufferer& attacker = Spawn();
    // The percentages for physical, elemental and total damage differ, so a result shows which of
    // them acted.
    const ReductionInfo none,
        reduced{.totalAbsolute = 5, .totalPercent = 10, .physicalPercent = 50, .elementalPercent = 20};
    struct Case {
        const char* what;
        AttributePtr attribute;
        float modifier, percentage;
        const ReductionInfo& reductions;
        Totals expected;
    };
    // With process false the damage skips the formulas; modifiers still count.
    const auto abs = [](CombatAttributeType type, float value, bool process = true) {
        return std::make_unique<CombatAttributeAbsDamage>(type, value, value, value, process);
    };
    const auto elemental = [](CombatAttributeType type) {
        return std::make_unique<CombatAttributeAbsDamageElemental>(type, 10, 0, 0);
    };
    const auto overTime = [](CombatAttributeType type) {
        return std::make_unique<CombatAttributeDurDamage>(type, 10, 3, 0, 0, 0);
    };
    // A modifier adds its share of the value before the formula: pierce 10 becomes 30, and 50
    // percent of 10 makes it 35. Of the reductions only the stronger percentage acts, followed by
    // the flat 5: elemental fire falls from 20 by 4 and 5 to 11, poison by 2 and 5 to 13. Plain
    // burning loses 1 and 5 of its 10, that of a skill 8 and 5 of its 40. A percentage of 0 leaves
    // the damage whole.
    Case cases[] = {
        {"the modifier counts from before the formula", abs(Pierce, 10), 50, 0, none, {35}},
        {"without formulas", abs(Pierce, 10, false), 50, 0, none, {15}},
        {"a percentage of it", abs(Pierce, 10), 50, 50, none, {17.5f}},
        {"fire as such has no formula", abs(Fire, 10), 0, 0, none, {10}},
        {"fire of a skill or weapon has", elemental(Fire), 100, 0, none, {30}},
        {"the stronger reduction", elemental(Fire), 0, 0, reduced, {20 - 4 - 5}},
        {"poison isn't elemental", elemental(Poison), 0, 0, reduced, {20 - 2 - 5}},
        {"never below 0", abs(Fire, 4), 0, 0, reduced, {0}},
        {"bonus damage",
         std::make_unique<CombatAttributeDamage_BonusPhysical>(Physical, 10, 0, 0),
         0,
         0,
         reduced,
         {10}},
        {"bleeding", overTime(Bleeding), 10, 0, none, {0, 31}},
        {"burning", overTime(Fire), 0, 0, reduced, {0, 4}},
        {"burning of a skill",
         std::make_unique<CombatAttributeDurDamageElemental>(Fire, 10, 3, 0, 0, 0),
         0,
         0,
         reduced,
         {0, 27}},
    };
    for (Case& test : cases) {
        CombatAttribute& attribute = *test.attribute;
        // Both kinds of modifier are offered to every attribute, and the one that doesn't fit must
        // have no effect. Otherwise pierce would gain its 5 twice and end at 40.
        attribute.ModifyAbsoluteDamage(attribute.GetType(), test.modifier);
        attribute.ModifyDurationDamage(attribute.GetType(), test.modifier, 100);
        attribute.Process(attacker, test.reductions, test.percentage, 0);
        const Totals totals = GetDamage(attribute);
        EXPECT_FLOAT_EQ(totals.absolute, test.expected.absolute) << test.what;
        EXPECT_FLOAT_EQ(totals.overTime, test.expected.overTime) << test.what;
        // The 100 percent given for the time double the 3 seconds to 6.
        if (test.expected.overTime > 0) EXPECT_EQ(attribute.GetDuration(), 6) << test.what;
    }
}

TEST_F(CombatAttributes, AWeaponSplitsItsDamageOnce) {
    const Sufferer& attacker = Spawn();
    const auto getRange = [](const CombatAttribute& weapon, CombatAttributeType type) {
        float min = 0, max = 0;
        weapon.GetMinMaxDamage(min, max, type, 0, false);
        return std::pair(min, max);
    };
    // The ratio of 25 is doubled to 50, so half of 60 to 140 becomes pierce damage: 30 to 70 for
    // each part. The physical part grows by half to 45 to 105, and then each part loses the flat
    // 10.
    CombatAttributeDamage_BasePhysical weapon(100, 25, 60, 140, false);
    weapon.ModifyAbsoluteDamage(PierceRatio, 100);
    weapon.ModifyAbsoluteDamage(Physical, 50);
    weapon.Process(attacker, {}, 0, 10);
    EXPECT_EQ(getRange(weapon, Physical), std::pair(30.0f * 1.5f - 10, 70.0f * 1.5f - 10));
    EXPECT_EQ(getRange(weapon, Pierce), std::pair(30.0f - 10, 70.0f - 10));
    // A second call takes only its own 5 from each end. Splitting or modifying again would change
    // the numbers far more.
    weapon.Process(attacker, {}, 0, 5);
    EXPECT_EQ(getRange(weapon, Physical), std::pair(30.0f, 90.0f));
    EXPECT_EQ(getRange(weapon, Pierce), std::pair(15.0f, 55.0f));

    // The ratio of 80 is doubled to 160 but acts as 100, so all 10 become pierce damage, which the
    // formula turns into 30.
    CombatAttributeDamage_BasePhysical spear(10, 80, 10, 10);
    spear.ModifyAbsoluteDamage(PierceRatio, 100);
    spear.Process(attacker, {}, 0, 0);
    std::vector<CombatAttributeType> types;
    spear.GetExecutingTypes(types);
    EXPECT_EQ(types, std::vector{Pierce}) << "a ratio above 100 leaves nothing physical";
    EXPECT_EQ(GetDamage(spear), Totals{30});
}

TEST_F(CombatAttributes, ResistancesAreReducedAndLimited) {
    Sufferer& defender = Spawn();
    // The flat reduction for elemental damage is greater than the general one, so fire and pierce
    // end at different values from the same 80.
    const ReductionInfo reductions{.totalAbsolute = 10, .elementalAbsolute = 20, .elementalPercent = 50};
    struct Case {
        const char* what;
        AttributePtr defense;
        float cap, capModifier;
        Totals expected;
    };
    // Reductions come before the limit: 80 less 10 is 70, which the limit of 50 + 5 holds at 55. A
    // modifier can't create a limit where there is none, and one that brings it to 0 removes it.
    // Nothing stops a resistance from falling below 0: 4 less 10 is -6.
    const Case cases[] = {
        {"no limit", std::make_unique<CombatAttributeAbsDefense>(Pierce, 80), 0, 0, {70}},
        {"a limit isn't made", std::make_unique<CombatAttributeAbsDefense>(Pierce, 80), 0, 5, {70}},
        {"a limit", std::make_unique<CombatAttributeAbsDefense>(Pierce, 80), 50, 5, {55}},
        {"a limit taken away", std::make_unique<CombatAttributeAbsDefense>(Pierce, 80), 50, -50, {70}},
        {"elemental", std::make_unique<CombatAttributeAbsDefense>(Fire, 80), 0, 0, {20}},
        {"below 0", std::make_unique<CombatAttributeAbsDefense>(Pierce, 4), 50, 0, {-6}},
        {"crowd control isn't reduced", std::make_unique<CombatAttributeAbsDefenseRestricted>(Stun, 80), 60, 0, {60}},
        {"nor is the time", std::make_unique<CombatAttributeDurDefense>(Fire, 80), 60, 0, {0, 60}},
        {"block has no limit", std::make_unique<CombatAttributeDefenseMisc>(BlockModifier, 80), 50, 0, {70}},
        {"the total of speeds stays",
         std::make_unique<CombatAttributeAbsDefenseTotalSpeed>(TotalSpeed, 80),
         50,
         0,
         {80}},
    };
    for (const Case& test : cases) {
        // All cases share one defender, so the limit is set anew each time, and before Process
        // reads it.
        defender.defenseCap = test.cap;
        test.defense->ModifyDefenseCap(test.defense->GetType(), test.capModifier);
        test.defense->Process(defender, reductions, 0, 0);
        Totals totals;
        test.defense->GetTotalDefense(totals.absolute, totals.overTime);
        EXPECT_EQ(totals, test.expected) << test.what;
    }
}

TEST_F(CombatAttributes, ArmourProtectsItsRegion) {
    const Sufferer& defender = Spawn();
    struct Case {
        CombatAttributeRegion armour, hit;
        bool protects;
    };
    using enum CombatAttributeRegion;
    // FullyProtected matches from either side, as the region of the armour or as the region that
    // is hit. Otherwise the two must be equal.
    for (const Case& test : {Case{Chest, Chest, true}, Case{Chest, Head, false}, Case{Chest, FullyProtected, true},
                             Case{FullyProtected, Head, true}}) {
        // Remembers what it is handed.
        struct Target final : CombatAttributeAbsDamage {
            Target() : CombatAttributeAbsDamage(Fire) {}
            // Overrides the method through which armour acts on a damage, so the amounts can be
            // seen before a formula uses them.
            void ReduceAbsoluteDamage(CombatAttributeType type, float amount) override { handed[type] = amount; }
            std::map<CombatAttributeType, float> handed;
        } weapon;
        CombatAttributeDefense_AbsorptionProtection armour(60, 40, test.armour);
        // Doubles the absorption of 60 to 120, which counts as no more than 100. That is why both
        // amounts below are 45 and the absorbed one isn't greater than the protection.
        armour.ModifyAbsoluteDefense(Absorption, 100);
        armour.ModifyAbsoluteDefense(Protection, 50);
        armour.Process(defender, {.totalPercent = 10}, 0, 10);
        armour.Execute(weapon, test.hit);
        const std::map<CombatAttributeType, float> expected{{AbsorptionProtection, 45}, {Protection, 45}};
        // Armour elsewhere hands over nothing at all, not even amounts of 0.
        EXPECT_EQ(weapon.handed, test.protects ? expected : decltype(expected){});
    }
}

TEST_F(CombatAttributes, EffectsReachTheDefender) {
    Sufferer &attacker = Spawn(), &defender = Spawn();
    DurationDamageManager& durations = defender.GetCombatManager().GetDurationDamageMgr();
    // Effects that last are gathered between this call and EndAttack, so they are read only after
    // the latter.
    durations.BeginNewAttack(ParametersCombatStyle::Direct);
    CombatAttributeReflexDamage(Stun, 0.5f, 0, 0).Execute(defender);
    CombatAttributeInfluenceDamage_Fear(Fear, 0.5f).Execute(defender);
    CombatAttributeInfluenceDamage_Confusion(Confusion, 1).Execute(defender);
    CombatAttributeDurFixedDamage(RunSpeed, 30, 5, 0, 0, 0).Execute(defender);
    // This effect and the next two don't go to the duration manager but straight to the methods
    // that Sufferer overrides. Seconds become milliseconds: 1.5 is 1500.
    CombatAttributeAbsDamage_Disruption(Disruption, 1.5f, 0, 0).Execute(defender);
    CombatAttributeAbsDamage_LifeLeech(LifeLeach, 20, 0, 0).Execute(defender);
    CombatAttributeInfluenceDamage_Taunt(Taunt, 100).Execute(defender);
    durations.EndAttack();
    // Half a second is enough for a stun, while fear, given the same time, doesn't take hold.
    EXPECT_EQ(durations.GetFixedDamage(Stun), 1);
    EXPECT_EQ(durations.GetFixedDamage(Fear), 0) << "less than a second";
    EXPECT_EQ(durations.GetFixedDamage(Confusion), 1);
    EXPECT_EQ(durations.GetFixedDamage(RunSpeed), 30);
    EXPECT_EQ(defender.cooldownMs, 1500);
    EXPECT_EQ(defender.lifeLeech, 20);
    EXPECT_EQ(defender.taunt, 100);

    attacker.convertLevel = 10;
    // The higher level comes first, since leaderId would keep the attacker's id after a success.
    // An attacker of level 10 can convert a defender of 15 but not one of 16.
    for (const unsigned level : {16u, 15u}) {
        defender.convertLevel = level;
        CombatAttributeInfluenceDamage_Convert convert(Convert, 2);
        // Process notes who attacks. The clone must carry this along, as Execute is told only
        // about the defender.
        convert.Process(attacker, {}, 0, 0);
        convert.Clone()->Execute(defender);
        EXPECT_EQ(defender.leaderId, level == 15 ? attacker.GetObjectId() : 0);
    }
    EXPECT_EQ(defender.joinMs, 2000);
}

TEST_F(CombatAttributes, SharesOfLifeAndMana) {
    Sufferer& defender = Spawn();
    EXPECT_EQ(defender.GetCurrentLife(), 400);
    CombatAttributeAbsDamage_PercentLife(PercentCurrentLife, 25, 0, 0).Execute(defender);
    EXPECT_EQ(defender.GetCurrentLife(), 300);
    // The share is taken from the life that is left: half of 300 is 150, not half of the full 400.
    CombatAttributeAbsDamage_PercentLife(PercentCurrentLife, 50, 0, 0).Execute(defender);
    EXPECT_EQ(defender.GetCurrentLife(), 150);

    defender.SubtractMana(140);
    // The burn of 50 is a share of the full mana, 100 of 200, but only the 60 that are left can be
    // burned. The damage follows what was really burned, so it is 30 and not 50.
    CombatAttributeAbsDamage_ManaBurn burn(ManaBurn, 50, 0, 0, 0);
    burn.ModifyAbsoluteDamage(ManaBurn, 50);  // of what is burned, as damage
    burn.Execute(defender);
    EXPECT_EQ(defender.GetCurrentMana(), 0);
    EXPECT_EQ(defender.GetCurrentLife(), 120) << "half of the 60 that were left";
}

TEST_F(CombatAttributes, ArmourActsOnWhatIsPhysicalOfAWeapon) {
    Sufferer& defender = Spawn();
    CombatAttributeDamage_BasePhysical weapon(100, 20, 0, 0, false);
    // Splits the weapon into 80 physical and 20 pierce. This must come before the armour, which
    // acts on the physical part alone.
    weapon.Process(defender, {}, 0, 0);
    // Only hands over the sums of the armour. The formula for damage above the protection, 80
    // against 50, then subtracts the absorbed part of 25 and not the whole 50.
    weapon.ReduceAbsoluteDamage(Protection, 50);
    weapon.ReduceAbsoluteDamage(AbsorptionProtection, 25);
    float absolute = 0, overTime = 0;
    weapon.GetTotalDamage(&defender, absolute, overTime);
    EXPECT_EQ(absolute, 80 - 25 + 20);
    weapon.Execute(defender);
    // Execute must take exactly the 75 that GetTotalDamage has foretold.
    EXPECT_EQ(defender.GetCurrentLife(), 400 - 75);
}

TEST_F(CombatAttributes, AShieldTakesItsPartOfEachDamage) {
    const Sufferer& defender = Spawn();
    CombatAttributeAbsDamage fire(Fire, 100, 0, 0), cold(Cold, 20, 0, 0);
    // The block of 30 counts in full against each damage: fire keeps 70, and cold, at 20 below the
    // block, takes the other formula and drops to 0.
    fire.DamageReductionByShield(defender, 30, 0);
    cold.DamageReductionByShield(defender, 30, 0);
    EXPECT_EQ(GetDamage(fire), Totals{70});
    EXPECT_EQ(GetDamage(cold), Totals{0});
}

TEST(CombatAttribute, ACloneMayBeConvertedAgainAndForgetsSome) {
    CombatAttributeAbsDamageElemental fire(Fire, 10, 8, 12);
    fire.ModifyAbsoluteDamage(Fire, 50);
    fire.SetSkillSource(7);
    fire.SetConverted();
    const AttributePtr clone = fire.Clone();
    // A conversion marks its damage so that it isn't converted twice. The clone starts without the
    // mark but keeps the skill that it came from.
    EXPECT_FALSE(clone->GetConverted());
    EXPECT_EQ(clone->GetSkillSourceId(), 7u);
    // A plain reference gives typeid the real class of the clone without a call inside the
    // expression.
    const CombatAttribute& cloned = *clone;
    EXPECT_EQ(typeid(cloned), typeid(CombatAttributeAbsDamage)) << "elemental damage becomes a plain one";
    float value, min, max, modifier, pierceRatio;
    clone->GetValues(value, min, max, modifier, pierceRatio);
    EXPECT_EQ(std::tuple(value, min, max, modifier), std::tuple(10, 8, 12, 50));

    CombatAttributeDamage_BonusPhysical bonus(Physical, 10, 0, 0);
    bonus.ModifyAbsoluteDamage(Physical, 50);
    bonus.Clone()->GetValues(value, min, max, modifier, pierceRatio);
    // Bonus damage loses its modifier when it is cloned, whereas the elemental damage above keeps
    // its 50.
    EXPECT_EQ(modifier, 0);

    CombatAttributeAbsDamage_Disruption disruption(Disruption, 1, 0, 0);
    disruption.SetSkillSource(7);
    // A disruption forgets its skill in the clone, unlike the fire damage above.
    EXPECT_EQ(disruption.Clone()->GetSkillSourceId(), 0u);
    EXPECT_TRUE(CombatAttributeReflexDamage(Stun, 1, 0, 0).Clone()->GetFilterForReflectDamage());
    // The original is a temporary that ends with this statement, so the clone has to stand on its
    // own. It also comes back as the general class, no longer the restricted one.
    const AttributePtr resistance = CombatAttributeAbsDefenseRestricted(Stun, 10).Clone();
    const CombatAttribute& clonedResistance = *resistance;
    EXPECT_EQ(typeid(clonedResistance), typeid(CombatAttributeAbsDefense));
}

}  // namespace
}  // namespace GAME
