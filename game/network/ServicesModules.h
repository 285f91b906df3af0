#pragma once

#include <map>
#include <memory>
#include <vector>

namespace GAME {

class GameEngineNetworkInterface;
class MarketClient;
class MarketServer;
class PlayerManagerClient;
class PlayerManagerServer;

// The authority's periodic network work. This base class does nothing, and is used on clients.
class GameEngineServerServicesModuleBase {
public:
    virtual ~GameEngineServerServicesModuleBase() = default;
    // Takes the address of the game engine's interface pointer, so that a change of role takes effect here at once.
    virtual void SetNetworkInterface(GameEngineNetworkInterface** holder) { m_interface = holder; }
    virtual void Update(int /*elapsedMs*/) {}
    virtual PlayerManagerServer* GetPlayerManager() const { return nullptr; }
    virtual MarketServer* CreateMarketServer(unsigned /*merchantId*/) { return nullptr; }  // unless it exists already
    virtual void MerchantIsGone(unsigned /*merchantId*/) {}
    virtual void RefreshMarkets(unsigned /*merchantId*/) {}                                   // 0: all
    virtual MarketServer* GetMarketServer(unsigned /*merchantId*/) const { return nullptr; }  // null: none

    GameEngineNetworkInterface* GetNetworkInterface() const { return m_interface ? *m_interface : nullptr; }

private:
    GameEngineNetworkInterface** m_interface = nullptr;
};

// Owns the authority's list of players and its side of each market, and keeps the game balance level in step with the
// number of players.
class GameEngineServerServicesModule final : public GameEngineServerServicesModuleBase {
public:
    GameEngineServerServicesModule();
    ~GameEngineServerServicesModule() override;
    void Update(int elapsedMs) override;
    PlayerManagerServer* GetPlayerManager() const override { return m_playerManager.get(); }
    MarketServer* CreateMarketServer(unsigned merchantId) override;
    void MerchantIsGone(unsigned merchantId) override { m_goneMerchants.push_back(merchantId); }
    void RefreshMarkets(unsigned merchantId) override;
    MarketServer* GetMarketServer(unsigned merchantId) const override;
    void Clear();  // when play ends

private:
    void AnnounceBalanceLevel();
    int GetBalanceLevel() const;

    std::unique_ptr<PlayerManagerServer> m_playerManager;
    std::map<unsigned, std::unique_ptr<MarketServer>> m_markets;  // by merchant id
    std::vector<unsigned> m_goneMerchants;  // since the last update: a merchant may go as his stock is renewed
    int m_announcedBalanceLevel = 0;
};

// Owns this machine's list of players and its side of each market, in every role.
class GameEngineClientServicesModule {
public:
    GameEngineClientServicesModule();
    virtual ~GameEngineClientServicesModule();
    virtual void SetNetworkInterface(GameEngineNetworkInterface** holder) { m_interface = holder; }
    virtual void Update(int elapsedMs);
    virtual PlayerManagerClient* GetPlayerManager() const { return m_playerManager.get(); }  // never null

    GameEngineNetworkInterface* GetNetworkInterface() const { return m_interface ? *m_interface : nullptr; }
    void CreateMarketClient(unsigned merchantId);  // unless it exists already
    void DestroyMarketClient(unsigned merchantId);
    void DestroyMarketClients();                               // when play ends
    MarketClient* GetMarketClient(unsigned merchantId) const;  // null: none
    std::vector<const MarketClient*> GetMarketClients() const;

private:
    GameEngineNetworkInterface** m_interface = nullptr;
    std::unique_ptr<PlayerManagerClient> m_playerManager;
    std::map<unsigned, std::unique_ptr<MarketClient>> m_markets;  // by merchant id
    // Freed only in the next update: a merchant that steps from one level into another gets its market back, and a
    // script may remove it in the middle of a purchase.
    std::map<unsigned, std::unique_ptr<MarketClient>> m_leftMarkets;
};

}  // namespace GAME
