/*
 * Keeps two millisecond clocks: game time, which moves only when AdvanceTime or SetGameTime is
 * called, and machine time, which follows the steady clock until a test sets it. GameTimer stores
 * moments of game time and measures through GetGameTimeSince.
 */
#include "engine/core/Clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <limits>

namespace GAME {

namespace {

std::atomic<int> s_gameTime = 0;
std::atomic<unsigned> s_setMachineTime = 0;
std::atomic<bool> s_machineTimeIsSet = false;

}  // namespace

int GetGameTime() { return s_gameTime.load(std::memory_order_relaxed); }

int GetGameTimeSince(int time) {
    // Unsigned subtraction survives the wrap: from 2147483647 to -2147483648 is 1 ms.
    const unsigned elapsed = static_cast<unsigned>(GetGameTime()) - static_cast<unsigned>(time);
    // A time later than now gives a huge difference, which is capped here instead of turning
    // negative.
    return static_cast<int>(std::min<unsigned>(elapsed, std::numeric_limits<int>::max()));
}

unsigned GetMachineTime() {
    if (s_machineTimeIsSet) return s_setMachineTime;
    using namespace std::chrono;
    return static_cast<unsigned>(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

void AdvanceTime(int elapsedMs, bool paused) {
    if (!paused) s_gameTime += elapsedMs;
    if (s_machineTimeIsSet) s_setMachineTime += static_cast<unsigned>(elapsedMs);
}

void SetGameTime(int ms) { s_gameTime = ms; }

void SetMachineTime(unsigned ms) {
    // Stored before the flag, so a thread that sees the flag also sees this value.
    s_setMachineTime = ms;
    s_machineTimeIsSet = true;
}

void UseRealMachineTime() { s_machineTimeIsSet = false; }

void GameTimer::Reset() {
    m_start = m_lastUpdate = GetGameTime();
    m_elapsed = 0;
}

void GameTimer::Update(bool) {
    m_elapsed = GetGameTimeSince(m_lastUpdate);
    m_lastUpdate = GetGameTime();
}

int GameTimer::GetTotalTime() const { return GetGameTimeSince(m_start); }

}  // namespace GAME
