/*
 * Places doors, levers and dungeon entrances in a small world, moves them by a player's use, a
 * quest's order or a direct call, lets time run and then looks at their state, the path mesh and
 * what can pass them. The waits carry meaning: a check right after an order sees the thing still
 * moving, while 1.1 seconds are enough for a clip to end. The dungeon tests build on the door
 * fixture and add a second region with three exits, tied to the entrance by groups of ids.
 */
#include "engine/navigation/NavManager.h"
#include "engine/world/InstanceGroups.h"
#include "game/core/GameTypes.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "game/world/DungeonEntrance.h"
#include "game/world/FixedDoor.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

class FixedDoorTest : public UseFixture {
protected:
    explicit FixedDoorTest(const TestWorld::Settings& settings = {}) : UseFixture(settings) {}

    // The caller's entries come first and the three standard ones after them. No test here passes
    // one of these three keys as well; the sliding door, which needs other clips, spells out its
    // whole record.
    static std::vector<LoadTable::Entry> MakeRecord(std::vector<LoadTable::Entry> more = {}) {
        more.insert(more.end(), {{"openAnimation", "open.anm"}, {"closeAnimation", "close.anm"}, {"mesh", "wall.msh"}});
        return more;
    }
    // Its leaf has moved out of the doorway at the end of its opening animation.
    std::vector<LoadTable::Entry> MakeSlidingRecord(bool isOpen = false) {
        // The clips run at thirty frames a second, so this one lasts one second and its Obstacle
        // callback comes after half of it. The last key moves the leaf 40 units along z.
        m_world.Record("aside.anm", {{"length", 30},
                                     {"callbackNames", {"Obstacle"}},
                                     {"callbackFrames", {15}},
                                     {"keyBones", {"leaf"}},
                                     {"keyFrames", {29}},
                                     {"keyCoords", {0, 0, 40, 0, 0, 0}}});
        m_world.Record("leaf.msh", {{"boneNames", {"leaf"}}, {"hitBones", {"leaf"}}, {"hitExtents", {3, 1, 0.25f}}});
        return {
            {"openAnimation", "aside.anm"}, {"closeAnimation", "close.anm"}, {"mesh", "leaf.msh"}, {"open", isOpen}};
    }
    // The point lies two units beside the middle, still within the leaf's hit extent of 3, so it
    // is free only once the obstacle is gone.
    bool IsWayFree() const {
        return NavManager::Get()->IsPointOnPathMesh({&m_world.GetRegion(), TestWorld::kMiddle + Vec3{2, 0, 0}});
    }
};

TEST_F(FixedDoorTest, AUseOpensAndClosesIt) {
    // The lever stands nine units away from the door, and both are driven through the base class
    // they share.
    FixedSwitch* const both[] = {&Place<FixedDoor>(MakeRecord()), &Place<FixedLever>(MakeRecord(), {0, 0, -9})};
    for (FixedSwitch* door : both) {
        door->RequestToUse(GetPlayerId());
        EXPECT_EQ(door->GetOpenCloseState(), FixedSwitch::State::Opening);
        // Comes while the state is still Opening. If it counted as an order to close, the door
        // would not stand open 1.1 seconds later.
        door->RequestToUse(GetPlayerId());
        Seconds(1.1f);
        EXPECT_TRUE(door->IsOpen()) << "who is too fast changes nothing";
        door->RequestToUse(GetPlayerId());
        Seconds(1.1f);
        EXPECT_TRUE(door->IsClosed());
    }
}

TEST_F(FixedDoorTest, NoShotAndNoLookPassesItAtAnyAngle) {
    m_world.Record("gate.msh", {{"boxExtents", {3, 2, 0.15f}}, {"hitBones", {""}}, {"hitExtents", {3, 2, 0.15f}}});
    m_world.Record("bolt", {{"Class", "ProjectileBase"}, {"actorRadius", 0.05f}, {"actorHeight", 0.1f}});
    Place<FixedDoor>({{"mesh", "gate.msh"}});
    for (const float angle : {1.57f, 1.0f, 0.52f, 0.26f, 0.1f, 0.03f}) {
        // An angle of 1.57 goes almost straight through the gate along z, and 0.03 almost runs
        // along its face.
        const Vec3 direction{std::cos(angle), 0, std::sin(angle)};
        for (float x = -2.5f; x <= 2.5f; x += 0.25f) {
            // Each line is aimed at a point on the gate's front face, which lies at z -0.15, and
            // starts 8 units before it. The flattest one begins at about z -0.39. The targets
            // reach from -2.5 to 2.5, inside the gate's extent of 3, so no line may slip past its
            // edge.
            const Vec3 from = TestWorld::kMiddle + Vec3{x, 1, -0.15f} - direction * 8;
            EXPECT_FALSE(gEngine->GetWorld()->CheckLOS({{&m_world.GetRegion(), from}, direction}, 20))
                << angle << " " << x;

            ProjectileBase& bolt = m_world.Spawn<ProjectileBase>("bolt", from);
            bolt.SetGravityEnabled(false);
            bolt.SetPhysicsSimulation(Entity::kThrownSimulation);
            bolt.SetMotion(direction * 30);
            // Without gravity the bolt flies straight, and 30 units a second for 0.4 seconds make
            // 12 units, 4 more than it needs to reach the gate.
            Seconds(0.4f);
            // A bolt that is stopped is no longer simulated. This check matters most at the
            // flattest angle, where one that flew on would only have come to about z -0.03 and
            // would still pass the check of its position.
            EXPECT_FALSE(bolt.PhysicsIsSimulated()) << angle << " " << x;
            EXPECT_LT(bolt.GetCoords().GetRegionPosition().z, TestWorld::kMiddle.z) << angle << " " << x;
            ObjectManager::DestroyObject(&bolt);
        }
    }
}

TEST_F(FixedDoorTest, ItsRecordSaysWhoMayUseItWhen) {
    // Each record is tried on two doors: opens tells whether one use opens a closed door, and
    // closes whether one use closes an open door. With an interaction of Open, the first succeeds
    // and the second is refused.
    const struct {
        std::vector<LoadTable::Entry> record;
        float side;  // of the player
        bool opens, closes;
    } cases[] = {
        {{{"interaction", "Open"}}, 3, true, false}, {{{"interaction", "Close"}}, 3, false, true},
        {{{"direction", "Front"}}, 3, true, true},   {{{"direction", "Front"}}, -3, false, false},
        {{{"direction", "Back"}}, 3, false, false},  {{{"direction", "Back"}}, -3, true, true},
        {{{"locked", true}}, 3, false, false},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        const auto& c = cases[i];
        StandAt(c.side);
        auto& door = Place<FixedDoor>(MakeRecord(c.record));
        door.RequestToUse(GetPlayerId());
        Seconds(1.1f);
        EXPECT_EQ(door.IsOpen(), c.opens) << i;

        // The extra entry goes into a copy, since the cases are const and the closed door has to
        // be made without it.
        auto& open = Place<FixedDoor>(MakeRecord([&] {
            auto record = c.record;
            record.emplace_back("open", true);
            return record;
        }()));
        open.RequestToUse(GetPlayerId());
        Seconds(1.1f);
        EXPECT_EQ(open.IsClosed(), c.closes) << i;
    }
}

TEST_F(FixedDoorTest, WithoutAClipItStaysAsItIs) {
    auto& door = Place<FixedDoor>({{"mesh", "wall.msh"}});
    EXPECT_FALSE(door.Open());
    EXPECT_FALSE(door.Close());
    Seconds(0.1f);
    EXPECT_TRUE(door.IsClosed());
}

TEST_F(FixedDoorTest, ItBarsTheWayWhileItIsClosed) {
    auto& door = Place<FixedDoor>(MakeSlidingRecord());
    EXPECT_FALSE(IsWayFree());
    door.Open();
    // The callback falls at 0.5 seconds. The checks come at 0.4, just before it, at 0.6, just
    // after it, and at 1.2, when the clip has ended.
    Seconds(0.4f);
    EXPECT_FALSE(IsWayFree()) << "the clip tells when";
    Seconds(0.2f);
    EXPECT_TRUE(IsWayFree());
    Seconds(0.6f);
    EXPECT_TRUE(door.IsOpen());
    EXPECT_TRUE(IsWayFree());
}

TEST_F(FixedDoorTest, OneThatItsRecordOpensStandsOpen) {
    const auto& lever = Place<FixedLever>(MakeSlidingRecord(/*isOpen=*/true), {0, 0, -9});
    // The lever stands at z -9 and its leaf has moved by 40, which puts it 31 past the middle. Had
    // only the state been set and not the pose, the leaf would still be at -9.
    EXPECT_GT(lever.GetHitBox(0).frame.origin.z, TestWorld::kMiddle.z + 30);
    Place<FixedDoor>(MakeSlidingRecord(/*isOpen=*/true));
    EXPECT_TRUE(IsWayFree());
}

TEST_F(FixedDoorTest, AQuestThatAsksForTheStateItHasChangesNothing) {
    // The lock would refuse a player's use, but a quest's order moves the door all the same.
    auto& door = Place<FixedDoor>(MakeRecord({{"locked", true}}));
    const auto order = [&](bool open) {
        gGameEngine->GetNetworkInterface()->QuestCommandOpenDoor(door.GetObjectId(), open);
    };
    order(false);
    EXPECT_TRUE(door.IsClosed());
    EXPECT_FALSE(IsWayFree());
    for (const bool open : {true, false}) {
        for (int i = 0; i < 3; ++i) {  // to start it, while it moves, and when it has arrived
            order(open);
            // The orders come at 0, 0.6 and 1.2 seconds, and the state is checked at 1.8, so a
            // repeated order that restarted or reversed the movement would show.
            Seconds(0.6f);
        }
        EXPECT_TRUE(open ? door.IsOpen() : door.IsClosed()) << open;
    }
}

TEST_F(FixedDoorTest, ItClosesByItselfAndIsSavedClosed) {
    auto& door = Place<FixedDoor>(MakeRecord({{"autoClose", true}, {"autoClosePeriod", 2}}));
    door.Open();
    Seconds(1.5f);
    EXPECT_TRUE(door.IsOpen());
    // Opening, waiting and closing take no more than 1 + 2 + 1 = 4 seconds, and this wait ends at
    // 4.3.
    Seconds(2.8f);
    EXPECT_TRUE(door.IsClosed());
    door.Open();
    Seconds(1.5f);
    FixedDoor& restored = Reload(door);
    EXPECT_TRUE(restored.IsClosed());
    restored.SetAutoClose(false);
    restored.Open();
    Seconds(1.5f);
    // The record still asks for closing after 2 seconds, so a door that is open after 4 shows that
    // the changed setting was saved with it.
    const FixedDoor& kept = Reload(restored);
    Seconds(4);
    EXPECT_TRUE(kept.IsOpen()) << "as a script wants it";
}

TEST_F(FixedDoorTest, ALevelComesBackWithItsDoorsAsTheyStood) {
    auto& opened = Place<FixedDoor>(MakeRecord());
    auto& closed = Place<FixedLever>(MakeRecord({{"open", true}}));
    auto& opening = Place<FixedDoor>(MakeRecord({{"locked", true}}), {0, 0, 9});
    opened.Open();
    closed.Close();
    closed.SetLocked(true);
    Seconds(1.1f);
    opening.Open();
    // Reloading one door takes the whole level out and back, which ends the references to the
    // other two. Their ids are noted first, to find them again.
    const unsigned leverId = closed.GetObjectId(), openingId = opening.GetObjectId();
    EXPECT_TRUE(Reload(opened).IsOpen());
    // It had only begun to open when the level went, and it comes back fully open instead of going
    // on from where it was.
    EXPECT_TRUE(ObjectManager::GetObject<FixedDoor>(openingId)->IsOpen());
    const auto& lever = *ObjectManager::GetObject<FixedLever>(leverId);
    EXPECT_TRUE(lever.IsClosed());
    EXPECT_TRUE(lever.IsLocked());
}

// --- Dungeon entrances ----------------------------------------------------------------------------------------------

class DungeonEntranceTest : public FixedDoorTest {
protected:
    // The id under which the entrance is listed in the groups. An entrance finds its exits only
    // after SetUniqueID has given it this id.
    static constexpr UniqueId kSelf{{0, 0, 0, 1}};

    DungeonEntranceTest()
        : FixedDoorTest({.gameEngine = {{"factionLevelValues", {-300, -200, -100, 0, 100, 200, 300, 400}}}}) {
        m_dungeon = gEngine->GetWorld()->AddRegion(
            {.id = 2, .name = "dungeon", .offset = {5000, 0, 0}, .size = {100, 50, 100}});
        InstanceGroupManager& groups = *InstanceGroupManager::Get();
        std::vector<UniqueId> exits;
        for (uint32_t i = 1; i <= 3; ++i) {
            exits.push_back({{0, 0, i, 2}});
            // The exits lie at x 10, 20 and 30. None is at 0, which Pass returns for a player who
            // has not left.
            groups.SetEntityData(exits.back(), {.regionId = 2, .position = {10.0f * i, 0, 20}});
        }
        // The entrance is in a group of its own, and the exits form a child of that group; the way
        // from entrance to exit leads through both.
        const int own = groups.AddGroup("Dungeon Entrances", {kSelf});
        groups.AddChild(own, groups.AddGroup("Dungeon Entrances", exits));
    }

    // The entrance starts open, so the first use already leads through it.
    DungeonEntrance& PlaceEntrance(std::vector<LoadTable::Entry> record = {}) {
        record.emplace_back("open", true);
        auto& entrance = Place<DungeonEntrance>(MakeRecord(record));
        entrance.SetUniqueID(kSelf);
        return entrance;
    }
    // Where the player comes out; 0 when he stays.
    float Pass(DungeonEntrance& entrance) {
        StandAt(2);
        entrance.RequestToUse(GetPlayerId());
        // Thirty frames of 100 ms give the passage three seconds.
        m_world.Frames(30, 100);
        return m_player->GetRegion() == m_dungeon ? m_player->GetCoords().GetRegionPosition().x : 0;
    }

    Region* m_dungeon;
};

TEST_F(DungeonEntranceTest, APlayerAlwaysComesOutWhereHeDidTheFirstTime) {
    DungeonEntrance& entrance = PlaceEntrance();
    const float exit = Pass(entrance);
    EXPECT_GT(exit, 0);
    // If each pass drew evenly among the three exits, five in a row would match the first only
    // once in 243 times.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(Pass(entrance), exit);
}

TEST_F(DungeonEntranceTest, AClosedOneIsOpenedFirst) {
    auto& entrance = Place<DungeonEntrance>(MakeRecord());
    entrance.SetUniqueID(kSelf);
    // The first use is spent on opening, and the player stays where he is; it takes the second to
    // go through.
    EXPECT_EQ(Pass(entrance), 0);
    EXPECT_TRUE(entrance.IsOpen());
    EXPECT_GT(Pass(entrance), 0);
}

TEST_F(DungeonEntranceTest, TheLogTellsOfOneThatLeadsNowhere) {
    DungeonEntrance& entrance = PlaceEntrance();
    entrance.SetUniqueID({{0, 0, 1, 2}});  // an exit, without a group of its own
    EXPECT_EQ(Pass(entrance), 0);
    EXPECT_TRUE(m_world.HasLogged("a dungeon entrance without a group of exits"));
}

TEST_F(DungeonEntranceTest, ItCanAskForAStanding) {
    DungeonEntrance& entrance = PlaceEntrance({{"factionRequired", "Survivors"}, {"factionStanding", "friendly"}});
    FactionPack& standings = m_player->GetFactionPack();
    standings.SetValue(FactionType::Survivors, 99);
    EXPECT_EQ(Pass(entrance), 0);
    // An assertion, not an expectation, because the next line reads the first element.
    ASSERT_EQ(gGameEngine->GetUINotifications().size(), 1u);
    EXPECT_EQ(gGameEngine->GetUINotifications()[0].text, L"tagFactionDoorLocked");
    // The standing called friendly begins at 100, one of the level values that the fixture sets,
    // so 99 just misses it.
    standings.SetValue(FactionType::Survivors, 100);
    EXPECT_GT(Pass(entrance), 0);
}

}  // namespace
}  // namespace GAME
