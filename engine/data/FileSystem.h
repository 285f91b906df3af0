#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/data/Text.h"

namespace GAME {

// The whole contents of one file.
class File {
public:
    explicit File(std::string data) : m_data(std::move(data)) {}
    const void* GetData() const { return m_data.data(); }
    size_t GetSize() const { return m_data.size(); }
    void Close() { m_data = std::string(); }

private:
    std::string m_data;
};

// The files of the data folder, by name. The folder is listed once, and what isn't in that list doesn't exist: no name
// from a packet, a save or a record reaches the disk. Names compare without case, and '/' equals a backslash. Safe on
// every thread.
class FileSystem {
public:
    FileSystem(const std::string& dataFolder, const std::string& userFolder);  // an empty data folder: no files

    std::unique_ptr<File> Open(const std::string& name) const;  // null: no such file
    std::vector<std::string> GetFiles(const std::string& folder, const std::string& ending) const;  // sorted
    const std::string& GetUserFolder() const { return m_userFolder; }  // saves lie below it

private:
    std::unordered_map<std::string, std::string, PathHash, PathEqual> m_paths;  // by name
    std::string m_userFolder;
};

// Makes every missing folder of a path; true when they exist afterwards. What follows the last '/' counts as a file's
// name and is left out.
bool CreateDirectoryTree(const std::string& path);

}  // namespace GAME
