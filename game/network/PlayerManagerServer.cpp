#include "game/network/PlayerManagerServer.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PartyManager.h"
#include "game/network/ServicesModules.h"

namespace GAME {
namespace {

constexpr int kHeartbeatMs = 1100;
constexpr int kHeartbeatsBetweenUpdates = 4;

int GetHost(unsigned playerId) { return static_cast<int>(playerId >> 28); }

}  // namespace

PlayerManagerServer::PlayerManagerServer() { LoadEquations(); }

void PlayerManagerServer::LoadEquations() {}
bool PlayerManagerServer::ResolveEquationVariable(const char*, float&) const { return false; }

GameEngineNetworkInterface* PlayerManagerServer::GetInterface() const {
    return m_serverServicesModule ? m_serverServicesModule->GetNetworkInterface() : nullptr;
}

void PlayerManagerServer::Clear() {
    m_playerIds.clear();
    m_playerList.clear();
}

void PlayerManagerServer::Update(int elapsedMs) {
    m_heartbeatTimer += elapsedMs;
    if (m_heartbeatTimer <= kHeartbeatMs) return;
    m_heartbeatTimer = 0;
    if (m_heartbeatCount >= kHeartbeatsBetweenUpdates) {
        HandlePlayerUpdateOutbound();
        m_heartbeatCount = 1;
    } else {
        HandlePlayerHeartbeatOutbound();
        ++m_heartbeatCount;
    }
}

void PlayerManagerServer::HandlePlayerHeartbeatOutbound() {}
void PlayerManagerServer::HandlePlayerUpdateOutbound() {}

unsigned PlayerManagerServer::GetPlayerIdFromHostId(int host) const {
    const auto found = std::ranges::find(m_playerIds, host, GetHost);
    return found != m_playerIds.end() ? *found : 0;
}

void PlayerManagerServer::HandleNewPlayer(const PlayerNetBasicInfo&) {}
void PlayerManagerServer::HandleRemovePlayer(unsigned) {}
void PlayerManagerServer::RemovePlayerFromGame(int) {}
void PlayerManagerServer::HandlePlayerHeartbeatInbound(const PlayerNetHeartbeatInfo&) {}
void PlayerManagerServer::AddPlayerToParty(unsigned, int) {}
void PlayerManagerServer::HandleBonus(const Bonus&, const WorldVec3&, unsigned) {}
void PlayerManagerServer::HandleFaction(unsigned, unsigned, const WorldVec3&, FactionType, const FactionKillAdjustment&,
                                        MonsterClassification) {}
void PlayerManagerServer::HandleShrineReward(unsigned, const std::vector<unsigned>&) {}
float PlayerManagerServer::GetExperienceMultiplier(unsigned, unsigned) const { return 0; }
WorldVec3 PlayerManagerServer::GetPlayerLocation(unsigned) const { return {}; }

}  // namespace GAME
