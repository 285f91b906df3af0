#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/SaveManager.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;

// Base of data that several characters share and that has a file of its own, written when the characters are saved. A
// file that can't be read is put aside, so that no later save destroys it.
class SharedFile {
public:
    SharedFile() = default;
    SharedFile(const SharedFile&) = delete;
    SharedFile& operator=(const SharedFile&) = delete;
    virtual ~SharedFile() = default;

    void Open(const std::string& path);  // reads the file; a missing one is created at the first change
    void Save();                         // writes only if the file is open and the contents have changed
    void Close();                        // forgets the contents, saved or not

    virtual void Write(CheckedWriter&) const = 0;
    virtual bool Read(CheckedReader&) = 0;  // false: damaged, or of a later version; then nothing changes

private:
    virtual void Clear() = 0;
    std::vector<std::byte> GetContents() const;

    std::string m_path;                    // empty: not open
    std::vector<std::byte> m_lastSaved;    // the contents as last read or written, to detect changes
    std::optional<SaveResult> m_lastSave;  // empty: no save since Open
};

}  // namespace GAME
