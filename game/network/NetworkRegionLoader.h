#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class RegionLoader;

// A machine's progress in loading the regions around a player's destination. The numbers are sent in packets.
enum NRLoaderState : int { kLoaderNotStarted = 0, kLoaderLoading = 1, kLoaderLoaded = 2 };

// Loads the regions around a player's destination, in step with the other machine. Owned by the activity that moves the
// player, which updates it until it is done. This base class only waits for the other machine.
class NetworkRegionLoaderBase {
public:
    NetworkRegionLoaderBase() = default;
    NetworkRegionLoaderBase(const NetworkRegionLoaderBase&) = delete;
    NetworkRegionLoaderBase& operator=(const NetworkRegionLoaderBase&) = delete;
    virtual ~NetworkRegionLoaderBase();

    virtual void Update(int /*elapsedMs*/) {}
    virtual void SetState(int state);  // as the other side reports it
    virtual bool IsDone() const { return m_remoteState == kLoaderLoaded && m_localState == kLoaderLoaded; }

    void Initialize(const WorldVec3& target, unsigned playerId, float cameraYaw, float cameraDistance);

protected:
    int m_remoteState = kLoaderNotStarted;
    int m_localState = kLoaderNotStarted;
    WorldVec3 m_target;
    float m_cameraYaw = 0, m_cameraDistance = 0;
    unsigned m_playerId = 0;
};

// Base of the three loaders that actually load regions.
class NetworkRegionLoader : public NetworkRegionLoaderBase {
public:
    ~NetworkRegionLoader() override;
    void Update(int elapsedMs) override;
    void SetState(int state) override { m_remoteState = state; }
    virtual void SetLocalState(int state) { m_localState = state; }
    virtual void ReportState(unsigned playerId, int state);  // by default, to the clients
    virtual void BuildRegionLoader();

protected:
    explicit NetworkRegionLoader(bool ownPlayer);
    virtual void OnRegionsLoaded();
    void ReachState(int state);  // tells the other side as well

private:
    std::unique_ptr<RegionLoader> m_regionLoader;  // none for a destination without a region: nothing to wait for
    bool m_ownPlayer;
};

// On a client, for its own player.
class LocalClientNetworkRegionLoader final : public NetworkRegionLoader {
public:
    LocalClientNetworkRegionLoader() : NetworkRegionLoader(true) {}
    void ReportState(unsigned playerId, int state) override;
};

// On the authority, for its own player: waits for no other machine.
class LocalServerNetworkRegionLoader final : public NetworkRegionLoader {
public:
    LocalServerNetworkRegionLoader() : NetworkRegionLoader(true) {}
    bool IsDone() const override { return m_localState == kLoaderLoaded; }
};

// On the server, for a client's player. It finishes after the client.
class NonLocalServerNetworkRegionLoader final : public NetworkRegionLoader {
public:
    NonLocalServerNetworkRegionLoader() : NetworkRegionLoader(false) {}

    void SetHold(bool hold) { m_hold = hold; }  // the client then waits until the owner calls Release
    void Release() { ReachState(kLoaderLoaded); }
    // It is called once, when both sides have loaded.
    void AddCallback(std::function<void()>* callback) { m_callbacks.push_back(callback); }

private:
    void OnRegionsLoaded() override;

    bool m_hold = false;
    bool m_callbacksRun = false;
    std::vector<std::function<void()>*> m_callbacks;
};

}  // namespace GAME
