#include "engine/data/SaveManager.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/FileSystem.h"

namespace GAME {

namespace {

// The bytes reach the disk before the file is renamed, so not even a power cut leaves half a file.
bool WriteDurably(const std::string& path, const char* data, size_t size) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (file < 0) return false;
    size_t written = 0;
    while (written < size) {
        const ssize_t count = write(file, data + written, size - written);
        if (count < 0 && errno != EINTR) break;
        if (count > 0) written += static_cast<size_t>(count);
    }
    const bool isOnDisk = written == size && fsync(file) == 0;
    const int error = errno;
    const bool isClosed = close(file) == 0;
    if (!isOnDisk) errno = error;
    return isOnDisk && isClosed;
}

std::string GetNewPath(const std::string& path) { return path + ".new"; }
std::string GetReplacedPath(const std::string& path) { return path + ".replaced"; }

void LogUnsaved(const std::string& path) {
    gEngine->Log(kLogFailure, "Unable to save \"%s\": %s", path.c_str(), std::strerror(errno));
}

// Renames all files or none. Until the last rename, the replaced files are kept as hard links, which need no disk
// space. On a file system without hard links a rename can't be undone.
bool TakeNames(const std::vector<std::string>& paths) {
    std::vector<bool> wasThere;
    for (const std::string& path : paths) {
        unlink(GetReplacedPath(path).c_str());
        const bool mayBeTakenBack = &path != &paths.back();
        const bool isThere =
            !mayBeTakenBack || link(path.c_str(), GetReplacedPath(path).c_str()) == 0 || errno != ENOENT;
        if (std::rename(GetNewPath(path).c_str(), path.c_str()) != 0) {
            LogUnsaved(path);
            break;
        }
        wasThere.push_back(isThere);
    }
    const bool areAllRenamed = wasThere.size() == paths.size();
    for (size_t i = 0; !areAllRenamed && i < wasThere.size(); ++i)
        wasThere[i] ? std::rename(GetReplacedPath(paths[i]).c_str(), paths[i].c_str()) : unlink(paths[i].c_str());
    for (const std::string& path : paths) unlink(GetReplacedPath(path).c_str());
    return areAllRenamed;
}

}  // namespace

void SaveManager::AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit) {
    DirectWrite(path, data, size, cloud, atomicCommit);
}

bool SaveManager::DirectWrite(const std::string& path, const void* data, size_t size, bool, bool) {
    const SaveResult result = Write(path, {static_cast<const std::byte*>(data), size});
    return m_openBatches > 0 ? !m_hasWriteFailed : result.IsSaved();
}

SaveResult SaveManager::Write(const std::string& path, std::span<const std::byte> data) {
    const SaveBatch batch(*this);
    if (m_hasWriteFailed) return batch.GetResult();
    if (std::ranges::find(m_waiting, path) == m_waiting.end()) {
        // The game waits for the disk at each write, and most of a character's files rarely change.
        std::vector<std::byte> current;
        if (DirectRead(path, current, /*ignored=*/false, /*cloud=*/false) && std::ranges::equal(current, data))
            return batch.GetResult();
        m_waiting.push_back(path);
    }
    CreateDirectoryTree(path);
    m_hasWriteFailed = !WriteDurably(GetNewPath(path), reinterpret_cast<const char*>(data.data()), data.size());
    if (m_hasWriteFailed) LogUnsaved(path);
    return batch.GetResult();
}

SaveResult SaveManager::BeginBatch() {
    if (m_openBatches++ == 0) m_batchResult = {};
    return m_batchResult;
}

void SaveManager::EndBatch() {
    if (--m_openBatches > 0) return;
    const std::vector<std::string> paths = std::exchange(m_waiting, {});
    const bool isSaved = !std::exchange(m_hasWriteFailed, false) && TakeNames(paths);
    *m_batchResult.m_state = isSaved ? SaveResult::State::Saved : SaveResult::State::Failed;
    if (isSaved) return;
    for (const std::string& path : paths) unlink(GetNewPath(path).c_str());
}

bool SaveManager::PutAside(const std::string& path) {
    std::error_code error;
    std::string badPath = path + ".bad";
    for (int number = 2; std::filesystem::exists(badPath, error); ++number)
        badPath = path + ".bad" + std::to_string(number);
    std::filesystem::rename(path, badPath, error);
    if (error)
        gEngine->Log(kLogFailure, "\"%s\" can't be read, and nothing is saved there.", path.c_str());
    else
        gEngine->Log(kLogFailure, "\"%s\" can't be read. It is kept as \"%s\".", path.c_str(), badPath.c_str());
    return !error;
}

bool SaveManager::DirectRead(const std::string& path, std::vector<std::byte>& data, bool, bool) {
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error) return false;
    std::vector<std::byte> contents(size);
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(contents.data()), static_cast<std::streamsize>(size))) return false;
    data = std::move(contents);
    return true;
}

}  // namespace GAME
