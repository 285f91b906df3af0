#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

namespace GAME::play {

// What a game tells the program that has started it. It lies in memory that both processes share, so the last actions
// are known even after a crash.
class Journal {
public:
    static constexpr int kNumActions = 30;

    static Journal* Create();      // shared with the processes that are forked later
    void Begin(bool tellsAtOnce);  // prints each failure with the last actions

    void NoteFrame(int elapsedMs) {
        m_playedMs += elapsedMs;
        ++m_numFrames;
    }
    void NoteRecords(std::string_view drawnKeys);
    void NoteAction(std::string_view action);
    // `invariant` and `what` are the same for failures with the same cause; `details` tells the rest.
    void Fail(std::string_view invariant, std::string_view what, std::string_view details);

    void Take(const Journal& other);  // of a machine of the same game

    bool TellsAtOnce() const { return m_tellsAtOnce; }
    long GetPlayedMs() const { return m_playedMs; }
    long GetNumFrames() const { return m_numFrames; }
    uint32_t GetCourse() const { return m_course; }                                // a checksum of all actions
    std::string_view GetFailures() const { return {m_failures, m_failuresSize}; }  // a line each, with tabs

private:
    void PrintLastActions() const;
    void Add(std::string_view failures);

    bool m_tellsAtOnce = false;
    long m_playedMs = 0, m_numFrames = 0;
    unsigned m_numActions = 0;
    uint32_t m_course = 0;
    char m_actions[kNumActions][120] = {};
    size_t m_failuresSize = 0;
    char m_failures[1 << 16] = {};
};

}  // namespace GAME::play
