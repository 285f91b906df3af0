#pragma once

#include <chrono>
#include <csignal>
#include <cstdint>
#include <iosfwd>
#include <set>
#include <string>
#include <string_view>

#include "engine/core/Engine.h"
#include "host/HostSettings.h"

namespace GAME::sample {

// One run of the program, which may span several engines: seed and save folder, the pace and count of the frames, the
// faults, and the final summary.
class Run {
public:
    Run(const HostSettings&, std::ostream& out, std::ostream& errors);
    ~Run();  // removes a temporary save folder
    Run(const Run&) = delete;
    Run& operator=(const Run&) = delete;

    const HostSettings& GetSettings() const { return m_settings; }
    const EngineSettings& GetEngineSettings() const { return m_engineSettings; }
    std::ostream& GetOut() const { return m_out; }

    void Fail(std::string_view why);
    bool HasFailed() const { return !m_faults.empty(); }

    static void Interrupt() { s_isInterrupted = 1; }  // may be called by a signal's handler: no frame is left

    bool HasFramesLeft() const {
        return !s_isInterrupted && (m_settings.frames == 0 || m_numFrames < m_settings.frames);
    }
    void BeginFrame() { m_frameStart = Clock::now(); }
    void EndFrame();  // in real-time mode, waits until the step is over

    void NoteEndOfGame();  // call while the world is still loaded
    void PrintSummary() const;

private:
    using Clock = std::chrono::steady_clock;
    using Milliseconds = std::chrono::duration<double, std::milli>;

    void Log(int level, std::string_view text);  // a log line of the engine; levels 1 to 4 count as faults

    inline static volatile std::sig_atomic_t s_isInterrupted = 0;

    const HostSettings m_settings;
    EngineSettings m_engineSettings;
    std::ostream &m_out, &m_errors;
    std::set<std::string, std::less<>> m_faults;  // each is told once

    int m_numFrames = 0;
    Clock::time_point m_frameStart, m_frameDue = Clock::now();
    Milliseconds m_frameTime{0}, m_slowestFrame{0};

    unsigned m_numObjectsMade = 0;
    uint32_t m_endState = 0;
};

}  // namespace GAME::sample
