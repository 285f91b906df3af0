/*
 * Keeps the course of a game in one block of fixed size, with no pointers into a process's own
 * memory, so that another process can read it. A ring holds the latest actions, failures pile up
 * as lines of text, and a checksum takes in the drawn keys and each action. Begin clears
 * everything, so it has to come before the notes.
 */
#include "tests/play/Journal.h"

#include <sys/mman.h>

#include <algorithm>
#include <new>

#include "engine/data/Text.h"

namespace GAME::play {

Journal* Journal::Create() {
    void* memory = mmap(nullptr, sizeof(Journal), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    return memory == MAP_FAILED ? nullptr : new (memory) Journal;
}

void Journal::Begin(bool tellsAtOnce) {
    *this = {};
    m_tellsAtOnce = tellsAtOnce;
}

void Journal::NoteRecords(std::string_view drawnKeys) {
    if (m_tellsAtOnce) std::printf("The records have %.*s.\n\n", static_cast<int>(drawnKeys.size()), drawnKeys.data());
    m_course += HashString(std::string(drawnKeys));
}

void Journal::NoteAction(std::string_view action) {
    // The counter runs on and its remainder picks the slot, so the 31st action overwrites the
    // first.
    char* line = m_actions[m_numActions++ % kNumActions];
    std::snprintf(line, sizeof m_actions[0], "%9.3f s  %.*s", static_cast<double>(m_playedMs) / 1000,
                  static_cast<int>(action.size()), action.data());
    m_course = m_course * 31 + HashString(line);
}

void Journal::Fail(std::string_view invariant, std::string_view what, std::string_view details) {
    if (m_tellsAtOnce) {
        PrintLastActions();
        std::printf("%9.3f s  FAILED: %s: %s (%s)\n\n", static_cast<double>(m_playedMs) / 1000,
                    std::string(invariant).c_str(), std::string(what).c_str(), std::string(details).c_str());
        std::fflush(stdout);
    }
    char time[20];
    std::snprintf(time, sizeof time, "%.3f", static_cast<double>(m_playedMs) / 1000);
    std::string line;
    for (const std::string_view part : {invariant, what, std::string_view(time), details}) line.append(part) += '\t';
    std::ranges::replace(line, '\n', ' ');
    // The last part's tab becomes the end of the line; line breaks inside the parts are already
    // spaces.
    line.back() = '\n';
    Add(line);
}

void Journal::Take(const Journal& other) {
    Add(other.GetFailures());
    m_course += other.m_course;
    m_playedMs = std::max(m_playedMs, other.m_playedMs);
    m_numFrames = std::max(m_numFrames, other.m_numFrames);
}

void Journal::Add(std::string_view lines) {
    // Lines that don't fit are dropped whole, never cut.
    if (m_failuresSize + lines.size() > sizeof m_failures) return;
    std::ranges::copy(lines, m_failures + m_failuresSize);
    m_failuresSize += lines.size();
}

void Journal::PrintLastActions() const {
    // After 35 actions this starts at 5 and prints the last 30, oldest first.
    const unsigned first = m_numActions > kNumActions ? m_numActions - kNumActions : 0;
    for (unsigned i = first; i < m_numActions; ++i) std::printf("%s\n", m_actions[i % kNumActions]);
}

}  // namespace GAME::play
