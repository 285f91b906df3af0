#include "game/core/TeleportActivities.h"

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"

namespace GAME {

namespace {

constexpr int kScreenMs = 500;       // time to close the loading screen, and to open it again
constexpr int kPatienceMs = 30'000;  // timeout for the other machine: a lost message must not block a player forever

}  // namespace

TeleportActivityBase::TeleportActivityBase(unsigned characterId, const Destination& destination)
    : m_characterId(characterId), m_destination(destination) {}

void TeleportActivityBase::Update(int elapsedMs) {
    auto* character = ObjectManager::GetObject<Character>(m_characterId);
    if (!character) return Enter(Phase::Finished);

    m_phaseMs += elapsedMs;
    switch (m_phase) {
        case Phase::ClosingScreen:
            if (m_phaseMs < kScreenMs) break;
            m_loader = CreateLoader();
            m_loader->Initialize(m_destination.coords, m_characterId, m_destination.cameraYaw,
                                 m_destination.cameraDistance);
            Enter(Phase::Loading);
            break;
        case Phase::Loading:
            m_loader->Update(elapsedMs);
            if (!m_loader->IsDone() && m_phaseMs < kPatienceMs) break;
            MoveCharacter(*character);
            m_isReady = true;
            Enter(Phase::OpeningScreen);
            break;
        case Phase::OpeningScreen:
            if (m_phaseMs >= kScreenMs) Enter(Phase::Finished);
            break;
        case Phase::Finished:
            break;
    }
}

void TeleportActivityBase::Abort() {
    if (auto* character = ObjectManager::GetObject<Character>(m_characterId)) character->SetIsTeleporting(false);
    Enter(Phase::Finished);
}

void TeleportActivityBase::Enter(Phase phase) {
    m_phase = phase;
    m_phaseMs = 0;
    if (phase != Phase::Loading) m_loader.reset();
}

void TeleportActivityBase::MoveCharacter(Character& character) {
    if (!character.IsTeleporting()) return;  // it has arrived already
    character.TeleportToLocation(m_destination.coords);
    character.SetIsTeleporting(false);
}

std::unique_ptr<NetworkRegionLoaderBase> TeleportActivityBase::CreateLoader() {
    return std::make_unique<NetworkRegionLoaderBase>();
}

std::unique_ptr<NetworkRegionLoaderBase> TeleportNonLocalServerActivity::CreateLoader() {
    auto loader = std::make_unique<NonLocalServerNetworkRegionLoader>();
    m_onLoaded = [this, held = loader.get()] {
        if (auto* character = ObjectManager::GetObject<Character>(GetCharacterId())) MoveCharacter(*character);
        held->Release();
    };
    loader->SetHold(true);
    loader->AddCallback(&m_onLoaded);
    return loader;
}

}  // namespace GAME
