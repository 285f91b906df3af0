#pragma once

#include <map>
#include <string>

namespace GAME {

class GameEngineServerServicesModule;

// The authority over one merchant's stock. It never sees an item: it owns the seed and the level from which every
// `MarketClient` rolls the same stock, renews them on a timer, and sells each slot once. Owned by the server services
// module.
class MarketServer {
public:
    MarketServer(GameEngineServerServicesModule* owner, unsigned merchantId)
        : m_owner(owner), m_merchantId(merchantId) {}
    virtual ~MarketServer() = default;

    void SetMarketFileName(const std::string& record) { m_marketFileName = record; }
    void LoadRefreshTimes();
    void Update(int elapsedMs);
    void ForceRefresh() { m_forceRefresh = true; }  // takes effect in the next update
    void SendMarketUpdate() const;

    // Requests from clients. Level and seed identify the stock that they refer to.
    void HandleUpdateRequest();  // answered once in a frame, since all machines hear the answer
    void HandlePurchaseRequest(unsigned merchantLevel, unsigned stockSeed, unsigned slot, unsigned playerId);
    void HandleSellBack(unsigned merchantLevel, unsigned stockSeed, unsigned slot, unsigned playerId);

private:
    void RestartCountdown();
    void Refresh(unsigned merchantLevel);
    bool IsSlotOfStock(unsigned merchantLevel, unsigned stockSeed, unsigned slot) const;

    GameEngineServerServicesModule* m_owner;
    unsigned m_merchantId;
    std::string m_marketFileName;
    unsigned m_merchantLevel = 0, m_stockSeed = 0;
    int m_minRefreshMs = 10, m_maxRefreshMs = 10;
    int m_refreshCountdownMs = 0;
    bool m_forceRefresh = true;
    bool m_hasAnswered = false;             // in this frame
    std::map<unsigned, unsigned> m_buyers;  // the player's id for each slot that is sold
};

}  // namespace GAME
