/*
 * Checks that the handler keeps its order when actions start, stop or replace one another from
 * inside their own calls. Each step writes a line to a shared log before and after it runs the
 * test's script, and another when it is destroyed, so the log shows the nesting of calls as well
 * as the moment of deletion. A replaced action must live until its own call has returned, and a
 * chain of starts must come to an end.
 */
#include <gmock/gmock.h>

#include <functional>

#include "engine/objects/Name.h"
#include "game/character/actions/CharacterActionBase.h"
#include "game/character/actions/CharacterActionHandler.h"

using testing::ElementsAre;

namespace GAME {
namespace {

class CharacterActionHandlerTest : public testing::Test {
protected:
    using Script = std::function<void()>;

    // Writes down what is done with it, and does in between what the test wants.
    class Step final : public CharacterActionBase {
    public:
        Step(std::vector<std::string>& log, const std::string& name, Script onStart, Script onEvent, Script onEnd)
            : CharacterActionBase(0),
              m_log(log),
              m_name(name),
              m_onStart(onStart),
              m_onEvent(onEvent),
              m_onEnd(onEnd) {}
        ~Step() override { m_log.push_back(m_name + " is gone"); }

        void Execute() override { Do("starts", m_onStart); }
        void AnimationCallback(const Name&) override { Do("hears", m_onEvent); }
        void Finish() override {
            CharacterActionBase::Finish();
            Do("ends", m_onEnd);
        }

    private:
        void Do(const char* what, const Script& script) {
            m_log.push_back(m_name + " " + what);
            // Without a script there is no "returns" line, so plain steps leave one line for each
            // call.
            if (!script) return;
            script();
            m_log.push_back(m_name + " returns");  // of freed memory, if the handler had let it go
        }

        std::vector<std::string>& m_log;
        std::string m_name;
        Script m_onStart, m_onEvent, m_onEnd;
    };

    void Run(const std::string& name, Script onStart = {}, Script onEvent = {}, Script onEnd = {}) {
        // Nested calls bring a full budget of their own, yet the whole chain below is expected to
        // stay within a single one.
        int budget = CharacterActionHandler::kMaxStarts;
        m_handler.Execute(new Step(m_log, name, onStart, onEvent, onEnd), budget);
    }

    // Declared before the handler and so destroyed after it: a step that the handler still holds
    // writes its last line into this.
    std::vector<std::string> m_log;
    CharacterActionHandler m_handler;
};

TEST_F(CharacterActionHandlerTest, AStartDuringAStartWaitsForItsTurn) {
    Run("A", [this] { Run("B"); });
    EXPECT_THAT(m_log, ElementsAre("A starts", "A returns", "A ends", "B starts", "A is gone"));
    EXPECT_TRUE(m_handler.IsActive());
}

TEST_F(CharacterActionHandlerTest, AnActionIsReplacedFromItsOwnCallback) {
    Run("A", {}, [this] { Run("B"); });
    m_handler.AnimationCallback("Hit");
    // Unlike during a start, B begins at once, while A's callback is still on the stack. Only the
    // deletion of A is put off.
    EXPECT_THAT(m_log, ElementsAre("A starts", "A hears", "A ends", "B starts", "A returns", "A is gone"));
}

TEST_F(CharacterActionHandlerTest, AnActionThatEndsMayOrderTheNextOne) {
    bool hasOrdered = false;
    Run("A", {}, {}, [&] {
        // The exchange lets A order B once, however often it is ended. B is ordered while C is
        // about to start, so C starts first and is then replaced.
        if (!std::exchange(hasOrdered, true)) Run("B");
    });
    Run("C");
    EXPECT_THAT(m_log, ElementsAre("A starts", "A ends", "A returns", "C starts", "C ends", "B starts", "A is gone",
                                   "C is gone"));
}

TEST_F(CharacterActionHandlerTest, AnActionIsStoppedDuringItsStart) {
    Run("A", [this] {
        m_handler.Stop();
        EXPECT_FALSE(m_handler.IsActive());
    });
    // Nothing is left to stop or to call back: a second "A ends" or an "A hears" would show up in
    // the log.
    m_handler.Stop();
    m_handler.AnimationCallback("Hit");
    EXPECT_THAT(m_log, ElementsAre("A starts", "A ends", "A returns", "A is gone"));
}

TEST_F(CharacterActionHandlerTest, AChainOfActionsEnds) {
    int numStarts = 0;
    Script startNext = [&] {
        ++numStarts;
        Run("next", startNext);
    };
    startNext();
    // The first count comes from the call by hand, the others from one start each. So kMaxStarts
    // steps have started, and the last one ordered is deleted without a start.
    EXPECT_EQ(numStarts, 1 + CharacterActionHandler::kMaxStarts);
    EXPECT_EQ(std::ranges::count(m_log, "next is gone"), CharacterActionHandler::kMaxStarts) << "but the running one";
    Run("another");
    EXPECT_EQ(m_log.back(), "next is gone") << "it works on";
}

}  // namespace
}  // namespace GAME
