/*
 * Walks the data folder once, mapping relative names to full paths, and answers Open and GetFiles
 * from that map. Files added later aren't found, but contents are read from disk at each Open.
 * CreateDirectoryTree works on the disk directly.
 */
#include "engine/data/FileSystem.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace GAME {

namespace fs = std::filesystem;

FileSystem::FileSystem(const std::string& dataFolder, const std::string& userFolder) : m_userFolder(userFolder) {
    if (dataFolder.empty()) return;
    std::error_code error;
    // An error doesn't throw here but ends the walk, keeping the names found so far.
    for (fs::recursive_directory_iterator entry(dataFolder, error), end; !error && entry != end;
         entry.increment(error)) {
        if (entry->is_regular_file(error))
            m_paths.emplace(entry->path().lexically_relative(dataFolder).string(), entry->path().string());
    }
}

std::unique_ptr<File> FileSystem::Open(const std::string& name) const {
    const auto found = m_paths.find(name);
    if (found == m_paths.end()) return nullptr;
    std::ifstream file(found->second, std::ios::binary);
    std::ostringstream data;
    data << file.rdbuf();
    // Tests `file`, not `data`: inserting an empty file sets the fail bit of `data`, yet should
    // still give a File.
    return file ? std::make_unique<File>(std::move(data).str()) : nullptr;
}

std::vector<std::string> FileSystem::GetFiles(const std::string& folder, const std::string& ending) const {
    std::vector<std::string> names;
    const std::string beginning = folder + "/";
    for (const auto& [name, path] : m_paths) {
        // Testing the length first keeps the beginning and ending from overlapping and the substr
        // offsets in range.
        const bool fits = name.size() >= beginning.size() + ending.size() &&
                          PathStringEqualsNoCase(std::string_view(name).substr(0, beginning.size()), beginning) &&
                          PathStringEqualsNoCase(std::string_view(name).substr(name.size() - ending.size()), ending);
        if (fits) names.push_back(name);
    }
    std::ranges::sort(names);
    return names;
}

bool CreateDirectoryTree(const std::string& path) {
    const fs::path folder = fs::path(path).parent_path();
    std::error_code error;
    if (folder.empty()) return true;
    fs::create_directories(folder, error);
    // Asks the disk, because create_directories also returns false for a folder that already
    // existed.
    return fs::is_directory(folder, error);
}

}  // namespace GAME
