/*
 * Checks how an actor plays animation clips: which events it sends, in which frame, and how the
 * pose moves its parts. A test actor records each event and can run a test's own action from
 * inside the callback or the update. Time moves only through the world's frames, whose lengths in
 * milliseconds the tests choose to land just before, on or past an event. The fixture's clip runs
 * at 30 frames a second, so its events at frames 6 and 15 are due at 200 and 500 ms.
 */
#include <gmock/gmock.h>

#include <functional>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

// Writes down what its clips send, and lets the test act on it.
class Dancer : public Actor {
    GAME_CLASS(Dancer)

public:
    void AnimationCallback(int channel, const Name& event) override {
        Actor::AnimationCallback(channel, event);
        events.push_back(event.GetText());
        // The event is on record before the action runs, and nothing here uses the actor after it,
        // since an action may destroy it.
        if (onEvent) onEvent(event.GetText());
    }
    void UpdateSelf(int elapsedMs) override {
        Actor::UpdateSelf(elapsedMs);
        // The step is taken out before it runs, so it runs in one update and may itself store
        // another.
        if (auto step = std::exchange(onUpdate, nullptr)) step();
    }

    std::vector<std::string> events;
    std::function<void(const std::string& event)> onEvent;
    std::function<void()> onUpdate;
};
REGISTER_CLASS(Dancer, Actor)

class ClipTest : public testing::Test {
protected:
    // The events are listed out of order, Hit at frame 15 before Swipe at frame 6, so the tests
    // also show that they are sent by time and not by place in the list.
    ClipTest() {
        world.Record("dancer", {{"Class", "Dancer"}});
        // 1 s, with an event that the clip never reaches
        world.Record("strike.anm",
                     {{"length", 30}, {"callbackNames", {"Hit", "Late", "Swipe"}}, {"callbackFrames", {15, 40, 6}}});
        strike = gEngine->GetGraphicsEngine()->LoadAnimation("strike.anm");
        dancer = &world.Spawn<Dancer>("dancer");
    }

    // Returns the events of this one frame, as those of earlier frames are cleared first. The
    // dancer must still exist afterwards.
    std::vector<std::string> EventsOfFrame(int elapsedMs) {
        dancer->events.clear();
        world.Frame(elapsedMs);
        return dancer->events;
    }

    TestWorld world;
    GraphicsAnim* strike;
    Dancer* dancer;
};

// The frames add up to 190, 200, 550 and 1000 ms. Late is due at frame 40, past the clip's 30, and
// is sent at the end, just before End.
TEST_F(ClipTest, SendsItsEventsInTimeAndThenEnd) {
    EXPECT_TRUE(dancer->PlayAnimation(0, strike, false, 1, 0));
    EXPECT_THAT(EventsOfFrame(190), IsEmpty());
    EXPECT_THAT(EventsOfFrame(10), ElementsAre("Swipe"));
    EXPECT_THAT(EventsOfFrame(350), ElementsAre("Hit"));
    EXPECT_EQ(dancer->GetRemainingAnimationTime(), 450);
    EXPECT_THAT(EventsOfFrame(450), ElementsAre("Late", "End"));
    EXPECT_EQ(dancer->GetCurrentAnimation(), nullptr);
    EXPECT_THAT(EventsOfFrame(2000), IsEmpty());
}

TEST_F(ClipTest, EndArrivesWhoeverPlaysIt) {
    world.Record("empty.anm", {{"length", 0}});
    GraphicsAnim* empty = gEngine->GetGraphicsEngine()->LoadAnimation("empty.anm");
    struct Case {
        const char* what;
        std::function<void()> play;
    };
    // The cases share one dancer and their changes add up: it is still hidden when it is taken out
    // of the world. That one comes last, because nothing puts the dancer back.
    const Case cases[] = {
        {"no clip", [&] { EXPECT_FALSE(dancer->PlayAnimation(0, nullptr, true, 1, 0)); }},
        {"no length", [&] { dancer->PlayAnimation(0, empty, false, 1, 0); }},
        {"hidden",
         [&] {
             dancer->SetVisibility(false);
             dancer->PlayAnimation(0, strike, false, 1, 0);
         }},
        {"nowhere",
         [&] {
             gEngine->GetWorld()->RemoveEntity(dancer);
             dancer->PlayAnimation(0, strike, false, 1, 0);
         }},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        test.play();
        // A clip that runs may send its other events first, so just the last one is compared. The
        // empty second frame shows that End came once.
        EXPECT_EQ(EventsOfFrame(1000).back(), "End");
        EXPECT_THAT(EventsOfFrame(1000), IsEmpty());
    }
}

TEST_F(ClipTest, AStoppedOrReplacedClipSendsNothingMore) {
    dancer->PlayAnimation(0, strike, false, 1, 0);
    dancer->StopAnimation(0);
    EXPECT_THAT(EventsOfFrame(1000), IsEmpty());

    // Playing no clip leaves an End waiting, as the test above shows. The strike replaces it, so
    // that End must not arrive.
    dancer->PlayAnimation(0, nullptr, false, 1, 0);
    dancer->PlayAnimation(0, strike, false, 1, 0);
    EXPECT_THAT(EventsOfFrame(200), ElementsAre("Swipe"));
}

// The first two frames reach 1300 ms, which is 300 ms into the second pass. The long frame leads
// to 61300 ms, again 300 ms into a pass, yet it sends the events of a single round instead of
// sixty.
TEST_F(ClipTest, ALoopEndsEachPassAndALongFrameHoldsOne) {
    dancer->PlayAnimation(0, strike, true, 1, 0);
    EXPECT_THAT(EventsOfFrame(900), ElementsAre("Swipe", "Hit"));
    EXPECT_THAT(EventsOfFrame(400), ElementsAre("Late", "End", "Swipe"));
    EXPECT_THAT(EventsOfFrame(60000), ElementsAre("Hit", "Late", "End", "Swipe"));
}

TEST_F(ClipTest, AClipStartedInAFrameRunsFromTheNextOn) {
    // The clip starts in the middle of a 500 ms frame. That frame's time does not count for it, so
    // Hit, due at 500 ms, comes with the next one.
    dancer->onUpdate = [&] { dancer->PlayAnimation(0, strike, false, 1, 0); };
    EXPECT_THAT(EventsOfFrame(500), IsEmpty());
    EXPECT_THAT(EventsOfFrame(500), ElementsAre("Swipe", "Hit"));
}

TEST_F(ClipTest, SpeedsThatMakeNoSensePlayAtNormalSpeed) {
    for (const auto& [speed, length] :
         {std::pair{2.0f, 500}, {0.0f, 1000}, {-1.0f, 1000}, {std::numeric_limits<float>::quiet_NaN(), 1000}}) {
        dancer->PlayAnimation(0, strike, false, speed, 0);
        EXPECT_EQ(dancer->GetRemainingAnimationTime(), length);
    }
    // A multiplier of zero is taken as it is, unlike a zero speed at the start, and holds the
    // clip. Since no time was used up, a multiplier of 4 then leaves 1000 / 4 = 250 ms.
    dancer->SetAnimationSpeedMultiplier(0, 0);
    EXPECT_THAT(EventsOfFrame(1000), IsEmpty());
    dancer->SetAnimationSpeedMultiplier(0, 4);
    EXPECT_EQ(dancer->GetRemainingAnimationTime(), 250);
}

TEST_F(ClipTest, TimeStandsWhileTheGameIsPaused) {
    dancer->PlayAnimation(0, nullptr, false, 1, 0);
    gEngine->SetPaused(true);
    EXPECT_THAT(EventsOfFrame(1000), IsEmpty());
    gEngine->SetPaused(false);
    EXPECT_THAT(EventsOfFrame(1), ElementsAre("End"));
}

TEST_F(ClipTest, ACallbackMayDoAnything) {
    struct Case {
        const char* what;
        std::function<void()> act;
        std::vector<std::string> eventsAfter;
    };
    const Case cases[] = {
        {"play the same clip", [&] { dancer->PlayAnimation(0, strike, false, 1, 0); }, {"Swipe"}},
        {"stop", [&] { dancer->StopAnimation(0); }, {}},
        {"change its look and throw the old one away",
         [&] { dancer->SetMeshInstance(std::make_unique<GraphicsMeshInstance>()); },
         {}},
        {"destroy its actor", [&] { ObjectManager::DestroyObject(dancer); }, {}},
    };
    // The action runs at Swipe, inside a frame long enough for the whole clip, so the rest of the
    // old clip must be dropped. The second frame then shows what the action left behind: a clip
    // that was started again reaches its own Swipe after 200 ms.
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        dancer = &world.Spawn<Dancer>("dancer");
        // The id is kept because the pointer is of no use once a case has destroyed the actor.
        const unsigned id = dancer->GetObjectId();
        dancer->PlayAnimation(0, strike, false, 1, 0);
        // Kept outside the dancer, so the list can still be read when the dancer is gone.
        std::vector<std::string> events;
        bool hasActed = false;
        dancer->onEvent = [&](const std::string& event) {
            events.push_back(event);
            if (!std::exchange(hasActed, true)) test.act();
        };
        world.Frame(1000);
        EXPECT_THAT(events, ElementsAre("Swipe"));
        events.clear();
        world.Frame(200);
        EXPECT_EQ(events, test.eventsAfter);
        ObjectManager::DestroyObject(id);
    }
}

// A gate whose leaf swings out of the way, with a ring on the leaf.
TEST_F(ClipTest, ADoorsPoseMovesItsHitBoxAndAttachPoint) {
    world.Record("gate.msh", {{"boneNames", {"Leaf"}},
                              {"boneCoords", {0, 1, 0, 0, 0, 0}},
                              {"hitBones", {"Leaf"}},
                              {"hitExtents", {2, 1, 0.1}},
                              {"attachNames", {"Ring"}},
                              {"attachBones", {"Leaf"}},
                              {"attachCoords", {1, 0, 0, 0, 0, 0}}});
    world.Record("gate", {{"Class", "Dancer"}, {"mesh", "gate.msh"}, {"scale", 2}});
    // The one key is at frame 10, the same as the event. It moves the leaf 5 along x, which the
    // scale of 2 makes 10, and turns it by 90 degrees. The ring's offset of 2 along x then points
    // along negative z, which puts it at x 110 and z 98.
    world.Record("open.anm", {{"length", 30},
                              {"callbackNames", {"Obstacle"}},
                              {"callbackFrames", {10}},
                              {"keyBones", {"Leaf"}},
                              {"keyFrames", {10}},
                              {"keyCoords", {5, 1, 0, 0, 90, 0}}});
    GraphicsAnim* open = gEngine->GetGraphicsEngine()->LoadAnimation("open.anm");
    Dancer& gate = world.Spawn<Dancer>("gate", {100, 0, 100});

    const auto leaf = [&] { return gate.GetHitBox(0).frame.origin; };
    const auto ring = [&] { return gate.GetAttachedCoords("Ring").GetRegionPosition(); };
    EXPECT_EQ(leaf(), (Vec3{100, 2, 100}));
    EXPECT_EQ(ring(), (Vec3{102, 2, 100}));
    EXPECT_EQ(gate.GetAttachedCoords("Nothing"), gate.GetCoords());

    Vec3 leafAtEvent;
    gate.onEvent = [&](const std::string& event) {
        // Read inside the callback, although the frame runs far past the clip's end, to show that
        // the pose already fits the event when it is sent.
        if (event == "Obstacle") leafAtEvent = leaf();
    };
    gate.PlayAnimation(0, open, false, 1, 0);
    world.Frame(2000);
    EXPECT_EQ(leafAtEvent, (Vec3{110, 2, 100}));
    EXPECT_EQ(leaf(), leafAtEvent) << "the last pose stays";
    EXPECT_NEAR(ring().x, 110, 0.001);
    EXPECT_NEAR(ring().z, 98, 0.001);

    Dancer& restored = world.Spawn<Dancer>("gate", {100, 0, 100});
    // Puts the actor into the final pose at once, without playing the clip, so no event may
    // follow.
    restored.PoseAtEnd(open);
    world.Frame(2000);
    EXPECT_EQ(restored.GetHitBox(0).frame.origin, leafAtEvent);
    EXPECT_THAT(restored.events, IsEmpty());
}

}  // namespace GAME
