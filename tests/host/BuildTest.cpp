// The build serves whoever has the project: in a folder that was copied, renamed or linked, and without a home.
#include <gmock/gmock.h>

#include <filesystem>

#include "tests/host/TemporaryFolder.h"

namespace GAME::sample {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;

class BuildTest : public testing::Test {
protected:
    // Runs a shell command inside the temporary folder and tells whether it ended with status 0.
    // The brackets make the redirection cover a whole chain of commands, errors included. Each run
    // replaces the output of the one before.
    bool Run(const std::string& command) {
        return std::system(("cd '" + m_folder.GetPath() + "' && (" + command + ") >output 2>&1").c_str()) == 0;
    }
    std::string GetOutput() const { return m_folder.Read("output"); }

    TemporaryFolder m_folder;
};

// A project with the real tools and a program that names the folder of its source.
TEST_F(BuildTest, EachFolderBuildsItsOwnSources) {
    // The program prints the name of its folder, so a build that still used another folder's
    // source would give itself away.
    const auto write = [this](const std::string& project) {
        m_folder.Write(project + "/main.cpp", "#include <cstdio>\nint main() { std::puts(\"from " + project + "\"); }");
    };
    const auto build = [this](const std::string& project) {
        return Run("'" + project + "/tools/build' debug && '" + project + "/build/debug/program'");
    };
    write("first");
    m_folder.Write("first/CMakeLists.txt",
                   "cmake_minimum_required(VERSION 3.25)\nproject(Small CXX)\nadd_executable(program main.cpp)");
    // The sources of both copies are relative paths, so the test has to run from the project's own
    // folder.
    fs::copy("CMakePresets.json", m_folder.GetPath() + "/first");
    fs::copy("tools", m_folder.GetPath() + "/first/tools");
    ASSERT_TRUE(build("first")) << GetOutput();

    // The copy takes the finished build folder along, which was configured for the old path. The
    // build must notice this and not compile the first folder's source.
    ASSERT_TRUE(Run("cp -a first 'a copy'"));
    write("a copy");
    EXPECT_TRUE(build("a copy")) << GetOutput();
    EXPECT_THAT(GetOutput(), HasSubstr("from a copy"));

    ASSERT_TRUE(Run("mv first renamed"));
    write("renamed");
    EXPECT_TRUE(build("renamed")) << GetOutput();
    EXPECT_THAT(GetOutput(), HasSubstr("from renamed"));

    // Nothing is written this time, as the link leads to the sources just built.
    ASSERT_TRUE(Run("ln -s renamed link"));
    EXPECT_TRUE(build("link")) << GetOutput();
    EXPECT_THAT(GetOutput(), Not(HasSubstr("Configuring"))) << "it is the same folder";
}

TEST_F(BuildTest, WithoutAPlaceForTheCacheTheCompilerIsCalledByItself) {
    if (!Run("ccache --version")) GTEST_SKIP() << "there is no ccache";
    m_folder.Write("main.cpp", "int main() {}");
    const std::string compile =
        fs::absolute("tools/cached").string() + " ccache c++ -c main.cpp -o main.o && rm main.o";
    // With both variables unset and a home that is no folder, there is nowhere to create a cache.
    // The compile command ends by removing main.o, so it fails if no object file was made.
    const std::string homeless = "env -u CCACHE_DIR -u XDG_CACHE_HOME HOME=/dev/null ";
    EXPECT_TRUE(Run(homeless + compile)) << GetOutput();
    EXPECT_TRUE(Run(homeless + "CCACHE_DIR=$PWD/cache " + compile)) << GetOutput();
    EXPECT_TRUE(fs::exists(m_folder.GetPath() + "/cache/tmp")) << "a place that is named serves";
}

}  // namespace
}  // namespace GAME::sample
