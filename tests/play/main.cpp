// Plays games by chance and asks afterwards whether everything still works.
//
//     test_play 17            plays the game of seed 17, and tells what failed and what was done before
//     test_play 1-400         plays many, side by side, and counts the failures by their cause
//     test_play --hours 200   plays on from seed 1 for that many hours of game time
//     test_play --together 17 plays on two or three machines
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <iostream>
#include <map>
#include <thread>

#include "tests/play/DrawnQuests.h"
#include "tests/play/PlayData.h"
#include "tests/play/RandomPlayer.h"

namespace GAME::play {
namespace {

// Runs games by their seeds, each in a child process, and sums up how they failed. The arguments
// become Settings, from which Season starts the children, waits for them one by one and prints the
// causes at the end. Parent and child share a Journal: the child writes its course and failures
// there, and the parent reads them once the child has ended, adding a failure of its own after a
// crash or a hang. The journals and the errands must exist before the first game begins.
void PlayAlone(unsigned seed, const std::string& dataFolder, const std::string& userFolder, Journal& journal) {
    PlayGame(seed, dataFolder, userFolder, journal);
}

struct Settings {
    unsigned firstSeed = 1, lastSeed = 20;
    bool isTogether = false;
    double hours = 0;  // 0: up to the last seed
    // The library may answer 0 if it doesn't know the number, hence the lower bound.
    unsigned jobs = std::max(std::thread::hardware_concurrency(), 1u);
};

class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp writes the real name over the six X, so m_path holds the folder's path
        // afterwards.
        m_path = (std::filesystem::temp_directory_path() / "play-XXXXXX").string();
        if (!mkdtemp(m_path.data())) throw std::runtime_error("no folder " + m_path);
    }
    ~TemporaryFolder() {
        // With an error code, a file that can't be removed doesn't throw out of the destructor.
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    const std::string& GetPath() const { return m_path; }

private:
    std::string m_path;
};

// Plays each game in a process of its own, so that a crash or an endless loop is a failure like any other.
class Season {
public:
    explicit Season(const Settings& settings) : m_settings(settings) {
        for (unsigned i = 0; i < settings.jobs; ++i) m_journals.push_back(Journal::Create());
        // Written once, before any game; each child then reads the same errands for its own data.
        WriteErrands(GetErrands());
    }

    int Play() {
        const auto start = std::chrono::steady_clock::now();
        unsigned seed = m_settings.firstSeed;
        // With hours given the last seed plays no part. Hours grow only when a game ends, so the
        // games still running are not counted yet.
        const auto isOver = [&] {
            return m_settings.hours > 0 ? GetHours() >= m_settings.hours : seed > m_settings.lastSeed;
        };
        // The games that run when the season is over are still awaited, so their failures count as
        // well.
        while (!isOver() || !m_games.empty()) {
            while (!isOver() && m_games.size() < m_journals.size()) Begin(seed++);
            AwaitOne();
        }
        Print(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        return m_causes.empty() ? 0 : 1;
    }

private:
    struct Game {
        unsigned seed;
        Journal* journal;
    };
    struct Cause {
        int count = 0;
        std::string example;  // the seed and the details of the first failure
    };
    // Processor time and not time by the clock, so a busy machine doesn't make a game late.
    static constexpr rlim_t kMostSeconds = 120;  // of processor time

    std::string GetFolder(unsigned seed) const { return m_folder.GetPath() + "/" + std::to_string(seed); }
    std::string GetErrands() const { return m_folder.GetPath() + "/errands"; }
    double GetHours() const { return static_cast<double>(m_playedMs) / 3'600'000; }
    bool IsSingle() const { return m_settings.hours == 0 && m_settings.firstSeed == m_settings.lastSeed; }

    void Begin(unsigned seed) {
        Journal* journal = m_journals.back();
        m_journals.pop_back();
        // A journal tells at once only when a single seed is played, or the games would talk
        // across each other.
        journal->Begin(/*tellsAtOnce=*/IsSingle());
        // Text still in the buffer would be copied into the child by the fork, and could appear
        // twice.
        std::cout.flush();
        const pid_t child = fork();
        if (child == 0) {
            // The limits are set in the child, so they bind this game and not the parent.
            const rlimit limit{kMostSeconds, kMostSeconds};
            setrlimit(RLIMIT_CPU, &limit);
            const rlimit noCore{0, 0};
            setrlimit(RLIMIT_CORE, &noCore);
            const std::string folder = GetFolder(seed), saves = folder + "/saves", data = folder + "/data";
            std::filesystem::create_directories(saves);
            journal->NoteRecords(WriteData(data, GetErrands(), seed));
            const auto play = m_settings.isTogether ? PlayTogether : PlayAlone;
            play(seed, data, saves, *journal);
            // The child must end here. If it returned, it would go on in the parent's loop and
            // start games itself; _Exit also leaves out the exit handlers that it has inherited.
            std::_Exit(0);
        }
        m_games[child] = {seed, journal};
    }

    void AwaitOne() {
        int status = 0;
        const auto ended = m_games.find(wait(&status));
        if (ended == m_games.end()) return;
        // Copied out first, as the entry is gone after the erase.
        const auto [seed, journal] = ended->second;
        m_games.erase(ended);
        if (WIFSIGNALED(status)) {
            // These two signals are what a process gets when it has used up its processor time, so
            // they are told as a hang. Any other signal is told by its name.
            const bool isLate = WTERMSIG(status) == SIGKILL || WTERMSIG(status) == SIGXCPU;
            journal->Fail("the program runs", isLate ? "it hangs" : strsignal(WTERMSIG(status)), "");
        } else if (status != 0) {
            journal->Fail("the program runs", "it exits", std::to_string(WEXITSTATUS(status)));
        }
        m_playedMs += journal->GetPlayedMs();
        m_numFrames += journal->GetNumFrames();
        // A sum comes out the same in whatever order the games end, and an unsigned one may wrap
        // around.
        m_course += journal->GetCourse();
        Count(seed, *journal);
        std::filesystem::remove_all(GetFolder(seed));
        // The journal goes back only after everything was read from it, since the next game begins
        // it anew.
        m_journals.push_back(journal);
    }

    void Count(unsigned seed, const Journal& journal) {
        // Each failure is a line of four fields parted by tabs: invariant, what, time and details.
        // The details come last and are read to the end of the line, so they may hold tabs
        // themselves.
        std::istringstream failures{std::string(journal.GetFailures())};
        for (std::string line; std::getline(failures, line);) {
            std::istringstream fields(line);
            std::string invariant, what, time, details;
            std::getline(fields, invariant, '\t');
            std::getline(fields, what, '\t');
            std::getline(fields, time, '\t');
            std::getline(fields, details);
            Cause& cause = m_causes[invariant][what];
            // Only the first failure of a cause gives the example, such as "seed 17 at 12 s: " and
            // its details.
            if (cause.count++ == 0) cause.example = "seed " + std::to_string(seed) + " at " + time + " s: " + details;
        }
    }

    void Print(double seconds) const {
        for (const auto& [invariant, causes] : m_causes) {
            std::cout << '\n' << invariant << '\n';
            for (const auto& [what, cause] : causes)
                std::cout << "  " << cause.count << " x " << what << "\n        " << cause.example << '\n';
        }
        std::printf("\n%.1f hours of play in %.0f s, %.0f frames a second\ncourse %08x\n", GetHours(), seconds,
                    static_cast<double>(m_numFrames) / seconds, m_course);
    }

    Settings m_settings;
    TemporaryFolder m_folder;
    std::vector<Journal*> m_journals;  // of no game at present
    std::map<pid_t, Game> m_games;
    std::map<std::string, std::map<std::string, Cause>> m_causes;  // by invariant
    long m_playedMs = 0, m_numFrames = 0;
    uint32_t m_course = 0;  // the same whenever the same games are played, and all go the same way
};

Settings ReadArguments(int argc, char** argv) {
    Settings settings;
    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        // An option that needs a number but comes last falls through to the seeds, and ends with
        // the usage.
        if (argument == "--hours" && i + 1 < argc) {
            settings.hours = std::atof(argv[++i]);
        } else if (argument == "--together") {
            settings.isTogether = true;
        } else if (argument == "--jobs" && i + 1 < argc) {
            settings.jobs = static_cast<unsigned>(std::max(std::atoi(argv[++i]), 1));
        } else {
            // For "17" one number is read and the last seed becomes the first; "1-400" gives both.
            // The test for a leading minus is needed because %u also accepts a sign.
            const int numSeeds = std::sscanf(argument.c_str(), "%u-%u", &settings.firstSeed, &settings.lastSeed);
            if (argument[0] == '-' || numSeeds < 1) {
                std::puts("usage: test_play [--together] [--jobs N] [--hours N] [SEED | FIRST-LAST]");
                std::exit(2);
            }
            if (numSeeds == 1) settings.lastSeed = settings.firstSeed;
        }
    }
    return settings;
}

}  // namespace
}  // namespace GAME::play

int main(int argc, char** argv) {
    using namespace GAME::play;
    // The season lives until Play has returned, and then removes its folder. The program ends with
    // 0 if nothing failed and with 1 otherwise, while wrong arguments end it with 2 before any
    // folder is made.
    return Season(ReadArguments(argc, argv)).Play();
}
