/*
 * Checks the helpers that turn raw texts into styled lines for display. Lines are gathered in a
 * vector, each with its style, while names and indents of styles are loaded from a record. The
 * last test covers the cleaning of line breaks and braces.
 */
#include <gtest/gtest.h>

#include "engine/data/LoadTable.h"
#include "game/foundation/GameText.h"
#include "game/foundation/TextHelpers.h"
#include "tests/TestWorld.h"

using namespace GAME;

namespace {

std::wstring Join(const std::vector<GameTextLine>& lines) {
    std::wstring text;
    for (const GameTextLine& line : lines)
        text += std::to_wstring(static_cast<int>(line.style)) + L":" + line.text + L"|";
    return text;
}

// The blank at the start is dropped and the two in a row become one. The empty text still counts
// as a line, and stripping takes ^r away but leaves ^n.
TEST(GameText, SeparatorsStandBetweenLinesOnly) {
    TestWorld world;
    std::vector<GameTextLine> lines;
    AppendBlankGameTextLine(lines);
    EXPECT_EQ(AppendGameTextLines({L"^rSword", L""}, GameTextClass::ItemNameCommon, lines), 2u);
    AppendBlankGameTextLine(lines);
    AppendBlankGameTextLine(lines);
    EXPECT_EQ(AppendStrippedGameTextLines({L"^rred^n"}, GameTextClass::SkillName, lines), 1u);
    EXPECT_EQ(Join(lines), L"2:^rSword|2:|0: |43:red^n|");
}

// Numbers that records and hosts rely on, one from each corner of the list.
TEST(GameText, StylesComeFromTheRecord) {
    const LoadTable record{{"Default", "Plain"},
                           {"DefaultIndent", 1},
                           {"ItemNameScroll", "Scroll"},
                           {"ItemNameScrollIndent", 4},
                           {"GrayStats3", "Gray"}};
    GameTextStyles styles;
    styles.Load(record);
    // Style 43 is not in the record: it takes the default name, but indent 0. Numbers outside the
    // list, 80 and -1, take both the default name and its indent of 1.
    const struct {
        int style;
        const char* name;
        int indent;
    } cases[] = {{0, "Plain", 1}, {14, "Scroll", 4}, {43, "Plain", 0},
                 {79, "Gray", 0}, {80, "Plain", 1},  {-1, "Plain", 1}};
    for (const auto& [style, name, indent] : cases) {
        EXPECT_EQ(styles.GetStyleName(static_cast<GameTextClass>(style)), name) << style;
        EXPECT_EQ(styles.GetIndent(static_cast<GameTextClass>(style)), indent) << style;
    }
}

TEST(TextHelpers, StripLineBreaksAndEdges) {
    EXPECT_EQ(StripTextLineBreaks(L"^rA^n^Nlong\n name^"), L"^rAlong name^");
    EXPECT_EQ(TrimBracedText(L"  { { Old {Rusty} Axe } "), L"{{Old {Rusty} Axe}");
    EXPECT_EQ(TrimBracedText(L" { } "), L"{}");
    EXPECT_EQ(TrimBracedText(L""), L"");
}

}  // namespace
