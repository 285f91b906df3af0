#pragma once

#include <functional>
#include <memory>

#include "engine/geometry/WorldPosition.h"
#include "game/core/GameActivity.h"
#include "game/network/NetworkRegionLoader.h"

namespace GAME {

class Character;

// Where a player goes, and how he will look at it.
struct Destination {
    WorldCoords coords;
    float cameraYaw = 0, cameraDistance = 0;
};

// Takes a player to another place behind a closed screen: the screen closes, the regions there are loaded on all sides,
// the player is moved, the screen opens. This base serves a client that sees another player vanish.
class TeleportActivityBase : public GameActivity {
public:
    TeleportActivityBase(unsigned characterId, const Destination&);

    void Update(int elapsedMs) override;
    bool IsFinished() const override { return m_phase == Phase::Finished; }
    void Abort() override;

protected:
    virtual std::unique_ptr<NetworkRegionLoaderBase> CreateLoader();
    virtual void MoveCharacter(Character&);

    unsigned GetCharacterId() const { return m_characterId; }

private:
    enum class Phase { ClosingScreen, Loading, OpeningScreen, Finished };
    void Enter(Phase);

    unsigned m_characterId;
    Destination m_destination;
    Phase m_phase = Phase::ClosingScreen;
    int m_phaseMs = 0;
    std::unique_ptr<NetworkRegionLoaderBase> m_loader;  // while it loads
};

// A player who rises again is placed by his own action, so respawning only loads.
class RespawnActivityBase : public TeleportActivityBase {
public:
    using TeleportActivityBase::TeleportActivityBase;

private:
    void MoveCharacter(Character&) override {}
};

template <class Base, class Loader>
class LoadingActivity final : public Base {
public:
    using Base::Base;

private:
    std::unique_ptr<NetworkRegionLoaderBase> CreateLoader() override { return std::make_unique<Loader>(); }
};

// Named by the machine that runs them; local ones move the player who sits at it.
using TeleportLocalClientActivity = LoadingActivity<TeleportActivityBase, LocalClientNetworkRegionLoader>;
using TeleportLocalServerActivity = LoadingActivity<TeleportActivityBase, LocalServerNetworkRegionLoader>;
using RespawnLocalClientActivity = LoadingActivity<RespawnActivityBase, LocalClientNetworkRegionLoader>;
using RespawnLocalServerActivity = LoadingActivity<RespawnActivityBase, LocalServerNetworkRegionLoader>;
using RespawnNonLocalServerActivity = LoadingActivity<RespawnActivityBase, NonLocalServerNetworkRegionLoader>;

// The server moves the player of a client before it lets that client go on, so he arrives in a world that knows him.
class TeleportNonLocalServerActivity final : public TeleportActivityBase {
public:
    using TeleportActivityBase::TeleportActivityBase;

private:
    std::unique_ptr<NetworkRegionLoaderBase> CreateLoader() override;

    std::function<void()> m_onLoaded;
};

}  // namespace GAME
