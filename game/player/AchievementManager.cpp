#include "game/player/AchievementManager.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Steamworks.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/quests/FactionManager.h"

namespace GAME {

namespace {

// Iterates by index: a listener to the unlock may cause an event that shortens the list meanwhile.
template <class Kind, class Tell>
void TellPending(std::vector<Kind*>& pending, Tell tell) {
    for (size_t i = 0; i < pending.size();) {
        Kind* achievement = pending[i];
        if (!achievement->IsUnlocked()) tell(*achievement);
        if (!achievement->IsUnlocked()) {
            ++i;
        } else if (const auto place = std::ranges::find(pending, achievement); place != pending.end()) {
            *place = pending.back();
            pending.pop_back();
        }
    }
}

}  // namespace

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
    place->second = std::move(loaded);
    Achievement* achievement = group.achievements.emplace_back(place->second.get());
    achievement->Sync();
    if (achievement->IsUnlocked()) return;
    if (auto* kill = dynamic_cast<AchievementKill*>(achievement)) m_pendingKills.push_back(kill);
    if (auto* token = dynamic_cast<AchievementToken*>(achievement)) m_pendingTokens.push_back(token);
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

void AchievementManager::Update(int elapsedMs) {
    constexpr int kIntervalMs = 3000;
    m_checkMs -= elapsedMs;
    if (m_checkMs > 0) return;
    m_checkMs = kIntervalMs;
    if (!m_isVersionChecked) CheckStatsVersion();
    // The platform is asked each time, because a reset locks again what an earlier run has unlocked.
    for (const Group& group : m_groups) {
        for (Achievement* achievement : group.achievements) {
            if (!achievement->IsUnlocked()) achievement->Update();
        }
    }
}

// Achievements unlocked under another version of the rules are reset.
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

void AchievementManager::OnCreatureDeath(const GameEvent_CreatureDeath& event) {
    if (m_pendingKills.empty()) return;
    if (gGameEngine->GetFactionManager()->GetPlayerBehind(event.killerId) == 0) return;
    TellPending(m_pendingKills, [&event](AchievementKill& kill) { kill.CreatureWasKilled(event.objectName); });
}

void AchievementManager::OnTokenEvent(const GameEvent_TokenReceived& event) {
    if (!ObjectManager::GetObject<Player>(event.playerId)) return;
    TellPending(m_pendingTokens, [&event](AchievementToken& token) { token.TokenWasReceived(event.tokenName); });
}

}  // namespace GAME
