/*
 * Shoots projectiles in a test world and checks whom they hit, when they end, what they split into
 * and what stays behind. The usual path is to place beasts, launch from a record with an aim, run
 * frames until the projectile is gone and compare the ids in m_launcher.hits. That list keeps
 * growing from launch to launch, so a test with several launches clears it in between. What can be
 * asked of the projectile itself, such as its direction, has to be read while it still exists;
 * afterwards there are just hits, logs and object counts.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/world/World.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/combat/CombatManager.h"
#include "tests/skills/projectiles/ProjectileFixture.h"

namespace GAME {

// A record names its class as text, and a skill learned further down has "TestLauncher" as its
// Class, so the name has to be registered.
REGISTER_CLASS(TestLauncher, Skill)

// Sees projectiles come.
class TestWatcher : public ControllerBaseCharacter {
    GAME_CLASS(TestWatcher)

public:
    // The argument is dropped, for the tests compare how often the call came and nothing else.
    void ProjectileNotification(unsigned) override { ++numWarnings; }
    void ProjectileCollisionCallback(const ProjectileInfo&, const CollisionData&) override { ++numCollisions; }
    int numWarnings = 0, numCollisions = 0;
};
REGISTER_CLASS(TestWatcher, ControllerBaseCharacter)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

// Adds to the shared fixture a way to listen to what a character's controller is told.
class Projectiles : public ProjectileFixture {
protected:
    // Makes a watcher and gives its id to the character as controller, so that what the
    // character's controller is told ends up in the counters. Each call makes another watcher from
    // the same record, so several characters can be watched in one test without mixing their
    // counts.
    TestWatcher& Watch(Character& character) {
        m_world.Record("watcher", {{"Class", "TestWatcher"}});
        auto& watcher = m_world.Make<TestWatcher>("watcher");
        character.SetControllerId(watcher.GetObjectId());
        return watcher;
    }
};

TEST_F(Projectiles, EndAtWhomTheyHitUnlessTheyPierce) {
    // By the times expected below, a shot needs about 200 for the 4 to the first beast. In 760 it
    // gets to about 15, so the third beast at 19 is out of range even for a shot that pierces.
    const unsigned near = AddBeast(0, 4), far = AddBeast(0, 8);
    AddBeast(0, 19);
    for (const char* kind : {"ProjectileArrowLike", "ProjectileFireballLike"}) {
        const unsigned stopped = Launch({{"Class", kind}}, {.ahead = 9});
        EXPECT_NEAR(WaitForEnd(stopped), 200, 60) << kind;
        EXPECT_THAT(m_launcher.hits, ElementsAre(near)) << kind;
        m_launcher.hits.clear();

        // A piercing chance of 100 lets it through both beasts, so what ends it is its range and
        // not a hit.
        const unsigned piercing = Launch({{"Class", kind}}, {.ahead = 100, .piercing = 100});
        EXPECT_NEAR(WaitForEnd(piercing), 760, 60) << kind << " ends at its range";
        EXPECT_THAT(m_launcher.hits, ElementsAre(near, far)) << kind;
        m_launcher.hits.clear();
    }
}

TEST_F(Projectiles, ThatFlyNowhereAreAMistake) {
    // One of the two is zero per launch, which shows that each is a mistake by itself. The log
    // isn't cleared in between, so the message they share is counted twice at the end.
    for (const char* key : {"projectileVelocity", "projectileDistance"}) {
        Launch({{"Class", "ProjectileArrowLike"}, {key, 0}}, {.ahead = 9});
        EXPECT_EQ(m_world.CountLogged(std::string("without \"") + key), 1);
    }
    EXPECT_EQ(m_world.CountLogged("it flies nowhere"), 2);
}

TEST_F(Projectiles, AreAimedAtTheMiddleOfTheirTarget) {
    // It stands about 31 degrees beside the line of fire. A hit shows that the target id gives the
    // direction, though an aim point straight ahead is given too.
    const unsigned beast = AddBeast(3, 5);
    const unsigned arrow = Launch({{"Class", "ProjectileArrowLike"}}, {.targetId = beast, .ahead = 9});
    EXPECT_GT(WaitForEnd(arrow), 0);
    EXPECT_THAT(m_launcher.hits, ElementsAre(beast));

    // What lies right before the feet gives no direction.
    const unsigned past = AddBeast(0, 6);
    m_launcher.hits.clear();
    // The aim point is behind the launcher here. The shot must still go straight forward, to the
    // new beast, and neither backwards nor to the one from before, which is still in its place.
    WaitForEnd(Launch({{"Class", "ProjectileArrowLike"}}, {.ahead = -1}));
    EXPECT_THAT(m_launcher.hits, ElementsAre(past));
}

TEST_F(Projectiles, AnExplosionReachesThoseAroundOnce) {
    // The others are 2 and 6 away from the beast that is hit, so a radius of 3 takes in the first
    // and leaves out the second. The struck beast is in the middle of the explosion and must still
    // be listed a single time.
    const unsigned hit = AddBeast(0, 5), beside = AddBeast(2, 5);
    AddBeast(6, 5);
    WaitForEnd(Launch({{"Class", "ProjectileFireballLike"}}, {.targetId = hit, .explosionRadius = 3}));
    EXPECT_THAT(m_launcher.hits, ElementsAre(hit, beside));
}

TEST_F(Projectiles, FragmentsFlyAllAroundAndSpareWhoWasHit) {
    // The short reach makes the splinters end by themselves before the objects are counted again.
    m_world.Record("splinter", {{"Class", "ProjectileArrowLike"},
                                {"actorRadius", 0.1},
                                {"actorHeight", 0.2},
                                {"projectileVelocity", 20},
                                {"projectileDistance", 5}});
    const unsigned hit = AddBeast(0, 5);
    // Taken with the beast in place and before the launch, so an arrow or splinter that stayed
    // behind would show as a surplus.
    const unsigned numObjects = ObjectManager::GetNumObjects();
    const unsigned arrow =
        Launch({{"Class", "ProjectileArrowLike"}}, {.targetId = hit, .fragments = "splinter", .numFragments = 3});
    // The splinters have to be measured in flight, so the frames stop as soon as the arrow is
    // gone.
    std::vector<float> angles;
    while (Exists(arrow)) m_world.Frame();
    std::vector<Entity*> found;
    gEngine->GetWorld()->GetEntitiesInSphere(found, &m_world.GetRegion(), {kField, 30});
    // The sphere holds the beast and others too, hence the test for the name. An angle of 0 is
    // straight ahead along z.
    for (const Entity* entity : found) {
        const Vec3 forward = entity->GetCoords().GetForward();
        if (entity->GetObjectName() == "splinter") angles.push_back(std::atan2(forward.x, forward.z) * 57.29578f);
    }
    ASSERT_THAT(angles, SizeIs(3));
    for (size_t i = 1; i < angles.size(); ++i) {
        // Adding 720 before fmod keeps the gap between 0 and 360: from 170 to -70 is -240, then
        // 480, then 120. This needs the splinters to be found in the order of their angles; the
        // other way round the gap would be 240.
        const float gap = std::fmod(angles[i] - angles[i - 1] + 720, 360.0f);
        EXPECT_NEAR(gap, 120, 30.1f);
    }
    m_world.Frames(50);
    EXPECT_THAT(m_launcher.hits, ElementsAre(hit));
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects) << "nothing stays behind";

    // Each fragment that can't be made is logged by itself, so two of them give two messages.
    Launch({{"Class", "ProjectileArrowLike"}}, {.targetId = hit, .fragments = "nothing", .numFragments = 2});
    m_world.Frames(50);
    EXPECT_EQ(m_world.CountLogged("Failed to spawn projectile fragments (nothing)"), 2);
    m_world.ClearLogs();
}

// Who takes part beside the launching skill, and in what.
TEST_F(Projectiles, OtherSkillsShareInWhatTheyAdd) {
    // Skill 9 is not the one that launches. With a radius it explodes and isn't told of the path;
    // without one it is told of the path; with fragments it gets neither. The launching skill gets
    // both in spite of its fragments.
    const struct {
        ProjectileModifierStruct modifier;
        bool isToldOfPath, explodes;
    } cases[] = {
        {{.skillId = 9, .explosionRadius = 2}, false, true},
        {{.skillId = 9}, true, false},
        {{.skillId = 9, .explosionRadius = 2, .fragmentsName = "splinter"}, false, false},
        {{.skillId = m_launcher.GetObjectId(), .explosionRadius = 2, .fragmentsName = "splinter"}, true, true},
    };
    auto& arrow = *ObjectManager::GetObject<ProjectileBase>(MakeProjectile({{"Class", "ProjectileArrowLike"}}));
    ProjectileInfo info;
    info.skillId = m_launcher.GetObjectId();
    arrow.LoadInfo(info, 1);
    arrow.AddProjectileModifier({.skillId = info.skillId, .piercingChance = 10});
    for (const auto& c : cases) {
        arrow.AddProjectileModifier(c.modifier);
        // The modifier added just before is expected at the end of the list, so this has to be
        // read before the next one is added.
        const ProjectileBase::ProjectileTracking& tracking = arrow.GetModifiers().back();
        EXPECT_EQ(tracking.isToldOfPath, c.isToldOfPath) << &c - cases;
        EXPECT_EQ(tracking.explodes, c.explodes) << &c - cases;
    }
    // The launching skill gave 10 before the loop and gives 5 now. The entries in between carry no
    // piercing chance, so the sum is 15.
    arrow.AddProjectileModifier({.skillId = info.skillId, .piercingChance = 5});
    EXPECT_EQ(arrow.GetPiercingModifier(info.skillId), 15);
}

// By the end of the frame the fast shot has passed both.
TEST_F(Projectiles, AShotThatEndsAtSomebodyHurtsNobodyBehindHim) {
    const unsigned first = AddBeast(0, 4), second = AddBeast(0, 5.5f);
    auto& other = Learn<TestLauncher>({{"Class", "TestLauncher"}, {"skillMaxLevel", 1}});
    for (const bool pierces : {false, true}) {
        // At velocity 100 a frame of 100 milliseconds is a step of 10, so the beasts at 4 and 5.5
        // both lie within a single step. Whoever is behind the one that stops the shot must be
        // left out of that step's hits.
        const unsigned arrow = MakeProjectile({{"Class", "ProjectileArrowLike"}, {"projectileVelocity", 100}});
        Launch(*ObjectManager::GetObject<ProjectileBase>(arrow), {.piercing = pierces ? 100.0f : 0}, {&other});
        m_world.Frames(2, 100);
        EXPECT_EQ(m_launcher.hits, pierces ? std::vector({first, second}) : std::vector{first});
        EXPECT_EQ(other.hits, std::vector<unsigned>());
        m_launcher.hits.clear();
    }
}

TEST_F(Projectiles, WarnTheirOwnersEnemies) {
    TestWatcher &beast = Watch(PlaceBeast(2, 3)), &far = Watch(PlaceBeast(30, 0)), &hunter = Watch(*m_hunter);
    // It hardly moves at this velocity, so it neither reaches anybody nor ends while warnings are
    // counted. For the same reason it is destroyed by hand afterwards.
    const unsigned arrow = Launch({{"Class", "ProjectileArrowLike"}, {"projectileVelocity", 0.1}}, {.height = 2});
    m_world.Frames(25);
    // One warning at the launch and one each after 200 and 400 milliseconds make 3. The 25 frames
    // must therefore last at least 400 and less than 600.
    EXPECT_EQ(beast.numWarnings, 3) << "at once and then five times a second";
    EXPECT_EQ(far.numWarnings, 0);
    EXPECT_EQ(hunter.numWarnings, 0);
    ObjectManager::DestroyObject(arrow);
}

TEST_F(Projectiles, AFumbledShotGoesAstray) {
    TestWatcher& hunter = Watch(*m_hunter);
    const unsigned beast = AddBeast(0, 12);
    DurationDamageManager& effects = m_hunter->GetCombatManager().GetDurationDamageMgr();
    // The effect has to be on the hunter before the launch, since the projectile is asked right
    // afterwards whether it was fumbled.
    effects.AddFixedDamage(CombatAttributeType::ProjectileFumble, 100, 100, 0, 0);
    effects.EndAttack();
    const unsigned arrow = Launch({{"Class", "ProjectileArrowLike"}}, {.targetId = beast, .height = 1});
    const auto& info = ObjectManager::GetObject<ProjectileBase>(arrow)->GetInfo();
    EXPECT_TRUE(info.fumbled);
    const Vec3 forward = ObjectManager::GetObject<ProjectileBase>(arrow)->GetCoords().GetForward();
    // Straying to the left or to the right counts alike. At a distance of 12, angles from 7.9 to
    // 15.5 degrees lead about 1.7 to 3.3 past the beast.
    const float aside = std::abs(std::atan2(forward.x, forward.z)) * 57.29578f;
    EXPECT_GE(aside, 7.9f);
    EXPECT_LE(aside, 15.5f);
    WaitForEnd(arrow);
    EXPECT_THAT(m_launcher.hits, IsEmpty());
    EXPECT_LE(hunter.numCollisions, 1);
}

// The record gives a range; each projectile draws its own time.
TEST_F(Projectiles, TakeTheirNumbersFromTheRecord) {
    // The record counts in seconds, the projectile in milliseconds. When the least is above the
    // most, as with 0.8 and 0.2, the least is used; a range from 1 to 60 gives exactly 1000, so a
    // time doesn't go beyond one second.
    const struct {
        float least, most;
        int from, to;
    } cases[] = {{0.5f, 0.5f, 500, 500}, {0.2f, 0.8f, 200, 800}, {0.8f, 0.2f, 800, 800}, {1, 60, 1000, 1000}};
    for (const auto& c : cases) {
        const unsigned id = MakeProjectile(
            {{"Class", "ProjectileArrowLike"}, {"projectileHitTTLMin", c.least}, {"projectileHitTTLMax", c.most}});
        const float time = ObjectManager::GetObject<ProjectileBase>(id)->GetHitTime();
        EXPECT_GE(time, static_cast<float>(c.from));
        EXPECT_LE(time, static_cast<float>(c.to));
    }
    // Angles are held between 10 and 80: 5 becomes 10, 90 becomes 80 and 45 stays as it is.
    for (const auto& [angle, used] : {std::pair<float, float>{5, 10}, {45, 45}, {90, 80}}) {
        const unsigned id = MakeProjectile({{"Class", "ProjectileGrenade"}, {"launchAngle", angle}});
        EXPECT_EQ(ObjectManager::GetObject<ProjectileBase>(id)->GetLaunchAngle(), used);
    }
}

TEST_F(Projectiles, LeaveTheirTrailOfSparksToTheWorld) {
    m_world.Record("sparks", {{"Class", "EffectEntity"}, {"looping", true}, {"particleLife", 0.5}});
    AddBeast(0, 4);
    const unsigned numObjects = ObjectManager::GetNumObjects();
    const unsigned arrow = Launch({{"Class", "ProjectileArrowLike"}, {"projectileFlightFX", "sparks"}}, {});
    // The arrow and its sparks are objects of their own, which makes two. The sparks loop, so they
    // have to be told to fade when the arrow ends, and they outlast it by the life of their last
    // particles.
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects + 2);
    EXPECT_GT(WaitForEnd(arrow), 0);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects + 1) << "the sparks fade out by themselves";
    m_world.Frames(30);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);
}

TEST_F(Projectiles, OneWithoutAPlaceIsGoneAtOnce) {
    const unsigned id = MakeProjectile({{"Class", "ProjectileArrowLike"}});
    // The projectile was made but given no coordinates. It is removed within this call, so
    // afterwards it can be asked for by its id alone.
    ObjectManager::GetObject<ProjectileBase>(id)->ProjectileGo();
    EXPECT_FALSE(Exists(id));
}

TEST_F(Projectiles, ASeedThatWouldStandStillPiercesNoMoreThanOthers) {
    const unsigned first = AddBeast(0, 4);
    AddBeast(0, 8);
    // In a generator that multiplies modulo 2147483647 both seeds amount to 0, and each draw would
    // be 0 again. That would lie below even a chance of 0.2, and the shot would pierce.
    for (const unsigned seed : {0u, 2147483647u}) {
        m_launcher.hits.clear();
        const Aim aim{.piercing = 0.2f, .seed = seed};
        WaitForEnd(Launch({{"Class", "ProjectileArrowLike"}}, aim));
        EXPECT_THAT(m_launcher.hits, testing::ElementsAre(first)) << seed;
    }
}

TEST_F(Projectiles, NoEntryThrowsMoreThanAFragmentADegree) {
    m_world.Record("splinter",
                   {{"Class", "ProjectileArrowLike"}, {"projectileVelocity", 1}, {"projectileDistance", 50}});
    // Of the 100000 asked for, 360 are made, one for each degree of the circle. At velocity 1 and
    // a distance of 50 they are still in flight when they are counted.
    WaitForEnd(Launch({{"Class", "ProjectileExploding"}}, {.fragments = "splinter", .numFragments = 100000}));
    EXPECT_EQ(m_world.CountObjects("splinter"), 360);
}

}  // namespace
}  // namespace GAME
