/*
 * Bounds the settings of the running game and collects its list of players. SetSettings copies
 * everything, then sends the two index values through their own setters, so each range is written
 * down once.
 */
#include "engine/core/GameInfo.h"

#include <algorithm>

namespace GAME {

// Callers use both numbers as an index, and a client gets them from the network.
void GameInfo::SetDifficulty(int difficulty) { m_settings.difficulty = std::clamp(difficulty, 0, 2); }

void GameInfo::SetChallenge(int challenge) { m_settings.challenge = std::clamp(challenge, 0, 15); }

void GameInfo::SetSettings(const GameSettings& settings) {
    m_settings = settings;
    SetDifficulty(settings.difficulty);
    SetChallenge(settings.challenge);
}

void GameInfo::SuggestSeed(unsigned seed) {
    // Holds only while the seed is still the last suggestion. Both start at 0, so suggesting 7
    // makes both 7; after SetSeed(5) they are 5 and 0, and further suggestions change nothing.
    if (m_settings.seed == m_suggestedSeed) m_settings.seed = m_suggestedSeed = seed;
}

void GameInfo::AddPlayer(const std::wstring& name, const std::string& classTag,
                         const std::vector<GameInfoAttachedInventoryItem>& equipment, int level,
                         const std::string& playerTexture, const std::string& factionData,
                         const std::vector<unsigned>& activeQuests, unsigned itemLevel, bool isMale, Language language,
                         const std::string& areaNameTag) {
    m_players.push_back({name, classTag, equipment, level, playerTexture, factionData, activeQuests, itemLevel, isMale,
                         language, areaNameTag});
}

}  // namespace GAME
