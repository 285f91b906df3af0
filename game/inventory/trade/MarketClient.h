#pragma once

#include <array>
#include <deque>
#include <initializer_list>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/inventory/InventorySack.h"
#include "game/inventory/trade/MarketMiniMart.h"
#include "game/inventory/trade/MarketTypes.h"

namespace GAME {

class GameEngineClientServicesModule;
class GameEngineNetworkInterface;
struct GameTextLine;

// One offer of a market.
struct MarketItemEntry {
    unsigned index = 0;   // index in its list: the server's slot for stock, always 0 for buy-back
    unsigned itemId = 0;  // the item on display; a buyer gets a copy
    MarketItemStatus status = MarketItemStatus::Available;
    unsigned price = 0;  // gold, before the discount; for buy-back, what the merchant paid
    ItemReplicaInfo info;
    FactionMarket_Type tier{};
};

// One merchant's market as this machine sees it: what is on the shelves, what it costs, what the main player buys and
// sells. It rolls the stock from the seed that the `MarketServer` hands out. Owned by the client services module while
// the merchant is in a level; the host reaches it through the game engine.
//
// There are three lists of offers. Stock is limited and each sale needs the server's confirmation. Static items never
// sell out, and buy-back is what the player sold here: both are bought at once.
class MarketClient {
public:
    MarketClient(GameEngineClientServicesModule* owner, unsigned merchantId);
    MarketClient(const MarketClient&) = delete;
    MarketClient& operator=(const MarketClient&) = delete;

    // --- Virtual operations ------------------------------------------------------------------------------------------
    virtual ~MarketClient();
    virtual void Update(int elapsedMs);
    virtual void OpenMarket(Market_TypeEnum& tab, const Vec2& position);  // an empty tab is replaced by the fullest one
    // Items are added to the shelves without a position: the host calls ArrangeUnpositionedItems. Never null.
    virtual const InventorySack* GetInventorySack(Market_TypeEnum type) const { return &m_sacks[GetSackIndex(type)]; }
    virtual InventorySack* GetInventorySack(Market_TypeEnum type) { return &m_sacks[GetSackIndex(type)]; }
    virtual bool MatchesFactionLevel(unsigned /*itemId*/) const { return true; }
    // Both show a dialog when they refuse. The caller takes a sold item away from the player.
    virtual bool PlayerPurchaseRequest(unsigned itemId);
    virtual bool PlayerSaleRequest(unsigned itemId, bool quiet);
    virtual void HandleMarketUpdate(const std::string& marketFileName, unsigned merchantLevel, unsigned stockSeed,
                                    const std::vector<unsigned>& unavailableSlots);
    virtual void HandlePurchaseConfirmation(unsigned slot, unsigned playerId);
    virtual void HandlePurchaseDenied(unsigned slot, unsigned playerId, MarketItemStatus);
    virtual void Refresh(RandomUniform&);
    virtual void ClearBuyBack() { ClearOffers(m_buyBack); }
    virtual void ClearStock() { ClearOffers(m_stock); }
    virtual void ClearStatic() { ClearOffers(m_staticItems); }
    virtual void RemoveFromBuyBack(unsigned itemId);
    // Adds a copy; the oldest offers are dropped to make room.
    virtual void AddToBuyBack(unsigned itemId, unsigned price);
    virtual void QueueStockItem(Market_TypeEnum, const MarketMiniMart::MarketMiniMartInfo&);
    virtual void QueueStaticItem(Market_TypeEnum, const MarketMiniMart::MarketMiniMartInfo&);
    virtual void CreateNextStockItem();
    virtual void CreateNextStaticItem();
    virtual void Clear();  // removes all offers, including pending ones

    void HandleItemStatusUpdate(unsigned slot, MarketItemStatus);
    void LoadSettings();
    void Close() { m_boughtThisVisit.clear(); }  // ends the visit, and with it the refunds

    // --- Offers and prices -------------------------------------------------------------------------------------------
    bool FindItem(unsigned itemId, MarketItemEntry& out) const;
    MarketItemStatus GetItemStatus(unsigned itemId) const;
    bool IsItemAffordable(unsigned itemId) const;
    float GetFactionDiscount() const;  // a multiplier
    unsigned GetBuyPrice(unsigned itemId, float discount) const;
    unsigned GetSellPrice(unsigned itemId, float discount) const;
    void CreateBuyCostText(unsigned itemId, std::vector<GameTextLine>&) const;
    void CreateSellValueText(unsigned itemId, std::vector<GameTextLine>&) const;
    bool IsSameItem(unsigned firstId, unsigned secondId) const;  // true if they are identical apart from their ids

    // --- Steps of a purchase; they don't check gold or bag space -----------------------------------------------------
    bool PurchaseStatic(unsigned itemId);   // false: not an offer of the merchant's own stock
    bool PurchaseBuyBack(unsigned itemId);  // false: not one of the sold items
    unsigned PayAndCreateItem(const ItemReplicaInfo&, unsigned price);  // returns the id of the player's item

    unsigned GetMerchantId() const { return m_merchantId; }
    const std::string& GetMarketFileName() const { return m_marketFileName; }
    unsigned GetMerchantLevel() const { return m_merchantLevel; }
    unsigned GetStockSeed() const { return m_stockSeed; }
    const Vec2& GetOpenPosition() const { return m_openPosition; }

protected:
    using Offers = std::vector<MarketItemEntry>;

    virtual bool Purchase(unsigned itemId);  // called once the checks have passed
    virtual void ReturnToStock(const MarketItemEntry&, unsigned soldItemId);

    void SetShelfSize(int pixelWidth, int pixelHeight);
    void RequestUpdateOnce();
    void OpenAtFullestOf(std::initializer_list<Market_TypeEnum> tabs, Market_TypeEnum& tab, const Vec2& position);
    int GetStanding() const;  // of the main player with the merchant's faction
    static const MarketItemEntry* Find(const Offers&, unsigned itemId);
    // Creates the display item. Without `shelf` it goes to the shelf of its type. Null if the item can't be created.
    MarketItemEntry* AddOffer(Offers&, const ItemReplicaInfo&, std::optional<Market_TypeEnum> shelf);

    // Runs these generators in the given order.
    template <class... Generators>
    void Roll(const LoadTable& record, RandomUniform& generator, FactionMarket_Type tier = {}) {
        const auto roll = [&](MarketMiniMart&& miniMart) {
            miniMart.SetMarket(this);
            miniMart.Refresh(record, m_merchantLevel, generator, tier);
        };
        (roll(Generators()), ...);
    }

    Offers m_stock, m_staticItems, m_buyBack;

private:
    struct Refund {
        unsigned displayId = 0;  // the item on display
        unsigned price = 0;      // what was paid
    };

    static size_t GetSackIndex(Market_TypeEnum);
    GameEngineNetworkInterface& GetNetwork() const;
    const MarketItemEntry* Find(unsigned itemId) const;
    void ClearOffers(Offers&);
    void MarkSoldSlots(const std::vector<unsigned>& slots);

    unsigned GetListPrice(const Item&) const;
    unsigned GetDepreciatedValue(const Item&) const;
    unsigned GetSpendableGold() const;
    const Refund* FindRefund(unsigned playerItemId) const;
    const char* GetBuyCostTag(unsigned itemId) const;

    bool CheckPurchase(unsigned itemId) const;
    bool CheckGoldAndRoom(unsigned itemId, unsigned gold) const;
    bool RequestFromStock(unsigned itemId);
    void PurchaseRefundable(const MarketItemEntry&);

    GameEngineClientServicesModule* m_owner;
    unsigned m_merchantId;
    bool m_updateRequested = true;  // the request to the server is still to be sent

    // From the server; the same three values give the same stock.
    std::string m_marketFileName;  // empty until the first update
    unsigned m_merchantLevel = 0, m_stockSeed = 0;
    std::vector<unsigned> m_unavailableSlots;  // sold before their items were made

    // From the market record.
    float m_costAdjustment = 0, m_depreciation = 0;  // percent
    unsigned m_maxPlayerPurchase = 0;                // the most gold that the merchant pays for one item; 0: no cap

    std::deque<ItemReplicaInfo> m_pendingStock, m_pendingStatic;  // one of each is created per frame
    std::array<InventorySack, 5> m_sacks;                         // armour, melee, ranged, other goods, buy-back
    Vec2 m_openPosition;

    std::map<unsigned, Refund> m_boughtThisVisit;  // by the player's item
};

}  // namespace GAME
