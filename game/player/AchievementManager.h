#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/events/GameEvents.h"
#include "game/player/Achievement.h"

namespace GAME {

// All achievements of the game, and who tells the locked ones what happens. Owned by the game engine, which loads the
// groups that its record names.
class AchievementManager {
public:
    struct Group {
        std::string button;
        std::vector<const Achievement*> achievements;
    };

    AchievementManager();

    void LoadGroups(const std::vector<std::string>& groupRecords);
    void Update(int elapsedMs);  // looks at what is locked, every 3 seconds
    void Unlock(const std::string& id);
    static void Reset();                                              // locks all on the platform
    const std::vector<Group>& GetGroups() const { return m_groups; }  // in loading order

private:
    const Achievement* LoadAchievement(const std::string& record);  // null with a log line
    void CheckStatsVersion();
    template <class Tell>
    void TellLocked(Tell);
    void OnCreatureDeath(const GameEvent_CreatureDeath&);
    void OnTokenEvent(const GameEvent_TokenReceived&);

    std::unordered_map<std::string, std::unique_ptr<Achievement>> m_achievements;  // by id
    std::vector<Achievement*> m_locked;  // and those that were unlocked since they were last told of something
    std::vector<Group> m_groups;
    int m_checkMs = 0;  // until the next look
    bool m_isVersionChecked = false;
    EventHandler<AchievementManager, GameEvent_CreatureDeath> m_deaths{this, &AchievementManager::OnCreatureDeath};
    EventHandler<AchievementManager, GameEvent_TokenReceived> m_tokens{this, &AchievementManager::OnTokenEvent};
};

}  // namespace GAME
