/*
 * Drives coroutines that wait for one another: Advance goes down the chain of awaited scripts
 * first, and resumes an outer script only when its inner one has finished. The waiting scripts at
 * the end test their condition before they yield, so one that already holds costs no frame.
 */
#include "host/Script.h"

#include "engine/core/Clock.h"

namespace GAME::sample {

Script::~Script() {
    if (m_handle) m_handle.destroy();
}

bool Script::Advance() {
    if (m_handle.done()) return true;
    Script*& awaited = m_handle.promise().awaited;
    if (awaited && !awaited->Advance()) return false;
    // Cleared before the resume, which may destroy the awaited script or set another.
    awaited = nullptr;
    m_handle.resume();
    return m_handle.done();
}

// The goal of the innermost script that has one.
std::string Script::GetGoal() const {
    const promise_type& state = m_handle.promise();
    const std::string inner = state.awaited ? state.awaited->GetGoal() : "";
    return inner.empty() ? state.goal : inner;
}

// Suspending gives access to the caller's promise; returning false then resumes the caller at
// once.
bool Goal::await_suspend(Script::Handle script) {
    script.promise().goal = std::move(m_words);
    return false;
}

Script Pause(int ms) {
    for (const int end = GetGameTime() + ms; GetGameTime() < end;) co_await NextFrame();
}

Script Until(const char* goal, Condition holds) {
    co_await Goal(goal);
    while (!holds()) co_await NextFrame();
}

Script UntilOrAfter(int longestMs, Condition holds) {
    for (const int end = GetGameTime() + longestMs; GetGameTime() < end && !holds();) co_await NextFrame();
}

}  // namespace GAME::sample
