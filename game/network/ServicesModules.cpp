/*
 * Runs the periodic work for the player lists and the markets, once for the authority and once for
 * each machine's own side. The server module updates its player manager first, then announces a
 * changed balance level, which depends on the number of players, and then updates the markets.
 * Both modules keep markets by merchant id, and free the market of a single merchant only in an
 * update, not at the call that gives it up.
 */
#include "game/network/ServicesModules.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/inventory/trade/FactionMarketClient.h"
#include "game/inventory/trade/MarketServer.h"
#include "game/monsters/npc/ServiceNpcs.h"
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
    AnnounceBalanceLevel();
    // Taken out of the list before the markets run, so a merchant reported gone by one of their
    // updates waits for the next round. Erasing it inside the loop below could invalidate the
    // iterator.
    for (const unsigned merchantId : std::exchange(m_goneMerchants, {})) m_markets.erase(merchantId);
    for (const auto& [merchantId, market] : m_markets) market->Update(elapsedMs);
}

void GameEngineServerServicesModule::AnnounceBalanceLevel() {
    const int level = GetBalanceLevel();
    // Sent on a change only. Clear sets the noted level back to 0, so the next game announces its
    // first nonzero level.
    if (level == m_announcedBalanceLevel) return;
    m_announcedBalanceLevel = level;
    if (GameEngineNetworkInterface* interface = GetNetworkInterface()) interface->GameBalanceUpdate(level);
}

void GameEngineServerServicesModule::Clear() {
    m_playerManager->Clear();
    m_markets.clear();
    m_announcedBalanceLevel = 0;
}

int GameEngineServerServicesModule::GetBalanceLevel() const {
    // At most 4 players count for the difficulty: with a limit of 8, 2 players present and
    // difficulty 1, the level is 2 + 4 * 1 = 6.
    const int maxPlayers = std::min(gEngine->GetNetworkConnectionManager()->GetGlobalMaxPlayers(), 4);
    return static_cast<int>(m_playerManager->GetNumberOfPlayers()) +
           maxPlayers * gEngine->GetGameInfo()->GetDifficulty();
}

MarketServer* GameEngineServerServicesModule::CreateMarketServer(unsigned merchantId) {
    std::unique_ptr<MarketServer>& market = m_markets[merchantId];
    if (market) return market.get();
    market = std::make_unique<MarketServer>(this, merchantId);
    // Without the merchant object the market is still created, but gets no file name and loads no
    // refresh times.
    if (const auto* merchant = ObjectManager::GetObject<NpcMerchant>(merchantId)) {
        market->SetMarketFileName(merchant->GetMarketName());
        market->LoadRefreshTimes();
    }
    return market.get();
}

MarketServer* GameEngineServerServicesModule::GetMarketServer(unsigned merchantId) const {
    const auto found = m_markets.find(merchantId);
    return found != m_markets.end() ? found->second.get() : nullptr;
}

void GameEngineServerServicesModule::RefreshMarkets(unsigned merchantId) {
    for (const auto& [id, market] : m_markets) {
        if (merchantId == 0 || id == merchantId) market->ForceRefresh();
    }
}

GameEngineClientServicesModule::GameEngineClientServicesModule()
    : m_playerManager(std::make_unique<PlayerManagerClient>()) {
    m_playerManager->SetClientServicesModule(this);
}

GameEngineClientServicesModule::~GameEngineClientServicesModule() = default;

void GameEngineClientServicesModule::Update(int elapsedMs) {
    m_leftMarkets.clear();
    for (const auto& [merchantId, market] : m_markets) market->Update(elapsedMs);
    m_playerManager->Update(elapsedMs);
}

void GameEngineClientServicesModule::CreateMarketClient(unsigned merchantId) {
    // A market left since the last update moves back with its state. For another id the extracted
    // node is empty, and inserting that does nothing.
    m_markets.insert(m_leftMarkets.extract(merchantId));
    if (m_markets.contains(merchantId)) return;
    const auto* merchant = ObjectManager::GetObject<NpcMerchant>(merchantId);
    if (merchant && merchant->GetMerchantType() == MarketMerchantType::Faction) {
        m_markets[merchantId] = std::make_unique<FactionMarketClient>(this, merchantId);
    } else {
        m_markets[merchantId] = std::make_unique<MarketClient>(this, merchantId);
    }
}

void GameEngineClientServicesModule::DestroyMarketClient(unsigned merchantId) {
    // Moves the client without destroying it, so pointers to it hold until the next update. No id
    // is in both maps, since creation takes it out of this one first.
    m_leftMarkets.insert(m_markets.extract(merchantId));
}

void GameEngineClientServicesModule::DestroyMarketClients() {
    // Leaves m_markets empty, as no id is in both maps. The clients are cleared at once, though
    // freed later.
    m_leftMarkets.merge(m_markets);
    for (const auto& [merchantId, market] : m_leftMarkets) market->Clear();
}

MarketClient* GameEngineClientServicesModule::GetMarketClient(unsigned merchantId) const {
    const auto found = m_markets.find(merchantId);
    return found != m_markets.end() ? found->second.get() : nullptr;
}

std::vector<const MarketClient*> GameEngineClientServicesModule::GetMarketClients() const {
    std::vector<const MarketClient*> markets;
    for (const auto& [merchantId, market] : m_markets) markets.push_back(market.get());
    return markets;
}

}  // namespace GAME
