/*
 * Checks which entries places, areas and shrines add to the detail map while a quest task is in
 * progress. The tests describe records in the test world, let a marker or spawned entity append
 * MinimapGameNugget entries to a vector, and look at how many there are and of what kind. Both
 * tasks of the quest want a token that no test bestows, so a task that Begin has started stays in
 * progress. What is shown therefore depends on whether Begin came before the call.
 */
#include "engine/map/MinimapGameNugget.h"
#include "game/quests/QuestMapMarker.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

constexpr char kGuild[] = "quests/guild.qst";

class QuestMapMarkerTest : public QuestTest {
protected:
    QuestMapMarkerTest()
        : QuestTest({{kGuild, QuestFile(9, kOnce,
                                        {Task(1, {.objectives = {Objective(1, {WantsToken("gold")})}}),
                                         Task(2, {.objectives = {Objective(1, {WantsToken("gold")})}})})}}) {}
};

TEST_F(QuestMapMarkerTest, TheMapShowsWhereTasksAreDone) {
    SpawnMainPlayer();
    // A quest file is found whatever its letter case and slashes. Task 7 doesn't exist in the
    // quest, and a pair numbered 2 without a pair numbered 1 is not looked at, so both of these
    // show nothing.
    const struct {
        LoadTable record;
        bool isShown;
    } kCases[] = {
        {{{"questFile1", kGuild}, {"taskUID1", 1}}, true},
        {{{"questFile1", "Quests\\Guild.qst"}, {"taskUID1", 1}}, true},
        {{{"questFile1", kGuild}, {"taskUID1", 7}}, false},
        {{{"questFile2", kGuild}, {"taskUID2", 1}}, false},
        {{{"questFile1", kGuild}, {"taskUID1", 1}, {"markerRange", 50}}, false},
        {{{"questFile1", kGuild}, {"taskUID1", 1}, {"markerRange", 150}}, true},
    };
    // Far enough to be hidden by a markerRange of 50 and near enough to be shown with 150. Without
    // a markerRange the distance doesn't matter here.
    const WorldCoords place(world.At(612, 512));
    // The order matters: nothing in the test ends the task again, so the cases without it must run
    // first.
    for (const bool isBegun : {false, true}) {
        if (isBegun) Begin(kGuild, 1);
        for (const auto& expected : kCases) {
            QuestMapMarker marker;
            marker.Load(expected.record);
            std::vector<MinimapGameNugget> shown;
            EXPECT_EQ(marker.AppendDetailMapData(place, L"Hut", shown), isBegun && expected.isShown);
            EXPECT_EQ(shown.size(), isBegun && expected.isShown ? 1u : 0u);
        }
    }

    // The marker below names this texture as its areaBitmap, and the test expects the entry to
    // have loaded it.
    world.Record("ring.tex", {{"width", 8}, {"height", 8}});
    // Task 1 is still in progress from the loop, so now both tasks of the marker match at once.
    Begin(kGuild, 2);
    QuestMapMarker marker;
    marker.Load({{"questFile1", kGuild},
                 {"taskUID1", 1},
                 {"questFile2", kGuild},
                 {"taskUID2", 2},
                 {"areaBitmap", "ring.tex"},
                 {"areaRotation", 90}});
    std::vector<MinimapGameNugget> shown;
    EXPECT_TRUE(marker.AppendDetailMapData(place, L"Hut", shown));
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[0].kind, MinimapGameNugget::kQuestArea);
    EXPECT_NE(shown[0].texture, nullptr);
    // The record gives degrees and the entry holds radians: 90 becomes pi / 2, about 1.5708.
    EXPECT_NEAR(shown[0].rotation, 1.5708f, 1e-4f);
    EXPECT_EQ(shown[1].kind, MinimapGameNugget::kQuestText);
    // Both tasks belong to the quest named "text b". Its name follows the marker's own label on a
    // line of its own, and the second match adds no further line.
    EXPECT_EQ(shown[1].label, L"Hut\n{^y}text b") << "the quest is named once";
}

TEST_F(QuestMapMarkerTest, AnAreaShowsItsQuestInPlaceOfItself) {
    SpawnMainPlayer();
    // Spawns a new entity for each call, so that no result depends on an earlier one. The two
    // values of questOnly use different record names and don't overwrite each other's record.
    const auto getKinds = [&](bool questOnly) {
        const std::string record = questOnly ? "hideout" : "valley";
        world.Record(record,
                     {{"Class", "AreaOfInterest"}, {"questOnly", questOnly}, {"questFile1", kGuild}, {"taskUID1", 1}});
        std::vector<MinimapGameNugget> shown;
        world.Spawn<Entity>(record).AppendDetailMapData(shown);
        std::vector<int> kinds;
        for (const MinimapGameNugget& entry : shown) kinds.push_back(entry.kind);
        return kinds;
    };
    // Without a task in progress an ordinary area shows itself, while one with questOnly shows
    // nothing. Once the task runs, both show the quest text alone.
    EXPECT_EQ(getKinds(false), std::vector<int>{MinimapGameNugget::kAreaOfInterest});
    EXPECT_EQ(getKinds(true), std::vector<int>{});
    Begin(kGuild, 1);
    for (const bool questOnly : {false, true})
        EXPECT_EQ(getKinds(questOnly), std::vector<int>{MinimapGameNugget::kQuestText});
}

TEST_F(QuestMapMarkerTest, AShrineShowsTheGuardiansThatItHasCalled) {
    SpawnMainPlayer();
    Begin(kGuild, 1);
    world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 10}});
    // Equal minimum and maximum leave nothing to chance: the pool gives exactly two wolves, which
    // the last expectation counts.
    world.Record("wolves", {{"spawnMin", 2}, {"spawnMax", 2}, {"name1", "wolf"}, {"weight1", 1}});
    world.Record("pack", {{"Class", "Proxy"}, {"pool1", "wolves"}, {"weight1", 1}, {"delayedRun", true}});
    world.Record("shrine", {{"Class", "StaticShrine"},
                            {"normalMonsterSpawn", "pack"},
                            {"hideMapIcon", true},
                            {"questFile1", kGuild},
                            {"taskUID1", 1}});
    Entity& shrine = world.Spawn<Entity>("shrine");
    world.Frame();
    std::vector<MinimapGameNugget> shown;
    shrine.AppendDetailMapData(shown);
    // The task is in progress and the shrine names it, but with nothing called yet there is
    // nothing to show.
    EXPECT_EQ(shown.size(), 0u);
    gGameEngine->StartShrineProxyToServer(gGameEngine->GetPlayerId(), shrine.GetObjectId());
    world.Frame();
    // The vector is not cleared after the first call. The total of two is right because that call
    // appended nothing.
    shrine.AppendDetailMapData(shown);
    EXPECT_EQ(shown.size(), 2u);
}

}  // namespace
}  // namespace GAME
