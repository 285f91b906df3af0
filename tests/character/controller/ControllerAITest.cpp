/*
 * Drives the state machine of a ControllerAI through a recording subclass and compares the ordered
 * log of begins, ends and events with what each change of state should bring. The states write
 * into their controller's log, and TakeLog drains it, so an expectation covers what happened since
 * the last drain. Most tests start with Begin, which attaches the controller to a spawned
 * character and swallows the entry of the first state. Temporary states run ahead of the current
 * one until SetDone and a following update move the queue on. The last tests leave the log aside
 * and look at attack slots, the choice of a target and the removal of a mind.
 */
#include <functional>

#include "game/character/controller/ControllerAIStateT.h"
#include "game/inventory/SlotManager.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/Npc.h"
#include "game/skills/Skill.h"
#include "tests/character/ActingFixture.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

// Begins in "Idle" with a few states that write down what happens to them.
class Thinker : public ControllerAI {
    GAME_CLASS(Thinker)
public:
    // It logs under m_name, not under the name it is registered with, so a replacement can be told
    // from the state it replaced, as "New idle" is from "Idle".
    class State : public ControllerAIStateT<Thinker, Character> {
    public:
        State(Thinker* controller, const std::string& name) : ControllerAIStateT(controller), m_name(name) {}

        void OnBegin() override { Note(" begins"); }
        void OnEnd() override {
            Note(" ends");
            // The script is taken out of the map before it runs. If it sets another state, this
            // one may be ended a second time, and the second OnEnd then finds an empty function
            // instead of running the script again.
            if (const auto script = std::exchange(GetController()->onEnd[m_name], {})) script();
        }
        // Logs nothing, so an empty log after an update means that no state began or ended.
        void OnUpdate(int) override {}
        void Attacked(unsigned) override { Note(" is attacked"); }
        void RequestAttack(unsigned, unsigned) override { Note(" is sent out"); }
        void HandleEvent(const Name& event) override { Note(std::string(" hears ") + event.GetText()); }
        void QuestCommandMove(const std::string& idTag, unsigned, const WorldVec3&) override { Note(" goes " + idTag); }
        void QuestCommandOrient(unsigned targetId, const WorldVec3&) override {
            Note(" looks at " + std::to_string(targetId));
        }

    private:
        void Note(const std::string& what) { GetController()->log.push_back(m_name + what); }
        std::string m_name;
    };

    void RegisterStates() override {
        for (const char* name : {"Idle", "Fight", "Flee", "Dying", "Dead", "Stunned"})
            AddState(name, new State(this, name));
    }
    void RegisterTemporaryStates() override {
        for (const char* name : {"Look", "Shout"}) AddTemporaryState(name, new State(this, name));
    }
    void InitializeStates() override {
        // Clearing startsIdle leaves the controller without a state. It has to be cleared before
        // the parent is attached, as the test of the quest commands does.
        if (startsIdle) SetState("Idle");
    }
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    std::vector<std::string> log;
    std::map<std::string, std::function<void()>> onEnd;  // once, by state
    bool startsIdle = true;
};
REGISTER_CLASS(Thinker, ControllerAI)

class ControllerAITest : public ActingFixture {
protected:
    ControllerAITest() {
        // GiveMind makes the controller from this record, so it must exist before Begin is called.
        m_world.Record("thinker", {{"Class", "Thinker"}});
        m_character = &Spawn({}, {"AttackIdle"});
    }

    Thinker& Begin() {
        Thinker& thinker = GiveMind<Thinker>(*m_character, "thinker");
        EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle begins"));
        return thinker;
    }
    // What happens in a frame without the clips.
    static std::vector<std::string> Update(Thinker& thinker) {
        thinker.Update(TestWorld::kFrameMs);
        return thinker.TakeLog();
    }

    Character* m_character;
};

TEST_F(ControllerAITest, OneStateFollowsTheOther) {
    Thinker& thinker = Begin();
    // The first number comes back as the current enemy, the last member as the point of interest.
    thinker.SetState("Fight", {7, 8, 9, m_world.At(1, 2)});
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle ends", "Fight begins"));
    EXPECT_STREQ(thinker.GetExecutingStateName(), "Fight");
    EXPECT_EQ(thinker.GetCurrentEnemy(), 7u);
    EXPECT_EQ(thinker.GetCurrentPointOfInterest(), m_world.At(1, 2));

    // An unknown name has to be refused before the running state is touched: Fight logs no end and
    // still executes.
    thinker.SetState("Dance");
    EXPECT_THAT(thinker.TakeLog(), IsEmpty());
    EXPECT_TRUE(thinker.IsInState("Fight"));
    EXPECT_FALSE(thinker.IsInState("Dance"));
    EXPECT_TRUE(m_world.HasLogged("State Dance is trying to be set, but not found."));

    thinker.UnderAttack(7);
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Fight is attacked"));
}

TEST_F(ControllerAITest, TheStateThatAnEndingOneSetsCounts) {
    Thinker& thinker = Begin();
    // This runs while SetState("Fight") is ending Idle. The inner call ends Idle once more and
    // begins Flee, and the outer call must then give up: Fight logs no begin, and its enemy 2
    // doesn't replace enemy 1.
    thinker.onEnd["Idle"] = [&] { thinker.SetState("Flee", ControllerAIStateData::ForEnemy(1)); };
    thinker.SetState("Fight", ControllerAIStateData::ForEnemy(2));
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle ends", "Idle ends", "Flee begins"));
    EXPECT_EQ(thinker.GetCurrentEnemy(), 1u);
    // The controller is handed its own current data, so enemy 1 has to survive whatever SetState
    // replaces on the way.
    thinker.SetState("Idle", thinker.GetCurrentStateData());
    EXPECT_EQ(thinker.GetCurrentEnemy(), 1u);
}

TEST_F(ControllerAITest, TemporaryStatesRunInFrontOfTheCurrentOne) {
    Thinker& thinker = Begin();
    // Nothing temporary runs yet, so Look begins at once. Shout queues behind it, and Sing, which
    // isn't registered, leaves no more than a line in the log.
    thinker.AddTemporaryState("Look", ControllerAIStateData::ForEnemy(3));
    thinker.AddTemporaryState("Shout", ControllerAIStateData::ForEnemy(4));
    thinker.AddTemporaryState("Sing");
    EXPECT_TRUE(m_world.HasLogged("Temporary State Sing is trying to be set, but not found."));
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle ends", "Look begins"));
    EXPECT_FALSE(thinker.IsInState("Idle"));
    EXPECT_EQ(thinker.GetCurrentEnemy(), 3u);
    thinker.RequestAttack(1, 2);
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Look is sent out"));

    // Idle ended when Look began, so exchanging it for Fight logs no second end, and Fight gets
    // its begin after the queue has run empty.
    thinker.SetState("Fight", ControllerAIStateData::ForEnemy(5));
    EXPECT_THAT(Update(thinker), IsEmpty()) << "it becomes the current one, and waits";
    // SetDone doesn't end the state, the next update does. The data moves on sooner: the enemy is
    // already the 4 of Shout while Look still has its end before it.
    thinker.GetExecutingState()->SetDone(true);
    EXPECT_EQ(thinker.GetCurrentEnemy(), 4u);
    EXPECT_THAT(Update(thinker), ElementsAre("Look ends", "Shout begins"));
    thinker.GetExecutingState()->SetDone(true);
    EXPECT_THAT(Update(thinker), ElementsAre("Shout ends", "Fight begins"));
    EXPECT_EQ(thinker.GetCurrentEnemy(), 5u);
}

TEST_F(ControllerAITest, ATemporaryStateMayChangeWhatWaitsWhenItEnds) {
    Thinker& thinker = Begin();
    // Starts Look with Shout behind it and marks Look as done. The log is dropped just before the
    // update, so the result holds only what follows, with the script running inside Look's OnEnd.
    const auto endLook = [&](std::function<void()> script) {
        thinker.AddTemporaryState("Look");
        thinker.AddTemporaryState("Shout");
        thinker.onEnd["Look"] = script;
        thinker.GetExecutingState()->SetDone(true);
        thinker.TakeLog();
        return Update(thinker);
    };
    // Clearing puts Idle back in charge without a begin. SetState then finds it executing and ends
    // it, although it had already ended when Look came in front of it.
    EXPECT_THAT(endLook([&] {
                    thinker.ClearTemporaryStates();
                    thinker.SetState("Flee");
                }),
                ElementsAre("Look ends", "Idle ends", "Flee begins"));
    // With the queue gone and no other state set, Flee from the step before begins anew. Shout was
    // cleared before its turn and logs nothing.
    EXPECT_THAT(endLook([&] { thinker.ClearTemporaryStates(); }), ElementsAre("Look ends", "Flee begins"));
    // The clearing exposes Flee for a moment, so the Look that is added afterwards ends it before
    // beginning.
    EXPECT_THAT(endLook([&] {
                    thinker.ClearTemporaryStates();
                    thinker.AddTemporaryState("Look");
                }),
                ElementsAre("Look ends", "Flee ends", "Look begins"));
}

TEST_F(ControllerAITest, AStateThatWasCutOffRunsAgainFromTheBeginning) {
    Thinker& thinker = Begin();
    thinker.AddTemporaryState("Look");
    // Clearing the queue cuts Look off while it is marked as done. Adding it again must reset the
    // mark, or the next update would end Look at once and the log wouldn't be empty.
    thinker.GetExecutingState()->SetDone(true);
    thinker.ClearTemporaryStates();
    thinker.AddTemporaryState("Look");
    thinker.TakeLog();
    EXPECT_THAT(Update(thinker), IsEmpty());
}

TEST_F(ControllerAITest, AStateIsReplacedWhileItRuns) {
    Thinker& thinker = Begin();
    // The replaced object stays in use while it executes: it takes the attack and logs its own
    // end. The new one comes in with the next SetState, even though the name is the same.
    thinker.AddState("Idle", new Thinker::State(&thinker, "New idle"));
    thinker.UnderAttack(1);
    thinker.SetState("Idle");
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle is attacked", "Idle ends", "New idle begins"));

    thinker.AddTemporaryState("Look");
    // With a pointer this overload registers a state, it doesn't queue one. The old Look runs to
    // its end, and what follows is "New idle", not "New look".
    thinker.AddTemporaryState("Look", new Thinker::State(&thinker, "New look"));
    EXPECT_TRUE(m_world.HasLogged("State Look is being overwritten."));
    thinker.GetExecutingState()->SetDone(true);
    thinker.TakeLog();
    EXPECT_THAT(Update(thinker), ElementsAre("Look ends", "New idle begins"));
}

TEST_F(ControllerAITest, AReplacedTemporaryStateIsFreedOnceItHasEnded) {
    struct Mortal : Thinker::State {
        using State::State;
        // Goes away together with the state, so a weak_ptr to it shows whether the state was freed
        // without touching the state itself.
        std::shared_ptr<int> life = std::make_shared<int>();
    };
    Thinker& thinker = GiveMind<Thinker>(*m_character, "thinker");
    auto* old = new Mortal(&thinker, "Old");
    const std::weak_ptr<int> life = old->life;
    // The controller takes over the pointer. The next call, with the name alone, starts Old, and
    // the third puts New under the same name while Old still executes.
    thinker.AddTemporaryState("Nod", old);
    thinker.AddTemporaryState("Nod");
    thinker.AddTemporaryState("Nod", new Thinker::State(&thinker, "New"));
    Update(thinker);
    // Has to stop the test on failure, because the next line uses the old state.
    ASSERT_FALSE(life.expired());
    old->SetDone(true);
    // Old ends in this update and may be freed only then. Freed at its replacement, it would have
    // left the controller executing a deleted state.
    Update(thinker);
    EXPECT_TRUE(life.expired());
    thinker.AddTemporaryState("Nod");
    EXPECT_THAT(thinker.TakeLog(), testing::Contains("New begins"));
}

TEST_F(ControllerAITest, QuestCommandsWaitForTheFirstState) {
    // Made and attached by hand instead of through Begin, since startsIdle must be cleared in
    // between.
    Thinker& thinker = m_world.Make<Thinker>("thinker");
    thinker.startsIdle = false;
    thinker.AttachParent(m_character->GetObjectId());
    EXPECT_EQ(thinker.GetExecutingStateName(), nullptr);
    // Without a state the commands are kept, one of each kind: "away" displaces "home" and is
    // displaced by "to the well", while the command to look has a place of its own.
    for (const char* place : {"home", "away"}) thinker.QuestCommandMove(place, 0, {}, false);
    thinker.QuestCommandOrient(7, {}, false);
    thinker.QuestCommandMove("to the well", 0, {}, true);
    EXPECT_THAT(Update(thinker), IsEmpty());
    EXPECT_TRUE(m_character->IsAlive());
    thinker.SetState("Idle");
    thinker.TakeLog();
    // Both are delivered in one update, the look before the move, and the update after that finds
    // nothing left.
    EXPECT_THAT(Update(thinker), ElementsAre("Idle looks at 7", "Idle goes to the well")) << "the last of each kind";
    // The flag comes from the move to the well, the last command given and the only one with true.
    EXPECT_TRUE(thinker.GetAllowQuestInterruptions());
    EXPECT_THAT(Update(thinker), IsEmpty());
}

TEST_F(ControllerAITest, ItGivesBackItsPlaceAtAnEnemyThatItLeaves) {
    Thinker& thinker = Begin();
    const Vec3 nearby = TestWorld::kMiddle + Vec3{10, 0, 0};
    // With a single slot, whoever holds it shuts out everybody else.
    Character& enemy = Spawn({{"numAttackSlots", 1}}, {}, nearby);
    Character& rival = Spawn({}, {}, nearby + Vec3{20, 0, 0});
    // Whether a slot was granted shows in the region of the place. Asking also takes the slot, so
    // the order of the checks matters: the first one gives it to m_character.
    const auto canTakePlace = [&](const Character& attacker) {
        WorldVec3 place;
        enemy.GetAttackSlots().RequestSlot(place, attacker.GetObjectId(), 2, false);
        return place.GetRegion() != nullptr;
    };
    const unsigned id = enemy.GetObjectId();
    thinker.SetState("Fight", ControllerAIStateData::ForEnemy(id));
    EXPECT_TRUE(canTakePlace(*m_character));
    // The enemy stays the same, so the slot is kept through the change of state. Idle comes
    // without an enemy and releases it for the rival.
    thinker.SetState("Flee", ControllerAIStateData::ForEnemy(id));
    EXPECT_FALSE(canTakePlace(rival));
    thinker.SetState("Idle");
    EXPECT_TRUE(canTakePlace(rival));
}

TEST_F(ControllerAITest, AnEventReachesTheActionBeforeTheState) {
    Thinker& thinker = Begin();
    m_world.Frames(11, 100);
    EXPECT_EQ(GetClip(*m_character), "AttackIdle") << "the action plays it again";
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle hears End"));
}

TEST_F(ControllerAITest, DeathCutsEverythingShort) {
    Thinker& thinker = Begin();
    thinker.AddTemporaryState("Look");
    thinker.AddTemporaryState("Shout");
    thinker.TakeLog();
    // Look and Shout are dropped without an end. Idle, whose first end went with the drained log,
    // is in charge again and ends once more. The character has no clip for dying, so Dying passes
    // into Dead within the same frame.
    Kill(*m_character);
    m_world.Frame();
    EXPECT_THAT(thinker.TakeLog(), ElementsAre("Idle ends", "Dying begins", "Dying ends", "Dead begins"));
}

TEST_F(ControllerAITest, ChoosesWhomToHelp) {
    const auto spawn = [&](float distance, int life, float wounds) {
        Character& character = Spawn({{"characterLife", life}}, {}, TestWorld::kMiddle + Vec3{distance, 0, 0});
        m_world.Frame();
        character.SubtractLife(wounds, {}, true, false);
        return &character;
    };
    Thinker& thinker = Begin();
    // Weak keeps 10 of 100, a share of 0.1, and strong keeps 30 of 200, a share of 0.15. Dead
    // loses more than it has.
    Character* const weak = spawn(9, 100, 90);
    Character* const strong = spawn(6, 200, 170);
    Character* const dead = spawn(3, 100, 500);
    Character* const npc = &Spawn<Npc>();
    const std::vector<Character*> all{npc, weak, strong, dead};
    EXPECT_EQ(thinker.FindClosest(all), npc);
    // With this argument the npc is passed over. The dead one at distance 3 still counts as
    // closest, whereas FindStrongest leaves the dead out and returns null if nobody remains.
    EXPECT_EQ(thinker.FindClosest(all, "blessing"), dead);
    EXPECT_EQ(thinker.FindStrongest(all, "blessing"), strong);
    EXPECT_EQ(thinker.FindStrongest({npc, dead}, "blessing"), nullptr);
    EXPECT_EQ(thinker.FindWeakest({npc, strong, weak}, "blessing"), weak) << "by its share of life";
    EXPECT_EQ(thinker.FindClosest({}), nullptr);
}

TEST_F(ControllerAITest, AMindOutlivesItsBody) {
    m_world.Record("records/controllers/player/charactercontrollerstub.dbr", {{"Class", "ControllerBaseCharacter"}});
    m_world.Record("monster mind", {{"Class", "ControllerMonster"}});
    Monster& monster = Spawn<Monster>();
    EXPECT_EQ(monster.Lobotomize(), nullptr);
    auto& mind = GiveMind<ControllerMonster>(monster, "monster mind");
    // Hands the mind back to the caller. The monster keeps a basic controller in its place, which
    // reports the id 0 and isn't handed out by another Lobotomize.
    EXPECT_EQ(monster.Lobotomize(), &mind);
    EXPECT_TRUE(monster.GetControllerAs<ControllerBaseCharacter>());
    EXPECT_EQ(monster.Lobotomize(), nullptr);
    EXPECT_EQ(monster.GetControllerId(), 0u);
}

}  // namespace GAME
