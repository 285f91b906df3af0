/*
 * Checks how an activated skill picks its targets, launches projectiles and deals damage, in a
 * field with one hunter and beasts placed around him. The Execute calls report their targets or
 * shots to the fixture's services, and the tests read them there. Damage is a separate step,
 * started by handing a list of targets to TargetResult or ApplyMeleeDamageInherent. The reported
 * results and shots are shared by all calls within a test, so the helpers empty them before each
 * attack.
 */
#include <cmath>
#include <numbers>

#include "engine/core/Engine.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {

// Strikes everybody around its caster.
class TestBurst : public SkillActivated {
    GAME_CLASS(TestBurst)

public:
    // Target id 0 names nobody, so only the distance from the caster decides who is struck. This
    // call merely reports the targets; their damage waits for TargetResult.
    void ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) override {
        ExecuteRadiusAttack(caster, 0, caster.GetCoords());
    }
    // Passes the chosen targets on to the damage step, which in turn calls OnHitTarget for whoever
    // it reaches. That is how hits gets filled.
    void TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) override {
        ApplyRangedDamage(caster, targets, info);
    }
    void OnHitTarget(Character&, Entity& target, const ParametersCombat&, const AttackInfo&) override {
        hits.push_back(target.GetObjectId());
    }
    // Ids in the order in which they were hit. Nothing here empties the list, so a second strike
    // with the same skill would add to it.
    std::vector<unsigned> hits;
};
// Lets a record whose "Class" is "TestBurst" create this type, which Learn<TestBurst> relies on.
REGISTER_CLASS(TestBurst, SkillActivated)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

class SkillsInBattle : public BattleFixture {
protected:
    SkillActivated& LearnAttack(LoadTable record) { return Learn<SkillActivated>(std::move(record)); }

    // Returns the targets of the first reported result, or an empty list if there was none. A
    // targetId of 0 stands for a blow without a chosen target.
    std::vector<unsigned> Strike(SkillActivated& skill, unsigned targetId) {
        m_owner.services.results.clear();
        const bool hasTargets = skill.ExecuteMeleeAttack(*m_hunter, targetId, {}, 0, 0);
        // The return value and the report have to agree: true with a result, false without one.
        EXPECT_EQ(hasTargets, !m_owner.services.results.empty());
        return hasTargets ? m_owner.services.results[0].targets : std::vector<unsigned>();
    }
    // Returns a reference to the services' own list, not a copy, so the next call changes what an
    // earlier caller sees.
    const std::vector<TestServices::Shot>& Shoot(SkillActivated& skill, unsigned targetId, const WorldVec3& target) {
        m_owner.services.shots.clear();
        // Brings the hit iteration to 1 whatever the last attack left behind; the first shot is
        // expected to carry this number.
        skill.ClearHitIteration();
        skill.IncHitIteration();
        EXPECT_TRUE(skill.ExecuteRangedAttack(*m_hunter, m_hunter->GetCoords(), targetId, target, 0, 0));
        return m_owner.services.shots;
    }
};

// --- Whom they reach -------------------------------------------------------------------------------------------------

TEST_F(SkillsInBattle, ABlowMeetsItsTargetOrWhoStandsStraightAhead) {
    SkillActivated& skill = LearnAttack({{"Class", "SkillActivated"}, {"skillMaxLevel", 1}});
    // 1.2 to the right and 0.5 ahead is about 67 degrees off the straight line. A blow without a
    // target misses it, but at a distance of 1.3 it is near enough to be hit once it is named.
    const unsigned beside = AddBeast(1.2f, 0.5f);
    EXPECT_THAT(Strike(skill, 0), IsEmpty());
    EXPECT_THAT(Strike(skill, beside), ElementsAre(beside));
    const unsigned ahead = AddBeast(0, 1.5f);
    const unsigned far = AddBeast(0, 8);
    EXPECT_THAT(Strike(skill, 0), ElementsAre(ahead));
    EXPECT_THAT(Strike(skill, far), ElementsAre(ahead)) << "out of reach";
    // With this off, nothing is reported even for a target in reach, and ExecuteMeleeAttack has to
    // return false as well.
    m_owner.announces = false;
    EXPECT_THAT(Strike(skill, ahead), IsEmpty());
}

TEST_F(SkillsInBattle, ASwingMeetsSeveralItsTargetLast) {
    std::vector<unsigned> beasts;
    // The outer two stand about 14 degrees off the straight line, well within the 120 degrees of
    // the swing, so only the number limits who is hit.
    for (const float right : {-0.4f, -0.2f, 0.2f, 0.4f}) beasts.push_back(AddBeast(right, 1.6f));
    const struct {
        int number;
        size_t withTarget, without;
    } cases[] = {{0, 4, 4}, {1, 1, 1}, {3, 3, 3}, {9, 4, 4}, {-2, 4, 4}};
    // The named target counts towards the number, which is why both columns agree: 3 means two
    // others and the target. 0 and -2 set no limit, and 9 finds no more than the four that are
    // there.
    for (const auto& c : cases) {
        SkillActivated& skill = LearnAttack({{"Class", "SkillActivated"},
                                             {"skillMaxLevel", 1},
                                             {"skillTargetAngle", 120},
                                             {"skillTargetNumber", c.number}});
        const std::vector<unsigned> targets = Strike(skill, beasts[0]);
        EXPECT_THAT(targets, SizeIs(c.withTarget)) << c.number;
        EXPECT_EQ(targets.back(), beasts[0]) << c.number;
        EXPECT_THAT(Strike(skill, 0), SizeIs(c.without)) << c.number;
    }
}

TEST_F(SkillsInBattle, ABurstReachesTwentyMetres) {
    SkillActivated& skill = LearnAttack({{"Class", "SkillActivated"}, {"skillMaxLevel", 1}, {"skillTargetRadius", 3}});
    // These two stand 2 apart, so a burst of radius 3 around the first also reaches the second.
    // The third beast stands alone at 26.
    const unsigned near = AddBeast(0, 18), beside = AddBeast(2, 18);
    AddBeast(0, 26);
    const auto strike = [&](unsigned target, float distance) {
        m_owner.services.results.clear();
        skill.ExecuteRadiusAttack(*m_hunter, target, At(0, distance));
        return m_owner.services.results.empty() ? std::vector<unsigned>() : m_owner.services.results[0].targets;
    };
    EXPECT_THAT(strike(near, 18), ElementsAre(beside, near));
    // The beast at 26 is right in the centre and still isn't hit. Only the named target remains,
    // although it is 8 away from that centre; without a named target nobody is left.
    EXPECT_THAT(strike(near, 26), ElementsAre(near)) << "the centre is too far away";
    EXPECT_THAT(strike(0, 26), IsEmpty());
}

// --- Shots -----------------------------------------------------------------------------------------------------------

TEST_F(SkillsInBattle, SeveralProjectilesFlyAtAndAroundTheTarget) {
    SkillActivated& skill = LearnAttack({{"Class", "SkillActivated"},
                                         {"skillMaxLevel", 1},
                                         {"skillProjectileNumber", 2},
                                         {"skillProjectileAngle", 60},
                                         {"projectileLaunchNumber", 1}});
    const unsigned target = AddBeast(0, 10);
    // Half of the 60 degrees lies on either side, so a shot may land at most 10 * tan(30°), about
    // 5.77, beside the target.
    const float spread = 10 * std::tan(std::numbers::pi_v<float> / 6);
    const auto& shots = Shoot(skill, target, At(0, 10));
    ASSERT_THAT(shots, SizeIs(3));
    EXPECT_EQ(shots[0].targetId, target);
    EXPECT_EQ(shots[0].hitIteration, 1) << "one pays for all";
    // The further shots name no target. They keep the target's depth and stray only sideways,
    // within the spread but not onto the middle line.
    for (size_t i = 1; i < shots.size(); ++i) {
        const Vec3 point = shots[i].point.GetRegionPosition();
        EXPECT_EQ(shots[i].targetId, 0u);
        EXPECT_EQ(shots[i].hitIteration, 0);
        EXPECT_FLOAT_EQ(point.z, kField.z + 10);
        EXPECT_LE(std::abs(point.x - kField.x), spread);
        EXPECT_NE(point.x, kField.x);
    }

    // 0.8 is inside the spread, so the neighbour now gets a shot of its own.
    const unsigned neighbour = AddBeast(0.8f, 10);
    // The result needn't be assigned again: shots still refers to the services' list, which now
    // holds the second volley.
    Shoot(skill, target, At(0, 10));
    EXPECT_EQ(shots[0].targetId, neighbour) << "the target comes last";
    EXPECT_EQ(shots[1].targetId, target);
}

TEST_F(SkillsInBattle, NobodyShootsBackwards) {
    SkillActivated& skill =
        LearnAttack({{"Class", "SkillActivated"}, {"skillMaxLevel", 1}, {"skillProjectileNumber", 2}});
    // Behind, to the side and on the shooter's own spot: each time the first shot goes to a point
    // 10 straight ahead instead. The last way has length 0 and so gives no direction, which makes
    // the check for finite numbers worthwhile.
    for (const Vec3 way : {Vec3{0, 0, -5}, Vec3{5, 0, 0}, Vec3{0, 0, 0}}) {
        const auto& shots = Shoot(skill, 0, At(way.x, way.z));
        EXPECT_FLOAT_EQ(shots[0].point.GetRegionPosition().z, kField.z + 10) << way.x << " " << way.z;
        EXPECT_FLOAT_EQ(shots[0].point.GetRegionPosition().x, kField.x) << way.x << " " << way.z;
        EXPECT_TRUE(shots[1].point.GetRegionPosition().IsFinite());
    }
}

TEST_F(SkillsInBattle, AWeaponShootsItsOwnProjectile) {
    m_world.Record("bow", {{"Class", "Weapon"}, {"basicProjectileName", "arrow"}, {"piercingProjectile", 20}});
    m_world.Record("arrow", {{"Class", "ProjectileArrowLike"}, {"projectileVelocity", 30}, {"projectileDistance", 20}});
    SkillActivated& skill = LearnAttack({{"Class", "SkillActivated"},
                                         {"skillMaxLevel", 1},
                                         {"projectilePiercing", 15},
                                         {"skillProjectileSpeedModifier", 50},
                                         {"projectileExplosionRadius", 2},
                                         {"additionalProjectileFX", "sparks"}});
    const unsigned bow = m_world.Make<Weapon>("bow").GetObjectId();
    // The caller picks the id of the new projectile, so the test can look the arrow up afterwards
    // and can also use the same id twice.
    const unsigned arrowId = ObjectManager::CreateObjectID();
    const auto shoot = [&](unsigned weapon, unsigned id) {
        skill.CreateProjectile(*m_hunter, m_hunter->GetCoords(), 7, At(1, 2), 0, weapon, id, 5);
    };
    shoot(bow, arrowId);
    auto* arrow = ObjectManager::GetObject<ProjectileBase>(arrowId);
    ASSERT_TRUE(arrow);
    EXPECT_EQ(arrow->GetInfo().skillId, skill.GetObjectId());
    EXPECT_EQ(arrow->GetInfo().ownerId, m_hunter->GetObjectId());
    EXPECT_EQ(arrow->GetInfo().alternateSourceId, bow);
    EXPECT_EQ(arrow->GetInfo().targetId, 7u);
    // The chances add up: 20 from the bow and 15 from the skill.
    EXPECT_FLOAT_EQ(arrow->GetInfo().piercingChance, 35);
    // The skill's speed modifier is a percentage: 30 * 1.5 = 45.
    EXPECT_FLOAT_EQ(arrow->GetTotalSpeed(), 45);
    ASSERT_THAT(arrow->GetModifiers(), SizeIs(1));
    EXPECT_FLOAT_EQ(arrow->GetModifiers()[0].explosionRadius, 2);
    EXPECT_EQ(arrow->GetSkillFlightFx().GetName(), "sparks");

    shoot(bow, arrowId);
    EXPECT_TRUE(m_world.HasLogged("Failed to spawn ranged projectile (arrow) (bow)")) << "the id is in use";
    // Without a weapon there is no projectile to name either, so both places in the message stay
    // blank.
    shoot(0, 0);
    EXPECT_TRUE(m_world.HasLogged("Failed to spawn ranged projectile () ()"));
    ObjectManager::DestroyObject(arrow);
}

// --- Damage ----------------------------------------------------------------------------------------------------------

TEST_F(SkillsInBattle, WhoeverIsReachedTakesTheDamageOfTheSkill) {
    TestBurst& burst = Learn<TestBurst>(
        {{"Class", "TestBurst"}, {"skillMaxLevel", 1}, {"skillTargetRadius", 5}, {"offensiveFireMin", 40}});
    // The radius is 5: two beasts at a distance of 3 are inside, the one at 12 is outside.
    Character &first = PlaceBeast(0, 3), &second = PlaceBeast(-3, 0), &far = PlaceBeast(0, 12);
    burst.ActivateNow(*m_hunter, Name::noName, 0, {});
    ASSERT_THAT(m_owner.services.results, SizeIs(1));
    // The test itself carries the reported result to the second step; the losses below come from
    // this call.
    burst.TargetResult(*m_hunter, m_owner.services.results[0].targets, m_owner.services.results[0].info);
    EXPECT_THAT(burst.hits, ElementsAre(first.GetObjectId(), second.GetObjectId()));
    EXPECT_FLOAT_EQ(GetLoss(first), 40);
    EXPECT_FLOAT_EQ(GetLoss(second), 40);
    EXPECT_EQ(GetLoss(far), 0);
    EXPECT_EQ(first.GetAttackerId(), m_hunter->GetObjectId());
}

TEST_F(SkillsInBattle, ATouchSharesItsDamageAmongItsTargets) {
    SkillActivated& skill = LearnAttack({{"Class", "SkillActivated"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 100}});
    // Each target gets 100 / count, cut to a whole number but at least 1: 100 / 3 = 33.3 gives 33,
    // and 100 / 101 = 0.99 gives 1.
    const std::pair<size_t, float> cases[] = {{1, 100}, {2, 50}, {3, 33}, {101, 1}};
    for (const auto& [count, damage] : cases) {
        // A new beast for each count, so its loss comes from a single touch.
        Character& beast = PlaceBeast(0, 2);
        std::vector<unsigned> targets(count);  // the others are gone
        // The ids left at 0 belong to nobody, yet they still count when the damage is divided.
        targets[0] = beast.GetObjectId();
        skill.ApplyMeleeDamageInherent(*m_hunter, targets, m_hunter->GetCoords(), 0);
        EXPECT_FLOAT_EQ(GetLoss(beast), damage) << count;
    }
}

}  // namespace
}  // namespace GAME
