#include "game/player/Achievement.h"

#include <algorithm>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Steamworks.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Text.h"
#include "engine/events/GameEvents.h"
#include "engine/graphics/Cue.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/quests/FactionPack.h"

namespace GAME {

namespace {

class AchievementToken final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable& record) override {
        Achievement::LoadFromDatabase(record);
        record.GetStringArray("tokenName", m_tokens);
    }
    void TokenWasReceived(const std::string& token) override {
        if (std::ranges::find(m_tokens, token) != m_tokens.end()) Unlock();
    }

private:
    std::vector<std::string> m_tokens;
};

// Counts since the game was started.
class AchievementKill final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable& record) override {
        Achievement::LoadFromDatabase(record);
        record.GetStringArray("killDbrs", m_creatures);
        m_killsLeft = record.GetInt("killCount", 1);
        m_minDifficulty = record.GetInt("killDifficulty");
        m_isHardcoreOnly = record.GetBool("killHardcore");
    }
    void CreatureWasKilled(const std::string& creatureRecord) override {
        const GameInfo& game = *gEngine->GetGameInfo();
        if (!PathInList(creatureRecord, m_creatures) || (m_isHardcoreOnly && !game.GetHardcore()) ||
            !game.GetIsPlayingAtLeastThisDifficulty(m_minDifficulty)) {
            return;
        }
        if (--m_killsLeft == 0) Unlock();
    }

private:
    std::vector<std::string> m_creatures;
    int m_killsLeft = 1;
    int m_minDifficulty = 0;
    bool m_isHardcoreOnly = false;
};

struct StatisticRow {
    const char* name;
    unsigned (*get)(const Player&);
    bool isHardcoreOnly = false;
};

template <auto Get>
unsigned GetPlayStat(const Player& player) {
    return (player.GetPlayStats().*Get)();
}
unsigned GetLevel(const Player& player) { return player.GetCharLevel(); }

constexpr StatisticRow kStatistics[] = {
    {"ENEMY_MONSTERS_KILLED", GetPlayStat<&PlayStats::GetNumberOfMonsterKills>},
    {"ENEMY_HEROES_KILLED", GetPlayStat<&PlayStats::GetNumberOfHeroKills>},
    {"ENEMY_BOSSES_KILLED", [](const Player& player) { return player.GetPlayStats().GetNumberOfBossKills(); }},
    {"ELITE_OR_ULTIMATE_ENEMY_BOSSES_KILLED",
     [](const Player& player) {
         return player.GetPlayStats().GetNumberOfBossKills(1) + player.GetPlayStats().GetNumberOfBossKills(2);
     }},
    {"NUM_ITEMS_CRAFTED", GetPlayStat<&PlayStats::GetNumberOfItemsCrafted>},
    {"PLAYER_LEVEL", GetLevel},
    {"PLAYER_LEVEL_HARDCORE", GetLevel, true},
    {"NUM_RELICS_CRAFTED", GetPlayStat<&PlayStats::GetNumberOfRelicsCrafted>},
    {"NUM_RELICS2_CRAFTED", GetPlayStat<&PlayStats::GetNumberOfTranscendentRelicsCrafted>},
    {"NUM_RELICS3_CRAFTED", GetPlayStat<&PlayStats::GetNumberOfMythicalRelicsCrafted>},
    {"NUM_NOTES_COLLECTED", GetPlayStat<&PlayStats::GetNumberOfLoreNotesCollected>},
    {"NUM_ONESHOTCHESTS_OPENED", GetPlayStat<&PlayStats::GetNumberOfOneShotChestsOpened>},
    {"NUM_SHRINES_RESTORED", GetPlayStat<&PlayStats::GetNumberOfShrinesRestored>},
};

// Without a known statistic it stays locked.
class AchievementStat final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable& record) override {
        Achievement::LoadFromDatabase(record);
        const std::string name = record.GetString("statName");
        const auto* row = std::ranges::find_if(kStatistics, [&name](const auto& stat) { return name == stat.name; });
        m_statistic = row == std::end(kStatistics) ? nullptr : row;
        m_threshold = record.GetInt("statCount");
    }
    void Update(const Player& mainPlayer) override {
        if (!m_statistic || (m_statistic->isHardcoreOnly && !gEngine->GetGameInfo()->GetHardcore())) return;
        if (static_cast<long long>(m_statistic->get(mainPlayer)) >= m_threshold) Unlock();
    }

private:
    const StatisticRow* m_statistic = nullptr;
    int m_threshold = 0;
};

// Enough factions that like the player, or hate it, that much.
class AchievementFaction final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable& record) override {
        Achievement::LoadFromDatabase(record);
        std::vector<std::string> names;
        record.GetStringArray("factionNames", names);
        for (const std::string& name : names) m_factions.push_back(FactionPack::GetFactionFromString(name));
        for (int i = 1; names.empty() && i < kNumFactions; ++i) m_factions.push_back(static_cast<FactionType>(i));
        m_numNeeded = record.GetInt("factionCount");
        m_standing = record.GetInt("factionValue");
    }
    void Update(const Player& mainPlayer) override {
        const auto count = std::ranges::count_if(m_factions, [&](FactionType faction) {
            const int standing = static_cast<int>(mainPlayer.GetFactionPack().GetValue(faction));
            return m_standing < 0 ? standing <= m_standing : standing >= m_standing;
        });
        if (count >= m_numNeeded) Unlock();
    }

private:
    std::vector<FactionType> m_factions;
    int m_numNeeded = 0;
    int m_standing = 0;
};

}  // namespace

std::unique_ptr<Achievement> Achievement::Create(const LoadTable& record) {
    const std::string kind = record.GetString("type");
    std::unique_ptr<Achievement> achievement;
    if (kind == "Token") achievement = std::make_unique<AchievementToken>();
    if (kind == "Kill") achievement = std::make_unique<AchievementKill>();
    if (kind == "Stat") achievement = std::make_unique<AchievementStat>();
    if (kind == "Faction") achievement = std::make_unique<AchievementFaction>();
    if (!achievement) achievement = std::make_unique<Achievement>();
    achievement->LoadFromDatabase(record);
    return achievement;
}

void Achievement::LoadFromDatabase(const LoadTable& record) {
    m_id = record.GetString("id");
    m_title = record.GetString("title");
    m_description = record.GetString("description");
    m_lockedIcon = record.GetString("lockedIcon");
    m_unlockedIcon = record.GetString("unlockedIcon");
    m_hidden = record.GetBool("hidden");
}

bool Achievement::IsUnlocked() const { return m_unlocked || Steamworks::AchievementIsUnlocked(m_id); }

void Achievement::Unlock() {
    m_unlocked = true;
    m_hidden = false;
    const LocalizationManager& texts = LocalizationManager::Instance();
    gEngine->ShowCinematicText(texts.LocalizeWithoutParams("tagAchievementUnlocked"),
                               texts.LocalizeWithoutParams(m_title), CinematicTextType::Achievement, {1, 1, 1, 1});
    Steamworks::AchievementUnlock(m_id);
    GameEvent_AchievementUnlocked event;
    event.achievementId = m_id;
    EventManager::Send(event);
}

}  // namespace GAME
