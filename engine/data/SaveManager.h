#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace GAME {

// Whether files that were written have taken their names. Within a batch that is known only at its end.
class SaveResult {
public:
    bool IsSaved() const { return *m_state == State::Saved; }
    bool HasFailed() const { return *m_state == State::Failed; }

private:
    friend class SaveManager;
    enum class State { Open, Saved, Failed };

    std::shared_ptr<State> m_state = std::make_shared<State>(State::Open);
};

// Writes and reads whole files under full paths. A file is written beside its target and renamed, so whatever
// interrupts it leaves the old file whole. Folders that are missing are made. The flags are taken and change nothing:
// there is no cloud, and every write is atomic.
class SaveManager {
public:
    // All of them have done their work when they return. A read gives false for a file that is missing or unreadable.
    // Within a batch a write that gives true says only that nothing has failed so far.
    void AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectWrite(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectRead(const std::string& path, std::vector<std::byte>& data, bool /*ignored*/, bool cloud);

    SaveResult Write(const std::string& path, std::span<const std::byte> data);  // for those who remember what is saved

    // Renames a file that can't be read to the first free name of ".bad", ".bad2" and so on, so that no save destroys
    // it. Logs one line; false when it stays where it is.
    static bool PutAside(const std::string& path);

private:
    friend class SaveBatch;

    SaveResult BeginBatch();
    void EndBatch();

    int m_openBatches = 0;
    std::vector<std::string> m_waiting;  // written, but not under their names yet
    bool m_hasWriteFailed = false;       // in the open batch
    SaveResult m_batchResult;
};

// Files that are written while it lives take their names together at its end, or none does: after a write or a rename
// that fails, all have their old contents. Until the end readers get the old ones. A batch within another is part of
// it.
class SaveBatch {
public:
    explicit SaveBatch(SaveManager& saves) : m_saves(saves), m_result(saves.BeginBatch()) {}
    ~SaveBatch() { m_saves.EndBatch(); }
    SaveBatch(const SaveBatch&) = delete;
    SaveBatch& operator=(const SaveBatch&) = delete;

    SaveResult GetResult() const { return m_result; }  // to be asked after its end

private:
    SaveManager& m_saves;
    SaveResult m_result;
};

}  // namespace GAME
