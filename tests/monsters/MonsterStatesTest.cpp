// What monsters do, as their states decide it.
#include <algorithm>
#include <functional>
#include <numbers>

#include "game/foundation/GameEvents.h"
#include "game/monsters/bosses/Terracotta.h"
#include "game/monsters/states/MovementStates.h"
#include "game/world/places/PatrolPoint.h"
#include "game/world/spawning/Proxy.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

using testing::AnyOf;
using testing::SizeIs;

// The tests put monsters on a line through the middle of the world, let frames pass and read the
// name of the state they are in. GetPlace tells how far along that line, in x, a monster has come.
// WaitFor and WaitForState return the milliseconds that have passed, so a result below kNever
// means that it happened in time. Entries called mind go into the controller's record, the others
// into the monster's own.
class MonsterStatesTest : public FightingFixture {
protected:
    // On its round between places at these distances; to every second it runs.
    Monster& SpawnGuard(const std::vector<float>& places, const Entries& mind = {}, const Entries& record = {}) {
        // The route is a list of ids, filled while the points are spawned. For the places {-8, 8}
        // the ids end in 1 and 2, in the order in which the guard has to visit them.
        std::vector<UniqueId> route;
        for (const float x : places) {
            // The size is read before this point is added: the first point sees 0 and is walked
            // to, the second sees 1 and is run to, the third sees 2 and is walked to again.
            const std::string point = AddRecord("PatrolPoint", {{"shouldRun", route.size() % 2 == 1}});
            const auto number = static_cast<unsigned>(route.size() + 1);
            route.push_back(UniqueId{{0, 0, 0, number}});
            // The point gets the very id that has just gone into the route. Without it the route
            // would name places that nobody has.
            m_world.Spawn<PatrolPoint>(point, TestWorld::kMiddle + Vec3{x, 0, 0}).SetUniqueID(route.back());
        }
        Monster& guard = SpawnFighter(Join({{"RoamBehavior", "Roam"}}, mind), 0, record);
        // Idle is entered anew after the route has been set, so that the decision for Patrol is
        // made with the points already known.
        GetController(guard).ReplacePatrolPoints(route);
        GetController(guard).SetState("Idle");
        // This can't be an ASSERT, which returns without a value, while this method has to return
        // a monster. The caller gets a guard that is already on its way.
        EXPECT_LT(WaitForState(guard, "Patrol"), kNever);
        return guard;
    }

    // Equal minimum and maximum take the chance out of the interval, and 100 takes it out of the
    // decision, so the emotes come at times a test can count on.
    const Entries kEmotesOften{{"randomEmoteChance", 100}, {"randomEmoteMinTime", 1500}, {"randomEmoteMaxTime", 1500}};
    // This is for the monster's own record, while the entries above are for its mind. A test needs
    // both to see an emote.
    const Entries kEmotes{{"unarmedEmoteAnimation1", "clip.anm"}};
};

TEST_F(MonsterStatesTest, ItHuntsWhomItSeesAndGoesHome) {
    const Character& prey = SpawnPrey(12);
    const Monster& wolf = SpawnFighter();
    EXPECT_LT(WaitForState(wolf, "Attack"), kNever);
    // The prey stands at 12, so a place beyond 7 leaves less than 5 metres between the two when
    // the attack begins.
    EXPECT_GT(GetPlace(wolf), 7) << "it bites from close by";
    EXPECT_LT(WaitFor([&] { return !prey.IsAlive(); }), kNever);
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
    // It has come back to where it was spawned by the time it is Idle; no further frame passes
    // before its place is read.
    EXPECT_NEAR(GetPlace(wolf), 0, 0.5f);
}

TEST_F(MonsterStatesTest, ItAppearsBeforeItDoesAnythingElse) {
    // This one has the same animation in its record but wasn't told to use it, so it is Idle at
    // once. It also lends its record's name to the next.
    const Monster& old = SpawnFighter({}, 0, {{"unarmedSpawnAnimation1", "clip.anm"}});
    EXPECT_EQ(GetState(old), "Idle");
    auto& fresh = m_world.Spawn<Monster>(old.GetObjectName());
    // This has to come before the first frame, while the monster hasn't begun anything yet. The
    // clip is then still running after 20 frames and over after 40.
    fresh.EnableSpawnAnimation();
    m_world.Frames(20);
    EXPECT_EQ(GetState(fresh), "Startup");
    m_world.Frames(20);
    EXPECT_EQ(GetState(fresh), "Idle");
}

TEST_F(MonsterStatesTest, ItGivesUpAPursuitThatTakesTooLong) {
    Character& prey = SpawnPrey(12);
    // At a speed of 0.1 it can't cover the 12 metres within the second it is allowed, so the
    // pursuit ends by time and not by reaching the prey.
    const Monster& wolf = SpawnFighter({{"PursuitTime", 1000}}, 0, {{"movementSpeed", 0.1}});
    ASSERT_LT(WaitForState(wolf, "Pursue"), kNever);
    // The anger is taken away once the pursuit has begun, and the prey stops causing more.
    // Otherwise the wolf could take up the same enemy again instead of returning.
    GetController(wolf).ClearAnger();
    prey.SetCausesAnger(false);
    // The clock starts when Pursue is first seen, hence the ASSERT above and the two frames of
    // tolerance here.
    EXPECT_NEAR(WaitForState(wolf, "Return"), 1000, 2 * TestWorld::kFrameMs);
}

TEST_F(MonsterStatesTest, WhoHasGoneBeyondItsLeashDoesntKeepItFromOthers) {
    // With a leash of 20, the one at -25 is out of bounds and the one at 6 within them.
    const Monster &gone = SpawnPrey(-25), &near = SpawnPrey(6);
    const Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 20}, {"AngerTolerance", 5}, {"SightAngerRate", 1}});
    // The unreachable one is hated twice as much, 100 against 50. If anger alone decided, the wolf
    // would stay with the one it may not go to. The low sight rate keeps these numbers from being
    // overtaken quickly.
    GetController(wolf).GetAngerManager().SetAnger(gone.GetObjectId(), 100);
    GetController(wolf).GetAngerManager().SetAnger(near.GetObjectId(), 50);
    EXPECT_LT(WaitForState(wolf, "Attack"), 3000);
    EXPECT_EQ(GetController(wolf).GetCurrentEnemy(), near.GetObjectId());
}

// It emotes for half a second in each one and a half, or changes its skill every 200 ms.
TEST_F(MonsterStatesTest, ItGivesUpAPursuitAlsoWhenItEmotesOrChangesItsSkill) {
    const Entries hesitates{
        {"skillName2", "nip"}, {"skillLevel2", "1"}, {"specialAttackSkillName", "nip"}, {"specialAttackChance", 50}};
    m_world.Record("nip", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    // The first case interrupts the pursuit with emotes, the second with a special attack chosen
    // half of the time. A pursuit clock that began again after such an interruption would never
    // reach its 3000 ms.
    for (const auto& [mind, record] : {std::pair(kEmotesOften, kEmotes), std::pair(Entries(), hesitates)}) {
        Character& prey = SpawnPrey(12);
        Monster& wolf = SpawnFighter(Join(mind, {{"PursuitTime", 3000}}), 0, Join(record, {{"movementSpeed", 0.1}}));
        ASSERT_LT(WaitForState(wolf, "Pursue"), kNever);
        GetController(wolf).ClearAnger();
        prey.SetCausesAnger(false);
        // The limit is twice the time for a pursuit, which leaves room for the interruptions
        // themselves but not for starting over again and again.
        EXPECT_LT(WaitForState(wolf, "Return"), 6000);
        // The next case needs a wolf with another record. The prey may stay, since it no longer
        // causes anger.
        ObjectManager::DestroyObject(&wolf);
    }
}

TEST_F(MonsterStatesTest, ItStopsCirclingAnEnemyThatIsGone) {
    Character& prey = SpawnPrey(10);
    const Monster& wolf = SpawnFighter();
    // The state is set by hand, with the enemy's id and the skill it is to use, so that the wolf
    // is circling before it has made any decision of its own.
    GetController(wolf).SetState("RepositionForAttack",
                                 ControllerAIStateData::ForEnemy(prey.GetObjectId(), GetSkill(wolf, "bite")));
    // No frame passes between entering the state and losing the enemy, so the state's first update
    // already meets an id that belongs to nobody. It has to end in Idle without logging a
    // complaint.
    ObjectManager::DestroyObject(&prey);
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
    EXPECT_FALSE(m_world.HasLogged("invalid enemy"));
}

TEST_F(MonsterStatesTest, ItWaitsBetweenTwoBites) {
    const Character& prey = SpawnPrey(2, {{"characterLife", 10000}});
    SpawnFighter({{"minSwingPause", 3}, {"maxSwingPause", 3}});
    // The life is read anew at each call, so a call returns the time until the next loss, whatever
    // has been lost before.
    const auto waitForBite = [&] {
        const float life = prey.GetCurrentLife();
        return WaitFor([&] { return prey.GetCurrentLife() < life; });
    };
    // The first wait also contains noticing the prey and getting to it, so its result is dropped.
    // The second runs from bite to bite: 3 seconds of pause, and up to 1.5 for the bite itself.
    waitForBite();
    EXPECT_THAT(waitForBite(), testing::AllOf(testing::Ge(3000), testing::Lt(4500)));
}

TEST_F(MonsterStatesTest, ItAlsoBitesWhoWalksOffBetweenTwoBites) {
    // Its length of 120 frames outlasts the pause of 3 seconds, counted at the 30 frames a second
    // at which animations run. The wolf therefore has to break off its idling to go after the
    // prey.
    m_world.Record("yawn.anm", {{"length", 120}});
    Monster& prey = SpawnPrey(2, {{"movementSpeed", 2}, {"characterLife", 10000}});
    SpawnFighter({{"minSwingPause", 3}, {"maxSwingPause", 3}}, 0, {{"unarmedAttackIdleAnimation1", "yawn.anm"}});
    // The prey runs off along the line towards 88, so the wolf must catch up with it again and
    // again to do damage.
    prey.MoveTo(m_world.At(600, 512), 0, AnimationSet_Type::Run, 1);
    m_world.Frames(1000);
    EXPECT_LE(prey.GetCurrentLife(), 10000 - 30);
}

TEST_F(MonsterStatesTest, ItFlees) {
    const struct {
        const char* behavior;
        void (*cause)(Monster&, Character&);
    } cases[] = {
        {"FleeOnDamage", [](Monster& wolf, Character& hunter) { wolf.UnderAttack(hunter.GetObjectId()); }},
        {"FleeOnLowHealth", [](Monster& wolf, Character&) { wolf.GetMonsterController()->LowHealth(); }},
    };
    for (const auto& c : cases) {
        Character& hunter = SpawnPrey(5, {{"characterLife", 10000}});
        Monster& wolf = SpawnFighter({{"FleeBehavior", c.behavior},
                                      {"FleeChance", 100},
                                      {"maxFleeCount", 1},
                                      {"fleeDistance", 10},
                                      {"FleeTime", 1000}});
        ASSERT_LT(WaitForState(wolf, "Attack"), kNever);
        // The place is taken when the attack begins, since the wolf has already walked some way
        // towards the hunter at 5. Fleeing then means a smaller x.
        const float start = GetPlace(wolf);
        c.cause(wolf, hunter);
        // No frame has passed since the cause, so the change of state must happen within the call
        // itself.
        EXPECT_EQ(GetState(wolf), "Flee") << c.behavior;
        m_world.Frames(40);
        EXPECT_LT(GetPlace(wolf), start - 1) << c.behavior;
        EXPECT_LT(WaitForState(wolf, "Attack"), kNever) << "it takes heart";
        // The same cause comes a second time while maxFleeCount is 1, so the wolf has used up its
        // flight and must hold out.
        c.cause(wolf, hunter);
        EXPECT_NE(GetState(wolf), "Flee") << "once is enough";
        ObjectManager::DestroyObject(wolf.GetObjectId());
        ObjectManager::DestroyObject(hunter.GetObjectId());
        m_world.Frame();
    }
}

TEST_F(MonsterStatesTest, ItFollowsItsLeader) {
    Character& leader = SpawnPrey(10);
    Monster& dog = SpawnFighter({{"TeleportToLeaderDistance", 50}});
    dog.JoinMe(leader.GetObjectId(), -1, false, false);
    // It has a leader now, so Return leads straight on to FollowLeader instead of to its own home.
    GetController(dog).SetState("Return");
    EXPECT_EQ(GetState(dog), "FollowLeader");
    EXPECT_LT(WaitForState(dog, "DefendLeader"), kNever);
    EXPECT_GT(GetPlace(dog), 6);

    // The leader is now at 88, more than the 50 metres of TeleportToLeaderDistance from the dog.
    // Two frames are too few to walk that far, so a place beyond 80 proves that it was teleported.
    leader.SetPathPosition(m_world.At(600, 512));
    m_world.Frames(2);
    EXPECT_GT(GetPlace(dog), 80) << "it is brought along";

    // The first argument is who gives the order. The dog itself is refused, then its leader is
    // obeyed with the same destination, so the difference lies in the sender alone.
    GetController(dog).RequestMove(dog.GetObjectId(), m_world.At(580, 512));
    EXPECT_NE(GetState(dog), "Move") << "nobody else gives it orders";
    GetController(dog).RequestMove(leader.GetObjectId(), m_world.At(580, 512));
    EXPECT_EQ(GetState(dog), "Move");
}

TEST_F(MonsterStatesTest, ItIsFreeWhenItsLeaderDies) {
    Monster& leader = SpawnFighter({}, 3);
    Monster& follower = SpawnFighter();
    follower.JoinMe(leader.GetObjectId(), -1, false, false);
    GetController(follower).SetState("Return");
    Hurt(leader, 1000);
    // A leader of 0 means that it has none. The follower must notice the death by itself, since
    // nobody tells it to leave.
    EXPECT_LT(WaitFor([&] { return follower.GetLeader() == 0; }), kNever);
    EXPECT_LT(WaitForState(follower, "Idle"), kNever);
    EXPECT_FALSE(m_world.HasLogged("invalid target"));
}

TEST_F(MonsterStatesTest, AFriendOfItsEnemysVictimComesToHelp) {
    const Character& hunter = SpawnPrey(30);
    Monster& victim = SpawnFighter({}, 20);
    Monster& friendly = SpawnFighter({{"ChanceToRespondToDistressCall", 100}});
    Monster& indifferent = SpawnFighter({{"ChanceToRespondToDistressCall", 0}});
    for (Monster* monster : {&friendly, &indifferent}) {
        // Both hear of the same attack from the same place, and only the chance, 100 or 0, tells
        // them apart. Their states are read before a frame passes, so they can't have seen the
        // hunter for themselves.
        monster->AllyAttacked(victim.GetObjectId(), hunter.GetObjectId());
    }
    EXPECT_EQ(GetState(friendly), "Pursue");
    EXPECT_EQ(GetState(indifferent), "Idle");
}

TEST_F(MonsterStatesTest, ALeaderCallsItsPack) {
    const Monster& near = SpawnFighter({}, 3);
    const Monster& alsoNear = SpawnFighter({}, 4);
    const Monster& far = SpawnFighter({}, 100);
    const Monster& leader =
        SpawnFighter({{"LeaderBehavior", "LeadWhenEnemyIsSeen"}, {"LeaderDistance", 20}, {"MaxFollowers", 1}});
    // The prey comes last, so that the whole pack is in place when the leader sees an enemy and
    // calls. With room for one follower, the nearer at 3 is taken before the one at 4, and the one
    // at 100 is beyond LeaderDistance.
    SpawnPrey(-12);
    ASSERT_LT(WaitForState(leader, "Pursue"), kNever);
    EXPECT_EQ(near.GetLeader(), leader.GetObjectId());
    EXPECT_EQ(alsoNear.GetLeader(), 0u) << "one is enough";
    EXPECT_EQ(far.GetLeader(), 0u);
}

TEST_F(MonsterStatesTest, APassingPackLeavesAnAmbushAsItIs) {
    const Monster& ambusher = SpawnFighter({}, -2, {}, "ControllerMonsterHidden");
    const Monster& leader = SpawnGuard({60}, {{"LeaderBehavior", "LeadOnPatrol"}, {"ViewDistance", 5}});
    // The leader sets out 2 metres from the ambusher, so it has had its chance to call it. The
    // prey comes when the leader is more than 44 metres from it, far beyond its view of 5.
    ASSERT_LT(WaitFor([&] { return GetPlace(leader) > 40; }), kNever);
    SpawnPrey(-4);
    ASSERT_LT(WaitForState(ambusher, "Attack"), kNever);
    m_world.Frames(100);
    // The leader went towards 60, so an ambusher that had joined it would be drawn to places above
    // 0.
    EXPECT_LT(GetPlace(ambusher), 0) << "it hasn't gone to the leader of the pack";
}

TEST_F(MonsterStatesTest, AFriendlyLeaderPassesOverPlayersAndTheirPets) {
    const Player& master = SpawnMainPlayer(2);
    // SpawnHunter puts these monsters on the hunters' side, with a mind that is quick to anger, so
    // that the ordinary fighter at -12 is their enemy.
    const auto spawnFriend = [&](float x, const Entries& mind = {}) -> Monster& {
        return SpawnHunter<Monster>(
            x, Join(kFighter, {{"controller", AddRecord("ControllerMonster", Join(kQuickToAnger, mind))}}));
    };
    // The pet stands nearer to the leader than the follower, 3 against 4. With one place to fill,
    // distance alone would choose the pet; that the other is called shows that a player's pet is
    // passed over.
    Monster& pet = spawnFriend(3);
    pet.JoinMe(master.GetObjectId(), kForGood, false, false);
    const Monster& follower = spawnFriend(4);
    const Monster& leader =
        spawnFriend(0, {{"LeaderBehavior", "LeadWhenEnemyIsSeen"}, {"LeaderDistance", 20}, {"MaxFollowers", 1}});
    SpawnFighter({}, -12);
    ASSERT_LT(WaitForState(leader, "Pursue"), kNever);
    EXPECT_EQ(pet.GetLeader(), master.GetObjectId());
    EXPECT_EQ(follower.GetLeader(), leader.GetObjectId());
}

TEST_F(MonsterStatesTest, ItGoesRoundItsPatrolPoints) {
    const Monster& guard = SpawnGuard({-8, 8});
    for (int round = 0; round < 2; ++round) {
        // The waits follow the order of the route, so they also fail if the guard skips a point or
        // turns round early. Two rounds show that it starts again after the last point.
        EXPECT_LT(WaitFor([&] { return GetPlace(guard) < -7.5f; }), kNever);
        EXPECT_LT(WaitFor([&] { return GetPlace(guard) > 7.5f; }), kNever);
    }
    EXPECT_EQ(GetState(guard), "Patrol");
}

TEST_F(MonsterStatesTest, AGuardAtItsOnlyPointStandsStill) {
    // Counts how often the patrol begins and leaves everything else to the real state, whose
    // constructors it inherits so that it can be made for a controller in the same way.
    struct Round final : ControllerMonsterStatePatrol {
        using ControllerMonsterStatePatrol::ControllerMonsterStatePatrol;
        void OnBegin() override {
            ++numBegun;
            ControllerMonsterStatePatrol::OnBegin();
        }
        int numBegun = 0;
    };
    Monster& guard = SpawnGuard({8});
    // Idle means that the guard has arrived. The state is exchanged here, while it isn't the
    // current one.
    ASSERT_LT(WaitForState(guard, "Idle"), kNever);
    // The pointer goes to the controller under the name of the usual state, and the test keeps a
    // copy just to read the counter. It must not delete it.
    auto* round = new Round(&GetController(guard));
    GetController(guard).AddState("Patrol", round);
    m_world.Frames(250);
    EXPECT_LT(round->numBegun, 10) << "each is an action that all machines hear of";
}

TEST_F(MonsterStatesTest, ItsLevelIsLeftDuringItsRound) {
    const Monster& guard = SpawnGuard({90});
    EXPECT_LT(WaitFor([&] { return GetPlace(guard) > 20; }), kNever);
    ReloadLevel();
    m_world.Frames(100);
    // The guard is looked up again, since the reference from before belongs to the level that was
    // left. It was beyond 20 then and is still bound for 90, so a place below 19 would mean that
    // it had started over.
    EXPECT_GT(GetPlace(*FindAll<Monster>().at(0)), 19) << "it doesn't go back to where it began";
}

TEST_F(MonsterStatesTest, AnEmoteDelaysItsRoundAndItsRest) {
    const Monster& guard = SpawnGuard({-8, 40}, kEmotesOften, kEmotes);
    EXPECT_LT(WaitFor([&] { return GetPlace(guard) < -7.5f; }), kNever);
    // From -8 to 40 it has 48 metres to go, with an emote in each one and a half seconds, so the
    // wait gets twice the usual limit.
    EXPECT_LT(WaitFor([&] { return GetPlace(guard) > 39; }, 2 * kNever), 2 * kNever);

    const Monster& idler = SpawnFighter(
        Join(kEmotesOften,
             {{"RoamBehavior", "Roam"}, {"RoamDistance", 9}, {"MinTimeBeforeRoam", 4000}, {"MaxTimeBeforeRoam", 4000}}),
        100, kEmotes);
    // It emotes every 1500 ms but roams after 4000 ms of rest. If an emote set the rest back to
    // its beginning, the 4000 would never be reached.
    EXPECT_LT(WaitForState(idler, "Roam"), 12000);
}

TEST_F(MonsterStatesTest, ItStrollsAsFarAsItsRecordSaysAlsoBeyondItsLeash) {
    // The roaming distance of 10 is larger than the leash of 4 on purpose: the leash is for
    // pursuits and mustn't call a strolling monster back.
    const Monster& idler = SpawnFighter({{"RoamBehavior", "Roam"},
                                         {"RoamDistance", 10},
                                         {"MaxPursuitDistance", 4},
                                         {"MinTimeBeforeRoam", 100},
                                         {"MaxTimeBeforeRoam", 100}});
    float farthest = 0;
    for (int i = 0; i < 3000; ++i, m_world.Frame()) {
        // The distance is measured in all directions from its spawn point, not with GetPlace,
        // since a stroll needn't follow the line.
        farthest = std::max(farthest, World::GetDistance(idler.GetCoords(), idler.GetSpawnPoint()));
        ASSERT_NE(GetState(idler), "Return") << farthest;
    }
    EXPECT_GT(farthest, 8);
}

TEST_F(MonsterStatesTest, ItFightsWhereItsWayHasTakenIt) {
    // Each of the ways below takes the wolf beyond 60, twice the length of this leash. If the
    // leash were still tied to where it was spawned, the prey at 70 would be left alone.
    const Entries leashed{{"MaxPursuitDistance", 30}};
    const struct {
        const char* state;
        // The lambdas name Monster& as their result, because a deduced type would drop the
        // reference and ask for a copy.
        std::function<Monster&()> send;
    } cases[] = {
        {"Patrol", [&]() -> Monster& { return SpawnGuard({90}, leashed); }},
        {"QuestMove",
         [&]() -> Monster& {
             Monster& wolf = SpawnFighter(leashed);
             // The place 602 is 90 from the middle, as far as the patrol goes. Interrupts must be
             // allowed, or it would pass the prey without a fight.
             GetController(wolf).QuestCommandMove("", 0, m_world.At(602, 512), /*allowInterrupts=*/true);
             return wolf;
         }},
        {"QuestWalk",
         [&]() -> Monster& {
             Monster& wolf = SpawnFighter(leashed);
             GetController(wolf).QuestCommandWalk(0, m_world.At(602, 512), /*allowInterrupts=*/true);
             return wolf;
         }},
        {"AttackMarch",
         [&]() -> Monster& {
             Monster& warrior = SpawnFighter(leashed, 0, {}, "ControllerTerracotta");
             WorldCoords place = warrior.GetCoords();
             // A march isn't given a destination but goes where the warrior faces, so it is turned
             // by a quarter about the vertical to march along the line.
             place.Rotate({0, 1, 0}, std::numbers::pi_v<float> / 2);
             warrior.SetCoords(place);
             static_cast<ControllerTerracotta&>(GetController(warrior)).Wake();
             return warrior;
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.state);
        Monster& wolf = c.send();
        ASSERT_EQ(GetState(wolf), c.state);
        ASSERT_LT(WaitFor([&] { return GetPlace(wolf) > 60; }, 3 * kNever), 3 * kNever);
        Monster& prey = SpawnPrey(70);
        float farthest = 0;
        // The condition is asked while time passes, so it also keeps the farthest place. Each
        // destination but the march's is at 90, and staying below 75 shows that the wolf stopped
        // for the prey at 70.
        const auto isBitten = [&] {
            farthest = std::max(farthest, GetPlace(wolf));
            return prey.GetCurrentLife() < prey.GetLifeLimit();
        };
        EXPECT_LT(WaitFor(isBitten), kNever);
        EXPECT_LT(farthest, 75);
        ObjectManager::DestroyObject(&wolf);
        ObjectManager::DestroyObject(&prey);
        m_world.Frames(2);
    }
}

// Each comes back to its senses when that is over.
TEST_F(MonsterStatesTest, ItSuffersWhatIsDoneToIt) {
    const struct {
        const char* state;
        void (ControllerMonster::*begin)();
        void (ControllerMonster::*end)();
    } cases[] = {
        {"Stunned", &ControllerMonster::BeginStun, &ControllerMonster::EndStun},
        {"Sleeping", &ControllerMonster::BeginSleep, &ControllerMonster::EndSleep},
        {"TakeHit", &ControllerMonster::BeginTakeHit, &ControllerMonster::EndTakeHit},
        {"Trapped", &ControllerMonster::BeginTrap, &ControllerMonster::EndTrap},
        {"Immobile", &ControllerMonster::BeginImmobilize, &ControllerMonster::EndImmobilize},
    };
    // One wolf goes through all five cases, so whatever a state leaves behind would show in the
    // next.
    Monster& wolf = SpawnFighter();
    ControllerMonster& mind = GetController(wolf);
    for (const auto& c : cases) {
        (mind.*c.begin)();
        // The 20 frames show that the state lasts until it is ended. Idle must then follow at
        // once, while the immobility is given one more frame to go.
        m_world.Frames(20);
        EXPECT_EQ(GetState(wolf), c.state);
        (mind.*c.end)();
        EXPECT_EQ(GetState(wolf), "Idle") << c.state;
        m_world.Frame();
        EXPECT_FALSE(wolf.IsImmobilized()) << c.state;
    }
}

TEST_F(MonsterStatesTest, WhoeverLiesOnTheGroundCantBeStunned) {
    Monster& wolf = SpawnFighter();
    ControllerMonster& mind = GetController(wolf);
    mind.BeginKnockdown();
    m_world.Frames(5);
    // Neither the stun here nor the sleep below may replace what it is doing: first it lies, then
    // it gets up, and only after that is it Idle.
    mind.BeginStun();
    EXPECT_EQ(GetState(wolf), "KnockedDown");
    mind.EndKnockdown();
    mind.BeginSleep();
    EXPECT_EQ(GetState(wolf), "GettingUp");
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
}

TEST_F(MonsterStatesTest, ATrappedOneStillBites) {
    Monster& wolf = SpawnFighter();
    const Character& archer = SpawnPrey(12);
    GetController(wolf).BeginTrap();
    // The archer at 12 is hated most but can't be reached from a trap. The wolf has to bite the
    // one at 1.2 instead, without leaving its place.
    GetController(wolf).TauntMe(100, archer.GetObjectId());
    const Character& prey = SpawnPrey(1.2f);
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < prey.GetLifeLimit(); }), kNever);
    EXPECT_THAT(GetState(wolf), AnyOf("Trapped", "TrappedAttack"));
    EXPECT_NEAR(GetPlace(wolf), 0, 0.01f);
}

TEST_F(MonsterStatesTest, ConfusionPasses) {
    Monster& wolf = SpawnFighter();
    wolf.CombatExertInfluenceConfusion(5000);
    // The shorter confusion comes second, so 5000 ms or more show that it neither replaces the
    // longer one nor cuts it short.
    wolf.CombatExertInfluenceConfusion(1000);
    EXPECT_EQ(GetState(wolf), "Confused");
    const int ms = WaitForState(wolf, "Idle");
    EXPECT_GE(ms, 5000) << "the longer one counts";
    EXPECT_LT(ms, kNever);
}

TEST_F(MonsterStatesTest, FearLastsLessFromAfar) {
    const struct {
        float distance;
        int ms;
    } cases[] = {{1, 3840}, {12.5f, 2080}, {24.9f, 160}, {25.5f, 4000}};
    for (const auto& c : cases) {
        const Character& terror = SpawnPrey(c.distance, {{"causesAnger", false}});
        Monster& wolf = SpawnFighter();
        // The state finds the distance through the enemy in its data. That enemy causes no anger,
        // so nothing else moves the wolf to act.
        GetController(wolf).SetState("Paralyze", ControllerAIStateData::ForEnemy(terror.GetObjectId()));
        EXPECT_NEAR(WaitFor([&] { return GetState(wolf) != "Paralyze"; }), c.ms, TestWorld::kFrameMs) << c.distance;
        EXPECT_EQ(GetState(wolf), "Panic");
        ObjectManager::DestroyObject(wolf.GetObjectId());
        m_world.Frame();
    }
}

TEST_F(MonsterStatesTest, AQuestSendsItWhateverHappens) {
    // The reference stays connected to the captured events, so the list fills while the test runs:
    // empty on the way, then with the tag of the order.
    std::vector<GameEvent_QuestMoveCompleted>& moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    const Character& hunter = SpawnPrey(12);
    Monster& wolf = SpawnFighter();
    ControllerMonster& mind = GetController(wolf);
    // The last argument forbids interrupts, so neither the attack nor the confusion below may end
    // the walk.
    mind.QuestCommandMove("to the well", 0, m_world.At(500, 500), false);
    m_world.Frames(20);
    wolf.UnderAttack(hunter.GetObjectId());
    mind.Confuse(1000);
    EXPECT_EQ(GetState(wolf), "QuestMove");
    EXPECT_THAT(moves, SizeIs(0));
    EXPECT_LT(WaitFor([&] { return !moves.empty(); }), kNever);
    EXPECT_EQ(moves.front().idTag, "to the well");
    EXPECT_NEAR(wolf.GetSpawnPoint().GetRegionPosition().z, 500, 0.5f) << "there it is at home now";

    // The hunter still stands at 12 and this order allows interrupts, so the wolf drops it to
    // fight.
    mind.QuestCommandMove("home", 0, m_world.At(512, 512), true);
    EXPECT_LT(WaitForState(wolf, "Pursue"), kNever) << "this order may be broken";
}

TEST_F(MonsterStatesTest, AQuestMakesItUseASkillAndTakesItsSkillsAway) {
    // Without anger at sight it leaves the prey alone, and a bite can come from the quest's order
    // and from nothing else.
    Monster &prey = SpawnPrey(2), &wolf = SpawnFighter({{"SightAngerRate", 0}, {"InnerSightAngerRate", 0}});
    // The ids are kept because the level is reloaded below. Afterwards the objects are asked for
    // by id again instead of through these references.
    const unsigned wolfId = wolf.GetObjectId(), preyId = prey.GetObjectId();
    m_world.Frames(100);
    const float life = prey.GetCurrentLife();
    gGameEngine->QuestCommandUseSkill(wolfId, "bite", preyId, preyId, false);
    EXPECT_EQ(GetState(wolf), "QuestUseSkill");
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < life; }), kNever);

    gGameEngine->QuestCommandEnableMonsterSkills(wolfId, false);
    // A bite that is already under way may still land in these frames, before the life is read for
    // comparison.
    m_world.Frames(100);
    // The second pass shows that the ban is kept with the level. The wolf is given a reason to
    // fight in both passes, so the unchanged life isn't due to mere peace.
    for (const bool isRevisited : {false, true}) {
        if (isRevisited) ReloadLevel();
        m_world.Frames(2);
        const float rest = ObjectManager::GetObject<Character>(preyId)->GetCurrentLife();
        ObjectManager::GetObject<Monster>(wolfId)->UnderAttack(preyId);
        m_world.Frames(300);
        EXPECT_EQ(ObjectManager::GetObject<Character>(preyId)->GetCurrentLife(), rest) << isRevisited;
    }
}

TEST_F(MonsterStatesTest, ItsTreasureLiesWhereItDies) {
    Monster& wolf = SpawnFighter({}, 0, {{"treasureProxyName", AddRecord("Proxy", {})}});
    // The name is copied, since the wolf is gone when the second one is spawned from its record.
    const std::string record = wolf.GetObjectName();
    EXPECT_THAT(FindAll<Proxy>(), SizeIs(0));
    Hurt(wolf, 1000);
    EXPECT_LT(WaitFor([&] { return !FindAll<Proxy>().empty(); }), kNever);
    ObjectManager::DestroyObject(wolf.GetObjectId());
    m_world.Frames(2);
    EXPECT_THAT(FindAll<Proxy>(), SizeIs(1)) << "it outlasts the corpse";

    auto& corpse = m_world.Spawn<Monster>(record);
    // It is set to Dead directly, as a corpse that was already there when the level was entered.
    // It mustn't leave a second treasure, so the number of proxies stays 1.
    corpse.SetLifeState(LifeState::Dead);
    m_world.Frames(5);
    EXPECT_EQ(GetState(corpse), "Dead");
    EXPECT_THAT(FindAll<Proxy>(), SizeIs(1)) << "it was taken before the level was left";
}

}  // namespace GAME
