/*
 * Checks how an attack gathers damages, modifiers and defenses and then works them into each
 * other. Most tests fill a CombatAttributeAccumulator through Make, call one step such as
 * ModifyDamage, ExecuteDefense or a filter, and read the totals back. Modifiers and defenses are
 * used up by the step that applies them, so totals of these must be read before it. The later
 * tests cover the variant for display, whose chances become shares, and ParametersCombat, which
 * draws the random numbers of an attack and owns its accumulator. Random results are compared with
 * a second generator of the same seed that is kept in step.
 */
#include <gtest/gtest.h>

#include <memory>

#include "game/combat/CombatAttributeAccumulator.h"
#include "game/combat/ParametersCombat.h"

using namespace GAME;
using enum CombatAttributeType;

namespace {

// Returns the base pointer that AddDamage, AddDefense and AddDamageModifier take over. The
// arguments are deduced as they are written, hence the 0u for sources and the f on numbers.
template <class T, class... Args>
std::unique_ptr<CombatAttribute> Make(Args... args) {
    return std::make_unique<T>(args...);
}

// Leaves out damage over time, which the accumulator reports separately, and asks without a
// defender.
float GetAbsolute(const CombatAttributeAccumulator& attack, CombatAttributeType type) {
    float absolute = 0, overTime = 0;
    attack.GetTotalDamageType(nullptr, absolute, overTime, type);
    return absolute;
}

TEST(CombatAttributeAccumulator, AChanceDrawsOnceAndNoneDrawsNothing) {
    CombatAttributeAccumulator attack;
    attack.SetSeed(5);
    const unsigned start = attack.GetRandomGen().GetState();
    // Seeding already takes one step of the generator, so the state is the seed times 16807 and
    // not the seed itself.
    EXPECT_EQ(start, 5u * 16807);
    // A chance of 0 stands for having no chance at all: it passes, and it must not draw, or all
    // later rolls of the attack would shift.
    EXPECT_TRUE(attack.EvaluateChance(0));
    EXPECT_EQ(attack.GetRandomGen().GetState(), start);

    RandomUniform expected(5);
    int passed = 0;
    for (int i = 0; i < 2000; ++i) {
        const bool passes = attack.EvaluateChance(50);
        // The draw is one of 101 values from 0 to 100 and passes up to and including the chance.
        // At 50 that is 51 of 101, about 1010 of 2000.
        ASSERT_EQ(passes, expected.Next() % 101 <= 50);
        passed += passes;
    }
    EXPECT_GT(passed, 900);
    EXPECT_TRUE(attack.EvaluateChance(100));
    // A chance of 100 can't fail but still draws, so the expected generator has to take the same
    // step.
    expected.Next();
    EXPECT_EQ(attack.GetRandomGen().GetState(), expected.GetState());
}

TEST(CombatAttributeAccumulator, MultipliersActAfterAllPercentages) {
    CombatAttributeAccumulator attack;
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 100.0f, 0.0f, 0.0f));
    attack.AddDamage(Make<CombatAttributeDurDamage>(Fire, 10.0f, 2.0f, 0u, 0.0f, 0.0f));
    attack.AddDamageModifier(Make<CombatAttributeAbsDamageMod>(Fire, 10.0f));
    // The multiplier stands between the two fire percentages, so the result shows that the order
    // of adding doesn't matter.
    attack.AddDamageModifier(Make<CombatAttribute_DamageMultiplier>(-50.0f));
    attack.AddDamageModifier(Make<CombatAttributeAbsDamageMod>(Fire, 30.0f));
    attack.AddDamageModifier(Make<CombatAttributeAbsDamageMod>(Cold, 500.0f));
    // 10 and 30 add up to 40. Neither the multiplier nor the 500 for cold counts as a percentage
    // of fire.
    EXPECT_EQ(attack.GetTotalDamageModifierType(nullptr, Fire, CombatDamageType::Absolute), 40);
    attack.ModifyDamage();

    float value, min, max, modifier, pierceRatio;
    attack.GetDamage()[0]->GetValues(value, min, max, modifier, pierceRatio);
    // The multiplier of -50 acts on the value itself, 100 to 50, while the 40 percent are only
    // noted in the attribute and not yet worked into its value.
    EXPECT_EQ(value, 50);
    EXPECT_EQ(modifier, 40);
    float absolute = 0, overTime = 0;
    attack.GetTotalDamage(nullptr, absolute, overTime);
    // The multiplier also halves damage over time, 10 to 5; the percentages for absolute damage
    // don't reach it.
    EXPECT_EQ(overTime, 5);
    EXPECT_EQ(attack.GetTotalDamageModifierType(nullptr, Fire, CombatDamageType::Absolute), 0) << "all have acted";
}

TEST(CombatAttributeAccumulator, ResistancesAddUpBeforeTheyAct) {
    CombatAttributeAccumulator attack;
    // A null defense must be accepted without a crash.
    attack.AddDefense(nullptr);
    const auto addDefenses = [&attack] {
        for (int i = 0; i < 3; ++i) {
            attack.AddDefense(Make<CombatAttributeAbsDefenseTotalSpeed>(TotalSpeed, 50.0f));
            attack.AddDefense(Make<CombatAttributeAbsDefense>(Fire, 10.0f));
            attack.AddDefense(Make<CombatAttributeDurDefense>(Fire, 20.0f));
            attack.AddDefense(Make<CombatAttributeAbsDefense>(Cold, 90.0f));
        }
    };
    addDefenses();
    // The defenses are added, cleared and added again, so a leftover of the first round would
    // double the totals below: 300 instead of 150 for speed.
    attack.Clear();
    addDefenses();
    EXPECT_EQ(attack.GetTotalDefenseType(TotalSpeed), 150);
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 100.0f, 0.0f, 0.0f));
    attack.AddDamage(Make<CombatAttributeDurDamage>(Fire, 100.0f, 10.0f, 0u, 0.0f, 0.0f));
    attack.ExecuteDefense();
    // Three times 10 are summed to 30 before they act, which leaves 70; one after the other they
    // would leave 72.9. The 90 against cold must not touch fire.
    EXPECT_FLOAT_EQ(GetAbsolute(attack, Fire), 70) << "not three times 10 percent of what is left";
    // Resistance to damage over time shortens it: three times 20 make 60 percent, and 10 seconds
    // become 4.
    EXPECT_FLOAT_EQ(attack.GetDamage()[1]->GetDuration(), 4);
    EXPECT_EQ(attack.GetTotalDefenseType(Fire), 0) << "all have acted";
}

TEST(CombatAttributeAccumulator, SeveralPiecesOfArmourCountWithTheirAverageAbsorption) {
    CombatAttributeAccumulator attack;
    attack.AddDefense(Make<CombatAttributeDefense_AbsorptionProtection>(60.0f, 20.0f, CombatAttributeRegion::Head));
    EXPECT_EQ(attack.GetTotalDefenseType(Absorption), 60);
    attack.AddDefense(Make<CombatAttributeDefense_AbsorptionProtection>(80.0f, 30.0f, CombatAttributeRegion::Chest));
    // Absorption is a percentage and is averaged, 60 and 80 to 70, while protection is an amount
    // and adds up, 20 and 30 to 50.
    EXPECT_EQ(attack.GetTotalDefenseType(Absorption), 70);
    EXPECT_EQ(attack.GetTotalDefenseType(AbsorptionProtection), 50);
}

TEST(CombatAttributeAccumulator, AWeaponThatPiercesTakesInAllPhysicalDamage) {
    for (const float pierceRatio : {0.0f, 10.0f}) {
        CombatAttributeAccumulator attack;
        // One bonus stands before the weapon's base damage and one after it, so merging has to
        // find both.
        attack.AddDamage(Make<CombatAttributeDamage_BonusPhysical>(Physical, 5.0f, 4.0f, 6.0f));
        attack.AddDamage(Make<CombatAttributeDamage_BasePhysical>(20.0f, pierceRatio, 10.0f, 30.0f));
        attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 1.0f, 1.0f, 1.0f));
        attack.AddDamage(Make<CombatAttributeDurDamage>(Physical, 9.0f, 2.0f, 0u, 9.0f, 9.0f));
        attack.AddDamage(Make<CombatAttributeDamage_BonusPhysical>(Physical, 7.0f, 7.0f, 7.0f));
        attack.MergePhysicalDamage();
        const bool merges = pierceRatio > 0;
        // With a pierce ratio the base takes in both bonuses, 20 + 5 + 7 = 32, and three
        // attributes remain: the base, the fire and the physical damage over time. Without one all
        // five stay.
        EXPECT_EQ(attack.GetDamage().size(), merges ? 3u : 5u);
        EXPECT_EQ(GetAbsolute(attack, PhysicalPierce), merges ? 32 : 20);
        float min = 0, max = 0;
        attack.GetMinMaxDamage(min, max, Unknown, 0, CombatDamageType::None);
        // Merging only moves damage, so the range of the whole attack is the same in both cases.
        EXPECT_EQ(min, 4 + 10 + 1 + 9 + 7);
        EXPECT_EQ(max, 6 + 30 + 1 + 9 + 7);
    }
}

TEST(CombatAttributeAccumulator, AssignmentAddsAndACopyIsExact) {
    CombatAttributeAccumulator attack;
    attack.SetSeed(3);
    // Moves the generator past its start, so that an exact copy can be told from one that starts
    // anew.
    attack.GetRandomGen().Next();
    attack.SetRegion(CombatAttributeRegion::Head);
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 1.0f, 0.0f, 0.0f));

    CombatAttributeAccumulator copy = attack;
    EXPECT_EQ(copy.GetRandomGen().GetState(), attack.GetRandomGen().GetState());
    EXPECT_EQ(copy.GetRegion(), CombatAttributeRegion::Head);

    // Unlike the copy constructor, assignment keeps what is there and appends, so the fire damage
    // is now held twice.
    copy = attack;
    EXPECT_EQ(copy.GetDamage().size(), 2u);
    EXPECT_EQ(copy.GetRandomGen().GetState(), RandomUniform(3).GetState()) << "starts anew from the seed";

    const CombatAttributeAccumulator& itself = copy;
    // Assigning to itself must change nothing; appending its own list would give four damages.
    copy = itself;
    EXPECT_EQ(copy.GetDamage().size(), 2u);
}

TEST(CombatAttributeAccumulator, ReflectionLeavesOutWhatControlsTheDefender) {
    CombatAttributeAccumulator attack;
    attack.AddDamage(Make<CombatAttributeReflexDamage>(Stun, 2.0f, 2.0f, 2.0f));
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 4.0f, 0.0f, 0.0f));
    attack.AddDamage(Make<CombatAttributeInfluenceDamage_Fear>(Fear, 2.0f));
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Cold, 8.0f, 0.0f, 0.0f));
    // Removes the stun and the fear, so two of the four damages are left to be scaled.
    attack.FilterReflectDamage();
    attack.ScaleDamage(50);
    // A negative percentage is ignored. The values stay at the halves, 2 and 4, and don't turn
    // negative.
    attack.ScaleDamage(-1);
    ASSERT_EQ(attack.GetDamage().size(), 2u);
    EXPECT_EQ(GetAbsolute(attack, Fire), 2);
    EXPECT_EQ(GetAbsolute(attack, Cold), 4);
}

TEST(CombatAttributeAccumulator, TheSameBurningFromTheSameSourceCountsOnce) {
    constexpr unsigned kSword = 10, kSkill = 20;
    CombatAttributeAccumulator known, attack;
    known.AddDamage(Make<CombatAttributeDurDamage>(Fire, 5.0f, 3.0f, kSword, 4.0f, 6.0f));
    known.AddDamage(Make<CombatAttributeDurDamage>(Fire, 5.0f, 4.0f, 0u, 1.0f, 1.0f));
    // Damage with source 0 counts as coming from the accumulator's own source. That is how the
    // burnings of 4 seconds match below, once both sides have the same skill.
    known.SetSource(kSkill);
    attack.AddDamage(Make<CombatAttributeDurDamage>(Fire, 5.0f, 3.0f, kSword, 2.0f, 9.0f));  // the same
    attack.AddDamage(Make<CombatAttributeDurDamage>(Fire, 5.0f, 4.0f, 0u, 1.0f, 1.0f));      // the same, by its skill
    // This one and the next two differ from the known burning in just one point, duration, type or
    // source, so they are the three that stay.
    attack.AddDamage(Make<CombatAttributeDurDamage>(Fire, 5.0f, 2.0f, kSword, 1.0f, 1.0f));
    attack.AddDamage(Make<CombatAttributeDurDamage>(Cold, 5.0f, 3.0f, kSword, 1.0f, 1.0f));
    attack.AddDamage(Make<CombatAttributeDurDamage>(Fire, 5.0f, 3.0f, 11u, 1.0f, 1.0f));
    attack.SetSource(kSkill);
    // Changes both sides: doubles leave the attack, and their range is worked into the known
    // damage.
    attack.FilterSameSource(known);
    EXPECT_EQ(attack.GetDamage().size(), 3u);
    float min = 0, max = 0;
    known.GetMinMaxDamage(min, max, Fire, 3, CombatDamageType::None);
    // Each bound keeps its greater value, here 4 over 2 and 9 over 6 for the maximum. The duration
    // of 3 in the query leaves out the burning of 4 seconds.
    EXPECT_EQ(min, 4);
    EXPECT_EQ(max, 9) << "the wider range is kept";
}

TEST(CombatAttributeAccumulator, ListsTheTypesItWillDealOnce) {
    CombatAttributeAccumulator attack;
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 1.0f, 0.0f, 0.0f));
    attack.AddDamage(Make<CombatAttributeDamage_BasePhysical>(5.0f, 0.0f, 5.0f, 5.0f));
    attack.AddDamage(Make<CombatAttributeAbsDamage>(Fire, 1.0f, 0.0f, 0.0f));
    attack.AddDamage(Make<CombatAttributeDurDamage>(Cold, 1.0f, 1.0f, 0u, 0.0f, 0.0f));
    std::vector<CombatAttributeType> all, absolute;
    attack.GetDamageTypes(all, CombatDamageType::None);
    attack.GetDamageTypes(absolute, CombatDamageType::Absolute);
    // Fire is listed once though it was added twice, and the order isn't that of adding. A base
    // damage with a pierce ratio of 0 lists only its physical part.
    EXPECT_EQ(all, (std::vector{Physical, Cold, Fire}));
    EXPECT_EQ(absolute, (std::vector{Physical, Fire}));
}

// A display can't roll, so a chance becomes a factor for the damage, or decides whether it is
// shown.
TEST(CombatDisplayAccumulator, CountsChancesByTheirShare) {
    struct Case {
        bool modifyProcs, includeProcs;
        float globalChance, chance, share;
    };
    // With modifyProcs the factor is the chance itself, 25 giving 0.25, and a global chance takes
    // precedence: 40 with 25 gives 0.4, not 0.1. Without it, damage with an uncertain or global
    // chance counts as 0, unless includeProcs lets it count in full. A chance of 0 means that
    // there is none.
    constexpr Case kCases[] = {
        {true, false, 0, 0, 1},      {true, false, 0, 25, 0.25f},  {true, false, 0, 100, 1},
        {true, false, 40, 25, 0.4f}, {true, false, 40, 100, 0.4f}, {false, false, 0, 25, 0},
        {false, false, 0, 100, 1},   {false, false, 40, 100, 0},   {false, true, 0, 25, 1},
    };
    for (const Case& test : kCases) {
        CombatDisplayAccumulator display(test.modifyProcs);
        display.SetIncludeProcs(test.includeProcs);
        display.SetGlobalChance(test.globalChance);
        EXPECT_EQ(display.GetChanceMultiplier(test.chance), test.share) << test.globalChance << ", " << test.chance;
    }
    CombatDisplayAccumulator display;
    display.SetSeed(7);
    EXPECT_TRUE(display.EvaluateChance(0.1f));
    EXPECT_EQ(display.GetRandomGen().IGenerate(3, 9), 3u) << "every roll gives the minimum";
}

TEST(ParametersCombat, EveryMachineDrawsTheSameAttack) {
    RandomUniform generator(11), expected(11);
    const ParametersCombat attack(generator);
    // The constructor draws one number for each value and no more, which the comparison of states
    // confirms. Attacks built from equal generators are therefore equal and leave their generators
    // equal.
    for (const unsigned value : attack.randoms.values) EXPECT_EQ(value, expected.Next() + 1);
    EXPECT_EQ(generator.GetState(), expected.GetState());
    EXPECT_EQ(attack.GetDamage().GetSeed(), attack.randoms.values[0]);

    struct Case {
        unsigned minimum, maximum;
    };
    // The first range has a width of 3, so states map to 10, 11 or 12. The width of the second,
    // 0xFFFFFFFF + 1, wraps to 0 in 32 bits and can't serve as a divisor, so the state is taken
    // unchanged.
    for (const Case& test : {Case{10, 12}, Case{0, 0xFFFFFFFF}}) {
        AttackRandoms randoms(test.minimum, test.maximum);
        RandomUniform states(11);
        // Restarts the shared generator within the argument, so that it runs in step with "states"
        // from the same seed.
        randoms.Fill(generator = RandomUniform(11));
        for (const unsigned value : randoms.values) {
            const unsigned state = states.Next();
            EXPECT_EQ(value, test.minimum ? 10 + state % 3 : state);
        }
    }
}

TEST(ParametersCombat, ACopyReplacesEverything) {
    RandomUniform generator(11);
    ParametersCombat attack(generator), other(generator);
    attack.auraName = "chill";
    attack.GetDamage().AddDamage(Make<CombatAttributeAbsDamage>(Fire, 1.0f, 0.0f, 0.0f));
    // Takes the generator away from its seed, so that the comparison below fails if only the seed
    // is copied.
    attack.GetDamage().GetRandomGen().Next();
    other.GetDamage().AddDamage(Make<CombatAttributeAbsDamage>(Cold, 1.0f, 0.0f, 0.0f));
    // Here assignment replaces, unlike that of the accumulator inside: the cold damage goes, and
    // the state of the generator comes along.
    other = attack;
    EXPECT_EQ(other.auraName, "chill");
    ASSERT_EQ(other.GetDamage().GetDamage().size(), 1u);
    EXPECT_EQ(other.GetDamage().GetDamage()[0]->GetType(), Fire);
    EXPECT_EQ(other.GetDamage().GetRandomGen().GetState(), attack.GetDamage().GetRandomGen().GetState());

    ParametersCombatDisplay display(generator);
    // Asks through the base class, because code that takes a ParametersCombat must also reach the
    // accumulator for display.
    EXPECT_TRUE(static_cast<ParametersCombat&>(display).GetDamage().IsUsedForDisplay());
    EXPECT_FALSE(attack.GetDamage().IsUsedForDisplay());
}

}  // namespace
