/*
 * Runs crowd movement frame by frame in a test world and checks where actors end up and which path
 * ends they are told of. A test spawns actors as crowd agents, finds a path for them, hands it to
 * the navigation manager and lets frames pass; results come back through the actor's callbacks.
 * The ends gather in one string, so a missing, doubled or misordered report shows in a single
 * comparison. Hooks in the callbacks let a test change orders, obstacles or actors in the middle
 * of an update. A default frame lasts 0.02 s, so a step at 5 m/s is 0.1 m.
 */
#include <gtest/gtest.h>

#include <functional>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {

// Notes how its ways end, and does then what a test asks for.
class Pilgrim : public Actor {
    GAME_CLASS(Pilgrim)

public:
    bool OccludesPathing() const override { return false; }
    // With false the actor holds its ground when bodies overlap, and the tests then expect the
    // other one to do all the moving.
    bool CrowdAgentDepenetrate(CROWD::CrowdAgentState, int, CROWD::CrowdAgentState, int) override { return givesWay; }
    void CrowdAgentMoved(const Vec3&, const Vec3&) override {
        if (onMoved) onMoved();
    }
    void CrowdAgentPathEnded(bool reached) override {
        // Appended before the hook runs, so the record is complete even if the hook gives a new
        // order or destroys actors. The trailing space keeps successive ends apart.
        ends += reached ? "reached " : "failed ";
        if (onEnd) onEnd();
    }

    bool givesWay = true;
    std::string ends;
    std::function<void()> onMoved, onEnd;
};
REGISTER_CLASS(Pilgrim, Actor)

namespace {

struct Walkers : testing::Test {
    // Two of these bodies touch when their centres are 1 m apart. The bounds of 0.95 and 0.98
    // below are that metre less a small tolerance.
    Walkers() { world.Record("pilgrim", {{"Class", "Pilgrim"}, {"actorRadius", 0.5}, {"actorHeight", 2}}); }

    Pilgrim& Spawn(float x, float z) {
        Pilgrim& walker = world.Spawn<Pilgrim>("pilgrim", {x, 0, z});
        // Spawning alone does not make an actor a crowd agent; it has to be added here before it
        // can be given a way.
        ways.AddObject(&walker);
        return walker;
    }
    bool Send(Pilgrim& walker, const WorldVec3& to, float speed = 5) {
        Path path;
        // The way starts from where the walker stands now. If none is found, MoveObject is not
        // called and false comes back, so an order given earlier is not touched.
        return ways.FindPath({walker.GetCoords(), to}, path) && ways.MoveObject(&walker, path, speed);
    }
    unsigned Block(float x, float z, float halfX, float halfZ) {
        // Centred at height 1 with a half height of 1, the box stands on the ground at 0 and
        // reaches up to 2. The other two sizes are half extents as well.
        return ways.AddDynamicObstacle(&world.GetRegion(), {{.origin = {x, 1, z}}, {halfX, 1, halfZ}});
    }

    // Members are initialised in this order, so the world is up before the manager is fetched.
    TestWorld world;
    NavManager& ways = *NavManager::Get();
};

TEST_F(Walkers, AWalkerGoesThroughTheGapToTheNextRegionAndArrivesInTime) {
    RegionInfo info{.id = 2, .name = "east", .offset = {1024, 0, 0}, .size = {100, 64, 100}, .ground = 2};
    // The walls fill x from 0.5 to 1.5 and z from 0 to 40 and from 44 to 100. The region begins at
    // x 1024, so the way from 994 to its x 20 is 50 m, straight through the middle of the gap at z
    // 42.
    info.walls = {{{.origin = {1, 4, 20}}, {0.5f, 2, 20}},
                  {{.origin = {1, 4, 72}}, {0.5f, 2, 28}}};  // a gap from 40 to 44
    Region* east = gEngine->GetWorld()->AddRegion(info);
    gEngine->GetWorld()->LoadLevel(east);

    Pilgrim& walker = Spawn(994, 42);
    ASSERT_TRUE(Send(walker, {east, {20, 2, 42}}));
    EXPECT_EQ(walker.ends, "");
    // Ten seconds are 500 frames, so after 499 the walker must still be one step short and at full
    // speed. The two frames after that leave one to spare for rounding.
    world.Frames(499);  // 50 m at 5 m/s
    EXPECT_EQ(walker.ends, "");
    EXPECT_EQ(walker.GetMotion(), (Vec3{5, 0, 0}));
    EXPECT_EQ(walker.GetCoords().GetForward(), (Vec3{1, 0, 0}));
    world.Frames(2);
    EXPECT_EQ(walker.ends, "reached ");
    EXPECT_EQ(walker.GetCoords().GetRegion(), east);
    EXPECT_EQ(walker.GetCoords().GetRegionPosition(), (Vec3{20, 2, 42}));
    EXPECT_EQ(walker.GetMotion(), Vec3());

    // Back from a place behind the wall: never through it.
    ASSERT_TRUE(Send(walker, world.At(1000, 10)));
    // Runs until a second end is added to the string. The position is taken relative to the east
    // region even while the walker is in the other one, so the wall can be tested in its own
    // coordinates.
    while (walker.ends == "reached ") {
        world.Frame();
        const Vec3 position = east->GetRelativePosition(walker.GetCoords());
        if (position.x > 0.5f && position.x < 1.5f) EXPECT_TRUE(position.z > 40 && position.z < 44) << position.z;
    }
    EXPECT_EQ(walker.GetCoords().GetRegionPosition(), (Vec3{1000, 0, 10}));
}

TEST_F(Walkers, WhenTheWayCloses) {
    Pilgrim& walker = Spawn(500, 500);
    ASSERT_TRUE(Send(walker, world.At(500, 530)));
    world.Frames(50);
    // After 50 frames the walker is at z 505, 10 m before this wall, which spans x 496 to 504. The
    // order must survive and bend around it.
    Block(500, 515, 4, 0.5f);  // leads around
    world.Frames(400);
    EXPECT_EQ(walker.ends, "reached ");
    EXPECT_EQ(walker.GetCoords().GetRegionPosition(), (Vec3{500, 0, 530}));

    ASSERT_TRUE(Send(walker, world.At(500, 560)));
    world.Frame();
    // Four walls close a ring around the goal; their half length of 5.5 lets them overlap at the
    // corners, 5 m out. With no way left the next frame must report the failure, and the ten
    // frames after it must not repeat it.
    for (const float side : {-5.0f, 5.0f}) {
        Block(500 + side, 560, 0.5f, 5.5f);
        Block(500, 560 + side, 5.5f, 0.5f);
    }
    world.Frame();
    EXPECT_EQ(walker.ends, "reached failed ");
    world.Frames(10);
    EXPECT_EQ(walker.ends, "reached failed ");
}

TEST_F(Walkers, ALongDetourIsNoReasonToGiveUp) {
    Pilgrim& walker = Spawn(500, 500);
    Send(walker, world.At(500, 520));
    world.Frames(100);
    // The walker has 10 m left when a wall 24 m long appears 2 m ahead. The way around its end is
    // more than twice what was left, and must still be taken.
    Block(500, 512, 12, 0.5f);
    world.Frames(400);
    EXPECT_EQ(walker.ends, "reached ");
    EXPECT_EQ(walker.GetCoords().GetRegionPosition(), (Vec3{500, 0, 520}));
}

TEST_F(Walkers, NobodyWalksThroughAWallAfterBeingPutBehindItOrAfterACallbackHasRaisedIt) {
    // Expects a walker with no end recorded yet, since the loop stops at the first one. Checking
    // the mesh in each frame catches a walker that cuts through a wall between two valid places.
    const auto expectWalkAround = [&](Pilgrim& walker) {
        for (int frame = 0; frame < 1000 && walker.ends.empty(); ++frame) {
            world.Frame();
            ASSERT_TRUE(ways.IsPointOnPathMesh(walker.GetCoords()));
        }
        EXPECT_EQ(walker.ends, "reached ");
    };
    Pilgrim& displaced = Spawn(500, 500);
    Block(510, 505, 10, 0.5f);
    Send(displaced, world.At(510, 500));
    world.Frames(5);
    // Puts the walker on the far side of the wall at z 505 while its old path still leads along z
    // 500. Going straight back to the goal at (510, 500) would cross the wall.
    displaced.SetCoords(WorldCoords(world.At(510, 510)));
    expectWalkAround(displaced);

    Pilgrim &early = Spawn(600, 500), &late = Spawn(650, 500);
    Send(early, world.At(600, 510));
    // A way to its own place ends in the next frame, so the hook raises the wall across the other
    // walker's path during an update, not between two.
    Send(late, late.GetCoords());
    late.onEnd = [&] { Block(600, 505, 5, 0.5f); };
    expectWalkAround(early);
}

TEST_F(Walkers, WhoIsPutIntoAnotherMakesRoomOnceHeIsLetGo) {
    Pilgrim &host = Spawn(500, 500), &guest = Spawn(520, 500);
    world.Frames(5);
    // The guest is set down anew before each frame, sinking from 1 m to the ground almost on top
    // of the host. While it is held like this the crowd must not shift it at all; only afterwards
    // may the two part.
    for (float height = 1; height > 0; height -= 0.1f) {
        const WorldVec3 inTheAir(&world.GetRegion(), {500.1f, height, 500});
        guest.SetCoords(WorldCoords(inTheAir));
        world.Frame();
        EXPECT_EQ(guest.GetCoords(), inTheAir);
    }
    world.Frames(30);
    EXPECT_GT(World::GetDistance(host.GetCoords(), guest.GetCoords()), 0.95f);
}

TEST_F(Walkers, AnOrderThatIsStoppedOrReplacedReportsNothing) {
    Pilgrim& walker = Spawn(500, 500);
    Send(walker, world.At(501, 500));
    Send(walker, world.At(500, 501));
    world.Frames(100);
    EXPECT_EQ(walker.ends, "reached ");
    EXPECT_EQ(walker.GetCoords().GetRegionPosition(), (Vec3{500, 0, 501}));

    Send(walker, world.At(500, 510));
    world.Frame();
    // Speed 0 halts the walker without ending its order, so nothing is reported. StopObject then
    // drops the order, and that is why restoring the speed does not set it going again.
    ways.SetObjectSpeed(&walker, 0);
    const WorldCoords place = walker.GetCoords();
    world.Frames(200);
    EXPECT_EQ(walker.GetCoords(), place);
    ways.StopObject(&walker);
    ways.SetObjectSpeed(&walker, 5);
    world.Frames(200);
    EXPECT_EQ(walker.GetCoords(), place);
    EXPECT_EQ(walker.ends, "reached ");

    // To where it stands: reported by the next frame, not by the call. The answer may be a new order.
    walker.onEnd = [&] {
        walker.onEnd = nullptr;
        EXPECT_TRUE(Send(walker, world.At(505, 501)));
    };
    ASSERT_TRUE(Send(walker, walker.GetCoords()));
    EXPECT_EQ(walker.ends, "reached ");
    world.Frames(100);
    EXPECT_EQ(walker.ends, "reached reached reached ");

    // Sent elsewhere in the very step in which it arrives.
    walker.onMoved = [&] {
        // Replaces the order at the moment the goal at x 510 is reached. The arrival there must
        // then go unreported, so only the way back to 505 adds an end.
        if (walker.GetCoords().GetRegionPosition().x >= 510) Send(walker, world.At(505, 501));
    };
    Send(walker, world.At(510, 501));
    world.Frames(200);
    EXPECT_EQ(walker.ends, "reached reached reached reached ");
    EXPECT_EQ(walker.GetCoords().GetRegionPosition().x, 505);
}

TEST_F(Walkers, EndsMayDestroyAnybody) {
    Pilgrim &first = Spawn(500, 500), &second = Spawn(500, 510), &third = Spawn(500, 520);
    // Taken beforehand, because the references must not be used once their actors are destroyed.
    const unsigned ids[] = {first.GetObjectId(), second.GetObjectId(), third.GetObjectId()};
    first.onEnd = [&] {
        ObjectManager::DestroyObject(&second);
        ObjectManager::DestroyObject(&first);
        // Adds fifty agents from inside a callback, so the crowd grows in the same update in which
        // it loses members.
        for (int i = 0; i < 50; ++i) Spawn(550, 500 + i);
    };
    third.onMoved = [&] { ObjectManager::DestroyObject(&third); };
    for (Pilgrim* walker : {&first, &second, &third})
        Send(*walker, world.At(501, walker->GetCoords().GetRegionPosition().z));
    world.Frames(50);
    for (const unsigned id : ids) EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
}

TEST_F(Walkers, TwoWhoMeetPassEachOther) {
    Pilgrim &east = Spawn(500, 500), &west = Spawn(520, 500);
    Send(east, world.At(520, 500));
    Send(west, world.At(500, 500));
    world.Frames(300);
    EXPECT_EQ(east.ends, "reached ");
    EXPECT_EQ(west.ends, "reached ");
}

TEST_F(Walkers, NobodyIsFasterInCompany) {
    std::vector<Pilgrim*> party;
    for (const float z : {500.0f, 502.0f, 504.0f}) party.push_back(&Spawn(500, z));
    for (Pilgrim* walker : party) Send(*walker, world.At(560, 502));
    // The bound of 550.5 is ten seconds at 5 m/s, 50 m, and half a metre of tolerance. Being
    // pushed by neighbours must not add to a walker's own pace.
    world.Frames(100, 100);
    for (const Pilgrim* walker : party) EXPECT_LT(walker->GetCoords().GetRegionPosition().x, 550.5f);
}

TEST_F(Walkers, WhoRunTheSameWayPartWithoutHopping) {
    // At 0.6 m apart the bodies overlap by 0.4 m from the start. That has to be worked off over
    // many steps, not in one jump.
    Pilgrim &left = Spawn(500, 500), &right = Spawn(500, 500.6f);
    Send(left, world.At(530, 500));
    Send(right, world.At(530, 500.6f));
    world.Frame();
    for (int frame = 0; frame < 50; ++frame) {
        const WorldVec3 place = right.GetCoords();
        world.Frame();
        ASSERT_LT(World::GetDistance(right.GetCoords(), place), 0.12f) << frame;  // at 5 m/s, a step is 0.1 m long
    }
    EXPECT_GT(World::GetDistance(left.GetCoords(), right.GetCoords()), 0.95f);
}

TEST_F(Walkers, ACrowdThatStandsInItselfParts) {
    std::vector<Pilgrim*> crowd;
    // All ten share one point, so there is no direction between any two of them along which to
    // part; the crowd has to find one.
    for (int i = 0; i < 10; ++i) crowd.push_back(&Spawn(500, 500));
    world.Frames(200);
    for (const Pilgrim* a : crowd)
        for (const Pilgrim* b : crowd)
            if (a != b) EXPECT_GT(World::GetDistance(a->GetCoords(), b->GetCoords()), 0.95f);
}

TEST_F(Walkers, WhoGivesNoWayIsWalkedAroundAndEndsTheWayToHisPlace) {
    Pilgrim &rock = Spawn(510, 500), &walker = Spawn(500, 500);
    rock.givesWay = false;
    Send(walker, world.At(520, 500));
    world.Frames(300);
    EXPECT_EQ(walker.ends, "reached ");
    Send(walker, rock.GetCoords());
    world.Frames(300);
    EXPECT_EQ(walker.ends, "reached reached ");
    // The goal is the rock's own centre, which cannot be reached. The way counts as reached when
    // the bodies touch, 1 m away.
    EXPECT_NEAR(World::GetDistance(walker.GetCoords(), rock.GetCoords()), 1, 0.15f);
    EXPECT_EQ(rock.GetCoords().GetRegionPosition(), (Vec3{510, 0, 500}));
}

TEST_F(Walkers, WhoIsInvisibleIsInNobodysWay) {
    Pilgrim &ghost = Spawn(505, 500), &walker = Spawn(500, 500);
    ghost.givesWay = false;
    ghost.SetVisibility(false);
    Send(walker, world.At(510, 500));
    walker.onMoved = [&] { EXPECT_EQ(walker.GetCoords().GetRegionPosition().z, 500); };
    world.Frames(110);
    EXPECT_EQ(walker.ends, "reached ");
}

TEST_F(Walkers, WhoeverStandsWhereSomebodyAppearsMakesRoom) {
    Pilgrim &ghost = Spawn(505, 500), &walker = Spawn(500, 500);
    ghost.givesWay = false;
    ghost.SetVisibility(false);
    Send(walker, world.At(505, 500));
    world.Frames(150);
    EXPECT_EQ(World::GetDistance(ghost.GetCoords(), walker.GetCoords()), 0);
    ghost.SetVisibility(true);
    world.Frames(100);
    EXPECT_GE(World::GetDistance(ghost.GetCoords(), walker.GetCoords()), 0.98f);
}

TEST_F(Walkers, WhoseGoalIsTakenStopsBesideItAtOnce) {
    Spawn(505, 500).givesWay = false;
    // Each goal lies less than 1 m from the one who stands at 505, so nobody can stand on it. The
    // comer must end there without circling or pushing on.
    for (const float beyond : {0.0f, 0.4f, 0.8f}) {
        Pilgrim& comer = Spawn(500, 500);
        Send(comer, world.At(505 + beyond, 500));
        world.Frames(80);  // the way takes a second
        EXPECT_EQ(comer.ends, "reached ") << beyond;
        // Clears the spot, so that the next comer meets only the one who stands.
        ways.RemoveObject(&comer);
    }
}

TEST_F(Walkers, WhoHasFoundHisPlaceTakenGoesOnWhenItIsElsewhere) {
    Pilgrim &first = Spawn(510, 500), &follower = Spawn(509.5f, 500);
    first.givesWay = false;
    for (Pilgrim* walker : {&first, &follower}) Send(*walker, first.GetCoords());
    const WorldVec3 next = world.At(500, 510);
    follower.onEnd = [&] {
        Path path;
        // RedirectObject takes a new path but no speed, and is called from within the report of
        // the end.
        EXPECT_TRUE(ways.FindPath({follower.GetCoords(), next}, path) && ways.RedirectObject(&follower, path));
        follower.onEnd = nullptr;
    };
    world.Frames(500);
    EXPECT_EQ(follower.ends, "reached reached ");
    EXPECT_LT(World::GetDistance(follower.GetCoords(), next), 0.1f);
}

TEST_F(Walkers, PeopleWhoStandTogetherAreWalkedAround) {
    // The two are 1.09 m apart, which leaves 0.09 m between their bodies. A walker 1 m wide has to
    // go around the pair and must not get stuck trying the middle.
    for (const Vec3& stander : {Vec3{499.04f, 0, 500.31f}, {499.58f, 0, 499.36f}})
        Spawn(stander.x, stander.z).givesWay = false;
    Pilgrim& walker = Spawn(495, 501);
    Send(walker, world.At(505, 499.2f));
    world.Frames(150);  // the straight way takes 102
    EXPECT_EQ(walker.ends, "reached ");
}

TEST_F(Walkers, WhoStandsBesideAnObstacleIsWalkedAroundOnTheOpenSide) {
    const struct {
        float obstacleX, obstacleZ, halfX, halfZ, standerX, standerZ, from, to;
    } cases[] = {
        {0, 0, 0.5f, 0.5f, -0.8f, -1.1f, -0.5f, -0.5f},
        {1.47f, -0.52f, 0.5f, 0.44f, 0.75f, 0.79f, 0.01f, 0.09f},
        {-0.28f, 0.48f, 0.38f, 0.31f, -1, -0.58f, 0.69f, -0.46f},
        {0.08f, 1.16f, 0.3f, 0.41f, -0.29f, -0.3f, 0.87f, -0.23f},
    };
    float x = 400;
    for (const auto& scene : cases) {
        // Scenes lie 20 m apart and each walker keeps to about 4 m either side, so they do not
        // disturb one another.
        x += 20;
        Block(x + scene.obstacleX, 500 + scene.obstacleZ, scene.halfX, scene.halfZ);
        Spawn(x + scene.standerX, 500 + scene.standerZ);
        Pilgrim& walker = Spawn(x - 4, 500 + scene.from);
        Send(walker, world.At(x + 4, 500 + scene.to));
        world.Frames(200);  // the straight way takes 80
        EXPECT_EQ(walker.ends, "reached ") << x;
    }
}

}  // namespace
}  // namespace GAME
