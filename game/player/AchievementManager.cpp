#include "game/player/AchievementManager.h"

#include "engine/core/Engine.h"
#include "engine/core/Steamworks.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"

namespace GAME {

AchievementManager::AchievementManager() {
    m_deaths.Register();
    m_tokens.Register();
}

// --- Loading ---------------------------------------------------------------------------------------------------------

void AchievementManager::LoadGroups(const std::vector<std::string>& groupRecords) {
    for (const std::string& name : groupRecords) {
        const LoadTable* record = ObjectManager::LoadTableFile(name);
        if (!record) continue;
        Group& group = m_groups.emplace_back();
        group.button = record->GetString("button");
        std::vector<std::string> achievements;
        record->GetStringArray("achievements", achievements);
        for (const std::string& achievementRecord : achievements) {
            if (const Achievement* achievement = LoadAchievement(achievementRecord))
                group.achievements.push_back(achievement);
        }
    }
}

const Achievement* AchievementManager::LoadAchievement(const std::string& name) {
    const LoadTable* record = ObjectManager::LoadTableFile(name);
    if (!record) {
        gEngine->Log(kLogInvalid, "Missing achievement record '%s'", name.c_str());
        return nullptr;
    }
    std::unique_ptr<Achievement> achievement = Achievement::Create(*record);
    const auto [place, isNew] = m_achievements.try_emplace(achievement->GetId());
    if (!isNew) {
        gEngine->Log(kLogInvalid, "Duplicate achievement id '%s'", achievement->GetId().c_str());
        return nullptr;
    }
    place->second = std::move(achievement);
    return m_locked.emplace_back(place->second.get());
}

// --- Unlocking -------------------------------------------------------------------------------------------------------

void AchievementManager::Unlock(const std::string& id) {
    const auto found = m_achievements.find(id);
    if (found != m_achievements.end() && !found->second->IsUnlocked()) found->second->Unlock();
}

void AchievementManager::Reset() {
    Steamworks::AchievementReset();
    Steamworks::StatsCommit();
}

// By index: who hears of an unlocked one may let something happen that others wait for.
template <class Tell>
void AchievementManager::TellLocked(Tell tell) {
    for (size_t i = 0; i < m_locked.size();) {
        Achievement* achievement = m_locked[i];
        if (!achievement->IsUnlocked()) tell(*achievement);
        if (achievement->IsUnlocked()) {
            std::erase(m_locked, achievement);
        } else {
            ++i;
        }
    }
}

void AchievementManager::Update(int elapsedMs) {
    constexpr int kIntervalMs = 3000;
    m_checkMs -= elapsedMs;
    if (m_checkMs > 0) return;
    m_checkMs = kIntervalMs;
    if (!m_isVersionChecked) CheckStatsVersion();
    if (const Player* player = gGameEngine->GetMainPlayer())
        TellLocked([player](Achievement& achievement) { achievement.Update(*player); });
}

// What players have unlocked under other rules doesn't count.
void AchievementManager::CheckStatsVersion() {
    constexpr int kVersion = 2;
    if (!Steamworks::StatsAreAvailable()) return;
    m_isVersionChecked = true;
    int version = 0;
    if (Steamworks::StatsGet("VERSION", version) && version == kVersion) return;
    Steamworks::AchievementReset();
    Steamworks::StatsSet("VERSION", kVersion);
    Steamworks::StatsCommit();
}

// A pet kills for its master.
void AchievementManager::OnCreatureDeath(const GameEvent_CreatureDeath& event) {
    if (m_locked.empty()) return;
    const Character* killer = ObjectManager::GetObject<Character>(event.killerId);
    if (DynamicCast<Pet>(killer)) {
        if (const Character* master = ObjectManager::GetObject<Character>(killer->GetLeader())) killer = master;
    }
    if (!DynamicCast<Player>(killer)) return;
    TellLocked([&event](Achievement& achievement) { achievement.CreatureWasKilled(event.objectName); });
}

void AchievementManager::OnTokenEvent(const GameEvent_TokenReceived& event) {
    if (!ObjectManager::GetObject<Player>(event.playerId)) return;
    TellLocked([&event](Achievement& achievement) { achievement.TokenWasReceived(event.tokenName); });
}

}  // namespace GAME
