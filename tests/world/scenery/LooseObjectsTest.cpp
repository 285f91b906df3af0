// What physics moves and what then fades: physics decorations, rubble and icy actors.
#include "engine/core/Random.h"
#include "engine/effects/EffectEntity.h"
#include "engine/physics/PhysicsSystem2.h"
#include "game/combat/ParametersCombat.h"
#include "game/foundation/Chance.h"
#include "game/world/scenery/GMIActor.h"
#include "game/world/scenery/PhysicsDecoration.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

// Knocks pots about, drops rubble and releases frozen actors in a test world, then checks how they
// move and how long they last. A test sets its object in motion, by an attack, a physics state or
// Liberate, and mostly hands it to GetSecondsUntilGone, which runs the shared world on until the
// object's id is no longer found. Later measurements therefore start where the last one stopped.
class LooseObjectsTest : public UseFixture {
protected:
    using UseFixture::UseFixture;

    bool Knock(Entity& target, const Vec3& push) {
        ParametersCombat attack({.attackerId = GetPlayerId(), .physicsMotion = {.direction = push}});
        return m_player->AttackTarget(0, target, attack, false, 0, 0);
    }
    // Up to a minute.
    float GetSecondsUntilGone(const Object& object) {
        // The id is taken first because the object may be destroyed inside the loop. A frame is 20
        // ms, so 3000 frames make 60 seconds, and a result of 60 means that the object is still
        // there.
        const unsigned id = object.GetObjectId();
        int frames = 0;
        for (; frames < 3000 && ObjectManager::GetObject(id); ++frames) m_world.Frame();
        return static_cast<float>(frames * TestWorld::kFrameMs) / 1000;
    }
};

TEST_F(LooseObjectsTest, AnAttackPushesAPotOnceAndItIsGoneEightSecondsLater) {
    auto& pot = Place<PhysicsDecoration>({{"actorRadius", 0.3f}});
    ParametersCombat fromNobody({.attackerId = 0});
    EXPECT_FALSE(pot.TakeAttack(fromNobody));
    // The refused attack must not start the countdown: the pot has to outlast these ten seconds to
    // be knocked.
    Seconds(10);
    ASSERT_TRUE(Knock(pot, {10, 0, 0}));

    // The same seed is played twice, first to note five draws and the number after them, then for
    // the pot. That next number still matches afterwards, so setup and both syncs use five draws
    // together and the second sync pushes nothing.
    SeedGameRand(5);
    float draws[5];
    for (float& draw : draws) draw = RandomShare();
    const int next = GameRand();
    SeedGameRand(5);
    PhysicsSystem2 system(pot);
    pot.PhysicsSetup(&system);
    pot.PhysicsSync(&system);
    pot.PhysicsSync(&system);
    EXPECT_EQ(GameRand(), next);
    // Draw 0 scales the push of 10 by 0.4 to 0.6, a speed of 4 to 6. Draw 1 scales the spin
    // likewise, and draws 4, 3 and 2 turn into -1 to 1 for x, y and z, so the order of the draws
    // matters.
    const auto spin = [&](int i) { return (draws[i] * 2 - 1) * (draws[1] * 0.2f + 0.4f) * 0.025f; };
    EXPECT_EQ(system.GetBody(0)->GetLinearVelocity(), (Vec3{10 * (draws[0] * 0.2f + 0.4f), 0, 0}));
    EXPECT_EQ(system.GetBody(0)->GetAngularVelocity(), (Vec3{spin(4), spin(3), spin(2)}));

    Seconds(2);
    Knock(pot, {10, 0, 0});
    Seconds(1);
    const Vec3 moved = pot.GetCoords().GetRegionPosition() - TestWorld::kMiddle;
    EXPECT_GT(moved.x, 1);
    EXPECT_NEAR(moved.y, 0, 0.05f);
    // Three seconds have passed since the first blow, which leaves 5 of the 8.
    EXPECT_NEAR(GetSecondsUntilGone(pot), 5, 0.1f) << "a second blow doesn't start the time anew";
}

TEST_F(LooseObjectsTest, APotThatIsHitAtRestIsDisturbedToo) {
    auto& resting = Place<PhysicsDecoration>({{"mesh", "wall.msh"}}, {0, 0, -2});
    Knock(Place<PhysicsDecoration>({{"actorRadius", 0.3f}}), {0, 2, -15});
    // A push of 15 gives a speed of 6 to 9, so the 2 units between the pots take at most a third
    // of a second. The eight seconds of the resting pot start with the hit.
    EXPECT_NEAR(GetSecondsUntilGone(resting), 8.2f, 0.3f);
}

TEST_F(LooseObjectsTest, RubbleWaitsUntilItRests) {
    auto& rubble = Place<Rubble>({}, {20, 30, 0});
    rubble.SetPhysicsSimulation(Entity::kThrownSimulation);
    for (int i = 0; i < 1000 && rubble.PhysicsIsSimulated(); ++i) m_world.Frame();
    EXPECT_NEAR(GetSecondsUntilGone(rubble), 10, 0.1f);
}

class LooseObjectsInEditorTest : public LooseObjectsTest {
protected:
    LooseObjectsInEditorTest() : LooseObjectsTest({.editor = true}) {}
};

TEST_F(LooseObjectsInEditorTest, APotMovesAndStays) {
    auto& pot = Place<PhysicsDecoration>();
    Knock(pot, {10, 5, 0});
    // Exactly 60 means that the wait ran out with the pot still present, so it may be used below.
    EXPECT_EQ(GetSecondsUntilGone(pot), 60);
    EXPECT_GT(pot.GetCoords().GetRegionPosition().x, TestWorld::kMiddle.x + 1);
}

class IcyActorTest : public LooseObjectsTest {
protected:
    IcyActorTest() {
        m_world.Record("frost", {{"Class", "EffectEntity"}, {"looping", true}, {"particleLife", 2}});
        m_world.Record("shard.msh", {});
        for (const char* sound : {"clink", "plop"}) m_world.Record(sound, {{"Class", "SoundPak"}, {"length", 100}});
    }
    GMIActor_Icy& Freeze(const std::string& mesh = "shard.msh", const std::string& waterSound = "plop") {
        auto& shard = m_world.Make<GMIActor_Icy>(Write<GMIActor_Icy>({{"mesh", mesh},
                                                                      {"expansionTarget", 1},
                                                                      {"inflationRate", 2},
                                                                      {"deflationQuick", 2},
                                                                      {"deflationSlow", 0.1f},
                                                                      {"particleFxName", "frost"},
                                                                      {"fallSound", "clink"},
                                                                      {"fallSoundWater", waterSound}}));
        shard.BeginEffects();
        shard.BeginEffects();
        EXPECT_EQ(shard.GetNumAttachedEntities(), 1u);
        // Growing at 2 a second, the actor reaches its target of 1 in half a second. From full
        // size it then melts in 1 / 2 = 0.5 seconds quickly or 1 / 0.1 = 10 slowly.
        Seconds(1);
        return shard;
    }
    WorldCoords GetAir() const { return WorldCoords(WorldVec3(&m_world.GetRegion(), {400, 2, 400})); }
};

TEST_F(IcyActorTest, ItFallsSoundsOnceLeavesItsParticlesAndMelts) {
    GMIActor_Icy& shard = Freeze();
    const Entity& frost = *shard.GetAttachedEntity(0);
    shard.SetLiberateVelocity({4, 0, 0});
    shard.Liberate(GetAir(), /*fall=*/true);
    int frames = 0;
    for (; frames < 400 && !frost.IsInWorld(); ++frames) m_world.Frame();
    EXPECT_FALSE(shard.PhysicsIsSimulated());
    EXPECT_GT(frost.GetCoords().GetRegionPosition().x, 401);
    EXPECT_EQ(CountVoices("clink"), 1);
    // The frames before landing are added back because melting starts at Liberate, not on the
    // ground.
    EXPECT_NEAR(GetSecondsUntilGone(shard) + static_cast<float>(frames) * 0.02f, 10, 0.1f);
}

TEST_F(IcyActorTest, WithoutAFallItMeltsQuicklyAndSilently) {
    GMIActor_Icy& shard = Freeze();
    const Entity& frost = *shard.GetAttachedEntity(0);
    shard.Liberate(WorldCoords(m_world.At(400, 400)), /*fall=*/false);
    EXPECT_NEAR(GetSecondsUntilGone(shard), 0.5f, 0.1f);
    EXPECT_EQ(CountVoices("clink"), 0);
    // The wait starts when the shard is gone, and its particles still last their full particleLife
    // of 2.
    EXPECT_NEAR(GetSecondsUntilGone(frost), 2, 0.1f);
}

TEST_F(IcyActorTest, WithoutAMeshItNeverMeltsAndItsParticlesOutliveIt) {
    GMIActor_Icy& shard = Freeze("");
    const Entity& frost = *shard.GetAttachedEntity(0);
    shard.SetGravityEnabled(false);
    shard.Liberate(GetAir(), /*fall=*/false);
    Seconds(2);
    EXPECT_FALSE(shard.IsComplete());
    ObjectManager::DestroyObject(&shard);
    EXPECT_NEAR(GetSecondsUntilGone(frost), 2, 0.1f);
}

TEST_F(IcyActorTest, WaterHasItsOwnSoundWhenThereIsOne) {
    for (const char* waterSound : {"plop", ""}) {
        GMIActor_Icy& shard = Freeze("shard.msh", waterSound);
        shard.Liberate(GetAir(), /*fall=*/true);
        shard.CollisionCallback({.surface = kSurfaceWater});
        // Voices of the first pass still count in the second, so plop stays at 1 while the second
        // pass adds the one clink.
        EXPECT_EQ(CountVoices("plop"), 1);
        EXPECT_EQ(CountVoices("clink"), *waterSound ? 0 : 1);
    }
}

}  // namespace
}  // namespace GAME
