// Who comes into a game, and what is left when somebody goes.
#include "engine/core/Singleton.h"
#include "engine/data/TriggerToken.h"
#include "engine/sound/SoundManager.h"
#include "game/character/AnimationSet.h"
#include "game/core/DialogManager.h"
#include "game/core/rules/PetBonuses.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PartyManager.h"
#include "game/quests/Quest2Repository.h"
#include "game/world/FixedItemDoor.h"
#include "tests/machines/Scenes.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

// With a player at the server and one client, and with a dedicated server and two.
struct Joining : testing::TestWithParam<bool> {
    // Both settings have two players. Without a dedicated server they sit at seats 1 (the
    // server's) and 2; with one, seat 1 has no player and they sit at 2 and 3. GetOtherSeat
    // follows from that, so the tests can name both players without asking which game they are in.
    static NetworkGame MakeGame() { return {.numClients = GetParam() ? 2 : 1, .dedicated = GetParam()}; }
    static int GetOtherSeat() { return GetParam() ? 3 : 1; }  // of the player beside that of seat 2
};
INSTANTIATE_TEST_SUITE_P(Servers, Joining, testing::Bool(),
                         [](const auto& info) { return info.param ? "Dedicated" : "WithPlayer"; });

// Each player is set up on his own machine alone, and then every machine, a dedicated server too,
// looks at both. What passes here has therefore crossed the network, except on the owner's own
// machine.
TEST_P(Joining, EveryMachineSeesEveryPlayerAsHeIs) {
    NetworkGame game = MakeGame();
    // Difficulties count from 0, so 1 is the second one. It must differ from the default, or a
    // client that never heard of it would pass as well.
    game.setUpGame = [](GameInfo& info) { info.SetDifficulty(1); };
    game.setUpPlayer = [](Machine& machine, Player& player) {
        // The level depends on the seat, 12 for seat 2 and 13 for seat 3, so that two players who
        // were mixed up would show.
        player.SetCharLevel(static_cast<unsigned>(10 + machine.GetSeat()));
        Give(player, "sword");
        Give(player, "ring");
    };
    RunMachines(game, [](Machine& machine) {
        machine.Seconds(0.5f);
        EXPECT_EQ(GetConnections().GetLocalHostID(), machine.GetSeat());
        EXPECT_EQ(gGameEngine->IsServerOrSingle(), machine.IsServer());
        EXPECT_EQ(CountPlayers(), 2u);
        // The first term is the number of players, the second comes with the difficulty. Where a
        // test leaves the difficulty alone, the number of players is all that remains: 3 with
        // three of them, 1 with one.
        EXPECT_EQ(gGameEngine->GetBalanceDifficulty(), 2 + 4) << "two players at the second difficulty";
        machine.Agree("seed", gEngine->GetGameInfo()->GetSeed());
        for (const int host : {2, GetOtherSeat()}) {
            const Player& player = machine.PlayerOfHost(host);
            const std::wstring name = L"Hero " + std::to_wstring(host);
            EXPECT_EQ(player.GetPlayerName(), name);
            EXPECT_EQ(gGameEngine->GetPlayerName(player.GetObjectId()), name);
            EXPECT_EQ(player.GetCharLevel(), 10u + host);
            EXPECT_EQ(player.GetAttachedItems().size(), 2u);
            EXPECT_GE(player.GetLifeLimit(), 240) << "with the ring";
            // Each player is under control on one machine only, his own. On the others he is a
            // copy, and on a dedicated server both are.
            EXPECT_EQ(player.IsControllingCharacter(), machine.Is(host));
            machine.Agree("equipment", DescribeEquipment(player));
            machine.Agree("life", player.GetCurrentLife());
        }
    });
}

// The world is changed in every way that a newcomer can't work out from the map: a wound, a death,
// an open door, things made during play, tokens and a pet bonus. Then he is admitted, and all
// machines run the same checks.
TEST_P(Joining, ALatecomerFindsTheWorldAsItIs) {
    // The latecomer takes the last seat, and numClients counts him. With a player at the server
    // that is 1 + 2 = 3, so two clients; with a dedicated server it is 2 + 2 = 4, so three. Either
    // way three players are there in the end.
    const int lateSeat = MakeGame().numClients + 2;
    const NetworkGame game{.numClients = lateSeat - 1,
                           .numLateClients = 1,
                           .dedicated = GetParam(),
                           .placements = Place("dummy", 1, 23, 10) + Place("wolf", 2, 50, 50) + Place("door", 1, 20, 7),
                           .setUpPlayer = [](Machine& machine, Player& player) {
                               // The whistle is the only thing that seat 2 gets. It brings the pet
                               // bonus examined below, and the drop near the end relies on its
                               // being the first attached item.
                               if (machine.Is(2)) Give(player, "whistle");
                               player.RestoreToken(TriggerToken("of " + std::to_string(machine.GetSeat())));
                           }};
    RunMachines(game, [lateSeat](Machine& machine) {
        // The latecomer's machine runs this body too, but before Admit it has none of these
        // objects. Whatever comes earlier must therefore be kept to certain seats, or Find would
        // look for things that aren't there yet.
        if (machine.Is(GetOtherSeat())) machine.Cast("strike", machine.Find<Monster>("dummy"));
        // The comma keeps both calls under the one condition. With a semicolon every machine would
        // make a gravestone.
        if (machine.Is(2)) gGameEngine->CreateFixedItemTeleport(), gGameEngine->CreateGravestone();
        machine.Seconds(2);
        // The same player struck the dummy before. The two seconds in between let the blow land
        // before he is sent to the door.
        if (machine.Is(GetOtherSeat())) machine.Click(machine.Find<FixedItemDoor>("door"));
        // Only the server kills the wolf, so the clients that are already there have to be told of
        // it just as the latecomer has.
        if (machine.IsServer()) machine.Find<Monster>("wolf").SubtractLife(1000, {}, false, false);
        machine.Seconds(3);
        machine.Admit(lateSeat);
        machine.Seconds(1);

        const Monster& dummy = machine.Find<Monster>("dummy");
        EXPECT_LT(dummy.GetCurrentLife(), 981);
        machine.Agree("life", static_cast<int>(dummy.GetCurrentLife()));  // a copy's life arrives as a whole number
        EXPECT_EQ(machine.Find<Monster>("wolf").GetLifeState(), LifeState::Dead);
        EXPECT_TRUE(machine.Find<FixedItemDoor>("door").IsOpen());
        // Equal ids matter more than equal looks: machines name objects to each other by id, so a
        // copy under another id couldn't be addressed. The grave and the portal were made during
        // the game, so no map file could have supplied them.
        for (const char* record : {"dummy", "wolf", "door", "grave", kPortal})
            machine.Agree(record, machine.Find<Entity>(record).GetObjectId());
        EXPECT_EQ(gGameEngine->GetBalanceDifficulty(), 3);

        const Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
        for (const int seat : {GetOtherSeat(), 2, lateSeat})
            EXPECT_TRUE(quests.AnyoneHasToken("of " + std::to_string(seat))) << seat;
        // A token of the other player counts as the server's only if he plays at the server. That
        // is so at seat 1, without a dedicated server, and not at seat 3.
        EXPECT_EQ(quests.ServerHasToken("of " + std::to_string(GetOtherSeat())), !GetParam());

        // This one has to stop the test, as front() of an empty list in the next line would be
        // undefined.
        ASSERT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 1u);
        machine.Agree("seed of the bonus", gGameEngine->GetPetBonuses().GetActive().front().entry.seed);
        // Dropping the whistle must end the bonus on every machine, also on the one that learned
        // of it only by joining.
        if (machine.Is(2)) machine.GetController().SendDropItemRandom(machine.GetPlayer().GetAttachedItems().at(0));
        machine.Seconds(0.2f);
        EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 0u);
    });
}

TEST(LateJoining, APlayerWhoLiesDeadDoesSoForTheLatecomerTooAndRises) {
    RunMachines({.numClients = 2, .numLateClients = 1}, [](Machine& machine) {
        // Both machines that are in the game take the life themselves. The third has no copy of
        // player 2 before it is admitted.
        if (!machine.Is(3)) machine.PlayerOfHost(2).SubtractLife(1000, {}, false, false);
        machine.Frames(5);
        machine.Admit(3);
        EXPECT_FALSE(machine.PlayerOfHost(2).IsAlive());
        EXPECT_EQ(machine.PlayerOfHost(2).GetCurrentLife(), 0);
        // Ten seconds are enough for him to rise. The latecomer never saw him die, yet his copy
        // must rise as well, and with the same life.
        machine.Seconds(10);
        EXPECT_TRUE(machine.PlayerOfHost(2).IsAlive());
        EXPECT_EQ(machine.PlayerOfHost(2).GetCurrentLife(), 200);
    });
}

using Entries = std::vector<LoadTable::Entry>;

// Each figure is brought into a state that lasts, the latecomer is admitted in the midst of it,
// and then all machines compare action, speed and animation. A state that is only announced when
// it begins would be missed by him.
TEST(LateJoining, WhoeverWalksRestsTalksPraysLurksOrIsStunnedDoesSoForTheLatecomerToo) {
    // Shared by all the figures. Every kind of animation that they need is named, so that a state
    // has something to play and can be told from the others by its type.
    const Entries body{{"characterLife", 10},
                       {"actorRadius", 0.5},
                       {"movementSpeed", 2},
                       {"unarmedAttackIdleAnimation1", "plain.anm"},
                       {"unarmedRunAnimation1", "plain.anm"},
                       {"unarmedWalkAnimation1", "plain.anm"},
                       {"unarmedLongIdleAnimation1", "plain.anm"},
                       {"unarmedSpecialAnimation1", "plain.anm"}};
    // Takes the entries by value, as it appends the body to them, and leaves the caller's list and
    // the shared one as they were.
    const auto withBody = [&](Entries entries) {
        entries.insert(entries.end(), body.begin(), body.end());
        return LoadTable(entries);
    };
    const NetworkGame game{
        .numClients = 3,
        .numLateClients = 1,
        .placements = Place("pilgrim", 1, 30, 30) + Place("monk", 1, 30, 40) + Place("cultist", 1, 40, 40) +
                      Place("lurker", 1, 40, 50) + Place("squire", 1, 26, 52) + Place("drover", 1, 30, 60) +
                      Place("gossip", 1, 23, 14),
        .records = {{"hero", withBody({{"Class", "Player"}, {"levelFileName", "levels"}})},
                    {"pilgrim", withBody({{"Class", "Npc"}})},
                    {"monk", withBody({{"Class", "Npc"}})},
                    {"gossip", withBody({{"Class", "Npc"}, {"unarmedChatAnimation1", "plain.anm"}})},
                    {"cultist", withBody({{"Class", "Monster"}, {"controller", "stolid"}})},
                    {"lurker", withBody({{"Class", "Monster"}, {"controller", "hidden"}})},
                    {"drover", withBody({{"Class", "Monster"}, {"controller", "stolid"}, {"walkSpeed", 0.5f}})},
                    {"squire", withBody({{"Class", "Monster"}, {"controller", "stolid"}})},
                    {"hidden", {{"Class", "ControllerMonsterHidden"}}}}};
    RunMachines(game, [](Machine& machine) {
        const auto getMind = [&](const char* record) -> ControllerAI& {
            return *machine.Find<Character>(record).GetControllerAs<ControllerAI>();
        };
        machine.Seconds(1);
        // The orders are given at the server alone. The clients know nothing of them but what the
        // network brings, so their copies are a fair test even before the latecomer comes.
        if (machine.IsServer()) {
            getMind("pilgrim").QuestCommandWalk(0, machine.At(1, 60, 30), false);
            // The drover has 30 units to walk, from 30 to 60, and a low walkSpeed, so he is still
            // under way when the newcomer arrives.
            getMind("drover").QuestCommandWalk(0, machine.At(1, 60, 60), false);
            const unsigned droverId = machine.Find<Monster>("drover").GetObjectId();
            // The squire starts behind the drover and follows him. He is left out of the
            // comparison below and judged by his distance at the end.
            machine.Find<Monster>("squire").JoinMe(droverId, 0, /*showBanner=*/false, /*suppressRegistration=*/false);
            machine.Find<Npc>("gossip").AddSocialTarget(machine.PlayerOfHost(3).GetObjectId());
            // Looped, since an animation that plays once could be over before the latecomer is
            // there to see it.
            for (const char* record : {"monk", "cultist"})
                getMind(record).QuestCommandPlayAnimation("", AnimationSet_Type::Special, /*looping=*/true, false);
        }
        if (machine.Is(2)) machine.Click(machine.At(1, 60, 12));
        // The stun is put on player 1 by each machine that is already in the game, and not by the
        // fourth. That one can know of it only from what it is told on joining.
        if (!machine.Is(4)) {
            DurationDamageManager& effects = machine.PlayerOfHost(1).GetCombatManager().GetDurationDamageMgr();
            effects.AddFixedDamage(CombatAttributeType::Stun, 1, /*seconds=*/4, 0, 0);
            effects.EndAttack();
        }
        machine.Seconds(1);
        machine.Admit(4);
        machine.Seconds(1);
        // About two of the four seconds have passed, so the stun must still hold. Three seconds
        // later, at about five, it must have ended, for the latecomer too, who wasn't there when
        // it began.
        EXPECT_EQ(machine.PlayerOfHost(1).GetActionState(), ActionState::Stun);
        // Player 1 has been dealt with above. Player 3 has been given no order, so he stands for
        // those who do nothing but be talked to.
        std::vector<const Character*> people{&machine.PlayerOfHost(2), &machine.PlayerOfHost(3)};
        for (const char* record : {"pilgrim", "gossip", "monk", "cultist", "lurker", "drover"})
            people.push_back(&machine.Find<Character>(record));
        for (const Character* character : people) {
            machine.Agree(character->GetObjectName(), character->GetActionStateAsText());
            // Tenths are compared, as the speeds of a copy and its original needn't match to the
            // last bit: 1.02 and 1.04 both become 10.
            machine.Agree(character->GetObjectName(), std::lround(character->GetSpeed() * 10));
            machine.Agree(character->GetObjectName(), static_cast<int>(character->GetAnimationSet()->GetCurrentType()));
        }
        machine.Seconds(3);
        EXPECT_NE(machine.PlayerOfHost(1).GetActionState(), ActionState::Stun);
        machine.Seconds(3);
        const Character &squire = machine.Find<Character>("squire"), &drover = machine.Find<Character>("drover");
        // Both have a radius of 0.5, so they touch when their centres are 1.0 apart. More than 1.2
        // means that there is a gap between them.
        EXPECT_GT(GetDistance(squire, drover.GetCoords()), 1.2f) << "it follows at his side and doesn't push him";
    });
}

// A stun that the newcomer finds must put the monster into its state without the cry that goes
// with its beginning, while a later stun must be heard by him like any other.
TEST(LateJoining, WhoIsStunnedAlreadyIsNotHeardAgain) {
    // The cry is given a length of 60 so that it outlasts the test. The count of voices is then
    // the count of all cries so far, and not of those that happen to sound at the moment.
    const NetworkGame game{
        .numClients = 2,
        .numLateClients = 1,
        .placements = Place("oaf", 1, 40, 40),
        .records = {
            {"ouch", {{"Class", "SoundPak"}, {"length", 60}}},
            {"oaf", {{"Class", "Monster"}, {"controller", "stolid"}, {"characterLife", 10}, {"stunSound", "ouch"}}}}};
    RunMachines(game, [](Machine& machine) {
        const auto countCries = [] {
            return std::ranges::count(gEngine->GetSoundManager()->GetVoices(), "ouch", &Voice::record);
        };
        const auto stun = [&] {
            // Every machine calls this, but only the server acts, so the clients hear the cry
            // because of a message.
            if (!machine.IsServer()) return;
            DurationDamageManager& effects = machine.Find<Monster>("oaf").GetCombatManager().GetDurationDamageMgr();
            effects.AddFixedDamage(CombatAttributeType::Stun, 1, /*seconds=*/4, 0, 0);
            effects.EndAttack();
        };
        stun();
        machine.Seconds(1);
        machine.Admit(3);
        EXPECT_EQ(machine.Find<Monster>("oaf").GetActionState(), ActionState::Stun);
        EXPECT_EQ(countCries(), machine.Is(3) ? 0 : 1);
        // One second before the admission and four after it make five, so the first stun of four
        // seconds has run out. The next one is then a beginning and no prolongation.
        machine.Seconds(4);
        stun();
        machine.Seconds(1);
        // The old machines have heard both cries, the latecomer only the second. One more on his
        // side would mean that he was given the first after all.
        EXPECT_EQ(countCries(), machine.Is(3) ? 1 : 2) << "this one is new";
    });
}

TEST(LateJoining, ABuffThatHasEndedIsOverForTheLatecomerToo) {
    // The skill is given to the guest with level 1, and its effect lasts 3 seconds, which is
    // longer than the wait before the admission and shorter than the one after the first look.
    const NetworkGame game{
        .numClients = 2,
        .numLateClients = 1,
        .records = {{"guestskills", {{"skillName1", "bark"}, {"skillLevel1", "1"}}},
                    {"bark", {{"Class", "Skill_BuffSelfDuration"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 3}}}}};
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Cast("bark", machine.GetPlayer());
        machine.Seconds(1);
        machine.Admit(3);
        // The first round looks about one second after the cast, when the buff still runs. The
        // second comes four seconds later, at about five, past its duration of 3. The vector is
        // made anew in each round, so nothing is carried over from the last.
        for (const size_t numBuffs : {1, 0}) {
            std::vector<std::string> buffs;
            machine.PlayerOfHost(2).GetActiveStatusSkills(buffs);
            EXPECT_THAT(buffs, testing::SizeIs(numBuffs));
            machine.Seconds(4);
        }
    });
}

TEST(LateJoining, WhoIsFirstSeenInPursuitStandsStillWhenItBites) {
    // The server is dedicated, so the players are at seats 2 and 3. The third is the latecomer,
    // and player 2 is the only one whom the bear can pursue before he comes.
    const NetworkGame game{.numClients = 2,
                           .numLateClients = 1,
                           .dedicated = true,
                           .placements = Place("bear", 1, 34, 12),
                           .setUpPlayer = [](Machine& machine, Player& player) {
                               // The latecomer is set down far from the bear, so that it goes on
                               // after player 2 and isn't drawn to the one who watches.
                               if (machine.Is(3))
                                   gEngine->GetWorld()->SetCoords(&player, WorldCoords(machine.At(1, 10, 60)));
                           }};
    RunMachines(game, [](Machine& machine) {
        machine.Seconds(3);
        machine.Admit(3);
        const Monster& bear = machine.Find<Monster>("bear");
        // The test rests on this: the first that the newcomer sees of the bear must be a movement,
        // since the speed of that movement is what could remain during a bite.
        EXPECT_TRUE(bear.IsMoving());
        if (machine.Is(2)) machine.Click(machine.At(1, 60, 12));  // past the bear
        int numBites = 0;
        for (int frame = 0; frame < 200; ++frame) {
            machine.Frame();
            // Only frames in which it attacks are examined. In the others it may run, as player 2
            // is walking on and it has to catch up with him.
            if (bear.GetActionState() != ActionState::Attack) continue;
            ++numBites;
            EXPECT_EQ(bear.GetSpeed(), 0);
        }
        // Without a bite the loop would have checked nothing and the test would pass for no
        // reason.
        EXPECT_GT(numBites, 0);
    });
}

// His quest asks that nobody has broken the dam, and is due to be updated before the server's first word arrives.
TEST(LateJoining, AGuestsQuestsWaitUntilHeKnowsWhatTheServerHasDone) {
    const Bytes nobodyHasToken(20, kYes, 2, "dam", kNo);
    NetworkGame game{
        .placements = "quest file=dam.qst\n",
        .files = {{"dam.qst", QuestFile(7, kOnce, {Task(1, {.objectives = {Objective(1, {nobodyHasToken})}})}).Get()}}};
    game.setUpPlayer = [](Machine& machine, Player& player) {
        // The token is with the server's player alone. The guest's own repository lacks it until
        // he is told, and so his quest would find its condition met.
        if (machine.IsServer()) return player.RestoreToken(TriggerToken("dam"));
        Quest2Repository& quests = *Singleton<Quest2Repository>::Get();
        // Together the two calls bring the repository to one frame short of 1000 ms. The first
        // frame of the game then completes the second step of 500, which is the earliest moment at
        // which the quest can be looked at.
        quests.Update(500);
        quests.Update(500 - TestWorld::kFrameMs);
        quests.BeginQuestTask("dam.qst", 1, /*restoring=*/true);
    };
    RunMachines(game, [](Machine& machine) {
        machine.Seconds(1);
        // The server only has to be there: it waits one second and another, as many as the client
        // spends in the two parts of its check.
        if (machine.IsServer()) return machine.Seconds(1);
        const Quest2& quest = *Singleton<Quest2Repository>::Get()->GetQuest("dam.qst");
        // Had the quest been updated too early, it would be complete by now, since nobody would
        // have seemed to have the token.
        EXPECT_TRUE(quest.InProgress(false));
        // The token is taken away in the client's repository only. That the quest then completes
        // shows that it was alive and was held back by nothing but the token.
        Singleton<Quest2Repository>::Get()->RemovePlayerToken(GetPlayerIdOfHost(1), TriggerToken("dam"));
        machine.Seconds(1);
        EXPECT_TRUE(quest.IsComplete(true));
    });
}

TEST(LateJoining, APlayerWithoutAPlaceBeginsAtTheSpawnPoint) {
    const NetworkGame game{.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.IsServer()) return;
        // The client's player is taken out of the world and given empty coordinates, so that he
        // comes to the game without a place of his own.
        gEngine->GetWorld()->RemoveEntity(&player);
        player.SetCoords({});
    }};
    RunMachines(game, [](Machine& machine) {
        // The spawn point is at 20, 10. He needn't stand on it exactly, as another player is there
        // too.
        EXPECT_LT(GetDistance(machine.PlayerOfHost(2), machine.At(1, 20, 10)), 2);
        EXPECT_EQ(CountPlayers(), 2u);
    });
}

// Formulas may count the players who are there when a monster comes.
TEST(LateJoining, AMonsterHasTheLifeThatTheServerHasWorkedOut) {
    NetworkGame game{
        .numClients = 2, .numLateClients = 1, .placements = Place("giant", 1, 25, 20) + Place("bruised", 1, 30, 20)};
    // One table serves under two names, so that the untouched monster and the wounded one can be
    // found separately while their formulas are the same.
    const LoadTable giant{{"Class", "Monster"}, {"controller", "idle"}, {"attributeFileName", "stature"}};
    // With two players the life comes to 2000, with three to 3000. A latecomer who worked it out
    // for himself could thus arrive at another number than the server, and the mana may differ in
    // the same way with the highest level.
    game.records = {
        {"giant", giant},
        {"bruised", giant},
        {"stature", {{"characterLife", "1000 * numberOfPlayers"}, {"characterMana", "7 * maxPlayerLevel"}}}};
    RunMachines(game, [](Machine& machine) {
        const auto getBruised = [&]() -> Monster& { return machine.Find<Monster>("bruised"); };
        if (!machine.Is(3)) {
            getBruised().SetHasBeenEngaged(true);
            getBruised().SubtractLife(100, {}, /*force=*/true, /*mayGib=*/false);
        }
        machine.Seconds(1);
        machine.Admit(3);
        machine.Seconds(1);
        for (const char* name : {"giant", "bruised"}) {
            const Monster& monster = machine.Find<Monster>(name);
            machine.Agree(std::string("the life of the ") + name, monster.GetCurrentLife());
            machine.Agree(std::string("its limit, of the ") + name, monster.GetLifeLimit());
            machine.Agree(std::string("the mana of the ") + name, monster.GetManaLimit());
        }
        // What is missing is compared, and not what is left, because the limit depends on the
        // number of players. A wound of 100 must stay one of 100, whether it is taken from 2000 or
        // 3000.
        EXPECT_EQ(getBruised().GetLifeLimit() - getBruised().GetCurrentLife(), 100);
        machine.ClearLogs();  // the formulas that "stature" lacks
    });
}

TEST(LateJoining, ANetworkGameDoesNotPause) {
    // The server and the client run the same body, so both ask for a pause. The time must go on by
    // the full 1000 ms, without the loss of a single frame.
    const auto body = [](Machine& machine) {
        const int before = gEngine->GetGameTime();
        gEngine->SetPaused(true);
        machine.Seconds(1);
        EXPECT_EQ(gEngine->GetGameTime(), before + 1000);
    };
    RunMachines(body, body);
}

// --- Leaving ---------------------------------------------------------------------------------------------------------

void LeaveMuchBehind(Machine& machine, int otherSeat) {
    if (machine.Is(2)) {
        machine.Cast("summon", machine.GetPlayer());
        gGameEngine->CreateFixedItemTeleport();
        gGameEngine->CreateGravestone();
        machine.GetPlayer().BestowTokenNow("leaver's");
    }
    Invite(machine, 2, otherSeat, /*isAccepted=*/true);
    machine.Seconds(1);
    EXPECT_TRUE(machine.Find<Monster>("hound").IsAlive());
    EXPECT_EQ(machine.FindAll<Entity>(kPortal).size(), 1u);
    EXPECT_EQ(gGameEngine->GetPetBonuses().GetActive().size(), 1u);
    EXPECT_TRUE(Singleton<Quest2Repository>::Get()->AnyoneHasToken("leaver's"));
    EXPECT_TRUE(gGameEngine->GetPartyManager()->AreInPartyTogether(GetPlayerIdOfHost(2), GetPlayerIdOfHost(otherSeat)));
}

// Meant for the machines that stay. The id of the leaver has to be fetched before he goes, since
// his player can't be asked for it afterwards.
void ExpectNothingLeft(Machine& machine, unsigned leaverId, int otherSeat) {
    EXPECT_EQ(ObjectManager::GetObject(leaverId), nullptr);
    EXPECT_EQ(CountPlayers(), 1u);
    EXPECT_EQ(gGameEngine->GetBalanceDifficulty(), 1);
    // The hound is still found, but as a dead one. The portal and the grave must be gone
    // altogether.
    EXPECT_FALSE(machine.Find<Monster>("hound").IsAlive());
    EXPECT_THAT(machine.FindAll<Entity>(kPortal), testing::IsEmpty());
    EXPECT_THAT(machine.FindAll<Entity>("grave"), testing::IsEmpty());
    EXPECT_THAT(gGameEngine->GetPetBonuses().GetActive(), testing::IsEmpty());
    EXPECT_FALSE(Singleton<Quest2Repository>::Get()->AnyoneHasToken("leaver's"));
    EXPECT_EQ(gGameEngine->GetPartyManager()->GetParty(GetPlayerIdOfHost(otherSeat)), 0);
    // A sweep over all objects for whatever the checks above don't name. An id tells which host
    // gave it out, so nothing from seat 2 may remain.
    for (const unsigned id : ObjectManager::GetObjectIds()) EXPECT_NE(GetHostOfObject(id), 2) << id;
}

TEST_P(Joining, WhatAClientOwnedGoesWithIt) {
    NetworkGame game = MakeGame();
    game.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.Is(2)) Give(player, "whistle");
    };
    // The client goes in two ways: its process is killed without a word, or the server bans it.
    // What stays behind must be the same.
    for (const bool isBanned : {false, true}) {
        RunMachines(game, [isBanned](Machine& machine) {
            LeaveMuchBehind(machine, GetOtherSeat());
            const unsigned leaverId = GetPlayerIdOfHost(2);
            if (machine.Is(2) && !isBanned) machine.KillProcess();
            if (machine.IsServer() && isBanned) gGameEngine->BanPlayer(leaverId, /*ask=*/false);
            machine.Seconds(4);
            // A killed process doesn't get here, so seat 2 arrives only in the round with the ban,
            // and it has no world left to compare.
            if (machine.Is(2)) {
                EXPECT_EQ(machine.lossReason, "ban");
            } else {
                ExpectNothingLeft(machine, leaverId, GetOtherSeat());
            }
        });
    }
}

TEST_P(Joining, WhoTradesWithALeaverGetsHisOfferBack) {
    NetworkGame game = MakeGame();
    // Different things on the two sides make it plain which offer came back and which went away
    // with its owner.
    game.setUpPlayer = [](Machine& machine, Player& player) { Give(player, machine.Is(2) ? "sword" : "ring"); };
    RunMachines(game, [](Machine& machine) {
        OfferEverything(machine, 2, GetOtherSeat());
        // An offered thing has left its owner's bag. If the trade simply vanished with the leaver,
        // the ring would be lost.
        EXPECT_FALSE(machine.PlayerOfHost(GetOtherSeat()).HasItem("ring"));
        if (machine.Is(2)) machine.KillProcess();
        machine.Seconds(1);
        EXPECT_FALSE(gGameEngine->GetTradeManager()->GetIsTradeActive());
        EXPECT_TRUE(machine.PlayerOfHost(GetOtherSeat()).HasItem("ring"));
        // One ring means that the copy shown in the trade is gone too. The sword belonged to the
        // leaver and must not stay with the other.
        EXPECT_EQ(CountObjects("ring"), 1);
        EXPECT_EQ(CountObjects("sword"), 0);
    });
}

// He finds it when he comes again, as another player.
TEST(Leaving, WhatALeaverHasNotPickedUpIsThereForEverybody) {
    NetworkGame game{.numClients = 3, .numLateClients = 1, .placements = Place("wolf", 1, 60, 12)};
    game.setUpGame = [](GameInfo& info) { info.SetInstancedLoot(true); };
    RunMachines(game, [](Machine& machine) {
        // With instanced loot a machine may hold things that its player can't see, so only the
        // visible ones are counted.
        const auto countPelts = [&] { return std::ranges::count_if(machine.FindAll<Item>("pelt"), &Item::IsVisible); };
        if (machine.IsServer()) machine.Find<Monster>("wolf").SubtractLife(1000, {}, false, false);
        machine.Seconds(2);
        if (!machine.Is(4)) EXPECT_EQ(countPelts(), 1);
        if (machine.Is(2)) machine.KillProcess();
        machine.Seconds(2);
        machine.Admit(4);
        machine.Seconds(1);
        // The pelt of the leaver is now seen by all. Those who stayed see it beside their own,
        // which makes 2. The latecomer has no pelt of his own and sees only that one, as those of
        // the others remain theirs.
        EXPECT_EQ(countPelts(), machine.Is(4) ? 1 : 2);
    });
}

TEST_P(Joining, ClientsHearThatTheServerIsGone) {
    for (const bool isKilled : {false, true}) {
        RunMachines(MakeGame(), [isKilled](Machine& machine) {
            // KillProcess ends the server here. After LeaveGame it goes on, and the checks at the
            // end apply to it as well.
            if (machine.IsServer()) isKilled ? machine.KillProcess() : machine.LeaveGame();
            machine.Frames(3);
            if (!machine.IsServer()) {
                EXPECT_EQ(machine.lossReason, isKilled ? "The connection was lost." : "The player has left.");
                EXPECT_TRUE(gEngine->IsNetworkClient()) << "until the host program leaves";
                machine.LeaveGame();
            }
            machine.Frame();
            EXPECT_FALSE(gEngine->IsNetworkEnabled());
            // Outside a network game there is only one interface for calls that go out and those
            // that come in. If the client kept the other, its next game alone would still speak to
            // a server.
            EXPECT_EQ(gGameEngine->GetNetworkInterface(), gGameEngine->GetInboundNetworkInterface());
            for (const unsigned id : ObjectManager::GetObjectIds())
                EXPECT_EQ(GetHostOfObject(id), 0)
                    << ObjectManager::GetObject(id)->GetObjectName() << " could meet its id in the next game";
        });
    }
}

}  // namespace
}  // namespace GAME
