/*
 * Decides when a merchant's stock changes and who has bought which slot of it. Update drives the
 * renewal: a forced refresh or a countdown that has run out leads to Refresh, which picks a new
 * seed, forgets the buyers and sends the result out. Purchases and sales back are checked against
 * the current level and seed, then change m_buyers. The file name has to be set before
 * LoadRefreshTimes, or the refresh bounds stay as they are.
 */
#include "game/inventory/trade/MarketServer.h"

#include <utility>
#include <vector>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/ServicesModules.h"

namespace GAME {

// --- Renewing the stock ----------------------------------------------------------------------------------------------

void MarketServer::LoadRefreshTimes() {
    if (!m_marketFileName.empty()) {
        // A value of 0.5 in the record gives 30000 ms.
        constexpr auto minutesToMs = [](float minutes) { return BoundMs(minutes * 1000 * 60); };
        const LoadTable& record = ObjectManager::GetLoadTable(m_marketFileName);
        m_minRefreshMs = minutesToMs(record.GetFloat("marketRefreshTimeMin"));
        m_maxRefreshMs = minutesToMs(record.GetFloat("marketRefreshTimeMax"));
    }
    RestartCountdown();
}

void MarketServer::RestartCountdown() {
    m_refreshCountdownMs = gGameEngine->GetRandomGen().IGenerate(m_minRefreshMs, m_maxRefreshMs);
}

// Unless forced, the stock isn't refreshed while a player is talking to the merchant or trading.
void MarketServer::Update(int elapsedMs) {
    // This comes before the early returns, so that update requests are answered in each frame even
    // while customers hold up the refresh.
    m_hasAnswered = false;
    const bool isForced = std::exchange(m_forceRefresh, false);
    auto* merchant = ObjectManager::GetObject<NpcMerchant>(m_merchantId);
    if (!merchant) return;
    if (merchant->IsChatting() || merchant->HasCustomers()) {
        // The countdown starts anew in every update with customers, so a full waiting time follows
        // once the last one has left.
        RestartCountdown();
        if (!isForced) return;
    }
    m_refreshCountdownMs -= elapsedMs;
    if (isForced || m_refreshCountdownMs <= 0) Refresh(merchant->GetCharLevel());
}

// The seed must differ from the last one, or the clients would keep their stock.
void MarketServer::Refresh(unsigned merchantLevel) {
    RestartCountdown();
    m_merchantLevel = merchantLevel;
    // The slot numbers belong to the old stock. Kept entries would mark slots of the new one as
    // sold.
    m_buyers.clear();
    const unsigned lastSeed = m_stockSeed;
    while (m_stockSeed == lastSeed) m_stockSeed = gGameEngine->GetRandomGen().GenerateSeed();
    SendMarketUpdate();
}

void MarketServer::SendMarketUpdate() const {
    std::vector<unsigned> soldSlots;
    // Only the slots are sent, in ascending order; the buyers' ids stay here.
    for (const auto& [slot, buyerId] : m_buyers) soldSlots.push_back(slot);
    m_owner->GetNetworkInterface()->S2C_MarketUpdate(m_merchantId, m_marketFileName, m_merchantLevel, m_stockSeed,
                                                     soldSlots);
}

// --- Requests --------------------------------------------------------------------------------------------------------

// If a refresh is pending, its update answers the request.
void MarketServer::HandleUpdateRequest() {
    // While a refresh is pending, the short circuit leaves m_hasAnswered untouched.
    if (!m_forceRefresh && !std::exchange(m_hasAnswered, true)) SendMarketUpdate();
}

// The number of items is unknown here, so the slot is checked against the general limit: 599
// passes, 600 doesn't. This also keeps m_buyers to 600 entries at most.
bool MarketServer::IsSlotOfStock(unsigned merchantLevel, unsigned stockSeed, unsigned slot) const {
    return merchantLevel == m_merchantLevel && stockSeed == m_stockSeed && std::cmp_less(slot, kMarketSlotLimit.most);
}

void MarketServer::HandlePurchaseRequest(unsigned merchantLevel, unsigned stockSeed, unsigned slot, unsigned playerId) {
    GameEngineNetworkInterface& network = *m_owner->GetNetworkInterface();
    if (!IsSlotOfStock(merchantLevel, stockSeed, slot)) {
        network.S2C_MarketPurchaseDenied(m_merchantId, slot, playerId, MarketItemStatus::None);
    } else if (m_buyers.contains(slot)) {
        network.S2C_MarketPurchaseDenied(m_merchantId, slot, playerId, MarketItemStatus::Sold);
    } else {
        // The first request to arrive gets the slot. Later ones are denied as Sold, even from the
        // same player.
        m_buyers[slot] = playerId;
        network.S2C_MarketPurchaseConfirmation(m_merchantId, slot, playerId);
    }
}

// Only the buyer of a slot can put it back on sale.
void MarketServer::HandleSellBack(unsigned merchantLevel, unsigned stockSeed, unsigned slot, unsigned playerId) {
    const auto sold = m_buyers.find(slot);
    // The end check must precede the look at the buyer. A request that fails here gets no reply.
    if (!IsSlotOfStock(merchantLevel, stockSeed, slot) || sold == m_buyers.end() || sold->second != playerId) return;
    m_buyers.erase(sold);
    m_owner->GetNetworkInterface()->S2C_MarketItemStatusUpdate(m_merchantId, slot, MarketItemStatus::Available);
}

}  // namespace GAME
