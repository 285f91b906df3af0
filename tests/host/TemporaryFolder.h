/*
 * Gives a test a folder of its own that is removed with all its contents when the object goes.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>

namespace GAME::sample {

inline std::string ReadWholeFile(const std::filesystem::path& path) {
    std::ostringstream contents;
    // A file that can't be opened gives an empty string and no error.
    contents << std::ifstream(path, std::ios::binary).rdbuf();
    return contents.str();
}

class TemporaryFolder {
public:
    TemporaryFolder() { EXPECT_NE(mkdtemp(m_path.data()), nullptr); }
    ~TemporaryFolder() { std::filesystem::remove_all(m_path); }

    const std::string& GetPath() const { return m_path; }
    std::string Read(const std::string& name) const { return ReadWholeFile(m_path + "/" + name); }
    void Write(const std::string& name, const std::string& contents) const {
        const std::filesystem::path path = m_path + "/" + name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary) << contents;
    }

private:
    // mkdtemp replaces the six X in place, so this holds the real path once the constructor has
    // run.
    std::string m_path = testing::TempDir() + "host-XXXXXX";
};

}  // namespace GAME::sample
