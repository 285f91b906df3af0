#pragma once

#include <vector>

#include "game/foundation/EquationAlgebra.h"
#include "game/network/PlayerNetInfo.h"

namespace GAME {

class GameEngineNetworkInterface;
class GameEngineServerServicesModule;
class Monster;
enum class FactionType : int;
enum class MonsterClassification : int;
struct Bonus;
struct FactionKillAdjustment;

enum class ExperienceNotificationType : unsigned { Boss = 0, Hero = 1 };

// The authority's list of the players in the game. It tells everybody who plays, and shares out what a kill or a shrine
// gives. Owned by the server services module, so there is none on a client.
class PlayerManagerServer final : public EquationAlgebraResolver {
public:
    PlayerManagerServer();
    PlayerManagerServer(const PlayerManagerServer&) = delete;
    PlayerManagerServer& operator=(const PlayerManagerServer&) = delete;

    void SetServerServicesModule(GameEngineServerServicesModule* module) { m_serverServicesModule = module; }
    void LoadEquations();
    bool ResolveEquationVariable(const char* name, float& value) const override;
    void Clear();
    void Update(int elapsedMs);

    unsigned GetNumberOfPlayers() const { return static_cast<unsigned>(m_playerIds.size()); }
    const std::vector<PlayerNetBasicInfo>& GetPlayerList() const { return m_playerList; }
    unsigned GetPlayerIdFromHostId(int host) const;  // 0: none

    void HandleNewPlayer(const PlayerNetBasicInfo&);
    void HandleRemovePlayer(unsigned playerId);
    void RemovePlayerFromGame(int host);
    void HandlePlayerHeartbeatInbound(const PlayerNetHeartbeatInfo&);
    void AddPlayerToParty(unsigned playerId, int party);

    // The reward of a kill or another event, for the players near it.
    void HandleBonus(const Bonus&, const WorldVec3& position, unsigned killerId);
    void HandleFaction(unsigned killerId, unsigned sourceId, const WorldVec3& position, FactionType,
                       const FactionKillAdjustment&, MonsterClassification);
    void HandleShrineReward(unsigned shrineId, const std::vector<unsigned>& players);
    float GetExperienceMultiplier(unsigned playerId, unsigned sourceId) const;  // the share of the damage

protected:
    WorldVec3 GetPlayerLocation(unsigned playerId) const;
    void HandlePlayerHeartbeatOutbound();
    void HandlePlayerUpdateOutbound();
    void SendExperienceNotification(unsigned playerId, ExperienceNotificationType, int amount);
    void SendShrineReward(unsigned playerId, unsigned shrineId, const Bonus&);

private:
    GameEngineNetworkInterface* GetInterface() const;
    void TellOthers(unsigned leavingId, const char* tag);
    void Erase(unsigned playerId);

    bool IsAlone() const;  // a game of one: no sharing
    bool IsNear(unsigned playerId, const WorldVec3& position) const;
    bool IsEarned(unsigned playerId, unsigned sourceId, bool useOriginal) const;
    std::vector<unsigned> FindRewarded(unsigned killerId, unsigned sourceId, const WorldVec3& position,
                                       bool useOriginal) const;
    void AnnounceKill(const Monster&, unsigned playerId, int experience);
    void ShareBonus(Bonus& share, int experience, const WorldVec3& position, bool isKiller);
    int Share(const EquationAlgebra& equation, int amount) const;  // the amount without a formula

    GameEngineServerServicesModule* m_serverServicesModule = nullptr;
    std::vector<unsigned> m_playerIds;  // parallel to the next list
    std::vector<PlayerNetBasicInfo> m_playerList;
    int m_heartbeatTimer = 0;  // ms
    int m_heartbeatCount = 0;  // since the last full update

    // The share of the player who caused a reward, and of the other players nearby.
    EquationAlgebra m_activeExperienceEquation, m_passiveExperienceEquation;
    EquationAlgebra m_activeGoldEquation, m_passiveGoldEquation;
    float m_amountOfGold = 0;
    float m_amountOfExperience = 0;
    float m_evaluatingPartyMemberCount = 0;
};

}  // namespace GAME
