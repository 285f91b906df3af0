/*
 * Tests what NPCs do by themselves (wander, pause, watch attractors, talk, trade) and under orders
 * from quests. BuildVillage reads a small level from text and returns its villager, and Reload
 * takes that level out of the world and back in to show what is kept. Move and Animate give tagged
 * orders through the game engine, and TakeReports collects the tags of those that have ended. A
 * reload may replace the characters of the level, so tests look the villager up again by its id.
 * The last test checks the wander points themselves, as the editor sees them.
 */
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/WorldFile.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterMovementManager.h"
#include "game/combat/CombatManager.h"
#include "game/foundation/Chance.h"
#include "game/inventory/EquipManager.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/quests/ScriptableActionKinds.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/places/NpcWanderPoint.h"
#include "tests/monsters/npc/NpcFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A village in a level of its own: a villager at x = 28 with wander points at x = 10, 30 and 50, all at z = 50.
class NpcStatesTest : public NpcFixture {
protected:
    // These match the ids 1 to 4 in the text that BuildVillage reads. Unlike pointers, they still
    // find the entities after a reload.
    static constexpr UniqueId kVillager{{0, 0, 0, 1}};
    static constexpr UniqueId kPoints[] = {{{0, 0, 0, 2}}, {{0, 0, 0, 3}}, {{0, 0, 0, 4}}};

    Npc& BuildVillage(const Entries& villager = {}, float pointRadius = 0) {
        // The records come first, because loading the level creates the entities that are
        // described by them.
        Describe("villager", "Npc", villager);
        m_world.Record("point", {{"Class", "NpcWanderPoint"}, {"radius", pointRadius}});
        ReadWorldText(R"(region id=10 size=100,10,100 offset=2000,0,0
place region=10 record=villager at=28,0,50 id=1
place region=10 record=point at=10,0,50 id=2
place region=10 record=point at=30,0,50 id=3
place region=10 record=point at=50,0,50 id=4
group id=folk type="Npc Wanderers" members=1
group in=folk type="Wander Points" members=2,3,4
group in=folk type="Patrol Points" members=2
)",
                      "village.world", *gEngine->GetWorld());
        // The region lies at an offset of 2000, away from the place where Spawn puts characters.
        // Whoever is to meet the villager has to be brought over with BringToVillage.
        m_village = gEngine->GetWorld()->GetRegionById(10);
        gEngine->GetWorld()->LoadLevel(m_village);
        m_world.Frame();
        return GetVillager();
    }
    static Npc& GetVillager() { return *DynamicCast<Npc>(UniqueIdMap::Get()->GetEntity(kVillager)); }
    template <class T>
    T& BringToVillage(T& character, float x, float z) {
        character.TeleportToLocation(WorldCoords(WorldVec3(m_village, {x, 0, z})));
        return character;
    }
    // Runs no frame, neither between the two steps nor afterwards, so a test can see the level
    // just as it was restored.
    void Reload() {
        gEngine->GetWorld()->UnloadLevel(m_village);
        gEngine->GetWorld()->LoadLevel(m_village);
    }
    // The x of its next destinations.
    std::vector<float> FollowWalks(const Npc& npc, size_t count) {
        // A destination is noted when its x differs from the one before, so the first entry is the
        // walk already under way at the time of the call. If the NPC stops finding new ones, the
        // list stays shorter than count.
        std::vector<float> walks;
        WaitFor([&] {
            const WorldVec3 target = npc.GetPathTarget();
            const float x = target.GetRegionPosition().x;
            if (target.GetRegion() && (walks.empty() || walks.back() != x)) walks.push_back(x);
            return walks.size() == count;
        });
        return walks;
    }

    // Moves and animations carry a tag, which comes back in the event that reports their end.
    void Move(const Character& character, const char* tag, const WorldVec3& place) {
        gGameEngine->QuestCommandMove(tag, character.GetObjectId(), 0, place, false);
    }
    void Animate(const Character& character, const char* tag, AnimationSet_Type type, bool loop) {
        gGameEngine->QuestCommandPlayAnimation(tag, character.GetObjectId(), static_cast<int>(type), loop, false);
    }
    // The tags of the moves, then those of the animations.
    std::vector<std::string> TakeReports() {
        // The frame gives pending events the chance to arrive. The exchange then empties the
        // captured lists, so a tag that turns up in two calls has really been reported twice.
        m_world.Frame();
        std::vector<std::string> tags;
        for (const auto& move : std::exchange(m_moves, {})) tags.push_back(move.idTag);
        for (const auto& animation : std::exchange(m_animations, {})) tags.push_back(animation.idTag);
        return tags;
    }

    // What a conversation makes a priest do.
    void ReadBlessing(ScriptableAction_CastSkill& action) {
        // The clip has its hit at 10 of 30, so the blessing takes effect during the gesture and
        // not at its end. A duration of 60 keeps the buff on well past the waits of the tests.
        m_world.Record("bless.anm", {{"length", 30}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 10}});
        m_world.Record("blessing", {{"Class", "SkillBuff_Passive"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 60}});
        m_world.Record("bless", {{"Class", "Skill_BuffOther"}, {"buffSkillName", "blessing"}});
        // The data of the action is just the name of the skill, so reading it is enough to make
        // the action ready for Execute.
        const Bytes file("bless");
        BinaryReader reader = file.Open();
        action.Read(reader);
    }

    Region* m_village = nullptr;
    std::vector<GameEvent_QuestMoveCompleted>& m_moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    std::vector<GameEvent_QuestAnimationCompleted>& m_animations = m_world.Capture<GameEvent_QuestAnimationCompleted>();
};

TEST_F(NpcStatesTest, WandersRoundItsPointsFromTheNearest) {
    Npc& npc = BuildVillage();
    EXPECT_EQ(GetState(npc), "Idle");
    EXPECT_NEAR(WaitForState(npc, "Wander"), 1000, 20) << "a maximum below the minimum gives the minimum";
    // From x = 28 the nearest point is 30. The NPC then follows the order of the group and starts
    // over at its end: 50, 10, 30.
    EXPECT_THAT(FollowWalks(npc, 4), ElementsAre(30, 50, 10, 30));
    EXPECT_EQ(GetAnimation(npc), "Walk");

    // This is the point at x = 50. The walk to 30 is under way and becomes the first entry of the
    // new list, then 10 follows in place of 50.
    ObjectManager::DestroyObject(UniqueIdMap::Get()->GetEntity(kPoints[2]));
    EXPECT_THAT(FollowWalks(npc, 2), ElementsAre(30, 10));
    // The index still counts the gap: the NPC is at position 2, whose point is missing, and walks
    // to the first one instead.
    EXPECT_EQ(GetController(npc).GetCurrentWanderPoint(), 2u) << "it stands in for the point that is gone";
    for (const UniqueId& point : kPoints) ObjectManager::DestroyObject(UniqueIdMap::Get()->GetEntity(point));
    EXPECT_LT(WaitForState(npc, "Idle"), kNever);
}

TEST_F(NpcStatesTest, WearsTheSameAtEveryVisit) {
    Entries wardrobe{{"chanceToEquipHead", 100}};
    // Six hats of equal weight, one of which is certain to be worn. Drawn anew at each visit, the
    // same one would turn up five times more by luck in just 1 of 7776 runs.
    for (const std::string number : {"1", "2", "3", "4", "5", "6"}) {
        m_world.Record("hat" + number, {{"Class", "ArmorProtective_Head"}});
        wardrobe.emplace_back("chanceToEquipHeadItem" + number, 1);
        wardrobe.emplace_back("lootHeadItem" + number, "hat" + number);
    }
    // The villager is fetched at each call, since a reload comes in between.
    const auto getHat = [] {
        const EquipManager& equipment = GetVillager().GetCombatManager().GetEquipManager();
        return ObjectManager::GetObject(equipment.GetItemId(EquipLocations::Head))->GetObjectName();
    };
    BuildVillage(wardrobe);
    const std::string hat = getHat();
    for (int visit = 0; visit < 5; ++visit) {
        Reload();
        EXPECT_EQ(getHat(), hat);
    }
}

TEST_F(NpcStatesTest, HandsOutTheSameItemAtEveryVisit) {
    m_world.Record("apple", {{"Class", "Item"}});
    // The player stays outside the village and so is not unloaded with it, which keeps the id
    // valid for all three visits.
    const unsigned playerId = SpawnLocalPlayer().GetObjectId();
    BuildVillage().SetDispenseItem(playerId, "apple");
    for (int visit = 1; visit <= 3; ++visit) {
        Reload();
        GetVillager().OnPlayerInteract(playerId, false, false);
        // The items of former visits still exist, so the count rises by one each time. It would
        // stay at 1 if the order to hand something out were lost with the level.
        EXPECT_EQ(m_world.CountObjects("apple"), visit);
    }
}

TEST_F(NpcStatesTest, DrawsItsSpotAtAPointZFirst) {
    Npc& npc = BuildVillage({}, 3);
    SeedGameRand(5);
    // The draws happen from left to right, so the first goes to z. A share between 0 and 1 becomes
    // an offset between -3 and 3: 0.5 gives the point itself, 0.75 gives 1.5 beyond it.
    const float z = 50 + RandomShare() * 6 - 3, x = 30 + RandomShare() * 6 - 3;
    // The same seed repeats the same two draws for the NPC. No frame may run before SetState, or
    // something else could draw from the sequence first.
    SeedGameRand(5);
    GetController(npc).SetState("Wander");
    EXPECT_NEAR(npc.GetPathTarget().GetRegionPosition().x, x, 0.001);
    EXPECT_NEAR(npc.GetPathTarget().GetRegionPosition().z, z, 0.001);
}

TEST_F(NpcStatesTest, PausesAtEachPointButDoesNotSaveThePause) {
    Npc& npc = BuildVillage({{"idleBetweenWaypoints", true}});
    // The pause is taken at the point at x = 30, so the walk that ends it leads to 50.
    ASSERT_LT(WaitFor([&] { return GetAnimation(npc) == "LongIdle"; }), kNever);
    EXPECT_NEAR(WaitFor([&] { return npc.IsMoving(); }), 1000, 60);
    EXPECT_EQ(npc.GetPathTarget().GetRegionPosition().x, 50);
    // The level is unloaded during a walk that followed a pause, and the villager has to begin
    // afresh in Idle.
    Reload();
    m_world.Frames(2);
    EXPECT_EQ(GetState(GetVillager()), "Idle");
}

TEST_F(NpcStatesTest, StopsToWatchAnAttractor) {
    Npc& npc = BuildVillage();
    // The juggler has no walk animation and so stays at his place. With a maximum below the
    // minimum he holds attention for the minimum of 5 seconds, and his single slot leaves room for
    // one spectator.
    Npc& juggler = BringToVillage(Spawn({{"isNpcAttractor", true},
                                         {"attractionTimeMin", 5},
                                         {"attractionTimeMax", 3},
                                         {"numDefenseSlots", 1},
                                         {"unarmedWalkAnimation1", ""}}),
                                  40, 52);
    const int ms = WaitForState(npc, "WatchAttraction");
    ASSERT_LT(ms, kNever);
    // One second of idling and ten of wandering come before an NPC lets itself be attracted.
    EXPECT_GT(ms, 11000) << "it first wanders for ten seconds";
    EXPECT_LT(World::GetDistance(npc.GetCoords(), juggler.GetCoords()), 2);
    EXPECT_EQ(GetAnimation(npc), "AttackIdle");
    const Vec3 way = World::GetDirection(npc.GetCoords(), juggler.GetCoords());
    // The dot product of two unit vectors is 1 when they point the same way, so the NPC faces the
    // juggler.
    EXPECT_NEAR(npc.GetCoords().GetForward().Dot(way), 1, 0.01) << "it watches";

    const Npc& latecomer = BringToVillage(Spawn(), 40, 70);
    // Asks for a slot on behalf of the latecomer. A refusal leaves the place without a region. A
    // request that succeeds may occupy the slot, so this is more than a mere question.
    const auto hasRoom = [&] {
        WorldVec3 slot;
        juggler.RequestDefenseSlot(slot, latecomer.GetObjectId(), false);
        return slot.GetRegion() != nullptr;
    };
    EXPECT_FALSE(hasRoom());
    EXPECT_NEAR(WaitForState(npc, "Idle"), 5000, 60);
    EXPECT_TRUE(hasRoom());

    // The time to ignore attractors is as long as the wait itself, so it has just run out when the
    // wait gives up and the NPC can be attracted again. The next wait then shows that an invisible
    // attractor draws nobody.
    npc.SetIgnoreAttractionTime(kNever);
    EXPECT_EQ(WaitForState(npc, "WatchAttraction"), kNever);
    EXPECT_TRUE(npc.CanBeAttracted());
    juggler.SetVisibility(false);
    EXPECT_EQ(WaitForState(npc, "WatchAttraction"), kNever);
}

TEST_F(NpcStatesTest, WalksOnPastAnAttractorThatItHasWatched) {
    // At this low speed the NPC stays near the attractor long after it has finished watching. It
    // must not be caught by him again before it gets to the point at x = 50.
    Npc& npc = BuildVillage({{"walkSpeed", 0.3f}});
    BringToVillage(Spawn({{"isNpcAttractor", true}, {"unarmedWalkAnimation1", ""}}), 38, 52);
    ASSERT_LT(WaitForState(npc, "WatchAttraction"), kNever);
    EXPECT_LT(WaitFor([&] { return npc.GetCoords().GetRegionPosition().x > 49; }), kNever);
}

TEST_F(NpcStatesTest, GivesUpItsSlotAtAnAttractorThatItNeverReaches) {
    Npc& npc = BuildVillage();
    Npc& juggler = BringToVillage(
        Spawn({{"isNpcAttractor", true}, {"numDefenseSlots", 1}, {"unarmedWalkAnimation1", ""}}), 40, 53);
    const Npc& latecomer = BringToVillage(Spawn(), 40, 90);
    // Having him as its target means that the NPC is on its way and holds his only slot.
    ASSERT_LT(WaitFor([&] { return GetController(npc).GetTarget() == juggler.GetObjectId(); }), kNever);
    // The order ends the approach. No frame runs before the latecomer asks, so the slot must be
    // given back at the very moment the NPC leaves its state.
    Animate(npc, "dance", AnimationSet_Type::Emote, true);
    WorldVec3 slot;
    juggler.RequestDefenseSlot(slot, latecomer.GetObjectId(), false);
    EXPECT_TRUE(slot.GetRegion());
}

TEST_F(NpcStatesTest, WithoutAWalkAnimationItLoungesAndChatsWithGuests) {
    // An NPC that cannot walk alternates between Idle and LongIdle, about a second each, instead
    // of wandering.
    Npc& npc = Spawn({{"unarmedWalkAnimation1", ""}});
    EXPECT_NEAR(WaitForState(npc, "LongIdle"), 1000, 20);
    EXPECT_NEAR(WaitForState(npc, "Idle"), 1000, 20);

    // This player is not the one at the controls, so no window opens here. The chat lasts from the
    // request to engage until the guest disengages, and the NPC faces him meanwhile, towards
    // negative x.
    const unsigned guest = Spawn<Player>({}, -3).GetObjectId();
    gGameEngine->EngageNpcRequest(guest, npc.GetObjectId(), false, false);
    Wait(3000);
    EXPECT_EQ(GetState(npc), "Chat");
    EXPECT_NEAR(npc.GetCoords().GetForward().x, -1, 0.01);
    gGameEngine->GetNetworkInterface()->DisengageNpc(guest, npc.GetObjectId());
    m_world.Frame();
    EXPECT_EQ(GetState(npc), "Idle");
}

TEST_F(NpcStatesTest, GoesOnWhenTheConversationThatStoppedItCloses) {
    Npc& npc = BuildVillage({{"conversation", "smalltalk.cnv"}});
    const unsigned player = BringToVillage(SpawnLocalPlayer(), 28, 55).GetObjectId();
    // Waits until the NPC walks, speaks to it and checks that it stands perfectly still for as
    // long as the conversation is open. Once the speaker is reset, it must walk again within 100
    // ms. The ASSERT leaves just this lambda, not the test.
    const auto interrupt = [&] {
        ASSERT_LT(WaitFor([&] { return npc.IsMoving(); }), kNever);
        npc.OnPlayerInteract(player, false, false);
        const WorldVec3 place = npc.GetCoords();
        Wait(3000);
        EXPECT_EQ(World::GetDistance(npc.GetCoords(), place), 0);
        m_windows.speaker = 0;
        Wait(100);
        EXPECT_TRUE(npc.IsMoving());
    };
    interrupt();
    // The second round interrupts a quest's move instead of a stroll. The errand must be resumed,
    // not dropped.
    Move(npc, "errand", {m_village, {28, 0, 20}});
    interrupt();
    Wait(1000);
    // Without an interface no conversation can open, so there will be no closing to wait for and
    // the NPC must not stand still for good.
    gGameEngine->SetUI(nullptr);
    npc.OnPlayerInteract(player, false, false);
    Wait(100);
    EXPECT_TRUE(npc.IsMoving()) << "no window has opened";
    // The errand was interrupted twice, but it has not ended, so its tag may not be reported until
    // the NPC has arrived.
    EXPECT_THAT(TakeReports(), IsEmpty());
    WaitForState(npc, "Idle");
    EXPECT_NEAR(npc.GetCoords().GetRegionPosition().z, 20, 0.5);
    EXPECT_THAT(TakeReports(), ElementsAre("errand"));
}

TEST_F(NpcStatesTest, AMerchantGoesOnWhenHisCustomersAreDone) {
    Npc& merchant = BuildVillage({{"Class", "NpcMerchant"}});
    BringToVillage(SpawnLocalPlayer(), 28, 55);
    const unsigned id = merchant.GetObjectId(), guest = BringToVillage(Spawn<Player>(), 28, 45).GetObjectId();
    // The merchant has to be walking before the trade opens, or standing still would prove
    // nothing. The 100 ms let him come to a halt before his place is noted.
    const auto trade = [&](auto open, auto close) {
        ASSERT_LT(WaitFor([&] { return merchant.IsMoving(); }), kNever);
        open();
        Wait(100);
        const WorldVec3 place = merchant.GetCoords();
        Wait(5000);
        EXPECT_EQ(World::GetDistance(merchant.GetCoords(), place), 0);
        close();
        EXPECT_LT(WaitFor([&] { return merchant.IsMoving(); }), 3000);
    };
    Market_TypeEnum shelf{};
    // The local player's trade is opened and closed through the market, a guest's through the
    // requests by which he engages and leaves the merchant.
    trade([&] { gGameEngine->OpenMarket(id, shelf, {}); }, [&] { gGameEngine->CloseMarket(id); });
    trade([&] { gGameEngine->EngageNpcRequest(guest, id, false, false); },
          [&] { gGameEngine->GetNetworkInterface()->DisengageNpc(guest, id); });
    EXPECT_EQ(merchant.GetSocialTarget(), 0) << "he serves others meanwhile";
}

TEST_F(NpcStatesTest, WhoeverKeepsWatchTurnsToThePlayerAsLongAsTheyTalk) {
    // The other one stands at x = -30 and the player at x = 2, on opposite sides of the NPC. The
    // sign of its forward x therefore tells whom it faces.
    const Npc& other = Spawn({}, -30);
    Npc& npc = Spawn({{"conversation", "smalltalk.cnv"}});
    const unsigned player = SpawnLocalPlayer(2).GetObjectId();
    GetController(npc).QuestCommandOrient(other.GetObjectId(), {}, false);
    Wait(100);
    npc.OnPlayerInteract(player, false, false);
    Wait(3000);
    EXPECT_NEAR(npc.GetCoords().GetForward().x, 1, 0.01);
    // The order to face the other is still in force after the talk, so the NPC has to turn back to
    // him.
    m_windows.speaker = 0;
    Wait(100);
    EXPECT_NEAR(npc.GetCoords().GetForward().x, -1, 0.01);
    EXPECT_EQ(GetAnimation(npc), "AttackIdle");
}

// --- Quest commands --------------------------------------------------------------------------------------------------

TEST_F(NpcStatesTest, EachMoveReportsItsOwnTagOnce) {
    Npc& npc = Spawn();
    EXPECT_FALSE(npc.IsModified());
    Move(npc, "east", PlaceAt(20));
    Wait(500);
    // The same tag with another destination counts as a repetition, so the first destination
    // stands and nothing is reported.
    Move(npc, "east", PlaceAt(-50));
    EXPECT_THAT(TakeReports(), IsEmpty());
    EXPECT_EQ(npc.GetPathTarget(), PlaceAt(20)) << "an order that is repeated is ignored";
    EXPECT_EQ(GetAnimation(npc), "Run");
    // A new tag replaces the move. The old order is reported as ended although the NPC never got
    // to x = 20, so that no quest waits for it in vain.
    Move(npc, "west", PlaceAt(-5));
    EXPECT_THAT(TakeReports(), ElementsAre("east"));
    WaitForState(npc, "Idle");
    // The extra time would bring a second report to light if arriving sent more than one.
    Wait(3000);
    EXPECT_THAT(TakeReports(), ElementsAre("west"));
    EXPECT_NEAR(GetX(npc), -5, 0.5);
    EXPECT_TRUE(npc.IsModified());

    // A walk takes no tag of its own, so its end is reported with the tag of the last move.
    gGameEngine->QuestCommandWalk(npc.GetObjectId(), 0, PlaceAt(0), false);
    gGameEngine->QuestCommandWalk(npc.GetObjectId(), 0, PlaceAt(-9), false);
    EXPECT_EQ(GetAnimation(npc), "Walk");
    WaitForState(npc, "Idle");
    EXPECT_NEAR(GetX(npc), 0, 0.5) << "no walk replaces another";
    EXPECT_THAT(TakeReports(), ElementsAre("west"));
}

TEST_F(NpcStatesTest, WithoutAPathAMovePutsItThereAndAWalkIsRefused) {
    Npc& npc = Spawn();
    BuildVillage();
    // No path leads from the first region into the village. A walk is then refused without a
    // report, while a move puts the NPC at its destination at once and reports that as usual.
    const WorldVec3 overseas(m_village, {5, 0, 5});
    gGameEngine->QuestCommandWalk(npc.GetObjectId(), 0, overseas, false);
    EXPECT_THAT(TakeReports(), IsEmpty());
    Move(npc, "abroad", overseas);
    EXPECT_EQ(npc.GetRegion(), m_village);
    EXPECT_THAT(TakeReports(), ElementsAre("abroad"));
}

TEST_F(NpcStatesTest, EachAnimationReportsItsOwnTagOnce) {
    Npc& npc = Spawn();
    Animate(npc, "dance", AnimationSet_Type::Emote, true);
    // A repeated tag is ignored even with another animation: the Emote goes on in its loop, and no
    // report comes while it does.
    Animate(npc, "dance", AnimationSet_Type::Rally, false);
    Wait(5000);
    EXPECT_EQ(GetAnimation(npc), "Emote");
    EXPECT_THAT(TakeReports(), IsEmpty());
    Animate(npc, "wave", AnimationSet_Type::Rally, false);
    EXPECT_THAT(TakeReports(), ElementsAre("dance"));
    EXPECT_NEAR(WaitForState(npc, "Idle"), 1000, 60);
    EXPECT_THAT(TakeReports(), ElementsAre("wave"));
    // The character has no Kick animation. The order must still end and be reported, or a quest
    // would wait for it without end.
    Animate(npc, "missing", AnimationSet_Type::Kick, false);
    Wait(1500);
    EXPECT_THAT(TakeReports(), ElementsAre("missing"));
}

TEST_F(NpcStatesTest, WhoeverIsGreetedGoesOnWithItsWork) {
    const unsigned player = SpawnLocalPlayer().GetObjectId();
    Npc &smith = Spawn(), &runner = Spawn({}, 1);
    Animate(smith, "hammer", AnimationSet_Type::Emote, true);
    Move(runner, "errand", PlaceAt(30));
    Wait(500);
    for (Npc* npc : {&smith, &runner}) npc->OnPlayerInteract(player, false, false);
    Wait(200);
    // Both answer the player by voice, but neither gives up the animation of its order for a
    // greeting.
    EXPECT_THAT(GetVoices(), testing::SizeIs(2));
    EXPECT_EQ(GetAnimation(smith), "Emote");
    EXPECT_EQ(GetAnimation(runner), "Run");
}

TEST_F(NpcStatesTest, WhoeverGreetsAGuestFinishesItsGesture) {
    const unsigned guest = SpawnLocalPlayer().GetObjectId();
    Npc& npc = Spawn();
    npc.AddSocialTarget(guest);
    // The greeting's clip lasts about 1000 ms. After 100 + 500 ms the target is gone and the state
    // is Idle, yet the gesture still plays. After 600 more, 1200 in all, it has finished.
    Wait(100);
    npc.DeleteSocialTarget(guest);  // his machine has played the greeting
    Wait(500);
    EXPECT_EQ(GetState(npc), "Idle");
    EXPECT_EQ(GetAnimation(npc), "Chat");
    Wait(600);
    EXPECT_EQ(GetAnimation(npc), "AttackIdle");
}

TEST_F(NpcStatesTest, ALoopingQuestAnimationOutlastsItsLevel) {
    Animate(BuildVillage(), "dance", AnimationSet_Type::Emote, true);
    Reload();
    // At the second unload the restored villager has not run a frame, so its animation has been
    // read but not started. It has to be saved from that condition too.
    Reload();  // before its first frame
    Wait(3000);
    EXPECT_EQ(GetState(GetVillager()), "QuestPlayAnimation");
    EXPECT_EQ(GetAnimation(GetVillager()), "Emote");
    EXPECT_TRUE(GetVillager().IsModified());
    // Two unloads took place, but the order is reported once, and the animation goes on after its
    // report.
    EXPECT_THAT(TakeReports(), ElementsAre("dance"));
    EXPECT_FALSE(m_world.HasLogged("not found"));

    // Turning towards something also plays a loop. If that were saved as a quest's animation, the
    // villager would come back in QuestPlayAnimation.
    GetController(GetVillager()).QuestCommandOrient(0, {}, false);
    Reload();
    m_world.Frames(2);
    EXPECT_EQ(GetState(GetVillager()), "Idle") << "the loop of a turn is no quest animation";
}

TEST_F(NpcStatesTest, AnUnloadReportsTheOrdersThatItEndsWhileTheLevelCanStillKeepWhatFollows) {
    // As a quest does that brings something into the world when a move is completed.
    struct Quest {
        void OnMoveCompleted(const GameEvent_QuestMoveCompleted&) {
            gEngine->GetWorld()->AddEntity(ObjectManager::CreateObjectFromFile<Entity>("ambush"), place, true);
        }
        WorldVec3 place;
    };
    m_world.Record("ambush", {{"Class", "Proxy"}});
    const Npc& villager = BuildVillage();
    // One walker belongs to the level's own file and the other was spawned during play. Both
    // orders have to be reported when the level goes.
    Move(villager, "placed", {m_village, {5, 0, 5}});
    Move(BringToVillage(Spawn(), 60, 60), "spawned", {m_village, {5, 0, 5}});
    Quest quest{{m_village, {5, 0, 5}}};
    EventHandler<Quest, GameEvent_QuestMoveCompleted> listener(&quest, &Quest::OnMoveCompleted);
    listener.Register();

    // The reports have to be sent while the level can still take in new entities and before its
    // contents are saved. Too late, and the ambush would either remain in an unloaded level or be
    // lost.
    gEngine->GetWorld()->UnloadLevel(m_village);
    EXPECT_THAT(TakeReports(), testing::UnorderedElementsAre("placed", "spawned"));
    EXPECT_EQ(m_world.CountObjects("ambush"), 0) << "nothing stays behind in a level that is gone";
    gEngine->GetWorld()->LoadLevel(m_village);
    // One ambush for each of the two completed moves, kept with the level and brought back by
    // loading it.
    EXPECT_EQ(m_world.CountObjects("ambush"), 2);
}

TEST_F(NpcStatesTest, WhoIsOnAQuestsErrandHasArrivedWhenItsLevelComesBack) {
    // As an escort does who is sent on from place to place.
    struct Quest {
        void OnMoveCompleted(const GameEvent_QuestMoveCompleted& event) {
            // The next order is given from within the report of the last one, which here happens
            // in the middle of an unload.
            if (event.idTag == "to the gate") gGameEngine->QuestCommandMove("to the altar", escortId, 0, altar, false);
        }
        WorldVec3 altar;
        unsigned escortId = 0;
    };
    m_world.Record("mind", {{"Class", "ControllerMonster"}});
    BuildVillage();
    // The id is kept instead of a reference, and getGuard looks the guard up each time, because a
    // reload comes between the uses.
    const unsigned guardId = BringToVillage(Spawn<Monster>({{"controller", "mind"}}), 60, 60).GetObjectId();
    const auto getGuard = [=]() -> Monster& { return *ObjectManager::GetObject<Monster>(guardId); };
    const auto expectAt = [](const Character& character, const Vec3& place) {
        EXPECT_LT((character.GetCoords().GetRegionPosition() - place).Length(), 1) << character.GetObjectName();
    };
    Move(GetVillager(), "home", {m_village, {5, 0, 5}});
    Move(getGuard(), "to the tower", {m_village, {95, 0, 95}});
    // Ten frames start the walkers off but are far too few to cover the way. Being at the
    // destination after the reload is therefore the work of the unload, not of walking.
    m_world.Frames(10);
    Reload();
    EXPECT_THAT(TakeReports(), testing::UnorderedElementsAre("home", "to the tower"));
    expectAt(GetVillager(), {5, 0, 5});
    expectAt(getGuard(), {95, 0, 95});

    // An animation that does not loop is ended by the unload like a move, and reported once.
    Animate(getGuard(), "bow", AnimationSet_Type::Emote, false);
    m_world.Frames(10);
    Reload();
    EXPECT_THAT(TakeReports(), ElementsAre("bow"));

    Quest quest{{m_village, {50, 0, 90}}};
    EventHandler<Quest, GameEvent_QuestMoveCompleted> listener(&quest, &Quest::OnMoveCompleted);
    listener.Register();
    // Both kinds are tried, because the villager and the guard have controllers of different
    // classes and each has to keep an order across the reload.
    for (const bool isMonster : {false, true}) {
        const Character& escort = isMonster ? static_cast<const Character&>(getGuard()) : GetVillager();
        // The listener sends on whoever has this id, so it has to be set before the move can be
        // completed.
        quest.escortId = escort.GetObjectId();
        Move(escort, "to the gate", {m_village, {50, 0, 10}});
        m_world.Frames(10);
        Reload();
        // The unload completes the move to the gate, and the listener at once orders the one to
        // the altar. This second order must survive as a walk still to be done: no report after
        // 500 ms, but one within the next 30 seconds, since the altar is 80 away.
        EXPECT_THAT(TakeReports(), ElementsAre("to the gate"));
        Wait(500);
        EXPECT_THAT(TakeReports(), IsEmpty()) << "it is on its way";
        Wait(30000);
        EXPECT_THAT(TakeReports(), ElementsAre("to the altar"));
    }
}

TEST_F(NpcStatesTest, AnErrandAcrossABorderEndsOnceThoughOnlyItsBeginningIsUnloaded) {
    m_world.Record("mind", {{"Class", "ControllerMonster"}});
    BuildVillage();
    // The village reaches from 2000 to 2100, so this region begins right at its edge and the two
    // can walk across.
    Region* next = gEngine->GetWorld()->AddRegion({.id = 11, .offset = {2100, 0, 0}, .size = {100, 10, 100}});
    gEngine->GetWorld()->LoadLevel(next);
    Monster& guard = BringToVillage(Spawn<Monster>({{"controller", "mind"}}), 90, 60);
    Npc& villager = GetVillager();
    for (const Character* walker : std::initializer_list<const Character*>{&villager, &guard})
        Move(*walker, "abroad", {next, {20, 0, 50}});
    m_world.Frames(5);
    // The walkers are in the village while their destination is in a region that stays loaded.
    // Completing the order moves them over there, out of the level that is being unloaded.
    Reload();
    EXPECT_THAT(TakeReports(), ElementsAre("abroad", "abroad"));
    // A second report would mean that the order had been carried along and completed again.
    Wait(2000);
    EXPECT_THAT(TakeReports(), IsEmpty());
    // The villager left its level before the unload, so loading the level must not create another
    // one from the file. The id still leads to the same object, and the reference stays valid.
    EXPECT_EQ(&GetVillager(), &villager);
    for (const Character* walker : std::initializer_list<const Character*>{&villager, &guard})
        EXPECT_EQ(walker->GetRegion(), next);
}

TEST_F(NpcStatesTest, ASavedAnimationOutsideTheTableIsNone) {
    Npc& npc = Spawn();
    Animate(npc, "dance", AnimationSet_Type::Emote, true);
    BinaryWriter writer;
    npc.SaveState(writer);
    std::vector<std::byte> state(writer.GetData().begin(), writer.GetData().end());
    BinaryWriter body;
    // Npc writes its own part after that of Character, so the length of Character's part tells
    // where the NPC's begins.
    npc.Character::SaveState(body);
    constexpr size_t kWord = 4;  // whether a quest has changed it, then whether it has an animation, then which
    // Two words are skipped, so the index is the start of the third, 8 bytes into the NPC's part.
    // The number of types is one more than the last valid index, the smallest value that lies
    // outside the table.
    state[body.GetData().size() + 2 * kWord] = std::byte{kNumAnimationTypes};
    Npc& copy = m_world.Make<Npc>(npc.GetObjectName());
    BinaryReader reader(state.data(), state.size());
    for (const auto pass : {Entity::kBeforeLoad, Entity::kAfterLoad}) copy.RestoreState(reader, pass);
    // The loop is still read as it was saved, which shows that the bad type alone is replaced and
    // the reading does not get out of step.
    EXPECT_TRUE(copy.GetAnimationData().loop);
    EXPECT_EQ(copy.GetAnimationData().type, AnimationSet_Type::None);
}

TEST_F(NpcStatesTest, KeepsFacingWhatItIsToldTo) {
    Npc &npc = Spawn(), &other = Spawn({}, 5);
    GetController(npc).QuestCommandOrient(other.GetObjectId(), {}, false);
    EXPECT_NEAR(npc.GetCoords().GetForward().x, 1, 0.01);
    // The NPC looks for its target about once a second: after 900 ms it still faces the old place,
    // after 1100 ms the new one.
    other.SetPathPosition(PlaceAt(-5));
    Wait(900);
    EXPECT_NEAR(npc.GetCoords().GetForward().x, 1, 0.01);
    Wait(200);
    EXPECT_NEAR(npc.GetCoords().GetForward().x, -1, 0.01);
    EXPECT_EQ(GetState(npc), "QuestOrient");
}

TEST_F(NpcStatesTest, TakesNoOrdersWhileItAppears) {
    // Spawned by hand, because Spawn runs the first frame and the spawn animation has to be
    // enabled before that.
    Npc& npc = m_world.Spawn<Npc>(Describe("ghost", "Npc"));
    npc.EnableSpawnAnimation();
    m_world.Frame();
    Move(npc, "early", PlaceAt(20));
    EXPECT_EQ(GetAnimation(npc), "Spawn");
    EXPECT_NEAR(WaitForState(npc, "Idle"), 1000, 60);
    // The order was refused, not postponed: its tag is not reported even after the NPC has
    // finished appearing.
    EXPECT_THAT(TakeReports(), IsEmpty());
}

TEST_F(NpcStatesTest, UsesTheSkillOfAConversationOnThePlayer) {
    ScriptableAction_CastSkill action(ScriptableAction::Type::CastSkill);
    ReadBlessing(action);
    const Player& player = SpawnLocalPlayer();
    Npc& priest = Spawn({{"unarmedBuffOtherAnimation1", "bless.anm"}});

    action.Execute(&priest);
    // The second call comes while the first is still being carried out. It starts the state anew,
    // which the log mentions once.
    action.Execute(&priest);
    EXPECT_EQ(GetState(priest), "UseSkillOnAlly");
    EXPECT_EQ(m_world.CountLogged("State UseSkillOnAlly is being overwritten."), 1);
    // The skill may not be broken off by a move, and the next wait shows that the gesture still
    // takes its full second.
    Move(priest, "ignored", PlaceAt(20));
    EXPECT_NEAR(WaitForState(priest, "Idle"), 1000, 100);
    EXPECT_TRUE(player.IsSkillBuffActive("blessing"));

    Move(priest, "away", PlaceAt(20));
    // The other way round, an order that is under way is not broken off by the skill.
    action.Execute(&priest);
    EXPECT_EQ(GetState(priest), "QuestMove");
}

TEST_F(NpcStatesTest, AWandererStopsForWhoeverSpeaksToItAndBlessesThem) {
    ScriptableAction_CastSkill action(ScriptableAction::Type::CastSkill);
    ReadBlessing(action);
    Npc& priest = BuildVillage({{"conversation", "smalltalk.cnv"}, {"unarmedBuffOtherAnimation1", "bless.anm"}});
    const Player& local = BringToVillage(SpawnLocalPlayer(), 28, 55);
    Player& guest = BringToVillage(Spawn<Player>(), 28, 45);
    // The guest has to count as controlling his character as well, although he is not the main
    // player.
    guest.SetIsControllingCharacter(true);
    for (const Player* player : std::initializer_list<const Player*>{&local, &guest}) {
        const unsigned id = player->GetObjectId();
        ASSERT_LT(WaitFor([&] { return priest.IsMoving(); }), kNever);
        gGameEngine->EngageNpcRequest(id, priest.GetObjectId(), false, false);
        // The local player also opens a window here, while for the guest just the request to
        // engage reaches the NPC. The skill takes two ways too: the local player's through the
        // action, the guest's as a command.
        if (player == &local) priest.OnPlayerInteract(id, false, false);
        m_world.Frames(3);
        const WorldVec3 place = priest.GetCoords();
        if (player == &local)
            action.Execute(&priest);
        else
            gGameEngine->ChatCommandUseSkill(priest.GetObjectId(), "bless", id, id, false);  // his machine did that
        Wait(5000);
        EXPECT_TRUE(player->IsSkillBuffActive("blessing")) << (player == &local);
        // Five seconds are far more than the gesture needs, so the priest must also stay after the
        // blessing, for as long as the talk lasts.
        EXPECT_LT(World::GetDistance(priest.GetCoords(), place), 0.1f);
        // The talk is ended both ways, by closing the window and by disengaging, so the same lines
        // serve the local player and the guest.
        m_windows.speaker = 0;
        gGameEngine->GetNetworkInterface()->DisengageNpc(id, priest.GetObjectId());
        EXPECT_LT(WaitFor([&] { return priest.IsMoving(); }), 3000);
    }
}

TEST(NpcWanderPointTest, OnlyTheEditorShowsAndPicksIt) {
    for (const bool editor : {false, true}) {
        // Each round has a world of its own, since being in the editor is settled when the world
        // is made.
        TestWorld world({.editor = editor});
        world.Record("point", {{"Class", "NpcWanderPoint"}, {"radius", 2}});
        const auto& point = world.Spawn<NpcWanderPoint>("point", {10, 0, 10});
        world.Frame();
        EXPECT_EQ(point.IsVisible(), editor);
        // In the editor the point is drawn as large as its radius, in the game it keeps a scale of
        // 1.
        EXPECT_EQ(point.GetCurrentScale(), editor ? 2 : 1);
        EXPECT_EQ(EditorFilter::Get()->GetObjects().contains(point.GetObjectId()), editor);

        constexpr float kMiss = std::numeric_limits<float>::infinity();
        // The rays run along x towards a sphere of radius 2 around x = 10, which covers 8 to 12.
        // From 5 the hit is 3 away, and from 11, inside, it is 0. From 8, right on the surface, it
        // is the far side that counts, 4 away. A start at 13 lies beyond it, z = 13 passes 3
        // beside it, and a ray that asks for a certain surface finds none.
        const struct {
            Vec3 from;
            PhysicsSurface surface;
            float distance;
        } rays[] = {{{5, 0, 10}, kSurfaceNone, 3},     {{11, 0, 10}, kSurfaceNone, 0},
                    {{8, 0, 10}, kSurfaceNone, 4},     {{13, 0, 10}, kSurfaceNone, kMiss},
                    {{5, 0, 13}, kSurfaceNone, kMiss}, {{5, 0, 10}, kSurfaceDefault, kMiss}};
        for (const auto& ray : rays) {
            Intersection hit;
            point.GetIntersection({ray.from, {1, 0, 0}}, hit, ray.surface, false);
            // In the game the point can't be picked, so the same rays all miss there, which reads
            // as an infinite distance.
            EXPECT_EQ(hit.distance, editor ? ray.distance : kMiss) << ray.from.x;
        }
    }
}

}  // namespace
}  // namespace GAME
