/*
 * Checks how a character walks, turns and finds its way, and what its controller hears about it. A
 * wolf is linked to a Walker, which writes down whether a move was reached or failed; the tests
 * give orders to the movement manager, run frames and compare position, heading and reports.
 * Places are given in metres east of the middle of the region, so most moves run along one axis
 * and can be reckoned by hand.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

// Writes down how moves end.
class Walker : public ControllerBaseCharacter {
    GAME_CLASS(Walker)
public:
    // The base versions aren't called, so a report has no effect beyond the list and the test's
    // own callback.
    void EndOfPathReached() override { Note("reached"); }
    void PathFailed() override { Note("failed"); }

    std::vector<std::string> reports;
    std::function<void()> onReport;

private:
    void Note(const char* report) {
        // Stored before the callback runs, because the callback may order a move that fails in
        // turn; each failure then still leaves one entry, in order.
        reports.push_back(report);
        if (onReport) onReport();
    }
};
REGISTER_CLASS(Walker, ControllerBaseCharacter)

class CharacterMovementManagerTest : public testing::Test {
protected:
    CharacterMovementManagerTest() {
        world.Record("wolf", {{"Class", "Character"}, {"characterLife", 10}});
        world.Record("mind", {{"Class", "Walker"}});
        wolf = &world.Spawn<Character>("wolf");
        mind = &world.Make<Walker>("mind");
        // The link goes both ways: the controller gets the character as its parent, and the
        // character gets the id of its controller.
        mind->AttachParent(wolf->GetObjectId());
        wolf->SetControllerId(mind->GetObjectId());
        world.Frame();
    }

    // A wall across the way, from 10 to 30 metres east of the middle.
    void Build(float halfDepth) {
        // Half extents reach to both sides of the centre, so the wall covers 9 to 11 metres east,
        // and halfDepth metres each to north and south.
        OBBox wall{.halfExtents = {1, 2, halfDepth}};
        wall.frame.origin = TestWorld::kMiddle + Vec3{10, 0, 0};
        NavManager::Get()->AddDynamicObstacle(&world.GetRegion(), wall);
    }
    // Metres to the east.
    WorldVec3 East(float metres) const { return world.At(TestWorld::kMiddle.x + metres, TestWorld::kMiddle.z); }
    float GetEast() const { return wolf->GetCoords().GetRegionPosition().x - TestWorld::kMiddle.x; }
    CharacterMovementManager& Movement() const { return wolf->GetMovementManager(); }

    TestWorld world;
    Character* wolf;
    Walker* mind;
};

TEST_F(CharacterMovementManagerTest, WalksAndTellsItsControllerOnce) {
    EXPECT_TRUE(Movement().MoveTo(East(2), 5));
    EXPECT_TRUE(Movement().IsMoving());
    EXPECT_EQ(Movement().GetMovementTarget(), East(2));
    // Ten frames at 5 metres a second cover 1 metre, so a frame lasts 20 ms. At the doubled speed
    // the second metre takes only five of the next ten frames, and the rest must not carry the
    // wolf past its goal.
    world.Frames(10);
    EXPECT_NEAR(GetEast(), 1, 0.01);
    Movement().SetSpeed(10);
    world.Frames(10);
    EXPECT_NEAR(GetEast(), 2, 0.01);
    EXPECT_FALSE(Movement().IsMoving());
    EXPECT_EQ(Movement().GetMovementTarget(), WorldVec3());
    // More frames after the arrival, to catch a second report.
    world.Frames(10);
    EXPECT_THAT(mind->reports, ElementsAre("reached"));
}

TEST_F(CharacterMovementManagerTest, AMoveThatWasStoppedOrReplacedIsNotReported) {
    Movement().MoveTo(East(2), 5);
    world.Frame();
    // The first order gives one step of 0.1 metres to the east and this one the same step back,
    // which is why the wolf ends where it began.
    Movement().MoveTo(East(-2), 5);
    world.Frame();
    Movement().Stop();
    world.Frames(60);
    EXPECT_THAT(mind->reports, IsEmpty());
    EXPECT_NEAR(GetEast(), 0, 0.01);
}

TEST_F(CharacterMovementManagerTest, AnImpossibleMoveFailsAtTheNextUpdate) {
    const WorldVec3 nowhere;
    EXPECT_FALSE(Movement().MoveTo(nowhere, 5));
    // The refusal is known at once from the return value, but the report waits for the update, so
    // a controller isn't called back from inside its own order.
    EXPECT_THAT(mind->reports, IsEmpty());
    world.Frame();
    EXPECT_THAT(mind->reports, ElementsAre("failed"));

    // A controller that insists is told at once again, but the frame goes on.
    mind->reports.clear();
    // Set only now, so that the first failure above stays a single one. From here on each report
    // orders another impossible move.
    mind->onReport = [&] { Movement().MoveTo(nowhere, 5); };
    Movement().MoveTo(nowhere, 5);
    world.Frame();
    // A single update goes through eight such rounds and then gives up. Without a limit this frame
    // would never end.
    EXPECT_EQ(mind->reports.size(), 8u);
}

TEST_F(CharacterMovementManagerTest, WhoIsDisabledStaysWhereItIs) {
    Movement().MoveTo(East(2), 5);
    // Disabling comes after the order and before any frame, so it must also halt a move already
    // under way, and not only refuse new ones.
    Movement().DisableMovement();
    world.Frames(10);
    EXPECT_FALSE(Movement().MoveTo(East(2), 5));
    world.Frames(10);
    // Compared exactly, since not even a first step may have been made.
    EXPECT_EQ(GetEast(), 0);
    EXPECT_FALSE(Movement().IsRegistered());
}

TEST_F(CharacterMovementManagerTest, FindsWaysWithinLimits) {
    Build(10);
    // The wall reaches 10 metres to either side, so the way to 20 metres east is about 29 metres
    // long, well over 1.1 times the straight 20. A ratio of 0 and a limit of -1 switch those
    // checks off. A target inside the wall can only be approached to about a metre, which a
    // tolerance of 5 accepts and a limit of 0.5 refuses.
    const struct {
        const char* what;
        WorldVec3 target;
        float tolerance, maxRatio, limit;
        PathResult result;
    } kCases[] = {
        {"around the wall", East(20), 0, 0, -1, PathResult::Found},
        {"a way as short as the crow flies", East(20), 0, 1.1f, -1, PathResult::TooLong},
        {"a free way", East(-20), 0, 1.1f, 0, PathResult::Found},
        {"into the wall, and near is enough", East(10), 5, 0, -1, PathResult::Found},
        {"into the wall itself", East(10), 5, 0, 0.5f, PathResult::EndsTooFar},
        {"nowhere", WorldVec3(), 0, 0, -1, PathResult::OffMesh},
    };
    for (const auto& [what, target, tolerance, maxRatio, limit, result] : kCases) {
        EXPECT_EQ(Movement().FindPath(target, tolerance, 0, maxRatio, limit, nullptr, nullptr), result) << what;
    }

    WorldVec3 end;
    float length = 0;
    // The third argument is the distance to keep from the target: 20 - 5 gives both the end at 15
    // metres west and the length of 15.
    EXPECT_EQ(Movement().FindPath(East(-20), 0, 5, 0, -1, &end, &length), PathResult::Found);
    EXPECT_NEAR(World::GetDistance(end, East(-15)), 0, 0.01) << "stops before the target";
    EXPECT_NEAR(length, 15, 0.01);
}

TEST_F(CharacterMovementManagerTest, NamesPointsOnTheWay) {
    Build(10);
    EXPECT_NEAR(World::GetDistance(Movement().GetPointAwayFromGoal(East(-20), 3), East(-17)), 0, 0.01);
    EXPECT_EQ(Movement().GetPointAwayFromGoal(East(10), 0), East(10)) << "the goal itself, wherever it lies";
    // The near face of the wall stands at 9 metres, and the tolerance of one metre lets the way
    // end a little before it.
    const WorldVec3 straight = Movement().GetStraightMoveToPoint(East(20));
    EXPECT_NEAR(World::GetDistance(straight, East(9)), 0, 1) << "up to the wall";
    EXPECT_EQ(Movement().GetStraightMoveToPoint(WorldVec3()).GetRegion(), nullptr);
}

TEST_F(CharacterMovementManagerTest, TurnsRoundWhileItSetsOut) {
    world.Record("bear", {{"Class", "Character"}, {"minRotationSpeed", 20}, {"maxRotationSpeed", 40}});
    // The wolf has the default turning speeds and the bear slow ones, and both must set out in the
    // same way.
    for (Character* walker : {wolf, &world.Spawn<Character>("bear", TestWorld::kMiddle + Vec3{5, 0, 0})}) {
        ASSERT_EQ(walker->GetCoords().GetForward(), (Vec3{0, 0, 1}));
        WorldVec3 goal = walker->GetCoords();
        goal.Translate({0, 0, -10});
        ASSERT_TRUE(walker->GetMovementManager().MoveTo(goal, 5));
        world.Frame();
        // One frame of 20 ms at 5 metres a second takes 0.1 off the 10 metres, although the
        // character still faces the other way.
        EXPECT_NEAR(World::GetDistance(walker->GetCoords(), goal), 9.9, 0.01) << "it loses no time";
        EXPECT_GT(walker->GetCoords().GetForward().z, 0.9f);
        // These frames last half a second, in which the bear's 40 degrees a second would turn it
        // by no more than 20. So a walking character comes about faster than its record says.
        world.Frames(25);
        EXPECT_LT(walker->GetCoords().GetForward().z, -0.99f);
    }
}

// From north to east, at speeds that grow from 90 to 180 degrees a second with what is left to turn.
TEST_F(CharacterMovementManagerTest, TurnsAsFastAsItsRecordAllows) {
    // Zero is north, 90 is east and -90 is west.
    const auto getDegrees = [](const Character& character) {
        const Vec3& forward = character.GetCoords().GetForward();
        return std::atan2(forward.x, forward.z) * 180 / std::numbers::pi_v<float>;
    };
    world.Record("bear", {{"Class", "Character"}, {"minRotationSpeed", 90}, {"maxRotationSpeed", 180}});
    Character& bear = world.Spawn<Character>("bear", TestWorld::kMiddle + Vec3{5, 0, 0});
    // A quarter turn is half of the greatest possible 180 degrees, so the speed lies halfway, at
    // 135 degrees a second. That makes 13.5 degrees in 100 ms.
    bear.RotateTowards(100, {1, 0, 0}, bear.GetCoords());
    EXPECT_NEAR(getDegrees(bear), 13.5, 0.1);
    bear.SetRotationSpeedMultiplier(0.5f);
    // From 13.5 to 180 degrees 166.5 are left, which gives 90 + 90 * 166.5 / 180 = 173 degrees a
    // second. The multiplier halves this, so 100 ms add about 8.7.
    bear.RotateTowards(100, {0, 0, -1}, bear.GetCoords());
    EXPECT_NEAR(getDegrees(bear), 13.5 + 8.7, 0.1);
    bear.RotateTowards(5000, {1, 5, 0}, bear.GetCoords());
    EXPECT_NEAR(getDegrees(bear), 90, 0.1) << "no farther than it wants, and upright";

    bear.SetCurrentAttackTarget(wolf->GetObjectId(), {}, 0);
    world.Frames(10);
    EXPECT_NEAR(getDegrees(bear), 90, 0.1) << "it wasn't told to follow its target";
    bear.SetRotateTowardsTarget(true);
    // The wolf stands to the west, half a turn away. With the multiplier still at one half, the
    // bear turns at 45 to 90 degrees a second and needs about 2.8 of these 4 seconds.
    world.Frames(200);
    EXPECT_NEAR(getDegrees(bear), -90, 0.1);
}

}  // namespace GAME
