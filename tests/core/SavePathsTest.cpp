/*
 * Tests how a player's name becomes a file name and that the result can really be written to disk.
 * Names are escaped byte by byte in UTF-8, and overlong ones are shortened.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "engine/core/Engine.h"
#include "engine/data/SaveManager.h"
#include "game/core/saves/SavePaths.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

TEST(SavePaths, NamesOfPlayersStayWithinTheirFolder) {
    // The dots and slashes are escaped so that a name can't lead to another folder. The u with two
    // dots is C3 BC in UTF-8, hence "%C3%BC".
    const std::pair<const wchar_t*, const char*> names[] = {
        {L"Old Anna-Lea_2", "Old Anna-Lea_2"}, {L"..", "%2E%2E"},   {L"a/b\\c", "a%2Fb%5Cc"},
        {L"M\u00FCller", "M%C3%BCller"},       {L"100%", "100%25"}, {L"", "%"},
    };
    for (const auto& [name, fileName] : names) EXPECT_EQ(MakeFileName(name), fileName);
}

TEST(SavePaths, OnlyNamesThatNoFolderCanHaveAreCut) {
    EXPECT_EQ(MakeFileName(std::wstring(241, L'a')), std::string(241, 'a'));
    // Each of these characters takes three UTF-8 bytes and so nine escaped characters: 29 of them
    // make 261, more than 255. Names that differ only in the part cut off must still get different
    // files.
    const std::wstring name(29, L'\u9F8D');
    EXPECT_LE(MakeFileName(name).size(), 255u);
    EXPECT_NE(MakeFileName(name + L'1'), MakeFileName(name + L'2'));
}

TEST(SavePaths, CharactersWithNamesOfAnyLengthAreSaved) {
    TestWorld world;
    SaveManager& saves = *gEngine->GetSaveManager();
    for (size_t length = 230; length < 270; ++length) {
        const std::string path = GetSaveFolder() + MakeFileName(std::wstring(length, L'a')) + ".character";
        // The first round creates the files, the second replaces them.
        for (const char* contents : {"first", "next"}) {
            const SaveResult result = [&] {
                const SaveBatch batch(saves);
                for (const std::string& file : {path, GetSharedSaveFile("transfer", /*isHardcore=*/false)})
                    saves.DirectWrite(file, contents, std::strlen(contents), false, false);
                return batch.GetResult();
            }();
            EXPECT_TRUE(result.IsSaved()) << length;
        }
    }
}

}  // namespace
}  // namespace GAME
