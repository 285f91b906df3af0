/*
 * Ties in-memory contents to one file on disk. Open reads them through Read, Save writes what
 * Write produces if it differs from the last saved bytes, and Close saves and then empties the
 * object. While m_path is empty, nothing is saved.
 */
#include "game/core/SharedFile.h"

#include <filesystem>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/SaveManager.h"

namespace GAME {

namespace {

bool PutAside(const std::string& path) {
    const std::string newPath = path + ".bad";
    std::error_code error;
    std::filesystem::rename(path, newPath, error);
    if (error)
        gEngine->Log(kLogFailure, "\"%s\" can't be read, and nothing is saved there.", path.c_str());
    else
        gEngine->Log(kLogFailure, "\"%s\" can't be read. It is kept as \"%s\".", path.c_str(), newPath.c_str());
    return !error;
}

}  // namespace

void SharedFile::Open(const std::string& path) {
    m_path.clear();
    Clear();
    CheckedReader reader;
    const bool isRefused = std::filesystem::exists(path) && !(reader.Open(path) && Read(reader));
    // When the unreadable file can't be renamed, the path stays empty, so a later Save can't
    // overwrite it.
    if (isRefused && !PutAside(path)) return;
    m_path = path;
    m_lastSaved = GetContents();
}

void SharedFile::Save() {
    if (m_path.empty()) return;
    std::vector<std::byte> contents = GetContents();
    if (contents == m_lastSaved) return;
    // m_lastSaved moves on only after a successful write, so the next Save tries a failed one
    // again.
    if (gEngine->GetSaveManager()->DirectWrite(m_path, contents.data(), contents.size(), false,
                                               gEngine->GetAtomicCommit()))
        m_lastSaved = std::move(contents);
}

void SharedFile::Close() {
    Save();
    m_path.clear();
    Clear();
}

std::vector<std::byte> SharedFile::GetContents() const {
    CheckedWriter writer;
    Write(writer);
    return {writer.GetData().begin(), writer.GetData().end()};
}

}  // namespace GAME
