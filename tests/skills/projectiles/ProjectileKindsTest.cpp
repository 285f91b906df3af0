/*
 * Sends projectiles of different kinds through the world and follows them frame by frame: where
 * they fly, when they end and whom they report to the launcher. Most tests pass a record and an
 * Aim to Launch; those that need another region, owner or starting place fill in a ProjectileInfo
 * and call LoadInfo and ProjectileGo themselves. A frame lasts 20 ms, so the counts of frames
 * below stand for definite spans of flight. A projectile can vanish in any frame, hence ids are
 * kept and asked for again.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/physics/IPhysics2.h"
#include "engine/world/World.h"
#include "game/skills/projectiles/ProjectileFireballLike.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"
#include "tests/skills/projectiles/ProjectileFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

class ProjectileKinds : public ProjectileFixture {
protected:
    // Measured from the hunter's field, so z is the distance ahead of him and x the distance to
    // his right. One that is gone yields zero, the same as one at his feet, so Exists has to tell
    // them apart where it matters.
    static Vec3 GetPlace(unsigned id) {
        const Entity* entity = ObjectManager::GetObject<Entity>(id);
        return entity ? entity->GetCoords().GetRegionPosition() - kField : Vec3{};
    }
};

TEST_F(ProjectileKinds, WaterStopsNone) {
    for (const char* kind : {"ProjectileArrowLike", "ProjectileFireballLike", "ProjectileExploding",
                             "ProjectileGrenade", "ProjectileTelekinesis"}) {
        const unsigned id = Launch({{"Class", kind}}, {});
        m_world.Frame();
        // The touch is reported by hand, so the field needs no water. A projectile that ended from
        // it would have a z of 0 afterwards and fail the comparison.
        ObjectManager::GetObject<ProjectileBase>(id)->CollisionCallback({.surface = kSurfaceWater});
        const Vec3 before = GetPlace(id);
        m_world.Frames(3);
        EXPECT_GT(GetPlace(id).z, before.z) << kind;
        ObjectManager::DestroyObject(id);
    }
}

TEST_F(ProjectileKinds, AnArrowSticksInTheGroundForAWhile) {
    // From 5 metres up to a point 4 metres ahead it is 6.4 metres, about 0.32 seconds at speed 20.
    // After 25 frames the arrow is in the ground, and after 45, or 900 ms, some 0.4 of its 1.3
    // seconds are left, which the tolerance at the end allows for.
    const unsigned arrow =
        Launch({{"Class", "ProjectileArrowLike"}, {"projectileMissTTLMin", 1}}, {.ahead = 4, .height = 5});
    m_world.Frames(25);
    const Vec3 place = GetPlace(arrow);
    EXPECT_NEAR(place.y, 0, 0.5f);
    m_world.Frames(20);
    EXPECT_EQ(GetPlace(arrow), place);
    EXPECT_NEAR(WaitForEnd(arrow), 360, 100);
}

TEST_F(ProjectileKinds, ProjectilesMeetInTheAir) {
    const unsigned beast = AddBeast(1, 8);
    // The balls start 14 metres apart, 3 metres up and sinking to 2, so they meet after 7 metres
    // at a height of 2.5. The beast is about 2.9 metres from there, within the explosion's radius
    // of 4 but below the path of the balls.
    const auto launchFrom = [&](float ahead, float aim, bool collides) {
        const unsigned id = MakeProjectile(
            {{"Class", "ProjectileFireballLike"}, {"actorRadius", 0.3}, {"collidesWithProjectiles", collides}});
        ProjectileInfo info;
        info.skillId = m_launcher.GetObjectId();
        info.factions = m_hunter->GetFactionPack();
        // The ball from ahead has no owner, so the two do not belong to the same one.
        info.ownerId = ahead > 0 ? 0 : m_hunter->GetObjectId();
        WorldVec3 from = At(0, ahead);
        from.TranslateInRegion({0, 3, 0});
        info.launchCoords = WorldCoords(from);
        info.targetPoint = At(0, aim);
        info.targetPoint.TranslateInRegion({0, 2, 0});
        auto& ball = *ObjectManager::GetObject<ProjectileBase>(id);
        ball.LoadInfo(info, 3);
        ball.AddProjectileModifier({.skillId = info.skillId, .explosionRadius = 4});
        ball.ProjectileGo();
        return id;
    };
    for (const bool collides : {false, true}) {
        const unsigned ball = launchFrom(0, 14, collides);
        launchFrom(14, 0, collides);
        // In half a second each ball flies 10 metres: past the meeting point at 7, but short of
        // the 15 where it would end by itself.
        m_world.Frames(25);
        EXPECT_EQ(Exists(ball), !collides);
        EXPECT_EQ(m_launcher.hits.empty(), !collides);
        m_world.Frames(50);
    }
    EXPECT_THAT(m_launcher.hits, testing::Each(beast));
}

// The stranger's projectile comes from ahead, or lies in the way.
TEST_F(ProjectileKinds, OthersProjectilesStopNoShot) {
    const struct {
        const char *own, *others;
        bool bursts;  // the other's
    } cases[] = {
        {"ProjectileArrowLike", "ProjectileFireballLike", true},
        {"ProjectileArrowLike", "ProjectileArrowLike", false},
        {"ProjectileArrowLike", "ProjectileAreaEffect", false},
        {"ProjectileFireballLike", "ProjectileAreaEffect", false},
    };
    const unsigned beast = AddBeast(0, 14);
    for (const auto& [own, others, bursts] : cases) {
        // At 50 a projectile moves a whole metre in a frame, more than its own size, and two that
        // approach each other close two metres. Contact therefore has to be found along the way
        // and not just where a frame ends.
        for (const float speed : {10.0f, 50.0f}) {
            SCOPED_TRACE(testing::Message() << own << " " << others << " " << speed);
            m_launcher.hits.clear();
            const unsigned other = MakeProjectile({{"Class", others},
                                                   {"actorRadius", 0.2f},
                                                   {"actorHeight", 2},
                                                   {"projectileVelocity", speed},
                                                   {"projectileDistance", 30}});
            auto& obstacle = *ObjectManager::GetObject<ProjectileBase>(other);
            // No skill and no owner are given, so whatever this one does cannot show up in the
            // launcher's hits. The duration keeps an area lying in the way until the shot has
            // passed.
            ProjectileInfo info{.launchCoords = WorldCoords(At(0, 10)), .targetPoint = At(0, 9), .duration = 5};
            // Turned to face the hunter, so one that flies comes towards the shot.
            info.launchCoords.LookIn(At(0, 10), {0, 0, -1}, {0, 1, 0});
            info.launchCoords.TranslateInRegion({0, 0.3f, 0});
            obstacle.LoadInfo(info, 3);
            obstacle.ProjectileGo();
            const unsigned shot = Launch({{"Class", own}, {"projectileVelocity", speed}, {"projectileDistance", 30}},
                                         {.targetId = beast});
            for (int i = 0; i < 100 && Exists(shot); ++i) {
                m_world.Frame();
                // The shot must neither stop nor be pushed aside.
                if (Exists(shot)) EXPECT_NEAR(GetPlace(shot).x, 0, 0.1f);
                // Stops after about 12 of the 14 metres to the beast, at i = 61 for speed 10 and i
                // = 13 for 50. By then the shot has passed the other projectile but has not yet
                // struck.
                if (i * speed * 0.02f > 12) break;
            }
            EXPECT_EQ(Exists(other), !bursts);
            m_world.Frames(100);
            EXPECT_THAT(m_launcher.hits, ElementsAre(beast));
            ObjectManager::DestroyObject(other);
        }
    }
}

TEST_F(ProjectileKinds, AThrowComesDownWhereItIsAimed) {
    // At 40 metres a second and 45 degrees a throw would carry some 160 metres under normal
    // gravity. It can land at 4 or 12 only if its speed is fitted to the angle, the distance and
    // the height of the launch.
    for (const float angle : {20.0f, 45.0f, 70.0f}) {
        for (const float ahead : {4.0f, 12.0f}) {
            for (const float height : {0.0f, 1.5f}) {  // from the feet, or from the hand
                const unsigned shell =
                    Launch({{"Class", "ProjectileExploding"}, {"launchAngle", angle}, {"projectileVelocity", 40}},
                           {.ahead = ahead, .height = height});
                Vec3 last;
                // The place is read before each frame, so the last one noted is from just before
                // the shell vanished.
                for (; Exists(shell); m_world.Frame()) last = GetPlace(shell);
                EXPECT_NEAR(last.z, ahead, 0.35f) << angle << " degrees from " << height;
            }
        }
    }
}

TEST_F(ProjectileKinds, AWaveFollowsTheGround) {
    // The nine heights form three rows along z, at 0, 20 and 40. The ground is level up to z = 20
    // and then rises by 10 over the next 20 metres.
    Region& hills = *gEngine->GetWorld()->AddRegion({.id = 5,
                                                     .name = "hills",
                                                     .offset = {3000, 0, 0},
                                                     .size = {40, 40, 40},
                                                     .heightSpacing = 20,
                                                     .heights = {0, 0, 0, 0, 0, 0, 10, 10, 10}});
    gEngine->GetWorld()->LoadLevel(&hills);
    const unsigned wave = MakeProjectile({{"Class", "ProjectileTerrainFollowing"}, {"projectileDistance", 18}});
    ProjectileInfo info;
    // Starts 5 metres before the slope and flies 18, so it ends near z = 32 on ground about 6
    // high. Had it kept its first height of 1.5, the last check would fail.
    info.launchCoords = WorldCoords(WorldVec3(&hills, {20, 1.5f, 15}));
    auto& projectile = *ObjectManager::GetObject<ProjectileBase>(wave);
    projectile.LoadInfo(info, 1);
    projectile.ProjectileGo();
    float highest = 0;
    for (int i = 0; i < 100 && Exists(wave); ++i) {
        m_world.Frame();
        // Asked again after the frame, since the reference to the projectile is dead once it has
        // ended.
        if (!Exists(wave)) break;
        const Vec3 place = projectile.GetCoords().GetRegionPosition();
        EXPECT_NEAR(place.y - hills.GetGroundHeight(place), 1.5f, 0.5f);
        highest = std::max(highest, place.y);
    }
    EXPECT_GT(highest, 5);
}

// Rings, fans and fragments.
TEST_F(ProjectileKinds, AShotWithoutATargetFliesAtTheHeightOfABodyOverStepsAndStairs) {
    constexpr int kWidth = 4, kLength = 40, kFoot = 10;  // metres
    const struct {
        float rise;
        int length;
    } stairs[] = {{0, 1}, {-1, 1}, {-0.5f, 1}, {0.5f, 1}, {1, 1}, {-2, 4}, {2, 4}, {2, 8}};
    unsigned regionId = 10;
    for (const auto& [rise, length] : stairs) {
        SCOPED_TRACE(testing::Message() << rise << " m in " << length);
        std::vector<float> heights;
        for (int z = 0; z <= kLength; ++z) {
            // With a rise of 2 in 4 metres, z = 12 has climbed 2 and lies at 3 + 2 * 2 / 4 = 4;
            // from z = 14 on the ground stays at 5. The base of 3 keeps the deepest descent above
            // zero.
            const int climbed = std::clamp(z - kFoot, 0, length);
            // One row across the region: a width of 4 metres at a spacing of 1 takes 5 heights.
            heights.insert(heights.end(), kWidth + 1, 3 + rise * static_cast<float>(climbed) / length);
        }
        // Braced initializers are evaluated in order, so the offset already uses the raised id:
        // the first region is 11 and lies at 2200. The regions stay loaded, and 200 metres between
        // them keep them apart.
        Region& region = *gEngine->GetWorld()->AddRegion({.id = ++regionId,
                                                          .name = "stairs",
                                                          .offset = {static_cast<int>(regionId) * 200, 0, 0},
                                                          .size = {kWidth, 20, kLength},
                                                          .heightSpacing = 1,
                                                          .heights = heights});
        gEngine->GetWorld()->LoadLevel(&region);
        const unsigned id = MakeProjectile({{"Class", "ProjectileArrowLike"}, {"projectileDistance", 25}});
        auto& arrow = *ObjectManager::GetObject<ProjectileBase>(id);
        ProjectileInfo info;
        info.launchCoords = WorldCoords(WorldVec3(&region, {2, 4, kFoot}));
        // Aiming at the place of the launch gives no direction, so the arrow has to fly the way
        // its coordinates face.
        info.targetPoint = info.launchCoords;
        arrow.LoadInfo(info, 1);
        arrow.ProjectileGo();
        Vec3 place;
        for (int frame = 0; frame < 20; ++frame) {
            m_world.Frame();
            place = arrow.GetCoords().GetRegionPosition();
            // Over level ground the height must be exactly 1. On the stairs it may differ by 0.9,
            // which still keeps the arrow, with its radius of 0.1, from sinking into a step.
            EXPECT_NEAR(place.y - region.GetGroundHeight(place), 1, rise == 0 ? 0 : 0.9f) << place.z;
        }
        EXPECT_GT(place.z, kFoot + 7);
    }
}

TEST_F(ProjectileKinds, AnOrbitingOneComesAroundAgain) {
    const unsigned beast = AddBeast(3, 0);
    const unsigned orb = MakeProjectile({{"Class", "ProjectileOrbiting"},
                                         {"projectileVelocity", 0},
                                         {"projectileStartDistance", 3},
                                         {"projectileOrbitRate", 360},
                                         {"projectileFollow", true},
                                         {"projectileDuration", 2.9}});
    // Full piercing lets the orb fly on after a hit. In 2.9 seconds it makes 2.9 turns and passes
    // the beast at 0.25, 1.25 and 2.25 seconds, hence three hits.
    Launch(*ObjectManager::GetObject<ProjectileBase>(orb), {.targetId = 1, .piercing = 100});
    EXPECT_NEAR(GetPlace(orb).z, 3, 0.01f) << "it starts where the hunter looks";
    // 260 ms at 360 degrees a second are about 94 degrees, a quarter turn to the right. Of the
    // 2900 ms, 2640 are left for the wait below.
    m_world.Frames(13);
    EXPECT_NEAR(GetPlace(orb).x, 3, 0.2f) << "and flies to his right";
    EXPECT_NEAR(WaitForEnd(orb), 2640, 60);
    EXPECT_THAT(m_launcher.hits, ElementsAre(beast, beast, beast));
}

TEST_F(ProjectileKinds, AnOrbitingOneStrikesNobodyOnTheWayOfATeleport) {
    for (int ahead = 5; ahead <= 25; ahead += 5) {
        // Five rows of nine beasts fill the way between the old place and the new one, all beyond
        // the orbit of 2 metres. A hit on one of them would mean that the jump was treated as
        // flight.
        for (int right = -4; right <= 4; ++right) AddBeast(static_cast<float>(right), static_cast<float>(ahead));
    }
    const unsigned there = AddBeast(2, 40);
    Launch({{"Class", "ProjectileOrbiting"},
            {"projectileVelocity", 0},
            {"projectileDistance", 100},
            {"projectileStartDistance", 2},
            {"projectileOrbitRate", 360},
            {"projectileFollow", true},
            {"projectileDuration", 3}},
           {.targetId = 1, .piercing = 100});
    // After 100 ms the orb has turned by 36 degrees. It reaches the beast at the new place at 90
    // degrees, and the 50 frames after the jump end at 396, before it comes around again at 450.
    m_world.Frames(5);
    m_hunter->TeleportToLocation(WorldCoords(At(0, 40)));
    m_world.Frames(50);
    EXPECT_THAT(m_launcher.hits, ElementsAre(there));
}

TEST_F(ProjectileKinds, AShellExplodesWhereItComesDown) {
    // One beast is 2 metres from where the shell lands, inside the radius of 3; the other stands
    // halfway, 6 metres from the explosion, and would be hit only by a shell that flies too low.
    const unsigned beside = AddBeast(2, 12);
    AddBeast(0, 6);
    const unsigned shell = Launch({{"Class", "ProjectileExploding"}, {"launchAngle", 45}},
                                  {.ahead = 12, .height = 0.5f, .explosionRadius = 3});
    m_world.Frames(20);
    EXPECT_GT(GetPlace(shell).y, 2) << "it flies over those on the way";
    EXPECT_GT(WaitForEnd(shell), 0);
    EXPECT_THAT(m_launcher.hits, ElementsAre(beside));
}

TEST_F(ProjectileKinds, AGrenadeLiesUntilItsTimeOrSomebodyComes) {
    // Strong friction and no bounce keep the grenade where it lands. The launch angle has to stay
    // the last entry, because it is replaced through back() further down.
    std::vector<LoadTable::Entry> grenade{{"Class", "ProjectileGrenade"}, {"projectileMissTTLMin", 3},
                                          {"projectileHitTTLMin", 0.2},   {"physicsFriction", 5},
                                          {"physicsRestitution", 0},      {"launchAngle", 45}};
    const Aim aim{.ahead = 8, .height = 0.5f, .explosionRadius = 3};
    const int flight = 1300;
    EXPECT_NEAR(WaitForEnd(Launch(grenade, aim)), flight + 3000, 300);
    EXPECT_THAT(m_launcher.hits, IsEmpty());

    const unsigned second = Launch(grenade, aim);
    // 2400 ms is after the landing at about 1300 and before the end at about 4300, so the grenade
    // is lying there when the beast appears on it. From then on the short time of 0.2 seconds
    // counts.
    m_world.Frames(120);
    ASSERT_TRUE(Exists(second));
    const unsigned careless = PlaceBeast(0, GetPlace(second).z).GetObjectId();
    EXPECT_NEAR(WaitForEnd(second), 200, 60);
    EXPECT_THAT(m_launcher.hits, ElementsAre(careless));

    m_launcher.hits.clear();
    const unsigned near = AddBeast(0, 2);
    grenade.back() = {"launchAngle", 10};
    EXPECT_LT(WaitForEnd(Launch(grenade, aim)), 300) << "it touched somebody in flight";
    EXPECT_THAT(m_launcher.hits, ElementsAre(near));
}

TEST_F(ProjectileKinds, AGrenadeLeavesAnAreaBehind) {
    m_world.Record("fire", {{"Class", "ProjectileAreaEffect"}});
    const std::vector<LoadTable::Entry> grenade{{"Class", "ProjectileGrenade"}, {"aeProjectileName", "fire"}};
    const unsigned near = AddBeast(0, 3);
    const unsigned numObjects = ObjectManager::GetNumObjects();
    WaitForEnd(Launch(grenade, {}));
    // The grenade is gone and its area has taken its place, so there is one object more than
    // before the launch. Without a duration the area is gone two frames later.
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects + 1);
    m_world.Frames(2);
    EXPECT_EQ(ObjectManager::GetNumObjects(), numObjects);

    const unsigned orphan = Launch(grenade, {.targetId = near});
    // The launcher goes while the grenade is in flight, so the area finds no skill to belong to.
    // After this, m_launcher must not be used again in this test.
    ObjectManager::DestroyObject(&m_launcher);
    WaitForEnd(orphan);
    EXPECT_TRUE(m_world.HasLogged("Failed to spawn grenade sub-projectile (fire) (projectile2) due to invalid parent"));
    m_world.ClearLogs();
}

TEST_F(ProjectileKinds, AnAreaStrikesAgainAndAgain) {
    const unsigned beast = AddBeast(0, 10);
    // An area without a duration, or with an interval longer than it, strikes once at the start.
    // Otherwise the first strike comes after one interval and none falls on the end: 5 seconds at
    // 1000 give strikes at 1, 2, 3 and 4. An interval of 250 acts as 400, which gives 400, 800,
    // 1200 and 1600 within 2 seconds.
    const struct {
        int duration, interval, first, strikes;
    } cases[] = {{0, 1000, 0, 1}, {5, 1000, 1000, 4}, {2, 250, 400, 4}, {1, 3000, 0, 1}};
    for (const auto& c : cases) {
        m_launcher.hits.clear();
        const unsigned area = Launch({{"Class", "ProjectileAreaEffect"}, {"targetInterval", c.interval}},
                                     {.ahead = 9, .duration = c.duration, .explosionRadius = 3});
        int first = 0;
        while (m_launcher.hits.empty() && first < 10000) {
            m_world.Frame();
            first += TestWorld::kFrameMs;
        }
        EXPECT_NEAR(first, c.first, 20) << c.duration;
        // The time to the first strike and the rest together are the area's whole life.
        EXPECT_NEAR(first + WaitForEnd(area), c.duration * 1000, 60);
        EXPECT_THAT(m_launcher.hits, SizeIs(c.strikes)) << c.duration;
        EXPECT_THAT(m_launcher.hits, testing::Each(beast));
    }
    // So far the areas lay 9 metres ahead and did not reach the hunter. The next one does, and
    // since no frame runs before the check, it has to strike during the launch.
    EXPECT_THAT(m_launcher.friends, IsEmpty());
    Launch({{"Class", "ProjectileAreaEffect"}}, {.ahead = 1, .explosionRadius = 3});
    EXPECT_THAT(m_launcher.friends, ElementsAre(m_hunter->GetObjectId()));
}

TEST_F(ProjectileKinds, AnAreaStrikesAsOftenOnSlowMachines) {
    AddBeast(0, 10);
    // 9000 / 400 is 22.5, so 22 strikes. Frames of 90 ms pass each mark late; if every interval
    // were counted from the late frame, strikes would come each 450 ms and there would be too few.
    for (const int frameMs : {7, 90}) {
        m_launcher.hits.clear();
        Launch({{"Class", "ProjectileAreaEffect"}, {"targetInterval", 400}},
               {.ahead = 9, .duration = 9, .explosionRadius = 3});
        for (int ms = 0; ms < 9500; ms += frameMs) m_world.Frame(frameMs);
        EXPECT_THAT(m_launcher.hits, SizeIs(22)) << frameMs;
    }
}

TEST_F(ProjectileKinds, ARockIsLiftedThrownAndBursts) {
    const unsigned rock = MakeProjectile(
        {{"Class", "ProjectileTelekinesis"}, {"actorRadius", 0.6}, {"actorHeight", 0.8}, {"projectileVelocity", 10}});
    auto& projectile = *ObjectManager::GetObject<ProjectileTelekinesis>(rock);
    gEngine->GetWorld()->AddEntity(&projectile, At(0, 5), true);
    m_world.Frames(2);
    // A rock at rest blocks the path mesh where it lies. It must free that place once it is called
    // and block it again when it has been released and lies still.
    EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(At(0, 5)));
    projectile.ProjectileCome(m_hunter->GetObjectId());
    EXPECT_TRUE(projectile.IsInUse());
    EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(At(0, 5)));
    projectile.Release();
    m_world.Frames(100);
    EXPECT_TRUE(projectile.IsIdle());
    EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(At(0, 5)));

    // Friends in the way are hit, too.
    const unsigned friendly = Place("hunter", 0, 7).GetObjectId(), beast = AddBeast(0, 9);
    projectile.ProjectileCome(m_hunter->GetObjectId());
    WorldVec3 lifted = At(0, 5);
    lifted.TranslateInRegion({0, 1.6f, 0});
    // The rock is put at its height by hand, so the throw does not depend on how long the lifting
    // takes.
    projectile.SetCoords(WorldCoords(lifted));
    Launch(projectile, {.ahead = 10});
    EXPECT_GT(WaitForEnd(rock), 0);
    // The friend is reported among the hits, ahead of the beast that stands behind him.
    EXPECT_THAT(m_launcher.hits, ElementsAre(friendly, beast));
    m_world.ClearLogs();  // there is no effect of its explosion
}

}  // namespace
}  // namespace GAME
