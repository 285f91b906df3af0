/*
 * Checks how localized texts are filled, stripped and cut, and how the texts embedded in quest
 * files are read. The first group of tests registers a text under a tag in a TestWorld and asks
 * the shared LocalizationManager for it, so each expectation covers both the lookup and the
 * formatting. The second group builds a binary block with MakeBlock and feeds it, whole or
 * damaged, to PortableLocalization through a BinaryReader. A last test gives the manager a file of
 * translations and reads texts by the name of their quest file.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/data/BinaryStream.h"
#include "engine/data/LocalizationManager.h"
#include "tests/TestWorld.h"

namespace GAME {

class LocalizationTest : public testing::Test {
protected:
    // Each call replaces the text of the one tag "tag", so a test can try many formats in a row.
    // The last text stays registered after the call, and some expectations rely on that.
    std::wstring Fill(const std::wstring& text, const auto&... arguments) {
        m_world.Text("tag", text);
        return m_texts.Localize("tag", arguments...);
    }

    TestWorld m_world;
    // Declared after m_world, so the world is built before the manager is first asked for. The
    // reference is const; a test that changes a setting has to go through Instance().
    const LocalizationManager& m_texts = LocalizationManager::Instance();
};

TEST_F(LocalizationTest, ArgumentsArePrintedInTheirOwnWay) {
    m_world.Text("tagSword", L"Sword");
    const std::string tag = "tagSword";
    const std::wstring plain = L"tagSword";
    EXPECT_EQ(Fill(L"%d of %i, %u", 5, -7, 9u), L"5 of -7, 9");
    // A floating-point value under %d is not cut to an integer: 5.0 prints as 5 and 4.5 keeps its
    // fraction.
    EXPECT_EQ(Fill(L"%d%% %d", 5.0, 4.5), L"5% 4.5");
    EXPECT_EQ(Fill(L"%d", 1234567.25f), L"1234567.25");
    // Widened to double, this sum is about 0.3000000119. The expected 0.3 means a float is printed
    // with no more digits than a float can tell apart.
    EXPECT_EQ(Fill(L"%d", 0.1f + 0.2f), L"0.3");
    EXPECT_EQ(Fill(L"%.1f %.0f %f", 2.26, 2.6, 1), L"2.3 3 1.000000");
    EXPECT_EQ(Fill(L"%+d %+d %+.1f", 3, -3, 0.5), L"+3 -3 +0.5");
    // The sign counts towards the width, so -12 under %04d becomes -012. The substring from index
    // 3 of "tagSword" is "Sword", which already fills its width of five.
    EXPECT_EQ(Fill(L"[%4d|%-4d|%04d|%5s]", 12, 12, -12, plain.substr(3)), L"[  12|12  |-012|Sword]");
    // Narrow strings are tags and get looked up, while wide strings are finished text, so the wide
    // "tagSword" stays as it is. A tag without a text stands for itself.
    EXPECT_EQ(Fill(L"%s, %s, %s", tag, plain, "unknown"), L"Sword, tagSword, unknown");
    // What the argument is decides how it is printed, not the letter of the placeholder.
    EXPECT_EQ(Fill(L"%s %d", 5, tag), L"5 Sword");
}

TEST_F(LocalizationTest, TextsNeedNotFitTheirArguments) {
    EXPECT_EQ(Fill(L"%s and %s.", L"one"), L"one and .");
    EXPECT_EQ(Fill(L"%s", L"one", L"two"), L"one");
    EXPECT_EQ(Fill(L"%s", L"100%s %n"), L"100%s %n");  // what an argument holds is no format
    // In printf "% o" would be an octal number with a space flag. Here a percent sign in ordinary
    // prose has to survive, and the 7 goes unused.
    EXPECT_EQ(Fill(L"50% of it, %n, 9%", 7), L"50% of it, %n, 9%");
    // The result is limited to 64 characters, however large a width the text asks for.
    EXPECT_EQ(Fill(L"%999999999999d", 1).size(), 64u);
    EXPECT_EQ(Fill(L"%.999999999f", 1e300).substr(0, 3), L"100");
    EXPECT_EQ(m_texts.Localize("tagUnknown", 1), L"tagUnknown");
    EXPECT_EQ(m_texts.Localize("", 1), L"");
    // A placeholder without an argument becomes nothing. This call also leaves "%d" behind as the
    // text of "tag", which the last expectation reads back unformatted, so the two must stay in
    // this order.
    EXPECT_EQ(Fill(L"%d"), L"");
    EXPECT_EQ(m_texts.LocalizeWithoutParams("tag"), L"%d");
}

TEST_F(LocalizationTest, OnRequestEachTagWithoutATextIsLoggedOnce) {
    // Asked for while logging is still off, so this tag must not add to the count below.
    EXPECT_EQ(Fill(L"%s", "tagUnasked"), L"tagUnasked");
    LocalizationManager::Instance().SetLogMissingTexts(true);
    // The empty tag prints nothing and isn't reported, and the repeated tag is reported the first
    // time only: three arguments, one line in the log.
    EXPECT_EQ(Fill(L"%s%s%s", "tagLost", "", "tagLost"), L"tagLosttagLost");
    EXPECT_EQ(m_world.CountLogged("has no text"), 1);
    EXPECT_TRUE(m_world.HasLogged("\"tagLost\""));
}

TEST_F(LocalizationTest, ColourCodesGoAndLineBreaksStay) {
    // A caret with a letter is removed, in either case, except for ^n and ^N. A caret before a
    // digit, before a space or at the end is plain text.
    EXPECT_EQ(m_texts.LocalizerFormatStrip(L"^bBlue^n^Yand ^Nyellow 2^3 ^"), L"Blue^nand ^Nyellow 2^3 ^");
    EXPECT_EQ(m_texts.LocalizerFormatStrip(L"Map\n{^y}Quest {^n} {x}"), L"Map\nQuest {^n} {x}");
    m_world.Text("tagRed", L"^r%s");
    // Codes go from the text and from the argument alike: "^r%s" filled with "^bSword" leaves only
    // "Sword".
    EXPECT_EQ(m_texts.LocalizeStripColorTags("tagRed", L"^bSword"), L"Sword");
}

TEST_F(LocalizationTest, GenderPicksAForm) {
    EXPECT_EQ(m_texts.GenderizeText(true, L"[ms]Warlock[fs]Witch"), L"Warlock");
    EXPECT_EQ(m_texts.GenderizeText(false, L"[ms]Warlock[fs]Witch"), L"Witch");
    // Words before the first mark belong to both forms, and the forms may come in either order.
    EXPECT_EQ(m_texts.GenderizeText(true, L"The [fs]Witch[ms]Warlock"), L"The Warlock");
    EXPECT_EQ(m_texts.GenderizeText(false, L"Soldier"), L"Soldier");
    m_world.Text("tagClass", L"[ms]Warlock[fs]Witch");
    // "[fs]" has no text and so stands for itself. In the filled text it then picks the form of
    // the class name after it and disappears.
    EXPECT_EQ(Fill(L"%s%s", "[fs]", "tagClass"), L"Witch");
    EXPECT_EQ(Fill(L"%s%s", std::string("[ms]"), "tagClass"), L"Warlock");
}

TEST_F(LocalizationTest, NarrowTextIsCutBetweenCharacters) {
    EXPECT_EQ(m_texts.ToChar(L"a€b"), "a€b");
    // The limit counts UTF-8 bytes. The euro sign takes three, so "a€" just fits into 4, while a
    // limit of 3 leaves only two bytes after the "a" and the sign is dropped whole.
    EXPECT_EQ(m_texts.ToChar(L"a€b", 4), "a€");
    EXPECT_EQ(m_texts.ToChar(L"a€b", 3), "a");
    EXPECT_EQ(m_texts.ToChar(L"€", 0), "");
}

// Two languages with two texts each, as they stand at the end of a quest file.
BinaryWriter MakeBlock() {
    // Has to differ from the number of Language::English, since the loop tells the two languages
    // apart by it.
    constexpr int kOther = 7;
    BinaryWriter block;
    block.WriteUInt32(2);
    for (const int language : {kOther, static_cast<int>(Language::English)}) {
        // The texts go into a writer of their own first, because their size in bytes stands before
        // them in the block.
        BinaryWriter texts;
        texts.WriteUInt32(2);
        for (const std::u16string& text :
             {std::u16string(language == kOther ? u"Hallo" : u"Hello"), std::u16string(u"\xD83D\xDC09")}) {
            // Lengths count UTF-16 units, not characters: the second text is one character,
            // written as a surrogate pair of length 2.
            texts.WriteUInt32(static_cast<uint32_t>(text.size()));
            for (const char16_t unit : text) texts.WriteUInt16(unit);
        }
        block.WriteInt32(language);
        block.WriteUInt32(static_cast<uint32_t>(texts.GetData().size()));
        for (const std::byte byte : texts.GetData()) block.WriteByte(static_cast<uint8_t>(byte));
    }
    return block;
}

TEST(PortableLocalizationTest, ReadsTheWantedLanguageOrTheFirst) {
    BinaryWriter block = MakeBlock();
    // Read must stop exactly behind the block, also when it takes the first language and has to
    // pass over the second. Reading this number afterwards proves it.
    block.WriteUInt32(1234);  // what follows the block
    for (const auto& [language, hello] :
         {std::pair(Language::English, L"Hello"), std::pair(Language::None, L"Hallo")}) {
        BinaryReader reader(block.GetData().data(), block.GetData().size());
        PortableLocalization texts;
        ASSERT_TRUE(texts.Read(reader, language));
        EXPECT_EQ(texts.GetText(0), hello);
        EXPECT_EQ(texts.GetText(1), L"\U0001F409");
        // An index past the end, or a negative one, gives an empty text.
        EXPECT_EQ(texts.GetText(2), L"");
        EXPECT_EQ(texts.GetText(-1), L"");
        EXPECT_EQ(reader.ReadUInt32(), 1234u);
    }
}

TEST(PortableLocalizationTest, DamagedBlocksAreRefused) {
    const BinaryWriter block = MakeBlock();
    const std::vector<std::byte> sound(block.GetData().begin(), block.GetData().end());
    // Every shorter beginning of the block has to fail, from no bytes at all up to one byte too
    // few, and a failed read must leave no texts behind.
    for (size_t size = 0; size < sound.size(); ++size) {
        const std::vector<std::byte> cut(sound.begin(), sound.begin() + size);
        BinaryReader reader(cut.data(), cut.size());
        PortableLocalization texts;
        EXPECT_FALSE(texts.Read(reader, Language::English)) << size;
        EXPECT_EQ(texts.GetText(0), L"") << size;
    }
    // Counts and lengths that promise more than there is.
    for (const size_t place : {0, 8, 12, 16}) {
        std::vector<std::byte> damaged = sound;
        // The places are the number of languages, then the first language's size in bytes, its
        // number of texts and the length of its first text. With the low byte first, a 2 becomes
        // 0x7F000002. Three of the places lie in the language that isn't asked for, so damage
        // there has to be noticed as well.
        damaged[place + 3] = std::byte{0x7F};
        BinaryReader reader(damaged.data(), damaged.size());
        EXPECT_FALSE(PortableLocalization().Read(reader, Language::English)) << place;
    }
}

TEST(PortableLocalizationTest, PlayersCanTranslate) {
    TestWorld world;
    const std::string path = world.GetUserFolder() + "/mine.toml";
    // The temporary stream closes at the end of this statement, so the file is complete before the
    // manager is told of it. The key differs from the name asked for below in case and in its
    // slash.
    std::ofstream(path) << "\"Quests/First.qst\" = [\"Hei\", \"maailma\"]\n";
    LocalizationManager::Instance().SetCommunityLocalizationFile(path);
    PortableLocalization texts;
    EXPECT_TRUE(texts.Read(path, "quests\\first.qst"));
    EXPECT_EQ(texts.GetText(1), L"maailma");
    // A failed read also clears what the object held from the successful one before.
    EXPECT_FALSE(texts.Read(path, "quests/second.qst"));
    EXPECT_EQ(texts.GetText(1), L"");
}

}  // namespace GAME
