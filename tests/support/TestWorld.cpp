/*
 * Runs a whole engine inside a test, on a clock that starts at zero and in a temporary folder of
 * its own. The constructor makes the engine, adds the test's records, loads one region and hooks
 * the game's update into the engine's, so a single engine update drives both. Log lines are
 * gathered under a lock for the test to query. The destructor takes everything down in a fixed
 * order and turns what the engine logs at its very end into test failures.
 */
#include "tests/TestWorld.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <stdexcept>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/LocalizationManager.h"
#include "engine/world/Entity.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/quests/Quest2Repository.h"
#include "tests/support/KeptTotals.h"

namespace GAME {
namespace {

// mkdtemp replaces the six X in place and creates the folder, so two worlds that live at once
// never share one.
std::string MakeUserFolder() {
    std::string path = (std::filesystem::temp_directory_path() / "testworld-XXXXXX").string();
    if (!mkdtemp(path.data())) throw std::runtime_error("no folder for saves: " + path);
    return path;
}

// The folder that the engine reads: the one that the settings name, or one with their files.
std::string MakeDataFolder(const TestWorld::Settings& settings, const std::string& userFolder) {
    // With files of its own, the data folder lies inside the user folder and is removed along with
    // it; otherwise the given path is passed on, even when it is empty.
    if (settings.files.empty()) return settings.dataFolder;
    const std::filesystem::path folder = std::filesystem::path(userFolder) / "data";
    for (const auto& [name, contents] : settings.files) {
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << contents;
    }
    return folder.string();
}

}  // namespace

// Jobs write from their own thread.
struct TestWorld::Logs {
    std::mutex mutex;
    std::vector<LogLine> lines;
    std::string combat;
};

TestWorld::TestWorld() : TestWorld(Settings{}) {}

// Kept totals are compared only inside a running test: GoogleTest has no current test info
// elsewhere, for instance while a suite is being set up.
TestWorld::TestWorld(const Settings& settings)
    : m_userFolder(MakeUserFolder()),
      m_logs(std::make_unique<Logs>()),
      m_framesPerComparison(settings.framesPerComparison),
      m_comparesKeptTotals(testing::UnitTest::GetInstance()->current_test_info() != nullptr) {
    SetGameTime(0);
    SetMachineTime(0);
    m_engine = std::make_unique<Engine>(EngineSettings{.dataFolder = MakeDataFolder(settings, m_userFolder),
                                                       .userFolder = m_userFolder,
                                                       .editor = settings.editor,
                                                       .workerThread = settings.workerThread,
                                                       .seed = settings.seed});
    // The listener holds the address of the logs, not of the world, and takes the lock because it
    // can be called from a job's thread.
    m_engine->GetLog().SetListener([logs = m_logs.get()](int level, std::string_view text) {
        const std::lock_guard lock(logs->mutex);
        logs->lines.push_back({level, std::string(text)});
    });
    gLogCombat.SetListener([logs = m_logs.get()](int, std::string_view text) {
        const std::lock_guard lock(logs->mutex);
        logs->combat += text;
    });

    // A data folder that the settings name has to bring this record itself.
    if (settings.dataFolder.empty()) Record("records/game/gameengine.dbr", settings.gameEngine);
    for (const auto& [name, record] : settings.records) Record(name, record);
    m_region = m_engine->GetWorld()->AddRegion({.id = 1, .name = "test", .size = {1024, 64, 1024}});
    m_engine->GetWorld()->LoadLevel(m_region);
    InitializeObjects();
    m_engine->SetGameUpdate([](int elapsedMs) { gGameEngine->Update(elapsedMs); });
}

TestWorld::~TestWorld() {
    m_recorders.clear();
    for (const unsigned id : m_objects) ObjectManager::DestroyObject(id);
    m_engine->GetWorld()->Unload();
    ObjectManager::FreeDestroyedObjects();
    Singleton<Quest2Repository>::Destroy();
    ShutdownObjects();
    // This log is global and outlives the world, so it must let go of the listener that points
    // into m_logs.
    gLogCombat.SetListener({});
    // Drops all that was logged up to here, so that only the lines written while the engine itself
    // goes down are left for the loop below.
    ClearLogs();
    m_engine.reset();
    for (const LogLine& line : m_logs->lines) ADD_FAILURE() << "at the end of the world: " << line.text;
    UseRealMachineTime();
    std::filesystem::remove_all(m_userFolder);
}

void TestWorld::Record(const std::string& name, LoadTable record) { ObjectManager::AddRecord(name, std::move(record)); }

void TestWorld::Text(const std::string& tag, const std::wstring& text) {
    LocalizationManager::Instance().SetText(tag, text);
}

int TestWorld::CountObjects(const std::string& record) const {
    return static_cast<int>(std::ranges::count_if(ObjectManager::GetObjectIds(), [&](unsigned id) {
        return ObjectManager::GetObject(id)->GetObjectName() == record;
    }));
}

// Never returns. The log goes into the exception because the reason for the failure is likely to
// stand there.
void TestWorld::FailToMake(const std::string& record) const {
    std::string message = "nothing could be made from \"" + record + "\"";
    for (const LogLine& line : GetLog()) message += "\n  " + line.text;
    throw std::runtime_error(message);
}

void TestWorld::PutIntoWorld(Entity& entity, const Vec3& position) {
    m_engine->GetWorld()->AddEntity(&entity, WorldVec3(m_region, position), true);
}

// Each frame gets the same elapsed time, and a count of zero or less does nothing. With 10 frames
// per comparison, the totals are compared after frames 10, 20 and so on. That number must not be 0
// inside a test, since a remainder is taken by it.
void TestWorld::Frames(int count, int elapsedMs) {
    for (; count > 0; --count) {
        m_engine->Update(elapsedMs);
        if (!m_comparesKeptTotals || m_engine->GetFrameNumber() % m_framesPerComparison != 0) continue;
        const std::string differences = DescribeOutdatedTotals();
        if (differences.empty()) continue;
        ADD_FAILURE() << "after frame " << m_engine->GetFrameNumber() << ", with no rebuild due:\n" << differences;
        // One report is enough; the same difference could otherwise turn up again at each later
        // comparison.
        m_comparesKeptTotals = false;
    }
}

// Hands out a copy, so the caller can walk through it while jobs go on writing.
std::vector<TestWorld::LogLine> TestWorld::GetLog() const {
    const std::lock_guard lock(m_logs->mutex);
    return m_logs->lines;
}

std::string TestWorld::GetCombatLog() const {
    const std::lock_guard lock(m_logs->mutex);
    return m_logs->combat;
}

int TestWorld::CountLogged(std::string_view part) const {
    const std::lock_guard lock(m_logs->mutex);
    return static_cast<int>(std::ranges::count_if(
        m_logs->lines, [part](const LogLine& line) { return line.text.find(part) != std::string::npos; }));
}

void TestWorld::ClearLogs() {
    const std::lock_guard lock(m_logs->mutex);
    m_logs->lines.clear();
    m_logs->combat.clear();
}

}  // namespace GAME
