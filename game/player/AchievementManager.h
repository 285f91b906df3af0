#pragma once

#include <string>
#include <vector>

namespace GAME {

// The achievements that the player's platform keeps. Owned by the game engine.
class AchievementManager {
public:
    void LoadGroups(const std::vector<std::string>& /*groupRecords*/) {}
    void Update(int /*elapsedMs*/) {}  // checks what isn't unlocked yet, every 3 seconds
    void Unlock(const std::string& /*id*/) {}
};

}  // namespace GAME
