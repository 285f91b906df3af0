/*
 * Keeps the books of a program run: settles the seed and the folders, times and paces the frames,
 * collects faults, and condenses the end of each game into a checksum. The engine's log lines come
 * in through a listener that holds this object's address, so the object must outlive the engines
 * made from its settings. BeginFrame and EndFrame have to be called in pairs, and the summary
 * shows whatever has been noted up to then.
 */
#include "host/Run.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <ostream>
#include <random>
#include <thread>

#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/EntryPoints.h"

namespace GAME::sample {
namespace {

// The remainder lies between 0 and 99998, so adding 1 gives 1 to 99999 and never 0, which in the
// settings means that a seed is to be drawn.
unsigned DrawSeed() {
    constexpr unsigned kEasyToType = 99999;
    return std::random_device()() % kEasyToType + 1;
}

// After a failure the returned folder doesn't exist, which Engine::CheckFolders reports.
std::string MakeTemporaryFolder() {
    std::error_code error;
    std::string name = std::filesystem::temp_directory_path(error) / "veldmoor-XXXXXX";
    // mkdtemp replaces the six X inside name itself and returns null on failure. Nothing can be
    // created below /dev/null, so the fallback path can't exist.
    return !error && mkdtemp(name.data()) ? name : "/dev/null/veldmoor";
}

}  // namespace

Run::Run(const HostSettings& settings, std::ostream& out, std::ostream& errors)
    : m_settings(settings),
      m_engineSettings{.dataFolder = settings.dataFolder,
                       .userFolder = settings.saveFolder.empty() ? MakeTemporaryFolder() : settings.saveFolder,
                       .workerThread = false,  // a thread would make the runs differ in timing
                       .seed = settings.seed != 0 ? static_cast<unsigned>(settings.seed) : DrawSeed(),
                       .logListener = [this](int level, std::string_view text) { Log(level, text); }},
      m_out(out),
      m_errors(errors) {
    if (settings.combatLog) gLogCombat.SetListener([&errors](int, std::string_view text) { errors << text; });
}

Run::~Run() {
    // The listener refers to the error stream and gLogCombat outlives this object, so it has to be
    // taken off here.
    gLogCombat.SetListener({});
    std::error_code ignored;
    // An empty setting means that the constructor made the folder; one that the settings name is
    // kept.
    if (m_settings.saveFolder.empty()) std::filesystem::remove_all(m_engineSettings.userFolder, ignored);
}

void Run::Log(int level, std::string_view text) {
    // These levels are faults whatever logLevel says, and going through Fail prints a repeated
    // text once.
    if (level >= kLogFailure && level <= kLogScript) return Fail(text);
    if (level >= m_settings.logLevel) m_errors << text << '\n';
}

void Run::Fail(std::string_view why) {
    if (m_faults.emplace(why).second) m_errors << why << '\n';
}

void Run::EndFrame() {
    // Taken before the wait below, so that sleeping doesn't count as frame time.
    const Clock::time_point now = Clock::now();
    ++m_numFrames;
    m_frameTime += now - m_frameStart;
    m_slowestFrame = std::max<Milliseconds>(m_slowestFrame, now - m_frameStart);
    if (!m_settings.realtime && !m_settings.serve && !m_settings.join) return;
    // Counting from the last due time keeps the pace even. With a step of 20 ms and a last due
    // time of 100, a frame that ends at 107 waits until 120; one that ends at 150 goes on at once,
    // and the lost 30 ms aren't caught up.
    m_frameDue = std::max(m_frameDue + std::chrono::milliseconds(m_settings.step), now);
    std::this_thread::sleep_until(m_frameDue);
}

// A checksum of every character's position and life, and of the next random number: identical runs give the same value.
void Run::NoteEndOfGame() {
    BinaryWriter state;
    // The previous value goes in first, so with several games the last checksum depends on all of
    // them.
    state.WriteUInt32(m_endState);
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        state.WriteUInt32(id);
        if (const auto* character = ObjectManager::GetObject<Character>(id)) {
            state.WriteVec3(character->GetCoords().GetRegionPosition());
            state.WriteFloat(character->GetCurrentLife());
        }
    }
    state.WriteInt32(GameRand());
    m_endState = HashString({reinterpret_cast<const char*>(state.GetData().data()), state.GetData().size()});
    m_numObjectsMade += ObjectManager::GetNumObjectsMade();
}

void Run::PrintSummary() const {
    char text[300];
    // 600 frames with a step of 50 ms are 600 * 0.05 = 30 s of game time. The divisor is at least
    // 1, so a run without frames shows an average of 0.
    std::snprintf(text, sizeof text,
                  "\nseed %u, end state %08x, %u objects, %d frames for %.0f s of game time\n"
                  "a frame took %.3f ms, the slowest %.3f ms\n",
                  m_engineSettings.seed, m_endState, m_numObjectsMade, m_numFrames,
                  m_numFrames * (m_settings.step * 0.001), m_frameTime.count() / std::max(m_numFrames, 1),
                  m_slowestFrame.count());
    m_out << text << std::flush;
}

}  // namespace GAME::sample
