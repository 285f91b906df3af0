#pragma once

#include <string>

namespace GAME {

// The platform's achievements and statistics, kept in a small file of the user folder.
class Steamworks {
public:
    static bool StatsAreAvailable();
    // False, with `value` untouched, if the statistic doesn't exist.
    static bool StatsGet(std::string name, int& value);
    static bool StatsSet(std::string name, int value);
    static bool StatsCommit();  // writes what was set

    static bool AchievementIsUnlocked(std::string id);
    static bool AchievementUnlock(std::string id);  // written at once
    static bool AchievementReset();                 // locks all of them; written by StatsCommit

    static void Close();  // called by the engine at shutdown; uncommitted changes are lost
};

}  // namespace GAME
