#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "game/foundation/GameEvents.h"
#include "game/player/Achievement.h"

namespace GAME {

// Holds all achievements of the game and forwards events to the locked ones. Owned by the game engine, which loads the
// groups that its record names.
class AchievementManager {
public:
    struct Group {
        std::string button;
        std::vector<Achievement*> achievements;
    };

    AchievementManager();

    // By the `type` of a record; any unknown one gives an `AchievementUnlock`.
    static std::unique_ptr<Achievement> CreateAchievement(const std::string& type);
    void LoadGroups(const std::vector<std::string>& groupRecords);
    void Update(int elapsedMs);  // checks the locked achievements every 3 seconds
    void CheckStatsVersion();    // resets the platform's data if it is from another version
    void Unlock(const std::string& id);
    void Reset();                                                     // locks all achievements again
    const std::vector<Group>& GetGroups() const { return m_groups; }  // in loading order

private:
    using AchievementCreatureDeathHandler = EventHandler<AchievementManager, GameEvent_CreatureDeath>;
    using AchievementTokenHandler = EventHandler<AchievementManager, GameEvent_TokenReceived>;

    void LoadAchievement(const std::string& record, Group&);
    void OnCreatureDeath(const GameEvent_CreatureDeath&);
    void OnTokenEvent(const GameEvent_TokenReceived&);

    std::unordered_map<std::string, std::unique_ptr<Achievement>> m_achievements;  // by id
    // Those that events unlock. An unlocked one stays here, because a reset can lock it again.
    std::vector<AchievementKill*> m_killAchievements;
    std::vector<AchievementToken*> m_tokenAchievements;
    std::vector<Group> m_groups;
    int m_checkMs = 0;  // until the next check
    bool m_isVersionChecked = false;
    AchievementCreatureDeathHandler m_deaths{this, &AchievementManager::OnCreatureDeath};
    AchievementTokenHandler m_tokens{this, &AchievementManager::OnTokenEvent};
};

}  // namespace GAME
