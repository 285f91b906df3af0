/*
 * Exercises the engine through gEngine, Engine and the static Steamworks and ObjectManager calls:
 * time, cues, texts, scripts, folders, statistics and logs. A TestWorld or an Engine on the stack
 * makes the engine of a test, and its destructor ends it, so scopes decide which engine is alive.
 * Tests of what survives a restart open several engines in turn on the folder of FolderTest, which
 * is removed afterwards. Failures are mostly seen through a log listener that collects lines into
 * a local vector.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <limits>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Random.h"
#include "engine/core/Steamworks.h"
#include "engine/data/SaveManager.h"
#include "engine/graphics/Cue.h"
#include "engine/world/Entity.h"
#include "game/core/GameEngine.h"
#include "tests/TestWorld.h"
#include "tests/support/ForeignLanguage.h"

namespace GAME {
namespace {

using testing::ElementsAre;

TEST(Engine, APausedGameGetsFramesWithoutTime) {
    TestWorld world;
    std::vector<int> updates;
    gEngine->SetGameUpdate([&](int elapsedMs) { updates.push_back(elapsedMs); });
    const unsigned firstFrame = gEngine->GetFrameNumber();
    world.Frame(30);
    gEngine->SetPaused(true);
    world.Frame(50);
    gEngine->SetPaused(false);
    world.Frame(7);
    // The callback refers to updates, which is destroyed before world, so it is taken out while
    // both still exist.
    gEngine->SetGameUpdate({});

    // The paused frame still calls the update, with 0, and still counts as a frame. Game time is
    // 30 + 0 + 7 = 37, while machine time runs on through the pause: 30 + 50 + 7 = 87.
    EXPECT_THAT(updates, ElementsAre(30, 0, 7));
    EXPECT_EQ(gEngine->GetGameTime(), 37);
    EXPECT_EQ(GetMachineTime(), 87u);
    EXPECT_EQ(gEngine->GetFrameNumber(), firstFrame + 3);
}

// A host may measure its frames by a clock that is set back.
TEST(Engine, AFrameOfNegativeLengthTakesNoTime) {
    TestWorld world;
    const unsigned firstTick = gGameEngine->GetTickCount();
    world.Frame(990);
    world.Frame(-60'000);
    // The game engine is also called directly, since a length already corrected by the engine
    // would not show whether its own count of ticks survives a negative one. Only 990 + 10 = 1000
    // ms count, which is one tick.
    gGameEngine->Update(-60'000);
    world.Frame(10);
    EXPECT_EQ(gEngine->GetGameTime(), 1000);
    EXPECT_EQ(GetMachineTime(), 1000u);
    EXPECT_EQ(gGameEngine->GetTickCount(), firstTick + 1);
}

TEST(Engine, ATimerRunsOnWhereGameTimeWraps) {
    TestWorld world;
    // The timer starts 30 ms below the largest int, so the frame of 50 ms carries game time past
    // the wrap. The difference must still come out as 50, not as a huge negative number.
    SetGameTime(std::numeric_limits<int>::max() - 30);
    GameTimer timer;
    world.Frame(50);
    timer.Update();
    EXPECT_EQ(timer.GetElapsedTime(), 50);
    EXPECT_EQ(timer.GetTotalTime(), 50);
}

TEST(Engine, CuesLastOneFrameAndOnlyWhileTheyAreRecorded) {
    TestWorld world;
    gEngine->AddCue({.name = "unheard"});
    EXPECT_TRUE(gEngine->GetCues().empty());
    gEngine->RecordCues(true);
    gEngine->AddCue({.name = "heard"});
    // One cue, not two: what was added before recording began is dropped, not kept for later.
    ASSERT_EQ(gEngine->GetCues().size(), 1u);
    EXPECT_EQ(gEngine->GetCues()[0].name, "heard");
    world.Frame();
    EXPECT_TRUE(gEngine->GetCues().empty());
}

TEST(Engine, KeepsTheLast32CinematicTexts) {
    TestWorld world;
    for (int i = 0; i < 40; ++i)
        gEngine->ShowCinematicText(std::to_wstring(i), L"", CinematicTextType::General, {1, 1, 1, 1});
    ASSERT_EQ(gEngine->GetCinematicTexts().size(), 32u);
    // Texts 0 to 39 were shown; the oldest 8 (0 to 7) made room, so the front is 8.
    EXPECT_EQ(gEngine->GetCinematicTexts().front().title, L"8");
    EXPECT_EQ(gEngine->GetCinematicTexts().back().title, L"39");
    gEngine->ClearCinematicTexts();
    EXPECT_TRUE(gEngine->GetCinematicTexts().empty());
}

// One engine leaves nothing for the next: neither objects nor records, texts, time or chance.
TEST(Engine, TheNextOneStartsFresh) {
    std::vector<int> draws[2];
    std::vector<unsigned> ids[2];
    for (int run = 0; run < 2; ++run) {
        TestWorld world({.seed = 3});
        EXPECT_EQ(gEngine->GetGameTime(), 0);
        // The first run records this very name at a later step, so in the second run a success
        // would mean that its record had survived.
        EXPECT_FALSE(ObjectManager::LoadTableFile("thing"));
        EXPECT_EQ(ObjectManager::GetNumObjects(), 0u);
        world.Record("thing", {{"Class", "Entity"}});
        for (int i = 0; i < 3; ++i) {
            ids[run].push_back(world.Spawn<Entity>("thing").GetObjectId());
            draws[run].push_back(GameRand());
        }
        // Moves the time on, so that the zero expected at the start of the second run proves a
        // reset.
        world.Frames(3);
    }
    EXPECT_EQ(gEngine, nullptr);
    EXPECT_EQ(draws[0], draws[1]);
    EXPECT_EQ(ids[0], ids[1]);
}

TEST(Engine, NamesAndDestroysWhatWasLeftOver) {
    std::vector<std::string> lines;
    {
        Engine engine({.dataFolder = "", .userFolder = "/dev/null", .workerThread = false});
        // The listener is set after construction, so it hears only what follows. The vector lies
        // outside the block because the expected line comes from the engine's destructor.
        engine.GetLog().SetListener([&](int, std::string_view text) { lines.emplace_back(text); });
        ObjectManager::AddRecord("forgotten thing", {{"Class", "Entity"}});
        ASSERT_TRUE(ObjectManager::CreateObjectFromFile("forgotten thing"));
    }
    EXPECT_THAT(lines, ElementsAre(testing::HasSubstr("forgotten thing")));
    EXPECT_EQ(ObjectManager::GetNumObjects(), 0u);
}

// Gives each test a data folder with files of its own. The user folder is named in Settings but
// not created here, so the engine has to cope with its absence.
class FolderTest : public testing::Test {
protected:
    FolderTest() { std::filesystem::create_directories(m_folder + "/data"); }
    ~FolderTest() override { std::filesystem::remove_all(m_folder); }

    // The temporary stream closes at the end of the statement, so the text is in the file before
    // an engine reads it.
    void Write(const std::string& name, const std::string& text) { std::ofstream(m_folder + "/data/" + name) << text; }
    EngineSettings Settings() const { return {.dataFolder = m_folder + "/data", .userFolder = m_folder + "/user"}; }

    // The process id keeps test programs that run side by side out of each other's folders.
    const std::string m_folder = testing::TempDir() + "engine-test-" + std::to_string(getpid());
};

TEST_F(FolderTest, ScriptsRunOrSayWhyNot) {
    Write("good.lua", "answer = 6 * 7");
    Write("faulty.lua", "local x = 1\nerror('no luck')");
    Write("unclear.lua", "x = = 1");
    Write("compiled.lua", "\x1bLJ\x02");
    Engine engine(Settings());
    std::vector<std::string> lines;
    engine.GetLog().SetListener([&](int level, std::string_view text) {
        EXPECT_EQ(level, 4);
        lines.emplace_back(text);
    });
    EXPECT_TRUE(engine.RunScript("good.lua"));
    EXPECT_TRUE(lines.empty());
    const std::pair<const char*, const char*> failures[] = {
        {"faulty.lua", "faulty.lua:2: no luck"},
        {"unclear.lua", "unclear.lua:1"},
        {"compiled.lua", "compiled.lua"},
        {"missing.lua", "missing.lua"},
    };
    for (const auto& [file, reason] : failures) {
        // Clearing per file makes ElementsAre demand exactly one line for each failure.
        lines.clear();
        EXPECT_FALSE(engine.RunScript(file));
        EXPECT_THAT(lines, ElementsAre(testing::HasSubstr(reason)));
    }
}

TEST_F(FolderTest, FoldersAreCheckedBeforeTheStart) {
    // An empty answer means that both folders will do, even though the user folder doesn't exist
    // yet.
    EXPECT_EQ(Engine::CheckFolders(Settings()), "");
    EngineSettings settings = Settings();
    settings.dataFolder += "/nowhere";
    EXPECT_THAT(Engine::CheckFolders(settings), testing::HasSubstr("nowhere"));
    settings = Settings();
    // A regular file in the middle of the path makes it impossible to create the folder, whatever
    // rights the user has.
    Write("file", "");
    settings.userFolder = m_folder + "/data/file/saves";
    EXPECT_THAT(Engine::CheckFolders(settings), testing::HasSubstr("file/saves"));
}

// The first game is killed, which frees the folder for the third.
TEST_F(FolderTest, OneGameAtATimeSavesInAFolder) {
    const std::string path = m_folder + "/user/main/hero";
    const auto write = [&path](const std::string& text) {
        return gEngine->GetSaveManager()->DirectWrite(path, text.data(), text.size(), false, true);
    };
    int pipeEnds[2];
    ASSERT_EQ(pipe(pipeEnds), 0);
    const pid_t first = fork();
    if (first == 0) {
        alarm(60);  // if the test ends early
        const Engine engine(Settings());
        const char isSaved = write("first");
        // The byte tells the parent that the save is done. Then pause() keeps the engine and its
        // claim on the folder until the kill; _exit keeps the child from running the rest of the
        // tests.
        _exit(::write(pipeEnds[1], &isSaved, 1) == 1 ? pause() : 1);
    }
    char isSaved = false;
    ASSERT_EQ(read(pipeEnds[0], &isSaved, 1), 1);
    EXPECT_TRUE(isSaved);

    EXPECT_THAT(Engine::CheckFolders(Settings()), testing::HasSubstr("Another game"));
    std::vector<std::string> lines;
    EngineSettings settings = Settings();
    // The listener is passed with the settings because the message comes from the constructor, too
    // early for SetListener.
    settings.logListener = [&lines](int, std::string_view text) { lines.emplace_back(text); };
    {
        const Engine second(settings);
        EXPECT_THAT(lines, ElementsAre(testing::HasSubstr("Another game")));
        // SIGKILL runs no destructor, so the claim has to end with the process. Waiting makes sure
        // that it has ended before the second engine tries to write.
        kill(first, SIGKILL);
        waitpid(first, nullptr, 0);
        EXPECT_FALSE(write("second")) << "it has loaded what the first may have changed since";
        EXPECT_FALSE(SaveManager::PutAside(path));
    }
    EXPECT_EQ(Engine::CheckFolders(Settings()), "");
    const Engine third(Settings());
    std::vector<std::byte> data;
    EXPECT_TRUE(gEngine->GetSaveManager()->DirectRead(path, data, false, false));
    // The text "first" has 5 bytes; "second" would have left 6.
    EXPECT_EQ(data.size(), 5u) << "what the first has saved";
    EXPECT_TRUE(write("third"));
    for (const int end : pipeEnds) close(end);
}

TEST_F(FolderTest, AchievementsAndStatisticsOutliveTheProgram) {
    {
        Engine engine(Settings());
        int value = 7;
        EXPECT_FALSE(Steamworks::StatsGet("kills so far", value));
        // A statistic that isn't found leaves the caller's value as it was.
        EXPECT_EQ(value, 7);
        EXPECT_TRUE(Steamworks::StatsSet("kills so far", -12));
        EXPECT_TRUE(Steamworks::StatsCommit());
        EXPECT_TRUE(Steamworks::AchievementUnlock("FIRST BLOOD"));
        // Set after the last commit, so it is lost with this engine. The achievement above was
        // unlocked after that commit, too, but is kept.
        EXPECT_TRUE(Steamworks::StatsSet("never committed", 1));
    }
    {
        Engine engine(Settings());
        int value = 0;
        EXPECT_TRUE(Steamworks::StatsGet("kills so far", value));
        EXPECT_EQ(value, -12);
        EXPECT_FALSE(Steamworks::StatsGet("never committed", value));
        EXPECT_TRUE(Steamworks::AchievementIsUnlocked("FIRST BLOOD"));
        // Names contain spaces, so the whole rest of the name has to match, not just its first
        // word.
        EXPECT_FALSE(Steamworks::AchievementIsUnlocked("FIRST"));
        EXPECT_TRUE(Steamworks::AchievementReset());
        EXPECT_TRUE(Steamworks::StatsCommit());
    }
    Engine engine(Settings());
    EXPECT_FALSE(Steamworks::AchievementIsUnlocked("FIRST BLOOD"));
}

TEST_F(FolderTest, StatisticsReadTheSameInEveryLanguage) {
    const auto read = [this] {
        Engine engine(Settings());
        int value = 0;
        EXPECT_TRUE(Steamworks::StatsGet("kills so far", value));
        return value;
    };
    {
        const ForeignLanguage language;
        Engine engine(Settings());
        EXPECT_TRUE(Steamworks::StatsSet("kills so far", -1234567));
        EXPECT_TRUE(Steamworks::StatsCommit());
    }
    EXPECT_EQ(read(), -1234567);
    // Now the reader has the foreign language and the file was written under it by an engine that
    // is gone.
    const ForeignLanguage language;
    EXPECT_EQ(read(), -1234567);
    // The point separates thousands here: 12.345 has to be read as 12345, not cut off at 12.
    std::ofstream(m_folder + "/user/achievements.txt") << "statistic 12.345 kills so far\n";
    EXPECT_EQ(read(), 12345) << "as such a machine has written it before";
}

// Tools read the log.
TEST(Engine, LogsNumbersWithADecimalPointAndNamesInAnyLetters) {
    const ForeignLanguage language;
    TestWorld world;
    gEngine->Log(kLogInfo, "%ls at %.1f", L"Jürgen", 12345.5);
    EXPECT_TRUE(world.HasLogged("Jürgen at 12345.5"));
    world.ClearLogs();
}

TEST(GameInfo, KeepsNumbersThatServeAsAnIndexInRange) {
    GameInfo info;
    // Each row holds the given number, then the difficulty and the challenge it becomes.
    // Difficulty stays within 0 to 2 and challenge within 0 to 15, so 99 becomes 2 and 15.
    for (const auto& [given, difficulty, challenge] : {std::array{-1, 0, 0}, {2, 2, 2}, {99, 2, 15}}) {
        info.SetDifficulty(given);
        info.SetChallenge(given);
        EXPECT_EQ(info.GetDifficulty(), difficulty);
        EXPECT_EQ(info.GetChallenge(), challenge);
    }
}

}  // namespace
}  // namespace GAME
