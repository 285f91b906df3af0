/*
 * Checks how loot tables turn a record, a level and a random generator into an item name with a
 * prefix and a suffix. TestWorld holds the records, Roll sends one table through a LootLoader, and
 * Count repeats this to compare the shares with the weights. Both take level, modifiers and
 * noBrokenItems from the fixture, so a test sets these before it rolls. A table that yields no
 * item leaves its own record name as the name of the loot, and the cases for failing tables rely
 * on that. A name without a record comes out unchanged, as a finished item.
 */
#include <gmock/gmock.h>

#include <map>
#include <optional>

#include "engine/core/Random.h"
#include "game/items/loot/LootItemTables.h"
#include "game/items/loot/LootLoader.h"
#include "game/items/loot/LootMasterTable.h"
#include "game/items/loot/LootRandomizerTable.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::Pair;

// Of a thousand.
auto About(int count) { return testing::AllOf(testing::Gt(count - 50), testing::Lt(count + 50)); }

// One whose next draw is a roll of so many.
RandomUniform MakeGenerator(unsigned roll, unsigned numRolls) {
    // Tries the seeds in order, so every run finds the same one. The roll has to be below
    // numRolls, or no seed can fit and the loop doesn't end.
    for (unsigned seed = 1;; ++seed) {
        RandomUniform generator;
        generator.SetState(seed);
        // Draws from a copy, so the returned generator still has the wanted value ahead of it. For
        // a roll of 3 out of 8, its first draw leaves 3 when divided by 8.
        if (RandomUniform(generator).Next() % numRolls == roll) return generator;
    }
}

struct LootTableTest : testing::Test {
    // Parts left out of a braced list are empty strings, so comparing with {"sword"} also demands
    // that no affix came.
    struct Loot {
        std::string name, prefix, suffix;
        bool operator==(const Loot&) const = default;
    };

    LootTableTest() {
        // Each affix gets a list of its own that holds nothing else, so the affix in a result
        // tells which list was picked. The lists reach to level 100, above the levels used here,
        // so only the limits in the item tables can rule one out.
        for (const char* affix : {"mighty", "fiery", "of the fox", "of the owl", "broken"}) {
            world.Record(std::string(affix) + " list", {{"Class", "LootRandomizerTable"},
                                                        {"randomizerName1", affix},
                                                        {"randomizerWeight1", 1},
                                                        {"randomizerLevelMax1", 100}});
        }
    }

    // The generator is taken by reference and moves on with each call, so repeated calls give new
    // rolls. The loader is new each time and holds nothing from the roll before.
    Loot Roll(const std::string& record, RandomUniform& generator) {
        LootLoader loader;
        loader.SetLevel(level, level);
        // Unset is a third state, not the same as false: the loader then keeps its own default,
        // the only state in which broken affixes are expected below.
        if (noBrokenItems) loader.SetNoBrokenItems(*noBrokenItems);
        loader.SetRandomizerWeightModifiers(modifiers);
        // The record is the only entry of this list, so the loader has to start with it whatever
        // is drawn.
        loader.Load(LoadTable{{"name1", record}, {"weight1", 1}}, "name", "weight", 1, 0);
        Loot loot;
        loader.GetLootName(loot.name, loot.prefix, loot.suffix, generator);
        return loot;
    }

    // How often a thousand rolls give what.
    std::map<std::string, int> Count(const std::string& record, std::string Loot::*what) {
        std::map<std::string, int> counts;
        // Starts from the same seed in each call, so the counts repeat exactly from run to run.
        // About only allows for the distance between this one sequence and the ideal share.
        RandomUniform generator(1);
        for (int i = 0; i < 1000; ++i) ++counts[Roll(record, generator).*what];
        return counts;
    }

    TestWorld world;
    // Passed as both levels of the loader. A test that changes it affects only the rolls that
    // follow.
    unsigned level = 10;
    RandomizerWeightModifiers modifiers;
    std::optional<bool> noBrokenItems;
};

TEST_F(LootTableTest, ListsPickByWeight) {
    // Only axe with 3 and bow with 5 can be picked, 8 in all. The name with a negative weight and
    // the weight without a name count for nothing, and gaps in the numbers don't end the list.
    const LoadTable record{{"name3", "axe"}, {"weight3", 3},   {"name4", "lost"}, {"weight4", -1},
                           {"weight5", 9},   {"name7", "bow"}, {"weight7", 5}};
    // The last number is included: bow stands at 7 and has to be found.
    const WeightedNames names(record, "name", "weight", 7);
    const auto pick = [&names](unsigned roll, unsigned numRolls, auto method) {
        // Each pick gets a fresh generator, so the roll under test is the first value the method
        // draws.
        RandomUniform generator = MakeGenerator(roll, numRolls);
        return *(names.*method)(generator);
    };
    // Rolls 0 to 2 fall to axe, 3 to 7 to bow.
    for (unsigned roll = 0; roll < 8; ++roll) EXPECT_EQ(pick(roll, 8, &WeightedNames::Pick), roll < 3 ? "axe" : "bow");
    // The inclusive way has one roll more than the weights add up to, and the extra one goes to
    // the first entry: a roll of 3 is still axe, 4 is the first for bow.
    for (unsigned roll = 0; roll < 9; ++roll)
        EXPECT_EQ(pick(roll, 9, &WeightedNames::PickInclusive), roll < 4 ? "axe" : "bow");
}

// Characters and merchants keep seeds only, so neither this loot nor the number of draws may ever change.
TEST_F(LootTableTest, TheSameSeedGivesTheSameLoot) {
    world.Record("master", {{"Class", "LootMasterTable"}, {"lootName2", "levels"}, {"lootWeight2", 5}});
    // The fixture's level of 10 lies between 1 and 20, so the way from "master" leads to "swords"
    // and "shields" needs no record.
    world.Record("levels", {{"Class", "LevelTable"}, {"levels", {1, 20}}, {"records", {"swords", "shields"}}});
    world.Record("swords", {{"Class", "LootItemTable_FixedWeight"},
                            {"lootName3", "sword"},
                            {"lootWeight3", 3},
                            {"lootName7", "sabre"},
                            {"lootWeight7", 5},
                            {"bothPrefixSuffix", 10},
                            {"noPrefixNoSuffix", 10},
                            {"prefixRandomizerChance", 50},
                            {"prefixRandomizerName1", "mighty list"},
                            {"prefixRandomizerWeight1", 1},
                            {"suffixRandomizerChance", 100},
                            {"suffixRandomizerName9", "of the fox list"},
                            {"suffixRandomizerWeight9", 1}});
    world.Record("knives", {{"Class", "LootTable"},
                            {"lootName1", "knife"},
                            {"lootWeight1", 1},
                            {"noPrefixNoSuffix", 1},
                            {"prefixRandomizerChance", 100},
                            {"prefixRandomizerName1", "mighty list"},
                            {"prefixRandomizerWeight1", 1}});
    // The draws are checked apart from the loot, as they can differ while the loot agrees. Knives
    // take 7 with a prefix and 7 without, a name that has no record takes 1.
    const struct {
        const char* record;
        unsigned seed;
        Loot loot;
        int draws;
    } cases[] = {
        {"master", 1, {"sword"}, 4},
        {"master", 2, {"sabre", "", "of the fox"}, 8},
        {"master", 4, {"sabre", "mighty", "of the fox"}, 10},
        {"knives", 1, {"knife", "mighty"}, 7},
        {"knives", 2, {"knife"}, 7},
        {"axe", 1, {"axe"}, 1},
    };
    for (const auto& [record, seed, loot, draws] : cases) {
        // The copy starts in the same state and is moved on by the expected draws alone. Equal
        // states at the end mean that the roll took exactly that many.
        RandomUniform generator(seed * 1000003), expected = generator;
        for (int i = 0; i < draws; ++i) expected.Next();
        const Loot rolled = Roll(record, generator);
        EXPECT_EQ(rolled, loot) << record << seed << ": " << rolled.name << rolled.prefix << rolled.suffix;
        EXPECT_EQ(generator.GetState(), expected.GetState()) << record << seed;
    }
}

TEST_F(LootTableTest, ItemsNearTheTargetLevelDropMost) {
    // At level 10 the target is 10 - 2 = 8: cap and hat lie right on it, old 3 below and new 17
    // above. The tables share these items and differ in the lower limit, the slope and whether
    // limits apply.
    const auto makeTable = [this](const std::string& name, const char* minLevel, std::vector<RecordValue> bellSlope,
                                  bool unlimited = false) {
        world.Record(name, LoadTable({{"Class", "LootItemTable_DynWeight"},
                                      {"lootName1", "old"},
                                      {"lootWeight1", 10},
                                      {"lootName2", "cap"},
                                      {"lootWeight2", 10},
                                      {"lootName3", "hat"},
                                      {"lootWeight3", 10},
                                      {"lootName4", "new"},
                                      {"lootWeight4", 10},
                                      {"lootName5", "hat"},
                                      {"lootWeight5", -1},
                                      {"lootName6", "behind the end"},
                                      {"lootWeight6", 10},
                                      {"bellSlope", std::move(bellSlope)},
                                      {"minItemLevelEquation", minLevel},
                                      {"maxItemLevelEquation", "parentLevel + numberOfPlayers"},
                                      {"targetLevelEquation", "averagePlayerLevel - 2"},
                                      {"disableLevelLimits", unlimited}}));
    };
    world.Record("old", {{"itemLevel", 5}});
    world.Record("cap", {{"itemLevel", 8}});
    world.Record("hat", {{"itemLevel", 8}});
    world.Record("new", {{"itemLevel", 25}});
    // The slope is indexed by the distance from the target, in percent. Cap and hat keep 100 at
    // distance 0, old gets 50 at distance 3, which makes weights of 10, 10 and 5, so 400, 400 and
    // 200 of a thousand.
    makeTable("bell", "0 - 5", {100, 100, 100, 50});
    // A distance behind the end of the slope keeps its full weight. Cap and hat are halved to 5,
    // old stays at 10.
    makeTable("short bell", "1", {50});
    // The lower limit is 10, so old and cap and hat are too low, and new is too high. The nearest
    // from below is taken instead, and of cap and hat, both at 8, the earlier one wins every time.
    makeTable("late", "parentLevel", {100});
    makeTable("all", "parentLevel", {100}, true);
    makeTable("flat", "1", {});
    makeTable("wrong", "1 +", {100});

    EXPECT_THAT(Count("bell", &Loot::name),
                ElementsAre(Pair("cap", About(400)), Pair("hat", About(400)), Pair("old", About(200))));
    EXPECT_THAT(Count("short bell", &Loot::name),
                ElementsAre(Pair("cap", About(250)), Pair("hat", About(250)), Pair("old", About(500))));
    EXPECT_THAT(Count("late", &Loot::name), ElementsAre(Pair("cap", 1000))) << "the best of those below the limits";
    // Without limits old and new drop as well. The name at number 6 stands behind an entry with a
    // negative weight and never comes.
    EXPECT_EQ(Count("all", &Loot::name).size(), 4u);
    EXPECT_THAT(Count("flat", &Loot::name), ElementsAre(Pair("flat", 1000))) << "no item";
    EXPECT_THAT(Count("wrong", &Loot::name), ElementsAre(Pair("wrong", 1000)));
    // The count has to be exactly one, so a message repeated with each of the thousand rolls would
    // fail here.
    EXPECT_EQ(world.CountLogged("-=- LootItemTable_DynWeight:: Equation  load failure : minItemLevelEquation "), 1);
    EXPECT_EQ(world.CountLogged("late: without a weight for \"lootName5\""), 1);

    // The slope is missing here, while "flat" has an empty one. Neither gives an item, but the
    // missing key must also be logged.
    world.Record("bare", {{"Class", "LootItemTable_DynWeight"}, {"lootName1", "cap"}, {"lootWeight1", 10}});
    EXPECT_THAT(Count("bare", &Loot::name), ElementsAre(Pair("bare", 1000)));
    EXPECT_EQ(world.CountLogged("bare: without \"bellSlope\""), 1);
}

TEST_F(LootTableTest, TheFirstNameBehindTheEndOfAListIsTold) {
    // Fixed and master tables read names up to number 30, dynamic ones up to 70. The first name
    // past that is reported.
    const struct {
        const char *className, *lastKey;
        bool isLost;
    } cases[] = {
        {"LootItemTable_FixedWeight", "lootName30", false},
        {"LootItemTable_FixedWeight", "lootName31", true},
        {"LootMasterTable", "lootName31", true},
        {"LootItemTable_DynWeight", "lootName70", false},
        {"LootItemTable_DynWeight", "lootName71", true},
    };
    for (const auto& [className, lastKey, isLost] : cases) {
        // Class and key together make the record name unique, so the messages of one case can't
        // count for another.
        const std::string table = std::string(className) + lastKey;
        world.Record(table, {{"Class", className}, {"lootName1", "cap"}, {"lootWeight1", 10}, {lastKey, "hat"}});
        RandomUniform generator(1);
        Roll(table, generator);
        // The flag serves as a number: no message for false, exactly one for true.
        EXPECT_EQ(world.CountLogged(table + ": \"" + lastKey + "\" is lost"), isLost) << table;
    }
}

// --- Affixes ---------------------------------------------------------------------------------------------------------

TEST_F(LootTableTest, AffixesComeInTheCombinationsOfTheRecord) {
    // No affix, prefix and broken weigh 10 to 5 to 5, hence 500, 250 and 250. The entry for rare
    // prefixes is the heaviest but leaves these shares alone; the record names no list of rare
    // prefixes.
    world.Record("caps", {{"Class", "LootItemTable_FixedWeight"},
                          {"lootName1", "cap"},
                          {"lootWeight1", 1},
                          {"noPrefixNoSuffix", 10'000'000},
                          {"prefixOnly", 5'000'000},
                          {"brokenOnly", 5'000'000},
                          {"rarePrefixOnly", 90'000'000},
                          {"prefixRandomizerChance", 100},
                          {"prefixRandomizerName1", "mighty list"},
                          {"prefixRandomizerWeight1", 1},
                          {"brokenRandomizerChance", 100},
                          {"brokenRandomizerName1", "broken list"},
                          {"brokenRandomizerWeight1", 1}});
    const auto expectCounts = [this](int none, int broken, int mighty) {
        const std::map<std::string, int> counts = Count("caps", &Loot::prefix);
        // An affix that never came has no entry, and at() would throw for it. It counts as 0,
        // which About(0) accepts.
        const auto get = [&counts](const char* prefix) { return counts.contains(prefix) ? counts.at(prefix) : 0; };
        EXPECT_THAT((std::vector{get(""), get("broken"), get("mighty")}),
                    ElementsAre(About(none), About(broken), About(mighty)));
    };
    expectCounts(500, 250, 250);
    // The modifier is a percentage added to the weight: 5 million become 10, so the shares are 10
    // to 5 to 10 of 25.
    modifiers.prefixOnly = 100;
    expectCounts(400, 200, 400);
    // Takes the whole weight away, which leaves 10 to 5 between plain and broken.
    modifiers.prefixOnly = -100;
    expectCounts(667, 333, 0);
    // Has to be reset first, as the fixture keeps it and prefixes would stay at zero below.
    modifiers.prefixOnly = 0;
    // Broken results turn into plain ones: 10 + 5 against 5, so 750 to 250.
    noBrokenItems = true;
    expectCounts(750, 0, 250);
    // Here the weight of the broken ones leaves the sum instead, 10 against 5. Despite the value,
    // no broken affix comes.
    noBrokenItems = false;
    expectCounts(667, 0, 333);
}

TEST_F(LootTableTest, AffixListsOfOtherLevelsLeaveTheirWeightToTheNext) {
    // At level 10 the broken list, which starts at 11, can't be used. Its 4 go to the mighty list
    // behind it, so 4 + 1 stand against 5 for fiery and both get half.
    world.Record("caps", {{"Class", "LootItemTable_DynWeight"},
                          {"targetLevelEquation", "averagePlayerLevel"},
                          {"rarePrefixNormalSuffix", 1},
                          {"rarePrefixTableName1", "broken list"},
                          {"rarePrefixTableWeight1", 4},
                          {"rarePrefixTableLevelMin1", 11},
                          {"rarePrefixTableLevelMax1", 20},
                          {"rarePrefixTableName2", "mighty list"},
                          {"rarePrefixTableWeight2", 1},
                          {"rarePrefixTableLevelMax2", 10},
                          {"rarePrefixTableName3", "fiery list"},
                          {"rarePrefixTableWeight3", 5},
                          {"rarePrefixTableLevelMax3", 20},
                          {"suffixTableName1", "of the owl list"},
                          {"suffixTableWeight1", 1},
                          {"suffixTableLevelMax1", 10}});
    // A roll of 0 would mean both normal affixes, which have no weight here: half of the items stay plain.
    EXPECT_THAT(Count("caps", &Loot::prefix),
                ElementsAre(Pair("", About(500)), Pair("fiery", About(250)), Pair("mighty", About(250))));
    EXPECT_THAT(Count("caps", &Loot::suffix), ElementsAre(Pair("", About(500)), Pair("of the owl", About(500))));
    // Now the mighty list is out, as it ends at 10. The expected 222 and 278 share 500 as 4 to 5,
    // without its weight of 1.
    level = 20;
    EXPECT_THAT(Count("caps", &Loot::prefix),
                ElementsAre(Pair("", About(500)), Pair("broken", About(222)), Pair("fiery", About(278))));
    // The suffix list ends at level 10 too. Its absence doesn't take the prefix away, as the
    // counts above show.
    EXPECT_THAT(Count("caps", &Loot::suffix), ElementsAre(Pair("", 1000)));
}

TEST_F(LootTableTest, LooksThroughAFixedTable) {
    world.Record("caps", {{"Class", "LootItemTable_FixedWeight"},
                          {"lootName1", "cap"},
                          {"lootWeight1", 1},
                          {"lootName2", "hat"},
                          {"lootWeight2", 100},
                          {"suffixRandomizerName1", "of the owl list"},
                          {"suffixRandomizerWeight1", 1}});
    auto& table = world.Make<LootItemTable_FixedWeight>("caps");
    RandomUniform generator = MakeGenerator(0, 201);
    // The names are expected in the order of the record and then from the start again, although
    // hat weighs a hundred times as much as cap. All three calls go to the same table and
    // generator. The suffix is compared only where one is expected.
    for (const Loot& expected : {Loot{"cap", "", "of the owl"}, Loot{"hat"}, Loot{"cap"}}) {
        Loot loot;
        table.OverrideTest(loot.name, loot.prefix, loot.suffix, generator);
        EXPECT_EQ(loot.name, expected.name);
        if (!expected.suffix.empty()) EXPECT_EQ(loot.suffix, expected.suffix);
    }
}

// --- Tables that lead to others --------------------------------------------------------------------------------------

TEST_F(LootTableTest, ALevelTableAnswersUpToTheNextLevel) {
    world.Record("levels", {{"Class", "LevelTable"}, {"levels", {1, 20, 40, 60}}, {"records", {"a", "b", "c"}}});
    const auto& table = world.Make<LevelTable>("levels");
    // A level belongs to the last entry that isn't above it, so 19 gives "a" and 20 gives "b".
    // Below the first level there is no record, and none belongs to 60, as there are fewer records
    // than levels.
    const std::pair<int, const char*> cases[] = {{0, ""}, {1, "a"}, {19, "a"}, {20, "b"}, {40, "c"}, {60, ""}};
    for (const auto& [level, record] : cases) EXPECT_EQ(table.GetRecordForLevel(level), record) << level;
}

TEST_F(LootTableTest, TablesThatLeadInACircleEnd) {
    // Three kinds of circles: a master table and a level table that name each other, an item table
    // that names itself, and an affix list that does the same. Each roll has to return instead of
    // recursing without end.
    world.Record("circle", {{"Class", "LootMasterTable"}, {"lootName1", "to circle"}, {"lootWeight1", 1}});
    world.Record("to circle", {{"Class", "LevelTable"}, {"levels", 1}, {"records", "circle"}});
    world.Record("old circle", {{"Class", "LootTable"}, {"lootName1", "old circle"}, {"lootWeight1", 1}});
    world.Record("knives", {{"Class", "LootTable"},
                            {"lootName1", "knife"},
                            {"lootWeight1", 1},
                            {"suffixRandomizerChance", 100},
                            {"suffixRandomizerName1", "affix circle"},
                            {"suffixRandomizerWeight1", 1}});
    world.Record("affix circle",
                 {{"Class", "LootRandomizerTable"}, {"randomizerName1", "affix circle"}, {"randomizerWeight1", 1}});
    RandomUniform generator(1);
    EXPECT_EQ(Roll("circle", generator).name, "circle");
    EXPECT_EQ(Roll("old circle", generator).name, "old circle");
    EXPECT_TRUE(world.HasLogged("Recursion too deep on LootLoader prefix () or suffix ()"));
    // A circle among the affixes is cut off there and doesn't cost the item its name.
    EXPECT_EQ(Roll("knives", generator).name, "knife");
    EXPECT_TRUE(world.HasLogged("Recursion too deep on LootTable (affix circle)"));
}

TEST_F(LootTableTest, MasterTablesTellWhatIsMissing) {
    world.Record("master", {{"Class", "LootMasterTable"}, {"lootName1", "levels"}, {"lootWeight1", 1}});
    // The only level is 20, so at level 10 no record is found and the master table is left with an
    // empty name to load.
    world.Record("levels", {{"Class", "LevelTable"}, {"levels", 20}, {"records", "swords"}});
    // A master table has to lead to level tables. This one names another master table, so the
    // message tells that record's name.
    world.Record("lost", {{"Class", "LootMasterTable"}, {"lootName1", "master"}, {"lootWeight1", 1}});
    RandomUniform generator(1);
    Roll("master", generator);
    EXPECT_TRUE(world.HasLogged("LootMasterTable: Unable to create LootBase ()"));
    Roll("lost", generator);
    EXPECT_TRUE(world.HasLogged("LootMasterTable: Unable to create LevelTable (master)"));
}

}  // namespace
}  // namespace GAME
