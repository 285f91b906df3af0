/*
 * Checks when quest items are visible, that the transfer stash refuses them and what their
 * tooltips say. Visibility is tested against a running quest with two tasks, the rest with the
 * hero's fixture.
 */
#include "game/items/story/QuestItem.h"
#include "tests/items/HeroFixture.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {
namespace {

struct QuestItemSightTest : QuestTest {
    QuestItemSightTest() : QuestTest({{"Quests/Key.qst", QuestFile(1, kOnce, {Task(11), Task(12)})}}) {
        SpawnMainPlayer();
    }

    // Replaces the record "key" and spawns a new item from it, so items placed earlier stay in the
    // world. The frame lets the item settle whether it is seen.
    const QuestItem& Place(const char* quest, int task) {
        world.Record("key", {{"Class", "QuestItem"}, {"requiredQuestFile", quest}, {"requiredTaskUID", task}});
        const QuestItem& key = world.Spawn<QuestItem>("key");
        world.Frame();
        return key;
    }
};

TEST_F(QuestItemSightTest, ItIsHiddenWhenItsTaskWasCompleteBeforeItAppeared) {
    Begin("quests/key.qst", 11);
    // Has to come before the task is completed: an item already there stays visible, even through
    // the frames of the later ones.
    const QuestItem& early = Place("quests/key.qst", 11);
    quests.GetQuest("quests/key.qst")->CompleteTask(11);
    const struct {
        const char* quest;
        int task;
        // Case and the kind of slash in the path don't matter. An open task, an unknown task or an
        // unknown quest hides nothing.
        bool isSeen;
    } keys[] = {{"quests/key.qst", 11, false}, {"Quests\\Key.qst", 11, false}, {"quests/key.qst", 12, true},
                {"quests/key.qst", 99, true},  {"quests/other.qst", 11, true}, {"", 11, true}};
    for (const auto& [quest, task, isSeen] : keys) EXPECT_EQ(Place(quest, task).IsVisible(), isSeen) << quest << task;
    EXPECT_TRUE(early.IsVisible());
}

using QuestItemTest = HeroFixture;

TEST_F(QuestItemTest, TheTransferStashRefusesIt) {
    Record("key", "QuestItem");
    // The dye shows that the stash does take other items.
    Record("woad", "OneShot_Dye");
    EXPECT_FALSE(gGameEngine->AddItemToTransfer(Make({.baseName = "key"}).GetObjectId(), 0u, /*silent=*/true));
    EXPECT_TRUE(gGameEngine->AddItemToTransfer(Make({.baseName = "woad"}).GetObjectId(), 0u, /*silent=*/true));
}

TEST_F(QuestItemTest, ItGivesDirectionsAlsoOnTheGround) {
    Record("key", "QuestItem", {{"showQuestItemTag", true}});
    Record("crown", "QuestItem", {{"cannotPickUpMultiple", true}});
    Item& key = Drop({.baseName = "key"}, 10);
    EXPECT_EQ(GetTooltip(key), (Lines{"2 key", "", "33 tagQuestItem", "", "33 tagCombineStacks"}));
    // Suppressing directions removes the hint about stacks but keeps the quest item line, which
    // depends on the record. The crown has neither.
    key.SuppressTextDirections(true);
    EXPECT_EQ(GetTooltip(key), (Lines{"2 key", "", "33 tagQuestItem"}));
    EXPECT_EQ(GetTooltip(Make({.baseName = "crown"})), Lines{"2 crown"});
}

}  // namespace
}  // namespace GAME
