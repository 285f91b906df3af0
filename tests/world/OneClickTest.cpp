// A click on a thing leads the player to it, and he uses it.
#include <cmath>
#include <numbers>

#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/world/DungeonEntrance.h"
#include "game/world/FixedDoor.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/FixedItemDoor.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/scenery/Decoration.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

// A test clicks by calling HandleActionFromMouse on the controller and then runs frames until the
// thing is used or a limit is reached. Nothing else steers the player in between, so both the walk
// and the use have to follow from that one call.
class OneClickTest : public UseFixture {
protected:
    OneClickTest() {
        m_world.Record("altar.msh", {{"boxCenter", {0, 1, 0}}, {"boxExtents", {3, 1, 3}}});
        m_world.Record("door.msh", {{"hitBones", {""}}, {"hitExtents", {1.5f, 2, 0.25f}}});
        m_world.Record("playermind", {{"Class", "ControllerPlayer"}});
        // The link needs both ends: the controller gets the player as its parent, and the player
        // gets the controller's id. The frame at the end lets both update before the first click.
        m_mind = &m_world.Make<ControllerPlayer>("playermind");
        m_mind->AttachParent(GetPlayerId());
        m_player->SetControllerId(m_mind->GetObjectId());
        m_world.Frame();
    }

    // Six metres wide and turned, from sixteen sides at two distances. Returns from how many it wasn't used.
    template <class T, class IsUsed>
    int CountFailures(std::vector<LoadTable::Entry> record, bool isObstacle, IsUsed isUsed) {
        constexpr int kNumSides = 16;
        int numFailures = 0;
        // Two turns times sixteen sides make 32 tries, so 32 is the worst result. 0.785 radians is
        // about 45 degrees, which brings a corner of the box to where a face was.
        for (const float turn : {0.0f, 0.785f}) {
            for (int side = 0; side < kNumSides; ++side) {
                // Each try gets a new thing, since an entrance opened in an earlier try would
                // count as used at once.
                T& thing = Place<T>(record);
                WorldCoords coords = thing.GetCoords();
                coords.Rotate({0, 1, 0}, turn);
                thing.SetCoords(coords);
                if (isObstacle) thing.SetDynamicObstacle(true);
                const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(side) / kNumSides;
                // The sides are 22.5 degrees apart. The altar reaches 3 metres from the middle at
                // a face and about 4.2 at a corner, so at 9.3 metres he starts at least 5 metres
                // clear of it.
                m_player->SetPathPosition(m_world.At(TestWorld::kMiddle.x + 9.3f * std::sin(angle),
                                                     TestWorld::kMiddle.z + 9.3f * std::cos(angle)));
                m_world.Frame();
                unsigned targetId = thing.GetObjectId();
                m_mind->HandleActionFromMouse(false, true, false, false, thing.GetCoords(), targetId);
                // The question is asked before each frame, because a state like UseFixedItem can
                // pass and be gone again by the end. The loop stops without another frame once it
                // is true, so the next line gets the same answer and counts only the tries that
                // ran out of frames.
                for (int i = 0; i < 400 && !isUsed(thing); ++i) m_world.Frame();
                numFailures += !isUsed(thing);
                ObjectManager::DestroyObject(thing.GetObjectId());
                m_world.Frame();
            }
        }
        return numFailures;
    }
    bool IsUsing() const { return std::string(m_mind->GetExecutingStateName()) == "UseFixedItem"; }

    ControllerPlayer* m_mind;
};

TEST_F(OneClickTest, UsesWhatIsWideAndTurnedFromEverySide) {
    const std::vector<LoadTable::Entry> altar{{"mesh", "altar.msh"}};
    const auto isUsed = [&](const Entity&) { return IsUsing(); };
    EXPECT_EQ(CountFailures<StaticShrine>(altar, /*isObstacle=*/false, isUsed), 0);
    EXPECT_EQ(CountFailures<FixedItemContainer>(altar, /*isObstacle=*/true, isUsed), 0);
    const std::vector<LoadTable::Entry> gate{
        {"mesh", "altar.msh"}, {"openAnimation", "open.anm"}, {"closeAnimation", "close.anm"}};
    // An entrance shows by itself that it was used, while the shrine and the container are judged
    // by the state of the controller.
    const auto isOpen = [](const DungeonEntrance& entrance) { return !entrance.IsClosed(); };
    EXPECT_EQ(CountFailures<DungeonEntrance>(gate, /*isObstacle=*/true, isOpen), 0);
    EXPECT_EQ(CountFailures<DungeonEntrance>(gate, /*isObstacle=*/false, isOpen), 0);
}

TEST_F(OneClickTest, WhoRunsToADoorToOpenItDoesNotCloseItIfAFriendWasQuicker) {
    // The click falls while the door is still closed, and ten frames later somebody else opens it.
    // If the player's arrival merely toggled the door, it would be closed again when the six
    // seconds are over.
    const auto isOpenInTheEnd = [&]<class T>(T& thing) {
        StandAt(9);
        m_world.Frame();
        unsigned targetId = thing.GetObjectId();
        m_mind->HandleActionFromMouse(false, true, false, false, thing.GetCoords(), targetId);
        m_world.Frames(10);
        gGameEngine->GetNetworkInterface()->QuestCommandOpenDoor(thing.GetObjectId(), /*open=*/true);
        Seconds(6);
        const bool isOpen = thing.IsOpen();
        ObjectManager::DestroyObject(thing.GetObjectId());
        return isOpen;
    };
    const std::vector<LoadTable::Entry> clips{{"openAnimation", "open.anm"}, {"closeAnimation", "close.anm"}};
    EXPECT_TRUE(isOpenInTheEnd(Place<FixedItemDoor>(clips)));
    EXPECT_TRUE(isOpenInTheEnd(Place<FixedDoor>(clips)));
    EXPECT_TRUE(isOpenInTheEnd(Place<FixedLever>(clips)));
}

// The floor nearest to its centre may lie on either side, and the place toward him inside the wall.
TEST_F(OneClickTest, OpensADoorInAWallOfAnyThicknessFromWhereverHeStands) {
    for (const float halfWall : {0.15f, 0.5f, 1.0f, 1.5f}) {
        const std::string name = "wall" + std::to_string(halfWall);
        m_world.Record(name, {{"Class", "Decoration"}, {"mesh", name + ".msh"}});
        m_world.Record(name + ".msh", {{"hitBones", {""}}, {"hitExtents", {29, 2, halfWall}}});
        Decoration* walls[2];
        // The right wall spans 30.5 - 29 = 1.5 to 59.5 metres and the left one mirrors it. This
        // leaves a gap of 3 metres, just the width of the door.
        for (const int side : {0, 1})
            walls[side] = &m_world.Spawn<Decoration>(name, TestWorld::kMiddle + Vec3{side ? 30.5f : -30.5f, 0, 0});
        for (const float x : {-12.0f, -4.0f, 0.0f, 2.0f, 7.0f}) {
            for (const float fromWall : {-8.0f, -0.5f, 0.5f, 3.0f}) {
                auto& door = Place<FixedDoor>(
                    {{"mesh", "door.msh"}, {"openAnimation", "open.anm"}, {"closeAnimation", "open.anm"}});
                // The distance counts from the face of the wall, not from its middle: with
                // halfWall 1 and fromWall -0.5 he starts at z = -1.5, outside the wall.
                const float z = fromWall + std::copysign(halfWall, fromWall);
                m_player->SetPathPosition(m_world.At(TestWorld::kMiddle.x + x, TestWorld::kMiddle.z + z));
                m_world.Frame();
                unsigned targetId = door.GetObjectId();
                m_mind->HandleActionFromMouse(false, true, false, false, door.GetCoords(), targetId);
                for (int i = 0; i < 300 && door.IsClosed(); ++i) m_world.Frame();
                EXPECT_FALSE(door.IsClosed()) << halfWall << " " << x << " " << z;
                // The product is positive only if he ends on the side where he began: from -1.5 to
                // -0.8 gives 1.2, but from -1.5 to 0.8 gives -1.2.
                EXPECT_GT((m_player->GetCoords().GetRegionPosition().z - TestWorld::kMiddle.z) * z, 0)
                    << "he went round";
                ObjectManager::DestroyObject(targetId);
                m_world.Frame();
            }
        }
        // One pair of walls serves the twenty tries of its thickness and has to go before the next
        // pair takes the same place.
        for (Decoration* wall : walls) ObjectManager::DestroyObject(wall);
        m_world.Frame();
    }
}

}  // namespace
}  // namespace GAME
