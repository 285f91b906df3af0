/*
 * Checks places that react to a character coming near: markers and respawn points that bind to the
 * player, and a travel gate that lights up for him. Objects are planned before Enter builds the
 * level, then looked up by their unique id, since Revisit makes them anew and an old reference
 * would not do. Players are moved and frames run to set off the binding. What must last is checked
 * over a second visit or through a saved player.
 */
#include "engine/data/CheckedStream.h"
#include "game/world/places/BindingInteractable.h"
#include "game/world/places/StaticTeleporter.h"
#include "tests/world/VisitFixture.h"

namespace GAME {

// Binds everybody, and remembers whom.
class GuestBook : public BindingInteractable {
    GAME_CLASS(GuestBook)
public:
    GuestBook() { KeepRegistrations(); }
    bool IsBindingEnabled() const override { return true; }
    // The count is at least 1 after the increment, so the result is true and the binding counts as
    // done.
    bool BindToCharacter(Character*) override { return ++numBound; }
    int numBound = 0;
};
REGISTER_CLASS(GuestBook, BindingInteractable)

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

using BindingTest = VisitFixture;

TEST_F(BindingTest, APlayerComesBackAtTheRespawnPointThatHePassedLast) {
    const UniqueId west = Plan<StaticRespawner>({}, {-30, 0, 0}), east = Plan<StaticRespawner>({}, {30, 0, 0});
    const auto pass = [&](float x) {
        // 4 away is within the default reach of 5.
        MovePlayer({x, 0, 4});
        m_world.Frame();
    };
    Enter();
    EXPECT_FALSE(m_player->IsRespawnUIDKnown(west));
    // The second pass at west changes nothing, so east stays current. After Revisit the same pass
    // binds again and makes west current.
    for (const float x : {-30.0f, 30.0f, -30.0f}) pass(x);
    EXPECT_TRUE(m_player->IsCurrentRespawnPoint(east)) << "each binds once in a visit";
    Revisit();
    pass(-30);
    EXPECT_TRUE(m_player->IsCurrentRespawnPoint(west));

    pass(0);
    // The player dies at x = 0, away from both points, so coming back near x = -30 shows that the
    // bound one was used.
    m_player->SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    ASSERT_TRUE(WaitFor([&] { return !m_player->IsAlive(); }));
    ASSERT_TRUE(WaitFor([&] { return m_player->IsAlive(); }));
    EXPECT_LT(World::GetDistance(m_player->GetCoords(), At({-30, 0, 0})), 2);
}

TEST_F(BindingTest, OnlyTheLocalPlayerLearnsAPlaceAndOnlyOneWithAnId) {
    const UniqueId marker = Plan<StaticMarker>({{"bindRadius", 10}}), point = Plan<StaticRespawner>({});
    Enter({0, 0, 12});
    Player& guest = SpawnPlayer({});
    guest.SetCoords(WorldCoords(At({})));
    m_world.Frames(2);
    EXPECT_THAT(guest.GetMarkerUIDs(), IsEmpty());
    EXPECT_THAT(m_player->GetMarkerUIDs(), IsEmpty());

    MovePlayer({0, 0, 9});
    m_world.Frame();
    EXPECT_THAT(m_player->GetMarkerUIDs(), ElementsAre(marker));
    EXPECT_FALSE(m_player->IsRespawnUIDKnown(point)) << "five metres by default";

    MovePlayer({0, 0, 3});
    m_world.Frame();
    StandAt(1);
    // This one is put down during play and has no id of its own, so it can't replace the known
    // point although the player stands close to it.
    Place<StaticRespawner>();
    EXPECT_TRUE(m_player->IsCurrentRespawnPoint(point));
}

TEST_F(BindingTest, RegistrationsOutlastAVisitUnlessTheirCountIsDamaged) {
    const UniqueId id = Plan<GuestBook>({});
    Enter();
    m_world.Frames(3);
    EXPECT_EQ(Find<GuestBook>(id)->numBound, 1);
    Revisit();
    GuestBook& book = *Find<GuestBook>(id);
    // The new object starts at 0 and stays there: the registration came back with the level, so
    // the player isn't bound again.
    EXPECT_EQ(book.numBound, 0);

    // The count announces far more entries than the single number that follows. Reading has to
    // fail and leave the earlier registrations as they were.
    const uint32_t damaged[] = {0x7FFFFFFF, 5};
    BinaryReader reader(damaged, sizeof damaged);
    book.RestoreState(reader, Entity::kAfterLoad);
    EXPECT_TRUE(reader.HasFailed());
    EXPECT_TRUE(book.IsCharacterRegistered(GetPlayerId()));
}

TEST_F(BindingTest, ARespawnPointIsOnTheMapWhenItHasAName) {
    m_world.Text("tagWell", L"Well");
    EXPECT_THAT(GetMapEntries(Place<StaticRespawner>()), IsEmpty());
    const auto entries = GetMapEntries(Place<StaticRespawner>({{"description", "tagWell"}}));
    ASSERT_EQ(entries.size(), 1u);
    EXPECT_EQ(entries[0].kind, 4);
    EXPECT_EQ(entries[0].label, L"Well");
}

class GateTest : public VisitFixture {
protected:
    GateTest() {
        for (const char* effect : {"dim", "lit", "barred"})
            m_world.Record(effect, {{"Class", "EffectEntity"}, {"looping", true}, {"boxExtents", {1, 8, 1}}});
        // Keep the spelling of dormatSound: the tests expect its "hum" from the dormant gate. The
        // locked state has an effect but no sound, so its look is a single name.
        m_id = Plan<StaticTeleporter>({{"dormantEffect", "dim"},
                                       {"dormatSound", "hum"},
                                       {"activeEffect", "lit"},
                                       {"activeSound", "roar"},
                                       {"lockedEffect", "barred"},
                                       {"radius", 2}});
    }
    StaticTeleporter& GetGate() const { return *Find<StaticTeleporter>(m_id); }
    // Once the look before has faded.
    std::vector<std::string> GetLook() {
        Seconds(3.2f);
        std::vector<std::string> look = GetAttached(GetGate());
        std::erase(look, "");  // the sound entity
        for (const Voice& voice : gEngine->GetSoundManager()->GetVoices()) look.push_back(voice.record);
        return look;
    }

    UniqueId m_id;
};

TEST_F(GateTest, ItLightsUpForWhoComesNearAndStaysLitInHisSave) {
    const auto& clicks = m_world.Capture<GameEvent_TravelGate>();
    Enter({0, 0, 20});
    EXPECT_THAT(GetLook(), ElementsAre("dim", "hum"));
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), Not(Contains(9u)));
    const auto entries = GetMapEntries(GetGate());
    ASSERT_EQ(entries.size(), 1u);
    EXPECT_EQ(entries[0].kind, 3);
    EXPECT_EQ(entries[0].position, At({}));

    Click(GetGate());
    ASSERT_TRUE(WaitFor([&] { return !clicks.empty(); }));
    EXPECT_EQ(clicks[0].gateId, GetGate().GetObjectId());
    EXPECT_THAT(GetLook(), ElementsAre("lit", "roar"));
    EXPECT_THAT(gGameEngine->GetUnlockedTutorialPages(), Contains(9u));
    GetGate().RequestToUse(SpawnPlayer({}).GetObjectId());
    EXPECT_EQ(clicks.size(), 1u) << "a guest opens no window here";

    CheckedWriter save;
    m_player->SaveNewFormatData(save);
    Leave();
    m_player = &SpawnPlayer({});
    m_player->SetIsControllingCharacter(true);
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(save.GetData().data(), save.GetData().size()) && m_player->LoadNewFormatData(reader));
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(GetPlayerId());
    // At 50 away the new player is too far to light the gate, so its look can come from the loaded
    // save alone.
    Enter({0, 0, 50});
    EXPECT_THAT(GetLook(), ElementsAre("lit", "roar"));
}

TEST_F(GateTest, ALockChangesItsLookAndIsKeptWithTheLevel) {
    const auto& clicks = m_world.Capture<GameEvent_TravelGate>();
    Enter({0, 0, 20});
    GetGate().SetLocked(true);
    Revisit();
    EXPECT_THAT(GetLook(), ElementsAre("barred"));
    EXPECT_FALSE(GetGate().IsOfInterest());
    EXPECT_FALSE(GetGate().IsActiveForMainPlayer()) << "though he stands at it";
    GetGate().RequestToUse(GetPlayerId());
    EXPECT_THAT(clicks, IsEmpty());

    GetGate().SetLocked(false);
    EXPECT_THAT(GetLook(), ElementsAre("lit", "roar"));
    // Out of reach, the gate still returns to its lit look after the lock: having been lit once is
    // remembered apart from the lock and from nearness.
    MovePlayer({0, 0, 20});
    GetGate().SetLocked(true);
    EXPECT_THAT(GetLook(), ElementsAre("barred"));
    GetGate().SetLocked(false);
    EXPECT_THAT(GetLook(), ElementsAre("lit", "roar"));
}

TEST_F(GateTest, ItIsPickedByItsRadiusHoweverLargeItsEffect) {
    Enter({0, 0, 20});
    EXPECT_EQ(GetGate().GetRegionBoundingBox(), (ABBox{kCentre, {2, 8, 2}}));
    constexpr float kMiss = std::numeric_limits<float>::infinity();
    // The ray runs along z. From z = -10 it meets the radius of 2 after 8, and from inside at 0.
    // Starting 3 up it passes over, although the bounding box reaches 8 up, and from z = 10 it
    // leads away. The surface is set to 100 even on a miss.
    const struct {
        Vec3 from;
        float distance;
    } cases[] = {{{0, 1, -10}, 8}, {{1, 1, 1}, 0}, {{0, 3, -10}, kMiss}, {{0, 1, 10}, kMiss}};
    for (const auto& [from, distance] : cases) {
        Intersection hit;
        GetGate().GetIntersection({kCentre + from, {0, 0, 1}}, hit, kSurfaceDefault, false);
        EXPECT_EQ(hit.distance, distance) << from.y << " " << from.z;
        EXPECT_EQ(hit.surface, 100u);
    }
}

}  // namespace
}  // namespace GAME
