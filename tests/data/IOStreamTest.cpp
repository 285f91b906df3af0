/*
 * Tests PropertyStream, an IOStream that keeps named values and blocks as text. Sheet and Skill
 * stand for game objects whose single Stream method serves both directions, so what is written in
 * one order is read back in the same. The tests compare whole sheets after a round trip, and then
 * feed in damaged texts to see that each bad value falls back alone.
 */
#include <gtest/gtest.h>

#include <limits>
#include <vector>

#include "engine/data/IOStream.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

struct Skill {
    std::string name;
    int level = 0;
    bool operator==(const Skill&) const = default;
};

struct Sheet {
    std::wstring title;
    unsigned money = 0;
    float life = 0;
    bool male = false;
    std::vector<int> kills;
    std::vector<Skill> skills;
    bool operator==(const Sheet&) const = default;

    // The same calls write and read.
    void Stream(IOStream& stream) {
        stream.Begin();
        stream.Stream("title", title);
        stream.Stream("money", money);
        stream.Stream("life", life);
        stream.Stream("male", male);
        // There are three kills in both directions, so a sheet read from nothing has three zeros
        // and not an empty list. They share one name and are told apart only by the order of the
        // calls.
        kills.resize(3);
        for (int& kill : kills) stream.Stream("kills[i]", kill);
        auto count = static_cast<unsigned>(skills.size());
        stream.Stream("skills", count);
        if (stream.IsReading()) skills.clear();
        // The count read from a text can't be trusted with the length of the loop. AtEnd stops it
        // when the text has nothing more to give, whatever the count says.
        for (unsigned i = 0; i < count && !(stream.IsReading() && stream.AtEnd()); ++i) {
            Skill skill = stream.IsReading() ? Skill() : skills[i];
            stream.Begin();
            stream.Stream("name", skill.name);
            stream.Stream("level", skill.level);
            stream.End();
            if (stream.IsReading()) skills.push_back(skill);
        }
        stream.End();
    }
};

Sheet Read(const std::string& text) {
    PropertyStream stream(text);
    Sheet sheet;
    sheet.Stream(stream);
    return sheet;
}

TEST(IOStream, ReadsBackWhatItWrote) {
    const int lowest = std::numeric_limits<int>::min();
    // No, one and several skills are tried, with a line break and quotes in a name, an empty name
    // and the lowest int. The money of 0xFFFFFFFF would come back wrong if it went through a
    // signed int.
    for (const std::vector<Skill>& skills :
         {std::vector<Skill>{}, {{"fire\n\"bolt\"", 3}}, {{"a", 1}, {"", lowest}, {"c", 0}}}) {
        Sheet sheet{L"Ünï \U0001F5E1", 0xFFFFFFFF, 0.1f, true, {5, 0, -7}, skills};
        // Built without a text the stream writes; built with one, as in Read, it reads.
        PropertyStream writer;
        sheet.Stream(writer);
        EXPECT_EQ(Read(writer.GetText()), sheet) << writer.GetText();
    }
}

TEST(IOStream, TextWithoutValidEncodingDoesNotSpoilTheRest) {
    PropertyStream writer;
    // The byte 0xFF never occurs in UTF-8. What becomes of the name is left open; only the value
    // behind it has to survive.
    std::string name = "a\xFFz";
    int level = 4;
    writer.Stream("name", name);
    writer.Stream("level", level);
    level = 0;
    PropertyStream reader(writer.GetText());
    // The name is not read first, so values are found by their name and others may be passed over.
    reader.Stream("level", level);
    EXPECT_EQ(level, 4);
}

TEST(IOStream, DamagedTextsReadAsFarAsTheyAreSound) {
    TestWorld world;
    // Values of a wrong type or out of range keep the default, as with -1 for the unsigned money
    // and 4294967296 for an int. A male of 1 still reads as true. In the last case a count of four
    // billion yields only two skills, the one block there is and one with defaults.
    const struct {
        const char* what;
        const char* text;
        Sheet expected;
    } cases[] = {
        {"nothing", "", {.kills = {0, 0, 0}}},
        {"not parseable", "[block]\nmoney = = 5", {.kills = {0, 0, 0}}},
        {"other types",
         "[block]\nmoney = 'x'\nlife = [[1]]\nmale = 1\nskills = 1\nblock = 5",
         {.male = true, .kills = {0, 0, 0}, .skills = {{}}}},
        {"out of range", "[block]\nmoney = -1\n'kills[i]' = 4294967296", {.kills = {0, 0, 0}}},
        {"a count beyond its blocks",
         "[block]\nskills = 4000000000\nstray = 1\n[[block.block]]\nlevel = 2",
         {.kills = {0, 0, 0}, .skills = {{"", 2}, {}}}},
    };
    for (const auto& [what, text, expected] : cases) EXPECT_EQ(Read(text), expected) << what;
    // Only the text that can't be parsed is logged, with the line of its error.
    EXPECT_EQ(world.CountLogged("properties:2: "), 1);
}

}  // namespace
