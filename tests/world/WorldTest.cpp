/*
 * Checks how a world takes in, updates, finds and gives up its entities, whose places are relative
 * to regions with or without a loaded level. The probe actor writes the calls it receives into one
 * string, so a test compares a whole order of events at once, and its hooks let a test act from
 * inside an update or a destruction. The fixture lays three regions side by side along x; most
 * tests spawn probes in the first, move them or query around them, and run whole frames. Expected
 * values are worked out by hand or by a plain scan.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/network/ActorConfigCommand.h"
#include "engine/world/Actor.h"
#include "engine/world/Level.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {

// Notes what happens to it, and does in its update what a test asks for.
class Scout : public Actor {
    GAME_CLASS(Scout)

public:
    void OnAddToWorld() override { notes += "world "; }
    void OnAddToLevel(Level* level) override { notes += "level" + std::to_string(level->GetRegion()->GetId()) + " "; }
    void OnMoveInLevel(Level*) override { notes += "move "; }
    void OnRemoveFromLevel(Level*) override { notes += "leave "; }
    void OnDestroy() override {
        notes += "destroy ";
        if (onDestroy) onDestroy();
        Actor::OnDestroy();
    }
    void InitialUpdate() override {
        EXPECT_TRUE(NeedsInitialUpdate());
        notes += "first ";
    }
    // The hook comes last: a test may destroy this very scout in it, and no statement here follows
    // it.
    void UpdateSelf(int elapsedMs) override {
        Actor::UpdateSelf(elapsedMs);
        if (onUpdate) onUpdate();
    }

    std::string notes;
    std::function<void()> onUpdate, onDestroy;
};
REGISTER_CLASS(Scout, Actor)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Worlds : testing::Test {
    Worlds() {
        // Many numbers below rest on these sizes. A scout reaches 0.5 to each side, so one at x =
        // 50 is met from x = 40 after 9.5.
        world.Record("scout", {{"Class", "Scout"}, {"actorRadius", 0.5}, {"actorHeight", 2}});
        // A second region at the eastern border of the first, and one without a level behind it.
        const Region& first = world.GetRegion();
        const IntVec3 offset = first.GetOffsetFromWorld();
        const int width = static_cast<int>(first.GetInfo().size.x);
        // Positions count from the region's own offset, so x = width + 2 at home is x = 2 in east.
        // East's ground is at 3 and home's at 0, which shows whether a move went to the floor.
        east = places.AddRegion(
            {.id = 20, .name = "east", .offset = {offset.x + width, 0, offset.z}, .size = {100, 50, 100}, .ground = 3});
        places.LoadLevel(east);
        farEast = places.AddRegion(
            {.id = 21, .name = "far east", .offset = {offset.x + width + 100, 0, offset.z}, .size = {100, 50, 100}});
    }

    Scout& Spawn(float x, float z) { return world.Spawn<Scout>("scout", {x, 0, z}); }
    std::vector<Entity*> FindInSphere(Region* region, const Vec3& centre, float radius) const {
        std::vector<Entity*> found;
        places.GetEntitiesInSphere(found, region, {centre, radius});
        return found;
    }

    TestWorld world;
    World& places = *gEngine->GetWorld();
    Region* home = &world.GetRegion();
    Region *east = nullptr, *farEast = nullptr;
};

TEST_F(Worlds, AnEntityComesMovesAndGoes) {
    Scout& scout = world.Make<Scout>("scout");
    EXPECT_FALSE(scout.IsInWorld());
    // A place without a region and one with a NaN are refused before any callback, so the same
    // scout can still be added below.
    EXPECT_FALSE(places.AddEntity(&scout, WorldVec3(), true));
    EXPECT_FALSE(places.AddEntity(&scout, WorldVec3(home, {std::nanf(""), 0, 0}), true));
    EXPECT_EQ(scout.notes, "") << "without a place it is untouched";

    ASSERT_TRUE(places.AddEntity(&scout, world.At(10, 10), true));
    EXPECT_TRUE(scout.NeedsInitialUpdate());
    const std::string homeLevel = "level" + std::to_string(home->GetId()) + " ";
    EXPECT_EQ(scout.notes, "world " + homeLevel);
    world.Frames(2);
    EXPECT_EQ(scout.GetNumUpdates(), 2u);
    EXPECT_FALSE(scout.NeedsInitialUpdate());

    scout.notes.clear();
    scout.SetCoords(WorldCoords(world.At(11, 10)));
    scout.SetCoords(WorldCoords());  // nobody gets lost
    EXPECT_EQ(scout.GetCoords().GetRegionPosition(), (Vec3{11, 0, 10}));
    // Crossing into another level gives leave, level and move, in this order, while a step within
    // one level gives move alone. The call without a region adds no word.
    scout.SetCoords(WorldCoords(WorldVec3(east, {1, 3, 10})));
    EXPECT_EQ(scout.notes, "move leave level20 move ");
    EXPECT_THAT(FindInSphere(east, {1, 3, 10}, 1), ElementsAre(&scout));

    scout.notes.clear();
    places.RemoveEntity(&scout);
    // The second removal does nothing, so the notes hold a single leave for both. Adding the scout
    // again makes it due for a first update once more.
    places.RemoveEntity(&scout);
    EXPECT_THAT(FindInSphere(east, {1, 3, 10}, 1), IsEmpty());
    places.AddEntity(&scout, world.At(10, 10), true);
    world.Frame();
    ObjectManager::DestroyObject(&scout);
    EXPECT_EQ(scout.notes, "leave world " + homeLevel + "first destroy leave ");
}

TEST_F(Worlds, AnEntityWaitsForItsLevel) {
    Scout& scout = Spawn(10, 10);
    scout.SetCoords(WorldCoords(WorldVec3(farEast, {50, 0, 50})));
    scout.notes.clear();
    world.Frames(3);
    EXPECT_EQ(scout.GetNumUpdates(), 0u);
    // A region without a level gives the scout no turns. The forced registration does, and the
    // first update comes with it, before the scout has entered any level there.
    gEngine->RegisterForForcedUpdates(scout.GetObjectId());
    world.Frame();
    EXPECT_EQ(scout.GetNumUpdates(), 1u);
    EXPECT_EQ(scout.notes, "first ");
    // Loading hands the waiting scout to the level at once, without a frame.
    places.LoadLevel(farEast);
    EXPECT_EQ(scout.notes, "first level21 ");
    world.Frame();
    EXPECT_EQ(scout.GetNumUpdates(), 2u) << "once a frame, also when it is registered";
}

TEST_F(Worlds, PlacesReachAcrossRegions) {
    const float width = home->GetInfo().size.x;
    WorldVec3 place = world.At(width - 1, 50);
    // width - 1 + 3 passes the border by 2, hence x = 2 in east, and the floor there lifts the
    // place from 0 to 3. The difference is {3, 3, 0}, of length sqrt(9 + 9).
    place.Translate({3, 0, 0}, true);
    EXPECT_EQ(place, WorldVec3(east, {2, 3, 50})) << "on the other region's floor";
    EXPECT_EQ(place - world.At(width - 1, 50), (Vec3{3, 3, 0}));
    EXPECT_FLOAT_EQ(World::GetDistance(world.At(width - 1, 50), place), std::sqrt(18.0f));
    EXPECT_TRUE(std::isinf(World::GetDistance(place, WorldVec3())));

    // z would be 50 - 60 = -10, where no region lies. TranslateToFloor reports this and keeps the
    // old place; plain Translate loses the region.
    EXPECT_FALSE(place.TranslateToFloor({0, 0, -60})) << "there is nothing in the north";
    EXPECT_EQ(place, WorldVec3(east, {2, 3, 50}));
    place.Translate({0, 0, -60});
    EXPECT_EQ(place.GetRegion(), nullptr);

    const WorldCoords here(world.At(10, 10));
    WorldCoords there(world.At(10, 20));
    there.LookAtNoLean(there, WorldVec3(home, {14, 7, 20}), {0, 1, 0});
    EXPECT_EQ(there.GetForward(), (Vec3{1, 0, 0}));
    EXPECT_EQ(WorldCoords::Lerp(here, there, 0), here);
    EXPECT_EQ(WorldCoords::Lerp(here, there, 1), there);
    EXPECT_EQ(WorldCoords::Lerp(here, there, 0.5f).GetRegionPosition(), (Vec3{10, 0, 15}));
    // A quarter turn about y takes z to x and x to -z: the offset {0, 0, 10} from here becomes
    // {10, 0, 0}, and the view along x turns to -z.
    there.RotateAroundPoint(here, {0, 1, 0}, std::numbers::pi_v<float> / 2);
    EXPECT_NEAR(there.GetRegionPosition().x, 20, 1e-4f);
    EXPECT_NEAR(there.GetForward().z, -1, 1e-4f);
}

// Whichever region has the lower number, and also where the ground lies a little below the bottom of its region.
TEST_F(Worlds, WhoCrossesToAHouseStaysOnItsGroundFloor) {
    unsigned id = 50;
    // Three regions are stacked beside the street, with bottoms at -10, 0 and 10. A floor at 0
    // lies on the border of the lower two, and one at -0.2 even within the height of the lowest,
    // which also has a lower id than the ground floor. The second set is moved by 1000 along z to
    // keep clear of the first.
    for (const float ground : {0.0f, -0.2f}) {
        const auto add = [&](int x, int y) {
            return places.AddRegion(
                {.id = id++, .offset = {x, y, ground == 0 ? 0 : 1000}, .size = {100, 10, 100}, .ground = ground});
        };
        Region* street = add(7000, 0);
        add(7100, -10);
        Region* groundFloor = add(7100, 0);
        add(7100, 10);
        WorldVec3 place(street, {99, ground, 50});
        place.Translate({2, 0, 0}, /*toFloor=*/true);
        EXPECT_EQ(place, WorldVec3(groundFloor, {1, ground, 50}));
    }
}

TEST_F(Worlds, QueriesGiveTheSameOrderWhateverHappenedBefore) {
    const float width = home->GetInfo().size.x;
    Scout &a = Spawn(width - 1, 50), &b = Spawn(width - 3, 50), &c = Spawn(width - 9, 50), &d = Spawn(width - 5, 54);
    Scout& across = Spawn(0, 0);
    across.SetCoords(WorldCoords(WorldVec3(east, {1, 0, 50})));
    const Vec3 centre{width - 1, 1, 50};
    // c stands 8 away and is left out. d is the close case: it is 4 off in x and in z, its box
    // comes 0.5 nearer in both, and sqrt(3.5 * 3.5 * 2) = 4.95 is just under 5.
    EXPECT_THAT(FindInSphere(home, centre, 5), ElementsAre(&a, &b, &d, &across));
    EXPECT_THAT(FindInSphere(east, {-1, 1, 50}, 5), ElementsAre(&a, &b, &d, &across))
        << "the same place, seen from the other region";
    // Going away and coming back must not put b at the end: the sphere's answer follows the order
    // of spawning, not of arrival.
    b.SetCoords(WorldCoords(world.At(300, 300)));
    b.SetCoords(WorldCoords(world.At(width - 3, 50)));
    EXPECT_THAT(FindInSphere(home, centre, 5), ElementsAre(&a, &b, &d, &across));

    std::vector<Entity*> found;
    const WorldVec3 eye(home, {width - 12, 1, 50});
    // Rays and cones answer from near to far. From the eye c is at 3, b at 9, a at 11 and across
    // at 13, while d stands 4 beside the ray.
    places.GetEntitiesAroundRay(found, {eye, {1, 0, 0}}, 20, 0.1f);
    EXPECT_THAT(found, ElementsAre(&c, &b, &a, &across));
    found.clear();
    places.GetEntitiesAroundRay(found, {eye, {1, 0, 0}}, 8, 0.4f);
    EXPECT_THAT(found, ElementsAre(&c)) << "b begins at 8.5 m";
    found.clear();
    // The angle is the full opening, so 45 degrees to either side. d at {7, 4} is about 30 degrees
    // off and 8.06 away, which puts it before b at 9; a at 11 is out of reach.
    places.GetEntitiesInCone(found, eye, {1, 0, 0}, std::numbers::pi_v<float> / 2, 9);
    EXPECT_THAT(found, ElementsAre(&c, &d, &b));
    found.clear();
    // Half the opening is 162 degrees, which leaves 18 degrees around the way back. c stands 5
    // behind and its corners are at most about 14 degrees off that line, so no part of it touches
    // the cone.
    places.GetEntitiesInCone(found, WorldVec3(home, {width - 4, 1, 50}), {1, 0, 0}, 1.8f * std::numbers::pi_v<float>,
                             6);
    EXPECT_THAT(found, ElementsAre(&b, &a, &d, &across)) << "all around but for a narrow gap, in which c stands";
    found.clear();
    Frustum box;
    // The box ends at width - 2, half a metre short of where a begins. The order is that of
    // spawning again: b comes before c although c is nearer.
    box.Build({.right = {0, 0, -1}, .forward = {1, 0, 0}, .origin = {width - 12, 1, 50}}, 2, 2, 2, 2, 10);
    places.GetEntitiesInFrustum(found, {home, box});
    EXPECT_THAT(found, ElementsAre(&b, &c));
}

TEST_F(Worlds, WhoIsHiddenIsFoundWhoIsDisabledOrCarriedIsNot) {
    Scout &hidden = Spawn(50, 50), &disabled = Spawn(51, 50), &carried = Spawn(52, 50);
    hidden.SetVisibility(false);
    disabled.SetEnabled(false);
    hidden.Attach(&carried, {}, Name::noName, false, false);
    EXPECT_THAT(FindInSphere(home, {50, 0, 50}, 5), ElementsAre(&hidden));
    world.Frame();
    EXPECT_EQ(disabled.GetNumUpdates(), 0u);
    disabled.SetEnabled(true);
    EXPECT_THAT(FindInSphere(home, {50, 0, 50}, 5), ElementsAre(&hidden, &disabled));
}

// Against a plain scan, with entities of all sizes that move about over two regions.
TEST_F(Worlds, TheIndexFindsWhatAScanFinds) {
    RandomUniform random(7);
    const float width = home->GetInfo().size.x;
    std::vector<Scout*> scouts;
    for (int i = 0; i < 300; ++i) {
        Scout& scout = Spawn(width - 50, 50);
        scout.SetScale(i % 20 == 0 ? random.FGenerate(20, 60) : random.FGenerate(0.2f, 9));
        scouts.push_back(&scout);
    }
    for (int round = 0; round < 40; ++round) {
        for (Scout* scout : scouts)
            if (random.IGenerate(0, 3) == 0) {
                const bool isEast = random.IGenerate(0, 1) == 1;
                const float x = random.FGenerate(0, 100);
                scout->SetCoords(WorldCoords(
                    WorldVec3(isEast ? east : home, {isEast ? x : width - x, 0, random.FGenerate(0, 100)})));
            }
        const Sphere sphere{{width + random.FGenerate(-60, 60), 0, random.FGenerate(0, 100)}, random.FGenerate(0, 30)};
        std::vector<Entity*> expected;
        for (Scout* scout : scouts) {
            const ABBox& box = scout->GetRegionBoundingBox();
            // A scout's box is relative to its own region, so the centre is carried over to home
            // before the comparison. As the scan runs in the order of spawning, the order of the
            // answer is checked too.
            if (Intersects(ABBox{home->GetRelativePosition({scout->GetRegion(), box.centre}), box.halfExtents}, sphere))
                expected.push_back(scout);
        }
        ASSERT_EQ(FindInSphere(home, sphere.centre, sphere.radius), expected) << "round " << round;
    }
}

// Each shape is laid through a point just inside a box, from any side and at any angle. Then the box is put out of
// reach.
TEST_F(Worlds, AShapeFindsWhatItTouchesHoweverSlightly) {
    RandomUniform random(3);
    const auto pickDirection = [&] {
        return Vec3{random.FGenerate(-1, 1), random.FGenerate(-1, 1), random.FGenerate(-1, 1)}.Normalized();
    };
    Scout& scout = Spawn(100, 100);
    for (int round = 0; round < 2000; ++round) {
        const Vec3 half{random.FGenerate(0.1f, 4), random.FGenerate(0.1f, 4), random.FGenerate(0.1f, 4)};
        const Vec3 point{100, 20, 100}, direction = pickDirection();
        const Vec3 side = direction.Cross(pickDirection()).Normalized();
        const float radius = random.FGenerate(0.05f, 2), along = random.FGenerate(1, 20);
        const float halfAngle = random.FGenerate(0.05f, 2.8f);
        // A box that lies behind the plane through `point` with this normal, but for a corner that is `depth` before
        // it.
        const auto putBox = [&](const Vec3& normal, float depth) {
            // The signs of the normal choose the corner that reaches furthest against it, and this
            // corner lands on point - normal * depth. With 0.02 it dips into the shape by that
            // much, with -0.02 it stays that far outside.
            const Vec3 inwards{std::copysign(half.x, normal.x), std::copysign(half.y, normal.y),
                               std::copysign(half.z, normal.z)};
            scout.SetRegionBoundingBox({point - normal * depth + inwards, half});
        };
        // slant runs along the surface of the cone, and coneNormal stands on it pointing outwards:
        // their product is -cos * sin + sin * cos = 0.
        const Vec3 slant = direction * std::cos(halfAngle) + side * std::sin(halfAngle);
        const Vec3 coneNormal = side * std::cos(halfAngle) - direction * std::sin(halfAngle);
        Frustum frustum;
        // The axis runs one radius below point, seen along side, and the height is 2 * radius at
        // both ends, so the upper face passes through point. along is at most 20 and the length
        // 25, which keeps point off the far end.
        frustum.Build(Coords::FromForwardUp(point - side * radius - direction * along, direction, side), 9, 2 * radius,
                      30, 2 * radius, 25);

        for (const float depth : {0.02f, -0.02f}) {
            std::vector<Entity*> inBeam, inFrustum, inCone;
            putBox(side, depth);
            places.GetEntitiesAroundRay(inBeam, {{home, point - side * radius - direction * along}, direction}, 25,
                                        radius);
            places.GetEntitiesInFrustum(inFrustum, {home, frustum});
            putBox(coneNormal, depth);
            places.GetEntitiesInCone(inCone, {home, point - slant * along}, direction, 2 * halfAngle, 25);
            const size_t expected = depth > 0;
            ASSERT_EQ(inBeam.size(), expected) << round;
            ASSERT_EQ(inFrustum.size(), expected) << round;
            // From about a quarter turn on, the cone reaches around its own tangent plane. A box
            // in front of that plane may then touch it elsewhere, so the miss can't be demanded.
            if (depth > 0 || halfAngle < 1.5f) ASSERT_EQ(inCone.size(), expected) << round;  // a wide one isn't convex
        }
    }
}

TEST_F(Worlds, AConeFindsAWallThatItMeetsFarFromAllEdges) {
    Spawn(100, 100).SetRegionBoundingBox({{100, 20, 100}, {50, 50, 0.1f}});
    const auto finds = [&](float distance) {
        std::vector<Entity*> found;
        places.GetEntitiesInCone(found, {home, {100, 20, 97.9f}}, {std::cos(0.1f), 0, std::sin(0.1f)}, 0.2f, distance);
        return !found.empty();
    };
    // The wall's near face is at z = 99.9, 2 away from the tip. The cone's steepest line meets it
    // at an angle of 0.1 + 0.1, after 2 / sin(0.2) = 10.07. That is near x = 110 while the wall
    // ends at 150, so a check of corners and edges alone would miss it.
    const float toWall = 2 / std::sin(0.2f);
    EXPECT_TRUE(finds(toWall + 0.05f));
    EXPECT_FALSE(finds(toWall - 0.05f));
}

// The heights stand 25 apart along x: the ground rises from 0 at x = 25 to 10 at x = 50, and falls
// to -4 at x = 100. Height 6 is therefore met at x = 40.
TEST_F(Worlds, SightEndsAtWallsHillsAndWhateverBlocksIt) {
    // A ridge along x = 50, a wall along x = 20, a pond at the far end.
    Region* hills = places.AddRegion({.id = 30,
                                      .offset = {0, 0, 5000},
                                      .size = {100, 50, 100},
                                      .water = -1,
                                      .heightSpacing = 25,
                                      .heights = {0, 0, 10, 0, -4},
                                      .walls = {{{.origin = {20, 1, 50}}, {0.5f, 1, 50}}}});
    const auto look = [&](const Vec3& from, const Vec3& to) {
        const WorldVec3 eye(hills, from);
        return places.CheckLOS({eye, World::GetDirection(eye, {hills, to})}, (to - from).Length());
    };
    EXPECT_TRUE(look({5, 1, 50}, {15, 0, 50})) << "at somebody's feet";
    EXPECT_FALSE(look({5, 1, 50}, {25, 1, 50})) << "through the wall";
    EXPECT_TRUE(look({5, 3, 50}, {25, 3, 50})) << "over it";
    EXPECT_FALSE(look({30, 3, 50}, {70, 3, 50})) << "through the ridge";
    EXPECT_TRUE(look({30, 12, 50}, {70, 12, 50}));

    const auto hit = [&](const Vec3& from, const Vec3& direction) {
        return places.GetIntersection({{hills, from}, direction.Normalized()}, 7);
    };
    EXPECT_NEAR(hit({5, 1, 50}, {1, 0, 0}).distance, 14.5f, 1e-3f);
    EXPECT_NEAR(hit({30, 6, 50}, {1, 0, 0}).point.x, 40, 0.01f);
    // The ground at x = 95 is at -3.2 and the water at -1, so a ray from above meets the water
    // first.
    EXPECT_EQ(hit({95, 6, 50}, {0, -1, 0}).surface, kSurfaceWater);
    EXPECT_TRUE(std::isinf(hit({5, 1, 50}, {0, 1, 0}).distance));
    EXPECT_FLOAT_EQ(places.GetFloorHeight({hills, {40, 99, 10}}), 6);

    // Placed by its level, so it stops what the mask of projectiles asks for.
    Scout& statue = Spawn(50, 50);
    statue.SetUniqueID({{1, 2, 3, 4}});
    const WorldIntersection found = places.GetIntersection({WorldVec3(home, {40, 1, 50}), {1, 0, 0}}, 7);
    EXPECT_EQ(found.entity, &statue);
    EXPECT_NEAR(found.distance, 9.5f, 1e-4f);
    EXPECT_EQ(places.GetIntersection({WorldVec3(home, {40, 1, 50}), {1, 0, 0}}, kHitWalls).entity, nullptr);
}

TEST_F(Worlds, WhoComesDuringTheFrameHasTheFirstTurnInTheNext) {
    Scout& mother = Spawn(10, 10);
    Scout* child = nullptr;
    // The mother has a turn in both frames, so the check for a child keeps her from spawning a
    // second one.
    mother.onUpdate = [&] {
        if (!child) child = &Spawn(11, 10);
    };
    world.Frame();
    EXPECT_EQ(child->GetNumUpdates(), 0u);
    world.Frame();
    EXPECT_EQ(child->GetNumUpdates(), 1u);
}

TEST_F(Worlds, EntitiesDestroyThemselvesAndTheirNeighboursInTheirUpdate) {
    Scout &first = Spawn(10, 10), &second = Spawn(11, 10), &third = Spawn(12, 10), &fourth = Spawn(13, 10);
    const unsigned ids[] = {first.GetObjectId(), second.GetObjectId(), third.GetObjectId(), fourth.GetObjectId()};
    int updatesOfThird = 0;
    third.onUpdate = [&] { ++updatesOfThird; };
    second.onUpdate = [&] {
        ObjectManager::DestroyObject(&first);   // had its turn
        ObjectManager::DestroyObject(&third);   // is next
        ObjectManager::DestroyObject(&second);  // goes on running
        // Destroying itself takes second out of the world at once, but the object has to last
        // until its update returns, as this very lambda is stored in it.
        EXPECT_EQ(second.GetObjectId(), ids[1]);
        EXPECT_FALSE(second.IsInWorld());
    };
    world.Frame();
    EXPECT_EQ(updatesOfThird, 0);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(ObjectManager::GetObject(ids[i]), nullptr);
    EXPECT_EQ(fourth.GetNumUpdates(), 1u);
    world.Frame();
    EXPECT_EQ(fourth.GetNumUpdates(), 2u);
}

TEST_F(Worlds, ChildrenGoWithTheirParent) {
    Scout &parent = Spawn(10, 10), &hat = Spawn(0, 0), &feather = Spawn(0, 0), &torch = Spawn(0, 0);
    parent.Attach(&hat, {.origin = {0, 2, 1}}, "Head", false, false);
    hat.Attach(&feather, {.origin = {0, 1, 0}}, Name::noName, false, false);
    parent.Attach(&torch, {}, Name::noName, false, false);
    feather.Attach(&parent, {}, Name::noName, false, false);  // would make a ring
    EXPECT_EQ(parent.GetParent(), nullptr);
    EXPECT_FALSE(hat.IsInWorld());

    WorldCoords turned(world.At(20, 10));
    turned.Rotate({0, 1, 0}, std::numbers::pi_v<float> / 2);
    parent.SetCoords(turned);
    // Offsets add up along the chain: {0, 2, 1} + {0, 1, 0} = {0, 3, 1} from the parent. The
    // quarter turn makes this {1, 3, 0}, and the parent stands at {20, 0, 10}.
    EXPECT_NEAR((feather.GetCoords() - WorldVec3(home, {21, 3, 10})).Length(), 0, 1e-4f);
    parent.SetVisibility(false);
    EXPECT_FALSE(feather.IsVisible());

    // The hat throws off the torch, which comes after it.
    hat.onUpdate = [&] { places.AddEntity(&torch, world.At(5, 5), true); };
    world.Frame();
    EXPECT_EQ(feather.GetNumUpdates(), 1u);
    EXPECT_EQ(torch.GetNumUpdates(), 0u);
    EXPECT_EQ(torch.GetParent(), nullptr);

    const unsigned hatId = hat.GetObjectId(), featherId = feather.GetObjectId();
    ObjectManager::DestroyObject(&parent);
    world.Frame();
    EXPECT_EQ(ObjectManager::GetObject(hatId), nullptr);
    EXPECT_EQ(ObjectManager::GetObject(featherId), nullptr);
    EXPECT_TRUE(torch.IsInWorld());
}

TEST_F(Worlds, ADollStaysInItsPrivateRegion) {
    Scout& doll = world.Make<Scout>("scout");
    const unsigned id = doll.GetObjectId();
    {
        // This region is no part of the world. Its end at the closing brace destroys the doll, so
        // the id is kept outside. Coordinates that name home change the doll's position but not
        // its region.
        Region shelf({{0, 0, 0}, {5, 5, 5}}, "shelf");
        shelf.AddEntity(&doll, {.origin = {1, 0, 0}});
        doll.SetCoords(WorldCoords(world.At(30, 40)));
        EXPECT_EQ(doll.GetRegion(), &shelf);
        EXPECT_EQ(doll.GetCoords().GetRegionPosition(), (Vec3{30, 0, 40}));
        EXPECT_FALSE(doll.IsInWorld());
        world.Frame();
        EXPECT_EQ(doll.GetNumUpdates(), 0u);
        EXPECT_THAT(FindInSphere(&shelf, {30, 0, 40}, 9), IsEmpty());
    }
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
}

class NoteCommand : public ActorConfigCommand {
public:
    NoteCommand(Scout& scout, std::string note, std::function<void()> more = nullptr)
        : ActorConfigCommand(scout.GetObjectId()), m_scout(scout), m_note(std::move(note)), m_more(std::move(more)) {}
    void Execute() override {
        m_scout.notes += m_note;
        if (m_more) m_more();
    }
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    Scout& m_scout;
    std::string m_note;
    std::function<void()> m_more;
};

TEST_F(Worlds, CommandsRunInOrderAndNeverInsideTheCall) {
    Scout &scout = Spawn(10, 10), &carried = world.Make<Scout>("scout");
    world.Frame();
    scout.notes.clear();
    scout.Enqueue(new NoteCommand(scout, "a", [&] { scout.Enqueue(new NoteCommand(scout, "c")); }));
    scout.Enqueue(new NoteCommand(scout, "b"));
    carried.LocalEnqueue(new NoteCommand(carried, "also outside the world"));
    EXPECT_EQ(scout.notes, "");
    // Nothing between the bars proves that Enqueue returns before the command runs, even in the
    // scout's own update. The frame runs a and b, then the update, then d and also c, which a
    // queued while it was running.
    scout.onUpdate = [&] {
        scout.notes += "|";
        scout.Enqueue(new NoteCommand(scout, "d"));
        scout.notes += "|";
        scout.onUpdate = nullptr;
    };
    world.Frame();
    EXPECT_EQ(scout.notes, "ab||cd");
    EXPECT_EQ(carried.notes, "also outside the world");

    scout.notes.clear();
    const std::string& notes = scout.notes;
    // The first command destroys the scout, so the second, which holds a reference to it, has to
    // be dropped unrun.
    scout.Enqueue(new NoteCommand(scout, "last ", [&] { ObjectManager::DestroyObject(&scout); }));
    scout.Enqueue(new NoteCommand(scout, "dropped"));
    places.RunCommands();
    EXPECT_EQ(notes, "last destroy leave ");
}

TEST_F(Worlds, TheStateOfAnActorIsReadBeforeLoadingAndAppliedAfterIt) {
    Scout &old = Spawn(10, 10), &fresh = world.Make<Scout>("scout");
    old.SetScale(3);
    old.SetVisibility(Visibility::Hidden);
    BinaryWriter writer;
    old.SaveState(writer);
    // This marker shows where reading stops: the first phase has to consume the whole state though
    // it changes nothing yet. The second finds the reader at its end and applies what was kept, so
    // the height becomes 2 * 3 = 6.
    writer.WriteUInt32(4711);
    BinaryReader reader(writer.GetData().data(), writer.GetData().size());
    fresh.RestoreState(reader, Entity::kBeforeLoad);
    EXPECT_FLOAT_EQ(fresh.GetHeight(), 2);
    EXPECT_EQ(reader.ReadUInt32(), 4711u);
    fresh.RestoreState(reader, Entity::kAfterLoad);
    EXPECT_FLOAT_EQ(fresh.GetHeight(), 6);
    EXPECT_EQ(fresh.GetVisibility(), Visibility::Hidden);
}

TEST_F(Worlds, WhatIsLeftBehindAsALevelGoesWaitsForItsReturn) {
    Scout& dropped = world.Make<Scout>("scout");
    Scout& leaving = Spawn(10, 10);
    leaving.SetCoords(WorldCoords(WorldVec3(east, {5, 3, 5})));
    // This runs while east is being unloaded, so dropped enters a level that is about to go. Its
    // notes show level20, then leave, and level20 again after the return, followed by the first
    // update.
    leaving.onDestroy = [&] { places.AddEntity(&dropped, leaving.GetCoords(), true); };
    places.UnloadLevel(east);
    world.Frames(3);
    EXPECT_EQ(dropped.GetNumUpdates(), 0u);
    places.LoadLevel(east);
    world.Frame();
    EXPECT_EQ(dropped.notes, "world level20 leave level20 first ");
}

TEST_F(Worlds, UnloadingLeavesNobodyBehind) {
    const unsigned id = Spawn(10, 10).GetObjectId();
    const WorldVec3 place = world.At(10, 10);
    // It has coordinates but was not added to the world, so it outlives the unloading and can be
    // offered with the old place.
    Scout& pocketed = world.Make<Scout>("scout");
    pocketed.SetCoords(WorldCoords(place));
    places.Unload();
    world.Frame();
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr);
    EXPECT_FALSE(places.AddEntity(&pocketed, place, true)) << "a place of the old world is no place any more";
}

}  // namespace
}  // namespace GAME
