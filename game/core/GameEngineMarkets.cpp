/*
 * Passes market operations on to the MarketClient of a merchant, which is looked up by the
 * merchant's object id in each call that needs it. A merchant without one gets a neutral answer:
 * false, null, None or no added text. Creating and destroying these clients goes through the
 * client services, while a forced refresh goes to the server services. Opening and closing also
 * add and remove the local player as a social target of the merchant.
 */
#include "engine/core/Engine.h"
#include "game/core/GameEngine.h"
#include "game/inventory/trade/MarketClient.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/ServicesModules.h"

namespace GAME {

// The tab is a non-const reference handed on to the market client, so the caller's variable has to
// be one that may change.
void GameEngine::OpenMarket(unsigned merchantId, Market_TypeEnum& tab, const Vec2& position) {
    if (MarketClient* market = GetClientServices()->GetMarketClient(merchantId)) market->OpenMarket(tab, position);
    // Doesn't depend on the market client: the merchant gets its social target even if no market
    // could be opened. CloseMarket is the counterpart and must be called with the same merchant
    // id.
    if (auto* merchant = ObjectManager::GetObject<NpcMerchant>(merchantId)) merchant->AddSocialTarget(GetPlayerId());
}

void GameEngine::CloseMarket(unsigned merchantId) {
    if (MarketClient* market = GetClientServices()->GetMarketClient(merchantId)) market->Close();
    if (auto* merchant = ObjectManager::GetObject<NpcMerchant>(merchantId)) merchant->DeleteSocialTarget(GetPlayerId());
}

InventorySack* GameEngine::GetMarketInventorySack(unsigned merchantId, Market_TypeEnum type) const {
    MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    // The sack stays with the market client, so a caller must allow for null and shouldn't hold
    // the pointer beyond DestroyMarketClient.
    return market ? market->GetInventorySack(type) : nullptr;
}

bool GameEngine::GetMarketIsItemAffordable(unsigned merchantId, unsigned itemId) const {
    const MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    return market && market->IsItemAffordable(itemId);
}

bool GameEngine::GetMarketMatchesFactionLevel(unsigned merchantId, unsigned itemId) const {
    const MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    return market && market->MatchesFactionLevel(itemId);
}

MarketItemStatus GameEngine::GetMarketItemStatus(unsigned merchantId, unsigned itemId) const {
    const MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    // None is also the answer for a merchant without a market client, so it doesn't prove that the
    // item was examined.
    return market ? market->GetItemStatus(itemId) : MarketItemStatus::None;
}

bool GameEngine::PlayerPurchaseRequest(unsigned merchantId, unsigned itemId) {
    MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    // False may mean that there is no market client as well as that the client turned the request
    // down.
    return market && market->PlayerPurchaseRequest(itemId);
}

bool GameEngine::PlayerSaleRequest(unsigned merchantId, unsigned itemId, bool quiet) {
    MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    return market && market->PlayerSaleRequest(itemId, quiet);
}

void GameEngine::CreateUIPlayerBuyText(unsigned merchantId, unsigned itemId, std::vector<GameTextLine>& lines) const {
    const MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    // Without a client the caller's lines stay as they were, including any already in the vector.
    if (market) market->CreateBuyCostText(itemId, lines);
}

void GameEngine::CreateUIPlayerSellText(unsigned merchantId, unsigned itemId, std::vector<GameTextLine>& lines) const {
    const MarketClient* market = GetClientServices()->GetMarketClient(merchantId);
    if (market) market->CreateSellValueText(itemId, lines);
}

void GameEngine::CreateMarketClient(unsigned merchantId) { GetClientServices()->CreateMarketClient(merchantId); }
void GameEngine::DestroyMarketClient(unsigned merchantId) { GetClientServices()->DestroyMarketClient(merchantId); }
void GameEngine::ForceMarketRefresh(unsigned merchantId) { GetServerServices()->RefreshMarkets(merchantId); }

void GameEngine::LogMarkets() const {
    const std::vector<const MarketClient*> markets = GetClientServices()->GetMarketClients();
    // The cast matches %u: size_t may be wider than unsigned, and variadic arguments aren't
    // converted to the format's type.
    gEngine->Log(kLogInfo, "%u active markets:", static_cast<unsigned>(markets.size()));
    for (const MarketClient* market : markets)
        gEngine->Log(kLogInfo, "[%u] %s (seed=%u)", market->GetMerchantId(), market->GetMarketFileName().c_str(),
                     market->GetStockSeed());
}

}  // namespace GAME
