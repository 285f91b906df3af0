// The pages stay true to the files that they quote and name.
#include <gmock/gmock.h>

#include <cmath>
#include <regex>

#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "host/Machine.h"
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

// The adventure doesn't come to this example of the page on content.
TEST(ExampleOfRounds, BothWalkToEachOfTheirPoints) {
    const TemporaryFolder saves;
    Machine machine({.dataFolder = "data", .userFolder = saves.GetPath(), .seed = 1});
    ASSERT_TRUE(machine.LoadWorld("worlds/rounds.world"));
    World& world = *gEngine->GetWorld();
    world.LoadLevel(world.GetRegionById(1));
    for (const unsigned id : {1u, 4u}) {
        const Entity* walker = UniqueIdMap::Get()->GetEntity({{0, 0, 0, id}});
        ASSERT_NE(walker, nullptr);
        for (const float end : {10.0f, 50.0f}) {
            const auto isThere = [&] { return std::abs(walker->GetCoords().GetRegionPosition().x - end) < 3; };
            for (int frame = 0; frame < 4000 && !isThere(); ++frame) gEngine->Update(/*elapsedMs=*/20);
            EXPECT_TRUE(isThere()) << walker->GetObjectName() << " doesn't come to " << end;
        }
    }
}

}  // namespace
}  // namespace GAME::sample
