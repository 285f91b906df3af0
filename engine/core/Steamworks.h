#pragma once

#include <string>

namespace GAME {

// The platform's achievements and statistics, kept in a small file of the user folder.
class Steamworks {
public:
    static bool StatsAreAvailable();
    static bool StatsGet(std::string name, int& value);  // false: there is none yet, value untouched
    static bool StatsSet(std::string name, int value);
    static bool StatsCommit();  // writes what was set

    static bool AchievementIsUnlocked(std::string id);
    static bool AchievementUnlock(std::string id);  // written at once
    static bool AchievementReset();                 // locks all of them; written by StatsCommit

    static void Close();  // by the engine when it ends; what wasn't committed is forgotten
};

}  // namespace GAME
