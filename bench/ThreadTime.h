#pragma once

#include <ctime>

namespace GAME {

// The processor time that this thread has used, so that other programs on the machine don't count.
inline double GetThreadMs() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

}  // namespace GAME
