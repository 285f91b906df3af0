#include "engine/data/SaveFolder.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/FileSystem.h"

namespace GAME {

namespace {

constexpr uint32_t kNoteBlock = 1;

std::string GetNotePath(const std::string& folder) { return folder + "/saves.lock"; }

// Both endings are equally long, so that each file whose new name fits can also be kept under the old one.
std::string GetNewPath(const std::string& file) { return file + ".new"; }
std::string GetOldPath(const std::string& file) { return file + ".was"; }

bool LogUnsaved(const std::string& file) {
    gEngine->Log(kLogFailure, "Unable to save \"%s\": %s", file.c_str(), std::strerror(errno));
    return false;
}

bool WriteAll(int handle, std::span<const std::byte> data) {
    while (!data.empty()) {
        const ssize_t count = write(handle, data.data(), data.size());
        if (count < 0 && errno != EINTR) return false;
        if (count > 0) data = data.subspan(static_cast<size_t>(count));
    }
    return true;
}

// A hard link needs no disk space. Where there are none, it is a copy.
bool KeepOld(const std::string& file, bool& wasThere) {
    const std::string old = GetOldPath(file);
    unlink(old.c_str());
    const bool isLinked = link(file.c_str(), old.c_str()) == 0;
    wasThere = isLinked || errno != ENOENT;
    std::error_code error;
    if (isLinked || !wasThere || std::filesystem::copy_file(file, old, error)) return true;
    errno = error.value();
    return LogUnsaved(file);
}

// A folder of saves can come from anybody, and its note has files replaced and removed.
bool IsInside(const std::filesystem::path& name) {
    return !name.empty() && name.is_relative() && std::ranges::find(name, "..") == name.end();
}

struct flock MakeLock() {
    struct flock lock {};
    lock.l_type = F_WRLCK;
    return lock;
}

}  // namespace

// --- One game at a time ----------------------------------------------------------------------------------------------

// Where a folder can't be locked, its player would rather play unprotected than not be saved.
SaveFolder::SaveFolder(const std::string& path) : m_path(path) {
    if (path.empty()) return;
    const std::string notePath = GetNotePath(path);
    CreateDirectoryTree(notePath);
    m_note = open(notePath.c_str(), O_RDWR | O_CREAT | O_APPEND | O_CLOEXEC, 0666);
    const struct flock lock = MakeLock();
    m_isTaken = m_note >= 0 && fcntl(m_note, F_OFD_SETLK, &lock) != 0 && (errno == EAGAIN || errno == EACCES);
    if (m_isTaken) {
        gEngine->Log(kLogFailure, "Another game uses the folder for saves \"%s\". This one saves nothing.",
                     path.c_str());
        return;
    }
    const std::vector<Replaced> interrupted = ReadNote();
    PutBack(interrupted);
    for (const Replaced& replaced : interrupted) RemoveNew(replaced.file);
    RemoveNote();
}

SaveFolder::~SaveFolder() {
    if (m_note >= 0) close(m_note);
}

bool SaveFolder::IsInUse(const std::string& path) {
    const int note = open(GetNotePath(path).c_str(), O_RDWR | O_CLOEXEC);
    struct flock lock = MakeLock();
    const bool isInUse = note >= 0 && fcntl(note, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
    if (note >= 0) close(note);
    return isInUse;
}

// --- Files change together -------------------------------------------------------------------------------------------

// The bytes reach the disk before the file is renamed, so not even a power cut leaves half a file.
bool SaveFolder::WriteNew(const std::string& file, std::span<const std::byte> data) {
    CreateDirectoryTree(file);
    const int handle = open(GetNewPath(file).c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (handle < 0) return LogUnsaved(file);
    const bool isOnDisk = WriteAll(handle, data) && fsync(handle) == 0;
    const int error = errno;
    const bool isClosed = close(handle) == 0;
    if (!isOnDisk) errno = error;
    return (isOnDisk && isClosed) || LogUnsaved(file);
}

bool SaveFolder::TakeName(const std::string& file) {
    return std::rename(GetNewPath(file).c_str(), file.c_str()) == 0 || LogUnsaved(file);
}

void SaveFolder::RemoveNew(const std::string& file) { unlink(GetNewPath(file).c_str()); }

// The old files are kept until all are replaced. The batch counts from the moment in which its note is gone.
bool SaveFolder::TakeNames(const std::vector<std::string>& files) {
    if (files.size() < 2) return files.empty() || TakeName(files.front());
    std::vector<Replaced> replaced;
    const auto keepOld = [&replaced](const std::string& file) {
        bool wasThere = false;
        if (!KeepOld(file, wasThere)) return false;
        replaced.push_back({file, wasThere});
        return true;
    };
    const bool areNamed = std::ranges::all_of(files, keepOld) && Note(replaced) && std::ranges::all_of(files, TakeName);
    if (!areNamed) PutBack(replaced);
    RemoveNote();
    for (const std::string& file : files) unlink(GetOldPath(file).c_str());
    return areNamed;
}

// Can be interrupted and done again.
void SaveFolder::PutBack(const std::vector<Replaced>& files) {
    for (const auto& [file, wasThere] : files)
        wasThere ? std::rename(GetOldPath(file).c_str(), file.c_str()) : unlink(file.c_str());
    for (const Replaced& replaced : files) unlink(GetOldPath(replaced.file).c_str());  // of those not yet replaced
}

// Isn't flushed, for which a frame would wait: what a killed program has written stays. A power cut hardly ever falls
// between renames of the same moment. With a file from elsewhere the batch isn't noted, or only its rest would be put
// back.
bool SaveFolder::Note(const std::vector<Replaced>& files) const {
    if (m_note < 0) return true;
    CheckedWriter writer;
    writer.BeginBlock(kNoteBlock);
    for (const auto& [file, wasThere] : files) {
        const std::filesystem::path name = std::filesystem::path(file).lexically_relative(m_path);
        if (!IsInside(name)) return true;
        writer.WriteString(name);
        writer.WriteBool(wasThere);
    }
    writer.EndBlock();
    return WriteAll(m_note, writer.GetData()) || LogUnsaved(GetNotePath(m_path));
}

// A note that is itself half written names nothing: no file had been replaced by then.
std::vector<SaveFolder::Replaced> SaveFolder::ReadNote() const {
    std::vector<Replaced> files;
    CheckedReader reader;
    if (!reader.Open(GetNotePath(m_path)) || !reader.BeginBlock(kNoteBlock)) return {};
    while (reader.GetBytesLeft() > 0 && !reader.HasFailed()) {
        const std::string name = reader.ReadString();
        const bool wasThere = reader.ReadBool();
        if (IsInside(name)) files.push_back({m_path + '/' + name, wasThere});
    }
    return reader.EndBlock(/*verify=*/true) ? files : std::vector<Replaced>();
}

void SaveFolder::RemoveNote() const {
    if (m_note >= 0 && ftruncate(m_note, 0) != 0) LogUnsaved(GetNotePath(m_path));
}

}  // namespace GAME
