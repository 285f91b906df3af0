#pragma once

#include <memory>
#include <vector>

namespace GAME {

class GameEngineNetworkInterface;
class MarketClient;
class MarketServer;
class PlayerManagerClient;
class PlayerManagerServer;

// The regular network work of the deciding side. This base does nothing and stands in for it on a client.
class GameEngineServerServicesModuleBase {
public:
    virtual ~GameEngineServerServicesModuleBase() = default;
    // The place where the game engine keeps its current interface: a change of role takes effect here at once.
    virtual void SetNetworkInterface(GameEngineNetworkInterface** holder) { m_interface = holder; }
    virtual void Update(int /*elapsedMs*/) {}
    virtual PlayerManagerServer* GetPlayerManager() const { return nullptr; }
    virtual MarketServer* CreateMarketServer(unsigned /*merchantId*/) { return nullptr; }
    virtual void RefreshMarkets(unsigned /*merchantId*/) {}  // 0: all

    GameEngineNetworkInterface* GetNetworkInterface() const { return m_interface ? *m_interface : nullptr; }

private:
    GameEngineNetworkInterface** m_interface = nullptr;
};

// Owns the authority's list of players and keeps the game balance level in step with their number.
class GameEngineServerServicesModule final : public GameEngineServerServicesModuleBase {
public:
    GameEngineServerServicesModule();
    ~GameEngineServerServicesModule() override;
    void Update(int elapsedMs) override;
    PlayerManagerServer* GetPlayerManager() const override { return m_playerManager.get(); }
    void Clear();  // when play ends

private:
    int GetBalanceLevel() const;

    std::unique_ptr<PlayerManagerServer> m_playerManager;
    int m_announcedBalanceLevel = 0;
};

// Owns this machine's list of players, in every role.
class GameEngineClientServicesModule {
public:
    GameEngineClientServicesModule();
    virtual ~GameEngineClientServicesModule();
    virtual void SetNetworkInterface(GameEngineNetworkInterface** holder) { m_interface = holder; }
    virtual void Update(int elapsedMs);
    virtual PlayerManagerClient* GetPlayerManager() const { return m_playerManager.get(); }  // never null

    GameEngineNetworkInterface* GetNetworkInterface() const { return m_interface ? *m_interface : nullptr; }
    void CreateMarketClient(unsigned /*merchantId*/) {}
    void DestroyMarketClient(unsigned /*merchantId*/) {}
    MarketClient* GetMarketClient(unsigned /*merchantId*/) const { return nullptr; }  // null: none
    std::vector<const MarketClient*> GetMarketClients() const { return {}; }

private:
    GameEngineNetworkInterface** m_interface = nullptr;
    std::unique_ptr<PlayerManagerClient> m_playerManager;
};

}  // namespace GAME
