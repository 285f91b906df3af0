// The pages stay true to the files that they quote and name.
#include <gmock/gmock.h>

#include <regex>

#include "tests/host/TemporaryFolder.h"

namespace GAME::sample {
namespace {

// A page leaves out the indentation that a piece has in its file.
std::string WithoutIndentation(const std::string& text) {
    return std::regex_replace('\n' + text, std::regex("\n +"), "\n");
}

struct Pages : testing::TestWithParam<const char*> {
    std::string page = ReadWholeFile(GetParam());
};
INSTANTIATE_TEST_SUITE_P(Docs, Pages, testing::Values("docs/hosting.md", "docs/content.md"));

// Each piece names its file behind the language: ```cpp host/Machine.cpp
TEST_P(Pages, EveryPieceStandsInItsFile) {
    std::istringstream lines(page);
    int numPieces = 0;
    for (std::string fence; std::getline(lines, fence);) {
        if (!fence.starts_with("```")) continue;
        std::string piece;
        for (std::string line; std::getline(lines, line) && line != "```";) piece += line + '\n';
        const std::string file = fence.substr(fence.find(' ') + 1);
        EXPECT_NE(WithoutIndentation(ReadWholeFile(file)).find(WithoutIndentation(piece)), std::string::npos)
            << "not in " << file << ":\n"
            << piece;
        ++numPieces;
    }
    EXPECT_GT(numPieces, 0);
}

TEST_P(Pages, EveryFileThatItNamesExists) {
    const std::regex path("`((data|docs|engine|game|host|tools)/[^`]*)`");
    for (std::sregex_iterator match(page.begin(), page.end(), path), end; match != end; ++match)
        EXPECT_TRUE(std::filesystem::exists(match->str(1))) << match->str(1);
}

}  // namespace
}  // namespace GAME::sample
