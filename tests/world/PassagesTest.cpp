/*
 * Sends the player through three kinds of passage and checks whether each takes him out of the
 * level. The passages are planned as world text, the first visit reads it, and then instance
 * groups tie them to their exit. The test opens or locks them, tries them before and after a
 * revisit, and finally compares a replicated copy of each with the expected state. They are looked
 * up by unique id each time, since a revisit voids references into the level.
 */
#include "engine/world/InstanceGroups.h"
#include "game/core/DialogManager.h"
#include "game/world/DungeonEntrance.h"
#include "game/world/DynamicTeleporter.h"
#include "game/world/FixedItemTeleport.h"
#include "tests/world/VisitFixture.h"

namespace GAME {
namespace {

constexpr UniqueId kExit{{7, 0, 0, 0}};

// An entrance, a boat and a teleporter, all to one place.
class PassagesTest : public VisitFixture {
protected:
    PassagesTest() {
        PlanLine("region id=11 size=100,20,100 offset=5000,0,0");
        InstanceGroupManager& groups = *InstanceGroupManager::Get();
        m_entrance = Plan<DungeonEntrance>(
            {{"openAnimation", "open.anm"}, {"closeAnimation", "close.anm"}, {"mesh", "wall.msh"}});
        m_boat = Plan<FixedItemTeleport>({{"staticPortal", true}}, {20, 0, 0});
        m_teleporter = Plan<DynamicTeleporter>({{"active", true}}, {-20, 0, 0});
        Enter();
        // The exit is just an id with a place in region 11. Its first word is 7, while the ids
        // from Plan begin with 0, so the two can't collide.
        groups.SetEntityData(kExit, {.regionId = 11, .position = {30, 0, 40}});
        groups.AddGroup("Boats", {m_boat, kExit});
        for (const auto& [type, id] :
             {std::pair{"Dungeon Entrances", m_entrance}, {"Dynamic Teleporters", m_teleporter}})
            groups.AddChild(groups.AddGroup(type, {id}), groups.AddGroup(type, {kExit}));
    }
    // Whether it takes who uses it away. He comes back.
    bool LeadsAway(FixedActor& passage) {
        // MovePlayer counts from the centre, so the centre is subtracted first: for the boat he
        // goes to 20,0,2.
        MovePlayer(passage.GetCoords().GetRegionPosition() - kCentre + Vec3{0, 0, 2});
        m_world.Frame();
        passage.RequestToUse(GetPlayerId());
        m_world.Frame();
        if (gGameEngine->GetDialogManager()->GetCurrentDialog()) gGameEngine->GetDialogManager()->Answer(1);
        m_world.Frames(30, 100);
        const bool isAway = m_player->GetRegion() != m_level;
        MovePlayer({0, 0, 3});
        m_world.Frame();
        return isAway;
    }

    UniqueId m_entrance, m_boat, m_teleporter;
};

TEST_F(PassagesTest, LeadAwayWhenTheyAreOpenAlsoAfterAVisitElsewhereAndOnAClient) {
    for (const bool isOpen : {true, false}) {
        auto& entrance = *Find<DungeonEntrance>(m_entrance);
        entrance.SetLocked(!isOpen);
        isOpen ? entrance.Open() : entrance.Close();
        Find<FixedItemTeleport>(m_boat)->SetLock(!isOpen);
        // This outlasts the one-second clips, so the entrance has stopped moving before its state
        // is read.
        Seconds(1.2f);
        for (const char* when : {"at once", "after a visit elsewhere"}) {
            EXPECT_EQ(Find<DungeonEntrance>(m_entrance)->IsOpen(), isOpen) << when;
            EXPECT_EQ(Find<DungeonEntrance>(m_entrance)->IsLocked(), !isOpen) << when;
            EXPECT_EQ(LeadsAway(*Find<FixedActor>(m_entrance)), isOpen) << when;
            EXPECT_EQ(LeadsAway(*Find<FixedActor>(m_boat)), isOpen) << when;
            EXPECT_TRUE(LeadsAway(*Find<FixedActor>(m_teleporter))) << when;
            Revisit();
        }
        // A copy carries the unique id of its original, so each original is looked up before its
        // own copy exists.
        const auto& gate = Replicate(*Find<DungeonEntrance>(m_entrance));
        EXPECT_EQ(gate.GetUniqueID(), m_entrance);
        EXPECT_EQ(gate.IsOpen(), isOpen);
        EXPECT_EQ(gate.IsLocked(), !isOpen);
        const auto& boat = Replicate(*Find<FixedItemTeleport>(m_boat));
        EXPECT_EQ(boat.GetUniqueID(), m_boat);
        EXPECT_EQ(boat.IsLocked(), !isOpen);
        const auto& teleporter = Replicate(*Find<DynamicTeleporter>(m_teleporter));
        EXPECT_EQ(teleporter.GetUniqueID(), m_teleporter);
        EXPECT_TRUE(teleporter.IsOfInterest());
        Revisit();  // without the copies
    }
}

}  // namespace
}  // namespace GAME
