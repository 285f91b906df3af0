#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

namespace GAME {

// The files of a folder of saves, which belongs to one game at a time and in which files change together. Owned by the
// SaveManager. Both rest on a file there: a running game holds its lock, which ends with the program, however that
// ends, and notes in it what is being replaced, so that the next game can put that back if this one is killed.
class SaveFolder {
public:
    // Takes the folder if it is free, and undoes what a killed game has only partly replaced. An empty path: files are
    // written anywhere, without either protection.
    explicit SaveFolder(const std::string& path);
    ~SaveFolder();
    SaveFolder(const SaveFolder&) = delete;
    SaveFolder& operator=(const SaveFolder&) = delete;

    static bool IsInUse(const std::string& path);  // by any game; changes nothing
    bool IsTaken() const { return m_isTaken; }     // another game had it at the start: nothing may be written

    // A file's new contents are first written beside it, and then take its name; those of several files do so together
    // or not at all. What fails is logged.
    static bool WriteNew(const std::string& file, std::span<const std::byte> data);
    static bool TakeName(const std::string& file);
    bool TakeNames(const std::vector<std::string>& files);
    static void RemoveNew(const std::string& file);

private:
    struct Replaced {
        std::string file;
        bool wasThere;
    };

    static void PutBack(const std::vector<Replaced>&);
    bool Note(const std::vector<Replaced>&) const;
    std::vector<Replaced> ReadNote() const;
    void RemoveNote() const;

    const std::string m_path;
    int m_note = -1;  // -1: the folder is read-only, or there is none
    bool m_isTaken = false;
};

}  // namespace GAME
