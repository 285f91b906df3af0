// Each machine has the regions around its own player, and the server has them all.
#include <cmath>
#include <lua.hpp>
#include <set>

#include "engine/world/InstanceGroups.h"
#include "game/core/GameTypes.h"
#include "game/player/PetPen.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

using testing::IsEmpty;

// The list of players yields an id even for a player whose object isn't in this machine's regions,
// so the id alone proves nothing; the lookup of the object tells whether he is here.
bool HasPlayerOfHost(int host) { return ObjectManager::GetObject(GetPlayerIdOfHost(host)) != nullptr; }

TEST(Regions, MonstersActWhereOnlyAClientIs) {
    // The same body runs on all three machines, and machine.Is picks the one that acts. The bear
    // waits in region 3, where no player starts, so at first nobody has it, not even the server.
    RunMachines({.numClients = 2, .placements = Place("bear", 3, 10, 12)}, [](Machine& machine) {
        EXPECT_THAT(machine.FindAll<Monster>("bear"), IsEmpty());
        // Regions are 64 metres wide here, so the goals are at 64 + 10 = 74 and 128 + 5 = 133. The
        // second stretch is thus 59 metres, for which 14 seconds have to do.
        for (const WorldVec3& goal : {machine.At(2, 10, 12), machine.At(3, 5, 12)}) {
            if (machine.Is(2)) machine.Click(goal);
            machine.Seconds(14);
        }
        EXPECT_EQ(machine.FindAll<Monster>("bear").size(), machine.Is(3) ? 0u : 1u);
        EXPECT_EQ(HasPlayerOfHost(2), !machine.Is(3));
        if (!machine.Is(3)) {
            EXPECT_LT(GetDistance(machine.PlayerOfHost(2), machine.At(3, 5, 12)), 2);
            EXPECT_LT(machine.PlayerOfHost(2).GetCurrentLife(), 200);
        }

        // Its pursuer comes with it into the regions of the third machine.
        if (machine.Is(2)) machine.Click(machine.At(2, 50, 12));
        // From 133 back to 114 are 19 metres. The checks that follow have no condition: machine 3,
        // whose own player hasn't moved, must by now have both the player and the bear, though it
        // had neither a moment ago.
        machine.Seconds(6);
        EXPECT_LT(GetDistance(machine.PlayerOfHost(2), machine.At(2, 50, 12)), 2);
        EXPECT_LT(GetDistance(machine.Find<Monster>("bear"), machine.At(2, 50, 12)), 6);
    });
}

// For a while the server's bear is slower, and hasn't arrived when its copy has.
TEST(Regions, APursuerGoesOnWithItsPreyAndStandsWhileItBites) {
    const NetworkGame game{.dedicated = true, .placements = Place("bear", 1, 34, 10)};
    RunMachines(game, [](Machine& machine) {
        const Monster& bear = machine.Find<Monster>("bear");
        const Player& prey = machine.PlayerOfHost(2);
        bool runs = false;
        for (int frame = 0; frame < 400; ++frame) {
            const bool hasArrived = GetDistance(bear, prey.GetCoords()) < 4 && bear.GetSpeed() == 0;
            // The order of the operands matters: exchange is reached only once the bear has
            // arrived on the prey's machine, so it yields false a single time and the player is
            // sent off once. Put first, it would use up the flag in frame 0.
            if (machine.Is(2) && hasArrived && !std::exchange(runs, true)) machine.Click(machine.At(1, 20, 60));
            // While its bear runs, a frame of the server counts 12 instead of 20, so in ten frames
            // it gains 120 where the client gains 200. From frame 230 on both keep the same pace,
            // and the last 170 frames let the server's bear make up the difference.
            machine.Frame(machine.IsServer() && frame < 230 && bear.GetSpeed() > 0 ? 12 : 20);
            EXPECT_FALSE(bear.GetActionState() == ActionState::Attack && bear.GetSpeed() > 0);
        }
        EXPECT_LT(GetDistance(bear, prey.GetCoords()), 6);
    });
}

// His copy has arrived when his prey gets away, and he hasn't.
TEST(Regions, AFriendIsSeenRunningAfterPreyThatGetsAway) {
    RunMachines({.placements = Place("dummy", 1, 40, 10)}, [](Machine& machine) {
        auto& prey = machine.Find<Monster>("dummy");
        if (machine.IsServer()) machine.Click(prey);
        // In 200 frames the server counts 2400 and the client 4000, so the copy can be at the
        // dummy while the fighter himself is still on his way.
        machine.Frames(200, machine.IsServer() ? 12 : 20);
        if (machine.IsServer()) prey.TeleportToLocation(WorldCoords(machine.At(1, 40, 50)));
        machine.Frames(50);
        for (int frame = 0; frame < 50; ++frame, machine.Frame()) EXPECT_GT(machine.PlayerOfHost(1).GetSpeed(), 0);
    });
}

TEST(Regions, AWoundFromBeyondAGuestsLevelsIsSeenByHim) {
    // The dummy is at 64 + 63 = 127 and the server's player goes to 132, which is 4 metres into
    // region 3. He is 5 metres from his target, while the guest in region 1 has the dummy's region
    // but not the shooter's.
    RunMachines({.placements = Place("dummy", 2, 63, 30)}, [](Machine& machine) {
        if (machine.IsServer()) gGameEngine->InitiatePlayerTeleport(2 * 64 + 4, 0, 30, TeleportEffect{}, false);
        machine.Seconds(3);
        // This is the condition on which the test rests: at the time of the shot the guest has no
        // object of the shooter, so the wound has to reach him without one.
        if (machine.Is(2)) EXPECT_FALSE(HasPlayerOfHost(1));
        const Monster& dummy = machine.Find<Monster>("dummy");
        if (machine.IsServer()) machine.Cast("bolt", dummy);
        machine.Seconds(3);
        EXPECT_LT(dummy.GetCurrentLife(), 1000);
        machine.Agree("life", static_cast<int>(dummy.GetCurrentLife()));
    });
}

TEST(Regions, WhoStandsStillIsInOnePlaceEverywhere) {
    RunMachines({.numClients = 2, .dedicated = true}, [](Machine& machine) {
        Player& player = machine.PlayerOfHost(2);
        const WorldVec3 goal = machine.At(1, 30, 20);
        if (machine.Is(2)) machine.Click(goal);
        machine.Seconds(4);
        // The copies are put off the goal on different sides, 3 metres too far on the server and 4
        // metres short on machine 3. On his own machine the player doesn't move, so no new walk of
        // his leads them back to x 30.
        if (!machine.Is(2)) player.SetCoords(WorldCoords(machine.At(1, machine.Is(1) ? 33 : 26, 20)));
        machine.Seconds(5);
        EXPECT_LT(GetDistance(player, goal), 1);

        // No report of an earlier place takes back who has just walked.
        if (machine.Is(2)) machine.Click(machine.At(1, 33, 20));
        for (int frame = 0; frame < 150; ++frame) {
            // He walks from x 30 to 33, away from the old goal, so the distance should grow or
            // stay. A loss of up to 0.1 in a frame passes as a small correction, but a leap back
            // to 30 doesn't.
            const float before = GetDistance(player, goal);
            machine.Frame();
            EXPECT_GT(GetDistance(player, goal), before - 0.1f);
        }
    });
}

// Each machine moves people in a crowd aside by itself, so its copies don't stand where their originals do.
TEST(Regions, AFriendWhoStandsElsewhereIsLedBackWithoutAJump) {
    RunMachines({.placements = Place("dummy", 1, 40, 10)}, [](Machine& machine) {
        Player& fighter = machine.PlayerOfHost(1);
        const auto strike = [&] {
            if (machine.IsServer()) machine.Click(machine.Find<Monster>("dummy"));
        };
        // Both machines work out the place, but only machine 2 sets it. The original on the server
        // stays where it is, and just the copy is wrong.
        const auto pushAside = [&](const Vec3& way) {
            WorldCoords place = fighter.GetCoords();
            place.Translate(way);
            if (machine.Is(2)) fighter.SetCoords(place);
        };
        // A jump shows as one long step, so the distance is taken frame by frame. At less than 0.3
        // metres each, the way back from 2 metres aside takes at least 7 frames.
        const auto watch = [&](int frames) {
            for (; frames > 0; --frames) {
                const WorldVec3 before = fighter.GetCoords();
                machine.Frame();
                EXPECT_LT(GetDistance(fighter, before), 0.3f);
            }
        };
        strike();
        machine.Seconds(5);
        const WorldVec3 place = fighter.GetCoords();

        pushAside({0, 0, 2});
        strike();
        watch(40);
        EXPECT_LT(GetDistance(fighter, place), 0.1f);

        pushAside({-2, 0, 0});
        // The goal has the same x as his place, so he walks along z while his copy starts 2 metres
        // off in x. What remains of the error shows in x, which is why the last check leaves z
        // out.
        if (machine.IsServer()) machine.Click(machine.At(1, place.GetRegionPosition().x, 50));
        watch(100);
        EXPECT_NEAR(fighter.GetCoords().GetRegionPosition().x, place.GetRegionPosition().x, 0.1f);
    });
}

TEST(Regions, WhoIsPushedAsideOnOneMachineComesBack) {
    RunMachines({.placements = Place("dummy", 1, 40, 20) + Place("merchant", 1, 40, 30)}, [](Machine& machine) {
        for (const char* record : {"dummy", "merchant"}) {
            Character& character = machine.Find<Character>(record);
            WorldCoords place = character.GetCoords();
            // The three metres exist on the client alone. The checks below also run on the server,
            // so the copies have to come back and the originals must not follow them.
            place.Translate({3, 0, 0});
            if (machine.Is(2)) character.SetCoords(place);
        }
        machine.Seconds(8);
        EXPECT_LT(GetDistance(machine.Find<Character>("dummy"), machine.At(1, 40, 20)), 0.5f);
        EXPECT_LT(GetDistance(machine.Find<Character>("merchant"), machine.At(1, 40, 30)), 0.5f);
    });
}

TEST(Regions, WhoWalksBetweenHisShotsIsSeenWhereHeShoots) {
    RunMachines({.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 35, 24)}, [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        const WorldVec3 goal = machine.At(1, 35, 12);
        // The condition is inside the loop, so that every machine spends the same 5 frames on a
        // shot and they stay in step, whoever casts.
        const auto shoot = [&](int shots) {
            for (int i = 0; i < shots; ++i, machine.Frames(5))
                if (machine.Is(2)) machine.Cast("bolt", dummy);
        };
        // A round has 7 * 5 + 40 = 75 frames, so the six take 450. If the copies' place were a
        // little wrong after each walk, the error could add up, and the check after the last shot
        // would show it.
        for (int i = 0; i < 6; ++i) {
            shoot(7);
            if (machine.Is(2)) machine.Click(goal);
            machine.Frames(40);
        }
        shoot(1);
        EXPECT_LT(GetDistance(machine.PlayerOfHost(2), goal), 1);
    });
}

TEST(Regions, ATeleportedPlayerArrivesAndStays) {
    const NetworkGame game{.numClients = 2,
                           .placements = Place("bear", 9, 36, 30),
                           .setUpPlayer = [](Machine&, Player& player) { Give(player, "ring"); }};
    // At several moments between two heartbeats, since a heartbeat names the old place for a while.
    for (const int traveller : {1, 2}) {
        for (const int frames : {0, 22}) {
            RunMachines(game, [=](Machine& machine) {
                machine.Frames(frames);
                if (machine.Is(traveller)) gGameEngine->InitiatePlayerTeleport(2030, 0, 30, TeleportEffect{}, false);
                machine.Seconds(1);
                // The server has the regions of all players, so it sees the isle in either case.
                // When the guest travels, machines 1 and 2 see him there; when the server's player
                // does, machine 1 alone.
                const bool seesIsle = machine.IsServer() || machine.Is(traveller);
                for (int frame = 0; frame < 200; ++frame) {
                    // An ASSERT ends this machine's body at once and prints the frame, so a single
                    // frame in which he is missing, or seen where he shouldn't be, is enough to
                    // fail.
                    ASSERT_EQ(HasPlayerOfHost(traveller), seesIsle) << frame;
                    if (seesIsle) ASSERT_LT(GetDistance(machine.PlayerOfHost(traveller), machine.At(9, 30, 30)), 1);
                    machine.Frame();
                }
                if (seesIsle) EXPECT_LT(machine.PlayerOfHost(traveller).GetCurrentLife(), 240);

                if (machine.Is(traveller)) gGameEngine->InitiatePlayerTeleport(30, 0, 30, TeleportEffect{}, false);
                machine.Seconds(1);
                for (int frame = 0; frame < 100; ++frame) {
                    ASSERT_LT(GetDistance(machine.PlayerOfHost(traveller), machine.At(1, 30, 30)), 1) << frame;
                    machine.Frame();
                }
                machine.Agree("equipment", DescribeEquipment(machine.PlayerOfHost(traveller)));
            });
        }
    }
}

// His machine tells that it has loaded the isle while on the others, whose time passes more slowly, the screen still
// closes. So it is when a slow line brings several messages at once.
TEST(Regions, AGuestWhoseReportsComeEarlyArrivesSoon) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        if (machine.Is(2)) gGameEngine->InitiatePlayerTeleport(2030, 0, 30, TeleportEffect{}, false);
        // A hundred frames count 2000 for the traveller and 1200 for the others, so what he
        // reports on arrival finds them well behind.
        machine.Frames(100, machine.Is(2) ? 20 : 12);
        EXPECT_EQ(HasPlayerOfHost(2), !machine.Is(3));
        // Nothing below runs another frame, so machine 3 may leave here without falling out of
        // step.
        if (machine.Is(3)) return;
        EXPECT_LT(GetDistance(machine.PlayerOfHost(2), machine.At(9, 30, 30)), 1);
        EXPECT_FALSE(machine.PlayerOfHost(2).IsTeleporting());
    });
}

// For the others, whose time passes more slowly, the first portal's screen still closes.
TEST(Regions, WhoEntersTheNextPortalOnArrivalIsSeenWhereItLeads) {
    for (const int traveller : {1, 2}) {
        RunMachines({.numClients = 2}, [=](Machine& machine) {
            // The places are taken from the back: the first portal leads to x 44, the second to
            // 50. They are 6 metres apart, so the bound of 1 metre at the end tells them apart.
            std::vector<int> next = {50, 44};
            for (int frame = 0; frame < 120; ++frame) {
                if (machine.Is(traveller) && !machine.GetPlayer().IsTeleporting() && !next.empty()) {
                    gGameEngine->InitiatePlayerTeleport(next.back(), 0, 40, TeleportEffect{}, false);
                    next.pop_back();
                }
                machine.Frame(machine.Is(traveller) ? 20 : 12);
            }
            EXPECT_LT(GetDistance(machine.PlayerOfHost(traveller), machine.At(1, 50, 40)), 1);
        });
    }
}

TEST(Regions, EntitiesGoAndComeBackWithTheirRegion) {
    RunMachines({.placements = Place("dummy", 9, 10, 10) + Place("chest", 9, 20, 10)}, [](Machine& machine) {
        World& world = *gEngine->GetWorld();
        if (machine.Is(2)) world.LoadLevel(world.GetRegionById(9));
        machine.Seconds(0.5f);
        const unsigned dummyId = machine.Find<Monster>("dummy").GetObjectId();
        // With 0 the level goes and comes back without a frame between, so the server gets no time
        // to act on the loss; with 50 it has had time to learn that the client gave the level up.
        for (const int framesAway : {0, 1, 50}) {
            if (machine.Is(2)) world.UnloadLevel(world.GetRegionById(9));
            machine.Frames(framesAway);
            EXPECT_EQ(ObjectManager::GetObject(dummyId) != nullptr, machine.IsServer());
            // The server changes the dummy while the client is without it. On its return the
            // client has to get the present state and not that of its last visit, and the loss
            // grows from round to round, so an old value would differ.
            if (machine.IsServer()) machine.Find<Monster>("dummy").SubtractLife(100, {}, false, false);
            if (machine.IsServer()) machine.Find<Monster>("dummy").SetHasBeenEngaged(true);
            if (machine.Is(2)) world.LoadLevel(world.GetRegionById(9));
            machine.Seconds(0.5f);
            EXPECT_EQ(machine.Find<Monster>("dummy").GetObjectId(), dummyId);
            machine.Agree("life", machine.Find<Monster>("dummy").GetCurrentLife());
            machine.Agree("chest", machine.Find<Entity>("chest").GetObjectId());
        }

        // Reset under the client, the region is filled anew.
        if (machine.IsServer()) world.ResetLevel(world.GetRegionById(9));
        machine.Seconds(1);
        EXPECT_EQ(ObjectManager::GetObject(dummyId), nullptr);
        EXPECT_EQ(machine.Find<Monster>("dummy").GetCurrentLife(), 1000);
    });
}

TEST(Regions, APortalAndAGravestoneWaitInALevelThatComesLater) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        Travel(machine, 2, kIsleX);
        if (machine.Is(2)) gGameEngine->CreateFixedItemTeleport(), gGameEngine->CreateGravestone();
        Travel(machine, 2, kMarchesX);
        // Travel has made machine 2 unload the isle, and machine 3 hasn't had it yet. Neither can
        // rely on objects it kept; both must get the portal and the gravestone on arrival.
        for (const int seat : {2, 3}) Travel(machine, seat, kIsleX);
        machine.Agree("portal", machine.Find<Entity>(kPortal).GetObjectId());
        EXPECT_EQ(machine.Find<Entity>("grave").GetOwner(), GetPlayerIdOfHost(2));
    });
}

TEST(Regions, APetFollowsItsMasterAndMayBeSeenBeforeHim) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        if (machine.Is(2)) machine.Cast("summon", machine.GetPlayer());
        machine.Seconds(2);
        // The id is taken before the journey, and the pen is asked for this very number at the
        // end, so a hound made anew on the isle wouldn't do.
        const unsigned houndId = machine.Find<Monster>("hound").GetObjectId();
        Travel(machine, 2, kIsleX);
        if (machine.Is(2)) machine.Click(machine.At(9, 40, 30));  // so that the pet is the nearer one
        machine.Seconds(3);
        Travel(machine, 3, kIsleX);
        const Monster& hound = machine.Find<Monster>("hound");
        EXPECT_LT(GetDistance(hound, machine.At(9, 40, 30)), 12);
        EXPECT_EQ(hound.GetLeader(), GetPlayerIdOfHost(2));
        if (!machine.Is(3)) EXPECT_NE(machine.PlayerOfHost(2).GetPetPen().GetPetOwner(houndId), 0u);
    });
}

TEST(Regions, WhatHappensToItemsFarAwayIsKnownOnComingBack) {
    RunMachines({.numClients = 2, .placements = Place("pelt", 1, 21, 12)}, [](Machine& machine) {
        Travel(machine, 2, kIsleX);
        ItemReplicaInfo ring{.baseName = "ring", .seed = 3};
        // Both happen while guest 2 is on the isle and has unloaded region 1, so he sees neither
        // the pelt disappear nor the ring come. The seed marks the ring: DescribeEquipment writes
        // name and seed side by side, hence "ring 3" below.
        if (machine.Is(3)) {
            machine.GetController().PickupItem(machine.Find<Item>("pelt").GetObjectId());
            gGameEngine->CreateItemForCharacter(GetPlayerIdOfHost(3), {}, ring, nullptr);
        }
        Travel(machine, 3, kIsleX);
        Travel(machine, 2, kMarchesX);  // its level comes back while the pelt's id is in use in the other's bags
        Travel(machine, 3, kMarchesX);
        EXPECT_THAT(machine.FindAll<Item>("pelt"), IsEmpty());
        EXPECT_TRUE(machine.PlayerOfHost(3).HasItem("pelt"));
        EXPECT_THAT(DescribeEquipment(machine.PlayerOfHost(3)), testing::HasSubstr("ring 3"));
    });
}

TEST(Regions, AnArenaIsMadeReadyAgainForWhoeverEntersIt) {
    const NetworkGame game{
        .placements = Place("stones", 1, 24, 14) + Place("landing", 9, 20, 20) + Place("boar", 9, 50, 50) +
                      "group type=Gates id=gates members=1024014\n"
                      "group type=Gates in=gates members=9020020\n",
        .records = {{"stones", {{"Class", "DynamicTeleporter"}, {"active", true}, {"resetTargetLevel", true}}},
                    {"landing", {{"Class", "Entity"}}}}};
    for (const int seat : {1, 2}) {
        RunMachines(game, [seat](Machine& machine) {
            Travel(machine, 1, kIsleX);
            // With its boar destroyed, an isle left as it was would have none. The boar counted at
            // the end must therefore come from the reset that the stones cause on the way in.
            if (machine.IsServer()) ObjectManager::DestroyObject(&machine.Find<Monster>("boar"));
            Travel(machine, 1, kMarchesX);
            if (machine.Is(seat)) machine.Click(machine.Find<Entity>("stones"));
            machine.Seconds(4);
            const bool seesIsle = machine.IsServer() || machine.Is(seat);
            EXPECT_EQ(machine.FindAll<Monster>("boar").size(), seesIsle ? 1u : 0u);
        });
    }
}

// Each machine watches its own player with a volume of its own.
TEST(Regions, ATriggerThatHasWorkedWorksForEverybodyAgainOnceItsLevelIsReset) {
    // Lua takes a plain function, so the lambda registered below can't capture anything. It
    // reaches the counter because that is static.
    static int numRings;
    const NetworkGame game{
        .placements = Place("bell", 9, 30, 30),
        .records = {{"bell", {{"Class", "PointTrigger"}, {"enabled", true}, {"radius", 5}, {"onEnter", "ring"}}}}};
    RunMachines(game, [](Machine& machine) {
        numRings = 0;
        lua_register(gEngine->GetLuaState(), "ring", [](lua_State*) {
            ++numRings;
            return 0;
        });
        Region* isle = machine.At(9, 0, 0).GetRegion();
        int numExpected = 1;
        // After the four rounds the count is 1, 1, 2 and 2: the bell rings once though two players
        // come, stays silent at the next visit, rings again after the reset and then is silent
        // once more.
        for (const bool isReset : {false, false, true, false}) {
            if (isReset && machine.IsServer()) gEngine->GetWorld()->ResetLevel(isle);
            numExpected += isReset;
            for (const int x : {kIsleX, kMarchesX})
                for (const int seat : {1, 2}) Travel(machine, seat, x);
            EXPECT_EQ(numRings, numExpected);
        }
        for (const int seat : {1, 2}) Travel(machine, seat, kIsleX);
        // The visit just before adds nothing to the 2, as the bell has already worked. This reset
        // finds both players within its radius, and the bell must ring although nobody walks in
        // anew.
        if (machine.IsServer()) gEngine->GetWorld()->ResetLevel(isle);
        machine.Seconds(1);
        EXPECT_EQ(numRings, 3) << "they stand in it";
    });
}

TEST(Regions, PetsStayWithTheirMastersWhenTheirLevelIsReset) {
    RunMachines({.placements = Place("boar", 1, 50, 50)}, [](Machine& machine) {
        machine.Seconds(1);
        machine.Cast("summon", machine.GetPlayer());
        machine.Seconds(2);
        const auto getIds = [&machine] {
            std::set<unsigned> ids;
            for (const Monster* hound : machine.FindAll<Monster>("hound")) ids.insert(hound->GetObjectId());
            return ids;
        };
        const std::set<unsigned> hounds = getIds();
        EXPECT_EQ(hounds.size(), 2u);
        for (int i = 0; i < 2; ++i) {
            // The boar belongs to the level, so its new id proves that the reset has taken place.
            // The hounds stand in the same region and must keep their ids all the same.
            const unsigned boarId = machine.Find<Monster>("boar").GetObjectId();
            if (machine.IsServer()) gEngine->GetWorld()->ResetLevel(machine.GetPlayer().GetRegion());
            machine.Seconds(2);
            EXPECT_EQ(getIds(), hounds);
            EXPECT_NE(machine.Find<Monster>("boar").GetObjectId(), boarId);
        }
    });
}

// A line that stalls for a second leaves his copy that far behind.
TEST(Regions, WhoseCopyIsFarBehindIsSoonSeenWhereHeStrikes) {
    RunMachines({.numClients = 2, .placements = Place("dummy", 1, 21, 12)}, [](Machine& machine) {
        Player& guest = machine.PlayerOfHost(2);
        const WorldVec3 place = guest.GetCoords();
        // On the other machines the copy is led to z 20, 8 metres from the dummy's z 12, while the
        // guest strikes from where he really stands. The copy has to make up for this at less than
        // a metre per frame.
        if (!machine.Is(2)) guest.SetPathPosition(machine.At(1, 20, 20));
        if (machine.Is(2)) machine.Click(machine.Find<Monster>("dummy"));
        for (int frame = 0; frame < 100; ++frame) {
            const WorldVec3 last = guest.GetCoords();
            machine.Frame();
            EXPECT_LT(GetDistance(guest, last), 1) << "he glides";
        }
        EXPECT_LT(GetDistance(guest, place), 1);
    });
}

TEST(Regions, ABlowThatCrossesATeleportTakesNobodyBack) {
    RunMachines({.numClients = 2, .placements = Place("dummy", 1, 21, 12)}, [](Machine& machine) {
        constexpr int kLag = 5;  // frames until he hears of it
        Player& guest = machine.PlayerOfHost(2);
        const WorldCoords place(machine.At(1, 20, 18));
        // The others move him at once, he himself in frame 5. In between he still goes for the
        // dummy from his old place, and what his machine tells of that must not draw the others'
        // copies back.
        if (!machine.Is(2)) guest.TeleportToLocation(place);
        if (machine.Is(2)) machine.Click(machine.Find<Monster>("dummy"));
        for (int frame = 0; frame < 30; ++frame) {
            if (frame == kLag && machine.Is(2)) guest.TeleportToLocation(place);
            machine.Frame();
            if (!machine.Is(2)) EXPECT_LT(GetDistance(guest, place), 1);
        }
    });
}

TEST(Regions, WhoDiesFarAwayRisesAtHomeAndFindsHisGravestone) {
    const UniqueId home{{1, 2, 3, 4}};
    const NetworkGame game{
        .numClients = 2, .setUpPlayer = [&](Machine&, Player& player) {
            InstanceGroupManager::Get()->SetEntityData(home, {.regionId = 1, .position = {40, 0, 40}});
            player.AddRespawnUID(home);
            player.SetExperiencePoints(400);
        }};
    for (const int seat : {1, 2}) {
        RunMachines(game, [seat](Machine& machine) {
            Travel(machine, seat, kIsleX);
            if (HasPlayerOfHost(seat)) machine.PlayerOfHost(seat).SubtractLife(1000, {}, false, false);
            machine.Seconds(10);
            UnloadFarLevels(machine);
            EXPECT_LT(GetDistance(machine.PlayerOfHost(seat), machine.At(1, 40, 40)), 1);
            EXPECT_EQ(machine.PlayerOfHost(seat).GetCurrentLife(), 200);
            // Of the 400 points he had, death takes 100. The gravestone gives back half of the
            // loss, so that he ends with 300 + 50 = 350.
            EXPECT_EQ(machine.PlayerOfHost(seat).GetExperiencePoints(), 300u);

            // The server resets the isle twice while no player is there, and the gravestone has to
            // outlast both resets to be found below.
            for (int reset = 0; reset < 2 && machine.IsServer(); ++reset)
                gEngine->GetWorld()->ResetLevel(machine.At(9, 0, 0).GetRegion());
            Travel(machine, seat, kIsleX);
            if (machine.Is(seat)) machine.Click(machine.Find<Entity>("grave"));
            machine.Seconds(3);
            Travel(machine, seat, kMarchesX);
            EXPECT_EQ(machine.PlayerOfHost(seat).GetExperiencePoints(), 350u);
        });
    }
}

TEST(Regions, WhoDiesOnAJourneyRisesSoonAndTheDeadDontSetOut) {
    const UniqueId home{{1, 2, 3, 4}};
    const NetworkGame game{.setUpPlayer = [&](Machine&, Player& player) {
        InstanceGroupManager::Get()->SetEntityData(home, {.regionId = 1, .position = {40, 0, 40}});
        player.AddRespawnUID(home);
    }};
    constexpr int kOnTheWay = 10, kDead[] = {26, 30};  // frames; just before the respawn begins, and just after
    for (const int seat : {1, 2}) {
        const auto play = [&](int framesToDeath, int framesToJourney) {
            RunMachines(game, [=](Machine& machine) {
                for (int frame = 0; frame < 200; ++frame) {
                    if (frame == framesToDeath) machine.PlayerOfHost(seat).SubtractLife(1000, {}, false, false);
                    if (frame == framesToJourney && machine.Is(seat))
                        gGameEngine->InitiatePlayerTeleport(2030, 0, 30, TeleportEffect{}, false);
                    machine.Frame();
                }
                EXPECT_TRUE(machine.PlayerOfHost(seat).IsAlive()) << framesToDeath << " " << framesToJourney;
                EXPECT_LT(GetDistance(machine.PlayerOfHost(seat), machine.At(1, 40, 40)), 1);
            });
        };
        // First he sets out in frame 0 and dies in frame 10; then he dies in frame 0 and tries to
        // set out in frame 26 or 30. In each case he must end up alive at his respawn point and
        // not on the isle.
        play(kOnTheWay, 0);
        for (const int frames : kDead) play(0, frames);
    }
}

TEST(Regions, FriendsWhoFallTogetherRiseBesideEachOther) {
    const UniqueId home{{1, 2, 3, 4}};
    const NetworkGame game{
        .numClients = 3, .setUpPlayer = [&](Machine&, Player& player) {
            InstanceGroupManager::Get()->SetEntityData(home, {.regionId = 1, .position = {40, 0, 40}});
            player.AddRespawnUID(home);
        }};
    RunMachines(game, [](Machine& machine) {
        for (const int host : {1, 2, 3, 4}) machine.PlayerOfHost(host).SubtractLife(1000, {}, false, false);
        machine.Seconds(12);
        for (const int host : {1, 2, 3, 4}) {
            const Player& player = machine.PlayerOfHost(host);
            EXPECT_LT(GetDistance(player, machine.At(1, 40, 40)), 3);
            // Looking at the lower hosts alone compares each of the six pairs once and nobody with
            // himself.
            for (int other = 1; other < host; ++other)
                EXPECT_GT(GetDistance(player, machine.PlayerOfHost(other).GetCoords()), 0.7f) << host << " " << other;
        }
    });
}

// Their own machines decide where they stand, and would have to correct the others for seconds.
TEST(Regions, FriendsWhoArriveTogetherAreSeenInTheSamePlacesAtOnce) {
    RunMachines({.numClients = 3}, [](Machine& machine) {
        gGameEngine->InitiatePlayerTeleport(50, 0, 40, TeleportEffect{}, false);
        machine.Seconds(1.5f);
        for (const int host : {1, 2, 3, 4}) {
            const Player& player = machine.PlayerOfHost(host);
            // Rounded to whole metres, so that copies a few centimetres apart can still agree: 1.2
            // and 1.4 both give 1.
            machine.Agree("metres from the portal", std::round(GetDistance(player, machine.At(1, 50, 40))));
            for (int other = 1; other < host; ++other)
                EXPECT_GT(GetDistance(player, machine.PlayerOfHost(other).GetCoords()), 0.7f) << host << " " << other;
        }
    });
}

TEST(Regions, ACrowdArrivesByTheHundredAndTheNearestFirst) {
    std::string crowd;
    // Twenty stand in a row, at x 2 to 59, so 250 make twelve full rows and one of ten. The eight
    // columns from x 2 to 23 hold 8 * 13 = 104 dummies, so the nearest hundred fit into the 25
    // metres asked for below.
    for (int i = 0; i < 250; ++i) crowd += Place("dummy", 9, 2 + 3 * (i % 20), 2 + 3 * (i / 20));
    RunMachines({.placements = crowd}, [](Machine& machine) {
        if (machine.Is(2)) gEngine->GetWorld()->LoadLevel(gEngine->GetWorld()->GetRegionById(9));
        std::set<size_t> counts;
        for (int frame = 0; frame < 10; ++frame) {
            machine.Frame();
            const std::vector<Monster*> dummies = machine.FindAll<Monster>("dummy");
            counts.insert(dummies.size());
            if (dummies.size() != 100) continue;
            for (const Monster* dummy : dummies) EXPECT_LT(dummy->GetCoords().GetRegionPosition().x, 25);
        }
        // The set has each size once and in order, so the client may have seen these four and no
        // other: nothing at first, then 100, 200, and the last 50. A size in between would be a
        // hundred that came in parts.
        if (machine.Is(2)) EXPECT_THAT(counts, testing::ElementsAre(0, 100, 200, 250));
    });
}

}  // namespace
}  // namespace GAME
