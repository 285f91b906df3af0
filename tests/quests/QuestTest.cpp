/*
 * Runs small quests, built in memory as quest files, through their whole life: begun, watched,
 * completed, rewarded, saved, restored and shared between players. Begin starts a task, Kill and
 * BestowToken bring its objectives forward, and Tick lets the quests look at them, pay and
 * announce. Many results depend on where Tick stands, because an objective that is already met
 * when it is first looked at pays nothing. Quest state lives in the shared quests object, so tests
 * call Reset and Load to forget it, while money and tokens stay with the player.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/GameInfo.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/TriggerToken.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/Inventory.h"
#include "game/network/GameSession.h"
#include "game/quests/ScriptableActionKinds.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using TaskState = Quest2TaskState;

constexpr char kHunt[] = "quests/hunt.qst", kErrand[] = "quests/errand.qst";

// Two tasks: kill a wolf, for which there is a reward, and bring home a token. The errand can be done again and again.
const Bytes kHuntFile = QuestFile(
    0xA, kOnce,
    {Task(1,
          {.start = {Event({GivesToken("hunting")})},
           .objectives = {Objective(11, {WantsToken("bow")}), Objective(12, {WantsKills("wolf", 2)}, {GivesMoney(5)})},
           .completion = {Event({GivesMoney(100)}), Event({GivesMoney(1000)}, {WantsToken("favour")}),
                          Event({BeginsTask(kHunt, 2)})}}),
     Task(2, {.objectives = {Objective(21, {WantsToken("home")})}, .isBlocker = kYes})});
// Its task has no reward and its quest is repeatable, so what the tests see of it is its state and
// its announcements.
const Bytes kErrandFile =
    QuestFile(0xB, kRepeatedly, {Task(3, {.objectives = {Objective(31, {WantsToken("letter")})}})});

// Beginning this task completes the hunt without paying for it. It names the hunt with capitals,
// unlike kHunt, and still finds the same quest.
const Bytes kPardonFile = QuestFile(0xD, kOnce, {Task(4, {.start = {Event({Bytes(2, kYes, "Quests/Hunt.qst")})}})});

// Two tasks, again and again.
constexpr char kRounds[] = "quests/rounds.qst";
// Neither task has objectives, so no update completes them: an order or an explicit call must.
// Task 6 is left alone by the tests, which keeps the quest open when just task 5 is done.
const Bytes kRoundsFile = QuestFile(0xE, kRepeatedly, {Task(5, {.isBlocker = kYes}), Task(6)});

class Quest2Test : public QuestTest {
protected:
    // The files are registered with capitals, while the constants used for looking them up are in
    // lower case.
    Quest2Test()
        : QuestTest({{"Quests/Hunt.qst", kHuntFile},
                     {"Quests/Errand.qst", kErrandFile},
                     {"Quests/Pardon.qst", kPardonFile},
                     {"Quests/Rounds.qst", kRoundsFile}}) {}
};

TEST_F(Quest2Test, TextsAreNumberedInTheOrderOfTheFile) {
    const Quest2& hunt = *quests.GetQuest(0xA);
    EXPECT_EQ(&hunt, quests.GetQuest(kHunt));
    EXPECT_EQ(hunt.GetGroup(), L"text a");
    EXPECT_EQ(hunt.GetName(), L"text b");
    const Quest2Task& first = *hunt.GetTaskByIndex(0);
    EXPECT_EQ(first.GetName(), L"text c");
    EXPECT_EQ(first.GetDescription(), L"text d");
    world.Text("tagConditionHasKilled", L"%s (%d/%d)");
    // Counting goes on through every part: a and b for the quest, c and d for the first task, e
    // for its start event, f and g for its two objectives, h to j for its completion events. The
    // second task therefore begins at k.
    EXPECT_EQ(first.GetObjectiveByUid(12)->GetText(), L"text g (0/2)") << "behind a start event and another objective";
    EXPECT_EQ(hunt.GetTaskByIndex(1)->GetName(), L"text k") << "behind three events of completion";
    EXPECT_EQ(quests.GetQuestTaskIndexFromUid(kHunt, 2), 1u);
    // An unknown uid gives the highest unsigned value and not 0, which would be a valid index.
    EXPECT_EQ(quests.GetQuestTaskIndexFromUid(kHunt, 99), ~0u);
}

// Every save first updates the quests.
TEST_F(Quest2Test, AHostMaySaveWheneverAQuestTellsOfProgress) {
    struct Host : GameUIInterface {
        Host() { progress.Register(); }
        void OnProgress(const GameEvent_QuestUpdated&) {
            // A save updates the quests, which can raise this event again. The limit of 100 ends
            // such a circle, so that a mistake shows up as a failed count below and not as an
            // overflowing stack.
            if (++numUpdates < 100) gGameEngine->AutoSave();
        }
        int numUpdates = 0;
        EventHandler<Host, GameEvent_QuestUpdated> progress{this, &Host::OnProgress};
    } host;
    gGameEngine->SetUI(&host);
    Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    player.BestowToken(TriggerToken("bow"));
    Tick();
    Kill("wolf", player);
    Kill("wolf", player);
    gGameEngine->Update(700);  // a late frame
    // 5 for the wolves and 100 for the task, each paid once in spite of the saves in between. The
    // 1000 needs the token "favour", which the player doesn't have.
    EXPECT_EQ(player.GetCurrentMoney(), 105u);
    EXPECT_GT(host.numUpdates, 0);
    EXPECT_LT(host.numUpdates, 10);
    // The host is a local object, so the engine must let go of it before the test returns.
    gGameEngine->SetUI(nullptr);
}

// Follows the hunt from its beginning to its end and checks at each step what is paid, which
// events are raised and which are not yet.
TEST_F(Quest2Test, ATaskIsBegunWatchedAndRewarded) {
    Player& player = SpawnMainPlayer();
    auto& started = world.Capture<GameEvent_QuestStarted>();
    auto& updated = world.Capture<GameEvent_QuestUpdated>();
    auto& rewards = world.Capture<GameEvent_QuestRewards>();
    auto& completed = world.Capture<GameEvent_QuestCompleted>();
    Kill("wolf", player);  // too early to count

    Begin(kHunt, 1);
    Begin(kHunt, 1);
    EXPECT_TRUE(player.HasToken("hunting"));
    ASSERT_THAT(started, SizeIs(1)) << "the second time nothing happens";
    EXPECT_EQ(started[0].questId, 0xAu);
    player.BestowToken(TriggerToken("bow"));
    Tick();
    // Nothing is due yet: the objective of the bow gives no money, and that of the wolves stands
    // at 0 of 2. This Tick also lets the latter be seen unmet, without which its 5 would not be
    // paid later.
    EXPECT_EQ(player.GetCurrentMoney(), 0u) << "the bow was there when the objective was first looked at";

    Kill("wolf", player);
    Kill("wolf", player);
    // Drops what the beginning and the kills have raised, so that the first entry below comes from
    // the Tick that completes the task.
    updated.clear();
    Tick();
    EXPECT_EQ(player.GetCurrentMoney(), 105u) << "without the favour";
    EXPECT_EQ(GetTask(kHunt, 1).GetState(), TaskState::Complete);
    // The last completion event of task 1 begins task 2. That is why the quest is not announced as
    // completed yet.
    EXPECT_EQ(GetTask(kHunt, 2).GetState(), TaskState::InProgress);
    ASSERT_FALSE(updated.empty());
    EXPECT_TRUE(updated[0].notify);
    ASSERT_THAT(rewards, SizeIs(1));
    EXPECT_THAT(rewards[0].taskUids, ElementsAre(1u));
    EXPECT_THAT(completed, IsEmpty());

    // Task 2 wants just this token, so one Tick ends the quest. The second Tick is there to catch
    // a repeated announcement.
    player.BestowToken(TriggerToken("home"));
    Tick();
    Tick();
    ASSERT_THAT(completed, SizeIs(1)) << "announced once";
    EXPECT_TRUE(quests.GetQuest(kHunt)->IsComplete(true));
}

TEST_F(Quest2Test, AnOrderCompletesAQuestWithoutItsRewards) {
    const Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    gGameEngine->QuestCommandCompleteQuest(kHunt);
    Tick();
    EXPECT_EQ(GetTask(kHunt, 1).GetState(), TaskState::Complete);
    EXPECT_TRUE(quests.GetQuest(kHunt)->IsComplete(true));
    // Neither the 5 of the objective nor the 100 of the completion is paid. Task 2, which a
    // completion event would have begun, doesn't keep the quest open either.
    EXPECT_EQ(player.GetCurrentMoney(), 0u);
}

TEST_F(Quest2Test, ARoundThatAnOrderEndsCanBeTakenAgain) {
    SpawnMainPlayer();
    const auto& completed = world.Capture<GameEvent_QuestCompleted>();
    for (int round = 0; round < 3; ++round) {
        Begin(kRounds, 5);
        EXPECT_TRUE(GetTask(kRounds, 5).InProgress(false));
        gGameEngine->QuestCommandCompleteQuest(kRounds);
        EXPECT_FALSE(quests.GetQuest(kRounds)->InProgress(false));
        // The second round begins straight after the order, the third after an update. Both ways
        // must work, and no announcement may be lost in the first.
        if (round > 0) Tick();  // or at once
    }
    // One more update must not add a fourth announcement to the three rounds.
    Tick();
    EXPECT_THAT(completed, SizeIs(3));
}

// Tries three ways of getting something more out of a completed task: further updates, completing
// it again, and losing and finding the bow.
TEST_F(Quest2Test, ACompleteTaskGivesNothingMore) {
    Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    Kill("wolf", player);
    Kill("wolf", player);
    Tick();
    player.BestowToken(TriggerToken("bow"));
    Tick();
    const unsigned money = player.GetCurrentMoney();
    // The 100 of the completion alone. Both wolves died before the first Tick, so their objective
    // was already met when it was first looked at, and its 5 is not paid.
    EXPECT_EQ(money, 100u);
    const auto& updated = world.Capture<GameEvent_QuestUpdated>();
    // For a task that is already complete this call changes nothing, so it raises no event.
    quests.CompleteQuestTask(kHunt, 1);
    EXPECT_THAT(updated, IsEmpty());
    player.RemoveToken(TriggerToken("bow"));
    Tick();
    player.BestowToken(TriggerToken("bow"));
    Tick();
    EXPECT_EQ(player.GetCurrentMoney(), money);
}

// A speech or another player may complete the task before its next update.
TEST_F(Quest2Test, WhatWasAchievedJustBeforeTheEndIsPaid) {
    Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    Tick();
    Kill("wolf", player);
    Kill("wolf", player);
    // No Tick lies between the second wolf and this call. The 5 is owed but not yet paid, and
    // completing must settle it along with the 100.
    quests.CompleteQuestTask(kHunt, 1, /*tellOthers=*/false);
    // Several updates, so that anything paid a second time would show in the sum.
    for (int i = 0; i < 3; ++i) Tick();
    EXPECT_EQ(player.GetCurrentMoney(), 105u);
}

// Kills beyond the goal must not hide that another objective was met at the same time.
TEST_F(Quest2Test, ProgressOfAMetObjectiveHidesNothing) {
    Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    Tick();
    Kill("wolf", player);
    Kill("wolf", player);
    Tick();
    EXPECT_EQ(GetTask(kHunt, 1).GetState(), TaskState::InProgress);
    player.BestowToken(TriggerToken("bow"));
    // The third wolf against a goal of two, in the same update as the bow. Its progress must not
    // keep the bow from completing the task.
    Kill("wolf", player);
    Tick();
    EXPECT_EQ(GetTask(kHunt, 1).GetState(), TaskState::Complete);
}

TEST_F(Quest2Test, SomeQuestsStartAnew) {
    Player& player = SpawnMainPlayer();
    // The player keeps the letter throughout, so each round is complete at the first Tick after it
    // has begun.
    player.BestowToken(TriggerToken("letter"));
    auto& completed = world.Capture<GameEvent_QuestCompleted>();
    quests.CompleteQuestTask(kErrand, 3);
    EXPECT_TRUE(GetTask(kErrand, 3).IsAvailable()) << "it was never begun";
    for (size_t round = 1; round <= 2; ++round) {
        Begin(kErrand, 3);
        Tick();
        EXPECT_THAT(completed, SizeIs(round));
        EXPECT_TRUE(GetTask(kErrand, 3).IsAvailable());
        // A repeated quest is available again but not begun. Although the letter is still there,
        // this update must not complete it once more.
        Tick();
        EXPECT_THAT(completed, SizeIs(round)) << "nobody watches it any more";
    }
}

// A conversation may offer it again with the answer that ends it.
TEST_F(Quest2Test, AQuestThatWasJustFinishedStartsAnewAtOnce) {
    Player& player = SpawnMainPlayer();
    auto& started = world.Capture<GameEvent_QuestStarted>();
    auto& completed = world.Capture<GameEvent_QuestCompleted>();
    for (size_t round = 1; round <= 2; ++round) {
        Begin(kErrand, 3);
        EXPECT_TRUE(GetTask(kErrand, 3).InProgress(false));
        EXPECT_THAT(started, SizeIs(round));
        // The end of a round is announced at the latest when the next one begins. No Tick comes
        // between them, so round 2 finds one announcement, that of round 1.
        EXPECT_THAT(completed, SizeIs(round - 1));
        quests.CompleteQuestTask(kErrand, 3);
    }
    // The third round ends by its objective and not by a call, which shows that a quest begun
    // again at once still has its token watched.
    Begin(kErrand, 3);
    Tick();
    player.BestowToken(TriggerToken("letter"));
    Tick();
    EXPECT_THAT(completed, SizeIs(3)) << "it is watched in each round";
}

TEST_F(Quest2Test, AQuestMayEndAnotherWithoutItsRewards) {
    Player& player = SpawnMainPlayer();
    const auto& completed = world.Capture<GameEvent_QuestCompleted>();
    Begin(kHunt, 1);
    Begin("quests/pardon.qst", 4);
    EXPECT_TRUE(quests.GetQuest(kHunt)->IsComplete(true));
    // The hunt is already complete, so these two wolves must not earn its 5 any more.
    Kill("wolf", player);
    Kill("wolf", player);
    Tick();
    // This is the end of the hunt. The pardon itself goes on, because a task without objectives
    // isn't completed by an update.
    EXPECT_THAT(completed, SizeIs(1));
    EXPECT_EQ(player.GetCurrentMoney(), 0u);
}

TEST_F(Quest2Test, OfAnEarlierStateItsEndIsAnnouncedAgain) {
    SpawnMainPlayer();
    const auto& completed = world.Capture<GameEvent_QuestCompleted>();
    // Taken before anything has begun. Restoring it must also forget which ends were announced, or
    // the second pass would stay silent.
    const std::vector<std::byte> fresh = Save();
    for (const unsigned time : {1, 2}) {
        Begin("quests/pardon.qst", 4);
        quests.CompleteQuestTask("quests/pardon.qst", 4);
        Tick();
        // The hunt and the pardon end in each pass, which makes 2 after the first and 4 after the
        // second.
        EXPECT_THAT(completed, SizeIs(2 * time)) << "with the hunt";
        Restore(fresh);
    }
}

TEST_F(Quest2Test, UnknownQuestsAndTasksAreLogged) {
    Begin("quests/none.qst", 1);
    Begin(kHunt, 77);
    quests.CompleteQuestTask("quests/none.qst", 1);
    quests.CompleteQuestTask(kHunt, 77);
    // Beginning and completing each log the message once. The uid appears in hexadecimal: 77 is
    // 4D.
    EXPECT_EQ(world.CountLogged("Unknown quest 'quests/none.qst'!"), 2);
    EXPECT_EQ(world.CountLogged("Invalid quest/task 'quests/hunt.qst' (0000004D)"), 2);
    world.ClearLogs();
}

// --- Saving ---------------------------------------------------------------------------------------------------------

TEST_F(Quest2Test, ProgressIsSaved) {
    Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    Kill("wolf", player);
    EXPECT_TRUE(quests.GetQuest(kHunt)->IsDirty());
    const std::vector<std::byte> save = Save();
    EXPECT_FALSE(quests.GetQuest(kHunt)->IsDirty());

    quests.Reset();
    quests.Load();
    // The start event gave this token. Taking it away shows whether restoring runs that event a
    // second time.
    player.RemoveToken(TriggerToken("hunting"));
    auto& started = world.Capture<GameEvent_QuestStarted>();
    auto& updated = world.Capture<GameEvent_QuestUpdated>();
    // Restoring twice must leave the same state as restoring once. Each time raises one update,
    // whose notify is false, so that a load can be told from real progress.
    Restore(save);
    Restore(save);
    EXPECT_FALSE(player.HasToken("hunting")) << "it is not begun a second time";
    EXPECT_THAT(started, IsEmpty());
    ASSERT_THAT(updated, SizeIs(2));
    EXPECT_FALSE(updated[0].notify);

    Tick();
    Kill("wolf", player);
    Tick();
    // One wolf comes from the save and one from here, which makes 2 of 2. The bow is missing, so
    // the 100 of the task isn't paid, and watching the task twice would have paid 10.
    EXPECT_EQ(player.GetCurrentMoney(), 5u) << "the first wolf counts, and the task is watched once";
}

// The first version doesn't number its tasks, and only the third tells whether one was completed here.
TEST_F(Quest2Test, OldSavesKeepTheirTasks) {
    Player& player = SpawnMainPlayer();
    for (const unsigned version : {1, 2}) {
        const Quest2& hunt = *quests.GetQuest(kHunt);
        CheckedWriter writer;
        writer.WriteUInt32(1);
        writer.WriteUInt32(hunt.GetId());
        writer.WriteBytes16(hunt.GetHash().bytes);
        writer.BeginBlock(0);
        // Version 2 says how many tasks follow and puts a uid before each, so it can leave out
        // task 2. Version 1 has neither and lists both tasks with their hashes.
        if (version >= 2) writer.WriteUInt32(1);
        for (unsigned uid = 1; uid <= (version >= 2 ? 1u : 2u); ++uid) {
            if (version >= 2) writer.WriteUInt32(uid);
            writer.WriteBytes16(GetTask(kHunt, uid).GetHash().bytes);
            writer.BeginBlock(0);
            writer.WriteUInt32(uid == 1 ? 2 : 1);  // begun, available
            if (uid == 1) writer.WriteUInt32(1);   // wolf
            writer.EndBlock();
        }
        writer.EndBlock();

        quests.Reset();
        quests.Load();
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
        quests.ReadProperties(reader, version);
        EXPECT_FALSE(reader.HasFailed());
        EXPECT_EQ(GetTask(kHunt, 1).GetState(), TaskState::InProgress) << version;
        EXPECT_TRUE(GetTask(kHunt, 2).IsAvailable()) << version;
        Tick();
        // The player and the money stay from one version to the next, so the reward is measured
        // from here: from 0 to 5 in the first pass, from 5 to 10 in the second.
        const unsigned money = player.GetCurrentMoney();
        Kill("wolf", player);
        Tick();
        EXPECT_EQ(player.GetCurrentMoney(), money + 5) << version << ": it was the second";
    }
}

TEST_F(Quest2Test, ATaskThatASavePutsBackCountsNothingUntilItIsBegun) {
    Player& player = SpawnMainPlayer();
    const std::vector<std::byte> save = Save();
    Begin(kHunt, 1);
    // Puts the quests back to where the task had not begun. Its objectives must stop listening as
    // well, or the next wolf would be counted and the text at the end would say 2/2.
    Restore(save);
    Kill("wolf", player);
    Begin(kHunt, 1);
    Kill("wolf", player);
    world.Text("tagConditionHasKilled", L"%s (%d/%d)");
    EXPECT_EQ(GetTask(kHunt, 1).GetObjectiveByUid(12)->GetText(), L"text g (1/2)");
}

TEST_F(Quest2Test, OfAChangedTaskOnlyItsCompletionCounts) {
    SpawnMainPlayer();
    const struct {
        TaskState saved, restored;
    } kCases[] = {{TaskState::InProgress, TaskState::Available}, {TaskState::Complete, TaskState::Complete}};
    for (const auto& expected : kCases) {
        quests.Reset();
        quests.Load();
        Begin(kHunt, 2);
        if (expected.saved == TaskState::Complete) GetTask(kHunt, 2).Complete(false);
        CheckedWriter save;
        GetTask(kHunt, 2).WriteProperties(save);

        quests.Reset();
        quests.Load();
        CheckedReader reader;
        ASSERT_TRUE(reader.OpenMemory(save.GetData().data(), save.GetData().size()));
        // With true as the last argument, progress is dropped and the task is available again,
        // while a task that was saved as complete remains so.
        GetTask(kHunt, 2).ReadProperties(reader, 3, true);
        EXPECT_EQ(GetTask(kHunt, 2).GetState(), expected.restored);
    }
}

// The first task's reward brings its player to a level that is worth a save.
constexpr char kPatrol[] = "quests/patrol.qst", kRelay[] = "quests/relay.qst", kRaid[] = "quests/raid.qst",
               kFerry[] = "quests/ferry.qst";

// The fixture is itself the game's user interface, so that the engine's saves end up in a vector.
// In the patrol one event pays and a later one begins task 2. In the relay one task gives the horn
// that the other wants. The raid begins its next task before it pays, and the ferry begins itself
// anew and takes 10 for it.
class SavedRewardTest : public QuestTest, public GameUIInterface {
protected:
    SavedRewardTest()
        : QuestTest(
              {{kPatrol, QuestFile(7, kOnce,
                                   {Task(1, {.objectives = {Objective(11, {WantsKills("wolf", 1)}, {GivesMoney(5)})},
                                             .completion = {Event({Bytes(8, kYes, 150), GivesMoney(100)}),
                                                            Event({BeginsTask(kPatrol, 2)})}}),
                                    Task(2, {.objectives = {Objective(21, {WantsToken("home")})}})})},
               {kRelay,
                QuestFile(8, kOnce,
                          {Task(1, {.objectives = {Objective(11, {WantsToken("horn")}, {GivesMoney(7)})}}),
                           Task(2, {.objectives = {Objective(21, {WantsKills("wolf", 1)}, {GivesToken("horn")})}})})},
               {kRaid, QuestFile(9, kOnce,
                                 {Task(1, {.objectives = {Objective(11, {WantsKills("wolf", 1)})},
                                           .completion = {Event({BeginsTask(kRaid, 2), GivesMoney(100)})}}),
                                  Task(2, {.objectives = {Objective(21, {WantsToken("home")})}}), Task(3)})},
               {kFerry, QuestFile(10, kRepeatedly,
                                  {Task(1, {.objectives = {Objective(11, {Bytes(8, kYes, 3, 20)})},  // money
                                            .completion = {Event({BeginsTask(kFerry, 1), GivesMoney(-10)})}})})}}) {
        world.Record(
            "hero",
            {{"Class", "Player"}, {"levelFileName", "levels"}, {"characterLife", 50}, {"masteryIncrementLevel", 2}});
        world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        gGameEngine->SetUI(this);
    }
    // The interface is the fixture itself, so the engine must forget it before it is destroyed.
    ~SavedRewardTest() override { gGameEngine->SetUI(nullptr); }

    // Writes the main player as he is at this very moment. A save that comes halfway through a
    // reward would thus be seen in what LoadHunter brings back.
    void SaveGame() override {
        CheckedWriter writer;
        gGameEngine->GetMainPlayer()->SaveNewFormatData(writer);
        saves.emplace_back(writer.GetData().begin(), writer.GetData().end());
    }
    Player& SpawnHunter() {
        Player& player = SpawnMainPlayer();
        player.SetIsControllingCharacter(true);
        player.SetPlayerName(L"Ida");
        return player;
    }
    // Loads the newest save into a new player, after forgetting all quest progress. There must be
    // at least one save, because the last element of an empty vector is taken otherwise.
    Player& LoadHunter() {
        quests.Reset();
        quests.Load();
        Player& player = SpawnHunter();
        CheckedReader reader;
        EXPECT_TRUE(reader.OpenMemory(saves.back().data(), saves.back().size()) && player.LoadNewFormatData(reader));
        return player;
    }
    // Stops right after the kill: the objective is met, but with no Tick since then nothing has
    // been paid. Each caller chooses what comes next, an update or a save.
    void FinishPatrol() {
        Player& player = SpawnHunter();
        Begin(kPatrol, 1);
        Tick();
        Kill("wolf", player);
    }

    // Asks for a save in the middle of whatever raises a quest event, which is the worst moment
    // for a reward that has several parts. The handlers are initialized before the constructor's
    // body registers them.
    struct SavingHost {
        SavingHost() { started.Register(), updated.Register(); }
        void OnStart(const GameEvent_QuestStarted&) { gGameEngine->AutoSave(); }
        void OnProgress(const GameEvent_QuestUpdated&) { gGameEngine->AutoSave(); }
        EventHandler<SavingHost, GameEvent_QuestStarted> started{this, &SavingHost::OnStart};
        EventHandler<SavingHost, GameEvent_QuestUpdated> updated{this, &SavingHost::OnProgress};
    };

    std::vector<std::vector<std::byte>> saves;
};

TEST_F(SavedRewardTest, NoSaveHoldsHalfOfAReward) {
    FinishPatrol();
    Tick();
    world.Frames(2);
    ASSERT_THAT(saves, SizeIs(1));
    // 5 for the wolf and 100 for the task. Together with the begun second task this shows that the
    // save waited until all completion events had run.
    EXPECT_EQ(LoadHunter().GetCurrentMoney(), 105u);
    EXPECT_EQ(GetTask(kPatrol, 2).GetState(), TaskState::InProgress);
}

TEST_F(SavedRewardTest, WhatIsEarnedJustBeforeTheEndIsPaidOnce) {
    FinishPatrol();
    // The save itself has to deal with what the kill has earned. Whether it pays at once or keeps
    // the debt, the loaded player must end up with it once.
    gGameEngine->AutoSave();
    Player& player = LoadHunter();
    for (int i = 0; i < 3; ++i) Tick();
    EXPECT_EQ(player.GetCurrentMoney(), 105u);
    EXPECT_EQ(player.GetExperiencePoints(), 150u);
    EXPECT_EQ(GetTask(kPatrol, 2).GetState(), TaskState::InProgress);
}

TEST_F(SavedRewardTest, AQuestIsSavedWithinAMinuteOfItsBeginning) {
    SpawnHunter();
    world.Frames(61, 1000);
    // The first minute may bring saves of its own. The second shows that none follow while nothing
    // happens, so the one counted at the end is due to the quest.
    saves.clear();
    world.Frames(61, 1000);
    ASSERT_THAT(saves, IsEmpty());
    Begin(kRaid, 3);  // which nothing but a speech will end
    world.Frames(61, 1000);
    EXPECT_THAT(saves, SizeIs(1));
}

TEST_F(SavedRewardTest, AHostThatSavesWhenAQuestGoesOnSavesTheWholeReward) {
    const Player& player = SpawnHunter();
    Begin(kRaid, 1);
    Tick();
    Kill("wolf", player);
    // Made after the raid has begun, so that its saves come from the update below. There the event
    // that begins task 2 is raised before the 100 of the same action list is given.
    const SavingHost host;
    Tick();
    world.Frame();
    ASSERT_FALSE(saves.empty());
    EXPECT_EQ(LoadHunter().GetCurrentMoney(), 100u);
    EXPECT_EQ(GetTask(kRaid, 2).GetState(), TaskState::InProgress);
}

TEST_F(SavedRewardTest, AHostThatSavesWhenAQuestGoesOnKeepsNoQuestFromBeginningAnew) {
    Player& player = SpawnHunter();
    player.SetCurrentMoney(40);
    const SavingHost host;
    Begin(kFerry, 1);
    for (int i = 0; i < 5; ++i) Tick();
    // The quest goes on while there are at least 20: the rounds start with 40, 30 and 20 and take
    // 10 each. With 10 left the objective is not met, and the fourth round stays open.
    EXPECT_EQ(player.GetCurrentMoney(), 10u) << "three rounds";
}

TEST_F(SavedRewardTest, WhatOneTaskGivesAnotherIsPaidBeforeTheSave) {
    const Player& player = SpawnHunter();
    for (const unsigned uid : {1, 2}) Begin(kRelay, uid);
    Tick();
    Kill("wolf", player);
    // Settling takes two steps without a Tick: the wolf lets task 2 give the horn, and the horn
    // lets task 1 pay its 7. Looking once at the tasks in the order they began would miss the
    // second step.
    gGameEngine->AutoSave();
    EXPECT_EQ(LoadHunter().GetCurrentMoney(), 7u);
}

// --- Several players ------------------------------------------------------------------------------------------------

TEST_F(Quest2Test, WhoJoinsCannotDoWhatTheServerHasDone) {
    SpawnMainPlayer();
    gGameEngine->SetAsNetworkClient();
    Begin(kHunt, 1);
    // Task 2 is a blocker of the hunt. Once the server has done it, task 1 of the same quest is
    // closed to the guest too, although it is not in the list itself.
    quests.SetServerCompletedBlockerTasks({2});
    quests.SetServerCompletedQuests({0xB, 0xC});
    EXPECT_EQ(GetTask(kHunt, 1).GetState(), TaskState::Unavailable);
    // The argument decides whose view is asked for: with false the server's progress counts and
    // closes the task, with true the guest's own progress is still there.
    EXPECT_FALSE(GetTask(kHunt, 1).InProgress(false));
    EXPECT_TRUE(GetTask(kHunt, 1).InProgress(true));
    EXPECT_TRUE(quests.GetQuest(kErrand)->IsBlocked());
    gGameEngine->SetAsNetworkStub();
    EXPECT_TRUE(GetTask(kHunt, 1).InProgress(false)) << "where this machine decides";
}

TEST_F(Quest2Test, AGuestBeginsAtHomeWhatTheServerHasDone) {
    Player& player = SpawnMainPlayer();
    gGameEngine->SetAsNetworkClient();
    quests.SetServerCompletedQuests({0xA});
    // The server has done the hunt, so this beginning must not be kept as the guest's own.
    // Otherwise he could not begin it at home and would miss what its start gives.
    Begin(kHunt, 1);
    quests.CompleteQuestTask(kHunt, 1);  // as somebody's thanks there do
    const std::vector<std::byte> save = Save();

    gGameEngine->SetAsNetworkStub();
    quests.Reset();
    quests.Load();
    Restore(save);
    // Neither the begin at the server nor the restored save has run the start event, so the token
    // found below comes from the begin at home.
    EXPECT_FALSE(player.HasToken("hunting"));
    Begin(kHunt, 1);
    EXPECT_TRUE(player.HasToken("hunting")) << "which its start gives";
    EXPECT_TRUE(GetTask(kHunt, 1).InProgress(false));
}

TEST_F(Quest2Test, WhatAGuestKillsAtAServerThatHasDoneTheQuestDoesNotCountAtHome) {
    const Player& player = SpawnMainPlayer();
    // Begun at home before joining, so the task is the guest's own and would otherwise count the
    // wolf.
    Begin(kHunt, 1);
    gGameEngine->SetAsNetworkClient();
    quests.SetServerCompletedQuests({0xA});
    const auto& started = world.Capture<GameEvent_QuestStarted>();
    Begin(kHunt, 1);  // as whoever gives it there does
    EXPECT_THAT(started, IsEmpty());
    Kill("wolf", player);
    world.Text("tagConditionHasKilled", L"%s (%d/%d)");
    EXPECT_EQ(GetTask(kHunt, 1).GetObjectiveByUid(12)->GetText(), L"text g (0/2)");
}

TEST_F(Quest2Test, AGuestWhoIsThankedForWhatTheServerHasDoneGoesOnWithItAtHome) {
    Player& player = SpawnMainPlayer();
    Begin(kHunt, 1);
    gGameEngine->SetAsNetworkClient();
    quests.SetServerCompletedQuests({0xA});
    quests.CompleteQuestTask(kHunt, 1);
    // Completes the quest as the server would have it, without running events. The guest's own
    // task must stay open in the save all the same.
    quests.GetQuest(kHunt)->Complete(/*runEvents=*/false);
    const std::vector<std::byte> save = Save();

    gGameEngine->SetAsNetworkStub();
    quests.Reset();
    quests.Load();
    Restore(save);
    quests.CompleteQuestTask(kHunt, 1);
    EXPECT_TRUE(GetTask(kHunt, 2).InProgress(false)) << "which only the end of the first task begins";
    // The completion pays its 100 at home. The 5 of the wolves is missing, because none was
    // killed.
    EXPECT_EQ(player.GetCurrentMoney(), 100u);
}

TEST_F(Quest2Test, TheServerTellsOfItsQuestsAndBlockers) {
    SpawnMainPlayer();
    // Completes both tasks of the hunt, which can be done once. It is the one quest here that is
    // finished for good.
    for (const unsigned uid : {1, 2}) {
        Begin(kHunt, uid);
        quests.CompleteQuestTask(kHunt, uid);
    }
    Begin(kErrand, 3);
    quests.CompleteQuestTask(kErrand, 3);  // it can be done again after the next update
    Begin(kRounds, 5);
    quests.CompleteQuestTask(kRounds, 5);  // and this one after its other task
    std::vector<unsigned> completed, blockers;
    quests.GetCompleted(completed, blockers);
    // No Tick follows the completions above, so the errand has not become available again and
    // still must not be listed: a repeatable quest closes nothing to others.
    EXPECT_THAT(completed, ElementsAre(0xAu));
    // Task 5 is a completed blocker too, but it belongs to a repeatable quest and is therefore
    // left out.
    EXPECT_THAT(blockers, ElementsAre(2u));
}

TEST_F(Quest2Test, TokensOfPlayersAreKnownWhileTheyPlay) {
    Player& player = world.Spawn<Player>("hero");
    // This player has a token before entering the session. Entering must declare it, while later
    // changes are passed on one by one.
    player.RestoreToken(TriggerToken("old"));
    gGameEngine->GetSession()->EnterGame(player);
    constexpr unsigned kGuest = 0x20000001;
    player.BestowToken(TriggerToken("new"));
    // Single tokens are accepted only for players whose list is known. Setting the whole list, as
    // below, is what makes the guest known.
    quests.SetPlayerToken(kGuest, TriggerToken("ignored"));
    EXPECT_FALSE(quests.AnyoneHasToken("ignored")) << "the guest hasn't declared any";
    quests.SetPlayerTokens(kGuest, {TriggerToken("guest")});
    EXPECT_TRUE(quests.ServerHasToken("old"));
    EXPECT_TRUE(quests.ServerHasToken("new"));
    EXPECT_FALSE(quests.ServerHasToken("guest"));
    EXPECT_TRUE(quests.AnyoneHasToken("guest"));
    player.RemoveToken(TriggerToken("new"));
    EXPECT_FALSE(quests.AnyoneHasToken("new"));
    // The id of the guest belongs to nobody in the session, so updates drop his tokens, while
    // those of the player who has entered remain.
    Tick();
    Tick();
    EXPECT_FALSE(quests.AnyoneHasToken("guest")) << "it is not in the game";
    EXPECT_TRUE(quests.ServerHasToken("old"));
}

TEST_F(Quest2Test, AGuestsOwnTokensCountBeforeHeHasDeclaredThem) {
    // The main player hasn't entered the session here. His tokens are found through the player
    // himself, so they count for anyone but not for the server.
    SpawnMainPlayer().RestoreToken(TriggerToken("own"));
    EXPECT_TRUE(quests.AnyoneHasToken("own"));
    EXPECT_FALSE(quests.ServerHasToken("own"));
}

TEST_F(Quest2Test, ATokenThatIsHeldTwiceIsRemovedTwice) {
    Player& player = world.Spawn<Player>("hero");
    player.RestoreToken(TriggerToken("key"));
    player.RestoreToken(TriggerToken("key"));
    gGameEngine->GetSession()->EnterGame(player);
    // Two copies are held, by the player and by the quests' list. The first removal must leave one
    // in both places, and the second none.
    for (const bool isLeft : {true, false}) {
        player.RemoveToken(TriggerToken("key"));
        EXPECT_EQ(player.HasToken("key"), isLeft);
        EXPECT_EQ(quests.ServerHasToken("key"), isLeft);
    }
}

// --- Parts ----------------------------------------------------------------------------------------------------------

TEST_F(Quest2Test, VersionsDifferInTheFlagsOfTheirTasks) {
    MD5Digest first;
    for (const int version : {7, 8, 9}) {
        const TaskParts parts{.isBlocker = kYes, .dontPropagate = kYes};
        const Bytes file = QuestFile(1, kOnce, {Task(1, parts, version), Task(2, parts, version)}, version);
        BinaryReader reader = file.Open();
        Quest2 quest("any");
        ASSERT_TRUE(quest.Load(reader)) << version;
        // Nothing may be left over: a flag read in the wrong version would shift all that follows.
        // The second task is examined below for the same reason.
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
        const Quest2Task& task = *quest.GetTaskByUid(2);
        EXPECT_EQ(task.IsBlocker(), version >= 8);
        EXPECT_EQ(task.DontPropagate(), version >= 9);
        if (version == 7) first = task.GetHash();
        // Progress in a save is matched to a task by this hash, so it has to be the same with and
        // without the flags.
        EXPECT_EQ(task.GetHash(), first) << "flags don't cost players their progress";
    }
    const Bytes old = QuestFile(1, kOnce, {}, 6);
    BinaryReader reader = old.Open();
    EXPECT_FALSE(Quest2("any").Load(reader));
    EXPECT_TRUE(world.HasLogged("Quest file has incorrect version identifier! (6)"));
    world.ClearLogs();
}

TEST_F(Quest2Test, WhatPlayersHaveNotTranslatedKeepsItsTexts) {
    const std::string path = world.GetUserFolder() + "/mine.toml";
    // The texts stand in the order of the quest file. The first, for the group, is left empty and
    // the second replaces the name, which was "text b".
    std::ofstream(path) << "\"quests/hunt.qst\" = [\"\", \"Metsästys\"]\n";
    LocalizationManager::Instance().SetCommunityLocalizationFile(path);
    quests.Reset();
    quests.Load();
    EXPECT_EQ(quests.GetQuest(kHunt)->GetName(), L"Metsästys");
    ASSERT_NE(quests.GetQuest(kErrand), nullptr);
    EXPECT_EQ(quests.GetQuest(kErrand)->GetName(), L"text b");
    // The manager is shared by the whole process, so a file that stayed set would change the texts
    // of later tests.
    LocalizationManager::Instance().SetCommunityLocalizationFile("");
}

TEST_F(Quest2Test, DamagedFilesAreRefused) {
    const std::string sound = kHuntFile.Get();
    // Each length short of the whole file must be refused, from nothing at all to a single missing
    // byte.
    for (size_t size = 0; size < sound.size(); ++size) {
        const std::string cut = sound.substr(0, size);
        BinaryReader reader(cut.data(), cut.size());
        EXPECT_FALSE(Quest2("cut").Load(reader)) << size;
    }
    // Every word promising far more than there is: whatever is made of it, nothing is read past the end.
    for (size_t place = 8; place + 4 <= sound.size(); ++place) {
        std::string damaged = sound;
        // Read with the lowest byte first this is 2147483647, the highest value of a signed 32-bit
        // number. It is written at every offset, since strings of any length put the numbers at
        // odd places.
        damaged.replace(place, 4, "\xFF\xFF\xFF\x7F");
        BinaryReader reader(damaged.data(), damaged.size());
        // The result is not looked at, because some damaged files can still make a quest, for
        // instance when the bytes fall into a number that may have any value.
        Quest2("damaged").Load(reader);
    }
    world.ClearLogs();
}

TEST_F(Quest2Test, DamagedSavesEnd) {
    SpawnMainPlayer();
    Begin(kHunt, 1);
    const std::vector<std::byte> save = Save();
    // There is nothing to expect but that each call returns. A length or count that is wrong must
    // not lead to an endless loop or a read past the end.
    for (size_t size = 4; size < save.size(); ++size) Restore({save.begin(), save.begin() + static_cast<long>(size)});
    for (size_t place = 4; place < save.size(); ++place) {
        std::vector<std::byte> damaged = save;
        damaged[place] ^= std::byte{0xFF};
        Restore(damaged);
    }
}

// --- Unusual quests -------------------------------------------------------------------------------------------------

constexpr char kKnot[] = "quests/knot.qst";

// A condition that is met when the objectives of the given task of this same quest are met. It
// lets tasks ask for each other, or for themselves.
Bytes WantsObjectives(unsigned task) { return Bytes(11, kYes, 2, kKnot, task, 0, kYes); }
Bytes GivesItem(const char* record) { return Bytes(6, kYes, record, 1); }

// Each group of tasks ties another knot: 1 begins itself, 2 and 3 begin each other, 4 asks for its
// own objectives, 5 and 6 for each other's. Task 8 asks for those of task 7, which just needs a
// key and so can be met.
class KnottedQuestTest : public QuestTest {
protected:
    KnottedQuestTest()
        : QuestTest(
              {{kKnot, QuestFile(1, kOnce,
                                 {Task(1, {.start = {Event({GivesMoney(1), BeginsTask(kKnot, 1)})}}),
                                  Task(2, {.start = {Event({GivesMoney(10), BeginsTask(kKnot, 3)})}}),
                                  Task(3, {.start = {Event({GivesMoney(100), BeginsTask(kKnot, 2)})}}),
                                  Task(4, {.objectives = {Objective(41, {WantsObjectives(4)})}}),
                                  Task(5, {.objectives = {Objective(51, {WantsObjectives(6)})}}),
                                  Task(6, {.objectives = {Objective(61, {WantsObjectives(5)})}}),
                                  Task(7, {.objectives = {Objective(71, {WantsToken("key")}, {GivesItem("ring")})}}),
                                  Task(8, {.objectives = {Objective(81, {WantsObjectives(7)})}})})}}) {}

    // Spawned once the base fixture is complete, because base classes are constructed before the
    // members of a derived one.
    Player& m_player = SpawnMainPlayer();
};

TEST_F(KnottedQuestTest, TasksThatBeginThemselvesOrEachOtherStartOnce) {
    auto& started = world.Capture<GameEvent_QuestStarted>();
    auto& updated = world.Capture<GameEvent_QuestUpdated>();
    Begin(kKnot, 1);
    Begin(kKnot, 2);
    // 1 from task 1, 10 from task 2 and 100 from task 3. Each start event runs once, although
    // tasks 2 and 3 each try to begin the other.
    EXPECT_EQ(m_player.GetCurrentMoney(), 111u);
    for (const unsigned uid : {1, 2, 3}) EXPECT_EQ(GetTask(kKnot, uid).GetState(), TaskState::InProgress) << uid;
    EXPECT_THAT(started, SizeIs(1));
    // The quest itself starts once, with task 1. Tasks 2 and 3 are progress in a quest that
    // already runs, which gives the two updates.
    EXPECT_THAT(updated, SizeIs(2));
}

TEST_F(KnottedQuestTest, ObjectivesThatAskForThemselvesAreNotMet) {
    // Task 8 begins before task 7, which it asks for, so it must be able to wait for objectives
    // that are not watched yet.
    for (const unsigned uid : {4, 5, 6, 8, 7}) Begin(kKnot, uid);
    Tick();
    m_player.BestowToken(TriggerToken("key"));
    Tick();
    for (const unsigned uid : {4, 5, 6}) EXPECT_EQ(GetTask(kKnot, uid).GetState(), TaskState::InProgress) << uid;
    EXPECT_TRUE(GetTask(kKnot, 8).IsComplete()) << "it asks for another's, again and again";
}

TEST_F(KnottedQuestTest, AnObjectiveHandsOverItsItem) {
    world.Record("ring", {{"Class", "Item"}});
    Begin(kKnot, 7);
    // Lets the objective be seen without its key first. If the key were there from the start, the
    // item would not be handed over.
    Tick();
    m_player.BestowToken(TriggerToken("key"));
    Tick();
    EXPECT_THAT(m_player.GetInventory().GetInventoryItems(), SizeIs(1));
}

// A round of hunting ends with the next, and pays once.
constexpr char kRound[] = "quests/round.qst", kRace[] = "quests/race.qst", kToll[] = "quests/toll.qst",
               kLot[] = "quests/lot.qst";

// The lowest number drawn is 1, so whatever DrawsValue("lot", 1000) draws satisfies
// WantsValue("lot", 1), and a lot above 0 has certainly been drawn.
Bytes DrawsValue(const char* name, int most) { return Bytes(21, kYes, name, 1, most); }
Bytes WantsValue(const char* name, int least) { return Bytes(21, kYes, 3, name, least); }

// In the first quest the completion event pays, begins the task again and then asks to complete
// it. In the second an objective completes its own task while its actions are still running, and
// the completion begins the next round. Both could pay twice or run in circles.
class CircularQuestTest : public QuestTest {
protected:
    CircularQuestTest()
        : QuestTest({{kRound, QuestFile(1, kRepeatedly,
                                        {Task(1, {.objectives = {Objective(11, {WantsKills("wolf", 1)})},
                                                  .completion = {Event({GivesMoney(10), BeginsTask(kRound, 1),
                                                                        CompletesTask(kRound, 1)})}})})},
                     {kRace, QuestFile(2, kRepeatedly,
                                       {Task(1, {.objectives = {Objective(11, {WantsKills("wolf", 1)},
                                                                          {GivesMoney(1), CompletesTask(kRace, 1)}),
                                                                Objective(12, {WantsToken("whip")})},
                                                 .completion = {Event({GivesMoney(10), BeginsTask(kRace, 1)})}})})}}) {}
};

TEST_F(CircularQuestTest, AQuestMayBeginItselfAnewAsItEnds) {
    Player& player = SpawnMainPlayer();
    auto& completed = world.Capture<GameEvent_QuestCompleted>();
    auto& rewards = world.Capture<GameEvent_QuestRewards>();
    Begin(kRound, 1);
    for (unsigned round = 1; round <= 3; ++round) {
        Tick();
        Kill("wolf", player);
        Tick();
        // The request to complete the task comes after the one to begin it, in the same event. It
        // must not end the new round, or there would be nothing left in progress here.
        EXPECT_TRUE(GetTask(kRound, 1).InProgress(false));
        EXPECT_EQ(player.GetCurrentMoney(), 10 * round);
        EXPECT_THAT(completed, SizeIs(round));
        EXPECT_THAT(rewards, SizeIs(round));
    }
}

TEST_F(CircularQuestTest, ARoundThatAnObjectiveEndsPaysOnce) {
    Player& player = SpawnMainPlayer();
    // The whip stays with the player, so in each round the wolf alone is missing.
    player.BestowToken(TriggerToken("whip"));
    Begin(kRace, 1);
    for (unsigned round = 1; round <= 3; ++round) {
        // The new round must see its objective unmet before the wolf dies, or the 1 that this
        // objective gives would not be paid.
        Tick();
        Kill("wolf", player);
        Tick();
        // Each round pays 1 for the wolf and 10 for the completion. The objective asks for the
        // completion that it is itself about to cause, so paying it twice would give 21.
        EXPECT_EQ(player.GetCurrentMoney(), 11 * round);
    }
}

const Bytes kWaitsForTheEnd(17, kYes, 2);  // of the task, as a speech brings it

// Each objective and event gives something. A token decides about the events.
class RewardTest : public QuestTest {
protected:
    // Tasks 1 to 3 differ in the tokens their completion events want and give, 4 pays for an
    // objective, and 5 pays at its start. Task 6 has a second objective that keeps it open while
    // the key comes and goes, and the objective of task 7 is met only as the task ends.
    RewardTest()
        : QuestTest(
              {{kToll,
                QuestFile(
                    1, kOnce,
                    {Task(1, {.completion = {Event({Bytes(10, kYes, "fine"), GivesMoney(10)}, {WantsToken("fine")})}}),
                     Task(2, {.completion = {Event({GivesToken("fine")}),
                                             Event({GivesToken("late")}, {WantsToken("late")})}}),
                     Task(3,
                          {.completion = {Event({GivesMoney(5)}, {WantsToken("late")}), Event({GivesToken("late")})}}),
                     Task(4, {.objectives = {Objective(41, {WantsToken("key")}, {GivesMoney(20)})}}),
                     Task(5, {.start = {Event({GivesMoney(1)})}}),
                     Task(6, {.objectives = {Objective(61, {WantsToken("key")}, {GivesMoney(20), GivesToken("warned")}),
                                             Objective(62, {WantsToken("lock")})}}),
                     Task(7, {.objectives = {
                                  Objective(71, {WantsToken("key"), kWaitsForTheEnd}, {GivesMoney(20)})}})})}}) {
        m_rewards.Register();
    }

    // Asks the tasks while the event is being raised, since that is when a listener would show the
    // rewards. The uids are looked up in the one quest that this fixture loads.
    void OnRewards(const GameEvent_QuestRewards& event) {
        for (const unsigned uid : event.taskUids) {
            const Quest2Task& task = GetTask(kToll, uid);
            List("start", task.GetStartEvents());
            List("objective", task.GetObjectives());
            List("end", task.GetCompletionEvents());
        }
    }
    template <class Clauses>
    void List(const char* part, const Clauses& clauses) {
        // Adds the part and the index of each clause with a new reward: the first completion event
        // gives "end 0 ". Clauses without one add nothing, so an empty string means that nothing
        // was announced.
        for (size_t i = 0; i < clauses.size(); ++i)
            if (clauses[i]->HasNewReward()) m_announced += part + (' ' + std::to_string(i)) + ' ';
    }

    // Saves and loads the quests, then updates them once without a main player and once with him.
    // In the first update no tokens can be found, which must not be mistaken for the player having
    // lost them.
    void Reload(Player& player) {
        const std::vector<std::byte> save = Save();
        quests.Reset();
        quests.Load();
        Restore(save);
        for (const unsigned mainPlayer : {0u, player.GetObjectId()}) {  // first there is a loading screen
            gGameEngine->GetPlayerManagerClient()->SetMainPlayer(mainPlayer);
            Tick();
        }
    }
    // The Tick in the middle is needed: the objective has to be seen unmet before it can be met
    // anew.
    void FindKey(Player& player) {
        player.RemoveToken(TriggerToken("key"));
        Tick();
        player.BestowToken(TriggerToken("key"));
        Tick();
    }

    std::string m_announced;
    EventHandler<RewardTest, GameEvent_QuestRewards> m_rewards{this, &RewardTest::OnRewards};
};

TEST_F(RewardTest, WhatWasGivenIsAnnouncedAndNothingElse) {
    Player& player = SpawnMainPlayer();
    // Task 3 gives "late" after the event that wants it has had its turn, so nothing is paid. Task
    // 2 gives a token and no money, which is not announced. Task 4 pays for the key only if it
    // comes while the task is watched, and task 7 only if the key is there at its end.
    const struct {
        unsigned task;
        const char* token;  // that the player has from the beginning
        bool isLate;        // the token comes only once the task is watched
        unsigned money;
        const char* announced;
    } kCases[] = {
        {1, "fine", false, 10, "end 0 "},
        {1, "", false, 0, ""},
        {2, "", false, 0, ""},
        {3, "", false, 0, ""},
        {4, "key", true, 20, "objective 0 "},
        {4, "key", false, 0, ""},
        {5, "", false, 1, "start 0 "},
        {7, "key", true, 20, "objective 0 "},
        {7, "", true, 0, ""},
    };
    for (const auto& expected : kCases) {
        SCOPED_TRACE(expected.task);
        quests.Reset();
        quests.Load();
        // Reset and Load renew the quests but not the player, so tokens and money of the case
        // before are cleared by hand.
        player.ClearTokens();
        player.SetCurrentMoney(0);
        m_announced.clear();
        if (!expected.isLate) player.BestowToken(TriggerToken(expected.token));
        Begin(kToll, expected.task);
        Tick();
        player.BestowToken(TriggerToken(expected.token));
        Tick();
        // Brings the end that task 7 waits for, and ends the tasks without objectives. Where the
        // key has already completed task 4, it changes nothing.
        quests.CompleteQuestTask(kToll, expected.task);
        Tick();
        Tick();
        EXPECT_EQ(player.GetCurrentMoney(), expected.money);
        EXPECT_EQ(m_announced, expected.announced);
    }
}

TEST_F(RewardTest, WhatIsLostAndFoundAgainIsPaidOnceAndHasItsOtherEffectsEachTime) {
    Player& player = SpawnMainPlayer();
    Begin(kToll, 6);
    // The objective is met five times. The 20 is paid the first time, while the token "warned" is
    // given each time, which is why it is taken away again in between.
    for (int i = 0; i < 5; ++i) {
        FindKey(player);
        EXPECT_EQ(player.GetCurrentMoney(), 20u) << i;
        EXPECT_TRUE(player.HasToken("warned")) << i;
        player.RemoveToken(TriggerToken("warned"));
        // One load happens while the key is held and the later ones after it is lost. Both states
        // must remember that the money has been paid.
        if (i == 1) Reload(player);
        player.RemoveToken(TriggerToken("key"));
        if (i >= 2) Reload(player);
    }
    // With the key gone the task is still open, so the reward paid long ago has not been
    // announced. The announcement waits for the completion below.
    player.BestowToken(TriggerToken("lock"));
    Tick();
    EXPECT_EQ(m_announced, "");
    player.BestowToken(TriggerToken("key"));
    Tick();
    EXPECT_EQ(m_announced, "objective 0 ") << "when the task is complete";
}

TEST_F(RewardTest, WhatWasThereBeforeTheTaskBeganIsPaidOnceItIsFoundAgain) {
    Player& player = SpawnMainPlayer();
    for (const bool isLoaded : {false, true}) {
        quests.Reset();
        quests.Load();
        player.SetCurrentMoney(0);
        player.BestowToken(TriggerToken("key"));
        Begin(kToll, 6);
        Tick();
        // The save has to tell an objective that was met from the start, and never paid, from one
        // that was paid. Only the first may still pay when the key is found again.
        if (isLoaded) Reload(player);
        EXPECT_EQ(player.GetCurrentMoney(), 0u) << isLoaded;
        FindKey(player);
        EXPECT_EQ(player.GetCurrentMoney(), 20u) << isLoaded;
    }
}

TEST_F(RewardTest, WhoeverGoesBackToAnEarlierStateIsPaidAgain) {
    Player& player = SpawnMainPlayer();
    // The save holds quests and not money. After each Restore the quest has forgotten that it
    // paid, while the player keeps his 20, hence 40 the second time.
    const std::vector<std::byte> fresh = Save();
    for (const unsigned money : {20u, 40u}) {
        Begin(kToll, 6);
        Tick();
        player.BestowToken(TriggerToken("key"));
        Tick();
        EXPECT_EQ(player.GetCurrentMoney(), money);
        player.RemoveToken(TriggerToken("key"));
        Restore(fresh);
    }
    // With both tokens there before the beginning, the task completes without paying. The payments
    // of the undone rounds must not be announced in its place.
    for (const char* token : {"key", "lock"}) player.BestowToken(TriggerToken(token));
    Begin(kToll, 6);
    Tick();
    EXPECT_EQ(m_announced, "") << "nothing was given this time";
}

// The number is drawn as the task begins, and the game is another one after the load.
class DrawnLotTest : public QuestTest {
protected:
    DrawnLotTest()
        : QuestTest({{kLot, QuestFile(1, kOnce,
                                      {Task(1, {.start = {Event({DrawsValue("lot", 1000)})},
                                                .objectives = {Objective(11, {WantsValue("lot", 1)}),
                                                               Objective(12, {WantsToken("key")})}})})}}) {}
    // Starts from 0, which lies below the lowest number that can be drawn.
    static int GetLot() {
        int lot = 0;
        ScriptableAction_GenerateRandomValue::GetRandomValue("lot", lot);
        return lot;
    }
};

TEST_F(DrawnLotTest, IsThereAgainAfterALoad) {
    Player& player = SpawnMainPlayer();
    player.SetPlayerName(L"Ida");
    player.GiveInitialEquipment();  // and an identity
    Begin(kLot, 1);
    const int lot = GetLot();
    EXPECT_GT(lot, 0);
    CheckedWriter save;
    player.SaveNewFormatData(save);

    quests.Reset();
    // A different seed makes it most unlikely that a new draw gives the same number, so an equal
    // lot must have come from the save.
    gEngine->GetGameInfo()->SetSeed(gEngine->GetGameInfo()->GetSeed() + 1);
    quests.Load();
    // The new player gets the same name, because the name decides in which folder the quests are
    // looked for.
    Player& loaded = SpawnMainPlayer();
    loaded.SetPlayerName(L"Ida");
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(save.GetData().data(), save.GetData().size()) && loaded.LoadNewFormatData(reader));
    EXPECT_EQ(GetLot(), lot);
    loaded.BestowToken(TriggerToken("key"));
    Tick();
    // The key alone is not enough: the other objective wants a lot of at least 1, so completing
    // shows that the loaded number is also usable by conditions.
    EXPECT_TRUE(GetTask(kLot, 1).IsComplete());
}

class DoubtfulQuestsTest : public QuestTest {
protected:
    // Two quests share the id 5 and a third is no quest file. The one that was listed first keeps
    // the id.
    DoubtfulQuestsTest()
        : QuestTest({{"first.qst", QuestFile(5, kOnce, {})},
                     {"second.qst", QuestFile(5, kOnce, {})},
                     {"broken.qst", Bytes("nonsense")}}) {}
};

TEST_F(DoubtfulQuestsTest, AreLeftOut) {
    // The quests were loaded before the test began, so the messages are already in the log. The id
    // is padded to eight characters.
    EXPECT_TRUE(world.HasLogged("Quest second.qst has non-unique id (       5)!"));
    EXPECT_TRUE(world.HasLogged("Quest broken.qst could not be loaded!"));
    EXPECT_NE(quests.GetQuest("first.qst"), nullptr);
    EXPECT_EQ(quests.GetQuest(5), quests.GetQuest("first.qst"));
    // The second quest is left out entirely: it can't be found by its path either, and the shared
    // id leads to the first.
    EXPECT_EQ(quests.GetQuest("second.qst"), nullptr);
    world.ClearLogs();
}

}  // namespace
}  // namespace GAME
