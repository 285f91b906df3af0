// Blows, deaths, rewards and pets.
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/actions/CharacterActions.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/core/rules/PetBonuses.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/GameEvents.h"
#include "game/monsters/ControllerMonster.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedItemGravestone.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

// Seat 2 fights and seat 3 looks on, with a player at the server and without.
struct Fighting : testing::TestWithParam<bool> {
    // The sole source of the games for the tests of this fixture. Two clients take seats 2 and 3
    // beside the server at seat 1, and GetParam decides whether the server is dedicated, so a test
    // that looks at the server's own player must ask first whether there is one. Tests add records
    // and set-up hooks to the returned game before they run it.
    static NetworkGame MakeGame(const std::string& placements) {
        return {.numClients = 2, .dedicated = GetParam(), .placements = placements};
    }
};
// Runs each TEST_P of the fixture twice: false gives the suffix WithPlayer, true gives Dedicated.
// A new test therefore has to hold in both settings, or branch on GetParam or IsDedicatedServer.
INSTANTIATE_TEST_SUITE_P(Servers, Fighting, testing::Bool(),
                         [](const auto& info) { return info.param ? "Dedicated" : "WithPlayer"; });

TEST_P(Fighting, ABlowIsTheSameEverywhereAndIsPaidOnce) {
    // The body runs on the server and on both guests alike. An order stands behind Is(2) or Is(3),
    // so that one machine gives it, while the waits and the checks stand outside, so that the
    // others see its outcome at the same moment. The tests below keep to this pattern.
    RunMachines(MakeGame(Place("dummy", 1, 35, 12)), [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        const Player& fighter = machine.PlayerOfHost(2);
        if (machine.Is(2)) machine.Cast("strike", dummy);
        machine.Seconds(4);
        EXPECT_LT(GetDistance(fighter, dummy.GetCoords()), 4);
        // The blow's damage is rolled. From 1000 life, a loss of 20 to 29 leaves 971 to 980. The
        // range alone would let two machines roll differently, so Agree then compares the exact
        // value between them.
        EXPECT_THAT(dummy.GetCurrentLife(), testing::AllOf(testing::Ge(971), testing::Le(980)));
        EXPECT_EQ(fighter.GetCurrentMana(), 93);
        machine.Agree("life", dummy.GetCurrentLife());

        // Taken after the first blow, so that the rolled damage of the strike doesn't blur that of
        // the bolt. With 975 left, a bolt of 10 to 19 has to end between 956 and 965.
        const float before = dummy.GetCurrentLife();
        if (machine.Is(3)) machine.Cast("bolt", dummy);
        machine.Seconds(3);
        EXPECT_THAT(before - dummy.GetCurrentLife(), testing::AllOf(testing::Ge(10), testing::Le(19)));
        EXPECT_EQ(machine.PlayerOfHost(3).GetCurrentMana(), 95);
        machine.Agree("life", dummy.GetCurrentLife());
    });
}

TEST_P(Fighting, AGuestsWaveHitsWhomHeClickedBehindHim) {
    // The two targets lie in different directions, the boar sixteen further along z than the
    // dummy. The caster must turn between the two casts, and a wave sent the way he faced before
    // would miss the second target.
    RunMachines(MakeGame(Place("dummy", 1, 20, 4) + Place("boar", 1, 20, 20)), [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        const Monster& boar = machine.Find<Monster>("boar");
        if (machine.Is(2)) machine.Cast("wave", dummy);
        machine.Seconds(2);
        EXPECT_EQ(dummy.GetCurrentLife(), 990);
        // The boar's life is compared with its value just before the second wave, so the check
        // doesn't depend on how much life its record gives it. The dummy's 990 is the same loss of
        // 10 from 1000.
        const float before = boar.GetCurrentLife();
        if (machine.Is(2)) machine.Cast("wave", boar);
        machine.Seconds(2);
        EXPECT_EQ(before - boar.GetCurrentLife(), 10);
    });
}

// The others hear from the server when a curse begins and ends, but not when it is renewed.
TEST_P(Fighting, ACurseThatIsRenewedHurtsTheSameEverywhere) {
    // Both classes lay the same debuff on the target but are different skills, so each gets a game
    // of its own. The class name is streamed into the failure message because the two runs are
    // otherwise alike.
    for (const char* className : {"Skill_AttackBuff", "Skill_BuffRadius"}) {
        NetworkGame game = MakeGame(Place("dummy", 1, 23, 12));
        game.records = {{"guestskills", {{"skillName1", "hex"}, {"skillLevel1", "1"}}},
                        {"hex", {{"Class", className}, {"skillMaxLevel", 1}, {"buffSkillName", "blight"}}},
                        {"blight",
                         {{"Class", "SkillBuff_Debuf"},
                          {"skillMaxLevel", 1},
                          {"skillActiveDuration", 3},
                          {"skillTargetRadius", 8},
                          {"debufSkill", true},
                          {"offensiveFireMin", 10}}}};
        RunMachines(game, [&](Machine& machine) {
            const Monster& dummy = machine.Find<Monster>("dummy");
            // The second cast comes 2.2 seconds after the first, while the three seconds of the
            // curse still run, so it renews the curse and doesn't start another. A wait of three
            // seconds or more here would no longer test a renewal.
            for (int i = 0; i < 2; ++i) {
                if (machine.Is(2)) machine.Cast("hex", dummy);
                machine.Seconds(2.2f);
            }
            // By now 4.2 seconds have passed since the second cast, more than the curse's three,
            // so it has run out and the life that Agree compares has settled. The bound of 950
            // asks for at least 50 damage in all.
            machine.Seconds(2);
            EXPECT_LE(dummy.GetCurrentLife(), 950) << className;
            machine.Agree("life", dummy.GetCurrentLife());
        });
    }
}

TEST_P(Fighting, WhoKillsTheEndBossWinsTheGameForTheParty) {
    RunMachines(MakeGame(Place("fiend", 1, 25, 12)), [](Machine& machine) {
        if (!gEngine->IsDedicatedServer()) Invite(machine, 2, 3, /*isAccepted=*/true);
        if (gEngine->IsDedicatedServer()) machine.Frames(10);
        if (machine.Is(2)) machine.Cast("strike", machine.Find<Monster>("fiend"));
        machine.Seconds(3);
        // Seat 3 never strikes, yet must have the victory through the party. The player at the
        // server wasn't invited and stays at 0, which shows that the reward isn't given to whoever
        // happens to be in the game. A dedicated server is left out, as it has no player to ask.
        if (!gEngine->IsDedicatedServer())
            EXPECT_EQ(machine.GetPlayer().GetGreatestDifficultyCompleted(), machine.IsServer() ? 0 : 1);
    });
}

TEST_P(Fighting, WhoMakesPeaceWithAFactionIsLeftAloneByItsMonsters) {
    RunMachines(MakeGame(Place("outlaw", 1, 23, 12)), [](Machine& machine) {
        const Player& friendly = machine.PlayerOfHost(2);
        const auto& outlaw = machine.Find<Monster>("outlaw");
        if (machine.Is(2)) machine.Cast("strike", outlaw);
        machine.Seconds(3);
        EXPECT_LT(friendly.GetCurrentLife(), 200) << "it strikes back";
        // The standing is changed on the guest's own machine alone, while the monster acts for the
        // server. The checks that follow therefore show that the new value has travelled.
        if (machine.Is(2)) gGameEngine->GetFactionManager()->SetFactionValue("outlaws", 8000);
        machine.Seconds(2);
        for (const int host : {2, 3}) {
            const unsigned playerId = machine.PlayerOfHost(host).GetObjectId();
            // The expected value is the comparison itself: for host 2 the outlaw must no longer be
            // a foe, for host 3 it must still be one. This is checked on all machines, so peace
            // with one player mustn't spill over to the other.
            EXPECT_EQ(gGameEngine->GetFactionManager()->IsFoe(outlaw.GetObjectId(), playerId, false), host == 3);
        }
        // Measured two seconds after the peace, so that blows already under way are over. The
        // later check allows life to rise, as it may recover, but not to fall.
        const float life = friendly.GetCurrentLife();
        machine.Seconds(4);
        EXPECT_GE(friendly.GetCurrentLife(), life);
    });
}

// Players, their pets and the village's guards crowd round a nest. Who walks away from it and comes back finds it
// there.
TEST_P(Fighting, ANestStaysWhereItIsWhoeverFightsRoundIt) {
    std::string placements = Place("nest", 1, 26, 14);
    // Fourteen guards in two columns, at x 25 and x 27 with z from 11 to 17, hem in the nest at
    // (26, 14). They press on it from both sides, so any push that moves it would show.
    for (const int z : {11, 12, 13, 14, 15, 16, 17}) placements += Place("guard", 1, 25, z) + Place("guard", 1, 27, z);
    NetworkGame game = MakeGame(placements);
    game.records = {{"nest",
                     {{"Class", "Monster"},
                      {"controller", "alert"},
                      {"characterLife", 1'000'000},
                      {"combatManagerRecord", "combat"},
                      {"actorRadius", 1},
                      {"movementSpeed", 0},
                      {"unarmedAttackAnimation1", "strike.anm"},
                      {"myFaction", "beasts"},
                      {"factionPlayer", -8000},
                      {"skillName1", "bite"},
                      {"skillLevel1", "1"},
                      {"attackSkillName", "bite"}}}};
    RunMachines(game, [](Machine& machine) {
        const Monster& nest = machine.Find<Monster>("nest");
        const WorldVec3 place = machine.At(1, 26, 14);
        if (!machine.IsServer()) machine.Cast("summon", machine.GetPlayer());
        machine.Seconds(1);
        for (int round = 0; round < 10; ++round) {
            const float life = nest.GetCurrentLife();
            // In rounds 2 and 6 the guests click the ground at the nest's own place and not the
            // nest, so they are ordered to walk into the spot it fills. In the other rounds they
            // attack it.
            if (!machine.IsServer() && round % 4 == 2) machine.Click(place);
            if (!machine.IsServer() && round % 4 != 2) machine.Click(nest);
            machine.Seconds(1);
            EXPECT_LT(GetDistance(nest, place), 0.01f) << round;
            // Life must fall in every round, also in those where the guests only walk. This proves
            // that the fight goes on round the nest, without which its standing still would mean
            // little.
            EXPECT_LT(nest.GetCurrentLife(), life) << round;
        }
        for (const char* record : {"guard", "hound", "hero"}) {
            // Guards, pets and players are all measured from the nest's place. The bound lies a
            // little above the nest's radius of 1, so nobody may have ended up inside it.
            for (const Character* fighter : machine.FindAll<Character>(record))
                EXPECT_GT(GetDistance(*fighter, place), 1.2f) << record << " stands in it";
        }
    });
}

// The dummy walks off at four metres a second.
TEST_P(Fighting, AFighterCatchesWhoWalksAway) {
    RunMachines(MakeGame(Place("dummy", 1, 23, 12)), [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        // The order is given to the controller on the server alone, and the guests see the dummy
        // walk through what the server tells them. It heads for x 60, far enough that it is still
        // walking while the fighter follows.
        if (machine.IsServer()) {
            auto& mind = *dummy.GetControllerAs<ControllerCombat>();
            mind.HandleAction(new MoveToAction(dummy.GetObjectId(), dummy.GetCoords(), machine.At(2, 60, 12), 0,
                                               kNoSkillReference, 0.8f, AnimationSet_Type::Run));
        }
        for (int frame = 0; frame < 500; ++frame) {
            if (machine.Is(2)) machine.Click(dummy);
            // Marks the click as coming from a button that is held down. It is set again after
            // each click, in the same order as in the tests below, so that no frame counts as a
            // fresh press.
            if (machine.Is(2)) machine.GetController().SetCommandRepeated(true);
            machine.Frame();
        }
        machine.Seconds(1);
        EXPECT_GE(dummy.GetPlayStats().GetHitsReceived(), 2u);
        machine.Agree("life", dummy.GetCurrentLife());
    });
}

// The button stays down, also while he uses other skills. A wound that comes ever longer before or after its swing
// means that a copy swings too late.
TEST_P(Fighting, EachSwingOfAHeldButtonIsToldOnceAndFitsItsWound) {
    RunMachines(MakeGame(Place("dummy", 1, 22, 12)), [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        const Player& fighter = machine.PlayerOfHost(2);
        // The remaining time of the attack animation, with 0 for a fighter who isn't attacking. It
        // only runs down during a swing, so a rise from one frame to the next marks the start of a
        // new one.
        int rest = 0, swingBegan = 0, numSwings = 0;
        std::string swings;
        std::vector<int> waits;  // frames from the swing to its wound
        for (int frame = 0; frame < 600; ++frame) {
            if (machine.Is(2) && frame < 550) machine.Click(dummy);
            // Picks the frames 420, 480 and 540, so three strikes are cast while the button is
            // held. From frame 550 on nothing more is ordered, and the last swing has fifty frames
            // to bring its wound.
            if (machine.Is(2) && frame >= 400 && frame < 550 && frame % 60 == 0) machine.Cast("strike", dummy);
            if (machine.Is(2)) machine.GetController().SetCommandRepeated(true);
            // Read before the frame runs, so that the comparison below sees a wound that falls
            // within this very frame.
            const unsigned numHits = dummy.GetPlayStats().GetHitsReceived();
            machine.Frame();
            const bool strikes = fighter.GetActionState() == ActionState::Attack;
            const int previousRest = std::exchange(rest, strikes ? fighter.GetRemainingAnimationTime() : 0);
            // With 300 left in the last frame and 280 now, the swing goes on. With 20 left and 500
            // now, a new swing has begun, even if no idle frame lay between the two. That is why
            // the action state alone wouldn't do.
            if (rest > previousRest) {
                swingBegan = frame, ++numSwings;
                swings += fighter.GetActionHandler().GetActionAsString() + " ";
            }
            // Comes after the update of swingBegan, so a wound in the same frame as a new swing
            // counts as a wait of 0 for that swing and not as a long wait for the one before.
            if (dummy.GetPlayStats().GetHitsReceived() > numHits) waits.push_back(frame - swingBegan);
        }
        machine.Agree("swings", swings);
        // Has to stop the test before the next line, since max and min of an empty range are
        // undefined. It also makes sure that there are enough swings for a drift to show.
        ASSERT_GE(waits.size(), 15u);
        // The wait itself may differ between machines, as a copy learns of a swing later. What is
        // bounded is its spread on one machine: waits of 9, 10 and 11 frames pass, while 9, 10, 11
        // and 12 fail, because they mean that the copy falls further behind.
        EXPECT_LE(std::ranges::max(waits) - std::ranges::min(waits), 2);
        // Left out on the fighter's own machine. On the others there may be no more attack packets
        // than swings seen, so a held button mustn't send its order again for the same swing.
        if (!machine.Is(2)) EXPECT_LE(machine.CountLogged("AttackPacket from host"), numSwings);
    });
}

// He orders a move in the middle of his swing, and takes it back by striking on.
TEST_P(Fighting, AMoveThatIsTakenBackDuringASwingIsTakenBackEverywhere) {
    RunMachines(MakeGame(Place("dummy", 1, 22, 12)), [](Machine& machine) {
        const Player& fighter = machine.PlayerOfHost(2);
        const unsigned id = fighter.GetObjectId();
        // Actions name a skill by its reference number and not by its object id, so the id that
        // FindSkillId gives has to be translated first.
        const unsigned strike =
            fighter.GetSkillManager().GetSkillReferenceNumber(fighter.GetSkillManager().FindSkillId("strike"));
        const WorldVec3 start = fighter.GetCoords();
        // Hands the action straight to the controller and not through a click, so the three orders
        // come exactly five frames apart and fall within one swing.
        const auto order = [&](CharacterAction* action) {
            machine.GetController().HandleAction(action);
            machine.Frames(5);
        };
        // Builds a new action at each call, since it is ordered twice and the first one has
        // already been handed to the controller.
        const auto strikeOn = [&] { return new AttackAction(id, 0, start, strike, 1, {}); };
        if (machine.Is(2)) {
            order(strikeOn());
            order(new MoveToAction(id, start, machine.At(1, 30, 12), 0, kNoSkillReference, 1, AnimationSet_Type::Run));
            order(strikeOn());
        } else {
            // Matches the three orders of five frames each on the other machine. Without it the
            // machines would be fifteen frames apart when the watch below begins.
            machine.Frames(15);
        }
        for (int i = 0; i < 50; ++i) {
            machine.Frame();
            // Checked in each frame and not just at the end, because a copy that sets out and is
            // then put back would otherwise pass.
            EXPECT_LT(GetDistance(fighter, start), 0.1f);
        }
    });
}

// The others hear of the charge in the middle of the blow, and that it cools down before the blow is over there.
TEST_P(Fighting, AChargeThatFollowsABlowIsSeenByAll) {
    NetworkGame game = MakeGame(Place("dummy", 1, 22, 12) + Place("boar", 1, 32, 12));
    game.records = {{"guestskills", {{"skillName1", "charge"}, {"skillLevel1", "1"}}},
                    {"charge",
                     {{"Class", "Skill_AttackWeaponCharge"},
                      {"skillMaxLevel", 1},
                      {"skillCooldownTime", 9},
                      {"skillAllowsWarmUp", true}}}};
    RunMachines(game, [](Machine& machine) {
        const Player& fighter = machine.PlayerOfHost(2);
        if (machine.Is(2)) machine.Cast("strike", machine.Find<Monster>("dummy"));
        // Leaves the blow time to begin, but not to end, before the charge is ordered. The charge
        // then has to wait its turn behind the blow.
        machine.Frames(15);
        if (machine.Is(2)) machine.Cast("charge", machine.Find<Monster>("boar"));
        bool hasCharged = false, hasStruck = false;
        // The step of the loop runs the frame, so the first look is taken before any further frame
        // passes and a short warm-up right at the start isn't missed.
        for (int frame = 0; frame < 200; ++frame, machine.Frame()) {
            hasCharged |= fighter.SkillWarmUp();
            // An attack counts only once the charge has been seen, so the earlier blow at the
            // dummy can't satisfy the test. Both flags stay set, as the two states may come and go
            // within a few frames.
            hasStruck |= hasCharged && fighter.GetActionState() == ActionState::Attack;
        }
        EXPECT_TRUE(hasStruck);
    });
}

// The blow kills him while the spell waits for its end.
TEST_P(Fighting, ASpellForWhoHasDiedBeforeItsTurnIsCastNowhere) {
    NetworkGame game = MakeGame(Place("pup", 1, 22, 12));
    game.records = {
        {"strike.anm",
         {{"length", 15}, {"callbackNames", {"RightHandHit", "AllowInterrupt"}}, {"callbackFrames", {5, 10}}}},
        {"pup",
         {{"Class", "Monster"},
          {"controller", "idle"},
          {"characterLife", 5},
          {"combatManagerRecord", "combat"},
          {"myFaction", "beasts"},
          {"factionPlayer", -8000}}}};
    RunMachines(game, [](Machine& machine) {
        const Monster& pup = machine.Find<Monster>("pup");
        const Player& fighter = machine.PlayerOfHost(2);
        if (machine.Is(2)) machine.Cast("strike", pup);
        machine.Frames(5);
        if (machine.Is(2)) machine.Cast("bolt", pup);
        machine.Frames(25);
        EXPECT_FALSE(pup.IsAlive());
        // The first swing must be over by now, as any attack state from here on would be the
        // spell. All machines are watched, since a copy could cast what the caster himself has
        // dropped.
        for (int frame = 0; frame < 20; ++frame, machine.Frame())
            EXPECT_NE(fighter.GetActionState(), ActionState::Attack) << frame;
    });
}

TEST_P(Fighting, WhoHoldsHisButtonOverABodyStrikesItOnNoMachine) {
    RunMachines(MakeGame(Place("fiend", 1, 22, 12)), [](Machine& machine) {
        const Monster& fiend = machine.Find<Monster>("fiend");
        const Player& fighter = machine.PlayerOfHost(2);
        if (machine.Is(2)) machine.Cast("strike", fiend);
        // Long enough for the blow to kill and for its swing to end. Otherwise the rest of that
        // swing would be taken for a stroke at the body.
        machine.Frames(40);
        EXPECT_FALSE(fiend.IsAlive());
        for (int frame = 0; frame < 20; ++frame, machine.Frame()) {
            if (machine.Is(2)) machine.Click(fiend);
            if (machine.Is(2)) machine.GetController().SetCommandRepeated(true);
            EXPECT_NE(fighter.GetActionState(), ActionState::Attack) << frame;
        }
    });
}

// Seat 2 walks up to the wolf, which is too far off to notice the others, and strikes until it is dead.
void KillWolf(Machine& machine) {
    const Monster& wolf = machine.Find<Monster>("wolf");
    for (int i = 0; i < 12; ++i) {
        // Asks on the striker's own machine whether the wolf still lives, so nothing is cast at a
        // body. The loop itself has a fixed length on all machines, which keeps them in step
        // whenever the wolf dies.
        if (machine.Is(2) && wolf.IsAlive()) machine.Cast("strike", wolf);
        machine.Seconds(1);
    }
    // Stricter than asking whether it is alive: dying must also be over, which the callers rely on
    // when they look for its loot.
    EXPECT_EQ(wolf.GetLifeState(), LifeState::Dead);
}

TEST_P(Fighting, AMonsterDiesOnceAndLeavesItsLootOnce) {
    RunMachines(MakeGame(Place("wolf", 1, 60, 12)), [](Machine& machine) {
        // Has to come before the fight, and has to be a reference: the events are added as they
        // happen, and a copy taken here would stay empty.
        const auto& deaths = machine.Capture<GameEvent_CreatureDeath>();
        KillWolf(machine);
        ASSERT_THAT(deaths, SizeIs(1));
        EXPECT_EQ(deaths[0].killerId, GetPlayerIdOfHost(2));
        EXPECT_LT(machine.PlayerOfHost(2).GetCurrentLife(), 200) << "it bit back";
        machine.Agree("life", machine.PlayerOfHost(2).GetCurrentLife());

        EXPECT_TRUE(machine.Find<Item>("ring").IsVisible());
        machine.Agree("ring", machine.Find<Item>("ring").GetObjectId());
        EXPECT_EQ(machine.PlayerOfHost(2).GetExperiencePoints(), 30u);
    });
}

// Each guest's machine knows of his own blow first.
TEST_P(Fighting, OfTwoWhoStrikeTogetherTheSameOneHasTheKillEverywhere) {
    RunMachines(MakeGame(Place("dummy", 1, 21, 13)), [](Machine& machine) {
        Monster& dummy = machine.Find<Monster>("dummy");
        const auto& deaths = machine.Capture<GameEvent_CreatureDeath>();
        // Leaves 35 of 1000 on each machine. One strike of 20 to 29 can't kill and two together
        // must, so the kill goes to whoever's blow counts second, and the guests would disagree if
        // each went by what he saw first.
        dummy.SubtractLife(965, {PlayStatsDamageType::kCombatAttribute}, /*force=*/false, /*mayGib=*/false);
        if (!machine.IsServer()) machine.Cast("strike", dummy);
        machine.Seconds(2);
        ASSERT_THAT(deaths, SizeIs(1));
        machine.Agree("killer", deaths.front().killerId);
        for (const int guest : {2, 3}) {
            const Player& player = machine.PlayerOfHost(guest);
            // Doesn't ask for a certain winner, as either guest may be the later one. It only asks
            // that the one named in the death event has the kill in his statistics and the other
            // has none.
            const bool hasKilled = player.GetObjectId() == deaths.front().killerId;
            EXPECT_EQ(player.GetPlayStats().GetNumberOfMonsterKills(), hasKilled ? 1u : 0u);
        }
    });
}

TEST_P(Fighting, APartySharesExperienceWithinRange) {
    for (const bool isNear : {true, false}) {
        RunMachines(MakeGame(Place("wolf", 1, 60, 12)), [isNear](Machine& machine) {
            Invite(machine, 2, 3, /*isAccepted=*/true);
            // Brings seat 3 to within about twenty of the wolf while the fight goes on. In the
            // second run he stays where he started, which is out of range.
            if (machine.Is(3) && isNear) machine.Click(machine.At(1, 40, 14));
            KillWolf(machine);
            machine.Seconds(2);
            // The share isn't taken from the killer: he has his 30 in both runs, and the companion
            // nearby gets another 15.
            EXPECT_EQ(machine.PlayerOfHost(2).GetExperiencePoints(), 30u);
            EXPECT_EQ(machine.PlayerOfHost(3).GetExperiencePoints(), isNear ? 15u : 0u);
        });
    }
}

// On the player's own machine he dies first, and on the server his victim does.
TEST_P(Fighting, WhoDiesTogetherWithHisVictimHasItsExperienceEverywhere) {
    NetworkGame game = MakeGame(Place("dummy", 1, 23, 12));
    game.setUpPlayer = [](Machine&, Player& player) { player.SetExperiencePoints(400); };
    RunMachines(game, [](Machine& machine) {
        Player& player = machine.PlayerOfHost(2);
        Monster& dummy = machine.Find<Monster>("dummy");
        // No blow is struck here, so what a blow would leave behind is entered by hand: who
        // attacked last and how much damage he did. It has to stand before the life is taken, as
        // the death is credited by it.
        dummy.SetLastAttackerId(player.GetObjectId());
        gGameEngine->RegisterDamage(dummy.GetObjectId(), player.GetObjectId(), 1000);
        dummy.SubtractLife(1000, {}, false, false);
        player.SubtractLife(1000, {}, false, false);
        machine.Seconds(1);
        EXPECT_FALSE(player.IsAlive());
        // The loss and the gain are written out apart: death costs 100 of the 400, and the kill
        // brings 30, which makes 330. A machine on which the dead man gets nothing would stop at
        // 300.
        EXPECT_EQ(player.GetExperiencePoints(), 400u - 100 + 30);
    });
}

// As a quest, a shrine or a note gives it: on the player's own machine alone.
TEST_P(Fighting, ALevelThatAClientGainsByItselfIsKnownEverywhere) {
    RunMachines(MakeGame(""), [](Machine& machine) {
        if (machine.Is(2)) machine.GetPlayer().ReceiveExperience(4500, ExperienceSource::Other, /*exact=*/true);
        // Runs on all machines, so each starts from the same wound. The player's life then
        // recovers towards a limit that depends on his level, and a machine that missed the new
        // level would drift away from the others.
        machine.PlayerOfHost(2).SubtractLife(50, {PlayStatsDamageType::kCombatAttribute}, /*force=*/false,
                                             /*mayGib=*/false);
        machine.Seconds(4);
        machine.Agree("life", machine.PlayerOfHost(2).GetCurrentLife());
        EXPECT_EQ(machine.PlayerOfHost(2).GetCharLevel(), 5u);
        // The others learn the level but not the exact points: they hold 4000 where his own
        // machine has 4500.
        EXPECT_EQ(machine.PlayerOfHost(2).GetExperiencePoints(), machine.Is(2) ? 4500u : 4000u);
        EXPECT_EQ(machine.PlayerOfHost(3).GetCharLevel(), 1u);
    });
}

TEST_P(Fighting, InstancedLootIsSeenByItsOwnerAlone) {
    NetworkGame game = MakeGame(Place("wolf", 1, 60, 12));
    game.setUpGame = [](GameInfo& info) { info.SetInstancedLoot(true); };
    RunMachines(game, [](Machine& machine) {
        KillWolf(machine);
        const std::vector<Item*> rings = machine.FindAll<Item>("ring");  // for a player drawn by lot
        if (machine.IsServer()) ASSERT_THAT(rings, SizeIs(1));
        // On the server the ring may belong to somebody else and must then be hidden. A guest who
        // wasn't drawn has no ring at all, in which case this loop and the check after it have
        // nothing to look at.
        for (const Item* ring : rings)
            EXPECT_EQ(ring->IsVisible(), ring->GetVisiblePlayer() == gGameEngine->GetPlayerId());
        if (!machine.IsServer()) EXPECT_THAT(rings, testing::Each(testing::Property(&Item::IsVisible, true)));

        std::vector<Item*> pelts = machine.FindAll<Item>("pelt");  // one for each
        EXPECT_EQ(pelts.size(), machine.IsServer() ? CountPlayers() : 1);
        // Leaves what the player of this machine can see. The server holds the pelts of all
        // players, but shows its own player one of them, and a dedicated server shows none.
        std::erase_if(pelts, [](const Item* pelt) { return !pelt->IsVisible(); });
        // An ASSERT, because the click below takes the first pelt without asking whether there is
        // one.
        ASSERT_EQ(pelts.size(), gEngine->IsDedicatedServer() ? 0u : 1u);
        for (const Item* pelt : pelts) EXPECT_EQ(pelt->GetVisiblePlayer(), gGameEngine->GetPlayerId());

        // Who never saw it sees it in the bags of its owner.
        if (machine.Is(2)) machine.Click(*pelts[0]);
        machine.Seconds(3);
        EXPECT_TRUE(machine.PlayerOfHost(2).HasItem("pelt"));
        // Seat 2 has taken his pelt from the ground. The server is left with one fewer than there
        // are players, seat 3 still has his own, and seat 2 has none, since Is(3) counts as 1 or 0
        // here.
        EXPECT_EQ(machine.FindAll<Item>("pelt").size(), machine.IsServer() ? CountPlayers() - 1 : machine.Is(3));
    });
}

TEST_P(Fighting, ASkillThatCastsItselfFiresOnce) {
    NetworkGame game = MakeGame(Place("bear", 1, 60, 12));
    game.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.Is(2)) Give(player, "thornband");
    };
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Click(machine.At(1, 55, 12));
        const Player& wearer = machine.PlayerOfHost(2);
        machine.Seconds(10);
        // Takes the bear's mind away and destroys it on the server, so no further bite begins. The
        // second that follows lets the last bite and its answer arrive before they are counted.
        if (machine.IsServer()) ObjectManager::DestroyObject(machine.Find<Monster>("bear").Lobotomize());
        machine.Seconds(1);
        const unsigned numBites = wearer.GetPlayStats().GetHitsReceived();
        EXPECT_GT(numBites, 0u);
        // Each bite is answered by one discharge of 1000. After 7 bites the bear must have
        // 993,000, and a skill that fired twice for one bite would leave 992,000. Whole numbers of
        // this size are exact in a float, so plain equality is good enough.
        EXPECT_EQ(machine.Find<Monster>("bear").GetCurrentLife(), 1'000'000 - 1000 * numBites);
        machine.Agree("bites", numBites);
    });
}

// Who bites last differs from machine to machine.
TEST_P(Fighting, OfAPackThatKillsAPlayerTheSameMonsterGainsLifeEverywhere) {
    std::string pack;
    for (const int z : {12, 13, 14, 15}) pack += Place("ghoul", 1, 60, z);
    NetworkGame game = MakeGame(pack);
    game.records = {{"ghoul",
                     {{"Class", "Monster"},
                      {"controller", "alert"},
                      {"characterLife", 1000},
                      {"healthGainOnKillPct", 30},
                      {"combatManagerRecord", "combat"},
                      {"actorRadius", 0.5},
                      {"movementSpeed", 5},
                      {"unarmedAttackIdleAnimation1", "plain.anm"},
                      {"unarmedRunAnimation1", "plain.anm"},
                      {"unarmedAttackAnimation1", "strike.anm"},
                      {"myFaction", "beasts"},
                      {"factionPlayer", -8000},
                      {"skillName1", "bite"},
                      {"skillLevel1", "1"},
                      {"attackSkillName", "bite"}}}};
    RunMachines(game, [](Machine& machine) {
        const std::vector<Monster*> ghouls = machine.FindAll<Monster>("ghoul");
        for (Monster* ghoul : ghouls) ghoul->SubtractLife(900, {}, false, false);
        // Leaves him 12 of 200, so that he falls soon after he comes near the pack and several
        // ghouls are biting at about that time.
        machine.PlayerOfHost(2).SubtractLife(188, {}, false, false);
        if (machine.Is(2)) machine.Click(machine.At(1, 55, 12));
        machine.Seconds(9);
        float sum = 0;
        for (const Monster* ghoul : ghouls) {
            // Compares the ghouls one by one, which relies on FindAll listing them in the same
            // order on all machines. The sum alone wouldn't notice two machines that reward
            // different ghouls.
            machine.Agree("life", ghoul->GetCurrentLife());
            sum += ghoul->GetCurrentLife();
        }
        // Four ghouls with 100 left make 400, and the killer gains 30 percent of its limit of
        // 1000, which is 300. Two rewarded ghouls would make 1000, and none would leave 400.
        EXPECT_EQ(sum, 400 + 300);
    });
}

TEST_P(Fighting, AGravestoneGivesExperienceBackOnce) {
    NetworkGame game = MakeGame(Place("bear", 1, 60, 12));
    game.setUpPlayer = [](Machine&, Player& player) { player.SetExperiencePoints(400); };
    RunMachines(game, [](Machine& machine) {
        const Player& victim = machine.PlayerOfHost(2);
        const auto& deaths = machine.Capture<GameEvent_CreatureDeath>();
        machine.PlayerOfHost(2).SubtractLife(180, {}, false, false);
        if (machine.Is(2)) machine.Click(machine.At(1, 55, 12));
        for (int frame = 0; frame < 750; ++frame) {
            // Removes the bear once it has killed, so that it can't kill the player again after he
            // rises. The call is repeated in all later frames with the same id, when the bear is
            // long gone.
            if (machine.IsServer() && !deaths.empty()) ObjectManager::DestroyObject(deaths[0].killerId);
            machine.Frame();
        }
        EXPECT_THAT(deaths, SizeIs(1));
        EXPECT_TRUE(victim.IsAlive());
        EXPECT_EQ(victim.GetCurrentLife(), 200);
        // Death takes 100 of the 400. The grave later gives half of that back, hence the 350
        // below.
        EXPECT_EQ(victim.GetExperiencePoints(), 300u);
        const FixedItemGravestone& grave = machine.Find<FixedItemGravestone>("grave");
        machine.Agree("grave", grave.GetObjectId());

        if (machine.Is(3)) machine.Click(grave);
        // Gives the onlooker time to walk to the grave and use it, so the unchanged points mean
        // that he was refused and not that he was still on his way.
        machine.Seconds(9);
        EXPECT_EQ(victim.GetExperiencePoints(), 300u) << "it isn't the onlooker's";
        // Three clicks in quick succession, as from an impatient player. If each were paid, he
        // would have 450 and not 350.
        for (int i = 0; i < 3; ++i) {
            if (machine.Is(2)) machine.Click(grave);
            machine.Seconds(0.2f);
        }
        machine.Seconds(3);
        EXPECT_EQ(victim.GetExperiencePoints(), 350u);
        EXPECT_THAT(machine.FindAll<Entity>("grave"), IsEmpty());
        EXPECT_EQ(machine.CountLogged("Dropped"), 0) << "the onlooker replays the use, and says nothing about it";
    });
}

// The machines differ a little in their lives, as after a healing that each has seen in another frame.
TEST_P(Fighting, WhoSurvivesABlowThatKillsHisCopiesRecoversEverywhere) {
    NetworkGame game = MakeGame(Place("troll", 1, 30, 30));
    game.records = {
        {"troll", {{"Class", "Monster"}, {"controller", "idle"}, {"characterLife", 100}, {"characterLifeRegen", 20}}},
        {"guestskills", {{"skillName1", "vigour"}, {"skillLevel1", "1"}}},
        {"vigour", {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}, {"characterLifeRegen", 40}}}};
    RunMachines(game, [](Machine& machine) {
        Character& player = machine.PlayerOfHost(2);
        Character& troll = machine.Find<Monster>("troll");
        // His own machine leaves him 1 life and the others leave him none. The troll is the mirror
        // image, with 1 on the server and none on the guests. The test thus fixes who decides: the
        // owner's machine for a player, the server for a monster.
        player.SubtractLife(machine.Is(2) ? 199 : 200, {}, false, false);
        troll.SubtractLife(machine.IsServer() ? 99 : 100, {}, false, false);
        machine.Seconds(10);
        // Both must be back at their full life everywhere, so a copy that had died must have risen
        // again and not merely been kept. The regeneration in the records is large enough for this
        // within ten seconds.
        EXPECT_EQ(player.GetCurrentLife(), 200);
        EXPECT_EQ(troll.GetCurrentLife(), 100);
    });
}

// The server's copy of him knows nothing of what he has from quests.
TEST_P(Fighting, AGravestoneGivesExperienceFromQuestsBack) {
    RunMachines(MakeGame(""), [](Machine& machine) {
        const Player& victim = machine.PlayerOfHost(2);
        // Set on one machine only, in contrast to the test above that gives the points through
        // setUpPlayer. The rest keep 0, so the amount in the grave can't be worked out from the
        // server's copy.
        if (machine.Is(2)) machine.GetPlayer().SetExperiencePoints(400);
        machine.PlayerOfHost(2).SubtractLife(1000, {}, false, false);
        machine.Seconds(20);
        ASSERT_TRUE(victim.IsAlive());
        EXPECT_EQ(victim.GetExperiencePoints(), machine.Is(2) ? 300u : 0u);
        for (int i = 0; i < 3; ++i) {
            if (machine.Is(2)) machine.Click(machine.Find<FixedItemGravestone>("grave"));
            machine.Seconds(0.2f);
        }
        machine.Seconds(9);
        // The 50 points come back where the 400 were known, and the others must not invent any for
        // their copies.
        EXPECT_EQ(victim.GetExperiencePoints(), machine.Is(2) ? 350u : 0u);
    });
}

// A pack that a proxy rolls and arms on the server, against burns, stuns and the players' pets.
TEST_P(Fighting, AMeleeEndsAlikeOnEveryMachine) {
    NetworkGame game = MakeGame(Place("camp", 1, 28, 13));
    game.setUpPlayer = [](Machine&, Player& player) { Give(player, "torch"); };
    RunMachines(game, [](Machine& machine) {
        if (!machine.IsServer()) machine.Cast("summon", machine.GetPlayer());
        machine.Seconds(1);
        // Collected once and used to the end, also for raiders that have died by then, so their
        // bodies have to last through the twenty rounds.
        const std::vector<Monster*> raiders = machine.FindAll<Monster>("raider");
        ASSERT_THAT(raiders, SizeIs(3));
        for (const Monster* raider : raiders) {
            EXPECT_THAT(raider->GetAttachedItems(), SizeIs(1));
            // The server rolls these, so they are compared before the fight. If they differed, the
            // differences at the end would say nothing about the fight itself.
            machine.Agree("equipment", DescribeEquipment(*raider));
            machine.Agree("life", raider->GetLifeLimit());
        }
        for (int round = 0; round < 20; ++round) {
            // Searched anew in each round, as the last target may have died. When none is left,
            // the iterator is at the end and mustn't be dereferenced, while the rounds still run
            // on to keep the machines together.
            const auto target = std::ranges::find_if(raiders, &Monster::IsAlive);
            if (!machine.IsServer() && target != raiders.end()) machine.Click(**target);
            machine.Seconds(1);
        }
        for (const Monster* raider : raiders) EXPECT_FALSE(raider->IsAlive());
        machine.Agree("swords", machine.FindAll<Item>("sword").size());
        for (const Character* character : machine.FindAll<Character>("hero")) {
            machine.Agree("life", character->GetCurrentLife());
            machine.Agree("experience", character->GetExperiencePoints());
        }
    });
}

TEST_P(Fighting, WhoeverIsStruckDownStopsEverywhereAndWalksAgain) {
    RunMachines(MakeGame(""), [](Machine& machine) {
        Player& victim = machine.PlayerOfHost(2);
        const auto walk = [&](float x) {
            if (machine.Is(2)) machine.Click(machine.At(1, x, 40));
        };
        walk(50);
        machine.Seconds(1);
        DurationDamageManager& effects = victim.GetCombatManager().GetDurationDamageMgr();
        // Entered directly on each machine, without an attacker, so what is tested is how the
        // effect runs and ends and not how a blow is sent. EndAttack closes the set of effects
        // that was just added.
        effects.AddFixedDamage(CombatAttributeType::Knockdown, 1, /*seconds=*/3, 0, 0);
        effects.EndAttack();
        machine.Seconds(0.5f);
        // Taken half a second into the three seconds, when he should have come to rest. The check
        // follows at 2.5 seconds, while he is still down, and the next order at 3.5, when he may
        // walk again.
        const WorldVec3 place = victim.GetCoords();
        machine.Seconds(2);
        EXPECT_LT(GetDistance(victim, place), 0.1f);
        machine.Seconds(1);
        walk(10);
        machine.Seconds(10);
        EXPECT_LT(GetDistance(victim, machine.At(1, 10, 40)), 1);
    });
}

TEST_P(Fighting, AGuestsStunEndsOnEveryMachine) {
    RunMachines(MakeGame(""), [](Machine& machine) {
        Player& victim = machine.PlayerOfHost(2);
        DurationDamageManager& effects = victim.GetCombatManager().GetDurationDamageMgr();
        effects.AddFixedDamage(CombatAttributeType::Stun, 1, /*seconds=*/1, 0, 0);
        effects.EndAttack();
        // Half a second falls inside the stun of one second, and the second look, at 1.5 seconds,
        // falls after it.
        machine.Seconds(0.5f);
        EXPECT_EQ(victim.GetActionState(), ActionState::Stun);
        machine.Seconds(1);
        EXPECT_NE(victim.GetActionState(), ActionState::Stun);
    });
}

TEST_P(Fighting, WhoeverSetsOutAsASlowEndsIsSoonAtFullSpeedEverywhere) {
    RunMachines(MakeGame(""), [](Machine& machine) {
        Player& traveller = machine.PlayerOfHost(2);
        DurationDamageManager& effects = traveller.GetCombatManager().GetDurationDamageMgr();
        // Slowed by 90 percent, he keeps a tenth of his speed. A machine that held on to this for
        // the new walk would leave him far behind on his way to the goal.
        effects.AddFixedDamage(CombatAttributeType::RunSpeed, /*percent=*/90, /*seconds=*/2, 0, 0);
        effects.EndAttack();
        machine.Frames(101);
        const WorldVec3 goal = machine.At(1, 30, 12);
        if (machine.Is(2)) machine.Click(goal);
        machine.Seconds(3);
        EXPECT_LT(GetDistance(traveller, goal), 1);
    });
}

TEST_P(Fighting, AMonsterThatWasTrappedGoesHomeOnEveryMachine) {
    RunMachines(MakeGame(Place("boar", 1, 35, 50)), [](Machine& machine) {
        Monster& boar = machine.Find<Monster>("boar");
        // Only the server needs the new home, since the monster is led from there. The boar now
        // stands fifteen away from it and wants to go back, but is trapped before it can.
        if (machine.IsServer()) boar.SetSpawnPoint(WorldCoords(machine.At(1, 50, 50)));
        DurationDamageManager& effects = boar.GetCombatManager().GetDurationDamageMgr();
        effects.AddFixedDamage(CombatAttributeType::Trap, 1, /*seconds=*/1, 0, 0);
        effects.EndAttack();
        machine.Seconds(0.5f);
        EXPECT_TRUE(boar.IsImmobilized());
        machine.Seconds(1.5f);
        // The trap ended about a second ago. A distance of more than 2 shows that the boar set out
        // soon after, on the guests' machines too.
        EXPECT_GT(GetDistance(boar, machine.At(1, 35, 50)), 2) << "it goes on at once";
        machine.Seconds(4);
        EXPECT_LT(GetDistance(boar, machine.At(1, 50, 50)), 1);
    });
}

// --- Pets ------------------------------------------------------------------------------------------------------------

TEST_P(Fighting, APetObeysItsMasterAndThinksOnTheServerAlone) {
    NetworkGame game = MakeGame(Place("dummy", 1, 45, 12));
    game.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.Is(2)) Give(player, "whistle");
    };
    RunMachines(game, [](Machine& machine) {
        Player& master = machine.PlayerOfHost(2);
        const Monster& dummy = machine.Find<Monster>("dummy");
        if (machine.Is(2)) machine.Cast("summon", master);
        machine.Seconds(2);
        const Monster& hound = machine.Find<Monster>("hound");
        machine.Agree("hound", hound.GetObjectId());
        EXPECT_EQ(hound.GetLeader(), master.GetObjectId());
        // The pet's body exists on all machines, but its controller on the server alone. Code that
        // asks for the controller of a pet must expect null on a guest.
        EXPECT_EQ(hound.GetMonsterController() != nullptr, machine.IsServer());
        EXPECT_EQ(master.GetCurrentMana(), 90);
        machine.Agree("hound's life", hound.GetLifeLimit());
        EXPECT_GT(hound.GetLifeLimit(), 120) << "with its master's bonus";
        // Seat 3 is left out: which skill a pet belongs to is checked at the server and at its
        // master's machine only.
        if (!machine.Is(3))
            EXPECT_EQ(master.GetPetPen().GetPetOwner(hound.GetObjectId()),
                      master.GetSkillManager().FindSkillId("summon"));
        if (machine.Is(2)) EXPECT_TRUE(gGameEngine->IsLocalPet(hound.GetObjectId())) << "it has a place on the screen";

        // By a click, and by the skill that sends all pets.
        machine.ClearLogs();
        const WorldVec3 post = machine.At(1, 20, 25);
        if (machine.Is(2)) {
            // The target is passed as a variable with id 0, which stands for no target, so the
            // hound is sent to the post itself.
            unsigned nobody = 0;
            machine.GetController().SetPet(hound.GetObjectId());
            machine.GetController().HandlePetAction(&master, false, false, post, nobody);
        }
        machine.Seconds(3);
        EXPECT_LT(GetDistance(hound, post), 3);
        if (machine.Is(2)) machine.Cast("records/skills/default/defaultpetattack.dbr", dummy);
        machine.Seconds(8);
        EXPECT_LT(dummy.GetCurrentLife(), 1000);
        // One packet for each of the two orders, which is why the logs were cleared before them.
        // An order that was sent again by whoever received it would count twice.
        EXPECT_EQ(machine.CountLogged("RequestAllyMoveConfigCmdPacket from"), 1);
        EXPECT_EQ(machine.CountLogged("RequestAllyAttackConfigCmdPacket from"), 1);
        machine.ClearLogs();  // that skill has no animation, and says so

        // Tried first by the player who doesn't own the hound. Were the order turned round, the
        // hound would be gone already and the refusal couldn't be seen.
        if (machine.Is(3)) machine.GetController().ReleasePet(hound.GetObjectId());
        machine.Seconds(1);
        EXPECT_TRUE(hound.IsAlive()) << "it isn't the onlooker's";
        if (machine.Is(2)) machine.GetController().ReleasePet(hound.GetObjectId());
        machine.Seconds(2);
        EXPECT_FALSE(hound.IsAlive());
        machine.Agree("dummy's life", dummy.GetCurrentLife());
    });
}

// It asks for the standing of the main player, and a dedicated server has none.
TEST_P(Fighting, AProxyThatAsksForAStandingRunsOnlyWithAPlayerAtTheServer) {
    RunMachines(MakeGame(Place("outpost", 1, 50, 50)), [](Machine& machine) {
        machine.Seconds(3);
        // The server with a player gets the whole group of three, and the guests see it too. On a
        // dedicated server the proxy places nobody, and the guests must not have raiders of their
        // own.
        EXPECT_EQ(machine.FindAll<Monster>("raider").size(), GetParam() ? 0u : 3u);
    });
}

TEST_P(Fighting, ANewPetGetsTheSkillThatIsLinkedToItsSummoning) {
    RunMachines(MakeGame(""), [](Machine& machine) {
        Player& master = machine.PlayerOfHost(2);
        // Gives null if the character doesn't have the skill, which the last check counts on.
        const auto find = [](Character& character, const char* skill) {
            return ObjectManager::GetObject<Skill>(character.GetSkillManager().FindSkillId(skill));
        };
        if (machine.Is(2)) {
            // The link is made on the master's machine alone and before the summoning, so the
            // server has to learn of it in order to give the hound the bolt.
            find(master, "summon")->SetAutocastSkill(find(master, "bolt"), "whenhit", /*quiet=*/false);
            machine.Cast("summon", master);
        }
        machine.Seconds(2);
        EXPECT_NE(find(machine.Find<Monster>("hound"), "bolt"), nullptr);
        // The hound gets the linked skill, not the one that called it up.
        EXPECT_EQ(find(machine.Find<Monster>("hound"), "summon"), nullptr);
    });
}

// The guest's machine begins what follows, before the server has sent the pets.
TEST(Summoning, WhatFollowsItStrikesThoseAroundThePets) {
    // All four pairs of summoning and secondary skill are tried, each in a game of its own, since
    // the dummy must start unhurt.
    for (const char* summoning : {"Skill_TargetedSpawnPet", "Skill_AttackProjectileSpawnPet"}) {
        for (const char* secondary : {"SkillSecondary_AttackRadius", "SkillSecondary_ForkLightning"}) {
            NetworkGame game{.placements = Place("dummy", 1, 31, 12)};
            game.records = {
                {"guestskills",
                 {{"skillName1", "rift"}, {"skillLevel1", "1"}, {"skillName2", "blast"}, {"skillLevel2", "1"}}},
                {"rift",
                 {{"Class", summoning},
                  {"skillMaxLevel", 1},
                  {"distanceProfile", "Maximum"},
                  {"skillProjectileName", "arrow"},
                  {"spawnObjects", "ally"}}},
                {"blast",
                 {{"Class", secondary},
                  {"skillMaxLevel", 1},
                  {"skillTargetRadius", 4},
                  {"sparkMaxNumber", 1},
                  {"sparkGap", 4},
                  {"sparkChance", 101},
                  {"lightningName", "lightning"},
                  {"offensiveFireMin", 10}}},
                {"lightning", {{"Class", "Lightning"}, {"speed", 50}}}};
            RunMachines(game, [&](Machine& machine) {
                const Monster& dummy = machine.Find<Monster>("dummy");
                if (machine.Is(2)) machine.Cast("rift", dummy);
                machine.Seconds(2);
                // Exactly one hit of 10. If the guest's machine and the server both dealt it, 980
                // would be left, and if the secondary skill found no pets to start from, the dummy
                // would still have 1000.
                EXPECT_EQ(dummy.GetCurrentLife(), 990) << summoning << " and " << secondary;
            });
        }
    }
}

TEST_P(Fighting, AHirelingServesThePlayerAtTheServerOrNobody) {
    RunMachines(MakeGame(Place("hireling", 1, 25, 10)), [](Machine& machine) {
        machine.Seconds(1);
        // Asks for the id of seat 1 in both settings. With a dedicated server that seat has no
        // player, so the hireling must have no leader and must not fall to one of the guests
        // instead.
        EXPECT_EQ(machine.Find<Monster>("hireling").GetLeader(), GetPlayerIdOfHost(1));
        if (!machine.IsServer()) EXPECT_THAT(machine.GetPlayer().GetPetPen().GetPets(), IsEmpty());
    });
}

TEST(Hirelings, ServeWhoeverHasSummonedThem) {
    const NetworkGame game{.numClients = 2,
                           .records = {{"summon",
                                        {{"Class", "Skill_SpawnPet"},
                                         {"skillMaxLevel", 1},
                                         {"spawnObjects", "hireling"},
                                         {"petLimit", 1},
                                         {"petBurstSpawn", 1}}}}};
    // Seat 1 is the player at the server and seat 2 a guest, so the summoning is tried from both
    // sides of the connection. Seat 3 looks on in both runs.
    for (const int seat : {1, 2}) {
        RunMachines(game, [=](Machine& machine) {
            if (machine.Is(seat)) machine.Cast("summon", machine.GetPlayer());
            machine.Seconds(2);
            EXPECT_EQ(machine.Find<Monster>("hireling").GetLeader(), GetPlayerIdOfHost(seat));
            // Is gives true or false, which SizeIs takes as 1 or 0: the summoner has one pet in
            // his pen, and the other players have none.
            EXPECT_THAT(machine.GetPlayer().GetPetPen().GetPets(), SizeIs(machine.Is(seat)));
        });
    }
}

TEST(Ambushers, AreSeenToFadeInByEverybody) {
    const NetworkGame game{.numClients = 2,
                           .placements = Place("lurker", 1, 40, 10),
                           .records = {{"lurker",
                                        {{"Class", "Monster"},
                                         {"controller", "hidden"},
                                         {"characterLife", 10},
                                         {"factionPlayer", -8000},
                                         {"ambushDissolveTime", 500},
                                         {"unarmedSpawnAnimation1", "plain.anm"}}},
                                       {"hidden", {{"Class", "ControllerMonsterHidden"}}}}};
    RunMachines(game, [](Machine& machine) {
        GraphicsMeshInstance& body = *machine.Find<Monster>("lurker").GetMeshInstance();
        // Fades the body out at once on each machine, as the duration is 0. Without this common
        // start, a machine that never saw the fading in would pass the last check by chance.
        body.BeginDissolve(0, 0, 0, /*seconds=*/0, "", false);
        machine.Seconds(1);
        EXPECT_TRUE(body.GetIsFaded());
        // One guest walks to within three of the lurker, and that must be enough to make it appear
        // for the others, who have stayed away.
        if (machine.Is(2)) machine.Click(machine.At(1, 37, 10));
        machine.Seconds(6);
        EXPECT_FALSE(body.GetIsFaded());
    });
}

}  // namespace
}  // namespace GAME
