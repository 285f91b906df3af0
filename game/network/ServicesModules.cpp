#include "game/network/ServicesModules.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/network/ConnectionManager.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"

namespace GAME {

GameEngineServerServicesModule::GameEngineServerServicesModule()
    : m_playerManager(std::make_unique<PlayerManagerServer>()) {
    m_playerManager->SetServerServicesModule(this);
}

GameEngineServerServicesModule::~GameEngineServerServicesModule() = default;

void GameEngineServerServicesModule::Update(int elapsedMs) {
    m_playerManager->Update(elapsedMs);
    const int level = GetBalanceLevel();
    if (level == m_announcedBalanceLevel) return;
    m_announcedBalanceLevel = level;
    if (GameEngineNetworkInterface* interface = GetNetworkInterface()) interface->GameBalanceUpdate(level);
}

void GameEngineServerServicesModule::Clear() {
    m_playerManager->Clear();
    m_announcedBalanceLevel = 0;
}

int GameEngineServerServicesModule::GetBalanceLevel() const {
    const int maxPlayers = std::min(gEngine->GetNetworkConnectionManager()->GetGlobalMaxPlayers(), 4);
    return static_cast<int>(m_playerManager->GetNumberOfPlayers()) +
           maxPlayers * gEngine->GetGameInfo()->GetDifficulty();
}

GameEngineClientServicesModule::GameEngineClientServicesModule()
    : m_playerManager(std::make_unique<PlayerManagerClient>()) {
    m_playerManager->SetClientServicesModule(this);
}

GameEngineClientServicesModule::~GameEngineClientServicesModule() = default;

void GameEngineClientServicesModule::Update(int elapsedMs) { m_playerManager->Update(elapsedMs); }

}  // namespace GAME
