/*
 * Checks the figures kept about a play session: the lines of text made from them, the score
 * formulas, the reading of saves and the counting of kills by rank. Events such as kills and
 * damage are tallied first, and Update moves the clock on by milliseconds and renews the text. The
 * score is worked out from formulas that come from a record or from a loaded table. Saves are
 * written by hand here, field by field, so that each version's layout is spelled out.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/CheckedStream.h"
#include "game/core/GameTypes.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::Contains;

// One kill and one death give 1 * 10 - 1 = 9, which also shows that the case of a variable's name
// in the formula does not matter.
TEST(PlayStatsTest, CountsWholeSecondsAndTheDamageOfTheLastFive) {
    TestWorld world;
    world.Record("records/game/playerscore.dbr",
                 {{"scoreEquation", "numberOfKills * 10 - NUMBEROFDEATHS"}, {"survivalScoreEquation", "maxLevel"}});
    PlayStats stats;
    stats.IncrementKills(5, 1, MonsterClassification::Boss);
    stats.IncrementDeaths();
    stats.TallyDamageInflicted(100, {PlayStatsDamageType::kRetaliation});
    stats.Update(1500);
    // 1500 + 499 = 1999 ms still reads as one second, since time is cut off and not rounded; one
    // more millisecond makes it two.
    stats.Update(499);
    EXPECT_THAT(stats.GetRealTimeLines(), Contains("    Play Time:           0 min 1 sec"));
    stats.Update(1);
    EXPECT_THAT(stats.GetRealTimeLines(), Contains("    Play Time:           0 min 2 sec"));
    EXPECT_THAT(stats.GetRealTimeLines(), Contains("    Total Score:         9"));
    stats.TallyDamageInflicted(50, {PlayStatsDamageType::kReflection});
    // No time passes here, but the lines are made anew with the second blow: (100 + 50) / 5 s =
    // 30.
    stats.Update(0);
    EXPECT_THAT(stats.GetRealTimeLines(), Contains("    Damage per second: 30.00"));
    // The clock now stands at 6000 ms. The blow from 0 ms has left the window and the one from
    // 2000 ms is still in it, so 50 / 5 s = 10, while the total keeps both.
    stats.Update(4000);
    EXPECT_THAT(stats.GetRealTimeLines(), Contains("    Damage per second: 10.00")) << "the first blow is 6 s ago";
    EXPECT_THAT(stats.GetLogLines(), Contains("         Reflection::Unknown 50.00"));
    EXPECT_THAT(stats.GetLogLines(), Contains("    Damage Inflicted (total)   150.00"));
}

// A new PlayStats has a maxLevel of 1, so the score shows the factor of the formula in force. An
// empty table changes nothing, a text that cannot be parsed gives 0, and OnPreRun takes the
// formula from the record. The record has no survival formula, so mode 1 still finds the 5 that
// was loaded first.
TEST(PlayStatsTest, KeepsAFormulaUntilAnotherTextComes) {
    TestWorld world;
    world.Record("records/game/playerscore.dbr", {{"scoreEquation", "maxLevel * 7"}});
    PlayStats stats;
    stats.Load({{"scoreEquation", "maxLevel * 3"}, {"survivalScoreEquation", "5"}});
    EXPECT_EQ(stats.GetScore(), 3);
    stats.Load({});
    EXPECT_EQ(stats.GetScore(), 3);
    stats.Load({{"scoreEquation", "(("}});
    EXPECT_EQ(stats.GetScore(), 0);
    stats.OnPreRun({});
    EXPECT_EQ(stats.GetScore(), 7);
    gEngine->GetGameInfo()->SetMode(1);
    EXPECT_EQ(stats.GetScore(), 5);
}

TEST(PlayStatsTest, AnAddedLineLastsUntilTheNextUpdate) {
    TestWorld world;
    PlayStats stats;
    // The added line has to come after this, because renewing the lines drops it. That is why the
    // goose line is logged by the first dump only, and the heading by both.
    stats.UpdateStrings();
    stats.AddLogString("%d geese", 3);
    stats.Dump();
    stats.Update(1);
    stats.Dump();
    EXPECT_EQ(world.CountLogged("3 geese"), 1);
    EXPECT_EQ(world.CountLogged("Play Statistics:"), 2);
}

TEST(PlayStatsTest, OldSavesHoldFewerFigures) {
    TestWorld world;
    for (unsigned version = 1; version <= 7; ++version) {
        CheckedWriter writer;
        const auto writeNumbers = [&writer](unsigned first, unsigned count) {
            for (unsigned i = 0; i < count; ++i) writer.WriteUInt32(first + i);
        };
        writeNumbers(1, 11);  // the third are the kills
        writer.WriteFloat(12);
        // Each difficulty has a block of its own: a name, two numbers of which the first is the
        // level, and from version 2 on two more names. The first name turns into a tag in version
        // 4, the other two only in version 5.
        for (int difficulty = 0; difficulty < 3; ++difficulty) {
            version < 4 ? writer.WriteWString(L"Boar") : writer.WriteString("tagBoar");
            writeNumbers(20, 2);
            for (int i = 0; i < 2 && version >= 2; ++i)
                version < 5 ? writer.WriteWString(L"Wolf") : writer.WriteString("tagWolf");
        }
        if (version == 2) writeNumbers(30, 6);
        if (version > 2) {
            writeNumbers(30, 1);  // champions
            for (int i = 0; i < 3; ++i) writer.WriteFloat(1);
        }
        if (version >= 6) writeNumbers(40, 8);  // heroes first
        if (version >= 7) writeNumbers(50, 3);  // bosses
        // A mark behind the last field. It is read back correctly only if ReadProperties has taken
        // exactly as many bytes as this version holds.
        writer.WriteUInt32(0xABCD);

        PlayStats stats;
        // A name from before the read, to show that it does not survive: saves older than version
        // 4 hold a shown name instead of a tag, and leave the tag empty.
        stats.SetGreatestMonsterKilledName("tagBear");
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
        stats.ReadProperties(reader, version);
        EXPECT_EQ(reader.ReadUInt32(), 0xABCDu) << version;
        EXPECT_EQ(stats.GetNumberOfMonsterKills(), 3u) << version;
        EXPECT_EQ(stats.GetGreatestMonsterKilledLevel(), 20u) << version;
        EXPECT_EQ(stats.GetGreatestMonsterKilledName(), version < 4 ? "" : "tagBoar") << version;
        EXPECT_EQ(stats.GetNumberOfChampionKills(), version < 2 ? 0u : 30u) << version;
        EXPECT_EQ(stats.GetNumberOfHeroKills(), version < 6 ? 0u : 40u) << version;
        // The three boss figures are 50, 51 and 52, so index 2 must give 52.
        EXPECT_EQ(stats.GetNumberOfBossKills(2), version < 7 ? 0u : 52u) << version;
    }
}

// A kill counts once among all monsters, and its rank may add to further counts: a hero is also a
// champion kill, and a boss is both a champion and a boss kill.
TEST(PlayStatsTest, RanksCountMoreThanOnce) {
    TestWorld world;
    const struct {
        MonsterClassification rank;
        unsigned heroes, champions, bosses;
    } cases[] = {
        {MonsterClassification::Common, 0, 0, 0}, {MonsterClassification::Champion, 0, 0, 0},
        {MonsterClassification::Hero, 1, 1, 0},   {MonsterClassification::Boss, 0, 1, 1},
        {MonsterClassification::Quest, 0, 1, 0},
    };
    for (const auto& [rank, heroes, champions, bosses] : cases) {
        PlayStats stats;
        stats.IncrementKills(0, 0, rank);
        EXPECT_EQ(stats.GetNumberOfMonsterKills(), 1u);
        EXPECT_EQ(stats.GetNumberOfHeroKills(), heroes) << static_cast<int>(rank);
        EXPECT_EQ(stats.GetNumberOfChampionKills(), champions) << static_cast<int>(rank);
        EXPECT_EQ(stats.GetNumberOfBossKills(), bosses) << static_cast<int>(rank);
        EXPECT_EQ(stats.GetNumberOfBossKills(1), 0u);
    }
}

}  // namespace
}  // namespace GAME
