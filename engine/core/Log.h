#pragma once

#include <atomic>
#include <cstdarg>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_set>

#include "engine/core/Lock.h"

namespace GAME {

// The log levels. They are categories of lines rather than degrees of severity.
constexpr int kLogInfo = 0;     // normal events
constexpr int kLogFailure = 1;  // something couldn't be loaded, made or saved
constexpr int kLogInvalid = 2;  // an object id or a change of state that isn't valid
constexpr int kLogScript = 4;   // a Lua function is missing or has failed
constexpr int kLogDetail = 6;   // details for debugging

// One stream of log text. Works from every thread. Text from data, scripts and peers is an argument, never the format.
class LogChannel {
public:
    using Listener = std::function<void(int level, std::string_view text)>;

    // Whether a listener is set; check it before building many lines.
    bool IsOn() const { return m_isOn.load(std::memory_order_relaxed); }
    void SetListener(Listener listener);  // an empty listener turns the channel off

    void Log(int level, const char* format, ...) __attribute__((format(printf, 3, 4)));
    void LogV(int level, const char* format, va_list arguments);
    void LogOnce(int level, const std::string& text);  // skips a text that LogOnce has logged before

private:
    std::atomic<bool> m_isOn = false;
    CriticalSection m_criticalSection;
    Listener m_listener;
    std::unordered_set<std::string> m_loggedOnce;
};

// While one exists, its thread logs no more than the lines that are left. An inner one holds in place of the outer one.
class LogLimit {
public:
    explicit LogLimit(int* linesLeft);  // null: no limit
    ~LogLimit();
    LogLimit(const LogLimit&) = delete;
    LogLimit& operator=(const LogLimit&) = delete;

private:
    int* m_outer;
};

}  // namespace GAME
