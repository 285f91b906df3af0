/*
 * Keeps achievements and statistics in memory, backed by a text file in the user's folder. The
 * first call that needs the book constructs it, which reads the file through gEngine, so the
 * engine must exist by then. StatsSet changes memory only, until StatsCommit or a new achievement
 * writes the whole book. Close drops the book without writing, and a later call reads the file
 * again.
 */
#include "engine/core/Steamworks.h"

#include <charconv>
#include <map>
#include <set>
#include <sstream>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/FileSystem.h"
#include "engine/data/SaveManager.h"

namespace GAME {
namespace {

// A line for each unlocked achievement ("achievement NAME") and each statistic ("statistic VALUE NAME").
class Book {
public:
    Book() {
        std::vector<std::byte> data;
        // When the read fails, the book starts out empty.
        if (!gEngine->GetSaveManager()->DirectRead(GetPath(), data, /*ignored=*/false, /*cloud=*/false)) return;
        std::istringstream text(std::string(reinterpret_cast<const char*>(data.data()), data.size()));
        for (std::string line; std::getline(text, line);) ReadLine(line);
    }

    bool Write() const {
        std::string data;
        for (const std::string& id : achievements) data += "achievement " + id + '\n';
        for (const auto& [name, value] : statistics) data += "statistic " + std::to_string(value) + ' ' + name + '\n';
        return gEngine->GetSaveManager()->DirectWrite(GetPath(), data.data(), data.size(), /*cloud=*/false,
                                                      /*atomicCommit=*/true);
    }

    // A name is stored as the rest of a line, so it can't contain a line break.
    static bool IsName(const std::string& text) { return !text.empty() && text.find('\n') == std::string::npos; }

    std::set<std::string> achievements;
    std::map<std::string, int> statistics;

private:
    static std::string GetPath() { return gEngine->GetFileSystem()->GetUserFolder() + "/achievements.txt"; }

    void ReadLine(const std::string& line) {
        std::istringstream words(line);
        std::string kind, number, name;
        words >> kind;
        // The number stands before the name because the name runs to the end of the line and may
        // contain blanks: "statistic 12 Wolves killed" gives 12 and "Wolves killed".
        if (kind == "statistic") words >> number;
        words.get();  // the blank before the name
        // Fails for a line that ends before any name, which is then skipped.
        if (!std::getline(words, name)) return;
        if (kind == "achievement") achievements.insert(name);
        if (kind != "statistic") return;
        // Older files may group the digits in the way of the host's language: "12.345".
        std::erase_if(number, [](char c) { return c != '-' && (c < '0' || c > '9'); });
        int value = 0;
        // Without digits, or with a value beyond the range of int, from_chars reports an error and
        // the line is skipped. "12.345" arrives here as 12345.
        if (std::from_chars(number.data(), number.data() + number.size(), value).ec == std::errc())
            statistics[name] = value;
    }
};

Book& GetBook() { return *Singleton<Book>::Get(); }

}  // namespace

bool Steamworks::StatsAreAvailable() { return gEngine != nullptr; }

bool Steamworks::StatsGet(std::string name, int& value) {
    const auto& statistics = GetBook().statistics;
    const auto found = statistics.find(name);
    if (found == statistics.end()) return false;
    value = found->second;
    return true;
}

bool Steamworks::StatsSet(std::string name, int value) {
    if (!Book::IsName(name)) return false;
    GetBook().statistics[name] = value;
    return true;
}

bool Steamworks::StatsCommit() { return GetBook().Write(); }

bool Steamworks::AchievementIsUnlocked(std::string id) { return GetBook().achievements.contains(id); }

bool Steamworks::AchievementUnlock(std::string id) {
    if (!Book::IsName(id)) return false;
    // An id that is already in the set counts as success and causes no write.
    return !GetBook().achievements.insert(id).second || GetBook().Write();
}

bool Steamworks::AchievementReset() {
    // Clears memory only: the file keeps its lines until the next write, and statistics stay.
    GetBook().achievements.clear();
    return true;
}

void Steamworks::Close() { Singleton<Book>::Destroy(); }

}  // namespace GAME
