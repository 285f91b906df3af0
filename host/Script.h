#pragma once

#include <coroutine>
#include <functional>
#include <string>
#include <utility>

namespace GAME::sample {

// A task that spans several frames, written as straight-line code: a coroutine that the host's loop advances once a
// frame. It awaits other scripts or the next frame. Nothing runs before the first Advance, and a script that is
// destroyed simply stops where it is.
class [[nodiscard]] Script {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    struct promise_type {
        Script get_return_object() { return Script(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { throw; }

        Script* awaited = nullptr;  // null: it waits for the next frame
        std::string goal;
    };

    Script(Script&& other) noexcept : m_handle(std::exchange(other.m_handle, {})) {}
    ~Script();

    bool Advance();               // runs as far as it can in this frame; true: it has finished
    std::string GetGoal() const;  // what it waits for, in words

    bool await_ready() { return Advance(); }
    void await_suspend(Handle caller) { caller.promise().awaited = this; }
    void await_resume() {}

private:
    explicit Script(Handle handle) : m_handle(handle) {}

    Handle m_handle;
};

// co_await Goal("the gate to open") sets the description of what the script waits for, and continues at once.
class Goal {
public:
    explicit Goal(std::string words) : m_words(std::move(words)) {}

    bool await_ready() { return false; }
    bool await_suspend(Script::Handle script);
    void await_resume() {}

private:
    std::string m_words;
};

using NextFrame = std::suspend_always;
using Condition = std::function<bool()>;

Script Pause(int ms);                       // of game time
Script Until(const char* goal, Condition);  // waits until the condition holds or the scene times out
Script UntilOrAfter(int longestMs, Condition);

}  // namespace GAME::sample
