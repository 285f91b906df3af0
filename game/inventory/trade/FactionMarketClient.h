#pragma once

#include <deque>

#include "game/inventory/trade/MarketClient.h"

namespace GAME {

// The market of a faction's merchant. Each shelf holds the goods of one tier, for players whose standing reaches it.
// Nothing sells out, so purchases don't go through the server.
class FactionMarketClient : public MarketClient {
public:
    FactionMarketClient(GameEngineClientServicesModule* owner, unsigned merchantId);

    void Update(int elapsedMs) override;
    void OpenMarket(Market_TypeEnum& tab, const Vec2& position) override;
    bool MatchesFactionLevel(unsigned itemId) const override;
    void Refresh(RandomUniform&) override;
    void Clear() override;

    // Tier items are static items: no generator queues tier stock, and Update creates none.
    virtual void CreateNextTierStockItem() { CreateNext(m_pendingTierStock, m_stock); }
    virtual void CreateNextTierItem() { CreateNext(m_pendingTierItems, m_staticItems); }
    virtual void QueueTierStockItem(FactionMarket_Type, const MarketMiniMart::MarketMiniMartInfo&);
    virtual void QueueTierItem(FactionMarket_Type, const MarketMiniMart::MarketMiniMartInfo&);

    bool PurchaseTierItem(unsigned itemId) { return MatchesFactionLevel(itemId) && PurchaseStatic(itemId); }

private:
    struct PendingOffer {
        ItemReplicaInfo info;
        FactionMarket_Type tier;
    };

    bool Purchase(unsigned itemId) override { return PurchaseTierItem(itemId) || PurchaseBuyBack(itemId); }
    void ReturnToStock(const MarketItemEntry&, unsigned soldItemId) override;
    void CreateNext(std::deque<PendingOffer>& queue, Offers&);

    std::deque<PendingOffer> m_pendingTierStock, m_pendingTierItems;
};

}  // namespace GAME
