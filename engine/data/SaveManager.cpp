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

// The bytes are on the disk before the new name is, so not even a power cut leaves half a file.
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

bool TakeName(const std::string& path) {
    const std::string newPath = GetNewPath(path);
    if (std::rename(newPath.c_str(), path.c_str()) == 0) return true;
    gEngine->Log(kLogFailure, "Unable to save \"%s\": %s", path.c_str(), std::strerror(errno));
    unlink(newPath.c_str());
    return false;
}

}  // namespace

void SaveManager::AddJob(const std::string& path, const void* data, size_t size, bool cloud, bool atomicCommit) {
    DirectWrite(path, data, size, cloud, atomicCommit);
}

bool SaveManager::DirectWrite(const std::string& path, const void* data, size_t size, bool, bool) {
    const std::string newPath = GetNewPath(path);
    CreateDirectoryTree(path);
    if (!WriteDurably(newPath, static_cast<const char*>(data), size)) {
        gEngine->Log(kLogFailure, "Unable to save \"%s\": %s", path.c_str(), std::strerror(errno));
        unlink(newPath.c_str());
        return false;
    }
    if (m_openBatches == 0) return TakeName(path);
    if (std::ranges::find(m_waiting, path) == m_waiting.end()) m_waiting.push_back(path);
    return true;
}

void SaveManager::EndBatch() {
    if (--m_openBatches > 0) return;
    for (const std::string& path : std::exchange(m_waiting, {})) TakeName(path);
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
