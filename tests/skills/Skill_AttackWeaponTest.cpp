/*
 * Checks weapon skills from the warm-up, in which a character runs or blinks to the enemy, to the
 * strike, its spread to others nearby and shots. The test services keep each result and each shot
 * that a skill sends out, so the tests can read them and decide when a result is applied. A strike
 * is activated, its recorded result is handed back to the skill, and whatever follows from that
 * lands in the same list. The hit iteration that travels with a result or shot tells whether it
 * still has to be paid: 1 pays, and the tests expect 0 for what follows from a paid one.
 */
#include "engine/effects/LineEffect.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/buffs/Skill_MeleeModifier.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {

// Counts the blows that it adds.
class TestMeleeModifier : public Skill_MeleeModifier {
    GAME_CLASS(TestMeleeModifier)

public:
    // Doesn't call the base class, so a blow leaves nothing but its target's id.
    void ActivateModifierAttack(Character&, unsigned targetId, const WorldVec3&) override {
        targets.push_back(targetId);
    }
    // One entry for each added blow, in order. The same target may appear more than once, which
    // would reveal a blow added twice.
    std::vector<unsigned> targets;
};
REGISTER_CLASS(TestMeleeModifier, Skill_MeleeModifier)

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;

constexpr char kHit[] = "RightHandHit";

class WeaponSkills : public BattleFixture {
protected:
    // The classes that can warm up share this record and are used through their common base. Mana
    // and cooldown show when the skill is paid; the 7 strength shows whether the warm-up is under
    // way.
    Skill_AttackWeapon& LearnCharge(const char* className) {
        return Learn<Skill_AttackWeapon>({{"Class", className},
                                          {"skillMaxLevel", 1},
                                          {"skillAllowsWarmUp", true},
                                          {"skillManaCost", 10},
                                          {"skillCooldownTime", 3},
                                          {"characterStrength", 7}});
    }

    // As the clip of an attack does it. The result is applied as it comes back.
    void Strike(Skill_AttackWeapon& skill, unsigned targetId) {
        // Older results are dropped first, so after a strike entry 0 is the strike itself and
        // later entries are what followed from it.
        std::vector<TestServices::Result>& results = m_owner.services.results;
        results.clear();
        // Clearing and then counting up once makes this the first hit of an attack, with iteration
        // 1.
        skill.ClearHitIteration();
        skill.IncHitIteration();
        skill.ActivateNow(*m_hunter, kHit, targetId, {});
        // A failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_THAT(results, SizeIs(1));
        // This has to be a copy. TargetResult may add a result to the same vector, and a reference
        // into it would dangle once the vector grows.
        const TestServices::Result strike = results[0];
        skill.TargetResult(*m_hunter, strike.targets, strike.info);
    }

    // Sums into a fresh accumulator on each call, so values before, during and after a warm-up can
    // be compared directly.
    static float GetPassiveStrength(const Skill& skill) {
        CharAttributeAccumulator sum;
        skill.CollectPassiveCharAttributes(sum);
        return sum.GetValue(CharAttributeType::Strength);
    }
};

// --- Warm-up ---------------------------------------------------------------------------------------------------------

TEST_F(WeaponSkills, AWarmUpPaysForTheStrikeAfterIt) {
    // The three classes are expected to behave alike. Mana is set back to 100 in each round
    // because each skill takes its 10 from the same owner.
    const unsigned beast = AddBeast(0, 1.5f);
    for (const char* className : {"Skill_AttackWeapon", "Skill_AttackWeaponCharge", "Skill_AttackWeaponBlink"}) {
        Skill_AttackWeapon& skill = LearnCharge(className);
        m_owner.mana = 100;
        EXPECT_EQ(GetPassiveStrength(skill), 0);
        ASSERT_TRUE(skill.WarmUpStart(*m_hunter));
        EXPECT_EQ(m_owner.mana, 90);
        // The cooldown is given as 3 seconds in the record and reported in milliseconds.
        EXPECT_EQ(skill.GetCooldownRemaining(), 3000);
        EXPECT_EQ(GetPassiveStrength(skill), 7) << "on the way only";
        skill.WarmUpEnd(*m_hunter);
        EXPECT_EQ(GetPassiveStrength(skill), 0);

        // Strike always counts up to 1, so any other number in the result comes from the skill.
        // The first strike after a warm-up must differ, or it would be paid a second time. The one
        // after it is an ordinary attack and carries 1 again.
        constexpr int kPaying = 1;
        Strike(skill, beast);
        EXPECT_NE(m_owner.services.results[0].hitIteration, kPaying) << className;
        Strike(skill, beast);
        EXPECT_EQ(m_owner.services.results[0].hitIteration, kPaying) << "the next one pays by itself";
        m_world.Frame();
    }
}

// An order that is ended or cancelled and given again within the same frame continues the run. The
// first start takes mana from 100 to 90 and both renewals leave it there. Only when a frame passes
// between the cancel and the next start does a new run begin, which brings it to 80.
TEST_F(WeaponSkills, OneRunIsPaidOnceHoweverOftenItsOrderIsRenewed) {
    Skill_AttackWeapon& skill = LearnCharge("Skill_AttackWeaponCharge");
    // No frame may pass between the two calls here, or the start would count as another run.
    const auto renew = [&](bool cancel) {
        cancel ? skill.Cancel(*m_hunter) : skill.WarmUpEnd(*m_hunter);
        EXPECT_TRUE(skill.WarmUpStart(*m_hunter));
        EXPECT_TRUE(skill.GetWarmUpWasActive());
    };
    skill.WarmUpStart(*m_hunter);
    // The run lasts beyond the frame in which it began, so the renewals don't depend on that first
    // frame.
    m_world.Frame();
    renew(false);
    renew(true);
    EXPECT_EQ(m_owner.mana, 90);

    skill.Cancel(*m_hunter);
    EXPECT_FALSE(skill.GetWarmUpWasActive());
    m_world.Frame();
    skill.WarmUpStart(*m_hunter);
    EXPECT_EQ(m_owner.mana, 80) << "another run";
}

// The first skill lacks skillAllowsWarmUp. The second has it but is set to level 0. A refused
// warm-up must cost nothing, hence the full 100 mana at the end.
TEST_F(WeaponSkills, OnlySkillsThatAllowItWarmUp) {
    auto& plain =
        Learn<Skill_AttackWeapon>({{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"skillManaCost", 10}});
    EXPECT_FALSE(plain.WarmUpStart(*m_hunter));
    Skill_AttackWeapon& unknown = LearnCharge("Skill_AttackWeapon");
    unknown.ReceiveStateUpdate({.level = 0, .enabled = false}, true);
    EXPECT_FALSE(unknown.WarmUpStart(*m_hunter));
    EXPECT_EQ(m_owner.mana, 100);
}

TEST_F(WeaponSkills, ChargesAddTheBlowsOfTheirMeleeModifiers) {
    const unsigned beast = AddBeast(0, 1.5f);
    Skill_AttackWeapon& charge = LearnCharge("Skill_AttackWeaponCharge");
    // A modifier of another kind comes first in the list, so the charge has to get past it to find
    // the melee modifier.
    charge.AddModifier(Learn<Skill>({{"Class", "Skill_Modifier"}, {"skillMaxLevel", 1}}).GetObjectId());
    auto& modifier = Learn<TestMeleeModifier>({{"Class", "TestMeleeModifier"}, {"skillMaxLevel", 1}});
    charge.AddModifier(modifier.GetObjectId());
    Strike(charge, beast);
    EXPECT_THAT(modifier.targets, IsEmpty()) << "it didn't run";
    charge.WarmUpStart(*m_hunter);
    charge.WarmUpEnd(*m_hunter);
    Strike(charge, beast);
    Strike(charge, beast);
    // Of three strikes only the one right after the run adds a blow. The first had no run before
    // it, and the second strike after the run finds it used up.
    EXPECT_THAT(modifier.targets, ElementsAre(beast));
}

// Both ways out of the warm-up, its end and its cancellation, have to make the character visible
// again.
TEST_F(WeaponSkills, WhoBlinksIsUnseenOnTheWay) {
    Skill_AttackWeapon& blink = LearnCharge("Skill_AttackWeaponBlink");
    for (const bool cancel : {false, true}) {
        blink.WarmUpStart(*m_hunter);
        EXPECT_FALSE(m_hunter->IsVisible());
        cancel ? blink.Cancel(*m_hunter) : blink.WarmUpEnd(*m_hunter);
        EXPECT_TRUE(m_hunter->IsVisible());
    }
}

// --- Around the target -----------------------------------------------------------------------------------------------

TEST_F(WeaponSkills, AHitSpreadsOnceToThoseAround) {
    m_world.Record("bolt", {{"Class", "Lightning2"}});
    auto& skill = Learn<Skill_AttackWeapon>({{"Class", "Skill_AttackWeaponRadius"},
                                             {"skillMaxLevel", 1},
                                             {"skillTargetRadius", 3},
                                             {"lightningName", "bolt"},
                                             {"offensivePhysicalMin", 5}});
    // Measured from the victim, the next beast is 2 away and within the radius of 3, while the
    // last is 4.5 away and outside it.
    Character& victim = PlaceBeast(0, 1.5f);
    Character& near = PlaceBeast(0, 3.5f);
    Character& far = PlaceBeast(0, 6);
    Strike(skill, victim.GetObjectId());
    std::vector<TestServices::Result>& results = m_owner.services.results;
    ASSERT_THAT(results, SizeIs(2));
    std::vector<Lightning2*> bolts;
    // One lightning effect starts at the victim, for the one neighbour that was reached.
    GetEntitiesInSphere(bolts, &m_world.GetRegion(), {victim.GetCoords().GetRegionPosition(), 1});
    EXPECT_THAT(bolts, SizeIs(1));
    // Copied for the same reason as in Strike: applying it could add to the vector.
    const TestServices::Result around = results[1];
    EXPECT_THAT(around.targets, ElementsAre(near.GetObjectId()));
    EXPECT_EQ(around.hitIteration, 0) << "it is paid already";

    // The spread has its own result, which must be applied before the neighbour loses life. If
    // applying it spread again, neighbours could go on hitting each other.
    skill.TargetResult(*m_hunter, around.targets, around.info);
    EXPECT_THAT(results, SizeIs(2)) << "what has spread doesn't spread again";
    EXPECT_GT(GetLoss(near), 0);
    EXPECT_EQ(GetLoss(far), 0);

    // With both others gone, the strike has nobody to pass on to and sends no second result.
    for (Character* other : {&near, &far}) ObjectManager::DestroyObject(other);
    Strike(skill, victim.GetObjectId());
    EXPECT_THAT(results, SizeIs(1)) << "nobody is around, so nothing follows from it";
}

// --- Shots -----------------------------------------------------------------------------------------------------------

TEST_F(WeaponSkills, OnlyTheFirstShotOfASpreadIsAimed) {
    auto& skill = Learn<Skill_AttackWeapon>({{"Class", "Skill_AttackWeaponRangedSpread"},
                                             {"skillMaxLevel", 1},
                                             {"skillProjectileNumber", 3},
                                             {"driftMin", 1},
                                             {"driftMax", 2}});
    const Character& beast = PlaceBeast(0, 10);
    WorldCoords muzzle = m_hunter->GetCoords();
    muzzle.TranslateInRegion({0, 0, 1});
    std::vector<TestServices::Shot>& shots = m_owner.services.shots;
    // Starts each volley as the first hit of a new attack, with an empty list of shots.
    const auto shoot = [&](unsigned targetId, const WorldVec3& point) {
        shots.clear();
        skill.ClearHitIteration();
        skill.IncHitIteration();
        EXPECT_TRUE(skill.ExecuteRangedAttack(*m_hunter, muzzle, targetId, point, 0, 0));
        ASSERT_THAT(shots, SizeIs(3));
    };

    // The point is left empty, so the aim has to come from the position of the target itself.
    shoot(beast.GetObjectId(), {});
    EXPECT_THAT(shots[0], AllOf(Field(&TestServices::Shot::targetId, beast.GetObjectId()),
                                Field(&TestServices::Shot::hitIteration, 1)));
    EXPECT_EQ(shots[0].point, WorldVec3(beast.GetCoords()));
    const struct {
        int shot;
        // Multiplying by the side turns both directions into a positive distance. For shot 1 a
        // drift of -1.5 times -1 gives 1.5, which lies between 1 and 2.
        float side;
    } drifting[] = {{1, -1}, {2, 1}};
    for (const auto& [shot, side] : drifting) {
        EXPECT_EQ(shots[shot].targetId, 0u);
        EXPECT_EQ(shots[shot].hitIteration, 0);
        const Vec3 drift = shots[shot].point - beast.GetCoords();
        EXPECT_GE(drift.x * side, 1) << shot;
        EXPECT_LE(drift.x * side, 2) << shot;
        EXPECT_GE(drift.z, 1) << shot;
        EXPECT_LE(drift.z, 2) << shot;
    }

    // The point lies half a unit away and thus short of the muzzle, which is one unit ahead. Aimed
    // there, the shot would fly backwards. It goes to a point 2 ahead and 1 up instead, which is
    // beyond the muzzle.
    shoot(0, At(0, 0.5f));
    EXPECT_EQ(shots[0].point - m_hunter->GetCoords(), (Vec3{0, 1, 2})) << "not at the own feet";
}

// A negative number of projectiles must end the attack with false, not with a loop that runs wild
// or a shot at nothing.
TEST_F(WeaponSkills, ASpreadWithoutShotsDoesNothing) {
    auto& skill = Learn<Skill_AttackWeapon>(
        {{"Class", "Skill_AttackWeaponRangedSpread"}, {"skillMaxLevel", 1}, {"skillProjectileNumber", -1}});
    EXPECT_FALSE(skill.ExecuteRangedAttack(*m_hunter, m_hunter->GetCoords(), 0, At(0, 5), 0, 0));
    EXPECT_THAT(m_owner.services.shots, IsEmpty());
}

}  // namespace
}  // namespace GAME
