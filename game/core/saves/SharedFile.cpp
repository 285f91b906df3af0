/*
 * Ties the contents of a derived class to one file and writes it only when needed.
 */
#include "game/core/saves/SharedFile.h"

#include <filesystem>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/SaveManager.h"

namespace GAME {

void SharedFile::Open(const std::string& path) {
    m_path.clear();
    Clear();
    CheckedReader reader;
    std::error_code error;
    const bool isRefused = (std::filesystem::exists(path, error) || error) && !(reader.Open(path) && Read(reader));
    // If the bad file can't be put aside, the path stays empty and Save does nothing, so the file
    // isn't overwritten.
    if (isRefused && !SaveManager::PutAside(path)) return;
    m_path = path;
    m_lastSaved = GetContents();
    m_lastSave.reset();
}

void SharedFile::Save() {
    if (m_path.empty()) return;
    std::vector<std::byte> contents = GetContents();
    // Unchanged contents are written again if the last write isn't known to have succeeded.
    if (contents == m_lastSaved && (!m_lastSave || m_lastSave->IsSaved())) return;
    m_lastSave = gEngine->GetSaveManager()->Write(m_path, contents);
    m_lastSaved = std::move(contents);
}

void SharedFile::Close() {
    m_path.clear();
    Clear();
}

std::vector<std::byte> SharedFile::GetContents() const {
    CheckedWriter writer;
    Write(writer);
    return {writer.GetData().begin(), writer.GetData().end()};
}

}  // namespace GAME
