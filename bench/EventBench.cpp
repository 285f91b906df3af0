/*
 * Times one event sent to 1,000 registered listeners, and as many small sums made through plain
 * virtual calls. A Listener registers its handler when it is made, so that the send in the timed
 * loop reaches its OnTick. Making and registering come before the loop and aren't timed.
 */
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "engine/events/EventManager.h"

namespace GAME {
namespace {

constexpr int kHandlers = 1000;

struct Tick : GameEvent {
    static constexpr int kNumber = 90;
    int value = 1;
};

class Listener {
public:
    Listener() { m_handler.Register(); }

private:
    void OnTick(const Tick& tick) { m_sum += tick.value; }

    int m_sum = 0;
    EventHandler<Listener, Tick> m_handler{this, &Listener::OnTick};
};

// Two classes, so that the compiler can't turn the calls into plain ones.
struct Called {
    virtual ~Called() = default;
    virtual void Call(const Tick& tick) = 0;
    int sum = 0;
};
struct Adding : Called {
    void Call(const Tick& tick) override { sum += tick.value; }
};
struct Taking : Called {
    void Call(const Tick& tick) override { sum -= tick.value; }
};

void EventTo1000Handlers(benchmark::State& state) {
    std::vector<std::unique_ptr<Listener>> listeners;
    // Held by pointer, because each handler is given the address of its listener, which mustn't
    // move when the vector grows.
    for (int i = 0; i < kHandlers; ++i) listeners.push_back(std::make_unique<Listener>());
    for (auto _ : state) EventManager::Send(Tick{});
}
BENCHMARK(EventTo1000Handlers);

// The yardstick: the same work through plain virtual calls. The event may take 3 times as long.
void Yardstick1000VirtualCalls(benchmark::State& state) {
    std::vector<std::unique_ptr<Called>> called;
    for (int i = 0; i < kHandlers; ++i) {
        if (i % 2 == 0)
            called.push_back(std::make_unique<Adding>());
        else
            called.push_back(std::make_unique<Taking>());
    }
    // Together with ClobberMemory this makes the compiler assume that the objects are seen
    // elsewhere, so it has to store the sums in each round.
    benchmark::DoNotOptimize(called.data());
    const Tick tick;
    for (auto _ : state) {
        for (const auto& object : called) object->Call(tick);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(Yardstick1000VirtualCalls);

}  // namespace
}  // namespace GAME
