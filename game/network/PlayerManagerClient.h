#pragma once

#include <string>
#include <vector>

#include "engine/core/Lock.h"
#include "game/network/PlayerNetInfo.h"

namespace GAME {

class GameEngineClientServicesModule;
enum class FactionType : int;
enum class MonsterClassification : int;
struct Bonus;
struct FactionKillAdjustment;
struct PlayerInfo;

// This machine's list of the players in the game, and which of them plays here. Every machine has one, the server's
// included: names, parties and the main player are always looked up here. Owned by the client services module.
class PlayerManagerClient {
public:
    virtual ~PlayerManagerClient() = default;

    void SetClientServicesModule(GameEngineClientServicesModule* module) { m_clientServicesModule = module; }
    void Clear();                // when play ends
    void Update(int elapsedMs);  // announces the main player about once a second

    unsigned GetMainPlayer() const { return m_mainPlayerId; }
    void SetMainPlayer(unsigned playerId);
    const std::vector<unsigned>& GetAllPlayersInGame() const { return m_playerIds; }
    const std::vector<PlayerNetBasicInfo>& GetPlayerInfoCache() const { return m_playerInfoCache; }

    // Unknown players give neutral values.
    unsigned GetPlayerIdFromHostId(int host) const;
    bool IsPlayerInList(unsigned playerId) const { return Find(playerId) != nullptr; }
    bool IsPlayerInGame(unsigned playerId) const;
    std::wstring GetPlayerName(unsigned playerId) const;  // "ErrorName" for an unknown player
    std::string GetPlayerClass(unsigned playerId) const;
    std::wstring GetPlayerLevel(unsigned playerId) const;
    WorldVec3 GetPlayerLocation(unsigned playerId) const;
    PlayerNetBasicInfo GetPlayerInfo(unsigned playerId) const;
    unsigned GetPlayerWithName(const std::wstring& name) const;  // case-insensitive; the name may be quoted
    unsigned GetAveragePartyLevel(unsigned playerId, const WorldVec3& position) const;  // of the members nearby
    void GetPlayerInfo(PlayerInfo&) const;                                              // all but the difficulty
    void DumpPlayersToConsole() const;

    void RemovePlayerFromGame(int host);
    void BanPlayer(const char* name);     // every remote player with exactly this name
    void BanPlayer(const wchar_t* name);  // every remote player with exactly this name
    static void BanHostOf(unsigned playerId, const std::wstring& name);
    void AddPlayerToParty(unsigned playerId, int party);
    void HandlePlayerHeartbeatInbound(const std::vector<PlayerNetHeartbeatInfo>&);
    void HandlePlayerUpdate(const std::vector<PlayerNetBasicInfo>&);
    void HandleBonus(const Bonus&);
    void HandleFaction(unsigned playerId, unsigned sourceId, FactionType, const FactionKillAdjustment&,
                       MonsterClassification);

protected:
    void UpdateLocalPlayer();
    void VerifyPlayerEquipment();  // makes every player wear what its summary lists
    void HandlePlayerHeartbeatOutbound();
    void UpdateGameInfo() const;

private:
    const PlayerNetBasicInfo* Find(unsigned playerId) const;

    GameEngineClientServicesModule* m_clientServicesModule = nullptr;
    unsigned m_mainPlayerId = 0;
    std::vector<unsigned> m_playerIds;  // in the order of the summaries; a main player without an object has none
    std::vector<PlayerNetBasicInfo> m_playerInfoCache;
    int m_heartbeatTimer = 0;  // ms
    mutable CriticalSection m_criticalSection;
};

}  // namespace GAME
