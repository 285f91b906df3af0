// What players do with each other and with the things of the world, and what they can't do.
#include "engine/core/Singleton.h"
#include "engine/network/EnginePackets.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/foundation/GameEvents.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/packets/CharacterActionPackets.h"
#include "game/network/packets/CreationPackets.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/WorldPackets.h"
#include "game/quests/Conversation.h"
#include "game/quests/ConversationStep.h"
#include "game/quests/ScriptableAction.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/FixedItemDoor.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/scenery/Destructible.h"
#include "tests/machines/Scenes.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// --- Each other ------------------------------------------------------------------------------------------------------

// The seat of each player's leader; 0: in no party.
std::vector<int> GetLeaders() {
    // Index 0 is the host with seat 1, so {0, 2, 2} reads: the first player is in no party, the
    // second leads one, and the third is in it.
    std::vector<int> leaders;
    for (const int host : {1, 2, 3})
        leaders.push_back(
            GetHostOfObject(static_cast<unsigned>(gGameEngine->GetPartyManager()->GetParty(GetPlayerIdOfHost(host)))));
    return leaders;
}

// Each step starts from the party that the step before has left, so the order of the invitations
// and kicks can't be changed without new expectations.
TEST(Together, PartiesFormAndPart) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        // Heartbeats carry the party as well, so it has to outlast a few.
        const auto expectLeaders = [&](const std::vector<int>& leaders) {
            // The first look catches an order that has not arrived after five frames, the second
            // one that a later heartbeat has undone.
            machine.Frames(5);
            EXPECT_EQ(GetLeaders(), leaders);
            machine.Seconds(6);
            EXPECT_EQ(GetLeaders(), leaders);
        };
        Invite(machine, 2, 3, /*isAccepted=*/false);
        expectLeaders({0, 0, 0});
        Invite(machine, 2, 3, /*isAccepted=*/true);
        expectLeaders({0, 2, 2});
        // Only the inviter keeps the answers. He has two by now, the refusal and the acceptance,
        // and the refusal is on top because it came first and nobody has taken it off.
        ASSERT_EQ(gGameEngine->GetNumPartyRequestResponses(), machine.Is(2) ? 2u : 0u);
        if (machine.Is(2)) EXPECT_FALSE(gGameEngine->GetTopPartyRequestResponse().accepted);
        Invite(machine, 2, 1, /*isAccepted=*/true);
        expectLeaders({2, 2, 2});

        // The player in seat 3 is a member but doesn't lead, so his kick changes nothing. The same
        // call from the leader in the next step does.
        if (machine.Is(3)) gGameEngine->GetPartyManager()->AttemptToKickFromLocalParty(GetPlayerIdOfHost(1));
        expectLeaders({2, 2, 2});
        if (machine.Is(2)) gGameEngine->GetPartyManager()->AttemptToKickFromLocalParty(GetPlayerIdOfHost(1));
        expectLeaders({0, 2, 2});
        // With this kick the leader would be alone, and the party dissolves: he is in none
        // afterwards, not in one of his own.
        if (machine.Is(2)) gGameEngine->GetPartyManager()->AttemptToKickFromLocalParty(GetPlayerIdOfHost(3));
        expectLeaders({0, 0, 0});

        Invite(machine, 2, 3, /*isAccepted=*/true);
        // A party of 0 means leaving. Unlike after a kick, the leader who stays behind still
        // counts as the leader of his own party, hence {0, 2, 0}.
        if (machine.Is(3)) gGameEngine->GetNetworkInterface()->AddPlayerToParty(gGameEngine->GetPlayerId(), 0);
        expectLeaders({0, 2, 0});
        Invite(machine, 3, 2, /*isAccepted=*/true);  // who was left alone can join others
        expectLeaders({0, 3, 3});
    });
}

TEST(Together, TheMembersOfAPartyAreToldWhoJoinsIt) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        // Seat 3 joins before seat 1, and the numbers below depend on that order.
        for (const int seat : {3, 1}) Invite(machine, 2, seat, /*isAccepted=*/true);
        const auto numJoined =
            std::ranges::count(gGameEngine->GetUINotifications(), L"tagMPMessageJoin", &UINotification::text);
        // By seat: the first joined last and reads of nobody, the second invited both and reads of
        // two, and the third was there already when the first came and reads of one.
        constexpr int kNumJoined[] = {0, 2, 1};
        EXPECT_EQ(numJoined, kNumJoined[machine.GetSeat() - 1]);
    });
}

TEST(Together, NobodyFollowsAnInviterWhoHasJoinedAnotherParty) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        // Both invitations go out before anybody answers, so the second player is asked to join
        // the first while his own invitation to the third is still open.
        if (machine.Is(2))
            gGameEngine->InvitePlayerToParty(GetPlayerIdOfHost(3), static_cast<int>(gGameEngine->GetPlayerId()));
        if (machine.Is(1))
            gGameEngine->InvitePlayerToParty(GetPlayerIdOfHost(2), static_cast<int>(gGameEngine->GetPlayerId()));
        // Seat 2 has to answer first. Once he is in the party of the first player, the third
        // accepts an invitation whose sender no longer leads a party, and that must leave the
        // third in none.
        for (const int seat : {2, 3}) {
            machine.Frames(5);
            if (machine.Is(seat)) gGameEngine->GetDialogManager()->Answer(1);
        }
        machine.Frames(5);
        EXPECT_THAT(GetLeaders(), ElementsAre(1, 1, 0));
    });
}

// The two who stay keep their party. It goes on under the player in seat 1, and the leader who
// left is in none.
TEST(Together, ALeaderWhoLeavesHandsThePartyOn) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        for (const int seat : {1, 3}) Invite(machine, 2, seat, /*isAccepted=*/true);
        if (machine.Is(2)) gGameEngine->GetNetworkInterface()->AddPlayerToParty(gGameEngine->GetPlayerId(), 0);
        machine.Seconds(6);
        EXPECT_THAT(GetLeaders(), ElementsAre(1, 0, 1));
    });
}

TEST(Together, AKickHoldsWhateverHeartbeatsAreUnderWay) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        // Heartbeats run on their own clock. Sixty rounds of inviting and kicking let the kick
        // fall at different moments between them, also where a heartbeat sent before it arrives
        // after it.
        for (int round = 0; round < 60; ++round) {
            Invite(machine, 2, 3, /*isAccepted=*/true);
            // ASSERT ends the run at the first bad round, since the following rounds would start
            // from a wrong party, and the round is printed.
            ASSERT_THAT(GetLeaders(), ElementsAre(0, 2, 2)) << round;
            if (machine.Is(2)) gGameEngine->GetPartyManager()->AttemptToKickFromLocalParty(GetPlayerIdOfHost(3));
            machine.Frames(7);
            ASSERT_THAT(GetLeaders(), ElementsAre(0, 0, 0)) << round;
        }
    });
}

TEST(Together, AnInspectionIsAnsweredToWhoeverAsked) {
    RunMachines({.numClients = 2}, [](Machine& machine) {
        // The three ask in a ring and at the same time: seat 1 asks about 2, 2 about 3, and 3
        // about 1. An answer sent to the wrong machine would show there as a second or a different
        // player.
        const int inspected = machine.GetSeat() % 3 + 1;
        gGameEngine->SendInspectRequest(GetPlayerIdOfHost(inspected));
        machine.Frames(6);
        EXPECT_THAT(machine.inspectedPlayers, ElementsAre(GetPlayerIdOfHost(inspected)));
    });
}

TEST(Together, PrivateChatReachesNoThirdMachine) {
    RunMachines({.numClients = 3}, [](Machine& machine) {
        // Only the speaker's machine hands the line in, but all of them run the three frames, so
        // that one line has arrived before the next is spoken and the order of the letters is
        // fixed.
        const auto say = [&](int speaker, const wchar_t* text, const std::vector<unsigned>& recipients) {
            if (machine.Is(speaker))
                gGameEngine->GetNetworkInterface()->HandleChatMessage(L"", text, 0, recipients, 0, nullptr);
            machine.Frames(3);
        };
        // Without recipients a line is for everybody.
        say(2, L"a", {});
        say(2, L"b", {GetPlayerIdOfHost(3)});
        say(1, L"c", {GetPlayerIdOfHost(4)});
        // The speaker names himself among the recipients and must still read his line only once.
        say(3, L"d", {GetPlayerIdOfHost(1), GetPlayerIdOfHost(3)});
        std::wstring heard;
        for (const auto& line : gGameEngine->GetChatLines()) heard += line.second;
        // By seat. Speakers read their own lines too: "b" from 2 to 3 is read by 2 and 3, "c" from
        // 1 to 4 by 1 and 4, and "d" from 3 by 1 and 3.
        constexpr const wchar_t* kHeard[] = {L"acd", L"ab", L"abd", L"ac"};
        EXPECT_EQ(heard, kHeard[machine.GetSeat() - 1]);
        // The packets are counted as well as the lines. A machine that received a line for others
        // and merely didn't show it would log more packets than it has letters, and this includes
        // the server.
        EXPECT_EQ(machine.CountLogged("ChatPacket from"), static_cast<int>(heard.size()));
    });
}

// --- Things of the world ---------------------------------------------------------------------------------------------

TEST(Together, WhatAClientUsesTakesEffectOnceEverywhere) {
    const std::string things = Place("door", 1, 25, 12) + Place("chest", 1, 30, 12) + Place("well", 1, 35, 12);
    RunMachines({.numClients = 2, .placements = things}, [](Machine& machine) {
        // The capture has to start before the first click, because the list is read only at the
        // end.
        const auto& uses = machine.Capture<GameEvent_FixedItemUse>();
        Player& user = machine.PlayerOfHost(2);
        // This runs on every machine without going through the network, so the copies of the user
        // start equally hurt and the life read at the end can be compared with one number.
        user.SubtractLife(50, {}, false, false);
        for (const char* thing : {"door", "chest", "well"}) {
            // Seat 2 alone clicks, and the others must learn of it. Four seconds leave time to
            // walk to the thing and use it, before the next click would replace the order.
            if (machine.Is(2)) machine.Click(machine.Find<Entity>(thing));
            machine.Seconds(4);
        }
        EXPECT_TRUE(machine.Find<FixedItemDoor>("door").IsOpen()) << "a second use would have closed it";
        EXPECT_EQ(machine.Find<FixedItem>("chest").GetFixedItemState(), FixedItem_State::Open);
        // Three players take part. The server holds the pelts of all three, while a client knows
        // only of its own.
        EXPECT_THAT(machine.FindAll<Item>("pelt"), SizeIs(machine.IsServer() ? 3 : 1))
            << "one for each player, who alone sees it";
        EXPECT_EQ(user.GetCurrentLife(), 160);
        std::string used;
        // The names are strung together in the order of the events, so a use that is doubled,
        // missing or out of order on one machine gives another string there.
        for (const GameEvent_FixedItemUse& use : uses) {
            EXPECT_EQ(use.userId, user.GetObjectId());
            used += use.objectName + " ";
        }
        machine.Agree("uses", used);
    });
}

// With an elder who has one speech, and does something with it.
NetworkGame MakeElderGame(const std::vector<Bytes>& actions = {}) {
    constexpr int kConversationMagicWord = 0x20564E43, kVersion = 6;
    const Bytes speech(0, static_cast<int>(ConversationStepType::Speech), 0, "", Contents({}, actions));
    const Bytes root(1, static_cast<int>(ConversationStepType::Root), 0, "", Contents({}, {}), speech);
    return {.numClients = 2,
            .placements = Place("elder", 1, 25, 13),
            .files = {{"elder.cnv", Bytes(kConversationMagicWord, kVersion, 0, 1, root, Texts(1)).Get()}}};
}

TEST(Together, AnNpcTalksToOneClientAtATime) {
    RunMachines(MakeElderGame(), [](Machine& machine) {
        const auto& talks = machine.Capture<GameEvent_Talk>();
        Npc& elder = machine.Find<Npc>("elder");
        // Everybody waits, but only the given seat clicks, so the server has settled one request
        // before the next one comes.
        const auto speakTo = [&](int seat) {
            if (machine.Is(seat)) machine.Click(elder);
            machine.Seconds(3);
        };
        speakTo(2);
        speakTo(3);
        // An ASSERT, because the next line reads the first element. The event of the first talk is
        // seen on all machines, while the window opens only for the guest, and the click from seat
        // 3 has led to neither.
        ASSERT_THAT(talks, SizeIs(1));
        EXPECT_EQ(talks[0].playerId, GetPlayerIdOfHost(2));
        EXPECT_EQ(machine.conversations.size(), machine.Is(2) ? 1u : 0u);

        if (machine.Is(2)) elder.DeleteSocialTarget(GetPlayerIdOfHost(2));  // as the host program closes the window
        // The release has to reach the server before seat 3 asks again, or he would be turned away
        // once more.
        machine.Frames(3);
        speakTo(3);
        EXPECT_THAT(talks, SizeIs(2));
        // Conversations add up and are not removed when a window closes: seat 2 still has his from
        // before, seat 3 has got his now, and the server has none.
        EXPECT_EQ(machine.conversations.size(), machine.IsServer() ? 0u : 1u);
    });
}

TEST(Together, AGuestWhoHasWalkedOnIsNeitherStoppedNorShownAWindowByALateAnswer) {
    NetworkGame game = MakeElderGame();
    game.placements += Place("altar", 1, 30, 13) + Place("coffer", 1, 35, 13);
    // A container with the elder's conversation, so that the third kind of thing that can keep a
    // guest is covered too.
    game.records.emplace_back("coffer", LoadTable{{"Class", "FixedItemBlastContainer"}, {"conversation", "elder.cnv"}});
    constexpr std::pair<const char*, float> kThings[] = {{"elder", 25}, {"altar", 30}, {"coffer", 35}};  // and their x
    // Each thing gets a game of its own, because a guest left over from one would spoil the checks
    // of the next.
    for (const auto& [thing, x] : kThings) {
        RunMachines(game, [thing, x](Machine& machine) {
            const auto& shrineWindows = machine.Capture<GameEvent_Shrine>();
            const Entity& entity = machine.Find<Entity>(thing);
            const WorldVec3 goal = machine.At(1, 30, 20);
            // He first walks up close, for the elder at x = 25 to x = 24. Otherwise the click on
            // the thing would only start a walk, and no request would be under way when he turns.
            if (machine.Is(2)) machine.Click(machine.At(1, x - 1, 12));
            machine.Seconds(4);
            if (machine.Is(2)) machine.Click(entity);
            // A single frame lets the request leave, but is too short for the answer to come back.
            // With more frames this would test an ordinary conversation instead of a late answer.
            machine.Frame();
            if (machine.Is(2)) machine.Click(goal);
            machine.Seconds(4);
            // He has arrived, so the late answer has not stopped him. The checks after it tell
            // that no window has opened and that the thing doesn't wait for a guest who is gone.
            EXPECT_LT(GetDistance(machine.PlayerOfHost(2), goal), 1) << thing;
            EXPECT_THAT(machine.conversations, IsEmpty());
            EXPECT_THAT(shrineWindows, IsEmpty());
            EXPECT_FALSE(machine.Find<Npc>("elder").IsChatting());
            EXPECT_FALSE(machine.Find<StaticShrine>("altar").IsChatting());
            EXPECT_FALSE(machine.Find<FixedItemBlastContainer>("coffer").IsChatting());
        });
    }
}

// Four speakers open no conversation, each for another reason: the elder offers a trip, the hermit
// isn't available, and the shepherd and the coffer have none in their records. None of them may
// count as engaged afterwards.
TEST(Together, WhoOpensNoConversationKeepsNobodyWaiting) {
    NetworkGame game = MakeElderGame();
    game.placements += Place("hermit", 1, 25, 16) + Place("shepherd", 1, 22, 13) + Place("coffer", 1, 28, 16) +
                       Place("pelt", 1, 21, 14);
    // This replaces the list of records, where the other tests append to it. MakeElderGame sets
    // none, so nothing is lost.
    game.records = {{"hermit", {{"Class", "Npc"}, {"characterLife", 10}, {"isAvailableForConversations", false}}},
                    {"shepherd", {{"Class", "Npc"}, {"characterLife", 10}}},
                    {"coffer", {{"Class", "FixedItemBlastContainer"}}},
                    {"records/fx/ui/npctravelicon01.dbr", {{"Class", "Actor"}}}};
    RunMachines(game, [](Machine& machine) {
        const auto& coffer = machine.Find<FixedItemBlastContainer>("coffer");
        Npc &ferryman = machine.Find<Npc>("elder"), &hermit = machine.Find<Npc>("hermit"),
            &shepherd = machine.Find<Npc>("shepherd");
        // Each machine makes the elder a ferryman for itself, before the first click.
        ferryman.SetBoatMaster(true, "tagFerry", kIsleX, 0, 40);
        const auto expectThatAllAreFree = [&] {
            // Only the server's view is checked here, as it decides whether the next guest is let
            // in.
            if (!machine.IsServer()) return;
            for (const Npc* npc : {&ferryman, &hermit, &shepherd}) EXPECT_FALSE(npc->IsChatting());
            EXPECT_FALSE(coffer.IsChatting());
        };
        // The check follows every click, so a speaker who is kept busy shows at once and not only
        // after the last one.
        for (const Entity* speaker : std::initializer_list<const Entity*>{&ferryman, &hermit, &shepherd, &coffer}) {
            if (machine.Is(2)) machine.Click(*speaker);
            machine.Seconds(2);
            expectThatAllAreFree();
        }
        EXPECT_EQ(gGameEngine->GetDialogManager()->GetCurrentDialog() != nullptr, machine.Is(2)) << "a trip is offered";

        // The pelt serves only to occupy him: two frames later he is still picking it up when the
        // click on the shepherd comes.
        if (machine.Is(3)) machine.Click(*machine.FindAll<Item>("pelt").front());
        machine.Frames(2);
        if (machine.Is(3)) machine.Click(shepherd);  // while he still bends down
        machine.Seconds(2);
        expectThatAllAreFree();

        if (machine.Is(3)) {  // he falls before the answer reaches him
            // The request is sent directly, without a click, so that it leaves in the same frame
            // in which he dies. By the time of the answer there is nobody who could begin a
            // conversation or end it.
            gGameEngine->EngageNpcRequest(gGameEngine->GetPlayerId(), shepherd.GetObjectId(), false, false);
            machine.GetPlayer().SubtractLife(1000, {}, /*force=*/false, /*mayGib=*/false);
        }
        machine.Seconds(1);
        EXPECT_FALSE(machine.PlayerOfHost(3).IsAlive());
        expectThatAllAreFree();
    });
}

TEST(Together, NobodyIsKeptBusyFromAfar) {
    NetworkGame game = MakeElderGame();
    game.placements += Place("altar", 1, 25, 18) + Place("coffer", 1, 60, 8);
    // The range of 50 lets the coffer at x = 60 be used from the place where the players start. It
    // isn't meant to reach as far as the isle.
    game.records.emplace_back(
        "coffer", LoadTable{{"Class", "FixedItemBlastContainer"}, {"usableRange", 50}, {"conversation", "elder.cnv"}});
    RunMachines(game, [](Machine& machine) {
        const unsigned elderId = machine.Find<Npc>("elder").GetObjectId(),
                       altarId = machine.Find<StaticShrine>("altar").GetObjectId(),
                       cofferId = machine.Find<FixedItemBlastContainer>("coffer").GetObjectId();
        // The requests go straight to the network interface. A click would first walk the player
        // there, or find nothing to click on once he has travelled, and the server's own judgement
        // of the distance would not be tested.
        const auto engage = [&](int seat) {
            GameEngineNetworkInterface& network = *gGameEngine->GetNetworkInterface();
            const unsigned self = gGameEngine->GetPlayerId();
            if (machine.Is(seat)) {
                network.EngageNpcRequest(self, elderId, false, false);
                network.EngageShrineRequest(self, altarId);
                network.EngageContainerRequest(self, cofferId);
            }
            machine.Frames(5);
        };
        // Asked of the server only, since the client that has travelled no longer has these things
        // and Find() would have nothing to return. An id of 0 means that nobody is engaged.
        const auto expectGuest = [&](unsigned playerId) {
            if (!machine.IsServer()) return;
            EXPECT_EQ(machine.Find<Npc>("elder").GetSocialTarget(), playerId);
            EXPECT_EQ(machine.Find<StaticShrine>("altar").GetSocialTarget(), playerId);
            EXPECT_EQ(machine.Find<FixedItemBlastContainer>("coffer").GetSocialTarget(), playerId);
        };
        engage(2);
        expectGuest(GetPlayerIdOfHost(2));
        Travel(machine, 2, kIsleX);  // his machine no longer has them, so he can't let go
        expectGuest(0);
        // The same three requests that were granted at the start are refused now, because he sends
        // them from the isle.
        engage(2);
        expectGuest(0);
        // Restoring the shrine is refused from afar just as talking to it is.
        if (machine.Is(2)) gGameEngine->CleanseShrineToServer(gGameEngine->GetPlayerId(), altarId);
        machine.Seconds(1);
        if (machine.IsServer()) EXPECT_FALSE(machine.Find<StaticShrine>("altar").IsCleansed());
        // The third player has stayed, so his requests are granted. This shows that the things
        // were really free and not just closed to everybody.
        engage(3);
        expectGuest(GetPlayerIdOfHost(3));
    });
}

TEST(Together, AnNpcBlessesTheGuestWhoSpeaksToIt) {
    // A uint8_t, so that Bytes is given a value of one byte where a plain 1 would be an int.
    constexpr uint8_t kYes = 1;
    for (const bool isDedicated : {false, true}) {
        // Of the two actions only the last is executed below, by back(). A machine that mistook
        // one for the other would miss the buff.
        NetworkGame game = MakeElderGame({Bytes(22, kYes, "strike"), Bytes(22, kYes, "blessing")});
        game.dedicated = isDedicated;
        // One of the two clients comes late: seat 3 is missing until Admit() lets it in.
        game.numLateClients = 1;
        RunMachines(game, [](Machine& machine) {
            machine.Seconds(1);
            if (machine.Is(2)) machine.Click(machine.Find<Npc>("elder"));
            machine.Seconds(3);
            if (machine.Is(2)) {
                Npc& elder = machine.Find<Npc>("elder");
                const ConversationStep& speech = *elder.GetConversation()->GetRoot()->GetSteps().front();
                // The action is executed on the guest's machine alone, as if his conversation had
                // got there. The server and the late client can know of the blessing only through
                // the network.
                speech.GetActions()->GetActions().back()->Execute(&elder);
            }
            machine.Seconds(3);
            // The last client enters after the blessing, so it must get the buff with the state of
            // the player and not from a message that it could have heard. The checks below hold on
            // this machine too.
            machine.Admit(3);
            EXPECT_TRUE(machine.PlayerOfHost(2).IsSkillBuffActive("bliss"));
            EXPECT_EQ(machine.PlayerOfHost(2).GetLifeLimit(), 230);
        });
    }
}

// As a guest's script gives them.
TEST(Together, WhatAQuestOrdersHappensOnceEverywhere) {
    NetworkGame game = MakeElderGame();
    game.placements += Place("door", 1, 40, 12) + Place("barrel", 1, 45, 12);
    // The handler fails on purpose. The error that it causes is logged on the machine where the
    // event is dispatched, and by counting these the test finds out who has run it.
    game.files.emplace_back("events.lua", "function QuestEventDispatch(name) error(name) end");
    game.placements += Place("healer", 1, 20, 16);
    // The healer is on the players' side and knows the blessing, so that a quest can order it to
    // use the skill on a guest.
    game.records.emplace_back("healer", LoadTable{{"Class", "Monster"},
                                                  {"controller", "stolid"},
                                                  {"characterLife", 10},
                                                  {"myFaction", "player"},
                                                  {"unarmedAttackIdleAnimation1", "plain.anm"},
                                                  {"unarmedBuffOtherAnimation1", "strike.anm"},
                                                  {"skillName1", "blessing"},
                                                  {"skillLevel1", "1"}});
    RunMachines(game, [](Machine& machine) {
        const auto& bows = machine.Capture<GameEvent_QuestAnimationCompleted>();
        const Npc& elder = machine.Find<Npc>("elder");
        const FixedItemDoor& door = machine.Find<FixedItemDoor>("door");
        const Destructible& barrel = machine.Find<Destructible>("barrel");
        const unsigned elderId = elder.GetObjectId(), doorId = door.GetObjectId();
        // Every machine loads the script, so a machine without a logged failure has not been given
        // the event, rather than lacking the handler.
        gEngine->RunScript("events.lua");
        gGameEngine->PostLuaInitialize();
        // Only seat 2 gives the order, and the expectations after it are read on all machines. An
        // order carried out only where it was given would fail on the other two.
        const auto order = [&](auto&& give) {
            if (machine.Is(2)) give();
            machine.Seconds(4);
        };
        order([&] { gGameEngine->QuestCommandWalk(elderId, 0, machine.At(1, 30, 16), false); });
        EXPECT_LT(GetDistance(elder, machine.At(1, 30, 16)), 1);
        order([&] {
            gGameEngine->QuestCommandPlayAnimation("bow", elderId, static_cast<int>(AnimationSet_Type::Attack), false,
                                                   false);
        });
        // Exactly one on each machine: an order that the guest's machine carries out and then gets
        // back from the server would play the bow twice there.
        EXPECT_THAT(bows, SizeIs(1));
        const Player& guest = machine.PlayerOfHost(2);
        const Monster& healer = machine.Find<Monster>("healer");
        const unsigned healerId = healer.GetObjectId();
        order([&] { gGameEngine->QuestCommandUseSkill(healerId, "blessing", guest.GetObjectId(), 0, false); });
        EXPECT_TRUE(guest.IsSkillBuffActive("bliss"));
        order([&] { gGameEngine->QuestCommandEnableMonsterSkills(healerId, false); });
        // Whether the skills are enabled is checked on the server only.
        if (machine.IsServer()) EXPECT_FALSE(healer.AreSkillsEnabled());
        order([&] { gGameEngine->QuestCommandOpenDoor(doorId, true); });
        EXPECT_TRUE(door.IsOpen());
        order([&] { gGameEngine->QuestCommandLockDoor(doorId, true); });
        EXPECT_TRUE(door.IsLocked());
        order([&] { gGameEngine->QuestCommandDestroyDestructible(barrel.GetObjectId(), {1, 0, 0}, 5, false); });
        EXPECT_TRUE(barrel.IsBroken());
        order([&] { gGameEngine->QuestCommandEvent("flood"); });
        EXPECT_EQ(machine.CountLogged("QuestCommandEvent: failed!"), machine.IsServer() ? 1 : 0)
            << "a guest's goes to the server";
        order([&] { gGameEngine->QuestCommandGlobalEvent("flood"); });
        // Unlike the event before, this one runs on the guest's own machine as well as on the
        // server. The third machine runs neither.
        EXPECT_EQ(machine.CountLogged("QuestCommandGlobalEvent: failed!"), machine.Is(3) ? 0 : 1);
        machine.ClearLogs();
    });
}

TEST(Together, AnNpcThatAQuestTurnsLooksTheSameToWhoeverComesLater) {
    NetworkGame game = MakeElderGame();
    // The placements are replaced, not extended: the elder stands in region 9 this time, which the
    // clients load and unload by themselves.
    game.placements = Place("elder", 9, 25, 13) + Place("dummy", 9, 40, 12);
    RunMachines(game, [](Machine& machine) {
        World& world = *gEngine->GetWorld();
        Region* isle = world.GetRegionById(9);
        // On the first visit the clients are there when the elder turns. On the other four they
        // load him anew and must find him turned already, from what the server tells about him.
        for (int visit = 0; visit < 5; ++visit) {
            if (!machine.IsServer()) world.LoadLevel(isle);
            machine.Frames(20);
            const Npc& elder = machine.Find<Npc>("elder");
            const Monster& dummy = machine.Find<Monster>("dummy");
            // Given once and by the server alone. Repeating it on later visits would turn him
            // again before the clients' eyes and hide a direction that was not sent along.
            if (machine.IsServer() && visit == 0)
                elder.GetControllerAs<ControllerAI>()->QuestCommandOrient(dummy.GetObjectId(), {}, false);
            machine.Frames(50);
            const Vec3 way = World::GetDirection(elder.GetCoords(), dummy.GetCoords());
            // For directions of length one the product is the cosine of the angle between them,
            // and 0.99 allows about 8 degrees.
            EXPECT_GT(elder.GetCoords().GetForward().Dot(way), 0.99f);
            EXPECT_NE(elder.GetCurrentAnimation(), nullptr) << visit;
            if (!machine.IsServer()) world.UnloadLevel(isle);
            // One frame between unloading the level and loading it again.
            machine.Frame();
        }
    });
}

TEST(Together, AnNpcOnItsWayForAQuestIsInTheSamePlaceForTheGuestWhoSpeaksToIt) {
    RunMachines(MakeElderGame(), [](Machine& machine) {
        const Npc& elder = machine.Find<Npc>("elder");
        // Only the server gives this order, so the clients see the walk through the network.
        if (machine.IsServer())
            gGameEngine->GetNetworkInterface()->QuestCommandMove("go", elder.GetObjectId(), 0, machine.At(1, 60, 13),
                                                                 false);
        // After 15 frames the elder is still on his long way from x = 25 to x = 60. The guest's
        // click has to meet him where the server has him, or the request would be refused as
        // coming from too far away.
        machine.Frames(15);
        if (machine.Is(2)) machine.Click(elder);
        machine.Seconds(12);
        EXPECT_EQ(machine.conversations.size(), machine.Is(2) ? 1u : 0u);
        // The talk doesn't end the walk for good: he is at his goal on every machine after the
        // twelve seconds.
        EXPECT_LT(GetDistance(elder, machine.At(1, 60, 13)), 1);
    });
}

TEST(Together, AShrineThatAClientRestoresRewardsEverybodyNearItOnce) {
    for (const bool isDedicated : {false, true}) {
        const NetworkGame game{.numClients = 2, .dedicated = isDedicated, .placements = Place("altar", 1, 25, 12)};
        RunMachines(game, [](Machine& machine) {
            const auto& windows = machine.Capture<GameEvent_Shrine>();
            const StaticShrine& altar = machine.Find<StaticShrine>("altar");
            if (machine.Is(2)) machine.Click(altar);
            machine.Seconds(2);
            EXPECT_THAT(windows, SizeIs(machine.Is(2) ? 1 : 0));
            // Both clients report the shrine as restored, though only one has its window open. The
            // second report must not pay anybody again.
            if (!machine.IsServer())
                gGameEngine->CleanseShrineToServer(gGameEngine->GetPlayerId(), altar.GetObjectId());
            machine.Seconds(2);
            EXPECT_TRUE(altar.IsCleansed());
            // A dedicated server has no player of its own, so the checks that follow make no sense
            // there.
            if (gEngine->IsDedicatedServer()) return;
            EXPECT_TRUE(altar.IsActiveForMainPlayer());
            // One reward of 25 for each player, including the host and the client who never
            // touched the shrine.
            EXPECT_EQ(machine.GetPlayer().GetExperiencePoints(), 25u);
        });
    }
}

TEST(Together, AShrineIsFreeAgainWhenItsGuestTurnsAwayOrLeaves) {
    RunMachines({.numClients = 2, .placements = Place("altar", 1, 25, 12)}, [](Machine& machine) {
        StaticShrine& altar = machine.Find<StaticShrine>("altar");
        // It waits before it looks, so the click, the release or the loss of a client just before
        // has had three seconds to reach the server. An id of 0 goes with a dormant shrine,
        // another one with an engaged shrine.
        const auto expectGuest = [&](unsigned playerId) {
            machine.Seconds(3);
            if (!machine.IsServer()) return;
            EXPECT_EQ(altar.GetSocialTarget(), playerId);
            EXPECT_EQ(altar.GetState(), playerId ? StaticShrine_State::Engaged : StaticShrine_State::Dormant);
        };
        if (machine.Is(2)) machine.Click(altar);
        expectGuest(GetPlayerIdOfHost(2));
        if (machine.Is(2)) altar.DeleteSocialTarget(GetPlayerIdOfHost(2));  // as the host program closes the window
        expectGuest(0);
        if (machine.Is(3)) machine.Click(altar);
        expectGuest(GetPlayerIdOfHost(3));
        // This guest doesn't let go of the shrine himself. The server has to free it when it
        // notices that his machine is gone.
        if (machine.Is(3)) machine.KillProcess();
        expectGuest(0);
    });
}

TEST(Together, WhatAClientBreaksIsBrokenEverywhere) {
    const NetworkGame game{.numClients = 2, .numLateClients = 1, .placements = Place("barrel", 1, 25, 12)};
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Cast("strike", machine.Find<Destructible>("barrel"));
        machine.Seconds(3);
        machine.Admit(3);
        // A loop and not Find(), because a machine may have no barrel left, and that is fine. The
        // count below then makes sure that the late client and the others have the same number.
        for (const Destructible* barrel : machine.FindAll<Destructible>("barrel")) EXPECT_TRUE(barrel->IsBroken());
        machine.Agree("barrels", CountObjects("barrel"));
    });
}

// The name in the placements has to match the name of the file, and the tests ask for the quest by
// it. The line ends with a line break, so that callers can append things to place.
NetworkGame MakeQuestGame(const Bytes& quest, bool isDedicated) {
    return {.numClients = 2,
            .dedicated = isDedicated,
            .placements = "quest file=key.qst\n",
            .files = {{"key.qst", quest.Get()}}};
}

TEST(Together, AQuestTaskThatAClientCompletesIsCompleteEverywhere) {
    // The task asks for one token and gives another, so that having done it and having been
    // rewarded for it can't be confused.
    const Bytes quest = QuestFile(
        7, kOnce,
        {Task(1, {.objectives = {Objective(1, {WantsToken("key")})}, .completion = {Event({GivesToken("reward")})}})});
    for (const bool isDedicated : {false, true}) {
        RunMachines(MakeQuestGame(quest, isDedicated), [](Machine& machine) {
            const auto& completions = machine.Capture<GameEvent_QuestCompleted>();
            Singleton<Quest2Repository>::Get()->BeginQuestTask("key.qst", 1, false);
            // Only the second player gets the key. The others are on the same task but could not
            // complete it by themselves.
            if (machine.Is(2)) machine.GetPlayer().BestowTokenNow("key");
            machine.Seconds(3);
            EXPECT_THAT(completions, SizeIs(1));
            // The event is expected on a dedicated server too, but there is no player there who
            // could hold the reward.
            if (!gEngine->IsDedicatedServer()) EXPECT_TRUE(machine.GetPlayer().HasToken("reward"));
        });
    }
}

TEST(Together, AQuestTaskIsCompleteForAllGuestsWhenOneHasCompletedIt) {
    const Bytes quest = QuestFile(7, kOnce, {Task(1, {.completion = {Event({GivesToken("reward")})}})});
    for (const bool isDedicated : {false, true}) {
        RunMachines(MakeQuestGame(quest, isDedicated), [](Machine& machine) {
            Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
            // The server returns early but still runs its three seconds, since the clients need it
            // to pass the news from one to the other.
            if (machine.IsServer()) return machine.Seconds(3);  // its own player isn't on the task
            quests.BeginQuestTask("key.qst", 1, false);
            // One client completes the task and both must have the reward, although the server
            // between them has not begun it.
            if (machine.Is(2)) quests.CompleteQuestTask("key.qst", 1);
            machine.Seconds(3);
            EXPECT_TRUE(machine.GetPlayer().HasToken("reward"));
        });
    }
}

// All of them are on it. One client or both hand it in and take it again at once, as a conversation offers it.
TEST(Together, ARepeatableQuestPaysOnceForEachTimeThatItIsHandedIn) {
    const Bytes quest = QuestFile(7, kRepeatedly, {Task(1, {.completion = {Event({GivesMoney(10)})}})});
    // With 2 only the second seat hands the quest in, with 3 both clients do so at the same time.
    for (const int lastSeat : {2, 3}) {
        RunMachines(MakeQuestGame(quest, /*isDedicated=*/false), [lastSeat](Machine& machine) {
            Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
            quests.BeginQuestTask("key.qst", 1, false);
            machine.Seconds(1);
            const bool handsItIn = !machine.IsServer() && machine.GetSeat() <= lastSeat;
            if (handsItIn) {
                // Both calls come in one frame, so the quest is already in progress again when the
                // news of the first round reaches this machine. That news must not be taken for
                // the completion of the second round.
                quests.CompleteQuestTask("key.qst", 1);
                quests.BeginQuestTask("key.qst", 1, false);
            }
            machine.Seconds(3);
            // Players start with 500, and a round pays 10. It is 510 even when two clients have
            // handed in the same round, as 520 would mean that it was paid twice.
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), 510u);
            EXPECT_EQ(quests.GetQuest("key.qst")->InProgress(false), handsItIn);
            // In the second round only seat 2 hands in, and whoever took the quest again is paid.
            // With lastSeat = 2 that is seat 2 alone; with lastSeat = 3 seats 2 and 3 have 520 and
            // the host stays at 510.
            if (machine.Is(2)) quests.CompleteQuestTask("key.qst", 1);
            machine.Seconds(1);
            EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), handsItIn ? 520u : 510u) << "the next round is shared too";
        });
    }
}

// What dies far from a guest counts for his quests as it does for the host's: whole camps, and what players kill.
TEST(Together, AGuestsQuestCountsKillsBeyondHisLevels) {
    const Bytes wantsCamp(16, kYes, 3, 1, "camp", 1);
    const Bytes quest = QuestFile(
        7, kOnce,
        {Task(1, {.objectives = {Objective(1, {WantsKills("dummy", 1), WantsKills("barrel", 1), wantsCamp})}})});
    NetworkGame game = MakeQuestGame(quest, /*isDedicated=*/true);
    // All three stand in region 9, away from the second player, who is on the quest and doesn't
    // travel.
    game.placements += Place("dummy", 9, 30, 33) + Place("barrel", 9, 32, 30) + Place("camp", 9, 50, 50);
    RunMachines(game, [](Machine& machine) {
        Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
        // Nobody else begins the task, neither the dedicated server nor the player who does the
        // killing.
        if (machine.Is(2)) quests.BeginQuestTask("key.qst", 1, false);
        Travel(machine, 3, kIsleX);
        const unsigned killerId = GetPlayerIdOfHost(3);
        const auto kill = [&](const std::string& record) {
            for (Monster* monster : machine.FindAll<Monster>(record)) {
                // The killer has to be set before the life is taken, because the death follows
                // from the loss of life and is credited to whoever is set by then.
                monster->SetLastAttackerId(killerId);
                monster->SubtractLife(1'000'000, {}, /*force=*/false, /*mayGib=*/false);
            }
        };
        if (machine.IsServer()) kill("dummy"), kill("raider");
        // The barrel is broken by the third player himself, while the server deals the other
        // deaths in his name. Both ways must reach the second player.
        if (machine.Is(3)) machine.Cast("strike", machine.Find<Destructible>("barrel"));
        machine.Seconds(3);
        EXPECT_EQ(quests.GetQuest("key.qst")->GetTaskByUid(1)->AreObjectivesMet(), machine.Is(2));
    });
}

// One machine notices first that the task is complete, and tells the other.
TEST(Together, EverybodyReadsThatTheLastObjectiveIsMet) {
    NetworkGame game =
        MakeQuestGame(QuestFile(7, kOnce, {Task(1, {.objectives = {Objective(1, {WantsKills("dummy", 1)})}})}),
                      /*isDedicated=*/false);
    game.placements += Place("dummy", 1, 30, 30);
    // The host and each client take a turn at being ahead, because the news then travels in
    // another direction.
    for (const int firstSeat : {1, 2, 3}) {
        RunMachines(game, [firstSeat](Machine& machine) {
            Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
            quests.BeginQuestTask("key.qst", 1, false);
            machine.Seconds(1);
            quests.Update(500);
            // This machine has advanced its quests by 900 and the others by 500, which puts it
            // ahead in finding out that the dummy's death completes the task.
            if (machine.Is(firstSeat)) quests.Update(400);  // it will look at its quests again before the others
            if (machine.IsServer()) {
                Monster& dummy = machine.Find<Monster>("dummy");
                dummy.SetLastAttackerId(gGameEngine->GetPlayerId());
                dummy.SubtractLife(1'000'000, {}, /*force=*/false, /*mayGib=*/false);
            }
            machine.Seconds(3);
            EXPECT_TRUE(quests.GetQuest("key.qst")->IsComplete(true));
            // Exactly one text: none would mean that the machine was told of the completion but
            // showed nothing, and two that it was told and also found out by itself.
            EXPECT_THAT(gEngine->GetCinematicTexts(), SizeIs(1));
        });
    }
}

TEST(Together, AKillByACompanionOfWhomAGuestHasNotHeardYetCountsForHisQuest) {
    NetworkGame game =
        MakeQuestGame(QuestFile(7, kOnce, {Task(1, {.objectives = {Objective(1, {WantsKills("dummy", 1)})}})}),
                      /*isDedicated=*/false);
    game.placements += Place("dummy", 1, 30, 30) + Place("boar", 1, 34, 30);
    RunMachines(game, [](Machine& machine) {
        Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
        quests.BeginQuestTask("key.qst", 1, false);
        auto &dummy = machine.Find<Monster>("dummy"), &boar = machine.Find<Monster>("boar");
        if (machine.IsServer()) {
            // The boar joins and the dummy dies within one frame of the server. A client that is
            // told of the kill may therefore not know yet whose companion the boar is.
            boar.JoinMe(gGameEngine->GetPlayerId(), /*ms=*/10'000, /*showBanner=*/false,
                        /*suppressRegistration=*/false);
            // The kill belongs to the boar and not to a player, so it counts only if the boar is
            // traced back to its leader.
            dummy.SetLastAttackerId(boar.GetObjectId());
            dummy.SubtractLife(1'000'000, {}, /*force=*/false, /*mayGib=*/false);
        }
        machine.Seconds(1);
        EXPECT_TRUE(quests.GetQuest("key.qst")->GetTaskByUid(1)->AreObjectivesMet());
    });
}

TEST(Together, AQuestThatEndsByAnOrderEndsOnThatMachineOnly) {
    const Bytes quest = QuestFile(7, kOnce, {Task(1, {.completion = {Event({GivesMoney(10)})}})});
    RunMachines(MakeQuestGame(quest, /*isDedicated=*/false), [](Machine& machine) {
        Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
        quests.BeginQuestTask("key.qst", 1, false);
        // Ending a quest by order is unlike completing its task: the 10 are not paid, so even seat
        // 2 stays at 500, and the other machines keep the quest open.
        if (machine.Is(2)) gGameEngine->QuestCommandCompleteQuest("key.qst");
        machine.Seconds(3);
        EXPECT_EQ(machine.GetPlayer().GetCurrentMoney(), 500u);
        EXPECT_EQ(quests.GetQuest("key.qst")->IsComplete(true), machine.Is(2));
    });
}

// --- Forgery ---------------------------------------------------------------------------------------------------------

template <class Packet, class... Values>
void Forge(const Values&... values) {
    Packet packet;
    packet.Arguments() = std::tie(values...);
    GetConnections().SendToHost(&packet, ConnectionManager::kServerHost);
}

// Calls that name no packet type end up here, since the other template can't deduce Packet from
// its arguments. The packet that GetNetPacket() returns is owned here and deleted after sending.
void Forge(auto&& commandOrAction) {
    const std::unique_ptr<NetPacket> packet(commandOrAction.GetNetPacket());
    GetConnections().SendToHost(packet.get(), ConnectionManager::kServerHost);
}

// Puts into one string what the forged messages try to change: life, invincibility, experience,
// money, place and equipment. A machine compares it only with its own earlier one, so the order of
// the characters need not be the same on all machines.
std::string DescribeEverybody(Machine& machine) {
    std::ostringstream text;
    std::vector<Character*> characters = machine.FindAll<Character>("hero");
    characters.push_back(&machine.Find<Character>("dummy"));
    for (const Character* character : characters) {
        text << character->GetObjectId() << ' ' << character->IsAlive() << character->IsInvincible() << ' '
             << character->GetLifeLimit() << ' ' << character->GetCurrentMoney() << ' '
             << character->GetExperiencePoints() << ' ' << character->GetCoords().GetRegionPosition().x << ' '
             << DescribeEquipment(*character) << '\n';
    }
    // The number of players would show a forged departure, and the number of objects a wolf
    // created or a dummy destroyed.
    text << CountPlayers() << ' ' << gGameEngine->GetBalanceDifficulty() << ' ' << ObjectManager::GetNumObjects();
    return text.str();
}

TEST(Together, ForgedMessagesChangeNothing) {
    const NetworkGame game{.numClients = 2,
                           .placements = Place("dummy", 1, 30, 30) + Place("pelt", 1, 40, 40),
                           .setUpPlayer = [](Machine&, Player& player) { Give(player, "ring"); }};
    RunMachines(game, [](Machine& machine) {
        // Let the players and their rings settle first, or late news of them would look like a
        // change.
        machine.Seconds(1);
        const std::string before = DescribeEverybody(machine);
        machine.ClearLogs();
        if (machine.Is(2)) {
            const unsigned self = gGameEngine->GetPlayerId(), dummy = machine.Find<Monster>("dummy").GetObjectId();
            const WorldCoords far(machine.At(1, 50, 50));
            // None of the three belongs to the sender: the host's player, the other client's
            // player and a monster. Seven messages go out for each of them, 21 in all.
            for (const unsigned victim : {GetPlayerIdOfHost(1), GetPlayerIdOfHost(3), dummy}) {
                Forge(SetInvincibleConfigCmd(victim, true));
                Forge(IncrementBaseLifeConfigCmd(victim, 100));
                Forge(CharPickUpConfigCmd(victim, machine.Find<Item>("pelt").GetObjectId()));
                Forge(DieAction(victim, {}, false));
                Forge(WalkAction(victim, far, far, 0));
                Forge<GiveGoldPacket>(victim, -100);
                UpdatePositionPacket jump;
                jump.m_entityId = victim;
                jump.m_coords = far;
                GetConnections().Send(&jump);
            }
            // Here the sender acts for himself, but names things that aren't his: the ring of the
            // host, the ring of the other client and, last, a monster that is no item at all. The
            // ring given in setUpPlayer makes at(0) valid.
            for (const int host : {1, 3})
                Forge(RemoveInventoryItemConfigCmd(self, machine.PlayerOfHost(host).GetAttachedItems().at(0)));
            Forge(RemoveInventoryItemConfigCmd(self, dummy));

            // What only a server says.
            Bonus bonus;
            // The bonus is for the sender himself, so it can't be turned down for naming somebody
            // else's player. What counts is that a client may not send this kind of message.
            bonus.recipientId = self;
            bonus.bonusExperiencePoints = 500;
            Forge<BonusToClientPacket>(bonus);
            Forge<GameBalanceUpdatePacket>(12);
            Forge<CreateEntityPacket>(far, std::string("wolf"), 0u);
            DestroyEntityPacket destruction;
            destruction.m_entityIds = {dummy};
            HostLeftPacket leaving(3);
            WelcomePacket welcome;
            for (NetPacket* packet : std::initializer_list<NetPacket*>{&destruction, &leaving, &welcome})
                GetConnections().SendToHost(packet, ConnectionManager::kServerHost);
        }
        machine.Seconds(1);
        EXPECT_EQ(DescribeEverybody(machine), before);
        // 21 for the victims, 3 for items that aren't his and 6 that only a server says make 30.
        // Clients log none, so the server has not passed on anything that they had to drop
        // themselves.
        EXPECT_EQ(machine.CountLogged("Dropped"), machine.IsServer() ? 30 : 0);
    });
}

}  // namespace
}  // namespace GAME
