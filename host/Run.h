#pragma once

#include <chrono>
#include <cstdint>
#include <iosfwd>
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
    bool HasFailed() const { return m_hasFailed; }

    bool HasFramesLeft() const { return m_settings.frames == 0 || m_numFrames < m_settings.frames; }
    void BeginFrame() { m_frameStart = Clock::now(); }
    void EndFrame();  // in real-time mode, waits until the step is over

    void NoteEndOfGame();  // call while the world is still loaded
    void PrintSummary() const;

private:
    using Clock = std::chrono::steady_clock;
    using Milliseconds = std::chrono::duration<double, std::milli>;

    void Log(int level, std::string_view text);  // a log line of the engine; levels 1 to 4 count as faults

    const HostSettings m_settings;
    EngineSettings m_engineSettings;
    std::ostream &m_out, &m_errors;
    bool m_hasFailed = false;

    int m_numFrames = 0;
    Clock::time_point m_frameStart, m_frameDue = Clock::now();
    Milliseconds m_frameTime{0}, m_slowestFrame{0};

    unsigned m_numObjectsMade = 0;
    uint32_t m_endState = 0;
};

}  // namespace GAME::sample
