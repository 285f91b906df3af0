#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <span>
#include <string>
#include <thread>
#include <vector>

#include "engine/data/SaveFolder.h"

namespace GAME {

// Whether the written files were renamed to their final names. Within a batch this is known only when the batch ends,
// and in the background once the disk is done.
class SaveResult {
public:
    bool IsOpen() const { return *m_state == State::Open; }
    bool IsSaved() const { return *m_state == State::Saved; }
    bool HasFailed() const { return *m_state == State::Failed; }

private:
    friend class SaveManager;
    enum class State { Open, Saved, Failed };

    std::shared_ptr<std::atomic<State>> m_state = std::make_shared<std::atomic<State>>(State::Open);
};

// Writes and reads whole files by full path. A file is written beside its target and then renamed, so an interruption
// leaves the old file intact. Missing folders are created. The flags are ignored: there is no cloud, and every write is
// atomic.
//
// Only one game at a time saves in a folder. In a second one, which says so in its log, every write fails.
class SaveManager {
public:
    explicit SaveManager(const std::string& folder = "") : m_folder(folder) {}  // empty: for any files, unprotected

    // All of these are synchronous. A read returns false for a missing or unreadable file. Within a batch, true from a
    // write means only that nothing has failed so far.
    void AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectWrite(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit);
    bool DirectRead(const std::string& path, std::vector<std::byte>& data, bool /*ignored*/, bool cloud);

    // For callers that track what has been saved.
    SaveResult Write(const std::string& path, std::span<const std::byte> data);

    // For what is saved while the game goes on: returns at once, unless the last such file isn't written yet. Whoever
    // reads or writes the file next waits for it, and so does the end of the program.
    SaveResult WriteInBackground(const std::string& path, std::vector<std::byte> data);

    // Renames a file that can't be read to the first free name of ".bad", ".bad2" and so on, so that no save destroys
    // it. Logs one line; false if it stays there.
    static bool PutAside(const std::string& path);

private:
    friend class SaveBatch;

    SaveResult BeginBatch();
    void EndBatch();
    void AwaitBackground(const std::string& path);

    SaveFolder m_folder;
    int m_openBatches = 0;
    std::vector<std::string> m_waiting;  // written, but not yet renamed
    bool m_hasWriteFailed = false;       // in the open batch
    SaveResult m_batchResult;
    std::string m_backgroundPath;
    std::jthread m_background;  // its destructor waits
};

// Files written during its lifetime are renamed together when it ends, or not at all: if a write or a rename fails, all
// keep their old contents. If the program is killed meanwhile, so do those in the folder of saves, from the next start
// on. Until then readers get the old contents. A nested batch is part of the outer one.
class SaveBatch {
public:
    explicit SaveBatch(SaveManager& saves) : m_saves(saves), m_result(saves.BeginBatch()) {}
    ~SaveBatch() { m_saves.EndBatch(); }
    SaveBatch(const SaveBatch&) = delete;
    SaveBatch& operator=(const SaveBatch&) = delete;

    SaveResult GetResult() const { return m_result; }  // meaningful once the batch has ended

private:
    SaveManager& m_saves;
    SaveResult m_result;
};

}  // namespace GAME
