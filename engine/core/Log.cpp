#include "engine/core/Log.h"

#include <cstdio>
#include <string>
#include <utility>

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
    va_list again;
    va_copy(again, arguments);
    char shortText[512];
    const int length = std::vsnprintf(shortText, sizeof shortText, format, arguments);
    std::string longText;
    if (length >= static_cast<int>(sizeof shortText)) {
        longText.resize(static_cast<size_t>(length) + 1);
        std::vsnprintf(longText.data(), longText.size(), format, again);
    }
    va_end(again);
    if (length < 0) return;

    CriticalSectionLock lock(m_criticalSection);
    const char* text = longText.empty() ? shortText : longText.c_str();
    if (m_listener) m_listener(level, std::string_view(text, static_cast<size_t>(length)));
}

void LogChannel::LogOnce(int level, const std::string& text) {
    constexpr size_t kMost = 10'000;  // peers can name things too
    CriticalSectionLock lock(m_criticalSection);
    if (IsOn() && HasLinesLeft() && m_loggedOnce.size() < kMost && m_loggedOnce.insert(text).second)
        Log(level, "%s", text.c_str());
}

}  // namespace GAME
