/*
 * Follows loot from its record to the ground. A container is loaded, queues items or rolls them
 * from tables, hands the making to a job, and drops the finished items over time as it is updated.
 * The order is Load, AddItem, GenerateLoot, StartDrop and then Update, with a frame in between in
 * which the items are made. The later cases run the job directly, without a container, to look at
 * how many items are rolled and what they are.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/world/Region.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Item.h"
#include "game/items/loot/LootContainer.h"
#include "game/items/loot/LootGenerationJob.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::Each;
using testing::ElementsAre;

// The drop group of the chest, which items without an owner of their own get as their owner.
constexpr unsigned kChestId = 77;

// The least that a container needs from its surroundings: a place, a radius and a group. Load
// receives a pointer to it, so the chest has to stay where it is for as long as its loot is in
// use.
struct Chest final : ILootContainer {
    explicit Chest(const WorldVec3& place) : coords(place) {}
    WorldCoords GetLootDropCoords() const override { return coords; }
    float GetLootDropRadius() const override { return 2; }
    unsigned GetLootDropGroup() const override { return kChestId; }

    WorldCoords coords;
    // Declared last, so it is destroyed first, while the place that it can ask for still exists.
    LootContainer loot;
};

struct LootContainerTest : testing::Test {
    LootContainerTest() {
        world.Record("cap", {{"Class", "Item"}});
        world.Record("crown", {{"Class", "Item"}, {"itemClassification", "Epic"}, {"preventEasyDrops", true}});
        world.Record("coins", {{"Class", "Item"}, {"itemClassification", "Gold"}});
        world.Record("hero", {{"Class", "Player"}});
    }
    // Runs before the members are destroyed, so the dropped items are gone before the world that
    // holds them ends.
    ~LootContainerTest() override {
        for (const Item* item : GetItems()) ObjectManager::DestroyObject(item->GetObjectId());
    }

    std::vector<Item*> GetItems() const {
        std::vector<Item*> items;
        // Sees only what lies within 50 units of the middle. Items that are made but not yet
        // dropped, or that fall elsewhere, don't appear.
        GetEntitiesInSphere(items, &world.GetRegion(), {TestWorld::kMiddle, 50});
        return items;
    }
    std::vector<std::string> GetNames() const {
        std::vector<std::string> names;
        for (const Item* item : GetItems()) names.push_back(item->GetObjectName());
        // Sorted so that the comparisons don't depend on the order in which the search finds the
        // items.
        std::ranges::sort(names);
        return names;
    }

    Player& AddPlayer(unsigned level, float distance = 0) {
        Player& player = world.Spawn<Player>("hero", TestWorld::kMiddle + Vec3{distance, 0, 0});
        player.SetCharLevel(level);
        // The player who is added last ends up as the main player.
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        return player;
    }

    // Everything that a chest drops.
    std::vector<std::string> Open(const LoadTable& record, unsigned ownLevel = 0) {
        // Clears what the last call dropped, so that the names returned belong to this chest
        // alone.
        for (const Item* item : GetItems()) ObjectManager::DestroyObject(item->GetObjectId());
        chest = std::make_unique<Chest>(world.At(512, 512));
        chest->loot.SetLootLevel(ownLevel);
        chest->loot.Load(chest.get(), &record, false);
        chest->loot.GenerateLoot();
        // With 1000 items to a step everything falls at once, so a single step is enough to
        // finish.
        chest->loot.StartDrop(1000, 100);
        world.Frame();
        // The first update after the items are ready only starts the clock, and the next brings
        // the 250 ms that pass before the first drop. Merged into one call, nothing would have
        // fallen yet.
        chest->loot.Update(0);
        chest->loot.Update(250);
        EXPECT_TRUE(chest->loot.IsDone());
        return GetNames();
    }

    TestWorld world;
    std::unique_ptr<Chest> chest = std::make_unique<Chest>(world.At(512, 512));
};

TEST_F(LootContainerTest, NobodyGetsMoreItemsThanTheLimit) {
    // Asks for two billion items and lists 2000 that are certain to yield a cap, so that neither
    // the count nor the lists stop the roll before the limit of 1024 does.
    world.Record("hoard", {{"numSpawnMinEquation", "2000000000"},
                           {"numSpawnMaxEquation", "2000000000"},
                           {"loot1Chance", std::vector<RecordValue>(2000, 100)},
                           {"loot1Name1", "cap"},
                           {"loot1Weight1", 1}});
    const LoadTable record{{"lootTable", "hoard"}};
    chest->loot.Load(chest.get(), &record, false);
    chest->loot.GenerateLoot();
    world.Frame();
    // Counts objects and not items on the ground, because nothing has been dropped yet.
    EXPECT_EQ(world.CountObjects("cap"), 1024);
}

TEST_F(LootContainerTest, ItemsDropOneAfterTheOther) {
    LootContainer& loot = chest->loot;
    // Without a record nothing is rolled, and the loot consists of the items that are queued by
    // hand.
    loot.Load(chest.get(), nullptr, false);
    for (int i = 0; i < 3; ++i) loot.AddItem({.baseName = "cap", .seed = 5, .ownerId = kChestId});
    // A record that doesn't exist yields no item: the container ends with three and still gets
    // done.
    loot.AddItem({.baseName = "no such thing"});
    loot.GenerateLoot();
    // The loot is already being made, so neither this item nor the second call adds anything. That
    // is why every name below is a cap.
    loot.AddItem({.baseName = "crown"});
    loot.GenerateLoot();
    // Time that passes before the drop is started doesn't count towards the wait.
    loot.Update(1000);
    loot.StartDrop(1, 100);
    EXPECT_FALSE(loot.IsDone());
    world.Frame();  // in which the items are made

    // The first 1000 ms only start the clock. The first item falls after 249 + 1 = 250 ms and the
    // second after 99 + 1 = 100 more. The 500 ms at the end bring the third, and there is no
    // fourth.
    const std::pair<int, size_t> steps[] = {{1000, 0}, {249, 0}, {1, 1}, {99, 1}, {1, 2}, {500, 3}};
    for (const auto& [elapsedMs, count] : steps) {
        loot.Update(elapsedMs);
        EXPECT_EQ(GetItems().size(), count) << elapsedMs;
    }
    EXPECT_TRUE(loot.IsDone());
    EXPECT_THAT(GetNames(), Each("cap"));
    const Item& item = *GetItems().front();
    EXPECT_EQ(item.GetOwner(), kChestId);
    EXPECT_EQ(item.GetRecord().seed, 5u);
    EXPECT_EQ(item.GetCoords().GetRegionPosition(), TestWorld::kMiddle + (Vec3{2, 2, 0}));
}

TEST_F(LootContainerTest, LootAtTheEdgeOfTheWorldStaysInIt) {
    // One unit from the edge of a region 1024 wide, the drop radius of 2 could carry the item to
    // 1025 and out of the world.
    chest->coords = WorldCoords(world.At(1023, 512));
    chest->loot.Load(chest.get(), nullptr, false);
    chest->loot.AddItem({.baseName = "cap"});
    chest->loot.GenerateLoot();
    chest->loot.StartDrop(1, 100);
    world.Frame();
    chest->loot.Update(0);
    chest->loot.Update(250);
    std::vector<Item*> items;
    GetEntitiesInSphere(items, &world.GetRegion(), {{1023, 0, 512}, 1});
    ASSERT_EQ(items.size(), 1u);
    // It lies outside the sphere that the fixture clears, so it has to be destroyed here.
    ObjectManager::DestroyObject(items.front());
}

TEST_F(LootContainerTest, ItsLevelFollowsPlayersChestAndPlace) {
    AddPlayer(7);
    // Each threshold leads to an item named after it, so the name of what drops tells which level
    // was used.
    world.Record("levels", {{"Class", "LevelTable"},
                            {"levels", {0, 1, 7, 10, 15}},
                            {"records", {"at 0", "at 1", "at 7", "at 10", "at 15"}}});
    world.Record("master", {{"Class", "LootMasterTable"}, {"lootName1", "levels"}, {"lootWeight1", 1}});
    for (const std::string level : {"0", "1", "7", "10", "15"}) {
        world.Record("item " + level, {{"Class", "Item"}});
        world.Record("at " + level,
                     {{"Class", "LootItemTable_FixedWeight"}, {"lootName1", "item " + level}, {"lootWeight1", 1}});
    }
    // The weights stand for no item and for one, so practically every roll gives one. Only the
    // third list is filled, which shows that the first two may be missing.
    world.Record("one",
                 {{"numberWeights", {0, 1000000}}, {"loot3Chance", 1}, {"loot3Name1", "master"}, {"loot3Weight1", 1}});
    const auto open = [this](int minLevel, int maxLevel, unsigned ownLevel) {
        return Open({{"lootTable", {"none", "one"}}, {"minLevel", minLevel}, {"maxLevel", maxLevel}}, ownLevel);
    };
    gEngine->GetGameInfo()->SetDifficulty(2);  // the last table serves all that follow
    // The main player's level of 7 is held within the limits of the record: 0 to 20 leaves it, 10
    // to 20 raises it to 10, and 0 to 1 lowers it to 1. Limits of 0 and 0 count as none, and then
    // the chest's own level of 15 is used.
    EXPECT_THAT(open(0, 20, 15), ElementsAre("item 7"));
    EXPECT_THAT(open(10, 20, 15), ElementsAre("item 10"));
    EXPECT_THAT(open(0, 1, 15), ElementsAre("item 1"));
    EXPECT_THAT(open(0, 0, 15), ElementsAre("item 15"));
    EXPECT_THAT(open(0, 0, 0), ElementsAre("item 0"));
    // Without limits and without an own level the place is asked, and as the region has no layer
    // yet, the level is 0 and the log says why.
    EXPECT_TRUE(world.HasLogged("lootcontainer: layer data unavailable when accessing limit layer for region test"));

    SectorLayers layers;
    layers.Add(kLevelLimitLayer, 3, {0, 0, 1024, 1024});
    world.GetRegion().SetSectorLayers(layers);
    // The limits are listed by difficulty, and difficulty 2 picks the third pair, 10 to 12. The
    // player's level of 7 is raised to 10.
    SectorDataManager::Get()->SetSectorData(kLevelLimitLayer, 3, {.minLevel = {1, 1, 10}, .maxLevel = {1, 1, 12}});
    EXPECT_THAT(open(0, 0, 0), ElementsAre("item 10"));
}

TEST_F(LootContainerTest, SomeItemsArentForPlayersWhoAreFarBeyondThem) {
    // With loot of level 10, a crown falls if a player within 10 units is at most 12 levels above
    // it. So 22 passes and 23 doesn't, and in the last row the player of level 22 stands one unit
    // too far away, which leaves the one of level 40 to decide.
    const struct {
        unsigned level, otherLevel;
        float distance;  // of the first
        bool drops;
    } cases[] = {{22, 22, 30, true}, {23, 40, 0, false}, {22, 40, 10, true}, {22, 40, 11, false}};
    for (const auto& [level, otherLevel, distance, drops] : cases) {
        Player* players[] = {&AddPlayer(level, distance), &AddPlayer(otherLevel)};
        chest = std::make_unique<Chest>(world.At(512, 512));
        chest->loot.SetLootLevel(10);
        chest->loot.Load(chest.get(), nullptr, true);
        chest->loot.AddItem({.baseName = "crown"});
        // The cap has no such rule and falls in every case, so one item means that just the crown
        // was held back.
        chest->loot.AddItem({.baseName = "cap"});
        chest->loot.GenerateLoot();
        chest->loot.StartDrop(1000, 100);
        world.Frame();
        chest->loot.Update(0);
        chest->loot.Update(250);
        EXPECT_EQ(GetItems().size(), drops ? 2u : 1u) << level << " at " << distance;
        for (const Item* item : GetItems()) ObjectManager::DestroyObject(item->GetObjectId());
        // The manager forgets the players before they are destroyed, and the next case starts with
        // two of its own.
        gGameEngine->GetPlayerManagerClient()->Clear();
        for (Player* player : players) ObjectManager::DestroyObject(player);
    }
}

// Whatever the worker has made by then is destroyed, or the world would complain of what is left.
TEST(LootContainerThreadTest, ItsItemsGoWithIt) {
    TestWorld world({.workerThread = true});
    world.Record("cap", {{"Class", "Item"}});
    for (int i = 0; i < 50; ++i) {
        Chest chest(world.At(512, 512));
        chest.loot.Load(&chest, nullptr, false);
        for (int n = 0; n < 5; ++n) chest.loot.AddItem({.baseName = "cap"});
        chest.loot.GenerateLoot();
        chest.loot.StartDrop(1, 100);
        // Between none and four updates of 20 ms, so the chest goes away at different stages of
        // the work. Even 80 ms are short of the 250 before the first drop, so no item has left the
        // container by then.
        for (int n = 0; n < i % 5; ++n) chest.loot.Update(20);
    }
}

// As a program ends that doesn't wait for its monsters' loot.
TEST(LootContainerThreadTest, TheGameMayEndWhileItIsRolled) {
    for (int i = 0; i < 20; ++i) {
        TestWorld world({.workerThread = true});
        world.Record("cap", {{"Class", "Item"}, {"itemClassification", "Epic"}});
        world.Record("caps", {{"Class", "LootItemTable_FixedWeight"}, {"lootName1", "cap"}, {"lootWeight1", 1}});
        world.Record("chest", {{"numSpawnMinEquation", "9"},
                               {"numSpawnMaxEquation", "9"},
                               {"loot1Chance", 100},
                               {"loot1Name1", "caps"},
                               {"loot1Weight1", 1}});
        world.Record("wolf's loot", {{"lootTable", "chest"}});
        std::vector<std::unique_ptr<Chest>> chests;
        for (int n = 0; n < 20; ++n) {
            Chest& chest = *chests.emplace_back(std::make_unique<Chest>(world.At(512, 512)));
            chest.loot.Load(&chest, ObjectManager::LoadTableFile("wolf's loot"), false);
            chest.loot.GenerateLoot();
            // The time differs with each world, so the end comes at varying points of the work.
            chest.loot.Update(i);
        }
        // The objects are shut down while the chests still exist and their jobs may be under way.
        // The chests are destroyed after this, at the end of the block, and before the world,
        // which was declared earlier.
        ShutdownObjects();
    }
}

// --- What is made ----------------------------------------------------------------------------------------------------

struct LootGenerationJobTest : LootContainerTest {
    // The items that a job makes, for the test to look at until the next.
    std::vector<Item*> Run(const LootOrder& order) {
        // The items of the last run are destroyed here, so the pointers that a call returns are
        // good only until the next call.
        for (const unsigned id : made) ObjectManager::DestroyObject(id);
        LootGenerationJob job(order);
        // Runs on the calling thread, so the job is finished when this returns and no frame is
        // needed.
        job.Run();
        EXPECT_TRUE(job.IsFinished());
        made = job.GetItemIds();
        std::vector<Item*> items;
        for (const unsigned id : made) items.push_back(ObjectManager::GetObject<Item>(id));
        return items;
    }
    // The base class clears only what it finds in the world around the middle, so the items of the
    // last job are destroyed here by their ids.
    ~LootGenerationJobTest() override {
        for (const unsigned id : made) ObjectManager::DestroyObject(id);
    }

    std::vector<unsigned> made;
};

TEST_F(LootGenerationJobTest, EachPlayerHasLootOfHisOwn) {
    // The formulas give 40 * 2 = 80 and 3 - 1 = 2, but chances are listed for two items only, so
    // each player gets two caps.
    world.Record("chest", {{"numSpawnMinEquation", "numberOfPlayers * 2"},
                           {"numSpawnMaxEquation", "maxPlayerLevel - 1"},
                           {"loot1Chance", {1, 1}},
                           {"loot1Name1", "cap"},
                           {"loot1Weight1", 1}});
    world.Record("gold", {{"goldAmountEquation", "25"}, {"goldValueMax", 100}, {"goldActors", "coins"}});
    const auto items = Run({.tableName = "chest",
                            .isInstanced = true,
                            .receivingPlayers = {11, 12},
                            .players = {.maxPlayerLevel = 3, .numberOfPlayers = 40},
                            .goldGenerator = "gold",
                            .goldChance = 100,
                            .dropGroup = kChestId,
                            .queuedItems = {{.baseName = "cap", .seed = 9, .ownerId = 5, .visiblePlayerId = 12}}});
    // Two players with two caps and one pile of coins each make six, and the queued cap, which
    // isn't multiplied by the players, is the seventh.
    ASSERT_EQ(items.size(), 7u);
    const auto count = [&items](const std::string& name, unsigned playerId, unsigned ownerId) {
        return std::ranges::count_if(items, [&](const Item* item) {
            return item->GetObjectName() == name && item->GetVisiblePlayer() == playerId &&
                   item->GetOwner() == ownerId && item->GetRecord().ownerId == ownerId;
        });
    };
    for (const unsigned playerId : {11u, 12u}) {
        EXPECT_EQ(count("cap", playerId, kChestId), 2) << playerId;
        EXPECT_EQ(count("coins", playerId, kChestId), 1) << playerId;
    }
    EXPECT_EQ(count("cap", 12, 5), 1) << "it keeps its owner";
}

TEST_F(LootGenerationJobTest, TheRecordSaysHowManyItemsThereAre) {
    // A minimum above the maximum is taken as a range all the same, so 3 and 1 give one to three
    // items. A negative result or a formula that can't be parsed counts as 0. Without a maximum
    // the weights decide, where the first stands for no item, the second for one and so on.
    const struct {
        const char *minFormula, *maxFormula;
        // The weights of a million matter: the last row shows that a single weight of 1 for five
        // items still gives none at times.
        std::vector<RecordValue> weights;
        size_t least, most;
    } cases[] = {
        {"3", "1", {}, 1, 3},
        {"0 - 2", "0", {}, 0, 0},
        {"(", "1", {}, 0, 1},
        {"3", "", {0, 0, 1000000}, 2, 2},
        {"", "", {1000000, 1000000}, 0, 1},
        {"", "", {}, 0, 0},
        {"3", "", {}, 0, 0},
        {"", "", {0, 0, 0, 0, 0, 1}, 0, 4},  // the last roll is for a fifth item, which no list has
    };
    for (const auto& test : cases) {
        // Four chances are listed, so at most four items can be made. Only the sixth name of the
        // second list is filled, which shows that the earlier ones may be missing.
        world.Record("chest", {{"numSpawnMinEquation", test.minFormula},
                               {"numSpawnMaxEquation", test.maxFormula},
                               {"numberWeights", test.weights},
                               {"loot2Chance", {1, 1, 1, 1}},
                               {"loot2Name6", "cap"},
                               {"loot2Weight6", 1}});
        size_t least = 100, most = 0;
        for (int i = 0; i < 60; ++i) {
            const size_t count = Run({.tableName = "chest"}).size();
            least = std::min(least, count);
            most = std::max(most, count);
        }
        EXPECT_EQ(least, test.least) << test.minFormula << ", " << test.maxFormula;
        EXPECT_EQ(most, test.most) << test.minFormula << ", " << test.maxFormula;
    }
    EXPECT_TRUE(world.HasLogged("LootContainer: Invalid minEquation!"));
    // Logged once, although the rows without the second formula run sixty times each.
    EXPECT_EQ(world.CountLogged("chest: without \"numSpawnMaxEquation\""), 1);
}

TEST_F(LootGenerationJobTest, AnEpicThatHasDroppedIsRolledAgain) {
    world.Record("crowns", {{"Class", "LootItemTable_FixedWeight"},
                            {"lootName1", "crown"},
                            {"lootWeight1", 1},
                            {"bothPrefixSuffix", 1},
                            {"prefixRandomizerChance", 100},
                            {"prefixRandomizerName1", "affixes"},
                            {"prefixRandomizerWeight1", 1}});
    world.Record("affixes", {{"Class", "LootRandomizerTable"}, {"randomizerName1", "royal"}, {"randomizerWeight1", 1}});
    // The chances of 3 and 1 are relative, so a roll gives a crown three times out of four. The
    // weights make it practically one item per run.
    world.Record("hats", {{"numberWeights", {0, 1000000}},
                          {"loot1Chance", 3},
                          {"loot1Name1", "crowns"},
                          {"loot1Weight1", 1},
                          {"loot2Chance", 1},
                          {"loot2Name1", "cap"},
                          {"loot2Weight1", 1}});
    int numCrowns = 0;
    for (int i = 0; i < 400; ++i) {
        // Asking for the first item with at() makes the test fail if a run makes none.
        const Item& item = *Run({.tableName = "hats"}).at(0);
        const bool isCrown = item.GetObjectName() == "crown";
        numCrowns += isCrown;
        // The crown that was thrown away had a prefix already. It must be cleared before the next
        // roll, or the cap would come out royal.
        EXPECT_EQ(item.GetRecord().prefixName, isCrown ? "royal" : "") << "a cap has nothing of the crown before it";
    }
    // A crown that has dropped before comes again only if the first roll and five more all give
    // one, so about 71 of 400 are expected.
    EXPECT_NEAR(numCrowns, 400 * 0.178, 40) << "three quarters to the sixth power";
    EXPECT_TRUE(gGameEngine->HasDroppedEpicOrLegendaryItem("crown"));
}

// What is epic by its affix alone goes on dropping.
TEST_F(LootGenerationJobTest, AnEpicAffixDoesntEndItsKind) {
    world.Record("helmet", {{"Class", "ArmorProtective_Head"}});
    world.Record("royal", {{"Class", "LootRandomizer"}, {"itemClassification", "Epic"}});
    world.Record("affixes", {{"Class", "LootRandomizerTable"}, {"randomizerName1", "royal"}, {"randomizerWeight1", 1}});
    world.Record("helmets", {{"Class", "LootItemTable_FixedWeight"},
                             {"lootName1", "helmet"},
                             {"lootWeight1", 1},
                             {"bothPrefixSuffix", 1},
                             {"prefixRandomizerChance", 100},
                             {"prefixRandomizerName1", "affixes"},
                             {"prefixRandomizerWeight1", 1}});
    world.Record("chest",
                 {{"numberWeights", {0, 1000000}}, {"loot1Chance", 1}, {"loot1Name1", "helmets"}, {"loot1Weight1", 1}});
    EXPECT_EQ(Run({.tableName = "chest"}).at(0)->GetItemClassification(), ItemClassification::Epic);
    // The item above is epic through its prefix, but the record of the helmet isn't, so its name
    // must not be noted; otherwise helmets of any quality would be rolled again from then on.
    EXPECT_FALSE(gGameEngine->HasDroppedEpicOrLegendaryItem("helmet"));
}

// The first item of each chest is a hat, half of them royal ones; the last is boots in 30 of 100 chests.
TEST_F(LootGenerationJobTest, OneItemTellsNothingOfTheOthers) {
    constexpr int kChests = 1500;
    for (const char* name : {"hat", "boots", "pebble"}) world.Record(name, {{"Class", "Item"}});
    world.Record("affixes", {{"Class", "LootRandomizerTable"}, {"randomizerName1", "royal"}, {"randomizerWeight1", 1}});
    world.Record("hats", {{"Class", "LootItemTable_FixedWeight"},
                          {"lootName1", "hat"},
                          {"lootWeight1", 1},
                          {"bothPrefixSuffix", 1},
                          {"prefixRandomizerChance", 50},
                          {"prefixRandomizerName1", "affixes"},
                          {"prefixRandomizerWeight1", 1}});
    // The three columns of chances belong to the three items. The first can only be a hat, the
    // second has no chance anywhere and yields nothing, and the third is boots or a pebble at 30
    // to 70.
    world.Record("chest", {{"numSpawnMinEquation", "3"},
                           {"numSpawnMaxEquation", "3"},
                           {"loot1Chance", {1, 0, 0}},
                           {"loot1Name1", "hats"},
                           {"loot1Weight1", 1},
                           {"loot2Chance", {0, 0, 30}},
                           {"loot2Name1", "boots"},
                           {"loot2Weight1", 1},
                           {"loot3Chance", {0, 0, 70}},
                           {"loot3Name1", "pebble"},
                           {"loot3Weight1", 1}});
    // Indexed by whether the hat is royal, so the share of boots can be compared between the two
    // kinds.
    int numHats[2] = {}, numBoots[2] = {};  // with plain and with royal ones
    for (int i = 0; i < kChests; ++i) {
        bool isRoyal = false, hasBoots = false;
        for (const Item* item : Run({.tableName = "chest"})) {
            isRoyal |= item->GetRecord().prefixName == "royal";
            hasBoots |= item->GetObjectName() == "boots";
        }
        ++numHats[isRoyal];
        numBoots[isRoyal] += hasBoots;
    }
    for (const int kind : {0, 1}) {
        EXPECT_NEAR(numHats[kind], kChests / 2, 100);
        // If the random numbers of one item carried over to the next, boots would gather in one of
        // the two kinds. About 225 of 750 are expected in each, with a standard deviation of about
        // 12.5, so the margin of 60 is wide enough for chance.
        EXPECT_NEAR(numBoots[kind], 0.3 * numHats[kind], 60) << kind;
    }
}

}  // namespace
}  // namespace GAME
