#pragma once

#include <atomic>
#include <cstdarg>
#include <functional>
#include <string_view>

#include "engine/core/Lock.h"

namespace GAME {

// One stream of log text. Works from every thread. Text from data, scripts and peers is an argument, never the format.
class LogChannel {
public:
    using Listener = std::function<void(int level, std::string_view text)>;

    // Whether anybody listens; callers that would build many lines ask first.
    bool IsOn() const { return m_isOn.load(std::memory_order_relaxed); }
    void SetListener(Listener listener);  // an empty one: nobody listens

    void Log(int level, const char* format, ...) __attribute__((format(printf, 3, 4)));
    void LogV(int level, const char* format, va_list arguments);

private:
    std::atomic<bool> m_isOn = false;
    CriticalSection m_criticalSection;
    Listener m_listener;
};

}  // namespace GAME
