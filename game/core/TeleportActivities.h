#pragma once

#include <functional>
#include <memory>

#include "engine/geometry/WorldPosition.h"
#include "game/core/GameActivity.h"
#include "game/network/NetworkRegionLoader.h"

namespace GAME {

class Character;

// A teleport's target position and the camera setting there.
struct Destination {
    WorldCoords coords;
    float cameraYaw = 0, cameraDistance = 0;
};

// Moves a player behind a loading screen: the screen closes, the destination's regions are loaded on every machine
// involved, the player is moved, the screen opens. This base class is used on a client that sees another player leave.
class TeleportActivityBase : public GameActivity {
public:
    // The loader takes the other machine's reports from now on: they may arrive while the screen still closes.
    TeleportActivityBase(unsigned characterId, const Destination&,
                         std::unique_ptr<NetworkRegionLoaderBase> loader = std::make_unique<NetworkRegionLoaderBase>());

    void Update(int elapsedMs) override;
    bool IsFinished() const override { return m_phase == Phase::Finished; }
    void Abort() override;

protected:
    virtual void MoveCharacter(Character&);

    unsigned GetCharacterId() const { return m_characterId; }
    NetworkRegionLoaderBase& GetLoader() const { return *m_loader; }

private:
    enum class Phase { ClosingScreen, Loading, OpeningScreen, Finished };
    void Enter(Phase);

    unsigned m_characterId;
    Destination m_destination;
    Phase m_phase = Phase::ClosingScreen;
    int m_phaseMs = 0;
    std::unique_ptr<NetworkRegionLoaderBase> m_loader;  // until the player is moved
};

// A respawning player is placed by the respawn action, so this activity only loads the regions.
class RespawnActivityBase : public TeleportActivityBase {
public:
    using TeleportActivityBase::TeleportActivityBase;

private:
    void MoveCharacter(Character&) override {}
};

template <class Base, class Loader>
class LoadingActivity final : public Base {
public:
    LoadingActivity(unsigned characterId, const Destination& destination)
        : Base(characterId, destination, std::make_unique<Loader>()) {}
};

// Client or Server is the machine that runs the activity; Local means that it moves that machine's own player.
using TeleportLocalClientActivity = LoadingActivity<TeleportActivityBase, LocalClientNetworkRegionLoader>;
using TeleportLocalServerActivity = LoadingActivity<TeleportActivityBase, LocalServerNetworkRegionLoader>;
using RespawnLocalClientActivity = LoadingActivity<RespawnActivityBase, LocalClientNetworkRegionLoader>;
using RespawnLocalServerActivity = LoadingActivity<RespawnActivityBase, LocalServerNetworkRegionLoader>;
using RespawnNonLocalServerActivity = LoadingActivity<RespawnActivityBase, NonLocalServerNetworkRegionLoader>;

// The server moves a client's player before it lets the client continue, so the player is already at the destination
// when the client arrives.
class TeleportNonLocalServerActivity final : public TeleportActivityBase {
public:
    TeleportNonLocalServerActivity(unsigned characterId, const Destination&);

private:
    std::function<void()> m_onLoaded;
};

}  // namespace GAME
