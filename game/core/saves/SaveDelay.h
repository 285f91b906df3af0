#pragma once

namespace GAME {

// While one exists, the player's belongings and quests are changing. GameEngine::AutoSave then waits for the next
// frame, because a save would hold half of a reward.
class SaveDelay {
public:
    SaveDelay() { ++s_count; }
    ~SaveDelay() { --s_count; }
    SaveDelay(const SaveDelay&) = delete;
    SaveDelay& operator=(const SaveDelay&) = delete;

    static bool IsOn() { return s_count > 0; }

private:
    inline static int s_count = 0;
};

}  // namespace GAME
