/*
 * Loads achievements from database records and unlocks them when their conditions are met. Tokens
 * and kills are reported to their achievements as they happen, while statistics and factions are
 * compared with the main player's current values in Update(). All of them end in Unlock(), which
 * shows the message, informs Steamworks and sends an event. Unlock() doesn't ask whether this has
 * happened before, so each call repeats those steps.
 */
#include "game/player/Achievement.h"

#include <algorithm>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Steamworks.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Mistakes.h"
#include "engine/data/Text.h"
#include "engine/graphics/Cue.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameEvents.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"

namespace GAME {

void Achievement::LoadFromDatabase(const LoadTable& record) {
    m_id = record.GetString("id");
    m_title = record.GetString("title");
    m_description = record.GetString("description");
    m_lockedIcon = record.GetString("lockedIcon");
    m_unlockedIcon = record.GetString("unlockedIcon");
    m_hidden = record.GetBool("hidden");
}

// Either source is enough. The local flag counts from the moment of Unlock(), whatever Steamworks
// reports.
bool Achievement::IsUnlocked() const { return m_unlocked || Steamworks::AchievementIsUnlocked(m_id); }

void Achievement::Unlock() {
    // Set before the event is sent, so that a receiver that asks IsUnlocked() already gets true.
    m_unlocked = true;
    m_hidden = false;
    const LocalizationManager& texts = LocalizationManager::Instance();
    // The title is kept as a text tag and only translated here.
    gEngine->ShowCinematicText(texts.LocalizeWithoutParams("tagAchievementUnlocked"),
                               texts.LocalizeWithoutParams(m_title), CinematicTextType::Achievement, {1, 1, 1, 1});
    Steamworks::AchievementUnlock(m_id);
    GameEvent_AchievementUnlocked event;
    event.achievementId = m_id;
    EventManager::Send(event);
}

// --- Tokens ----------------------------------------------------------------------------------------------------------

void AchievementToken::LoadFromDatabase(const LoadTable& record) {
    Achievement::LoadFromDatabase(record);
    record.GetStringArray("tokenName", m_tokens);
}

void AchievementToken::TokenWasReceived(const std::string& token) {
    // One matching token is enough, and it must match exactly. With an empty list this never
    // unlocks.
    if (std::ranges::find(m_tokens, token) != m_tokens.end()) Unlock();
}

// --- Kills -----------------------------------------------------------------------------------------------------------

void AchievementKill::LoadFromDatabase(const LoadTable& record) {
    Achievement::LoadFromDatabase(record);
    record.GetStringArray("killDbrs", m_creatures);
    // Without a count in the record, the first matching kill unlocks it. The count must be at
    // least 1, because it is compared only after a kill has been added.
    m_killsNeeded = record.GetInt("killCount", 1);
    m_minDifficulty = record.GetInt("killDifficulty");
    m_isHardcoreOnly = record.GetBool("killHardcore");
}

void AchievementKill::CreatureWasKilled(const std::string& creatureRecord) {
    const GameInfo& game = *gEngine->GetGameInfo();
    // Kills that fail the creature, hardcore or difficulty condition return before the counter, so
    // they don't add to it.
    if (!PathInList(creatureRecord, m_creatures) || (m_isHardcoreOnly && !game.GetHardcore()) ||
        !game.GetIsPlayingAtLeastThisDifficulty(m_minDifficulty)) {
        return;
    }
    // With 3 kills needed, the first two return here; the third sets the counter back to 0 and
    // unlocks.
    if (++m_kills != m_killsNeeded) return;
    m_kills = 0;
    Unlock();
}

// --- Statistics ------------------------------------------------------------------------------------------------------

struct AchievementStatistic {
    // Compared with "statName" in the records, so renaming a row breaks the records that use it.
    const char* name;
    // A plain function pointer, which both the functions below and lambdas without captures
    // convert to.
    unsigned (*get)(const Player&);
    bool isHardcoreOnly = false;
};

namespace {

// Makes a function of the table's type from a PlayStats getter that is called without arguments.
// The boss kills use lambdas instead, since their getter is also called with a number.
template <auto Get>
unsigned GetPlayStat(const Player& player) {
    return (player.GetPlayStats().*Get)();
}
unsigned GetLevel(const Player& player) { return player.GetCharLevel(); }

// A new statistic needs only a row here; loading finds it by name.
constexpr AchievementStatistic kStatistics[] = {
    {"ENEMY_MONSTERS_KILLED", GetPlayStat<&PlayStats::GetNumberOfMonsterKills>},
    {"ENEMY_HEROES_KILLED", GetPlayStat<&PlayStats::GetNumberOfHeroKills>},
    {"ENEMY_BOSSES_KILLED", [](const Player& player) { return player.GetPlayStats().GetNumberOfBossKills(); }},
    {"ELITE_OR_ULTIMATE_ENEMY_BOSSES_KILLED",
     [](const Player& player) {
         // Adds two separate counts: 4 and 3 boss kills give 7.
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

}  // namespace

void AchievementStat::LoadFromDatabase(const LoadTable& record) {
    Achievement::LoadFromDatabase(record);
    const std::string name = record.GetString("statName");
    const auto* row = std::ranges::find_if(kStatistics, [&name](const auto& stat) { return name == stat.name; });
    // Points into the constant table, so there is nothing to free. An unknown name leaves null,
    // which is reported once at loading and makes Update() do nothing.
    m_statistic = row == std::end(kStatistics) ? nullptr : row;
    if (!m_statistic) ReportMistake(record.GetName(), "there is no \"statName\" \"" + name + "\"");
    m_threshold = record.GetInt("statCount");
}

void AchievementStat::Update() {
    const Player* player = gGameEngine->GetMainPlayer();
    // There may be no main player yet, and hardcore statistics count only in a hardcore game.
    if (!player || !m_statistic || (m_statistic->isHardcoreOnly && !gEngine->GetGameInfo()->GetHardcore())) return;
    // Widened to a signed type so that a negative threshold compares as negative. As unsigned, -1
    // would become a huge number.
    if (static_cast<long long>(m_statistic->get(*player)) >= m_threshold) Unlock();
}

// --- Factions --------------------------------------------------------------------------------------------------------

void AchievementFaction::LoadFromDatabase(const LoadTable& record) {
    Achievement::LoadFromDatabase(record);
    const std::vector<std::string> names = record.GetStringArray("factionNames");
    for (const std::string& name : names)
        m_factions.push_back(FactionPack::GetFactionFromString(name, record.GetName()));
    // A record that names no factions means all of them except number 0. The test for an empty
    // list is in the loop condition, so the loop is skipped when there are names.
    for (int i = 1; names.empty() && i < kNumFactions; ++i) m_factions.push_back(static_cast<FactionType>(i));
    m_numNeeded = record.GetInt("factionCount");
    m_standing = record.GetInt("factionValue");
}

// An achievement that needs no faction is unlocked at once rather than at the next check.
void AchievementFaction::Sync() {
    // The check for an earlier unlock keeps repeated calls from showing the message again.
    if (m_numNeeded <= 0 && !IsUnlocked()) Unlock();
}

void AchievementFaction::Update() {
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    const auto count = std::ranges::count_if(m_factions, [&](FactionType faction) {
        // The cast drops any fraction, so a standing just short of the needed value doesn't count.
        const int standing = static_cast<int>(player->GetFactionPack().GetValue(faction));
        // A negative value asks for hostility: for -1500, a standing of -2000 counts and -1000
        // doesn't. For 1500, a standing of 1500 or more counts.
        return m_standing < 0 ? standing <= m_standing : standing >= m_standing;
    });
    // Any of the listed factions may make up the number; they needn't be particular ones.
    if (count >= m_numNeeded) Unlock();
}

}  // namespace GAME
