/*
 * Checks how a ControllerBaseCharacter admits, delays, interrupts and drops the actions it is
 * given. Some tests set the running action by hand and ask CheckAction for its verdict; others
 * send actions through HandleAction and let frames carry them out. The recording action goes on
 * until it is finished or replaced, so its log of starts, aborts and deletions shows which action
 * ran, which waited and which was thrown away. These actions share one static log, which the
 * fixture empties before each test. The remaining tests look at the clips of an unoccupied
 * character, the debug text and a controller without a character.
 */
#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/character/ActingFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum CharacterActionPermission;
using Type = CharacterActionType;

class ControllerBaseCharacterTest : public ActingFixture {
protected:
    // Goes on until somebody ends it, and writes down what becomes of it.
    class Deed final : public CharacterActionBase {
    public:
        Deed(unsigned ownerId, Type type) : CharacterActionBase(ownerId, type) {}
        // Deletion is logged too, which shows when the controller or the action handler lets go of
        // an action it was given.
        ~Deed() override { Note(" is gone"); }
        void Execute() override { Note(" starts"); }
        void PendingActionAborted() override { Note(" is aborted"); }

    private:
        void Note(const char* what) { s_log.push_back(ToString() + what); }
    };

    // The static log may still hold the ends of deeds from an earlier test, written when its world
    // was taken down.
    ControllerBaseCharacterTest() { s_log.clear(); }

    // The caller passes the raw pointer on to HandleAction or SetCurrentAction, which take the
    // deed over and delete it.
    Deed* Do(const Character& character, Type type) { return new Deed(character.GetObjectId(), type); }
    std::vector<std::string> TakeLog() { return std::exchange(s_log, {}); }

    inline static std::vector<std::string> s_log;  // deeds outlast the test: they end with the world
};

TEST_F(ControllerBaseCharacterTest, LifeAndTheRunningActionDecideWhatMayStart) {
    // Players and others are judged by different rules: a stun keeps the player from moving but
    // not the monster. In death both may respawn and nothing else that is tried here. A dying
    // monster may still start to die while an attack runs, but not a second time once Die is the
    // running action.
    const struct {
        bool isPlayer;
        LifeState life;
        Type running, next;  // None: nothing runs
        CharacterActionPermission expected;
    } kCases[] = {
        {true, LifeState::Alive, Type::None, Type::LookAt, Allow},
        {true, LifeState::Alive, Type::None, Type::TakeKnockdown, Allow},
        {true, LifeState::Alive, Type::None, Type::Attack, Allow},
        {true, LifeState::Alive, Type::Idle, Type::Attack, Allow},
        {true, LifeState::Alive, Type::Idle, Type::LookAt, Refuse},
        {true, LifeState::Alive, Type::PickUp, Type::MoveTo, Wait},
        {true, LifeState::Alive, Type::Spawn, Type::Attack, Wait},
        {true, LifeState::Alive, Type::TakeStun, Type::MoveTo, Refuse},
        {true, LifeState::Alive, Type::Attack, Type::Die, Allow},
        {true, LifeState::Dying, Type::Die, Type::Die, Refuse},
        {true, LifeState::Dead, Type::Die, Type::MoveTo, Refuse},
        {true, LifeState::Dead, Type::Die, Type::Respawn, Allow},
        {false, LifeState::Alive, Type::TakeStun, Type::MoveTo, Allow},
        {false, LifeState::Alive, Type::Die, Type::Die, Refuse},
        {false, LifeState::Dying, Type::Attack, Type::Die, Allow},
        {false, LifeState::Dying, Type::Die, Type::Die, Refuse},
        {false, LifeState::Dying, Type::Attack, Type::Idle, Refuse},
        {false, LifeState::Dying, Type::Die, Type::Respawn, Refuse},
        {false, LifeState::Dead, Type::Die, Type::Respawn, Allow},
        {false, LifeState::Dead, Type::None, Type::Idle, Refuse},
        {false, LifeState::Respawning, Type::Die, Type::Respawn, Allow},
    };
    Character& player = Spawn<Player>();
    Character& monster = Spawn();
    GiveMind(player);
    GiveMind(monster);
    for (const auto& [isPlayer, life, running, next, expected] : kCases) {
        Character& character = isPlayer ? player : monster;
        character.SetLifeState(life);
        // Puts the action in place without asking CheckAction, so a row can set up pairs of life
        // and action regardless of how they would come about. It also replaces the deed of the row
        // before.
        character.GetActionHandler().SetCurrentAction(running == Type::None ? nullptr : Do(character, running));
        // Stays on the stack, since CheckAction judges the action without taking it over.
        Deed deed(character.GetObjectId(), next);
        auto* controller = character.GetControllerAs<ControllerBaseCharacter>();
        EXPECT_EQ(controller->CheckAction(&deed), expected)
            << (isPlayer ? "player" : "monster") << " in life state " << static_cast<int>(life) << ", "
            << deed.ToString() << " against " << character.GetActionHandler().GetActionAsString();
    }
    // The last deeds wouldn't finish by themselves, so they are taken away by hand.
    player.GetActionHandler().SetCurrentAction(nullptr);
    monster.GetActionHandler().SetCurrentAction(nullptr);
}

TEST_F(ControllerBaseCharacterTest, AMoveBreaksOffAnAttackOnceItsClipAllowsIt) {
    m_world.Record("hands", {{"Class", "ControllerPlayer"}});
    Player& player = Spawn<Player>({}, {"Special"});
    const unsigned id = player.GetObjectId();
    auto& controller = GiveMind<ControllerPlayer>(player, "hands");
    // Gives the temporary a name, so that its address can be passed on for the length of the call.
    const auto check = [&](CharacterAction&& action) { return controller.CheckAction(&action); };
    const WorldVec3 here = player.GetCoords();

    player.GetActionHandler().SetCurrentAction(new AttackAction(id, 0, here, 1, 0, {}));
    // The delay expected below is what remains of this clip, so it must be playing before
    // CheckAction is asked.
    player.PlayClip(AnimationSet_Type::Special, 1, false);
    EXPECT_EQ(check(AttackAction(id, 0, here, 1, 0, {})), Refuse) << "the same skill goes on";
    EXPECT_EQ(check(AttackAction(id, 0, here, 2, 0, {})), Wait);
    EXPECT_EQ(check(Deed(id, Type::MoveTo)), Wait);
    EXPECT_EQ(controller.GetAttackDelay(), 0);

    // The swing is 300 ms old when its clip allows an interruption. Of its 1000 ms 700 are left.
    m_world.Frames(3, 100);
    player.GetActionHandler().AnimationCallback("AllowInterrupt");
    // The verdict has a side effect: along with Interrupt the controller sets the attack delay, so
    // breaking off a swing doesn't let the next one come sooner. The Wait above left the delay at
    // 0.
    EXPECT_EQ(check(Deed(id, Type::MoveTo)), Interrupt);
    EXPECT_EQ(controller.GetAttackDelay(), 700) << "the rest of the swing";
}

TEST_F(ControllerBaseCharacterTest, WhatIsFarOffIsDoneOnArrival) {
    Character& character = Spawn({}, {"Run"});
    auto& controller = GiveMind(character);
    Deed* deed = Do(character, Type::Chat);
    // The place to go to before the deed may start. Because the character isn't there yet,
    // HandleAction makes a walk the current action and keeps the deed as the pending one.
    deed->SetPreMoveData(m_world.At(515, 512), 0, 0, 1);
    controller.HandleAction(deed);
    EXPECT_EQ(character.GetActionState(), ActionState::Move);
    EXPECT_THAT(TakeLog(), IsEmpty());
    std::vector<std::string> actions;
    controller.GetActionsAsStrings(actions);
    EXPECT_THAT(actions,
                ElementsAre("Current Action: MoveToAction", "Pending Action: ChatAction", "Queued Action: (none)"));
    m_world.Frames(100);
    EXPECT_THAT(TakeLog(), ElementsAre("ChatAction starts"));
    EXPECT_NEAR(character.GetCoords().GetRegionPosition().x, 515, 0.1f);

    deed = Do(character, Type::Use);
    // Far enough away that five frames of running don't bring the character there.
    deed->SetPreMoveData(m_world.At(530, 512), 0, 0, 1);
    controller.HandleAction(deed);
    m_world.Frames(5);
    // Takes over while the character still walks. The pending Use is told that it is aborted
    // before it is deleted, and it never starts.
    controller.HandleAction(Do(character, Type::LookAt));
    m_world.Frames(200);
    EXPECT_THAT(TakeLog(),
                ElementsAre("ChatAction is gone", "UseAction is aborted", "UseAction is gone", "LookAtAction starts"));
}

TEST_F(ControllerBaseCharacterTest, TheLastActionThatWaitsComesNext) {
    Player& player = Spawn<Player>();
    auto& controller = GiveMind(player);
    Deed* spawn = Do(player, Type::Spawn);
    player.GetActionHandler().SetCurrentAction(spawn);
    // Waits behind Spawn until MoveTo takes its place. A queued action is deleted without
    // PendingActionAborted, unlike a pending one whose walk is broken off.
    controller.HandleAction(Do(player, Type::Walk));
    controller.HandleAction(Do(player, Type::MoveTo));
    // Isn't queued but dropped, so MoveTo keeps its place.
    controller.HandleAction(Do(player, Type::TakeHit));
    m_world.Frames(5);
    EXPECT_THAT(TakeLog(), ElementsAre("WalkAction is gone", "TakeHitAction is gone"));
    // Finishing only marks the action. In the next frame MoveTo starts first, and Spawn is deleted
    // after that.
    spawn->Finish();
    m_world.Frame();
    EXPECT_THAT(TakeLog(), ElementsAre("MoveToAction starts", "SpawnAction is gone"));
    player.GetActionHandler().SetCurrentAction(nullptr);
}

TEST_F(ControllerBaseCharacterTest, WhoHasNothingToDoAppearsAndThenIdles) {
    Character& character = Spawn({}, {"Spawn", "AttackIdle"});
    // Must come before GiveMind, because the Spawn clip is already playing when the mind has been
    // given.
    character.EnableSpawnAnimation();
    GiveMind(character);
    EXPECT_EQ(GetClip(character), "Spawn");
    m_world.Frames(11, 100);
    EXPECT_EQ(GetClip(character), "AttackIdle");
}

TEST_F(ControllerBaseCharacterTest, WithTheDebugShapesComesATextOverEachCharacterThatIsToHaveIt) {
    Character &watched = Spawn(), &other = Spawn();
    GiveMind(watched);
    GiveMind(other);
    // The text needs two switches, this one of the character and that of the manager. With just
    // the first nothing is drawn, and the other character, which has just the second, gets no
    // text.
    watched.SetDebugRender(true);
    m_world.Frame();
    const DebugRenderManager& debug = *gEngine->GetDebugRenderManager();
    EXPECT_THAT(debug.GetShapes(), IsEmpty());

    gEngine->GetDebugRenderManager()->SetEnabled(true);
    m_world.Frame();
    std::vector<std::string> texts;
    for (const DebugRenderManager::Shape& shape : debug.GetShapes()) {
        if (shape.kind == DebugRenderManager::Shape::Kind::Text) texts.push_back(shape.text);
    }
    EXPECT_THAT(texts, ElementsAre("[" + std::to_string(watched.GetObjectId()) + "] Action State: Idle"));
}

TEST_F(ControllerBaseCharacterTest, AnActionWithoutACharacterIsDropped) {
    // Made without a parent. The controller has taken the action over all the same and must delete
    // it, though it can't carry it out.
    auto& controller = m_world.Make<ControllerCombat>("mind");
    controller.HandleAction(new Deed(7, Type::Idle));
    EXPECT_THAT(TakeLog(), ElementsAre("IdleAction is gone"));
    EXPECT_TRUE(m_world.HasLogged("ControllerBaseCharacter: Can't execute action because parent does not exist."));
}

}  // namespace
}  // namespace GAME
