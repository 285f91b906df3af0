// The world around a client is the server's: its monsters, doors, chests, items and obstacles.
#include "engine/navigation/NavManager.h"
#include "game/world/DynamicTeleporter.h"
#include "game/world/FixedDoor.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/scenery/Destructible.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

using testing::IsEmpty;

// On a server with a player of its own and on one without. The latter has clients only.
void RunOnBothServers(NetworkGame game, const MachineBody& body) {
    // The game is taken by value, so the flag is changed in a copy and the caller's description
    // stays as it was. SCOPED_TRACE adds the kind of server to each failure, since both runs go
    // through the same checks.
    for (const bool isDedicated : {false, true}) {
        SCOPED_TRACE(isDedicated ? "dedicated" : "listening");
        game.dedicated = isDedicated;
        RunMachines(game, body);
    }
}

// --- Levels ----------------------------------------------------------------------------------------------------------

TEST(SharedWorld, MonstersHaveTheLevelOfTheGuestForWhomTheyCome) {
    const NetworkGame game{
        .placements = Place("den", 9, 10, 10),
        .records = {{"den",
                     {{"Class", "Proxy"},
                      {"pool1", "raiders"},
                      {"weight1", 1},
                      {"placementExtents", 5},
                      {"difficultyLimitsFile", "anylevel"}}},
                    {"anylevel", {{"minPlayerLevelEquationNormal", "1"}, {"maxPlayerLevelEquationNormal", "50"}}}},
        .setUpPlayer = [](Machine& machine, Player& player) {
            // The level depends on the machine that sets the player up, 10 on the server and 20 on
            // a client. The guest starts on the isle, in the den's region, and the server's own
            // player doesn't.
            player.SetCharLevel(machine.IsServer() ? 10 : 20);
            if (!machine.IsServer()) gEngine->GetWorld()->SetCoords(&player, WorldCoords(machine.At(9, 40, 40)));
        }};
    RunOnBothServers(game, [](Machine& machine) {
        machine.Seconds(1);
        const std::vector<Monster*> raiders = machine.FindAll<Monster>("raider");
        EXPECT_EQ(raiders.size(), 3u);
        for (const Monster* raider : raiders) machine.Agree("level", raider->GetCharLevel());
        // With a dedicated server the guest is the only player, so his level 20 counts alone. With
        // a listening one the levels 10 and 20 are both in the game, and the raiders get the mean,
        // 15.
        const unsigned expected = gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame().size() == 1 ? 20 : 15;
        for (const Monster* raider : raiders) EXPECT_EQ(raider->GetCharLevel(), expected);
    });
}

TEST(SharedWorld, APackHasOneLeaderEverywhere) {
    const NetworkGame game{.placements = Place("bear", 1, 55, 50) + Place("outlaw", 1, 57, 50),
                           .records = {{"alert",
                                        {{"Class", "ControllerMonster"},
                                         {"SightAngerRate", 60},
                                         {"ForgiveRate", 0},
                                         {"LeaderBehavior", "LeadWhenEnemyIsSeen"}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        const Monster &bear = machine.Find<Monster>("bear"), &outlaw = machine.Find<Monster>("outlaw");
        // The client's player stops 10 metres from the bear, and the outlaw is 2 metres beyond it.
        // Leader and faction are then read on each machine from its own copies, so a pack formed
        // on the server alone would fail on the client.
        if (machine.Is(2)) machine.Click(machine.At(1, 45, 50));
        machine.Seconds(12);
        EXPECT_EQ(outlaw.GetLeader(), bear.GetObjectId());
        EXPECT_EQ(outlaw.GetFaction(), bear.GetFaction());
    });
}

TEST(SharedWorld, AServerKeepsTheLevelsOfItsClients) {
    RunOnBothServers({.placements = Place("dummy", 9, 10, 10)}, [](Machine& machine) {
        World& world = *gEngine->GetWorld();
        Region* isle = world.GetRegionById(9);
        Travel(machine, 2, kIsleX);
        const Monster& dummy = machine.Find<Monster>("dummy");
        const unsigned dummyId = dummy.GetObjectId();
        for (int i = 0; i < 20; ++i) {
            // The server is asked twenty times to give up the isle while the guest is there, and
            // each time it has to refuse. Five frames between the requests give a delayed
            // unloading time to show.
            if (machine.IsServer()) world.UnloadLevel(isle);
            // The address is compared and not just the id, since a level unloaded and filled again
            // could bring back the id with a new object. It is an ASSERT because the reference
            // would then be left dangling.
            ASSERT_EQ(ObjectManager::GetObject(dummyId), &dummy);
            machine.Frames(5);
        }
        Travel(machine, 2, kMarchesX);
        if (machine.IsServer()) world.UnloadLevel(isle);
        machine.Seconds(1);
        EXPECT_FALSE(isle->IsLevelLoaded());
    });
}

// --- Things to use ---------------------------------------------------------------------------------------------------

TEST(SharedWorld, AUseCountsAlthoughTheServerHearsOfItLate) {
    const std::string things = Place("pelt", 1, 20, 12) + Place("chest", 1, 21, 12);
    RunOnBothServers({.placements = things}, [](Machine& machine) {
        // In these four frames the server counts 4 and the client 800. The client's player can
        // thus walk and act while for the server almost no time has passed.
        const auto framesOfSlowServer = [&] {
            for (int i = 0; i < 4; ++i) machine.Frame(machine.IsServer() ? 1 : 200);
        };
        if (machine.Is(2)) machine.Click(machine.Find<Item>("pelt"));
        framesOfSlowServer();
        if (machine.Is(2)) machine.Click(machine.Find<Entity>("chest"));
        framesOfSlowServer();
        // He walks away from the chest before the server has caught up. Afterwards all machines
        // run normally for three seconds, and the chest must open although its user has already
        // left it.
        if (machine.Is(2)) machine.Click(machine.At(1, 30, 20));
        machine.Seconds(3);
        EXPECT_EQ(machine.Find<FixedItem>("chest").GetFixedItemState(), FixedItem_State::Open);
    });
}

TEST(SharedWorld, WhoOpensAChestIsSeenStandingAtIt) {
    RunOnBothServers({.numClients = 2, .placements = Place("chest", 1, 31, 12)}, [](Machine& machine) {
        const FixedItem& chest = machine.Find<FixedItem>("chest");
        if (machine.Is(2)) machine.Click(chest);
        machine.Seconds(1);
        // Each machine waits for its own copy of the chest, so the loop may end at different
        // frames. The limit of 150 keeps a chest that stays closed from holding up the test.
        for (int i = 0; i < 150 && chest.GetFixedItemState() == FixedItem_State::Closed; ++i) machine.Frame();
        machine.Seconds(0.2f);
        EXPECT_EQ(machine.PlayerOfHost(2).GetActionState(), ActionState::Idle);
        EXPECT_LT(GetDistance(machine.PlayerOfHost(2), chest.GetCoords()), 0.2f);
        machine.Seconds(1);
    });
}

TEST(SharedWorld, AChestOpensForTheGuestWhoHasTalkedToIt) {
    const NetworkGame game{.placements = Place("coffer", 1, 21, 12),
                           .records = {{"coffer", {{"Class", "FixedItemBlastContainer"}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        auto& coffer = machine.Find<FixedItemBlastContainer>("coffer");
        // From x 60 the coffer at 21 is 39 metres away, so the request must leave it closed. From
        // x 21 he is 2 metres from it, and the same request opens it. The first round has to leave
        // it closed, or the second would prove nothing.
        for (const int x : {60, 21}) {  // he may have walked away from the window
            if (machine.Is(2)) gGameEngine->InitiatePlayerTeleport(x, 0, 14, TeleportEffect{}, false);
            machine.Seconds(2);
            if (machine.Is(2)) coffer.RequestToOpen(gGameEngine->GetPlayerId());  // as the host program does
            machine.Seconds(2);
            EXPECT_EQ(coffer.GetFixedItemState(), x == 21 ? FixedItem_State::Open : FixedItem_State::Closed);
        }
    });
}

TEST(SharedWorld, AChestOpensForTheGuestWhoKillsItsGuardAfterTheTalk) {
    const NetworkGame game{
        .placements = Place("coffer", 1, 21, 12) + Place("dummy", 1, 25, 12),
        .records = {
            {"coffer",
             {{"Class", "FixedItemBlastContainer"}, {"LockedRadius", 10}, {"LockedClassification", "Common"}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        auto& coffer = machine.Find<FixedItemBlastContainer>("coffer");
        machine.Seconds(1);
        if (machine.Is(2)) coffer.RequestToOpen(gGameEngine->GetPlayerId());
        machine.Seconds(2);
        // The dummy stands 4 metres from the coffer, within the locked radius of 10, so the
        // request gets no further than Opening. The coffer must remain of interest in that state,
        // or the guest couldn't use it once the guard is dead.
        EXPECT_EQ(coffer.GetFixedItemState(), FixedItem_State::Opening);
        EXPECT_TRUE(coffer.IsOfInterest());
        if (machine.IsServer())
            machine.Find<Monster>("dummy").SubtractLife(1'000'000, {}, /*force=*/false, /*mayGib=*/false);
        machine.Seconds(2);
        if (machine.Is(2)) machine.Click(coffer);
        machine.Seconds(2);
        EXPECT_EQ(coffer.GetFixedItemState(), FixedItem_State::Open);
    });
}

TEST(SharedWorld, ATeleporterWakesForTheGuestWhoFirstSawItFromAfar) {
    const NetworkGame game{.placements = Place("stones", 2, 50, 12),
                           .records = {{"stones", {{"Class", "DynamicTeleporter"}, {"activationTime", 1}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        machine.Seconds(1);
        // The stones are in region 2, which both machines already have while the guest is still in
        // region 1. He thus gets to know them asleep, and it is this object, known before, that
        // has to wake.
        EXPECT_FALSE(machine.Find<DynamicTeleporter>("stones").IsOfInterest());
        // He arrives at 64 + 40 = 104, and the stones are at 64 + 50 = 114, so he is 10 metres
        // from them. The three seconds leave room for the activation time of 1.
        if (machine.Is(2)) gGameEngine->InitiatePlayerTeleport(64 + 40, 0, 12, TeleportEffect{}, false);
        machine.Seconds(3);
        EXPECT_TRUE(machine.Find<DynamicTeleporter>("stones").IsOfInterest());
    });
}

TEST(SharedWorld, ATrapsMonsterIsTheSameEverywhere) {
    const NetworkGame game{
        .placements = Place("trappedchest", 1, 21, 12),
        .records = {{"guardian",
                     {{"Class", "Monster"},
                      {"controller", "idle"},
                      {"characterLife", 80},
                      {"chanceToEquipRightHand", 100},
                      {"chanceToEquipRightHandItem1", 1},
                      {"lootRightHandItem1", "stoutsword"}}},
                    {"stoutsword", {{"Class", "WeaponMelee_Sword"}, {"characterLife", 47}}},
                    {"trappedchest", {{"Class", "FixedItemContainer"}, {"skillName", "trap"}, {"skillDelay", 0.5f}}},
                    {"trap", {{"Class", "FixedItemSkill_SpawnMonster"}, {"monsterName", "guardian"}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Click(machine.Find<Entity>("trappedchest"));
        machine.Seconds(2);
        // The guardian is made by the trap during the game, so its id isn't fixed by a placement.
        // The sword has life of its own, so a copy that came without it could differ in its life
        // limit as well as in its equipment.
        const Monster& guardian = machine.Find<Monster>("guardian");
        machine.Agree("guardian", guardian.GetObjectId());
        machine.Agree("life", guardian.GetLifeLimit());
        machine.Agree("equipment", DescribeEquipment(guardian));
    });
}

TEST(SharedWorld, ADoorThatClosesByItselfClosesForTheLatecomerToo) {
    const NetworkGame game{.numClients = 2,
                           .numLateClients = 1,
                           .placements = Place("gate", 1, 25, 12),
                           .records = {{"gate",
                                        {{"Class", "FixedDoor"},
                                         {"openAnimation", "plain.anm"},
                                         {"closeAnimation", "plain.anm"},
                                         {"autoClose", true},
                                         {"autoClosePeriod", 5}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Click(machine.Find<Entity>("gate"));
        machine.Seconds(4);
        machine.Admit(3);
        const auto& gate = machine.Find<FixedDoor>("gate");
        EXPECT_TRUE(gate.IsOpen());
        // Zero stands for a door that hasn't closed yet, which is why the frames are counted from
        // 1. The loop stops at the first closed frame or gives up at 300.
        int closedAt = 0;
        for (int frame = 1; frame < 300 && closedAt == 0; ++frame) {
            machine.Frame();
            if (gate.IsClosed()) closedAt = frame;
        }
        EXPECT_GT(closedAt, 0);
        // The door has already been open for a while when the latecomer is admitted. For him too
        // it must close in what is left of the period, and not just at some time before the loop
        // gives up.
        EXPECT_LT(closedAt, 200);
    });
}

// --- Items -----------------------------------------------------------------------------------------------------------

TEST(SharedWorld, WhatIsDroppedLiesInTheSamePlaceEverywhere) {
    const NetworkGame game{
        .records = {{"pebble", {{"Class", "QuestItem"}, {"actorRadius", 0.1f}, {"actorHeight", 0.1f}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        // The server alone throws the pebble, from 1.5 metres up and with a sideways motion, so
        // where it comes to rest depends on its flight. The clients have to arrive at the same x
        // and z.
        if (machine.IsServer()) {
            ItemReplicaInfo pebble{.baseName = "pebble", .motion = {2, 3, 0}};
            const WorldVec3 shoulder(machine.At(1, 30, 12).GetRegion(), {30, 1.5f, 12});
            gGameEngine->CreateItem(WorldCoords(shoulder), pebble);
        }
        machine.Seconds(1);
        EXPECT_LT(machine.Find<Item>("pebble").GetCoords().GetRegionPosition().y, 0.5f);
        machine.Seconds(4);
        const Vec3 place = machine.Find<Item>("pebble").GetCoords().GetRegionPosition();
        EXPECT_NEAR(place.y, 0, 0.2f);
        machine.Agree("x", place.x);
        machine.Agree("z", place.z);
    });
}

TEST(SharedWorld, WhatIsTakenByAPlayerWhoHasJustLeftIsKeptByNobodyElse) {
    const NetworkGame game{.numClients = 2, .placements = Place("pelt", 9, 31, 30)};
    RunMachines(game, [](Machine& machine) {
        if (machine.IsServer()) {
            // The server loads the isle before anyone goes there, so that it can take the pelt's
            // id now and use it in the first frame after its player's arrival.
            gEngine->GetWorld()->LoadLevel(gEngine->GetWorld()->GetRegionById(9));
            const unsigned peltId = machine.Find<Item>("pelt").GetObjectId();
            gGameEngine->InitiatePlayerTeleport(kIsleX, 0, 30, TeleportEffect{}, false);
            for (int frame = 0; frame < 50; ++frame) {
                // He arrives at x 30 and the pelt is at 31, within reach. The attempt is repeated
                // in each frame he is there, so the first one falls as close to the teleport as
                // possible, when the clients have just lost sight of him.
                if (GetDistance(machine.GetPlayer(), machine.At(9, 30, 30)) < 2)
                    machine.GetController().PickupItem(peltId);
                machine.Frame();
            }
        } else {
            machine.Frames(50);
        }
        machine.Seconds(1);
        // CountObjects also finds what is in bags or lost, so a client that still holds the pelt
        // for the player who has gone is caught, even if nothing of it can be seen in its world.
        EXPECT_EQ(CountObjects("pelt"), machine.IsServer() ? 1 : 0);
    });
}

// --- Scenery ---------------------------------------------------------------------------------------------------------

TEST(SharedWorld, WhatIsBrokenFromBeyondAGuestsLevelsIsBrokenForHim) {
    const NetworkGame game{.numClients = 2, .placements = Place("barrel", 2, 62, 12)};
    RunOnBothServers(game, [](Machine& machine) {
        // He goes to 132, in region 3, and the barrel is at 64 + 62 = 126, so he shoots from 6
        // metres away. Guest 2 stays in region 1 and has the barrel but not the shooter, which the
        // check below makes sure of.
        if (machine.Is(3)) gGameEngine->InitiatePlayerTeleport(2 * 64 + 4, 0, 12, TeleportEffect{}, false);
        machine.Seconds(2);
        if (machine.Is(2)) EXPECT_EQ(ObjectManager::GetObject(GetPlayerIdOfHost(3)), nullptr);
        if (machine.Is(3)) machine.Cast("bolt", machine.Find<Destructible>("barrel"));
        machine.Seconds(3);
        EXPECT_TRUE(machine.Find<Destructible>("barrel").IsBroken());
    });
}

TEST(SharedWorld, InABarrelThatStoodThereBeforeHimAGuestFindsLootOfHisOwn) {
    const NetworkGame game{
        .placements = Place("tub", 1, 24, 12),
        .records =
            {{"tub", {{"Class", "Destructible"}, {"lootChance", 100}, {"lootTable", "tubloot"}}},
             {"tubloot",
              {{"numberWeights", {0, 1000000}}, {"loot1Chance", 1}, {"loot1Name1", "ring"}, {"loot1Weight1", 1}}}},
        .setUpGame = [](GameInfo& info) { info.SetInstancedLoot(true); }};
    RunOnBothServers(game, [](Machine& machine) {
        if (machine.IsServer()) machine.Find<Destructible>("tub").BreakApart({1, 0, 0}, 1, /*dropLoot=*/true);
        machine.Seconds(2);
        // The server has a ring for each player: two with a listening server, one with a dedicated
        // one. A client must have exactly one, so it neither misses its own nor sees that of the
        // other player.
        EXPECT_EQ(machine.FindAll<Item>("ring").size(), machine.IsServer() ? CountPlayers() : 1);
    });
}

TEST(SharedWorld, OnlyTheServersPiecesCrushItsMonsters) {
    const NetworkGame game{
        .placements = Place("dummy", 1, 25, 12) + "place region=1 record=shelf at=25.4,0,12 id=7\n",
        .records = {{"whole.msh", {{"boxCentre", {0, 0.5f, 0}}, {"hitBones", {""}}, {"hitExtents", {0.5f, 1, 0.5f}}}},
                    {"pieces.msh",
                     {{"boneNames", {"board"}},
                      {"boneCoords", {0, 4, 0, 0, 0, 0}},
                      {"hitBones", {"board"}},
                      {"hitExtents", {0.4f, 0.4f, 0.4f}}}},
                    {"shelf",
                     {{"Class", "Destructible"},
                      {"mesh", "whole.msh"},
                      {"brokenMesh", "pieces.msh"},
                      {"passableWhen", "Always"},
                      {"crushDamageEquation", "100"},
                      {"crushDamageMax", 100}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        // There is no condition here: each machine breaks its own shelf and has its own falling
        // pieces, 0.4 metres beside the dummy. If those of the client did harm too, its copy would
        // lose life as well.
        machine.Find<Destructible>("shelf").BreakApart({0, 1, 0}, 1, false);
        machine.Seconds(3);
        // On the server the pieces take 100 of the 1000. The client's copy must still have all of
        // it.
        EXPECT_EQ(machine.Find<Monster>("dummy").GetCurrentLife(), machine.IsServer() ? 900 : 1000);
    });
}

TEST(SharedWorld, TheRocksOfASceneBarTheWayEverywhere) {
    const NetworkGame game{
        .numClients = 2,
        .numLateClients = 1,
        .placements = Place("scene", 1, 40, 40),
        .records = {{"scene", {{"Class", "SetPiece"}, {"placementChance", 100}, {"pool1", "rocks"}, {"weight1", 1}}},
                    {"rocks",
                     {{"placementRadius", 5},
                      {"minToPlace", 1},
                      {"maxToPlace", 1},
                      {"object1", "rock"},
                      {"weight1", 1},
                      {"blockPathing1", true}}},
                    {"rock", {{"Class", "Decoration"}}}}};
    RunOnBothServers(game, [](Machine& machine) {
        machine.Seconds(1);
        machine.Admit(3);
        // The scene places exactly one rock, but anywhere within its radius, so the point is read
        // from the rock itself. Machine 3 joins when the rock is already there and must have its
        // path mesh blocked as well.
        EXPECT_FALSE(NavManager::Get()->IsPointOnPathMesh(machine.Find<Entity>("rock").GetCoords()));
    });
}

}  // namespace
}  // namespace GAME
