/*
 * Builds achievements from database records and unlocks them by three routes: by id, by polling
 * and by events. LoadGroups fills the id map, which owns the objects, while the groups and the two
 * event lists hold plain pointers to them. Update polls the locked ones, and the two handlers pass
 * kills and tokens to the lists. The pointers stay valid because nothing here removes an
 * achievement from the map; a reset only locks it.
 */
#include "game/player/AchievementManager.h"

#include "engine/core/Engine.h"
#include "engine/core/Steamworks.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/player/Player.h"

namespace GAME {

// Both handlers are bound to this object's address, so it must not be moved or copied while they
// are registered.
AchievementManager::AchievementManager() {
    m_deaths.Register();
    m_tokens.Register();
}

// --- Loading ---------------------------------------------------------------------------------------------------------

std::unique_ptr<Achievement> AchievementManager::CreateAchievement(const std::string& type) {
    if (type == "Token") return std::make_unique<AchievementToken>();
    if (type == "Kill") return std::make_unique<AchievementKill>();
    if (type == "Stat") return std::make_unique<AchievementStat>();
    if (type == "Faction") return std::make_unique<AchievementFaction>();
    return std::make_unique<AchievementUnlock>();
}

void AchievementManager::LoadGroups(const std::vector<std::string>& groupRecords) {
    for (const std::string& name : groupRecords) {
        const LoadTable* record = ObjectManager::LoadTableFile(name);
        if (!record) continue;
        Group& group = m_groups.emplace_back();
        group.button = record->GetString("button");
        for (const std::string& achievement : record->GetStringArray("achievements"))
            LoadAchievement(achievement, group);
    }
}

// The id must be free before the achievement joins a group or list. With a duplicate, the first
// one stays and the new object is destroyed on return.
void AchievementManager::LoadAchievement(const std::string& name, Group& group) {
    const LoadTable* record = ObjectManager::LoadTableFile(name);
    if (!record) {
        gEngine->Log(kLogInvalid, "Missing achievement record '%s'", name.c_str());
        return;
    }
    std::unique_ptr<Achievement> loaded = CreateAchievement(record->GetString("type"));
    loaded->LoadFromDatabase(*record);
    const auto [place, isNew] = m_achievements.try_emplace(loaded->GetId());
    if (!isNew) {
        gEngine->Log(kLogInvalid, "Duplicate achievement id '%s'", loaded->GetId().c_str());
        return;
    }
    // The move leaves `loaded` null, so the pointer below is taken from the map.
    place->second = std::move(loaded);
    Achievement* achievement = group.achievements.emplace_back(place->second.get());
    achievement->Sync();
    if (auto* kill = dynamic_cast<AchievementKill*>(achievement)) m_killAchievements.push_back(kill);
    if (auto* token = dynamic_cast<AchievementToken*>(achievement)) m_tokenAchievements.push_back(token);
}

// --- Unlocking -------------------------------------------------------------------------------------------------------

void AchievementManager::Unlock(const std::string& id) {
    const auto found = m_achievements.find(id);
    if (found != m_achievements.end() && !found->second->IsUnlocked()) found->second->Unlock();
}

// IsUnlocked looks at the platform and at the local flag, so both have to be cleared.
void AchievementManager::Reset() {
    Steamworks::AchievementReset();
    for (const auto& [id, achievement] : m_achievements) achievement->Lock();
    Steamworks::StatsCommit();
}

void AchievementManager::Update(int elapsedMs) {
    constexpr int kIntervalMs = 3000;
    // The countdown starts at 0, so the first call checks at once. The overshoot is not carried
    // over: at 16 ms a call, the next check comes on the 188th call, after 3008 ms.
    m_checkMs -= elapsedMs;
    if (m_checkMs > 0) return;
    m_checkMs = kIntervalMs;
    if (!m_isVersionChecked) CheckStatsVersion();
    for (const Group& group : m_groups) {
        for (Achievement* achievement : group.achievements) {
            if (!achievement->IsUnlocked()) achievement->Update();
        }
    }
}

// Achievements unlocked under another version of the rules are reset.
void AchievementManager::CheckStatsVersion() {
    constexpr int kVersion = 2;
    // The flag stays unset until the platform's data is available, so Update tries again at its
    // next check.
    if (!Steamworks::StatsAreAvailable()) return;
    m_isVersionChecked = true;
    int version = 0;
    // A version that can't be read counts as a mismatch, so data without one is also reset and
    // then marked with 2.
    if (Steamworks::StatsGet("VERSION", version) && version == kVersion) return;
    Steamworks::AchievementReset();
    Steamworks::StatsSet("VERSION", kVersion);
    Steamworks::StatsCommit();
}

void AchievementManager::OnCreatureDeath(const GameEvent_CreatureDeath& event) {
    if (m_killAchievements.empty()) return;
    // 0 means that no player stands behind the killer, so the kill doesn't count.
    if (gGameEngine->GetFactionManager()->GetPlayerBehind(event.killerId) == 0) return;
    for (AchievementKill* achievement : m_killAchievements) {
        if (!achievement->IsUnlocked()) achievement->CreatureWasKilled(event.objectName);
    }
}

void AchievementManager::OnTokenEvent(const GameEvent_TokenReceived& event) {
    if (!ObjectManager::GetObject<Player>(event.playerId)) return;
    for (AchievementToken* achievement : m_tokenAchievements) {
        if (!achievement->IsUnlocked()) achievement->TokenWasReceived(event.tokenName);
    }
}

}  // namespace GAME
