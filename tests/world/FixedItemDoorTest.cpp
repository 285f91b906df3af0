/*
 * Places item doors in a small world and checks how uses, quests and the nearness of players open
 * and close them, and what that does to the path mesh, the sounds and the hit boxes. Use and Order
 * both wait 1.1 seconds, so that a clip has ended before the test looks; tests about the time in
 * between run single frames instead. A door counts as closed as soon as it begins to close, which
 * is why some checks need only a tenth of a second.
 */
#include "engine/navigation/NavManager.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/world/FixedItemDoor.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

class ItemDoorTest : public UseFixture {
protected:
    // The standard entries go in front, so that a test's entry with the same key, such as lift.anm
    // as the openAnimation, comes after the standard one.
    FixedItemDoor& PlaceDoor(std::vector<LoadTable::Entry> more = {}) {
        more.insert(more.begin(), {{"openAnimation", "open.anm"}, {"closeAnimation", "close.anm"}, {"mesh", "wall.msh"}});
        return Place<FixedItemDoor>(more);
    }
    void Use(FixedItem& door) {
        door.RequestToUse(GetPlayerId());
        Seconds(1.1f);
    }
    void Order(const FixedItem& door, bool open) {
        gGameEngine->GetNetworkInterface()->QuestCommandOpenDoor(door.GetObjectId(), open);
        Seconds(1.1f);
    }
};

TEST_F(ItemDoorTest, AUseOpensAndClosesIt) {
    auto& door = PlaceDoor();
    Use(door);
    EXPECT_TRUE(door.IsOpen());
    Use(door);
    EXPECT_TRUE(door.IsClosed());
    // A door that only opens is of no more interest once it is open, and a further use leaves it
    // so.
    auto& openOnly = PlaceDoor({{"openOnly", true}});
    Use(openOnly);
    EXPECT_FALSE(openOnly.IsOfInterest());
    Use(openOnly);
    EXPECT_TRUE(openOnly.IsOpen());
}

TEST_F(ItemDoorTest, WhileItClosesAUseDoesNothing) {
    const struct {
        const char* kind;
        FixedItemDoorBase& door;
        // Whether closing takes a while, during which uses are ignored.
        bool takesTime;
    } cases[] = {{"animated", PlaceDoor(), true},
                 {"without animations", Place<FixedItemDoor>(), false},
                 {"swapping", Place<FixedItemDoorSwapping>({{"mesh", "wall.msh"}}), false}};
    for (const auto& c : cases) {
        const auto useBriefly = [&] {
            c.door.RequestToUse(GetPlayerId());
            m_world.Frames(2);
        };
        useBriefly();
        useBriefly();
        EXPECT_TRUE(c.door.IsClosed()) << c.kind << ": the opening needn't be waited for";
        // The third use meets the animated door while it is still closing and is lost, so that
        // door stays closed; the other two have already finished and open again.
        useBriefly();
        EXPECT_EQ(c.door.IsClosed(), c.takesTime) << c.kind;
        Seconds(1);
        // The results now swap: the animated door has come to rest and opens, while the others,
        // open since the third use, close. So takesTime is the expected value in both checks.
        useBriefly();
        EXPECT_EQ(c.door.IsOpen(), c.takesTime) << c.kind;
    }
}

TEST_F(ItemDoorTest, AfterAQuestHasMovedItPlayersStillCan) {
    auto& door = PlaceDoor();
    Use(door);
    Order(door, false);
    EXPECT_TRUE(door.IsClosed());
    Use(door);
    EXPECT_TRUE(door.IsOpen());
}

TEST_F(ItemDoorTest, AOneWayDoorOpensFromOneSide) {
    for (const bool reversed : {false, true}) {
        for (const float side : {3.0f, -3.0f}) {
            StandAt(side);
            auto& door = PlaceDoor({{"oneWayDoor", true}, {"reverseOneWayDirection", reversed}});
            Use(door);
            // From side 3 a plain door opens and a reversed one does not; from -3 it is the other
            // way round.
            EXPECT_EQ(door.IsOpen(), (side > 0) != reversed) << side << reversed;
        }
    }
}

TEST_F(ItemDoorTest, ClosesBehindTheLastPlayerItCanSee) {
    auto& door = PlaceDoor({{"autoClose", true}});
    Use(door);
    Seconds(2);
    EXPECT_TRUE(door.IsOpen());
    // The player has not moved, so it is being unseen, not distance, that lets the door close.
    m_player->SetInvisible(true);
    Seconds(0.1f);
    EXPECT_TRUE(door.IsClosed());

    m_player->SetInvisible(false);
    Order(door, true);
    // Far away now, he would let a door that a player had opened close behind him.
    StandAt(50);
    Seconds(0.1f);
    EXPECT_TRUE(door.IsOpen()) << "what a quest opens stays open";
}

TEST_F(ItemDoorTest, AQuestMayLeaveTheClosingToIt) {
    auto& door = PlaceDoor({{"autoCloseOnQuestClose", true}});
    Use(door);
    // The request does not close the door at once. It waits while the player is near and takes
    // effect when he has gone.
    door.SetFixedItemState(FixedItem_State::DoorCloseRequest, 0, false, true);
    Seconds(0.1f);
    EXPECT_TRUE(door.IsOpen());
    StandAt(50);
    Seconds(0.1f);
    EXPECT_TRUE(door.IsClosed());
}

TEST_F(ItemDoorTest, BarsTheWayOnlyWhileItIsClosed) {
    const WorldVec3 place(&m_world.GetRegion(), TestWorld::kMiddle + Vec3{2, 0, 0});
    m_world.Record("lift.anm", {{"length", 30}, {"callbackNames", {"Obstacle"}}, {"callbackFrames", {15}}});
    // Two ways to clear the doorway, each tried alone: a flag in the record, or an Obstacle
    // callback half a second into the opening clip, well within the wait of Use.
    const LoadTable::Entry means[] = {{"RemoveObstaclesWhileOpen", true}, {"openAnimation", "lift.anm"}};
    for (const LoadTable::Entry& entry : means) {
        SCOPED_TRACE(entry.key);
        auto& door = PlaceDoor({entry});
        EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(place));
        Use(door);
        EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(place));
        auto& restored = Reload(door);
        EXPECT_TRUE(restored.IsOpen());
        EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(place));
        Use(restored);
        EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(place));
        // This door ends up closed. It has to be gone before the next round, or it would bar the
        // way for the other door too.
        ObjectManager::DestroyObject(&restored);
        m_world.Frame();
    }
}

TEST_F(ItemDoorTest, IsReachedFromTheSideOnWhichOneStands) {
    auto& door = PlaceDoor({{"usableRange", 2}});
    const float distance = door.GetUsableRange(m_player->GetRadius());
    for (const float side : {3.0f, -3.0f}) {
        StandAt(side);
        const WorldVec3 point = door.GetMoveToPoint(GetPlayerId());
        // The point lies straight in front of the door at its usable range, on the side where the
        // player stands: at plus distance for 3, at minus distance for -3.
        EXPECT_FLOAT_EQ(point.GetRegionPosition().z, TestWorld::kMiddle.z + (side > 0 ? distance : -distance));
    }
}

TEST_F(ItemDoorTest, EachStateHasItsLoopingSound) {
    m_world.Record("wind", {{"Class", "SoundPak"}});
    m_world.Record("hum", {{"Class", "SoundPak"}});
    auto& door = PlaceDoor({{"openSoundLoop", "wind"}, {"closedSoundLoop", "hum"}, {"closedSoundFadeTime", 200}});
    EXPECT_EQ(CountVoices("hum"), 1);
    // The wait in Use gives the hum time to fade out before the voices are counted.
    Use(door);
    EXPECT_EQ(CountVoices("hum"), 0);
    EXPECT_EQ(CountVoices("wind"), 1);
}

TEST_F(ItemDoorTest, ASwappingDoorHasAMeshForEachState) {
    // The gap reaches only one unit from the middle, so the point at 2 is free while this mesh is
    // in use. It has no hit bones, hence no hit boxes when the door is open.
    m_world.Record("gap.msh", {{"boxExtents", {1, 1, 1}}});
    const WorldVec3 place(&m_world.GetRegion(), TestWorld::kMiddle + Vec3{2, 0, 0});
    auto& door = Place<FixedItemDoorSwapping>({{"mesh", "wall.msh"}, {"openMesh", "gap.msh"}});
    EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(place));
    Use(door);
    EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(place));
    EXPECT_EQ(door.GetNumHitBoxes(), 0u);
    Use(door);
    EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(place));
}

}  // namespace
}  // namespace GAME
