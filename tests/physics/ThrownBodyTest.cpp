/*
 * Throws small bodies into a test world and checks how they fly, bounce, meet things and come to
 * rest. A recording actor notes its collisions, its steps and the end of its simulation, while the
 * fixture registers two records of it and gives a spawned one its simulation mode and its motion.
 * The tests then run frames and compare the notes with worked-out values. Some of them act from
 * inside the hooks, in the middle of a step, where objects are stopped, destroyed or added. The
 * last test needs no body and checks how named attack directions become vectors.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "engine/core/Engine.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/physics/PhysicsUtil.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {

// Notes what its body meets, and does then what a test asks for.
class Pebble : public Actor {
    GAME_CLASS(Pebble)

public:
    CollisionType GetCollisionType() const override { return type; }
    bool OccludesPathing() const override { return blocks; }
    void CollisionCallback(const CollisionData& collision) override {
        collisions.push_back(collision);
        if (onCollision) onCollision(collision);
    }
    // The base class steps first, so a test's onStep acts on a body that has already been handled
    // for this step.
    void PhysicsUpdate(PhysicsSystem2* system) override {
        Actor::PhysicsUpdate(system);
        if (onStep) onStep();
    }
    // Counts the calls rather than setting a flag, so that an end told twice shows up as 2. The
    // speed is taken here because the system still has to hold body 0 at this moment.
    void PhysicsPost(PhysicsSystem2* system) override {
        ++numEnds;
        endSpeed = system->GetBody(0)->GetLinearVelocity().Length();
    }

    CollisionType type = kCollideItem;
    bool blocks = false;
    std::vector<CollisionData> collisions;
    std::function<void(const CollisionData&)> onCollision;
    std::function<void()> onStep;
    int numEnds = 0;
    float endSpeed = 0;
};
REGISTER_CLASS(Pebble, Actor)

namespace {

struct Bodies : testing::Test {
    Bodies() {
        // Bounces keep part of the speed. With a gravity of 9.81 a fall of 5 lands at about 9.9,
        // and 0.4 of that is 4.0, well above the 2 the first test asks for.
        world.Record("pebble",
                     {{"Class", "Pebble"}, {"actorRadius", 0.1}, {"actorHeight", 0.2}, {"physicsRestitution", 0.4}});
        world.Record("post", {{"Class", "Pebble"}, {"actorRadius", 1}, {"actorHeight", 4}});
    }

    // The type is set after spawning and before the first frame, so the body has it before it can
    // meet anything. Mode 2 is the thrown flight; the ragdoll test uses 3.
    Pebble& Throw(const Vec3& from, const Vec3& velocity, Entity::CollisionType type = Entity::kCollideItem) {
        Pebble& pebble = world.Spawn<Pebble>("pebble", from);
        pebble.type = type;
        pebble.SetPhysicsSimulation(2);
        pebble.SetMotion(velocity);  // the order doesn't matter
        return pebble;
    }

    TestWorld world;
};

TEST_F(Bodies, AThrownThingFliesItsParabolaBouncesAndComesToRest) {
    Pebble& pebble = Throw({500, 5, 500}, {4, 0, 0});
    // From h = g * t * t / 2. With a gravity of 9.81 the fall from 5 takes about 1.01 s, so at
    // speed 4 the first contact is expected near x = 504.04.
    const float fallTime = std::sqrt(2 * 5 / PhysicsEngine::GetGravity());
    while (pebble.collisions.empty()) world.Frame();
    // A null partner means the world itself was met, here the ground, and not another entity.
    EXPECT_EQ(pebble.collisions[0].other, nullptr);
    EXPECT_NEAR(pebble.collisions[0].point.GetRegionPosition().x, 500 + 4 * fallTime, 0.2f);
    EXPECT_NEAR(pebble.collisions[0].linearVelocity.y, -PhysicsEngine::GetGravity() * fallTime, 0.3f);
    EXPECT_GT(pebble.GetMotion().y, 2);  // on its way up again

    world.Frames(400);
    // Nobody switches the simulation off here: coming to rest has to end it, put the mode back to
    // 0 and tell the end once.
    EXPECT_FALSE(pebble.PhysicsIsSimulated());
    EXPECT_EQ(pebble.GetPhysicsSimulation(), 0);
    EXPECT_EQ(pebble.numEnds, 1);
    EXPECT_LT(pebble.endSpeed, 0.3f);
    EXPECT_NEAR(pebble.GetCoords().GetRegionPosition().y, 0, 0.01f);
    EXPECT_GT(pebble.GetCoords().GetRegionPosition().x, 504.5f);
    EXPECT_LT(pebble.collisions.size(), 6u);  // a contact that lasts is told once
}

TEST_F(Bodies, WallsWaterAndTheEdgeOfTheWorldAreMet) {
    RegionInfo info{.id = 2, .name = "pool", .offset = {2000, 0, 0}, .size = {40, 64, 40}, .water = 1};
    // The box reaches 0.5 to each side of x = 10, so its near face is at 9.5, which is the maxX of
    // the wall's row.
    info.walls = {{{.origin = {10, 2, 20}}, {0.5f, 2, 20}}};
    Region* pool = gEngine->GetWorld()->AddRegion(info);
    gEngine->GetWorld()->LoadLevel(pool);
    const struct {
        const char* name;
        Vec3 from, velocity;
        float minX, maxX;
        // Index into the noted collisions. The two water rows make the same throw: contact 0 is
        // the surface, contact 1 the ground below it.
        size_t contact;
        uint32_t surface;
    } rows[] = {
        {"wall", {5, 3, 20}, {30, 0, 0}, 0, 9.5f, 0, kSurfaceDefault},
        {"water", {20, 3, 20}, {1, 0, 0}, 20, 23, 0, kSurfaceWater},
        {"bottom of the water", {20, 3, 20}, {1, 0, 0}, 20, 23, 1, kSurfaceDefault},
        {"edge", {30, 3, 20}, {30, 0, 0}, 20, 40, 0, kSurfaceDefault},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        Pebble& pebble = Throw({500, 0, 500}, row.velocity);
        // Throw places things in the test world's own region, so the pebble is moved into the pool
        // before its first frame. Its motion and mode must survive the move.
        pebble.SetCoords(WorldCoords(WorldVec3(pool, row.from)));
        world.Frames(200);
        // An ASSERT, since the lines below would otherwise index past the end of the collisions.
        ASSERT_GT(pebble.collisions.size(), row.contact);
        EXPECT_EQ(pebble.collisions[row.contact].surface, row.surface);
        EXPECT_EQ(pebble.collisions[row.contact].other, nullptr);
        EXPECT_EQ(pebble.GetRegion(), pool);
        EXPECT_GE(pebble.GetCoords().GetRegionPosition().x, row.minX);
        EXPECT_LE(pebble.GetCoords().GetRegionPosition().x, row.maxX);
        EXPECT_NEAR(pebble.GetCoords().GetRegionPosition().y, 0, 0.01f);
    }
}

TEST_F(Bodies, WhoMeetsWhom) {
    enum Target { Character, Item, Projectile, Projectiles, Own };
    // Default bodies meet characters except their owner, and kCollideProjectiles meet their own
    // kind. kCollideProjectile, without the s, is a different type and meets none of the targets
    // tried.
    const struct {
        Entity::CollisionType thrown;
        Target target;
        bool meets;
    } rows[] = {
        {Entity::kCollideDefault, Character, true},
        {Entity::kCollideDefault, Item, false},
        {Entity::kCollideDefault, Own, false},
        {Entity::kCollideItem, Character, false},
        {Entity::kCollideProjectile, Character, false},
        {Entity::kCollideProjectile, Projectiles, false},
        {Entity::kCollideProjectiles, Projectile, false},
        {Entity::kCollideProjectiles, Projectiles, true},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(testing::Message() << "type " << row.thrown << " at target " << row.target);
        Pebble& target = world.Spawn<Pebble>("post", {510, 0, 500});
        target.type = row.target == Item          ? Entity::kCollideItem
                      : row.target == Projectile  ? Entity::kCollideProjectile
                      : row.target == Projectiles ? Entity::kCollideProjectiles
                                                  : Entity::kCollideDefault;
        // The post's near side is at 509, so the pebble arrives after about 0.2 s, having dropped
        // some 0.2 from height 2. That is well within the post's height of 4.
        Pebble& pebble = Throw({505, 2, 500}, {20, 0, 0}, row.thrown);
        if (row.target == Own) pebble.SetOwner(target.GetObjectId());
        world.Frames(20);
        const bool met = !pebble.collisions.empty() && pebble.collisions[0].other == &target;
        EXPECT_EQ(met, row.meets);
        // A pebble that met the post stays before its centre at 510, and one that didn't has flown
        // past it.
        EXPECT_EQ(pebble.GetCoords().GetRegionPosition().x < 510, row.meets);
        // Both go before the next row, which puts a new post on the same spot.
        ObjectManager::DestroyObject(&target);
        ObjectManager::DestroyObject(&pebble);
    }
}

TEST_F(Bodies, CollisionsMayDestroyEitherParty) {
    for (const bool destroysItself : {true, false}) {
        for (const bool destroysOther : {true, false}) {
            Pebble& post = world.Spawn<Pebble>("post", {510, 0, 500});
            post.type = Entity::kCollideDefault;
            Pebble& pebble = Throw({505, 2, 500}, {20, 0, 0}, Entity::kCollideDefault);
            // The ids are noted beforehand, because the references can't be used to ask whether
            // their objects still exist.
            const unsigned ids[] = {pebble.GetObjectId(), post.GetObjectId()};
            int numCalls = 0;
            pebble.onCollision = [&](const CollisionData& collision) {
                // Acts on the first contact alone. A later one may be with the ground, where there
                // is no other party to destroy.
                if (numCalls++ > 0) return;
                if (destroysOther) ObjectManager::DestroyObject(collision.other);
                if (destroysItself) ObjectManager::DestroyObject(&pebble);
                // Adds a new body while the collisions of a step are still being told.
                Throw({500, 5, 505}, {});
            };
            world.Frames(30);
            EXPECT_GE(numCalls, 1);
            EXPECT_EQ(ObjectManager::GetObject(ids[0]) == nullptr, destroysItself);
            EXPECT_EQ(ObjectManager::GetObject(ids[1]) == nullptr, destroysOther);
            for (const unsigned id : ids) ObjectManager::DestroyObject(id);
        }
    }
}

TEST_F(Bodies, TheEndIsToldOnceHoweverItComes) {
    // Switched off in the middle of a step: at the end of that step, not inside the call.
    Pebble& stopped = Throw({500, 50, 500}, {});
    stopped.onStep = [&] {
        stopped.SetPhysicsSimulation(0);
        EXPECT_EQ(stopped.numEnds, 0);
    };
    world.Frame();
    EXPECT_EQ(stopped.numEnds, 1);

    Pebble& removed = Throw({500, 50, 500}, {});
    world.Frame();
    // Unlike switching off within a step, removal from the world has to tell the end before the
    // call returns.
    gEngine->GetWorld()->RemoveEntity(&removed);
    EXPECT_EQ(removed.numEnds, 1);
    EXPECT_EQ(removed.GetPhysicsSimulation(), 0);

    // Thrown anew before the old flight was over, and moved by somebody else in between.
    Pebble& again = Throw({500, 50, 500}, {});
    world.Frame();
    // Off and on again between two steps: the next frame must tell the end of the old flight once
    // and leave the new one in mode 2.
    again.SetPhysicsSimulation(0);
    again.SetPhysicsSimulation(2);
    world.Frame();
    EXPECT_EQ(again.numEnds, 1);
    EXPECT_EQ(again.GetPhysicsSimulation(), 2);
    again.SetCoords(WorldCoords(world.At(600, 600)));
    world.Frames(100);
    EXPECT_EQ(again.numEnds, 2);
    EXPECT_EQ(again.GetCoords().GetRegionPosition().x, 600);
    // More frames, to show that no end is told again: one for stopped, one for removed and two for
    // again make 4.
    world.Frames(100);
    EXPECT_EQ(stopped.numEnds + removed.numEnds + again.numEnds, 4);
}

// The second pebble is likely to get the memory of the first.
TEST_F(Bodies, OneThatIsDestroyedBeforeItsFirstStepLeavesNothingToTheNext) {
    for (int i = 0; i < 20; ++i) {
        Pebble& first = Throw({500, 5, 500}, {});
        ObjectManager::DestroyObject(&first);
        world.Frame(0);
        const Pebble& second = Throw({500, 5, 500}, {});
        world.Frames(5);
        // Being lower than 5 after five frames shows that the second pebble is really simulated.
        EXPECT_LT(second.GetCoords().GetRegionPosition().y, 5) << i;
    }
}

TEST_F(Bodies, ARagdollFallsTheWayItWasThrown) {
    for (const float push : {3.0f, -3.0f}) {
        Pebble& victim = world.Spawn<Pebble>("post", {500, 0, 500});
        victim.SetMotion({0, 2, push});
        victim.SetPhysicsSimulation(3);
        world.Frames(300);
        EXPECT_FALSE(victim.PhysicsIsSimulated());
        EXPECT_EQ(victim.GetFellFaceDown(), push > 0);
        // Multiplying by push makes one check serve both directions: for -3, ending at z = 499
        // gives -1 * -3 = 3. The body has to move about 0.17 the way it was pushed.
        EXPECT_GT((victim.GetCoords().GetRegionPosition().z - 500) * push, 0.5f);
        EXPECT_EQ(victim.GetCoords().GetUp(), (Vec3{0, 1, 0}));
    }
}

TEST_F(Bodies, ThePushOfAnAttackIsAsTheAttackerSeesIt) {
    WorldCoords from(world.At(500, 500));
    from.LookIn(from, {1, 0, 0}, {0, 1, 0});
    // Lies to the right of the attacker, who looks along x. "Right" and "elsewhere" therefore
    // share a direction, and only the push tells them apart: an unknown name pushes nowhere.
    const WorldCoords to(world.At(500, 490));
    const struct {
        const char* name;
        Vec3 direction, push, elevation;
    } rows[] = {
        {"Forward", {1, 0, 0}, {1, 0, 0}, {}},
        {"Right", {0, 0, -1}, {0, 0, -1}, {}},
        {"Up", {0, 1, 0}, {0, 1, 0}, {0, 1, 0}},
        {"elsewhere", {0, 0, -1}, {}, {}},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        EXPECT_LT((PhysicsUtil::GetDirectionVec(row.name, from, to) - row.direction).Length(), 1e-6f);
        EXPECT_LT((PhysicsUtil::GetPushVec(row.name, from) - row.push).Length(), 1e-6f);
        EXPECT_EQ(PhysicsUtil::GetElevationVec(row.name), row.elevation);
    }
    EXPECT_EQ(PhysicsUtil::GetEffectEnum("None"), 0);
    EXPECT_EQ(PhysicsUtil::GetEffectEnum("anything"), 1);
}

}  // namespace
}  // namespace GAME
