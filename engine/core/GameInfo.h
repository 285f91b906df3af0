#pragma once

#include <string>
#include <vector>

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

// The running game as the host program set it up. A client gets these values from the server.
class GameInfo {
public:
    // Always 0 normal, 1 elite ("Epic" in keys) or 2 ultimate ("Legendary").
    int GetDifficulty() const { return m_difficulty; }
    void SetDifficulty(int difficulty);
    bool GetIsPlayingAtLeastThisDifficulty(int difficulty) const { return m_difficulty >= difficulty; }
    int GetChallenge() const { return m_challenge; }  // 0 to 15
    void SetChallenge(int challenge);
    unsigned GetGamePlusChallengeDifficulty() const { return m_gamePlusChallengeDifficulty; }
    void SetGamePlusChallengeDifficulty(unsigned difficulty) { m_gamePlusChallengeDifficulty = difficulty; }
    int GetMode() const { return m_mode; }  // 1: survival
    void SetMode(int mode) { m_mode = mode; }
    unsigned GetSeed() const { return m_seed; }  // unique entities and quests must agree on all machines
    void SetSeed(unsigned seed) { m_seed = seed; }
    bool GetHardcore() const { return m_hardcore; }
    void SetHardcore(bool hardcore) { m_hardcore = hardcore; }
    bool GetJoinedGameIsPvP() const { return m_joinedGameIsPvP; }
    void SetJoinedGameIsPvP(bool isPvP) { m_joinedGameIsPvP = isPvP; }
    bool GetInstancedLoot() const { return m_instancedLoot; }
    void SetInstancedLoot(bool instanced) { m_instancedLoot = instanced; }
    bool GetAutoParty() const { return m_autoParty; }
    void SetAutoParty(bool autoParty) { m_autoParty = autoParty; }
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
    int m_difficulty = 0;
    int m_challenge = 0;
    unsigned m_gamePlusChallengeDifficulty = 0;
    int m_mode = 0;
    unsigned m_seed = 0;
    bool m_hardcore = false;
    bool m_joinedGameIsPvP = false;
    bool m_instancedLoot = false;
    bool m_autoParty = false;
    unsigned m_playerLevel = 0;
    std::vector<GameInfoPlayer> m_players;
    int m_numOfPlayers = 0;
};

}  // namespace GAME
