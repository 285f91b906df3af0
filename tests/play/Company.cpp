/*
 * Runs one game as two or three processes that share a block of views and talk over pairs of
 * connection ends. The parent builds the Company before it forks, so each child starts with the
 * same pairs and the same state of the random engines, and the machines agree on the plan without
 * a message. Each child drops the ends that are not its own and plays, while the parent waits for
 * them in turn, gathers their journals and loads each seat's last save.
 */
#include "tests/play/Company.h"

#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <new>

#include "tests/play/RandomPlayer.h"

namespace GAME::play {

const View::Thing* View::Find(unsigned id) const {
    const Thing* end = things + numThings;
    const Thing* found = std::find_if(things, end, [&](const Thing& thing) { return thing.id == id; });
    return found == end ? nullptr : found;
}

// Unused slots hold 0, so an id of 0 counts as loaded while a slot is free.
bool View::HasLoaded(unsigned regionId) const {
    return std::ranges::find(loadedRegions, regionId) != std::end(loadedRegions);
}

Company::Company(unsigned seed, bool isDedicated)
    : m_seed(seed),
      m_numSeats(2 + static_cast<int>(seed % 2)),
      m_isDedicated(isDedicated),
      m_plan(seed),
      m_rhythm(seed + 1) {
    m_latency = static_cast<int>(m_plan.Pick(5));
    // Shared memory stays common after the fork, whereas plain members such as m_visits become a
    // separate copy in each process.
    void* memory = mmap(nullptr, sizeof(View) * kMostSeats, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    m_views = new (memory) View[kMostSeats];
    for (int seat = 1; seat < m_numSeats; ++seat) {
        for (auto& line : m_lines[seat]) line = Connection::Pair();
    }
}

std::string Company::Describe() const {
    return std::to_string(m_numSeats) + (m_isDedicated ? " machines with a dedicated server" : " machines") +
           ", a latency of " + std::to_string(m_latency) + " frames";
}

// Draws from m_plan alone and branches only on what earlier draws decided, so the copies stay in
// step as long as each machine calls this equally often.
Company::Round Company::DrawRound() {
    Round round{.playFrames = 400 + static_cast<int>(m_plan.Pick(1600))};
    round.comesAt.fill(-1);
    round.leavesAt.fill(-1);
    const auto pickFrame = [&](int lastFrame) { return static_cast<int>(m_plan.Pick(static_cast<size_t>(lastFrame))); };
    for (int seat = 1; seat < m_numSeats; ++seat) {
        if (m_isKilled[seat]) continue;
        const bool changes = !m_isHere[seat] || m_plan.Is(35);
        // In a round of 400 frames, a guest comes or leaves in one of the frames 0 to 199.
        if (changes) (m_isHere[seat] ? round.leavesAt : round.comesAt)[seat] = pickFrame(round.playFrames / 2);
        m_isHere[seat] ^= changes;
    }
    const int victim = static_cast<int>(m_plan.Pick(static_cast<size_t>(m_numSeats)));
    if (m_plan.Is(20) && m_isHere[victim] && !m_isKilled[victim]) {
        constexpr int kNoticeFrames = 20;  // the others notice it while they play
        round.killedSeat = victim;
        round.leavesAt[victim] = pickFrame(round.playFrames - kNoticeFrames);
        m_isKilled[victim] = true;
    }
    return round;
}

int Company::DrawFrameTime() {
    constexpr int kFrameTimes[] = {7, 16, 16, 33, 33, 50, 100};
    // A pace lasts 500 frames on average; a single long frame, drawn below, leaves it unchanged.
    if (m_rhythm.Pick(500) == 0) m_frameMs = m_rhythm.From(kFrameTimes);
    return m_rhythm.Is(1) ? m_rhythm.Time(m_frameMs, 500) : m_frameMs;
}

// Server and guest count visits in their own processes, so the ends match only if both take one
// for each visit, at most kMostVisits per seat.
std::unique_ptr<Connection> Company::TakeServerEnd(int seat) {
    std::unique_ptr<Connection> end = std::move(m_lines[seat][m_visits[seat]++].first);
    // The guest sees what the server did so many frames ago. They are sent only here, because a used end that another
    // process closes would swallow what the guest has sent.
    for (int i = 0; i < m_latency; ++i) {
        end->BeginFrame();
        end->Flush();
    }
    return end;
}

std::unique_ptr<Connection> Company::TakeGuestEnd(int seat) {
    return std::move(m_lines[seat][m_visits[seat]++].second);
}

// A fork copies every end, and the other side notices a closed one only when no process holds it
// any more. Seat 0 keeps the server ends, a guest its own, and -1 none.
void Company::KeepEndsOf(int seat) {
    for (int guest = 1; guest < m_numSeats; ++guest) {
        for (auto& [serverEnd, guestEnd] : m_lines[guest]) {
            if (seat != 0) serverEnd.reset();
            if (seat != guest) guestEnd.reset();
        }
    }
}

void PlayTogether(unsigned seed, const std::string& dataFolder, const std::string& userFolder, Journal& journal) {
    Company company(seed, /*isDedicated=*/seed % 3 == 0);
    const auto getSaves = [&](int seat) { return userFolder + "/seat" + std::to_string(seat); };
    std::vector<std::pair<pid_t, Journal*>> machines;
    for (int seat = 0; seat < company.GetNumSeats(); ++seat) {
        Journal* own = Journal::Create();
        own->Begin(journal.TellsAtOnce());
        own->NoteAction("machine " + std::to_string(seat) + " of " + company.Describe());
        std::filesystem::create_directories(getSaves(seat));
        const pid_t child = fork();
        if (child == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            company.KeepEndsOf(seat);
            PlayGame(seed * 10 + static_cast<unsigned>(seat), dataFolder, getSaves(seat), *own, &company, seat);
            std::_Exit(0);
        }
        machines.emplace_back(child, own);
    }
    // Only after the last fork, or later machines would inherit no ends.
    company.KeepEndsOf(-1);
    for (const auto& [child, own] : machines) {
        int status = 0;
        waitpid(child, &status, 0);
        if (status != 0)
            own->Fail("the program runs", WIFSIGNALED(status) ? strsignal(WTERMSIG(status)) : "it exits", "");
        journal.Take(*own);
    }
    for (int seat = 0; seat < company.GetNumSeats(); ++seat) LoadLastSave(dataFolder, getSaves(seat), journal, seat);
}

}  // namespace GAME::play
