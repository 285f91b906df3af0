#pragma once

#include <string>
#include <vector>

namespace GAME {

class InventorySack;
struct GameTextLine;
struct Vec2;

enum class MarketItemStatus : int { None = 0, Available = 1, PurchaseRequested = 2, Sold = 3 };

// The shelves of a merchant, and the first of the stock generators' numbers.
enum class Market_TypeEnum : int { Armor = 1, Melee = 2, Ranged = 3, Misc = 4, BuyBack = 5, Artifact = 6 };

// One merchant's market as this machine sees it: what is on the shelves, what it costs, who buys. Owned by the client
// services module while the merchant is in the level.
class MarketClient {
public:
    explicit MarketClient(unsigned merchantId) : m_merchantId(merchantId) {}
    virtual ~MarketClient() = default;

    virtual void OpenMarket(Market_TypeEnum& /*tab*/, const Vec2& /*position*/) {}
    virtual InventorySack* GetInventorySack(Market_TypeEnum) { return nullptr; }
    virtual bool MatchesFactionLevel(unsigned /*itemId*/) const { return true; }
    virtual bool PlayerPurchaseRequest(unsigned /*itemId*/) { return false; }
    virtual bool PlayerSaleRequest(unsigned /*itemId*/, bool /*quiet*/) { return false; }

    void Close() {}
    bool IsItemAffordable(unsigned /*itemId*/) const { return false; }
    MarketItemStatus GetItemStatus(unsigned /*itemId*/) const { return MarketItemStatus::None; }
    void CreateBuyCostText(unsigned /*itemId*/, std::vector<GameTextLine>&) const {}
    void CreateSellValueText(unsigned /*itemId*/, std::vector<GameTextLine>&) const {}

    unsigned GetMerchantId() const { return m_merchantId; }
    const std::string& GetMarketFileName() const { return m_marketFileName; }
    unsigned GetStockSeed() const { return m_stockSeed; }

private:
    unsigned m_merchantId;
    std::string m_marketFileName;  // empty until the first update
    unsigned m_stockSeed = 0;
};

}  // namespace GAME
