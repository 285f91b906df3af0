/*
 * Runs a teleport as phases that Update advances by elapsed time: closing the screen, loading,
 * opening the screen, finished. The loader lives until the loading phase ends, and MoveCharacter
 * is called at that point. A vanished character or Abort leads straight to the finished phase. The
 * non-local server variant can move the character earlier, from a loader callback.
 */
#include "game/core/TeleportActivities.h"

#include <utility>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"

namespace GAME {

namespace {

constexpr int kScreenMs = 500;       // time to close the loading screen, and to open it again
constexpr int kPatienceMs = 30'000;  // timeout for the other machine: a lost message must not block a player forever

}  // namespace

TeleportActivityBase::TeleportActivityBase(unsigned characterId, const Destination& destination,
                                           std::unique_ptr<NetworkRegionLoaderBase> loader)
    : m_characterId(characterId), m_destination(destination), m_loader(std::move(loader)) {
    m_loader->Initialize(destination.coords, characterId, destination.cameraYaw, destination.cameraDistance);
}

void TeleportActivityBase::Update(int elapsedMs) {
    auto* character = ObjectManager::GetObject<Character>(m_characterId);
    if (!character) return Enter(Phase::Finished);

    m_phaseMs += elapsedMs;
    switch (m_phase) {
        case Phase::ClosingScreen:
            if (m_phaseMs >= kScreenMs) Enter(Phase::Loading);
            break;
        case Phase::Loading:
            m_loader->Update(elapsedMs);
            // After 30,000 ms the character is moved even though the loader isn't done.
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
    // Without this the character would stay marked as teleporting, since Update no longer reaches
    // MoveCharacter.
    if (auto* character = ObjectManager::GetObject<Character>(m_characterId)) character->SetIsTeleporting(false);
    Enter(Phase::Finished);
}

void TeleportActivityBase::Enter(Phase phase) {
    m_phase = phase;
    m_phaseMs = 0;
    // Entering any phase but Loading destroys the loader, so neither m_loader nor GetLoader may be
    // used after such a call.
    if (phase != Phase::Loading) m_loader.reset();
}

void TeleportActivityBase::MoveCharacter(Character& character) {
    if (!character.IsTeleporting()) return;  // it has arrived already
    character.TeleportToLocation(m_destination.coords);
    character.SetIsTeleporting(false);
}

TeleportNonLocalServerActivity::TeleportNonLocalServerActivity(unsigned characterId, const Destination& destination)
    : TeleportActivityBase(characterId, destination, std::make_unique<NonLocalServerNetworkRegionLoader>()) {
    auto& loader = static_cast<NonLocalServerNetworkRegionLoader&>(GetLoader());
    // The move clears IsTeleporting, so a later MoveCharacter call from Update does nothing and
    // can't pull the character back to the destination.
    m_onLoaded = [this, &loader] {
        if (auto* character = ObjectManager::GetObject<Character>(GetCharacterId())) MoveCharacter(*character);
        loader.Release();
    };
    loader.SetHold(true);
    loader.AddCallback(&m_onLoaded);
}

}  // namespace GAME
