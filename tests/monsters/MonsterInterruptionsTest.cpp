// What a monster does when timers, crowd control, orders and changes of its controller get in each other's way.
#include "engine/effects/LineEffect2.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/GameEvents.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

// Throws stuns, traps, orders, teleports, lost leaders and changes of controller at a monster that
// is busy with something else, and checks that it neither gets stuck nor forgets what it was
// doing. A test spawns its fighters around the middle of the world, forces a situation through the
// controller or through combat effects, and lets frames pass until a state, a place or an event
// shows the outcome. A wait that comes back below kNever means that the thing did happen. Finished
// orders arrive as captured quest events, which fill up while frames run. Where one monster serves
// several cases, it has to settle before the next case begins.
class MonsterInterruptionsTest : public FightingFixture {
protected:
    // It wants to emote five times a second.
    Monster& SpawnRestless(const Entries& record = {}, const Entries& controller = {}) {
        // The shortest and the longest pause are both 200 ms, so the draw between them has no
        // spread and the next emote falls due at a known time.
        Monster& wolf = SpawnFighter(
            Join({{"randomEmoteMinTime", 200}, {"randomEmoteMaxTime", 200}}, controller), 0,
            Join({{"unarmedEmoteAnimation1", "blink.anm"}, {"unarmedSpecialAnimation1", "clip.anm"}}, record));
        // One whole emote is sat through first. The caller gets a wolf that stands in Idle and has
        // proved that its emote timer works.
        EXPECT_LT(WaitForState(wolf, "Emote"), kNever);
        EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
        return wolf;
    }
    // Runs before the test body, so the animation that SpawnRestless names is recorded by the time
    // a wolf asks for it.
    void SetUp() override { m_world.Record("blink.anm", {{"length", 2}}); }

    // Lists the moves first and the animations after them, whatever order they were reported in.
    // An expected sequence that mixes both therefore has to name its moves first.
    std::vector<std::string> GetReports() const {
        std::vector<std::string> tags;
        for (const auto& event : m_moves) tags.push_back(event.idTag);
        for (const auto& event : m_animations) tags.push_back(event.idTag);
        return tags;
    }

    // GetPlace counts along x from the middle at 512, so arriving at m_far reads as 540 - 512 = 28
    // and arriving at m_near as 510 - 512 = -2. m_world comes from the base class and is thus
    // built before these members.
    const WorldVec3 m_far = m_world.At(540, 512), m_near = m_world.At(510, 512);
    // These are references to the lists that the world fills, so events that arrive later show up
    // here without another call. Capturing starts with the fixture, before a test gives its first
    // order.
    const std::vector<GameEvent_QuestMoveCompleted>& m_moves = m_world.Capture<GameEvent_QuestMoveCompleted>();
    const std::vector<GameEvent_QuestAnimationCompleted>& m_animations =
        m_world.Capture<GameEvent_QuestAnimationCompleted>();
};

// With an emote due every 200 ms, the timer runs out about ten times during a hold of 2000 ms. An
// emote that got through would end the state too early and miss the 2000 ± 200 that is checked.
TEST_F(MonsterInterruptionsTest, NoEmoteBreaksIntoCrowdControl) {
    using enum CombatAttributeType;
    const std::pair<CombatAttributeType, const char*> cases[] = {{Stun, "Stunned"},          {Sleep, "Sleeping"},
                                                                 {Trap, "Trapped"},          {Immobilize, "Immobile"},
                                                                 {Knockdown, "KnockedDown"}, {TakeHit, "TakeHit"}};
    Monster& wolf = SpawnRestless();
    for (const auto& [type, state] : cases) {
        Afflict(wolf, type, 2);
        ASSERT_LT(WaitForState(wolf, state), kNever) << state;
        EXPECT_NEAR(WaitFor([&] { return GetState(wolf) != state; }), 2000, 200) << state;
        // Going back to Idle also prepares the next round, since the same wolf takes the six
        // effects one after the other.
        EXPECT_LT(WaitForState(wolf, "Idle"), 2000) << state;
    }
}

// Two things are checked: prey that turns up during an emote is attacked within two seconds, and
// the emote timer of 500 ms doesn't cut into a flight.
TEST_F(MonsterInterruptionsTest, NobodyEmotesForEverOrOnTheRun) {
    Monster& wolf =
        SpawnFighter({{"randomEmoteMinTime", 500}, {"randomEmoteMaxTime", 500}, {"FleeBehavior", "FleeOnDamage"}}, 0,
                     {{"unarmedEmoteAnimation1", "clip.anm"}});
    EXPECT_LT(WaitForState(wolf, "Emote"), kNever);
    m_world.Frames(30);
    Monster& prey = SpawnPrey(2);
    EXPECT_LT(WaitForState(wolf, "Attack"), 2000);
    // No frame runs between this call and the check, so the flight has to begin within the call
    // itself.
    GetController(wolf).UnderAttack(prey.GetObjectId());
    EXPECT_EQ(GetState(wolf), "Flee");
    // The result of the wait needs no check of its own: a wolf that still fled, or that went from
    // fleeing to an emote, would fail the comparison with Idle.
    WaitFor([&] { return GetState(wolf) != "Flee"; });
    EXPECT_EQ(GetState(wolf), "Idle");
}

// The three calls follow each other without a frame, so the end of the stun arrives while the
// emote is still unfinished. BeginStun is given no duration here, and if its end got lost the wolf
// would fall back into the stun and not reach Idle.
TEST_F(MonsterInterruptionsTest, CrowdControlEndsAlsoBehindATemporaryState) {
    Monster& wolf = SpawnRestless();
    GetController(wolf).BeginStun();
    GetController(wolf).AddTemporaryState("Emote");
    GetController(wolf).EndStun();
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
}

TEST_F(MonsterInterruptionsTest, AHealThatFallsDueWaitsForTheEndOfAStun) {
    Monster& friendly = SpawnFighter({}, 3);
    Monster& healer = SpawnFighter({{"healAllyHealthPercentage", 50}});
    Hurt(friendly, 60);
    ControllerMonster& controller = GetController(healer);
    controller.SetHealSkill(GetSkill(healer, "bite"), 500);
    // Marks the heal as just used, so that it falls due after 500 ms, in the middle of the stun of
    // two seconds. The heal must then come at about 2000 ms, neither at 500 nor not at all.
    controller.SkillUsed(GetSkill(healer, "bite"));
    Afflict(healer, CombatAttributeType::Stun, 2);
    EXPECT_NEAR(WaitForState(healer, "UseSkillOnAlly"), 2000, 200);
    EXPECT_EQ(controller.GetCurrentAlly(), friendly.GetObjectId());

    // Now the skill takes longer than the heal timer: the heal is due again after 500 ms, but the
    // skill needs 3000. The healer has to keep the heal in mind until then. The cooldown already
    // runs while it returns to Idle, so less than 3000 ms may be left from there.
    ObjectManager::GetObject<Skill>(GetSkill(healer, "bite"))->ReplaceCooldownTime(3000, 3000);
    ASSERT_LT(WaitForState(healer, "Idle"), kNever);
    EXPECT_LT(WaitForState(healer, "UseSkillOnAlly"), 3000) << "or until the skill is ready";
}

// The heal is queued behind an emote and carries the id of its patient. The patient dies before
// the emote is over, so the healer comes to its task with nobody to heal and must still find its
// way to Idle.
TEST_F(MonsterInterruptionsTest, WhoWasToBeHealedMayDieBefore) {
    Monster& patient = SpawnFighter({}, 3);
    const Monster& healer = SpawnFighter({}, 0, {{"unarmedAttackIdleAnimation1", ""}});
    GetController(healer).AddTemporaryState("Emote");
    GetController(healer).AddTemporaryState(
        "UseSkillOnAlly", ControllerAIStateData::ForAlly(patient.GetObjectId(), GetSkill(healer, "bite")));
    Hurt(patient, 1000);
    EXPECT_LT(WaitForState(healer, "Idle"), kNever);
}

// Low life alone doesn't start a flight, as there must be somebody to flee from. The wish to flee
// has to outlast the stun or emote and the time without an enemy, and is used up by one flight.
TEST_F(MonsterInterruptionsTest, WhoseLifeFallsLowWhenItCantHelpItselfFleesAsSoonAsItCan) {
    for (const char* state : {"Stunned", "Emote", "Idle"}) {
        SCOPED_TRACE(state);
        Monster& wolf =
            SpawnFighter({{"FleeBehavior", "FleeOnLowHealth"}}, 0, {{"unarmedEmoteAnimation1", "clip.anm"}});
        // The stun lasts 1000 ms. Five frames before and five after the wound take 200 of them, so
        // the hunter appears with about 800 ms of stun left, well within the 2000 allowed for the
        // flight to begin.
        if (std::string_view(state) == "Stunned") Afflict(wolf, CombatAttributeType::Stun, 1);
        if (std::string_view(state) == "Emote") GetController(wolf).AddTemporaryState("Emote");
        m_world.Frames(5);
        EXPECT_EQ(GetState(wolf), state);
        Hurt(wolf, 80);
        m_world.Frames(5);
        EXPECT_EQ(GetState(wolf), state) << "there is nobody to flee from yet";
        const Monster& hunter = SpawnPrey(2);
        EXPECT_LT(WaitForState(wolf, "Flee"), 2000);
        EXPECT_LT(WaitForState(wolf, "Attack"), kNever);
        m_world.Frames(200);
        EXPECT_EQ(GetState(wolf), "Attack") << "it flees once";
        // Both go before the next round, because a hunter left over would give the next wolf an
        // enemy at a point where it must have none.
        for (const unsigned id : {wolf.GetObjectId(), hunter.GetObjectId()}) ObjectManager::DestroyObject(id);
        m_world.Frames(2);
    }
}

// The emote interrupts the walk, which may neither be reported as finished then nor be forgotten.
// The 100 frames after the arrival give a second report time to show up, if there were one.
TEST_F(MonsterInterruptionsTest, ALongMoveIsReportedOnceAtItsEnd) {
    Monster& wolf = SpawnRestless();
    GetController(wolf).QuestCommandMove("far", 0, m_far, false);
    m_world.Frames(20);
    EXPECT_EQ(GetState(wolf), "QuestMove");
    GetController(wolf).AddTemporaryState("Emote");
    ASSERT_LT(WaitFor([&] { return !m_moves.empty(); }), kNever);
    EXPECT_NEAR(GetPlace(wolf), 28, 0.5f);
    m_world.Frames(100);
    EXPECT_THAT(GetReports(), ElementsAre("far"));
}

// An order that is pushed aside counts as completed and must report under its own tag, not under
// that of its successor. So "second" brings out the report of "first", and "last" that of the
// order still waiting behind the emote. The looping animation has no end of its own and is
// reported because "bow" replaces it.
TEST_F(MonsterInterruptionsTest, AReplacedOrderReportsItsOwnTag) {
    ControllerMonster& controller = GetController(SpawnRestless());
    controller.QuestCommandMove("first", 0, m_far, false);
    controller.QuestCommandMove("second", 0, m_far, false);
    controller.AddTemporaryState("Emote");
    controller.QuestCommandMove("behind the emote", 0, m_far, false);
    controller.QuestCommandMove("last", 0, m_near, false);
    m_world.Frames(200);
    controller.QuestCommandPlayAnimation("loop", AnimationSet_Type::Special, /*looping=*/true, false);
    controller.QuestCommandPlayAnimation("bow", AnimationSet_Type::Special, /*looping=*/false, false);
    m_world.Frames(100);
    EXPECT_THAT(GetReports(), ElementsAre("first", "second", "behind the emote", "last", "loop", "bow"));
}

TEST_F(MonsterInterruptionsTest, AnOrderWaitsUntilTheBodyIsFree) {
    using enum CombatAttributeType;
    Monster& wolf = SpawnFighter();
    float x = 0;
    // The goals are 3, 6 and 9 from the middle, so a wolf that missed an order would stand 3
    // short. The order comes 10 frames into a hold of one second, and the 200 frames after it,
    // four seconds, cover the rest of the hold and the walk.
    for (const CombatAttributeType type : {Trap, Immobilize, Knockdown}) {
        Afflict(wolf, type, 1);
        m_world.Frames(10);
        x += 3;
        GetController(wolf).QuestCommandMove("on", 0, m_world.At(TestWorld::kMiddle.x + x, 512), false);
        m_world.Frames(200);
        EXPECT_NEAR(GetPlace(wolf), x, 0.5f);
    }
    EXPECT_THAT(GetReports(), ElementsAre("on", "on", "on"));
}

// The prey causes no anger, so it is the order that makes the wolf bite. The completed event must
// come after the cooldown of 2000 ms, with less than another second for the bite itself, and the
// long wait may leave just one line in the log.
TEST_F(MonsterInterruptionsTest, AnOrderedSkillWaitsUntilItIsReady) {
    const Character& prey = SpawnPrey(1.5f, {{"causesAnger", false}});
    Monster& wolf = SpawnFighter();
    ObjectManager::GetObject<Skill>(GetSkill(wolf, "bite"))->ReplaceCooldownTime(2000, 2000);
    GetController(wolf).QuestCommandUseSkill(GetSkill(wolf, "bite"), prey.GetObjectId(), 0, false);
    EXPECT_THAT(WaitFor([&] { return !m_animations.empty(); }), testing::AllOf(testing::Gt(2000), testing::Lt(3000)));
    EXPECT_LT(prey.GetCurrentLife(), prey.GetLifeLimit());
    EXPECT_EQ(m_world.CountLogged("Skill is not ready"), 1);
}

// A looping animation is still running when the level is left and has to survive two reloads in a
// row. A walk that was broken off and a paralysis don't survive, and the monster comes back in
// Idle.
TEST_F(MonsterInterruptionsTest, ALevelKeepsOnlyAnOrderedAnimationThatStillPlays) {
    const auto reload = [&]() -> Monster& {
        ReloadLevel();
        ReloadLevel();  // nobody has come near it in between
        m_world.Frames(5);
        // The monster is looked up again after the reload, and the test goes on with this
        // reference instead of the earlier one. The call to at(0) throws if no monster came back.
        return *FindAll<Monster>().at(0);
    };
    GetController(SpawnRestless())
        .QuestCommandPlayAnimation("pray", AnimationSet_Type::Special, /*looping=*/true, false);
    m_world.Frames(50);
    Monster& praying = reload();
    EXPECT_EQ(GetState(praying), "QuestPlayAnimation");
    EXPECT_EQ(GetController(praying).GetQuestAnimation(), AnimationSet_Type::Special);

    // The walk takes the place of the prayer. Idle after the next reload shows that neither the
    // walk nor the replaced animation was kept.
    GetController(praying).QuestCommandMove("off", 0, m_far, false);
    m_world.Frames(5);
    Monster& walked = reload();
    EXPECT_EQ(GetState(walked), "Idle");

    GetController(walked).SetState("Paralyze", ControllerAIStateData::ForEnemy(walked.GetObjectId()));
    EXPECT_EQ(GetState(reload()), "Idle");
}

// The hold begins under the default controller and runs out while the aggressive one is in charge:
// it lasts one second, and 100 frames take two. When the default controller is taken up again it
// must be in Idle and not go on with a hold that is long over.
TEST_F(MonsterInterruptionsTest, AControllerThatIsTakenUpAgainStartsAfresh) {
    using enum CombatAttributeType;
    Monster& wolf = SpawnFighter({}, 0, {{"controllerAggressive", AddRecord("ControllerMonster", {})}});
    float x = 0;
    for (const CombatAttributeType type : {Stun, Trap, Knockdown}) {
        Afflict(wolf, type, 1);
        m_world.Frames(10);
        wolf.UseController(Monster::ControllerType::Aggressive);
        m_world.Frames(100);
        x += 3;
        GetController(wolf).QuestCommandWalk(0, m_world.At(TestWorld::kMiddle.x + x, 512), false);
        EXPECT_LT(WaitFor([&] { return GetPlace(wolf) > x - 0.5f; }), kNever) << "nothing holds it any more";
        wolf.UseController(Monster::ControllerType::Default);
        EXPECT_EQ(GetState(wolf), "Idle");
    }
}

TEST_F(MonsterInterruptionsTest, AnotherControllerGoesOnWhereTheLastOneStopped) {
    using enum CombatAttributeType;
    m_world.Record("spawn.anm", {{"length", 60}});
    Monster& wolf = SpawnFighter({}, 0,
                                 {{"controllerAggressive", AddRecord("ControllerMonster", {})},
                                  {"unarmedSpawnAnimation1", "spawn.anm"},
                                  {"initialSkillName", "bite"}});
    ASSERT_LT(WaitForState(wolf, "Idle"), kNever);
    unsigned char mind = 1;
    // The goal is 28 away, and at a run of 5 a second the wolf covers about 2.5 in 25 frames. The
    // report two frames after the exchange therefore comes from the exchange and not from an
    // arrival.
    GetController(wolf).QuestCommandMove("errand", 0, m_far, false);
    m_world.Frames(25);
    wolf.UseController(mind);
    m_world.Frames(2);
    EXPECT_THAT(GetReports(), ElementsAre("errand"));
    EXPECT_EQ(GetState(wolf), "Idle") << "its first skill was used when it appeared";

    for (const CombatAttributeType type : {Stun, Trap, Immobilize, Sleep, Knockdown, Fear, Confusion}) {
        Afflict(wolf, type, 3);
        m_world.Frames(25);
        const std::string state = GetState(wolf);
        // Flips between 1 and 0, so the seven effects are handed over in both directions by turns.
        mind = 1 - mind;
        wolf.UseController(mind);
        const ControllerMonster& next = GetController(wolf);
        // The state is looked up in the new controller, since a controller is compared with its
        // own state object. Of the 3000 ms, 25 frames have used 500, and the 2500 left lie within
        // 2700 ± 400. A hold lost in the exchange would end at once and fall outside.
        EXPECT_NEAR(WaitFor([&] { return next.GetCurrentState() != next.GetState(state); }), 2700, 400) << state;
        EXPECT_LT(WaitForState(wolf, "Idle"), 2000) << state;
    }
    // The fear of three seconds began under one controller and ended under the other. If the first
    // still remembered that later end, it would pass over a new fear of one second, so both are
    // tried.
    for (const unsigned char next : {0, 1}) {
        wolf.UseController(next);
        m_world.Frames(5);
        Afflict(wolf, Fear, 1);
        m_world.Frames(5);
        EXPECT_EQ(GetState(wolf), "Scared") << "the fear that the last exchange cut short was longer";
        ASSERT_LT(WaitForState(wolf, "Idle"), 2000);
    }

    Monster& sent = m_world.Make<Monster>(wolf.GetObjectName());
    // The order goes to a monster that isn't in the world yet, and the controller is exchanged
    // before a frame has run. The new controller has to take over the waiting order.
    GetController(sent).QuestCommandMove("first errand", 0, m_far, false);
    sent.UseController(Monster::ControllerType::Aggressive);
    gEngine->GetWorld()->AddEntity(&sent, m_near, true);
    EXPECT_LT(WaitForState(sent, "QuestMove"), 2000) << "it was sent before its first controller had begun";

    Monster& pet = m_world.Make<Monster>(wolf.GetObjectName());
    pet.EnableSpawnAnimation();
    // The spawn animation is asked for before the exchange and has to survive it: after 50 frames
    // the pet must still be appearing.
    pet.UseController(Monster::ControllerType::Aggressive);
    gEngine->GetWorld()->AddEntity(&pet, m_near, true);
    m_world.Frames(50);
    EXPECT_EQ(GetState(pet), "Startup") << "it appears as always";

    const std::string record = GetController(pet).GetObjectName();
    const unsigned id = pet.GetObjectId();
    ReloadLevel();
    EXPECT_EQ(GetController(*ObjectManager::GetObject<Monster>(id)).GetObjectName(), record);
}

// --- Moves that somebody else stops, or that can't begin ------------------------------------------------------------

TEST_F(MonsterInterruptionsTest, WhoeverWasHeldGoesHomeOnceItIsFree) {
    using enum CombatAttributeType;
    using Blows = std::vector<std::pair<CombatAttributeType, float>>;
    // The blows land five frames apart, so {Trap 1, Stun 2} is free of the trap after 1 s and of
    // the stun after 2.1 s, while {Trap 2, Stun 1} loses the stun first. The wolf has to go home
    // whichever hold ends last.
    const Blows cases[] = {
        {{Trap, 1}},
        {{Immobilize, 1}},
        {{Knockdown, 1}},
        {{Trap, 1}, {Stun, 2}},
        {{Trap, 2}, {Stun, 1}},
        {{Immobilize, 1}, {Knockdown, 2}},
        {{Immobilize, 2}, {Sleep, 1}},
    };
    Monster& wolf = SpawnFighter();
    for (const Blows& blows : cases) {
        SCOPED_TRACE(&blows - cases);
        // Puts it 2 away from home, outside the 0.5 that counts as arrived, so that it really has
        // to walk.
        wolf.TeleportToLocation(WorldCoords(m_near));
        for (const auto& [type, seconds] : blows) {
            Afflict(wolf, type, seconds);
            m_world.Frames(5);
        }
        EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), kNever);
        EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
    }
}

TEST_F(MonsterInterruptionsTest, ASwapOfPlacesDelaysAMoveButDoesntEndIt) {
    const Player& master = SpawnMainPlayer(-3);
    Monster& wolf = SpawnFighter();
    // The new place is off the straight line, so the old path no longer fits. An ASSERT in here
    // leaves just the lambda, and the test itself goes on.
    const auto swap = [&] {
        m_world.Frames(20);
        ASSERT_TRUE(wolf.IsMoving());
        wolf.TeleportToLocation(WorldCoords(m_world.At(520, 515)));
    };
    wolf.TeleportToLocation(WorldCoords(m_far));
    GetController(wolf).SetState("Return");
    swap();
    EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), kNever) << "home";

    GetController(wolf).QuestCommandMove("far", 0, m_far, false);
    swap();
    // Being moved by somebody else must not pass for an arrival. The report may come only at the
    // goal.
    EXPECT_THAT(GetReports(), IsEmpty());
    EXPECT_LT(WaitFor([&] { return !m_moves.empty(); }), kNever);
    EXPECT_NEAR(GetPlace(wolf), 28, 0.5f);

    wolf.JoinMe(master.GetObjectId(), -1, false, false);
    GetController(wolf).RequestMove(master.GetObjectId(), m_near);
    swap();
    EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf) + 2) < 0.5f; }), kNever) << "where its master sent it";
}

TEST_F(MonsterInterruptionsTest, WhoeverSetsOutAtAStandstillGoesOnceItCan) {
    Monster& wolf = SpawnFighter();
    DurationDamageManager& effects = wolf.GetCombatManager().GetDurationDamageMgr();
    // Both states lead to the middle, the one as home and the other through the terrain point, so
    // one check serves both. After 2 + 50 frames, 1040 of the 2000 ms are over and the wolf must
    // still stand at 28. It then has to set out without a new order.
    for (const char* state : {"Return", "QuestWalk"}) {
        effects.AddFixedDamage(CombatAttributeType::RunSpeed, /*percent=*/100, /*seconds=*/2, 0, 0);
        effects.EndAttack();
        wolf.TeleportToLocation(WorldCoords(m_far));
        m_world.Frames(2);
        GetController(wolf).SetMoveTerrainPoint(m_world.At(512, 512));
        GetController(wolf).SetState(state);
        m_world.Frames(50);
        EXPECT_NEAR(GetPlace(wolf), 28, 0.1f) << state;
        EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), kNever) << state;
    }
}

TEST_F(MonsterInterruptionsTest, TheEndOfASlowMakesNobodyFasterThanARun) {
    const Monster& prey = SpawnPrey(10);
    Monster& wolf = SpawnFighter();
    DurationDamageManager& effects = wolf.GetCombatManager().GetDurationDamageMgr();
    effects.AddFixedDamage(CombatAttributeType::RunSpeed, /*percent=*/90, /*seconds=*/1, 0, 0);
    effects.EndAttack();
    // 45 frames take 900 of the 1000 ms, so the wolf starts while slowed and the slow ends about
    // 100 ms later, within the frames that are measured. The top speed must be that of a run, 5:
    // it regains its full speed but doesn't exceed it.
    m_world.Frames(45);
    GetController(wolf).SetState("RepositionForAttack",
                                 ControllerAIStateData::ForEnemy(prey.GetObjectId(), GetSkill(wolf, "bite")));
    float fastest = 0;
    for (int frame = 0; frame < 100; ++frame) {
        m_world.Frame();
        fastest = std::max(fastest, wolf.GetSpeed());
    }
    EXPECT_NEAR(fastest, 5, 0.01f);
}

TEST_F(MonsterInterruptionsTest, WhoeverLosesItsLeaderFarFromHomeGoesBack) {
    for (const char* state : {"DefendLeader", "Wander", "WanderPause", "Move"}) {
        SCOPED_TRACE(state);
        Monster& leader = SpawnFighter({}, 28);
        Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 10}, {"WanderDistance", 10}});
        wolf.JoinMe(leader.GetObjectId(), 10000, false, false);
        // This is 25 from home with a leash of 10. The terrain point at 33 gives the "Move" state
        // a goal still farther off, which the wolf has to give up when it loses its leader.
        wolf.TeleportToLocation(WorldCoords(m_world.At(537, 512)));
        GetController(wolf).SetMoveTerrainPoint(m_world.At(545, 512));
        GetController(wolf).SetState(state, ControllerAIStateData::ForAlly(leader.GetObjectId()));
        m_world.Frames(2);
        wolf.UnJoinLeader(true);
        EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), kNever);
        ObjectManager::DestroyObject(&leader);
        ObjectManager::DestroyObject(&wolf);
        m_world.Frames(2);
    }
}

TEST_F(MonsterInterruptionsTest, WhoeverStraysFromHomeGoesBack) {
    const auto isHome = [](const Monster& wolf) { return std::abs(GetPlace(wolf)) < 0.5f; };
    Monster& coward = SpawnFighter({{"MaxPursuitDistance", 10}});
    coward.TeleportToLocation(WorldCoords(m_far));
    GetController(coward).SetState("Idle");
    EXPECT_LT(WaitFor([&] { return isHome(coward); }), kNever) << "it has fled beyond its leash";
    ObjectManager::DestroyObject(&coward);

    for (const char* mind : {"ControllerMonster", "ControllerMonsterHidden"}) {
        Monster& wolf = SpawnFighter({}, 0, {}, mind);
        wolf.SetPoppedOut(true);
        wolf.TeleportToLocation(WorldCoords(m_far));
        m_world.Frame();
        ReloadLevel();
        Monster& hunter = *FindAll<Monster>().at(0);
        // The reload leaves it where it was. Without this check, a reload that put it back home
        // would pass for a walk.
        EXPECT_FALSE(isHome(hunter));
        EXPECT_LT(WaitFor([&] { return isHome(hunter); }), kNever) << "its level was left while it hunted, " << mind;
        ObjectManager::DestroyObject(&hunter);
        m_world.Frame();
    }
}

// For good, or charmed for ten seconds.
TEST_F(MonsterInterruptionsTest, WhoseLeaderVanishesSaysSoAndGoesBack) {
    for (const int joinMs : {-1, 10000}) {
        for (const char* state : {"FollowLeader", "DefendLeader", "Wander", "WanderPause"}) {
            SCOPED_TRACE(state + (" " + std::to_string(joinMs)));
            Monster& leader = SpawnFighter({}, 28);
            Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 10}, {"WanderDistance", 10}});
            wolf.JoinMe(leader.GetObjectId(), joinMs, false, false);
            wolf.TeleportToLocation(WorldCoords(m_world.At(530, 512)));
            m_world.Frames(2);
            // The id is taken while the leader still exists. The state is entered afterwards with
            // an id that no longer leads to an object.
            const ControllerAIStateData byLeader = ControllerAIStateData::ForAlly(leader.GetObjectId());
            ObjectManager::DestroyObject(&leader);
            m_world.ClearLogs();
            GetController(wolf).SetState(state, byLeader);
            EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), 8000);
            EXPECT_EQ(wolf.GetLeader(), 0u);
            // Exactly one line is expected, so the state must give up its leader at the first
            // failed lookup instead of trying again each frame.
            EXPECT_EQ(m_world.CountLogged("Error - invalid Object ID."), 1);
            ObjectManager::DestroyObject(&wolf);
            m_world.Frames(2);
        }
    }
}

TEST_F(MonsterInterruptionsTest, WhoseLeaderDiesGoesBack) {
    for (const char* state : {"FollowLeader", "DefendLeader", "Wander", "WanderPause", "Idle"}) {
        Monster& leader = SpawnFighter({}, 28);
        Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 10}, {"WanderDistance", 10}});
        wolf.JoinMe(leader.GetObjectId(), kForGood, false, false);
        wolf.TeleportToLocation(WorldCoords(m_world.At(530, 512)));
        m_world.Frames(2);
        GetController(wolf).SetState(state, ControllerAIStateData::ForAlly(leader.GetObjectId()));
        // The leader is killed and not destroyed by the test, so its followers must notice the
        // death itself.
        Hurt(leader, 1000);
        EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), 8000) << state;
        ObjectManager::DestroyObject(&wolf);
        m_world.Frames(2);
    }
}

TEST_F(MonsterInterruptionsTest, WhoeverIsReleasedGoesBackWithoutAFaultInTheLog) {
    Player& master = SpawnMainPlayer(28);
    Monster& wolf = SpawnFighter();
    for (const char* state : {"FollowLeader", "DefendLeader", "Wander", "WanderPause"}) {
        wolf.JoinMe(master.GetObjectId(), kForGood, false, false);
        GetController(wolf).SetState(state, ControllerAIStateData::ForAlly(master.GetObjectId()));
        m_world.Frames(20);
        wolf.UnJoinLeader(true);
        // Once released, the wolf could take the player for an enemy. Without anger it has no
        // reason to fight instead of going home.
        master.SetCausesAnger(false);
        EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(wolf)) < 0.5f; }), 8000) << state;
    }
    for (const TestWorld::LogLine& line : m_world.GetLog()) EXPECT_NE(line.level, kLogInvalid) << line.text;
}

TEST_F(MonsterInterruptionsTest, WhoeverWasLedOutOfReachOfItsHomeSettlesWhereItIs) {
    World& world = *gEngine->GetWorld();
    Region* far = world.AddRegion({.id = 2, .name = "far", .offset = {5000, 0, 0}, .size = {9, 9, 9}});
    // Home is moved to another region, first unloaded and then loaded. In both cases "Return" must
    // give up within SetState, as no frame runs before the check, and make the present region
    // home. The 100 frames would bring out a repeated message.
    for (const bool isHomeLoaded : {false, true}) {
        SCOPED_TRACE(isHomeLoaded);
        if (isHomeLoaded) world.LoadLevel(far);
        Monster& wolf = SpawnFighter();
        wolf.SetSpawnPoint(WorldCoords(WorldVec3(far, {5, 0, 5})));
        GetController(wolf).SetState("Return");
        EXPECT_EQ(GetState(wolf), "Idle");
        EXPECT_EQ(wolf.GetSpawnPoint().GetRegion(), &m_world.GetRegion());
        m_world.Frames(100);
    }
    EXPECT_EQ(m_world.CountLogged("can't return home."), 2) << "once each";
}

TEST_F(MonsterInterruptionsTest, WhoeverFrightenedAMonsterMayVanish) {
    Monster &wolf = SpawnFighter(), &foe = SpawnPrey(2);
    ASSERT_LT(WaitForState(wolf, "Attack"), kNever);
    Afflict(wolf, CombatAttributeType::Fear, 5);
    ASSERT_LT(WaitForState(wolf, "Scared"), kNever);
    ObjectManager::DestroyObject(&foe);
    EXPECT_LT(WaitForState(wolf, "Idle"), kNever);
    EXPECT_TRUE(m_world.HasLogged("is scared of an invalid enemy."));
}

TEST_F(MonsterInterruptionsTest, AConfusionThatWasCutShortDoesntCountLater) {
    Monster& wolf = SpawnFighter();
    wolf.CombatExertInfluenceConfusion(5000);
    m_world.Frames(10);
    Afflict(wolf, CombatAttributeType::Stun, 0.5f);
    m_world.Frames(10);
    EXPECT_EQ(GetState(wolf), "Stunned");
    ASSERT_LT(WaitForState(wolf, "Idle"), kNever);
    // The first confusion would have lasted 5000 ms, but the stun broke it off after about 200. If
    // its old end still counted, the new one of 1000 ms would seem to be covered already and be
    // ignored.
    wolf.CombatExertInfluenceConfusion(1000);
    EXPECT_EQ(GetState(wolf), "Confused");
}

// A shot that needs a line of sight, and never has one.
class BlindShot : public Skill_AttackWeapon {
    GAME_CLASS(BlindShot)
public:
    // The three overloads below all refuse, so the answer is the same whether the skill is asked
    // about a target's id, a point or two points.
    bool GetRequiresLOS() const override { return true; }
    bool IsTargetInLOS(const Character&, unsigned) const override { return false; }
    bool IsTargetInLOS(const Character&, const WorldVec3&) const override { return false; }
    bool IsTargetInLOS(const WorldVec3&, const WorldVec3&) const override { return false; }
};
// Makes the class available by name, which the "Class" entry of the "shot" record relies on.
REGISTER_CLASS(BlindShot, Skill_AttackWeapon)

TEST_F(MonsterInterruptionsTest, ATrappedMonsterWithoutALineOfSightIsFreedLikeAnyOther) {
    m_world.Record("shot", {{"Class", "BlindShot"}, {"skillMaxLevel", 1}});
    Monster& wolf = SpawnFighter({}, 0, {{"skillName1", "shot"}, {"attackSkillName", "shot"}});
    GetController(wolf).BeginTrap();
    SpawnPrey(1.2f);
    ASSERT_LT(WaitForState(wolf, "TrappedAttack"), kNever);
    // The prey is close, but the shot can't be fired. The wolf may change between the two trapped
    // states for 50 frames, and the end of the trap has to free it from either.
    for (int frame = 0; frame < 50; ++frame, m_world.Frame()) {
        ASSERT_THAT(GetState(wolf), testing::AnyOf("Trapped", "TrappedAttack"));
    }
    GetController(wolf).EndTrap();
    EXPECT_FALSE(wolf.IsImmobilized());
}

TEST_F(MonsterInterruptionsTest, WithoutItsSkillsAMonsterIsHarmlessAndSaysNothing) {
    const Character& prey = SpawnPrey(10);
    Monster& wolf = SpawnFighter();
    ASSERT_LT(WaitForState(wolf, "Pursue"), kNever);
    wolf.EnableSkills(false);
    m_world.Frames(500);
    for (const TestWorld::LogLine& line : m_world.GetLog()) EXPECT_NE(line.level, kLogInvalid) << line.text;
    m_world.ClearLogs();
    // Life is read after the 500 frames, so a bite that was under way when the skills were
    // switched off doesn't count. The last wait shows that the skills come back.
    const float life = prey.GetCurrentLife();
    m_world.Frames(100);
    EXPECT_EQ(prey.GetCurrentLife(), life);
    wolf.EnableSkills(true);
    EXPECT_LT(WaitFor([&] { return prey.GetCurrentLife() < life; }), kNever);
}

// --- Beams -----------------------------------------------------------------------------------------------------------

TEST_F(MonsterInterruptionsTest, TheEndOfABeamStopsNobodyWhoDoesSomethingElse) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    m_world.Record("beam", {{"Class", "Skill_AttackSpellBeam"},
                            {"skillMaxLevel", 1},
                            {"beamName", "ray"},
                            {"duration", 1},
                            {"maxRange", 8},
                            {"canUseWhileMoving", true}});
    const Entries caster{{"skillName1", "beam"},
                         {"attackSkillName", "beam"},
                         {"unarmedChannelStartAnimation1", "bite.anm"},
                         {"unarmedChannelAnimation1", "clip.anm"}};
    Monster& mage = SpawnFighter({}, 0, caster);
    // Returns as soon as a beam exists, with its prey and the anger gone, so that the mage has
    // nothing left to fight while the beam runs out. An earlier beam must be over by then, or the
    // wait would end at once.
    const auto emit = [&] {
        Monster& prey = SpawnPrey(1.5f);
        ASSERT_LT(WaitFor([&] { return !FindAll<LineEffect2>().empty(); }), kNever);
        ObjectManager::DestroyObject(&prey);
        GetController(mage).ClearAnger();
    };

    emit();
    Afflict(mage, CombatAttributeType::Knockdown, 2);
    // The knockdown of two seconds outlasts the beam of one, and 150 frames, three seconds, see
    // both end before the walk is ordered.
    m_world.Frames(150);
    GetController(mage).QuestCommandWalk(0, m_near, false);
    EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(mage) + 2) < 0.5f; }), kNever) << "it was knocked down";

    emit();
    // Home moves 28 away, more than five seconds at a run, so the beam of one second ends on the
    // way and must not stop the walk.
    mage.SetSpawnPoint(WorldCoords(m_far));
    GetController(mage).SetState("Return");
    m_world.Frames(5);
    ASSERT_TRUE(mage.IsMoving());
    EXPECT_LT(WaitFor([&] { return std::abs(GetPlace(mage) - 28) < 0.5f; }), kNever) << "it was on its way";
}

}  // namespace GAME
