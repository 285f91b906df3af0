#pragma once

#include <string>
#include <vector>

#include "engine/core/GameSettings.h"
#include "engine/data/Text.h"

namespace GAME {

// An item that a player wears, as the list of players shows it.
struct GameInfoAttachedInventoryItem {
    unsigned itemId = 0;
    std::string recordName;
    int equipLocation = -1;
    virtual ~GameInfoAttachedInventoryItem() = default;
};

struct GameInfoPlayer {
    std::wstring name;
    std::string classTag;
    std::vector<GameInfoAttachedInventoryItem> equipment;
    int level = 0;
    std::string playerTexture;
    std::string factionData;
    std::vector<unsigned> activeQuests;
    unsigned itemLevel = 0;
    bool isMale = false;
    Language language = Language::English;
    std::string areaNameTag;
};

// The running game as the host program set it up. While this machine is a client, the settings are the server's.
class GameInfo {
public:
    const GameSettings& GetSettings() const { return m_settings; }
    void SetSettings(const GameSettings&);
    int GetDifficulty() const { return m_settings.difficulty; }
    void SetDifficulty(int difficulty);
    bool GetIsPlayingAtLeastThisDifficulty(int difficulty) const { return m_settings.difficulty >= difficulty; }
    int GetChallenge() const { return m_settings.challenge; }
    void SetChallenge(int challenge);
    unsigned GetGamePlusChallengeDifficulty() const { return m_settings.gamePlusChallengeDifficulty; }
    void SetGamePlusChallengeDifficulty(unsigned difficulty) { m_settings.gamePlusChallengeDifficulty = difficulty; }
    int GetMode() const { return m_settings.mode; }
    void SetMode(int mode) { m_settings.mode = mode; }
    unsigned GetSeed() const { return m_settings.seed; }
    void SetSeed(unsigned seed) {  // for this game and all that follow
        m_settings.seed = seed;
        m_suggestedSeed = 0;
    }
    void SuggestSeed(unsigned seed);  // for the next game, unless the host or the server has set one
    bool GetHardcore() const { return m_settings.hardcore; }
    void SetHardcore(bool hardcore) { m_settings.hardcore = hardcore; }
    bool GetJoinedGameIsPvP() const { return m_settings.isPvP; }
    void SetJoinedGameIsPvP(bool isPvP) { m_settings.isPvP = isPvP; }
    bool GetInstancedLoot() const { return m_settings.instancedLoot; }
    void SetInstancedLoot(bool instanced) { m_settings.instancedLoot = instanced; }
    bool GetAutoParty() const { return m_settings.autoParty; }
    void SetAutoParty(bool autoParty) { m_settings.autoParty = autoParty; }

    unsigned GetPlayerLevel() const { return m_playerLevel; }  // the main player's level, kept current by that player
    void SetPlayerLevel(unsigned level) { m_playerLevel = level; }

    // The list of players for the host program, replaced after every full update.
    void ClearPlayerList() { m_players.clear(); }
    void AddPlayer(const std::wstring& name, const std::string& classTag,
                   const std::vector<GameInfoAttachedInventoryItem>& equipment, int level,
                   const std::string& playerTexture, const std::string& factionData,
                   const std::vector<unsigned>& activeQuests, unsigned itemLevel, bool isMale, Language language,
                   const std::string& areaNameTag);
    const std::vector<GameInfoPlayer>& GetPlayers() const { return m_players; }
    void SetNumOfPlayers(int count) { m_numOfPlayers = count; }
    int GetNumOfPlayers() const { return m_numOfPlayers; }

private:
    GameSettings m_settings;
    unsigned m_suggestedSeed = 0;  // the last that was taken; 0: the host has set its own
    unsigned m_playerLevel = 0;
    std::vector<GameInfoPlayer> m_players;
    int m_numOfPlayers = 0;
};

}  // namespace GAME
