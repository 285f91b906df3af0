#include <cmath>
#include <numbers>

#include "game/skills/launchers/Skill_AttackProjectile.h"
#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"
#include "game/skills/launchers/Skill_AttackProjectileBurst.h"
#include "game/skills/launchers/Skill_AttackProjectileRing.h"
#include "game/skills/summoning/Skill_DefensiveWall.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::SizeIs;

// What the hit of a spell has all machines launch.
class ProjectileSpells : public BattleFixture {
protected:
    // Plays one whole hit. The iteration is cleared and raised again, so that every cast counts as
    // a first hit. The result refers to the recorder's own list: shots that come later appear in
    // it, and the next cast empties it.
    std::vector<TestServices::Shot>& Cast(SkillActivated& skill, unsigned targetId = 0, float ahead = 10) {
        m_owner.services.shots.clear();
        skill.ClearHitIteration();
        skill.IncHitIteration();
        skill.ActivateNow(*m_hunter, "RightHandHit", targetId, At(0, ahead));
        skill.EndHit();
        return m_owner.services.shots;
    }
};

void ExpectNear(const Vec3& actual, const Vec3& expected) {
    EXPECT_NEAR(actual.x, expected.x, 0.001f);
    EXPECT_NEAR(actual.y, expected.y, 0.001f);
    EXPECT_NEAR(actual.z, expected.z, 0.001f);
}

TEST_F(ProjectileSpells, MultiHitsWalkAroundTheTarget) {
    auto& skill = Learn<Skill_AttackProjectileMultiHit>(
        {{"Class", "Skill_AttackProjectileMultiHit"}, {"skillMaxLevel", 1}, {"numHits", 4}, {"offset", 3}});
    // Four hits divide the circle into steps of 90 degrees, and the fifth is back at the start.
    // The skill has to remember its step by itself, since the hit iteration begins anew with each
    // cast.
    for (const Vec3& offset : {Vec3{0, 0, 3}, Vec3{3, 0, 0}, Vec3{0, 0, -3}, Vec3{-3, 0, 0}, Vec3{0, 0, 3}}) {
        ASSERT_THAT(Cast(skill), SizeIs(1));
        ExpectNear(m_owner.services.shots[0].point - At(0, 10), offset);
    }
}

TEST_F(ProjectileSpells, OrbitingOnesLeaveOneAfterTheOther) {
    const struct {
        const char* direction;
        unsigned first, second, third;
    } cases[] = {{"Counterclockwise", 1, 1, 1}, {"Alternate", 0, 1, 0}, {"Randomize", 3, 3, 3}};
    for (const auto& [direction, first, second, third] : cases) {
        auto& skill = Learn<Skill_AttackProjectileOrbiting>({{"Class", "Skill_AttackProjectileOrbiting"},
                                                             {"skillMaxLevel", 1},
                                                             {"skillProjectileNumber", 3},
                                                             {"projectilePeriod", 0.5f},
                                                             {"projectileDirection", direction}});
        // The cast launches nothing yet. The list is held by reference, so the shots that the
        // updates below bring show up in it.
        const auto& shots = Cast(skill);
        EXPECT_THAT(shots, SizeIs(0));
        std::vector<unsigned> directions;
        for (int ms = 0; ms < 3000; ms += 100) {
            skill.Update(*m_hunter, 100);
            // At this point five updates of 100 ms have run, just the half second until the first
            // projectile. The 3,000 ms of the loop would also reveal a fourth one after 1,500.
            if (ms == 400) EXPECT_THAT(shots, SizeIs(1));
        }
        ASSERT_THAT(shots, SizeIs(3));
        // Only the first projectile carries the hit's iteration. The later ones belong to the same
        // hit and have 0.
        EXPECT_EQ(shots[0].hitIteration, 1);
        EXPECT_EQ(shots[1].hitIteration, 0) << "it is paid once";
        // For this skill the target ID of a shot carries the code of its direction around the
        // caster.
        for (const TestServices::Shot& shot : shots) directions.push_back(shot.targetId);
        EXPECT_THAT(directions, ElementsAre(first, second, third)) << direction;
    }
}

TEST_F(ProjectileSpells, ABurstSendsOneAtTheTargetAndScattersTheRest) {
    const unsigned beast = AddBeast(0, 10);
    for (const int number : {0, 1, 6}) {
        auto& skill = Learn<Skill_AttackProjectileBurst>({{"Class", "Skill_AttackProjectileBurst"},
                                                          {"skillMaxLevel", 1},
                                                          {"projectileLaunchNumber", number},
                                                          {"projectileLaunchRotation", 30}});
        const auto& shots = Cast(skill, beast);
        // A launch number of 0 still sends the one projectile for the target.
        ASSERT_THAT(shots, SizeIs(std::max(number, 1)));
        EXPECT_EQ(shots[0].targetId, beast);
        for (size_t i = 1; i < shots.size(); ++i) {
            // The scattered ones have no target of their own. They fly as far as the first one and
            // are turned the way they go, with the height left out.
            const Vec3 way = shots[i].point - shots[i].launch;
            EXPECT_EQ(shots[i].targetId, 0u);
            EXPECT_EQ(shots[i].hitIteration, 0);
            EXPECT_NEAR(way.Length(), (shots[0].point - shots[0].launch).Length(), 0.001f);
            ExpectNear(shots[i].launch.GetForward(), Vec3{way.x, 0, way.z}.Normalized());
            // The beast stands straight ahead along z, so this bounds the angle to either side:
            // the 30 degrees of the record and one more for rounding.
            EXPECT_GT(shots[i].launch.GetForward().z, std::cos(31 * std::numbers::pi_v<float> / 180));
        }
    }
}

TEST_F(ProjectileSpells, DropsFallFromAboveTheTargetOrTheCaster) {
    for (const bool isAboveTarget : {false, true}) {
        auto& skill = Learn<Skill_AttackProjectileDrop>({{"Class", "Skill_AttackProjectileDrop"},
                                                         {"skillMaxLevel", 1},
                                                         {"skillTargetRadius", 4},
                                                         {"dropRadius", 1},
                                                         {"dropHeight", 8},
                                                         {"dropVariation", 2},
                                                         {"numProjectiles", 5},
                                                         {"launchAboveTarget", isAboveTarget}});
        const auto& shots = Cast(skill, 0, 15);
        ASSERT_THAT(shots, SizeIs(5));
        for (const TestServices::Shot& shot : shots) {
            // The landing points lie around the target in both cases. The flag decides only what
            // the launch points are measured from.
            EXPECT_LE((shot.point - At(0, 15)).Length(), 4);
            Vec3 way = shot.launch - (isAboveTarget ? shot.point : WorldVec3(m_hunter->GetCoords()));
            // The height is 8 with up to 2 more or less. It has to be checked before it is set to
            // zero for the sideways distance, which the drop radius limits.
            EXPECT_NEAR(way.y, 8, 2);
            way.y = 0;
            EXPECT_LE(way.Length(), 1.001f);
        }
    }
}

TEST_F(ProjectileSpells, RingsAndFansSpreadEvenly) {
    // The step is the angle divided by the number, counted from half the angle to the left. A fan
    // of 3 over 90 degrees starts at -45 and goes on by 30, so it ends at 15 and isn't symmetric.
    // A number of 0 gives one projectile straight ahead.
    const struct {
        const char* className;
        int number;
        float angle;
        std::vector<float> headings;  // degrees
    } cases[] = {{"Skill_AttackProjectileRing", 4, 360, {-180, -90, 0, 90}},
                 {"Skill_AttackProjectileFan", 3, 90, {-45, -15, 15}},
                 {"Skill_AttackProjectileFan", 0, 0, {0}}};
    for (const auto& [className, number, angle, headings] : cases) {
        // Both kinds are handled as rings here, and the record's class says which of them is made.
        Cast(Learn<Skill_AttackProjectileRing>({{"Class", className},
                                                {"skillMaxLevel", 1},
                                                {"projectileLaunchNumber", number},
                                                {"projectileLaunchRotation", angle}}));
        const std::vector<WorldCoords>& places = m_owner.services.spawnPlaces;
        ASSERT_THAT(places, SizeIs(headings.size()));
        for (size_t i = 0; i < places.size(); ++i) {
            const float heading = headings[i] * std::numbers::pi_v<float> / 180;
            // Heading 0 points along z and 90 along x, which is why the sine goes with x.
            const Vec3 outward{std::sin(heading), 0, std::cos(heading)};
            ExpectNear(places[i].GetForward(), outward);
            // A projectile starts at the edge of the hunter's own radius, one unit above his
            // position.
            ExpectNear(places[i] - m_hunter->GetCoords(), outward * m_hunter->GetRadius() + Vec3{0, 1, 0});
        }
    }
}

TEST_F(ProjectileSpells, TellsWhenARecordLacksTheirSpread) {
    Cast(Learn<Skill_AttackProjectileRing>(
        {{"Class", "Skill_AttackProjectileRing"}, {"skillMaxLevel", 1}, {"projectileLaunchNumber", 4}}));
    // Four projectiles were to be launched, but the missing entry is reported once for the cast
    // and not for each of them.
    EXPECT_EQ(m_world.CountLogged("without \"projectileLaunchRotation\""), 1);
    Cast(Learn<Skill_DefensiveWall>({{"Class", "Skill_DefensiveWall"}, {"skillMaxLevel", 1}}));
    EXPECT_EQ(m_world.CountLogged("without \"spawnObjectsNumberOfRings\""), 1);
}

}  // namespace
}  // namespace GAME
