#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace GAME {

// Writes and reads whole files under full paths. A file is written beside its target and renamed, so whatever interrupts
// it leaves the old file whole. Folders that are missing are made. The flags are taken and change nothing: there is no
// cloud, and every write is atomic.
class SaveManager {
public:
    void AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);  // written on return
    bool DirectWrite(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectRead(const std::string& path, std::vector<std::byte>& data, bool, bool cloud);  // false: missing or unreadable
};

}  // namespace GAME
