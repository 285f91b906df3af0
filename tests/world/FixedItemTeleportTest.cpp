/*
 * Checks the things that carry a player away, and the graves and quest objects that share their
 * way of being used. Portals find their destination through groups of unique ids: the fixture
 * registers where the far id lies, a test joins it with the portal's own id, and a use then moves
 * the player, at once or after a dialog. Riftgates and graves are instead created by the game
 * engine for an owner and under a given object id, by which the tests look them up again. What
 * follows a use is read from dialogs, captured events, logs and the player's position.
 */
#include "engine/navigation/NavManager.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/InstanceGroups.h"
#include "game/core/DialogManager.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/world/DynamicTeleporter.h"
#include "game/world/FixedItemGravestone.h"
#include "game/world/FixedItemQuestObject.h"
#include "game/world/FixedItemTeleport.h"
#include "tests/world/UseFixture.h"

namespace GAME {
namespace {

constexpr const char* kRiftgate = "records/level art/riftgates/riftgate_personal.dbr";
// Tests give the first id to the portal they place. The second has no entity here, only the data
// that the fixture registers for it.
constexpr UniqueId kHere{{0, 0, 0, 1}}, kThere{{0, 0, 0, 2}};

class PortalTest : public UseFixture {
protected:
    // Graves and riftgates get the mesh of a wall, so that they have a body that could block a
    // path. The destination is known by its region and position alone, which is all that a journey
    // to it has to go by.
    PortalTest()
        : UseFixture({.gameEngine = {{"gravestoneRecord", "grave"}},
                      .records = {
                          {"grave", {{"Class", "FixedItemGravestone"}, {"dissolveTimeMS", 2000}, {"mesh", "wall.msh"}}},
                          {kRiftgate, {{"Class", "FixedItemTeleport"}, {"mesh", "wall.msh"}}}}}) {
        m_far =
            gEngine->GetWorld()->AddRegion({.id = 2, .name = "far", .offset = {5000, 90, 0}, .size = {100, 50, 100}});
        InstanceGroupManager::Get()->SetEntityData(kThere, {.regionId = 2, .position = {30.4f, -0.2f, 40.7f}});
    }
    // Runs three seconds of frames before it looks, so it moves the world on and isn't a mere
    // query. The destination is stored at a height of -0.2, but the player is expected at 0,
    // within a hundredth.
    bool HasArrived() {
        m_world.Frames(30, 100);
        return World::GetDistance(m_player->GetCoords(), {m_far, {30.4f, 0, 40.7f}}) < 0.01f;
    }
    static DialogManager& GetDialogs() { return *gGameEngine->GetDialogManager(); }

    Region* m_far;
};

TEST_F(PortalTest, ABoatFerriesWhoSaysYes) {
    auto& boat = Place<FixedItemTeleport>({{"staticPortal", true}});
    boat.SetUniqueID(kHere);
    boat.RequestToUse(GetPlayerId());
    EXPECT_TRUE(m_world.HasLogged("a boat that was not in a group"));
    m_world.ClearLogs();

    // Both ids in one group make the other one the boat's destination.
    InstanceGroupManager::Get()->AddGroup("Boats", {kHere, kThere});
    // The refusal goes first, because it must leave the player at the boat for the second round.
    for (const bool yes : {false, true}) {
        // The first two clicks fall into the same frame and the third into the next, so both a
        // double click and a late one must not queue another question.
        for (int click = 0; click < 3; ++click) {
            boat.RequestToUse(GetPlayerId());
            if (click > 0) m_world.Frame();
        }
        ASSERT_TRUE(GetDialogs().GetCurrentDialog());
        EXPECT_EQ(GetDialogs().GetCurrentDialog()->text, L"tagSBoatQuestion");
        GetDialogs().Answer(yes);
        EXPECT_EQ(HasArrived(), yes);
        EXPECT_FALSE(GetDialogs().GetCurrentDialog()) << "an impatient player is asked once";
    }
}

TEST_F(PortalTest, ARiftgateIsForItsOwnersParty) {
    auto& travels = m_world.Capture<GameEvent_TravelGate>();
    const unsigned stranger = SpawnPlayer({0, 0, 9}).GetObjectId();
    // Gate 60 belongs to the player and gate 61 to a stranger who is not in his party.
    gGameEngine->CreateFixedItemTeleport(m_player->GetCoords(), GetPlayerId(), 60, "", 0);
    gGameEngine->CreateFixedItemTeleport(m_player->GetCoords(), stranger, 61, "", 0);
    m_world.Frame();
    ObjectManager::GetObject<FixedItemTeleport>(61)->RequestToUse(GetPlayerId());
    EXPECT_TRUE(travels.empty());
    ASSERT_TRUE(GetDialogs().GetCurrentDialog());
    EXPECT_EQ(GetDialogs().GetCurrentDialog()->text, L"tagRiftgateError01");
    // His own gate lets him travel without a question, and the event counts that journey alone.
    ObjectManager::GetObject<FixedItemTeleport>(60)->RequestToUse(GetPlayerId());
    EXPECT_EQ(travels.size(), 1u);
}

TEST_F(PortalTest, AForgottenRiftgateLocksItselfAndLeaves) {
    gGameEngine->CreateFixedItemTeleport(m_player->GetCoords(), GetPlayerId(), 60, "", 0);
    m_world.Frames(3, 50);
    gGameEngine->DestroyFixedItemTeleport(60);
    const auto* gate = ObjectManager::GetObject<FixedItemTeleport>(60);
    // Asking for its destruction doesn't remove the gate at once, so the pointer stays good until
    // the last frame below.
    ASSERT_TRUE(gate);
    EXPECT_FALSE(gate->IsLocked());
    // One frame of 50 ms locks it, so nobody can enter while it fades. It still exists after 300
    // ms and is gone after 350.
    m_world.Frame(50);
    EXPECT_TRUE(gate->IsLocked());
    m_world.Frames(5, 50);
    EXPECT_TRUE(ObjectManager::GetObject(60));
    m_world.Frame(50);
    EXPECT_FALSE(ObjectManager::GetObject(60));
}

TEST_F(PortalTest, TheLastPortalEndsTheGameForWhoSaysYes) {
    struct : GameUIInterface {
        void EndGame(int) override { hasEnded = true; }
        bool hasEnded = false;
    } ui;
    // The engine keeps a pointer to this local object, so it must be taken back before the test
    // returns.
    gGameEngine->SetUI(&ui);
    auto& portal = Place<FixedItemTyphonPortal>();
    // Saying no comes first: the game can't end twice, and the flag is never reset between the
    // rounds.
    for (const bool yes : {false, true}) {
        portal.RequestToUse(GetPlayerId());
        ASSERT_TRUE(GetDialogs().GetCurrentDialog());
        GetDialogs().Answer(yes);
        m_world.Frame();
        EXPECT_EQ(ui.hasEnded, yes);
    }
    gGameEngine->SetUI(nullptr);
}

TEST_F(PortalTest, ADynamicTeleporterWakesAndTakesItsUserAway) {
    m_world.Record("glow", {{"Class", "EffectEntity"}, {"looping", true}});
    // Out of reach, the two seconds below must not count towards the activation time of 1.
    StandAt(40);
    auto& teleporter = Place<DynamicTeleporter>({{"activationTime", 1}, {"activeEffect", "glow"}});
    teleporter.SetUniqueID(kHere);
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
    // The two ends stand in two groups of the same name, one the child of the other, and not in
    // one group as with the boat.
    groups.AddChild(groups.AddGroup("Dynamic Teleporters", {kHere}), groups.AddGroup("Dynamic Teleporters", {kThere}));
    Seconds(2);
    EXPECT_FALSE(teleporter.IsOfInterest());
    StandAt(3);
    Seconds(0.9f);
    // After 0.9 of the 1 second it is still waking, so this use must have no effect. At 1.1
    // seconds it is awake, carries its glow, and the same request takes the player away.
    teleporter.RequestToUse(GetPlayerId());
    EXPECT_FALSE(m_player->IsTeleporting());
    Seconds(0.2f);
    EXPECT_TRUE(teleporter.IsOfInterest());
    EXPECT_EQ(teleporter.GetNumAttachedEntities(), 1u);
    teleporter.RequestToUse(GetPlayerId());
    EXPECT_TRUE(HasArrived());
}

TEST_F(PortalTest, ATeleporterThatIsActiveFromTheStartShowsIt) {
    m_world.Record("glow", {{"Class", "EffectEntity"}, {"looping", true}});
    auto& teleporter = Place<DynamicTeleporter>({{"active", true}, {"activeEffect", "glow"}});
    EXPECT_TRUE(teleporter.IsOfInterest());
    // No time passes before this, so the effect must come with the placement and not with an
    // awakening.
    EXPECT_EQ(teleporter.GetNumAttachedEntities(), 1u);
}

TEST_F(PortalTest, WhetherAScriptHasWokenATeleporterIsKeptWithItsLevel) {
    for (const bool isActive : {true, false}) {
        // The record says the opposite of what the script sets. Whatever is right after the reload
        // can therefore only come from the saved state.
        auto& teleporter = Place<DynamicTeleporter>({{"active", !isActive}});
        teleporter.SetActive(isActive);
        EXPECT_EQ(Reload(teleporter).IsOfInterest(), isActive);
    }
}

TEST_F(PortalTest, ATeleporterTakesOnlyAKnownStateFromTheServer) {
    const std::string record = Write<DynamicTeleporter>({{"active", true}});
    // The record makes the teleporter active, so a state that is refused leaves it of interest.
    // The values 1 and 3 switch it off, while after 0 and 5 it is as the record has it.
    for (const auto& [state, isActive] : {std::pair{0, true}, {1, false}, {3, false}, {5, true}}) {
        SpawnEntityPacket packet;
        NetPacketOutBuffer out(&packet);
        // The reader expects this order: four bytes of state, then the sixteen of the unique id.
        out.AddBytes4(&state);
        out.AddBytes16(kHere.words);
        out.Done();
        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), packet.GetOutBufferSize());
        auto& teleporter = m_world.Make<DynamicTeleporter>(record);
        teleporter.ReadReplicationData(in);
        // Reading only takes the values in; applying them is a step of its own, and the result is
        // looked at after both.
        teleporter.ApplyReplicationData();
        EXPECT_EQ(teleporter.IsOfInterest(), isActive) << state;
    }
}

TEST(PortalEditorTest, PortalsAreLockedThere) {
    // The fixture above builds an ordinary world, so this test makes its own in editor mode. The
    // records don't mention a lock, which leaves the editor as its cause.
    TestWorld world({.editor = true});
    for (const char* kind : {"FixedItemTeleport", "FixedItemTyphonPortal"}) {
        world.Record(kind, {{"Class", kind}});
        const auto& portal = world.Spawn<FixedItem>(kind);
        world.Frame();
        EXPECT_TRUE(portal.IsLocked()) << kind;
    }
}

// --- Graves and quest objects ---------------------------------------------------------------------------------------

TEST_F(PortalTest, AGraveIsItsOwnersAndLeavesAfterTheUse) {
    const unsigned stranger = SpawnPlayer({0, 0, 9}).GetObjectId();
    gGameEngine->CreateGravestone(m_player->GetCoords(), GetPlayerId(), 50);
    m_world.Frame();
    auto* grave = ObjectManager::GetObject<FixedItemGravestone>(50);
    ASSERT_TRUE(grave);
    // A stranger's use changes nothing, and the grave stays valid for its owner.
    grave->RequestToUse(stranger);
    EXPECT_TRUE(grave->IsOfInterest());
    EXPECT_TRUE(gGameEngine->ValidateGravestone(50));
    grave->RequestToUse(GetPlayerId());
    // The owner's use counts at once, though the object remains for a while. With a dissolve time
    // of 2000 ms it is still there after 2.9 seconds and gone after 3.1.
    EXPECT_FALSE(grave->IsOfInterest());
    EXPECT_FALSE(gGameEngine->ValidateGravestone(50));
    Seconds(2.9f);
    EXPECT_TRUE(ObjectManager::GetObject(50));
    Seconds(0.2f);
    EXPECT_FALSE(ObjectManager::GetObject(50));
}

// Whoever left one in a doorway would lock his friends in or out.
TEST_F(PortalTest, GravesAndRiftgatesBlockNoPath) {
    const WorldVec3 graveDoor = m_world.At(500, 500), riftgateDoor = m_world.At(600, 500);
    gGameEngine->CreateGravestone(WorldCoords(graveDoor), GetPlayerId(), 50);
    gGameEngine->CreateFixedItemTeleport(WorldCoords(riftgateDoor), GetPlayerId(), 60, "", 0);
    for (const char* when : {"at once", "after a visit elsewhere"}) {
        m_world.Frames(2);
        // Without this a missing object would pass for one that doesn't block. The second round
        // asks the same of the restored ones, which enter the world by another way than new ones.
        ASSERT_TRUE(ObjectManager::GetObject(50) && ObjectManager::GetObject(60)) << when;
        EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(graveDoor)) << when;
        EXPECT_TRUE(NavManager::Get()->IsPointOnPathMesh(riftgateDoor)) << when;
        ReloadLevel();
    }
}

TEST_F(PortalTest, AQuestObjectIsThereToBeUsedWhileItIsLocked) {
    auto& uses = m_world.Capture<GameEvent_FixedItemUse>();
    auto& stays = Place<FixedItemQuestObject>({{"locked", true}, {"useAction", "Keep"}});
    const auto& vanishes = Place<FixedItemQuestObject>({{"locked", true}, {"useAction", "Dissolve"}});
    // The id is taken before the use, since the object is gone right after it and its reference
    // with it.
    const unsigned vanishingId = vanishes.GetObjectId();
    ObjectManager::GetObject<FixedItem>(vanishingId)->RequestToUse(GetPlayerId());
    EXPECT_FALSE(ObjectManager::GetObject(vanishingId));
    stays.RequestToUse(GetPlayerId());
    stays.RequestToUse(GetPlayerId());
    // One use of the vanishing object and two of the staying one. Here the lock means that it may
    // be used: once it is taken off, the next request isn't announced and the count stays at 3.
    EXPECT_EQ(uses.size(), 3u);
    stays.SetLock(false);
    stays.RequestToUse(GetPlayerId());
    EXPECT_EQ(uses.size(), 3u);
}

}  // namespace
}  // namespace GAME
