/*
 * Checks when particle effects and line effects end, and what they set off on the way. Effects
 * delete themselves as time passes, so the tests keep object ids and look them up again after each
 * step. Time moves only through the frames of the TestWorld, or through direct calls of
 * UpdateSelf, which makes the moment of each change exact.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/effects/LineEffect.h"
#include "engine/effects/LineEffect2.h"
#include "engine/graphics/Cue.h"
#include "engine/world/Actor.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {

class EffectTest : public testing::Test {
protected:
    // The expectations follow from these times: "sparks" emits for 500 ms and its particles live
    // 1000 ms more, while "fire" emits until it is stopped.
    EffectTest() {
        world.Record("sparks", {{"Class", "EffectEntity"},
                                {"emitTime", 0.5},
                                {"particleLife", 1.0},
                                {"cameraShakeDuration", 2},
                                {"cameraShakeAmplitude", 3}});
        world.Record("fire", {{"Class", "EffectEntity"}, {"looping", true}, {"particleLife", 1.0}});
        world.Record("hero", {{"Class", "Actor"}});
    }

    unsigned Make(const std::string& record) { return world.Make<EffectEntity>(record).GetObjectId(); }
    // Gives null once the effect has deleted itself. A pointer or reference kept across frames
    // could dangle.
    static EffectEntity* Get(unsigned id) { return ObjectManager::GetObject<EffectEntity>(id); }

    TestWorld world;
};

TEST_F(EffectTest, OneThatNobodySeesEnds) {
    // Its level isn't loaded, so nothing else there is updated.
    Region* far =
        gEngine->GetWorld()->AddRegion({.id = 77, .name = "far", .offset = {5000, 0, 0}, .size = {100, 50, 100}});
    const unsigned sparks = Make("sparks");
    Get(sparks)->AddToWorld(WorldCoords(WorldVec3(far, {50, 0, 50})));
    // Taking the effect out of the world doesn't delete it.
    gEngine->GetWorld()->RemoveEntity(Get(sparks));
    world.Frame(500);
    EXPECT_TRUE(Get(sparks)->IsEmitting()) << "its time stands while it is out of the world";
    Get(sparks)->AddToWorld(WorldCoords(WorldVec3(far, {50, 0, 50})));
    // Only the time in the world counts, so these are the first 500 ms of emitting and use up the
    // emit time.
    world.Frame(500);
    EXPECT_FALSE(Get(sparks)->IsEmitting());
    world.Frame(900);
    EXPECT_TRUE(Get(sparks)->HasActiveParticles());
    // 900 + 100 ms make up the full life of the last particles, and then the effect goes.
    world.Frame(100);
    EXPECT_FALSE(Get(sparks));
}

TEST_F(EffectTest, SomeEndOnlyWhenToldTo) {
    const unsigned fire = Make("fire");
    Actor& hero = world.Spawn<Actor>("hero");
    Get(fire)->MakeSelfDeletingChild();
    hero.Attach(Get(fire), {}, Name::noName, false, false);
    // Ten seconds are far longer than a particle lives, so a looping effect must not end by
    // itself, even as a self-deleting child.
    world.Frames(10, 1000);
    ASSERT_TRUE(Get(fire));
    Get(fire)->StopEmitting();
    world.Frame(900);
    EXPECT_TRUE(Get(fire)) << "living particles die out";
    // 1100 ms after the stop, past the particle life of 1000 ms. The effect must also have left
    // the hero's list of attached entities.
    world.Frame(200);
    EXPECT_FALSE(Get(fire));
    EXPECT_EQ(hero.GetNumAttachedEntities(), 0u);

    // Was never put into the world, so no update would come to let it die out. Stopping it with
    // true deletes it within the call.
    const unsigned loose = Make("fire");
    Get(loose)->StopEmitting(true);
    EXPECT_FALSE(Get(loose)) << "nobody would ever update it";
}

TEST_F(EffectTest, ShakesTheCameraOnceForEachStart) {
    // The reference stays bound to the list that later events are added to.
    auto& shakes = world.Capture<GameEvent_CameraShake>();
    EffectEntity& sparks = *Get(Make("sparks"));
    // With false the effect is placed without starting, so there is no shake yet.
    sparks.AddToWorld(WorldCoords(world.At(10, 20)), false);
    EXPECT_TRUE(shakes.empty());
    sparks.StartEmitting();
    world.Frames(3);
    ASSERT_EQ(shakes.size(), 1u);
    EXPECT_EQ(shakes[0].durationMs, 2000);
    EXPECT_EQ(shakes[0].position, world.At(10, 20));
    // Counts as a new start and shakes again, without another StartEmitting.
    sparks.Reset();
    world.Frame();
    EXPECT_EQ(shakes.size(), 2u);

    EffectEntity& quiet = *Get(Make("sparks"));
    quiet.StopEmitting();
    quiet.AddToWorld(WorldCoords(world.At(10, 20)), false);
    world.Frames(3);
    EXPECT_EQ(shakes.size(), 2u) << "it was stopped before its first update";
}

TEST(LineEffectTest, AStrikeArrivesAndEnds) {
    TestWorld world;
    world.Record("bolt", {{"Class", "Lightning2"}});
    // The strike needs 100 ms. Short frames check that it arrives on time, and one frame of 250 ms
    // that it may overshoot without being deleted in the same step.
    for (const int frameMs : {20, 250}) {
        Lightning2& bolt = world.Make<Lightning2>("bolt");
        const unsigned id = bolt.GetObjectId();
        bolt.SetEnd(world.At(30, 30));
        bolt.SetFromSky(true);
        gEngine->GetWorld()->AddEntity(&bolt, world.At(30, 30), true);
        EXPECT_FALSE(bolt.IsFinished());
        // Rounds up to whole frames: five of 20 ms, or one of 250 ms.
        world.Frames((100 + frameMs - 1) / frameMs, frameMs);
        // Arriving and going are two steps. The bolt is finished but still exists until more time
        // has passed.
        ASSERT_TRUE(ObjectManager::GetObject(id));
        EXPECT_TRUE(bolt.IsFinished());
        world.Frame(300);
        EXPECT_FALSE(ObjectManager::GetObject(id));
    }
}

TEST(LineEffectTest, ALineThatWaitsAtItsTargetDoesNotAge) {
    // Makes the protected age of the base class readable for the test.
    class Line : public LineEffect {
    public:
        int GetAge() const { return m_age; }
    };
    TestWorld world;
    Line line;
    line.DoSetPauseAtTarget();
    line.UpdateSelf(60);
    EXPECT_LT(line.GetTravelPercentage(), 0.9999f);
    line.UpdateSelf(5000);
    EXPECT_EQ(line.GetTravelPercentage(), 1);
    // The age stops at 100 ms, where the line arrives, although 5060 ms have passed. After the
    // pause is lifted it goes on from there, and 50 ms more make 150.
    EXPECT_EQ(line.GetAge(), 100);
    line.SetPause(false);
    line.UpdateSelf(50);
    EXPECT_EQ(line.GetAge(), 150);
}

TEST(LineEffectTest, ABeamKeepsItsDirectionWhileItHasNoLength) {
    TestWorld world;
    world.Record("beam", {{"Class", "LineEffect2"}});
    LineEffect2& beam = world.Make<LineEffect2>("beam");
    beam.SetStart(world.At(10, 10));
    EXPECT_EQ(beam.GetLength(), 0);
    beam.SetEnd(world.At(14, 10));
    EXPECT_EQ(beam.GetDirection(), (Vec3{1, 0, 0}));
    EXPECT_EQ(beam.GetLength(), 4);
    // With both ends in one place no direction can be worked out from them, so the last one is
    // kept.
    beam.SetEnd(world.At(10, 10));
    EXPECT_EQ(beam.GetDirection(), (Vec3{1, 0, 0}));
    EXPECT_EQ(beam.GetLength(), 0);
}

}  // namespace GAME
