/*
 * Checks the conversions between wide text, UTF-8 and UTF-16, the comparison of record paths, and
 * the hashes. Sound text has to survive each conversion unchanged, and broken text turns into
 * U+FFFD instead of failing. The hash values are fixed, so a change to either algorithm shows up
 * here.
 */
#include <gtest/gtest.h>

#include "engine/data/Text.h"

namespace GAME {

TEST(TextTest, TextsKeepTheirCharactersInEveryForm) {
    // One character for each UTF-8 length from one to four bytes. The last also needs a surrogate
    // pair in UTF-16.
    const std::wstring wide = L"aä€\U0001F409";
    const std::string utf8 = "a\xC3\xA4\xE2\x82\xAC\xF0\x9F\x90\x89";
    EXPECT_EQ(ToUtf8(wide), utf8);
    EXPECT_EQ(FromUtf8(utf8), wide);
    EXPECT_EQ(ToUtf16(wide), u"aä€\U0001F409");
    EXPECT_EQ(FromUtf16(ToUtf16(wide)), wide);
}

TEST(TextTest, BrokenCharactersAreReplaced) {
    // A sequence that starts well and breaks off gives one replacement: E2 82 before "z" becomes a
    // single U+FFFD. Where the bytes could never start a valid character, each one is replaced by
    // itself, as with C0 AF.
    const struct {
        std::string utf8;
        std::wstring wide;
    } kCases[] = {
        {"a\x80z", L"a\xFFFDz"},  // a following byte alone
        {"a\xC3", L"a\xFFFD"},    // cut short
        {"a\xE2\x82z", L"a\xFFFDz"},
        {"\xC0\xAF", L"\xFFFD\xFFFD"},  // '/' written longer than it needs
        {"\xE0\x80\xAF", L"\xFFFD\xFFFD\xFFFD"},
        {"\xED\xA0\x80", L"\xFFFD\xFFFD\xFFFD"},            // half a pair
        {"\xF4\x90\x80\x80", L"\xFFFD\xFFFD\xFFFD\xFFFD"},  // past the last character
        {"\xFF", L"\xFFFD"},
    };
    for (const auto& [utf8, wide] : kCases) EXPECT_EQ(FromUtf8(utf8), wide) << utf8;
    // The second value needs a wchar_t of 32 bits; with 16 this list wouldn't compile.
    const std::wstring unsound = {0xD800, 0x110000};
    EXPECT_EQ(ToUtf8(unsound), "\xEF\xBF\xBD\xEF\xBF\xBD");
    EXPECT_EQ(ToUtf16(unsound), u"\xFFFD\xFFFD");
    // Both halves of a pair, but in the wrong order, so each is replaced alone.
    EXPECT_EQ(FromUtf16(std::u16string{0xDC00, 0xD83D}), L"\xFFFD\xFFFD");
}

TEST(TextTest, RecordNamesCompareWithoutCaseAndKindOfSlash) {
    EXPECT_TRUE(PathStringEqualsNoCase("Records\\Goblin.dbr", "records/goblin.DBR"));
    EXPECT_FALSE(PathStringEqualsNoCase("records/goblin.dbr", "records/goblins.dbr"));
    // '@' is 0x40 and '`' is 0x60, the same distance as 'A' and 'a'. Ignoring case by masking that
    // bit would make them equal.
    EXPECT_FALSE(PathStringEqualsNoCase("a@", "a`"));  // differ by the same bit as letters of two cases
    EXPECT_TRUE(PathInList("a/B", {"x", "A\\b"}));
    EXPECT_FALSE(PathInList("a", {}));
    EXPECT_TRUE(PathListsIntersect({"a", "b"}, {"c", "B"}));
    EXPECT_FALSE(PathListsIntersect({"a"}, {"b"}));
    std::string path = "A\\b/C";
    EXPECT_EQ(MakeLowerBackslashPath(path), "a\\b\\c");
    NormalizePathInPlace(path);
    EXPECT_EQ(path, "a/b/c");
}

// Saves and peers hold these values.
TEST(TextTest, HashesAreTheKnownOnes) {
    // Checked while compiling, so HashString also has to stay usable in constant expressions.
    static_assert(HashString("a") == 0xE40C292C);
    // The lengths are 0, 3, 62 and 80 bytes. MD5 works in blocks of 64, so 62 bytes leave no room
    // for the padding in the first block, and 80 bytes fill more than one.
    const struct {
        std::string text;
        const char* digest;
    } kCases[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e"},
        {"abc", "900150983cd24fb0d6963f7d28e17f72"},
        {"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789", "d174ab98d277d9f5a5611c2c9f419d9f"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57edf4a22be3c955ac49da2e2107b67a"},
    };
    for (const auto& [text, digest] : kCases) {
        std::string written;
        for (const uint8_t byte : ComputeMD5(text.data(), text.size()).bytes) {
            written += "0123456789abcdef"[byte >> 4];
            written += "0123456789abcdef"[byte & 15];
        }
        EXPECT_EQ(written, digest) << text;
    }
}

}  // namespace GAME
