/*
 * Checks how places around a creature are shared out among those who come close to it. Four places
 * lie a quarter turn apart, the first towards positive x, at the distance the requester asks for.
 * Request returns the place as an offset from the middle of the world, or kNone for a refusal.
 * Places can change hands, and Displaced, as the controller of a holder, notes when that happens.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <optional>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/inventory/SlotManager.h"
#include "tests/TestWorld.h"

namespace GAME {

// Counts the losses and can run a test's own code inside the call, while the place is still
// changing hands.
class Displaced : public ControllerCombat {
    GAME_CLASS(Displaced)
public:
    void LostSlot() override {
        ++numLost;
        if (onLost) onLost();
    }
    std::function<void()> onLost;
    int numLost = 0;
};
REGISTER_CLASS(Displaced, ControllerCombat)

class SlotManagerTest : public testing::Test {
protected:
    // Bear and mouse differ in radius, which matters when one wants the other's place. The manager
    // is built late because it needs the owner.
    SlotManagerTest() {
        world.Record("bear", {{"Class", "Character"}, {"characterLife", 10}, {"actorRadius", 0.5}});
        world.Record("mouse", {{"Class", "Character"}, {"characterLife", 10}, {"actorRadius", 0.1}});
        world.Record("mind", {{"Class", "Displaced"}});
        owner = &world.Spawn<Character>("bear");
        slots.emplace(*owner);
        slots->SetNumSlots(4);
    }

    // Relative to the one in the middle.
    Character& Spawn(float x, float z, const char* record = "bear") {
        return world.Spawn<Character>(record, TestWorld::kMiddle + Vec3{x, 0, z});
    }
    // A refusal leaves the position without a region. Rounding removes small errors, so offsets
    // can be compared exactly, and as y is set to 0 a granted place cannot equal kNone.
    Vec3 Request(const Character& requester, float radius = 2) {
        WorldVec3 position;
        slots->RequestSlot(position, requester.GetObjectId(), radius, false);
        if (!position.GetRegion()) return kNone;
        const Vec3 offset = position.GetRegionPosition() - TestWorld::kMiddle;
        return {std::round(offset.x), 0, std::round(offset.z)};
    }

    static constexpr Vec3 kNone{-1, -1, -1};
    TestWorld world;
    Character* owner = nullptr;
    std::optional<SlotManager> slots;
};

// Both are nearest to 2, 0. The second has to take 0, 2, which is 11 away, and moves over when the
// better place is released.
TEST_F(SlotManagerTest, EachGetsTheNearestFreePlaceAndKeepsIt) {
    Character& first = Spawn(10, 1);
    Character& second = Spawn(11, 2);
    EXPECT_EQ(Request(first), (Vec3{2, 0, 0}));
    EXPECT_EQ(Request(second), (Vec3{0, 0, 2}));
    EXPECT_EQ(Request(first), (Vec3{2, 0, 0})) << "its own old place";
    slots->ReleaseSlot(first.GetObjectId());
    EXPECT_EQ(Request(second), (Vec3{2, 0, 0}));
}

// The bystander is about 0.8 from the place at 2, 0, less than two radii of 0.5. With two places
// left, the other is taken over at a distance of 12 against 18; with one, even the occupied place
// is given.
TEST_F(SlotManagerTest, APlaceWhereSomebodyStandsIsGivenLast) {
    Spawn(2.6f, 0.5f);
    const Character& requester = Spawn(10, 1);
    EXPECT_EQ(Request(requester), (Vec3{0, 0, 2}));
    slots->SetNumSlots(2);
    Request(Spawn(-20, 0));
    EXPECT_EQ(Request(requester), (Vec3{-2, 0, 0})) << "the one who has it is farther away";
    slots->SetNumSlots(1);
    EXPECT_EQ(Request(requester), (Vec3{2, 0, 0}));
}

// The holders are 18 from their places. The mouse is at 3 but has another size, the bear at -50 is
// 48 away, and the one at -10 wins with 8.
TEST_F(SlotManagerTest, OnlyANearerOneOfTheSameSizeTakesAPlaceOver) {
    Displaced& mind = world.Make<Displaced>("mind");
    for (const auto& [x, z] : {std::pair{20.0f, 0.0f}, {0.0f, 20.0f}, {-20.0f, 0.0f}, {0.0f, -20.0f}}) {
        Character& holder = Spawn(x, z);
        holder.SetControllerId(mind.GetObjectId());
        EXPECT_NE(Request(holder), kNone);
    }
    EXPECT_EQ(Request(Spawn(-5, 0, "mouse")), kNone);
    EXPECT_EQ(Request(Spawn(-50, 0)), kNone);
    EXPECT_EQ(mind.numLost, 0);
    EXPECT_EQ(Request(Spawn(-10, 0)), (Vec3{-2, 0, 0}));
    EXPECT_EQ(mind.numLost, 1);
}

TEST_F(SlotManagerTest, EachIsMeasuredAgainstItsOwnPoint) {
    slots->SetNumSlots(1);
    EXPECT_EQ(Request(Spawn(3, 0)), (Vec3{2, 0, 0}));
    EXPECT_EQ(Request(Spawn(12, 0), 10), kNone) << "2 metres from its point, and the holder 1 from its own";
    // At radius 10 the same slot lies at 10, 0. This one is 0.5 from it, nearer than the holder,
    // who is 1 from its own point.
    EXPECT_EQ(Request(Spawn(10.5f, 0), 10), (Vec3{10, 0, 0}));
}

TEST_F(SlotManagerTest, WhoeverFallsBehindLosesItsPlace) {
    slots->SetNumSlots(1);
    Character &slow = Spawn(2, 0), &quick = Spawn(12, 0);
    EXPECT_EQ(Request(slow), (Vec3{2, 0, 0}));
    EXPECT_EQ(Request(quick), kNone);
    // The place moves along with its owner to 11, while offsets still count from the middle. The
    // slow one is now 9 away and the quick one 1.
    owner->SetCoords(WorldCoords(world.At(TestWorld::kMiddle.x + 9, TestWorld::kMiddle.z)));
    EXPECT_EQ(Request(quick), (Vec3{11, 0, 0}));
}

TEST_F(SlotManagerTest, WhoeverHasJustLostAPlaceDisplacesNobody) {
    slots->SetNumSlots(1);
    Character& holder = Spawn(10, 0);
    Displaced& mind = world.Make<Displaced>("mind");
    holder.SetControllerId(mind.GetObjectId());
    // At radius 10 the holder would stand exactly on its point and win by distance. It must be
    // refused while it is being told of its loss, or the two could displace each other without
    // end.
    mind.onLost = [&] { EXPECT_EQ(Request(holder, 10), kNone); };
    Request(holder);
    EXPECT_EQ(Request(Spawn(3, 0)), (Vec3{2, 0, 0}));
    EXPECT_EQ(mind.numLost, 1);
    EXPECT_EQ(Request(holder, 10), (Vec3{10, 0, 0})) << "later it may";
}

TEST_F(SlotManagerTest, TheDeadHoldNoPlace) {
    slots->SetNumSlots(1);
    Character& holder = Spawn(3, 0);
    Request(holder);
    holder.SetLifeState(LifeState::Dead);
    // The mouse is farther away and of another size, so a living holder would have kept the place
    // against it.
    EXPECT_EQ(Request(Spawn(50, 0, "mouse")), (Vec3{2, 0, 0}));
}

}  // namespace GAME
