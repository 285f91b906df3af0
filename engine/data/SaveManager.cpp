/*
 * Writes and reads whole files. Each synchronous write happens inside a batch: the contents go
 * beside the target, the path joins m_waiting, and the end of the outermost batch gives the listed
 * files their names or removes the new contents. Copies of a SaveResult share one state, so a
 * result handed out early still shows the outcome. Background writes skip the batch and use one
 * thread, which a read of the same path joins first.
 */
#include "engine/data/SaveManager.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <utility>

#include "engine/core/Engine.h"

namespace GAME {

void SaveManager::AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit) {
    DirectWrite(path, data, size, cloud, atomicCommit);
}

bool SaveManager::DirectWrite(const std::string& path, const void* data, size_t size, bool, bool) {
    const SaveResult result = Write(path, {static_cast<const std::byte*>(data), size});
    // Inside an outer batch the result is still open, so the failure flag answers; otherwise
    // Write's own batch has already settled it.
    return m_openBatches > 0 ? !m_hasWriteFailed : result.IsSaved();
}

SaveResult SaveManager::Write(const std::string& path, std::span<const std::byte> data) {
    const SaveBatch batch(*this);
    m_hasWriteFailed |= m_folder.IsTaken();
    if (m_hasWriteFailed) return batch.GetResult();
    // A waiting path is rewritten without comparing. With A on disk, writing B and then A would
    // otherwise match the old file and leave B to be renamed.
    if (std::ranges::find(m_waiting, path) == m_waiting.end()) {
        // The game waits for the disk at each write, and most of a character's files rarely change.
        std::vector<std::byte> current;
        if (DirectRead(path, current, /*ignored=*/false, /*cloud=*/false) && std::ranges::equal(current, data))
            return batch.GetResult();
        m_waiting.push_back(path);
    }
    // The path is already listed, so EndBatch also removes what a failed write left.
    m_hasWriteFailed = !SaveFolder::WriteNew(path, data);
    return batch.GetResult();
}

SaveResult SaveManager::WriteInBackground(const std::string& path, std::vector<std::byte> data) {
    if (m_folder.IsTaken()) return Write(path, data);
    const SaveResult result;
    m_backgroundPath = path;
    m_background = {};  // waits for the last one, which may be writing the same file
    m_background = std::jthread([path, data = std::move(data), result] {
        const bool isSaved = SaveFolder::WriteNew(path, data) && SaveFolder::TakeName(path);
        if (!isSaved) SaveFolder::RemoveNew(path);
        *result.m_state = isSaved ? SaveResult::State::Saved : SaveResult::State::Failed;
    });
    return result;
}

void SaveManager::AwaitBackground(const std::string& path) {
    if (m_background.joinable() && path == m_backgroundPath) m_background.join();
}

SaveResult SaveManager::BeginBatch() {
    // The outermost batch gets a fresh state, so the results of earlier batches keep their
    // outcome.
    if (m_openBatches++ == 0) m_batchResult = {};
    return m_batchResult;
}

void SaveManager::EndBatch() {
    if (--m_openBatches > 0) return;
    const std::vector<std::string> paths = std::exchange(m_waiting, {});
    // After a failed write TakeNames isn't called, so the old files stay; the flag is reset either
    // way.
    const bool isSaved = !std::exchange(m_hasWriteFailed, false) && m_folder.TakeNames(paths);
    *m_batchResult.m_state = isSaved ? SaveResult::State::Saved : SaveResult::State::Failed;
    if (isSaved) return;
    for (const std::string& path : paths) SaveFolder::RemoveNew(path);
}

bool SaveManager::PutAside(const std::string& path) {
    std::error_code error;
    std::string badPath = path + ".bad";
    for (int number = 2; std::filesystem::exists(badPath, error); ++number)
        badPath = path + ".bad" + std::to_string(number);
    const bool isKept =
        !gEngine->GetSaveManager()->m_folder.IsTaken() && std::rename(path.c_str(), badPath.c_str()) == 0;
    if (!isKept)
        gEngine->Log(kLogFailure, "\"%s\" can't be read, and nothing is saved there.", path.c_str());
    else
        gEngine->Log(kLogFailure, "\"%s\" can't be read. It is kept as \"%s\".", path.c_str(), badPath.c_str());
    return isKept;
}

bool SaveManager::DirectRead(const std::string& path, std::vector<std::byte>& data, bool, bool) {
    AwaitBackground(path);
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error) return false;
    std::vector<std::byte> contents(size);
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(contents.data()), static_cast<std::streamsize>(size))) return false;
    // Replaced only after a complete read, so a failure leaves the caller's data alone.
    data = std::move(contents);
    return true;
}

}  // namespace GAME
