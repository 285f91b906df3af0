#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace GAME {

// Writes and reads whole files under full paths. A file is written beside its target and renamed, so whatever
// interrupts it leaves the old file whole. Folders that are missing are made. The flags are taken and change nothing:
// there is no cloud, and every write is atomic.
class SaveManager {
public:
    // All of them have done their work when they return. A read gives false for a file that is missing or unreadable.
    void AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectWrite(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectRead(const std::string& path, std::vector<std::byte>& data, bool, bool cloud);

private:
    friend class SaveBatch;

    void BeginBatch() { ++m_openBatches; }
    void EndBatch();

    int m_openBatches = 0;
    std::vector<std::string> m_waiting;  // written, but not under their names yet
};

// Files that are written while it lives take their names together at its end, so that an interruption leaves either
// their old or their new contents. Until then readers get the old ones.
class SaveBatch {
public:
    explicit SaveBatch(SaveManager& saves) : m_saves(saves) { m_saves.BeginBatch(); }
    ~SaveBatch() { m_saves.EndBatch(); }
    SaveBatch(const SaveBatch&) = delete;
    SaveBatch& operator=(const SaveBatch&) = delete;

private:
    SaveManager& m_saves;
};

}  // namespace GAME
