/*
 * Formats lines and hands them to a channel's listener. Log and LogOnce both end in LogV, which
 * drops a line while the channel is off or the thread's limit is used up.
 */
#include "engine/core/Log.h"

#include <string>
#include <utility>

#include "engine/core/Format.h"

namespace GAME {

static thread_local int* s_linesLeft = nullptr;  // null: no limit

LogLimit::LogLimit(int* linesLeft) : m_outer(std::exchange(s_linesLeft, linesLeft)) {}
LogLimit::~LogLimit() { s_linesLeft = m_outer; }

static bool HasLinesLeft() { return !s_linesLeft || *s_linesLeft > 0; }

void LogChannel::SetListener(Listener listener) {
    CriticalSectionLock lock(m_criticalSection);
    m_listener = std::move(listener);
    m_isOn = m_listener != nullptr;
}

void LogChannel::Log(int level, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    LogV(level, format, arguments);
    va_end(arguments);
}

void LogChannel::LogV(int level, const char* format, va_list arguments) {
    if (!IsOn() || !HasLinesLeft()) return;
    if (s_linesLeft) --*s_linesLeft;
    const std::string text = FormatV(format, arguments);
    CriticalSectionLock lock(m_criticalSection);
    // IsOn was read without the lock, so the listener may have gone since.
    if (m_listener) m_listener(level, text);
}

void LogChannel::LogOnce(int level, const std::string& text) {
    constexpr size_t kMost = 10'000;  // peers can name things too
    CriticalSectionLock lock(m_criticalSection);
    // The insertion comes last: a text refused by the earlier checks isn't remembered and can
    // still be logged later. Log enters the held lock again, which needs it to be recursive.
    if (IsOn() && HasLinesLeft() && m_loggedOnce.size() < kMost && m_loggedOnce.insert(text).second)
        Log(level, "%s", text.c_str());
}

}  // namespace GAME
