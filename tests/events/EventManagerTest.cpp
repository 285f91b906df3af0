/*
 * Checks which handlers an event reaches, in what order and from which moment on. Listeners append
 * their names to a list that belongs to the test, so one comparison shows both who heard an event
 * and in which order. Reactions that run inside a delivery, and a job on the worker thread, change
 * the set of listeners while events are under way. Each test has a TestWorld in place before its
 * listeners register.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/events/EventManager.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;

struct Ping : GameEvent {
    static constexpr int kNumber = 70;
    int value = 0;
};
// No Listener handles this event, so sending it must leave the list unchanged.
struct Pong : GameEvent {
    static constexpr int kNumber = 200;
};

// Writes its name down for every event that it gets, then does what the test wants.
class Listener {
public:
    Listener(std::vector<std::string>& heard, std::string name, std::function<void()> reaction = {})
        : m_heard(heard), m_name(std::move(name)), m_reaction(std::move(reaction)) {
        m_handler.Register();
    }

    void Leave() { m_handler.UnRegister(); }
    void Return() { m_handler.Register(); }

private:
    void OnPing(const Ping&) {
        m_heard.push_back(m_name);
        // Nothing may touch the members after this call, since the reaction may destroy the
        // listener.
        if (m_reaction) m_reaction();
    }

    std::vector<std::string>& m_heard;
    std::string m_name;
    std::function<void()> m_reaction;
    // Declared last, so it is destroyed first, while the members that OnPing uses still exist.
    EventHandler<Listener, Ping> m_handler{this, &Listener::OnPing};
};

TEST(EventManager, DeliversInTheOrderOfRegistration) {
    TestWorld world;
    std::vector<std::string> heard;
    Listener a(heard, "a"), b(heard, "b"), c(heard, "c");
    a.Return();  // it is there already
    EventManager::Send(Ping{});
    EXPECT_THAT(heard, ElementsAre("a", "b", "c"));

    heard.clear();
    b.Leave();
    b.Leave();
    // Coming back puts a at the end, behind c, instead of at its old place.
    a.Leave();
    a.Return();
    EventManager::Send(Ping{});
    EventManager::Send(Pong{});
    EXPECT_THAT(heard, ElementsAre("c", "a"));
}

TEST(EventManager, HandlersComeAndGoDuringADelivery) {
    TestWorld world;
    std::vector<std::string> heard;
    std::unique_ptr<Listener> first, victim, late;
    bool isFirstTime = true;
    first = std::make_unique<Listener>(heard, "first", [&] {
        // The nested Send below runs this reaction again; the flag lets that second call return at
        // once.
        if (!std::exchange(isFirstTime, false)) return;
        victim.reset();
        late = std::make_unique<Listener>(heard, "late");
        EventManager::Send(Ping{});  // reaches those that are there by now
        // Has to stay the last statement, because it destroys the function object that is running.
        first.reset();
    });
    victim = std::make_unique<Listener>(heard, "victim");
    Listener last(heard, "last");

    EventManager::Send(Ping{});
    // After the outer "first", the nested delivery adds first, last and late. The outer one then
    // goes on with last alone: victim is gone, and late came after it had begun.
    EXPECT_THAT(heard, ElementsAre("first", "first", "last", "late", "last"));
    heard.clear();
    EventManager::Send(Ping{});
    EXPECT_THAT(heard, ElementsAre("last", "late"));
}

TEST(EventManager, ManyWhoLeaveKeepTheOthersInOrder) {
    TestWorld world;
    std::vector<std::string> heard;
    std::vector<std::unique_ptr<Listener>> crowd;
    for (int i = 0; i < 100; ++i) crowd.push_back(std::make_unique<Listener>(heard, std::to_string(i)));
    for (int i = 0; i < 100; ++i)
        if (i % 40 != 7) crowd[i].reset();
    EventManager::Send(Ping{});
    EXPECT_THAT(heard, ElementsAre("7", "47", "87"));
}

// What a job makes must not be reached before the job has ended, and what it throws away never.
TEST(EventManager, HandlersOfAJobWaitForItsEnd) {
    TestWorld world({.workerThread = true});
    std::vector<std::string> heard;
    std::unique_ptr<Listener> made, madeAndTakenAway;
    struct Job : IAsyncJob {
        void Run() override { work(); }
        std::function<void()> work;
    };
    // Passes control between the threads: 1 means that the listeners are made, 2 lets the job end,
    // 3 shows that the next job has run.
    std::atomic<int> step = 0;
    const auto waitFor = [&step](int wanted) {
        while (step < wanted) std::this_thread::yield();
    };
    Job making, afterwards;
    making.work = [&] {
        made = std::make_unique<Listener>(heard, "made");
        madeAndTakenAway = std::make_unique<Listener>(heard, "taken away");
        Listener(heard, "thrown away");
        step = 1;
        waitFor(2);
    };
    afterwards.work = [&] { step = 3; };
    gEngine->GetAsyncWorker()->AddJob(&making);
    gEngine->GetAsyncWorker()->AddJob(&afterwards);

    waitFor(1);
    EventManager::Send(Ping{});
    EXPECT_THAT(heard, ElementsAre());
    // Taken away while its job still runs, so its waiting registration must vanish too.
    madeAndTakenAway.reset();
    step = 2;
    waitFor(3);
    EventManager::Send(Ping{});
    EXPECT_THAT(heard, ElementsAre("made"));
}

TEST(EventManager, ForgottenHandlersDontReachTheNextEngine) {
    std::vector<std::string> heard;
    // Declared before the second world and therefore destroyed after it.
    std::unique_ptr<Listener> forgotten;
    {
        TestWorld world;
        forgotten = std::make_unique<Listener>(heard, "forgotten");
    }
    TestWorld world;
    EventManager::Send(Ping{});
    EXPECT_THAT(heard, ElementsAre());
}

}  // namespace
}  // namespace GAME
