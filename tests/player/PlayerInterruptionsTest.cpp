// What becomes of a player's run when somebody else stops it, and of a skill that never strikes.
#include <functional>

#include "engine/navigation/NavManager.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/items/Item.h"
#include "game/player/PlayStats.h"
#include "tests/player/HunterFixture.h"

namespace GAME {
namespace {

// Many of these tests have the same shape: an order is given, a few frames pass until it is under
// way, other orders come meanwhile, and then it is seen which of them is carried out. The frame
// loops often step the world in their last clause, so the body's orders are given before the frame
// that handles them.
class PlayerInterruptionsTest : public HunterFixture {};

// The stops all name the hunter's own place, so he is halted without being moved elsewhere. One
// frame later he must be idle and visible, with no warm-up left over, and must take the same order
// again.
TEST_F(PlayerInterruptionsTest, ARunThatSomebodyStopsIsOver) {
    const struct {
        const char* how;
        std::function<void()> stop;
    } cases[] = {
        {"a click on the spot", [&] { Click(m_hunter->GetCoords(), /*standStill=*/true); }},
        {"a swap of places", [&] { m_hunter->TeleportToLocation(m_hunter->GetCoords()); }},
        {"a jump", [&] { m_hunter->SetPathPosition(m_hunter->GetCoords()); }},
    };
    const auto check = [&](const std::string& name, const std::string& skill, const std::function<void()>& stop) {
        // An empty name stands for a plain walk to the wolf. The cast to void is needed because
        // both arms of the conditional must have the same type.
        const auto go = [&] { skill.empty() ? Click(m_wolf->GetCoords()) : (void)Use(skill.c_str(), *m_wolf); };
        // The check before this one ended in the middle of a run, so he is put back to the start
        // first.
        m_hunter->TeleportToLocation(WorldCoords(At(0)));
        Wait(100);
        go();
        Wait(400);
        ASSERT_TRUE(m_hunter->IsMoving()) << name;
        stop();
        m_world.Frame(m_frameMs);
        EXPECT_EQ(GetState(), "Idle") << name;
        EXPECT_TRUE(m_hunter->IsVisible()) << name;
        // The test for an empty name comes first, so that no skill is looked up for a plain walk.
        EXPECT_FALSE(!skill.empty() && GetSkill(skill.c_str()).GetWarmUpWasActive()) << name;
        go();
        Wait(100);
        EXPECT_TRUE(m_hunter->IsMoving()) << name << ", the same order again";
    };
    // The outcome must not depend on the frame rate, so everything is done at about 143, 62 and 15
    // frames a second.
    for (const int frameMs : {7, 16, 66}) {
        m_frameMs = frameMs;
        for (const auto& [how, stop] : cases) {
            for (const char* skill : {"", "blow", "charge", "blink"})
                check(std::string(how) + " during a run for a " + skill, skill, stop);
        }
    }
}

// The spell is still being cast when the second order comes, so there is no run to stop yet, only
// one that waits. The click has to remove that too, or he would set off once the spell ends; 200
// frames are watched for it.
TEST_F(PlayerInterruptionsTest, AClickOnTheSpotAlsoTakesBackARunThatWaitsForASpell) {
    const Monster& near = SpawnWolf(-1);
    for (const char* skill : {"", "blow", "blink"}) {
        SCOPED_TRACE(skill);
        Use("spell", near);
        m_world.Frames(5);
        *skill == 0 ? Click(m_wolf->GetCoords()) : (void)Use(skill, *m_wolf);
        m_world.Frames(5);
        ASSERT_EQ(m_hunter->GetActionState(), ActionState::Attack);
        Click(m_hunter->GetCoords(), /*standStill=*/true);
        for (int frame = 0; frame < 200; ++frame, m_world.Frame()) ASSERT_FALSE(m_hunter->IsMoving()) << frame;
    }
}

TEST_F(PlayerInterruptionsTest, AStrikeThatWaitsForTheRestOfACancelledSwingIsNeitherLostNorOutOfReach) {
    Click(m_wolf->GetCoords());
    Wait(800);
    const float x = GetX();
    // The delay stands for the rest of a cancelled swing. The new foe is 2 behind him, so if he
    // ran on while he waits he would only get farther from it. He must halt where he is and strike
    // when the delay is over.
    m_mind->SetAttackDelay(500);
    Use("blow", SpawnWolf(x - 2));
    Wait(600);  // the clip of his run would have ended
    EXPECT_NEAR(GetX(), x, 0.2f);
    EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack);
}

// The blow is ordered while the prey stands at 5, but by the time he may run it has gone past 15.
// He has to go after the place where it is now and not where it was.
TEST_F(PlayerInterruptionsTest, ARunThatWaitsForASpellStillReachesWhoRunsOnMeanwhile) {
    Monster& prey = SpawnWolf(5);
    Use("spell", SpawnWolf(1));
    m_world.Frames(5);
    Use("blow", prey);
    m_world.Frames(5);
    ASSERT_EQ(m_hunter->GetActionState(), ActionState::Attack);
    float x = 15;
    const auto runUntil = [&](ActionState state) {
        // The prey moves at half his speed, so he gains on it by the other half. The limit of 2000
        // frames makes a chase that fails end in false and not go on forever.
        for (int frame = 0; frame < 2000 && m_hunter->GetActionState() != state; ++frame, m_world.Frame())
            prey.SetCoords(WorldCoords(At(x += 0.5f * m_hunter->GetRunSpeed() * TestWorld::kFrameMs / 1000)));
        return m_hunter->GetActionState() == state;
    };
    // The spell already counts as Attack, so Move has to be seen first; otherwise the second wait
    // would be met by the spell and not by the blow.
    EXPECT_TRUE(runUntil(ActionState::Move));
    EXPECT_TRUE(runUntil(ActionState::Attack));
}

// The spell waits for the blow to end. Sixty frames of walking orders, by button or by stick, must
// not push it aside, since they come from something held and are no new decision.
TEST_F(PlayerInterruptionsTest, ASkillWaitsForTheEndOfASwingAlsoWhileAButtonOrStickIsHeldToWalk) {
    const Monster& near = SpawnWolf(2);
    for (const bool hasStick : {false, true}) {
        Use("blow", near);
        Use("spell", near);
        m_mind->SetCommandRepeated(true);
        for (int frame = 0; frame < 60; ++frame, m_world.Frame())
            hasStick ? (void)m_mind->HandleActionFromJoystick(At(-10), /*standStill=*/false) : Click(At(-10));
        EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack) << hasStick;
        m_mind->SetCommandRepeated(false);
        EXPECT_TRUE(Walks(0));
    }
}

TEST_F(PlayerInterruptionsTest, AStickTakesASkillThatWaitsBackOnceItIsTurnedOrPushedAnew) {
    const Monster& near = SpawnWolf(2);
    // The aim is set from his present place, so that the direction stays the same while he moves.
    const auto steer = [&](float x) {
        for (int frame = 0; frame < 5; ++frame, m_world.Frame())
            m_mind->HandleActionFromJoystick(At(GetX() + x), /*standStill=*/false);
    };
    const struct {
        const char* how;
        int pauseMs;
        float x;
        // Whether a push is new is seen from its direction and from the gap before it. The same
        // direction without a gap leaves the spell waiting; the other direction, or 300 ms without
        // any input, takes it back.
        bool takesBack;
    } cases[] = {{"held on", 0, -3, false}, {"turned", 0, 3, true}, {"pushed anew", 300, -3, true}};
    for (const auto& [how, pauseMs, x, takesBack] : cases) {
        ASSERT_TRUE(Walks(0)) << how;
        Use("blow", near);
        Use("spell", near);
        steer(-3);
        Wait(pauseMs);
        steer(x);
        EXPECT_EQ(WaitsUntilUsing("spell"), !takesBack) << how;
        // Lets whatever is still going on run out, so that the next case starts from rest.
        Wait(3000);
    }
}

TEST_F(PlayerInterruptionsTest, ASkillKeyComesBeforeTheBlowsOfAButtonThatIsHeldOrClickedAgainAndAgain) {
    BindButtons("blow", "charge");
    const Monster& near = SpawnWolf(2);
    // The flag is set after the press, so in the held case the first press is a new click and the
    // nine that follow count as held. In the other case all ten are clicks.
    const auto strike = [&](bool isHeld) {
        for (int frame = 0; frame < 10; ++frame, m_world.Frame()) {
            Press(near, /*primary=*/true);
            m_mind->SetCommandRepeated(isHeld);
        }
        m_mind->SetCommandRepeated(false);
    };
    for (const bool isHeld : {false, true}) {
        Use("spell", near);
        strike(isHeld);
        // The spell is running now, and the blows from before wait for it. The key must go ahead
        // of them, and the blows that come after it must not push it out.
        Use("charge", near);
        strike(isHeld);
        ASSERT_TRUE(IsUsing("spell"));
        Wait(1700);
        EXPECT_TRUE(IsUsing("charge")) << isHeld << ", after the spell";
        Wait(3000);

        // Here it is the spell itself that has to wait, for 500 ms, and the blows given meanwhile
        // must not take its turn.
        m_mind->SetAttackDelay(500);
        Use("spell", near);
        strike(isHeld);
        Wait(500);
        EXPECT_TRUE(IsUsing("spell")) << isHeld << ", after the rest of a cancelled swing";
        Wait(5000);
    }
}

// Three orders deep: one runs, one waits for its end, and the last comes while both are there. The
// last must neither replace the waiting one nor be dropped, whether the waiting one came from a
// key or from the right button.
TEST_F(PlayerInterruptionsTest, AClickOrAWeaponSkillsKeyIsObeyedAfterTheSkillThatWaitsForTheEndOfASwing) {
    constexpr const char* kOrders[][3] = {{"spell", "charge", "blow"}, {"blow", "spell", "charge"}};
    const Monster& near = SpawnWolf(1.5f);
    for (const auto& [running, waiting, last] : kOrders) {
        BindButtons("blow", waiting);
        for (const bool isKey : {true, false}) {
            Use(running, near);
            m_world.Frames(5);
            isKey ? (void)Use(waiting, near) : Press(near, /*primary=*/false);
            m_world.Frames(5);
            // Made into a std::string so that the texts are compared and not the two pointers.
            last == std::string("blow") ? Press(near, /*primary=*/true) : (void)Use(last, near);
            EXPECT_TRUE(WaitsUntilUsing(waiting)) << isKey;
            EXPECT_TRUE(WaitsUntilUsing(last)) << isKey;
            Wait(3000);
        }
    }
}

// Clicks on the foe whom the swing is for are all that one swing.
TEST_F(PlayerInterruptionsTest, AClickOnAnotherFoeDuringASwingIsObeyedAfterIt) {
    BindButtons("blow", "charge");
    const Monster &first = SpawnWolf(1.5f), &second = SpawnWolf(-1.5f);
    for (const Monster* next : {&first, &second}) {
        Press(first, /*primary=*/true);
        m_world.Frames(5);
        Press(*next, /*primary=*/true);
        // The second press does not turn the swing that is under way: it goes on against the first
        // foe, whoever was clicked.
        EXPECT_TRUE(IsStriking(first));
        Wait(1100);
        // After 1100 ms the swing is over. A click on another foe has become a strike of its own,
        // while a second click on the same foe has not.
        EXPECT_EQ(IsStriking(*next), next == &second);
        Wait(3000);
    }
}

TEST_F(PlayerInterruptionsTest, AClickIsObeyedAfterTheOtherButtonsStrike) {
    // Both buttons have the same skill, so only the foe tells the strikes apart. The third click
    // must line up behind the right button's strike and not take its place: second after one
    // second, third after two.
    BindButtons("blow", "blow");
    const Monster &first = SpawnWolf(1.5f), &second = SpawnWolf(-1.5f), &third = SpawnWolf(1);
    Press(first, /*primary=*/true);
    m_world.Frames(5);
    Press(second, /*primary=*/false);
    m_world.Frames(5);
    Press(third, /*primary=*/true);
    Wait(1000);
    EXPECT_TRUE(IsStriking(second));
    Wait(1000);
    EXPECT_TRUE(IsStriking(third));
}

TEST_F(PlayerInterruptionsTest, AHeldButtonFollowsThePointerAlsoWhileItsStrikeWaits) {
    BindButtons("blow", "charge");
    const Monster &first = SpawnWolf(1.5f), &second = SpawnWolf(-1.5f);
    const auto holdOn = [&](const Monster& foe) {
        Press(foe, /*primary=*/true);
        m_mind->SetCommandRepeated(true);
        // Both halves are needed, because the spell is aimed at the first foe as well. What must
        // not happen is a blow at it, since the pointer has left it before the blow's turn.
        EXPECT_FALSE(IsUsing("blow") && IsStriking(first));
    };
    Use("spell", first);
    for (int frame = 0; frame < 20; ++frame, m_world.Frame()) holdOn(first);
    EXPECT_TRUE(WaitsUntilUsing("blow", [&] { holdOn(second); }));
    EXPECT_TRUE(IsStriking(second));
}

// An order during a charge must not break it off, neither on the way nor during its strike. The
// charge is finished first, and then the click leads to a blow, or the walk to its goal at 10.
TEST_F(PlayerInterruptionsTest, WhatIsOrderedDuringAChargeIsDoneAfterIt) {
    BindButtons("blow", "spell");
    const Monster& far = *m_wolf;
    const auto& beside = m_world.Spawn<Monster>("wolf", TestWorld::kMiddle + Vec3{18, 0, 2});
    const std::pair<const char*, std::function<void()>> orders[] = {
        {"a click", [&] { Press(beside, /*primary=*/true); }},
        {"a walk", [&] { Click(At(10)); }},
    };
    for (const int waitMs : {300, 2500}) {  // while he runs, and while he strikes
        for (const auto& [what, give] : orders) {
            ASSERT_TRUE(Walks(0));
            Wait(500);
            Use("charge", far);
            Wait(waitMs);
            // Makes sure that the charge is still under way at both moments, or the order would
            // come after it and show nothing.
            ASSERT_TRUE(GetSkill("charge").GetWarmUpWasActive()) << what << waitMs;
            give();
            EXPECT_TRUE(WaitsUntilUsing("charge"));
            if (what == std::string("a click")) {
                EXPECT_TRUE(WaitsUntilUsing("blow")) << waitMs;
            } else {
                Wait(4000);
                EXPECT_NEAR(GetX(), 10, 0.5f) << waitMs;
            }
        }
    }
}

// Three things are pending here: the spell that runs, the nova that waits and the click after it.
// The stun must clear them all, and not only the one that runs.
TEST_F(PlayerInterruptionsTest, AStunAlsoTakesWhatWaits) {
    BindButtons("blow", "charge");
    const Monster& near = SpawnWolf(1.5f);
    Use("spell", near);
    m_world.Frames(5);
    Use("nova", near);
    m_world.Frames(5);
    Press(near, /*primary=*/true);
    m_mind->StunMe(200);
    Wait(300);
    for (int frame = 0; frame < 100; ++frame, m_world.Frame())
        ASSERT_NE(m_hunter->GetActionState(), ActionState::Attack);
    // An order left behind might come out only when another skill ends. So a new spell is cast to
    // its end, and he must be idle after it.
    Use("spell", near);
    Wait(2500);
    EXPECT_EQ(GetState(), "Idle") << "nothing of it comes back";

    Use("spell", near);
    Press(near, /*primary=*/true);
    m_mind->StunMe(200);
    // The button counts as held from here on, so its presses are no new clicks, and they must
    // still lead to a charge after the stun.
    m_mind->SetCommandRepeated(true);
    EXPECT_TRUE(WaitsUntilUsing("charge", [&] { Press(near, /*primary=*/false); })) << "a held button goes on";
}

TEST_F(PlayerInterruptionsTest, ANewClickCountsMoreThanAButtonThatWasHeldBefore) {
    BindButtons("blow", "charge");
    const Monster &first = SpawnWolf(1.5f), &second = SpawnWolf(-1.5f);
    Use("spell", first);
    m_world.Frames(5);
    // Set before the press, so the right button's order counts as held from its first frame. The
    // left click that follows is new and wins, though the other was there earlier.
    m_mind->SetCommandRepeated(true);
    Press(first, /*primary=*/false);
    m_mind->SetCommandRepeated(false);
    Press(second, /*primary=*/true);
    EXPECT_TRUE(WaitsUntilUsing("blow"));
    EXPECT_TRUE(IsStriking(second));
}

// The key's charge comes between two clicks of the right button. The later click must not put the
// blow back in front of it.
TEST_F(PlayerInterruptionsTest, ASkillKeyIsObeyedAlsoIfTheRightButtonIsClickedAgainAndAgain) {
    BindButtons("blow", "blow");
    const Monster& near = SpawnWolf(1.5f);
    Use("spell", near);
    m_world.Frames(5);
    Press(near, /*primary=*/false);
    m_world.Frames(5);
    Use("charge", near);
    m_world.Frames(5);
    Press(near, /*primary=*/false);
    EXPECT_TRUE(WaitsUntilUsing("charge"));
}

// A new click ends a beam that runs, as other tests here show. This one was given while the beam
// was still waiting, so it has to wait for the beam's natural end: the beam still runs 900 ms
// later, and the blow follows.
TEST_F(PlayerInterruptionsTest, AClickThatIsOlderThanABeamFollowsItAndDoesNotEndIt) {
    BindButtons("blow", "charge");
    const Monster& near = SpawnWolf(1.5f);
    Use("spell", near);
    m_world.Frames(5);
    Use("beam", near);
    m_world.Frames(5);
    Press(near, /*primary=*/true);
    EXPECT_TRUE(WaitsUntilUsing("beam"));
    Wait(900);
    EXPECT_TRUE(GetSkill("beam").IsRunning());
    EXPECT_TRUE(WaitsUntilUsing("blow"));
}

TEST_F(PlayerInterruptionsTest, ASkillThatNeedsNobodyIsCastAlsoIfItsFoeDiesBeforeItsTurn) {
    for (const char* skill : {"nova", "meteor"}) {
        Monster& near = SpawnWolf(1.5f);
        Use("blow", near);
        m_world.Frames(5);
        Use(skill, near);
        m_world.Frames(5);
        // The foe dies while the skill waits for the blow to end. Neither skill needs a living
        // target, so both are cast all the same, and an active action handler shows that something
        // is really being performed.
        Kill(near);
        EXPECT_TRUE(WaitsUntilUsing(skill)) << skill;
        EXPECT_TRUE(m_hunter->GetActionHandler().IsActive()) << skill;
        Wait(3000);
        Use(skill, near);
        EXPECT_TRUE(WaitsUntilUsing(skill)) << skill << " at a body";
        Wait(3000);
    }
}

TEST_F(PlayerInterruptionsTest, NoWeaponStrikesAtTheAirBecauseItsFoeHasVanishedBeforeItsTurn) {
    for (const char* skill : {"blow", "nova"}) {
        Monster& near = SpawnWolf(1.5f);
        Use("spell", near);
        m_world.Frames(5);
        Use(skill, near);
        m_world.Frames(5);
        // Unlike a death, this leaves no body, and the reference must not be used after it. The
        // skill's turn comes in both cases, but only the nova is performed; the blow has nobody
        // left to hit and ends without an action.
        ObjectManager::DestroyObject(&near);
        EXPECT_TRUE(WaitsUntilUsing(skill)) << skill;
        EXPECT_EQ(m_hunter->GetActionHandler().IsActive(), skill == std::string("nova")) << skill;
    }
}

TEST_F(PlayerInterruptionsTest, AClickOnAFoeTakesBackARunThatWaitsForASpell) {
    BindButtons("blow", "charge");
    const Monster& near = SpawnWolf(1.5f);
    Use("spell", near);
    m_world.Frames(5);
    Click(At(-20));
    m_world.Frames(5);
    Press(near, /*primary=*/true);
    // The walk to -20 was waiting for the spell. He is checked while the blow is awaited, so that
    // even a short start of that walk would be noticed.
    EXPECT_TRUE(WaitsUntilUsing("blow", [&] { EXPECT_FALSE(m_hunter->IsMoving()); }));
}

TEST_F(PlayerInterruptionsTest, ASkillKeyIsObeyedWhileBothButtonsAreHeld) {
    BindButtons("blow", "spell");
    const Monster& near = SpawnWolf(2);
    // The flag follows the press, so only the very first press of all counts as a click and
    // everything after it as held. With both buttons pressing in each frame there is always
    // something that could take the key's turn.
    const auto hold = [&] {
        for (const bool isPrimary : {true, false}) {
            Press(near, isPrimary);
            m_mind->SetCommandRepeated(true);
        }
    };
    for (int frame = 0; frame < 200; ++frame, m_world.Frame()) hold();
    for (int time = 0; time < 8; ++time) {
        Use("charge", near);
        EXPECT_TRUE(WaitsUntilUsing("charge", hold)) << time;
        for (int frame = 0; frame < 170; ++frame, m_world.Frame()) hold();
    }
}

// The foe goes from 2 to 15 while the blow waits for the spell. Once the spell is over, the held
// button must make him run after it and not strike at the empty place.
TEST_F(PlayerInterruptionsTest, AHeldButtonFollowsWhoLeavesBeforeItsStrike) {
    BindButtons("blow", "charge");
    Monster& near = SpawnWolf(2);
    const auto hold = [&](int numFrames) {
        for (int frame = 0; frame < numFrames; ++frame, m_world.Frame()) {
            Press(near, /*primary=*/true);
            m_mind->SetCommandRepeated(true);
        }
    };
    Use("spell", near);
    hold(5);
    near.SetCoords(WorldCoords(At(15)));
    hold(105);  // until after the spell's end
    EXPECT_TRUE(m_hunter->IsMoving());
}

TEST_F(PlayerInterruptionsTest, NobodyRunsAtABodyButWhatNeedsNoTargetCanBeAimedAtIt) {
    Monster& near = SpawnWolf(2);
    Kill(*m_wolf);
    Kill(near);
    m_world.Frames(5);
    for (const char* skill : {"blow", "charge", "blink"}) {
        // The order is repeated over several frames because a run might begin only in a later one.
        for (int frame = 0; frame < 5; ++frame) {
            Use(skill, *m_wolf);
            EXPECT_FALSE(m_hunter->IsMoving()) << skill;
            m_world.Frame();
        }
    }
    unsigned nearId = near.GetObjectId();
    m_mind->SetCombatEnemy(nearId);
    // With standStill he is to strike from where he stands, so no run at the body is needed and
    // the blow is carried out.
    m_mind->SendSkillAction(m_hunter, /*standStill=*/true, false, GetSkill("blow").GetObjectId(), At(1), nearId);
    m_world.Frames(5);
    EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack);
    m_world.Frames(60);
    Use("beam", near);
    m_world.Frames(40);
    EXPECT_TRUE(GetSkill("beam").IsRunning());
}

// Held walking orders must neither keep the beam from starting nor start it more than once, hence
// the count of one ray. The click afterwards goes to the same place; it ends the beam only because
// it is new.
TEST_F(PlayerInterruptionsTest, ABeamBeginsAlsoWhileAButtonIsHeldToWalkAndAClickEndsIt) {
    const Monster& near = SpawnWolf(2);
    Use("beam", near);
    m_mind->SetCommandRepeated(true);
    for (int frame = 0; frame < 40; ++frame, m_world.Frame()) Click(At(-10));
    EXPECT_TRUE(GetSkill("beam").IsRunning());
    EXPECT_EQ(m_world.CountObjects("ray"), 1);
    m_mind->SetCommandRepeated(false);
    Click(At(-10));
    m_world.Frames(2);
    EXPECT_FALSE(GetSkill("beam").IsRunning());
    EXPECT_TRUE(m_hunter->IsMoving());
}

// The stick is pushed before the beam and goes on in the same direction, so it leaves the beam
// alone for 40 frames. Turning it is a new decision and ends the beam at once.
TEST_F(PlayerInterruptionsTest, ABeamBeginsAlsoWhileTheStickIsHeldAndEndsOnceItIsTurnedOrPushedAnew) {
    const Monster& near = SpawnWolf(2);
    const auto steer = [&](float x, int numFrames) {
        for (int frame = 0; frame < numFrames; ++frame, m_world.Frame())
            m_mind->HandleActionFromJoystick(At(GetX() + x), /*standStill=*/false);
    };
    steer(-3, 10);
    Use("beam", near);
    steer(-3, 40);
    EXPECT_TRUE(GetSkill("beam").IsRunning());
    steer(3, 2);
    EXPECT_FALSE(GetSkill("beam").IsRunning());
    EXPECT_TRUE(m_hunter->IsMoving());

    Wait(2000);
    Use("beam", near);
    Wait(800);
    ASSERT_TRUE(GetSkill("beam").IsRunning());
    // The direction is the same as in the last push, so here it is the pause since then that makes
    // it a new one.
    steer(3, 2);
    EXPECT_FALSE(GetSkill("beam").IsRunning());
}

TEST_F(PlayerInterruptionsTest, ABeamBeginsAlsoWhileAButtonIsHeldToStrikeAndAClickEndsIt) {
    const Monster& near = SpawnWolf(2);
    const auto beginBeamAndHoldButton = [&](int numFrames) {
        Use("beam", near);
        // Set before the first blow, so that even this one counts as held and does not end the
        // beam.
        m_mind->SetCommandRepeated(true);
        for (int frame = 0; frame < numFrames; ++frame, m_world.Frame()) Use("blow", near);
        m_mind->SetCommandRepeated(false);
    };
    beginBeamAndHoldButton(40);
    EXPECT_TRUE(GetSkill("beam").IsRunning());
    EXPECT_EQ(m_world.CountObjects("ray"), 1);
    Use("blow", near);
    m_world.Frames(2);
    EXPECT_FALSE(GetSkill("beam").IsRunning());

    m_world.Frames(100);
    // With 120 frames instead of 40 the beam runs out by itself, and the held button must then
    // take over again.
    beginBeamAndHoldButton(120);
    EXPECT_FALSE(GetSkill("beam").IsRunning());
    EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack) << "the button strikes again";
}

// The button and the key use the same skill on different foes, so only the target shows whose beam
// it is. The key's beam must keep its foe for its whole length, and then the button's beam returns
// to its own.
TEST_F(PlayerInterruptionsTest, AButtonThatIsHeldForABeamNeitherTurnsNorProlongsTheSameBeamOfAKey) {
    BindButtons("blow", "beam");
    const Monster &held = SpawnWolf(2), &chosen = SpawnWolf(-2);
    const auto holdButton = [&](int numFrames) {
        for (int frame = 0; frame < numFrames; ++frame, m_world.Frame()) {
            Press(held, /*primary=*/false);
            m_mind->SetCommandRepeated(true);
        }
    };
    holdButton(60);
    Use("beam", chosen);
    holdButton(30);
    EXPECT_TRUE(IsStriking(chosen));
    holdButton(60);
    EXPECT_TRUE(IsStriking(held)) << "the button goes on once the key's beam has ended";
}

// A held button leaves no idle moment between its swings, so the change of weapons has to find its
// place between two of them, and the swings must go on afterwards.
TEST_F(PlayerInterruptionsTest, WeaponsChangeBetweenTwoSwingsOfAHeldButton) {
    const Monster& near = SpawnWolf(2);
    m_mind->SetAlternateEquipment(true);
    for (int frame = 0; frame < 60; ++frame, m_world.Frame()) {
        Use("blow", near);
        m_mind->SetCommandRepeated(true);
    }
    EXPECT_TRUE(m_mind->GetAlternateEquipment());
    EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack);
}

// The change is asked for last, yet by the time the spell begins the other weapons must already be
// in hand.
TEST_F(PlayerInterruptionsTest, WeaponsChangeBeforeASkillThatWaitsAlready) {
    const Monster& near = SpawnWolf(1.5f);
    Use("blow", near);
    m_world.Frames(5);
    Use("spell", near);
    m_world.Frames(5);
    m_mind->SetAlternateEquipment(true);
    EXPECT_TRUE(WaitsUntilUsing("spell"));
    EXPECT_TRUE(m_mind->GetAlternateEquipment());
}

TEST_F(PlayerInterruptionsTest, ASkillIsNotLostAtWhicheverMomentWeaponsChange) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}});
    m_hunter->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
    const Monster& near = SpawnWolf(1.5f);
    // Switches back and forth instead of setting a fixed value, so that each of the 20 rounds
    // brings a real change.
    const auto changeWeapons = [&] { m_mind->SetAlternateEquipment(!m_mind->GetAlternateEquipment()); };
    for (int numFrames = 40; numFrames < 50; ++numFrames) {  // until right before and after the end of the swing
        for (const bool isChangeFirst : {false, true}) {
            Wait(2500);
            Use("blow", near);
            m_world.Frames(5);
            isChangeFirst ? changeWeapons() : (void)Use("spell", near);
            m_world.Frames(numFrames);
            isChangeFirst ? (void)Use("spell", near) : changeWeapons();
            WaitsUntilUsing("spell");
            // One frame more, because a spell that has just begun could still be broken off by the
            // change of weapons.
            m_world.Frame();
            EXPECT_TRUE(IsUsing("spell")) << numFrames << ", " << isChangeFirst;
        }
    }
}

// A new order every 300 ms keeps him attacking without a break for four and a half seconds. The
// change must not wait for an idle moment, since none comes.
TEST_F(PlayerInterruptionsTest, WeaponsChangeAlsoBetweenSkillsThatFollowEachOtherAtOnce) {
    const Monster& near = SpawnWolf(1.5f);
    m_mind->SetAlternateEquipment(true);
    for (int time = 0; time < 15; ++time) {
        Use(time % 2 == 0 ? "spell" : "blow", near);
        Wait(300);
        ASSERT_EQ(m_hunter->GetActionState(), ActionState::Attack);
    }
    EXPECT_TRUE(m_mind->GetAlternateEquipment());
}

TEST_F(PlayerInterruptionsTest, AChargeAtWhoeverDiesFirstLeavesNothingBehind) {
    // A new wolf replaces the dead one, because the next round and the last part of the test need
    // a living target in m_wolf.
    const auto killWolf = [&] {
        Kill(*m_wolf);
        m_world.Frames(2);
        m_wolf = &SpawnWolf(20);
    };
    for (const char* skill : {"charge", "blink"}) {
        ASSERT_TRUE(Walks(0));
        Use(skill, *m_wolf);
        m_world.Frames(20);
        ASSERT_TRUE(GetSkill(skill).GetWarmUpWasActive());
        killWolf();
        // The change of weapons comes right after the death, so that the end of the charge and the
        // change have to be handled together.
        m_mind->SetAlternateEquipment(!m_mind->GetAlternateEquipment());
        m_world.Frames(2);
        EXPECT_EQ(GetState(), "Idle");
        EXPECT_FALSE(GetSkill(skill).GetWarmUpWasActive()) << skill;
        EXPECT_TRUE(m_hunter->IsVisible());
    }

    ASSERT_TRUE(Walks(0));
    m_world.Frames(5);
    Use("spell", SpawnWolf(-1));
    m_world.Frames(5);
    ASSERT_EQ(m_hunter->GetActionState(), ActionState::Attack);
    Use("blink", *m_wolf);
    m_world.Frames(5);
    ASSERT_FALSE(m_hunter->IsMoving()) << "it waits for the spell";
    // Now the target dies before the blink has even begun its run. When the spell ends he must
    // neither set off nor disappear.
    killWolf();
    for (int frame = 0; frame < 200; ++frame, m_world.Frame()) {
        ASSERT_FALSE(m_hunter->IsMoving());
        ASSERT_TRUE(m_hunter->IsVisible());
    }
}

// The wall is put 3 in front of him while he runs. A walk and a blow simply end there, a charge
// still makes its strike, and all three leave him idle.
TEST_F(PlayerInterruptionsTest, WhereItsWayIsShutOnlyAChargeStrikes) {
    for (const std::string skill : {"", "blow", "charge"}) {
        ASSERT_TRUE(Walks(0));
        skill.empty() ? Click(m_wolf->GetCoords()) : (void)Use(skill.c_str(), *m_wolf);
        m_world.Frames(20);
        ASSERT_TRUE(m_hunter->IsMoving());
        const unsigned wall = BuildWall(GetX() + 3);
        bool strikes = false;
        // Collects over all frames, since a strike would be over again before the loop ends.
        for (int frame = 0; frame < 100; ++frame, m_world.Frame())
            strikes |= m_hunter->GetActionState() == ActionState::Attack;
        EXPECT_EQ(strikes, skill == "charge");
        EXPECT_EQ(GetState(), "Idle") << skill;
        // Otherwise the wall would stand in the way of the next round.
        NavManager::Get()->RemoveDynamicObstacle(wall);
    }
}

TEST_F(PlayerInterruptionsTest, APlayerWhoIsStruckDownStopsAndWalksAgain) {
    Click(m_wolf->GetCoords());
    m_world.Frames(20);
    // The knockdown comes in the middle of a run: he must stay where he fell, and the run's
    // remains must not keep him from walking later. The second half asks the same after a beam.
    m_mind->BeginKnockdown();
    const float x = GetX();
    m_world.Frames(50);
    EXPECT_NEAR(GetX(), x, 0.1f);
    m_mind->EndKnockdown();
    EXPECT_TRUE(Walks(0));

    Use("beam", SpawnWolf(1));
    m_world.Frames(40);
    ASSERT_TRUE(GetSkill("beam").IsRunning());
    m_mind->BeginKnockdown();
    m_world.Frames(100);
    m_mind->EndKnockdown();
    EXPECT_TRUE(Walks(5));
}

TEST_F(PlayerInterruptionsTest, ATrappedPlayerStrikesWhoeverIsNearAndNeverWalks) {
    const auto trap = [this](float seconds) {
        DurationDamageManager& effects = m_hunter->GetCombatManager().GetDurationDamageMgr();
        effects.AddFixedDamage(CombatAttributeType::Trap, 1, seconds, 0, 0);
        effects.EndAttack();
        m_world.Frames(2);
    };
    const Monster& near = SpawnWolf(2);
    trap(5);
    Click(At(10));
    // Nothing is begun here, because a trapped player cannot run to a foe that is out of reach.
    EXPECT_FALSE(Use("blow", *m_wolf)) << "it is too far away";
    EXPECT_EQ(GetState(), "Trapped");
    for (const char* skill : {"blow", "spell"}) {
        EXPECT_TRUE(Use(skill, near));
        m_world.Frames(5);
        EXPECT_EQ(GetState(), "UseSkillWhileTrapped") << skill;
        EXPECT_TRUE(m_hunter->GetActionHandler().IsActive()) << skill;
        // The walk is ordered during the strike and must not be kept for later either: he returns
        // to Trapped, and his place is still exactly 0 at the end.
        Click(At(10));
        m_world.Frames(100);
        EXPECT_EQ(GetState(), "Trapped") << skill;
    }
    EXPECT_EQ(near.GetPlayStats().GetHitsReceived(), 1u);
    EXPECT_EQ(GetX(), 0);
    m_world.Frames(50);
    EXPECT_EQ(GetState(), "Idle");

    trap(3);
    Use("blow", near);
    Use("spell", near);
    m_world.Frames(60);
    EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack) << "the spell has waited for the blow";
    m_world.Frames(150);

    // This trap lasts one second and ends while the spell is being cast. The state must change
    // from the trapped kind of skill use to the usual one without breaking the spell off.
    trap(1);
    Use("spell", near);
    m_world.Frames(60);
    EXPECT_EQ(GetState(), "UseSkill") << "he is free, and casts on";
    m_world.Frames(120);
    EXPECT_EQ(GetState(), "Idle");
    EXPECT_TRUE(Walks(-5));
}

// The stun comes five frames after the order, before the beam runs. If the skill still took itself
// for begun, the key that is held afterwards would bring no ray.
TEST_F(PlayerInterruptionsTest, ABeamThatWasCutShortBeforeItBeganBeginsAgain) {
    const Monster& near = SpawnWolf(1);
    const auto hasBeam = [&] {
        for (int frame = 0; frame < 50; ++frame, m_world.Frame()) Use("beam", near);  // the key is held
        return m_world.CountObjects("ray") > 0;
    };
    Use("beam", near);
    m_world.Frames(5);
    m_mind->StunMe(200);
    m_world.Frames(20);
    EXPECT_FALSE(GetSkill("beam").IsRunning());
    EXPECT_TRUE(hasBeam());
}

}  // namespace
}  // namespace GAME
