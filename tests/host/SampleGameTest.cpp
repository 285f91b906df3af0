#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "host/SampleGame.h"

namespace GAME {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// Plays from the project's own data; saves go to a folder of the test.
class SampleGameTest : public testing::Test {
protected:
    void SetUp() override { setenv("XDG_DATA_HOME", m_userFolder.c_str(), 1); }
    void TearDown() override { std::filesystem::remove_all(m_userFolder); }

    int Play(const HostSettings& settings) {
        std::ostringstream summary, log;
        const int exitCode = PlaySampleGame(settings, summary, log);
        m_summary = summary.str();
        m_summary.resize(std::min(m_summary.size(), m_summary.find("frame time")));
        m_log = log.str();
        return exitCode;
    }

    std::string m_userFolder = testing::TempDir() + "SampleGameTest";
    std::string m_summary, m_log;
};

TEST_F(SampleGameTest, GoesTheSameWayEachTimeWithOneSeed) {
    ASSERT_EQ(Play({.seed = 7}), 0);
    EXPECT_THAT(m_log, IsEmpty()) << "something went wrong, or an object was left over";
    const std::string first = m_summary;
    ASSERT_EQ(Play({.seed = 7}), 0);
    EXPECT_EQ(m_summary, first);
    ASSERT_EQ(Play({.seed = 8}), 0);
    EXPECT_NE(m_summary, first);
}

TEST_F(SampleGameTest, ShowsAWalkThroughTheGapInTheWall) {
    ASSERT_EQ(Play({.frames = 500, .seed = 7, .logLevel = 0}), 0);
    EXPECT_THAT(m_log, HasSubstr("Wanderer walked 29.5 m in 7.4 s to get 20.0 m away, into the moor."));
    EXPECT_THAT(m_summary, HasSubstr("Anna the Hunter has walked 35.9 m in 7.2 s to get 20.5 m away, into the moor"));
}

TEST_F(SampleGameTest, ShowsAQuestForTheBeast) {
    ASSERT_EQ(Play({.seed = 7}), 0);
    EXPECT_THAT(m_summary, HasSubstr("Quest \"The Beast of the Fen\": It comes through the gap in the wall at night."));
    EXPECT_THAT(m_summary, HasSubstr("Quest \"The Beast of the Fen\" is complete"));
    EXPECT_THAT(m_summary, HasSubstr("The reward is 50 gold"));
}

TEST_F(SampleGameTest, ShowsADuelToTheDeath) {
    const HostSettings settings{.seed = 7, .logLevel = 0, .combatLog = true};
    ASSERT_EQ(Play(settings), 0);
    const std::string log = m_log;
    for (const char* part : {"combatType = Retaliation Attack", "combatType = Reflection Attack", "(Fire)",
                             "Fen Whelp hears Fen Beast call for help.", "    Next Level: 2", "A hunting sword gives:"})
        EXPECT_NE(log.find(part), std::string::npos) << part;
    ASSERT_EQ(Play(settings), 0);
    EXPECT_TRUE(m_log == log) << "the same fight, blow by blow";

    // One fight may do without some kinds of luck.
    std::string stories;
    for (const int seed : {7, 8, 9}) {
        ASSERT_EQ(Play({.seed = seed}), 0);
        EXPECT_NE(m_summary.find(" has won with "), std::string::npos) << seed;
        stories += m_summary;
    }
    for (const char* part :
         {"uses Heavy Blow on Fen Beast", "uses Burning Claw on Anna the Hunter", "uses Snap on Anna the Hunter",
          "Second Wind comes to Anna the Hunter", "(missed)", "(critical)", "(blocked)", " strikes back at ",
          " throws back at ", " dies\n", " has turned by ", " has recovered "})
        EXPECT_NE(stories.find(part), std::string::npos) << part;
}

TEST_F(SampleGameTest, SaysWhyItCannotPlay) {
    setenv("XDG_DATA_HOME", "/dev/null", 1);
    EXPECT_EQ(Play({}), 1);
    EXPECT_THAT(m_log, HasSubstr("/dev/null"));
    EXPECT_THAT(m_summary, IsEmpty());
}

TEST(HostSettingsTest, ReadsItsArguments) {
    HostSettings settings;
    std::string fault;
    const char* const arguments[] = {"--frames", "20", "--seed", "7", "--combat-log"};
    ASSERT_TRUE(settings.Read(arguments, fault)) << fault;
    EXPECT_EQ(settings.frames, 20);
    EXPECT_EQ(settings.seed, 7);
    EXPECT_TRUE(settings.combatLog);
    EXPECT_FALSE(settings.realtime);
}

TEST(HostSettingsTest, NamesTheArgumentThatDoesNotFit) {
    const std::vector<const char*> damaged[] = {
        {"--fast"}, {"--seed"}, {"--seed", "x"}, {"--seed", "-1"}, {"--seed", "7x"}};
    for (const std::vector<const char*>& arguments : damaged) {
        HostSettings settings;
        std::string fault;
        EXPECT_FALSE(settings.Read(arguments, fault));
        EXPECT_THAT(fault, HasSubstr(arguments[0]));
    }
}

}  // namespace
}  // namespace GAME
