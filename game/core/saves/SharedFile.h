#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/SaveManager.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;

// Contents with a file of their own, which several characters share. They change with the game and are written when
// others are saved; a file that can't be read is put aside, so that no later save destroys it.
class SharedFile {
public:
    SharedFile() = default;
    SharedFile(const SharedFile&) = delete;
    SharedFile& operator=(const SharedFile&) = delete;
    virtual ~SharedFile() = default;

    void Open(const std::string& path);  // reads it; none there: a fresh one comes with the first change
    void Save();                         // when the contents have changed; before Open nothing
    void Close();                        // forgets the contents, saved or not

    virtual void Write(CheckedWriter&) const = 0;
    virtual bool Read(CheckedReader&) = 0;  // false: damaged, or of a later version; then nothing changes

private:
    virtual void Clear() = 0;
    std::vector<std::byte> GetContents() const;

    std::string m_path;                    // empty: not open
    std::vector<std::byte> m_lastSaved;    // what the file says, as this game would write it, unless that save failed
    std::optional<SaveResult> m_lastSave;  // none since Open
};

}  // namespace GAME
