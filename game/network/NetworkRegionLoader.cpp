/*
 * Loads the regions around a player's destination and keeps two machines in step about it. Update
 * starts the loading, then polls until the regions are there; a new state is reported to the other
 * side before it is kept locally. Initialize has to come before the first Update, which needs the
 * target and the player's id.
 */
#include "game/network/NetworkRegionLoader.h"

#include "engine/core/Engine.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/world/RegionLoader.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"

namespace GAME {

NetworkRegionLoaderBase::~NetworkRegionLoaderBase() {
    // The engine has held this pointer since Initialize, so it is withdrawn before the loader
    // dies.
    if (gGameEngine) gGameEngine->UnregisterNRLoader(this);
}

// This class loads nothing itself, so the other side's progress counts as its own too.
void NetworkRegionLoaderBase::SetState(int state) { m_remoteState = m_localState = state; }

void NetworkRegionLoaderBase::Initialize(const WorldVec3& target, unsigned playerId, float cameraYaw,
                                         float cameraDistance) {
    gGameEngine->RegisterNRLoader(playerId, this);
    m_target = target;
    m_playerId = playerId;
    m_cameraYaw = cameraYaw;
    m_cameraDistance = cameraDistance;
}

NetworkRegionLoader::NetworkRegionLoader(bool ownPlayer) : m_ownPlayer(ownPlayer) {}
NetworkRegionLoader::~NetworkRegionLoader() = default;

void NetworkRegionLoader::Update(int elapsedMs) {
    if (m_regionLoader) m_regionLoader->Update(elapsedMs);
    if (m_localState == kLoaderNotStarted) {
        BuildRegionLoader();
        // Also reached without a region loader; the next Update then goes straight on to
        // OnRegionsLoaded.
        ReachState(kLoaderLoading);
    } else if (m_localState == kLoaderLoading && (!m_regionLoader || m_regionLoader->GetIsDone())) {
        OnRegionsLoaded();
    }
}

void NetworkRegionLoader::BuildRegionLoader() {
    if (!m_target.GetRegion()) return;
    WorldFrustum view;
    gGameEngine->GetFrustumForPlayer(view, m_target, m_cameraYaw, m_cameraDistance,
                                     gGameEngine->GetCamera()->GetCameraPitch());
    std::vector<Region*> regions;
    gEngine->GetWorld()->GetRegionsInFrustum(
        regions, view.GetRegionFrustum().Inflated(gEngine->GetLevelLoadInflation()), m_target.GetRegion(), false);
    m_regionLoader = std::make_unique<RegionLoader>(gEngine->GetResourceLoader(), regions, m_ownPlayer);
    m_regionLoader->SetFrustum(view);
}

void NetworkRegionLoader::OnRegionsLoaded() { ReachState(kLoaderLoaded); }

void NetworkRegionLoader::ReachState(int state) {
    ReportState(m_playerId, state);
    SetLocalState(state);
}

void NetworkRegionLoader::ReportState(unsigned playerId, int state) {
    gGameEngine->StoC_HandleNRLoaderStateChangeOutbound(playerId, state);
}

void LocalClientNetworkRegionLoader::ReportState(unsigned playerId, int state) {
    gGameEngine->CtoS_HandleNRLoaderStateChangeOutbound(playerId, state);
}

void NonLocalServerNetworkRegionLoader::OnRegionsLoaded() {
    // Asked again at each Update, since the local state stays at loading until the client has
    // loaded and no hold is set.
    if (m_remoteState != kLoaderLoaded) return;
    if (!m_callbacksRun) {
        // With a hold, Update keeps coming back here, and the flag stops the callbacks from
        // running again.
        m_callbacksRun = true;
        for (const std::function<void()>* callback : m_callbacks) (*callback)();
    }
    if (!m_hold) ReachState(kLoaderLoaded);
}

}  // namespace GAME
