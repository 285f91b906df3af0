/*
 * Tests LoadTable, which holds the keys and values of a record and converts them when they are
 * asked for. Any value can be read as a number, a flag or a text, and the caller's default steps
 * in where that makes no sense. Parsing gives null for broken syntax, while odd values in a sound
 * file are logged with their line and leave the rest usable.
 */
#include <gmock/gmock.h>

#include "engine/data/LoadTable.h"
#include "tests/TestWorld.h"

namespace GAME {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* kGoblin = R"(
Class = "Monster"
characterLife = 50
speed = 2.75
debt = -3.9
number = "12.5"
formula = "itemLevel * 12 + 4"
flag = true
word = "true"
zero = 0
nothing = ""
far = 4000000000
levels = [4.0, 6.5, 8]
races = ["Beastkin", "7"]
empty = []
)";

// What a value reads as, whatever the file holds. The default is 99.
TEST(LoadTableTest, EachValueReadsAsEachType) {
    const std::unique_ptr<LoadTable> record = LoadTable::Parse(kGoblin, "goblin");
    ASSERT_NE(record, nullptr);
    // Whole numbers are cut towards zero, so -3.9 gives -3, and 4000000000 stops at the largest
    // int. Texts that hold a number count as one, but a formula doesn't and gives the default. A
    // list read as a single value gives its first element, hence 4 for levels and the default for
    // races, whose first element is no number.
    const struct {
        std::string key;
        int whole;
        float fraction;
        bool flag;
        std::string text;
    } kCases[] = {
        {"characterLife", 50, 50, true, "50"},
        {"CHARACTERLIFE", 50, 50, true, "50"},
        {"speed", 2, 2.75f, true, "2.75"},
        {"debt", -3, -3.9f, true, "-3.9"},
        {"number", 12, 12.5f, true, "12.5"},
        {"formula", 99, 99, false, "itemLevel * 12 + 4"},
        {"flag", 1, 1, true, "1"},
        {"word", 1, 1, true, "true"},
        {"zero", 0, 0, false, "0"},
        {"nothing", 99, 99, false, ""},
        {"far", 2147483647, 4e9f, true, "4000000000"},
        {"levels", 4, 4, true, "4"},
        {"races", 99, 99, false, "Beastkin"},
        {"empty", 99, 99, false, "99"},
        {"missing", 99, 99, false, "99"},
        {"", 99, 99, false, "99"},
    };
    for (const auto& [key, whole, fraction, flag, text] : kCases) {
        EXPECT_EQ(record->GetInt(key, 99), whole) << key;
        EXPECT_EQ(record->GetFloat(key, 99), fraction) << key;
        EXPECT_EQ(record->GetBool(key), flag) << key;
        EXPECT_EQ(record->GetString(key, "99"), text) << key;
    }
    // An empty list reads like a missing key, so only HasKey can tell the two apart.
    EXPECT_TRUE(record->HasKey("Empty"));
    EXPECT_FALSE(record->HasKey("missing"));
}

TEST(LoadTableTest, ListsAreReadByPlaceOrWhole) {
    const LoadTable record{
        {"levels", {1.5, 2.5, 4.0}}, {"one", 7}, {"names", {"a", "b"}}, {"empty", std::vector<RecordValue>()}};
    EXPECT_EQ(record.GetFloat("levels", 1, 0), 2.5f);
    // A place beyond the end gives the last element: place 9 of three gives 4. Only an empty list
    // falls back to the default, as the 5 below shows.
    EXPECT_EQ(record.GetInt("levels", 9, 0), 4);
    EXPECT_EQ(record.GetString("names", 1, ""), "b");
    EXPECT_EQ(record.GetInt("empty", 0, 5), 5);

    // The targets start with a 9 in them to show that their contents are replaced and not added
    // to. A key that is missing empties the target, and a single value makes a list of one.
    std::vector<float> fractions{9};
    std::vector<int> wholes{9};
    std::vector<std::string> texts{"9"};
    record.GetFloatArray("levels", fractions);
    record.GetIntArray("one", wholes);
    record.GetStringArray("names", texts);
    EXPECT_THAT(fractions, ElementsAre(1.5f, 2.5f, 4.0f));
    EXPECT_THAT(wholes, ElementsAre(7));
    EXPECT_THAT(texts, ElementsAre("a", "b"));
    record.GetIntArray("missing", wholes);
    EXPECT_THAT(wholes, IsEmpty());
}

TEST(LoadTableTest, DamagedFilesAreNamedWithTheirLine) {
    TestWorld world;
    world.ClearLogs();
    EXPECT_EQ(LoadTable::Parse("Class = \"Monster\"\nlife = = 5\n", "broken.dbr"), nullptr);
    ASSERT_EQ(world.GetLog().size(), 1u);
    EXPECT_TRUE(world.HasLogged("broken.dbr:2: "));

    world.ClearLogs();
    const auto record = LoadTable::Parse(
        "life = nan\nplace = {x = 1}\nborn = 1999-01-01\nwidth = [1e300, 2]\nheight = 3\ndepth = \"1e39\"\n",
        "odd.dbr");
    ASSERT_NE(record, nullptr);
    // All five messages come from parsing, before any value is asked for. The fifth line is sound
    // and so is not among them.
    for (const char* line : {"odd.dbr:1: ", "odd.dbr:2: ", "odd.dbr:3: ", "odd.dbr:4: ", "odd.dbr:6: "})
        EXPECT_EQ(world.CountLogged(line), 1) << line;
    // A number that can't be used reads as 0, not as the default, since its key is there. In width
    // the bad element keeps its place, so the 2 is still found at place 1. The text "1e39" is too
    // large for a float but stays intact as a text.
    EXPECT_EQ(record->GetFloat("life", 5), 0);
    EXPECT_EQ(record->GetFloat("depth", 5), 0);
    EXPECT_EQ(record->GetString("depth"), "1e39");
    EXPECT_FALSE(record->HasKey("place"));
    EXPECT_EQ(record->GetFloat("width", 1, 0), 2);
    EXPECT_EQ(record->GetInt("height"), 3);
}

// Found keys of a record don't hide its others, whatever their number.
TEST(LoadTableTest, LargeRecordsFindEveryKey) {
    // Searching in capitals checks that the case is ignored in a large record as well, and key2000
    // is the first number that was not added.
    std::vector<LoadTable::Entry> entries;
    for (int i = 0; i < 2000; ++i) entries.emplace_back("key" + std::to_string(i), i);
    const LoadTable record(entries);
    for (int i = 0; i < 2000; ++i) EXPECT_EQ(record.GetInt("KEY" + std::to_string(i), -1), i);
    EXPECT_FALSE(record.HasKey("key2000"));
}

TEST(LoadTableTest, AKeyOfVeryManyPartsIsRefused) {
    const auto repeat = [](const std::string& part, int count) {
        std::string text;
        while (count-- > 0) text += part;
        return text;
    };
    // "most" is 63 times "a." and one more "a", which makes exactly 64 parts, the largest number
    // allowed.
    const std::string dots = repeat("a.", 100'000), most = repeat("a.", 63) + "a";
    // One part more is refused, in a key, in a table's heading and within braces, where parts of
    // nested tables add up: each of the 250 levels has only 64. Keys side by side in a list don't
    // add up, and dots in texts or comments aren't parts at all. The cases with odd quotes make
    // sure that the end of a text is found correctly, so that nothing is counted inside it and a
    // long key behind it isn't missed.
    const std::pair<std::string, bool> kCases[] = {
        {most + " = 1.5", true},
        {"a." + most + " = 1", false},
        {dots + "a = 1", false},
        {"[" + dots + "a]", false},
        {"x = {" + repeat("'a' . \"b\" . ", 50'000) + "a = 1}", false},
        {repeat(most + " = {", 250) + repeat("}", 250), false},
        {"x = [" + repeat("1.5, ", 100) + "]\ny = [" + repeat("{a.b = 1.5}, ", 100) + "]", true},
        {"x = '" + dots + "' # " + dots, true},
        {"x = \"\\\"" + dots + "\"\ny = \'\'\'\n'" + dots + "\'\'\'\'", true},
        {"x = '\\'\ny = \"\"\"a\"\"\"\" # '\n" + dots + "a = 1", false},
    };
    TestWorld world;
    for (const auto& [text, isTaken] : kCases) {
        world.ClearLogs();
        // Some of these texts are hundreds of thousands of characters long, so only their
        // beginning is shown on failure.
        EXPECT_EQ(LoadTable::Parse(text, "deep.dbr") != nullptr, isTaken) << text.substr(0, 40);
        EXPECT_EQ(world.CountLogged("a key has more than 64 parts"), isTaken ? 0 : 1) << text.substr(0, 40);
    }
}

}  // namespace GAME
